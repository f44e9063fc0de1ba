// The player's betting buttons, and the conversion between BettingType and the server's numbers.
#pragma once
#include "core/game_ids.h"
#include "widgets/game_button.h"

namespace plazio {

BettingType ParseBettingType(int bettingType);  // converts the server's number; None for any other number
int ParseToInt(BettingType bettingType);        // converts back; 0 for None
// As ParseBettingType, but Allin if a player who hasn't folded has no gold left.
BettingType BettingTypeOrAllin(int bettingType, int64_t moneyLeft);

// The bets on the buttons with their costs, in the order of the buttons. Cost below 0: the bet is not possible now. The
// rules use XitoBetCost instead.
using BetButtonCosts = std::vector<std::pair<BettingType, int64_t>>;

// A button for one bet, with the cost of the bet.
class XitoBettingButton : public CustomButton {
 public:
  static Colour GetTextColor(BettingType bettingType);  // of the bet's name, on the button and beside the seat

  BettingType GetBettType() const { return type_; }
  void SetBettType(BettingType bettType);   // also changes the button's text and look
  int64_t Money() const { return money_; }  // cost of the bet; 0 if none is shown
  void ShowMoney(int64_t money);            // Money() then returns this cost
  void HideMoney();                         // Money() then returns 0
  void OnCreated() override { HideMoney(); }

 private:
  void ActionNormal() override { SetAppearance("", 0); }       // only the look of a button that is not pressed
  void ActionTouch() override { SetAppearance("_click", 5); }  // only the look of a pressed button
  void ActionDisable() override;                               // only the look of a disabled button; hides the cost
  // pictureSuffix: "_click" for a pressed button. textOffset: how far the texts move down.
  void SetAppearance(const char* pictureSuffix, float textOffset);

  BettingType type_ = BettingType::None;
  int64_t money_ = 0;          // cost of the bet; 0 if none is shown
  Ref<Object> words_;          // the texts, which move down while the button is pressed
  Ref<Label> text_, lbMoney_;  // name and cost of the bet
  FIELDS(XitoBettingButton, CustomButton, words_, text_, lbMoney_)
};

// The betting buttons of the player's own seat.
class XitoBettingButtonManager : public Component {
 public:
  void Refresh(const BetButtonCosts& offers);  // shows a button for each bet; an empty list changes nothing
  void AllButtonDisable();                     // the buttons stay visible, without their costs
  bool IsBetButtonEnabled(BettingType btnType) const;
  void SetGameResultEnd();             // disables all buttons and hides the mark for automatic bets
  void ClickBtn(BettingType btnType);  // like a tap, if the button shows and can be pressed
  // Shows or hides the mark that the server bets for the player.
  void ShowAutoMark(bool isShow) { autoMark_->SetActive(isShow); }
  void OnCreated() override { ShowAutoMark(false); }
  void OnActive() override { Start(AnimateDots()); }

 private:
  XitoBettingButton& GetButton(size_t index);                // creates the button if there are not enough yet
  void OnClickBettingButton(XitoBettingButton& bettingBtn);  // sends the bet, and disables all buttons
  Routine AnimateDots();

  Vec2 buttonSpace_;                                    // distance between two columns and between two rows
  std::vector<Ref<XitoBettingButton>> bettingBtnList_;  // also those that are hidden because fewer are needed
  Ref<Object> autoMark_;                                // says that the server bets for the player
  Ref<Label> lbAutoComma_;                              // the moving dots in autoMark_
  FIELDS(XitoBettingButtonManager, Component, buttonSpace_, autoMark_, lbAutoComma_)
};

}  // namespace plazio
