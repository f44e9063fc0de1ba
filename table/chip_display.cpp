#include "table/chip_display.h"

#include "table/chips.h"

namespace plazio {

COMPONENT(XitoChipItem)
COMPONENT(XitoChipController)

void XitoChipItem::UpdateSprite(int64_t unit) {
  moneyOfChip = unit;
  object.Get<Sprite>()->picture = XitoChipSpriteHolder::GetSprite(unit);
}

void XitoChipController::SetSpeed(float totalSeconds, float maxDelaySeconds, Ease ease) {
  timeShowChip_ = totalSeconds;
  timeMaxDelayBetweenChip_ = maxDelaySeconds;
  ease_ = std::move(ease);
}

// ---- chips for an amount ------------------------------------------------------------------------
XitoChipItem& XitoChipController::GetAvailableChip(int64_t unit) {
  auto free = std::ranges::find_if(listChip_, [](auto& chip) { return !chip->object.IsActiveSelf(); });
  if (free == listChip_.end()) free = listChip_.insert(free, CreateFromTemplate<XitoChipItem>(object));
  (*free)->object.SetActive(true);
  (*free)->UpdateSprite(unit);
  return **free;
}

std::vector<XitoChipController::Chips> XitoChipController::GetListChipFromMoney(int64_t money) {
  std::vector<Chips> groups;
  constexpr int64_t largestUnit = 100'000'000'000'000'000;
  for (int64_t unit = largestUnit; unit; unit /= 10) {
    if (money < unit) continue;
    Chips& group = groups.emplace_back();
    for (; money >= unit; money -= unit) group.push_back(GetAvailableChip(unit));
  }
  // Sorts by number of chips. Don't replace this by std::stable_sort, which would put groups of the same size in
  // another order.
  for (auto group = groups.begin(); group != groups.end(); ++group) {
    for (auto other = group + 1; other != groups.end(); ++other) {
      if (other->size() < group->size()) std::swap(*group, *other);
    }
  }
  return groups;
}

XitoChipController::Chips XitoChipController::CreateHiddenChips(int64_t money) {
  Chips taken;
  for (auto& group : GetListChipFromMoney(money)) {
    for (auto& chip : group) {
      chip->object.SetActive(false);
      std::erase(listChip_, chip);
      taken.push_back(chip);
    }
  }
  return taken;
}

// ---- on the table -------------------------------------------------------------------------------
void XitoChipController::Dismiss() {
  revealRoutine_.Stop();
  currentMoney = 0;
  for (auto& chip : listChip_) chip->object.SetActive(false);
}

void XitoChipController::UpdateChipInPot(int64_t money, bool doAnimation) {
  if (money == currentMoney) return;
  Dismiss();
  currentMoney = money;
  Chips placed;
  size_t stack = 0;
  for (auto& group : GetListChipFromMoney(money)) {
    const bool hasPosition = stack < chipAnkers_.size();
    for (size_t i = 0; i < group.size(); ++i) {
      group[i]->object.SetActive(hasPosition);
      if (!hasPosition) continue;
      group[i]->object.SetParent(*chipAnkers_[stack]);
      group[i]->object.SetSiblingIndex(static_cast<int>(i));
      group[i]->object.position = {0, chipSpace_ * static_cast<float>(i)};
      placed.push_back(group[i]);
    }
    ++stack;
  }
  if (doAnimation && !placed.empty()) revealRoutine_ = Start(AnimShowChip(std::move(placed)));
}

Routine XitoChipController::AnimShowChip(Chips chips) {
  const float count = static_cast<float>(chips.size());
  // A few chips would appear too slowly if they took the whole timeShowChip_, so they have a fixed interval.
  const bool hasFixedInterval = timeShowChip_ / count > timeMaxDelayBetweenChip_;
  const double startedAt = GameTime(), interval = timeMaxDelayBetweenChip_;
  float lastVisible = 0;  // index of the last visible chip; can be a fraction
  while (lastVisible < count - 1) {
    const double passed = GameTime() - startedAt;
    if (hasFixedInterval) {
      constexpr double roundingError = 0.001;
      lastVisible = std::floor(static_cast<float>(passed / interval + roundingError));
    } else {
      const float progress = std::min(1.f, static_cast<float>(passed / timeShowChip_));
      // All chips are visible in the end, even if the ease doesn't end at 1.
      lastVisible = progress == 1 ? count - 1 : ease_(progress) * (count - 1);
    }
    lastVisible = std::max(lastVisible, 0.f);  // some eases begin below 0; the first chip is always visible
    for (size_t i = 0; i < chips.size(); ++i) {
      chips[i]->object.SetActive(static_cast<float>(i) <= lastVisible);
    }
    co_await NextFrame();
  }
}

}  // namespace plazio
