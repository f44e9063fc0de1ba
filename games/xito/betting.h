// The player's betting buttons, and the conversion between BettingType and the server's numbers.
#pragma once
#include "core/game_ids.h"
#include "widgets/game_button.h"

namespace plazio {

BettingType ParseBettingType(int bettingType);  // converts the server's number; None for any other number
int ParseToInt(BettingType bettingType);        // converts back; 0 for None
// As ParseBettingType, but Allin if a player who hasn't folded has no gold left.
BettingType BettingTypeOrAllin(int bettingType, int64_t moneyLeft);

// What the buttons offer: bets with their costs, in the order of the buttons. Cost below 0: not possible now. The rules
// use XitoOfferedBet instead.
using OfferedBets = std::vector<std::pair<BettingType, int64_t>>;

class XitoBettingButton : public CustomButton {
 public:
  static Colour GetTextColor(BettingType bettingType);

  BettingType GetBettType() const { return type_; }
  void SetBettType(BettingType bettType);
  int64_t Money() const { return money_; }  // cost of the bet; 0 if it costs nothing
  void ShowMoney(int64_t money);
  void HideMoney();
  void OnCreated() override { HideMoney(); }

 private:
  void ActionNormal() override { SetAppearance("", 0); }
  void ActionTouch() override { SetAppearance("_click", 5); }
  void ActionDisable() override;
  // pictureSuffix: "_click" for a pressed button. textOffset: how far the texts move down.
  void SetAppearance(const char* pictureSuffix, float textOffset);
  BettingType type_ = BettingType::None;
  int64_t money_ = 0;
  Ref<Object> words_;  // the texts, which move down while the button is pressed
  Ref<Label> text_, lbMoney_;
  FIELDS(XitoBettingButton, CustomButton, words_, text_, lbMoney_)
};

class XitoBettingButtonManager : public Component {
 public:
  void Refresh(const OfferedBets& offers);  // shows a button for each bet; an empty list changes nothing
  void AllButtonDisable();
  bool IsBetOffered(BettingType btnType) const;  // whether its button can be pressed now
  void SetGameResultEnd();                       // disables all buttons and hides the mark for automatic bets
  void ClickBtn(BettingType btnType);            // like a tap, if the button shows and can be pressed
  // Marks that the server bets for the player.
  void ShowAutoMark(bool isShow) { autoMark_->SetActive(isShow); }
  void OnCreated() override { ShowAutoMark(false); }
  void OnActive() override { Start(AnimateDots()); }

 private:
  XitoBettingButton& GetButton(size_t index);  // creates the button if there are not enough yet
  void OnClickBettingButton(XitoBettingButton& bettingBtn);
  Routine AnimateDots();
  Vec2 buttonSpace_;  // distance between two columns and between two rows
  std::vector<Ref<XitoBettingButton>> bettingBtnList_;
  Ref<Object> autoMark_;
  Ref<Label> lbAutoComma_;  // the moving dots in autoMark_
  FIELDS(XitoBettingButtonManager, Component, buttonSpace_, autoMark_, lbAutoComma_)
};

}  // namespace plazio
