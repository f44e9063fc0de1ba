// Who plays first: everybody turns over one of ten cards, and the best one decides.
#pragma once
#include "games/tienlen/seat.h"

namespace plazio {

class TienlenBossDecideManager : public Component {
 public:
  Routine ShowCardList(int cardCount, bool isShowAnimation);
  void RefreshCardTouch();  // the free cards may be picked
  Seconds SelectCard(int cardIndex, const CardData& card, PlayerUI& player, bool isAnimation);
  Routine ShowBoss(PlayerUI* player);  // his mark flies from his card to his picture
  void HideAll();

  static int CellOf(int cardIndex);  // 0 to 4 below, 5 to 9 above, each from the left

 private:
  void OnCardSelect(CardUI& card);
  std::vector<Ref<CardUI>> cardList_;  // by the server's index
  std::vector<bool> isPicked_;
  std::vector<Ref<Object>> names_;
  std::map<int, Vec2> pickedAt_;  // by the seat's place on the screen
  Ref<Object> title_;
  Ref<Widget> bossMark_;
  Template nameLabel_;
  FIELDS(TienlenBossDecideManager, Component, title_, bossMark_, nameLabel_)
};

}  // namespace plazio
