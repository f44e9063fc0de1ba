#include "table/money_animation.h"

#include "core/money.h"
#include "toolkit/util.h"

namespace plazio {

COMPONENT(RoomMoneyAnimation)
COMPONENT(PlayerUIResultInfo)

static constexpr float overlap = 4;  // of neighbouring figures

static std::string NameOf(char figure) {
  switch (figure) {
    case '+': return "plus";
    case '-': return "minus";
    case ',': return "comma";
    default: return {figure};
  }
}

void RoomMoneyAnimation::Show(int64_t money) {
  Clear();
  object.SetActive(true);
  const std::string text = (money > 0 ? "+" : "") + ToCommaString(money);
  float width = 0;
  for (char figure : text) {
    Sprite& sprite = NewObject(object).Add<Sprite>();
    sprite.picture = Format(money > 0 ? spriteNameFormat_ : spriteNameFormatMinus_, NameOf(figure));
    width += sprite.Extent().x - overlap;
    moneyList_.push_back(sprite);
  }
  const float scale = mostWidth_ > 0 ? std::min(1.f, mostWidth_ / width) : 1;
  const Widget* own = object.Get<Widget>();
  float x = -width * scale * (own ? own->pivot.x : 0.5f);
  for (size_t i = 0; i < text.size(); ++i) {
    const float own = (moneyList_[i]->Extent().x - overlap) * scale;
    moneyList_[i]->object.position = {x + own / 2, text[i] == ',' ? -4 * scale : 0};
    moneyList_[i]->object.scale = {scale, scale, 1};
    x += own;
  }
}

void RoomMoneyAnimation::Animation() {
  Seconds delay = 0s;
  for (auto& figure : moneyList_) {
    figure->Jump(figure->object.position, 10, 0.26s).After(delay);
    delay += 0.1s;
  }
}

void RoomMoneyAnimation::Clear() {
  for (auto& figure : std::exchange(moneyList_, {})) figure->object.DestroyNow();
}

void RoomMoneyAnimation::EndUse() {
  Clear();
  RecycleMono::EndUse();
}

}  // namespace plazio
