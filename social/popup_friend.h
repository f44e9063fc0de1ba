// The friends popup with its three tabs: friends, messages from others, and blocked players.
#pragma once
#include "core/game_texts.h"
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
  std::string channelId = {};                   // empty if the player's location is unknown
  std::string sessionState = {};                // see core/game_texts.h; empty if unknown
  std::string sessionData = {};                 // "game:type:channel:room"; empty if unknown
  std::string lastDate;                         // time of the last login, formatted for the row
  int vipType = 0;                              // VIP level; 0 until the server sends it
  std::string Key() const { return plazioID; }  // identifies the row in the list
  bool IsOnline() const {
    return sessionState == inLobbyState || sessionState == inChannelState || sessionState == inRoomState;
  }
};

struct MessageItemInfo {
  int64_t mailSid = 0;  // the mail's id at the server
  Common::MailInfo::eMailCategory messageType = Common::MailInfo::NONE;
  ProfilePhotoInfo photoInfo;  // the sender's
  std::string plazioID;        // the sender's
  PlayerText nickname;         // the sender's
  PlayerText message;          // as the server sent it; see Text()
  DateTime receiveTime = {};   // in Vietnam's time zone
  int vipType = 0;             // always 0, because mails do not contain the sender's VIP level
  bool isRead = false;         // the player opened the message, or saw it in the list when the popup was open earlier
  std::string Key() const { return std::to_string(mailSid); }  // identifies the row in the list
  bool IsFromPlayer() const;
  std::string Text() const;  // for a label; friend requests and their acceptance have a fixed text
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
  Ref<Sprite> frame_;  // around the photo; shows the VIP level
  Ref<VipBadge> vipSprite_;
  // The location, or the last login of a friend who is offline. Null for blocked players.
  OptionalRef<Label> locationText_;
  OptionalRef<Sprite> online_;  // a dot; null for blocked players
  OptionalRef<Sprite> emblem_;  // emblem of the game that the friend plays; null for blocked players
  FIELDS(PopupFriend_FriendListItem, InfiniteItemBehavior, profilePhoto_, nicknameText_, locationText_, online_,
         emblem_, frame_, vipSprite_, OnBtnPhoto, OnBtnBlock, OnBtnUnblock)
};

class PopupFriend_MessageItem : public InfiniteItem<MessageItemInfo> {
 public:
  void Set(const MessageItemInfo& info) override;
  void OnBtnPhoto();    // opens the player's profile
  void OnBtnMessage();  // opens the whole message and shows it as read
  void OnBtnDelete();   // asks for confirmation
  void OnBtnAccept();   // accepts a friend request
  void OnBtnRefuse();   // deletes a friend request

 private:
  void ShowReadState(bool isRead);
  MessageItemInfo info_;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Object> addFriend_;    // the buttons to accept or refuse a friend request
  Ref<Object> plazioImage_;  // replaces the photo in a message from the system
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
  static constexpr int ITEM_COUNT = 20;   // rows on a page
  virtual void UpdatePage(int page) = 0;  // shows this page and loads it if necessary; the first page is 1
  virtual void Reload();                  // requests the first page again; ignored while the tab is closed
  void ReloadIfEmpty();                   // call after a reconnect
  void Reset();                           // empties the list
  void OnActive() override { UpdatePage(1); }
  void OnInactive() override { Reset(); }

 protected:
  void StartLoading(Routine loading);  // stops the previous loading first
  void ShowLoadError();                // replaces the rows
  template <class Row> void ShowPageOfRows(const std::vector<Row>& rows, int totalRows) {
    loadErrorItem_->SetActive(false);
    emptyItem_->SetActive(totalRows < 1);
    infiniteList_->InitTableView(rows);
    UpdatePageButtons(totalRows);
  }
  void UpdatePageButtons(int totalRows);     // `totalRows` counts the rows of all pages
  Ref<InfiniteListPopulator> infiniteList_;  // the rows of the current page
  Ref<PageButtonController> pageController_;
  Ref<Object> emptyItem_, loadErrorItem_;  // texts in place of the rows
  BOOST_DESCRIBE_CLASS(PopupFriendTab, (Component), (), (infiniteList_, pageController_, emptyItem_, loadErrorItem_),
                       ())
};

class PopupFriend_FriendListUI : public PopupFriendTab {
 public:
  void UpdatePage(int page) override { StartLoading(Load(page)); }
  void OnActive() override;

 private:
  // Reloads the page if the server now lists the mail's sender on it.
  void HandlePossibleNewFriend(const Common::NewMailAlarmToC& alarm);
  // Shows the friends' VIP levels, which may arrive after the list is shown.
  void RcvGameFriendList(const Common::FriendListReply& levels);
  Routine ReloadIfNewFriend(std::string senderId);
  Routine Load(int page);
  void RequestVipLevels();                          // RcvGameFriendList handles the reply
  Routine LoadLocations();                          // only stores the locations in friendItemList_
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
  void Reload() override;  // stays on the open page; also removes messages that the server deleted
  void UpdatePage(int page) override;
  void SetInfo(const Common::MailBoxReply& box);  // ignores a reply for the gift box
  // Removes mails that the server deleted and shows an alert.
  void DeleteMessage(const std::vector<int64_t>& mailSids);
  void DeleteMessage(int64_t mailSid);  // removes an accepted friend request, without an alert
  void ShowAsRead(int64_t mailSid);     // sends nothing, because the server marks messages as read when it lists them

 private:
  Routine Load();                     // requests the messages, which SetInfo shows
  void UpdateRowsWithoutScrolling();  // adds new messages to the page and removes deleted ones
  static int FirstRowOf(int page) { return (page - 1) * ITEM_COUNT; }
  std::vector<MessageItemInfo> RowsOf(int page) const;
  // Returns whether messageItemlist_ lacks any of these messages.
  bool CheckHasNewMail(const std::vector<MessageItemInfo>& rows) const;
  void Refresh() { pageController_->UpdatePage(1); }  // shows the first page again, without a request
  std::vector<MessageItemInfo> messageItemlist_;      // the messages of all pages
  bool mustReplaceMessages_ = false;                  // if true, the next reply replaces the list even without new mail
  FIELDS(PopupFriend_MessageUI, PopupFriendTab)
};

// ---- the popup -------------------------------------------------------------------------------------
// Sends the requests of the friends popup and handles the replies. It is on the same object as PopupFriend.
class FriendNetworkReceiver : public MailAndGiftRequests {
 public:
  void ReqDeleteMail(int64_t mailSid) { Start(DeleteMail(mailSid)); }
  // Accepts the friend request in this mail.
  void ReqAddGameFriend(int64_t mailSid) { Start(AcceptFriendRequest(mailSid)); }
  // Blocks the player, or unblocks them if `isBlock` is false. Also shows an alert.
  void ReqUpdateFriendBlockState(const std::string& plazioID, const PlayerText& nickname, bool isBlock) {
    Start(BlockOrUnblock(plazioID, nickname, isBlock));
  }

 private:
  Routine DeleteMail(int64_t mailSid);
  Routine AcceptFriendRequest(int64_t mailSid);
  Routine BlockOrUnblock(std::string plazioID, PlayerText nickname, bool isBlock);
  // Waits for a connection, then reloads the open tab and marks the lobby's ranking of friends as outdated.
  void ReloadAfterFailure();
  FIELDS(FriendNetworkReceiver, MailAndGiftRequests)
};

class PopupFriend : public PopupBase {
 public:
  void MarkAsChanged() { isLobbyRankingOutdated_ = true; }  // marks the lobby's ranking of friends as outdated
  void ReloadOpenTab();
  void OnBtnFind();  // opens PopupFindFriend
  void OnBtnInviteFacebookFriend();
  void OnActive() override;  // opens the first tab
  void Hide() override;      // also requests the ranking again if it is outdated

  Ref<PopupFriend_FriendListUI> friendListUI;
  Ref<PopupFriend_MessageUI> messageUI;
  Ref<PopupFriend_BlockListUI> blockListUI;

 private:
  // Called by the tab bar. Shows the tab's content: 0 friends, 1 messages, 2 blocked players.
  void OnTabSelected(int tab);
  void OnReconnect(ConnectResult result);  // reloads the open tab if its list is empty
  void MarkRankingOutdatedIfNewFriend(const Common::NewMailAlarmToC& alarm);
  void UpdateNewMessages();  // updates the number of new messages, and their list if it is open
  // Shows the number of new messages on their tab. If that tab is open, resets the number instead.
  void UpdateNewMailCount();
  bool isLobbyRankingOutdated_ = false;
  Ref<RidioButtonController> tabs_;
  Ref<Label> newMessageText_;  // number of new messages
  FIELDS(PopupFriend, PopupBase, friendListUI, messageUI, blockListUI, tabs_, newMessageText_, OnBtnFind,
         OnBtnInviteFacebookFriend)
};

}  // namespace plazio
