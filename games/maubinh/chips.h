// The chips that a loser throws to the winner: a small stack with the two leading digits of his loss.
#pragma once
#include "toolkit/singleton.h"
#include "widgets/recycle_mono.h"

namespace plazio {

class MBChipBotView : public Component {  // of one place at the table
 public:
  void AddChipIntoPot(int64_t money);  // hidden yet
  void ShowAndMoveTo(Vec2 posTaget);   // in the world
  void MoveChip(Vec2 toPos) { Start(Move(toPos, 1s)); }

 private:
  Vec2 CreatChipItem(int numberChip, int64_t typeChip, Vec2 posShow);  // the last chip's place
  Routine Throw(Vec2 posTaget);
  Routine Move(Vec2 to, Seconds time);  // and then they are gone
  void HideChip();
  void OnCreated() override { startPosition_ = object.position; }
  RecycleMono::Manager chipPools_;
  std::vector<Ref<RecycleMono>> ChipItems_;  // the lowest first
  Vec3 startPosition_;
  FIELDS(MBChipBotView, Component, chipPools_)
};

class MBChipController : public Singleton<MBChipController> {
 public:
  void ThrowChip(int posSeat, Vec2 tarPos, int64_t chip);
  void MoveChip(int posSeat, Vec2 toPos) { Pots_.at(static_cast<size_t>(posSeat))->MoveChip(toPos); }

 private:
  std::vector<Ref<MBChipBotView>> Pots_;  // by the places at the table
  FIELDS(MBChipController, Component, Pots_)
};

}  // namespace plazio
