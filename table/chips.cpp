#include "table/chips.h"

#include <numbers>

#include "core/sound_manager.h"
#include "protocol/numbers.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(ChipUI)
COMPONENT(StageChipSet)
COMPONENT(ChipManager)

constexpr int upperPlayerAddDepthValue = 600;  // puts a flying chip in front of all others
constexpr int maxChipsPerStack = 20;           // also the number of depths that are reserved for each stack

std::string XitoChipSpriteHolder::GetSprite(int64_t unit) {
  constexpr const char* suffixes[] = {"", "k", "m", "g", "t"};
  int zeros = 0;
  for (int64_t rest = unit; rest >= 10 && rest % 10 == 0; rest /= 10) ++zeros;
  const bool hasPicture = unit == static_cast<int64_t>(std::pow(10.0, zeros)) && zeros <= 14;
  if (!hasPicture) return "img_chip_1";
  return "img_chip_1" + std::string(zeros % 3, '0') + suffixes[zeros / 3];
}

// ---- tweens ------------------------------------------------------------------------------------
Tween ManagedTween::Add(Tween tween, float delay, std::function<void()> endCallback) {
  if (delay > 0) tween.After(Seconds(delay));
  if (endCallback) tween.Then(std::move(endCallback));
  std::erase_if(tweenList_, [](Tween& earlier) { return earlier.IsOver(); });
  tweenList_.push_back(tween);
  return tween;
}

// Any component can start the tweens of its object.
static Component& FirstComponent(Object& object) { return *object.Get<Component>(); }

Tween ManagedTween::Position(Object& obj, Vec2 targetPos, float time, float delay, std::function<void()> endCallback) {
  return Add(FirstComponent(obj).MoveTo({targetPos.x, targetPos.y}, Seconds(time)), delay, std::move(endCallback));
}
Tween ManagedTween::Scale(Object& obj, Vec2 targetScale, float time, float delay, std::function<void()> endCallback) {
  return Add(FirstComponent(obj).ScaleTo({targetScale.x, targetScale.y, 1}, Seconds(time)), delay,
             std::move(endCallback));
}
Tween ManagedTween::Alpha(Object& obj, float targetAlpha, float time, float delay, std::function<void()> endCallback) {
  return Add(obj.Get<Widget>()->FadeTo(targetAlpha, Seconds(time)), delay, std::move(endCallback));
}
Tween ManagedTween::Width(Widget& widget, float targetWidth, float time, float delay,
                          std::function<void()> endCallback) {
  widget.size = widget.Extent();  // an empty size means the picture's size
  return Add(widget.SizeTo({targetWidth, widget.size.y}, Seconds(time)), delay, std::move(endCallback));
}

void ManagedTween::Stop() {
  for (Tween& tween : std::exchange(tweenList_, {})) tween.Stop();
}

// ---- one chip -----------------------------------------------------------------------------------
void ChipUI::Show(int64_t unit, int baseDepth) {
  object.SetActive(true);
  object.Get<Sprite>()->picture = XitoChipSpriteHolder::GetSprite(unit);
  SetDepth(baseDepth);
  Show();
}

void ChipUI::BringToFront() { Face().depth = maxDepth + upperPlayerAddDepthValue; }

void ChipUI::SetAlpha(float alpha) {
  tweenSet_.Stop();
  Face().alpha = alpha;
}

void ChipUI::FadeIn(int64_t unit, int baseDepth, float seconds) {
  Show(unit, baseDepth);
  FadeIn(seconds, /*delaySeconds=*/0);
}

void ChipUI::FadeIn(float seconds, float delaySeconds) {
  Hide();
  tweenSet_.Alpha(object, 1, seconds, delaySeconds);
}

void ChipUI::FadeOut(float seconds, float delaySeconds) {
  tweenSet_.Stop();
  tweenSet_.Alpha(object, 0, seconds, delaySeconds);
}

void ChipUI::Throw(int64_t unit, int baseDepth, Vec2 startPos, Vec2 targetPos) {
  Show(unit, baseDepth);
  BringToFront();
  object.position = startPos;
  const float time = RandomBetween(0.3f, 0.6f);
  tweenSet_.Position(object, targetPos, time).With(ThrowChipAnimationCurve);
  // The alpha is already 1. This tween only delays SetDepth, which ends BringToFront shortly before the chip lands.
  tweenSet_.Alpha(object, 1, 0.8f * time, /*delay=*/0, [this] { SetDepth(maxDepth); });
}

void ChipUI::MoveFadeOut(Vec2 targetPos, float moveSeconds) {
  tweenSet_.Alpha(object, 0.1f, moveSeconds / 2);
  tweenSet_.Position(object, targetPos, moveSeconds, /*delay=*/0, [this] { EndUse(); }).With(ReceiveChipAnimationCurve);
}

void ChipUI::EndUse() {
  tweenSet_.Stop();
  maxDepth = 0;
  RecycleMono::EndUse();
}

// ---- a stack ------------------------------------------------------------------------------------
void StageChipSet::Set(const Data& data) {
  data_ = data;
  object.position = data.position;
}

ChipUI& StageChipSet::Chip(int index) {
  constexpr float chipSpaceY = 5;
  while (GetCount() <= index) {
    ChipUI& chip = CreateFromTemplate<ChipUI>(object);
    chip.object.position = {RandomBetween(-2.5f, 2.5f), chipSpaceY * static_cast<float>(GetCount())};
    chip.Show(data_.money, data_.baseDepth + GetCount());
    chip.Hide();
    chipList_.push_back(chip);
  }
  return *chipList_[index];
}

void StageChipSet::ShowChipSet(int showCount, bool isShowAnimation) {
  constexpr float fadeTime = 0.1f;
  const int oldCount = std::exchange(currShowCount_, showCount);
  const int fadingOutCount = isShowAnimation ? std::max(0, oldCount - showCount) : 0;
  for (int i = 0; i < std::max(showCount, GetCount()); ++i) {
    ChipUI& chip = Chip(i);
    if (!isShowAnimation) {
      if (i < showCount) {
        chip.Show();
      } else {
        chip.Hide();
      }
    } else if (i >= oldCount && i < showCount) {
      chip.FadeIn(fadeTime, fadeTime * static_cast<float>(i - oldCount));
    } else if (i >= showCount && i < oldCount) {
      chip.FadeOut(fadeTime, fadeTime * static_cast<float>(oldCount - 1 - i));
    }
  }
  CancelCalls(&StageChipSet::ShowShadow);
  if (!fadingOutCount) return ShowShadow(showCount > 0);
  CallLater(Seconds(fadeTime * static_cast<float>(fadingOutCount)), &StageChipSet::ShowShadow, showCount > 0);
}

void StageChipSet::MoveStackTo(Vec2 position, float seconds) {
  if (seconds == 0) object.position = position;  // the tween would do this only in the next frame
  if (data_.position == position) return;
  data_.position = position;
  tweenSet_.Position(object, position, seconds);
}

void StageChipSet::MoveFadeOut(Vec2 target, float moveSeconds) {
  tweenSet_.Position(object, target, moveSeconds, /*delay=*/0, [this] { Hide(); });
  for (int i = 0; i < currShowCount_; ++i) {
    Chip(i).BringToFront();
    Chip(i).FadeOut(/*seconds=*/0.3f * moveSeconds, /*delaySeconds=*/0.7f * moveSeconds);
  }
}

void StageChipSet::Reset() {
  tweenSet_.Stop();
  for (int i = 0; i < GetCount(); ++i) Chip(i).SetDepth(data_.baseDepth + i);
  object.position = data_.position;
  Hide();
}

void StageChipSet::Hide() {
  currShowCount_ = 0;
  for (auto& chip : chipList_) chip->Hide();
  CancelCalls(&StageChipSet::ShowShadow);
  ShowShadow(false);
}

// ---- the table ----------------------------------------------------------------------------------
void ChipManager::AwakeEx() {
  for (int64_t unit = MaxChipMoney; unit; unit /= 10) {
    StageChipSet& stack = CreateFromTemplate<StageChipSet>(object);
    stack.Set({unit, GetTargetPos(), static_cast<int>(chipSetList_.size()) * maxChipsPerStack});
    chipSetList_.push_back(stack);
  }
}

ChipManager::ChipCount ChipManager::GetChipCount(int64_t money) {
  ChipCount counts;
  for (int64_t unit = MaxChipMoney; unit; unit /= 10) {
    // Only the largest unit can reach the limit.
    const int count = static_cast<int>(std::min<int64_t>(money / unit, maxChipsPerStack));
    if (counts.size() > 1 && counts.size() + count > 5)
      break;  // the third unit may have 3 chips, the fourth 2, the fifth 1
    if (count > 0) counts.emplace_back(unit, count);
    money %= unit;
  }
  return counts;
}

void ChipManager::Initialize() {
  totalMoney_ = 0;
  for (auto& stack : chipSetList_) stack->Reset();
  objectPool_.AllEndUse();
  chipThrowList_.clear();
}

Vec2 ChipManager::PositionInChipManager(const Object& anchor) const {
  return object.ToWorld().Inverse() * anchor.WorldPosition();
}

// The pot is a flat ellipse.
Vec2 ChipManager::RandomPositionInPot() const {
  const float distance = RandomBetween(0.f, 125.f), angle = RandomBetween(0.f, 2 * std::numbers::pi_v<float>);
  return GetTargetPos() + Vec2{distance * std::cos(angle), 0.35f * distance * std::sin(angle)};
}

void ChipManager::ThrowBettingChip(int64_t money, int playerClientIndex, bool showAnimation) {
  totalMoney_ = SaturatingAdd(totalMoney_, money);
  const ChipCount counts = GetChipCount(money);
  for (auto& [unit, count] : counts) {
    for (int i = 0; i < count; ++i) {
      ChipUI& chip = objectPool_.GetFreeObject<ChipUI>(object);
      const int depth = objectPool_.GetUpperDepth(&chip) + 1;
      chipThrowList_.push_back(chip);
      if (showAnimation) {
        chip.Throw(unit, depth, GetPlayerPos(playerClientIndex), RandomPositionInPot());
      } else {
        chip.Show(unit, depth);
        chip.object.position = RandomPositionInPot();
      }
    }
  }
  if (counts.empty()) return;
  if (counts.size() == 1) {
    SoundManager::PlaySound("e_chip1");
  } else {
    SoundManager::PlaySound(counts.size() < 5 ? "e_chip2" : "e_chip3");
  }
}

void ChipManager::RefreshChip(bool isShowAnimation) {
  for (auto& chip : std::exchange(chipThrowList_, {})) {
    chip->MoveFadeOut(chip->object.position.Flat() + Vec2{0, 30}, /*moveSeconds=*/0.3f);
  }
  ShowChipSet(totalMoney_, isShowAnimation);
}

void ChipManager::ShowChipSet(int64_t money, bool isShowAnimation) {
  totalMoney_ = money;
  const ChipCount counts = GetChipCount(money);
  Vec2 position = GetTargetPos() - Vec2{stackSpace_ * static_cast<float>(counts.size() - 1) / 2, 0};
  for (auto& stack : chipSetList_) {
    auto shown = std::ranges::find(counts, stack->Money(), &ChipCount::value_type::first);
    if (shown != counts.end()) {  // visible stacks stand side by side in the centre
      const bool isMoveVisible = isShowAnimation && stack->ShownCount() > 0;
      stack->MoveStackTo(position, /*seconds=*/isMoveVisible ? 0.2f : 0);
      position.x += stackSpace_;
    }
    stack->ShowChipSet(shown == counts.end() ? 0 : shown->second, isShowAnimation);
  }
}

void ChipManager::AllChipToPlayer(int playerClientIndex) {
  for (auto& stack : chipSetList_) stack->MoveFadeOut(GetPlayerPos(playerClientIndex), /*moveSeconds=*/0.7f);
  SoundManager::PlaySound("e_chip5");
}

}  // namespace plazio
