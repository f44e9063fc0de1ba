#include "games/rummy/scene_testing.h"

#include "core/popup_util.h"
#include "games/rummy/help.h"
#include "games/rummy/network.h"
#include "table/last_seconds_ticker.h"
#include "table/popup_room_invite.h"

namespace plazio {
namespace {

using namespace Kimbo;

TEST_F(RummySceneTest, AWholeHandCanBePlayed) {
  ReceiveRoomState(MakeRoomState());
  EXPECT_EQ(stage.Find("roomName").Get<Label>()->text, "Bạn bè-1 · Phòng 19");
  finger.Tap(stage.Find("remainTimeBtn"));  // opens the remaining playing time, for the screenshot
  stage.RunFor(0.1s);
  SaveScreenshotIfRequested("room");
  finger.Tap(stage.Find("remainTimeBtn"));  // closes it
  ReceiveDeal("9c 2d 5c 6c 9d Ah Jd Kh Ks 10h");
  SaveScreenshotIfRequested("dealt");
  EXPECT_EQ(HandText(ownSeat), "Ah 2d 5c 6c 9c 9d 10h Jd Ks Kh");
  constexpr int playerCount = 4, drawsPerPlayer = 4;
  EXPECT_EQ(Game().DrawsLeft(), playerCount * drawsPerPlayer - 1)
      << "the starter's tenth card was not counted as a draw";
  EXPECT_FALSE(CanPress("discardButton"));
  ReceiveNextTurn(ownId, DISCARD);
  EXPECT_TRUE(CanPress("discardButton"));
  ReceiveDiscard(ownId, "10h");
  ReceiveNextTurn("3", DRAW_CARD);
  ReceiveDraw("3");
  ReceiveNextTurn("3", DISCARD);
  ReceiveDiscard("3", "Kd");
  ReceiveSteal("0", "3", "Kd");
  ReceiveDiscard("0", "8h");
  ReceiveDraw("1");
  ReceiveDiscard("1", "9h");
  ReceiveNextTurn(ownId, DRAW_CARD);
  EXPECT_TRUE(CanPress("drawCardButton"));
  EXPECT_FALSE(CanPress("createRummyButton"));
  TapOwnCards("9c 9d");
  EXPECT_TRUE(CanPress("createRummyButton"));
  SaveScreenshotIfRequested("steal");
  finger.Tap(stage.Find("createRummyButton"));
  EXPECT_FALSE(CanPress("drawCardButton"));
  ReceiveSteal(ownId, "1", "9h");
  ReceiveNextTurn(ownId, DISCARD);
  EXPECT_EQ(HandText(ownSeat), "9c 9d 9h Ah 2d 5c 6c Jd Ks Kh");
  SaveScreenshotIfRequested("stolen");
  ReceiveDiscard(ownId, "Jd");
  FillDiscardsUntilLastRound();
  EXPECT_TRUE(Game().IsAbleToLaydown());
  ReceiveLayDown("0", {MakeMeld("Ks Kc Kd", "Kd"), MakeMeld("3s 4s 5s")});
  ReceiveLayDown("3", {MakeMeld("6d 7d 8d")});
  ReceiveNextTurn(ownId, DISCARD);
  EXPECT_TRUE(CanPress("laydownButton"));
  SaveScreenshotIfRequested("last-round");
  ReceiveLayDown(ownId, {MakeMeld("9c 9d 9h", "9h")});
  EXPECT_EQ(HandText(ownSeat), "Ah 2d 5c 6c Ks Kh");
  SaveScreenshotIfRequested("fullest");
  ReceiveGameEnd({"0", ownId, "3", "1"}, POINT);
  WaitUntilResultIsShown();
  SaveScreenshotIfRequested("result");
  WaitUntilResultIsOver();
  EXPECT_EQ(HandText(ownSeat), "");
  EXPECT_FALSE(RummyGameResultController::Share()->IsShowing());
  SaveScreenshotIfRequested("next");
}

struct UnexpectedRummyMessages : RummySceneTest {
  using Cases = std::vector<std::pair<const char*, std::function<void()>>>;
  // Passes on the messages of each case during another player's turn. Expects that the table then handles the next
  // message, and that the client requests the state of the room only if `isRoomRequested` is true.
  void ExpectTableContinues(const Cases& cases, bool isRoomRequested) {
    for (const auto& [name, receiveMessages] : cases) {
      SCOPED_TRACE(name);
      ReceiveRoomState(MakeRoomState());
      ReceiveDeal();
      ReceiveNextTurn("1", DISCARD);
      sentMessages.clear();
      receiveMessages();
      WaitUntilMessagesAreHandled();
      EXPECT_EQ(WasSentOnce("RummyGetRoomStateReq"), isRoomRequested);
      ReceiveNextTurn("3", DRAW_CARD);
      EXPECT_TRUE(Table().GetSeatOnTable(3).isTurn) << "the table did not handle the next message";
    }
  }
};

TEST_F(UnexpectedRummyMessages, DoNotBlockTheTable) {
  const auto receiveInvalidRoomState = [this] {
    RummyRoomStateInfo room = MakeRoomState();
    room.set_remaindeckcard(INT32_MIN);
    room.set_missionmulti(INT32_MAX);
    room.set_missionseat(INT32_MAX);
    room.mutable_rummyplayerinfo(0)->set_handcardcount(INT32_MAX);
    room.mutable_rummyplayerinfo(1)->set_seatposition(INT32_MIN);
    ReceiveRoomState(room);
  };
  const Cases cases{
      {"a card is stolen while it still moves to the discards",
       [this] {
         ReceiveDiscard("1", "5h", withoutWaiting);
         ReceiveSteal("3", "1", "5h", untilHandled);
       }},
      {"two players discard at the same time",
       [this] {
         ReceiveDiscard("1", "5h", withoutWaiting);
         ReceiveDiscard("3", "6h", withoutWaiting);
       }},
      {"the room state has invalid numbers", receiveInvalidRoomState},
      {"an unknown player draws", [this] { ReceiveDraw("9"); }},
      {"an unknown player discards", [this] { ReceiveDiscard("9", "5h"); }},
      {"an unknown player lays down a meld", [this] { ReceiveLayDown("9", {MakeMeld("5h 6h 7h")}); }},
      {"a player who has stolen no card lays down a meld with a stolen card",
       [this] { ReceiveLayDown("1", {MakeMeld("5h 6h 7h", "6h")}); }},
      {"the result has an unknown player",
       [this] {
         ReceiveGameEnd({"9", ownId}, LEAVE_GAME);
         WaitUntilResultIsOver();
       }},
  };
  ExpectTableContinues(cases, /*isRoomRequested=*/false);
}

TEST_F(UnexpectedRummyMessages, RequestTheRoomStateIfACardIsMissing) {
  const Cases cases{
      {"a card is stolen from a player who left",
       [this] {
         ReceiveDiscard("1", "5h", withoutWaiting);
         ReceiveLeave(1, withoutWaiting);
         ReceiveSteal("3", "1", "5h");
       }},
      {"the stolen card is not on the table", [this] { ReceiveSteal("3", "1", "Kh"); }},
  };
  ExpectTableContinues(cases, /*isRoomRequested=*/true);
}

TEST_F(RummySceneTest, AllDealtCardsReachTheHand) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("5s 5h 3d 4d 9c 10s Jh Kc Kd 2c", "1");  // one card more than usual for a player who does not begin
  EXPECT_EQ(HandText(ownSeat), "2c 3d 4d 5s 5h 9c 10s Jh Kc Kd");
}

TEST_F(RummySceneTest, TwoPickedCardsCanStealADiscard) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("5s 5h 3d 4d 9c 10s Jh Kc Kd", "1");
  ReceiveNextTurn("1", DISCARD);
  ReceiveDiscard("1", "5d");
  ReceiveNextTurn(ownId, DRAW_CARD);
  TapOwnCards("5s 5h");
  EXPECT_TRUE(CanPress("createRummyButton"));
  TapOwnCards("Kc");
  EXPECT_FALSE(CanPress("createRummyButton")) << "the player could steal a discard with three cards";
}

TEST_F(RummySceneTest, ADrawIsRequestedOnlyOnceUntilTheReply) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("5s 5h 3d 4d 9c 10s Jh Kc Kd", "1");
  ReceiveNextTurn(ownId, DRAW_CARD);
  sentMessages.clear();
  finger.Tap(stage.Find("drawCardButton"));
  EXPECT_TRUE(WasSentOnce("RummyUserDrawCardReq"));
  finger.Tap(stage.Find("drawCardButton"));
  EXPECT_TRUE(WasSentOnce("RummyUserDrawCardReq")) << "the request was sent twice";
  Game().StopWaitingForReply();
  EXPECT_TRUE(CanPress("drawCardButton")) << "the player could not try again after the request was refused";
}

TEST_F(RummySceneTest, MeldsCanBeLaidDownInTheLastRoundOnly) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("5s 5h 5d 3d 4d 9c 10s Jh Kc Kd");
  ReceiveNextTurn(ownId, DISCARD);
  EXPECT_TRUE(CanPress("discardButton"));
  EXPECT_FALSE(CanPress("laydownButton"));
  SkipToLastRound();
  ReceiveNextTurn(ownId, DISCARD);
  EXPECT_TRUE(CanPress("laydownButton"));
  EXPECT_FALSE(CanPress("discardButton"));
}

TEST_F(RummySceneTest, ThePlayerChoosesBetweenTwoMeldsWithTheSameCard) {
  SkipToOwnLastDiscard("5s 5h 5d 3d 4d 9c 10s Jh Kc Kd");
  TapOwnCards("5s 5h Kc");  // they form no meld, so the buttons depend on all cards
  EXPECT_TRUE(CanPress("laydownButton"));
  EXPECT_FALSE(CanPress("discardButton"));
  sentMessages.clear();
  finger.Tap(stage.Find("laydownButton"));
  stage.RunFor(0.3s);  // the question appears
  SaveScreenshotIfRequested("picker");
  EXPECT_TRUE(sentMessages.empty()) << "melds were laid down before the player chose the meld for the 5d";
  finger.Tap(stage.Find("runButton"));
  stage.RunFor(0.1s);  // the request is sent in a later frame
  EXPECT_TRUE(WasSentOnce("RummyUserLayDownReq"));
}

TEST_F(RummySceneTest, EqualMeldsLeaveNoChoice) {
  auto choice = RummyPickerController::Share()->AskPlayer(MakeMeld("5s 5h 5d"), MakeMeld("5s 5h 5d"), /*time=*/5s);
  EXPECT_TRUE(choice.IsOver()) << "the player had to choose between two equal melds";
  EXPECT_FALSE(choice.Result());
  EXPECT_FALSE(stage.Find("setButton").IsActive());
}

TEST_F(RummySceneTest, MeldsCanBeLaidDownWhicheverCardsArePicked) {
  SkipToOwnLastDiscard("7s 7c 7h 8d Qh As 3d 4c 5h 9d");
  ReceiveLayDown("3", {MakeMeld("9s 9c 9h")});  // the 9d extends this meld, but can't be laid off yet
  // The picked cards are first a part of a meld, then the whole meld, then also another card.
  for (const char* card : {"7s", "7c", "7h", "Qh"}) {
    TapOwnCards(card);
    EXPECT_TRUE(MustLayDownBeforeDiscard()) << card;
  }
}

TEST_F(RummySceneTest, TheCardForTheDiscardCanBePickedBeforeLayingDownMelds) {
  SkipToOwnLastDiscard("7s 7c 7h 8d Qh As 3d 4c 5h 9d");
  ReceiveLayDown("3", {MakeMeld("9s 9c 9h")});
  TapOwnCards("8d");
  SaveScreenshotIfRequested("pick-first");
  EXPECT_TRUE(MustLayDownBeforeDiscard());
  finger.Tap(stage.Find("laydownButton"));
  ReceiveLayDown(ownId, {MakeMeld("7s 7c 7h")});
  EXPECT_TRUE(MustLayOffBeforeDiscard()) << "the player could not lay off the 9d";
  finger.Tap(stage.Find("laydownButton"));
  RummyPlayerLayOffNoti layoff;
  *layoff.add_cards() = ReadRummyCards("9d")[0];
  Game().PlayerLayOffCard(layoff);
  RunForCardMoveTime();
  EXPECT_TRUE(CanPress("discardButton"));
  EXPECT_TRUE(OwnCard("8d").IsBeingTouched()) << "the card for the discard was no longer picked";
}

TEST_F(RummySceneTest, ASecondTapDoesNotLayDownMeldsAgain) {
  SkipToOwnLastDiscard("7s 7c 7h 8d Qh As 3d 4c 5h 9d");
  sentMessages.clear();
  finger.Tap(stage.Find("laydownButton"));
  finger.TapImmediately(stage.Find("laydownButton"));
  EXPECT_TRUE(WasSentOnce("RummyUserLayDownReq")) << "the request was not sent exactly once";
}

TEST_F(RummySceneTest, ASecondTapDoesNotLayOffCardsAgain) {
  SkipToOwnLastDiscard("7s 7c 7h 8d Qh As 3d 4c 5h 9d");
  ReceiveLayDown("3", {MakeMeld("9s 9c 9h")});
  ReceiveLayDown(ownId, {MakeMeld("7s 7c 7h")});
  sentMessages.clear();
  finger.Tap(stage.Find("laydownButton"));
  finger.Tap(stage.Find("laydownButton"));
  EXPECT_TRUE(WasSentOnce("RummyUserLayOffReq")) << "the request was not sent exactly once";
}

TEST_F(RummySceneTest, ACardOfAMeldIsNotLaidOff) {
  SkipToOwnLastDiscard("9s 9c 9h Jh Qh 10h 4d Ks 2c 6s");
  ReceiveLayDown("3", {MakeMeld("Js Jc Jd")});
  ReceiveLayDown(ownId, {MakeMeld("9s 9c 9h")});
  TapOwnCards("Jh");
  EXPECT_TRUE(MustLayDownBeforeDiscard()) << "the jack would be laid off although it forms a meld with 10h and Qh";
}

TEST_F(RummySceneTest, ThePlayerDeclaresRummyInsteadOfDiscarding) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("5d 6d 7d 3s 3c 3d 4c 4h 5h 6h");
  ReceiveNextTurn(ownId, DISCARD);
  for (const char* card : {"4c", "4h"}) {  // picks the spare card, then also a card of a meld
    TapOwnCards(card);
    EXPECT_TRUE(CanPress("rummyButton")) << card;
    EXPECT_FALSE(CanPress("discardButton"));
  }
  SaveScreenshotIfRequested("pick-rummy");
}

TEST_F(RummySceneTest, ThePlayerDeclaresRummyInsteadOfLayingDownMelds) {
  SkipToOwnLastDiscard("5d 6d 7d 3s 3c 3d 4c 4h 5h 6h");
  EXPECT_TRUE(CanPress("rummyButton"));
  EXPECT_FALSE(CanPress("laydownButton")) << "the player could lay the melds down and lose the extra gold for a rummy";
}

TEST_F(RummySceneTest, WithoutLayoffsALongMeldIsLaidDownWhole) {
  for (const bool allowsLayoffs : {true, false}) {
    SkipToOwnLastDiscard("3h 4h 5h 6h 7h Kc 9d Js 2s",
                         allowsLayoffs ? RummyRoomType::MISSION_CHAIN : RummyRoomType::MISSION_UNCHAIN);
    EXPECT_TRUE(CanPress("laydownButton"));
    const bool isInMeld = OwnCard("7h").RummyMark() == RummyCardRummyMark::IS_IN_RUMMY;
    // With layoffs, only 3h 4h 5h are laid down. 6h and 7h are laid off.
    EXPECT_EQ(isInMeld, !allowsLayoffs) << "the 7h had the wrong mark";
  }
}

TEST_F(RummySceneTest, AStolenCardCompletesARummy) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("5s 5h 7s 8s 9s Jc Qc Kc 2d", "1");
  ReceiveNextTurn("1", DISCARD);
  ReceiveDiscard("1", "5d");
  ReceiveNextTurn(ownId, DRAW_CARD);
  EXPECT_FALSE(CanPress("rummyButton"));
  TapOwnCards("5s 5h");
  sentMessages.clear();
  finger.Tap(stage.Find("rummyButton"));
  EXPECT_EQ(sentMessages, (std::vector<std::string>{"RummyUserStealCardReq", "RummyUserRummyReq"}));
}

TEST_F(RummySceneTest, MeldsThatFitTogetherAreLaidDownWithoutAsking) {
  for (const char* picked : {"", "4c 4d 4h 5h 6h 7h"}) {
    SkipToOwnLastDiscard("4c 4d 4h 5h 6h 7h Ks Jd 9c");
    TapOwnCards(picked);
    sentMessages.clear();
    finger.Tap(stage.Find("laydownButton"));
    EXPECT_TRUE(WasSentOnce("RummyUserLayDownReq")) << picked;
  }
}

TEST_F(RummySceneTest, DrawingUnpicksTheCards) {
  for (const bool isDrawnByPlayer : {true, false}) {  // if the player's time is over, the server draws for them
    ReceiveRoomState(MakeRoomState());
    ReceiveDeal("9c 9d 10h Jh 2c 3d 5s Kc Kd", "1");
    ReceiveNextTurn(ownId, DRAW_CARD);
    TapOwnCards("9c 9d");
    if (isDrawnByPlayer) finger.Tap(stage.Find("drawCardButton"));
    ReceiveDraw(ownId, "7s");
    EXPECT_FALSE(OwnCard("9d").IsBeingTouched()) << "the card was still picked, so it would be discarded";
  }
}

TEST_F(RummySceneTest, ADiscardCanBeStolenOnlyInTheNextTurn) {
  RummyRoomStateInfo room = MakeRoomState();
  for (auto& player : *room.mutable_rummyplayerinfo()) player.set_playerstate(PLAY_GAME);
  *room.mutable_rummyplayerinfo(1)->add_discardedcards() = ReadRummyCards("5h")[0];
  ReceiveRoomState(room);
  ReceiveNextTurn(ownId, DRAW_CARD);
  EXPECT_TRUE(Game().StealableDiscard()) << "a player who returned during a hand could not steal the last discard";
  ReceiveDraw(ownId, "7s");
  ReceiveNextTurn(ownId, DRAW_CARD);  // a later turn, in which the 5h is still the previous player's last discard
  EXPECT_FALSE(Game().StealableDiscard());
}

TEST_F(RummySceneTest, ARefusedOrIncompleteRoomStateIsIgnored) {
  ReceiveRoomState(MakeRoomState());
  RummyRoomStateNoti withoutOwnPlayer;
  *withoutOwnPlayer.mutable_roominfo() = MakeRoomState();
  RemovePlayer(*withoutOwnPlayer.mutable_roominfo(), ownSeat);
  EXPECT_FALSE(Game().UpdateRoomState(withoutOwnPlayer));
  RummyGetRoomStateRes refused;
  *refused.mutable_roomstate() = MakeRoomState();
  refused.mutable_roomstate()->mutable_rummyplayerinfo(ownSeat)->set_nickname("another name");
  refused.set_result(RummyGetRoomStateRes::ERROR);
  EXPECT_FALSE(Game().UpdateRoomState(refused));
  WaitUntilMessagesAreHandled();
  EXPECT_EQ(Table().GetUserSeat().GetPlayerUI().player.nickname, PlayerText("Minh Châu"));
}

TEST_F(RummySceneTest, ARoomStateDuringTheResultKeepsTheStartButton) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal();
  ReceiveGameEnd({ownId, "0", "3", "1"}, POINT);
  WaitUntilResultIsShown();
  ReceiveRoomState(MakeRoomState());
  EXPECT_TRUE(stage.Find("start").IsActive()) << "the winner could not start the next hand";
}

TEST_F(RummySceneTest, AfterTheWinnerLeavesTheNewBossCanStartTheNextHand) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal();
  ReceiveGameEnd({"0", ownId, "3", "1"}, POINT);
  WaitUntilResultIsOver();
  EXPECT_FALSE(stage.Find("start").IsActive());
  constexpr int leavingSeat = 0, newBossSeat = ownSeat, newOwnerSeat = ownSeat;
  Game().AddProc(Game().Proc_RemovePlayer(leavingSeat, newBossSeat, newOwnerSeat));
  WaitUntilMessagesAreHandled();
  EXPECT_TRUE(stage.Find("start").IsActive());
}

TEST_F(RummySceneTest, ThePlayerWhoEntersSecondCannotStart) {
  RummyRoomStateInfo room = MakeRoomState();
  RemovePlayer(room, 0);
  RemovePlayer(room, 3);
  ReceiveRoomState(room);
  SaveScreenshotIfRequested("guest");
  EXPECT_FALSE(stage.Find("start").IsActive());
  // The room's state does not say who may start. So the status can't name that player.
  EXPECT_EQ(stage.Find("words").Get<Label>()->text, Translate("@Table_WaitPlayers"));
}

TEST_F(RummySceneTest, TheFirstPlayerCanStartWithOneFriend) {
  constexpr int friendSeat = 1;
  const RummyRoomStateInfo fullRoom = MakeRoomState();
  RummyRoomStateInfo room = fullRoom;
  for (int seat : {0, friendSeat, 3}) RemovePlayer(room, seat);
  ReceiveRoomState(room);
  ReceiveJoin(fullRoom.rummyplayerinfo(friendSeat));
  SaveScreenshotIfRequested("host");
  EXPECT_TRUE(stage.Find("start").IsActive());
}

TEST_F(RummySceneTest, TheGestureSwitchesBetweenTwoSortOrders) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("9c 2d 5c 6c 9d Ah Jd Kh Ks");
  const char *bySuit = "5c 6c 9c 2d 9d Jd Ah Kh Ks", *byRank = "Ah 2d 5c 6c 9c 9d Jd Ks Kh";
  EXPECT_EQ(HandText(ownSeat), byRank);
  for (const char* order : {bySuit, byRank}) {
    SwitchSortOrder();
    EXPECT_EQ(HandText(ownSeat), order);
  }
}

TEST_F(RummySceneTest, AMeldCanBeEditedUntilItIsLaidDown) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("9c 9d 10h Jh 2c 3d 5s Kc Kd", "1");
  ReceiveNextTurn("1", DISCARD);
  ReceiveDiscard("1", "9h");
  ReceiveNextTurn(ownId, DRAW_CARD);
  TapOwnCards("9c 9d");
  finger.Tap(stage.Find("createRummyButton"));
  ReceiveSteal(ownId, "1", "9h");
  ReceiveNextTurn(ownId, DISCARD);
  TapOwnCards("10h Jh");  // they also form a meld with the stolen 9h
  EXPECT_TRUE(CanPress("editMeldButton"));
  ReceiveLayDown(ownId, {MakeMeld("9c 9d 9h", "9h")});
  ReceiveNextTurn(ownId, DISCARD);
  TapOwnCards("10h Jh");
  EXPECT_FALSE(CanPress("editMeldButton"));
}

TEST_F(RummySceneTest, ANewRoomStateCancelsTheEndOfTheHand) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal();
  ReceiveGameEnd({ownId, "0", "3", "1"}, RUMMY);
  stage.RunFor(0.5s);  // the banner grows
  SaveScreenshotIfRequested("rummy");
  Reconnect("Ah 2d");
  // Without the new state, the result would be shown and the table cleared during this time.
  stage.RunFor(RummyConstant::TIME_DELAY_WHEN_RUMMY + RummyConstant::TIME_SHOW_GAME_RESULT_POPUP);
  EXPECT_FALSE(RummyGameResultController::Share()->IsShowing());
  EXPECT_EQ(HandText(ownSeat), "Ah 2d");
}

TEST_F(RummySceneTest, StolenCardsAreStillShownAfterAReconnect) {
  RummyRoomStateInfo room = MakeRoomState();
  for (auto& player : *room.mutable_rummyplayerinfo()) player.set_playerstate(PLAY_GAME);
  auto& thief = *room.mutable_rummyplayerinfo(0);
  thief.set_handcardcount(9);
  *thief.add_stolencards() = ReadRummyCards("Qs")[0];
  const RummyMeld stolenMeld = MakeMeld("9c 9d 9h", "9h");
  *room.mutable_rummyplayerinfo(ownSeat)->add_stolencards() = *stolenMeld.GetStolendCard();
  Reconnect("Ah 2d", {stolenMeld}, room);
  SaveScreenshotIfRequested("returned");
  EXPECT_EQ(HandText(ownSeat), "9c 9d 9h Ah 2d");
  EXPECT_TRUE(Table().GetUserSeat().Hand().IsHaveStolenRummy());
  EXPECT_EQ(CardsToText(Game().StolenCards()), "9h");
  EXPECT_EQ(Table().GetSeatOnTable(0).Hand().GetNumberOfCardsInHand(), 9);
}

struct RummyReconnectTest : RummySceneTest {
  // The player sorts the cards by suit, picks some, and drags the Ks to the left end. During this drag, the connection
  // is lost.
  void ReconnectDuringADrag(const char* pickedCards, const char* handAtServer,
                            const std::vector<RummyMeld>& stolenMelds = {}) {
    ReceiveRoomState(MakeRoomState());
    ReceiveDeal("9c 2d 5c 6c 9d Ah Jd Kh Ks");
    SwitchSortOrder();
    TapOwnCards(pickedCards);
    finger.Press(OwnCard("Ks").object);
    finger.MoveTo({-600, -300}, 0.4s);
    Reconnect(handAtServer, stolenMelds);
    finger.Release();
  }
};

// After a draw or a steal, a single picked card stays picked for the discard. Two picked cards were meant for a steal,
// so they are unpicked.
TEST_F(RummyReconnectTest, KeepsTheArrangementOfTheHand) {
  const struct {
    const char *name, *pickedBefore, *handAtServer;
    std::vector<RummyMeld> stolenMelds = {};
    const char *order, *pickedAfterReconnect;
  } cases[] = {
      {.name = "nothing has happened",
       .pickedBefore = "9c 2d",
       .handAtServer = "9c 2d 5c 6c 9d Ah Jd Kh Ks",
       .order = "Ks 5c 6c 9c 2d 9d Jd Ah Kh",
       .pickedAfterReconnect = "9c 2d"},
      {.name = "the player has drawn",
       .pickedBefore = "2d",
       .handAtServer = "9c 2d 5c 6c 9d Ah Jd Kh Ks 3s",
       .order = "Ks 5c 6c 9c 2d 9d Jd Ah Kh 3s",
       .pickedAfterReconnect = "2d"},
      {.name = "the player has drawn instead of stealing",
       .pickedBefore = "9c 9d",
       .handAtServer = "9c 2d 5c 6c 9d Ah Jd Kh Ks 3s",
       .order = "Ks 5c 6c 9c 2d 9d Jd Ah Kh 3s",
       .pickedAfterReconnect = ""},
      {.name = "the player has stolen a card",
       .pickedBefore = "9c 9d",
       .handAtServer = "2d 5c 6c Ah Jd Kh Ks",
       .stolenMelds = {MakeMeld("9c 9d 9h", "9h")},
       .order = "9c 9d 9h Ks 5c 6c 2d Jd Ah Kh",
       .pickedAfterReconnect = ""},
      {.name = "the picked card was discarded",
       .pickedBefore = "2d",
       .handAtServer = "9c 5c 6c 9d Ah Jd Kh Ks",
       .order = "Ks 5c 6c 9c 9d Jd Ah Kh",
       .pickedAfterReconnect = ""},
  };
  for (const auto& [name, pickedBefore, handAtServer, stolenMelds, order, pickedAfterReconnect] : cases) {
    SCOPED_TRACE(name);
    ReconnectDuringADrag(pickedBefore, handAtServer, stolenMelds);
    EXPECT_EQ(HandText(ownSeat), order);
    EXPECT_EQ(PickedCardsText(), pickedAfterReconnect);
  }
}

TEST_F(RummyReconnectTest, AnotherHandIsSortedByRank) {
  ReconnectDuringADrag("2d", "9c 2d 3c 4s 5h 6d 10c Qh Qs");
  EXPECT_EQ(HandText(ownSeat), "2d 3c 4s 5h 6d 9c 10c Qs Qh");
  EXPECT_EQ(PickedCardsText(), "");
}

TEST_F(RummyReconnectTest, TheGestureStillSwitchesTheSortOrder) {
  const auto isSortedByRank = [&] {
    return std::ranges::is_sorted(Table().GetUserSeat().Hand().GetUnmeldCardlist(), RummyCardComparer);
  };
  const char *sameHand = "9c 2d 5c 6c 9d Ah Jd Kh Ks", *otherHand = "9c 2d 3c 4s 5h 6d 10c Qh Qs";
  for (const char* handAtServer : {sameHand, otherHand}) {
    ReconnectDuringADrag("2d", handAtServer);
    const bool wasSortedByRank = isSortedByRank();
    SwitchSortOrder();
    EXPECT_NE(isSortedByRank(), wasSortedByRank) << handAtServer;
  }
}

TEST_F(RummySceneTest, AMeldOfCardsNotInTheHandIsIgnored) {
  ReceiveRoomState(MakeRoomState());
  RummyGetRoomStateRes state;
  *state.mutable_roomstate() = MakeRoomState();
  for (const RummyCard& card : ReadRummyCards("9c 2d")) *state.mutable_handinfo()->add_cards() = card;
  *state.mutable_handinfo()->add_blockedmelds() = MakeMeld("Kc Kd Kh", "Kh");
  for (int i = 0; i < 2; ++i) {  // for a new hand, and for the same hand again
    Game().UpdateRoomState(state);
    WaitUntilMessagesAreHandled();
  }
  EXPECT_EQ(HandText(ownSeat), "2d 9c");
}

TEST_F(RummySceneTest, TheHandIsCentredAfterAnInterruptedDeal) {
  ReceiveRoomState(MakeRoomState());
  BeginDeal("9c 2d 5c 6c 9d Ah Jd Kh Ks", "1");
  stage.RunFor(RummyConstant::TIME_DEAL_CARD_WHEN_START_GAME * 0.8);
  Reconnect("9c 2d 5c");
  EXPECT_EQ(OwnCard("5c").object.position.x, 0) << "the middle card is not in the centre";
}

TEST_F(RummySceneTest, ANewRoomStateShowsTheRequestToLeave) {
  RummyRoomStateInfo room = MakeRoomState();
  ReceiveRoomState(room);
  EXPECT_FALSE(stage.Find("leavesLater").IsActive());
  room.mutable_rummyplayerinfo(ownSeat)->set_isenableseatout(true);
  ReceiveRoomState(room);
  EXPECT_TRUE(stage.Find("leavesLater").IsActive());
}

struct RummyExitTest : RummySceneTest {
  // The server removes the player for AFK just after a hand. Then the result is shown.
  void EndHandThenRemovePlayer(int seat) {
    ReceiveRoomState(MakeRoomState());
    ReceiveDeal();
    ReceiveGameEnd({"0", ownId, "3", "1"}, RUMMY);
    Common::ExitRoomToC exit;
    exit.set_exit_type(static_cast<int>(ExitType::IMMEDIATE));
    exit.set_reasondetail(Common::ExitRoomToC::REASON_AFK);
    exit.set_seat_index(seat);
    Show("<RummyNetwork/>").Get<RummyNetwork>()->ExitRoom(exit);
    WaitUntilResultIsShown();
  }
};

TEST_F(RummyExitTest, APlayerWhoLeavesSeesTheResultOfTheHand) {
  bool hasLeft = false;
  TableExitHooks::openSceneAfterTable = [&](ExitDestination) { hasLeft = true; };
  std::string lobbyMessage;
  TableExitHooks::showInLobby = [&](const std::string& text) { lobbyMessage = text; };
  EndHandThenRemovePlayer(ownSeat);
  constexpr Seconds alreadyWaited = 1s;  // by WaitUntilResultIsShown
  constexpr Seconds remaining = 0.5s;
  stage.RunFor(RummyConstant::TIME_SHOW_GAME_RESULT_POPUP - alreadyWaited - remaining);
  EXPECT_TRUE(RummyGameResultController::Share()->IsShowing());
  EXPECT_FALSE(hasLeft) << "the player left before the end of the result";
  stage.RunFor(1s);  // meanwhile, the result ends
  EXPECT_TRUE(hasLeft);
  EXPECT_EQ(lobbyMessage, "@PopupMessage_afk_30s");
}

TEST_F(RummyExitTest, APlayerWhoLeftIsStillInTheResult) {
  EndHandThenRemovePlayer(3);
  const Object& third = *stage.Find("playerResult").Children()[2];
  EXPECT_EQ(third.FindDescendant("nickNameText")->Get<Label>()->text, PlayerText("Quốc Bảo").EscapedForMarkup());
  EXPECT_EQ(HandText(3), "Ah 7d Kc") << "the player's cards are no longer visible";
  stage.RunFor(RummyConstant::TIME_SHOW_GAME_RESULT_POPUP);
  EXPECT_EQ(Table().GetPlayerInfo(3), nullptr);
}

TEST_F(RummySceneTest, ADelayedTurnShowsItsNoticeAndTheTimeLeft) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("9c 2d 5c 6c 9d Ah Jd Kh Ks", "1");
  ReceiveDraw("1", /*card=*/nullptr, withoutWaiting);  // its animation delays the next message
  ReceiveNextTurn(ownId, DRAW_CARD, /*remainingMilliseconds=*/10000);
  stage.RunFor(1s - untilHandled);  // ReceiveNextTurn has already waited for `untilHandled`
  EXPECT_NEAR(Game().GetCurrentRemainTurnTime(), 9, 0.05);
  EXPECT_TRUE(stage.Find("tableNotice").IsActive()) << "the notice that it is the player's turn was missing";
}

TEST_F(RummySceneTest, MarksAtASeatMoveWithIt) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("9c 2d 5c 6c 9d Ah Jd Kh Ks", "1");
  ReceiveNextTurn("1", DISCARD);
  ReceiveDiscard("1", "5h");
  ReceiveSteal("3", "1", "5h");
  ReceiveGameEnd({"3", ownId, "0", "1"}, POINT);
  WaitUntilResultIsShown();
  const RummySeatController& seat = Table().GetSeatOnTable(3);
  const Vec2 before = seat.object.WorldPosition();
  screen.SetSize(2340, 1080);  // on a wider screen, the seat has another position
  stage.RunFor(0.1s);
  EXPECT_GT((seat.object.WorldPosition() - before).Length(), 0.1f);
  EXPECT_EQ(stage.Find("missionMark").WorldPosition(), seat.GetMultiMarkPosition());
  EXPECT_EQ(seat.GetMoneyPosition().GetInTree<RummyMoneyChangedAnimate>()->object.WorldPosition(),
            seat.GetMoneyPosition().WorldPosition());
}

TEST_F(RummySceneTest, TheResultShowsTheMissionOnlyAfterASteal) {
  ReceiveRoomState(MakeRoomState());
  for (bool isCardStolen : {true, false}) {
    ReceiveDeal("9c 2d 5c 6c 9d Ah Jd Kh Ks", "1");
    ReceiveNextTurn("1", DISCARD);
    ReceiveDiscard("1", "5h");
    if (isCardStolen) ReceiveSteal("3", "1", "5h");
    ReceiveGameEnd({"3", ownId, "0", "1"}, POINT);
    WaitUntilResultIsShown();
    EXPECT_EQ(stage.Find("missionObject").IsActive(), isCardStolen);
    WaitUntilResultIsOver();
  }
}

struct RummyInvitationTest : RummySceneTest {
  const RummyRoomStateInfo fullRoom = MakeRoomState();
  bool CanInvite() { return stage.Find("inviteButton").Get<GameButton>()->GetState() == GameButton::State::Normal; }
  void ReceiveRoomStateWithOwner(int ownerSeat) {
    RummyRoomStateInfo room = fullRoom;
    room.set_ownerindex(ownerSeat);
    ReceiveRoomState(room);
  }
};

TEST_F(RummyInvitationTest, AfterAPlayerLeavesOnlyTheOwnerCanInvite) {
  for (int owner : {0, ownSeat}) {
    ReceiveRoomStateWithOwner(owner);
    // By design, a new room state enables the button for every player, also at a full table.
    EXPECT_TRUE(CanInvite()) << "the player could not invite anybody";
    ReceiveLeave(1);
    EXPECT_EQ(CanInvite(), owner == ownSeat) << "the wrong player could invite others";
  }
}

TEST_F(RummyInvitationTest, NobodyCanInviteWhenTheTableIsFullAgain) {
  for (int owner : {0, ownSeat}) {
    ReceiveRoomStateWithOwner(owner);
    ReceiveLeave(1);
    ASSERT_TRUE(PopupUtil::ShowPopup<PopupRoomInvite>());
    ReceiveJoin(fullRoom.rummyplayerinfo(1));
    EXPECT_FALSE(CanInvite());
    EXPECT_FALSE(PopupUtil::FindPopup<PopupRoomInvite>());
  }
}

TEST_F(RummySceneTest, ALatePlayerWaitsForTheNextHand) {
  const RummyRoomStateInfo room = MakeRoomState();
  ReceiveRoomState(room);
  ReceiveLeave(3);
  ReceiveDeal();
  ReceiveJoin(room.rummyplayerinfo(3));
  EXPECT_FALSE(CanPress("start")) << "the start button appeared during a hand";
  constexpr int drawsPerPlayer = 4;
  EXPECT_EQ(Game().DrawsLeft(), 3 * drawsPerPlayer - 1) << "the cards were not dealt to three players";
  EXPECT_EQ(HandText(3), "");
}

TEST_F(RummySceneTest, AnOwnerWhoComesBackIsStillMarked) {
  RummyRoomStateInfo room = MakeRoomState();
  room.set_ownerindex(3);
  ReceiveRoomState(room);
  ReceiveLeave(3);
  ReceiveJoin(room.rummyplayerinfo(3));
  EXPECT_TRUE(Table().GetSeatOnTable(3).object.FindDescendant("hostMark")->IsActive());
}

TEST_F(RummySceneTest, PlayersWhoJoinOrLeaveDoNotBlockATap) {
  const RummyRoomStateInfo room = MakeRoomState();
  ReceiveRoomState(room);
  ReceiveDeal();
  ReceiveNextTurn(ownId, DISCARD);
  const std::function<void()> messages[] = {[&] { ReceiveLeave(3, withoutWaiting); },
                                            [&] { ReceiveJoin(room.rummyplayerinfo(3), withoutWaiting); }};
  for (const auto& receive : messages) {
    stage.RunFor(1s);  // the player sees the button for a while
    receive();
    stage.Step();
    EXPECT_TRUE(TryToDiscard());
    Game().StopWaitingForReply();
  }
}

TEST_F(RummySceneTest, ThePlayerCanDiscardRightAfterDrawing) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("9c 2d 5c 6c 9d Ah Jd Kh Ks");
  ReceiveNextTurn(ownId, DRAW_CARD);
  finger.Tap(stage.Find("drawCardButton"));
  ReceiveDraw(ownId, "4h");
  ReceiveNextTurn(ownId, DISCARD);
  EXPECT_TRUE(TryToDiscard());
}

TEST_F(RummySceneTest, ThePlayerCanDiscardRightAfterStealing) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal("9c 2d 5c 6c 9d Ah Jd Kh Ks", "1");
  ReceiveDiscard("1", "9h");
  ReceiveNextTurn(ownId, DRAW_CARD);
  TapOwnCards("9c 9d");
  finger.Tap(stage.Find("createRummyButton"));
  RummyUserStealCardRes reply;
  reply.set_result(RummyUserStealCardRes::SUCCESS);
  Game().UserStealCard(reply);
  ReceiveSteal(ownId, "1", "9h", untilHandled);
  EXPECT_TRUE(TryToDiscard());
}

TEST_F(RummySceneTest, ThePlayerCanDiscardRightAfterLayingDownMelds) {
  SkipToOwnLastDiscard("9c 9d 9h 2d 5c 6c Ah Kh Ks 4h");
  finger.Tap(stage.Find("laydownButton"));
  ReceiveLayDown(ownId, {MakeMeld("9c 9d 9h")}, untilHandled);
  EXPECT_TRUE(TryToDiscard());
}

auto FindHelp() { return PopupUtil::FindPopup<PopupHelp_Kimbo>(); }

struct RummyHelpTest : RummySceneTest {
  RummyHelpTest() {
    PlayerPrefs::Set(RummyConstant::HELP_POPUP_NOT_SHOW_KEY, 0);
    OpenTableWithoutPlayers();
  }
};

TEST_F(RummyHelpTest, OpensByItselfUntilTurnedOff) {
  ASSERT_TRUE(FindHelp());
  finger.Tap(*FindHelp()->object.FindDescendant("dontShowAgainToggle"));
  finger.Tap(*FindHelp()->object.FindDescendant("close"));
  OpenTableWithoutPlayers();
  EXPECT_FALSE(FindHelp());
}

TEST_F(RummyHelpTest, HasFivePagesInBothLanguages) {
  for (Language language : {Language::English, Language::Vietnamese}) {
    LocalizingStringManager::ChangeLanguage(language);
    LocalizingStringManager::Localize();
    const bool isEnglish = language == Language::English;
    constexpr int pageCount = 5;
    for (int step = 1; step <= pageCount; ++step) {
      stage.RunFor(1s);                                          // the page moves into view
      const int page = isEnglish ? step : pageCount + 1 - step;  // forwards in English, backwards in Vietnamese
      EXPECT_EQ(FindHelp()->object.FindDescendant("number")->Get<Label>()->text, std::to_string(page) + "/5");
      SaveScreenshotIfRequested("help-" + std::to_string(page) + (isEnglish ? "-en" : "-vi"));
      finger.Tap(*FindHelp()->object.FindDescendant(isEnglish ? "moveNext" : "movePrevious"));
    }
  }
}

TEST_F(RummySceneTest, TheHelpDoesNotCoverTheLocalPlayersTurn) {
  ReceiveRoomState(MakeRoomState());
  ReceiveDeal();
  const auto openHelp = [&] {
    finger.Tap(stage.Find("help"));
    stage.RunFor(0.5s);  // the popup opens
    EXPECT_TRUE(FindHelp());
  };
  openHelp();
  constexpr int turnMilliseconds = 15000;
  ReceiveNextTurn(ownId, DRAW_CARD, turnMilliseconds);
  EXPECT_FALSE(FindHelp()) << "the help covered the cards when the player's turn began";
  stage.RunFor(0.5s);
  openHelp();
  const auto areLastSeconds = [this] { return Game().GetCurrentRemainTurnTime() < LastSecondsTicker::tickingSeconds; };
  RunUntil("the player's last seconds begin", areLastSeconds, /*timeout=*/15s);
  stage.RunFor(0.1s);
  EXPECT_FALSE(FindHelp()) << "the help covered the player's last seconds";
}

}  // namespace
}  // namespace plazio
