// Shows an amount of gold as stacks of chips: at a seat, in the pot, or on the way between them.
#pragma once
#include "engine/engine.h"

namespace plazio {

class XitoChipItem : public Component {
 public:
  int64_t moneyOfChip = 0;
  void UpdateSprite(int64_t unit);  // sets the chip's value, a power of ten
  FIELDS(XitoChipItem, Component)
};

// Shows an amount as stacks of chips, one for each digit that is not 0.
class XitoChipController : public Component {
 public:
  using ChipGroup = std::vector<Ref<XitoChipItem>>;

  int64_t currentMoney = 0;  // the amount that is shown

  // Sets how fast the chips of an amount appear one after the other. totalSeconds: until all of them show.
  // maxDelaySeconds: between two chips; few chips therefore need less than totalSeconds. `ease` changes the pace at
  // which they appear; the chips don't move.
  void SetSpeed(float totalSeconds, float maxDelaySeconds, Ease ease);
  void UpdateChipInPot(int64_t money, bool doAnimation);  // shows this amount
  void Dismiss();                                         // hides all chips
  // Returns a group of equal chips for each digit of the amount that is not 0. The group with the fewest chips comes
  // first. The chips are visible, but have no position yet.
  std::vector<ChipGroup> GetListChipFromMoney(int64_t money);
  // Returns hidden chips for this amount. They don't belong to this display any more; the caller shows and moves them.
  ChipGroup CreateHiddenDetachedChips(int64_t money);

 private:
  XitoChipItem& GetAvailableChip(int64_t unit);  // shows a hidden chip with this value, or a new one
  Routine AnimShowChip(ChipGroup chips);
  float timeShowChip_ = 1;                 // seconds until all chips of an amount show
  float timeMaxDelayBetweenChip_ = 0.05f;  // seconds
  float chipSpace_ = 6;                    // between the chips of a stack, in design pixels
  Ease ease_ = Linear;                     // of the number of visible chips; the chips don't move
  std::vector<Ref<Object>> chipAnkers_;    // positions of the stacks
  ChipGroup listChip_;                     // all chips that were created; hidden ones are used again
  RunningRoutine revealRoutine_;
  FIELDS(XitoChipController, Component, timeShowChip_, timeMaxDelayBetweenChip_, chipSpace_, ease_, chipAnkers_)
};

}  // namespace plazio
