// Tests of the Tien len table without a server. They run its procedures with messages of their own.
#include "games/tienlen/scene_testing.h"
#include "table/room_network_manager.h"

namespace plazio {
namespace {

TEST_F(TienlenSceneTest, TheLocalPlayerAlwaysSitsAtTheBottom) {
  using SeatPositions = std::map<int, int>;  // by seat index; position 0 is at the bottom, 2 is opposite
  const auto positionsInRoomFor = [this](int playerCount) {
    EnterRoom({.playerCount = playerCount});
    EXPECT_TRUE(Table().Players().IsFull());
    SeatPositions positions;
    Table().Players().ForEachPlayer([&](auto& seat) { positions[seat.serverIndex] = seat.clientIndex; });
    return positions;
  };
  EXPECT_EQ(positionsInRoomFor(4), (SeatPositions{{ownSeat, 0}, {3, 1}, {0, 2}, {1, 3}}));
  EXPECT_EQ(positionsInRoomFor(3), (SeatPositions{{ownSeat, 0}, {0, 1}, {1, 2}}));
  EXPECT_EQ(positionsInRoomFor(2), (SeatPositions{{ownSeat, 0}, {1, 2}})) << "the opponent does not sit opposite";
}

TEST_F(TienlenSceneTest, APlayerWithoutASeatLeavesTheTable) { ExpectLeaveIfNotSeated(MakeRoomInfo()); }

TEST_F(TienlenSceneTest, TheStartButtonIsOnlyForTheBossBetweenHands) {
  const struct {
    const char* name;
    Tienlen::eTienLenRoomState state;
    int boss;
    bool isStartOffered;
  } cases[] = {
      {"the local player is the boss", Tienlen::ROOM_STATE_WAITING, ownSeat, true},
      {"another player is the boss", Tienlen::ROOM_STATE_WAITING, 1, false},
      {"the hand is over", Tienlen::ROOM_STATE_RESULT, ownSeat, true},
      {"leader pick", Tienlen::ROOM_STATE_SUN_SELECT, ownSeat, false},
      {"the cards are dealt", Tienlen::ROOM_STATE_START_GAME, ownSeat, false},
      {"a card was played", Tienlen::ROOM_STATE_THROW_CARD, ownSeat, false},
      {"between two rounds", Tienlen::ROOM_STATE_ROUND_END, ownSeat, false},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    auto info = MakeRoomInfo({.state = each.state});
    info.mutable_room_info()->set_boss_seat_index(each.boss);
    QueueAndAdvance(Table().Proc_SetRoomInfo(info), 0.2s);
    EXPECT_EQ(IsVisible("start"), each.isStartOffered);
  }
}

TEST_F(TienlenSceneTest, TheClientReportsReadyAfterEachRoomInfo) {
  for (const auto state : {Tienlen::ROOM_STATE_WAITING, Tienlen::ROOM_STATE_SUN_SELECT, Tienlen::ROOM_STATE_START_GAME,
                           Tienlen::ROOM_STATE_THROW_CARD, Tienlen::ROOM_STATE_ROUND_END, Tienlen::ROOM_STATE_RESULT}) {
    TakeSentMessageNames();
    EnterRoom({.state = state});
    EXPECT_EQ(TakeSentMessageNames(), "AIOReadyGameToS") << state;
  }
}

struct TienlenRunningHandTest : TienlenSceneTest {
  // The player on seat 0 has finished, seat 1 has passed, and it is the turn of seat 3.
  static Tienlen::RoomInfoReply MakeRunningHand(Tienlen::eTienLenRoomState state) {
    auto info = MakeRoomInfo({.state = state});
    auto& room = *info.mutable_room_info();
    info.mutable_room_player_infos(0)->set_rank(1);
    info.mutable_room_player_infos(1)->set_is_pass(true);
    room.set_current_turn_index(3);
    for (int i = 0; i < 5; ++i) info.mutable_room_player_infos(3)->add_hand_cards(faceDown);
    AddCards(info.mutable_room_player_infos(ownSeat)->mutable_hand_cards(), "2h 9d 9c Js");
    AddCards(room.mutable_bottom_cards(), "9h 9s");  // the cards to beat
    room.set_bomb_seat_index(1);
    room.set_bomb_multi(2);
    AddCards(room.mutable_bomb_cards(), "2c");  // was beaten by a bomb
    return info;
  }
};

TEST_F(TienlenRunningHandTest, AReturningPlayerSeesTheRunningHand) {
  for (const auto state :
       {Tienlen::ROOM_STATE_START_GAME, Tienlen::ROOM_STATE_THROW_CARD, Tienlen::ROOM_STATE_ROUND_END}) {
    SCOPED_TRACE(state);
    QueueAndAdvance(Table().Proc_SetRoomInfo(MakeRunningHand(state)), 0.5s);
    EXPECT_EQ(Seat(ownSeat).Cards(), Cards("9c 9d Js 2h"));
    EXPECT_TRUE(CanPress("sort"));
    EXPECT_EQ(Table().Players().CardsToBeat(), Cards("9s 9h")) << "the highest card does not come last";
    EXPECT_TRUE(IsVisible("bombSetEffect"));
    EXPECT_EQ(Seat(0).player.state, PlayerState::DIE);  // has no cards left
    EXPECT_TRUE(Seat(1).object.FindDescendant("passMark")->IsActive());
    EXPECT_TRUE(Seat(3).object.FindDescendant("timerGauge")->IsActive());
    SaveScreenshotIfRequested("return");
  }
}

TEST_F(TienlenRunningHandTest, ARoomInfoBetweenHandsRemovesTheLastHand) {
  QueueAndAdvance(Table().Proc_SetRoomInfo(MakeRunningHand(Tienlen::ROOM_STATE_THROW_CARD)), 0.5s);
  EnterRoom();
  EXPECT_TRUE(Seat(ownSeat).CardList().empty());
  EXPECT_FALSE(CanPress("sort"));
  EXPECT_FALSE(IsVisible("bombSetEffect"));
}

// ---- leader pick --------------------------------------------------------------------------------
struct TienlenLeaderPickTest : TienlenSceneTest {
  const Tienlen::SelectCardToC otherPick = MakePickedCard(/*seat=*/1, /*cardIndex=*/2, "Kh");
  const Tienlen::SelectCardToC ownPick = MakePickedCard(ownSeat, /*cardIndex=*/9, "2s");
  // Positions are in design pixels from the table's centre.
  static constexpr Vec2 otherPickPosition{126, 130};
  static constexpr Vec2 ownPickPosition{-252, 130};
  static constexpr Vec2 firstCardPosition{-252, 0};
  static constexpr Vec2 unpickedPosition{0, 0};  // a card lies there, but nobody picks it

  CardData CardAt(Vec2 position) {  // returns CardData() if no card lies there
    CardUI* found = nullptr;
    stage.ForEach<CardUI>([&](CardUI& card) {
      if (card.isUsed && (card.object.position.Flat() - position).Length() < 1) found = &card;
    });
    return found ? found->Get() : CardData();
  }
  bool TryPick(Vec2 position) {  // taps there; returns whether that picked a card
    TakeSentMessageNames();
    finger.Tap(position);
    return TakeSentMessageNames() == "SelectCardToS";
  }
  // The message that a client gets if it reconnects after these picks.
  static Tienlen::SelectTurnCardToC MakeRunningPick(const std::vector<Tienlen::SelectCardToC>& earlierPicks,
                                                    const std::vector<int>& seats = {0, 1, 2, 3}) {
    Tienlen::SelectTurnCardToC pick = MakeLeaderPick(/*cardCount=*/10, seats);
    for (const auto& picked : earlierPicks) {
      *pick.mutable_suncardinfos(picked.selectinfo().card_index()) = picked.selectinfo();
    }
    pick.set_timer_count(3);  // seconds since the pick began
    return pick;
  }
};

TEST_F(TienlenLeaderPickTest, ThePlayerPicksOneCardAfterTheDeal) {
  EnterRoom();
  QueueAndAdvance(Table().Proc_StartSelectTurnCard(MakeLeaderPick()), 0.8s);
  EXPECT_FALSE(TryPick(otherPickPosition)) << "a card can be picked while the cards are dealt";
  WaitUntilProceduresEnd();
  EXPECT_TRUE(TryPick(otherPickPosition));
  EXPECT_FALSE(TryPick(unpickedPosition)) << "a second card can be picked";
  EXPECT_EQ(Seat(ownSeat).GetRemainingTimer(), 0) << "the player's time continues after the pick";
}

TEST_F(TienlenLeaderPickTest, APlayerWhoWasTooSlowPicksAnotherCard) {
  EnterRoom();
  RunToEnd(Table().Proc_StartSelectTurnCard(MakeLeaderPick()));
  EXPECT_TRUE(TryPick(otherPickPosition));
  Tienlen::SelectCardToC refused;  // since another player was quicker
  refused.set_ret_code(Tienlen::SelectCardToC::RET_FAIL);
  QueueAndAdvance(Table().Proc_SelectTurnCard(otherPick), 0.1s);
  QueueAndAdvance(Table().Proc_SelectTurnCard(refused), 0.5s);
  EXPECT_NEAR(Seat(ownSeat).GetRemainingTimer(), Seat(3).GetRemainingTimer(), 0.1)
      << "the local player's time stopped after a refusal";
  EXPECT_EQ(CardAt(otherPickPosition), Cards("Kh")[0]);
  EXPECT_FALSE(TryPick(otherPickPosition));
  EXPECT_TRUE(TryPick(ownPickPosition));
  QueueAndAdvance(Table().Proc_SelectTurnCard(ownPick), 0.5s);
  EXPECT_EQ(CardAt(ownPickPosition), Cards("2s")[0]);
  SaveScreenshotIfRequested("pick");
}

TEST_F(TienlenLeaderPickTest, AReconnectShowsTheEarlierPicks) {
  EnterRoom({.state = Tienlen::ROOM_STATE_SUN_SELECT});
  QueueAndAdvance(Table().Proc_StartSelectTurnCard(MakeRunningPick({otherPick})), 0.1s);
  EXPECT_EQ(CardAt(otherPickPosition), Cards("Kh")[0]);
  EXPECT_TRUE(TryPick(ownPickPosition));
  QueueAndAdvance(Table().Proc_StartSelectTurnCard(MakeRunningPick({otherPick, ownPick})), 0.1s);
  EXPECT_FALSE(TryPick(unpickedPosition)) << "a player who has picked can pick again";
}

TEST_F(TienlenLeaderPickTest, TheResultRevealsPicksThatTheClientMissed) {
  EnterRoom({.state = Tienlen::ROOM_STATE_SUN_SELECT});
  QueueAndAdvance(Table().Proc_StartSelectTurnCard(MakeRunningPick({otherPick, ownPick})), 0.1s);
  Tienlen::SelectTurnCardResultToC result;
  result.set_boss_seat_index(ownSeat);
  for (const auto& picked : {otherPick, ownPick, MakePickedCard(/*seat=*/0, /*cardIndex=*/0, "3s"),
                             MakePickedCard(/*seat=*/3, /*cardIndex=*/1, "9d")}) {
    *result.add_selectsuncardinfos() = picked.selectinfo();
  }
  Table().AddProc(Table().Proc_ResultSelectTurnCard(result));
  RunUntil("a pick that the client missed is revealed", [&] { return CardAt(firstCardPosition) == Cards("3s")[0]; });
  stage.RunFor(0.5s);
  SaveScreenshotIfRequested("first");
  WaitUntilProceduresEnd();
  EXPECT_EQ(CardAt(otherPickPosition), CardData()) << "cards of the pick are left on the table";
}

TEST_F(TienlenLeaderPickTest, APlayerWhoOnlyWatchesIsNotAskedToPick) {
  EnterRoom();
  QueueAndAdvance(Table().Proc_StartSelectTurnCard(MakeRunningPick({otherPick}, /*seats=*/{0, 1})), 0.1s);
  EXPECT_FALSE(IsVisible("titleBG"));
  EXPECT_FALSE(TryPick(unpickedPosition));
  EXPECT_EQ(CardAt(otherPickPosition), Cards("Kh")[0]) << "the pick of another player is not visible";
}

// Usually the result of the pick removes its cards, but the client can miss that message.
TEST_F(TienlenLeaderPickTest, TheDealRemovesTheCardsOfThePick) {
  EnterRoom();
  QueueAndAdvance(Table().Proc_StartSelectTurnCard(MakeRunningPick({otherPick})), 0.1s);
  RunToEnd(Table().Proc_SetGameStart(MakeStartGame("3s 4d")));
  EXPECT_EQ(CardAt(otherPickPosition), CardData()) << "cards of the pick are left on the table";
}

TEST_F(TienlenSceneTest, AMissedPickDoesNotCountTowardsAfk) {
  EnterRoom();
  QueueAndAdvance(Table().Proc_StartSelectTurnCard(MakeLeaderPick()), 14s);  // the player doesn't pick a card
  RunToEnd(Table().Proc_SetGameStart(MakeStartGame("3s 4d")));
  // Players are AFK after 30 seconds without a touch, counted from the beginning of their turn.
  QueueAndAdvance(Table().Proc_StartTurn(MakeNoticeTurn(ownSeat)), 20s);
  EXPECT_FALSE(TakeAfkReport());
  stage.RunFor(11s);
  EXPECT_TRUE(TakeAfkReport());
}

// ---- turns --------------------------------------------------------------------------------------
TEST_F(TienlenSceneTest, ButtonsFollowTheTurnAndTheSelectedCards) {
  StartHand("3s 3h 6c 9d");
  struct Case {
    std::string table, selected;
    bool isPlayersTurn;
    const char* enabledButtons;
  };
  const Case cases[] = {
      {"", "", false, "sort"},
      {"", "6c", false, "sort cancleSelect"},
      {"", "", true, "sort"},
      {"", "6c 9d", true, "sort cancleSelect"},
      {"", "3h 3s", true, "sort cancleSelect throw"},
      {"7d", "", true, "sort pass"},
      {"7d", "6c", true, "sort cancleSelect pass"},
      {"7d", "9d", true, "sort cancleSelect pass throw"},
  };
  TienlenUserAddUI& bar = Seat(ownSeat).ForUserUI();
  for (const Case& each : cases) {
    SCOPED_TRACE(each.selected + " on " + each.table + (each.isPlayersTurn ? ", to act" : ""));
    if (each.isPlayersTurn) bar.StartTurn(Cards(each.table));
    TapOwnCards(each.selected);
    std::string enabledButtons;
    for (const char* button : {"sort", "cancleSelect", "pass", "throw", "reserve"}) {
      if (CanPress(button)) enabledButtons += (enabledButtons.empty() ? "" : " ") + std::string(button);
    }
    EXPECT_EQ(enabledButtons, each.enabledButtons);
    if (!each.selected.empty()) TapButton("cancleSelect");
    bar.EndTurn();
    stage.RunFor(0.2s);
  }
}

TEST_F(TienlenSceneTest, AGreyPlayButtonExplainsWhy) {
  StartHand("3s 3h 6c 9d");
  const struct {
    std::string table, selected;
    bool isPlayersTurn;
    const char* reasonKey;
  } cases[] = {
      {"", "", false, "@Tienlen_Why_NoTurn"},    {"", "6c", false, "@Tienlen_Why_NoTurn"},
      {"", "", true, "@Tienlen_Why_Choose"},  // the player leads
      {"", "6c 9d", true, "@Tienlen_Why_NoSet"}, {"7d", "", true, "@Tienlen_Why_Choose"},
      {"7d", "6c", true, "@Tienlen_Why_TooLow"},
  };
  TienlenUserAddUI& bar = Seat(ownSeat).ForUserUI();
  const Object& why = *stage.SceneRoot().FindDescendant("why");
  for (const auto& each : cases) {
    SCOPED_TRACE(each.selected + " on " + each.table + (each.isPlayersTurn ? ", to act" : ""));
    if (each.isPlayersTurn) bar.StartTurn(Cards(each.table));
    TapOwnCards(each.selected);
    TakeSentMessageNames();
    TapButton("throw");
    EXPECT_EQ(TakeSentMessageNames(), "") << "a disabled button sent a request";
    EXPECT_TRUE(why.IsActive());
    EXPECT_EQ(why.GetInTree<Label>()->text, PlayerText(Translate(each.reasonKey)).EscapedForMarkup());
    if (!each.selected.empty()) TapButton("cancleSelect");
    bar.EndTurn();
    stage.RunFor(0.2s);
  }
}

// The local player has played the three of spades, and the server has not replied yet.
struct TienlenPendingPlayTest : TienlenSceneTest {
  TienlenPendingPlayTest() {
    StartHand(fourPairs);
    QueueAndAdvance(Table().Proc_StartTurn(MakeNoticeTurn(ownSeat)), 0.2s);
    TapOwnCards("3s");
    TapButton("throw");
  }
  void RefusePlay() {
    auto refused = MakeTurnResult(ownSeat, "3s");
    refused.set_ret_code(Tienlen::TurnResultToC::RET_FAIL);
    QueueAndAdvance(Table().Proc_ResultTurn(refused), 0.2s);
  }
};

TEST_F(TienlenPendingPlayTest, NoExplanationAppearsBeforeTheReply) {
  EXPECT_TRUE(TakeSentMessageNames().ends_with("ThrowCardToS"));
  EXPECT_FALSE(CanPress("throw"));
  TapButton("throw");
  EXPECT_FALSE(IsVisible("why")) << "the second tap of a double tap shows an explanation";
  stage.RunFor(2s);
  TapButton("throw");
  EXPECT_FALSE(IsVisible("why")) << "an explanation appears although only the reply is late";
}

TEST_F(TienlenPendingPlayTest, ARefusedPlayCanBeCorrected) {
  RefusePlay();
  EXPECT_TRUE(CanPress("throw"));
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards(fourPairs)) << "the refused card left the hand";
}

TEST_F(TienlenPendingPlayTest, ThePlayersTimeContinuesAfterARefusedPlay) {
  RefusePlay();
  EXPECT_TRUE(Seat(ownSeat).object.FindDescendant("timerGauge")->IsActive());
  TakeSentMessageNames();
  stage.RunFor(15s);  // the player's time ends
  EXPECT_EQ(TakeSentMessageNames(), "ThrowCardToS") << "nothing was sent when the player's time was over";
}

// The button "reserve" takes back a pass, so that the player returns to the round.
TEST_F(TienlenSceneTest, APassCanBeTakenBack) {
  StartHand(fourPairs);
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "")));
  EXPECT_TRUE(IsVisible("passMark"));
  EXPECT_TRUE(CanPress("reserve")) << "four consecutive pairs don't allow a return to the round";
  SaveScreenshotIfRequested("reserve");
  TakeSentMessageNames();
  TapButton("reserve");
  EXPECT_EQ(TakeSentMessageNames(), "ResumedGameToS");
  QueueAndAdvance(Table().Proc_TurnResume(MakeReturnToRoundReply(/*isAllowed=*/true)), 0.1s);
  EXPECT_FALSE(IsVisible("reserve"));
  EXPECT_FALSE(IsVisible("passMark"));
}

TEST_F(TienlenSceneTest, ARefusedReturnToTheRoundCanBeRequestedAgain) {
  StartHand(fourPairs);
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "")));
  TapButton("reserve");
  EXPECT_FALSE(IsVisible("reserve"));
  QueueAndAdvance(Table().Proc_TurnResume(MakeReturnToRoundReply(/*isAllowed=*/false)), 0.1s);
  EXPECT_TRUE(CanPress("reserve"));
  EXPECT_TRUE(IsVisible("passMark"));
}

TEST_F(TienlenSceneTest, APassCannotBeTakenBackAfterTheRound) {
  StartHand(fourPairs);
  auto lastPass = MakeTurnResult(ownSeat, "");
  lastPass.set_isroundend(true);
  QueueAndAdvance(Table().Proc_ResultTurn(lastPass), 0.2s);
  EXPECT_FALSE(IsVisible("reserve")) << "the player can return although the round has ended";
  WaitUntilProceduresEnd();
  QueueAndAdvance(Table().Proc_TurnResume(MakeReturnToRoundReply(/*isAllowed=*/false)), 0.1s);
  EXPECT_FALSE(IsVisible("reserve")) << "the refusal of a late request shows the button again";
  RunToEnd(Table().Proc_StartTurn(MakeNoticeTurn(3)));  // another player begins the next round
  QueueAndAdvance(Table().Proc_TurnResume(MakeReturnToRoundReply(/*isAllowed=*/false)), 0.1s);
  EXPECT_FALSE(IsVisible("reserve")) << "a refusal in the next round shows the button again";
}

// The pass button and the button that undoes a pass ("reserve") take each other's place.
TEST_F(TienlenSceneTest, ADoubleTapOnTheUndoPassButtonDoesNotPassAgain) {
  StartHand(fourPairs);
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(1, "2d")));
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "")));
  TakeSentMessageNames();
  TapButton("reserve");
  QueueAndAdvance(Table().Proc_StartTurn(MakeNoticeTurn(ownSeat)), 0.1s);
  EXPECT_TRUE(CanPress("pass"));
  finger.TapImmediately(*stage.SceneRoot().FindDescendant("pass"));
  EXPECT_EQ(TakeSentMessageNames(), "ResumedGameToS");
}

TEST_F(TienlenSceneTest, ADoubleTapOnTheUndoPassButtonDoesNotPassInATurnThatBeginsImmediately) {
  StartHand(fourPairs);
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "")));
  const Vec2 point = finger.CentreOf(*stage.SceneRoot().FindDescendant("reserve"));
  finger.Tap(point);
  Seat(ownSeat).ForUserUI().StartTurn(Cards("7d"));
  EXPECT_TRUE(CanPress("pass"));
  TakeSentMessageNames();
  finger.TapImmediately(point);
  EXPECT_EQ(TakeSentMessageNames(), "") << "the second tap of a double tap passed";
}

TEST_F(TienlenSceneTest, ADoubleTapOnPassDoesNotTakeThePassBack) {
  StartHand(fourPairs);
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(1, "7d")));
  RunToEnd(Table().Proc_StartTurn(MakeNoticeTurn(ownSeat)));
  TakeSentMessageNames();
  const Vec2 point = finger.CentreOf(*stage.SceneRoot().FindDescendant("pass"));
  finger.Tap(point);
  stage.RunFor(0.5s);
  QueueAndAdvance(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "")), 0.1s);
  EXPECT_TRUE(CanPress("reserve"));
  finger.TapImmediately(point);
  EXPECT_EQ(TakeSentMessageNames(), "ThrowCardToS")
      << "the second tap took back the pass (a ThrowCardToS without cards)";
  stage.RunFor(0.3s);
  finger.TapImmediately(point);
  EXPECT_EQ(TakeSentMessageNames(), "ResumedGameToS") << "the player can't take back a pass that they have seen";
}

struct TienlenShownPlaysTest : TienlenSceneTest {
  std::vector<CardData> FaceUpCardsOnScreen() {  // on the table and in the local player's hand, in ascending order
    std::vector<CardData> cards;
    stage.ForEach<CardUI>([&](CardUI& card) {
      if (card.isUsed && !card.Get().IsDefaultCard()) cards.push_back(card.Get());
    });
    std::ranges::stable_sort(cards, SortTienlenCard);
    return cards;
  }
};

TEST_F(TienlenShownPlaysTest, APlayIsShownEvenIfItsCardsAreNotInTheHand) {
  StartHand("3s 4d");
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "Kh")));
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("3s 4d")) << "a card that was not played left the player's hand";
  EXPECT_EQ(FaceUpCardsOnScreen(), Cards("3s 4d Kh"));
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(1, "5s 5h 5c")));
  EXPECT_EQ(FaceUpCardsOnScreen(), Cards("3s 4d 5s 5c 5h")) << "not all cards of the play are visible";
}

TEST_F(TienlenShownPlaysTest, TheLastPlayIsVisibleUntilTheNextRoundBegins) {
  StartHand("3s 4d");
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(1, "5s")));
  auto lastPass = MakeTurnResult(0, "");
  lastPass.set_isroundend(true);
  RunToEnd(Table().Proc_ResultTurn(lastPass));
  EXPECT_EQ(FaceUpCardsOnScreen(), Cards("3s 4d 5s"));
  RunToEnd(Table().Proc_StartTurn(MakeNoticeTurn(1)));
  EXPECT_EQ(FaceUpCardsOnScreen(), Cards("3s 4d"));
}

TEST_F(TienlenSceneTest, ABombIsPaidEvenIfNoPlayIsOnTheTable) {
  StartHand("3s 4d");
  const int bombSender = 3, bombPayer = 1;
  const int64_t payment = 6000;
  auto bomb = MakeTurnResult(bombSender, "");
  SetBomb(bomb, BombState::Set, bombSender, bombPayer, /*multiple=*/4);
  RunToEnd(Table().Proc_ResultTurn(bomb));
  EXPECT_TRUE(IsVisible("bombSetEffect"));
  SetBomb(bomb, BombState::Fire, bombSender, bombPayer, /*multiple=*/4);
  bomb.mutable_bomb_info()->set_bomb_money(payment);
  RunToEnd(Table().Proc_ResultTurn(bomb));
  EXPECT_EQ(Seat(bombPayer).player.gameMoney, goldAtStart - payment) << "the bomb was not paid immediately";
  EXPECT_EQ(Seat(bombSender).player.gameMoney, goldAtStart + payment);
}

// The last play ends the round, and its message also says that seat 0 has finished.
TEST_F(TienlenSceneTest, TheLastPlayOfAPlayerWhoLeftStillCounts) {
  StartHand("3s 4d");
  const int leaver = 3, finished = 0;
  Common::ExitRoomToC exit;
  exit.set_exit_type(static_cast<int>(ExitType::IMMEDIATE));
  exit.set_seat_index(leaver);
  exit.set_boss_seat_index(1);
  auto lastPlay = MakeTurnResult(leaver, "9s");
  lastPlay.set_isroundend(true);
  auto& place = *lastPlay.add_rank_infos();
  place.set_seat_index(finished);
  place.set_rank(1);
  RoomNetworkManager::Instance()->ExitRoom(exit);
  RunToEnd(Table().Proc_ResultTurn(lastPlay));
  EXPECT_EQ(Seat(finished).player.state, PlayerState::DIE);  // has no cards left
  RunToEnd(Table().Proc_StartTurn(MakeNoticeTurn(1)));
  EXPECT_TRUE(Table().Players().CardsToBeat().empty());
}

struct TienlenMissionTest : TienlenSceneTest {
  void StartHandWithMission(MissionType mission) {  // without seat 0, whose player waits for the next hand
    EnterRoom();
    auto start = MakeStartGame("3s 4d");
    start.mutable_start_infos(0)->clear_cards();
    SetMission(start, mission, /*multiple=*/2);
    RunToEnd(Table().Proc_SetGameStart(start));
  }
  std::vector<int> MarkedSeats() {
    constexpr float maxDistance = 0.7f;  // of a mark from its seat, in world coordinates
    std::vector<int> seats;
    stage.ForEach<TienlenMissionEffect>([&](TienlenMissionEffect& mark) {
      for (int seat = 0; seat < 4; ++seat) {
        const float distance = (mark.object.WorldPosition() - Seat(seat).object.WorldPosition()).Length();
        if (mark.isUsed && distance < maxDistance) seats.push_back(seat);
      }
    });
    std::ranges::sort(seats);
    return seats;
  }
};

TEST_F(TienlenMissionTest, TheMissionToWinIsMarkedAtAllSeatsThatPlay) {
  StartHandWithMission(MissionType::Win);
  EXPECT_EQ(MarkedSeats(), (std::vector{1, 2, 3}));
  EXPECT_TRUE(Seat(0).object.FindDescendant("waiting")->IsActive());
  SaveScreenshotIfRequested("mission");
}

TEST_F(TienlenMissionTest, OnlyTheLastPlayerWhoCompletedTheMissionHasItsMark) {
  StartHandWithMission(MissionType::PlayOneCard);
  for (int seat : {1, 3}) {
    auto play = MakeTurnResult(seat, "5s");
    play.set_mission_completer(seat);
    RunToEnd(Table().Proc_ResultTurn(play));
    EXPECT_EQ(MarkedSeats(), std::vector{seat});
  }
}

// ---- the local player's cards -------------------------------------------------------------------
TEST_F(TienlenSceneTest, TheDealSortsTheLocalPlayersCards) {
  EnterRoom();
  auto start = MakeStartGame(fullHand);
  SetMission(start, MissionType::PlayStraight5, /*multiple=*/3);  // for the screenshots
  QueueAndAdvance(Table().Proc_SetGameStart(start), 1.1s);
  SaveScreenshotIfRequested("dealing");
  WaitUntilProceduresEnd();
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As 2h"));
  EXPECT_EQ(Seat(0).CardList().size(), fullHandSize);
  SaveScreenshotIfRequested("dealt");
}

TEST_F(TienlenSceneTest, APlayRemovesItsCardsAndEndsTheTurn) {
  StartHand(fullHand);
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(1, "5s 6h 7d")));
  EXPECT_EQ(Seat(1).CardList().size(), fullHandSize - 3);
  QueueAndAdvance(Table().Proc_StartTurn(MakeNoticeTurn(ownSeat, /*passedSeconds=*/8)), 0.2s);
  TapOwnCards("8c 9d 10h");
  EXPECT_TRUE(IsSelected(*Seat(ownSeat).GetCard(Cards("9d")[0])));
  SaveScreenshotIfRequested("turn");
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "8c 9d 10h")));
  EXPECT_EQ(Seat(ownSeat).CardList().size(), fullHandSize - 3);
  EXPECT_FALSE(Seat(ownSeat).ForUserUI().IsTurn());
}

TEST_F(TienlenSceneTest, ADraggedCardChangesPlacesWithTheCardsThatItPasses) {
  StartHand("3s 4d 5h 6c Js Jh Qd Kc As 2h");
  constexpr float distanceOfCards = 90;  // design pixels
  const Ref<CardUI> first = Seat(ownSeat).CardList()[0];
  const Vec2 from = VisiblePartOf(*first);
  finger.Press(from);
  finger.MoveTo(from + Vec2{3.4f * distanceOfCards, 0}, 0.2s);  // passes three cards; the fourth is too far away
  finger.Release();
  stage.RunFor(0.2s);
  EXPECT_EQ(Seat(ownSeat).CardList()[3], first);
  EXPECT_FALSE(IsSelected(*first));
}

TEST_F(TienlenSceneTest, AShortDragCountsAsATap) {
  StartHand("3s 4d 5h 6c 8c 9d 10h");
  const Ref<CardUI> card = Seat(ownSeat).CardList()[3];
  // Design pixels. From this distance on, the card is nearer to the next card's place than to its own.
  constexpr float minDistanceToChangePlaces = 45;
  for (double time : {0., 0.1, 0.8}) {
    for (float distance : {5, 10, 20, 40, 80}) {
      for (float direction : {-1.f, 1.f}) {
        SCOPED_TRACE(std::to_string(distance * direction) + " in " + std::to_string(time));
        const Vec2 from = VisiblePartOf(*card);
        const int oldIndex = static_cast<int>(Seat(ownSeat).IndexOf(*card));
        const bool wasSelected = IsSelected(*card), isTap = distance < minDistanceToChangePlaces;
        finger.Press(from);
        finger.MoveTo(from + Vec2{distance * direction, 0}, Seconds(time));
        finger.Release();
        stage.RunFor(0.2s);
        EXPECT_EQ(IsSelected(*card), isTap ? !wasSelected : wasSelected);
        EXPECT_EQ(Seat(ownSeat).IndexOf(*card), isTap ? oldIndex : oldIndex + static_cast<int>(direction));
      }
    }
  }
}

TEST_F(TienlenSceneTest, ACardThatIsLiftedAndPutBackIsNotSelected) {
  StartHand("3s 4d 5h 6c 8c 9d 10h");
  const CardUI& card = *Seat(ownSeat).CardList()[3];
  const Vec2 from = VisiblePartOf(card);
  finger.Press(from);
  finger.MoveTo(from + Vec2{0, 90}, 0.2s);
  finger.MoveTo(from, 0.2s);
  finger.Release();
  stage.RunFor(0.2s);
  EXPECT_FALSE(IsSelected(card));
}

TEST_F(TienlenSceneTest, ATapOnTheLocalPlayersChatBubbleSelectsTheCardBelow) {
  StartHand(fullHand);
  Table().Chatting(ownSeat, "Ván này hay quá, tối nay chơi đến khuya luôn nhé");
  stage.RunFor(0.5s);
  CardUI& card = *Seat(ownSeat).CardList()[2];
  finger.Tap(card.object.position.Flat() - Vec2{20, 40});  // the bubble covers the lower left part of the card
  EXPECT_TRUE(IsSelected(card));
}

// If the second tap deselected the card, players could overlook that.
TEST_F(TienlenSceneTest, ADoubleTapSelectsTheCard) {
  StartHand("3s 3h 3d 5h 6c");
  CardUI& card = *Seat(ownSeat).CardList()[1];
  const Vec2 point = VisiblePartOf(card);
  finger.Tap(point);
  stage.RunFor(0.12s);
  finger.TapImmediately(point);
  EXPECT_TRUE(IsSelected(card));
}

TEST_F(TienlenSceneTest, ADoubleTapOnSortCountsOnce) {
  StartHand("3s 3h 4s 4h");
  TapButton("sort");
  finger.TapImmediately(*stage.SceneRoot().FindDescendant("sort"));
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("3s 4s 3h 4h")) << "the cards are not sorted by suit";
}

TEST_F(TienlenSceneTest, TapsOnAMovingHandHitTheIntendedCard) {
  // Taps twice where the card was before it began to move, like a player who aimed at it there.
  const auto expectSelected = [this](const char* intendedCard, const std::function<void()>& startMoving) {
    for (const float delay : {0.f, 0.05f, 0.12f, 0.2f}) {
      SCOPED_TRACE(delay);
      EnterRoom();
      startMoving();
      CardUI& card = *Seat(ownSeat).GetCard(Cards(intendedCard)[0]);
      const Vec2 before = card.object.position.Flat();
      RunUntil("the card moves", [&] { return card.object.position.Flat() != before; });
      stage.RunFor(Seconds(delay));
      const Vec2 nearNextCard = before + Vec2{20, 0};  // the next card begins at 24
      finger.TapImmediately(nearNextCard);
      stage.RunFor(0.12s);
      finger.TapImmediately(nearNextCard);
      for (auto& shown : Seat(ownSeat).CardList()) {
        EXPECT_EQ(IsSelected(*shown), shown == &card) << CardPictureName(shown->Get());
      }
      WaitUntilProceduresEnd();
    }
  };
  for (const char* played : {"3s", "9d 10h Js Qd Kc"}) {
    expectSelected("6c", [&] {
      RunToEnd(Table().Proc_SetGameStart(MakeStartGame("3s 3h 3d 5h 6c 8c 9d 10h Js Qd Kc")));
      Table().AddProc(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, played)));
    });
  }
  expectSelected("2h", [&] {  // the hand sorts itself after the deal
    Table().AddProc(Table().Proc_SetGameStart(MakeStartGame("3s 2h 3d 9d Js Qd 10h")));
    WaitUntilFirstCardIsOpen(/*minCardCount=*/7);
    stage.RunFor(0.3s);  // until the last card lies still, too
  });
}

TEST_F(TienlenSceneTest, ATapOnAPlayedCardSelectsNoNeighbour) {
  StartHand("3s 3h 4s 5h 6c 7s 7h 8c Qd 2s");
  const auto positionOf = [this](const char* card) {
    return Seat(ownSeat).GetCard(Cards(card)[0])->object.position.Flat();
  };
  const Vec2 playedCard = VisiblePartOf(*Seat(ownSeat).GetCard(Cards("8c")[0]));  // the 8c covers a part of the 7h
  const Vec2 queen = positionOf("Qd");
  Table().AddProc(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "5h 6c 7s 8c")));
  RunUntil("all played cards have left the hand", [this] { return Seat(ownSeat).CardList().size() == 6; });
  stage.RunFor(0.1s);
  finger.TapImmediately(playedCard);
  finger.TapImmediately(queen);  // a card that stays in the hand can be tapped
  stage.RunFor(0.12s);
  for (auto& card : Seat(ownSeat).CardList()) {
    EXPECT_EQ(IsSelected(*card), card->Get() == Cards("Qd")[0]) << CardPictureName(card->Get());
  }
  EXPECT_NEAR(positionOf("Qd").x - positionOf("7h").x, positionOf("7h").x - positionOf("4s").x, 1)
      << "the gaps of the played cards are not closed";
}

TEST_F(TienlenSceneTest, OneFingerCanDragWhileAnotherSelects) {
  StartHand("3s 4s 5h 6c 7s 8c");
  CardUI &dragged = *Seat(ownSeat).CardList()[0], &selected = *Seat(ownSeat).CardList()[4];
  const Vec2 from = dragged.object.position.Flat(), last = Seat(ownSeat).CardList()[5]->object.position.Flat();
  finger.Press(from);
  finger.MoveTo(from + Vec2{100, 0}, 0.2s);
  secondFinger.TapImmediately(VisiblePartOf(selected));
  finger.MoveTo(last, 0.2s);
  finger.Release();
  EXPECT_TRUE(IsSelected(selected));
  EXPECT_EQ(Seat(ownSeat).CardList()[5], &dragged);
}

TEST_F(TienlenSceneTest, TheDealTakesNoLongerAtALowFrameRate) {
  EnterRoom();
  Table().AddProc(Table().Proc_SetGameStart(MakeStartGame(fullHand)));
  for (int frame = 0; frame < 10; ++frame) stage.Step(0.1s);  // only 10 frames in a second
  for (int seat = 0; seat < 4; ++seat) EXPECT_EQ(Seat(seat).CardList().size(), fullHandSize) << seat;
}

TEST_F(TienlenSceneTest, ACardTouchedDuringTheDealStaysInPlace) {
  EnterRoom();
  Table().AddProc(Table().Proc_SetGameStart(MakeStartGame(fullHand)));
  WaitUntilFirstCardIsOpen(/*minCardCount=*/1);
  const Ref<CardUI> first = Seat(ownSeat).CardList()[0];
  const float position = first->object.position.x;
  finger.Tap(first->object.position.Flat());
  stage.RunFor(0.15s);
  EXPECT_EQ(first->object.position.x, position);
  EXPECT_TRUE(IsSelected(*first));
  TapButton("cancleSelect");
  WaitUntilProceduresEnd();
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As 2h")) << "not all cards are open";
}

TEST_F(TienlenSceneTest, ResizingTheWindowKeepsAllHandsInPlace) {
  StartHand("3s 4d 5h 6c 8c");
  const auto largestOffset = [this] {  // the largest distance of a card from its position in the hand
    float largest = 0;
    for (int seat = 0; seat < 4; ++seat) {
      for (int i = 0; i < static_cast<int>(Seat(seat).CardList().size()); ++i) {
        const Vec2 position = Seat(seat).CardList()[i]->object.position.Flat();
        largest = std::max(largest, (position - Seat(seat).GetCardPosition(i)).Length());
      }
    }
    return largest;
  };
  EXPECT_LT(largestOffset(), 1);
  screen.SetSize(2048, 1536);  // a tablet
  stage.Step();
  EXPECT_LT(largestOffset(), 1);
  TapButton("sort");  // the cards begin to move
  stage.RunFor(0.05s);
  screen.SetSize(2340, 1080);  // a phone
  stage.RunFor(0.3s);
  EXPECT_LT(largestOffset(), 1);
  Table().Players().User().SwitchSortCard();
  stage.RunFor(0.3s);
  EXPECT_LT(largestOffset(), 1);
}

// ---- reconnects ---------------------------------------------------------------------------------
// The local player has selected 3h and 3s, and drags the four to the left.
struct TienlenReconnectTest : TienlenSceneTest {
  TienlenReconnectTest() {
    StartHand("3s 3h 4s 5h 6c");
    TapOwnCards("3h 3s");
    finger.Press(PositionAt(2));
    finger.MoveTo(PositionAt(0), 0.3s);
  }
  Vec2 PositionAt(size_t index) { return VisiblePartOf(*Seat(ownSeat).CardList()[index]); }
  void Reconnect(const char* hand) {
    auto room = MakeRoomInfo({.state = Tienlen::ROOM_STATE_THROW_CARD});
    for (auto& player : *room.mutable_room_player_infos()) {
      for (const CardData& card : Cards(hand)) {
        player.add_hand_cards(player.seat_index() == ownSeat ? card.GetServerData() : faceDown);
      }
    }
    QueueAndAdvance(Table().Proc_SetRoomInfo(room), 0.1s);
  }
  const std::vector<CardData>& SelectedCards() { return Seat(ownSeat).ForUserUI().Selected(); }
};

TEST_F(TienlenReconnectTest, AReconnectKeepsTheOrderAndTheSelection) {
  Reconnect("3s 3h 4s 5h 6c");  // ends the drag, although the finger stays down
  finger.MoveTo(PositionAt(4), 0.3s);
  finger.Release();
  stage.RunFor(0.2s);
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("4s 3s 3h 5h 6c")) << "the hand changed, or the finger dragged another card";
  EXPECT_EQ(SelectedCards(), Cards("3h 3s"));
}

TEST_F(TienlenReconnectTest, AReconnectAfterAPlayKeepsTheOrderOfTheOtherCards) {
  finger.Release();
  Reconnect("3s 4s 5h 6c");
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("4s 3s 5h 6c"));
  EXPECT_EQ(SelectedCards(), Cards("3s"));
}

TEST_F(TienlenReconnectTest, ANewHandIsSortedAfterAReconnect) {
  finger.Release();
  Reconnect("3s 4d 5h 6c");  // a new hand, since the old one had no 4d
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("3s 4d 5h 6c")) << "a new hand has the order of the old one";
  EXPECT_TRUE(SelectedCards().empty());
}

TEST_F(TienlenSceneTest, AReconnectLeavesNothingOfInterruptedAnimations) {
  const int winner = 1;
  auto deal = MakeStartGame("3s 3h 3c 3d 2h");
  SetMission(deal, MissionType::PlayStraight5, /*multiple=*/3);
  auto bomb = MakeTurnResult(winner, "4s 4c 4d 4h");
  AddCards(bomb.mutable_add_bomb_cards(), "2h");  // the beaten card
  bomb.set_mission_completer(winner);
  SetBomb(bomb, BombState::Set, winner, ownSeat, /*multiple=*/2);
  auto explosion = MakeTurnResult(3, "2s");
  SetBomb(explosion, BombState::Fire, winner, ownSeat, /*multiple=*/2);
  explosion.mutable_bomb_info()->set_bomb_money(1000);
  const auto result = MakeGameResult({{.seat = winner,
                                       .place = 1,
                                       .moneyChange = 90'000,
                                       .cardsLeft = dragonStraight,
                                       .outrightWinCode = OutrightWinCode::dragonStraight},
                                      {.seat = ownSeat, .place = 2, .moneyChange = -90'000, .cardsLeft = "3c"}});

  const std::vector<std::function<Routine()>> procedures{
      [&] { return Table().Proc_StartSelectTurnCard(MakeLeaderPick()); },
      [&] { return Table().Proc_SetGameStart(deal); },
      [&] { return Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "2h")); },
      [&] { return Table().Proc_ResultTurn(bomb); },
      [&] { return Table().Proc_ResultTurn(explosion); },
      [&] { return Table().Proc_ShowGameResult(result); },
  };
  auto roomAfterReconnect = MakeRoomInfo({.state = Tienlen::ROOM_STATE_THROW_CARD});
  SetMission(*roomAfterReconnect.mutable_room_info(), MissionType::PlayStraight5, /*multiple=*/3);
  ExpectCleanReconnects(procedures, roomAfterReconnect, /*duration=*/22s);
}

}  // namespace
}  // namespace plazio
