#include <gtest/gtest.h>

#include <numeric>

#include "games/xito/rules_bot.h"
#include "table/cards_from_text.h"

namespace plazio {
namespace {

using enum XitoBet;

constexpr int roomTypeCount = 4;
constexpr int64_t defaultStake = 1'000;

TEST(XitoHandTest, TheBestHandIsFoundInAnyNumberOfCards) {
  struct Case {
    const char* cards;
    JocboType jocbo;
    const char* combinationCards;  // the cards that must come first in the result
  };
  const Case cases[] = {
      {"As Ks Qs Js 10s 2h 2c", JocboType::Rotiple, "As Ks Qs Js 10s"},
      {"Ah 2h 3h 4h 5h Ks", JocboType::Stiple, "5h 4h 3h 2h Ah"},
      {"7c Ad 7h 7d 7s", JocboType::Fourcard, "7s 7h 7d 7c"},
      {"5h 5d 3d 3c 3s", JocboType::Fullhouse, "3s 3d 3c 5h 5d"},
      {"5h 6h 9h Kh Qh Qs Qd", JocboType::Flush, "Kh Qh 9h 6h 5h"},
      {"As Kh Qc Jd 10s", JocboType::Mountain, "As Kh Qc Jd 10s"},
      {"Ad 2c 3h 4c 5s", JocboType::Straight, "5s 4c 3h 2c Ad"},
      {"10d 10c 10s", JocboType::Triple, "10s 10d 10c"},
      {"6d 6c 3h 3s", JocboType::Twopair, "6d 6c 3s 3h"},
      {"5d 5h", JocboType::Onepair, "5h 5d"},
      {"Kh 2s", JocboType::Top, "Kh"},
  };
  for (const Case& each : cases) {
    const XitoCombination hand = EvaluateXitoHand(Cards(each.cards));
    EXPECT_EQ(hand.jocbo, each.jocbo) << each.cards;
    const auto combination = Cards(each.combinationCards);
    ASSERT_GE(hand.bestFiveCards.size(), combination.size()) << each.cards;
    const auto firstCards = std::span(hand.bestFiveCards).first(combination.size());
    EXPECT_TRUE(std::ranges::equal(combination, firstCards)) << each.cards;
  }
}

TEST(XitoHandTest, TheSuitDecidesBetweenEqualRanks) {
  const auto isBetter = [](const char* one, const char* two) {
    return IsBetterXitoHand(EvaluateXitoHand(Cards(one)), EvaluateXitoHand(Cards(two)));
  };
  EXPECT_TRUE(isBetter("9s 9c 3d", "9h 9d Ad")) << "the kicker decided before the suit of the pair";
  const char *straightFlushInSpades = "6s 5s 4s 3s 2s", *straightFlushInHearts = "6h 5h 4h 3h 2h";
  EXPECT_TRUE(isBetter(straightFlushInSpades, straightFlushInHearts));
  EXPECT_FALSE(isBetter(straightFlushInHearts, straightFlushInSpades));
}

// ---- bets ---------------------------------------------------------------------------------------
XitoBettingState StartFirstRound(const std::vector<int64_t>& goldBeforeStake) {
  XitoBettingState bets{.stake = defaultStake};
  for (size_t i = 0; i < goldBeforeStake.size(); ++i) {
    bets.seats[i] = {.gold = goldBeforeStake[i], .isActivePlayer = true};
  }
  CollectStakes(bets);
  StartBettingRound(bets);
  return bets;
}

using BetCosts = std::vector<std::pair<XitoBet, int64_t>>;  // in gold; -1 if the bet is not possible now

BetCosts CostOfEachBet(const XitoBettingState& bets, int seat) {
  BetCosts costs;
  for (auto& [bet, cost] : GetBetCosts(bets, seat)) costs.emplace_back(bet, cost);
  return costs;
}

TEST(XitoBetsTest, EachBetHasItsPrice) {
  const int poorSeat = 2;
  XitoBettingState bets = StartFirstRound({50'000, 50'000, 2'500, 50'000});
  ASSERT_EQ(bets.pot, 4'000);
  EXPECT_EQ(
      CostOfEachBet(bets, 0),
      (BetCosts{
          {Die, 0}, {Check, 0}, {BetStake, 1'000}, {Quarter, 1'000}, {Half, 2'000}, {Full, 4'000}, {Allin, 49'000}}));
  EXPECT_EQ(
      CostOfEachBet(bets, poorSeat),
      (BetCosts{{Die, 0}, {Check, 0}, {BetStake, 1'000}, {Quarter, 1'000}, {Half, -1}, {Full, -1}, {Allin, 1'500}}));

  ASSERT_TRUE(PlaceBet(bets, /*seat=*/0, Full));  // 4,000, so there are 8,000 in the pot, and 12,000 after a call
  EXPECT_EQ(CostOfEachBet(bets, 1), (BetCosts{{Die, 0},
                                              {Check, -1},
                                              {Call, 4'000},
                                              {Quarter, 4'000 + 3'000},
                                              {Half, 4'000 + 6'000},
                                              {Full, 4'000 + 12'000},
                                              {Allin, 49'000}}));
  EXPECT_EQ(CostOfEachBet(bets, poorSeat),
            (BetCosts{{Die, 0}, {Check, -1}, {Call, -1}, {Quarter, -1}, {Half, -1}, {Full, -1}, {Allin, 1'500}}))
      << "a player with less than the call was offered the wrong bets";
}

TEST(XitoBetsTest, ABetPaysTheCallAndTheRaise) {
  const int poorSeat = 2;
  XitoBettingState bets = StartFirstRound({50'000, 50'000, 2'500, 50'000});
  ASSERT_TRUE(PlaceBet(bets, /*seat=*/0, Full));  // 4,000, so there are 8,000 in the pot, and 12,000 after a call
  const auto raised = PlaceBet(bets, /*seat=*/1, Half);
  ASSERT_TRUE(raised);
  EXPECT_EQ(raised->call, 4'000);
  EXPECT_EQ(raised->raise, 6'000);
  const auto allin = PlaceBet(bets, poorSeat, Allin);
  ASSERT_TRUE(allin);
  EXPECT_EQ(allin->call, 1'500);
  EXPECT_EQ(allin->raise, 0);
  EXPECT_EQ(bets.AmountToCall(3), 10'000) << "an all-in below the call reduced what others pay";
}

TEST(XitoBetsTest, ImpossibleBetsAreRefused) {
  XitoBettingState bets = StartFirstRound({50'000, 50'000});
  EXPECT_FALSE(PlaceBet(bets, /*seat=*/0, Call)) << "a player called although there was no bet";
  const XitoBet twoBetsAtOnce{int(Die) | int(Check)};
  EXPECT_FALSE(PlaceBet(bets, /*seat=*/0, twoBetsAtOnce));
}

TEST(XitoBetsTest, AutomaticBetsFinishARound) {
  XitoBettingState bets = StartFirstRound({9'000, 1'400, 9'000});
  const int64_t stakes = 3 * defaultStake;
  const int startSeat = 0;
  for (int seat = FindSeatToBet(bets, startSeat); seat >= 0; seat = FindSeatToBet(bets, startSeat)) {
    ASSERT_TRUE(PlaceBet(bets, seat, ChooseAutomaticFirstRoundBet(bets, seat)));
  }
  EXPECT_EQ(bets.pot, stakes + 1'000 + 400 + 1'000) << "a player with less than the bet did not pay all they had left";
  EXPECT_EQ(bets.CountActivePlayers(), 3);
}

using Shares = std::array<int64_t, XitoBettingState::seatCount>;
struct BettingRound {
  const char* name;
  std::vector<int64_t> gold;                  // each seat's gold, including the stake of 1,000
  std::vector<std::pair<int, XitoBet>> bets;  // the seat that has to bet, and its bet
  std::vector<int> bestFirst;                 // seats of the players who didn't fold, the best cards first
  Shares shares;                              // what each seat gets from the pot
};
const BettingRound bettingRounds[] = {
    {.name = "all check",
     .gold = {9'000, 9'000, 9'000},
     .bets = {{0, Check}, {1, Check}, {2, Check}},
     .bestFirst = {1, 0, 2},
     .shares = {0, 3'000}},
    {.name = "all call a bet",
     .gold = {9'000, 9'000, 9'000},
     .bets = {{0, Check}, {1, BetStake}, {2, Call}, {0, Call}},
     .bestFirst = {2, 0, 1},
     .shares = {0, 0, 6'000}},
    {.name = "all others fold",
     .gold = {9'000, 9'000, 9'000},
     .bets = {{0, Full}, {1, Die}, {2, Die}},
     .bestFirst = {0},
     .shares = {6'000}},
    {.name = "all in with less than the call",
     .gold = {9'000, 2'000, 9'000},
     .bets = {{0, Full}, {1, Allin}, {2, Call}},
     .bestFirst = {1, 2, 0},
     .shares = {0, 6'000, 4'000}},
    {.name = "all in with different amounts",
     .gold = {9'000, 2'000, 4'000},
     .bets = {{0, Allin}, {1, Allin}, {2, Allin}},
     .bestFirst = {1, 2, 0},
     .shares = {5'000, 6'000, 4'000}},
    {.name = "gold that nobody matched goes back",
     .gold = {9'000, 3'000},
     .bets = {{0, Allin}, {1, Allin}},
     .bestFirst = {1, 0},
     .shares = {6'000, 6'000}},
    {.name = "the others win what a folded player paid",
     .gold = {9'000, 9'000, 3'000},
     .bets = {{0, BetStake}, {1, Full}, {2, Allin}, {0, Die}},
     .bestFirst = {2, 1},
     .shares = {0, 4'000, 8'000}},
};

// Places all bets of the round. Expects before each bet that it is this player's turn.
XitoBettingState PlayBettingRound(const BettingRound& round) {
  XitoBettingState bets = StartFirstRound(round.gold);
  int seatToBet = FindSeatToBet(bets, /*startSeat=*/0);
  for (auto [seat, bet] : round.bets) {
    EXPECT_EQ(seatToBet, seat);
    EXPECT_TRUE(PlaceBet(bets, seat, bet));
    seatToBet = FindSeatToBet(bets, seat + 1);
  }
  EXPECT_EQ(seatToBet, -1) << "the round is not over";
  return bets;
}

TEST(XitoBetsTest, PlayersWinOnlyWhatTheyHaveMatched) {
  for (const BettingRound& round : bettingRounds) {
    SCOPED_TRACE(round.name);
    const XitoBettingState bets = PlayBettingRound(round);
    const Shares shares = SharePot(bets, round.bestFirst);
    EXPECT_EQ(shares, round.shares);
    EXPECT_EQ(std::accumulate(shares.begin(), shares.end(), int64_t()), bets.pot);
  }
}

TEST(XitoBetsTest, PlayersCanBetOnlyIfAnotherCouldCall) {
  for (const BettingRound& round : bettingRounds) {
    SCOPED_TRACE(round.name);
    XitoBettingState bets = PlayBettingRound(round);
    StartBettingRound(bets);
    const auto playersWithGold =
        std::ranges::count_if(bets.seats, [](auto& seat) { return seat.isActivePlayer && seat.gold > 0; });
    const bool canAnybodyBet = FindSeatToBet(bets, /*startSeat=*/0) >= 0;
    EXPECT_EQ(canAnybodyBet, playersWithGold > 1);
  }
}

// ---- hands --------------------------------------------------------------------------------------
constexpr int64_t goldBeforeHand = 100'000;  // each player's gold

std::vector<CardData> ShuffledDeck(std::mt19937& random) {
  std::vector<CardData> deck;
  for (int card = 0; card < 52; ++card) deck.emplace_back(card);
  std::ranges::shuffle(deck, random);
  return deck;
}

XitoGame DealGame(int roomType, std::mt19937& random, int playerCount) {
  XitoGame game{.mode = {roomType}, .bets = {.stake = defaultStake}};
  for (int seat = 0; seat < playerCount; ++seat)
    game.bets.seats[seat] = {.gold = goldBeforeHand, .isActivePlayer = true};
  game.StartHand(ShuffledDeck(random));
  return game;
}

TEST(XitoGameTest, EachRoomTypeHasItsCardsAndRounds) {
  constexpr int playerCount = 3, anySeat = 2;
  std::mt19937 random(7);
  struct Case {
    int roomType, initialCardCount, roundCount, handSize, faceUpCardCount;
  };
  const Case cases[] = {
      {.roomType = fiveCardRoom, .initialCardCount = 2, .roundCount = 3, .handSize = 5, .faceUpCardCount = 3},
      {.roomType = sevenCardRoom, .initialCardCount = 3, .roundCount = 4, .handSize = 7, .faceUpCardCount = 4},
      {.roomType = fiveCardRoomWithDiscard,
       .initialCardCount = 3,
       .roundCount = 3,
       .handSize = 5,
       .faceUpCardCount = 3},
      {.roomType = sevenCardRoomWithDiscard,
       .initialCardCount = 4,
       .roundCount = 4,
       .handSize = 7,
       .faceUpCardCount = 4},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.roomType);
    XitoGame game = DealGame(each.roomType, random, playerCount);
    EXPECT_EQ(game.hands[anySeat].cards.size(), each.initialCardCount);
    for (int seat = 0; seat < playerCount; ++seat) game.SelectDefaultCards(seat);
    int roundCount = 0;
    while (!game.IsOver()) {
      ++roundCount;
      game.StartNextRound();
      while (game.turnSeat >= 0) ASSERT_TRUE(game.Bet(Check));
    }
    EXPECT_EQ(roundCount, each.roundCount);
    EXPECT_EQ(game.hands[anySeat].cards.size(), each.handSize);
    EXPECT_EQ(game.FaceUpCards(anySeat).size(), each.faceUpCardCount);
  }
}

TEST(XitoGameTest, EachPlayerShowsOneOfTheirCards) {
  constexpr int seat = 1;
  std::mt19937 random(7);
  for (int roomType = 0; roomType < roomTypeCount; ++roomType) {
    SCOPED_TRACE(roomType);
    XitoGame game = DealGame(roomType, random, /*playerCount=*/3);
    const auto dealt = game.hands[seat].cards;
    const CardData shown = dealt[0], discarded = dealt[1], cardOfAnotherPlayer = game.hands[0].cards[0];
    EXPECT_FALSE(game.OpenCard(seat, cardOfAnotherPlayer, discarded));
    if (game.mode.HasDiscard()) {
      EXPECT_FALSE(game.OpenCard(seat, shown, shown)) << "a player showed the card that they discarded";
    }
    EXPECT_TRUE(game.OpenCard(seat, shown, discarded));
    EXPECT_EQ(game.FaceUpCards(seat), std::vector{shown});
    EXPECT_FALSE(game.HaveAllOpenedCard());
    for (int otherSeat : {0, 2}) game.SelectDefaultCards(otherSeat);
    EXPECT_TRUE(game.HaveAllOpenedCard());
  }
}

// ---- bots ---------------------------------------------------------------------------------------
TEST(XitoBotTest, TheFastRankingAgreesWithTheRules) {
  std::mt19937 random(3);
  for (int i = 0; i < 3'000; ++i) {
    const std::vector<CardData> deck = ShuffledDeck(random);
    const size_t handSize = i % 2 ? 5 : 7;
    const std::span one(&deck[0], handSize), two(&deck[10], handSize);  // without a common card
    const uint32_t strengthOfOne = FastHandStrength(one), strengthOfTwo = FastHandStrength(two);
    if (strengthOfOne == strengthOfTwo) continue;  // only a suit decides, which the fast ranking ignores
    ASSERT_EQ(strengthOfOne > strengthOfTwo, IsBetterXitoHand(EvaluateXitoHand(one), EvaluateXitoHand(two))) << i;
  }
}

TEST(XitoBotTest, ABotIgnoresCardsThatItCannotSee) {
  constexpr int playerCount = 4;
  std::mt19937 random(11);
  for (int i = 0; i < 40; ++i) {
    XitoGame game = DealGame(i % roomTypeCount, random, playerCount);
    for (int seat = 0; seat < playerCount; ++seat) game.SelectDefaultCards(seat);
    game.StartNextRound();
    const bool isSecondRound = i % 3 != 0;
    if (isSecondRound) game.StartNextRound();

    // The same game, but the opponents have other face-down cards.
    XitoGame other = game;
    for (int seat = 0; seat < playerCount; ++seat) {
      if (seat != game.turnSeat) std::swap(other.hands[seat].cards[0], other.hands[seat].ownCardsForLaterRounds.back());
    }
    const auto chooseBet = [i](const XitoGame& seenGame) {
      std::mt19937 sameRandom(i);
      const XitoBotView view = XitoBotView::FromGame(seenGame, seenGame.turnSeat, /*ownRaisesInRound=*/0);
      return ChooseXitoBet(view, XitoBotStyle::FromPreset(i), sameRandom);
    };
    EXPECT_EQ(chooseBet(game), chooseBet(other));
  }
}

TEST(XitoBotTest, ABotCountsOnlyTheGoldThatItCanWin) {
  std::mt19937 random(13);
  XitoGame game = DealGame(fiveCardRoom, random, /*playerCount=*/2);
  for (int seat = 0; seat < 2; ++seat) game.SelectDefaultCards(seat);
  game.StartNextRound();
  game.bets.seats[game.turnSeat].gold = 100 * goldBeforeHand;
  ASSERT_TRUE(game.Bet(Allin));  // now it is the bot's turn
  // The bot gets back its own stake, and can win as much from the opponent as the bot had before the hand.
  EXPECT_EQ(XitoBotView::FromGame(game, game.turnSeat, /*ownRaisesInRound=*/0).winnablePot,
            defaultStake + goldBeforeHand);
}

TEST(XitoBotTest, ABotCallsLargeBetsOnlyWithStrongCards) {
  std::mt19937 random(9);
  // Returns how many of 100 bots don't fold against weak face-up cards. `pot` is the pot before the opponent's bet.
  const auto countCalls = [&](const char* own, int64_t pot, int64_t bet) {
    const XitoBotView view{.ownCards = Cards(own),
                           .opponentsOpenCards = {Cards("Qs 8d 2c")},
                           .betCosts = {{Die, 0}, {Call, bet}, {Allin, 300'000}},
                           .winnablePot = pot + bet,
                           .stake = defaultStake};
    int count = 0;
    for (int i = 0; i < 100; ++i) count += ChooseXitoBet(view, XitoBotStyle::FromPreset(i), random) != Die;
    return count;
  };
  const int nearlyAll = 95, nearlyNone = 5;
  EXPECT_GT(countCalls("Kh Kc 9d 4s", 4'000, 300'000), nearlyAll)
      << "bots folded strong cards, so large bets would win every pot";
  EXPECT_LT(countCalls("Ah Kc 9d 4s", 4'000, 300'000), nearlyNone)
      << "bots called with weak cards, so players would only have to wait for good ones";
  EXPECT_LT(countCalls("Kh Jc 9d 4s", 40'000, 40'000), nearlyNone)
      << "bots with weak cards called a bet as large as the pot";
}

TEST(XitoBotTest, EachStyleWinsAgainstAPlayerWhoCallsEverything) {
  std::mt19937 random(5);
  constexpr int styleCount = 4;
  std::array<int64_t, styleCount> goldWonByStyle{};
  for (int i = 0; i < 1'000; ++i) {  // each style plays on both seats and in all types of rooms
    const int style = i % styleCount;
    const int botSeat = i / styleCount % 2;
    const int roomType = i / (styleCount * 2) % roomTypeCount;
    XitoGame game = DealGame(roomType, random, /*playerCount=*/2);
    for (int seat = 0; seat < 2; ++seat) {
      const XitoCardSelection choice = ChooseXitoCards(game.hands[seat].cards, game.mode);
      ASSERT_TRUE(game.OpenCard(seat, choice.shown, choice.discarded));
    }
    while (!game.IsOver()) {
      game.StartNextRound();
      int botRaises = 0;
      while (game.turnSeat >= 0) {
        if (game.turnSeat == botSeat) {
          const XitoBotView view = XitoBotView::FromGame(game, botSeat, botRaises);
          const XitoBet bet = ChooseXitoBet(view, XitoBotStyle::FromPreset(style), random);
          if (bet > Call) ++botRaises;  // Quarter, Half, Full or Allin
          ASSERT_TRUE(game.Bet(bet)) << int(bet);
        } else {
          for (XitoBet bet : {Check, Call, Allin}) {
            if (game.Bet(bet)) break;  // makes the first of these bets that is possible
          }
        }
      }
    }
    const int64_t botShare = SharePot(game.bets, game.RankSeats())[botSeat];
    goldWonByStyle[style] += botShare - game.bets.seats[botSeat].paidInHand;
  }
  for (int64_t gold : goldWonByStyle) EXPECT_GT(gold, 0);
}

}  // namespace
}  // namespace plazio
