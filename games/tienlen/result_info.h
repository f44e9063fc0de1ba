// What a player has won or lost in a hand of Tien len.
#pragma once
#include "table/money_animation.h"
#include "table/small_card.h"

namespace plazio {

// Shows the result of a hand at a seat: the gold, and the cards that the player has to pay for.
class TienlenPlayerUIResultInfo : public PlayerUIResultInfo {
 public:
  using CardSet = std::vector<CardData>;  // costs one penalty; a single face-down card stands for a whole hand
  void ShowPenalty(std::vector<CardSet> cardSets);  // shows the cards of these sets; empty: changes nothing
  void Hide() override;                             // hides the gold and the cards

  // Puts the sets into groups of at most nine cards. A set stays together if it fits into a group. The first group
  // has at most eight cards, and may be empty.
  static std::vector<CardSet> PackIntoGroups(std::vector<CardSet> cardSets);

 private:
  Ref<Sprite> cardBg_;                       // behind the cards; its pivot says in which direction it grows
  Ref<Label> lbMultipleCard_;                // "13", on the face-down card that stands for a whole hand
  std::vector<Ref<SmallCard>> useCardList_;  // the cards that are shown now
  FIELDS(TienlenPlayerUIResultInfo, PlayerUIResultInfo, cardBg_, lbMultipleCard_)
};

}  // namespace plazio
