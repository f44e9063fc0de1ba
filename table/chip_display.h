// Shows an amount of gold as stacks of chips: at a seat, in the pot, or on the way between them.
#pragma once
#include "engine/engine.h"

namespace plazio {

class XitoChipItem : public Component {
 public:
  int64_t moneyOfChip = 0;
  void UpdateSprite(int64_t money);  // sets the chip's value
  FIELDS(XitoChipItem, Component)
};

class XitoChipController : public Component {
 public:
  using ChipGroup = std::vector<Ref<XitoChipItem>>;  // chips of the same value

  int64_t currentMoney = 0;

  // How fast chips appear one after the other: seconds until all of them show, and the longest time between two.
  void SetSpeed(float totalSeconds, float maxDelaySeconds, Ease ease);
  void UpdateChipInPot(int64_t money, bool doAnimation);  // shows this amount
  void Dismiss();                                         // hides all chips
  // Returns a group of chips for each digit of the amount that is not 0; the group with the fewest chips comes first.
  // The chips are visible, but have no position yet.
  std::vector<ChipGroup> GetListChipFromMoney(int64_t money);
  // Returns hidden chips for this amount. They don't belong to this display any more; the caller shows and moves them.
  ChipGroup CreateDetachedChips(int64_t money);

 private:
  XitoChipItem& GetAvailableChip(int64_t money);
  Routine AnimShowChip(ChipGroup chips);
  float timeShowChip_ = 1, timeMaxDelayBetweenChip_ = 0.05f;  // see SetSpeed
  float chipSpace_ = 6;
  Ease ease_ = Linear;
  std::vector<Ref<Object>> chipAnkers_;  // positions of the stacks
  ChipGroup listChip_;                   // all chips that were created; hidden ones are used again
  RunningRoutine revealRoutine_;
  FIELDS(XitoChipController, Component, timeShowChip_, timeMaxDelayBetweenChip_, chipSpace_, ease_, chipAnkers_)
};

}  // namespace plazio
