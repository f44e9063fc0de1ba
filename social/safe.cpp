#include "social/safe.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "lobby/purchases.h"
#include "session/ask.h"
#include "session/tracking.h"
#include "social/safe_password.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(PopupSafe_Item)
COMPONENT(PopupSafe)

using SafeInfo = Common::SafeMoneyInfo;
using State = PopupButton::State;

constexpr int depositType = 0, withdrawalType = 1;  // directions in UpdateSafeMoneyRequest and its reply

static std::string PriceOf(const Common::ShopProductInfo& product) {
  return MakeStringMoneyFull(product.pay_price() / 100) + " VND";  // pay_price is in hundredths of VND
}

static const char* SuccessTextKey(bool isWithdrawal) {
  return isWithdrawal ? "@PopupSafe_SuccessWithdraw" : "@PopupSafe_SuccessDeposit";
}

static void PulseLabel(Label& amount) { amount.PunchScale({0.2f, 0.2f}, 0.1s); }

// ---- an amount -------------------------------------------------------------------------------------
void PopupSafe_Item::SetData(const SafeInfo::SafeMoneyDenomination& item, int index, SafeType currentTier) {
  money = item.gold_value();
  requiredTier_ = item.safe_type();
  static constexpr const char* icons[] = {"ico_gold1000k",  "ico_gold5000k",   "ico_gold10000k",
                                          "ico_gold50000k", "ico_gold100000k", "ico_gold500000k"};
  const char* icon = index < int(std::size(icons)) ? icons[index] : icons[0];
  const bool isTyped = money < 0;
  iconImage_->picture = isTyped ? "ico_goldenter" : icon;
  moneyText_->text = isTyped ? Translate("@Ui_EnterAmount") : ToMoneyString(money);
  const bool isLocked = currentTier < requiredTier_;
  lock_->object.SetActive(isLocked);
  lock_->picture = requiredTier_ == SafeInfo::SILVER ? "safe-silver" : "safe-premium";
  iconImage_->alpha = isLocked ? 0.35f : 1;
  moneyText_->alpha = isLocked ? 0.5f : 1;
  SetClickable(!isLocked);
  Select(false);
}

void PopupSafe_Item::SetClickable(bool isClickable) { object.Get<Button>()->enabled = isClickable; }

void PopupSafe_Item::Select(bool newIsSelected) {
  isSelected = newIsSelected;
  object.Get<Sprite>()->picture = isSelected ? "row-on" : "input";
}

void PopupSafe_Item::OnBtn() {
  using enum SafeboxButtonState;
  PopupSafe& safe = *object.GetInSelfOrAncestors<PopupSafe>();
  switch (currentButtonState_) {
    case Available: return safe.ToggleAmount(*this);
    // No template uses the other two states. They offer a tier only if it is better than requiredTier_.
    case PremiumRequired:
      if (requiredTier_ == SafeInfo::SILVER || requiredTier_ == SafeInfo::FREE) {
        safe.AskPurchase(SafeInfo::PREMIUM, /*isUpgrade=*/requiredTier_ == SafeInfo::SILVER);
      }
      return;
    case SilverRequired:
      if (requiredTier_ == SafeInfo::FREE) safe.AskPurchase(SafeInfo::SILVER, /*isUpgrade=*/false);
  }
}

// ---- balances and tier -----------------------------------------------------------------------------
void PopupSafe::SetPopupInfo(const SafeInfo& info) {
  safeMoneyInfo_ = info;
  MyInfo::Instance().SetSafeMoneyLocally(info.safemoney());

  std::vector<SafeInfo::SafeMoneyDenomination> amounts(info.denominationitems().begin(),
                                                       info.denominationitems().end());
  std::string logText = "safe info --> ";
  for (auto& amount : amounts) logText += ToLogText(amount);
  Logger::Info(logText);
  std::ranges::stable_sort(amounts, {}, &SafeInfo::SafeMoneyDenomination::order);
  items_->object.ForEachInTree<PopupSafe_Item>([](auto& oldItem) { oldItem.object.DestroyNow(); });
  for (int i = 0; i < static_cast<int>(amounts.size()); ++i) {
    CreateFromTemplate<PopupSafe_Item>(items_->object).SetData(amounts[i], i, info.current_safe_type());
  }
  ShowTab(isDeposit_);
  LoadBalancesFromMyInfo();
}

void PopupSafe::OnActive() {
  PopupBase::OnActive();
  ListenUntilInactive(MyInfo::Instance().changed, &PopupSafe::OnMyInfoChanged);
}

void PopupSafe::OnMyInfoChanged() {
  const MyInfo& me = MyInfo::Instance();
  const bool isChanged = fundMoney_ != me.GameMoney() || depositMoney_ != me.SafeMoney();
  if (isChanged && !isPlaying_) LoadBalancesFromMyInfo();
}

void PopupSafe::LoadBalancesFromMyInfo() {
  fundMoney_ = MyInfo::Instance().GameMoney();
  depositMoney_ = MyInfo::Instance().SafeMoney();
  safeMoneyInfo_.set_safemoney(depositMoney_);
  ShowBalances(fundMoney_, depositMoney_);
  UpdateTierAndLimits();
  SetTransferAmount(currentMoney_);
}

void PopupSafe::ShowBalances(int64_t fund, int64_t deposit) {
  lbFund_->text = ToMoneyString(fund);
  lbDeposit_->text = ToMoneyString(deposit);
}

const SafeInfo::DefaultGrade* PopupSafe::TierOf(SafeType type) const {
  auto found = std::ranges::find(safeMoneyInfo_.default_grades(), type, &SafeInfo::DefaultGrade::safe_type);
  return found == safeMoneyInfo_.default_grades().end() ? nullptr : &*found;
}

const Common::ShopProductInfo* PopupSafe::FindPhoneStoreProduct(SafeType type) const {
  const Common::ShopProductInfo* product = nullptr;
  for (auto& upgrade : safeMoneyInfo_.upgradeitems()) {
    const bool fits =  // DOLLAR_CARD means the phone's store
        upgrade.safe_type() == type && upgrade.item().pay_type() == Common::ShopEnum::ePayType_DOLLAR_CARD;
    if (fits) product = &upgrade.item();
  }
  return product;
}

void PopupSafe::UpdateTierAndLimits() {
  const SafeType current = safeMoneyInfo_.current_safe_type();
  const auto* tier = TierOf(current);
  const int64_t gold = safeMoneyInfo_.safemoney();
  const int64_t maxGold = tier ? tier->balance_gold_allow() : 0;
  const bool isUnlimited = current == SafeInfo::PREMIUM;
  const bool isFull = !isUnlimited && maxGold > 0 && gold >= maxGold;
  lbGoldBalanceAllowed_->text =
      isUnlimited ? Translate("@PopupSafeBox_Unlimited") : Format(Translate("@Ui_SafeLimit"), ToMoneyString(maxGold));
  lbGoldBalanceAllowed_->colour = isFull ? GoldField::errorColour : GoldField::tipColour;
  balance_->object.SetActive(!isUnlimited);
  balance_->value = maxGold > 0 ? std::min(1.f, float(double(gold) / double(maxGold))) : 0;
  balance_->object.FindDescendant("fill")->Get<Sprite>()->picture = isFull ? "bar-red" : "bar-gold";
  iconTitle_->object.SetActive(current > SafeInfo::FREE);
  iconTitle_->picture = isUnlimited ? "fx_safe_premium" : "fx_safe_silver";
  UpdateTierOffer(SafeInfo::SILVER);
  UpdateTierOffer(SafeInfo::PREMIUM);
  UpdateButtons();
}

void PopupSafe::UpdateTierOffer(SafeType offeredTier) {
  Object& offer = offeredTier == SafeInfo::SILVER ? *silverOffer_ : *premiumOffer_;
  const SafeType current = safeMoneyInfo_.current_safe_type();
  const auto* tier = TierOf(offeredTier);
  const auto* product = FindPhoneStoreProduct(offeredTier);
  const std::string days = std::to_string(tier ? tier->duration() : 0) + Translate("@PopupSafeBox_Day");
  const char* textKey =
      offeredTier == SafeInfo::SILVER ? "@PopupSafe_ContentSilverSafeBox" : "@PopupSafe_ContentPremiumSafeBox";
  offer.FindDescendant("content")->Get<Label>()->text = Format(Translate(textKey), days);
  auto* buy = offer.FindDescendant("buy")->Get<PopupButton>();
  buy->object.SetActive(offeredTier > current && product);
  if (product) buy->ChangeButtonText(PriceOf(*product));
  offer.FindDescendant("done")->SetActive(offeredTier <= current);
}

void PopupSafe::ShowTab(bool isDeposit) {
  isDeposit_ = isDeposit;
  depositTab_->SetState(isDeposit ? State::Select : State::Normal);
  withdrawalTab_->SetState(isDeposit ? State::Normal : State::Select);
  arrow_->mirror = !isDeposit;
  btnMoney_->ChangeButtonText(Translate(isDeposit ? "@PopupSafe_Deposit" : "@PopupSafe_Withdraw"));
  btnMoneyAll_->ChangeButtonText(Translate(isDeposit ? "@PopupSafe_DepositAll" : "@PopupSafe_WithdrawAll"));
  OnBtnMoneyCancle();
}

void PopupSafe::UpdateButtons() {
  constexpr float widthBesideAllButton = 220, fullWidth = 408;
  const bool canMoveAll = safeMoneyInfo_.current_safe_type() == SafeInfo::PREMIUM;
  btnMoneyAll_->Enable(SourceBalance() > 0 && !isPlaying_);
  btnMoneyAll_->object.SetActive(canMoveAll);
  btnMoney_->object.Get<Sprite>()->size.x = canMoveAll ? widthBesideAllButton : fullWidth;
  btnCancle_->Enable(currentMoney_ > 0 && !isPlaying_);
  btnMoney_->Enable(currentMoney_ > 0 && SourceBalance() > 0 && !isPlaying_);
  lbRemainCount_->text =
      Format(Translate("@Ui_LeftToday"), int64_t{safeMoneyInfo_.today_max_count()} - safeMoneyInfo_.today_use_count());
}

// ---- choosing an amount ----------------------------------------------------------------------------
void PopupSafe::ToggleAmount(PopupSafe_Item& item) {
  if (isPlaying_) return;  // a transfer is in progress
  const bool isTyped = item.money < 0;
  const bool isSelected = isTyped || !item.isSelected;  // a second tap deselects the amount
  items_->object.ForEachInTree<PopupSafe_Item>(
      [&](PopupSafe_Item& each) { each.Select(isSelected && &each == &item); });
  if (!isTyped) return SetTransferAmount(isSelected ? item.money : 0);
  if (auto* popup = PopupUtil::ShowPopup<PopupSafeInputGold>()) popup->SetData(*this);
}

void PopupSafe::SetTransferAmount(int64_t money) {
  if (isPlaying_) return;  // a transfer is in progress
  currentMoney_ = std::clamp<int64_t>(money, 0, SourceBalance());
  lbMoney_->text = ToMoneyString(currentMoney_);
  if (currentMoney_) PulseLabel(*lbMoney_);
  UpdateButtons();
}

void PopupSafe::OnBtnMoneyCancle() {
  items_->object.ForEachInTree<PopupSafe_Item>([](PopupSafe_Item& item) { item.Select(false); });
  SetTransferAmount(0);
}

void PopupSafe::OnBtnChangePassword() { PopupUtil::ShowPopup<PopupSafeChangePassword>(); }

// ---- deposits and withdrawals ----------------------------------------------------------------------
void PopupSafe::ConfirmAndTransfer(int64_t money) {
  const auto* tier = TierOf(safeMoneyInfo_.current_safe_type());
  auto* popup = PopupUtil::ShowPopup<PopupSafeConfirm>();
  if (!popup) return;
  const int type = isDeposit_ ? depositType : withdrawalType;
  popup->SetData(isDeposit_, money, tier ? tier->transaction_fee() : 0, tier ? tier->maintain_fee() : 0,
                 WhileAlive([this, type, money] { Start(ReqUpdateSafeMoney(type, money)); }));
}

Routine PopupSafe::ReqUpdateSafeMoney(int type, int64_t money) {
  using Reply = Common::UpdateSafeMoneyReply;
  Common::UpdateSafeMoneyRequest request;
  request.set_safe_type(type);  // the direction, although `safe_type` is the tier in other messages
  request.set_change_money(money);
  items_->object.ForEachInTree<PopupSafe_Item>([](PopupSafe_Item& item) { item.Select(false); });
  const bool isWithdrawal = type != depositType;
  FacebookTrackingManager::LogPlazioEvent(isWithdrawal ? "Withdraw money from Safebox" : "Deposit money to Safebox",
                                          /*detail=*/"", money);
  isPlaying_ = true;
  const auto reply = co_await Ask<Reply>(request).OnLost(AlertAfterReconnect("@Popup_LookAtWallet"));
  if (!reply) co_return Hide();                                              // the balances shown may be outdated
  if (reply->ret_code() == Reply::RET_OK && reply->has_safe_money_info()) {  // LobbySafe updates MyInfo
    co_return UpdateSafeMoneyInfo(reply->safe_type(), reply->change_money(), reply->safe_money_info());
  }
  isPlaying_ = false;
  LoadBalancesFromMyInfo();
  auto showAlert = [](const char* textKey) { PopupUtil::ShowAlert(Translate(textKey)); };
  switch (reply->ret_code()) {
    case Reply::RET_OK:
      Hide();  // the reply has no balances; they are requested when the popup opens again
      showAlert(SuccessTextKey(reply->safe_type() != depositType));
      break;
    case Reply::RET_NOT_ENOUGH:
      showAlert(reply->safe_type() == depositType ? "@PopupSafe_NotEnoughMoneyDeposit"
                                                  : "@PopupSafe_NotEnoughMoneyWithdraw");
      break;
    case Reply::RET_MAX_USE_COUNT: showAlert("@PopupSafe_MaxUseCount"); break;
    case Reply::RET_MAX_GOLD_BALANCE_ALLOW: showAlert("@PopupSafeBox_MaxGoldBalanceAllowNoice"); break;
    default: ShowUnexpectedError(*reply);
  }
}

void PopupSafe::UpdateSafeMoneyInfo(int type, int64_t changeMoney, const SafeInfo& info) {
  // Keeps the other fields, because the reply may lack the tiers and products.
  safeMoneyInfo_.set_safemoney(info.safemoney());
  safeMoneyInfo_.set_today_max_count(info.today_max_count());
  safeMoneyInfo_.set_today_use_count(info.today_use_count());
  UpdateTierAndLimits();
  const bool isWithdrawal = type != depositType;
  const int64_t goldIntoSafe = isWithdrawal ? -changeMoney : changeMoney;
  PopupUtil::ShowAlert(Translate(SuccessTextKey(isWithdrawal)),
                       WhileAlive([this, goldIntoSafe] { Start(AnimateAndFinishTransfer(goldIntoSafe)); }));
}

Routine PopupSafe::AnimateAndFinishTransfer(int64_t goldIntoSafe) {
  constexpr int steps = 30;
  const int64_t goldPerStep = goldIntoSafe / steps;
  for (int i = 0; i < steps; ++i) {
    const int64_t movedGold = goldPerStep * i;
    ShowBalances(fundMoney_ - movedGold, depositMoney_ + movedGold);
    lbMoney_->text = ToMoneyString(std::abs(goldIntoSafe) - std::abs(movedGold));
    co_await 0.01s;
  }
  isPlaying_ = false;
  currentMoney_ = 0;
  LoadBalancesFromMyInfo();
  PulseLabel(*lbFund_);
  PulseLabel(*lbDeposit_);
}

void PopupSafe::AskPurchase(SafeType safeboxPackage, bool isUpgrade) {
  const auto* product = FindPhoneStoreProduct(safeboxPackage);
  if (!product || !IPurchases::FindInScene()) return;
  const std::string name = Translate(safeboxPackage == SafeInfo::SILVER ? "@Vip_Silver" : "@SafePremium");
  const std::string text = safeboxPackage == SafeInfo::PREMIUM && isUpgrade
                               ? "Upgrade silver to premium"
                               : Format(Translate("@PopupSafebox_IAPContentNotice"), name, PriceOf(*product));
  PopupUtil::ShowMessagePopup(
      Translate("@Popup_Notice"), text, /*okBtnString=*/"", Translate("@Popup_No"),
      [product = *product] {
        Logger::Info(Format("----------- safebox Purchase: {0}---{1}---{2}", product.pay_type(), product.product_name(),
                            product.pay_price()));
        if (IPurchases* shop = IPurchases::FindInScene()) shop->BuyWithoutConfirmation(product);
      },
      /*onCancle=*/nullptr);
}

}  // namespace plazio
