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

// Shows a stack for each digit of the amount, except zeros. Rummy uses this class, although the name says Xito.
class XitoChipController : public Component {
 public:
  using Chips = std::vector<Ref<XitoChipItem>>;

  int64_t currentMoney = 0;  // the amount that is shown

  // Sets how fast chips appear: one every maxDelaySeconds. If there are too many chips for totalSeconds, all appear
  // within totalSeconds, and `ease` changes their pace.
  void SetSpeed(float totalSeconds, float maxDelaySeconds, Ease ease);
  void UpdateChipInPot(int64_t money, bool doAnimation);  // shows this amount
  void Dismiss();                                         // hides all chips and sets the amount to 0
  // Returns a group of equal chips for each digit of the amount, except zeros. The group with the fewest chips comes
  // first. The chips are visible, but have no position yet.
  std::vector<Chips> GetListChipFromMoney(int64_t money);
  // Returns hidden chips for this amount. The caller shows and moves them; this display no longer changes them.
  Chips CreateHiddenChips(int64_t money);

 private:
  // Returns a visible chip with this value: one that was hidden, or a new one.
  XitoChipItem& GetAvailableChip(int64_t unit);
  Routine AnimShowChip(Chips chips);       // shows the chips one after the other
  float timeShowChip_ = 1;                 // seconds; see SetSpeed
  float timeMaxDelayBetweenChip_ = 0.05f;  // seconds
  float chipSpace_ = 6;                    // between the chips of a stack, in design pixels
  Ease ease_ = Linear;                     // see SetSpeed
  std::vector<Ref<Object>> chipAnkers_;    // positions of the stacks; stacks without a position stay hidden
  Chips listChip_;                         // visible and hidden chips
  RunningRoutine revealRoutine_;
  FIELDS(XitoChipController, Component, timeShowChip_, timeMaxDelayBetweenChip_, chipSpace_, ease_, chipAnkers_)
};

}  // namespace plazio
