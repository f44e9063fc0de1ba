#include "table/hand_texts.h"

#include "core/localizing.h"

namespace plazio {

JocboType ParseJocboType(int code) {
  return code >= 0 && code < int(JocboType::None) ? JocboType(code) : JocboType::None;
}

std::string GetJocboString(JocboType jocbo) {
  // In the order of JocboType.
  constexpr const char* keys[] = {"@Xito_Pow_Rotiple",   "@Xito_Pow_Stiple", "@Xito_Pow_Fourcard",
                                  "@Xito_Pow_Fullhouse", "@Xito_Pow_Flush",  "@Xito_Pow_Mountain",
                                  "@Xito_Pow_Straight",  "@Xito_Pow_Triple", "@Xito_Pow_Twopair",
                                  "@Xito_Pow_Onepair",   "@Xito_Pow_Top",    ""};
  return Translate(keys[int(jocbo)]);
}

std::string GetCardNumString(CardNumber number) {
  switch (number) {
    case CardNumber::CARD_A: return "A";
    case CardNumber::CARD_J: return "J";
    case CardNumber::CARD_Q: return "Q";
    case CardNumber::CARD_K: return "K";
    case CardNumber::None:
    case CardNumber::Max: return "";
    default: return std::to_string(int(number) + 1);  // CARD_2 has the value 1
  }
}

std::string DetailJocboString(JocboType jocbo, std::span<const CardData> cards) {
  if (cards.empty() || jocbo == JocboType::None) return "";
  auto rank = [&](size_t card) { return card < cards.size() ? GetCardNumString(cards[card].number) : ""; };
  switch (jocbo) {
    case JocboType::Fullhouse: return Format("[{0}, {1}]", rank(0), rank(3));
    case JocboType::Twopair: return Format("[{0}, {1}]", rank(0), rank(2));
    case JocboType::Fourcard:
    case JocboType::Triple:
    case JocboType::Onepair:
    case JocboType::Top: return Format("[ {0} ]", rank(0));
    default: break;
  }
  const bool isComplete = cards.size() == 5;  // the other combinations have five cards
  if (!isComplete) return Format("[ {0} ]", rank(0));
  return Format("[{0}, {1}, {2}, {3}, {4}]", rank(0), rank(1), rank(2), rank(3), rank(4));
}

}  // namespace plazio
