#include "lobby/gold_ranking.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/gift_box.h"
#include "lobby/lobby_scene.h"
#include "protocol/numbers.h"
#include "session/ask.h"
#include "session/tracking.h"
#include "toolkit/logger.h"
#include "widgets/vip_icon.h"

namespace plazio {

COMPONENT(LobbyGoldRankingItem)
COMPONENT(LobbyGoldRankingUI)
COMPONENT(RankingGiftTabs)
COMPONENT(PopupRankingChange)

namespace {

constexpr int maxExactRank = 50;  // lower ranks are shown as "50+"

auto DayOf(DateTime time) { return std::chrono::floor<std::chrono::days>(time); }

std::string RankText(int rank) { return rank > maxExactRank ? Translate("@Lobby_RankOver50") : std::to_string(rank); }

}  // namespace

bool GoldRankingItemInfo::CanSendGold(DateTime now) const { return !lastGiftDate || DayOf(*lastGiftDate) < DayOf(now); }

// ---- row -------------------------------------------------------------------------------------------
void LobbyGoldRankingItem::Set(const GoldRankingItemInfo& info) {
  StopRoutines();
  info_ = info;
  const bool isOwn = info.plazioID == MyInfo::Instance().PlazioID();
  rankText_->text = RankText(info.rank);
  rankText_->colour = info.rank <= 3 ? Colour{0xf7, 0xdf, 0xa8} : Colour{0xf7, 0xec, 0xd6};
  nicknameText_->text = info.nickname.EscapedForMarkup();
  // The label is as wide as the name, because the VIP icon follows it.
  constexpr float maxNameWidth = 170;
  nicknameText_->size.x = 0;  // unlimited, to measure the whole name
  nicknameText_->size.x = std::min(std::ceil(nicknameText_->MeasureText().x), maxNameWidth);
  goldText_->text = ToMoneyString(info.money);
  profilePhoto_->SetInfo(info.photoInfo);
  LobbyVIP::SetImgVip(vipIcon_.Get(), info.vipType);
  sendGoldEffect_->object.SetActive(false);
  sendGoldImage_->object.SetActive(true);  // an interrupted AnimateSentGift() leaves the icon hidden
  object.Get<Sprite>()->picture = isOwn ? "RankingList_Me" : "RankingList_01";
  sendGold_->object.SetActive(!isOwn);
  if (!isOwn) UpdateGiftButton();
}

void LobbyGoldRankingItem::UpdateGiftButton() {
  const bool canSend = info_.CanSendGold(VietnamNow());
  sendGoldImage_->picture = canSend ? "Icon_SendGold_N" : "Icon_SendGold_D";
  sendGold_->Enable(canSend);
  if (!canSend) Start(EnableGiftTomorrow());
}

Routine LobbyGoldRankingItem::EnableGiftTomorrow() {
  do {
    co_await 1s;
  } while (!info_.CanSendGold(VietnamNow()));
  UpdateGiftButton();
}

void LobbyGoldRankingItem::OnBtnPlayerInfo() { LobbyFriends::showPlayerInfo(info_.plazioID, profilePhoto_.Get()); }

void LobbyGoldRankingItem::OnBtnSendGold() { LobbyGoldRankingUI::Instance()->ReqSendGoldGift(info_); }

Routine LobbyGoldRankingItem::AnimateSentGift() {
  co_await 0.2s;
  sendGoldImage_->object.SetActive(false);
  sendGoldEffect_->object.SetActive(true);
  sendGoldEffect_->object.position = {};
  sendGoldEffect_->alpha = 1;
  sendGoldEffect_->FadeTo(0, 0.5s);
  co_await sendGoldEffect_->MoveTo({-60, 40}, 0.5s);
  sendGoldEffect_->object.SetActive(false);
  sendGoldImage_->object.SetActive(true);
}

// ---- ranking ---------------------------------------------------------------------------------------
void LobbyGoldRankingUI::OnActive() {
  ListenUntilInactive(LobbyFriends::rankingLoaded, &LobbyGoldRankingUI::SetInfo);
  ListenUntilInactive(MyInfo::Instance().changed, &LobbyGoldRankingUI::UpdateUserCurrencyInfo);
  auto friends = LobbyFriends::Instance();
  const bool isLoaded = friends && !friends->listFriendRank.empty();
  if (isLoaded) SetInfo(friends->listFriendRank);  // may have been loaded while this panel was hidden
}

void LobbyGoldRankingUI::SetInfo(const std::vector<GameFriendInfo>& list) {
  const MyInfo& me = MyInfo::Instance();
  const auto oldRows = std::exchange(goldRankingItemList_, {});
  for (auto& player : list) {
    // This device may have newer data about the player's gold and gifts than the list.
    const bool isOwn = player.plazioId == me.PlazioID();
    const auto oldRow = std::ranges::find(oldRows, player.plazioId, &GoldRankingItemInfo::plazioID);
    std::optional<DateTime> lastGiftDate;  // empty if the player never sent this friend a gift
    if (!player.lastGiftDate.empty()) {
      // An unreadable date counts as today, so that no gift is sent twice.
      lastGiftDate = ParseIsoDateTime(player.lastGiftDate).value_or(VietnamNow());
    }
    if (oldRow != oldRows.end()) lastGiftDate = std::max(lastGiftDate, oldRow->lastGiftDate);
    goldRankingItemList_.push_back(
        {.rank = static_cast<int>(goldRankingItemList_.size()) + 1,
         .photoInfo = isOwn ? me.GetProfileInfo() : ProfilePhotoInfo{player.sex, player.photoUrl},
         .plazioID = player.plazioId,
         .nickname = player.nickName,
         .money = isOwn ? me.GameMoney() : player.gold,
         .lastGiftDate = lastGiftDate,
         .vipType = ParseInteger<int>(player.vipType).value_or(0)});
  }
  if (list.size() != oldRows.size()) return ShowListFromTop();
  // Unlike ShowListFromTop(), UpdateData() keeps the scroll position.
  for (const auto& row : goldRankingItemList_) infiniteList_->UpdateData(row.rank - 1, row);
}

void LobbyGoldRankingUI::ShowListFromTop() {
  emptyItem_->SetActive(goldRankingItemList_.empty());
  infiniteList_->InitTableView(goldRankingItemList_);
}

void LobbyGoldRankingUI::UpdateUserCurrencyInfo() {
  auto own = std::ranges::find(goldRankingItemList_, MyInfo::Instance().PlazioID(), &GoldRankingItemInfo::plazioID);
  if (own == goldRankingItemList_.end()) return;
  own->money = MyInfo::Instance().GameMoney();
  own->photoInfo = MyInfo::Instance().GetProfileInfo();
  infiniteList_->UpdateData(own->rank - 1, *own);
}

void LobbyGoldRankingUI::OnBtnFacebookInvite() { LobbyFriends::inviteFriends(); }

static std::string GiftErrorText(Common::SendGoldGiftReply::eRetCode code) {
  using Reply = Common::SendGoldGiftReply;
  switch (code) {
    case Reply::RET_LIMIT_LEVEL:
      return Format(Translate("@Popup_SendGoldLevelLimit"),
                    QuenvarConfigData::Instance().GetClientNumber("sendGiftLevel"));
    case Reply::RET_NO_GOLD: return Translate("@PopupSendGold_NoGold");
    case Reply::RET_BLOCK_FRIEND: return Translate("@PopupSendGold_Blocked");
    case Reply::RET_MAX_COUNT:
    case Reply::RET_ALREADY_GIFT: return Translate("@PopupSendGold_AlreadyGift");
    default:
      Logger::Error("SendGoldGiftReply RetCode = " + PascalCaseEnumName(code));
      return Translate("@PopupSendGold_Error");
  }
}

Routine LobbyGoldRankingUI::SendGoldGift(GoldRankingItemInfo receiver) {
  using Reply = Common::SendGoldGiftReply;
  constexpr int dailyGiftType = 1;
  constexpr int64_t giftGold = 1000;  // the server's amount for a daily gift
  Common::SendGoldGiftRequest request;
  request.set_gift_type(dailyGiftType);
  request.set_receiver_id(receiver.plazioID);
  Logger::Info(Format("ReqSendGoldGift--->giftType: {0}---plazioId: {1}", dailyGiftType, receiver.plazioID));
  FacebookTrackingManager::LogPlazioEvent("SendGold", receiver.plazioID, giftGold);
  const auto receivedReply = co_await Ask<Reply>(request);
  if (!receivedReply) {  // the server may have sent the gift, so the ranking and the gold are requested again
    co_await WaitUntilReconnected();
    LobbySceneManager::friendRankingReloadRequested();
    RefreshBalancesInLobby();
    co_return;
  }
  const Reply& reply = *receivedReply;
  if (reply.gift_type() != dailyGiftType) co_return;
  if (reply.ret_code() == Reply::RET_OK) {
    PopupUtil::ShowAlert(
        Format(Translate("@Popup_SuccessSendGold"), ToMoneyString(giftGold), receiver.nickname),
        [self = Ref(*this), receiver, reply, updateCurrency = DeferredCurrencyUpdate(reply.currency_info())] {
          if (self) self->SuccessSendGold(receiver.nickname);
          if (reply.has_currency_info()) updateCurrency();
        });
  } else {
    PopupUtil::ShowAlert(GiftErrorText(reply.ret_code()));
  }
}

void LobbyGoldRankingUI::SuccessSendGold(const PlayerText& nickname) {
  auto receiver = std::ranges::find(goldRankingItemList_, nickname, &GoldRankingItemInfo::nickname);
  if (receiver == goldRankingItemList_.end()) return;
  receiver->lastGiftDate = VietnamNow();
  infiniteList_->UpdateData(receiver->rank - 1, *receiver);
  auto* row = dynamic_cast<LobbyGoldRankingItem*>(infiniteList_->GetItemFromData(receiver->rank - 1));
  if (row) row->PlaySendGoldEffect();
}

// ---- tabs ------------------------------------------------------------------------------------------
void RankingGiftTabs::OnActive() {
  ListenUntilInactive(MyInfo::Instance().changed, &RankingGiftTabs::SetNewGiftBoxCount);
  tabs_->RegisterCallback([this](int tab) { ShowTab(tab); });
  SetNewGiftBoxCount();
  const int selectedTab = tabs_->GetSelectIndex();
  ShowTab(selectedTab < 0 ? Ranking : selectedTab);  // the index is negative until a tab is selected
}

void RankingGiftTabs::ShowTab(int tab) {
  ranking_->SetActive(tab == Ranking);
  gifts_->SetActive(tab == Gifts);
}

void RankingGiftTabs::SetNewGiftBoxCount() { UpdateNewGiftsBadge(*giftsTabBadge_); }

// ---- change of rank --------------------------------------------------------------------------------
void PopupRankingChange::FillRow(Object& row, const ProfilePhotoInfo& photo, const PlayerText& nickname, int oldRank,
                                 int newRank) {
  row.GetInTree<ProfilePhotoComponent>()->SetInfo(photo);
  row.FindDescendant("nickname")->Get<Label>()->text = nickname.EscapedForMarkup();
  row.FindDescendant("prev")->Get<Label>()->text = RankText(oldRank);
  row.FindDescendant("next")->Get<Label>()->text = RankText(newRank);
}

void PopupRankingChange::SetPopupInfo(int prevRank, int nextRank, const ProfilePhotoInfo& otherUserProfile,
                                      const PlayerText& otherUserNickname) {
  const MyInfo& me = MyInfo::Instance();
  const bool isUp = nextRank < prevRank;
  // The rows begin in the old order. Play() lets them change places.
  Object& ownRow = *rows_[isUp ? 1 : 0];
  Object& otherRow = *rows_[isUp ? 0 : 1];
  FillRow(ownRow, me.GetProfileInfo(), me.NIckname(), prevRank, nextRank);
  // The friend had the rank that the player has now, and moved by one.
  const int otherNewRank = isUp ? nextRank + 1 : nextRank - 1;
  FillRow(otherRow, otherUserProfile, otherUserNickname, nextRank, otherNewRank);
  title_->text = Translate(isUp ? "@Ui_RankUp" : "@Ui_RankDown");
  Start(Play());
}

Routine PopupRankingChange::Play() {
  co_await 0.8s;
  Widget& upper = *rows_[0]->GetInTree<Widget>();
  Widget& lower = *rows_[1]->GetInTree<Widget>();
  const Vec3 upperPosition = rows_[0]->position, lowerPosition = rows_[1]->position;
  upper.MoveTo(lowerPosition, 0.5s);
  lower.MoveTo(upperPosition, 0.5s);
  co_await 4.2s;  // the player reads the new order
  Hide();
}

void PopupRankingChange::OnReceiveEscape() {
  if (GameTime() - startTime_ > 1) Hide();  // an earlier key press was not meant for this popup, which opens by itself
}

}  // namespace plazio
