// Tests of the Tien len table without a server: the tests run the procedures with the messages.
#include "games/tienlen/scene_testing.h"
#include "table/room_network_manager.h"

namespace plazio {
namespace {

TEST_F(TienlenSceneTest, ThePlayerAlwaysSitsAtTheBottom) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  EXPECT_EQ(Seat(2).clientIndex, 0);
  EXPECT_EQ(Seat(3).clientIndex, 1);
  EXPECT_EQ(Seat(0).clientIndex, 2);
  EXPECT_EQ(Seat(1).clientIndex, 3);
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0, 2)), 0.1s);
  EXPECT_EQ(Seat(2).clientIndex, 0);
  EXPECT_EQ(Seat(1).clientIndex, 2) << "the opponent does not sit opposite";
  EXPECT_TRUE(Table().Players().IsFull());
}

TEST_F(TienlenSceneTest, ARoomInfoIsShownInEveryState) {
  struct Case {
    const char* name;
    int state, boss;
    bool isStartOffered, areCardsDealt;
  };
  const Case cases[] = {
      {"the player may start", Tienlen::ROOM_STATE_WAITING, 2, true, false},
      {"another player may start", Tienlen::ROOM_STATE_WAITING, 1, false, false},
      {"the result shows", Tienlen::ROOM_STATE_RESULT, 2, true, false},
      {"leader pick", Tienlen::ROOM_STATE_SUN_SELECT, 2, false, false},
      {"the cards are dealt", Tienlen::ROOM_STATE_START_GAME, 2, false, true},
      {"a card was played", Tienlen::ROOM_STATE_THROW_CARD, 2, false, true},
      {"between two rounds", Tienlen::ROOM_STATE_ROUND_END, 2, false, true},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    auto info = MakeRoomInfo(0, 4, each.state);
    info.mutable_room_info()->set_boss_seat_index(each.boss);
    if (each.areCardsDealt) {
      info.mutable_room_info()->set_current_turn_index(3);
      info.mutable_room_info()->set_bomb_multi(2);
      info.mutable_room_info()->set_bomb_seat_index(1);
      for (const CardData& card : Cards("9h 9s")) info.mutable_room_info()->add_bottom_cards(card.GetServerData());
      for (const CardData& card : Cards("2c")) info.mutable_room_info()->add_bomb_cards(card.GetServerData());
      info.mutable_room_player_infos(1)->set_is_pass(true);
      info.mutable_room_player_infos(0)->set_rank(1);
      for (int i = 0; i < 5; ++i) info.mutable_room_player_infos(3)->add_hand_cards(-1);
      for (const CardData& card : Cards("2h 9d 9c Js")) {
        info.mutable_room_player_infos(2)->add_hand_cards(card.GetServerData());
      }
    }
    TakeSentMessageNames();
    Run(Table().Proc_SetRoomInfo(info), 0.5s);
    EXPECT_EQ(TakeSentMessageNames(), "AIOReadyGameToS");
    EXPECT_EQ(IsVisible("start"), each.isStartOffered);
    EXPECT_EQ(CanPress("sort"), each.areCardsDealt);
    EXPECT_EQ(IsVisible("bombSetEffect"), each.areCardsDealt);
    if (!each.areCardsDealt) continue;
    EXPECT_EQ(Seat(2).Cards(), Cards("9c 9d Js 2h"));
    EXPECT_EQ(Table().Players().CardsToBeat(), Cards("9s 9h")) << "the highest card does not come last";
    EXPECT_EQ(Seat(0).player.state, PlayerState::DIE);
    EXPECT_TRUE(Seat(1).object.FindDescendant("passMark")->IsActive());
    EXPECT_TRUE(Seat(3).object.FindDescendant("timerGauge")->IsActive());
    SaveScreenshot("return");
  }
  ExpectLeaveIfNotSeated(MakeRoomInfo(0));
}

// ---- leader pick --------------------------------------------------------------------------------
TEST_F(TienlenSceneTest, EachPlayerPicksOneCardToDecideWhoBegins) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Tienlen::SelectTurnCardToC pick = MakeLeaderPick();
  auto cardAt = [this](Vec2 place) {
    CardUI* found = nullptr;
    stage.ForEach<CardUI>([&](CardUI& card) {
      if (card.isUsed && (card.object.position.Flat() - place).Length() < 1) found = &card;
    });
    return found ? found->Get() : CardData();
  };
  // Positions of the server's third and tenth card, and of one that nobody has picked.
  const Vec2 third{126, 130}, tenth{-252, 130}, unpicked{0, 0};
  auto picked = [](int seat, int index, const char* card) {
    Tienlen::SelectCardToC message;
    message.mutable_selectinfo()->set_select_seat_index(seat);
    message.mutable_selectinfo()->set_card_index(index);
    message.mutable_selectinfo()->set_card(Cards(card)[0].GetServerData());
    return message;
  };
  auto canPick = [&](Vec2 place) {
    TakeSentMessageNames();
    finger.Tap(place);
    return TakeSentMessageNames() == "SelectCardToS";
  };

  Run(Table().Proc_StartSelectTurnCard(pick), 0.8s);
  EXPECT_FALSE(canPick(third)) << "a card can be picked while the cards are dealt";
  stage.Advance(1.2s);
  EXPECT_TRUE(canPick(third));
  EXPECT_FALSE(canPick(unpicked)) << "a second card can be picked";
  EXPECT_EQ(Seat(2).GetRemainingTimer(), 0);
  Tienlen::SelectCardToC refused;
  refused.set_ret_code(Tienlen::SelectCardToC::RET_FAIL);
  Run(Table().Proc_SelectTurnCard(picked(1, 2, "Kh")), 0.1s);  // another player was quicker
  Run(Table().Proc_SelectTurnCard(refused), 0.5s);
  EXPECT_NEAR(Seat(2).GetRemainingTimer(), Seat(3).GetRemainingTimer(), 0.1)
      << "the player's time stopped after a refusal";
  EXPECT_EQ(cardAt(third), Cards("Kh")[0]);
  EXPECT_FALSE(canPick(third));
  EXPECT_TRUE(canPick(unpicked));
  Run(Table().Proc_SelectTurnCard(picked(2, 9, "2s")), 0.5s);
  EXPECT_EQ(cardAt(tenth), Cards("2s")[0]);
  SaveScreenshot("pick");

  // After a reconnect, the cards that were picked are face-up at once.
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0, 4, Tienlen::ROOM_STATE_SUN_SELECT)), 0.1s);
  *pick.mutable_suncardinfos(2) = picked(1, 2, "Kh").selectinfo();
  pick.set_timer_count(3);
  Run(Table().Proc_StartSelectTurnCard(pick), 0.1s);
  EXPECT_EQ(cardAt(third), Cards("Kh")[0]);
  EXPECT_TRUE(canPick(unpicked));
  *pick.mutable_suncardinfos(9) = picked(2, 9, "2s").selectinfo();
  Run(Table().Proc_StartSelectTurnCard(pick), 0.1s);
  EXPECT_FALSE(canPick(unpicked)) << "a player who has picked can pick again";

  Tienlen::SelectTurnCardResultToC result;
  result.set_boss_seat_index(2);
  for (const auto& message : {picked(1, 2, "Kh"), picked(2, 9, "2s"), picked(0, 0, "3s"), picked(3, 1, "9d")}) {
    *result.add_selectsuncardinfos() = message.selectinfo();
  }
  Run(Table().Proc_ResultSelectTurnCard(result), 2.2s);
  SaveScreenshot("first");
  EXPECT_EQ(cardAt({-252, 0}), Cards("3s")[0]);
  stage.Advance(2s);
  EXPECT_EQ(cardAt(third), CardData()) << "cards of the pick are left on the table";

  pick.mutable_seat_indexes()->Truncate(2);
  Run(Table().Proc_StartSelectTurnCard(pick), 0.1s);
  EXPECT_FALSE(IsVisible("titleBG")) << "a player who only watches is asked to pick";
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 4d")), 3s);
  EXPECT_EQ(cardAt(third), CardData());
}

TEST_F(TienlenSceneTest, AMissedPickDoesNotCountTowardsAfk) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_StartSelectTurnCard(MakeLeaderPick()), 14s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 4d")), 5s);
  Run(Table().Proc_StartTurn(MakeNoticeTurn(2)), 20s);
  EXPECT_FALSE(TakeAfkReport());
  stage.Advance(11s);
  EXPECT_TRUE(TakeAfkReport());
}

// ---- turns --------------------------------------------------------------------------------------
TEST_F(TienlenSceneTest, ButtonsFollowTheTurnAndTheSelectedCards) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 3h 6c 9d")), 3s);
  struct Case {
    const char *table, *selected;
    bool isOnTurn;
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
  TienlenUserAddUI& bar = Seat(2).ForUserUI();
  for (const Case& each : cases) {
    SCOPED_TRACE(std::string(each.selected) + " on " + each.table + (each.isOnTurn ? ", on turn" : ""));
    if (each.isOnTurn) bar.StartTurn(Cards(each.table));
    TapOwnCards(each.selected);
    std::string enabled;
    for (const char* button : {"sort", "cancleSelect", "pass", "throw", "reserve"}) {
      if (CanPress(button)) enabled += (enabled.empty() ? "" : " ") + std::string(button);
    }
    EXPECT_EQ(enabled, each.enabled);
    if (!CanPress("throw")) {
      TakeSentMessageNames();
      finger.Tap(*stage.SceneRoot().FindDescendant("throw"));
      EXPECT_EQ(TakeSentMessageNames(), "") << "a disabled button sent a request";
      EXPECT_TRUE(IsVisible("why"));
    }
    if (*each.selected) finger.Tap(*stage.SceneRoot().FindDescendant("cancleSelect"));
    bar.EndTurn();
    stage.Advance(0.2s);
  }
}

TEST_F(TienlenSceneTest, ThePlayerCanCorrectARefusedPlayAndAPass) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 3h 4c 4d 5c 5d 6s 6h")), 3s);
  Run(Table().Proc_StartTurn(MakeNoticeTurn(2)), 0.2s);
  TapOwnCards("3s");
  finger.Tap(*stage.SceneRoot().FindDescendant("throw"));
  EXPECT_TRUE(TakeSentMessageNames().ends_with("ThrowCardToS"));
  EXPECT_FALSE(CanPress("throw"));
  finger.Tap(*stage.SceneRoot().FindDescendant("throw"));
  EXPECT_FALSE(IsVisible("why")) << "the second tap of a double tap shows an explanation";
  stage.Advance(2s);
  finger.Tap(*stage.SceneRoot().FindDescendant("throw"));
  EXPECT_FALSE(IsVisible("why")) << "an explanation shows although only the reply is late";
  auto refused = MakeTurnResult(2, "3s");
  refused.set_ret_code(Tienlen::TurnResultToC::RET_FAIL);
  Run(Table().Proc_ResultTurn(refused), 0.2s);
  EXPECT_TRUE(CanPress("throw"));
  EXPECT_TRUE(Seat(2).object.FindDescendant("timerGauge")->IsActive()) << "the player's time stopped";
  EXPECT_EQ(Seat(2).CardList().size(), 8u);
  TakeSentMessageNames();
  stage.Advance(15s);
  EXPECT_EQ(TakeSentMessageNames(), "ThrowCardToS") << "nothing was sent when the player's time was over";

  Run(Table().Proc_ResultTurn(MakeTurnResult(2, "")), 2s);
  EXPECT_TRUE(IsVisible("passMark"));
  EXPECT_TRUE(CanPress("reserve")) << "four consecutive pairs don't allow a return to the round";
  SaveScreenshot("reserve");
  finger.Tap(*stage.SceneRoot().FindDescendant("reserve"));
  EXPECT_EQ(TakeSentMessageNames(), "ResumedGameToS");
  EXPECT_FALSE(IsVisible("reserve"));
  Tienlen::ResumedGameToC resumed;
  resumed.set_seat_index(2);
  resumed.set_ret_code(Tienlen::ResumedGameToC::RET_FAIL);
  Run(Table().Proc_TurnResume(resumed), 0.1s);
  EXPECT_TRUE(CanPress("reserve"));
  EXPECT_TRUE(IsVisible("passMark"));
  resumed.set_ret_code(Tienlen::ResumedGameToC::RET_OK);
  Run(Table().Proc_TurnResume(resumed), 0.1s);
  EXPECT_FALSE(IsVisible("reserve"));
  EXPECT_FALSE(IsVisible("passMark"));

  auto last = MakeTurnResult(2, "");
  last.set_isroundend(true);
  Run(Table().Proc_ResultTurn(last), 0.2s);
  EXPECT_FALSE(IsVisible("reserve")) << "the player can return although the round has ended";
  stage.Advance(2s);
  resumed.set_ret_code(Tienlen::ResumedGameToC::RET_FAIL);
  for (const char* when : {"the request came too late", "another player has begun the next round"}) {
    Run(Table().Proc_TurnResume(resumed), 0.1s);
    EXPECT_FALSE(IsVisible("reserve")) << when;
    Run(Table().Proc_StartTurn(MakeNoticeTurn(3)), 1s);
  }

  Run(Table().Proc_ResultTurn(MakeTurnResult(2, "")), 2s);
  const Vec2 place = finger.MiddleOf(*stage.SceneRoot().FindDescendant("reserve"));
  finger.Tap(place);
  Seat(2).ForUserUI().StartTurn(Cards("7d"));
  EXPECT_TRUE(CanPress("pass"));
  TakeSentMessageNames();
  finger.TapWithoutWaiting(place);
  EXPECT_EQ(TakeSentMessageNames(), "") << "the second tap of a double tap passed";
}

TEST_F(TienlenSceneTest, ADoubleTapOnTheReturnButtonDoesNotPassAgain) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 3h 4c 4d 5c 5d 6s 6h")), 3s);
  Run(Table().Proc_ResultTurn(MakeTurnResult(1, "2d")), 2s);
  Run(Table().Proc_ResultTurn(MakeTurnResult(2, "")), 2s);
  TakeSentMessageNames();
  finger.Tap(*stage.SceneRoot().FindDescendant("reserve"));
  Run(Table().Proc_StartTurn(MakeNoticeTurn(2)), 0.1s);
  EXPECT_TRUE(CanPress("pass"));
  finger.TapWithoutWaiting(*stage.SceneRoot().FindDescendant("pass"));
  EXPECT_EQ(TakeSentMessageNames(), "ResumedGameToS");
}

TEST_F(TienlenSceneTest, ADoubleTapOnPassDoesNotTakeThePassBack) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 3h 4c 4d 5c 5d 6s 6h")), 3s);
  Run(Table().Proc_ResultTurn(MakeTurnResult(1, "7d")), 2s);
  Run(Table().Proc_StartTurn(MakeNoticeTurn(2)), 1s);
  TakeSentMessageNames();
  const Vec2 place = finger.MiddleOf(*stage.SceneRoot().FindDescendant("pass"));
  finger.Tap(place);
  stage.Advance(0.5s);
  Run(Table().Proc_ResultTurn(MakeTurnResult(2, "")), 0.1s);
  EXPECT_TRUE(CanPress("reserve"));
  finger.TapWithoutWaiting(place);
  EXPECT_EQ(TakeSentMessageNames(), "ThrowCardToS");
  stage.Advance(0.3s);
  finger.TapWithoutWaiting(place);
  EXPECT_EQ(TakeSentMessageNames(), "ResumedGameToS") << "the player can't take back a pass that they have seen";
}

TEST_F(TienlenSceneTest, PlaysThatDoNotFitTheTableAreStillShown) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 4d")), 3s);
  auto faceUpCards = [this] {
    std::vector<CardData> cards;
    stage.ForEach<CardUI>([&](CardUI& card) {
      if (card.isUsed && !card.Get().IsDefaultCard()) cards.push_back(card.Get());
    });
    std::ranges::stable_sort(cards, SortTienlenCard);
    return cards;
  };
  Run(Table().Proc_ResultTurn(MakeTurnResult(2, "Kh")), 2s);
  EXPECT_EQ(Seat(2).Cards(), Cards("3s 4d")) << "a card that was not played left the player's hand";
  EXPECT_EQ(faceUpCards(), Cards("3s 4d Kh"));
  Run(Table().Proc_ResultTurn(MakeTurnResult(1, "5s 5h 5c")), 3s);
  EXPECT_EQ(faceUpCards(), Cards("3s 4d 5s 5c 5h")) << "not all cards of the play show";

  auto end = MakeTurnResult(0, "");
  end.set_isroundend(true);
  Run(Table().Proc_ResultTurn(end), 2s);
  Run(Table().Proc_StartTurn(MakeNoticeTurn(1)), 1s);
  EXPECT_EQ(faceUpCards(), Cards("3s 4d"));
  auto bomb = MakeTurnResult(3, "");  // no cards on the table that it could come from
  bomb.mutable_bomb_info()->set_bomb_sate(int(BombState::Set));
  bomb.mutable_bomb_info()->set_throw_seat_index(3);
  bomb.mutable_bomb_info()->set_bomb_seat_index(1);
  bomb.mutable_bomb_info()->set_multi(4);
  Run(Table().Proc_ResultTurn(bomb), 1s);
  EXPECT_TRUE(IsVisible("bombSetEffect"));
  const int64_t goldBefore = Seat(1).player.gameMoney;
  bomb.mutable_bomb_info()->set_bomb_sate(int(BombState::Fire));
  bomb.mutable_bomb_info()->set_bomb_money(6000);
  Run(Table().Proc_ResultTurn(bomb), 5s);
  EXPECT_EQ(Seat(1).player.gameMoney, goldBefore - 6000) << "the bomb was not paid at once";

  Common::ExitRoomToC exit;
  exit.set_exit_type(1);
  exit.set_seat_index(3);
  exit.set_boss_seat_index(1);
  auto last = MakeTurnResult(3, "9s");  // by a player who has left
  last.set_isroundend(true);
  last.add_rank_infos()->set_seat_index(0);
  last.mutable_rank_infos(0)->set_rank(1);
  RoomNetworkManager::Instance()->ExitRoom(exit);
  Run(Table().Proc_ResultTurn(last), 3s);
  EXPECT_EQ(Seat(0).player.state, PlayerState::DIE);
  Run(Table().Proc_StartTurn(MakeNoticeTurn(1)), 1s);
  EXPECT_TRUE(Table().Players().CardsToBeat().empty());
}

TEST_F(TienlenSceneTest, AMissionIsMarkedAtTheSeatsThatCanWin) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  auto marked = [this] {  // the seats that have a mark
    std::vector<int> seats;
    stage.ForEach<TienlenMissionEffect>([&](TienlenMissionEffect& mark) {
      for (int seat = 0; seat < 4; ++seat) {
        const float distance = (mark.object.WorldPosition() - Seat(seat).object.WorldPosition()).Length();
        if (mark.isUsed && distance < 0.7f) seats.push_back(seat);
      }
    });
    std::ranges::sort(seats);
    return seats;
  };
  auto start = MakeStartGame("3s 4d");
  start.mutable_start_infos(0)->clear_cards();  // this player waits for the next hand
  start.mutable_mission_info()->set_mission_type(ParseToInt(MissionType::Win));
  start.mutable_mission_info()->set_multiple(2);
  Run(Table().Proc_SetGameStart(start), 4s);
  EXPECT_EQ(marked(), (std::vector{1, 2, 3})) << "the mark is not at every seat that can win the mission";
  EXPECT_TRUE(Seat(0).object.FindDescendant("waiting")->IsActive());
  SaveScreenshot("mission");
  for (int seat : {1, 3}) {
    auto play = MakeTurnResult(seat, "5s");
    play.set_mission_completer(seat);
    Run(Table().Proc_ResultTurn(play), 3s);
    EXPECT_EQ(marked(), std::vector{seat}) << "the mark is not only at the last player who has completed the mission";
  }
}

TEST_F(TienlenSceneTest, CardsAreDealtPlayedAndMovedByDragging) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  auto start = MakeStartGame("2h 3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As");
  start.mutable_mission_info()->set_mission_type(ParseToInt(MissionType::Straight5));
  start.mutable_mission_info()->set_multiple(3);
  Run(Table().Proc_SetGameStart(start), 1.1s);
  SaveScreenshot("dealing");
  stage.Advance(2.5s);
  const auto hand = Seat(2).Cards();
  ASSERT_EQ(hand.size(), 13u);
  EXPECT_EQ(hand.front(), Cards("3s")[0]) << "the lowest card is not on the left";
  EXPECT_EQ(Seat(0).CardList().size(), 13u);
  SaveScreenshot("dealt");

  Run(Table().Proc_StartTurn(MakeNoticeTurn(1)), 0.2s);
  Run(Table().Proc_ResultTurn(MakeTurnResult(1, "5s 6h 7d")), 1s);
  EXPECT_EQ(Seat(1).CardList().size(), 10u);
  Run(Table().Proc_StartTurn(MakeNoticeTurn(2, 8)), 0.2s);
  TapOwnCards("8c 9d 10h");
  EXPECT_TRUE(Seat(2).ForUserUI().IsSelectedCard(*Seat(2).CardList()[5]));
  SaveScreenshot("turn");
  Run(Table().Proc_ResultTurn(MakeTurnResult(2, "8c 9d 10h")), 1.5s);
  EXPECT_EQ(Seat(2).CardList().size(), 10u);
  EXPECT_FALSE(Seat(2).ForUserUI().IsTurn());

  // A dragged card changes places with the cards that it passes.
  const Ref<CardUI> first = Seat(2).CardList()[0];
  const Vec2 from = first->object.position.Flat() - Vec2{40, 0};
  finger.Press(from);
  finger.MoveTo(from + Vec2{90 * 3.4f, 0}, 0.2s);
  finger.Release();
  stage.Advance(0.2s);
  EXPECT_EQ(Seat(2).CardList()[3], first);
  EXPECT_FALSE(Seat(2).ForUserUI().IsSelectedCard(*first));
}

TEST_F(TienlenSceneTest, AShortDragCountsAsATap) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 4d 5h 6c 8c 9d 10h")), 4s);
  const Ref<CardUI> card = Seat(2).CardList()[3];
  for (double time : {0., 0.1, 0.8}) {
    for (float distance : {5, 10, 20, 40, 80}) {
      for (float direction : {-1.f, 1.f}) {
        SCOPED_TRACE(std::to_string(distance * direction) + " in " + std::to_string(time));
        const Vec2 from = card->object.position.Flat() - Vec2{40, 0};
        const size_t index = Seat(2).IndexOf(*card);
        const bool wasSelected = Seat(2).ForUserUI().IsSelectedCard(*card), isShort = distance < 45;
        finger.Press(from);
        finger.MoveTo(from + Vec2{distance * direction, 0}, Seconds(time));
        finger.Release();
        stage.Advance(0.2s);
        EXPECT_EQ(Seat(2).ForUserUI().IsSelectedCard(*card), wasSelected != isShort);
        EXPECT_EQ(int(Seat(2).IndexOf(*card)) - int(index), isShort ? 0 : int(direction));
      }
    }
  }
  const bool wasSelected = Seat(2).ForUserUI().IsSelectedCard(*card);
  const Vec2 from = card->object.position.Flat() - Vec2{40, 0};
  finger.Press(from);
  finger.MoveTo(from + Vec2{0, 90}, 0.2s);
  finger.MoveTo(from, 0.2s);
  finger.Release();
  stage.Advance(0.2s);
  EXPECT_EQ(Seat(2).ForUserUI().IsSelectedCard(*card), wasSelected) << "a card that was lifted and put back changed";
}

TEST_F(TienlenSceneTest, ThePlayersOwnChatBubbleCoversNoCard) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("2h 3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As")), 4s);
  Table().Chatting(2, "Ván này hay quá, tối nay chơi đến khuya luôn nhé");
  stage.Advance(0.5s);
  CardUI& card = *Seat(2).CardList()[2];
  finger.Tap(card.object.position.Flat() - Vec2{20, 40});
  EXPECT_TRUE(Seat(2).ForUserUI().IsSelectedCard(card));
}

TEST_F(TienlenSceneTest, ADoubleTapSelectsTheCard) {  // the player could overlook that a second tap has deselected it
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 3h 3d 5h 6c")), 4s);
  CardUI& card = *Seat(2).CardList()[1];
  const Vec2 place = card.object.position.Flat() - Vec2{40, 0};
  finger.Tap(place);
  stage.Advance(0.12s);
  finger.TapWithoutWaiting(place);
  EXPECT_TRUE(Seat(2).ForUserUI().IsSelectedCard(card));
}

TEST_F(TienlenSceneTest, ADoubleTapOnSortCountsOnce) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 3h 4s 4h")), 4s);
  finger.Tap(*stage.SceneRoot().FindDescendant("sort"));
  finger.TapWithoutWaiting(*stage.SceneRoot().FindDescendant("sort"));
  EXPECT_EQ(Seat(2).CardList()[1]->Get(), Cards("4s")[0]);
}

TEST_F(TienlenSceneTest, TapsOnAMovingHandHitTheIntendedCard) {
  const auto expectSelected = [this](const char* intendedCard, const std::function<void()>& startMoving) {
    for (const float delay : {0.f, 0.05f, 0.12f, 0.2f}) {
      SCOPED_TRACE(delay);
      Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
      startMoving();
      CardUI& card = *Seat(2).GetCard(Cards(intendedCard)[0]);
      const Vec2 before = card.object.position.Flat();
      while (card.object.position.Flat() == before) stage.Step();
      stage.Advance(Seconds(delay));
      for (const Seconds pause : {0.s, 0.12s}) {  // a double tap
        stage.Advance(pause);
        finger.TapWithoutWaiting(before + Vec2{20, 0});
      }
      for (auto& shown : Seat(2).CardList()) {
        EXPECT_EQ(Seat(2).ForUserUI().IsSelectedCard(*shown), shown == &card) << CardPictureName(shown->Get());
      }
      stage.Advance(3s);
    }
  };
  for (const char* played : {"3s", "9d 10h Js Qd Kc"}) {
    expectSelected("6c", [&] {
      Run(Table().Proc_SetGameStart(MakeStartGame("3s 3h 3d 5h 6c 8c 9d 10h Js Qd Kc")), 4s);
      Table().AddProc(Table().Proc_ResultTurn(MakeTurnResult(2, played)));
    });
  }
  expectSelected("2h", [&] {  // the hand sorts itself after the deal
    Table().AddProc(Table().Proc_SetGameStart(MakeStartGame("3s 2h 3d 9d Js Qd 10h")));
    stage.Advance(0.9s);
    while (Seat(2).CardList().size() < 7 || !Seat(2).CardList()[0]->CanBeTapped()) stage.Step();
    stage.Advance(0.3s);
  });
}

TEST_F(TienlenSceneTest, ATapOnAPlayedCardSelectsNoNeighbour) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 3h 4s 5h 6c 7s 7h 8c Qd 2s")), 4s);
  const auto positionOf = [this](const char* card) { return Seat(2).GetCard(Cards(card)[0])->object.position.Flat(); };
  const Vec2 playedCard = positionOf("8c") - Vec2{40, 0};  // here the eight covers the seven
  const Vec2 queen = positionOf("Qd");
  Table().AddProc(Table().Proc_ResultTurn(MakeTurnResult(2, "5h 6c 7s 8c")));
  while (Seat(2).CardList().size() > 6) stage.Step();  // the cards leave one by one
  stage.Advance(0.1s);
  finger.TapWithoutWaiting(playedCard);
  finger.TapWithoutWaiting(queen);
  stage.Advance(0.12s);
  for (auto& card : Seat(2).CardList()) {
    EXPECT_EQ(Seat(2).ForUserUI().IsSelectedCard(*card), card->Get() == Cards("Qd")[0]) << CardPictureName(card->Get());
  }
  EXPECT_NEAR(positionOf("Qd").x - positionOf("7h").x, positionOf("7h").x - positionOf("4s").x, 1);
}

TEST_F(TienlenSceneTest, OneFingerCanDragWhileAnotherSelects) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 4s 5h 6c 7s 8c")), 4s);
  CardUI &dragged = *Seat(2).CardList()[0], &selected = *Seat(2).CardList()[4];
  const Vec2 from = dragged.object.position.Flat(), last = Seat(2).CardList()[5]->object.position.Flat();
  finger.Press(from);
  finger.MoveTo(from + Vec2{100, 0}, 0.2s);
  secondFinger.TapWithoutWaiting(selected.object.position.Flat() - Vec2{20, 0});
  finger.MoveTo(last, 0.2s);
  finger.Release();
  EXPECT_TRUE(Seat(2).ForUserUI().IsSelectedCard(selected));
  EXPECT_EQ(Seat(2).CardList()[5], &dragged);
}

TEST_F(TienlenSceneTest, TheDealTakesNoLongerAtALowFrameRate) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Table().AddProc(Table().Proc_SetGameStart(MakeStartGame("2h 3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As")));
  for (int frame = 0; frame < 10; ++frame) stage.Step(0.1s);
  for (int seat = 0; seat < 4; ++seat) EXPECT_EQ(Seat(seat).CardList().size(), 13) << seat;
}

TEST_F(TienlenSceneTest, ACardTouchedDuringTheDealStaysInPlace) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Table().AddProc(Table().Proc_SetGameStart(MakeStartGame("2h 3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As")));
  while (Seat(2).CardList().empty() || !Seat(2).CardList()[0]->CanBeTapped()) stage.Step();
  const Ref<CardUI> first = Seat(2).CardList()[0];
  const float place = first->object.position.x;
  finger.Tap(first->object.position.Flat());
  stage.Advance(0.15s);
  EXPECT_EQ(first->object.position.x, place);
  EXPECT_TRUE(Seat(2).ForUserUI().IsSelectedCard(*first));
  finger.Tap(*stage.SceneRoot().FindDescendant("cancleSelect"));
  stage.Advance(4s);
  EXPECT_EQ(Seat(2).Cards(), Cards("3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As 2h")) << "not all cards are open";
}

TEST_F(TienlenSceneTest, ResizingTheWindowKeepsAllHandsInPlace) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 4d 5h 6c 8c")), 3s);
  const auto largestOffset = [this] {  // the largest distance of a card from its position in the hand
    float largest = 0;
    for (int seat = 0; seat < 4; ++seat) {
      for (int i = 0; i < static_cast<int>(Seat(seat).CardList().size()); ++i) {
        const Vec2 place = Seat(seat).CardList()[i]->object.position.Flat();
        largest = std::max(largest, (place - Seat(seat).GetCardPosition(i)).Length());
      }
    }
    return largest;
  };
  EXPECT_LT(largestOffset(), 1);
  screen.SetSize(2048, 1536);
  stage.Step();
  EXPECT_LT(largestOffset(), 1);
  finger.Tap(*stage.SceneRoot().FindDescendant("sort"));  // the cards begin to move
  stage.Advance(0.05s);
  screen.SetSize(2340, 1080);
  stage.Advance(0.3s);
  EXPECT_LT(largestOffset(), 1);
  Table().Players().User().SwitchSortCard();
  stage.Advance(0.3s);
  EXPECT_LT(largestOffset(), 1);
}

// ---- reconnects ---------------------------------------------------------------------------------
TEST_F(TienlenSceneTest, AReconnectKeepsTheOrderAndTheSelection) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.1s);
  Run(Table().Proc_SetGameStart(MakeStartGame("3s 3h 4s 5h 6c")), 4s);
  const auto reconnect = [this](const char* hand) {
    auto room = MakeRoomInfo(0, 4, Tienlen::ROOM_STATE_THROW_CARD);
    for (auto& player : *room.mutable_room_player_infos()) {
      for (const CardData& card : Cards(hand)) {
        player.add_hand_cards(player.seat_index() == 2 ? card.GetServerData() : -1);
      }
    }
    Run(Table().Proc_SetRoomInfo(room), 0.1s);
  };
  const auto positionAt = [this](size_t index) {
    return Seat(2).CardList()[index]->object.position.Flat() - Vec2{50, 0};
  };
  const auto& selected = Seat(2).ForUserUI().Selected();
  TapOwnCards("3h 3s");
  finger.Press(positionAt(2));
  finger.MoveTo(positionAt(0), 0.3s);
  reconnect("3s 3h 4s 5h 6c");
  finger.MoveTo(positionAt(4), 0.3s);
  finger.Release();
  stage.Advance(0.2s);
  EXPECT_EQ(Seat(2).Cards(), Cards("4s 3s 3h 5h 6c")) << "the hand changed, or the finger dragged another card";
  EXPECT_EQ(selected, Cards("3h 3s"));
  reconnect("3s 4s 5h 6c");
  EXPECT_EQ(Seat(2).Cards(), Cards("4s 3s 5h 6c")) << "the order is lost after one card was played";
  EXPECT_EQ(selected, Cards("3s"));
  reconnect("3s 4d 5h 6c");
  EXPECT_EQ(Seat(2).Cards(), Cards("3s 4d 5h 6c")) << "a new hand has the order of the old one";
  EXPECT_TRUE(selected.empty());
}

TEST_F(TienlenSceneTest, AReconnectLeavesNothingOfInterruptedAnimations) {
  auto deal = MakeStartGame("3s 3h 3c 3d 9h");
  deal.mutable_mission_info()->set_mission_type(ParseToInt(MissionType::Straight5));
  auto bomb = MakeTurnResult(1, "4s 4c 4d 4h");
  bomb.add_add_bomb_cards(1);
  bomb.set_mission_completer(1);
  bomb.mutable_bomb_info()->set_bomb_sate(int(BombState::Set));
  bomb.mutable_bomb_info()->set_multi(2);
  auto explosion = MakeTurnResult(3, "2s");
  explosion.mutable_bomb_info()->set_bomb_sate(int(BombState::Fire));
  explosion.mutable_bomb_info()->set_bomb_money(1000);
  const auto result =
      MakeGameResult({{1, 1, 90'000, "3s 4d 5h 6c 7c 8c 9d 10h Js Qd Kc As 2h", 500}, {2, 2, -90'000, "3c"}});

  const std::vector<std::function<Routine()>> procedures{
      [&] { return Table().Proc_StartSelectTurnCard(MakeLeaderPick()); },
      [&] { return Table().Proc_SetGameStart(deal); },
      [&] { return Table().Proc_ResultTurn(MakeTurnResult(2, "9h")); },
      [&] { return Table().Proc_ResultTurn(bomb); },
      [&] { return Table().Proc_ResultTurn(explosion); },
      [&] { return Table().Proc_ShowGameResult(result); },
  };
  auto roomAfterReconnect = MakeRoomInfo(0, 4, Tienlen::ROOM_STATE_THROW_CARD);
  roomAfterReconnect.mutable_room_info()->mutable_mission_info()->set_mission_type(ParseToInt(MissionType::Straight5));
  ExpectCleanReconnectAtAnyTime(procedures, roomAfterReconnect, 22s);
}

}  // namespace
}  // namespace plazio
