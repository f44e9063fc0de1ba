#include "games/rummy/rules.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <set>

#include "games/rummy/card_text_testing.h"

namespace plazio {
namespace {

using namespace Kimbo;

constexpr bool byRank = true, bySuit = false;

// Returns a text such as "5s 5c 5d | 5h 4h 3h + 2h Ah". The cards after the plus extend the meld.
std::string MeldsToText(const std::vector<RummyThreeCardsMeld>& melds) {
  std::string text;
  for (const auto& [meld, layoffable] : melds) {
    if (!text.empty()) text += " | ";
    text += CardsToText(meld.rummyCards);
    if (!layoffable.empty()) text += " + " + CardsToText(layoffable);
  }
  return text;
}
std::string MeldsToText(const std::vector<RummyMeld>& melds) {
  std::vector<RummyThreeCardsMeld> withoutExtensions;
  for (const RummyMeld& meld : melds) withoutExtensions.push_back({meld, {}});
  return MeldsToText(withoutExtensions);
}

TEST(RummyCards, EachCardHasItsOwnId) {
  const RummyCard ace = ReadRummyCards("As")[0];
  EXPECT_EQ(ace.GetCardId(), "ace_spades");
  EXPECT_TRUE(ace.Is(ReadRummyCards("As")[0]));
  std::set<std::string> ids;
  for (const RummyCard& card : AllRummyCards()) ids.insert(card.GetCardId());
  EXPECT_EQ(ids.size(), 52u);
}

TEST(RummyCards, EachHiddenCardHasItsOwnId) {
  const RummyCard hidden = RummyCard::Hidden();
  const RummyCard copy = hidden;
  const std::string hiddenId = hidden.GetCardId(), prefix = "facedown_card_";
  const auto numberIn = [&](const std::string& id) { return std::stoi(id.substr(prefix.size())); };
  EXPECT_TRUE(hiddenId.starts_with(prefix));
  EXPECT_EQ(numberIn(RummyCard::Hidden().GetCardId()), numberIn(hiddenId) + 1);
  EXPECT_TRUE(hidden.Is(copy));
  EXPECT_FALSE(hidden.Is(RummyCard::Hidden()));
  EXPECT_FALSE(hidden.Is(RummyCard(Kimbo::RummyCard(hidden))));  // a message does not identify a hidden card
}

TEST(RummyCards, ATurnedOverCardKeepsItsIdUntilItIsReset) {
  RummyCard hidden = RummyCard::Hidden();
  const std::string hiddenId = hidden.GetCardId();
  const RummyCard ace = ReadRummyCards("As")[0];
  hidden.card = ace.card;
  EXPECT_EQ(hidden.GetCardId(), hiddenId);
  EXPECT_EQ(hidden.ResetCardId(), "ace_spades");
  EXPECT_TRUE(hidden.Is(ace));
}

TEST(RummyCards, TwoCardsCanBecomeASetOrARun) {
  const std::pair<const char*, RummyType> cases[] = {{"5h 5s", SET},  {"5h 6h", RUN},  {"Ah 2h", RUN},
                                                     {"5h 7h", NONE}, {"Ah Kh", NONE}, {"5h 6s", NONE}};
  for (const auto& [pair, type] : cases) {
    const RummyCards cards = ReadRummyCards(pair);
    EXPECT_EQ(cards[0].GetWatingMeldTypeWith(cards[1]), type) << pair;
    EXPECT_EQ(cards[1].GetWatingMeldTypeWith(cards[0]), type) << pair;
  }
}

TEST(RummyMelds, HaveThePointsOfTheirCards) { EXPECT_EQ((RummyMeld{RUN, ReadRummyCards("Ah 2h 3h")}).GetPoints(), 6); }

TEST(RummyMelds, KeepTheIdOfTheirStolenCard) {
  RummyMeld meld{RUN, ReadRummyCards("Ah 2h 3h")};
  EXPECT_EQ(meld.GetStolenID(), "");
  meld.rummyCards[1].isStolenCard = true;
  EXPECT_EQ(meld.GetStolenID(), "two_heart");
  meld.rummyCards.clear();
  EXPECT_EQ(meld.GetStolenID(), "two_heart");
}

TEST(RummyMelds, DistinguishAStolenCardFromTheSameCard) {
  const RummyCard two = ReadRummyCards("2h")[0], stolenTwo(two.card, /*isStolenCard=*/true);
  EXPECT_FALSE(two.Is(stolenTwo));
  const RummyMeld meld{RUN, {ReadRummyCards("Ah")[0], stolenTwo, ReadRummyCards("3h")[0]}};
  EXPECT_TRUE(meld.Contains(stolenTwo));
  EXPECT_FALSE(meld.Contains(two));
}

TEST(RummyMelds, CanHaveHiddenCards) {
  RummyMeld meld;
  EXPECT_FALSE(meld.IsHaveEmptyCard());
  meld.rummyCards.push_back(RummyCard::Hidden());
  EXPECT_TRUE(meld.IsHaveEmptyCard());
}

TEST(RummyMelds, StayTheSameInAMessage) {
  RummyMeld meld{RUN, ReadRummyCards("Ah 2h 3h")};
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
  for (const auto& [cards, type] : cases) EXPECT_EQ(GetRummyType(ReadRummyCards(cards)), type) << cards;
}

TEST(RummyRules, AHandIsSplitIntoItsBestMelds) {
  const struct {
    const char *handOutsideStolenMeld, *stolenMeld, *melds, *remaining;
  } cases[] = {
      {"", "", "", ""},
      {"2s 5h 9d Kc", "", "", "2s 5h 9d Kc"},
      // The order of the search decides which three cards of a long run are the meld.
      {"As 2s 3s 4s 5s", "", "5s 4s 3s + 2s As", ""},
      {"5s 5c 5d 5h 6h 7h", "", "5s 5c 5d | 7h 6h 5h", ""},
      {"3s 4s 5s 5c 5d 5h 6s 7s 9d", "", "5c 5d 5h | 7s 6s 5s + 4s 3s", "9d"},
      {"5h 6h Ks Kh", "5s 5c 5d", "5s 5c 5d + 5h", "6h Ks Kh"},
      {"5c 6c 2h 3h 4h", "5s 5d 5h", "5s 5d 5h + 5c | 4h 3h 2h", "6c"},
  };
  for (const auto& [handOutsideStolenMeld, stolenMeld, melds, remaining] : cases) {
    RummyCards cards = ReadRummyCards(handOutsideStolenMeld);
    std::vector<RummyMeld> stolenMelds;
    if (*stolenMeld) stolenMelds.push_back({SET, ReadRummyCards(stolenMeld)});
    EXPECT_EQ(MeldsToText(GetAllMeldsOf(cards, stolenMelds)), melds) << handOutsideStolenMeld;
    EXPECT_EQ(CardsToText(cards), remaining) << handOutsideStolenMeld;
  }
}

TEST(RummyRules, ASetAndARunThatNeedTheSameCardAreMarked) {
  constexpr bool returnsBoth = true, asksForThreeCardMelds = true;
  RummyCards cards = ReadRummyCards("5s 5c 5d 5h 6h 7h");
  const auto both = GetAllMeldOfList(cards, returnsBoth, asksForThreeCardMelds);
  EXPECT_EQ(MeldsToText(both), "5c 5d 5h | 5h 6h 7h");
  EXPECT_EQ(both[0].conflictId, "five_heart");
  EXPECT_EQ(both[1].conflictId, "five_heart");
  EXPECT_EQ(CardsToText(cards), "5s");
}

TEST(RummyRules, OfTwoMeldsThatNeedTheSameCardTheOneWithMorePointsIsChosen) {
  constexpr bool returnsBoth = false;
  const struct {
    const char* hand;
    bool asksForThreeCardMelds;
    const char *melds, *remaining;
  } cases[] = {
      {"5s 5c 5d 5h 6h 7h", false, "5s 5c 5d 5h", "6h 7h"},               // the set has 20 points, the run 18
      {"5s 5c 5d 5h 6h 7h 8h", false, "5h 6h 7h 8h | 5s 5c 5d", ""},      // the run has 26, and three fives are left
      {"2s 2h 2d Js Qs Ks Kh Kd", true, "Ks Kd Kh | 2s 2d 2h", "Js Qs"},  // the kings have 39 points, the run 36
  };
  for (const auto& [hand, asksForThreeCardMelds, melds, remaining] : cases) {
    RummyCards cards = ReadRummyCards(hand);
    EXPECT_EQ(MeldsToText(GetAllMeldOfList(cards, returnsBoth, asksForThreeCardMelds)), melds) << hand;
    EXPECT_EQ(CardsToText(cards), remaining) << hand;
  }
}

TEST(RummyRules, CardsThatFitAMeldCanBeLaidOff) {
  const std::vector<RummyMeld> table{{RUN, ReadRummyCards("3h 4h 5h")}, {SET, ReadRummyCards("9s 9c 9d")}};
  RummyCards cards = ReadRummyCards("7h 6h 2s 9h Ah");
  EXPECT_EQ(CardsToText(GetLayoffableCards(cards, table)), "9h 6h 7h");
  EXPECT_EQ(CardsToText(cards), "2s Ah");
  EXPECT_TRUE(GetLayoffableCards(cards, {}).empty());
}

TEST(RummyRules, ACardThatFitsASetAndARunGoesToTheRun) {
  const std::vector<RummyMeld> table{{SET, ReadRummyCards("6s 6c 6d")}, {RUN, ReadRummyCards("2h 3h 4h")}};
  RummyCards cards = ReadRummyCards("7h 5h 6h");
  EXPECT_EQ(CardsToText(GetLayoffableCards(cards, table)), "5h 6h 7h") << "without the 6, the 7 does not fit the run";
}

TEST(RummyRules, TheBestMeldsLeaveFewestPoints) {
  const struct {
    const char *hand, *requiredMeld = "";
    const char* tableMeldIfLayoffsAllowed = nullptr;  // "" if the table is empty
    const char *melds, *remaining;
  } cases[] = {
      {.hand = "4c 4d 4h 5h 6h 7h 9s", .melds = "4c 4d 4h | 5h 6h 7h", .remaining = "9s"},
      // The run is long enough without the 6.
      {.hand = "3h 4h 5h 6h 7h 6c 6d", .melds = "3h 4h 5h | 6c 6d 6h", .remaining = "7h"},
      {.hand = "3h 4h 5h 6h 7h Kc", .requiredMeld = "3h 4h 5h", .melds = "3h 4h 5h 6h 7h", .remaining = "Kc"},
      {.hand = "5c 5d 5s 5h 6h 7h 8h", .requiredMeld = "5c 5d 5s", .melds = "5c 5d 5s | 5h 6h 7h 8h", .remaining = ""},
      // The 6 and the 7 are laid off: in the first case on the player's own run, in the second on the table's run.
      {.hand = "3h 4h 5h 6h 7h Kc", .tableMeldIfLayoffsAllowed = "", .melds = "3h 4h 5h", .remaining = "Kc"},
      {.hand = "6d 7s 7c 7d 7h", .tableMeldIfLayoffsAllowed = "8d 9d 10d", .melds = "7s 7c 7h", .remaining = ""},
  };
  for (const auto& [hand, requiredMeld, tableMeldIfLayoffsAllowed, melds, remaining] : cases) {
    std::vector<RummyMeld> requiredMelds, tableMelds;
    if (*requiredMeld) {
      requiredMelds.emplace_back(GetRummyType(ReadRummyCards(requiredMeld)), ReadRummyCards(requiredMeld));
    }
    if (tableMeldIfLayoffsAllowed && *tableMeldIfLayoffsAllowed)
      tableMelds.emplace_back(RUN, ReadRummyCards(tableMeldIfLayoffsAllowed));
    const MeldCombination best =
        FindBestMelds(ReadRummyCards(hand), requiredMelds, tableMeldIfLayoffsAllowed ? &tableMelds : nullptr);
    EXPECT_EQ(MeldsToText(best.melds), melds) << hand;
    EXPECT_EQ(CardsToText(best.unplayableCards), remaining) << hand;
  }
}

TEST(RummyRules, OnlyMeldsThatExcludeEachOtherConflict) {
  const RummyCards hand = ReadRummyCards("5c 5d 5h 6h 7h Kc");
  const std::vector<RummyMeld> emptyTable, tableWithRun{{RUN, ReadRummyCards("8h 9h 10h")}};
  const auto conflict = FindOpenMeldChoice(hand, &emptyTable);
  ASSERT_TRUE(conflict);
  const auto& [set, run] = *conflict;
  EXPECT_EQ(MeldsToText(std::vector{set, run}), "5c 5d 5h | 5h 6h 7h");
  EXPECT_EQ(set.conflictId, "five_heart");
  EXPECT_EQ(run.conflictId, "five_heart");
  EXPECT_FALSE(FindOpenMeldChoice(hand, &tableWithRun))
      << "a conflict, although a player who lays down the set can lay off the 6 and the 7";
  // In the first two hands, the run is long enough without the card that the set needs. The last one has no meld.
  for (const char* handWithoutConflict : {"4c 4d 4h 5h 6h 7h", "3h 4h 5h 6h 7h 6c 6d", "2s 3d 9h"}) {
    EXPECT_FALSE(FindOpenMeldChoice(ReadRummyCards(handWithoutConflict), nullptr)) << handWithoutConflict;
  }
}

TEST(RummyRules, ARummyHasNineOrTenCards) {
  const struct {
    const char *hand, *stolenMeld;
    bool allowsLayoffs;
    size_t cardCount;  // 0 if there is no rummy
  } cases[] = {
      {"2s 3s 4s 4c 5s 5c 5d 6c 7c 8c", "", false, 9},      {"6c 7c 8s 8c 8d 8h 9s 10s 10c 10d", "", false, 9},
      {"2d 3d 4d 5d 6d 7d 6s 6c 6h", "3d 4d 5d", true, 9},   // the 2, 6 and 7 are laid off on the stolen meld
      {"2d 3d 4d 5d 6d 7d 6s 6c 6h", "3d 4d 5d", false, 0},  // only three cards of each meld count
      {"5s 6s 7s 8s 8c 8d 8h 9h 10h Jh", "", true, 10},      // a perfect rummy
  };
  for (const auto& [hand, stolenMeld, allowsLayoffs, cardCount] : cases) {
    std::vector<RummyMeld> stolenMelds;
    if (*stolenMeld) stolenMelds.emplace_back(RUN, ReadRummyCards(stolenMeld));
    const auto declaration = FindRummy(ReadRummyCards(hand), stolenMelds, allowsLayoffs);
    EXPECT_EQ(declaration ? declaration->CountCards(allowsLayoffs) : 0, cardCount) << hand;
  }
}

TEST(RummyRules, AHandCanBeSortedInThreeOrders) {
  const RummyCards hand = ReadRummyCards("Kc 5h 2s Ah 5s 7d Ac 8d 5d 6d");
  EXPECT_EQ(CardsToText(GetNormalSortedCardList(hand, byRank)), "Ac Ah 2s 5s 5d 5h 6d 7d 8d Kc");
  EXPECT_EQ(CardsToText(GetNormalSortedCardList(hand, bySuit)), "Ac Kc 5d 6d 7d 8d Ah 5h 2s 5s");
  // A meld, then cards that could become melds, then the others.
  EXPECT_EQ(CardsToText(GetSortedCardList(hand)), "5d 6d 7d 8d Ac Ah 5s 5h 2s Kc");
}

// No card is lost or in two melds, and the order of the cards does not matter.
TEST(RummyRules, AnyHandIsSplitIntoValidMelds) {
  RummyCards deck = AllRummyCards();
  std::mt19937 random(14);
  for (int deal = 0; deal < 1000; ++deal) {
    std::ranges::shuffle(deck, random);
    const RummyCards hand(deck.begin(), deck.begin() + 10);
    RummyCards shuffled = hand;
    std::ranges::shuffle(shuffled, random);
    RummyCards remaining = hand, remainingOfShuffled = shuffled;

    const auto melds = GetAllMeldsOf(remaining, /*blockedMelds=*/{});
    EXPECT_EQ(MeldsToText(GetAllMeldsOf(remainingOfShuffled, /*blockedMelds=*/{})), MeldsToText(melds));
    RummyCards allCards = remaining;
    for (const auto& [meld, layoffable] : melds) {
      EXPECT_EQ(GetRummyType(meld.rummyCards), meld.type);
      RummyCards extended = meld.rummyCards;
      extended.insert(extended.end(), layoffable.begin(), layoffable.end());
      EXPECT_EQ(GetRummyType(extended), meld.type);
      allCards.insert(allCards.end(), extended.begin(), extended.end());
    }
    EXPECT_EQ(CardsToText(GetNormalSortedCardList(allCards, byRank)),
              CardsToText(GetNormalSortedCardList(hand, byRank)));

    const RummyCards sorted = GetSortedCardList(hand);
    EXPECT_EQ(CardsToText(GetSortedCardList(shuffled)), CardsToText(sorted));
    EXPECT_EQ(CardsToText(GetNormalSortedCardList(sorted, byRank)), CardsToText(GetNormalSortedCardList(hand, byRank)));
  }
}

TEST(RummyRules, ADeckHasEachCardOnce) {
  std::minstd_rand random(1);
  RummyClientDeck deck(Common::NONE_CARDRANK, Common::KING);  // no card has the rank NONE
  EXPECT_FALSE(deck.GetLastCard()) << "the deck had cards before it was shuffled";
  deck.Shuffle(random);
  std::set<std::string> names;
  while (auto card = deck.GetLastCard()) names.insert(card->GetName());
  EXPECT_EQ(names.size(), 52u);
}

}  // namespace
}  // namespace plazio
