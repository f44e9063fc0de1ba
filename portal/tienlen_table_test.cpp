#include "portal/tienlen_gambler_testing.h"

namespace plazio {
namespace {

using enum TienlenRoomType;
using TienlenHandTest = TableTest;

TEST_F(TienlenHandTest, HandsOfAllTypesKeepTheSumOfGold) {
  for (int type = 0; type < 3; ++type) {
    portal.SetGoldSilently(minh, 100000);
    portal.SetGoldSilently(lan, 100000);
    TienlenGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
    one.EnterChannel();
    two.EnterChannel();
    one.CreateRoom(MakeJoinInfo(500, type));
    one.SendTableOpenedAndReady();
    two.JoinRoom(one.RoomId());
    two.SendTableOpenedAndReady();
    for (size_t hands = 1; hands <= 4; ++hands) {
      ASSERT_TRUE(RunUntil([&] { return one.results.size() == hands && two.results.size() == hands; })) << type;
      int64_t sum = 0;
      for (auto& result : one.results.back().game_result_infos()) {
        sum += result.change_money();
        if (result.seat_index() == one.seat) {
          EXPECT_EQ(result.result_money(), portal.server.accounts.Find(minh)->gold);
        }
      }
      EXPECT_EQ(sum, 0);
      one.user->Send(Aiocommon::AIOReadyGameToS());
      two.user->Send(Aiocommon::AIOReadyGameToS());
    }
    one.user->Send(Common::ExitRoomToS());
    two.user->Send(Common::ExitRoomToS());
    EXPECT_TRUE(RunUntil([&] {
      return !portal.server.FindSession(minh)->location.roomNo && !portal.server.FindSession(lan)->location.roomNo;
    }));
  }
}

TEST_F(TienlenHandTest, TheHighestPickedCardLeadsTheFirstHand) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  int hiddenCards = 0, leader = -1;
  bool isRefused = false;
  std::map<int, int> picked;  // card by seat
  player.user->AddListener<Tienlen::SelectTurnCardToC>([&](auto&, Tienlen::SelectTurnCardToC pick) {
    for (auto& card : pick.suncardinfos()) hiddenCards += card.card() == -1;
    EXPECT_EQ(pick.seat_indexes_size(), 4);
  });
  player.user->AddListener<Tienlen::SelectCardToC>([&](auto&, Tienlen::SelectCardToC card) {
    if (card.ret_code()) {
      isRefused = true;
      return;
    }
    picked[card.selectinfo().select_seat_index()] = card.selectinfo().card();
    Tienlen::SelectCardToS same;  // The player picks the card that the first bot has taken.
    same.set_card_index(card.selectinfo().card_index());
    if (picked.size() == 1) player.user->Send(same);
  });
  player.user->AddListener<Tienlen::SelectTurnCardResultToC>(
      [&](auto&, auto result) { leader = result.boss_seat_index(); });
  player.CreateRoom(MakeJoinInfo(100, 0));
  player.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return leader >= 0; }));
  EXPECT_EQ(hiddenCards, 10);
  EXPECT_TRUE(isRefused);
  ASSERT_EQ(picked.size(), 4u);  // The server has picked for the player.
  for (auto [seat, card] : picked) EXPECT_FALSE(SortTienlenCard(CardData(picked[leader]), CardData(card)));
}

// Cards 0 to 12 are the hearts, beginning with the ace. Diamonds, clubs and spades follow.
TEST_F(TienlenHandTest, OnlyAllowedCardsCanBePlayed) {
  TienlenGambler player(*this, minh, "phone");
  player.isPlayedByTest = true;
  int turnNotices = 0;
  player.user->AddListener<Tienlen::NoticeTurnToC>(
      [&](auto&, auto turn) { turnNotices += turn.turn_seat_index() == player.seat; });
  player.EnterChannel();
  portal.QueuePresetDeal({{2, 15, 30}, {3, 44}}, 0);  // two threes and a five; a four and a six
  player.CreateRoom(MakeJoinInfo(100, int(Point), 2));
  player.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return turnNotices == 1; }));
  // The server refuses each of these plays, and sends the turn notice again.
  const std::initializer_list<int> wrong[] = {{99}, {-1}, {2, 2}, {2, 30}, {44}, {2, 15, 30}};
  for (auto& cards : wrong) {
    const int before = turnNotices;
    player.ThrowCards(cards);
    EXPECT_TRUE(RunUntil([&] { return turnNotices == before + 1; }, 5));
  }
  EXPECT_EQ(player.hand.size(), 3u);
  const int before = turnNotices;
  player.ThrowCards({30});
  ASSERT_TRUE(RunUntil([&] { return turnNotices > before; }));  // The opponent has played the six.
  player.ThrowCards({});
  ASSERT_TRUE(RunUntil([&] { return !player.results.empty(); }));
  // The player is left with the two threes, and pays three stakes for each.
  EXPECT_EQ(portal.server.accounts.Find(minh)->gold, welcomeGold - 100 * (3 + 3));
}

TEST_F(TienlenHandTest, APlayerWhoPassedMayReturnWithFourConsecutivePairs) {
  TienlenGambler player(*this, minh, "phone");
  player.isPlayedByTest = true;
  std::string turns;  // the seat of each turn, and "!" when the player returns to the round
  player.user->AddListener<Tienlen::NoticeTurnToC>(
      [&](auto&, auto turn) { turns += std::to_string(turn.turn_seat_index()); });
  player.user->AddListener<Tienlen::ResumedGameToC>([&](auto&, auto) { turns += '!'; });
  player.EnterChannel();
  portal.QueuePresetDeal({{2, 15, 3, 16, 4, 17, 5, 18, 6}, {7, 9, 11, 21}, {8, 10, 12, 22}}, 0);
  player.CreateRoom(MakeJoinInfo(100, int(Winner), 3));
  player.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return turns == "0"; }));
  player.ThrowCards({6});
  ASSERT_TRUE(RunUntil([&] { return turns == "0120"; }));
  player.ThrowCards({});
  ASSERT_TRUE(RunUntil([&] { return turns == "01201"; }));
  player.user->Send(Tienlen::ResumedGameToS());
  EXPECT_TRUE(RunUntil([&] { return turns == "01201!20"; })) << turns;
}

// ---- what players pay for a hand -------------------------------------------------------------------
struct PriceTest : TableTest {
  // Two players play the given cards in turn. Returns the missions and bombs that the server has reported, and then
  // what the first player has won, in stakes. Example: "mission 0, set x2 on 1, fired x2 on 1, 5".
  // "mission 0": the player at seat 0 has completed the mission.
  // "set x2 on 1": a bomb was thrown. The player at seat 1 will owe two stakes if no other bomb beats it.
  // "fired x2 on 1": the round has ended, and the player at seat 1 owes the two stakes.
  std::string PlayHandAndReport(Common::GameType game, TienlenRoomType type, std::vector<std::vector<int>> hands,
                                std::vector<std::initializer_list<int>> plays,
                                MissionType mission = MissionType::None) {
    TienlenGambler one(*this, minh, "phone", game), two(*this, lan, "tablet", game);
    portal.SetGoldSilently(minh, 100000);
    portal.SetGoldSilently(lan, 100000);
    one.isPlayedByTest = two.isPlayedByTest = true;
    std::string report;
    one.user->AddListener<Tienlen::TurnResultToC>([&](auto&, auto result) {
      if (result.mission_completer() >= 0) report += "mission " + std::to_string(result.mission_completer()) + ", ";
      if (result.isroundend()) {
        const auto& table = dynamic_cast<const TienlenTable&>(*portal.server.rooms->FindSeat(minh).room->table);
        EXPECT_EQ(table.ToRoomInfo(0).room_info().bomb_cards_size(), 0)
            << "a returning player sees the same as the others";
      }
      if (!result.has_bomb_info()) return;
      const auto& bomb = result.bomb_info();
      report += (bomb.bomb_sate() == 1 ? "set x" : "fired x") + std::to_string(bomb.multi()) + " on " +
                std::to_string(bomb.bomb_seat_index()) + ", ";
    });
    one.EnterChannel();
    two.EnterChannel();
    portal.QueuePresetDeal(hands, 0, ParseToInt(mission));
    one.CreateRoom(MakeJoinInfo(100, int(type), 2));
    two.JoinRoom(one.RoomId());
    one.SendTableOpenedAndReady();
    two.SendTableOpenedAndReady();
    for (auto& cards : plays) {
      TienlenGambler* player = nullptr;
      EXPECT_TRUE(RunUntil([&] {
        for (TienlenGambler* each : {&one, &two}) {
          if (each->turnSeat >= 0 && each->turnSeat == each->seat) player = each;
        }
        return player != nullptr;
      })) << report;
      if (player) player->ThrowCards(cards);
      one.turnSeat = two.turnSeat = -1;
    }
    EXPECT_TRUE(RunUntil([&] { return one.receivedHandResults == 1; })) << report;
    const auto won = portal.server.accounts.Find(minh)->gold - 100000;
    EXPECT_EQ(portal.server.accounts.Find(lan)->gold, 100000 - won);
    for (TienlenGambler* player : {&one, &two}) player->user->Send(Common::ExitRoomToS());
    EXPECT_TRUE(
        RunUntil([&] { return !portal.server.rooms->FindSeat(minh) && !portal.server.rooms->FindSeat(lan); }, 60));
    return report + std::to_string(won / 100);
  }
};

// Cards 0 to 12 are the hearts, beginning with the ace. Diamonds, clubs and spades follow.
TEST_F(PriceTest, ABombCostsExtraAndTheLastBomberIsPaidForAll) {
  // Four fours bomb a red two, and four fives bomb the fours: 2 + 4 stakes for the bombs, and 1 for the hand.
  EXPECT_EQ(PlayHandAndReport(Common::TIENLEN, Winner, {{1, 4, 17, 30, 43, 5}, {3, 16, 29, 42, 6, 7}},
                              {{1}, {3, 16, 29, 42}, {4, 17, 30, 43}, {}, {5}}),
            "set x2 on 0, set x6 on 1, fired x6 on 1, 7");
  // The bomb also ends the hand, so it is paid at once. A black two that is left over costs one more.
  EXPECT_EQ(PlayHandAndReport(Common::TIENLEN, Winner, {{40, 27, 8}, {3, 16, 29, 42}}, {{40}, {3, 16, 29, 42}}),
            "fired x1 on 0, -3");
}

TEST_F(PriceTest, RemainingCardsAndMissionsChangeThePrice) {
  EXPECT_EQ(PlayHandAndReport(Common::TIENLEN, Winner, {{2}, {3, 1, 14}}, {{2}}), "5");  // two red twos
  EXPECT_EQ(PlayHandAndReport(Common::TIENLEN, Winner, {{2, 15}, {3, 4}}, {{2, 15}}, MissionType::OnePair),
            "mission 0, 2");
  EXPECT_EQ(PlayHandAndReport(Common::TIENLEN_1_1, Duel, {{2}, {3, 4, 5}}, {{2}}),
            "3");  // one stake for each remaining card
  // The loser has four cards left, among them the lowest card and a two. Each of these two doubles the price, and so
  // does the winner's mission.
  EXPECT_EQ(PlayHandAndReport(Common::TIENLEN_1_1, Duel, {{2}, {3, 4, 41, 40}}, {{2}}, MissionType::Win), "32");
  // The loser has played no card. A table for two doubles the price of the 13 cards: 13 * 2. Other tables add a penalty
  // of two stakes: 1 + 2.
  const std::vector<int> unplayedHand{3, 4, 5, 6, 7, 8, 16, 20, 22, 24, 29, 33, 35};
  EXPECT_EQ(PlayHandAndReport(Common::TIENLEN_1_1, Duel, {{2}, unplayedHand}, {{2}}), "26");
  EXPECT_EQ(PlayHandAndReport(Common::TIENLEN, Winner, {{2}, unplayedHand}, {{2}}), "3");
  // The loser also has two red twos. A table for two multiplies the penalties: 13 * 2 * 5. Other
  // tables add them: 1 + 2 + 4.
  const std::vector<int> unplayedWithTwos{1, 14, 5, 6, 7, 8, 16, 20, 22, 24, 29, 33, 35};
  EXPECT_EQ(PlayHandAndReport(Common::TIENLEN_1_1, Duel, {{2}, unplayedWithTwos}, {{2}}), "130");
  EXPECT_EQ(PlayHandAndReport(Common::TIENLEN, Winner, {{2}, unplayedWithTwos}, {{2}}), "7");
}

TEST_F(PriceTest, FourPlayersPayWhatTheHelpShows) {
  const struct {
    TienlenRoomType type;
    std::vector<int> secondHand;          // the other players hold one card each, in rising order
    std::vector<int64_t> changeInStakes;  // the winner's first
  } cases[] = {{Ranking, {3}, {2, 1, -1, -2}}, {Winner, {3}, {3, -1, -1, -1}}, {Point, {3, 24, 27}, {42, -5, -6, -31}}};
  TienlenGambler player(*this, minh, "phone");
  for (const auto& [type, secondHand, changeInStakes] : cases) {
    player.EnterChannel();
    player.results.clear();
    portal.QueuePresetDeal({{2}, secondHand, {4}, {5}}, 0);
    player.CreateRoom(MakeJoinInfo(100, int(type)));
    player.SendTableOpenedAndReady();
    ASSERT_TRUE(RunUntil([&] { return !player.results.empty(); }));
    std::vector<int64_t> won;
    for (auto& info : player.results[0].game_result_infos()) won.push_back(info.change_money() / 100);
    EXPECT_EQ(won, changeInStakes) << int(type);
    player.user->Send(Common::ExitRoomToS());
    ASSERT_TRUE(RunUntil([&] { return !portal.server.rooms->FindSeat(minh); }));
  }
}

TEST_F(PriceTest, SomeHandsWinOutright) {
  // A dragon has all thirteen ranks. The other hand has a run of twelve, which is worth less.
  const std::vector<int> dragon{2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 0, 1},
      runOfTwelve{15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 13, 26};
  for (auto [game, type] : {std::pair{Common::TIENLEN, Point}, std::pair{Common::TIENLEN_1_1, Duel}}) {
    EXPECT_EQ(PlayHandAndReport(game, type, {runOfTwelve, dragon}, {}), "-26");
  }
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  portal.QueuePresetDeal({dragon, runOfTwelve}, 0);
  player.CreateRoom(MakeJoinInfo(100, int(Point), 2));
  player.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return !player.hand.empty(); }));
  const auto table = player.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());
  for (auto& seat : table.room_player_infos()) EXPECT_EQ(seat.rank(), 0) << "no player has a rank before the result";
}

}  // namespace
}  // namespace plazio
