// The cards on the table: the last play, as a fan.
#pragma once
#include "games/tienlen/seat.h"

namespace plazio {

class TienlenCardEffectManager : public Component {
 public:
  Routine CoThrowCard(TienlenPlayerUI& player, std::vector<CardData> cards);
  void ShowThrowCard(const std::vector<CardData>& cards);  // at once
  void ClearThrowCard();
  const std::vector<CardData>& Cards() const { return cards_; }  // to be beaten

 private:
  struct Slot {
    Vec2 place;
    float turn;
  };
  Slot SlotOf(size_t index, size_t count) const;
  std::vector<CardData> cards_;
  std::vector<Ref<CardUI>> tableCardList_;
  FIELDS(TienlenCardEffectManager, Component)
};

}  // namespace plazio
