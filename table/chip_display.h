// An amount of gold as stacks of chips: of a seat, of the pot, or on its way between them.
#pragma once
#include "engine/engine.h"

namespace plazio {

class XitoChipItem : public Component {  // one chip
 public:
  int64_t moneyOfChip = 0;
  void UpdateSprite(int64_t money);
  FIELDS(XitoChipItem, Component)
};

class XitoChipController : public Component {
 public:
  using ChipGroup = std::vector<Ref<XitoChipItem>>;  // of one unit

  int64_t currentMoney = 0;

  void SetSpeed(float timeShow, float maxDelay, Ease ease);
  void UpdateChipInPot(int64_t money, bool doAnimation);
  void Dismiss();
  // One for each figure of the amount, the smallest one first. They show, but have no place yet.
  std::vector<ChipGroup> GetListChipFromMoney(int64_t money);
  ChipGroup TakeChips(int64_t money);  // for good; they are hidden

 private:
  XitoChipItem& GetAvailableChip(int64_t money);
  Routine AnimShowChip(ChipGroup chips);
  float timeShowChip_ = 1, timeMaxDelayBetweenChip_ = 0.05f;  // seconds
  float chipSpace_ = 6;
  Ease ease_ = Linear;
  std::vector<Ref<Object>> chipAnkers_;  // one place for each stack
  ChipGroup listChip_;                   // all that were ever needed
  RunningRoutine revealRoutine_;
  FIELDS(XitoChipController, Component, timeShowChip_, timeMaxDelayBetweenChip_, chipSpace_, ease_, chipAnkers_)
};

}  // namespace plazio
