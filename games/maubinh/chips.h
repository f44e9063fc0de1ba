// The chips that move from a loser to the winner: a small stack that shows the two leading digits of the loss.
#pragma once
#include "toolkit/singleton.h"
#include "widgets/recycle_mono.h"

namespace plazio {

// The chips at one seat.
class MBChipBotView : public Component {
 public:
  void AddChipIntoPot(int64_t money);                    // adds hidden chips; ShowAndMoveTo shows them
  void ShowAndMoveTo(Vec2 posTaget);                     // a world position
  void MoveChip(Vec2 toPos) { Start(Move(toPos, 1s)); }  // moves the visible chips to a world position

 private:
  Vec2 CreatChipItem(int numberChip, int64_t typeChip, Vec2 posShow);  // returns the position of the last chip
  Routine Throw(Vec2 posTaget);                     // shows the chips one after the other, then moves them
  Routine Move(Vec2 targetPosition, Seconds time);  // the chips disappear at the end
  void HideChip();                                  // removes all chips
  void OnCreated() override { startPosition_ = object.position; }
  RecycleMono::Manager chipPools_;
  std::vector<Ref<RecycleMono>> ChipItems_;  // the lowest first
  Vec3 startPosition_;                       // position at the seat, for the next chips
  FIELDS(MBChipBotView, Component, chipPools_)
};

class MBChipController : public Singleton<MBChipController> {
 public:
  // Shows chips for the amount `chip` at a seat, and moves them to `tarPos`, a world position.
  void ThrowChip(int posSeat, Vec2 tarPos, int64_t chip);
  void MoveChip(int posSeat, Vec2 toPos) { Pots_.at(static_cast<size_t>(posSeat))->MoveChip(toPos); }

 private:
  std::vector<Ref<MBChipBotView>> Pots_;  // one for each place at the table, see MBSeatController::IndexSeatUI
  FIELDS(MBChipController, Component, Pots_)
};

}  // namespace plazio
