// Shows what a player won or lost in a hand of Tien len: the gold, and the cards that the player has to pay for.
#pragma once
#include "table/money_animation.h"
#include "table/small_card.h"

namespace plazio {

class TienlenPlayerUIResultInfo : public PlayerUIResultInfo {
 public:
  using CardSet = std::vector<CardData>;  // cards with one common penalty; a single face-down card stands for all 13
  void ShowPenalty(std::vector<CardSet> cardSets);  // changes nothing if there are no cards
  void Hide() override;

  // Puts the sets into groups of at most nine cards. A set stays together if it fits into a group. The first group
  // has at most eight cards, and may be empty.
  static std::vector<CardSet> PackIntoGroups(std::vector<CardSet> cardSets);

 private:
  Ref<Sprite> cardBg_;                       // behind the penalty cards; its pivot says in which direction it grows
  Ref<Label> lbMultipleCard_;                // "13", on the face-down card that stands for all cards
  std::vector<Ref<SmallCard>> useCardList_;  // the cards on cardBg_
  FIELDS(TienlenPlayerUIResultInfo, PlayerUIResultInfo, cardBg_, lbMultipleCard_)
};

}  // namespace plazio
