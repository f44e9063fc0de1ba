#include "games/rummy/rules_game.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "games/rummy/rules_bot.h"
#include "protocol/card_text.h"

namespace plazio {
namespace {

RummyCards ReadRummyCards(const std::string& text) {
  RummyCards cards;
  for (const Card& card : ReadCards(text)) cards.emplace_back(card);
  return cards;
}

struct RummyGameTest : testing::Test {
  RummyGameTest() { game.isChainable = true; }
  // Deals to two players, of whom player 0 begins. The cards are written in the order of the deal: ten for player 0,
  // nine for player 1, then the pile from its top.
  void Deal(const std::string& first, const std::string& second, const std::string& pile) {
    RummyCards deck = ReadRummyCards(pile), hand = ReadRummyCards(second);
    std::ranges::reverse(deck);
    deck.insert(deck.end(), hand.begin(), hand.end());
    hand = ReadRummyCards(first);
    deck.insert(deck.end(), hand.begin(), hand.end());
    game.Deal(std::array{0, 1}, 0, deck);
  }
  void DrawAndDiscard() {
    game.Draw();
    const RummyGame::Hand& hand = game.hands[game.turnSeat];
    EXPECT_TRUE(game.DiscardAndEndTurn(*ChooseDiscard(hand.cards, hand.stolenMelds)));
  }
  RummyGame game;
};

TEST_F(RummyGameTest, StolenCardsStayInTheirMeld) {
  Deal("2s 4d 6c 8h 10s Qd 9c 7c 5d 5s", "5c 5h Ks Kh Kd 3d 8c Jc Ah", "As 2c 3c 4c 6d 7d 8d");
  EXPECT_FALSE(game.Draw()) << "a player with ten cards can draw another one";
  EXPECT_FALSE(game.Steal(ReadRummyCards("5d 5s")));
  EXPECT_TRUE(game.DiscardAndEndTurn(ReadRummyCards("5d")[0]));
  EXPECT_FALSE(game.DiscardAndEndTurn(ReadRummyCards("Ah")[0])) << "a player can discard before taking a card";
  EXPECT_FALSE(game.Steal(ReadRummyCards("Ks Kh")));
  EXPECT_FALSE(game.Steal(ReadRummyCards("5c 5s"))) << "a player can use a card that they don't have";
  const auto stolen = game.Steal(ReadRummyCards("5c 5h"));
  ASSERT_TRUE(stolen);
  EXPECT_TRUE(stolen->isStolenCard);
  EXPECT_TRUE(game.hands[0].discards.empty());
  EXPECT_EQ(game.drawPile.size(), 7u);
  EXPECT_FALSE(game.DiscardAndEndTurn(ReadRummyCards("5c")[0]));
  EXPECT_FALSE(game.EditMeld(ReadRummyCards("3d Ah")));
  EXPECT_TRUE(game.DiscardAndEndTurn(ReadRummyCards("Ah")[0]));
  EXPECT_EQ(game.turnSeat, 0);
}

TEST_F(RummyGameTest, MeldsAreLaidDownInTheLastRoundOnly) {
  Deal("2s 4d 6c 8h 10s Qd 9c 7c Jd 5s", "5c 5h 5d Ks Kh 3d 8c Jc Ah", "3h 9d Ad 6d 10c 2h 5s");
  std::vector<RummyMeld> fives{{Kimbo::SET, ReadRummyCards("5c 5h 5d")}};
  game.DiscardAndEndTurn(ReadRummyCards("Qd")[0]);
  game.Draw();
  EXPECT_FALSE(game.LayDown(fives));
  game.DiscardAndEndTurn(ReadRummyCards("Ks")[0]);
  while (!game.IsLastRound()) DrawAndDiscard();
  while (game.turnSeat != 1) DrawAndDiscard();
  ASSERT_EQ(game.step, RummyGame::Step::Draw);
  game.Draw();
  std::vector<RummyMeld> wrong{{Kimbo::SET, ReadRummyCards("5c 5h 5c")}};
  EXPECT_FALSE(game.LayDown(wrong)) << "one card counts twice in a meld";
  RummyCards rest = ReadRummyCards("Ah");
  EXPECT_FALSE(game.LayOff(rest));
  EXPECT_TRUE(game.LayDown(fives));
  EXPECT_EQ(game.hands[1].cards.size(), 7u);
}

TEST_F(RummyGameTest, AStealDoesNotProlongTheLastRound) {
  Deal("2s 4d 6c 8h 10s Qd 9c 7c Jd 3s", "5c 5h Ks Kh 2d 8c Jc Ah 4s", "3h 9d Ad 6d 10c 5d 2h");
  game.DiscardAndEndTurn(ReadRummyCards("3s")[0]);
  while (!game.IsLastRound()) game.DiscardAndEndTurn(*game.Draw());
  ASSERT_EQ(game.turnSeat, 1);
  EXPECT_EQ(ChooseStealPartners(game), ReadRummyCards("5h 5c"));
  ASSERT_TRUE(game.Steal(ReadRummyCards("5c 5h")));
  EXPECT_TRUE(game.DiscardAndEndTurn(ReadRummyCards("Ah")[0]));
  EXPECT_EQ(game.step, RummyGame::Step::Over);
}

TEST_F(RummyGameTest, ABotChoosesTheMeldThatLeavesFewestPoints) {
  game.turnSeat = 0;
  game.hands[0].cards = ReadRummyCards("7h 8h 9h 9c 9d Ks");
  game.hands[1].laidDown = {{Kimbo::RUN, ReadRummyCards("6c 7c 8c")}};
  EXPECT_EQ(ChooseMelds(game).at(0).type, Kimbo::RUN) << "the bot ignores that the 9 of clubs can be laid off";
  game.isChainable = false;
  EXPECT_EQ(ChooseMelds(game).at(0).type, Kimbo::SET);
}

TEST_F(RummyGameTest, RummyNeedsNineCards) {
  const struct {
    const char *hand, *melds[3], *layoffs;
    bool isChainable, isRummy, isPerfect;
  } cases[] = {
      {"5c 5h 5d 7s 8s 9s Jc Qc Kc 2d", {"5c 5h 5d", "7s 8s 9s", "Jc Qc Kc"}, "", false, true, false},
      {"5c 5h 5d 7s 8s 9s Jc Qc Kc 5s", {"5c 5h 5d", "7s 8s 9s", "Jc Qc Kc"}, "5s", true, true, true},
      {"5c 5h 5d 7s 8s 9s Jc Qc 10s 5s", {"5c 5h 5d", "7s 8s 9s", ""}, "5s 10s", true, false, false},
      {"5c 5h 5d 7s 8s 9s 10s Js 2c 5s", {"5c 5h 5d", "7s 8s 9s", ""}, "5s 10s Js", true, true, false},
      {"5c 5h 5d 7s 8s 9s 10s Js 2c 5s", {"5c 5h 5d", "7s 8s 9s", ""}, "5s 10s Js", false, false, false},
      {"5c 5h 5d 7s 8s 9s Jc Qc Kc 2d", {"5c 5h 5d", "7s 8s 9s", "Jc Qc 2d"}, "", true, false, false},
      {"5c 5h 5d 7s 8s 9s 10s Js 2c 5s", {"5c 5h 5d 5s", "7s 8s 9s 10s Js", ""}, "", true, true, false},
      {"5c 5h 5d 7s 8s 9s 10s Js 2c 5s", {"5c 5h 5d 5s", "7s 8s 9s 10s Js", ""}, "", false, false, false},
      // The 3s fits only a meld of the other player.
      {"5c 5h 5d 7s 8s 9s 10s Js 2c 3s", {"5c 5h 5d", "7s 8s 9s", ""}, "10s Js 3s", true, false, false},
  };
  for (const auto& test : cases) {
    game.isChainable = test.isChainable;
    Deal(test.hand, "As 2s 4h 6h 8h 10d Qd Kd 3c", "Ad Ah Ac 2c 4c 6c 8c");
    game.hands[1].laidDown = {{Kimbo::SET, ReadRummyCards("3c 3d 3h")}};
    RummyDeclaration declaration{{}, ReadRummyCards(test.layoffs)};
    for (const char* meld : test.melds) {
      if (*meld) declaration.melds.emplace_back(Kimbo::NONE, ReadRummyCards(meld));
    }
    EXPECT_EQ(game.DeclareRummy(declaration), test.isRummy) << test.hand;
    EXPECT_EQ(game.step == RummyGame::Step::Over, test.isRummy);
    if (!test.isRummy) continue;
    const auto results = game.CalculateResults(0, 2);
    EXPECT_EQ(results[0].type, test.isPerfect ? Kimbo::PERFECT_RUMMY : Kimbo::RUMMY);
    EXPECT_EQ(results[1].stakesPaidToWinner, test.isPerfect ? 20 : 10);
  }
}

TEST_F(RummyGameTest, AfterARummyOnlyAHandWithoutAMeldIsBurned) {
  Deal("5c 5h 5d 7s 8s 9s Jc Qc Kc 2d", "As Ah Ad 6h 8h 10d Qd Kd 3c", "2h 9d Ac 2c 4c 6c 8c");
  auto declaration = FindRummy(game.hands[0].cards, {}, true);
  ASSERT_TRUE(declaration && game.DeclareRummy(*declaration));
  EXPECT_EQ(game.CalculateResults(-1, 1)[1].type, Kimbo::POINT)
      << "the player is burned although they had no turn to lay the meld down";
  EXPECT_EQ(game.CalculateResults(-1, 1)[1].stakesPaidToWinner, 5);
  game.hands[1].cards.erase(game.hands[1].cards.begin());
  EXPECT_EQ(game.CalculateResults(-1, 1)[1].type, Kimbo::BURNED);
  EXPECT_EQ(game.CalculateResults(-1, 1)[1].stakesPaidToWinner, 5);
}

TEST_F(RummyGameTest, WithEqualPointsThePlayerWhoseTurnWasEarlierWins) {
  Deal("2s 4d 6c 8h 10s Qd 9c 7c Jd 3s", "5c 5h Ks Kh 2d 8c Jc Ah 4s", "3h 9d Ad 6d 10c 5d 2h");
  for (int seat : {0, 1}) {
    game.hands[seat].cards = ReadRummyCards("7c");
    game.hands[seat].laidDown = {{Kimbo::SET, ReadRummyCards("9c 9d 9h")}};
  }
  for (int first : {0, 1}) {
    game.turnSeat = first;  // the turn is back at this player when the hand is over
    EXPECT_EQ(game.CalculateResults(-1, 1)[0].seat, first);
  }
}

// Whatever the players do, every hand ends, no card is lost or duplicated, and the winner pays nothing.
TEST_F(RummyGameTest, EveryHandEndsWithoutLosingACard) {
  std::mt19937 random(7);
  RummyCards deck;
  for (int suit = 1; suit <= 4; ++suit) {
    for (int rank = 1; rank <= 13; ++rank) deck.emplace_back(Card(Common::CardRank(rank), Common::CardSuit(suit)));
  }
  int steals = 0, rummies = 0, layDowns = 0;
  for (int deal = 0; deal < 300; ++deal) {
    std::ranges::shuffle(deck, random);
    std::vector<int> seats{0, 1, 2, 3};
    std::ranges::shuffle(seats, random);
    seats.resize(2 + random() % 3);
    std::ranges::sort(seats);
    game.isChainable = random() % 2;
    game.Deal(seats, seats[random() % seats.size()], deck);
    int turns = 0;
    while (game.step != RummyGame::Step::Over) {
      ASSERT_LT(++turns, 200);
      RummyGame::Hand& hand = game.hands[game.turnSeat];
      if (game.step == RummyGame::Step::Draw) {
        bool hasStolen = false;
        for (size_t i = 0; i < hand.cards.size() && !hasStolen; ++i) {
          for (size_t j = 0; j < i && !hasStolen; ++j) {
            hasStolen = game.Steal({hand.cards[i], hand.cards[j]}).has_value();
          }
        }
        if (hasStolen) {
          ++steals;
        } else {
          ASSERT_TRUE(game.Draw());
        }
      }
      if (auto declaration = FindRummy(hand.cards, hand.stolenMelds, game.isChainable)) {
        EXPECT_TRUE(game.DeclareRummy(*declaration)) << "a rummy that FindRummy returned is refused";
        ++rummies;
        break;
      }
      auto melds = ChooseMelds(game);
      if (game.IsLastRound() && !melds.empty()) {
        ASSERT_TRUE(game.LayDown(melds));
        ++layDowns;
        RummyCards remaining = hand.cards, layoffs = GetLayoffableCards(remaining, game.MeldsOnTable());
        if (!layoffs.empty()) {
          EXPECT_EQ(game.LayOff(layoffs), game.isChainable);
        }
      }
      if (hand.cards.empty()) {
        game.EndTurn();
      } else {
        ASSERT_TRUE(game.DiscardAndEndTurn(*ChooseDiscard(hand.cards, hand.stolenMelds)));
      }
    }
    size_t cardCount = game.drawPile.size();
    for (const auto& hand : game.hands) {
      cardCount += hand.cards.size() + hand.discards.size();
      for (const auto& meld : hand.laidDown) {
        EXPECT_TRUE(IsARummy(meld.rummyCards));
        cardCount += meld.rummyCards.size();
      }
    }
    EXPECT_EQ(cardCount, seats.size() * 13);  // nine cards and four draws for each player
    const auto results = game.CalculateResults(seats[0], 2);
    EXPECT_EQ(results.size(), seats.size());
    EXPECT_EQ(results[0].stakesPaidToWinner, 0);
  }
  EXPECT_GT(steals, 100);
  EXPECT_GT(rummies, 0);
  EXPECT_GT(layDowns, 100);
}

}  // namespace
}  // namespace plazio
