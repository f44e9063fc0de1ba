#include "lobby/gift_box.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "lobby/lobby_friends.h"
#include "lobby/lobby_scene.h"
#include "lobby/user_info.h"
#include "protocol/numbers.h"
#include "session/ask.h"
#include "session/tracking.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(LobbyGiftBoxItem)
COMPONENT(LobbyGiftBoxUI)

using Common::MailInfo;

// ---- row -------------------------------------------------------------------------------------------
void LobbyGiftBoxItem::Set(const GiftBoxItemInfo& info) {
  info_ = info;
  const bool isFromServer = info.nickname.empty();
  plazioImage_->SetActive(isFromServer);
  profilePhoto_->object.SetActive(!isFromServer);
  if (isFromServer) {
    profilePhoto_->Reset();
  } else {
    profilePhoto_->SetInfo(info.photoInfo);
  }
  goldText_->text = ToMoneyString(info.money);
  LocalizeText();
}

void LobbyGiftBoxItem::LocalizeText() {
  if (!info_.nickname.empty()) {
    titleText_->text = Format(Translate("@Lobby_SentGold"), info_.nickname);
  } else if (!info_.message.empty()) {
    titleText_->text = info_.message.EscapedForMarkup();
  } else {
    titleText_->text = Translate("@GiftBoxReason_" + info_.reason);
  }
}

void LobbyGiftBoxItem::OnBtnPlayerInfo() {
  if (!info_.nickname.empty()) LobbyFriends::showPlayerInfo(info_.plazioID, profilePhoto_.Get());
}

void LobbyGiftBoxItem::OnBtnReceiveGold() {
  LobbyGiftBoxUI::Instance()->ReqReceiveMailItem(info_.mailSid);
  FacebookTrackingManager::LogPlazioEvent("ReceiveGold", info_.reason, info_.money);
}

// ---- gift box --------------------------------------------------------------------------------------
bool IsGiftCategory(MailInfo::eMailCategory category) {
  return category == MailInfo::NONE || category == MailInfo::GOLD_PRESENT || category == MailInfo::SHOP ||
         category == MailInfo::GIFT;
}

bool BelongsInGiftBox(const MailInfo& mail) {
  return IsGiftCategory(MailInfo::eMailCategory(mail.mail_category())) || mail.item_info().quantity() > 0;
}

void UpdateNewGiftsBadge(Object& badge) {
  const int count = MyInfo::Instance().newGiftBoxCount;
  badge.SetActive(count > 0);
  badge.GetInTree<Label>()->text = count > 99 ? "99+" : std::to_string(count);
}

void LobbyGiftBoxUI::OnActive() {
  ListenUntilInactive(MyInfo::Instance().changed, &LobbyGiftBoxUI::ReloadIfMoreGifts);
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyGiftBoxUI::RcvMailBox));
  ListenUntilInactive(
      ClientNetwork::AddHandler<Common::MailInfoReply>(*this, [this](const auto&) { isGiftCountCurrent_ = true; }));
  lastGiftCount_ = MyInfo::Instance().newGiftBoxCount;
  ReqMailBox();
}

void LobbyGiftBoxUI::ReloadIfMoreGifts() {
  const int count = MyInfo::Instance().newGiftBoxCount;
  const int previousCount = std::exchange(lastGiftCount_, count);
  if (count > previousCount) ReqMailBox();
}

void LobbyGiftBoxUI::OnInactive() {
  giftBoxItemList_.clear();
  infiniteList_->Clear();
  emptyItem_->SetActive(false);  // until the gifts are loaded again
}

Routine LobbyGiftBoxUI::Load() {
  constexpr int giftMailboxType = 1;
  Common::MailBoxRequest request;
  request.set_mail_box_type(giftMailboxType);
  const auto reply = co_await Ask<Common::MailBoxReply>(request);  // RcvMailBox() handles it
  const bool wasCancelled = !reply && IsLoggedInToGameServer();
  if (reply || wasCancelled) co_return;
  co_await WaitUntilReconnected();  // the reply was lost, so the gifts have to be loaded again
  ReqMailBox();
}

// Also handles a reply that arrives after the player cancelled the wait.
void LobbyGiftBoxUI::RcvMailBox(const Common::MailBoxReply& box) {
  const auto& mails = box.mail_infos();
  // The list of other mails comes in the same type of message, but has no gifts. An empty message can be for either
  // list, but removes no gifts, see SetInfo().
  const bool hasGift = std::ranges::any_of(mails, BelongsInGiftBox);
  if (hasGift || mails.empty()) SetInfo({mails.begin(), mails.end()});
}

void LobbyGiftBoxUI::SetInfo(const std::vector<MailInfo>& mailInfoList) {
  std::vector<GiftBoxItemInfo> gifts;
  for (auto& mail : mailInfoList) {
    const int category = mail.mail_category();
    if (category == MailInfo::FRIEND_REQUEST || category == MailInfo::SEND_MESSAGE || category == MailInfo::NOTICE) {
      Logger::Warning("Received unexpected mail type in LobbyGiftBoxUI: " + std::to_string(category));
      continue;
    }
    auto& sender = mail.sender();
    gifts.push_back({.mailSid = mail.mail_sid(),
                     .plazioID = sender.plazio_id(),
                     .nickname = sender.nickname(),
                     .photoInfo = {sender.sex(), sender.photo_path()},
                     .message = mail.mail_title(),
                     // The server may leave out the reason if the gift is for a mission.
                     .reason = mail.reason().empty() ? "MISSION_COMPLETED" : mail.reason(),
                     .money = mail.item_info().quantity()});
  }
  const bool hasNewGift = std::ranges::any_of(gifts, [&](auto& gift) {
    return std::ranges::find(giftBoxItemList_, gift.mailSid, &GiftBoxItemInfo::mailSid) == giftBoxItemList_.end();
  });
  if (hasNewGift) giftBoxItemList_ = std::move(gifts);
  if (hasNewGift || giftBoxItemList_.empty()) ShowListFromTop();
}

void LobbyGiftBoxUI::ShowListFromTop() {
  emptyItem_->SetActive(giftBoxItemList_.empty());
  infiniteList_->InitTableView(giftBoxItemList_);
}

int64_t LobbyGiftBoxUI::GetTakeMoneyInfo(const std::vector<int64_t>& sids) const {
  int64_t gold = 0;
  for (int64_t sid : sids) {
    auto found = std::ranges::find(giftBoxItemList_, sid, &GiftBoxItemInfo::mailSid);
    if (found != giftBoxItemList_.end()) gold = SaturatingAdd(gold, found->money);
  }
  return gold;
}

void LobbyGiftBoxUI::TakeGift(const std::vector<int64_t>& sids) {
  for (int64_t sid : sids) {  // removes single rows, so that the list keeps its scroll position
    const auto gift = std::ranges::find(giftBoxItemList_, sid, &GiftBoxItemInfo::mailSid);
    if (gift == giftBoxItemList_.end()) continue;
    infiniteList_->RemoveData(static_cast<int>(gift - giftBoxItemList_.begin()));
    giftBoxItemList_.erase(gift);
  }
  emptyItem_->SetActive(giftBoxItemList_.empty());
}

Routine LobbyGiftBoxUI::Receive(int64_t mailSid) {
  Common::ReceiveMailItemRequest request;
  request.add_mail_sids(mailSid);
  const auto receivedReply =
      co_await Ask<Common::ReceiveMailItemReply>(request).OnReplyAfterCancel([](auto& lateReply) {
        if (lateReply.has_currency_info()) UpdateCurrency(lateReply.currency_info());
      });
  if (!receivedReply || receivedReply->mail_sids().empty()) {
    // The server may have paid the gold already, so the gifts and the balance are requested again.
    if (receivedReply) PopupUtil::ShowErrorAlert();
    co_await WaitUntilReconnected();
    giftBoxItemList_.clear();  // otherwise, SetInfo() could keep the old list
    ReqMailBox();
    RefreshBalancesInLobby();
    co_return;
  }
  const Common::ReceiveMailItemReply& reply = *receivedReply;
  const std::vector<int64_t> collectedSids(reply.mail_sids().begin(), reply.mail_sids().end());
  isGiftCountCurrent_ = false;
  auto onAlertClosed = [self = Ref(*this), collectedSids, reply,
                        updateCurrency = DeferredCurrencyUpdate(reply.currency_info())] {
    const bool hasServerCount = self && self->isGiftCountCurrent_;
    if (self) self->TakeGift(collectedSids);
    if (auto userInfo = LobbyUserInfoUI::Instance()) userInfo->ShowCoinEffect();
    if (reply.has_currency_info()) updateCurrency();
    MyInfo& me = MyInfo::Instance();
    // A new count from the server no longer includes the collected gift.
    if (!hasServerCount) me.newGiftBoxCount = std::max(me.newGiftBoxCount - 1, 0);
    me.changed();
  };
  const std::string gold = ToMoneyString(GetTakeMoneyInfo(collectedSids));
  PopupUtil::ShowAlert(Format(Translate("@Lobby_ReceiveGift"), gold), onAlertClosed);
}

}  // namespace plazio
