// The local player's betting buttons, and the conversion between BettingType and protocol values.
#pragma once
#include "core/game_ids.h"
#include "widgets/game_button.h"

namespace plazio {

BettingType ParseBettingType(int bettingType);  // converts the protocol value; None if it is unknown
int ParseToInt(BettingType bettingType);        // converts back; 0 for None
// Like ParseBettingType, but returns Allin for a bet that took the player's last gold.
BettingType DisplayedBettingType(int bettingType, int64_t moneyLeft);

// The bets on the buttons with their costs, in the order of the buttons. A bet with a cost below 0 is not possible now.
// The rules of the game use XitoBetCost instead, since they must not include core/, which has BettingType.
using BetButtonCosts = std::vector<std::pair<BettingType, int64_t>>;

class XitoBettingButton : public CustomButton {
 public:
  static Colour GetTextColor(BettingType bettingType);  // colour of the bet's name, on the button and beside the seat

  BettingType GetBettType() const { return type_; }
  void SetBettType(BettingType bettType);
  int64_t Money() const { return money_; }  // cost of the bet; 0 if none is shown
  void ShowMoney(int64_t money);
  void HideMoney();
  void OnCreated() override { HideMoney(); }

 private:
  // ---- only change the button's look
  void ActionNormal() override { SetAppearance("", 0); }
  void ActionTouch() override { SetAppearance("_click", -5); }
  void ActionDisable() override;  // also hides the cost
  // `pictureSuffix` is added to the name of the bet's picture.
  void SetAppearance(const char* pictureSuffix, float textY);

  BettingType type_ = BettingType::None;
  int64_t money_ = 0;
  Ref<Object> words_;  // parent of both texts
  Ref<Label> text_;    // name of the bet
  Ref<Label> lbMoney_;
  FIELDS(XitoBettingButton, CustomButton, words_, text_, lbMoney_)
};

class XitoBettingButtonManager : public Component {
 public:
  void Refresh(const BetButtonCosts& offers);          // shows a button for each bet; an empty list changes nothing
  void AllButtonDisable();                             // the buttons stay visible, without their costs
  bool IsBetButtonEnabled(BettingType btnType) const;  // ignores whether the button is visible
  void SetGameResultEnd();                             // disables all buttons and hides the mark of automatic bets
  void ClickBtn(BettingType btnType);  // unused by the app; like a tap, ignored if the button is hidden or disabled
  void ShowAutoMark(bool isShow) { autoMark_->SetActive(isShow); }
  void OnCreated() override { ShowAutoMark(false); }
  void OnActive() override { Start(AnimateAutoBetDots()); }

 private:
  XitoBettingButton& GetButton(size_t index);  // creates the button if there are not enough yet
  void OnClickBettingButton(XitoBettingButton& bettingBtn);
  Routine AnimateAutoBetDots();

  Vec2 buttonSpace_;                                    // distance between two columns and between two rows
  std::vector<Ref<XitoBettingButton>> bettingBtnList_;  // also hidden buttons
  Ref<Object> autoMark_;                                // says that the server bets for the local player
  Ref<Label> lbAutoComma_;                              // the moving dots in autoMark_
  FIELDS(XitoBettingButtonManager, Component, buttonSpace_, autoMark_, lbAutoComma_)
};

}  // namespace plazio
