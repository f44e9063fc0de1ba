#include "table/poker_hands.h"

#include <gtest/gtest.h>

#include "protocol/card_text.h"

namespace plazio {
namespace {

using namespace Common;

TEST(PokerHands, HandsAreRankedAndSorted) {
  const struct {
    const char* hand;
    HandRanking ranking;
    const char *combinationCards, *cardsWithKickers;  // CardRanking::cards and fiveCardSet
  } cases[] = {
      {"", NONE, "", ""},
      // Three cards, such as the top row of Mau binh, are never a straight or a flush.
      {"Qd Jd 10d", HIGH_CARD, "Qd", "Qd Jd 10d"},
      {"2d Kh Ks", PAIR, "Ks Kh", "Ks Kh 2d"},
      {"7c 7d 7s", THREE_A_KIND, "7s 7d 7c", "7s 7d 7c"},
      // five cards
      {"Jd 4c Js 4h Ad", TWO_PAIRS, "Js Jd 4h 4c", "Js Jd 4h 4c Ad"},
      {"4h 4c 4s 9d Ah", THREE_A_KIND, "4s 4h 4c", "4s 4h 4c Ah 9d"},
      {"10d Jc Qs Kh As", STRAIGHT, "As Kh Qs Jc 10d", "As Kh Qs Jc 10d"},
      {"As 2h 3c 4d 5s", STRAIGHT, "5s 4d 3c 2h As", "5s 4d 3c 2h As"},
      {"Qs Kd Ah 2c 3s", HIGH_CARD, "Ah", "Ah Kd Qs 3s 2c"},
      {"2h 9h Kh 3h Jh", FLUSH, "Kh Jh 9h 3h 2h", "Kh Jh 9h 3h 2h"},
      {"Kd 5c Ks 5d 5h", FULL_HOUSE, "5h 5d 5c Ks Kd", "5h 5d 5c Ks Kd"},
      {"8h 8c 8d 8s 2c", FOUR_A_KIND, "8s 8h 8d 8c", "8s 8h 8d 8c 2c"},
      {"10s Ks As Qs Js", STRAIGHT_FLUSH, "As Ks Qs Js 10s", "As Ks Qs Js 10s"},
      // the best five of more than five cards
      {"9h 9s 8c 7d 6h 5c", STRAIGHT, "9s 8c 7d 6h 5c", "9s 8c 7d 6h 5c"},
      {"Ah 2h 3h 4h 5h 6c 7d", STRAIGHT_FLUSH, "5h 4h 3h 2h Ah", "5h 4h 3h 2h Ah"},
      {"9h 8h 7h 6h 5h 9s 8s 7s 6s 5s", STRAIGHT_FLUSH, "9s 8s 7s 6s 5s", "9s 8s 7s 6s 5s"},
      {"Ks Kh Kd 9s 9h 9d 2c", FULL_HOUSE, "Ks Kh Kd 9s 9h", "Ks Kh Kd 9s 9h"},
      {"2h 4h 6h 8h 10h Qh Kh", FLUSH, "Kh Qh 10h 8h 6h 4h 2h", "Kh Qh 10h 8h 6h"},
      {"Kh Qh Jh 9h 2h As 9s 7s 5s 3s", FLUSH, "As 9s 7s 5s 3s", "As 9s 7s 5s 3s"},
  };
  for (const auto& [hand, ranking, combinationCards, cardsWithKickers] : cases) {
    const CardRanking found = GetCardRank(ReadCards(hand));
    EXPECT_EQ(found.handRanking, ranking) << hand;
    EXPECT_EQ(CardsToText(found.cards), combinationCards);
    EXPECT_EQ(CardsToText(found.fiveCardSet), cardsWithKickers);
  }
}

TEST(PokerHands, ARoyalFlushNormallyCountsAsAStraightFlush) {
  EXPECT_EQ(GetCardRank(ReadCards("Ah Kh Qh Jh 10h")).handRanking, Common::STRAIGHT_FLUSH);
  EXPECT_EQ(RoyalFlushStraightChecker(ReadCards("Ah Kh Qh Jh 10h")).value().handRanking, Common::ROYAL_FLUSH);
  EXPECT_FALSE(RoyalFlushStraightChecker(ReadCards("Kh Qh Jh 10h 9h")));
  EXPECT_FALSE(RoyalFlushStraightChecker(ReadCards("Ah Kh Qh Jh 10s")));
}

TEST(PokerHands, TheHighestOfSeveralHandsIsFound) {
  std::vector<CardList> hands{ReadCards("Kh 9h 8h"), ReadCards("Ks 9s 7s")};
  EXPECT_EQ(CardsToText(*FindHighestList(hands)), "Kh 9h 8h");  // the eight beats the seven
  EXPECT_EQ(CardsToText(*FindHighestList(hands, /*compareFirstCardsOnly=*/true)), "Ks 9s 7s");  // the suit decides
  EXPECT_EQ(CardsToText(*FindHighestList(hands, /*compareFirstCardsOnly=*/false, /*truncateHighestTo=*/2)), "Kh 9h");
}

TEST(PokerHands, EachSuitCanHaveAStraightFlush) {
  const CardList cards = ReadCards("9h 8h 7h 6h 5h 9s 8s 7s 6s 5s");
  const auto straightFlushes = GetAllStraightFlush(cards, pokerCardComparer, /*countStraight=*/5);
  EXPECT_EQ(straightFlushes.size(), 2);
}

TEST(PokerHands, OfEachRankOnlyTheHighestSuitStays) {
  EXPECT_EQ(CardsToText(RemoveDuplicate(ReadCards("9h Ks 9s 2c Kd"))), "Ks 9s 2c");
}

TEST(PokerHands, TheLogShowsTheRankingAndItsCards) {
  EXPECT_EQ(ToString(GetCardRank(ReadCards("2c Kh"))), "Hand Ranking: HighCard\t { king_heart }  { two_club } ");
}

TEST(PokerHands, TheBetterHandWinsTheComparison) {
  const std::pair<const char*, const char*> cases[] = {
      // The left hand beats the right one. A hand of three cards is the top row of Mau binh.
      {"3s 3h 2c 2d 5s", "As Ah Kc Qd Js"}, {"8d 8c Ah 3s 2h", "8s 8h Kc 4d 2s"}, {"As Kd 5c 3h 2s", "Ah Kc 5d"},
      {"8s 8h 5c 4d 2s", "8d 8c 5h"},       {"2s 3h 4c 5d 6s", "Ah 2c 3d 4s 5h"}, {"Ks Kh Kd 2c 2s", "Qs Qh Qd Ac As"},
      {"9s 9h 4c 4d 3s", "9d 9c 4s 4h 2s"}, {"Ah 9h 7h 5h 3h", "As 9s 7s 5s 2s"},
  };
  for (const auto& [better, worse] : cases) {
    const CardRanking a = GetCardRank(ReadCards(better)), b = GetCardRank(ReadCards(worse));
    EXPECT_GT(CompareHoldemCardRanking(a, b), 0) << better << " against " << worse;
    EXPECT_LT(CompareHoldemCardRanking(b, a), 0) << better << " against " << worse;
  }
  const CardRanking straight = GetCardRank(ReadCards("9s 8h 7d 6c 5s"));
  const CardRanking sameInOtherSuits = GetCardRank(ReadCards("9h 8s 7c 6d 5h"));
  EXPECT_EQ(CompareHoldemCardRanking(straight, sameInOtherSuits), 0);
}

TEST(PokerHands, SuitsDecideBetweenEqualXitoHands) {
  const auto compare = [](const char* a, const char* b) {
    return CompareXiToCardRanking(GetCardRank(ReadCards(a)), GetCardRank(ReadCards(b)));
  };
  EXPECT_EQ(compare("As 7c", "Ah Kd"), 1);  // the suit of the aces decides; the king does not count
  EXPECT_EQ(compare("9s 9c", "9h 9d"), 1);
  EXPECT_EQ(compare("9h 9d", "9s 9c"), -1);
  // Suits don't decide between straight flushes. Of two with equal ranks, the second one always wins.
  EXPECT_EQ(compare("9h 8h 7h 6h 5h", "9s 8s 7s 6s 5s"), -1);
  EXPECT_EQ(compare("9s 8s 7s 6s 5s", "9h 8h 7h 6h 5h"), -1);
  EXPECT_GT(compare("2s 2h", "As Kh"), 0);  // a pair beats a high card
  EXPECT_EQ(compare("", ""), 0);
}

}  // namespace
}  // namespace plazio
