// Rummy at the portal's table, with players who steal every discard that they can.
#include "portal/rummy_gambler_testing.h"
#include "protocol/card_text.h"

namespace plazio {
namespace {

TEST_F(TableTest, ARummyTableContinuesThroughAllDisruptions) {
  RummyGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
  int stolen = 0, laidOff = 0, rummies = 0;  // by bots; the test's players never lay off or declare rummy
  one.user->AddListener<Kimbo::RummyPlayerStealCardNoti>(
      [&](auto&, auto notice) { stolen += notice.thiefid().starts_with('B'); });
  one.user->AddListener<Kimbo::RummyPlayerLayOffNoti>([&](auto&, auto) { ++laidOff; });
  one.user->AddListener<Kimbo::RummyPlayerRummyNoti>([&](auto&, auto) { ++rummies; });
  for (int type = 0; type < 4; ++type) PlayWithDisruptions(one, two, MakeJoinInfo(100, type), 5 * (type + 1));
  for (int hands = 25; hands < 200 && !(stolen && laidOff && rummies); hands += 5) {  // a rummy is rare
    PlayWithDisruptions(one, two, MakeJoinInfo(100, 0), hands);
  }
  EXPECT_GT(stolen, 0);
  EXPECT_GT(laidOff, 0);
  EXPECT_GT(rummies, 0);
}

// Clients assume that all seated players are in the hand. With that number they compute when melds can be laid down,
// and whose discard can be stolen.
TEST_F(TableTest, ARummyPlayerWhoMissesTheDealAppearsAfterwards) {
  RummyGambler one(*this, minh, "one"), two(*this, lan, "two"), late(*this, portal.MakeAccount("Tú"), "late");
  one.isPlayedByTest = two.isPlayedByTest = true;
  for (RummyGambler* player : {&one, &two, &late}) player->EnterChannel("FRIEND-1");  // without bots
  one.CreateRoom(MakeJoinInfo(100, 0, 3));
  late.JoinRoom("KIMBO:FRIEND-1#1");
  late.CloseSocket();
  two.JoinRoom("KIMBO:FRIEND-1#1");
  ASSERT_TRUE(RunUntil([&] { return !one.hand.cards.empty() && !two.hand.cards.empty(); }, 60));
  EXPECT_EQ(one.drawPileSize, 7);
  EXPECT_EQ(two.drawPileSize, 7);
  EXPECT_TRUE(RunUntil([&] { return one.takenSeats == std::set{0, 1, 2}; }, 1));
}

TEST_F(TableTest, TheFirstRummyHandWaitsForInvitedPlayers) {
  for (const std::string password : {"", "1234"}) {
    SCOPED_TRACE(password);
    const auto account = [&](const std::string& name) { return portal.MakeAccount(name + password); };
    RummyGambler one(*this, account("Mai"), "one" + password), two(*this, account("Vy"), "two" + password),
        three(*this, account("Long"), "three" + password);
    for (RummyGambler* player : {&one, &two, &three}) player->EnterChannel(password.empty() ? "FRIEND-1" : "FREE-1");
    one.CreateRoom(MakeJoinInfo(100, 0, 4, password));
    const std::string room = portal.server.rooms->FindSeat(one.account).room->Id();
    two.JoinRoom(room, password);
    EXPECT_FALSE(RunUntil([&] { return portal.server.rooms->IsInHand(one.account); }, 15));
    three.JoinRoom(room, password);
    DeliverAllMessages();
    one.user->Send(Kimbo::RummyStartGameReq());
    EXPECT_TRUE(RunUntil([&] { return portal.server.rooms->IsInHand(three.account); }, 5))
        << "the boss can start the hand earlier";
  }
}

// Two players who never act.
struct RummyForTwo : TableTest {
  RummyForTwo() {
    one.isPlayedByTest = two.isPlayedByTest = true;
    one.EnterChannel("FRIEND-1");
    two.EnterChannel("FRIEND-1");
    one.CreateRoom(MakeJoinInfo(100, 0, 2));
    two.JoinRoom("KIMBO:FRIEND-1#1");
  }
  bool HasHandStarted() const { return !one.turnPlazioId.empty() && !two.turnPlazioId.empty(); }
  RummyGambler& PlayerOnTurn() { return one.turnPlazioId == one.ownPlazioId ? one : two; }

  RummyGambler one{*this, minh, "one"}, two{*this, lan, "two"};
};

TEST_F(RummyForTwo, ARequestOutOfTurnOnlyAffectsItsSender) {
  const auto sendReadyAndCheckStart = [&] {  // the player reports again and again that they are ready
    two.user->Send(Aiocommon::AIOReadyGameToS());
    return HasHandStarted();
  };
  ASSERT_TRUE(RunUntil(sendReadyAndCheckStart, 8));
  RummyGambler &first = PlayerOnTurn(), &other = &first == &one ? two : one;
  int notices = 0;
  first.user->AddListener<Kimbo::RummyPlayerNextTurnNoti>([&](auto&, auto) { ++notices; });
  other.turnPlazioId.clear();
  other.user->Send(Kimbo::RummyUserDrawCardReq());
  EXPECT_TRUE(RunUntil([&] { return other.turnPlazioId == first.ownPlazioId; }, 1))
      << "the sender is told whose turn it is";
  EXPECT_EQ(notices, 0);
}

TEST_F(RummyForTwo, RummyIsDeclaredEvenIfTheTurnTimesOut) {
  ASSERT_TRUE(RunUntil([&] { return HasHandStarted(); }, 60));
  const auto& table = dynamic_cast<RummyTable&>(*portal.server.rooms->FindSeat(minh).room->table);
  auto& game = const_cast<RummyGame&>(table.Game());
  const int seat = game.turnSeat;
  const auto cards = ReadCards("2c 3c 4c 7d 7h 7s Jc Qc Kc 9h");
  game.hands[seat].cards = {cards.begin(), cards.end()};
  EXPECT_TRUE(RunUntil([&] { return game.rummySeat == seat; }, 30))
      << "otherwise a card of the rummy would be discarded";
}

TEST_F(RummyForTwo, AnAbsentPlayerGetsFullTimeForOneTurnOnly) {
  ASSERT_TRUE(RunUntil([&] { return HasHandStarted(); }, 60));
  RummyGambler &first = PlayerOnTurn(), &gone = &first == &one ? two : one;
  const auto& table = dynamic_cast<RummyTable&>(*portal.server.rooms->FindSeat(minh).room->table);
  const auto isFirstOnTurn = [&] { return table.PlazioIdOnTurn() == first.ownPlazioId; };
  gone.PauseApp();  // but keeps the connection
  Kimbo::RummyUserDiscardReq discard;
  *discard.mutable_card() = first.hand.cards[0];
  first.user->Send(discard);
  ASSERT_TRUE(RunUntil([&] { return !isFirstOnTurn(); }, 1));
  EXPECT_FALSE(RunUntil(isFirstOnTurn, 14)) << "the player may still come back";
  EXPECT_TRUE(RunUntil(isFirstOnTurn, 5));
  ASSERT_TRUE(RunUntil([&] { return !isFirstOnTurn(); }, 40));
  portal.Disconnect(gone.account);  // a paused app loses its connection after some time
  EXPECT_TRUE(RunUntil(isFirstOnTurn, 7)) << "a paused app does not reconnect";
  first.CloseSocket();
  EXPECT_FALSE(RunUntil([&] { return !isFirstOnTurn(); }, 30))
      << "a player who disconnects during the turn has the full time";
}

TEST_F(RummyForTwo, TheClockShowsTheTimeLeftInTheTurn) {
  int remainingMs = 0;
  one.user->AddListener<Kimbo::RummyPlayerNextTurnNoti>(
      [&](auto&, auto notice) { remainingMs = notice.remainturnduration(); });
  const auto shows = [&](int seconds) { return [&, seconds] { return std::abs(remainingMs - 1000 * seconds) < 200; }; };
  ASSERT_TRUE(RunUntil([&] { return HasHandStarted(); }, 60));
  EXPECT_TRUE(RunUntil(shows(3 + 20), 1)) << remainingMs << ": dealing the cards takes time too";
  RummyGambler &first = PlayerOnTurn(), &other = &first == &one ? two : one;
  Kimbo::KimboTimeOutExitToS afk, back;
  afk.set_istimeoutexit(true);
  other.user->Send(afk);
  Kimbo::RummyUserDiscardReq discard;
  *discard.mutable_card() = first.hand.cards[0];
  first.user->Send(discard);
  EXPECT_TRUE(RunUntil(shows(3), 1)) << remainingMs << ": an AFK player has less time";
  other.user->Send(back);
  EXPECT_TRUE(RunUntil(shows(15), 1)) << remainingMs;
  other.user->Send(Kimbo::RummyUserDrawCardReq());
  EXPECT_TRUE(RunUntil(shows(20), 1)) << remainingMs;
}

TEST_F(RummyForTwo, APlayerWhoReturnedAndDisconnectsAgainHasFullTime) {
  ASSERT_TRUE(RunUntil([&] { return HasHandStarted(); }, 60));
  RummyGambler &first = PlayerOnTurn(), &gone = &first == &one ? two : one;
  const auto& table = dynamic_cast<RummyTable&>(*portal.server.rooms->FindSeat(minh).room->table);
  const auto isFirstOnTurn = [&] { return table.PlazioIdOnTurn() == first.ownPlazioId; };
  portal.Disconnect(gone.account);
  Kimbo::RummyUserDiscardReq discard;
  *discard.mutable_card() = first.hand.cards[0];
  first.user->Send(discard);
  ASSERT_TRUE(RunUntil([&] { return !isFirstOnTurn(); }, 1));
  gone.Reconnect();
  gone.SendTableOpenedAndReady();
  RunFor(5);
  gone.user->Send(Kimbo::RummyUserDrawCardReq());
  RunFor(8);
  portal.Disconnect(gone.account);
  EXPECT_FALSE(RunUntil(isFirstOnTurn, 11)) << "the table would discard a card that the player did not choose";
  EXPECT_TRUE(RunUntil(isFirstOnTurn, 2));
}

}  // namespace
}  // namespace plazio
