// Rummy at the portal's table.
#include "portal/rummy_gambler_testing.h"
#include "protocol/card_text.h"
#include "protocol/room_types.h"

namespace plazio {
namespace {

constexpr int64_t stake = 100;
constexpr int missionsAndLayoffs = int(RummyRoomType::MISSION_CHAIN);

TEST_F(TableTest, ARummyTableContinuesThroughAllDisruptions) {
  RummyGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
  // Counts only automatic moves. The test's players also steal, but never lay off or declare rummy.
  int stolen = 0, laidOff = 0, rummies = 0;
  one.user->AddListener<Kimbo::RummyPlayerStealCardNoti>(
      [&](auto&, auto notice) { stolen += Rooms::IsBotId(notice.thiefid()); });
  one.user->AddListener<Kimbo::RummyPlayerLayOffNoti>([&](auto&, auto) { ++laidOff; });
  one.user->AddListener<Kimbo::RummyPlayerRummyNoti>([&](auto&, auto) { ++rummies; });
  constexpr int maxHands = 200;
  int totalHands = 0;
  constexpr int roomTypeCount = 4;
  for (int roomType = 0; roomType < roomTypeCount; ++roomType) {
    totalHands += 5;
    PlayWithDisruptions(one, two, MakeJoinInfo(stake, roomType), totalHands);
  }
  // A rummy is rare, so the players continue until all three have happened.
  while (totalHands < maxHands && !(stolen && laidOff && rummies)) {
    totalHands += 5;
    PlayWithDisruptions(one, two, MakeJoinInfo(stake, missionsAndLayoffs), totalHands);
  }
  EXPECT_GT(stolen, 0);
  EXPECT_GT(laidOff, 0);
  EXPECT_GT(rummies, 0);
}

// Clients assume that all seated players are in the hand. The number of players decides when melds can be laid down,
// and whose discard can be stolen.
TEST_F(TableTest, ARummyPlayerWhoMissesTheDealAppearsAfterwards) {
  RummyGambler one(*this, minh, "one"), two(*this, lan, "two"), late(*this, portal.MakeAccount("Tú"), "late");
  one.isPlayedByTest = two.isPlayedByTest = true;
  for (RummyGambler* player : {&one, &two, &late}) player->EnterChannel("FRIEND-1");  // without bots
  one.CreateRoom(MakeJoinInfo(stake, missionsAndLayoffs, /*maxPlayers=*/3));
  const std::string room = one.RoomId();
  late.JoinRoom(room);
  late.CloseSocket();
  two.JoinRoom(room);
  for (RummyGambler* player : {&one, &two}) {
    ASSERT_TRUE(TryRunUntil([&] { return !player->hand.cards.empty(); }, 60s));
  }
  constexpr int twoPlayerDrawPileSize = 2 * 4 - 1;  // four draws for each player; the first one is already dealt
  EXPECT_EQ(one.drawPileSize, twoPlayerDrawPileSize);
  EXPECT_EQ(two.drawPileSize, twoPlayerDrawPileSize);
  EXPECT_TRUE(TryRunUntil([&] { return one.takenSeats == std::set{0, 1, 2}; }, 1s)) << "the late player did not appear";
}

TEST_F(TableTest, TheFirstRummyHandWaitsForInvitedPlayers) {
  // Players are invited to rooms among friends, and to rooms with a password.
  for (const std::string password : {"", "1234"}) {
    SCOPED_TRACE(password);
    const auto account = [&](const std::string& name) { return portal.MakeAccount(name + password); };
    RummyGambler one(*this, account("Mai"), "one" + password), two(*this, account("Vy"), "two" + password),
        three(*this, account("Long"), "three" + password);
    for (RummyGambler* player : {&one, &two, &three}) player->EnterChannel(password.empty() ? "FRIEND-1" : "FREE-1");
    one.CreateRoom(MakeJoinInfo(stake, missionsAndLayoffs, /*maxPlayers=*/4, password));
    const std::string room = one.RoomId();
    two.JoinRoom(room, password);
    // A hand that waits for nobody starts after 5 s.
    EXPECT_FALSE(TryRunUntil([&] { return IsInHand(one.account); }, 15s))
        << "the hand started before the invited player came";
    three.JoinRoom(room, password);
    DeliverAllMessages();
    one.user->Send(Kimbo::RummyStartGameReq());
    EXPECT_TRUE(TryRunUntil([&] { return IsInHand(three.account); }, 5s))
        << "the boss could not start the hand earlier";
  }
}

// Two players who only do what the test tells them.
struct TwoPlayerRummyTest : TableTest {
  TwoPlayerRummyTest() {
    one.isPlayedByTest = two.isPlayedByTest = true;
    one.EnterChannel("FRIEND-1");
    two.EnterChannel("FRIEND-1");
    one.CreateRoom(MakeJoinInfo(stake, missionsAndLayoffs, /*maxPlayers=*/2));
    two.JoinRoom(one.RoomId());
  }
  bool HasHandStarted() const { return !one.turnPlazioId.empty() && !two.turnPlazioId.empty(); }
  RummyGambler& CurrentPlayer() {
    EXPECT_TRUE(HasHandStarted());
    return one.turnPlazioId == one.ownPlazioId ? one : two;
  }
  RummyGambler& WaitingPlayer() { return &CurrentPlayer() == &one ? two : one; }
  RummyTable& TableOfBoth() { return dynamic_cast<RummyTable&>(*portal.server.rooms->FindSeat(minh).room->table); }
  static void DiscardFirstCard(RummyGambler& player) {
    Kimbo::RummyUserDiscardReq discard;
    *discard.mutable_card() = player.hand.cards[0];
    player.user->Send(discard);
  }

  // A turn has two steps: the player draws or steals a card, then discards one. The first turn of a hand only has the
  // second step.
  static constexpr Seconds drawTime = 15s, discardTime = 20s;
  static constexpr Seconds absentPlayerStepTime = 3s;

  RummyGambler one{*this, minh, "one"}, two{*this, lan, "two"};
};

TEST_F(TwoPlayerRummyTest, RepeatedReadyMessagesDoNotDelayTheHand) {
  const auto sendReadyAndCheckStart = [&] {
    two.user->Send(Aiocommon::AIOReadyGameToS());
    return HasHandStarted();
  };
  EXPECT_TRUE(TryRunUntil(sendReadyAndCheckStart, 8s));  // a hand starts 5 s after the players get ready
}

TEST_F(TwoPlayerRummyTest, ARequestOutOfTurnOnlyAffectsItsSender) {
  ASSERT_TRUE(TryRunUntil([&] { return HasHandStarted(); }, 60s));
  RummyGambler& first = CurrentPlayer();
  RummyGambler& other = WaitingPlayer();
  int noticeCount = 0;
  first.user->AddListener<Kimbo::RummyPlayerNextTurnNoti>([&](auto&, auto) { ++noticeCount; });
  other.turnPlazioId.clear();
  other.user->Send(Kimbo::RummyUserDrawCardReq());
  EXPECT_TRUE(TryRunUntil([&] { return other.turnPlazioId == first.ownPlazioId; }, 1s))
      << "the sender was not told whose turn it is";
  EXPECT_EQ(noticeCount, 0);
}

TEST_F(TwoPlayerRummyTest, RummyIsDeclaredEvenIfTheTurnTimesOut) {
  ASSERT_TRUE(TryRunUntil([&] { return HasHandStarted(); }, 60s));
  auto& game = const_cast<RummyGame&>(TableOfBoth().Game());
  const int seat = game.turnSeat;
  const auto cards = ReadCards("2c 3c 4c 7d 7h 7s Jc Qc Kc 9h");  // a rummy: three melds, and a card to discard
  game.hands[seat].cards = {cards.begin(), cards.end()};
  EXPECT_TRUE(TryRunUntil([&] { return game.rummySeat == seat; }, 30s)) << "the rummy was not declared";
}

TEST_F(TwoPlayerRummyTest, TheClockShowsTheTimeLeftInTheTurn) {
  int remainingMs = 0;
  one.user->AddListener<Kimbo::RummyPlayerNextTurnNoti>(
      [&](auto&, auto notice) { remainingMs = notice.remainturnduration(); });
  const auto waitForClock = [&](Seconds seconds) {
    return TryRunUntil([&] { return std::abs(remainingMs - 1000 * seconds.count()) < 200; }, 1s);
  };
  ASSERT_TRUE(TryRunUntil([&] { return HasHandStarted(); }, 60s));
  constexpr Seconds dealAnimationTime = 3s;
  EXPECT_TRUE(waitForClock(dealAnimationTime + discardTime)) << remainingMs;
  RummyGambler& first = CurrentPlayer();
  RummyGambler& other = WaitingPlayer();
  Kimbo::KimboTimeOutExitToS afk, back;
  afk.set_istimeoutexit(true);
  other.user->Send(afk);
  DiscardFirstCard(first);
  EXPECT_TRUE(waitForClock(absentPlayerStepTime)) << remainingMs << ": wrong time for an AFK player";
  other.user->Send(back);
  EXPECT_TRUE(waitForClock(drawTime)) << remainingMs;
  other.user->Send(Kimbo::RummyUserDrawCardReq());
  EXPECT_TRUE(waitForClock(discardTime)) << remainingMs;
}

// `first` has the first turn of the hand. `absentPlayer` goes away before or during the second turn.
struct AbsentRummyPlayerTest : TwoPlayerRummyTest {
  RummyGambler& WaitForFirstTurn() {
    EXPECT_TRUE(TryRunUntil([&] { return HasHandStarted(); }, 60s));
    return CurrentPlayer();
  }
  RummyGambler& first = WaitForFirstTurn();
  RummyGambler& absentPlayer = WaitingPlayer();
  const RummyTable& table = TableOfBoth();
  const std::function<bool()> isFirstPlayersTurn = [this] {
    return table.CurrentPlayerPlazioId() == first.ownPlazioId;
  };
};

TEST_F(AbsentRummyPlayerTest, AnAbsentPlayerGetsFullTimeForOneStepOnly) {
  absentPlayer.PauseApp();  // the connection stays open
  DiscardFirstCard(first);
  ASSERT_TRUE(TryRunUntil([&] { return !isFirstPlayersTurn(); }, 1s));
  constexpr Seconds margin = 1s;
  EXPECT_FALSE(TryRunUntil(isFirstPlayersTurn, drawTime - margin)) << "the first step was shortened";
  EXPECT_TRUE(TryRunUntil(isFirstPlayersTurn, margin + absentPlayerStepTime + margin))
      << "the second step was not shortened";
  // The first player does nothing, so their turn lasts as long as possible.
  ASSERT_TRUE(TryRunUntil([&] { return !isFirstPlayersTurn(); }, drawTime + discardTime + 5s));
  portal.Disconnect(absentPlayer.account);  // a paused app loses its connection after a while
  EXPECT_TRUE(TryRunUntil(isFirstPlayersTurn, 2 * absentPlayerStepTime + 1s))
      << "the table waited for a paused app to reconnect";
}

TEST_F(AbsentRummyPlayerTest, DisconnectingDuringATurnDoesNotShortenIt) {
  DiscardFirstCard(first);
  ASSERT_TRUE(TryRunUntil([&] { return !isFirstPlayersTurn(); }, 1s));
  absentPlayer.CloseSocket();
  EXPECT_FALSE(TryRunUntil(isFirstPlayersTurn, drawTime + discardTime - 5s));
}

TEST_F(AbsentRummyPlayerTest, APlayerWhoReturnedAndDisconnectsAgainHasFullTime) {
  portal.Disconnect(absentPlayer.account);
  DiscardFirstCard(first);
  ASSERT_TRUE(TryRunUntil([&] { return !isFirstPlayersTurn(); }, 1s));
  absentPlayer.Reconnect();
  absentPlayer.SendTableOpened();
  RunFor(5s);
  absentPlayer.user->Send(Kimbo::RummyUserDrawCardReq());  // starts the second step of the turn
  constexpr Seconds connectedTime = 8s;                    // before the player disconnects
  RunFor(connectedTime);
  portal.Disconnect(absentPlayer.account);
  EXPECT_FALSE(TryRunUntil(isFirstPlayersTurn, discardTime - connectedTime - 1s))
      << "the table discarded a card before the player's time was up";
  EXPECT_TRUE(TryRunUntil(isFirstPlayersTurn, 2s));
}

}  // namespace
}  // namespace plazio
