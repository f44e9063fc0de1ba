// Two popups that list players: PopupChannel_UserList with their gold, and PopupUserList with their locations. A tap on
// a row opens the player's info.
#pragma once
#include "core/popup_button.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "widgets/infinite_list.h"

namespace plazio {

struct ChannelUserListInfo {  // a player in PopupChannel_UserList
  int index = 0;              // position in the reply; decides the row's background, also after sorting
  Common::ChannelUserInfo channelUserInfo;
};

class PopupChannel_UserIem : public InfiniteItem<ChannelUserListInfo> {  // a row of PopupChannel_UserList
 public:
  void Set(const ChannelUserListInfo& info) override;
  void OnBtnUserInfo();

 private:
  std::string plazioID_;
  Ref<Label> nicknameText_, levelText_, classesText_, goldText_;
  FIELDS(PopupChannel_UserIem, InfiniteItemBehavior, OnBtnUserInfo, nicknameText_, levelText_, classesText_, goldText_)
};

// Lists the players in the current game's lobby and channels. Only the all-in-one app has this popup.
class PopupChannel_UserList : public PopupBase {
 public:
  void SortItemChannelUserByLevel();  // the highest first
  void SortItemChannelUserByName();
  void SortItemChannelUserByClasses();  // the highest first
  void SortItemChannelUserByGold();     // the richest first
  void OnBtnFind();                     // opens the popup that finds players by name
  void OnActive() override;

 private:
  Routine Load();
  template <class Less> void Sort(Less isBefore);
  std::vector<ChannelUserListInfo> channelUserList_;
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<Object> emptyGameObject_;  // visible if the list is empty
  FIELDS(PopupChannel_UserList, PopupBase, SortItemChannelUserByLevel, SortItemChannelUserByName,
         SortItemChannelUserByClasses, SortItemChannelUserByGold, OnBtnFind, infiniteList_, emptyGameObject_)
};

struct UserListInfo {  // a player in PopupUserList
  int index = 0;       // position in the list; decides the row's background
  std::string plazioID;
  PlayerText nickname;
  std::string location;  // such as "No.204" for a room; empty if unknown
  float level = 0;       // the fraction is the progress to the next level
};

class PopupUserItem : public InfiniteItem<UserListInfo> {  // a row of PopupUserList
 public:
  void Set(const UserListInfo& info) override;
  void OnBtnUserInfo();

 private:
  std::string plazioID_;
  Ref<Sprite> gradeImage_;
  Ref<Label> nicknameText_, levelText_, locationText_;
  FIELDS(PopupUserItem, InfiniteItemBehavior, OnBtnUserInfo, gradeImage_, nicknameText_, levelText_, locationText_)
};

class PopupUserList : public PopupBase {  // in the apps for a single game; lists the players in the channel
 public:
  void SetPopupInfo(const Common::ChannelUserListToC& users);

 private:
  Ref<InfiniteListPopulator> infiniteList_;
  FIELDS(PopupUserList, PopupBase, infiniteList_)
};

}  // namespace plazio
