#include "table/popup_room_invite.h"

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "session/ask.h"
#include "session/web_api_call.h"
#include "toolkit/indicator.h"
#include "toolkit/logger.h"
#include "widgets/profile_photo.h"

namespace plazio {

COMPONENT(PopupRoomInvite_Player)
COMPONENT(PopupRoomInvite)

void PopupRoomInvite_Player::Set(const Common::ChannelUserInfo& user) {
  photo_->SetInfo(ProfilePhotoInfo{user.sex(), user.photo_path()});
  nickName_->text = PlayerText(user.nickname()).EscapedForMarkup();
  money_->text = ToMoneyString(user.game_money());
  SetSelect(object.GetInSelfOrAncestors<PopupRoomInvite>()->IsSelected(itemDataIndex));
}

void PopupRoomInvite_Player::OnBtnItem() { object.GetInSelfOrAncestors<PopupRoomInvite>()->OnBtnItem(itemDataIndex); }

void PopupRoomInvite_Player::SetSelect(bool isSelected) {
  const char* background = itemDataIndex % 2 ? "Img_BlueList_2" : "Img_BlueList_1";
  object.Get<Sprite>()->picture = isSelected ? "row-on" : background;
  check_->SetActive(isSelected);
}

static void ShowInvitePopup(std::vector<Common::ChannelUserInfo> users) {
  if (auto* popup = PopupUtil::ShowPopup<PopupRoomInvite>()) popup->SetData(std::move(users));
}

Routine PopupRoomInvite::Open() {
  if (!AppBuild::IsAllInOne()) {
    const auto users = co_await Ask<Common::ChannelUserListToC>(Common::ChannelUserListToS(), SendMode::Immediate);
    if (!users) co_return;
    // The log text says AIO, although this is the app for one game.
    Logger::Info("AIO Recv_ChannelUserList " + std::to_string(users->user_infos_size()));
    ShowInvitePopup({users->user_infos().begin(), users->user_infos().end()});
    co_return;
  }
  BusyIndicator busy;
  busy.Begin();
  const auto friends = co_await WebApiCall<FriendStatusInfo>(
      [](auto callback) { WebAPIManager::Instance()->GetFriendStatusList(MyInfo::Instance().PlazioID(), callback); });
  if (friends) {
    ShowInvitePopup(friends->ConvertToChannelUserInfo(GameModeManager::GetCurrentGameMode()));
  } else {
    PopupUtil::ShowAlert(Translate("@PopupFriend_EmptyFriendList"));  // "The list of friends could not be loaded."
  }
}

void PopupRoomInvite::CloseIfOpen() {
  if (auto* popup = PopupUtil::FindPopup<PopupRoomInvite>()) popup->Hide();
}

void PopupRoomInvite::SetData(std::vector<Common::ChannelUserInfo> playerDataList) {
  constexpr int minXitoLevel = 3;
  const bool isXito = GameModeManager::GetCurrentGameMode() == GameType::Xito;
  const std::string ownId = MyInfo::Instance().PlazioID();
  for (auto& user : playerDataList) {
    if (!ownId.empty() && user.plazio_id() == ownId) continue;
    if (!isXito || user.level() >= minXitoLevel) playerDataList_.push_back(std::move(user));
  }
  std::ranges::stable_sort(playerDataList_, std::greater(), &Common::ChannelUserInfo::game_money);
  selectedIndex_ = InfiniteItemBehavior::noRow;
  btnInvite_->SetState(PopupButton::State::Disable);
  infiniteList_->InitTableView(playerDataList_);
  empty_->SetActive(playerDataList_.empty());
  std::string& hint = empty_->FindDescendant("hint")->Get<Label>()->text;
  hint = AppBuild::IsAllInOne() ? Translate("@PopupRoomInvite_NoFriends")
                                : Format(Translate("@PopupRoomInvite_NobodyInChannel"),
                                         GetGameName(GameModeManager::GetCurrentGameMode()));
  if (isXito) hint += "\n" + Format(Translate("@PopupRoomInvite_FromLevel"), minXitoLevel);
}

void PopupRoomInvite::OnBtnItem(int row) {
  selectedIndex_ = row == selectedIndex_ ? InfiniteItemBehavior::noRow : row;
  btnInvite_->Enable(selectedIndex_ != InfiniteItemBehavior::noRow);
  object.ForEachInTree<PopupRoomInvite_Player>([this](auto& item) { item.SetSelect(IsSelected(item.itemDataIndex)); });
}

void PopupRoomInvite::OnBtnInvite() {
  if (selectedIndex_ != InfiniteItemBehavior::noRow) {
    const auto& user = playerDataList_[static_cast<size_t>(selectedIndex_)];
    Common::PlayerInviteToS request;
    request.set_other_plazio_id(user.plazio_id());
    request.set_other_nickname(user.nickname());
    BrovikNetworkSender::Send(request);
  }
  Hide();
}

}  // namespace plazio
