// Gold that somebody has won or lost, in large figures that hop one after the other. At every table the player's own
// stands in one line over his cards, an <OwnGain/>, and each other's beside his plate, a <SeatGain/>.
#pragma once
#include "widgets/recycle_mono.h"

namespace plazio {

// Nobody pays more than he has, or wins more of another than he had himself. Where that makes a sum smaller than what
// stands above it, this short word says which it was; else it is empty.
std::string WhyPaidLess(int64_t paid, int64_t owed, int64_t goldLeft);  // all of the loser, none below 0

class RoomMoneyAnimation : public RecycleMono {  // its panel's pivot says where the figures begin
 public:
  void ShowAnimation(int64_t money) {
    Show(money);
    Animation();
  }
  void Show(int64_t money);                           // they stand still
  void Show(const std::string& figures, bool isWon);  // as the table writes it: "+1,500K"
  void Animation();
  void ShowReason(const std::string& why);  // below the figures or behind them, until others show
  float Width() const { return width_; }
  void EndUse() override;

 private:
  void Clear();
  std::vector<Ref<Sprite>> moneyList_;  // from left to right
  float width_ = 0, mostWidth_ = 0;     // larger sums get smaller figures; 0: as they need
  std::string spriteNameFormat_ = "win_{0}", spriteNameFormatMinus_ = "lose_{0}";
  OptionalRef<Label> reason_;  // none: these figures need no word
  bool isReasonBehind_ = false;
  FIELDS(RoomMoneyAnimation, RecycleMono, mostWidth_, spriteNameFormat_, spriteNameFormatMinus_, reason_,
         isReasonBehind_)
};

class PlayerUIResultInfo : public Component {  // what a hand has brought a seat
 public:
  void ShowMoney(int64_t money, const std::string& why = "") {
    moneyAnimation_->ShowAnimation(money);
    if (!why.empty()) moneyAnimation_->ShowReason(why);
  }
  virtual void Hide() { moneyAnimation_->EndUse(); }
  void OnCreated() override { Hide(); }

 private:
  Ref<RoomMoneyAnimation> moneyAnimation_;
  FIELDS(PlayerUIResultInfo, Component, moneyAnimation_)
};

}  // namespace plazio
