// The safe's smaller popups, and the messages about the safe that the lobby handles.
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "lobby/lobby_scene.h"
#include "session/network.h"
#include "social/safe.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(PopupSafeInputGold)
COMPONENT(PopupSafeConfirm)
COMPONENT(PopupSafeNotiyMaintainFee)
COMPONENT(PopupSafeNotifyExpirated)
COMPONENT(PopupSafeBox_Buy)
COMPONENT(LobbySafe)

// ---- a typed amount --------------------------------------------------------------------------------
void PopupSafeInputGold::OnActive() {
  ListenUntilInactive(InputGold_->changedByPlayer, &PopupSafeInputGold::ChangeValueInput);
}

void PopupSafeInputGold::SetData(PopupSafe& safe) {
  safe_ = safe;
  btnDeposit_->ChangeButtonText(Translate(safe.IsDeposit() ? "@PopupSafeBox_btnDeposit" : "@PopupSafeBox_BtnWitdraw"));
  ChangeValueInput();
}

void PopupSafeInputGold::ChangeValueInput() {
  if (safe_ && field_->FormatAndReadAmount() > safe_->SourceBalance()) {
    field_->ShowError("@PopupSafe_TipEnterGoldError");
  } else {
    field_->ShowTip("@PopupSafe_TipEnterGold");
  }
}

void PopupSafeInputGold::OnBtnOk() {
  if (safe_) safe_->SetTransferAmount(field_->FormatAndReadAmount());
  Hide();
}

// ---- confirmation ----------------------------------------------------------------------------------
void PopupSafeConfirm::SetData(bool isDeposit, int64_t money, int transactionFee, int maintenanceFee,
                               std::function<void()> onOK) {
  SetCallback(std::move(onOK), /*onCancle=*/nullptr);
  title_->text = Translate(isDeposit ? "@PopupSafe_Deposit" : "@PopupSafe_Withdraw");
  message_->text = Translate(isDeposit ? "@PopupSafe_ConfirmDeposit" : "@PopupSafe_ConfirmWithdraw");
  money_->text = ToMoneyString(money);
  lbCommision_->text = Format(Translate("@PopupSafebox_ComfirmCommission"), transactionFee);
  lbTip_->text = Format(Translate("@PopupSafebox_TipComfirmDepositWithdraw"), maintenanceFee);
  lbTip_->object.SetActive(isDeposit);
}

// ---- notices from the server -----------------------------------------------------------------------
void PopupSafeNotiyMaintainFee::SetData(const Common::NoticeSafeMoneyUpdateToC& msg) {
  const auto& tiers = msg.info().default_grades();  // the first is the free tier, the only one with this fee
  lbDepositedGold_->text = ToMoneyString(msg.info().safemoney());
  lbDepositedGold_->object.Parent()->SetActive(msg.has_info());
  lbNotifyContent_->text = Format(Translate("@PopupSafebox_ContentNotifyFee"), ToMoneyString(msg.maintain_fee_gold()));
  if (msg.maintain_fee_charge_times() >= 1) {
    lbNotifyContent_->text += Format(Translate("@PopupSafebox_ChargedTime"), msg.maintain_fee_charge_times());
  }
  lbTipMaintainFee_->text =
      tiers.empty() ? "" : Format(Translate("@PopupSafebox_TipMaintainFee"), tiers[0].maintain_fee());
}

void LobbySafe::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySafe::RcvUserInfo));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySafe::RcvEnterSafeMoneyService));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySafe::RcvUpdateSafeMoney));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySafe::RcvNoticeSafeMoneyUpdateToC));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySafe::RcvWarningSafeMoneyServiceExpiredToC));
}

struct PendingAlert {
  std::string playerId;  // only this player sees the alert
  std::string textKey;
  auto operator<=>(const PendingAlert&) const = default;
};
static PerRun<std::set<PendingAlert>> alertsAfterReconnect;

std::function<void()> AlertAfterReconnect(const char* textKey) {
  return [textKey] { alertsAfterReconnect->insert({MyInfo::Instance().PlazioID(), textKey}); };
}

void LobbySafe::RcvUserInfo(const Common::UserInfoReply&) {
  // If another player is signed in now, the alerts wait until their own player signs in again.
  std::erase_if(*alertsAfterReconnect, [](const PendingAlert& alert) {
    const bool isForThisPlayer = alert.playerId == MyInfo::Instance().PlazioID();
    if (isForThisPlayer) PopupUtil::ShowAlert(Translate(alert.textKey));
    return isForThisPlayer;
  });
}

void LobbySafe::RcvUpdateSafeMoney(const Common::UpdateSafeMoneyReply& reply) {
  if (reply.ret_code() != Common::UpdateSafeMoneyReply::RET_OK) return;
  Logger::Warning("RcvUpdateSafeMoney -----> " + ToLogText(reply));
  if (reply.has_safe_money_info()) MyInfo::Instance().SetSafeMoneyLocally(reply.safe_money_info().safemoney());
  if (reply.has_user_currency_info()) UpdateCurrency(reply.user_currency_info());
}

void LobbySafe::RcvNoticeSafeMoneyUpdateToC(const Common::NoticeSafeMoneyUpdateToC& msg) {
  Logger::Warning("RcvNoticeSafeMoneyUpdateToC ---> " + ToLogText(msg));
  MyInfo& me = MyInfo::Instance();
  const bool isFee = msg.notice_type() == Common::NoticeSafeMoneyUpdateToC::MAINTAIN_FEE;  // otherwise it's a new tier
  if (msg.has_info()) {
    if (auto* user = me.GetUserInfo(); user && !isFee) user->set_safe_type(msg.info().current_safe_type());
    me.SetSafeMoneyLocally(msg.info().safemoney());
  }
  if (msg.user_info().has_currency_info()) UpdateCurrency(msg.user_info().currency_info());
  if (isFee) {
    if (auto* popup = PopupUtil::ShowPopup<PopupSafeNotiyMaintainFee>()) popup->SetData(msg);
    RefreshBalancesInLobby();
  } else if (auto* safe = PopupUtil::FindPopup<PopupSafe>(); safe && msg.has_info()) {
    safe->SetPopupInfo(msg.info());
  }
}

void LobbySafe::RcvWarningSafeMoneyServiceExpiredToC(const Common::WarningSafeMoneyServiceExpiredToC& msg) {
  Logger::Warning("RcvWarningSafeMoneyServiceExpiredToC ---> " + ToLogText(msg));
  if (auto* me = MyInfo::Instance().GetUserInfo()) me->set_safe_type(Common::SafeMoneyInfo::FREE);
  MyInfo::Instance().SetSafeMoneyLocally(0);  // the server has moved this gold to the player's balance
  RefreshBalancesInLobby();
  if (auto* safe = PopupUtil::FindPopup<PopupSafe>()) safe->Hide();  // the popup shows the expired tier
  // The notice doesn't interrupt a player who uses one of these popups.
  for (const char* popupInUse : {"PopupFriend", "PopupShop", "PopupShopAIO", "PopupVipInfo", "PopupOption"}) {
    if (PopupUtil::FindPopup(popupInUse)) return;
  }
  if (LobbySceneManager::GetState() == eLobbyState::InGame) return;  // nothing sets this state at present
  const std::string tierName =
      Translate(msg.pre_safe_type() == Common::SafeMoneyInfo::SILVER ? "@Vip_Silver" : "@SafePremium");
  if (auto* popup = PopupUtil::ShowPopup<PopupSafeNotifyExpirated>()) {
    popup->SetData(
        Format(Translate("@PopupSafeBox_ContentNotifyExpired"), tierName, ToMoneyString(msg.withdraw_gold())));
  }
}

}  // namespace plazio
