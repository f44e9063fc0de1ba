// Tests of the end of a hand of Tien len: who has won, which cards are revealed, and what is paid.
#include "games/tienlen/scene_testing.h"

namespace plazio {
namespace {

TEST_F(TienlenSceneTest, AResultPaysThePlayersAndClearsTheTable) {
  struct Case {
    const char* name;
    TienlenRoomType roomType;
    std::vector<SeatResult> seatResults;
    std::function<void(Tienlen::GameResultToC&)> addPenalties;  // may be empty
  };
  const char* dragonStraight = "3s 4d 5h 6c 7c 8c 9d 10h Js Qd Kc As 2h";
  // `playerIndex` is the position in seatResults.
  const auto addPenalty = [](Tienlen::GameResultToC& result, int playerIndex, const char* cards) {
    AddCards(result.mutable_game_result_infos(playerIndex)->add_penalty_list()->mutable_cards(), cards);
  };
  // Each player: seat, place, gold won or lost, and the cards left. The client plays on seat 2.
  const Case cases[] = {
      {"ranking",
       TienlenRoomType::Ranking,
       {{2, 1, 20'000, ""}, {0, 2, 10'000, ""}, {3, 3, -10'000, "5d 9c Qh"}, {1, 4, -20'000, "3c 6s 8d 8h Jc Kh"}},
       {}},
      {"winner",
       TienlenRoomType::Winner,
       {{0, 1, 60'000, ""},
        {2, 2, -20'000, "5d 2c Qh 2h"},
        {3, 3, -10'000, "5s 9c"},
        {1, 4, -30'000, "3c 6s 8d 8h Jc Kh"}},
       [&](Tienlen::GameResultToC& result) {
         addPenalty(result, 1, "2c 2h");
         addPenalty(result, 2, "7s 7c 7d 7h");
         addPenalty(result, 3, dragonStraight);  // 13 cards stand for "no card was played"
       }},
      {"points",
       TienlenRoomType::Point,
       {{2, 1, 50'000, ""}, {0, 2, -10'000, "As 2s"}, {3, 3, -10'000, "5d 9c Qh"}, {1, 4, -30'000, "3c 6s 8d"}},
       {}},
      {"dragon",
       TienlenRoomType::Ranking,
       {{1, 1, 90'000, dragonStraight, OutrightWinCode::dragonStraight},
        {2, 2, -30'000, "4c 6s 2s"},
        {3, 2, -30'000, "3c"},
        {0, 2, -30'000, "3d"}},
       {}},
      {"draw", TienlenRoomType::Ranking, {{2, 1, 0, "3c 3d"}, {0, 1, 0, "3s 3h"}}, {}},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    EnterRoom({.type = each.roomType});
    // Players are dealt only the cards that they have left at the end. Those who have none left get one card, and play
    // it.
    const char* lastCard = "Ac";
    auto deal = MakeStartGame("");
    for (const SeatResult& seatResult : each.seatResults) {
      const bool hasCardsLeft = *seatResult.cardsLeft;
      for (const CardData& card : Cards(hasCardsLeft ? seatResult.cardsLeft : lastCard)) {
        const bool isFaceUp = seatResult.seat == ownSeat;
        deal.mutable_start_infos(seatResult.seat)->add_cards(isFaceUp ? card.GetServerData() : faceDown);
      }
    }
    RunToEnd(Table().Proc_SetGameStart(deal));
    for (const SeatResult& seatResult : each.seatResults) {
      if (*seatResult.cardsLeft) continue;
      auto lastPlay = MakeTurnResult(seatResult.seat, lastCard);
      auto& finished = *lastPlay.add_rank_infos();
      finished.set_seat_index(seatResult.seat);
      finished.set_rank(seatResult.rank);
      RunToEnd(Table().Proc_ResultTurn(lastPlay));
      EXPECT_EQ(Seat(seatResult.seat).player.state, PlayerState::DIE);
    }
    SaveScreenshot(std::string("out-") + each.name);
    auto result = MakeGameResult(each.seatResults);
    if (each.addPenalties) each.addPenalties(result);
    Table().AddProc(Table().Proc_ShowGameResult(result));
    if (each.seatResults[0].outrightWinCode) {
      ExpectSoon("the name of the winning cards", [this] { return IsVisible("specialEffect"); });
      stage.Advance(1s);
      SaveScreenshot(std::string("outright-") + each.name);
    }
    WaitUntilMoneyIsShown();
    SaveScreenshot(std::string("end-") + each.name);
    WaitUntilTableIsCleared();
    EXPECT_TRUE(Seat(ownSeat).CardList().empty());
    const SeatResult& own = *std::ranges::find(each.seatResults, ownSeat, &SeatResult::seat);
    EXPECT_EQ(Seat(ownSeat).player.gameMoney, goldAtStart + own.moneyChange);
  }
}

// The four twos of the outright win move to the middle of the table. The other nine cards stay at the seat.
TEST_F(TienlenSceneTest, TheOtherCardsOfAnOutrightWinStayReadable) {
  for (int winner : {0, 1, 2, 3}) {
    SCOPED_TRACE(winner);
    const char* hand = "3s 4d 5h 6c 7c 8c 9d 10h Js 2s 2c 2d 2h";
    const int loser = (winner + 1) % 4;
    StartHand(hand);
    auto result = MakeGameResult({{winner, 1, 90'000, hand, OutrightWinCode::fourTwos}, {loser, 2, -90'000, "3c"}});
    auto& winningCards = *result.mutable_game_result_infos(0)->mutable_handstrength()->mutable_handstrength_cards();
    winningCards.Clear();
    AddCards(&winningCards, "2s 2c 2d 2h");
    Table().AddProc(Table().Proc_ShowGameResult(result));
    WaitUntilMoneyIsShown();
    SaveScreenshot("four-twos-" + std::to_string(winner));
    const auto& left = Seat(winner).CardList();
    ASSERT_EQ(left.size(), 9u);
    for (const auto& card : left) EXPECT_FALSE(card->CanBeTapped()) << "a card can be touched after the hand";
    constexpr float minVisibleWidth = 15;  // of a card's left side, which shows its rank
    for (size_t i = 1; i < left.size(); ++i) {
      EXPECT_GT(left[i]->object.position.x - left[i - 1]->object.position.x, minVisibleWidth) << i;
    }
    WaitUntilTableIsCleared();
  }
}

TEST_F(TienlenSceneTest, InADrawTheBossShowsCardsFirst) {
  struct Case {
    int players, boss;
    std::vector<int> order;  // in which the other players' cards are revealed; the local player's are already face-up
  };
  const Case cases[] = {{4, 3, {3, 0, 1}}, {4, 0, {0, 1, 3}}, {2, 2, {1}}};
  for (const Case& each : cases) {
    StartHand("3s 4d", {.players = each.players});
    std::vector<SeatResult> seatResults;
    for (int seat = 0; seat < 4; ++seat) {
      if (Table().Players().IsJoinedPlayer(seat)) seatResults.push_back({seat, 1, 0, "3s 4d"});
    }
    auto result = MakeGameResult(seatResults);
    result.set_boss_seat_index(each.boss);
    Table().AddProc(Table().Proc_ShowGameResult(result));
    std::vector<int> order;
    for (int frame = 0; frame < 180; ++frame) {  // 3 seconds
      stage.Step();
      for (const SeatResult& seatResult : seatResults) {
        const int seat = seatResult.seat;
        const bool isFaceUp = !Seat(seat).Cards()[0].IsDefaultCard();
        const bool isNew = !std::ranges::count(order, seat);
        if (seat != ownSeat && isFaceUp && isNew) order.push_back(seat);
      }
    }
    EXPECT_EQ(order, each.order);
    WaitUntilTableIsCleared();
  }
}

TEST(TienlenResultTest, OutrightHandsBeatPlacesAndADragonStraightBeatsBoth) {
  using SeatResults = std::vector<TienlenSceneTest::SeatResult>;
  struct Case {
    SeatResults seatResults;
    std::vector<int> winners, losers;  // seats; winners with the same hand are next to each other
  };
  const auto outright = [](int seat, int place, int code) {
    return TienlenSceneTest::SeatResult{.seat = seat, .rank = place, .outrightWinCode = code};
  };
  using namespace OutrightWinCode;
  const Case cases[] = {
      // The other players have only a seat and a place.
      {{{0, 2}, {1, 1}, {2, 3}}, {1}, {0, 2}},
      {{{0, 1}, {1, 1}, {2, 2}}, {0, 1}, {2}},
      {{outright(0, 1, sixPairs), outright(1, 2, threeToAce), outright(2, 3, sixPairs), {3, 4}}, {0, 2, 1}, {3}},
      {{outright(0, 1, sixPairs), outright(1, 2, dragonStraight)}, {1}, {0}},
      {{}, {}, {}},
  };
  auto seats = [](const auto& infos) {
    std::vector<int> list;
    for (const auto& info : infos) list.push_back(info.seat_index());
    return list;
  };
  for (const Case& each : cases) {
    const TienlenResult result = SplitWinnersAndLosers(TienlenSceneTest::MakeGameResult(each.seatResults));
    EXPECT_EQ(seats(result.winners), each.winners);
    EXPECT_EQ(seats(result.losers), each.losers);
  }
}

TEST(TienlenResultTest, PenaltySetsStayInOneGroupIfTheyFit) {
  using Sizes = std::vector<size_t>;
  const auto groupSizes = [](const Sizes& setSizes) {
    std::vector<std::vector<CardData>> sets;
    for (size_t size : setSizes) sets.emplace_back(size);
    Sizes sizes;
    for (const auto& group : TienlenPlayerUIResultInfo::PackIntoGroups(sets)) sizes.push_back(group.size());
    return sizes;
  };
  EXPECT_EQ(groupSizes({2, 4, 4}), (Sizes{6, 4}));
  EXPECT_EQ(groupSizes({4, 4, 2}), (Sizes{8, 2}));
  EXPECT_EQ(groupSizes({8}), (Sizes{8}));
  EXPECT_EQ(groupSizes({9}), (Sizes{0, 9})) << "the first group has more than eight cards";
  EXPECT_EQ(groupSizes({12}), (Sizes{3, 9})) << "a set that is larger than a group was not divided";
}

}  // namespace
}  // namespace plazio
