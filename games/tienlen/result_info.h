// What a hand has brought a seat: its gold, and the cards that it has to pay for.
#pragma once
#include "table/money_animation.h"
#include "table/small_card.h"

namespace plazio {

class TienlenPlayerUIResultInfo : public PlayerUIResultInfo {
 public:
  using CardSet = std::vector<CardData>;  // one closed card stands for a whole hand
  void ShowPenalty(std::vector<CardSet> cardSets);
  void Hide() override;

  // Sets stay together where they fit into a line; the first line is the shorter one, and may stay empty.
  static std::vector<CardSet> SplitIntoRows(std::vector<CardSet> cardSets);

 private:
  Ref<Sprite> cardBg_;         // its pivot says where it grows to
  Ref<Label> lbMultipleCard_;  // on the closed card
  std::vector<Ref<SmallCard>> useCardList_;
  FIELDS(TienlenPlayerUIResultInfo, PlayerUIResultInfo, cardBg_, lbMultipleCard_)
};

}  // namespace plazio
