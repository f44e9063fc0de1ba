// Shows the gold that a player won or lost, in large digits that hop one after the other. Templates use <OwnGain/> for
// the local player's result, in a line above the cards, and <SeatGain/> for other players, beside their names.
#pragma once
#include "widgets/recycle_mono.h"

namespace plazio {

// A loser pays at most their own gold, and at most the gold that the winner had before the hand. If `paid` is less than
// `owed`, returns a short message that says which limit applied, otherwise an empty string. `goldLeft` is the loser's
// gold after paying. No amount is negative.
std::string WhyPaidLess(int64_t paid, int64_t owed, int64_t goldLeft);

// The pivot of the object's Widget aligns the digits.
class RoomMoneyAnimation : public RecycleMono {
 public:
  void ShowAnimation(int64_t money) {
    Show(money);
    Animation();
  }
  void Show(int64_t money);                          // without the animation
  void Show(const std::string& amount, bool isWon);  // `amount` is a string such as "+1,500K"
  void Animation();                                  // makes the digits hop, one after the other
  void ShowWhyPaidLess(const std::string& reason);   // stays until the next amount; needs a template with a `reason`
  float Width() const { return width_; }             // width of all digits, in design pixels
  void EndUse() override;                            // removes the digits and hides the object

 private:
  void Clear();
  std::vector<Ref<Sprite>> moneyList_;  // one for each digit or sign, from left to right
  float width_ = 0;
  float mostWidth_ = 0;                             // wider amounts are scaled down; 0 means no limit
  std::string spriteNameFormat_ = "win_{0}";        // names of the digits' pictures
  std::string spriteNameFormatMinus_ = "lose_{0}";  // the same for losses; if empty, they use spriteNameFormat_
  OptionalRef<Label> reason_;
  bool isReasonBehind_ = false;  // the reason is to the right of the digits, not below them
  FIELDS(RoomMoneyAnimation, RecycleMono, mostWidth_, spriteNameFormat_, spriteNameFormatMinus_, reason_,
         isReasonBehind_)
};

// Shows at a seat what its player won or lost in a hand.
class PlayerUIResultInfo : public Component {
 public:
  // `reason` is the text from WhyPaidLess.
  void ShowMoney(int64_t money, const std::string& reason = "") {
    moneyAnimation_->ShowAnimation(money);
    if (!reason.empty()) moneyAnimation_->ShowWhyPaidLess(reason);
  }
  virtual void Hide() { moneyAnimation_->EndUse(); }
  void OnCreated() override { Hide(); }

 private:
  Ref<RoomMoneyAnimation> moneyAnimation_;
  FIELDS(PlayerUIResultInfo, Component, moneyAnimation_)
};

}  // namespace plazio
