#include "games/rummy/rules_game.h"

#include <gtest/gtest.h>

#include <random>

#include "games/rummy/card_text_testing.h"
#include "games/rummy/rules_bot.h"

namespace plazio {
namespace {

constexpr int noThief = -1, noMultiplier = 1;

struct RummyGameTest : testing::Test {
  RummyGameTest() { game.allowsLayoffs = true; }
  // Deals to two players, of whom player 0 begins. The cards are written in the order of the deal: ten for player 0,
  // nine for player 1, then the pile from its top.
  void Deal(const std::string& first, const std::string& second, const std::string& pile) {
    RummyCards deck = ReadRummyCards(pile), hand = ReadRummyCards(second);
    std::ranges::reverse(deck);
    deck.insert(deck.end(), hand.begin(), hand.end());
    hand = ReadRummyCards(first);
    deck.insert(deck.end(), hand.begin(), hand.end());
    game.Deal(std::array{0, 1}, /*starter=*/0, deck);
  }
  // Player 0 discards the 5d, which player 1 can steal with two other fives.
  void DealStealableFive() {
    Deal("2s 4d 6c 8h 10s Qd 9c 7c 5d 5s", "5c 5h Ks Kh Kd 3d 8c Jc Ah", "As 2c 3c 4c 6d 7d 8d");
    EXPECT_TRUE(game.Discard(ReadRummyCards("5d")[0]));
  }
  // Afterwards, it is player 1's turn to draw.
  void DealFivesToPlayer1() {
    Deal("2s 4d 6c 8h 10s Qd 9c 7c Jd 5s", "5c 5h 5d Ks Kh 3d 8c Jc Ah", "3h 9d Ad 6d 10c 2h Qs");
    EXPECT_TRUE(game.Discard(ReadRummyCards("Qd")[0]));
  }
  void SkipToLastDiscardOf(int seat) {
    while (!game.IsLastRound() || game.turnSeat != seat) DrawAndDiscard();
    EXPECT_TRUE(game.Draw());
  }
  void DrawAndDiscard() {
    game.Draw();
    const RummyGame::Hand& hand = game.hands[game.turnSeat];
    EXPECT_TRUE(game.Discard(*ChooseDiscard(hand.cards, hand.stolenMelds)));
  }
  // Deals `hand` to player 0, who declares rummy. Returns the result's type, or nothing if the rummy is refused.
  std::optional<Kimbo::RummyPlayerResultType> DeclareRummy(const char* hand, const std::vector<std::string>& melds,
                                                           const char* layoffs = "") {
    Deal(hand, "As 2s 4h 6h 8h 10d Qd Kd 3c", "Ad Ah Ac 2c 4c 6c 8c");
    game.hands[1].laidDown = {{Kimbo::SET, ReadRummyCards("3c 3d 3h")}};  // layoffs on this meld don't count
    RummyDeclaration declaration{{}, ReadRummyCards(layoffs)};
    for (const std::string& meld : melds) declaration.melds.emplace_back(Kimbo::NONE, ReadRummyCards(meld));
    const bool isAllowed = game.DeclareRummy(declaration);
    EXPECT_EQ(game.step == RummyGame::Step::Over, isAllowed);
    if (!isAllowed) return {};
    return game.CalculateResults(noThief, noMultiplier)[0].type;
  }
  RummyGame game;
};

TEST_F(RummyGameTest, EachTurnBeginsWithTakingACard) {
  Deal("2s 4d 6c 8h 10s Qd 9c 7c 5d 5s", "5c 5h Ks Kh Kd 3d 8c Jc Ah", "As 2c 3c 4c 6d 7d 8d");
  EXPECT_FALSE(game.Draw()) << "a player with ten cards drew another one";
  EXPECT_FALSE(game.Steal(ReadRummyCards("5d 5s"))) << "a player stole a card before anybody discarded one";
  EXPECT_TRUE(game.Discard(ReadRummyCards("5d")[0]));
  EXPECT_FALSE(game.Discard(ReadRummyCards("Ah")[0])) << "a player discarded before taking a card";
}

TEST_F(RummyGameTest, ACardIsStolenOnlyForAMeld) {
  DealStealableFive();
  EXPECT_FALSE(game.Steal(ReadRummyCards("Ks Kh"))) << "a player stole a card that forms no meld";
  EXPECT_FALSE(game.Steal(ReadRummyCards("5c 5s"))) << "a player used a card that they don't have";
  const auto stolen = game.Steal(ReadRummyCards("5c 5h"));
  ASSERT_TRUE(stolen);
  EXPECT_TRUE(stolen->isStolenCard);
  EXPECT_TRUE(game.hands[0].discardPile.empty());
  EXPECT_EQ(game.drawPile.size(), 7u) << "the player also drew a card";
}

TEST_F(RummyGameTest, StolenCardsStayInTheirMeld) {
  DealStealableFive();
  ASSERT_TRUE(game.Steal(ReadRummyCards("5c 5h")));
  EXPECT_FALSE(game.Discard(ReadRummyCards("5c")[0])) << "a card of a stolen meld was discarded";
  EXPECT_FALSE(game.EditMeld(ReadRummyCards("3d Ah"))) << "a stolen meld was changed into cards that are no meld";
  EXPECT_TRUE(game.Discard(ReadRummyCards("Ah")[0]));
  EXPECT_EQ(game.turnSeat, 0);
}

TEST_F(RummyGameTest, MeldsAreLaidDownInTheLastRoundOnly) {
  DealFivesToPlayer1();
  std::vector<RummyMeld> fives{{Kimbo::SET, ReadRummyCards("5c 5h 5d")}};
  game.Draw();
  EXPECT_FALSE(game.LayDown(fives));
  game.Discard(ReadRummyCards("Ks")[0]);
  SkipToLastDiscardOf(1);
  EXPECT_TRUE(game.LayDown(fives));
  EXPECT_EQ(game.hands[1].cards.size(), 7u);
}

TEST_F(RummyGameTest, AMeldNeedsThreeDifferentCards) {
  DealFivesToPlayer1();
  SkipToLastDiscardOf(1);
  std::vector<RummyMeld> wrong{{Kimbo::SET, ReadRummyCards("5c 5h 5c")}};
  EXPECT_FALSE(game.LayDown(wrong)) << "one card was used twice in a meld";
}

TEST_F(RummyGameTest, CardsAreLaidOffOnlyAfterLayingDownAMeld) {
  DealFivesToPlayer1();
  SkipToLastDiscardOf(1);
  game.hands[0].laidDown = {{Kimbo::RUN, ReadRummyCards("2h 3h 4h")}};
  RummyCards ace = ReadRummyCards("Ah");
  EXPECT_FALSE(game.LayOff(ace));
  std::vector<RummyMeld> fives{{Kimbo::SET, ReadRummyCards("5c 5h 5d")}};
  EXPECT_TRUE(game.LayDown(fives));
  EXPECT_TRUE(game.LayOff(ace));
}

TEST_F(RummyGameTest, AStealDoesNotProlongTheLastRound) {
  Deal("2s 4d 6c 8h 10s Qd 9c 7c Jd 3s", "5c 5h Ks Kh 2d 8c Jc Ah 4s", "3h 9d Ad 6d 10c 5d 2h");
  game.Discard(ReadRummyCards("3s")[0]);
  while (!game.IsLastRound()) game.Discard(*game.Draw());
  ASSERT_EQ(game.turnSeat, 1);  // player 0 discarded the 5d
  ASSERT_TRUE(game.Steal(ReadRummyCards("5c 5h")));
  EXPECT_TRUE(game.Discard(ReadRummyCards("Ah")[0]));
  EXPECT_EQ(game.step, RummyGame::Step::Over) << "the hand went on because a card was left in the draw pile";
}

TEST_F(RummyGameTest, ABotStealsADiscardThatCompletesAMeld) {
  DealStealableFive();
  EXPECT_EQ(ChooseStealPartners(game), ReadRummyCards("5h 5c"));
}

TEST_F(RummyGameTest, ABotChoosesTheMeldThatLeavesFewestPoints) {
  game.turnSeat = 0;
  game.hands[0].cards = ReadRummyCards("7h 8h 9h 9c 9d Ks");
  game.hands[1].laidDown = {{Kimbo::RUN, ReadRummyCards("6c 7c 8c")}};
  EXPECT_EQ(ChooseMelds(game).at(0).type, Kimbo::RUN) << "the bot ignored that the 9 of clubs can be laid off";
  game.allowsLayoffs = false;
  EXPECT_EQ(ChooseMelds(game).at(0).type, Kimbo::SET);
}

TEST_F(RummyGameTest, RummyNeedsNineCards) {
  const char* hand = "5c 5h 5d 7s 8s 9s 10s Js 2c 5s";
  EXPECT_EQ(DeclareRummy(hand, {"5c 5h 5d", "7s 8s 9s"}, "5s 10s Js"), Kimbo::RUMMY);
  EXPECT_EQ(DeclareRummy(hand, {"5c 5h 5d 5s", "7s 8s 9s 10s Js"}), Kimbo::RUMMY);
  EXPECT_FALSE(DeclareRummy("5c 5h 5d 7s 8s 9s Jc Qc 10s 5s", {"5c 5h 5d", "7s 8s 9s"}, "5s 10s"))
      << "eight cards were enough";
  EXPECT_FALSE(DeclareRummy("5c 5h 5d 7s 8s 9s Jc Qc Kc 2d", {"5c 5h 5d", "7s 8s 9s", "Jc Qc 2d"}))
      << "cards that form no meld counted";
  EXPECT_FALSE(DeclareRummy("5c 5h 5d 7s 8s 9s 10s Js 2c 3s", {"5c 5h 5d", "7s 8s 9s"}, "10s Js 3s"))
      << "the 3s counted, which fits only a meld of the other player";
}

TEST_F(RummyGameTest, WithoutLayoffsOnlyThreeCardsOfAMeldCount) {
  game.allowsLayoffs = false;
  EXPECT_EQ(DeclareRummy("5c 5h 5d 7s 8s 9s Jc Qc Kc 2d", {"5c 5h 5d", "7s 8s 9s", "Jc Qc Kc"}), Kimbo::RUMMY);
  const char* hand = "5c 5h 5d 7s 8s 9s 10s Js 2c 5s";
  EXPECT_FALSE(DeclareRummy(hand, {"5c 5h 5d", "7s 8s 9s"}, "5s 10s Js"));
  EXPECT_FALSE(DeclareRummy(hand, {"5c 5h 5d 5s", "7s 8s 9s 10s Js"}));
}

TEST_F(RummyGameTest, APerfectRummyAndAStolenCardMultiplyThePayment) {
  const std::vector<std::string> melds{"5c 5h 5d", "7s 8s 9s", "Jc Qc Kc"};
  constexpr int lastThiefSeat = 0, multiplier = 3;
  const auto stakesPaid = [&] { return game.CalculateResults(lastThiefSeat, multiplier)[1].stakesPaidToWinner; };
  EXPECT_EQ(DeclareRummy("5c 5h 5d 7s 8s 9s Jc Qc Kc 2d", melds), Kimbo::RUMMY);
  EXPECT_EQ(stakesPaid(), 5 * multiplier);
  EXPECT_EQ(DeclareRummy("5c 5h 5d 7s 8s 9s Jc Qc Kc 5s", melds, /*layoffs=*/"5s"), Kimbo::PERFECT_RUMMY);
  EXPECT_EQ(stakesPaid(), 10 * multiplier);
}

TEST_F(RummyGameTest, AfterARummyOnlyAHandWithoutAMeldIsBurned) {
  Deal("5c 5h 5d 7s 8s 9s Jc Qc Kc 2d", "As Ah Ad 6h 8h 10d Qd Kd 3c", "2h 9d Ac 2c 4c 6c 8c");
  auto declaration = FindRummy(game.hands[0].cards, /*stolenMelds=*/{}, game.allowsLayoffs);
  ASSERT_TRUE(declaration);
  ASSERT_TRUE(game.DeclareRummy(*declaration));
  EXPECT_EQ(game.CalculateResults(noThief, noMultiplier)[1].type, Kimbo::POINT)
      << "the player was burned although they had no turn to lay the meld down";
  EXPECT_EQ(game.CalculateResults(noThief, noMultiplier)[1].stakesPaidToWinner, 5);
  game.hands[1].cards.erase(game.hands[1].cards.begin());  // without the As, the player has no meld
  EXPECT_EQ(game.CalculateResults(noThief, noMultiplier)[1].type, Kimbo::BURNED);
  EXPECT_EQ(game.CalculateResults(noThief, noMultiplier)[1].stakesPaidToWinner, 5);
}

TEST_F(RummyGameTest, WithEqualPointsThePlayerWhoseTurnWasEarlierWins) {
  for (int seat : {0, 1}) {  // both players get the same points
    game.hands[seat].isPlaying = true;
    game.hands[seat].cards = ReadRummyCards("7c");
    game.hands[seat].laidDown = {{Kimbo::SET, ReadRummyCards("9c 9d 9h")}};
  }
  for (int first : {0, 1}) {
    game.turnSeat = first;  // the turn is back at this player when the hand is over
    EXPECT_EQ(game.CalculateResults(noThief, noMultiplier)[0].seat, first);
  }
}

// Steals with the first two cards that form a meld with the last discard. Returns false if there are none.
bool StealIfPossible(RummyGame& game) {
  const RummyCards cards = game.hands[game.turnSeat].cards;
  for (size_t i = 0; i < cards.size(); ++i) {
    for (size_t j = 0; j < i; ++j) {
      if (game.Steal({cards[i], cards[j]})) return true;
    }
  }
  return false;
}

size_t CountCards(const RummyGame& game) {
  size_t count = game.drawPile.size();
  for (const auto& hand : game.hands) count += hand.cards.size() + hand.discardPile.size();
  for (const auto& meld : game.MeldsOnTable()) count += meld.rummyCards.size();
  return count;
}

struct RandomRummyHands : RummyGameTest {
  std::mt19937 random{7};
  RummyCards deck = AllRummyCards();
  int steals = 0, rummies = 0, layDowns = 0;

  std::vector<int> DealToRandomSeats() {  // returns the seats of the two to four players
    std::ranges::shuffle(deck, random);
    std::vector<int> seats{0, 1, 2, 3};
    std::ranges::shuffle(seats, random);
    seats.resize(2 + random() % 3);
    std::ranges::sort(seats);
    game.allowsLayoffs = random() % 2;
    game.Deal(seats, seats[random() % seats.size()], deck);
    return seats;
  }
  // The player steals, declares rummy and lays down melds whenever that is possible.
  void PlayTurn() {
    RummyGame::Hand& hand = game.hands[game.turnSeat];
    if (game.step == RummyGame::Step::Draw) {
      if (StealIfPossible(game)) {
        ++steals;
      } else {
        ASSERT_TRUE(game.Draw());
      }
    }
    if (auto declaration = FindRummy(hand.cards, hand.stolenMelds, game.allowsLayoffs)) {
      ASSERT_TRUE(game.DeclareRummy(*declaration)) << "a rummy that FindRummy returned was refused";
      ++rummies;
      return;
    }
    if (game.IsLastRound()) LayDownAndOff();
    if (hand.cards.empty()) {
      game.EndTurn();
    } else {
      ASSERT_TRUE(game.Discard(*ChooseDiscard(hand.cards, hand.stolenMelds)));
    }
  }
  void LayDownAndOff() {
    auto melds = ChooseMelds(game);
    if (melds.empty()) return;
    ASSERT_TRUE(game.LayDown(melds));
    ++layDowns;
    RummyCards layoffs = ChooseLayoffs(game);
    if (layoffs.empty()) return;
    EXPECT_EQ(game.LayOff(layoffs), game.allowsLayoffs);
  }
};

// Whatever the players do, every hand ends, no card is lost or duplicated, and the winner pays nothing.
TEST_F(RandomRummyHands, EndWithoutLosingACard) {
  for (int deal = 0; deal < 300; ++deal) {
    const std::vector<int> seats = DealToRandomSeats();
    for (int turns = 0; game.step != RummyGame::Step::Over; ++turns) {
      ASSERT_LT(turns, 200) << "the hand did not end";
      ASSERT_NO_FATAL_FAILURE(PlayTurn());
    }
    for (const auto& meld : game.MeldsOnTable()) EXPECT_TRUE(IsARummy(meld.rummyCards));
    constexpr size_t dealtCards = 9, draws = 4;  // of each player
    EXPECT_EQ(CountCards(game), seats.size() * (dealtCards + draws));
    const auto results = game.CalculateResults(/*lastThiefSeat=*/seats[0], /*thiefMultiplier=*/2);
    EXPECT_EQ(results.size(), seats.size());
    EXPECT_EQ(results[0].stakesPaidToWinner, 0);
  }
  EXPECT_GT(steals, 100);
  EXPECT_GT(rummies, 0);
  EXPECT_GT(layDowns, 100);
}

}  // namespace
}  // namespace plazio
