#include "lobby/user_list_popups.h"

#include "core/game_texts.h"
#include "core/grades.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "lobby/lobby_friends.h"
#include "session/ask.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(PopupChannel_UserIem)
COMPONENT(PopupChannel_UserList)
COMPONENT(PopupUserItem)
COMPONENT(PopupUserList)

static void OpenPlayerInfo(const std::string& plazioID) { LobbyFriends::showPlayerInfo(plazioID, /*profile=*/nullptr); }

// ---- players with their gold -----------------------------------------------------------------------
void PopupChannel_UserIem::Set(const ChannelUserListInfo& info) {
  const auto& user = info.channelUserInfo;
  plazioID_ = user.plazio_id();
  object.Get<Sprite>()->picture = info.index % 2 ? "BlueList_R01" : "BlueList_R02";
  nicknameText_->text = PlayerText(user.nickname()).EscapedForMarkup();
  levelText_->text = Format("Lv {0}", WholeLevel(user.level()));
  classesText_->text = GetClassNameFromClassesType(user.class_type());
  goldText_->text = MakeStringMoney(user.game_money());
}
void PopupChannel_UserIem::OnBtnUserInfo() {
  Logger::Info("ShowInfo--->" + nicknameText_->text);
  OpenPlayerInfo(plazioID_);
}

void PopupChannel_UserList::OnActive() {
  PopupBase::OnActive();
  Start(Load());
}

Routine PopupChannel_UserList::Load() {
  Logger::Info("Start ChannelListUser");
  const auto reply = co_await Ask<Common::ChannelUserListToC>(Common::ChannelUserListToS());
  if (!reply) co_return;
  Logger::Info("RcvChannelUserList--->" + std::to_string(reply->user_infos_size()));
  emptyGameObject_->SetActive(reply->user_infos().empty());
  channelUserList_.clear();
  for (const auto& user : reply->user_infos()) {
    channelUserList_.push_back({static_cast<int>(channelUserList_.size()), user});
  }
  infiniteList_->InitTableView(channelUserList_);
}

template <class Less> void PopupChannel_UserList::Sort(Less isBefore) {
  std::ranges::stable_sort(channelUserList_, isBefore, &ChannelUserListInfo::channelUserInfo);
  infiniteList_->InitTableView(channelUserList_);
}
void PopupChannel_UserList::SortItemChannelUserByLevel() {
  Sort([](auto& a, auto& b) { return a.level() > b.level(); });
}
void PopupChannel_UserList::SortItemChannelUserByName() {
  Sort([](auto& a, auto& b) { return CompareInVietnameseOrder(a.nickname(), b.nickname()) < 0; });
}
void PopupChannel_UserList::SortItemChannelUserByClasses() {
  Sort([](auto& a, auto& b) { return a.class_type() > b.class_type(); });
}
void PopupChannel_UserList::SortItemChannelUserByGold() {
  Sort([](auto& a, auto& b) { return a.game_money() > b.game_money(); });
}
void PopupChannel_UserList::OnBtnFind() { PopupUtil::ShowPopup<>("PopupFindFriend"); }

// ---- players with their locations ------------------------------------------------------------------
void PopupUserItem::Set(const UserListInfo& info) {
  plazioID_ = info.plazioID;
  object.Get<Sprite>()->picture = info.index % 2 ? "Img_BlueList_1" : "Img_BlueList_2";
  nicknameText_->text = info.nickname.EscapedForMarkup();
  gradeImage_->picture = GetLevelIcon(info.level);
  levelText_->text = std::to_string(WholeLevel(info.level));
  locationText_->text = info.location;
}
void PopupUserItem::OnBtnUserInfo() { OpenPlayerInfo(plazioID_); }

void PopupUserList::SetPopupInfo(const Common::ChannelUserListToC& users) {
  std::vector<UserListInfo> rows;
  for (const auto& user : users.user_infos()) {
    rows.push_back({.index = static_cast<int>(rows.size()),
                    .plazioID = user.plazio_id(),
                    .nickname = user.nickname(),
                    .location = user.has_location_info() ? ExtendedToString(user.location_info()) : "",
                    .level = user.level()});
  }
  infiniteList_->InitTableView(rows);
}

}  // namespace plazio
