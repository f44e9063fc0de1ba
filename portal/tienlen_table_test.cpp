#include "portal/tienlen_gambler_testing.h"

namespace plazio {
namespace {

using enum TienlenRoomType;
using TienlenHandTest = TableTest;

constexpr int64_t stake = 100;

TEST_F(TienlenHandTest, AHandKeepsTheSumOfGold) {
  for (TienlenRoomType type : {Ranking, Point, Winner}) {
    constexpr int64_t enoughGold = 100'000;  // for all hands of this type
    portal.SetGoldSilently(minh, enoughGold);
    portal.SetGoldSilently(lan, enoughGold);
    TienlenGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
    one.EnterChannel();
    two.EnterChannel();
    one.CreateRoom(MakeJoinInfo(stake, type));  // Two bots join.
    one.SendTableOpened();
    two.JoinRoom(one.RoomId());
    two.SendTableOpened();
    for (size_t handCount = 1; handCount <= 4; ++handCount) {
      for (TienlenGambler* player : {&one, &two}) {
        ASSERT_TRUE(TryRunUntil([&] { return player->results.size() == handCount; })) << int(type);
      }
      int64_t sum = 0;
      for (auto& result : one.results.back().game_result_infos()) {
        sum += result.change_money();
        if (result.seat_index() == one.seat) {
          EXPECT_EQ(result.result_money(), portal.GoldOf(minh));
        }
      }
      EXPECT_EQ(sum, 0);
      one.user->Send(Aiocommon::AIOReadyGameToS());
      two.user->Send(Aiocommon::AIOReadyGameToS());
    }
    one.user->Send(Common::ExitRoomToS());
    two.user->Send(Common::ExitRoomToS());
    for (int64_t account : {minh, lan}) {
      EXPECT_TRUE(TryRunUntil([&] { return !HasSeat(account); }));
    }
  }
}

TEST_F(TienlenHandTest, TienLenTablesContinueThroughAllDisruptions) {
  TienlenGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
  int totalHands = 0;
  for (TienlenRoomType type : {Ranking, Point, Winner}) {
    totalHands += 5;  // PlayWithDisruptions also counts the hands of the earlier rooms.
    PlayWithDisruptions(one, two, MakeJoinInfo(stake, type), totalHands);
  }
}

// Before the first hand, each player picks a card. If the test does not pick for `player`, the server does.
struct LeaderPickTest : TableTest {
  LeaderPickTest() {
    player.user->AddListener<Tienlen::SelectTurnCardToC>([this](auto&, Tienlen::SelectTurnCardToC pick) {
      for (auto& card : pick.suncardinfos()) offeredHiddenCards += card.card() == -1;
      EXPECT_EQ(pick.seat_indexes_size(), 4);
    });
    player.user->AddListener<Tienlen::SelectCardToC>([this](auto&, Tienlen::SelectCardToC pick) {
      if (pick.ret_code()) {
        ++refusals;
      } else {
        picks.push_back(pick.selectinfo());
      }
    });
    player.user->AddListener<Tienlen::SelectTurnCardResultToC>(
        [this](auto&, auto result) { leaderSeat = result.boss_seat_index(); });
    player.EnterChannel();
    player.CreateRoom(MakeJoinInfo(stake, Ranking));
    player.SendTableOpened();
    EXPECT_TRUE(TryRunUntil([&] { return !picks.empty(); }));  // A bot picks first.
  }
  int offeredHiddenCards = 0, refusals = 0, leaderSeat = -1;
  std::vector<Tienlen::SunSelectCardInfo> picks;
  TienlenGambler player{*this, minh, "phone"};
};

TEST_F(LeaderPickTest, PlayersPickFromTenHiddenCards) { EXPECT_EQ(offeredHiddenCards, 10); }

TEST_F(LeaderPickTest, ATakenCardCannotBePicked) {
  Tienlen::SelectCardToS pick;
  pick.set_card_index(picks[0].card_index());
  player.user->Send(pick);
  EXPECT_TRUE(TryRunUntil([&] { return refusals == 1; }, 1s));
}

TEST_F(LeaderPickTest, TheHighestPickedCardLeadsTheFirstHand) {
  ASSERT_TRUE(TryRunUntil([&] { return leaderSeat >= 0; }));
  ASSERT_EQ(picks.size(), 4u) << "the server did not pick for the player";
  const auto leaderPick = std::ranges::find(picks, leaderSeat, &Tienlen::SunSelectCardInfo::select_seat_index);
  ASSERT_NE(leaderPick, picks.end());
  for (const auto& pick : picks) {
    const bool isAboveLeaderCard = SortTienlenCard(CardData(leaderPick->card()), CardData(pick.card()));
    EXPECT_FALSE(isAboveLeaderCard);
  }
}

TEST_F(TienlenHandTest, OnlyAllowedCardsCanBePlayed) {
  TienlenGambler player(*this, minh, "phone");
  player.isPlayedByTest = true;
  int turnNotices = 0;
  player.user->AddListener<Tienlen::NoticeTurnToC>(
      [&](auto&, auto turn) { turnNotices += turn.turn_seat_index() == player.seat; });
  player.EnterChannel();
  portal.QueuePresetDeal({CardNumbers("3h 3d 5c"), CardNumbers("4h 6s")}, /*leaderSeat=*/0);
  player.CreateRoom(MakeJoinInfo(stake, Point, /*maxPlayers=*/2));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return turnNotices == 1; }));
  // The server refuses each of these plays, and sends the turn notice again.
  const std::vector<int> unknownCard{99}, hiddenCard{-1};
  const std::vector<int> sameCardTwice = CardNumbers("3h 3h"), opponentsCard = CardNumbers("6s");
  const std::vector<int> noPair = CardNumbers("3h 5c"), pairAndFive = CardNumbers("3h 3d 5c");
  for (auto& cards : {unknownCard, hiddenCard, sameCardTwice, opponentsCard, noPair, pairAndFive}) {
    const int before = turnNotices;
    player.ThrowCards(cards);
    EXPECT_TRUE(TryRunUntil([&] { return turnNotices == before + 1; }, 5s));
  }
  EXPECT_EQ(player.hand.size(), 3u);
  player.ThrowCards(CardNumbers("5c"));
  EXPECT_TRUE(TryRunUntil([&] { return player.hand.size() == 2; }, 5s));
}

TEST_F(TienlenHandTest, APlayerWhoPassedMayReturnWithFourConsecutivePairs) {
  TienlenGambler player(*this, minh, "phone");
  player.isPlayedByTest = true;
  std::string turns;  // the seat of each turn, and "!" when the player returns to the round
  player.user->AddListener<Tienlen::NoticeTurnToC>(
      [&](auto&, auto turn) { turns += std::to_string(turn.turn_seat_index()); });
  player.user->AddListener<Tienlen::ResumedGameToC>([&](auto&, auto) { turns += '!'; });
  player.EnterChannel();
  portal.QueuePresetDeal(
      {CardNumbers("3h 3d 4h 4d 5h 5d 6h 6d 7h"), CardNumbers("8h 10h Qh 9d"), CardNumbers("9h Jh Kh 10d")},
      /*leaderSeat=*/0);
  player.CreateRoom(MakeJoinInfo(stake, Winner, /*maxPlayers=*/3));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return turns == "0"; }));
  player.ThrowCards(CardNumbers("7h"));
  ASSERT_TRUE(TryRunUntil([&] { return turns == "0120"; }));
  player.ThrowCards({});  // The player passes.
  ASSERT_TRUE(TryRunUntil([&] { return turns == "01201"; }));
  player.user->Send(Tienlen::ResumedGameToS());
  // It is still the turn of seat 1. After seat 2, the player gets a turn again.
  EXPECT_TRUE(TryRunUntil([&] { return turns == "01201!20"; })) << turns;
}

// ---- what players pay for a hand -------------------------------------------------------------------
struct PriceTest : TableTest {
  // Two players get the cards in `hands`, such as "3h 3d", and make these plays in turn. The play "" is a pass. Returns
  // the missions and bombs that the server reported, and then what the first player won, in stakes.
  // Example: "mission 0, set x2 on 1, fired x2 on 1, 5".
  // "mission 0": the player at seat 0 completed the mission.
  // "set x2 on 1": a bomb was thrown. The player at seat 1 will owe two stakes if no other bomb beats it.
  // "fired x2 on 1": the round ended, and the player at seat 1 owes the two stakes.
  std::string PlayHand(Common::GameType game, TienlenRoomType type, const std::vector<std::string>& hands,
                       const std::vector<std::string>& plays, MissionType mission = MissionType::None) {
    constexpr int64_t goldBefore = 100'000;
    TienlenGambler one(*this, minh, "phone", game), two(*this, lan, "tablet", game);
    portal.SetGoldSilently(minh, goldBefore);
    portal.SetGoldSilently(lan, goldBefore);
    one.isPlayedByTest = two.isPlayedByTest = true;
    std::string report;
    one.user->AddListener<Tienlen::TurnResultToC>([&](auto&, auto result) {
      if (result.mission_completer() >= 0) report += "mission " + std::to_string(result.mission_completer()) + ", ";
      if (result.isroundend()) {
        const auto& table = dynamic_cast<const TienlenTable&>(*portal.server.rooms->FindSeat(minh).room->table);
        EXPECT_EQ(table.ToRoomInfo(0).room_info().bomb_cards_size(), 0)
            << "a returning player would see cards of the last round";
      }
      if (!result.has_bomb_info()) return;
      const auto& bomb = result.bomb_info();
      const std::string event = bomb.bomb_sate() == int(BombState::Set) ? "set x" : "fired x";
      report += event + std::to_string(bomb.multi()) + " on " + std::to_string(bomb.bomb_seat_index()) + ", ";
    });
    one.EnterChannel();
    two.EnterChannel();
    portal.QueuePresetDeal({CardNumbers(hands[0]), CardNumbers(hands[1])}, /*leaderSeat=*/0, ParseToInt(mission));
    one.CreateRoom(MakeJoinInfo(stake, type, /*maxPlayers=*/2));
    two.JoinRoom(one.RoomId());
    one.SendTableOpened();
    two.SendTableOpened();
    for (const std::string& cards : plays) {
      TienlenGambler* currentPlayer = nullptr;
      EXPECT_TRUE(TryRunUntil([&] {
        for (TienlenGambler* each : {&one, &two}) {
          if (each->turnSeat >= 0 && each->turnSeat == each->seat) currentPlayer = each;
        }
        return currentPlayer != nullptr;
      })) << report;
      if (currentPlayer) currentPlayer->ThrowCards(CardNumbers(cards));
      one.turnSeat = two.turnSeat = -1;  // until the next turn notice comes
    }
    EXPECT_TRUE(TryRunUntil([&] { return one.receivedHandResults == 1; })) << report;
    const auto won = portal.GoldOf(minh) - goldBefore;
    EXPECT_EQ(portal.GoldOf(lan), goldBefore - won);
    for (TienlenGambler* player : {&one, &two}) player->user->Send(Common::ExitRoomToS());
    for (int64_t account : {minh, lan}) {
      EXPECT_TRUE(TryRunUntil([&] { return !HasSeat(account); }, 60s));
    }
    return report + std::to_string(won / stake);
  }
};

TEST_F(PriceTest, TheLastBomberIsPaidForAllBombs) {
  // Four fours bomb a red two, and four fives bomb the fours: 2 + 4 stakes for the bombs, and 1 for the hand.
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"2h 5h 5d 5c 5s 6h", "4h 4d 4c 4s 7h 8h"},
                     {"2h", "4h 4d 4c 4s", "5h 5d 5c 5s", "", "6h"}),
            "set x2 on 0, set x6 on 1, fired x6 on 1, 7");
}

TEST_F(PriceTest, ABombThatEndsTheHandIsPaid) {
  // The bomb ends the round, so it is only reported as "fired".
  // 1 stake for the bombed two, 1 for the black two that is left over, and 1 for the hand.
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"2s 2c 9h", "4h 4d 4c 4s"}, {"2s", "4h 4d 4c 4s"}), "fired x1 on 0, -3");
}

TEST_F(PriceTest, CardsThatAreLeftChangeThePrice) {
  // In a Point room, each card costs its rank.
  EXPECT_EQ(PlayHand(Common::TIENLEN, Point, {"3h 3d 5c", "4h 6s"}, {"5c", "6s", "", "4h"}), "-6");
  // One stake for the hand, and two for each red two.
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"3h", "4h 2h 2d"}, {"3h"}), "5");
  // In a duel, each card costs one stake.
  EXPECT_EQ(PlayHand(Common::TIENLEN_1_1, Duel, {"3h", "4h 5h 6h"}, {"3h"}), "3");
}

TEST_F(PriceTest, ACompletedMissionMultipliesThePrice) {
  // The mission doubles the one stake for the hand.
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"3h 3d", "4h 5h"}, {"3h 3d"}, MissionType::PlayPair), "mission 0, 2");
  // The loser has four cards left. The price is doubled for the lowest card (3s), for the black two, and for the
  // winner's mission: 4 * 2 * 2 * 2.
  EXPECT_EQ(PlayHand(Common::TIENLEN_1_1, Duel, {"3h", "4h 5h 3s 2s"}, {"3h"}, MissionType::Win), "32");
}

TEST_F(PriceTest, ALoserWith13CardsPaysMore) {
  // A duel doubles the price of the 13 cards: 13 * 2. Other rooms add a penalty of two stakes: 1 + 2.
  const std::string unplayedHand = "4h 5h 6h 7h 8h 9h 4d 8d 10d Qd 4c 8c 10c";
  EXPECT_EQ(PlayHand(Common::TIENLEN_1_1, Duel, {"3h", unplayedHand}, {"3h"}), "26");
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"3h", unplayedHand}, {"3h"}), "3");
}

TEST_F(PriceTest, ALoserPaysForAllPenalties) {
  // The loser has 13 cards, and two of them are red twos. A duel multiplies the price by two and by five: 13 * 2 * 5.
  // Other rooms add two stakes and four: 1 + 2 + 4.
  const std::string unplayedWithTwos = "2h 2d 6h 7h 8h 9h 4d 8d 10d Qd 4c 8c 10c";
  EXPECT_EQ(PlayHand(Common::TIENLEN_1_1, Duel, {"3h", unplayedWithTwos}, {"3h"}), "130");
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"3h", unplayedWithTwos}, {"3h"}), "7");
}

TEST_F(PriceTest, FourPlayersPayWhatTheHelpShows) {
  const struct {
    TienlenRoomType type;
    std::string secondHand;                 // the other players hold one card each, in rising order
    std::vector<int64_t> stakesWonByPlace;  // from the first place to the last
  } cases[] = {{Ranking, "4h", {2, 1, -1, -2}},
               {Winner, "4h", {3, -1, -1, -1}},
               // Each card costs its rank, and a two 15. So the second hand costs 4 + 12 + 15 = 31.
               {Point, "4h Qd 2c", {42, -5, -6, -31}}};
  TienlenGambler player(*this, minh, "phone");
  for (const auto& [type, secondHand, stakesWonByPlace] : cases) {
    player.EnterChannel();
    player.results.clear();
    portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers(secondHand), CardNumbers("5h"), CardNumbers("6h")},
                           /*leaderSeat=*/0);
    player.CreateRoom(MakeJoinInfo(stake, type));
    player.SendTableOpened();
    ASSERT_TRUE(TryRunUntil([&] { return !player.results.empty(); }));
    std::vector<int64_t> won;
    for (auto& info : player.results[0].game_result_infos()) won.push_back(info.change_money() / stake);
    EXPECT_EQ(won, stakesWonByPlace) << int(type);
    player.user->Send(Common::ExitRoomToS());
    ASSERT_TRUE(TryRunUntil([&] { return !HasSeat(minh); }));
  }
}

struct OutrightWinTest : PriceTest {
  // A dragon has all thirteen ranks, and costs each loser 26 stakes. A run of twelve is worth less.
  const std::string dragon = "3h 4h 5h 6h 7h 8h 9h 10h Jh Qh Kh Ah 2h",
                    runOfTwelve = "3d 4d 5d 6d 7d 8d 9d 10d Jd Qd Kd Ad Ac";
};

TEST_F(OutrightWinTest, ADragonWinsWithoutAPlay) {
  EXPECT_EQ(PlayHand(Common::TIENLEN, Point, {runOfTwelve, dragon}, {}), "-26");
  EXPECT_EQ(PlayHand(Common::TIENLEN_1_1, Duel, {runOfTwelve, dragon}, {}), "-26");
}

TEST_F(OutrightWinTest, TheRoomInfoHidesTheWinnerBeforeTheResult) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  portal.QueuePresetDeal({CardNumbers(dragon), CardNumbers(runOfTwelve)}, /*leaderSeat=*/0);
  player.CreateRoom(MakeJoinInfo(stake, Point, /*maxPlayers=*/2));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  const auto table = player.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());
  EXPECT_EQ(table.room_player_infos_size(), 2);
  for (auto& seat : table.room_player_infos()) EXPECT_EQ(seat.rank(), 0);
}

}  // namespace
}  // namespace plazio
