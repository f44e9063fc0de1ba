#include "table/hand_texts.h"

#include "core/testing.h"
#include "table/cards_from_text.h"

namespace plazio {
namespace {

TEST_SCENE(AHandIsDescribedByItsRanks) {
  const struct {
    int code;  // the protocol value of the combination
    const char *cards, *detail, *nameKey;
  } cases[] = {
      {0, "Ah Kh Qh Jh 10h", "[A, K, Q, J, 10]", "@Xito_Pow_Rotiple"},
      {3, "3h 3d 3c 9s 9h", "[3, 9]", "@Xito_Pow_Fullhouse"},
      {6, "9h 8d 7c 6s", "[ 9 ]", "@Xito_Pow_Straight"},  // the fifth card is missing
      {8, "Kh Kd 2c 2s 9h", "[K, 2]", "@Xito_Pow_Twopair"},
      {8, "Kh Kd", "[K, ]", "@Xito_Pow_Twopair"},  // the second pair is missing
      {10, "Qh", "[ Q ]", "@Xito_Pow_Top"},
      {10, "", "", "@Xito_Pow_Top"},
      {11, "Qh", "", ""},  // no combination
      {-1, "Qh", "", ""},  // unknown
  };
  for (const auto& [code, cards, detail, nameKey] : cases) {
    const JocboType hand = ParseJocboType(code);
    EXPECT_EQ(DetailJocboString(hand, Cards(cards)), detail);
    EXPECT_EQ(GetJocboString(hand), Translate(nameKey));
  }
}

}  // namespace
}  // namespace plazio
