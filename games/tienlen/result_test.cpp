// Tests of the end of a hand of Tien len: who has won, which cards are revealed, and what is paid.
#include "games/tienlen/scene_testing.h"

namespace plazio {
namespace {

TEST_F(TienlenSceneTest, AResultPaysThePlayersAndClearsTheTable) {
  struct Case {
    const char* name;
    int roomType;
    std::vector<SeatResult> seatResults;
    std::function<void(Tienlen::GameResultToC&)> addPenalties;  // may be empty
    std::vector<Seconds> screenshotTimes;                       // since the result arrived
  };
  const Case cases[] = {
      {"ranking",
       0,
       {{2, 1, 20'000, ""}, {0, 2, 10'000, ""}, {3, 3, -10'000, "5d 9c Qh"}, {1, 4, -20'000, "3c 6s 8d 8h Jc Kh"}},
       {},
       {3.1s}},
      {"winner",
       2,
       {{0, 1, 60'000, ""},
        {2, 2, -20'000, "5d 2c Qh 2h"},
        {3, 3, -10'000, "5s 9c"},
        {1, 4, -30'000, "3c 6s 8d 8h Jc Kh"}},
       [](auto& result) {
         auto& twos = *result.mutable_game_result_infos(1)->add_penalty_list();
         for (const CardData& card : Cards("2c 2h")) twos.add_cards(card.GetServerData());
         auto& wholeHand = *result.mutable_game_result_infos(3)->add_penalty_list();
         for (int i = 0; i < 13; ++i) wholeHand.add_cards(i);
         auto& fourSevens = *result.mutable_game_result_infos(2)->add_penalty_list();
         for (const CardData& card : Cards("7s 7c 7d 7h")) fourSevens.add_cards(card.GetServerData());
       },
       {3.6s}},
      {"points",
       1,
       {{2, 1, 50'000, ""}, {0, 2, -10'000, "As 2s"}, {3, 3, -10'000, "5d 9c Qh"}, {1, 4, -30'000, "3c 6s 8d"}},
       {},
       {3.1s}},
      {"dragon",
       0,
       {{1, 1, 90'000, "3s 4d 5h 6c 7c 8c 9d 10h Js Qd Kc As 2h", 500},
        {2, 2, -30'000, "4c 6s 2s"},
        {3, 2, -30'000, "3c"},
        {0, 2, -30'000, "3d"}},
       {},
       {3.5s, 5.5s}},
      {"draw", 0, {{2, 1, 0, "3c 3d"}, {0, 1, 0, "3s 3h"}}, {}, {2.6s}},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    Run(Table().Proc_SetRoomInfo(MakeRoomInfo(each.roomType)), 0.1s);
    auto deal = MakeStartGame("");
    for (const SeatResult& seatResult : each.seatResults) {
      auto& hand = *deal.mutable_start_infos(seatResult.seat);
      for (const CardData& card : Cards(*seatResult.cardsLeft ? seatResult.cardsLeft : "Ac")) {
        hand.add_cards(seatResult.seat == 2 ? card.GetServerData() : -1);
      }
    }
    Run(Table().Proc_SetGameStart(deal), 2.5s);
    for (const SeatResult& seatResult : each.seatResults) {
      if (*seatResult.cardsLeft) continue;  // only players without cards at the end play their last one
      auto lastPlay = MakeTurnResult(seatResult.seat, "Ac");
      auto& finished = *lastPlay.add_rank_infos();
      finished.set_seat_index(seatResult.seat);
      finished.set_rank(seatResult.rank);
      Run(Table().Proc_ResultTurn(lastPlay), 1.5s);
      EXPECT_EQ(Seat(seatResult.seat).player.state, PlayerState::DIE);
    }
    SaveScreenshot(std::string("out-") + each.name);
    auto result = MakeGameResult(each.seatResults);
    if (each.addPenalties) each.addPenalties(result);
    Table().AddProc(Table().Proc_ShowGameResult(result));
    Seconds now = 0s;
    for (Seconds time : each.screenshotTimes) {
      stage.Advance(time - now);
      now = time;
      SaveScreenshot(std::string("end-") + each.name + (time == each.screenshotTimes[0] ? "" : "2"));
    }
    stage.Advance(12s);
    EXPECT_TRUE(Seat(2).CardList().empty());
    const SeatResult& own = *std::ranges::find(each.seatResults, 2, &SeatResult::seat);
    EXPECT_EQ(Seat(2).player.gameMoney, 1'000'000 + own.moneyChange);
  }
}

TEST_F(TienlenSceneTest, TheOtherCardsOfAnOutrightWinStayReadable) {
  for (int winner : {0, 1, 2, 3}) {
    SCOPED_TRACE(winner);
    Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
    const char* hand = "3s 4d 5h 6c 7c 8c 9d 10h Js 2s 2c 2d 2h";
    Run(Table().Proc_SetGameStart(MakeStartGame(hand)), 4s);
    auto result = MakeGameResult({{winner, 1, 90'000, hand, 400}, {(winner + 1) % 4, 2, -90'000, "3c"}});
    auto& twos = *result.mutable_game_result_infos(0)->mutable_handstrength()->mutable_handstrength_cards();
    twos.erase(twos.begin(), twos.end() - 4);
    Run(Table().Proc_ShowGameResult(result), 7s);
    SaveScreenshot("four-twos-" + std::to_string(winner));
    const auto& left = Seat(winner).CardList();
    ASSERT_EQ(left.size(), 9u);
    for (const auto& card : left) EXPECT_FALSE(card->CanBeTapped()) << "a card can be touched after the hand";
    for (size_t i = 1; i < left.size(); ++i) {
      EXPECT_GT(left[i]->object.position.x - left[i - 1]->object.position.x, 15) << i;
    }
    stage.Advance(15s);
  }
}

TEST_F(TienlenSceneTest, InADrawTheBossShowsCardsFirst) {
  struct Case {
    int players, boss;
    std::vector<int> order;  // of the other players; the player's own cards are already face-up
  };
  const Case cases[] = {{4, 3, {3, 0, 1}}, {4, 0, {0, 1, 3}}, {2, 2, {1}}};
  for (const Case& each : cases) {
    Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0, each.players)), 0.1s);
    Run(Table().Proc_SetGameStart(MakeStartGame("3s 4d")), 3s);
    std::vector<SeatResult> seatResults;
    for (int seat = 0; seat < 4; ++seat) {
      if (Table().Players().IsJoinedPlayer(seat)) seatResults.push_back({seat, 1, 0, "3s 4d"});
    }
    auto result = MakeGameResult(seatResults);
    result.set_boss_seat_index(each.boss);
    Table().AddProc(Table().Proc_ShowGameResult(result));
    std::vector<int> order;
    for (int frame = 0; frame < 180; ++frame) {
      stage.Step();
      for (const SeatResult& seatResult : seatResults) {
        const bool isFaceUp = !Seat(seatResult.seat).Cards()[0].IsDefaultCard();
        if (seatResult.seat != 2 && isFaceUp && !std::ranges::count(order, seatResult.seat))
          order.push_back(seatResult.seat);
      }
    }
    EXPECT_EQ(order, each.order);
    stage.Advance(8s);
  }
}

TEST(TienlenResultTest, OutrightHandsBeatPlacesAndADragonStraightBeatsBoth) {
  using SeatResults = std::vector<TienlenSceneTest::SeatResult>;
  struct Case {
    SeatResults seatResults;
    std::vector<int> winners, losers;  // seats; winners with the same hand are next to each other
  };
  const Case cases[] = {
      {{{0, 2, 0, ""}, {1, 1, 0, ""}, {2, 3, 0, ""}}, {1}, {0, 2}},
      {{{0, 1, 0, ""}, {1, 1, 0, ""}, {2, 2, 0, ""}}, {0, 1}, {2}},
      {{{0, 1, 0, "", 200}, {1, 2, 0, "", 300}, {2, 3, 0, "", 200}, {3, 4, 0, ""}}, {0, 2, 1}, {3}},
      {{{0, 1, 0, "", 200}, {1, 2, 0, "", 500}}, {1}, {0}},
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
  auto sizes = [](std::vector<size_t> sets) {
    std::vector<std::vector<CardData>> cards;
    for (size_t size : sets) cards.emplace_back(size);
    std::vector<size_t> groupSizes;
    for (const auto& group : TienlenPlayerUIResultInfo::PackIntoGroups(cards)) groupSizes.push_back(group.size());
    return groupSizes;
  };
  using Sizes = std::vector<size_t>;
  EXPECT_EQ(sizes({2, 4, 4}), (Sizes{6, 4}));
  EXPECT_EQ(sizes({4, 4, 2}), (Sizes{8, 2}));
  EXPECT_EQ(sizes({8}), (Sizes{8}));
  EXPECT_EQ(sizes({9}), (Sizes{0, 9})) << "the first group has space for only eight cards";
  EXPECT_EQ(sizes({12}), (Sizes{3, 9})) << "a set that is larger than a group is divided";
}

}  // namespace
}  // namespace plazio
