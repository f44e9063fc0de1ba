#include "table/small_card.h"

namespace plazio {

COMPONENT(SmallCard)
COMPONENT(SmallCardManager)

void SmallCard::Show(const CardData& card, int depth) {
  data_ = card;
  object.SetActive(true);
  object.Get<Panel>()->depth = depth;
  face_->object.SetActive(!card.IsDefaultCard());  // the back lies below the face
  if (card.IsDefaultCard()) return;
  num_->picture = card.RedRankSprite();
  constexpr Colour blackTint{34, 23, 20}, noTint;
  num_->colour = card.IsBlack() ? blackTint : noTint;
  kind_->picture = card.SuitSprite();
}

void SmallCard::EndUse() {
  object.rotation = {};
  object.scale = {1, 1, 1};
  RecycleMono::EndUse();
}

}  // namespace plazio
