#include "games/xito/network.h"
#include "games/xito/scene_testing.h"
#include "session/testing.h"

namespace plazio {
namespace {

// ---- the room -----------------------------------------------------------------------------------
TEST_F(XitoSceneTest, TheLocalPlayerAlwaysSitsAtTheBottom) {
  struct Case {
    int roomSize;
    std::vector<int> clientIndexes;  // position of each seat on the screen; 0 is at the bottom
  };
  for (const Case& each : {Case{2, {1, 0}}, {3, {4, 0, 1}}, {4, {4, 0, 1, 2}}, {5, {4, 0, 1, 2, 3}}}) {
    auto room = MakeRoomInfo({.type = fiveCardRoom, .playerCount = each.roomSize});
    room.mutable_room_info()->set_max_player_count(each.roomSize);
    // The local player has the id 2, but sits on seat 1 here, because the smallest room has no seat 2.
    room.mutable_room_player_infos(1)->set_user_id("2");
    if (each.roomSize > 2) room.mutable_room_player_infos(2)->set_user_id("1");
    QueueAndAdvance(Table().Proc_SetRoomInfo(room), 0.1s);
    for (int seat = 0; seat < each.roomSize; ++seat) {
      EXPECT_EQ(Seat(seat).clientIndex, each.clientIndexes[seat]) << each.roomSize;
    }
    EXPECT_TRUE(Table().Players().IsFull());
  }
}

TEST_F(XitoSceneTest, APlayerWithoutASeatLeavesTheTable) {
  ExpectLeaveIfNotSeated(MakeRoomInfo({.type = fiveCardRoom}));
}

TEST_F(XitoSceneTest, OnlyTheBossCanStartAndOnlyBetweenHands) {
  const struct {
    const char* name;
    int state, boss;
    bool isStartOffered;
  } cases[] = {
      {"the local player is the boss", Common::ROOM_STATE_WAITING, ownSeat, true},
      {"another player is the boss", Common::ROOM_STATE_WAITING, bossSeat, false},
      {"the hand is over", Common::ROOM_STATE_RESULT, ownSeat, true},
      {"the cards are dealt", Common::ROOM_STATE_START_GAME, ownSeat, false},
      {"players select a card", Common::ROOM_STATE_OPEN_CARD, ownSeat, false},
      {"players bet", Common::ROOM_STATE_BET_THIRD, ownSeat, false},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    auto info = MakeRoomInfo({.type = fiveCardRoom, .playerCount = 3, .state = each.state});
    info.mutable_room_info()->set_boss_seat_index(each.boss);
    ReceiveRoomInfo(info);
    EXPECT_EQ(IsVisible("start"), each.isStartOffered);
  }
}

TEST_F(XitoSceneTest, TheClientReportsReadyAfterEachRoomInfo) {
  for (int state : {Common::ROOM_STATE_WAITING, Common::ROOM_STATE_START_GAME, Common::ROOM_STATE_OPEN_CARD,
                    Common::ROOM_STATE_BET_FIRST, Common::ROOM_STATE_RESULT}) {
    IgnoreEarlierMessages();
    ReceiveRoomInfo(MakeRoomInfo({.type = fiveCardRoom, .playerCount = 3, .state = state}));
    EXPECT_EQ(TakeSentMessageNames(), "AIOReadyGameToS") << state;
  }
}

TEST_F(XitoSceneTest, TheRulesSayWhetherThereIsADiscard) {
  for (int type : {fiveCardRoom, sevenCardRoom, fiveCardRoomWithDiscard, sevenCardRoomWithDiscard}) {
    ReceiveRoomInfo(MakeRoomInfo({.type = type}));
    const bool isDiscardMentioned = LabelText("gameRule").find("Bỏ 1 lá") != std::string::npos;
    EXPECT_EQ(isDiscardMentioned, XitoMode{type}.HasDiscard()) << type;
  }
}

TEST_F(XitoSceneTest, ThePotAndTheNumberOfCardsAreShownDuringAHand) {
  const struct {
    const char* name;
    int type, state;
    std::string cardCountText;  // empty between hands
  } cases[] = {
      {"waiting", fiveCardRoom, Common::ROOM_STATE_WAITING, ""},
      {"the hand is over", sevenCardRoom, Common::ROOM_STATE_RESULT, ""},
      {"the cards are dealt", fiveCardRoom, Common::ROOM_STATE_START_GAME, "2nd"},
      {"players select a card", sevenCardRoomWithDiscard, Common::ROOM_STATE_OPEN_CARD, "4th"},
      {"last bets with five cards", fiveCardRoom, Common::ROOM_STATE_BET_THIRD, "5th"},
      {"last bets with seven cards", sevenCardRoom, Common::ROOM_STATE_BET_FOURTH, "7th"},
  };
  const int64_t pot = 1'230'000;
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    auto info = MakeRoomInfo({.type = each.type, .playerCount = 4, .state = each.state});
    info.mutable_room_info()->set_pot_money(pot);
    ReceiveRoomInfo(info);
    const bool isHandInProgress = !each.cardCountText.empty();
    EXPECT_EQ(IsVisible("turn") ? CardCountText() : "", each.cardCountText);
    EXPECT_EQ(IsVisible("moneyTable"), isHandInProgress);
    EXPECT_EQ(ChipManager::Instance()->TotalMoney(), isHandInProgress ? pot : 0);
  }
}

TEST_F(XitoSceneTest, TheTimerOfThePlayerToBetRunsOnlyDuringBets) {
  const int seatToBet = 1;
  for (int state : {Common::ROOM_STATE_WAITING, Common::ROOM_STATE_START_GAME, Common::ROOM_STATE_OPEN_CARD,
                    Common::ROOM_STATE_BET_FIRST, Common::ROOM_STATE_BET_THIRD, Common::ROOM_STATE_RESULT}) {
    auto info = MakeRoomInfo({.type = fiveCardRoom, .playerCount = 4, .state = state});
    info.mutable_room_info()->set_current_betting_index(seatToBet);
    ReceiveRoomInfo(info);
    const bool isBetting = state == Common::ROOM_STATE_BET_FIRST || state == Common::ROOM_STATE_BET_THIRD;
    EXPECT_EQ(Seat(seatToBet).object.FindDescendant("timerGauge")->IsActive(), isBetting) << state;
  }
}

TEST_F(XitoSceneTest, ARoomWithFiveCardsNeedsThreePlayers) {
  const std::string waitsForPlayers = Translate("@Table_WaitPlayers"),
                    waitsForBoss = Format(Translate("@Table_WaitStart"), PlayerText("Thu Hà"));
  for (int type : {fiveCardRoom, sevenCardRoom}) {
    SCOPED_TRACE(type);
    ReceiveRoomInfo(MakeRoomInfo({.type = type, .playerCount = 3}));
    EXPECT_EQ(StatusText(), waitsForBoss);
    EXPECT_FALSE(IsVisible("xito5CardsNoti"));

    const int leavingSeat = 0;
    QueueAndAdvance(Table().Proc_RemovePlayer(leavingSeat, bossSeat, /*hostIndex=*/bossSeat), 0.3s);
    EXPECT_EQ(StatusText(), type == fiveCardRoom ? waitsForPlayers : waitsForBoss);
    EXPECT_EQ(IsVisible("xito5CardsNoti"), type == fiveCardRoom) << "the hint about three players is wrong";
    if (type == fiveCardRoom) SaveScreenshotIfRequested("two-friends");
  }
}

TEST_F(XitoSceneTest, AReturningPlayerSeesTheRunningHand) {
  const int foldedSeat = 3;
  auto info = MakeRoomInfo({.type = fiveCardRoom, .playerCount = 4, .state = Common::ROOM_STATE_BET_SECOND});
  auto& own = *info.mutable_room_player_infos(ownSeat);
  AddHandCards(own, "Kh 9d Kc 3s");
  *own.mutable_handstrength_info() = MakeHandStrength(JocboType::Onepair, "Kh Kc 9d 3s");
  auto& folded = *info.mutable_room_player_infos(foldedSeat);
  folded.add_hand_cards(-1);  // a hidden card
  AddHandCards(folded, "Ad 2d 3d");
  folded.set_is_die(true);
  folded.set_betting_type(int(Die));
  ReceiveRoomInfo(info);
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("Kh 9d Kc 3s"));
  EXPECT_EQ(LabelText("handName"), "Đôi [ K ]");
  EXPECT_EQ(Seat(foldedSeat).player.state, PlayerState::DIE);
  EXPECT_EQ(Seat(foldedSeat).Cards(), std::vector(4, CardData::DefaultCard));
  EXPECT_EQ(LabelTextAtSeat(foldedSeat, "lbBetting"), "Úp bỏ");
}

TEST_F(XitoSceneTest, AReturningPlayerWhoFoldedSeesTheirCards) {
  auto info = MakeRoomInfo({.type = fiveCardRoom, .playerCount = 4, .state = Common::ROOM_STATE_BET_SECOND});
  auto& own = *info.mutable_room_player_infos(ownSeat);
  AddHandCards(own, "Kh 9d Kc 3s");
  *own.mutable_handstrength_info() = MakeHandStrength(JocboType::Onepair, "Kh Kc 9d 3s");
  own.set_is_die(true);
  ReceiveRoomInfo(info);
  EXPECT_EQ(Seat(ownSeat).Cards(), Cards("Kh 9d Kc 3s"));
  EXPECT_FALSE(IsVisible("handName"));
}

TEST_F(XitoSceneTest, AReconnectShowsWhetherThePlayerDiscarded) {
  for (bool hasDiscarded : {false, true}) {
    const char* hand = hasDiscarded ? "Ah Kc" : "5c Ah Kc";
    auto info =
        MakeRoomInfo({.type = fiveCardRoomWithDiscard, .playerCount = 3, .state = Common::ROOM_STATE_OPEN_CARD});
    AddHandCards(*info.mutable_room_player_infos(ownSeat), hand);
    ReceiveRoomInfo(info);
    // Before the discard, the cards are face-up only in the popup for the selection.
    EXPECT_EQ(Seat(ownSeat).Cards(), hasDiscarded ? Cards(hand) : std::vector(3, CardData::DefaultCard));
    EXPECT_EQ(CardCountText(), hasDiscarded ? "2nd" : "3rd");
  }
}

TEST_F(XitoSceneTest, AReconnectReplacesTheCardsOfAnEarlierSelection) {
  for (int type : {fiveCardRoom, fiveCardRoomWithDiscard}) {
    const bool hasDiscard = type == fiveCardRoomWithDiscard;
    // In an earlier hand, the local player selected from other cards. These must not appear again.
    ReceiveRoomInfo(MakeRoomInfo({.type = type, .playerCount = 3}));
    DealFirstCards(/*playerCount=*/3);
    StartCardSelection(hasDiscard ? "5c Ah Kc" : "Ah Kc");
    // A reconnect in a new hand.
    auto info = MakeRoomInfo({.type = type, .playerCount = 3, .state = Common::ROOM_STATE_OPEN_CARD});
    AddHandCards(*info.mutable_room_player_infos(ownSeat), hasDiscard ? "2s 3d 4d" : "3d 4d");
    ReceiveRoomInfo(info);
    QueueAndAdvance(Table().Proc_ShowOpenCardResult(MakeOwnOpenCardResult("4d", hasDiscard ? "2s" : "")), 1.5s);
    EXPECT_EQ(Seat(ownSeat).Cards(), Cards("3d 4d")) << type;
  }
}

// ---- a hand -------------------------------------------------------------------------------------
TEST_F(XitoSceneTest, TheChatHidesTheListOfCombinations) {
  auto room = MakeRoomInfo({.type = fiveCardRoom});
  room.mutable_room_info()->set_boss_seat_index(ownSeat);  // the screenshot also shows the start button
  QueueAndAdvance(Table().Proc_SetRoomInfo(room), 0.5s);
  SaveScreenshotIfRequested("waiting");
  EXPECT_TRUE(IsVisible("jocboRankUI"));
  finger.Tap(stage.Find("chat"));
  EXPECT_FALSE(IsVisible("jocboRankUI"));
  SaveScreenshotIfRequested("chat");
}

// The parts of one hand, in this order.
struct XitoWholeHandTest : XitoSceneTest {
  void DealAndSelectCards() {
    QueueAndAdvance(Table().Proc_SetGameStart(MakeStartGame()), 1.3s);
    EXPECT_EQ(CardCountText(), "2nd");
    EXPECT_EQ(Seat(4).CardList().size(), 2);
    QueueAndAdvance(Table().Proc_StartOpenCard(MakeSelectionStart("Kh Kc")), 1s);
    SaveScreenshotIfRequested("choose");
    IgnoreEarlierMessages();
    finger.Tap(*Seat(ownSeat).ForUserUI().SelectionPopup()->object.GetInTree<CardUI>());  // the king of hearts
    EXPECT_EQ(TakeSentMessageNames(), "SelectCardToS");
    QueueAndAdvance(Table().Proc_ShowOpenCardSelect(MakeSelectionNotice(ownSeat)), 0.3s);
    EXPECT_EQ(StatusText(), "Chờ mọi người chọn…");  // waits for the others' selections
    SaveScreenshotIfRequested("others-choose");
    Xito::OpenCardResultToC open;
    open.set_boss_seat_index(bossSeat);
    int seat = 0;
    for (const CardData& card : Cards("3c Qh Kh As 10c")) {
      auto& shown = *open.add_open_card_infos();
      shown.set_seat_index(seat++);
      shown.set_card_num(card.GetServerData());
    }
    *open.mutable_handstrength_info() = MakeHandStrength(JocboType::Onepair, "Kh Kc");
    QueueAndAdvance(Table().Proc_ShowOpenCardResult(open), 1.5s);
    EXPECT_FALSE(IsVisible("tableNotice"));
    EXPECT_EQ(Seat(ownSeat).Cards(), Cards("Kc Kh")) << "the shown card is not on the right";
    EXPECT_EQ(CardCountText(), "2nd");
  }

  // Each round deals a face-up card to each active player. The player on seat 0 folds in the first round.
  void PlayTwoRounds() {
    Xito::DealCardToC deal = MakeDealCard(Common::ROOM_STATE_BET_FIRST, "5c 7h 9d Qs 10d");
    *deal.mutable_handstrength_info() = MakeHandStrength(JocboType::Onepair, "Kh Kc 9d");
    QueueAndAdvance(Table().Proc_DealCard(deal), 2.5s);
    EXPECT_EQ(CardCountText(), "3rd");
    QueueAndAdvance(
        Table().Proc_BettingResult(MakeBettingResult({.seat = 0, .bet = Die, .pot = 250'000, .goldLeft = 4'842'000})),
        0.5s);
    deal = MakeDealCard(Common::ROOM_STATE_BET_SECOND, "2c Ah 9s Js 8h");
    deal.mutable_deal_card_infos()->DeleteSubrange(0, 1);  // seat 0 gets no card after the fold
    *deal.mutable_handstrength_info() = MakeHandStrength(JocboType::Twopair, "Kh Kc 9d 9s");
    QueueAndAdvance(Table().Proc_DealCard(deal), 2.5s);
    EXPECT_TRUE(Seat(0).object.FindDescendant("lbBetting")->IsActive()) << "the mark of the fold disappeared";
    EXPECT_EQ(LabelText("handName"), "Thú [K, 9]");  // two pairs
  }

  void DealLastCardAndTurnItOver() {
    Xito::DealHiddenCardToC last;
    last.set_room_state(Common::ROOM_STATE_BET_THIRD);
    for (int activeSeat : {1, 2, 3, 4}) last.add_seat_index_list(activeSeat);
    last.set_card_number(ToServerNumber("Kd"));
    *last.mutable_handstrength_info() = MakeHandStrength(JocboType::Fullhouse, "Kh Kc Kd 9d 9s");
    QueueAndAdvance(Table().Proc_DealHiddenCard(last), 0.75s);  // the deal is still running
    EXPECT_EQ(Seat(ownSeat).Cards().back(), CardData::DefaultCard);
    EXPECT_EQ(LabelText("handName"), "Thú [K, 9]");
    finger.Tap(Seat(ownSeat).CardList().back()->object);
    finger.Tap(Seat(ownSeat).CardList().back()->object);  // a second tap changes nothing
    stage.RunFor(0.8s);                                   // the card turns over
    EXPECT_EQ(Seat(ownSeat).Cards().back(), Cards("Kd")[0]);
    EXPECT_EQ(LabelText("handName"), "Cù lũ [K, 9]");  // a full house
    stage.RunFor(1s);                                  // the deal ends
  }

  // The local player bets last.
  void CallWithLastGold() {
    const PlacedBet otherBets[] = {
        {.seat = 1, .bet = Call, .call = 300'000, .pot = 1'265'000, .goldLeft = 2'310'000},
        {.seat = 3, .bet = Half, .call = 300'000, .raise = 500'000, .pot = 2'065'000, .goldLeft = 5'120'000},
    };
    for (const PlacedBet& bet : otherBets) QueueAndAdvance(Table().Proc_BettingResult(MakeBettingResult(bet)), 0.4s);
    Xito::BettingResultToC call =
        MakeBettingResult({.seat = 4, .bet = Call, .call = 300'000, .pot = 2'365'000, .goldLeft = 3'960'000});
    call.set_next_call_money(300'000);
    QueueAndAdvance(Table().Proc_BettingResult(call), 1s);
    // These offers are only for the screenshot. In the call below, the player has less gold.
    const BetCosts offers = {{Die, 0},          {Check, -1},       {Call, 300'000},   {Quarter, 966'250},
                             {Half, 1'632'500}, {Full, 2'965'000}, {Allin, 8'420'000}};
    QueueAndAdvance(Table().Proc_BettingStart(MakePrepareBetting(ownSeat, offers)), 4s);
    SaveScreenshotIfRequested("table");
    const PlacedBet callWithLastGold{.seat = ownSeat, .bet = Call, .call = 300'000, .pot = 2'665'000, .goldLeft = 0};
    QueueAndAdvance(Table().Proc_BettingResult(MakeBettingResult(callWithLastGold)), 0.5s);
    EXPECT_EQ(LabelText("ownBet"), "Tất tay") << "a call with the last gold was not shown as all in";
    SaveScreenshotIfRequested("bet");
  }

  void ShowAndClearHandResult() {
    const int64_t ownWin = 1'632'500;
    const std::vector<SeatResult> results = {
        {.seat = 0, .moneyChange = -50'000, .hasFolded = true},
        {.seat = 1,
         .moneyChange = -640'000,
         .jocbo = JocboType::Flush,
         .cards = "2h Qh 7h Ah 9h",
         .bestCards = "Ah Qh 9h 7h 2h"},
        {.seat = ownSeat,
         .moneyChange = ownWin,
         .jocbo = JocboType::Fullhouse,
         .cards = "Kc Kh 9d 9s Kd",
         .bestCards = "Kh Kc Kd 9d 9s"},
        {.seat = 3, .moneyChange = -640'000, .jocbo = JocboType::Top, .cards = "3d As Qs Js 4c", .bestCards = "As"},
        {.seat = 4,
         .moneyChange = -302'500,
         .jocbo = JocboType::Triple,
         .cards = "10h 10c 10d 8h 5s",
         .bestCards = "10h 10d 10c"},
    };
    QueueAndAdvance(Table().Proc_ShowGameResult(MakeGameResult(ownSeat, results)), 1.7s);
    SaveScreenshotIfRequested("special");  // the full house is announced
    stage.RunFor(1.6s);                    // the other players' results appear
    EXPECT_EQ(Seat(4).Cards(), Cards("10h 10c 10d 8h 5s"));
    stage.RunFor(0.8s);  // the chips move to the winner
    SaveScreenshotIfRequested("result");

    // The result disappears, and the client is ready for the next hand.
    IgnoreEarlierMessages();
    stage.RunFor(6s);
    EXPECT_EQ(TakeSentMessageNames(), "AIOReadyGameToS");
    EXPECT_TRUE(Seat(ownSeat).CardList().empty());
    EXPECT_FALSE(IsVisible("moneyTable")) << "the old pot is still visible";
    EXPECT_EQ(Seat(ownSeat).player.gameMoney, goldBeforeResult + ownWin);
  }
};

TEST_F(XitoWholeHandTest, AWholeHandCanBePlayed) {
  ReceiveRoomInfo(MakeRoomInfo({.type = fiveCardRoom}));
  DealAndSelectCards();
  PlayTwoRounds();
  DealLastCardAndTurnItOver();
  CallWithLastGold();
  ShowAndClearHandResult();
}

TEST_F(XitoSceneTest, TimeRunsFromTheArrivalOfTheMessage) {
  // The times that players see. The server waits 2 s longer for the selection of a card, and 3 s longer for a bet.
  const int secondsToSelect = 20, secondsToBet = 12;
  auto room = MakeRoomInfo({.type = fiveCardRoom});
  room.set_max_opencard_timer_count(secondsToSelect + 2);
  room.set_max_betting_timer_count(secondsToBet + 3);
  ReceiveRoomInfo(room);
  // Both messages wait for the animation of an earlier message, but the players' time already runs.
  Table().AddProc(Table().Proc_SetGameStart(MakeStartGame()));
  QueueAndAdvance(Table().Proc_StartOpenCard(MakeSelectionStart("Kh Kc")), 3s);
  EXPECT_NEAR(Seat(1).GetRemainingTimer(), secondsToSelect - 3, 0.1);
  Table().AddProc(Table().Proc_DealCard(MakeDealCard(Common::ROOM_STATE_BET_FIRST, "5c 7h 9d Qs 10d")));
  QueueAndAdvance(Table().Proc_BettingStart(MakePrepareBetting(1)), 4s);
  EXPECT_NEAR(Seat(1).GetRemainingTimer(), secondsToBet - 4, 0.1);
}

struct XitoAfkPlayerTest : XitoSceneTest {
  XitoAfkPlayerTest() {
    ReceiveRoomInfo(MakeRoomInfo({.type = fiveCardRoom}));
    DealFirstCards();
  }
  void StartTurnWithSeconds(int seconds) {
    const int wholeTurnSeconds = 12;
    auto turn = MakePrepareBetting(ownSeat, {{Die, 0}, {Call, 300}});
    turn.set_timer_count(wholeTurnSeconds - seconds);  // the server sends a short turn as one that began earlier
    QueueAndAdvance(Table().Proc_BettingStart(turn), 0.02s);
  }
};

TEST_F(XitoAfkPlayerTest, AnAfkPlayerSeesTheirShorterTime) {
  StartTurnWithSeconds(3);
  EXPECT_EQ(LabelText("seconds"), "3");
  stage.RunFor(1.5s);
  EXPECT_EQ(LabelText("seconds"), "2");
  SaveScreenshotIfRequested("short-turn");
}

TEST_F(XitoAfkPlayerTest, APlayerWhoIsBackHasTheWholeTime) {
  StartTurnWithSeconds(3);
  stage.RunFor(1.5s);
  StartTurnWithSeconds(12);  // after a touch, the server starts the turn again
  EXPECT_EQ(LabelText("seconds"), "12");
  IgnoreEarlierMessages();
  stage.RunFor(5s);
  EXPECT_EQ(TakeSentMessageNames(), "") << "the turn ended after the short time";
  EXPECT_EQ(LabelText("seconds"), "7");
  SaveScreenshotIfRequested("whole-turn");
}

TEST_F(XitoSceneTest, TheLocalPlayerStillSeesTheirHiddenCard) {
  // In rooms without a discard, the server sends 0 as the discarded card. This is also the number of the ace of hearts,
  // which the player must keep.
  for (int type : {fiveCardRoom, fiveCardRoomWithDiscard}) {
    const bool hasDiscard = type == fiveCardRoomWithDiscard;
    ReceiveRoomInfo(MakeRoomInfo({.type = type, .playerCount = 3}));
    DealFirstCards(/*playerCount=*/3);
    StartCardSelection(hasDiscard ? "5c Ah Kc" : "Ah Kc");
    QueueAndAdvance(Table().Proc_ShowOpenCardSelect(MakeSelectionNotice(ownSeat)), 0.3s);
    // After a reconnect, the message may arrive twice. Only the first one discards a card.
    QueueAndAdvance(Table().Proc_ShowOpenCardSelect(MakeSelectionNotice(ownSeat)), 0.6s);
    QueueAndAdvance(Table().Proc_ShowOpenCardResult(MakeOwnOpenCardResult("Kc", hasDiscard ? "5c" : "")), 1.5s);
    EXPECT_EQ(Seat(ownSeat).Cards(), Cards("Ah Kc")) << type;
  }
}

TEST_F(XitoSceneTest, ARefusedDiscardCanBeSelectedAgain) {
  ReceiveRoomInfo(MakeRoomInfo({.type = fiveCardRoomWithDiscard, .playerCount = 3}));
  DealFirstCards(/*playerCount=*/3);
  StartCardSelection("5c Ah Kc");
  PopupSelectCard& popup = *Seat(ownSeat).ForUserUI().SelectionPopup();
  Object& firstCard = popup.object.GetInTree<CardUI>()->object;
  finger.Tap(firstCard);
  Xito::RegisterDiscardCardToC discardReply = MakeDiscardReply("5c");
  discardReply.set_ret_code(Xito::RET_FAIL);
  ExpectError("RegisterDiscardCardToC result fail");
  QueueAndAdvance(Table().Pro_UpdateDiscardCard(discardReply), 0.1s);
  EXPECT_EQ(popup.Phase(), PopupSelectCard::SelectPhase::Discard);
  IgnoreEarlierMessages();
  finger.Tap(firstCard);
  EXPECT_EQ(TakeSentMessageNames(), "RegisterDiscardCardToS") << "the client did not send the discard again";
}

TEST_F(XitoSceneTest, ARefusedSelectionRemovesNoCard) {
  ReceiveRoomInfo(MakeRoomInfo({.type = fiveCardRoomWithDiscard, .playerCount = 3}));
  DealFirstCards(/*playerCount=*/3);
  const int otherSeat = 1;
  Xito::SelectCardToC refusedSelection = MakeSelectionNotice(otherSeat);
  refusedSelection.set_ret_code(Xito::RET_FAIL);
  ExpectError("SelectCardToC result fail, Seat Index is 1");
  QueueAndAdvance(Table().Proc_ShowOpenCardSelect(refusedSelection), 1s);
  EXPECT_EQ(Seat(otherSeat).CardList().size(), 3);
}

TEST_F(XitoSceneTest, AReconnectKeepsTheChosenDiscard) {
  const auto cardInPopup = [&](int index) -> Object& {
    std::vector<CardUI*> cards;
    Seat(ownSeat).ForUserUI().SelectionPopup()->object.ForEachInTree<CardUI>(
        [&](CardUI& card) { cards.push_back(&card); });
    return cards.at(index)->object;
  };
  ReceiveRoomInfo(MakeRoomInfo({.type = fiveCardRoomWithDiscard, .playerCount = 3}));
  DealFirstCards(/*playerCount=*/3);
  StartCardSelection("5c Ah Kc");
  finger.Tap(cardInPopup(0));  // discards the five
  // The client reconnects before the server replies.
  ReceiveRoomInfo(MakeRoomInfo({.type = fiveCardRoomWithDiscard, .playerCount = 3}));
  IgnoreEarlierMessages();
  StartCardSelection("5c Ah Kc");
  EXPECT_EQ(TakeSentMessageNames(), "RegisterDiscardCardToS") << "the client did not send the discard again";
  finger.Tap(cardInPopup(1));  // ignored, because the server has not confirmed the discard yet
  EXPECT_EQ(TakeSentMessageNames(), "") << "the ace was discarded or shown before the reply";
  QueueAndAdvance(Table().Pro_UpdateDiscardCard(MakeDiscardReply("5c")), 0.1s);
  finger.Tap(cardInPopup(1));  // selects the ace as the card to show
  EXPECT_EQ(TakeSentMessageNames(), "SelectCardToS");
}

TEST_F(XitoSceneTest, TheWinnerShowsNoCardsIfAllOthersFold) {
  ReceiveRoomInfo(MakeRoomInfo({.type = sevenCardRoom, .playerCount = 3}));
  DealFirstCards(/*playerCount=*/3);
  QueueAndAdvance(Table().Proc_DealCard(MakeDealCard(Common::ROOM_STATE_BET_FIRST, "5c 7h 9d")), 2s);
  const int winner = 1, emptySeat = 4;
  auto result = MakeGameResult(winner, {{.seat = 0, .moneyChange = -50'000, .hasFolded = true},
                                        {.seat = winner, .moneyChange = 100'000},
                                        {.seat = ownSeat, .moneyChange = -50'000, .hasFolded = true}});
  result.set_is_give_up(true);
  result.add_game_result_infos()->set_seat_index(emptySeat);  // the player left the room
  QueueAndAdvance(Table().Proc_ShowGameResult(result), 2s);
  EXPECT_EQ(Seat(winner).Cards(), std::vector(4, CardData::DefaultCard)) << "a card is still face-up";
  EXPECT_EQ(LabelTextAtSeat(winner, "jocboText"), "Thắng");
  EXPECT_EQ(LabelTextAtSeat(0, "jocboText"), "Úp bỏ");
  stage.RunFor(5s);  // the result disappears
  EXPECT_TRUE(TakeSentMessageNames().ends_with("AIOReadyGameToS"));
}

TEST_F(XitoSceneTest, AWinnerWithoutACombinationShowsNone) {
  ReceiveRoomInfo(MakeRoomInfo({.type = sevenCardRoom, .playerCount = 3}));
  const int winner = 1;
  QueueAndAdvance(Table().Proc_ShowGameResult(MakeGameResult(winner, {{.seat = winner, .moneyChange = 100'000}})), 2s);
  EXPECT_FALSE(Seat(winner).object.FindDescendant("jocboText")->IsActive());
}

// ---- bets ---------------------------------------------------------------------------------------
struct XitoBetButtonsTest : XitoSceneTest {
  XitoBetButtonsTest() {
    ReceiveRoomInfo(MakeRoomInfo({.type = fiveCardRoom}));
    DealFirstCards();
    IgnoreEarlierMessages();
  }
  // The cost is -1 if the button is disabled.
  BetCosts VisibleBets() {
    BetCosts bets;
    for (XitoBettingButton* button : VisibleBetButtons()) {
      const bool isEnabled = button->KeyPressAble();
      if (!isEnabled) EXPECT_EQ(button->Money(), 0) << "a disabled button shows a cost";
      bets.emplace_back(XitoBet(ParseToInt(button->GetBettType())), isEnabled ? button->Money() : -1);
    }
    return bets;
  }
  Object& BetButton(XitoBet bet) {
    for (XitoBettingButton* button : VisibleBetButtons()) {
      if (button->GetBettType() == ParseBettingType(int(bet))) return button->object;
    }
    throw std::invalid_argument("no button shows the bet " + std::to_string(int(bet)));
  }
};

TEST_F(XitoBetButtonsTest, BetsAreOfferedOnlyInTheLocalPlayersTurn) {
  const int otherSeat = 1;
  StartTurn(otherSeat, {{Die, 0}, {Check, 0}});
  EXPECT_EQ(VisibleBets(), BetCosts());
  StartTurn(ownSeat, {{Die, 0}, {BetStake, 1'000}, {Full, -1}});
  EXPECT_EQ(VisibleBets(), (BetCosts{{Die, 0}, {BetStake, 1'000}, {Full, -1}}));
  StartTurn(ownSeat, {{Die, 0}, {Call, 300}});
  EXPECT_EQ(VisibleBets(), (BetCosts{{Die, 0}, {Call, 300}})) << "offers of the last turn are left";
}

TEST_F(XitoBetButtonsTest, AnUnknownBetGetsNoButton) {
  const XitoBet unknownBet{3};
  StartTurn(ownSeat, {{Die, 0}, {unknownBet, 7}, {Call, 300}});
  EXPECT_EQ(VisibleBets(), (BetCosts{{Die, 0}, {Call, 300}}));
}

TEST_F(XitoBetButtonsTest, TheFifthButtonBeginsANewRow) {
  StartTurn(ownSeat, {{Die, 0}, {Check, 0}, {BetStake, 1'000}, {Half, 5'000}, {Full, 9'000}});
  const Vec2 nextRow{0, -88};
  EXPECT_EQ(BetButton(Full).position.Flat(), BetButton(Die).position.Flat() + nextRow);
}

TEST_F(XitoBetButtonsTest, ABetCanBePressedOnceIfItIsPossible) {
  StartTurn(ownSeat, {{Die, 0}, {Check, 0}, {Half, 5'000}, {Full, -1}});
  finger.Tap(BetButton(Full));
  EXPECT_EQ(TakeSentMessageNames(), "") << "a disabled bet was sent";
  finger.Press(BetButton(Half));
  EXPECT_EQ(TakeSentMessageNames(), "BettingToS") << "the bet was not sent as soon as the finger touched it";
  finger.Release();
  for (XitoBettingButton* button : VisibleBetButtons()) finger.Tap(button->object);
  EXPECT_EQ(TakeSentMessageNames(), "") << "the player could bet twice";
}

TEST_F(XitoBetButtonsTest, ClickBtnPlacesOnlyAnOfferedBet) {
  StartTurn(ownSeat, {{Die, 0}, {Check, 0}, {Half, 5'000}});
  StartTurn(ownSeat, {{Die, 0}, {Call, 300}});  // hides the button for Half
  XitoBettingButtonManager& buttons = *Seat(ownSeat).ForUserUI().BettingButtonManagerInst;
  buttons.ClickBtn(BettingType::Half);
  EXPECT_EQ(TakeSentMessageNames(), "");
  buttons.ClickBtn(BettingType::Call);
  EXPECT_EQ(TakeSentMessageNames(), "BettingToS");
}

TEST_F(XitoBetButtonsTest, ATapRightAfterThePriceChangedPlacesNoBet) {
  StartTurn(ownSeat, {{Die, 0}, {Call, 300}});
  QueueAndAdvance(Table().Proc_BettingStart(MakePrepareBetting(ownSeat, {{Die, 0}, {Call, 300'000}})), 0.1s);
  finger.TapImmediately(BetButton(Call));
  EXPECT_EQ(TakeSentMessageNames(), "");
}

TEST_F(XitoBetButtonsTest, ATapRightAfterAReconnectPlacesNoBet) {  // since the price may have changed
  const BetCosts newOffers = {{Die, 0}, {Call, 300'000}};
  StartTurn(ownSeat, {{Die, 0}, {Call, 300}});
  Xito::RoomInfoReply room = MakeRoomInfo({.type = fiveCardRoom, .state = Common::ROOM_STATE_BET_FIRST});
  *room.mutable_betting_infos() = MakePrepareBetting(ownSeat, newOffers).betting_infos();
  QueueAndAdvance(Table().Proc_SetRoomInfo(room), 0.1s);
  EXPECT_EQ(VisibleBets(), newOffers);
  finger.TapImmediately(BetButton(Call));
  EXPECT_EQ(TakeSentMessageNames(), "AIOReadyGameToS") << "a bet was sent, too";
}

TEST_F(XitoBetButtonsTest, BetsAreDisabledWhenTheTurnIsOver) {
  StartTurn(ownSeat, {{Die, 0}, {Call, 300}});
  stage.RunFor(13s);  // the turn lasts 12 s
  EXPECT_EQ(TakeSentMessageNames(), "BettingToS") << "nothing was sent when the player's time ran out";
  EXPECT_EQ(VisibleBets(), (BetCosts{{Die, -1}, {Call, -1}}));
}

TEST_F(XitoBetButtonsTest, BetsAreDisabledIfTheTurnEndedDuringAReconnect) {
  StartTurn(ownSeat, {{Die, 0}, {Call, 300}});
  ReceiveRoomInfo(MakeRoomInfo({.type = fiveCardRoom, .state = Common::ROOM_STATE_BET_FIRST}));
  EXPECT_EQ(VisibleBets(), (BetCosts{{Die, -1}, {Call, -1}}));
}

TEST_F(XitoBetButtonsTest, TheClientConfirmsAutomaticBetsWhenItHasShownThem) {
  const int64_t goldLeft = 1'000'000;
  Xito::AutoBettingToC round;
  for (int seat : {1, ownSeat}) {
    auto& bet = *round.add_autobetting_info();
    bet.set_seat_index(seat);
    bet.set_betting_type(int(BetStake));
    bet.set_betting_money(50'000);
    bet.set_game_money(goldLeft);
  }
  QueueAndAdvance(Table().Proc_AutoBetting(round), 0.1s);
  EXPECT_TRUE(IsVisible("autoMark"));
  stage.RunFor(1s);  // both bets are shown
  EXPECT_EQ(TakeSentMessageNames(), "AutoBettingDoneToS");
  EXPECT_EQ(Seat(ownSeat).player.gameMoney, goldLeft);
}

// A table with a scripted server, for tests of players who do nothing.
struct ScriptedXitoTable {
  explicit ScriptedXitoTable(SceneTest& test) : server(test) {
    test.Show("<Object> <BrovikCoreInspector serviceId=\"PLAZIO\"/> <LocalizingStringManager/> </Object>");
    server.LogIn();
    Common::UserInfo me;
    me.set_user_id(std::to_string(XitoSceneTest::ownSeat));  // a user id is a seat index
    MyInfo::Instance().SetUserInfo(me);
    test.stage.LoadScene(SceneNameXito);
    test.stage.RunFor(0.1s);
    server.ExpectNextMessage<Xito::RoomInfoRequest>();
    Xito::RoomInfoReply room = XitoSceneTest::MakeRoomInfo({.type = fiveCardRoom});
    room.set_max_betting_timer_count(5);  // players see 3 s less, so each turn lasts 2 s
    server.Reply(room);
    server.Push(XitoSceneTest::MakeStartGame());
    test.stage.RunFor(2s);  // the first cards are dealt
  }
  void StartOwnTurn(bool canCheck) {
    using enum XitoBet;
    const XitoSceneTest::BetCosts offers = {{Die, 0}, {Check, canCheck ? 0 : -1}, {BetStake, 1'000}};
    server.Push(XitoSceneTest::MakePrepareBetting(XitoSceneTest::ownSeat, offers));
  }
  ScriptedServer server;
};

TEST_SCENE(AnIdlePlayerFoldsUnlessTheyCanCheck) {
  ScriptedXitoTable table(*this);
  for (const bool canCheck : {true, false}) {
    table.StartOwnTurn(canCheck);
    stage.RunFor(3s);  // the turn lasts 2 s
    const auto bet = table.server.ExpectNextMessage<Xito::BettingToS>();
    EXPECT_EQ(XitoBet(bet.selected_button()), canCheck ? XitoBet::Check : XitoBet::Die);
    EXPECT_EQ(bet.is_timeout_die(), !canCheck);
  }
}

TEST_SCENE(TheClientPlacesNoBetForAPlayerWhoIsBack) {
  ScriptedXitoTable table(*this);
  const auto reportsAfk = [&] { return table.server.ExpectNextMessage<Xito::XitoTimeOutExitToS>().istimeoutexit(); };
  table.StartOwnTurn(/*canCheck=*/true);
  stage.RunFor(3s);  // the turn lasts 2 s
  table.server.ExpectNextMessage<Xito::BettingToS>();
  stage.RunFor(30s);  // until the player is AFK
  EXPECT_TRUE(reportsAfk());
  table.StartOwnTurn(/*canCheck=*/true);
  stage.RunFor(1.5s);
  finger.Tap(Vec2());  // the player is back before the turn is over
  stage.RunFor(1s);    // longer than the rest of the turn
  EXPECT_FALSE(reportsAfk());
  // The AFK player's short turn is over. But the player is back, so the server will start the turn again with the full
  // time. The client must not bet, so the next message must be this emoticon.
  const int anyEmoticon = 3;
  RoomNetworkManager::SendEmoticon(anyEmoticon);
  table.server.ExpectNextMessage<Common::EmoticonToS>();
}

TEST_F(XitoSceneTest, AutomaticBetsNeitherStartNorStopTheAfkCheck) {
  ReceiveRoomInfo(MakeRoomInfo({.type = fiveCardRoom}));
  DealFirstCards();
  Xito::AutoBettingToC round;
  round.add_autobetting_info()->set_seat_index(ownSeat);
  QueueAndAdvance(Table().Proc_AutoBetting(round), 40s);  // the AFK check takes 30 s
  EXPECT_FALSE(TakeAfkReport());
  // The local player's turn starts the AFK check, whose time is up during the automatic bet.
  QueueAndAdvance(Table().Proc_BettingStart(MakePrepareBetting(ownSeat)), 20s);
  QueueAndAdvance(Table().Proc_AutoBetting(round), 20s);
  EXPECT_TRUE(TakeAfkReport());
}

TEST(XitoBettingTest, BetsAreReadFromTheServersNumbers) {
  using enum XitoBet;
  for (XitoBet bet : {Die, Check, BetStake, Call, Double, Quarter, Half, Full, Allin}) {
    EXPECT_EQ(ParseToInt(ParseBettingType(int(bet))), int(bet));
  }
  for (int unknownNumber : {0, 3, 512, -1}) EXPECT_EQ(ParseBettingType(unknownNumber), BettingType::None);
}

}  // namespace
}  // namespace plazio
