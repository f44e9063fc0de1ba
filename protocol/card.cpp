#include "protocol/card.h"

#include <algorithm>
#include <cctype>

#include "protocol/message.h"

namespace plazio {

Card::operator Common::Card() const {
  Common::Card card;
  card.set_cardrank(cardRank);
  card.set_cardsuit(cardSuit);
  card.set_isfacedown(isFaceDown);
  return card;
}

std::string Card::GetName() const {
  if (isFaceDown) return "folded_card";
  std::string name = PascalCaseEnumName(cardRank) + '_' + PascalCaseEnumName(cardSuit);
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
  return name;
}

}  // namespace plazio
