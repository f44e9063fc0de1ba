// The safe. The player moves gold between it and their balance, and the safe's tier limits how much gold it can
// contain.
#pragma once
#include "core/popup_button.h"
#include "core/popup_message.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "social/gold_field.h"

namespace plazio {

class PopupSafe;

class PopupSafe_Item : public Component {  // a button with an amount to deposit or withdraw
 public:
  using SafeType = Common::SafeMoneyInfo::eUpgradePackType;
  // What a tap does. Templates can change it, but none does. SetData disables a button that needs a better tier.
  enum class SafeboxButtonState { Available, SilverRequired, PremiumRequired };
  BOOST_DESCRIBE_NESTED_ENUM(SafeboxButtonState, Available, SilverRequired, PremiumRequired)
  // `index` only selects the icon. The button is disabled if `currentTier` is too low.
  void SetData(const Common::SafeMoneyInfo::SafeMoneyDenomination& item, int index, SafeType currentTier);

  void Select(bool isSelected);  // only marks the button; PopupSafe has the amount
  void SetClickable(bool isClickable);
  // Selects or deselects the amount. Offers a better safe instead if the state is SilverRequired or PremiumRequired.
  void OnBtn();

  int64_t money = 0;  // -1 if the player types the amount
  bool isSelected = false;

 private:
  SafeboxButtonState currentButtonState_ = SafeboxButtonState::Available;
  SafeType requiredTier_ = Common::SafeMoneyInfo::FREE;  // the lowest tier that can use this amount
  Ref<Sprite> iconImage_;
  Ref<Sprite> lock_;  // icon of requiredTier_, shown if the player's tier is too low
  Ref<Label> moneyText_;
  FIELDS(PopupSafe_Item, Component, currentButtonState_, iconImage_, lock_, moneyText_, OnBtn)
};

class PopupSafe : public PopupBase {
 public:
  // Also stores the safe's balance in MyInfo.
  void SetPopupInfo(const Common::SafeMoneyInfo& info);
  // Shows the alert that a transfer succeeded, then animates the balances. `type` is 0 for a deposit, 1 for a
  // withdrawal.
  void UpdateSafeMoneyInfo(int type, int64_t changeMoney, const Common::SafeMoneyInfo& info);

  // Selects only this amount, or deselects it. The item without an amount opens PopupSafeInputGold.
  void ToggleAmount(PopupSafe_Item& item);
  void SetTransferAmount(int64_t money);         // limited to SourceBalance(); ignored during a transfer
  bool IsDeposit() const { return isDeposit_; }  // whether the tab for deposits is open
  // Returns the gold that can be moved: the player's balance for a deposit, the safe's content for a withdrawal.
  int64_t SourceBalance() const { return isDeposit_ ? fundMoney_ : depositMoney_; }

  void OnActive() override;
  void OnBtnDeposit() { ShowTab(/*isDeposit=*/true); }      // only opens the tab
  void OnBtnWithdrawal() { ShowTab(/*isDeposit=*/false); }  // only opens the tab
  // Deposits or withdraws the selected amount, after a confirmation. The open tab decides the direction.
  void OnBtnMoney() { ConfirmAndTransfer(currentMoney_); }
  void OnBtnMoneyAll() { ConfirmAndTransfer(SourceBalance()); }  // as OnBtnMoney, but with all gold
  void OnBtnMoneyCancle();                                       // deselects the amount
  void OnBtnChangePassword();
  using SafeType = Common::SafeMoneyInfo::eUpgradePackType;
  // Asks whether to buy this tier, if it is for sale. `isUpgrade` only changes the text.
  void AskPurchase(SafeType safeboxPackage, bool isUpgrade);
  void OnBtnBuySilverSafebox() { AskPurchase(Common::SafeMoneyInfo::SILVER, /*isUpgrade=*/false); }
  void OnBtnBuyPremiumSafebox() { AskPurchase(Common::SafeMoneyInfo::PREMIUM, /*isUpgrade=*/false); }

 private:
  const Common::SafeMoneyInfo::DefaultGrade* TierOf(SafeType type) const;  // null if the server didn't send it
  // Returns the last product for this tier that is paid at the phone's store, or null.
  const Common::ShopProductInfo* FindPhoneStoreProduct(SafeType type) const;
  void ShowTab(bool isDeposit);  // also deselects the amount
  // Shows the tier, how full the safe is, how many transfers are left today, and which tiers can be bought.
  void UpdateTierAndLimits();
  // Shows how long this tier lasts. If it is better than the player's tier, also shows a button to buy it. Otherwise,
  // shows a check mark.
  void UpdateTierOffer(SafeType offeredTier);
  void LoadBalancesFromMyInfo();  // also shows them
  void OnMyInfoChanged();
  void ShowBalances(int64_t fund, int64_t deposit);  // `deposit` is the gold in the safe
  void UpdateButtons();                              // also shows how many transfers are left today
  void ConfirmAndTransfer(int64_t money);
  Routine ReqUpdateSafeMoney(int type, int64_t money);     // `type` is 0 for a deposit, 1 for a withdrawal
  Routine AnimateAndFinishTransfer(int64_t goldIntoSafe);  // negative for a withdrawal

  Common::SafeMoneyInfo safeMoneyInfo_;  // tier, limits, fees and products, from the server
  bool isDeposit_ = true;
  bool isPlaying_ = false;    // true during a transfer, from the request to the end of the animation
  int64_t fundMoney_ = 0;     // the player's balance outside the safe
  int64_t depositMoney_ = 0;  // gold in the safe
  int64_t currentMoney_ = 0;  // the selected amount

  Ref<PopupButton> depositTab_, withdrawalTab_;
  Ref<PopupButton> btnMoney_;                // deposits or withdraws the selected amount
  Ref<PopupButton> btnMoneyAll_;             // deposits or withdraws all gold; only for the premium tier
  Ref<PopupButton> btnCancle_;               // deselects the amount
  Ref<Label> lbFund_, lbDeposit_, lbMoney_;  // show fundMoney_, depositMoney_ and currentMoney_
  Ref<Label> lbRemainCount_;                 // deposits and withdrawals left today
  Ref<Label> lbGoldBalanceAllowed_;          // how much gold the safe can contain
  Ref<Gauge> balance_;                       // how full the safe is
  Ref<Sprite> arrow_;                        // direction of the transfer
  Ref<Sprite> iconTitle_;                    // tier of the safe
  Ref<Rows> items_;                          // the amounts to choose from
  Ref<Object> silverOffer_, premiumOffer_;   // always shown; only a better tier than the player's can be bought
  FIELDS(PopupSafe, PopupBase, depositTab_, withdrawalTab_, btnMoneyAll_, btnCancle_, btnMoney_, lbFund_, lbDeposit_,
         lbMoney_, lbRemainCount_, lbGoldBalanceAllowed_, balance_, arrow_, iconTitle_, items_, silverOffer_,
         premiumOffer_, OnBtnDeposit, OnBtnWithdrawal, OnBtnMoney, OnBtnMoneyAll, OnBtnMoneyCancle, OnBtnChangePassword,
         OnBtnBuySilverSafebox, OnBtnBuyPremiumSafebox)
};

// ---- smaller popups --------------------------------------------------------------------------------
class PopupSafeInputGold : public PopupBase {  // opens above PopupSafe, to type the amount
 public:
  void SetData(PopupSafe& safe);
  void ChangeValueInput();  // called after each change of the text; shows whether the amount is allowed
  void OnBtnOk();           // selects the amount in the safe, but moves no gold yet
  void OnActive() override;
  void OnFirstFrame() override { InputGold_->Focus(); }

 private:
  Ref<PopupSafe> safe_;
  Ref<GoldField> field_;
  Ref<TextInput> InputGold_;     // the text field in field_
  Ref<PopupButton> btnDeposit_;  // calls OnBtnOk, also for a withdrawal
  FIELDS(PopupSafeInputGold, PopupBase, field_, InputGold_, btnDeposit_, OnBtnOk)
};

class PopupSafeConfirm : public PopupSimple {  // asks before gold is moved
 public:
  // Both fees are in percent. The safe's maintenance fee is only shown for a deposit.
  void SetData(bool isDeposit, int64_t money, int transactionFee, int maintenanceFee, std::function<void()> onOK);
  void OnReceiveEscape() override { Hide(); }  // cancels the transfer

 private:
  Ref<Label> title_, message_, money_;
  Ref<Label> lbCommision_;  // the transaction fee
  Ref<Label> lbTip_;        // the maintenance fee
  FIELDS(PopupSafeConfirm, PopupSimple, title_, message_, money_, lbCommision_, lbTip_)
};

class PopupSafeNotiyMaintainFee : public PopupBase {  // tells the player that the server took the maintenance fee
 public:
  void SetData(const Common::NoticeSafeMoneyUpdateToC& msg);

 private:
  Ref<Label> lbDepositedGold_;   // gold that is left in the safe
  Ref<Label> lbNotifyContent_;   // the fee that was taken
  Ref<Label> lbTipMaintainFee_;  // the fee's rate in percent
  FIELDS(PopupSafeNotiyMaintainFee, PopupBase, lbDepositedGold_, lbNotifyContent_, lbTipMaintainFee_)
};

class PopupSafeNotifyExpirated : public PopupBase {  // tells the player that their safe's tier expired
 public:
  void SetData(const std::string& text) { contentNotify_->text = text; }

 private:
  Ref<Label> contentNotify_;
  FIELDS(PopupSafeNotifyExpirated, PopupBase, contentNotify_)
};

class PopupSafeBox_Buy : public Component {  // unused; has no behaviour
 private:
  Ref<Object> zirbelIcon_;  // the premium currency
  FIELDS(PopupSafeBox_Buy, Component, zirbelIcon_)
};

// Returns a callback for Ask(…).OnLost(). Use it if the server may have carried out the request although the reply was
// lost. After the reconnect, LobbySafe shows an alert with this text, also for mail and gifts.
std::function<void()> AlertAfterReconnect(const char* textKey);

// A child of the lobby's safe button. Opens the safe, and handles the server's notices about fees and expiry.
class LobbySafe : public Component {
 public:
  void OnActive() override;

 private:
  void RcvUserInfo(const Common::UserInfoReply&);  // shows the alerts of AlertAfterReconnect
  // Opens the popup in which the player enters or creates the password.
  void RcvEnterSafeMoneyService(const Common::EnterSafeMoneyServiceReply& reply);
  // Updates the balances, even while PopupSafe is closed.
  void RcvUpdateSafeMoney(const Common::UpdateSafeMoneyReply& reply);
  // The server took the maintenance fee, or the player bought a tier.
  void RcvNoticeSafeMoneyUpdateToC(const Common::NoticeSafeMoneyUpdateToC& msg);
  // The tier that the player paid for expired, and the server moved the gold from the safe to the player's balance.
  void RcvWarningSafeMoneyServiceExpiredToC(const Common::WarningSafeMoneyServiceExpiredToC& msg);
  FIELDS(LobbySafe, Component)
};

}  // namespace plazio
