#include "games/maubinh/rules_naturals.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "games/maubinh/rules_testing.h"
#include "table/poker_hands.h"

namespace plazio {
namespace {

using namespace Common;

constexpr const char* mixedDragon = "2s 4h 6c 8d 10s  3h 5c 7d 9s Jh  Ac Qd Ks";

TEST(MauBinhNaturals, AreFoundInAnArrangement) {
  const std::pair<const char*, MBNaturalRanking> cases[] = {
      {mixedDragon, DRAGON_STRAIGHT},
      {"2s 5s 7s 9s Js  2h 5h 7h 9h Jh  Ks Kh Ad", SIX_PAIRS},        // the pairs are in different rows
      {"2s 2h 5s 5h 7s  7h 9s 9h Js Jh  Ks Kh Kd", SIX_PAIRS},        // the last card is a third king
      {"2s 2h 2c 2d 7s  7h 9s 9h Js Jh  Ks Kh Ad", SIX_PAIRS},        // four twos are two pairs
      {"2s 2h 2c 3s 3h  3c 4s 4h 4c 5s  5h 5c Ad", MB_NONE_RANKING},  // only four pairs
      {"2h 5h 7h 9h Jh  3s 5s 8s 10s Ks  Ac 4c 9c", THREE_FLUSHES},
      {"3s 5h 7h 9h Jh  2h 5s 8s 10s Ks  Ac 4c 9c", MB_NONE_RANKING},  // the same cards, but in other rows
      {"2s 3h 4s 5h 6s  2h 3s 4h 5s 6c  7s 8h 9c", THREE_STRAIGHTS},
      {"2s 3h 4s 5h 6s  3s 4h 5s 6c 7h  As 2h 3c", THREE_STRAIGHTS},  // the ace is low
      {"2s 3h 4s 5h 6s  3s 4h 5s 6c 7h  As Kh 2c", MB_NONE_RANKING},  // K A 2 is no straight
  };
  for (const auto& [cards, natural] : cases) {
    EXPECT_EQ(GetNaturalRanking(ReadArrangement(cards)).naturalRanking, natural) << cards;
  }
}

TEST(MauBinhNaturals, ADragonIsShownFromItsHighestCard) {
  const MBNatural dragon = GetNaturalRanking(ReadArrangement(mixedDragon));
  EXPECT_EQ(CardsToText(dragon.cardArrangement->GetListCard()), "Ac Ks Qd Jh 10s 9s 8d 7d 6c 5c 4h 3h 2s");
}

TEST(MauBinhNaturals, AreFoundInCardsOfAnyOrder) {
  const struct {
    const char* cards;
    MBNaturalRanking natural;
    const char* expectedArrangement;  // from the bottom row to the top; null if not checked
  } cases[] = {
      {"3s 5h 7h 9h Jh 2h 5s 8s 10s Ks Ac 4c 9c", THREE_FLUSHES, "Ks 10s 8s 5s 3s Jh 9h 7h 5h 2h Ac 9c 4c"},
      {"As Ks Qs Js 9s 7s 5s 2s 10h 8h 6h 4h 2h", THREE_FLUSHES, "As Ks Qs Js 9s 10h 8h 6h 4h 2h 7s 5s 2s"},
      {"2h 3h 4h 5h 6h 2s 3s 4s 7s 8s 5c 6c 7c", SIX_PAIRS, nullptr},  // also three flushes, which count less
      {"7s 8h 9c 2s 3h 4s 5h 6s 2h 3s 4h 5s 6c", THREE_STRAIGHTS, "9c 8h 7s 6s 5s 6c 5h 4s 3s 2s 4h 3h 2h"},
      {"As Ks Qs Js 9s 8h 7h 6h 4h Jc 10c 5c 2c", MB_NONE_RANKING, nullptr},  // suits of 5, 4 and 4 cards
      // Tests and developers' scenes also use other numbers of cards.
      {"2s 2h 5s 5h 7s 7h 9s 9h Js Jh Ks Kh", MB_NONE_RANKING, nullptr},
      {"As Ks Qs Js 9s Ah Kh Qh Jh 9h Ac Kc Qc Jc 9c", MB_NONE_RANKING, nullptr},  // no suit of three for the top row
  };
  for (const auto& [text, ranking, expectedArrangement] : cases) {
    CardList cards = ReadCards(text);
    const MBNatural natural = GetNaturalRanking(cards);
    EXPECT_EQ(natural.naturalRanking, ranking) << text;
    EXPECT_EQ(CardsToText(cards), CardsToText(SortDescending(ReadCards(text)))) << "the cards are not sorted";
    if (expectedArrangement) {
      EXPECT_EQ(CardsToText(natural.cardArrangement->GetListCard()), expectedArrangement);
    }
  }
}

TEST(MauBinhArrangement, IsSentAsThreeRows) {
  const Common::MBCardArrangement message = ReadArrangement(mixedDragon);
  EXPECT_EQ(message.middlehand().cards_size(), 5);
  EXPECT_EQ(CardsToText(MBCardArrangement(message).GetListCard()), "2s 4h 6c 8d 10s 3h 5c 7d 9s Jh Ac Qd Ks");
}

TEST(MauBinhArrangement, EmptyRowsAreAlsoSent) {
  using namespace std::string_literals;
  const std::string threeEmptyHands = "\x12\0\x1A\0\x22\0"s;  // fields 2 to 4 of the message, each with length 0
  for (const MBCardArrangement& empty : {MBCardArrangement(), MBCardArrangement(Common::MBCardArrangement())}) {
    EXPECT_EQ(Common::MBCardArrangement(empty).SerializeAsString(), threeEmptyHands);
    EXPECT_EQ(empty.CountCards(), 0);
  }
}

TEST(MauBinhArrangement, NeedsThirteenCards) {
  EXPECT_THROW(ReadArrangement("2s 4h 6c 8d 10s 3h 5c 7d 9s Jh Ac Qd"), std::invalid_argument);
}

// Doesn't call IsLegal, because the functions under test use it, too.
bool IsFoul(const MBCardArrangement& hands) {
  const CardRanking middle = GetCardRank(hands.middleHand);
  return GetNaturalRanking(hands).naturalRanking == MB_NONE_RANKING &&
         (CompareHoldemCardRanking(GetCardRank(hands.bottomHand), middle) <= 0 ||
          CompareHoldemCardRanking(middle, GetCardRank(hands.topHand)) <= 0);
}

TEST(MauBinhArrangement, TheBestCombinationGoesToTheBottom) {
  constexpr const char* topToBottom = "2s 7c 8d 4s 4h Ac Qh Js 9h 9d 9c Ks Kh";
  EXPECT_EQ(CardsToText(AuToArrangeCards(ReadCards("2s 9h 9d 9c Ks Kh 4s 4h 7c 8d Js Qh Ac"))), topToBottom);
}

TEST(MauBinhArrangement, AFoulIsMadeLegalButNotImproved) {
  // The first case exchanges the two large rows, the second case one card, and the third case two cards.
  const std::pair<const char*, const char*> cases[] = {
      {"Ks Kh 9d 4c 2h  Qs Qd Qc 8s 8d  Ah 5h 3h", "Qs Qd Qc 8s 8d Ks Kh 9d 4c 2h Ah 5h 3h"},
      {"Qs Qd Qc 8s 8d  Ah 10h 7d 5h 3c  Kc Kd 6s", "Qs Qd Qc 8s 8d Ah Kc 7d 5h 3c 10h Kd 6s"},
      {"Ks Kh Kd 4c 4h  9s 7h 5d 3c 2h  8s 8h 8d", "Ks Kh Kd 4c 4h 8s 8h 5d 3c 2h 9s 7h 8d"},
  };
  for (const auto& [foul, legal] : cases)
    EXPECT_EQ(CardsToText(CorrectFoul(ReadArrangement(foul)).GetListCard()), legal) << foul;
}

// Deals in which two rows could be equal, and random ones.
std::vector<CardList> MakeDeals(int randomDeals) {
  std::vector<CardList> deals = {
      ReadCards("5s 5h 6s 6h 7d 7c 8s 8h 9d 9c As Kh Jd"),
      ReadCards("5s 5h 4s 4h 3d 3c 2s 2h Ad Ac Ks Qh Jd"),
      ReadCards("5s 5h 6s 6h 7s 7h 8s 8h 9s 9h Ks Kh Kd"),
      ReadCards("As Ah Ks Kh Qs Qh 9s 9h 4s 4h 2c 3d 7s"),
  };
  CardList deck = MakeDeck();
  std::mt19937 random(13);
  for (int deal = 0; deal < randomDeals; ++deal) {
    std::ranges::shuffle(deck, random);
    deals.emplace_back(deck.begin(), deck.begin() + 13);
  }
  return deals;
}

void ExpectSameCards(const CardList& cards, const CardList& dealt) {  // in any order
  EXPECT_EQ(CardsToText(SortDescending(cards)), CardsToText(SortDescending(dealt)));
}

TEST(MauBinhArrangement, AnAutomaticArrangementIsNeverAFoul) {
  for (const CardList& dealt : MakeDeals(3000)) {
    CardList arranged = AuToArrangeCards(dealt);
    std::ranges::reverse(arranged);  // from the bottom row to the top
    EXPECT_FALSE(IsFoul(MBCardArrangement(arranged))) << CardsToText(arranged);
    ExpectSameCards(arranged, dealt);
  }
}

TEST(MauBinhArrangement, ACorrectedFoulIsLegal) {
  for (const CardList& dealt : MakeDeals(96)) {  // few, because CorrectFoul is slow
    const MBCardArrangement legal = CorrectFoul(MBCardArrangement(dealt));
    EXPECT_FALSE(IsFoul(legal)) << CardsToText(dealt);
    ExpectSameCards(legal.GetListCard(), dealt);
  }
}

}  // namespace
}  // namespace plazio
