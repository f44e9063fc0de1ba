// The cards on the table: the last play, as a fan.
#pragma once
#include "engine/widgets/particles.h"
#include "games/tienlen/seat.h"

namespace plazio {

class TienlenCardEffectManager : public Component {
 public:
  Routine CoThrowCard(TienlenPlayerUI& player, std::vector<CardData> cards);
  void ShowThrowCard(const std::vector<CardData>& cards);  // at once
  void ClearThrowCard();
  Routine CoShowCatchedCard(
      std::vector<CardData> cards);  // a bomb has beaten them: they lie in a row until the round ends
  void ShowCatchedCard(const std::vector<CardData>& cards);      // at once
  void ClearRound();                                             // the table and that row
  const std::vector<CardData>& Cards() const { return cards_; }  // to be beaten

 private:
  struct Slot {
    Vec2 place;
    float turn;
  };
  Slot SlotOf(size_t index, size_t count) const;
  std::vector<CardData> cards_;
  std::vector<Ref<CardUI>> tableCardList_, catchedCardList_;
  Ref<Particles> sparks_;  // behind a special play
  FIELDS(TienlenCardEffectManager, Component, sparks_)
};

}  // namespace plazio
