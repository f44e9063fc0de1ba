// The friends popup with its three tabs: friends, messages from others, and blocked players.
#pragma once
#include "core/times.h"
#include "session/reconnect_manager.h"
#include "social/mail_and_gift_requests.h"
#include "toolkit/popup_base.h"
#include "widgets/infinite_list.h"
#include "widgets/pager.h"
#include "widgets/profile_photo.h"
#include "widgets/radio_group.h"
#include "widgets/vip_badge.h"

namespace plazio {

struct FriendListItemInfo {  // a friend or a blocked player
  ProfilePhotoInfo photoInfo;
  std::string plazioID;
  PlayerText nickname;
  // The location. sessionState is "0" logged out, "1" lobby, "2" channel or "3" room; sessionData is
  // "game:type:channel:room". All three are empty if the location is unknown.
  std::string channelId = {}, sessionState = {}, sessionData = {};
  std::string lastDate;  // time of the last login, as the row shows it
  int vipType = 0;       // VIP level
  std::string Key() const { return plazioID; }
  bool IsOnline() const { return sessionState == "1" || sessionState == "2" || sessionState == "3"; }
};

struct MessageItemInfo {
  int64_t mailSid = 0;
  Common::MailInfo::eMailCategory messageType = Common::MailInfo::NONE;
  ProfilePhotoInfo photoInfo;
  std::string plazioID;
  PlayerText nickname, message;
  DateTime receiveTime = {};  // in Vietnam's time zone
  int vipType = 0;            // always 0, because mails do not contain the sender's VIP level
  bool isRead = false;        // opened by the player, or already listed before this popup opened
  std::string Key() const { return std::to_string(mailSid); }
  bool IsFromPlayer() const;
  std::string Text() const;  // what the row shows; friend requests have a fixed text
};

// ---- rows ------------------------------------------------------------------------------------------
class PopupFriend_FriendListItem : public InfiniteItem<FriendListItemInfo> {  // also used for blocked players
 public:
  void Set(const FriendListItemInfo& info) override;
  void OnBtnPhoto();    // opens the player's profile
  void OnBtnBlock();    // asks for confirmation
  void OnBtnUnblock();  // asks for no confirmation

 private:
  FriendListItemInfo info_;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Label> nicknameText_;
  OptionalRef<Label> locationText_;      // location or last login; null for blocked players, as are the next two
  OptionalRef<Sprite> online_, emblem_;  // a dot for friends who are online; the game that they play
  Ref<Sprite> frame_;                    // around the photo; shows the VIP level
  Ref<VipBadge> vipSprite_;
  FIELDS(PopupFriend_FriendListItem, InfiniteItemBehavior, profilePhoto_, nicknameText_, locationText_, online_,
         emblem_, frame_, vipSprite_, OnBtnPhoto, OnBtnBlock, OnBtnUnblock)
};

class PopupFriend_MessageItem : public InfiniteItem<MessageItemInfo> {
 public:
  void Set(const MessageItemInfo& info) override;
  void OnBtnPhoto();    // opens the player's profile
  void OnBtnMessage();  // opens the whole message
  void OnBtnDelete();   // asks for confirmation
  void OnBtnAccept();   // accepts a friend request
  void OnBtnRefuse();   // refuses a friend request, and deletes it

 private:
  void ShowRead(bool isRead);
  MessageItemInfo info_;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Object> addFriend_;    // the buttons to accept or refuse a friend request
  Ref<Object> plazioImage_;  // replaces the photo if the system has sent the message
  Ref<Object> deleteButton_, unreadMark_;
  Ref<Label> nicknameText_, timeText_, messageText_;
  Ref<VipBadge> vipSprite_;  // hidden, because mails do not contain the VIP level
  FIELDS(PopupFriend_MessageItem, InfiniteItemBehavior, profilePhoto_, plazioImage_, addFriend_, deleteButton_,
         unreadMark_, nicknameText_, timeText_, messageText_, vipSprite_, OnBtnPhoto, OnBtnMessage, OnBtnDelete,
         OnBtnAccept, OnBtnRefuse)
};

// ---- tabs ------------------------------------------------------------------------------------------
class PopupFriendTab : public Component {  // loads its first page each time it opens
 public:
  static constexpr int rowsPerPage = 20;
  virtual void UpdatePage(int page) = 0;  // shows this page, and loads it if necessary; the first page is 1
  virtual void ReloadIfOpen();            // requests the first page again
  void ReloadIfEmpty();                   // for a reconnect, because loading may have failed before
  void Reset();                           // empties the list, and hides its messages
  void OnActive() override { UpdatePage(1); }
  void OnInactive() override { Reset(); }

 protected:
  void StartLoading(Routine loading);  // stops the previous loading first
  void ClearRowsAndShowError();
  template <class Row> void ShowRows(const std::vector<Row>& rows, int totalRows) {
    loadErrorItem_->SetActive(false);
    emptyItem_->SetActive(totalRows < 1);
    infiniteList_->InitTableView(rows);
    UpdatePageButtons(totalRows);
  }
  void UpdatePageButtons(int totalRows);  // totalRows: on all pages
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<PageButtonController> pageController_;
  Ref<Object> emptyItem_, loadErrorItem_;  // shown for an empty list, and after a load that failed
  BOOST_DESCRIBE_CLASS(PopupFriendTab, (Component), (), (infiniteList_, pageController_, emptyItem_, loadErrorItem_),
                       ())
};

class PopupFriend_FriendListUI : public PopupFriendTab {
 public:
  void UpdatePage(int page) override { StartLoading(Load(page)); }
  void OnActive() override;

 private:
  void RcvNewMail(const Common::NewMailAlarmToC& alarm);  // the mail may mean that its sender is a friend now
  // Shows the friends' VIP levels, which may arrive after the list is shown.
  void RcvGameFriendList(const Common::FriendListReply& levels);
  Routine ReloadIfNewFriend(std::string senderId);
  Routine Load(int page);  // shows the friends when their locations have arrived
  Routine LoadLocationsAndRequestVipLevels();
  std::vector<FriendListItemInfo> friendItemList_;  // the friends on the current page
  FIELDS(PopupFriend_FriendListUI, PopupFriendTab)
};

class PopupFriend_BlockListUI : public PopupFriendTab {
 public:
  void UpdatePage(int page) override { StartLoading(Load(page)); }

 private:
  Routine Load(int page);
  FIELDS(PopupFriend_BlockListUI, PopupFriendTab)
};

// The tab with messages. Unlike the other tabs, it receives the rows of all pages in one reply.
class PopupFriend_MessageUI : public PopupFriendTab {
 public:
  void OnActive() override;
  void RequestMessages() { StartLoading(Load()); }
  void ReloadIfOpen() override;  // also removes messages that the server has deleted
  void UpdatePage(int page) override;
  void SetInfo(const Common::MailBoxReply& box);             // shows these messages; ignores a reply for the gift box
  void DeleteMessage(const std::vector<int64_t>& mailSids);  // removes the rows, and shows an alert
  void DeleteMessage(int64_t mailSid);                       // only removes the row
  void MarkReadInList(int64_t mailSid);

 private:
  Routine Load();
  void UpdateRowsInPlace();
  static int FirstRowOf(int page) { return (page - 1) * rowsPerPage; }
  std::vector<MessageItemInfo> RowsOf(int page) const;
  // Returns true if one of these messages is not in messageItemlist_ yet, or if that is empty.
  bool CheckHasNewMail(const std::vector<MessageItemInfo>& rows) const;
  void Refresh() { pageController_->UpdatePage(1); }  // shows the first page again, without a request
  std::vector<MessageItemInfo> messageItemlist_;      // the messages of all pages
  FIELDS(PopupFriend_MessageUI, PopupFriendTab)
};

// ---- the popup -------------------------------------------------------------------------------------
// Sends the requests of the friends popup, and handles the replies. It is on the same object as PopupFriend.
class FriendNetworkReceiver : public MailAndGiftRequests {
 public:
  void ReqDeleteMail(int64_t mailSid) { Start(DeleteMail(mailSid)); }
  void ReqAddGameFriend(int64_t mailSid) { Start(AddGameFriend(mailSid)); }  // accepts the friend request in this mail
  void ReqUpdateFriendBlockState(const std::string& plazioID, const PlayerText& nickname, bool isBlock) {
    Start(UpdateBlockState(plazioID, nickname, isBlock));
  }

 private:
  Routine DeleteMail(int64_t mailSid);
  Routine AddGameFriend(int64_t mailSid);
  Routine UpdateBlockState(std::string plazioID, PlayerText nickname, bool isBlock);
  void ReloadOpenTabWhenConnected();  // after a request that failed or got no reply
  FIELDS(FriendNetworkReceiver, MailAndGiftRequests)
};

class PopupFriend : public PopupBase {
 public:
  void MarkAsChanged() { isChanged_ = true; }                   // The lobby's ranking of friends is outdated.
  void MarkAsChangedUnlessRanked(const std::string& friendId);  // The ranking is outdated if this friend is missing.
  void ReloadOpenTab();
  void OnBtnFind();
  void OnBtnInviteFacebookFriend();
  void OnActive() override;
  void Hide() override;  // also requests the ranking again if it is outdated

  Ref<PopupFriend_FriendListUI> friendListUI;
  Ref<PopupFriend_MessageUI> messageUI;
  Ref<PopupFriend_BlockListUI> blockListUI;

 private:
  // Called by the tab bar. Shows the tab's content: 0 friends, 1 messages, 2 blocked players.
  void OnTabSelected(int tab);
  void OnReconnect(ConnectResult result);  // loads the lists that are empty
  void MarkAsChangedByNewFriend(const Common::NewMailAlarmToC& alarm);
  void UpdateMailCountAndMessages();  // shows the number of new messages; requests them if their tab is open
  // Shows the number of new messages on their tab. If that tab is open, resets the number instead.
  void ShowOrResetNewMailCount();
  bool isChanged_ = false;  // whether the lobby's ranking of friends is outdated
  Ref<RidioButtonController> tabs_;
  Ref<Label> newMessageText_;  // number of new messages
  FIELDS(PopupFriend, PopupBase, friendListUI, messageUI, blockListUI, tabs_, newMessageText_, OnBtnFind,
         OnBtnInviteFacebookFriend)
};

}  // namespace plazio
