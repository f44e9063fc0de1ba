#include "table/money_animation.h"

#include "core/localizing.h"
#include "core/money.h"
#include "toolkit/util.h"

namespace plazio {

COMPONENT(RoomMoneyAnimation)
COMPONENT(PlayerUIResultInfo)

static constexpr float digitOverlap = 4;  // of neighbouring digits, in design pixels

std::string WhyPaidLess(int64_t paid, int64_t owed, int64_t goldLeft) {
  if (paid >= owed) return "";
  // If the loser still has gold, the limit was the winner's gold.
  return Translate(goldLeft > 0 ? "@Table_WinnerHadNoMore" : "@Table_LoserHasNoMore");
}

// Returns the part of a picture's name that stands for this digit or sign, such as "7" or "plus".
static std::string DigitInPictureName(char digit) {
  switch (digit) {
    case '+': return "plus";
    case '-': return "minus";
    case ',': return "comma";
    default: return {digit};
  }
}

void RoomMoneyAnimation::Show(int64_t money) { Show((money > 0 ? "+" : "") + ToCommaString(money), money > 0); }

void RoomMoneyAnimation::Show(const std::string& amount, bool isWon) {
  Clear();
  object.SetActive(true);
  width_ = 0;
  const std::string& format = isWon || spriteNameFormatMinus_.empty() ? spriteNameFormat_ : spriteNameFormatMinus_;
  for (char digit : amount) {
    Sprite& sprite = NewObject(object).Add<Sprite>();
    sprite.picture = Format(format, DigitInPictureName(digit));
    width_ += sprite.Extent().x - digitOverlap;
    moneyList_.push_back(sprite);
  }
  const float scale = mostWidth_ > 0 ? std::min(1.f, mostWidth_ / width_) : 1;
  width_ *= scale;
  const Widget* widget = object.Get<Widget>();
  float x = -width_ * (widget ? widget->pivot.x : 0.5f);
  constexpr float commaOffsetY = -4;  // commas are lower than digits
  for (size_t i = 0; i < amount.size(); ++i) {
    const float width = (moneyList_[i]->Extent().x - digitOverlap) * scale;
    moneyList_[i]->object.position = {x + width / 2, amount[i] == ',' ? commaOffsetY * scale : 0};
    moneyList_[i]->object.scale = {scale, scale, 1};
    x += width;
  }
}

void RoomMoneyAnimation::Animation() {
  Seconds delay = 0s;
  for (auto& digit : moneyList_) {
    digit->JumpTo(digit->object.position, /*arcHeight=*/10, 0.26s).After(delay);
    delay += 0.1s;
  }
}

void RoomMoneyAnimation::ShowWhyPaidLess(const std::string& reason) {
  constexpr float gap = 10;
  const float pivot = object.Get<Widget>()->pivot.x;
  if (isReasonBehind_) {  // to the right of the digits
    reason_->pivot.x = 0;
    reason_->object.position.x = width_ * (1 - pivot) + gap;
  } else {  // below the digits, and aligned like them
    reason_->pivot.x = pivot;
  }
  reason_->text = reason;
}

void RoomMoneyAnimation::Clear() {
  if (reason_) reason_->text = "";
  for (auto& digit : std::exchange(moneyList_, {})) digit->object.DestroyNow();
}

void RoomMoneyAnimation::EndUse() {
  Clear();
  RecycleMono::EndUse();
}

}  // namespace plazio
