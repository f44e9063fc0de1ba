// Rummy at the portal's table, with players who steal every discard that they can.
#include "portal/rummy_gambler_testing.h"
#include "protocol/card_text.h"

namespace plazio {
namespace {

constexpr int64_t stake = 100;
constexpr int missionsAndLayoffs = 0;  // type of a room; types 1 to 3 have only one of the two rules, or neither

TEST_F(TableTest, ARummyTableContinuesThroughAllDisruptions) {
  RummyGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
  int stolen = 0, laidOff = 0, rummies = 0;  // by bots; the test's players never lay off or declare rummy
  one.user->AddListener<Kimbo::RummyPlayerStealCardNoti>(
      [&](auto&, auto notice) { stolen += notice.thiefid().starts_with('B'); });
  one.user->AddListener<Kimbo::RummyPlayerLayOffNoti>([&](auto&, auto) { ++laidOff; });
  one.user->AddListener<Kimbo::RummyPlayerRummyNoti>([&](auto&, auto) { ++rummies; });
  int totalHands = 0;
  for (int type = 0; type < 4; ++type) {
    totalHands += 5;
    PlayWithDisruptions(one, two, MakeJoinInfo(stake, type), totalHands);
  }
  // A rummy is rare, so the players continue until all three have happened.
  while (totalHands < 195 && !(stolen && laidOff && rummies)) {
    totalHands += 5;
    PlayWithDisruptions(one, two, MakeJoinInfo(stake, missionsAndLayoffs), totalHands);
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
  one.CreateRoom(MakeJoinInfo(stake, missionsAndLayoffs, 3));
  const std::string room = one.RoomId();
  late.JoinRoom(room);
  late.CloseSocket();
  two.JoinRoom(room);
  ASSERT_TRUE(RunUntil([&] { return !one.hand.cards.empty() && !two.hand.cards.empty(); }, 60));
  constexpr int drawPileForTwo = 2 * 4 - 1;  // four draws for each player; the first one is already dealt
  EXPECT_EQ(one.drawPileSize, drawPileForTwo);
  EXPECT_EQ(two.drawPileSize, drawPileForTwo);
  EXPECT_TRUE(RunUntil([&] { return one.takenSeats == std::set{0, 1, 2}; }, 1)) << "the late player did not appear";
}

TEST_F(TableTest, TheFirstRummyHandWaitsForInvitedPlayers) {
  // Players are invited to rooms among friends, and to rooms with a password.
  for (const std::string password : {"", "1234"}) {
    SCOPED_TRACE(password);
    const auto account = [&](const std::string& name) { return portal.MakeAccount(name + password); };
    RummyGambler one(*this, account("Mai"), "one" + password), two(*this, account("Vy"), "two" + password),
        three(*this, account("Long"), "three" + password);
    for (RummyGambler* player : {&one, &two, &three}) player->EnterChannel(password.empty() ? "FRIEND-1" : "FREE-1");
    one.CreateRoom(MakeJoinInfo(stake, missionsAndLayoffs, 4, password));
    const std::string room = one.RoomId();
    two.JoinRoom(room, password);
    EXPECT_FALSE(RunUntil([&] { return portal.server.rooms->IsInHand(one.account); }, 15))
        << "the hand started before the invited player came";
    three.JoinRoom(room, password);
    DeliverAllMessages();
    one.user->Send(Kimbo::RummyStartGameReq());
    EXPECT_TRUE(RunUntil([&] { return portal.server.rooms->IsInHand(three.account); }, 5))
        << "the boss could not start the hand earlier";
  }
}

// Two players who only do what the test tells them.
struct RummyForTwo : TableTest {
  RummyForTwo() {
    one.isPlayedByTest = two.isPlayedByTest = true;
    one.EnterChannel("FRIEND-1");
    two.EnterChannel("FRIEND-1");
    one.CreateRoom(MakeJoinInfo(stake, missionsAndLayoffs, 2));
    two.JoinRoom(one.RoomId());
  }
  bool HasHandStarted() const { return !one.turnPlazioId.empty() && !two.turnPlazioId.empty(); }
  // Only valid when HasHandStarted returns true.
  RummyGambler& PlayerOnTurn() { return one.turnPlazioId == one.ownPlazioId ? one : two; }
  RummyTable& TableOfBoth() { return dynamic_cast<RummyTable&>(*portal.server.rooms->FindSeat(minh).room->table); }
  static void DiscardFirstCard(RummyGambler& player) {
    Kimbo::RummyUserDiscardReq discard;
    *discard.mutable_card() = player.hand.cards[0];
    player.user->Send(discard);
  }

  // A turn has two steps: the player draws or steals a card, then discards one. The first turn of a hand only has the
  // second step.
  static constexpr int drawSeconds = 15, discardSeconds = 20;
  static constexpr int absentPlayerStepSeconds = 3;

  RummyGambler one{*this, minh, "one"}, two{*this, lan, "two"};
};

TEST_F(RummyForTwo, ARequestOutOfTurnOnlyAffectsItsSender) {
  const auto sendReadyAndCheckStart = [&] {  // the player repeatedly reports that they are ready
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
      << "the sender was not told whose turn it is";
  EXPECT_EQ(notices, 0);
}

TEST_F(RummyForTwo, RummyIsDeclaredEvenIfTheTurnTimesOut) {
  ASSERT_TRUE(RunUntil([&] { return HasHandStarted(); }, 60));
  auto& game = const_cast<RummyGame&>(TableOfBoth().Game());
  const int seat = game.turnSeat;
  const auto cards = ReadCards("2c 3c 4c 7d 7h 7s Jc Qc Kc 9h");  // a rummy: three melds, and a card to discard
  game.hands[seat].cards = {cards.begin(), cards.end()};
  EXPECT_TRUE(RunUntil([&] { return game.rummySeat == seat; }, 30)) << "the rummy was not declared";
}

TEST_F(RummyForTwo, AnAbsentPlayerGetsFullTimeForOneTurnOnly) {
  ASSERT_TRUE(RunUntil([&] { return HasHandStarted(); }, 60));
  RummyGambler &first = PlayerOnTurn(), &gone = &first == &one ? two : one;
  const RummyTable& table = TableOfBoth();
  const auto isFirstOnTurn = [&] { return table.PlazioIdOnTurn() == first.ownPlazioId; };
  gone.PauseApp();  // but keeps the connection
  DiscardFirstCard(first);
  ASSERT_TRUE(RunUntil([&] { return !isFirstOnTurn(); }, 1));
  EXPECT_FALSE(RunUntil(isFirstOnTurn, drawSeconds - 1)) << "the first step was shortened";
  EXPECT_TRUE(RunUntil(isFirstOnTurn, 1 + absentPlayerStepSeconds + 1)) << "the second step was not shortened";
  // The first player does nothing, so their turn lasts as long as possible.
  ASSERT_TRUE(RunUntil([&] { return !isFirstOnTurn(); }, drawSeconds + discardSeconds + 5));
  portal.Disconnect(gone.account);  // a paused app loses its connection after some time
  EXPECT_TRUE(RunUntil(isFirstOnTurn, 2 * absentPlayerStepSeconds + 1))
      << "the table waited for a paused app to reconnect";
  first.CloseSocket();
  EXPECT_FALSE(RunUntil([&] { return !isFirstOnTurn(); }, drawSeconds + discardSeconds - 5))
      << "disconnecting during the turn shortened it";
}

TEST_F(RummyForTwo, TheClockShowsTheTimeLeftInTheTurn) {
  int remainingMs = 0;
  one.user->AddListener<Kimbo::RummyPlayerNextTurnNoti>(
      [&](auto&, auto notice) { remainingMs = notice.remainturnduration(); });
  const auto waitForClock = [&](int seconds) {
    return RunUntil([&] { return std::abs(remainingMs - 1000 * seconds) < 200; }, 1);
  };
  ASSERT_TRUE(RunUntil([&] { return HasHandStarted(); }, 60));
  constexpr int dealAnimationSeconds = 3;
  EXPECT_TRUE(waitForClock(dealAnimationSeconds + discardSeconds)) << remainingMs;
  RummyGambler &first = PlayerOnTurn(), &other = &first == &one ? two : one;
  Kimbo::KimboTimeOutExitToS afk, back;
  afk.set_istimeoutexit(true);
  other.user->Send(afk);
  DiscardFirstCard(first);
  EXPECT_TRUE(waitForClock(absentPlayerStepSeconds)) << remainingMs << ": wrong time for an AFK player";
  other.user->Send(back);
  EXPECT_TRUE(waitForClock(drawSeconds)) << remainingMs;
  other.user->Send(Kimbo::RummyUserDrawCardReq());
  EXPECT_TRUE(waitForClock(discardSeconds)) << remainingMs;
}

TEST_F(RummyForTwo, APlayerWhoReturnedAndDisconnectsAgainHasFullTime) {
  ASSERT_TRUE(RunUntil([&] { return HasHandStarted(); }, 60));
  RummyGambler &first = PlayerOnTurn(), &gone = &first == &one ? two : one;
  const RummyTable& table = TableOfBoth();
  const auto isFirstOnTurn = [&] { return table.PlazioIdOnTurn() == first.ownPlazioId; };
  portal.Disconnect(gone.account);
  DiscardFirstCard(first);
  ASSERT_TRUE(RunUntil([&] { return !isFirstOnTurn(); }, 1));
  gone.Reconnect();
  gone.SendTableOpened();
  RunFor(5);
  gone.user->Send(Kimbo::RummyUserDrawCardReq());  // starts the second step of the turn
  constexpr int connectedSeconds = 8;              // in this step
  RunFor(connectedSeconds);
  portal.Disconnect(gone.account);
  EXPECT_FALSE(RunUntil(isFirstOnTurn, discardSeconds - connectedSeconds - 1))
      << "the table discarded a card before the player's time was over";
  EXPECT_TRUE(RunUntil(isFirstOnTurn, 2));
}

}  // namespace
}  // namespace plazio
