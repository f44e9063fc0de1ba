#include "social/popup_friend.h"

#include "core/my_info.h"
#include "core/popup_util.h"
#include "lobby/gift_box.h"
#include "lobby/lobby_friends.h"
#include "lobby/lobby_scene.h"
#include "session/ask.h"
#include "session/tavenrix_manager.h"
#include "session/tracking.h"
#include "session/web_api_call.h"
#include "social/friend_popups.h"
#include "social/popup_invite_facebook.h"
#include "toolkit/downloads.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(PopupFriend_FriendListUI)
COMPONENT(PopupFriend_BlockListUI)
COMPONENT(PopupFriend_MessageUI)
COMPONENT(FriendNetworkReceiver)
COMPONENT(PopupFriend)

using Common::MailInfo;

// ---- the popup -------------------------------------------------------------------------------------
void PopupFriend::OnActive() {
  PopupBase::OnActive();
  tabs_->RegisterCallback([this](int tab) { OnTabSelected(tab); });
  tabs_->OnBtnClick(0);
  ListenUntilInactive(MyInfo::Instance().changed, &PopupFriend::UpdateNewMessages);
  ListenUntilInactive(ClientNetwork::AddHandler(this, &PopupFriend::MarkRankingOutdatedIfNewFriend));
  if (auto reconnect = ReconnectManager::Instance())
    ListenUntilInactive(reconnect->reconnectEnded, &PopupFriend::OnReconnect);
}

void PopupFriend::OnTabSelected(int tab) {
  PopupFriendTab* tabs[] = {friendListUI.Get(), messageUI.Get(), blockListUI.Get()};
  for (int i = 0; i < 3; ++i) {
    if (i != tab) tabs[i]->object.SetActive(false);
  }
  tabs[tab]->object.SetActive(true);  // also loads its list
  UpdateNewMailCount();
}

void PopupFriend::OnReconnect(ConnectResult result) {
  if (IsReconnected(result)) object.ForEachInTree<PopupFriendTab>([](PopupFriendTab& tab) { tab.ReloadIfEmpty(); });
}

// When somebody accepts the player's friend request, the server sends the same alarm as for a message.
static bool CanBeNewFriend(const Common::NewMailAlarmToC& alarm) {
  constexpr int message = 2;
  return alarm.notification_type() == message;
}

static bool IsInFriendRanking(const std::string& playerId) {
  const auto lobby = LobbyFriends::Instance();
  return lobby && std::ranges::count(lobby->listFriendRank, playerId, &GameFriendInfo::plazioId);
}

void PopupFriend::MarkRankingOutdatedIfNewFriend(const Common::NewMailAlarmToC& alarm) {
  if (CanBeNewFriend(alarm) && !IsInFriendRanking(alarm.sender_id())) MarkAsChanged();  // the ranking is outdated
}

void PopupFriend::UpdateNewMessages() {
  const bool hasNewMail = MyInfo::Instance().newMailBoxCount != 0;
  UpdateNewMailCount();  // may reset newMailBoxCount
  if (hasNewMail && messageUI->IsActive()) messageUI->RequestMessages();
}

void PopupFriend::UpdateNewMailCount() {
  MyInfo& me = MyInfo::Instance();
  newMessageText_->text = std::to_string(me.newMailBoxCount);
  newMessageText_->object.SetActive(me.newMailBoxCount > 0 && !messageUI->IsActive());
  if (me.newMailBoxCount != 0 && messageUI->IsActive()) {
    me.newMailBoxCount = 0;
    me.changed();
  }
}

void PopupFriend::ReloadOpenTab() {
  object.ForEachInTree<PopupFriendTab>([](PopupFriendTab& tab) { tab.Reload(); });
}

void PopupFriend::OnBtnFind() { PopupUtil::ShowPopup<PopupFindFriend>(); }
void PopupFriend::OnBtnInviteFacebookFriend() { PopupInviteFacebookFriends::Open(); }

void PopupFriend::Hide() {
  const bool isRankingOutdated = std::exchange(isLobbyRankingOutdated_, false);
  if (isRankingOutdated) LobbySceneManager::friendRankingReloadRequested();
  PopupBase::Hide();
}

// ---- tabs ------------------------------------------------------------------------------------------
void PopupFriendTab::Reset() {
  loadErrorItem_->SetActive(false);
  emptyItem_->SetActive(false);
  pageController_->Reset();
  infiniteList_->Clear();
}

void PopupFriendTab::Reload() {
  if (!IsActive()) return;
  Reset();
  UpdatePage(1);
}

void PopupFriendTab::ReloadIfEmpty() {
  if (infiniteList_->dataList.empty()) Reload();
}

void PopupFriendTab::StartLoading(Routine loading) {
  StopRoutines();
  Start(std::move(loading));
}

void PopupFriendTab::ShowLoadError() {
  Reset();
  loadErrorItem_->SetActive(true);
}

void PopupFriendTab::UpdatePageButtons(int totalRows) {
  const int pageCount = (std::max(totalRows, 1) - 1) / ITEM_COUNT + 1;  // rounded up, and at least one
  pageController_->object.SetActive(pageCount > 1);
  pageController_->Set(pageCount, WhileAlive([this](int page) {
                         Downloads::StopAllRequest();  // photos of the previous page
                         infiniteList_->Clear();       // so that a player who is on both pages gets a new photo request
                         UpdatePage(page);
                       }));
}

static FriendListItemInfo MakeRow(const GameFriendInfo& info) {
  return {.photoInfo = {info.sex, info.photoUrl},
          .plazioID = info.plazioId,
          .nickname = info.nickName,
          .lastDate = FormatDateTime(ParseIsoDateTime(info.lastLoginDate).value_or(VietnamNow()))};
}

void PopupFriend_FriendListUI::OnActive() {
  PopupFriendTab::OnActive();
  ListenUntilInactive(ClientNetwork::AddHandler(this, &PopupFriend_FriendListUI::HandlePossibleNewFriend));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &PopupFriend_FriendListUI::RcvGameFriendList));
}

void PopupFriend_FriendListUI::HandlePossibleNewFriend(const Common::NewMailAlarmToC& alarm) {
  const bool isListed = std::ranges::count(friendItemList_, alarm.sender_id(), &FriendListItemInfo::plazioID);
  if (CanBeNewFriend(alarm) && !isListed) Start(ReloadIfNewFriend(alarm.sender_id()));
}

static auto RequestFriends(int page) {
  return WebApiCall<GameFriendList>([page](auto callback) {
    WebAPIManager::Instance()->GetGameFriendList(MyInfo::Instance().PlazioID(), page, PopupFriendTab::ITEM_COUNT,
                                                 callback);
  });
}

// Reloads the page only if the server now lists the sender on it, because most mail doesn't come from new friends.
Routine PopupFriend_FriendListUI::ReloadIfNewFriend(std::string senderId) {
  const int page = pageController_->GetPage();
  const auto list = co_await RequestFriends(page);
  if (!list || page != pageController_->GetPage()) co_return;
  if (std::ranges::count(list->friendList, senderId, &GameFriendInfo::plazioId)) UpdatePage(page);
}

// Requests the friends first, and then where they are. A friend whose location is missing is shown as offline.
Routine PopupFriend_FriendListUI::Load(int page) {
  BusyIndicator busy;
  busy.Begin();
  friendItemList_.clear();
  const auto list = co_await RequestFriends(page);
  if (!list) {
    Logger::Error("ReceiveFriendList fail");
    co_return ShowLoadError();
  }
  Logger::Info("GameAnalytics.traceFriendCount: " + std::to_string(list->totalFriendCount));
  for (const auto& info : list->friendList) {
    friendItemList_.push_back(MakeRow(info));
    if (!IsInFriendRanking(info.plazioId)) object.GetInSelfOrAncestors<PopupFriend>()->MarkAsChanged();
  }
  if (!friendItemList_.empty()) {
    RequestVipLevels();
    co_await LoadLocations();
  }
  std::ranges::stable_partition(friendItemList_, &FriendListItemInfo::IsOnline);
  ShowPageOfRows(friendItemList_, list->totalFriendCount);
}

void PopupFriend_FriendListUI::RequestVipLevels() {
  Common::FriendListRequest request;
  for (const auto& row : friendItemList_) request.add_plazio_ids(row.plazioID);
  BrovikNetworkSender::Send(request);
}

Routine PopupFriend_FriendListUI::LoadLocations() {
  std::vector<std::string> ids;
  for (const auto& row : friendItemList_) ids.push_back(row.plazioID);
  const auto locations = co_await WebApiCall<std::vector<UserLCSInfo>>([&ids](auto callback) {
    WebAPIManager::Instance()->GetUserLCSInfo(ids, TavenrixManager::GetAuthProviderAccessToken(), callback);
  });
  if (!locations) Logger::Error("lcsInfo is null");
  for (const auto& location : locations.value_or(std::vector<UserLCSInfo>())) {
    const auto row = std::ranges::find(friendItemList_, location.plazioId, &FriendListItemInfo::plazioID);
    if (row != friendItemList_.end()) {
      row->channelId = location.channelId;
      row->sessionState = location.sessionState;
      row->sessionData = location.sessionData;
    } else {
      Logger::Error("SetLCSInfo error / can not find userID = " + location.plazioId);
    }
  }
}

void PopupFriend_FriendListUI::RcvGameFriendList(const Common::FriendListReply& levels) {
  for (int i = 0; i < std::min(levels.plazio_ids_size(), levels.vip_types_size()); ++i) {
    const auto row = std::ranges::find(friendItemList_, levels.plazio_ids(i), &FriendListItemInfo::plazioID);
    if (row == friendItemList_.end()) continue;
    row->vipType = levels.vip_types(i);
    const int index = static_cast<int>(row - friendItemList_.begin());
    const bool isShown = index < std::ssize(infiniteList_->dataList) &&
                         infiniteList_->GetData<FriendListItemInfo>(index).plazioID == row->plazioID;
    if (isShown) infiniteList_->UpdateData(index, *row);
  }
}

Routine PopupFriend_BlockListUI::Load(int page) {
  BusyIndicator busy;
  busy.Begin();
  const auto list = co_await WebApiCall<BlockFriendList>([page](auto callback) {
    WebAPIManager::Instance()->GetBlockFriendList(MyInfo::Instance().PlazioID(), page, ITEM_COUNT, callback);
  });
  if (!list) {
    Logger::Error("FindNetworkReceiver -> ReceiveBlockFriendList Failed");
    co_return ShowLoadError();
  }
  std::vector<FriendListItemInfo> rows;
  for (const auto& info : list->blockFriendList) rows.push_back(MakeRow(info));
  ShowPageOfRows(rows, list->totalBlockFriendCount);
}

// ---- messages --------------------------------------------------------------------------------------
// Returns whether the reply is for the gift box, which uses the same type of reply. Returns false for an empty reply,
// which can be for either box.
static bool HasOnlyGifts(const Common::MailBoxReply& box) {
  return !box.mail_infos().empty() && std::ranges::all_of(box.mail_infos(), BelongsInGiftBox);
}

Routine PopupFriend_MessageUI::Load() {
  FacebookTrackingManager::LogPlazioEvent("OpenMailBox", MyInfo::Instance().PlazioID());
  constexpr int messageMailboxType = 2;
  Common::MailBoxRequest request;
  request.set_mail_box_type(messageMailboxType);
  // SetInfo shows the reply, unless it is for the gift box.
  const auto box = co_await Ask<Common::MailBoxReply>(request);
  if (!box) mustReplaceMessages_ = false;  // the next reply may be for the gift box and must not remove the messages
  if ((!box || HasOnlyGifts(*box)) && infiniteList_->dataList.empty()) ShowLoadError();
}

bool PopupFriend_MessageUI::CheckHasNewMail(const std::vector<MessageItemInfo>& rows) const {
  return std::ranges::any_of(rows, [this](const MessageItemInfo& row) {
    return !std::ranges::count(messageItemlist_, row.mailSid, &MessageItemInfo::mailSid);
  });
}

void PopupFriend_MessageUI::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &PopupFriend_MessageUI::SetInfo));  // also handles a late reply
  RequestMessages();
}

void PopupFriend_MessageUI::SetInfo(const Common::MailBoxReply& box) {
  if (HasOnlyGifts(box)) return;
  std::vector<MessageItemInfo> rows;
  for (const MailInfo& mail : box.mail_infos()) {
    const auto category = MailInfo::eMailCategory(mail.mail_category());
    if (IsGiftCategory(category)) {
      Logger::Info("Received unexpected mail type in popup_friend: " + std::to_string(mail.mail_category()));
      continue;
    }
    // The server marks messages as read as soon as it lists them. In the open list, unread messages stay unread until
    // the player opens them.
    const auto listed = std::ranges::find(messageItemlist_, mail.mail_sid(), &MessageItemInfo::mailSid);
    const bool isListed = listed != messageItemlist_.end();
    rows.push_back({.mailSid = mail.mail_sid(),
                    .messageType = category,
                    .photoInfo = {mail.sender().sex(), mail.sender().photo_path()},
                    .plazioID = mail.sender().plazio_id(),
                    .nickname = mail.sender().nickname(),
                    .message = mail.mail_title(),
                    .receiveTime = MakeDateTime(mail.register_date(), vietnamOffsetHours),
                    .isRead = isListed ? listed->isRead : mail.checked() != MailInfo::NEW});
  }
  // Without new mail, the list normally stays as it is, because an empty reply may be for the gift box.
  const bool mustReplace = std::exchange(mustReplaceMessages_, false);
  if (mustReplace || CheckHasNewMail(rows)) messageItemlist_ = std::move(rows);
  if (infiniteList_->dataList.empty()) return UpdatePage(1);
  UpdateRowsWithoutScrolling();
}

// The player may be reading the list, and ShowPageOfRows would scroll to its top.
void PopupFriend_MessageUI::UpdateRowsWithoutScrolling() {
  const auto rows = RowsOf(pageController_->GetPage());
  if (rows.empty()) return Refresh();  // the last message of this page was deleted
  auto isListedAt = [this](size_t i, const MessageItemInfo& row) {
    return i < infiniteList_->dataList.size() &&
           infiniteList_->GetData<MessageItemInfo>(static_cast<int>(i)).mailSid == row.mailSid;
  };
  for (size_t i = 0; i < rows.size(); ++i) {
    if (!isListedAt(i, rows[i])) infiniteList_->AddData(static_cast<int>(i), rows[i]);
  }
  // All further rows are outdated.
  while (infiniteList_->dataList.size() > rows.size())
    infiniteList_->RemoveData(static_cast<int>(infiniteList_->dataList.size()) - 1);
  UpdatePageButtons(static_cast<int>(messageItemlist_.size()));
}

void PopupFriend_MessageUI::Reload() {
  mustReplaceMessages_ = true;
  if (IsActive()) RequestMessages();
}

std::vector<MessageItemInfo> PopupFriend_MessageUI::RowsOf(int page) const {
  const int count = static_cast<int>(messageItemlist_.size());
  const int begin = std::clamp(FirstRowOf(page), 0, count);
  const int end = std::min(begin + ITEM_COUNT, count);
  return {messageItemlist_.begin() + begin, messageItemlist_.begin() + end};
}

void PopupFriend_MessageUI::UpdatePage(int page) {
  ShowPageOfRows(RowsOf(page), static_cast<int>(messageItemlist_.size()));
}

void PopupFriend_MessageUI::ShowAsRead(int64_t mailSid) {
  auto mail = std::ranges::find(messageItemlist_, mailSid, &MessageItemInfo::mailSid);
  if (mail == messageItemlist_.end()) return;
  mail->isRead = true;
  infiniteList_->UpdateData(static_cast<int>(mail - messageItemlist_.begin()) - FirstRowOf(pageController_->GetPage()),
                            *mail);
}

void PopupFriend_MessageUI::DeleteMessage(const std::vector<int64_t>& mailSids) {
  auto isDeleted = [&](const MessageItemInfo& mail) { return std::ranges::count(mailSids, mail.mailSid) > 0; };
  const auto firstDeleted = std::ranges::find_if(messageItemlist_, isDeleted);
  if (firstDeleted == messageItemlist_.end()) return;
  const bool isRequest = firstDeleted->messageType == MailInfo::FRIEND_REQUEST;
  std::erase_if(messageItemlist_, isDeleted);
  PopupUtil::ShowAlert(Translate(isRequest ? "@PopupFriend_DeclineFriend" : "@PopupFriend_Deleted"),
                       WhileAlive([this] { Refresh(); }));
}

void PopupFriend_MessageUI::DeleteMessage(int64_t mailSid) {
  std::erase_if(messageItemlist_, [mailSid](auto& mail) { return mail.mailSid == mailSid; });
  Refresh();
}

// ---- requests --------------------------------------------------------------------------------------
static Routine ReloadWhenConnected(PopupFriend& popup) {
  co_await WaitUntilReconnected();
  popup.MarkAsChanged();
  popup.ReloadOpenTab();
}

void FriendNetworkReceiver::ReloadAfterFailure() { Start(ReloadWhenConnected(*object.Get<PopupFriend>())); }

Routine FriendNetworkReceiver::DeleteMail(int64_t mailSid) {
  Common::DeleteMailRequest request;
  request.add_mail_sids(mailSid);
  const auto reply = co_await Ask<Common::DeleteMailReply>(request);
  if (!reply) co_return ReloadAfterFailure();
  if (reply->mail_sids().empty()) {
    PopupUtil::ShowErrorAlert();
    co_return ReloadAfterFailure();
  }
  object.Get<PopupFriend>()->messageUI->DeleteMessage({reply->mail_sids().begin(), reply->mail_sids().end()});
}

Routine FriendNetworkReceiver::AcceptFriendRequest(int64_t mailSid) {
  Common::AddGameFriendRequest request;
  request.set_mail_sid(mailSid);
  const auto reply = co_await Ask<Common::AddGameFriendReply>(request);
  if (!reply) co_return ReloadAfterFailure();
  if (reply->ret_code() != Common::AddGameFriendReply::RET_OK) {
    Logger::Error("AddGameFriend Fail");
    PopupUtil::ShowErrorAlert();
    co_return ReloadAfterFailure();
  }
  PopupUtil::ShowAlert(Translate("@PopupFriend_AcceptFriend"),
                       [popup = Ref(object.Get<PopupFriend>()), sid = reply->mail_sid()] {
                         if (!popup) return;
                         popup->MarkAsChanged();
                         popup->messageUI->DeleteMessage(sid);
                       });
}

Routine FriendNetworkReceiver::BlockOrUnblock(std::string plazioID, PlayerText nickname, bool isBlock) {
  using Reply = Common::UpdateFriendBlockStateReply;
  Common::UpdateFriendBlockStateRequest request;
  request.set_friend_plazio_id(plazioID);
  request.set_isblock(isBlock);
  const auto reply = co_await Ask<Reply>(request);
  if (!reply) co_return ReloadAfterFailure();
  switch (reply->ret_code()) {
    case Reply::RET_OK: {
      const std::string text = reply->isblock() ? Format(Translate("@PopupFriend_NotifyBlock"), nickname)
                                                : Translate("@PopupFriend_NotifyUnblock");
      PopupUtil::ShowAlert(text, [popup = Ref(object.Get<PopupFriend>()), isBlocked = reply->isblock()] {
        if (!popup) return;
        popup->MarkAsChanged();
        if (isBlocked) {
          popup->friendListUI->Reload();
        } else {
          popup->blockListUI->Reload();
        }
      });
      break;
    }
    case Reply::RET_BLOCK_USER: PopupUtil::ShowAlert(Translate("@PopupMessage_AlreadyBlock")); break;
    case Reply::NONE:
    case Reply::RET_FAIL: PopupUtil::ShowErrorAlert(); break;
    default: break;
  }
}

}  // namespace plazio
