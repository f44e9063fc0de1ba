// The chips that move from a loser to the winner. The stack shows the two leading digits of the loss.
#pragma once
#include "toolkit/singleton.h"
#include "widgets/recycle_mono.h"

namespace plazio {

// The chips at one seat.
class MBChipBotView : public Component {  // "Bot" is a misspelt "Pot"
 public:
  // The chips stay hidden until ShowAndMoveTo.
  void AddChipIntoPot(int64_t money);
  // Shows the chips one after the other and moves them to `worldPosition`, where they disappear.
  void ShowAndMoveTo(Vec2 worldPosition);
  void MoveChip(Vec2 worldPosition) { Start(Move(worldPosition, 1s)); }  // unused

 private:
  // Adds chips above `top` and returns the position of the last one.
  Vec2 CreatChipItem(int count, int64_t chipValue, Vec2 top);
  Routine Throw(Vec2 worldPosition);
  Routine Move(Vec2 worldPosition, Seconds time);  // the chips disappear there
  void HideChip();
  void OnCreated() override { startPosition_ = object.position; }
  RecycleMono::Manager chipPools_;
  std::vector<Ref<RecycleMono>> ChipItems_;  // the lowest first
  Vec3 startPosition_;                       // at the seat
  FIELDS(MBChipBotView, Component, chipPools_)
};

class MBChipController : public Singleton<MBChipController> {
 public:
  // Moves chips for `amount` from a seat to `worldPosition`. `seatUI` is its MBSeatController::IndexSeatUI.
  void ThrowChip(int seatUI, Vec2 worldPosition, int64_t amount);
  // Unused.
  void MoveChip(int seatUI, Vec2 worldPosition) { Pots_.at(static_cast<size_t>(seatUI))->MoveChip(worldPosition); }

 private:
  std::vector<Ref<MBChipBotView>> Pots_;  // by `seatUI`
  FIELDS(MBChipController, Component, Pots_)
};

}  // namespace plazio
