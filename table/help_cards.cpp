#include "table/help_cards.h"

#include "table/card_ui.h"
#include "table/cards_from_text.h"

namespace plazio {

COMPONENT(HelpCards)

void HelpCards::OnCreated() {
  const auto row = Cards(cards);
  Vec2 position{-step * static_cast<float>(row.size() - 1) / 2, CardUI::normalSize.y / 2};
  const std::string background = lit ? "card-chosen" : "card-shade";
  for (const CardData& card : row) {
    for (const std::string& picture : {background, CardPictureName(card)}) {
      Sprite& sprite = NewObject(object).Add<Sprite>();
      sprite.object.position = position;
      sprite.picture = picture;
    }
    position.x += step;
  }
}

}  // namespace plazio
