// Rules for the tables of every game: who may play, who must leave, and what players pay.
#include "portal/table.h"

#include <deque>

#include "portal/tienlen_gambler_testing.h"
#include "protocol/OverUnderMiniGameProto.pb.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {
namespace {

struct AnyTable : TableTest {
  TienlenGambler player{*this, minh, "phone"};
  void Sit(const Common::JoinRoomInfo& wish) {
    player.Enter();
    player.Create(wish);
    player.OpenTable();
  }
  int64_t Gold(int64_t account) { return portal.server.accounts.Find(account)->gold; }
  Overunder::BettingStatus BetAll() {
    Overunder::MyBettingToS bet;
    bet.set_choose(Overunder::OVER);
    bet.set_bet_money(Gold(minh));
    return player.Ask<Overunder::MyBettingReply>(bet).status();
  }
  Common::UpdateSafeMoneyReply::eRetCode HideAll() {
    Common::CreateSafeMoneyServicePasswordRequest safe;
    safe.set_password("123456");
    player.Ask<Common::CreateSafeMoneyServicePasswordReply>(safe);
    Common::UpdateSafeMoneyRequest hide;
    hide.set_change_money(Gold(minh));
    return player.Ask<Common::UpdateSafeMoneyReply>(hide).ret_code();
  }
};

TEST_F(AnyTable, APlayerInAHandCannotMoveGoldAway) {
  player.isIdle = true;
  portal.AddPresetDeal({{2, 15}, {3}}, 1);  // The player is left with two cards.
  Sit(MakeJoinInfo(500, 1, 2));
  ASSERT_TRUE(Play([&] { return !player.hand.empty(); }));
  EXPECT_EQ(BetAll(), Overunder::FAIL);
  EXPECT_FALSE(portal.server.accounts.Move("gift", {{minh, -1}, {houseAccount, 1}}));
  EXPECT_TRUE(portal.server.accounts.Move("gift", {{minh, 1}, {houseAccount, -1}}))
      << "the player may still receive gold";
  ASSERT_TRUE(Play([&] { return player.finishedHands == 1; }));
  EXPECT_EQ(Gold(minh), welcomeGold + 1 - 500 * 6);
  EXPECT_EQ(BetAll(), Overunder::FAIL) << "the gold is at stake in the next hand too";
  EXPECT_EQ(HideAll(), Common::UpdateSafeMoneyReply::RET_FAIL);
  player.user->Send(Common::ExitRoomToS());
  EXPECT_EQ(HideAll(), Common::UpdateSafeMoneyReply::RET_OK);
}

TEST_F(AnyTable, APlayerCannotWinMoreThanTheyCouldLose) {
  portal.SetGold(minh, 500);
  portal.AddPresetDeal({{3}, {2, 15}}, 0);  // The opponent owes six stakes.
  player.isAutoReady = true;
  Sit(MakeJoinInfo(500, 1, 2));
  ASSERT_TRUE(Play([&] { return player.finishedHands == 1; }));
  EXPECT_EQ(Gold(minh), 1000);

  portal.SetGold(minh, 500);
  portal.AddPresetDeal({{12, 3, 16, 29, 42}, {4, 5, 40}}, 1);  // The player bombs a two, which ends the hand.
  bool hasBombed = false;
  player.user->AddListener<Tienlen::TurnResultToC>([&](auto&, auto turn) { hasBombed |= turn.has_bomb_info(); });
  ASSERT_TRUE(Play([&] { return player.finishedHands == 2; }));
  EXPECT_TRUE(hasBombed);
  EXPECT_EQ(Gold(minh), 1000) << "the limit is for the bomb and the hand together";
}

TEST_F(AnyTable, AKickedPlayerCannotCancelLeaving) {
  TienlenGambler guest(*this, lan, "tablet");
  Sit(MakeJoinInfo(100, 0, 2));
  guest.Enter();
  guest.Join("TIENLEN:FREE-1#8");
  guest.OpenTable();
  ASSERT_TRUE(Play([&] { return !guest.hand.empty(); }));
  int told = 0;
  guest.user->AddListener<Aiocommon::AIOKickOutToC>([&](auto&, auto) { ++told; });
  Aiocommon::AIOKickOutToS out;
  out.set_plazio_id_target("G" + std::to_string(lan));
  for (int i = 0; i < 3; ++i) player.user->Send(out);
  ASSERT_TRUE(Play([&] { return !guest.exitCodes.empty(); }));
  EXPECT_EQ(told, 1) << "each message would open another alert";
  guest.user->Send(Common::ExitRoomToS());
  EXPECT_TRUE(Play([&] { return guest.finishedHands == 1 && !portal.server.rooms->Of(lan); }));
}

TEST_F(AnyTable, APlayerWhoIsNeverReadyLosesTheSeat) {
  TienlenGambler silent(*this, lan, "tablet");
  for (int i = 0; i < 40; ++i) portal.AddPresetDeal({{2}, {3}}, 0);
  player.isAutoReady = true;
  player.Enter();
  player.Create(MakeJoinInfo(100, 0, 3));
  silent.Enter();
  silent.Join("TIENLEN:FREE-1#8");
  player.OpenTable();
  EXPECT_TRUE(Play([&] { return !portal.server.rooms->Of(lan); }, 70));
  EXPECT_GT(player.finishedHands, 1);

  silent.Join("TIENLEN:FREE-1#8");
  int late = -1;
  const auto isGone = [&] {
    if (portal.server.rooms->IsInHand(minh) && std::exchange(late, player.finishedHands) != player.finishedHands) {
      silent.user->Send(Aiocommon::AIOReadyGameToS());
    }
    return !portal.server.rooms->Of(lan);
  };
  EXPECT_TRUE(Play(isGone, 70)) << "being ready only after each hand has started does not count";
}

TEST_F(AnyTable, StrangersWhoAreNeverReadyCannotBlockAHand) {
  TienlenGambler one(*this, lan, "tablet"), two(*this, portal.MakeAccount("Tú"), "pad"),
      three(*this, portal.MakeAccount("Hà"), "old phone");
  player.Enter();
  player.Create(MakeJoinInfo(100, 0));
  for (TienlenGambler* idle : {&one, &two, &three}) idle->Enter();
  player.OpenTable();
  const auto plays = [&] {
    for (TienlenGambler* idle : {&one, &two, &three}) {
      if (!portal.server.rooms->Of(idle->account)) idle->Join("TIENLEN:FREE-1#8");  // joins again at once
    }
    return portal.server.rooms->IsInHand(minh);
  };
  EXPECT_TRUE(Play(plays, 100));
}

// The player is AFK: their app has reported that nobody touches the screen.
struct Away : AnyTable {
  TienlenGambler guest{*this, lan, "tablet"};
  void IsAway(TienlenGambler& one, bool isAway) {
    Tienlen::TienLenTimeOutExitToS away;
    away.set_istimeoutexit(isAway);
    one.user->Send(away);
    DeliverAllMessages();
  }
  void PlayOne(const std::string& channel) {  // Starts one hand. Nobody has said that they are ready for the next one.
    portal.AddPresetDeal({{2}, {3}}, 0);
    player.Enter(channel);
    player.Create(MakeJoinInfo(100, 0, 3));
    guest.Enter(channel);
    guest.Join("TIENLEN:" + channel + "#1");
    guest.OpenTable();
    player.OpenTable();
    player.user->Send(Aiocommon::AIOStartGameToS());
    ASSERT_TRUE(Play([&] { return portal.server.rooms->IsInHand(minh) && portal.server.rooms->IsInHand(lan); }));
  }
  bool IsHere(int64_t account) { return bool(portal.server.rooms->Of(account)); }
};

TEST_F(Away, APlayerBackBeforeTheNextHandPlaysIt) {
  PlayOne("FRIEND-1");
  IsAway(guest, true);
  ASSERT_TRUE(Play([&] { return guest.finishedHands == 1; }));
  EXPECT_TRUE(IsHere(lan));
  IsAway(guest, false);
  for (TienlenGambler* one : {&player, &guest}) one->user->Send(Aiocommon::AIOReadyGameToS());
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_TRUE(Play([&] { return portal.server.rooms->IsInHand(lan); }, 5));
}

TEST_F(Away, TheNextHandStartsWithoutAnAfkBoss) {
  PlayOne("FRIEND-1");
  TienlenGambler third(*this, portal.MakeAccount("Tú"), "phone of Tú");
  third.Enter("FRIEND-1");
  third.Join("TIENLEN:FRIEND-1#1");
  third.OpenTable();
  IsAway(player, true);  // the boss
  ASSERT_TRUE(Play([&] { return guest.finishedHands == 1; }));
  third.isAutoReady = guest.isAutoReady = true;
  for (TienlenGambler* one : {&player, &guest, &third}) one->user->Send(Aiocommon::AIOReadyGameToS());
  EXPECT_TRUE(Play([&] { return portal.server.rooms->IsInHand(lan); }, 8));
  EXPECT_FALSE(IsHere(minh));
}

TEST_F(Away, AnAfkNewcomerDoesNotDelayTheHand) {
  player.Enter();
  player.Create(MakeJoinInfo(100, 0));
  player.OpenTable();
  guest.Enter();
  guest.Join("TIENLEN:FREE-1#8");
  IsAway(guest, true);
  ASSERT_TRUE(Play([&] { return !IsHere(lan); }, 40));
  EXPECT_TRUE(portal.server.rooms->IsInHand(minh)) << "otherwise one AFK newcomer after another could delay the hand";
}

TEST_F(Away, AnAfkPlayerKeepsTheSeatForAMinute) {
  PlayOne("FRIEND-1");
  IsAway(guest, true);
  player.user->Send(Common::ExitRoomToS());
  ASSERT_TRUE(Play([&] { return guest.finishedHands == 1; }));
  guest.user->Send(Aiocommon::AIOReadyGameToS());
  EXPECT_FALSE(Play([&] { return !IsHere(lan); }, 55));
  EXPECT_TRUE(Play([&] { return !IsHere(lan); }, 6));
}

struct Visitor final : Gambler {  // a player of any game who only comes and goes
  using Gambler::Gambler;
  void OpenTable() override {
    user->Send(Aiocommon::AIORoomInfoRequest());
    user->Send(Aiocommon::AIOReadyGameToS());
  }
  std::string ClientSnapshot() const override { return {}; }
  std::string TableSnapshot(Table&) override { return {}; }
};

TEST_F(TableTest, PausingTheAppRepeatedlyCannotBlockAHand) {
  for (const TableKind& kind : TableKind::All()) {
    for (int sleepers = 1; sleepers <= 2 && sleepers < kind.maxPlayers; ++sleepers) {
      std::deque<Visitor> players;  // The last player never pauses.
      for (int i = 0; i <= sleepers; ++i) {
        const std::string name = FindGame(kind.game)->channelPrefix + std::to_string(10 * sleepers + i);
        Visitor& player = players.emplace_back(*this, portal.MakeAccount(name), name, kind.game);
        player.Enter("FRIEND-1");
        i ? player.Join(portal.server.rooms->Of(players[0].account).room->Id())
          : player.Create(MakeJoinInfo(100, kind.roomTypes.back(), sleepers + 1));
      }
      players.back().OpenTable();
      const auto plays = [&] { return portal.server.rooms->IsInHand(players.back().account); };
      for (int i = 0; i < 100 && !plays(); ++i) {
        Visitor& sleeper = players[i % sleepers];
        sleeper.OpenTable();
        // A single player opens the table and pauses at once.
        if (sleepers == 1 || !Play(plays, 0.4)) sleeper.PauseApp();
        Play(plays, 0.4);
      }
      EXPECT_TRUE(plays()) << players.back().runId;
    }
  }
}

TEST_F(AnyTable, LeavingAndReturningRepeatedlyCannotBlockAHand) {
  Visitor rival(*this, lan, "tablet");
  rival.Enter();
  Sit(MakeJoinInfo(100, 0, 2));
  const std::string room = portal.server.rooms->Of(minh).room->Id();
  const auto plays = [&] { return portal.server.rooms->IsInHand(minh); };
  rival.Join(room);
  for (int i = 0; i < 3 && !Play(plays, 25); ++i) {
    rival.OpenTable();
    rival.user->Send(Common::ExitRoomToS());
    rival.Join(room);
  }
  EXPECT_TRUE(Play(plays, 10));
}

TEST_F(AnyTable, AReturningPlayerAmongBotsDecidesWhenToStart) {
  Sit(MakeJoinInfo(100, 0));
  Play([] { return false; }, 10);
  player.PauseApp();
  Play([] { return false; }, 40);
  player.OpenTable();
  EXPECT_FALSE(Play([&] { return portal.server.rooms->IsInHand(minh); }, 20))
      << "nobody else waits, so the hand must not start by itself";
}

TEST_F(AnyTable, APlayerLeftAloneDecidesWhenToStart) {
  TienlenGambler guest(*this, lan, "tablet");
  Sit(MakeJoinInfo(100, 0, 2));
  guest.Enter();
  guest.Join("TIENLEN:FREE-1#8");
  guest.OpenTable();
  ASSERT_FALSE(Play([&] { return portal.server.rooms->IsInHand(lan); }, 25)) << "the boss may take some time to start";
  player.user->Send(Common::ExitRoomToS());
  EXPECT_FALSE(Play([&] { return portal.server.rooms->IsInHand(lan); }, 20))
      << "the remaining player may want to leave too";
}

TEST_F(AnyTable, AHandThatFailsToBeginIsTriedAgain) {
  portal.AddPresetDeal({{2, 15}}, 0);  // cards for one player only, although two play
  Sit(MakeJoinInfo(100, 1, 2));
  EXPECT_TRUE(Play([&] { return !player.hand.empty(); }));
  expectedErrors = portal.Errors();
  EXPECT_EQ(expectedErrors.size(), 1);
}

TEST_F(AnyTable, StartingAHandAlsoMakesTheBossReady) {
  TienlenGambler guest(*this, lan, "tablet");
  player.Enter();
  player.Create(MakeJoinInfo(100, 0, 2));
  guest.Enter();
  guest.Join("TIENLEN:FREE-1#8");
  guest.OpenTable();
  player.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());  // The boss has not said that they are ready.
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_TRUE(Play([&] { return portal.server.rooms->IsInHand(minh) && portal.server.rooms->IsInHand(lan); }, 1));
}

TEST_F(AnyTable, AStartRequestWaitsUntilBotsHaveJoined) {
  Sit(MakeJoinInfo(100, 0));
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_TRUE(Play([&] { return portal.server.rooms->IsInHand(minh); }, 1));
  EXPECT_TRUE(portal.server.rooms->Of(minh).room->IsFull());
}

TEST_F(AnyTable, AStartRequestWaitsUntilEveryoneHasOpenedTheTable) {
  TienlenGambler guest(*this, lan, "tablet");
  player.Enter("FRIEND-1");
  player.Create(MakeJoinInfo(100, 0, 2));
  player.OpenTable();
  guest.Enter("FRIEND-1");
  guest.Join("TIENLEN:FRIEND-1#1");
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(Play([&] { return portal.server.rooms->IsInHand(minh); }, 5));
  guest.OpenTable();
  EXPECT_TRUE(Play([&] { return portal.server.rooms->IsInHand(minh) && portal.server.rooms->IsInHand(lan); }, 0.5));
}

TEST_F(AnyTable, AReturningPlayerIsReadyOnlyAfterSeeingTheResult) {
  player.isIdle = true;
  portal.AddPresetDeal({{2}, {3}}, 1);
  Sit(MakeJoinInfo(100, 1, 2));
  ASSERT_TRUE(Play([&] { return !player.hand.empty(); }));
  player.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());
  ASSERT_TRUE(Play([&] { return player.finishedHands == 1; }));
  for (bool isReady : {false, true}) {  // The first message only confirms that the table is open.
    player.user->Send(Aiocommon::AIOReadyGameToS());
    DeliverAllMessages();
    EXPECT_EQ((*portal.server.rooms->Of(minh)).isReady, isReady);
  }
}

TEST_F(AnyTable, AStartRequestWaitsUntilASlowPlayerIsReady) {
  TienlenGambler guest(*this, lan, "tablet"), slow(*this, portal.MakeAccount("Tú"), "old phone");
  player.isIdle = guest.isIdle = slow.isIdle = true;
  for (TienlenGambler* one : {&player, &guest, &slow}) one->Enter("FRIEND-1");
  player.Create(MakeJoinInfo(100, 0, 3));
  for (TienlenGambler* one : {&slow, &guest}) one->Join("TIENLEN:FRIEND-1#1");
  player.OpenTable();
  guest.OpenTable();
  slow.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(Play([&] { return portal.server.rooms->IsInHand(minh); }, 1));
  slow.user->Send(Aiocommon::AIOReadyGameToS());
  EXPECT_TRUE(Play([&] { return portal.server.rooms->IsInHand(minh); }, 0.5));
  EXPECT_TRUE(portal.server.rooms->IsInHand(slow.account));
}

TEST_F(AnyTable, AQuickStartWaitsForPlayersStillReadingTheResult) {
  TienlenGambler reader(*this, lan, "tablet");
  portal.AddPresetDeal({{2}, {3}, {4}}, 0);
  player.Enter();
  player.Create(MakeJoinInfo(100, 0, 3));  // with a bot, which is always ready
  reader.Enter();
  reader.Join("TIENLEN:FREE-1#8");
  player.OpenTable();
  reader.OpenTable();
  ASSERT_TRUE(Play([&] { return reader.finishedHands == 1; }));
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(Play([&] { return portal.server.rooms->IsInHand(minh); }, 6));
  reader.user->Send(Aiocommon::AIOReadyGameToS());
  ASSERT_TRUE(Play([&] { return portal.server.rooms->IsInHand(minh); }, 1));
  EXPECT_TRUE(portal.server.rooms->IsInHand(lan));
}

TEST_F(AnyTable, AReturningPlayerDoesNotPickACardAgain) {
  int picks = 0;
  bool isOver = false;
  player.user->AddListener<Tienlen::SelectTurnCardToC>([&](auto&, const auto& pick) {
    const auto& cards = pick.suncardinfos();  // After picking a card, the player only sees the cards.
    picks += !std::ranges::count(cards, player.seat, &Tienlen::SunSelectCardInfo::select_seat_index);
  });
  player.user->AddListener<Tienlen::SelectTurnCardResultToC>([&](auto&, auto) { isOver = true; });
  Sit(MakeJoinInfo(100, 0));
  ASSERT_TRUE(Play([&] { return isOver; }));
  player.Reconnect();
  player.OpenTable();
  ASSERT_TRUE(Play([&] { return !player.hand.empty(); }));
  EXPECT_EQ(picks, 1);
}

}  // namespace
}  // namespace plazio
