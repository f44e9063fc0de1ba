#include "portal/tienlen_gambler_testing.h"

namespace plazio {
namespace {

using enum TienlenRoomType;
using TienlenHandTest = TableTest;

TEST_F(TienlenHandTest, HandsOfAllTypesKeepTheSumOfGold) {
  for (TienlenRoomType type : {Ranking, Point, Winner}) {
    portal.SetGoldSilently(minh, 100000);
    portal.SetGoldSilently(lan, 100000);
    TienlenGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
    one.EnterChannel();
    two.EnterChannel();
    one.CreateRoom(MakeJoinInfo(500, int(type)));  // Two bots join.
    one.SendTableOpened();
    two.JoinRoom(one.RoomId());
    two.SendTableOpened();
    for (size_t hands = 1; hands <= 4; ++hands) {
      ASSERT_TRUE(TryRunUntil([&] { return one.results.size() == hands && two.results.size() == hands; })) << int(type);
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
    EXPECT_TRUE(TryRunUntil([&] {
      return !portal.server.FindSession(minh)->location.roomNo && !portal.server.FindSession(lan)->location.roomNo;
    }));
  }
}

TEST_F(TienlenHandTest, TheHighestPickedCardLeadsTheFirstHand) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  int hiddenCards = 0, leader = -1;
  bool isRefused = false;          // the server refused a card that was taken
  std::map<int, int> pickedCards;  // by seat
  player.user->AddListener<Tienlen::SelectTurnCardToC>([&](auto&, Tienlen::SelectTurnCardToC pick) {
    for (auto& card : pick.suncardinfos()) hiddenCards += card.card() == -1;
    EXPECT_EQ(pick.seat_indexes_size(), 4);
  });
  player.user->AddListener<Tienlen::SelectCardToC>([&](auto&, Tienlen::SelectCardToC card) {
    if (card.ret_code()) {
      isRefused = true;
      return;
    }
    pickedCards[card.selectinfo().select_seat_index()] = card.selectinfo().card();
    if (pickedCards.size() > 1) return;
    Tienlen::SelectCardToS samePick;  // The player picks the card that the first bot took.
    samePick.set_card_index(card.selectinfo().card_index());
    player.user->Send(samePick);
  });
  player.user->AddListener<Tienlen::SelectTurnCardResultToC>(
      [&](auto&, auto result) { leader = result.boss_seat_index(); });
  player.CreateRoom(MakeJoinInfo(100, int(Ranking)));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return leader >= 0; }));
  EXPECT_EQ(hiddenCards, 10) << "the players could not pick from ten cards";
  EXPECT_TRUE(isRefused);
  ASSERT_EQ(pickedCards.size(), 4u);  // The server picked for the player.
  const CardData leaderCard(pickedCards[leader]);
  for (auto [seat, card] : pickedCards) {
    const bool isAboveLeaderCard = SortTienlenCard(leaderCard, CardData(card));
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
  portal.QueuePresetDeal({CardNumbers("3h 3d 5c"), CardNumbers("4h 6s")}, 0);
  player.CreateRoom(MakeJoinInfo(100, int(Point), 2));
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
  const int before = turnNotices;
  player.ThrowCards(CardNumbers("5c"));
  ASSERT_TRUE(TryRunUntil([&] { return turnNotices > before; }));  // The opponent played the six.
  player.ThrowCards({});  // The player passes, and the opponent plays the last card.
  ASSERT_TRUE(TryRunUntil([&] { return !player.results.empty(); }));
  // The player is left with the two threes, and pays three stakes for each.
  EXPECT_EQ(portal.GoldOf(minh), welcomeGold - 100 * (3 + 3));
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
      {CardNumbers("3h 3d 4h 4d 5h 5d 6h 6d 7h"), CardNumbers("8h 10h Qh 9d"), CardNumbers("9h Jh Kh 10d")}, 0);
  player.CreateRoom(MakeJoinInfo(100, int(Winner), 3));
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
    constexpr int64_t goldBefore = 100'000, stake = 100;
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
    portal.QueuePresetDeal({CardNumbers(hands[0]), CardNumbers(hands[1])}, 0, ParseToInt(mission));
    one.CreateRoom(MakeJoinInfo(stake, int(type), 2));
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
    EXPECT_TRUE(
        TryRunUntil([&] { return !portal.server.rooms->FindSeat(minh) && !portal.server.rooms->FindSeat(lan); }, 60s));
    return report + std::to_string(won / stake);
  }
};

TEST_F(PriceTest, ABombCostsExtraAndTheLastBomberIsPaidForAll) {
  // Four fours bomb a red two, and four fives bomb the fours: 2 + 4 stakes for the bombs, and 1 for the hand.
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"2h 5h 5d 5c 5s 6h", "4h 4d 4c 4s 7h 8h"},
                     {"2h", "4h 4d 4c 4s", "5h 5d 5c 5s", "", "6h"}),
            "set x2 on 0, set x6 on 1, fired x6 on 1, 7");
  // The bomb also ends the hand, so it is paid immediately. A black two that is left over costs one more.
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"2s 2c 9h", "4h 4d 4c 4s"}, {"2s", "4h 4d 4c 4s"}), "fired x1 on 0, -3");
}

TEST_F(PriceTest, RemainingCardsAndMissionsChangeThePrice) {
  // One stake for the hand, and two for each red two that is left over.
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"3h", "4h 2h 2d"}, {"3h"}), "5");
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"3h 3d", "4h 5h"}, {"3h 3d"}, MissionType::OnePair), "mission 0, 2");
  EXPECT_EQ(PlayHand(Common::TIENLEN_1_1, Duel, {"3h", "4h 5h 6h"}, {"3h"}),
            "3");  // one stake for each remaining card
  // The loser has four cards left, among them the lowest card and a two. Each of these two doubles the price, and so
  // does the winner's mission.
  EXPECT_EQ(PlayHand(Common::TIENLEN_1_1, Duel, {"3h", "4h 5h 3s 2s"}, {"3h"}, MissionType::Win), "32");
  // The loser played no card. A two-player table doubles the price of the 13 cards: 13 * 2. Other tables add a penalty
  // of two stakes: 1 + 2.
  const std::string unplayedHand = "4h 5h 6h 7h 8h 9h 4d 8d 10d Qd 4c 8c 10c";
  EXPECT_EQ(PlayHand(Common::TIENLEN_1_1, Duel, {"3h", unplayedHand}, {"3h"}), "26");
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"3h", unplayedHand}, {"3h"}), "3");
  // The loser also has two red twos, for which other tables add four stakes: 1 + 2 + 4. A two-player table multiplies
  // by one more than that: 13 * 2 * 5.
  const std::string unplayedWithTwos = "2h 2d 6h 7h 8h 9h 4d 8d 10d Qd 4c 8c 10c";
  EXPECT_EQ(PlayHand(Common::TIENLEN_1_1, Duel, {"3h", unplayedWithTwos}, {"3h"}), "130");
  EXPECT_EQ(PlayHand(Common::TIENLEN, Winner, {"3h", unplayedWithTwos}, {"3h"}), "7");
}

TEST_F(PriceTest, FourPlayersPayWhatTheHelpShows) {
  const struct {
    TienlenRoomType type;
    std::string secondHand;               // the other players hold one card each, in rising order
    std::vector<int64_t> changeInStakes;  // the winner's first, then in order of rank
  } cases[] = {{Ranking, "4h", {2, 1, -1, -2}},
               {Winner, "4h", {3, -1, -1, -1}},
               // Each card costs its rank, and a two 15. So the second hand costs 4 + 12 + 15 = 31.
               {Point, "4h Qd 2c", {42, -5, -6, -31}}};
  constexpr int64_t stake = 100;
  TienlenGambler player(*this, minh, "phone");
  for (const auto& [type, secondHand, changeInStakes] : cases) {
    player.EnterChannel();
    player.results.clear();
    portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers(secondHand), CardNumbers("5h"), CardNumbers("6h")}, 0);
    player.CreateRoom(MakeJoinInfo(stake, int(type)));
    player.SendTableOpened();
    ASSERT_TRUE(TryRunUntil([&] { return !player.results.empty(); }));
    std::vector<int64_t> won;
    for (auto& info : player.results[0].game_result_infos()) won.push_back(info.change_money() / stake);
    EXPECT_EQ(won, changeInStakes) << int(type);
    player.user->Send(Common::ExitRoomToS());
    ASSERT_TRUE(TryRunUntil([&] { return !portal.server.rooms->FindSeat(minh); }));
  }
}

TEST_F(PriceTest, SomeHandsWinOutright) {
  // A dragon has all thirteen ranks and wins 26 stakes. The other hand has a run of twelve, which is worth less.
  const std::string dragon = "3h 4h 5h 6h 7h 8h 9h 10h Jh Qh Kh Ah 2h",
                    runOfTwelve = "3d 4d 5d 6d 7d 8d 9d 10d Jd Qd Kd Ad Ac";
  for (auto [game, type] : {std::pair{Common::TIENLEN, Point}, std::pair{Common::TIENLEN_1_1, Duel}}) {
    EXPECT_EQ(PlayHand(game, type, {runOfTwelve, dragon}, {}), "-26");
  }
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  portal.QueuePresetDeal({CardNumbers(dragon), CardNumbers(runOfTwelve)}, 0);
  player.CreateRoom(MakeJoinInfo(100, int(Point), 2));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  const auto table = player.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());
  for (auto& seat : table.room_player_infos()) EXPECT_EQ(seat.rank(), 0) << "a player had a rank before the result";
}

}  // namespace
}  // namespace plazio
