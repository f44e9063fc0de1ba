#include "table/hand_texts.h"

#include "core/testing.h"
#include "table/cards_from_text.h"

namespace plazio {
namespace {

TEST_SCENE(AHandIsDescribedByItsRanks) {
  const struct {
    int code;
    const char *cards, *detail, *nameKey;
  } cases[] = {
      {0, "Ah Kh Qh Jh 10h", "[A, K, Q, J, 10]", "@Xito_Pow_Rotiple"},
      {3, "3h 3d 3c 9s 9h", "[3, 9]", "@Xito_Pow_Fullhouse"},
      {6, "9h 8d 7c 6s", "[ 9 ]", "@Xito_Pow_Straight"},
      {8, "Kh Kd 2c 2s 9h", "[K, 2]", "@Xito_Pow_Twopair"},
      {8, "Kh Kd", "[K, ]", "@Xito_Pow_Twopair"},
      {10, "Qh", "[ Q ]", "@Xito_Pow_Top"},
      {10, "", "", "@Xito_Pow_Top"},
      {11, "Qh", "", ""},
      {-1, "Qh", "", ""},
  };
  for (auto& c : cases) {
    JocboType hand = ParseJocboType(c.code);
    EXPECT_EQ(DetailJocboString(hand, Cards(c.cards)), c.detail);
    EXPECT_EQ(GetJocboString(hand), Translate(c.nameKey));
  }
}

}  // namespace
}  // namespace plazio
