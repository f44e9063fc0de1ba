#include "games/xito/betting.h"

#include "core/game_texts.h"
#include "core/money.h"
#include "games/xito/network.h"
#include "games/xito/rules_bets.h"

namespace plazio {

COMPONENT(XitoBettingButton)
COMPONENT(XitoBettingButtonManager)

// ---- kinds of bets ------------------------------------------------------------------------------
struct BetProperties {
  XitoBet bet;  // the value in messages
  Colour textColour;
  const char* picture;  // the button's picture; a pressed button adds "_click" to this name
};
static const BetProperties& PropertiesOf(BettingType type) {
  using enum XitoBet;
  constexpr Colour raiseColour{238, 112, 43};
  // In the order of BettingType.
  static const BetProperties properties[] = {{XitoBet(), raiseColour, "btn_half"}, {Die, {167, 122, 255}, "btn_die"},
                                             {Check, {186, 229, 19}, "btn_check"}, {BetStake, {236, 207, 8}, "btn_bet"},
                                             {Quarter, raiseColour, "btn_half"},   {Half, raiseColour, "btn_half"},
                                             {Call, {236, 207, 8}, "btn_bet"},     {Double, raiseColour, "btn_half"},
                                             {Full, raiseColour, "btn_half"},      {Allin, raiseColour, "btn_half"}};
  return properties[int(type)];
}

BettingType ParseBettingType(int bettingType) {
  for (int type = int(BettingType::Die); type <= int(BettingType::Allin); ++type) {  // all except None
    if (PropertiesOf(BettingType(type)).bet == XitoBet(bettingType)) return BettingType(type);
  }
  return BettingType::None;
}

int ParseToInt(BettingType bettingType) { return int(PropertiesOf(bettingType).bet); }

BettingType DisplayedBettingType(int bettingType, int64_t moneyLeft) {
  const BettingType type = ParseBettingType(bettingType);
  const bool staysInHand = type != BettingType::Die && type != BettingType::None;
  return staysInHand && moneyLeft == 0 ? BettingType::Allin : type;
}

Colour XitoBettingButton::GetTextColor(BettingType bettingType) { return PropertiesOf(bettingType).textColour; }

// ---- a button -----------------------------------------------------------------------------------
void XitoBettingButton::SetBettType(BettingType bettType) {
  if (type_ == bettType) return;
  type_ = bettType;
  text_->text = GetBettingSting(bettType);
  OnNormal();
}

void XitoBettingButton::SetAppearance(const char* pictureSuffix, float textY) {
  Sprite& face = *object.Get<Sprite>();
  face.picture = PropertiesOf(type_).picture + std::string(pictureSuffix);
  text_->colour = lbMoney_->colour = GetTextColor(type_);
  text_->alpha = face.alpha = 1;
  words_->position.y = textY;
}

void XitoBettingButton::ActionDisable() {
  SetAppearance(/*pictureSuffix=*/"", /*textY=*/0);
  object.Get<Sprite>()->picture = "btn_disable";
  text_->colour = {0x8c, 0x72, 0x64};  // the colour of all disabled buttons
  HideMoney();
}

void XitoBettingButton::ShowMoney(int64_t money) {
  money_ = money;
  lbMoney_->text = ToCommaString(money);
  lbMoney_->object.SetActive(true);
  text_->object.position.y = 15;  // above the amount
}

// Without an amount, the bet's name is centred.
void XitoBettingButton::HideMoney() {
  money_ = 0;
  lbMoney_->object.SetActive(false);
  text_->object.position.y = 3;
}

// ---- all buttons --------------------------------------------------------------------------------
XitoBettingButton& XitoBettingButtonManager::GetButton(size_t index) {
  constexpr size_t columns = 4;
  while (bettingBtnList_.size() <= index) {
    const size_t made = bettingBtnList_.size();
    XitoBettingButton& button = CreateFromTemplate<XitoBettingButton>(object);
    button.object.position = {buttonSpace_.x * static_cast<float>(made % columns),
                              buttonSpace_.y * static_cast<float>(made / columns)};
    button.clicked.Add([this, &button] { OnClickBettingButton(button); });
    bettingBtnList_.push_back(button);
  }
  return *bettingBtnList_[index];
}

void XitoBettingButtonManager::Refresh(const BetButtonCosts& offers) {
  if (offers.empty()) return;
  size_t used = 0;
  for (auto [type, money] : offers) {
    if (type == BettingType::None) continue;
    XitoBettingButton& button = GetButton(used++);
    button.object.SetActive(true);
    button.SetBettType(type);
    button.Enable(money >= 0);
    if (type == BettingType::Die || money < 1) {
      button.HideMoney();
    } else {
      button.ShowMoney(money);
    }
  }
  RejectStaleTaps(object);  // the player can't have read the new costs yet
  for (; used < bettingBtnList_.size(); ++used) bettingBtnList_[used]->object.SetActive(false);
}

void XitoBettingButtonManager::AllButtonDisable() {
  for (auto& button : bettingBtnList_) button->Enable(false);
}

bool XitoBettingButtonManager::IsBetButtonEnabled(BettingType btnType) const {
  return std::ranges::any_of(bettingBtnList_,
                             [=](auto& button) { return button->GetBettType() == btnType && button->KeyPressAble(); });
}

void XitoBettingButtonManager::SetGameResultEnd() {
  ShowAutoMark(false);
  AllButtonDisable();
}

void XitoBettingButtonManager::ClickBtn(BettingType btnType) {
  const auto button =
      std::ranges::find(bettingBtnList_, btnType, [](auto& candidate) { return candidate->GetBettType(); });
  if (button != bettingBtnList_.end() && (*button)->object.IsActive()) (*button)->OnTouch();
}

void XitoBettingButtonManager::OnClickBettingButton(XitoBettingButton& bettingBtn) {
  AllButtonDisable();  // the next offer enables them again
  XitoNetworkManager::SendBetting(ParseToInt(bettingBtn.GetBettType()), /*isTimeOutDie=*/false);
}

Routine XitoBettingButtonManager::AnimateAutoBetDots() {
  for (int step = 0;; step = (step + 1) % 6) {  // counts from no dot to three dots, and back
    lbAutoComma_->text = std::string(static_cast<size_t>(step <= 3 ? step : 6 - step), '.');
    co_await 0.5s;
  }
}

}  // namespace plazio
