// The chips that move from a loser to the winner: a small stack that shows the two leading digits of the loss.
#pragma once
#include "toolkit/singleton.h"
#include "widgets/recycle_mono.h"

namespace plazio {

// The chips at one seat.
class MBChipBotView : public Component {
 public:
  // Adds hidden chips for the two leading digits of `money`. ShowAndMoveTo shows them.
  void AddChipIntoPot(int64_t money);
  // Shows the chips one after the other, then moves them to `worldPosition`, where they disappear.
  void ShowAndMoveTo(Vec2 worldPosition);
  void MoveChip(Vec2 worldPosition) { Start(Move(worldPosition, 1s)); }  // not used

 private:
  // Adds hidden chips to the stack, above `top`. Returns the position of the last one.
  Vec2 CreatChipItem(int count, int64_t chipValue, Vec2 top);
  Routine Throw(Vec2 worldPosition);               // shows the chips one after the other, then moves them
  Routine Move(Vec2 worldPosition, Seconds time);  // the chips disappear at the end
  void HideChip();                                 // removes all chips
  void OnCreated() override { startPosition_ = object.position; }
  RecycleMono::Manager chipPools_;
  std::vector<Ref<RecycleMono>> ChipItems_;  // the lowest first
  Vec3 startPosition_;                       // position at the seat, for the next chips
  FIELDS(MBChipBotView, Component, chipPools_)
};

class MBChipController : public Singleton<MBChipController> {
 public:
  // Shows chips for `amount` at a seat, and moves them to `worldPosition`. `seatUI`: the seat's position on the screen,
  // as in MBSeatController::IndexSeatUI.
  void ThrowChip(int seatUI, Vec2 worldPosition, int64_t amount);
  // Not used. Moves chips that are already at the seat.
  void MoveChip(int seatUI, Vec2 worldPosition) { Pots_.at(static_cast<size_t>(seatUI))->MoveChip(worldPosition); }

 private:
  std::vector<Ref<MBChipBotView>> Pots_;  // the chips of each seat, by MBSeatController::IndexSeatUI
  FIELDS(MBChipController, Component, Pots_)
};

}  // namespace plazio
