// Tests of the end of a hand of Tien len: who has won, which cards are revealed, and what is paid.
#include "games/tienlen/scene_testing.h"

namespace plazio {
namespace {

struct TienlenHandEndTest : TienlenSceneTest {
  // Deals only the cards that the players have left at the end. Players with no cards left get one card, and play it.
  void PlayUpToResult(const std::vector<SeatResult>& seatResults) {
    const char* lastCard = "Ac";
    auto deal = MakeStartGame("");
    for (const SeatResult& seatResult : seatResults) {
      const bool hasCardsLeft = *seatResult.cardsLeft;
      for (const CardData& card : Cards(hasCardsLeft ? seatResult.cardsLeft : lastCard)) {
        const bool isFaceUp = seatResult.seat == ownSeat;
        deal.mutable_start_infos(seatResult.seat)->add_cards(isFaceUp ? card.GetServerData() : faceDown);
      }
    }
    RunToEnd(Table().Proc_SetGameStart(deal));
    for (const SeatResult& seatResult : seatResults) {
      if (*seatResult.cardsLeft) continue;
      auto lastPlay = MakeTurnResult(seatResult.seat, lastCard);
      auto& finished = *lastPlay.add_rank_infos();
      finished.set_seat_index(seatResult.seat);
      finished.set_rank(seatResult.place);
      RunToEnd(Table().Proc_ResultTurn(lastPlay));
    }
  }
  void ExpectPenaltyCards(int seat, const std::vector<CardData>& expected) {
    size_t shownCount = 0;
    const auto checkCard = [&](const SmallCard& card) {
      ++shownCount;
      EXPECT_TRUE(std::ranges::any_of(expected, [&](const CardData& data) { return card.IsSameCard(data); })) << seat;
    };
    Seat(seat).Result().object.ForEachInTree<SmallCard>(checkCard, /*includeInactive=*/false);
    EXPECT_EQ(shownCount, expected.size()) << seat;
  }
};

TEST_F(TienlenHandEndTest, PlayersWithoutCardsWaitForTheEnd) {
  EnterRoom();
  PlayUpToResult({{.seat = ownSeat, .place = 1},
                  {.seat = 0, .place = 2},
                  {.seat = 1, .place = 3, .cardsLeft = "3c 6s"},
                  {.seat = 3, .place = 4, .cardsLeft = "5d 9c"}});
  for (int seat = 0; seat < 4; ++seat) {
    const bool hasFinished = seat == ownSeat || seat == 0;
    EXPECT_EQ(Seat(seat).player.state, hasFinished ? PlayerState::DIE : PlayerState::PLAYER) << seat;
  }
}

TEST_F(TienlenHandEndTest, EachSeatShowsItsNewBalanceAndItsPenalties) {
  struct Case {
    const char* name;
    TienlenRoomType roomType;
    std::vector<SeatResult> seatResults;
    // The cards that cost each player a penalty, in the order of seatResults.
    std::vector<const char*> penaltyCardsByPlayer = {};
  };
  // Each player: seat, place, gold won or lost, and the cards left. The local player is on seat 2.
  const Case cases[] = {
      {"ranking",
       TienlenRoomType::Ranking,
       {{2, 1, 20'000, ""}, {0, 2, 10'000, ""}, {3, 3, -10'000, "5d 9c Qh"}, {1, 4, -20'000, "3c 6s 8d 8h Jc Kh"}}},
      {"winner",
       TienlenRoomType::Winner,
       {{0, 1, 60'000, ""},
        {2, 2, -20'000, "5d 2c Qh 2d"},
        {3, 3, -10'000, "5s 7s 7c 7d 7h"},
        {1, 4, -30'000, fullHand}},
       {"", "2c 2d", "7s 7c 7d 7h", fullHand}},  // the last player played no card, which costs a penalty
      {"points",
       TienlenRoomType::Point,
       {{2, 1, 50'000, ""}, {0, 2, -10'000, "As 2s"}, {3, 3, -10'000, "5d 9c Qh"}, {1, 4, -30'000, "3c 6s 8d"}}},
      {"dragon",
       TienlenRoomType::Ranking,
       {{1, 1, 90'000, dragonStraight, OutrightWinCode::dragonStraight},
        {2, 2, -30'000, "4c 6s 2s"},
        {3, 2, -30'000, "3c"},
        {0, 2, -30'000, "3d"}}},
      {"draw", TienlenRoomType::Ranking, {{2, 1, 0, "3c 3d"}, {0, 1, 0, "3s 3h"}}},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    EnterRoom({.type = each.roomType});
    PlayUpToResult(each.seatResults);
    SaveScreenshotIfRequested(std::string("out-") + each.name);
    auto result = MakeGameResult(each.seatResults);
    for (size_t i = 0; i < each.penaltyCardsByPlayer.size(); ++i) {
      if (!*each.penaltyCardsByPlayer[i]) continue;
      auto& penalty = *result.mutable_game_result_infos(static_cast<int>(i))->add_penalty_list();
      AddCards(penalty.mutable_cards(), each.penaltyCardsByPlayer[i]);
    }
    Table().AddProc(Table().Proc_ShowGameResult(result));
    if (each.seatResults[0].outrightWinCode) {
      RunUntil("the name of the winning cards", [this] { return IsVisible("specialEffect"); });
      stage.RunFor(1s);
      SaveScreenshotIfRequested(std::string("outright-") + each.name);
    }
    WaitUntilMoneyIsShown();
    SaveScreenshotIfRequested(std::string("end-") + each.name);
    for (size_t i = 0; i < each.penaltyCardsByPlayer.size(); ++i) {
      const std::vector<CardData> cards = Cards(each.penaltyCardsByPlayer[i]);
      const bool isWholeHand = cards.size() == fullHandSize;  // shown as one face-down card
      ExpectPenaltyCards(each.seatResults[i].seat, isWholeHand ? std::vector{CardData::DefaultCard} : cards);
    }
    WaitUntilResultIsOver();
    for (const SeatResult& seatResult : each.seatResults) {
      EXPECT_EQ(Seat(seatResult.seat).player.gameMoney, goldAtStart + seatResult.moneyChange) << seatResult.seat;
    }
  }
}

// The four twos of the outright win move to the centre of the table. The other nine cards stay at the seat.
TEST_F(TienlenSceneTest, TheOtherCardsOfAnOutrightWinStayReadable) {
  for (int winner : {0, 1, 2, 3}) {
    SCOPED_TRACE(winner);
    const char* hand = "3s 4d 5h 6c 7c 8c 9d 10h Js 2s 2c 2d 2h";
    const int loser = (winner + 1) % 4;
    StartHand(hand);
    auto result = MakeGameResult({{.seat = winner,
                                   .place = 1,
                                   .moneyChange = 90'000,
                                   .cardsLeft = hand,
                                   .outrightWinCode = OutrightWinCode::fourTwos},
                                  {.seat = loser, .place = 2, .moneyChange = -90'000, .cardsLeft = "3c"}});
    auto& winningCards = *result.mutable_game_result_infos(0)->mutable_handstrength()->mutable_handstrength_cards();
    winningCards.Clear();
    AddCards(&winningCards, "2s 2c 2d 2h");
    Table().AddProc(Table().Proc_ShowGameResult(result));
    WaitUntilMoneyIsShown();
    SaveScreenshotIfRequested("four-twos-" + std::to_string(winner));
    const auto& remainingCards = Seat(winner).CardList();
    ASSERT_EQ(remainingCards.size(), 9u);
    for (const auto& card : remainingCards) EXPECT_FALSE(card->CanBeTapped()) << "a card can be touched after the hand";
    constexpr float minVisibleWidth = 15;  // of a card's left side, which shows its rank
    for (size_t i = 1; i < remainingCards.size(); ++i) {
      const float visibleWidth = remainingCards[i]->object.position.x - remainingCards[i - 1]->object.position.x;
      EXPECT_GT(visibleWidth, minVisibleWidth) << i;
    }
    WaitUntilResultIsOver();
  }
}

TEST_F(TienlenSceneTest, InADrawTheBossShowsCardsFirst) {
  struct Case {
    int playerCount, boss;
    std::vector<int> order;  // in which the other players' cards are revealed; the local player's are already face-up
  };
  const Case cases[] = {{4, 3, {3, 0, 1}}, {4, 0, {0, 1, 3}}, {2, ownSeat, {1}}};
  for (const Case& each : cases) {
    StartHand("3s 4d", {.playerCount = each.playerCount});
    std::vector<SeatResult> seatResults;
    for (int seat = 0; seat < 4; ++seat) {
      if (Table().Players().IsJoinedPlayer(seat))
        seatResults.push_back({.seat = seat, .place = 1, .cardsLeft = "3s 4d"});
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
    WaitUntilResultIsOver();
  }
}

TEST(TienlenResultTest, OutrightWinsCountBeforePlaces) {
  using SeatResults = std::vector<TienlenSceneTest::SeatResult>;
  struct Case {
    SeatResults seatResults;
    std::vector<int> winners, nonWinners;  // the expected seats; winners with the same hand are next to each other
  };
  const auto outright = [](int seat, int place, int code) {
    return TienlenSceneTest::SeatResult{.seat = seat, .place = place, .outrightWinCode = code};
  };
  using namespace OutrightWinCode;
  const Case cases[] = {
      // {seat, place} is a player without an outright win.
      {{{0, 2}, {1, 1}, {2, 3}}, {1}, {0, 2}},
      {{{0, 1}, {1, 1}, {2, 2}}, {0, 1}, {2}},
      {{outright(0, 1, sixPairs), outright(1, 2, twelveCardStraight), outright(2, 3, sixPairs), {3, 4}},
       {0, 2, 1},
       {3}},
      {{outright(0, 1, sixPairs), outright(1, 2, dragonStraight)}, {1}, {0}},  // the dragon straight beats all others
      {{}, {}, {}},                                                            // no players
  };
  auto seats = [](const auto& infos) {
    std::vector<int> list;
    for (const auto& info : infos) list.push_back(info.seat_index());
    return list;
  };
  for (const Case& each : cases) {
    const TienlenResult result = SplitWinnersAndNonWinners(TienlenSceneTest::MakeGameResult(each.seatResults));
    EXPECT_EQ(seats(result.winners), each.winners);
    EXPECT_EQ(seats(result.nonWinners), each.nonWinners);
  }
}

// The first group has space for eight cards, all others for nine.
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
