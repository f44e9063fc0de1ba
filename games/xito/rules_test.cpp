#include <gtest/gtest.h>

#include <numeric>

#include "games/xito/rules_bot.h"
#include "table/cards_from_text.h"

namespace plazio {
namespace {

using enum XitoBet;

TEST(XitoHandTest, TheBestHandIsFoundInAnyNumberOfCards) {
  struct Case {
    const char* cards;
    JocboType jocbo;
    const char* combination;  // these cards have to come first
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
    const XitoHand hand = EvaluateXitoHand(Cards(each.cards));
    EXPECT_EQ(hand.jocbo, each.jocbo) << each.cards;
    const auto first = Cards(each.combination);
    ASSERT_GE(hand.bestFiveCards.size(), first.size()) << each.cards;
    EXPECT_TRUE(std::ranges::equal(first, std::span(hand.bestFiveCards).first(first.size()))) << each.cards;
  }
  const auto isBetter = [](const char* one, const char* two) {
    return IsBetterXitoHand(EvaluateXitoHand(Cards(one)), EvaluateXitoHand(Cards(two)));
  };
  EXPECT_TRUE(isBetter("9s 9c 3d", "9h 9d Ad")) << "the kicker decided, but the suit of the pair has to";
  EXPECT_TRUE(isBetter("6s 5s 4s 3s 2s", "6h 5h 4h 3h 2h") && !isBetter("6h 5h 4h 3h 2h", "6s 5s 4s 3s 2s"));
}

// ---- bets ---------------------------------------------------------------------------------------
XitoBettingState MakeBets(std::vector<int64_t> gold, int64_t stake = 1'000) {
  XitoBettingState bets{.stake = stake};
  for (size_t i = 0; i < gold.size(); ++i) bets.seats[i] = {.gold = gold[i], .isActivePlayer = true};
  CollectAntes(bets);
  StartBettingRound(bets);
  return bets;
}

std::string BetCostsText(const XitoBettingState& bets, int seat) {
  std::string text;
  for (auto& [bet, cost] : GetBetCosts(bets, seat)) text += std::to_string(int(bet)) + ":" + std::to_string(cost) + " ";
  return text;
}

TEST(XitoBetsTest, EachBetHasItsPrice) {
  XitoBettingState bets = MakeBets({50'000, 50'000, 2'500, 50'000});  // 4,000 in the pot
  EXPECT_EQ(BetCostsText(bets, 0), "1:0 2:0 4:1000 32:1000 64:2000 128:4000 256:49000 ");
  EXPECT_EQ(BetCostsText(bets, 2), "1:0 2:0 4:1000 32:1000 64:-1 128:-1 256:1500 ");
  EXPECT_FALSE(PlaceBet(bets, 0, Call)) << "a player can call although there is no bet";
  ASSERT_TRUE(PlaceBet(bets, 0, Full));
  EXPECT_EQ(BetCostsText(bets, 1), "1:0 2:-1 8:4000 32:7000 64:10000 128:16000 256:49000 ");
  EXPECT_EQ(BetCostsText(bets, 2), "1:0 2:-1 8:-1 32:-1 64:-1 128:-1 256:1500 ")
      << "wrong bets (a player with less than the call can only go all in)";
  const auto raised = PlaceBet(bets, 1, Half);
  EXPECT_TRUE(raised && raised->call == 4'000 && raised->raise == 6'000);
  const auto allin = PlaceBet(bets, 2, Allin);
  EXPECT_TRUE(allin && allin->call == 1'500 && allin->raise == 0);
  EXPECT_EQ(bets.AmountToCall(3), 10'000) << "an all-in below the call reduced what others pay";
  EXPECT_FALSE(PlaceBet(bets, 3, XitoBet(3))) << "two bets at once are accepted";
}

TEST(XitoBetsTest, AutomaticBetsFinishARound) {
  XitoBettingState bets = MakeBets({9'000, 1'400, 9'000});
  for (int seat = FindSeatToBet(bets, 0); seat >= 0; seat = FindSeatToBet(bets, 0)) {
    ASSERT_TRUE(PlaceBet(bets, seat, ChooseAutomaticBet(bets, seat)));
  }
  EXPECT_EQ(bets.pot, 3 * 1'000 + 1'000 + 400 + 1'000)
      << "a player with less than the bet did not pay all they had left";
  EXPECT_EQ(bets.CountActivePlayers(), 3);
}

TEST(XitoBetsTest, PlayersBetInTurnAndThePotIsShared) {
  using Shares = std::array<int64_t, XitoBettingState::seatCount>;
  struct Case {
    const char* name;
    std::vector<int64_t> gold;                  // including the stake of 1,000
    std::vector<std::pair<int, XitoBet>> bets;  // the seat that has to bet, and its bet
    std::vector<int> bestFirst;
    Shares shares;
  };
  const Case cases[] = {
      {"all check", {9'000, 9'000, 9'000}, {{0, Check}, {1, Check}, {2, Check}}, {1, 0, 2}, {0, 3'000}},
      {"all call a bet",
       {9'000, 9'000, 9'000},
       {{0, Check}, {1, BetStake}, {2, Call}, {0, Call}},
       {2, 0, 1},
       {0, 0, 6'000}},
      {"everybody folds", {9'000, 9'000, 9'000}, {{0, Full}, {1, Die}, {2, Die}}, {0}, {6'000}},
      {"all in with less than the call",
       {9'000, 2'000, 9'000},
       {{0, Full}, {1, Allin}, {2, Call}},
       {1, 2, 0},
       {0, 6'000, 4'000}},
      {"all in with different amounts",
       {9'000, 2'000, 4'000},
       {{0, Allin}, {1, Allin}, {2, Allin}},
       {1, 2, 0},
       {5'000, 6'000, 4'000}},
      {"gold that nobody has matched goes back", {9'000, 3'000}, {{0, Allin}, {1, Allin}}, {1, 0}, {6'000, 6'000}},
      {"a player who folds has paid for the others",
       {9'000, 9'000, 3'000},
       {{0, BetStake}, {1, Full}, {2, Allin}, {0, Die}},
       {2, 1},
       {0, 4'000, 8'000}},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    XitoBettingState bets = MakeBets(each.gold);
    int next = FindSeatToBet(bets, 0);
    for (auto [seat, bet] : each.bets) {
      EXPECT_EQ(next, seat);
      ASSERT_TRUE(PlaceBet(bets, seat, bet));
      next = FindSeatToBet(bets, seat + 1);
    }
    EXPECT_EQ(next, -1);
    const Shares shares = SharePot(bets, each.bestFirst);
    EXPECT_EQ(shares, each.shares);
    EXPECT_EQ(std::accumulate(shares.begin(), shares.end(), int64_t()), bets.pot);
    StartBettingRound(bets);
    const auto playersWithGold =
        std::ranges::count_if(bets.seats, [](auto& seat) { return seat.isActivePlayer && seat.gold > 0; });
    EXPECT_EQ(FindSeatToBet(bets, 0) >= 0, playersWithGold > 1)
        << "a player can bet against players who have no gold left";
  }
}

// ---- hands --------------------------------------------------------------------------------------
XitoGame DealGame(int roomType, std::mt19937& random, int players, int64_t gold = 100'000) {
  XitoGame game{.mode = {roomType}, .bets = {.stake = 1'000}};
  std::vector<CardData> deck;
  for (int card = 0; card < 52; ++card) deck.emplace_back(card);
  std::ranges::shuffle(deck, random);
  for (int seat = 0; seat < players; ++seat) game.bets.seats[seat] = {.gold = gold, .isActivePlayer = true};
  game.StartHand(deck);
  return game;
}

TEST(XitoGameTest, EachRoomTypeHasItsCardsAndRounds) {
  std::mt19937 random(7);
  struct Case {
    int roomType, initialCards, rounds, handSize;
  };
  for (const Case& each : {Case{0, 2, 3, 5}, {1, 3, 4, 7}, {2, 3, 3, 5}, {3, 4, 4, 7}}) {
    SCOPED_TRACE(each.roomType);
    XitoGame game = DealGame(each.roomType, random, 3);
    const auto dealt = game.hands[1].cards;
    EXPECT_EQ(dealt.size(), each.initialCards);
    EXPECT_FALSE(game.OpenCard(1, game.hands[0].cards[0], dealt[1])) << "a player can show another player's card";
    EXPECT_EQ(game.OpenCard(1, dealt[0], dealt[0]), !game.mode.HasDiscard()) << "a discarded card can be shown";
    game.OpenCard(1, dealt[0], dealt[1]);  // again, because the first call may have been refused
    EXPECT_EQ(game.FaceUpCards(1), std::vector{dealt[0]});
    EXPECT_FALSE(game.HaveAllOpenedCard());
    game.OpenDefaultCard(0);
    game.OpenDefaultCard(2);
    EXPECT_TRUE(game.HaveAllOpenedCard());
    int rounds = 0;
    for (; !game.IsOver(); ++rounds) {
      game.StartNextRound();
      while (game.turnSeat >= 0) ASSERT_TRUE(game.Bet(Check));
    }
    EXPECT_EQ(rounds, each.rounds);
    EXPECT_EQ(game.hands[2].cards.size(), each.handSize);
    EXPECT_EQ(game.FaceUpCards(2).size(), each.handSize - (each.handSize == 7 ? 3 : 2));
  }
}

// ---- bots ---------------------------------------------------------------------------------------
TEST(XitoBotTest, TheFastRankingAgreesWithTheRules) {
  std::mt19937 random(3);
  for (int i = 0; i < 3'000; ++i) {
    std::vector<CardData> deck;
    for (int card = 0; card < 52; ++card) deck.emplace_back(card);
    std::ranges::shuffle(deck, random);
    const size_t size = i % 2 ? 5 : 7;
    const std::span one(&deck[0], size), two(&deck[10], size);
    const uint32_t a = FastHandStrength(one), b = FastHandStrength(two);
    ASSERT_TRUE(a == b || (a > b) == IsBetterXitoHand(EvaluateXitoHand(one), EvaluateXitoHand(two))) << i;
  }
}

TEST(XitoBotTest, ABotIgnoresCardsThatItCannotSee) {
  std::mt19937 random(11);
  for (int i = 0; i < 40; ++i) {
    XitoGame game = DealGame(i % 4, random, 4);
    for (int seat = 0; seat < 4; ++seat) game.OpenDefaultCard(seat);
    game.StartNextRound();
    if (i % 3) game.StartNextRound();
    XitoGame other = game;
    for (int seat = 0; seat < 4; ++seat) {  // the first cards of the other players are face-down
      if (seat != game.turnSeat) std::swap(other.hands[seat].cards[0], other.hands[seat].undealtCards.back());
    }
    std::mt19937 first(i), second(i);
    EXPECT_EQ(ChooseXitoBet(XitoBotView::FromGame(game, game.turnSeat, 0), XitoBotStyle::FromPreset(i), first),
              ChooseXitoBet(XitoBotView::FromGame(other, game.turnSeat, 0), XitoBotStyle::FromPreset(i), second));
  }
}

TEST(XitoBotTest, ABotCountsOnlyTheGoldThatItCanWin) {
  std::mt19937 random(13);
  XitoGame game = DealGame(0, random, 2, 100'000);
  for (int seat = 0; seat < 2; ++seat) game.OpenDefaultCard(seat);
  game.StartNextRound();
  game.bets.seats[game.turnSeat].gold = 10'000'000;
  ASSERT_TRUE(game.Bet(Allin));
  EXPECT_EQ(XitoBotView::FromGame(game, game.turnSeat, 0).winnablePot, 101'000)
      << "the bot counts gold that it cannot win";
}

TEST(XitoBotTest, ABotCallsLargeBetsOnlyWithStrongCards) {
  std::mt19937 random(9);
  // How many of 100 bots call; the opponent has only weak face-up cards.
  const auto calls = [&](const char* own, int64_t pot, int64_t bet) {
    const XitoBotView view{.ownCards = Cards(own),
                           .opponentsOpenCards = {Cards("Qs 8d 2c")},
                           .betCosts = {{Die, 0}, {Check, -1}, {Call, bet}, {Allin, 300'000}},
                           .winnablePot = pot + bet,
                           .stake = 1'000};
    int count = 0;
    for (int i = 0; i < 100; ++i) count += ChooseXitoBet(view, XitoBotStyle::FromPreset(i), random) != Die;
    return count;
  };
  EXPECT_GT(calls("Kh Kc 9d 4s", 4'000, 300'000), 95) << "strong hands fold, so large bets would win every pot";
  EXPECT_LT(calls("Ah Kc 9d 4s", 4'000, 300'000), 5)
      << "weak hands call, so a player would only have to wait for good cards";
  EXPECT_LT(calls("Kh Jc 9d 4s", 40'000, 40'000), 5) << "weak hands call a bet as large as the pot";
}

TEST(XitoBotTest, EachStyleWinsAgainstAPlayerWhoCallsEverything) {
  std::mt19937 random(5);
  std::array<int64_t, 4> won{};
  for (int number = 0; number < 1'000; ++number) {
    const int style = number % 4, botSeat = number / 4 % 2;
    XitoGame game = DealGame(number / 8 % 4, random, 2);
    for (int seat = 0; seat < 2; ++seat) {
      const XitoCardSelection choice = ChooseXitoCards(game.hands[seat].cards, game.mode);
      ASSERT_TRUE(game.OpenCard(seat, choice.shown, choice.discarded));
    }
    while (!game.IsOver()) {
      game.StartNextRound();
      for (int raises = 0; game.turnSeat >= 0;) {
        const XitoBotView view = XitoBotView::FromGame(game, game.turnSeat, raises);
        if (game.turnSeat == botSeat) {
          const XitoBet bet = ChooseXitoBet(view, XitoBotStyle::FromPreset(style), random);
          raises += bet > Call;
          ASSERT_TRUE(game.Bet(bet)) << int(bet);
        } else {
          for (XitoBet bet : {Check, Call, Allin}) {
            if (game.Bet(bet)) break;  // the first one that is possible
          }
        }
      }
    }
    won[style] += SharePot(game.bets, game.RankSeats())[botSeat] - game.bets.seats[botSeat].paidInHand;
  }
  for (int64_t gold : won) EXPECT_GT(gold, 0);
}

}  // namespace
}  // namespace plazio
