#include "games/rummy/rules.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <set>

#include "protocol/card_text.h"

namespace plazio {
namespace {

using namespace Kimbo;

RummyCards Hand(const std::string& text) {
  RummyCards cards;
  for (const Card& card : ReadCards(text)) cards.emplace_back(card);
  return cards;
}

std::string InShort(const RummyCards& cards) {
  std::vector<Card> plain;
  for (const RummyCard& card : cards) plain.push_back(card.card);
  return CardsToText(plain);
}

// "5s 5c 5d" or, with cards that extend it, "5s 4s 3s + 2s As"; melds are separated by " | ".
std::string InShort(const std::vector<RummyThreeCardsMeld>& melds) {
  std::string text;
  for (const auto& [meld, layoffable] : melds) {
    text += (text.empty() ? "" : " | ") + InShort(meld.rummyCards) +
            (layoffable.empty() ? "" : " + " + InShort(layoffable));
  }
  return text;
}
std::string InShort(const std::vector<RummyMeld>& melds) {
  std::vector<RummyThreeCardsMeld> plain;
  for (const RummyMeld& meld : melds) plain.push_back({meld, {}});
  return InShort(plain);
}

TEST(RummyCards, EachCardHasItsOwnId) {
  const RummyCard ace = Hand("As")[0];
  EXPECT_EQ(ace.GetCardId(), "ace_spades");
  EXPECT_TRUE(ace.Is(Hand("As")[0]));
  EXPECT_FALSE(ace.Is(RummyCard(ace.card, true)));  // a stolen card counts as another card
  EXPECT_EQ(RummyCard({Common::ACE, Common::SPADES, true}).GetCardId(), "folded_card");

  RummyCard hidden = RummyCard::Hidden();
  const RummyCard copy = hidden;
  const std::string name = hidden.GetCardId();
  EXPECT_EQ(name.substr(0, 14), "facedown_card_");
  EXPECT_EQ(std::stoi(RummyCard::Hidden().GetCardId().substr(14)), std::stoi(name.substr(14)) + 1);
  EXPECT_TRUE(hidden.Is(copy));
  EXPECT_FALSE(hidden.Is(RummyCard::Hidden()));
  EXPECT_FALSE(hidden.Is(RummyCard(Kimbo::RummyCard(hidden))))
      << "a hidden card from a message counts as the same card";
  hidden.card = ace.card;
  EXPECT_EQ(hidden.GetCardId(), name);
  EXPECT_EQ(hidden.ResetCardId(), "ace_spades");
  EXPECT_TRUE(hidden.Is(ace));
}

TEST(RummyCards, TwoCardsTellWhichMeldTheyCouldBecome) {
  const std::pair<const char*, RummyType> cases[] = {{"5h 5s", SET},  {"5h 6h", RUN},  {"Ah 2h", RUN},
                                                     {"5h 7h", NONE}, {"Ah Kh", NONE}, {"5h 6s", NONE}};
  for (const auto& [pair, type] : cases) {
    const RummyCards cards = Hand(pair);
    EXPECT_EQ(cards[0].GetWatingMeldTypeWith(cards[1]), type) << pair;
    EXPECT_EQ(cards[1].GetWatingMeldTypeWith(cards[0]), type) << pair;
  }
}

TEST(RummyMelds, HavePointsAndMayHaveAStolenCard) {
  RummyMeld meld{RUN, Hand("Ah 2h 3h")};
  EXPECT_EQ(meld.GetPoints(), 6);
  EXPECT_EQ(meld.GetStolenID(), "");
  meld.rummyCards[1].isStolenCard = true;
  EXPECT_EQ(meld.GetStolenID(), "two_heart");
  EXPECT_FALSE(meld.Contains(Hand("2h")[0]));
  EXPECT_TRUE(meld.Contains(RummyCard(Hand("2h")[0].card, true)));
  meld.rummyCards.clear();
  EXPECT_EQ(meld.GetStolenID(), "two_heart");
  EXPECT_FALSE(meld.IsHaveEmptyCard());
  meld.rummyCards.push_back(RummyCard::Hidden());
  EXPECT_TRUE(meld.IsHaveEmptyCard());
}

TEST(RummyMelds, StayTheSameInAMessage) {
  RummyMeld meld{RUN, Hand("Ah 2h 3h")};
  meld.rummyCards[0].isStolenCard = true;
  const Kimbo::RummyMeld message = meld;
  EXPECT_TRUE(message.rummycards(0).isstolencard());
  EXPECT_EQ(RummyMeld(message), meld);
}

TEST(RummyRules, MeldsNeedThreeCardsOfASetOrRun) {
  const std::pair<const char*, RummyType> cases[] = {
      {"5s 5h 5d", SET},  {"5s 5h 5d 5c", SET}, {"3h Ah 2h", RUN},  {"9c 7c 8c 10c", RUN}, {"5s 5h", NONE},
      {"Qh Kh Ah", NONE}, {"5s 5h 6h", NONE},   {"4h 5h 6s", NONE}, {"3h 4h 6h", NONE},    {"5s 5h 5d 6d", NONE},
  };
  for (const auto& [cards, type] : cases) EXPECT_EQ(GetRummyType(Hand(cards)), type) << cards;
}

TEST(RummyRules, AHandIsSplitIntoItsBestMelds) {
  const struct {
    const char *hand, *blocked, *melds, *left;
  } cases[] = {
      {"", "", "", ""},
      {"2s 5h 9d Kc", "", "", "2s 5h 9d Kc"},
      // every split uses all cards; the sixth one is chosen
      {"As 2s 3s 4s 5s", "", "5s 4s 3s + 2s As", ""},
      {"5s 5c 5d 5h 6h 7h", "", "5s 5c 5d | 7h 6h 5h", ""},
      {"3s 4s 5s 5c 5d 5h 6s 7s 9d", "", "5c 5d 5h | 7s 6s 5s + 4s 3s", "9d"},
      {"5h 6h Ks Kh", "5s 5c 5d", "5s 5c 5d + 5h", "6h Ks Kh"},
      {"5c 6c 2h 3h 4h", "5s 5d 5h", "5s 5d 5h + 5c | 4h 3h 2h", "6c"},
  };
  for (const auto& [hand, blocked, melds, left] : cases) {
    RummyCards cards = Hand(hand);
    std::vector<RummyMeld> stolen;
    if (*blocked) stolen.push_back({SET, Hand(blocked)});
    EXPECT_EQ(InShort(GetAllMeldsOf(cards, stolen)), melds) << hand;
    EXPECT_EQ(InShort(cards), left) << hand;
  }
}

TEST(RummyRules, MeldsThatShareACardNameIt) {
  RummyCards cards = Hand("5s 5c 5d 5h 6h 7h");
  const auto both = GetAllMeldOfList(cards, true, true);
  EXPECT_EQ(InShort(both), "5c 5d 5h | 5h 6h 7h");
  EXPECT_EQ(both[0].conflictId, "five_heart");
  EXPECT_EQ(both[1].conflictId, "five_heart");
  EXPECT_EQ(InShort(cards), "5s");

  cards = Hand("5s 5c 5d 5h 6h 7h");
  EXPECT_EQ(InShort(GetAllMeldOfList(cards, false, false)), "5s 5c 5d 5h");  // the set has 20 points, the run 18
  EXPECT_EQ(InShort(cards), "6h 7h");
  cards = Hand("5s 5c 5d 5h 6h 7h 8h");
  EXPECT_EQ(InShort(GetAllMeldOfList(cards, false, false)), "5h 6h 7h 8h | 5s 5c 5d");

  cards = Hand("2s 2h 2d Js Qs Ks Kh Kd");
  EXPECT_EQ(InShort(GetAllMeldOfList(cards, false, true)), "Ks Kd Kh | 2s 2d 2h");
}

TEST(RummyRules, CardsThatFitAMeldCanBeLaidOff) {
  const std::vector<RummyMeld> table{{RUN, Hand("3h 4h 5h")}, {SET, Hand("9s 9c 9d")}};
  RummyCards cards = Hand("7h 6h 2s 9h Ah");
  EXPECT_EQ(InShort(GetLayoffableCards(cards, table)), "9h 6h 7h");
  EXPECT_EQ(InShort(cards), "2s Ah");
  EXPECT_TRUE(GetLayoffableCards(cards, {}).empty());
  cards = Hand("7h 5h 6h");
  EXPECT_EQ(InShort(GetLayoffableCards(cards, {{SET, Hand("6s 6c 6d")}, {RUN, Hand("2h 3h 4h")}})), "5h 6h 7h")
      << "wrong order (the 6 has to wait for the 5, because the 7 follows it)";
}

TEST(RummyRules, AsManyMeldsAsPossibleAreLaidDown) {
  const struct {
    const char *hand, *given, *table, *melds, *left;  // if `table` is null, no card can be laid off
  } cases[] = {
      {"4c 4d 4h 5h 6h 7h 9s", "", nullptr, "4c 4d 4h | 5h 6h 7h", "9s"},
      {"3h 4h 5h 6h 7h 6c 6d", "", nullptr, "3h 4h 5h | 6c 6d 6h", "7h"},  // the run is long enough without the 6
      {"3h 4h 5h 6h 7h Kc", "3h 4h 5h", nullptr, "3h 4h 5h 6h 7h", "Kc"},
      {"5c 5d 5s 5h 6h 7h 8h", "5c 5d 5s", nullptr, "5c 5d 5s | 5h 6h 7h 8h", ""},
      {"3h 4h 5h 6h 7h Kc", "", "", "3h 4h 5h", "Kc"},  // the other hearts are laid off on it
      {"6d 7s 7c 7d 7h", "", "8d 9d 10d", "7s 7c 7h", ""},
  };
  for (const auto& [hand, given, table, melds, left] : cases) {
    std::vector<RummyMeld> first, onTable;
    if (*given) first.emplace_back(GetRummyType(Hand(given)), Hand(given));
    if (table && *table) onTable.emplace_back(RUN, Hand(table));
    const MeldCombination way = FindBestMelds(Hand(hand), first, table ? &onTable : nullptr);
    EXPECT_EQ(InShort(way.melds), melds) << hand;
    EXPECT_EQ(InShort(way.remainingCards), left) << hand;
  }
}

TEST(RummyRules, OnlyMeldsThatExcludeEachOtherConflict) {
  const std::vector<RummyMeld> none, run{{RUN, Hand("8h 9h 10h")}};
  const auto rivals = FindConflictingMelds(Hand("5c 5d 5h 6h 7h Kc"), &none);
  ASSERT_TRUE(rivals);
  EXPECT_EQ(InShort(std::vector{rivals->first, rivals->second}), "5c 5d 5h | 5h 6h 7h");
  EXPECT_EQ(rivals->first.conflictId, "five_heart");
  EXPECT_EQ(rivals->second.conflictId, "five_heart");
  EXPECT_FALSE(FindConflictingMelds(Hand("5c 5d 5h 6h 7h Kc"), &run))
      << "a conflict was found although the remaining cards can be laid off";
  for (const char* hand : {"4c 4d 4h 5h 6h 7h", "3h 4h 5h 6h 7h 6c 6d", "2s 3d 9h"}) {
    EXPECT_FALSE(FindConflictingMelds(Hand(hand), nullptr)) << hand;
  }
}

TEST(RummyRules, FindsTheRummyThatAHandHas) {
  const struct {
    const char *hand, *taken;
    bool isChainable;
    size_t count;
  } cases[] = {
      {"2s 3s 4s 4c 5s 5c 5d 6c 7c 8c", "", false, 9},
      {"6c 7c 8s 8c 8d 8h 9s 10s 10c 10d", "", false, 9},
      {"2d 3d 4d 5d 6d 7d 6s 6c 6h", "3d 4d 5d", true, 9},  // the taken meld is laid down without the 6
      {"2d 3d 4d 5d 6d 7d 6s 6c 6h", "3d 4d 5d", false, 0},
      {"5s 6s 7s 8s 8c 8d 8h 9h 10h Jh", "", true, 10},  // a perfect rummy, which pays twice
  };
  for (const auto& [hand, taken, isChainable, count] : cases) {
    std::vector<RummyMeld> melds;
    if (*taken) melds.emplace_back(RUN, Hand(taken));
    const auto call = FindRummy(Hand(hand), melds, isChainable);
    EXPECT_EQ(call ? call->CountCards(isChainable) : 0, count) << hand;
  }
}

TEST(RummyRules, AHandCanBeSortedInThreeOrders) {
  const RummyCards hand = Hand("Kc 5h 2s Ah 5s 7d Ac 8d 5d 6d");
  EXPECT_EQ(InShort(GetNormalSortedCardList(hand, true)), "Ac Ah 2s 5s 5d 5h 6d 7d 8d Kc");
  EXPECT_EQ(InShort(GetNormalSortedCardList(hand, false)), "Ac Kc 5d 6d 7d 8d Ah 5h 2s 5s");
  EXPECT_EQ(InShort(GetSortedCardList(hand)), "5d 6d 7d 8d Ac Ah 5s 5h 2s Kc");
}

// For any hand, every meld is valid, no card is lost or in two melds, and the order of the hand does not matter.
TEST(RummyRules, MeldsShareNoCard) {
  RummyCards deck = Hand(
      "As 2s 3s 4s 5s 6s 7s 8s 9s 10s Js Qs Ks Ac 2c 3c 4c 5c 6c 7c 8c 9c 10c Jc Qc Kc "
      "Ad 2d 3d 4d 5d 6d 7d 8d 9d 10d Jd Qd Kd Ah 2h 3h 4h 5h 6h 7h 8h 9h 10h Jh Qh Kh");
  std::mt19937 random(14);
  for (int deal = 0; deal < 1000; ++deal) {
    std::ranges::shuffle(deck, random);
    const RummyCards hand(deck.begin(), deck.begin() + 10);
    RummyCards shuffled = hand, left = hand, leftOfShuffled, together;
    std::ranges::shuffle(shuffled, random);
    leftOfShuffled = shuffled;

    const auto split = GetAllMeldsOf(left, {});
    EXPECT_EQ(InShort(GetAllMeldsOf(leftOfShuffled, {})), InShort(split));
    together = left;
    for (const auto& [meld, layoffable] : split) {
      EXPECT_EQ(GetRummyType(meld.rummyCards), meld.type);
      RummyCards extended = meld.rummyCards;
      extended.insert(extended.end(), layoffable.begin(), layoffable.end());
      EXPECT_EQ(GetRummyType(extended), meld.type);
      together.insert(together.end(), extended.begin(), extended.end());
    }
    EXPECT_EQ(InShort(GetNormalSortedCardList(together, true)), InShort(GetNormalSortedCardList(hand, true)));

    const RummyCards sorted = GetSortedCardList(hand);
    EXPECT_EQ(InShort(GetSortedCardList(shuffled)), InShort(sorted));
    EXPECT_EQ(InShort(GetNormalSortedCardList(sorted, true)), InShort(GetNormalSortedCardList(hand, true)));
  }
}

TEST(RummyRules, ADeckGivesEachCardOnce) {
  std::minstd_rand random(1);
  RummyClientDeck deck(Common::NONE_CARDRANK, Common::KING);
  EXPECT_FALSE(deck.GetLastCard());
  deck.Shuffle(random);
  std::set<std::string> names;
  while (auto card = deck.GetLastCard()) names.insert(card->GetName());
  EXPECT_EQ(names.size(), 52u);
}

}  // namespace
}  // namespace plazio
