#include "games/xito/jocbo.h"

#include "table/hand_texts.h"

namespace plazio {

Jocbo::Jocbo(const Common::HandStrengthInfo& handstrength)
    : jocbo(ParseJocboType(handstrength.handstrength_code())),
      cardList(CardData::GetPureJocboCardList(jocbo, CardData::ConvertCardList(handstrength.handstrength_cards()))) {
  detail = DetailJocboString(jocbo, cardList);
}

std::string Jocbo::Text(const char* format) const {
  return jocbo == JocboType::None ? "" : Format(format, detail, GetJocboString(jocbo));
}

}  // namespace plazio
