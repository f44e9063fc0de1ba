#include "table/popup_room_invite.h"

#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "session/network.h"
#include "session/web_answer.h"
#include "table/room_network_manager.h"
#include "toolkit/indicator.h"
#include "widgets/profile_photo.h"

namespace plazio {

COMPONENT(PopupRoomInvite_Player)
COMPONENT(PopupRoomInvite)

[[maybe_unused]] static const bool isOffered = [] {
  RoomNetworkManager::showInvite = [](const Common::ChannelUserListToC& users) {
    if (auto* popup = PopupUtil::ShowPopup<PopupRoomInvite>()) {
      popup->SetData({users.user_infos().begin(), users.user_infos().end()});
    }
  };
  return true;
}();

void PopupRoomInvite_Player::Set(const Common::ChannelUserInfo& user) {
  photo_->SetInfo(ProfilePhotoInfo{user.sex(), user.photo_path()});
  nickName_->text = PlayerText(user.nickname()).Shown();
  money_->text = ToMoneyString(user.game_money());
  SetSelect(object.GetAbove<PopupRoomInvite>()->IsSelected(itemDataIndex));
}

void PopupRoomInvite_Player::OnBtnItem() { object.GetAbove<PopupRoomInvite>()->OnBtnItem(itemDataIndex); }

void PopupRoomInvite_Player::SetSelect(bool isSelected) {
  object.Get<Sprite>()->picture = isSelected ? "row-on" : itemDataIndex % 2 ? "Img_BlueList_2" : "Img_BlueList_1";
  check_->SetActive(isSelected);
}

Routine PopupRoomInvite::InviteFriends() {
  Busy busy;
  busy.Begin();
  const auto friends = co_await WebAnswer<FriendStatusInfo>(
      [](auto answer) { WebAPIManager::Instance()->GetFriendStatusList(MyInfo::Instance().PlazioID(), answer); });
  if (!friends) {
    PopupUtil::Tell(Translate("@PopupFriend_EmptyFriendList"));
  } else if (auto* popup = PopupUtil::ShowPopup<PopupRoomInvite>()) {
    popup->SetData(friends->ConvertToChannelUserInfo(GameModeManager::GetCurrentGameMode()));
  }
}

void PopupRoomInvite::SetData(std::vector<Common::ChannelUserInfo> playerDataList) {
  constexpr float leastXitoLevel = 3;
  const bool isXito = GameModeManager::GetCurrentGameMode() == GameType::Xito;
  const std::string me = MyInfo::Instance().PlazioID();
  for (auto& user : playerDataList) {
    if (!me.empty() && user.plazio_id() == me) continue;
    if (!isXito || user.level() >= leastXitoLevel) playerDataList_.push_back(std::move(user));
  }
  std::ranges::stable_sort(playerDataList_, std::greater(), &Common::ChannelUserInfo::game_money);
  selected_ = InfiniteItemBehavior::none;
  btnInvite_->SetState(PopupButton::State::Disable);
  infiniteList_->InitTableView(playerDataList_);
  empty_->SetActive(playerDataList_.empty());
}

void PopupRoomInvite::OnBtnItem(int row) {
  selected_ = row == selected_ ? InfiniteItemBehavior::none : row;
  btnInvite_->SetState(selected_ == InfiniteItemBehavior::none ? PopupButton::State::Disable
                                                               : PopupButton::State::Normal);
  object.EachBelow<PopupRoomInvite_Player>([this](auto& item) { item.SetSelect(IsSelected(item.itemDataIndex)); });
}

void PopupRoomInvite::OnBtnInvite() {
  if (selected_ != InfiniteItemBehavior::none) {
    const auto& user = playerDataList_[static_cast<size_t>(selected_)];
    Common::PlayerInviteToS request;
    request.set_other_plazio_id(user.plazio_id());
    request.set_other_nickname(user.nickname());
    BrovikNetworkSender::Send(request);
  }
  Hide();
}

}  // namespace plazio
