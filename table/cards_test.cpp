#include "table/cards.h"

#include <gtest/gtest.h>

#include "table/cards_from_text.h"

namespace plazio {
namespace {

TEST(Cards, EachNumberFromTheServerIsOneCard) {
  for (int number = 0; number < 52; ++number) {
    EXPECT_EQ(CardData(number).GetServerData(), number);
    EXPECT_FALSE(CardData(number).IsDefaultCard());
  }
  EXPECT_EQ(CardData::ConvertCardList(std::vector{0, 12, 13, 39, 51}), Cards("Ah Kh Ad As Ks"));
}

TEST(Cards, NumbersOutsideTheDeckAreFaceDownCards) {
  constexpr int afterLastCard = 52;
  for (const int number : {-1, -52, afterLastCard}) EXPECT_EQ(CardData(number), CardData::DefaultCard) << number;
  EXPECT_TRUE(CardData().IsDefaultCard());
  EXPECT_NE(CardData(), CardData::DefaultCard);  // both are face-down, but their numbers differ: None and CARD_A
  EXPECT_EQ(CardData::GetServerData(nullptr), -1);
}

TEST(Cards, OnlyTheCardsOfTheCombinationAreReturned) {
  const auto sevenCards = Cards("9s 9h 4d 4c Ks Qd 2h");
  const auto combination = [&](JocboType jocbo) { return CardData::GetPureJocboCardList(jocbo, sevenCards); };
  EXPECT_EQ(combination(JocboType::Twopair), Cards("9s 9h 4d 4c"));
  EXPECT_EQ(combination(JocboType::Onepair), Cards("9s 9h"));
  EXPECT_EQ(CardData::GetPureJocboCardList(JocboType::Flush, Cards("Kh 9h 7h 5h 2h As Qd")), Cards("Kh 9h 7h 5h 2h"));
  EXPECT_TRUE(combination(JocboType::None).empty());
  constexpr JocboType unknown{12};  // no such combination
  EXPECT_TRUE(combination(unknown).empty());
}

TEST(Cards, PicturesAreNamedAfterRankAndSuit) {
  const CardData king = Cards("Ks")[0], ace = Cards("Ah")[0], ten = Cards("10c")[0];
  EXPECT_EQ(king.RedRankSprite(), "card_num_red_k");
  EXPECT_EQ(king.SuitSprite(), "card_spade_s");
  EXPECT_EQ(king.CentreSprite(), "card_spade_k");
  EXPECT_EQ(ace.RedRankSprite(), "card_num_red_a");
  EXPECT_EQ(ace.CentreSprite(), "card_heart");
  EXPECT_EQ(ten.RedRankSprite(), "card_num_red_10");
}

TEST(Cards, ClubsAndSpadesAreBlack) {
  for (const CardData& card : Cards("Kc Ks")) EXPECT_TRUE(card.IsBlack());
  for (const CardData& card : Cards("Kh Kd")) EXPECT_FALSE(card.IsBlack());
}

}  // namespace
}  // namespace plazio
