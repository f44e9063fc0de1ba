// The parts of AllInOneLobbySceneManager that belong to no game: the panel with news, gifts and chat, the button for
// guests, and the offer to players who are out of gold.
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "lobby/all_in_one/lobby_scene.h"
#include "lobby/lobby_friends.h"
#include "lobby/open_shop.h"
#include "lobby/user_list_popups.h"
#include "protocol/numbers.h"
#include "session/tracking.h"
#include "toolkit/logger.h"

namespace plazio {

void AllInOneLobbySceneManager::SetNewsPanelOpen(bool isOpen) {
  lobbyRoot_->SetActive(isOpen);
  if (isOpen) ShowBanner();
  if (isOpen && LobbyFriends::Instance()->listFriendRank.empty()) friendRankingReloadRequested();
}

void AllInOneLobbySceneManager::OnBtnGiftBoxTab() {
  SetNewsPanelOpen(true);
  LobbySceneManager::OnBtnGiftBoxTab();
}

void AllInOneLobbySceneManager::OnBtnChannelUserList() { PopupUtil::ShowPopup<PopupChannel_UserList>(); }

// ---- guests ----------------------------------------------------------------------------------------
void AllInOneLobbySceneManager::CheckGuestNoti() { linkGuest_->SetActive(MyInfo::Instance().isGuestLogin); }

void AllInOneLobbySceneManager::OnBtnLinkGuest() { PopupUtil::ShowPopup<>("PopupOption"); }

void AllInOneLobbySceneManager::RcvUserInfo(const Common::UserInfoReply& reply) {
  Logger::Info("AIO--------- RcvUserInfo" + plazio::ToLogText(reply));
}

// ---- gold ------------------------------------------------------------------------------------------
void AllInOneLobbySceneManager::UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency) {
  LobbySceneManager::UpdateUserCurrencyInfo(currency);
  MyInfo::Instance().SetSafeMoneyLocally(currency.safe_money());
}

// The delay lets other data arrive after the gold. A transfer to the safe changes the two balances one after the other,
// and the server sends the number of free gold claims shortly after the balances.
void AllInOneLobbySceneManager::ScheduleLowGoldCheck() {
  CancelCalls(&AllInOneLobbySceneManager::CheckForLowGold);
  CallLater(0.5s, &AllInOneLobbySceneManager::CheckForLowGold);
}

void AllInOneLobbySceneManager::CheckForLowGold() {
  // After the player enters the lobby, other popups come first.
  if (hasJustEnteredLobby_ && !PopupManager::Instance()->Showing().empty()) return ScheduleLowGoldCheck();
  const int64_t totalGold = SaturatingAdd(MyInfo::Instance().GameMoney(), MyInfo::Instance().SafeMoney());
  const int64_t previousTotalGold = std::exchange(lastTotalGold_, totalGold);
  const bool isAfterEntering = std::exchange(hasJustEnteredLobby_, false);
  if (totalGold != previousTotalGold || isAfterEntering) OfferGoldIfLow(isAfterEntering);
}

void AllInOneLobbySceneManager::OfferGoldIfLow(bool isAfterEntering) {
  constexpr int64_t maxGoldForOffer = 4999;  // including the safe
  const MyInfo& me = MyInfo::Instance();
  if (!me.isInitialized || SaturatingAdd(me.GameMoney(), me.SafeMoney()) > maxGoldForOffer) return;
  if (!isAfterEntering) FacebookTrackingManager::LogPlazioEvent("OutofGold", me.PlazioID());
  if (goldOffer_) return;
  const bool canGetFreeGold = me.freeGoldCount || me.checkMissionCount || me.newGiftBoxCount || me.rewardAdsCount;
  if (canGetFreeGold) {
    if (isAfterEntering) goldOffer_ = PopupUtil::ShowPopup<>("PopupGetFreeGold");  // not after each loss
  } else {
    goldOffer_ =
        PopupUtil::ShowMessagePopup(Translate("@PopupGetFreeGold_Title"), Translate("@PopupGetFreeGold_GotoShop"),
                                    Translate("@PopupGetFreeGold_Shop"), Translate("@Popup_Cancle"),
                                    OpenShopPopupWithAdverts, [] { Logger::Info("PopupGetFreeGold_Title--- Cancle"); });
  }
}

}  // namespace plazio
