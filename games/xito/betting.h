// The player's betting buttons, and the two ways in which bets are numbered.
#pragma once
#include "core/game_ids.h"
#include "widgets/game_button.h"

namespace plazio {

BettingType ParseBettingType(int bettingType);  // from the server's flag; None for any other number
int ParseToInt(BettingType bettingType);        // back to it; 0 for None
BettingType BettingTypeOrAllin(int bettingType,
                               int64_t moneyLeft);  // whoever has nothing left is all in, whatever he pressed

// What is on offer, in the order of the buttons, and what it costs; below 0: not now.
using BettingTable = std::vector<std::pair<BettingType, int64_t>>;

class XitoBettingButton : public CustomButton {
 public:
  static Colour GetTextColor(BettingType bettingType);

  BettingType GetBettType() const { return type_; }
  void SetBettType(BettingType bettType);
  int64_t Money() const { return money_; }  // that it costs; 0 for nothing
  void ShowMoney(int64_t money);
  void HideMoney();
  void OnCreated() override { HideMoney(); }

 private:
  void ActionNormal() override { SetButtonPicture("", 0); }
  void ActionTouch() override { SetButtonPicture("_click", 5); }
  void ActionDisable() override;
  void SetButtonPicture(const char* suffix, float sunk);
  BettingType type_ = BettingType::None;
  int64_t money_ = 0;
  Ref<Object> words_;  // they sink with its face
  Ref<Label> text_, lbMoney_;
  FIELDS(XitoBettingButton, CustomButton, words_, text_, lbMoney_)
};

class XitoBettingButtonManager : public Component {
 public:
  void Refresh(const BettingTable& bettBtnFlag);  // an empty one changes nothing
  void AllButtonDisable();
  bool IsBetOffered(BettingType btnType) const;  // he may press it now
  void SetGameResultEnd();
  void ClickBtn(BettingType btnType);  // as a finger would, if it shows and can be pressed
  void ShowAutoMark(bool isShow) { autoMark_->SetActive(isShow); }
  void OnCreated() override { ShowAutoMark(false); }
  void OnActive() override { Start(AnimateDots()); }

 private:
  XitoBettingButton& GetButton(size_t index);
  void OnClickBettingButton(XitoBettingButton& bettingBtn);
  Routine AnimateDots();
  Vec2 buttonSpace_;  // from column to column and from row to row
  std::vector<Ref<XitoBettingButton>> bettingBtnList_;
  Ref<Object> autoMark_;
  Ref<Label> lbAutoComma_;
  FIELDS(XitoBettingButtonManager, Component, buttonSpace_, autoMark_, lbAutoComma_)
};

}  // namespace plazio
