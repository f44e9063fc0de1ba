// Tests of the Tien len table without a server: the tests run the procedures with the messages.
#include "games/tienlen/scene_testing.h"
#include "table/room_network_manager.h"

namespace plazio {
namespace {

TEST_F(TienlenSceneTest, TheLocalPlayerAlwaysSitsAtTheBottom) {
  EnterRoom();
  // The seat positions (clientIndex) begin at the bottom.
  EXPECT_EQ(Seat(ownSeat).clientIndex, 0);
  EXPECT_EQ(Seat(3).clientIndex, 1);
  EXPECT_EQ(Seat(0).clientIndex, 2);
  EXPECT_EQ(Seat(1).clientIndex, 3);
  EnterRoom({.players = 2});
  EXPECT_EQ(Seat(ownSeat).clientIndex, 0);
  EXPECT_EQ(Seat(1).clientIndex, 2) << "the opponent does not sit opposite";
  EXPECT_TRUE(Table().Players().IsFull());
}

TEST_F(TienlenSceneTest, ARoomInfoIsShownInEveryState) {
  struct Case {
    const char* name;
    Tienlen::eTienLenRoomState state;
    int boss;  // the seat that may start the next hand
    bool isStartOffered, areCardsDealt;
  };
  const Case cases[] = {
      {"the local player may start", Tienlen::ROOM_STATE_WAITING, ownSeat, true, false},
      {"another player may start", Tienlen::ROOM_STATE_WAITING, 1, false, false},
      {"the result is visible", Tienlen::ROOM_STATE_RESULT, ownSeat, true, false},
      {"leader pick", Tienlen::ROOM_STATE_SUN_SELECT, ownSeat, false, false},
      {"the cards are dealt", Tienlen::ROOM_STATE_START_GAME, ownSeat, false, true},
      {"a card was played", Tienlen::ROOM_STATE_THROW_CARD, ownSeat, false, true},
      {"between two rounds", Tienlen::ROOM_STATE_ROUND_END, ownSeat, false, true},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    auto info = MakeRoomInfo({.state = each.state});
    auto& room = *info.mutable_room_info();
    room.set_boss_seat_index(each.boss);
    if (each.areCardsDealt) {
      // The player on seat 0 has finished, seat 1 has passed, and it is the turn of seat 3.
      info.mutable_room_player_infos(0)->set_rank(1);
      info.mutable_room_player_infos(1)->set_is_pass(true);
      room.set_current_turn_index(3);
      for (int i = 0; i < 5; ++i) info.mutable_room_player_infos(3)->add_hand_cards(faceDown);
      AddCards(info.mutable_room_player_infos(ownSeat)->mutable_hand_cards(), "2h 9d 9c Js");
      AddCards(room.mutable_bottom_cards(), "9h 9s");  // the cards to beat
      room.set_bomb_seat_index(1);
      room.set_bomb_multi(2);
      AddCards(room.mutable_bomb_cards(), "2c");  // was beaten by a bomb
    }
    TakeSentMessageNames();
    Run(Table().Proc_SetRoomInfo(info), 0.5s);
    EXPECT_EQ(TakeSentMessageNames(), "AIOReadyGameToS");
    EXPECT_EQ(IsVisible("start"), each.isStartOffered);
    EXPECT_EQ(CanPress("sort"), each.areCardsDealt);
    EXPECT_EQ(IsVisible("bombSetEffect"), each.areCardsDealt);
    if (!each.areCardsDealt) continue;
    EXPECT_EQ(Seat(ownSeat).Cards(), Cards("9c 9d Js 2h"));
    EXPECT_EQ(Table().Players().CardsToBeat(), Cards("9s 9h")) << "the highest card does not come last";
    EXPECT_EQ(Seat(0).player.state, PlayerState::DIE);
    EXPECT_TRUE(Seat(1).object.FindDescendant("passMark")->IsActive());
    EXPECT_TRUE(Seat(3).object.FindDescendant("timerGauge")->IsActive());
    SaveScreenshot("return");
  }
  ExpectLeaveIfNotSeated(MakeRoomInfo());
}

// ---- leader pick --------------------------------------------------------------------------------
struct TienlenLeaderPickTest : TienlenSceneTest {
  // Each pick is the seat, the card's index in the message, and the card.
  const Tienlen::SelectCardToC otherPick = MakePickedCard(1, 2, "Kh"), ownPick = MakePickedCard(ownSeat, 9, "2s");
  // Positions of these two cards, of the card with index 0, and of another one that nobody picks.
  static constexpr Vec2 otherCard{126, 130}, ownCard{-252, 130}, firstCard{-252, 0}, unpickedCard{0, 0};

  CardData CardAt(Vec2 position) {  // returns CardData() if no card lies there
    CardUI* found = nullptr;
    stage.ForEach<CardUI>([&](CardUI& card) {
      if (card.isUsed && (card.object.position.Flat() - position).Length() < 1) found = &card;
    });
    return found ? found->Get() : CardData();
  }
  bool CanPick(Vec2 position) {
    TakeSentMessageNames();
    finger.Tap(position);
    return TakeSentMessageNames() == "SelectCardToS";
  }
  // The message that a client gets if it reconnects after these picks.
  static Tienlen::SelectTurnCardToC MakeRunningPick(const std::vector<Tienlen::SelectCardToC>& earlierPicks,
                                                    const std::vector<int>& seats = {0, 1, 2, 3}) {
    Tienlen::SelectTurnCardToC pick = MakeLeaderPick(10, seats);
    for (const auto& picked : earlierPicks) {
      *pick.mutable_suncardinfos(picked.selectinfo().card_index()) = picked.selectinfo();
    }
    pick.set_timer_count(3);  // seconds since the pick began
    return pick;
  }
};

TEST_F(TienlenLeaderPickTest, EachPlayerPicksOneCardThatIsStillFree) {
  EnterRoom();
  Run(Table().Proc_StartSelectTurnCard(MakeLeaderPick()), 0.8s);
  EXPECT_FALSE(CanPick(otherCard)) << "a card can be picked while the cards are dealt";
  WaitUntilProceduresEnd();
  EXPECT_TRUE(CanPick(otherCard));
  EXPECT_FALSE(CanPick(unpickedCard)) << "a second card can be picked";
  EXPECT_EQ(Seat(ownSeat).GetRemainingTimer(), 0);

  // Another player was quicker to pick this card. So the server refuses the local player's pick.
  Tienlen::SelectCardToC refused;
  refused.set_ret_code(Tienlen::SelectCardToC::RET_FAIL);
  Run(Table().Proc_SelectTurnCard(otherPick), 0.1s);
  Run(Table().Proc_SelectTurnCard(refused), 0.5s);
  EXPECT_NEAR(Seat(ownSeat).GetRemainingTimer(), Seat(3).GetRemainingTimer(), 0.1)
      << "the local player's time stopped after a refusal";
  EXPECT_EQ(CardAt(otherCard), Cards("Kh")[0]);
  EXPECT_FALSE(CanPick(otherCard));
  EXPECT_TRUE(CanPick(unpickedCard));
  Run(Table().Proc_SelectTurnCard(ownPick), 0.5s);
  EXPECT_EQ(CardAt(ownCard), Cards("2s")[0]);
  SaveScreenshot("pick");
}

TEST_F(TienlenLeaderPickTest, AReconnectShowsTheEarlierPicks) {
  EnterRoom({.state = Tienlen::ROOM_STATE_SUN_SELECT});
  Run(Table().Proc_StartSelectTurnCard(MakeRunningPick({otherPick})), 0.1s);
  EXPECT_EQ(CardAt(otherCard), Cards("Kh")[0]);
  EXPECT_TRUE(CanPick(unpickedCard));
  Run(Table().Proc_StartSelectTurnCard(MakeRunningPick({otherPick, ownPick})), 0.1s);
  EXPECT_FALSE(CanPick(unpickedCard)) << "a player who has picked can pick again";
}

TEST_F(TienlenLeaderPickTest, TheResultRevealsPicksThatTheClientMissed) {
  EnterRoom({.state = Tienlen::ROOM_STATE_SUN_SELECT});
  Run(Table().Proc_StartSelectTurnCard(MakeRunningPick({otherPick, ownPick})), 0.1s);
  Tienlen::SelectTurnCardResultToC result;
  result.set_boss_seat_index(ownSeat);
  for (const auto& picked : {otherPick, ownPick, MakePickedCard(0, 0, "3s"), MakePickedCard(3, 1, "9d")}) {
    *result.add_selectsuncardinfos() = picked.selectinfo();
  }
  Table().AddProc(Table().Proc_ResultSelectTurnCard(result));
  ExpectSoon("a pick that the client missed is revealed", [&] { return CardAt(firstCard) == Cards("3s")[0]; });
  stage.Advance(0.5s);
  SaveScreenshot("first");
  WaitUntilProceduresEnd();
  EXPECT_EQ(CardAt(otherCard), CardData()) << "cards of the pick are left on the table";
}

TEST_F(TienlenLeaderPickTest, APlayerWhoOnlyWatchesIsNotAskedToPick) {
  EnterRoom();
  Run(Table().Proc_StartSelectTurnCard(MakeRunningPick({otherPick}, {0, 1})), 0.1s);
  EXPECT_FALSE(IsVisible("titleBG")) << "a player who only watches is asked to pick";
  EXPECT_EQ(CardAt(otherCard), Cards("Kh")[0]);
  RunToEnd(Table().Proc_SetGameStart(MakeStartGame("3s 4d")));
  EXPECT_EQ(CardAt(otherCard), CardData()) << "cards of the pick are left on the table";
}

TEST_F(TienlenSceneTest, AMissedPickDoesNotCountTowardsAfk) {
  EnterRoom();
  Run(Table().Proc_StartSelectTurnCard(MakeLeaderPick()), 14s);  // the player doesn't pick a card
  RunToEnd(Table().Proc_SetGameStart(MakeStartGame("3s 4d")));
  // Players are AFK after 30 seconds without a touch. They count from the beginning of the turn.
  Run(Table().Proc_StartTurn(MakeNoticeTurn(ownSeat)), 20s);
  EXPECT_FALSE(TakeAfkReport());
  stage.Advance(11s);
  EXPECT_TRUE(TakeAfkReport());
}

// ---- turns --------------------------------------------------------------------------------------
TEST_F(TienlenSceneTest, ButtonsFollowTheTurnAndTheSelectedCards) {
  StartHand("3s 3h 6c 9d");
  struct Case {
    const char *table, *selected;
    bool isPlayersTurn;
    const char* enabled;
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
    SCOPED_TRACE(std::string(each.selected) + " on " + each.table + (each.isPlayersTurn ? ", to act" : ""));
    if (each.isPlayersTurn) bar.StartTurn(Cards(each.table));
    TapOwnCards(each.selected);
    std::string enabled;
    for (const char* button : {"sort", "cancleSelect", "pass", "throw", "reserve"}) {
      if (CanPress(button)) enabled += (enabled.empty() ? "" : " ") + std::string(button);
    }
    EXPECT_EQ(enabled, each.enabled);
    if (!CanPress("throw")) {  // a tap then explains why
      TakeSentMessageNames();
      TapButton("throw");
      EXPECT_EQ(TakeSentMessageNames(), "") << "a disabled button sent a request";
      EXPECT_TRUE(IsVisible("why"));
    }
    if (*each.selected) TapButton("cancleSelect");
    bar.EndTurn();
    stage.Advance(0.2s);
  }
}

TEST_F(TienlenSceneTest, ARefusedPlayCanBeCorrected) {
  StartHand("3s 3h 4c 4d 5c 5d 6s 6h");
  Run(Table().Proc_StartTurn(MakeNoticeTurn(ownSeat)), 0.2s);
  TapOwnCards("3s");
  TapButton("throw");
  EXPECT_TRUE(TakeSentMessageNames().ends_with("ThrowCardToS"));
  EXPECT_FALSE(CanPress("throw"));
  TapButton("throw");
  EXPECT_FALSE(IsVisible("why")) << "the second tap of a double tap shows an explanation";
  stage.Advance(2s);
  TapButton("throw");
  EXPECT_FALSE(IsVisible("why")) << "an explanation appears although only the reply is late";

  auto refused = MakeTurnResult(ownSeat, "3s");
  refused.set_ret_code(Tienlen::TurnResultToC::RET_FAIL);
  Run(Table().Proc_ResultTurn(refused), 0.2s);
  EXPECT_TRUE(CanPress("throw"));
  EXPECT_TRUE(Seat(ownSeat).object.FindDescendant("timerGauge")->IsActive()) << "the player's time stopped";
  EXPECT_EQ(Seat(ownSeat).CardList().size(), 8u);
  TakeSentMessageNames();
  stage.Advance(15s);  // the player's time ends
  EXPECT_EQ(TakeSentMessageNames(), "ThrowCardToS") << "nothing was sent when the player's time was over";
}

// The button "reserve" takes back a pass, so that the player returns to the round.
TEST_F(TienlenSceneTest, APassCanBeTakenBack) {
  StartHand("3s 3h 4c 4d 5c 5d 6s 6h");
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "")));
  EXPECT_TRUE(IsVisible("passMark"));
  EXPECT_TRUE(CanPress("reserve")) << "four consecutive pairs don't allow a return to the round";
  SaveScreenshot("reserve");
  TakeSentMessageNames();
  TapButton("reserve");
  EXPECT_EQ(TakeSentMessageNames(), "ResumedGameToS");
  EXPECT_FALSE(IsVisible("reserve"));

  Tienlen::ResumedGameToC resumed;  // the server's reply
  resumed.set_seat_index(ownSeat);
  resumed.set_ret_code(Tienlen::ResumedGameToC::RET_FAIL);
  Run(Table().Proc_TurnResume(resumed), 0.1s);
  EXPECT_TRUE(CanPress("reserve"));
  EXPECT_TRUE(IsVisible("passMark"));
  resumed.set_ret_code(Tienlen::ResumedGameToC::RET_OK);
  Run(Table().Proc_TurnResume(resumed), 0.1s);
  EXPECT_FALSE(IsVisible("reserve"));
  EXPECT_FALSE(IsVisible("passMark"));
}

TEST_F(TienlenSceneTest, APassCannotBeTakenBackAfterTheRound) {
  StartHand("3s 3h 4c 4d 5c 5d 6s 6h");
  auto lastPass = MakeTurnResult(ownSeat, "");
  lastPass.set_isroundend(true);
  Run(Table().Proc_ResultTurn(lastPass), 0.2s);
  EXPECT_FALSE(IsVisible("reserve")) << "the player can return although the round has ended";
  WaitUntilProceduresEnd();
  Tienlen::ResumedGameToC resumed;
  resumed.set_seat_index(ownSeat);
  resumed.set_ret_code(Tienlen::ResumedGameToC::RET_FAIL);
  for (const char* when : {"the request came too late", "another player has begun the next round"}) {
    Run(Table().Proc_TurnResume(resumed), 0.1s);
    EXPECT_FALSE(IsVisible("reserve")) << when;
    RunToEnd(Table().Proc_StartTurn(MakeNoticeTurn(3)));
  }
}

// The pass button and the return button ("reserve") take each other's place.
TEST_F(TienlenSceneTest, ADoubleTapOnTheReturnButtonDoesNotPassAgain) {
  StartHand("3s 3h 4c 4d 5c 5d 6s 6h");
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(1, "2d")));
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "")));
  TakeSentMessageNames();
  TapButton("reserve");
  Run(Table().Proc_StartTurn(MakeNoticeTurn(ownSeat)), 0.1s);
  EXPECT_TRUE(CanPress("pass"));
  finger.TapWithoutWaiting(*stage.SceneRoot().FindDescendant("pass"));
  EXPECT_EQ(TakeSentMessageNames(), "ResumedGameToS");
}

TEST_F(TienlenSceneTest, ADoubleTapOnTheReturnButtonDoesNotPassInATurnThatBeginsImmediately) {
  StartHand("3s 3h 4c 4d 5c 5d 6s 6h");
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "")));
  const Vec2 point = finger.CentreOf(*stage.SceneRoot().FindDescendant("reserve"));
  finger.Tap(point);
  Seat(ownSeat).ForUserUI().StartTurn(Cards("7d"));
  EXPECT_TRUE(CanPress("pass"));
  TakeSentMessageNames();
  finger.TapWithoutWaiting(point);
  EXPECT_EQ(TakeSentMessageNames(), "") << "the second tap of a double tap passed";
}

TEST_F(TienlenSceneTest, ADoubleTapOnPassDoesNotTakeThePassBack) {
  StartHand("3s 3h 4c 4d 5c 5d 6s 6h");
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(1, "7d")));
  RunToEnd(Table().Proc_StartTurn(MakeNoticeTurn(ownSeat)));
  TakeSentMessageNames();
  const Vec2 point = finger.CentreOf(*stage.SceneRoot().FindDescendant("pass"));
  finger.Tap(point);
  stage.Advance(0.5s);
  Run(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "")), 0.1s);
  EXPECT_TRUE(CanPress("reserve"));
  finger.TapWithoutWaiting(point);
  EXPECT_EQ(TakeSentMessageNames(), "ThrowCardToS");
  stage.Advance(0.3s);
  finger.TapWithoutWaiting(point);
  EXPECT_EQ(TakeSentMessageNames(), "ResumedGameToS") << "the player can't take back a pass that they have seen";
}

TEST_F(TienlenSceneTest, PlaysThatDoNotFitTheTableAreStillShown) {
  StartHand("3s 4d");
  auto faceUpCards = [this] {
    std::vector<CardData> cards;
    stage.ForEach<CardUI>([&](CardUI& card) {
      if (card.isUsed && !card.Get().IsDefaultCard()) cards.push_back(card.Get());
    });
    std::ranges::stable_sort(cards, SortTienlenCard);
    return cards;
  };
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "Kh")));
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("3s 4d")) << "a card that was not played left the player's hand";
  EXPECT_EQ(faceUpCards(), Cards("3s 4d Kh"));
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(1, "5s 5h 5c")));
  EXPECT_EQ(faceUpCards(), Cards("3s 4d 5s 5c 5h")) << "not all cards of the play are visible";

  auto lastPass = MakeTurnResult(0, "");
  lastPass.set_isroundend(true);
  RunToEnd(Table().Proc_ResultTurn(lastPass));
  RunToEnd(Table().Proc_StartTurn(MakeNoticeTurn(1)));
  EXPECT_EQ(faceUpCards(), Cards("3s 4d")) << "cards of the last round are left on the table";
}

TEST_F(TienlenSceneTest, ABombIsPaidEvenIfNoPlayIsOnTheTable) {
  StartHand("3s 4d");
  const int bombSender = 3, bombPayer = 1;
  const int64_t payment = 6000;
  auto bomb = MakeTurnResult(bombSender, "");
  SetBomb(bomb, BombState::Set, bombSender, bombPayer, 4);
  RunToEnd(Table().Proc_ResultTurn(bomb));
  EXPECT_TRUE(IsVisible("bombSetEffect"));
  SetBomb(bomb, BombState::Fire, bombSender, bombPayer, 4);
  bomb.mutable_bomb_info()->set_bomb_money(payment);
  RunToEnd(Table().Proc_ResultTurn(bomb));
  EXPECT_EQ(Seat(bombPayer).player.gameMoney, goldAtStart - payment) << "the bomb was not paid immediately";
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
  EXPECT_EQ(Seat(finished).player.state, PlayerState::DIE);
  RunToEnd(Table().Proc_StartTurn(MakeNoticeTurn(1)));
  EXPECT_TRUE(Table().Players().CardsToBeat().empty());
}

TEST_F(TienlenSceneTest, AMissionIsMarkedAtTheSeatsThatCanWin) {
  EnterRoom();
  auto markedSeats = [this] {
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
  };
  auto start = MakeStartGame("3s 4d");
  start.mutable_start_infos(0)->clear_cards();  // this player waits for the next hand
  SetMission(start, MissionType::Win, 2);
  RunToEnd(Table().Proc_SetGameStart(start));
  EXPECT_EQ(markedSeats(), (std::vector{1, 2, 3})) << "the mark is not at every seat that can win the mission";
  EXPECT_TRUE(Seat(0).object.FindDescendant("waiting")->IsActive());
  SaveScreenshot("mission");
  for (int seat : {1, 3}) {
    auto play = MakeTurnResult(seat, "5s");
    play.set_mission_completer(seat);
    RunToEnd(Table().Proc_ResultTurn(play));
    EXPECT_EQ(markedSeats(), std::vector{seat}) << "not only the last player who has completed it has the mark";
  }
}

TEST_F(TienlenSceneTest, CardsAreDealtAndPlayed) {
  EnterRoom();
  auto start = MakeStartGame("2h 3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As");
  SetMission(start, MissionType::Straight5, 3);
  Run(Table().Proc_SetGameStart(start), 1.1s);
  SaveScreenshot("dealing");
  WaitUntilProceduresEnd();
  const auto hand = Seat(ownSeat).Cards();
  ASSERT_EQ(hand.size(), fullHandSize);
  EXPECT_EQ(hand.front(), Cards("3s")[0]) << "the lowest card is not on the left";
  EXPECT_EQ(Seat(0).CardList().size(), fullHandSize);
  SaveScreenshot("dealt");

  Run(Table().Proc_StartTurn(MakeNoticeTurn(1)), 0.2s);
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(1, "5s 6h 7d")));
  EXPECT_EQ(Seat(1).CardList().size(), fullHandSize - 3);
  Run(Table().Proc_StartTurn(MakeNoticeTurn(ownSeat, /*passedSeconds=*/8)), 0.2s);
  TapOwnCards("8c 9d 10h");
  EXPECT_TRUE(IsSelected(*Seat(ownSeat).GetCard(Cards("9d")[0])));
  SaveScreenshot("turn");
  RunToEnd(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "8c 9d 10h")));
  EXPECT_EQ(Seat(ownSeat).CardList().size(), fullHandSize - 3);
  EXPECT_FALSE(Seat(ownSeat).ForUserUI().IsTurn());
}

TEST_F(TienlenSceneTest, ADraggedCardChangesPlacesWithTheCardsThatItPasses) {
  StartHand("3s 4d 5h 6c Js Jh Qd Kc As 2h");
  constexpr float distanceOfCards = 90;
  const Ref<CardUI> first = Seat(ownSeat).CardList()[0];
  const Vec2 from = VisiblePartOf(*first);
  finger.Press(from);
  finger.MoveTo(from + Vec2{3.4f * distanceOfCards, 0}, 0.2s);  // passes three cards; the fourth is too far away
  finger.Release();
  stage.Advance(0.2s);
  EXPECT_EQ(Seat(ownSeat).CardList()[3], first);
  EXPECT_FALSE(IsSelected(*first));
}

TEST_F(TienlenSceneTest, AShortDragCountsAsATap) {
  StartHand("3s 4d 5h 6c 8c 9d 10h");
  const Ref<CardUI> card = Seat(ownSeat).CardList()[3];
  // From here on, the card is nearer to the next card's place than to its own.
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
        stage.Advance(0.2s);
        EXPECT_EQ(IsSelected(*card), isTap ? !wasSelected : wasSelected);
        EXPECT_EQ(Seat(ownSeat).IndexOf(*card), isTap ? oldIndex : oldIndex + static_cast<int>(direction));
      }
    }
  }
  const bool wasSelected = IsSelected(*card);
  const Vec2 from = VisiblePartOf(*card);
  finger.Press(from);
  finger.MoveTo(from + Vec2{0, 90}, 0.2s);
  finger.MoveTo(from, 0.2s);
  finger.Release();
  stage.Advance(0.2s);
  EXPECT_EQ(IsSelected(*card), wasSelected) << "a card that was lifted and put back changed";
}

TEST_F(TienlenSceneTest, TheLocalPlayersChatBubbleCoversNoCard) {
  StartHand("2h 3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As");
  Table().Chatting(ownSeat, "Ván này hay quá, tối nay chơi đến khuya luôn nhé");
  stage.Advance(0.5s);
  CardUI& card = *Seat(ownSeat).CardList()[2];
  finger.Tap(card.object.position.Flat() - Vec2{20, 40});  // the lower left part of the card
  EXPECT_TRUE(IsSelected(card));
}

TEST_F(TienlenSceneTest, ADoubleTapSelectsTheCard) {  // players could overlook that a second tap deselected it
  StartHand("3s 3h 3d 5h 6c");
  CardUI& card = *Seat(ownSeat).CardList()[1];
  const Vec2 point = VisiblePartOf(card);
  finger.Tap(point);
  stage.Advance(0.12s);
  finger.TapWithoutWaiting(point);
  EXPECT_TRUE(IsSelected(card));
}

TEST_F(TienlenSceneTest, ADoubleTapOnSortCountsOnce) {
  StartHand("3s 3h 4s 4h");
  TapButton("sort");
  finger.TapWithoutWaiting(*stage.SceneRoot().FindDescendant("sort"));
  EXPECT_EQ(Seat(ownSeat).CardList()[1]->Get(), Cards("4s")[0]);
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
      ExpectSoon("the card moves", [&] { return card.object.position.Flat() != before; });
      stage.Advance(Seconds(delay));
      finger.TapWithoutWaiting(before + Vec2{20, 0});
      stage.Advance(0.12s);
      finger.TapWithoutWaiting(before + Vec2{20, 0});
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
    WaitUntilFirstCardIsOpen(/*dealtCards=*/7);
    stage.Advance(0.3s);
  });
}

TEST_F(TienlenSceneTest, ATapOnAPlayedCardSelectsNoNeighbour) {
  StartHand("3s 3h 4s 5h 6c 7s 7h 8c Qd 2s");
  const auto positionOf = [this](const char* card) {
    return Seat(ownSeat).GetCard(Cards(card)[0])->object.position.Flat();
  };
  const Vec2 playedCard = positionOf("8c") - Vec2{40, 0};  // here the eight covers the seven
  const Vec2 queen = positionOf("Qd");
  Table().AddProc(Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "5h 6c 7s 8c")));
  ExpectSoon("the cards leave the hand one by one", [this] { return Seat(ownSeat).CardList().size() == 6; });
  stage.Advance(0.1s);
  finger.TapWithoutWaiting(playedCard);
  finger.TapWithoutWaiting(queen);
  stage.Advance(0.12s);
  for (auto& card : Seat(ownSeat).CardList()) {
    EXPECT_EQ(IsSelected(*card), card->Get() == Cards("Qd")[0]) << CardPictureName(card->Get());
  }
  // The gaps of the played cards are closed.
  EXPECT_NEAR(positionOf("Qd").x - positionOf("7h").x, positionOf("7h").x - positionOf("4s").x, 1);
}

TEST_F(TienlenSceneTest, OneFingerCanDragWhileAnotherSelects) {
  StartHand("3s 4s 5h 6c 7s 8c");
  CardUI &dragged = *Seat(ownSeat).CardList()[0], &selected = *Seat(ownSeat).CardList()[4];
  const Vec2 from = dragged.object.position.Flat(), last = Seat(ownSeat).CardList()[5]->object.position.Flat();
  finger.Press(from);
  finger.MoveTo(from + Vec2{100, 0}, 0.2s);
  secondFinger.TapWithoutWaiting(selected.object.position.Flat() - Vec2{20, 0});
  finger.MoveTo(last, 0.2s);
  finger.Release();
  EXPECT_TRUE(IsSelected(selected));
  EXPECT_EQ(Seat(ownSeat).CardList()[5], &dragged);
}

TEST_F(TienlenSceneTest, TheDealTakesNoLongerAtALowFrameRate) {
  EnterRoom();
  Table().AddProc(Table().Proc_SetGameStart(MakeStartGame("2h 3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As")));
  for (int frame = 0; frame < 10; ++frame) stage.Step(0.1s);  // only 10 frames in a second
  for (int seat = 0; seat < 4; ++seat) EXPECT_EQ(Seat(seat).CardList().size(), fullHandSize) << seat;
}

TEST_F(TienlenSceneTest, ACardTouchedDuringTheDealStaysInPlace) {
  EnterRoom();
  Table().AddProc(Table().Proc_SetGameStart(MakeStartGame("2h 3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As")));
  WaitUntilFirstCardIsOpen(/*dealtCards=*/1);
  const Ref<CardUI> first = Seat(ownSeat).CardList()[0];
  const float position = first->object.position.x;
  finger.Tap(first->object.position.Flat());
  stage.Advance(0.15s);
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
  stage.Advance(0.05s);
  screen.SetSize(2340, 1080);  // a phone
  stage.Advance(0.3s);
  EXPECT_LT(largestOffset(), 1);
  Table().Players().User().SwitchSortCard();
  stage.Advance(0.3s);
  EXPECT_LT(largestOffset(), 1);
}

// ---- reconnects ---------------------------------------------------------------------------------
TEST_F(TienlenSceneTest, AReconnectKeepsTheOrderAndTheSelection) {
  StartHand("3s 3h 4s 5h 6c");
  const auto reconnect = [this](const char* hand) {
    auto room = MakeRoomInfo({.state = Tienlen::ROOM_STATE_THROW_CARD});
    for (auto& player : *room.mutable_room_player_infos()) {
      for (const CardData& card : Cards(hand)) {
        player.add_hand_cards(player.seat_index() == ownSeat ? card.GetServerData() : faceDown);
      }
    }
    Run(Table().Proc_SetRoomInfo(room), 0.1s);
  };
  const auto positionAt = [this](size_t index) { return VisiblePartOf(*Seat(ownSeat).CardList()[index]); };
  const auto& selected = Seat(ownSeat).ForUserUI().Selected();
  TapOwnCards("3h 3s");
  finger.Press(positionAt(2));  // drags the four to the left, and still holds it when the client reconnects
  finger.MoveTo(positionAt(0), 0.3s);
  reconnect("3s 3h 4s 5h 6c");
  finger.MoveTo(positionAt(4), 0.3s);
  finger.Release();
  stage.Advance(0.2s);
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("4s 3s 3h 5h 6c")) << "the hand changed, or the finger dragged another card";
  EXPECT_EQ(selected, Cards("3h 3s"));
  reconnect("3s 4s 5h 6c");
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("4s 3s 5h 6c")) << "the order is lost after one card was played";
  EXPECT_EQ(selected, Cards("3s"));
  reconnect("3s 4d 5h 6c");
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("3s 4d 5h 6c")) << "a new hand has the order of the old one";
  EXPECT_TRUE(selected.empty());
}

TEST_F(TienlenSceneTest, AReconnectLeavesNothingOfInterruptedAnimations) {
  const int winner = 1;
  auto deal = MakeStartGame("3s 3h 3c 3d 2h");
  SetMission(deal, MissionType::Straight5, 3);
  auto bomb = MakeTurnResult(winner, "4s 4c 4d 4h");
  AddCards(bomb.mutable_add_bomb_cards(), "2h");  // the beaten card
  bomb.set_mission_completer(winner);
  SetBomb(bomb, BombState::Set, winner, ownSeat, 2);
  auto explosion = MakeTurnResult(3, "2s");
  SetBomb(explosion, BombState::Fire, winner, ownSeat, 2);
  explosion.mutable_bomb_info()->set_bomb_money(1000);
  const char* dragonStraight = "3s 4d 5h 6c 7c 8c 9d 10h Js Qd Kc As 2h";
  const auto result = MakeGameResult(
      {{winner, 1, 90'000, dragonStraight, OutrightWinCode::dragonStraight}, {ownSeat, 2, -90'000, "3c"}});

  const std::vector<std::function<Routine()>> procedures{
      [&] { return Table().Proc_StartSelectTurnCard(MakeLeaderPick()); },
      [&] { return Table().Proc_SetGameStart(deal); },
      [&] { return Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "2h")); },
      [&] { return Table().Proc_ResultTurn(bomb); },
      [&] { return Table().Proc_ResultTurn(explosion); },
      [&] { return Table().Proc_ShowGameResult(result); },
  };
  auto roomAfterReconnect = MakeRoomInfo({.state = Tienlen::ROOM_STATE_THROW_CARD});
  SetMission(*roomAfterReconnect.mutable_room_info(), MissionType::Straight5, 3);
  ExpectCleanReconnects(procedures, roomAfterReconnect, 22s);
}

}  // namespace
}  // namespace plazio
