// Tests of the Xi to table without a server: the tests run the procedures with the messages.
#include "games/xito/network.h"
#include "games/xito/scene_testing.h"
#include "session/testing.h"

namespace plazio {
namespace {

// ---- the room -----------------------------------------------------------------------------------
TEST_F(XitoSceneTest, ThePlayerAlwaysSitsAtTheBottom) {
  auto room = MakeRoomInfo(0);
  struct Case {
    int size;
    std::vector<int> clientIndexes;  // position of each seat on the screen; the player sits on seat 1
  };
  for (const Case& each : {Case{2, {1, 0}}, {3, {4, 0, 1}}, {4, {4, 0, 1, 2}}, {5, {4, 0, 1, 2, 3}}}) {
    auto sized = room;
    sized.mutable_room_info()->set_max_player_count(each.size);
    sized.mutable_room_player_infos()->DeleteSubrange(each.size, 5 - each.size);
    sized.mutable_room_player_infos(1)->set_user_id("2");
    if (each.size > 2) sized.mutable_room_player_infos(2)->set_user_id("1");
    Run(Table().Proc_SetRoomInfo(sized), 0.1s);
    for (int seat = 0; seat < each.size; ++seat) {
      EXPECT_EQ(Seat(seat).clientIndex, each.clientIndexes[seat]) << each.size;
    }
    EXPECT_TRUE(Table().Players().IsFull());
  }
}

TEST_F(XitoSceneTest, ARoomInfoIsShownInEveryState) {
  struct Case {
    const char* name;
    int type, state, players, boss;
    bool isStartOffered;
    const char* cardCountText;
  };
  const Case cases[] = {
      {"the player may start", 0, Common::ROOM_STATE_WAITING, 3, 2, true, ""},
      {"another player may start", 0, Common::ROOM_STATE_WAITING, 3, 1, false, ""},
      {"the result shows", 1, Common::ROOM_STATE_RESULT, 3, 2, true, ""},
      {"the cards are dealt", 0, Common::ROOM_STATE_START_GAME, 4, 2, false, "2nd"},
      {"players select a card", 3, Common::ROOM_STATE_OPEN_CARD, 4, 2, false, "4th"},
      {"last bets with five cards", 0, Common::ROOM_STATE_BET_THIRD, 4, 2, false, "5th"},
      {"last bets with seven cards", 1, Common::ROOM_STATE_BET_FOURTH, 4, 2, false, "7th"},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    auto info = MakeRoomInfo(each.type, each.players, each.state);
    info.mutable_room_info()->set_boss_seat_index(each.boss);
    info.mutable_room_info()->set_pot_money(1'230'000);
    info.mutable_room_info()->set_current_betting_index(1);
    TakeSentMessageNames();
    Run(Table().Proc_SetRoomInfo(info), 0.3s);
    EXPECT_EQ(TakeSentMessageNames(), "AIOReadyGameToS");
    EXPECT_EQ(LabelText("gameRule").find("Bỏ 1 lá") != std::string::npos, each.type > 1);
    EXPECT_EQ(IsVisible("start"), each.isStartOffered);
    EXPECT_EQ(IsVisible("turn") ? LabelText("turn") : "", each.cardCountText);
    const bool isHandRunning = *each.cardCountText;
    EXPECT_EQ(IsVisible("moneyTable"), isHandRunning);
    EXPECT_EQ(ChipManager::Instance()->TotalMoney(), isHandRunning ? 1'230'000 : 0);
    EXPECT_EQ(Seat(1).object.FindDescendant("timerGauge")->IsActive(),
              each.state > Common::ROOM_STATE_OPEN_CARD && isHandRunning);
  }
  ExpectLeaveIfNotSeated(MakeRoomInfo(0));
}

TEST_F(XitoSceneTest, ARoomWithFiveCardsNeedsThreePlayers) {
  const auto shown = [&] { return LabelText("words") + (IsVisible("xito5CardsNoti") ? ", needs 3 players" : ""); };
  const std::string waitsForPlayers = Translate("@Table_WaitPlayers"),
                    waitsForBoss = Format(Translate("@Table_WaitStart"), PlayerText("Thu Hà"));
  for (int type : {0, 1}) {
    auto room = MakeRoomInfo(type, 3);
    room.mutable_room_info()->set_boss_seat_index(1);
    Run(Table().Proc_SetRoomInfo(room), 0.3s);
    EXPECT_EQ(shown(), waitsForBoss);
    Run(Table().Proc_RemovePlayer(0, 1, 1), 0.3s);
    EXPECT_EQ(shown(), type == 0 ? waitsForPlayers + ", needs 3 players" : waitsForBoss);
    if (type == 0) SaveScreenshot("two-friends");
  }
}

TEST_F(XitoSceneTest, AReturningPlayerSeesTheRunningHand) {
  auto info = MakeRoomInfo(0, 4, Common::ROOM_STATE_BET_SECOND);
  auto& own = *info.mutable_room_player_infos(2);
  auto& other = *info.mutable_room_player_infos(3);
  for (const CardData& card : Cards("Kh 9d Kc 3s")) own.add_hand_cards(card.GetServerData());
  *own.mutable_handstrength_info() = MakeHandStrength(JocboType::Onepair, "Kh Kc 9d 3s");
  for (int card : {-1, 13, 14, 15}) other.add_hand_cards(card);
  other.set_is_die(true);
  other.set_betting_type(int(XitoBet::Die));
  Run(Table().Proc_SetRoomInfo(info), 0.3s);
  EXPECT_EQ(Seat(2).Cards(), Cards("Kh 9d Kc 3s"));
  EXPECT_EQ(LabelText("handName"), "Đôi [ K ]");
  EXPECT_EQ(Seat(3).player.state, PlayerState::DIE);
  EXPECT_EQ(Seat(3).Cards(), std::vector(4, CardData::DefaultCard));
  EXPECT_EQ(Seat(3).object.FindDescendant("lbBetting")->Get<Label>()->text, "Úp bỏ");

  own.set_is_die(true);  // the same, but the player has folded
  Run(Table().Proc_SetRoomInfo(info), 0.3s);
  EXPECT_EQ(Seat(2).Cards(), Cards("Kh 9d Kc 3s")) << "a player who has folded can't see their cards";
  EXPECT_FALSE(IsVisible("handName"));
}

TEST_F(XitoSceneTest, AReconnectShowsWhetherThePlayerHasDiscarded) {
  for (const char* hand : {"5c Ah Kc", "Ah Kc"}) {  // before and after the player has discarded a card
    const auto cards = Cards(hand);
    auto info = MakeRoomInfo(2, 3, Common::ROOM_STATE_OPEN_CARD);
    for (const CardData& card : cards) info.mutable_room_player_infos(2)->add_hand_cards(card.GetServerData());
    Run(Table().Proc_SetRoomInfo(info), 0.3s);
    EXPECT_EQ(Seat(2).Cards(), cards.size() == 3 ? std::vector(3, CardData::DefaultCard) : cards);
    EXPECT_EQ(LabelText("turn"), cards.size() == 3 ? "3rd" : "2nd");
  }
}

TEST_F(XitoSceneTest, AReconnectAfterTheSelectionShowsItsResult) {  // players can't select a card any more
  for (int type : {0, 2}) {
    const bool hasDiscard = type == 2;
    // The player selected from other cards in an earlier hand. They must not appear again.
    Run(Table().Proc_SetRoomInfo(MakeRoomInfo(type, 3)), 0.3s);
    Run(Table().Proc_SetGameStart(MakeStartGame(3)), 2s);
    Run(Table().Proc_StartOpenCard(MakeOpenCard(hasDiscard ? "5c Ah Kc" : "Ah Kc")), 0.5s);
    // The player reconnects in a new hand.
    auto info = MakeRoomInfo(type, 3, Common::ROOM_STATE_OPEN_CARD);
    for (const CardData& card : Cards(hasDiscard ? "2s 3d 4d" : "3d 4d")) {
      info.mutable_room_player_infos(2)->add_hand_cards(card.GetServerData());
    }
    Run(Table().Proc_SetRoomInfo(info), 0.3s);
    Xito::OpenCardResultToC result;
    result.add_open_card_infos()->set_seat_index(2);
    result.mutable_open_card_infos(0)->set_card_num(Cards("4d")[0].GetServerData());
    if (hasDiscard) result.set_discarded_card(Cards("2s")[0].GetServerData());
    Run(Table().Proc_ShowOpenCardResult(result), 1.5s);
    EXPECT_EQ(Seat(2).Cards(), Cards("3d 4d")) << type;
  }
}

// ---- a hand -------------------------------------------------------------------------------------
TEST_F(XitoSceneTest, AWholeHandCanBePlayed) {
  auto room = MakeRoomInfo(0);
  room.mutable_room_info()->set_boss_seat_index(2);
  Run(Table().Proc_SetRoomInfo(room), 0.5s);
  SaveScreenshot("waiting");
  finger.Tap(stage.Find("chat"));
  EXPECT_FALSE(IsVisible("jocboRankUI"));
  SaveScreenshot("chat");
  finger.Tap(stage.Find("chat"));
  Run(Table().Proc_SetGameStart(MakeStartGame()), 1.3s);
  EXPECT_EQ(LabelText("turn"), "2nd");
  EXPECT_EQ(Seat(4).CardList().size(), 2);
  Run(Table().Proc_StartOpenCard(MakeOpenCard("Kh Kc")), 1s);
  SaveScreenshot("choose");
  TakeSentMessageNames();
  finger.Tap(*Seat(2).ForUserUI().SelectionPopup()->object.GetInTree<CardUI>());
  EXPECT_EQ(TakeSentMessageNames(), "SelectCardToS");
  Xito::SelectCardToC selection;
  selection.set_seat_index(2);
  Run(Table().Proc_ShowOpenCardSelect(selection), 0.3s);
  EXPECT_EQ(LabelText("words"), "Chờ mọi người chọn…");
  SaveScreenshot("others-choose");
  Xito::OpenCardResultToC open;
  open.set_boss_seat_index(1);
  int seat = 0;
  for (const CardData& card : Cards("3c Qh Kh As 10c")) {
    open.add_open_card_infos()->set_seat_index(seat);
    open.mutable_open_card_infos(seat++)->set_card_num(card.GetServerData());
  }
  *open.mutable_handstrength_info() = MakeHandStrength(JocboType::Onepair, "Kh Kc");
  Run(Table().Proc_ShowOpenCardResult(open), 1.5s);
  EXPECT_FALSE(IsVisible("tableNotice"));
  EXPECT_EQ(Seat(2).Cards(), Cards("Kc Kh")) << "the card that the player has shown is not on the right";
  EXPECT_EQ(LabelText("turn"), "2nd");

  Xito::DealCardToC deal = MakeDealCard(Common::ROOM_STATE_BET_FIRST, "5c 7h 9d Qs 10d");
  *deal.mutable_handstrength_info() = MakeHandStrength(JocboType::Onepair, "Kh Kc 9d");
  Run(Table().Proc_DealCard(deal), 2.5s);
  EXPECT_EQ(LabelText("turn"), "3rd") << "a player who enters the room now would see another number";
  Run(Table().Proc_BettingResult(MakeBettingResult(0, XitoBet::Die, 0, 0, 250'000, 4'842'000)), 0.5s);
  deal = MakeDealCard(Common::ROOM_STATE_BET_SECOND, "2c Ah 9s Js 8h");
  deal.mutable_deal_card_infos()->DeleteSubrange(0, 1);
  *deal.mutable_handstrength_info() = MakeHandStrength(JocboType::Twopair, "Kh Kc 9d 9s");
  Run(Table().Proc_DealCard(deal), 2.5s);
  EXPECT_TRUE(Seat(0).object.FindDescendant("lbBetting")->IsActive()) << "the fold no longer shows";
  EXPECT_EQ(LabelText("handName"), "Thú [K, 9]");

  // Only the player sees their last card, after turning it over.
  Xito::DealHiddenCardToC last;
  last.set_room_state(Common::ROOM_STATE_BET_THIRD);
  for (int index : {1, 2, 3, 4}) last.add_seat_index_list(index);
  last.set_card_number(Cards("Kd")[0].GetServerData());
  *last.mutable_handstrength_info() = MakeHandStrength(JocboType::Fullhouse, "Kh Kc Kd 9d 9s");
  Run(Table().Proc_DealHiddenCard(last), 0.75s);  // the player turns it over before the others have theirs
  EXPECT_EQ(Seat(2).Cards().back(), CardData::DefaultCard);
  EXPECT_EQ(LabelText("handName"), "Thú [K, 9]");
  finger.Tap(Seat(2).CardList().back()->object);
  finger.Tap(Seat(2).CardList().back()->object);  // a second tap changes nothing
  stage.Advance(0.8s);
  EXPECT_EQ(Seat(2).Cards().back(), Cards("Kd")[0]);
  EXPECT_EQ(LabelText("handName"), "Cù lũ [K, 9]");
  stage.Advance(1s);

  Run(Table().Proc_BettingResult(MakeBettingResult(1, XitoBet::Call, 300'000, 0, 1'265'000, 2'310'000)), 0.4s);
  Run(Table().Proc_BettingResult(MakeBettingResult(3, XitoBet::Half, 300'000, 500'000, 2'065'000, 5'120'000)), 0.4s);
  Xito::BettingResultToC call = MakeBettingResult(4, XitoBet::Call, 300'000, 0, 2'365'000, 3'960'000);
  call.set_next_call_money(300'000);
  Run(Table().Proc_BettingResult(call), 1s);
  Run(Table().Proc_BettingStart(MakePrepareBetting(
          2, {{1, 0}, {2, -1}, {8, 300'000}, {32, 966'250}, {64, 1'632'500}, {128, 2'965'000}, {256, 8'420'000}})),
      4s);
  SaveScreenshot("table");
  Run(Table().Proc_BettingResult(MakeBettingResult(2, XitoBet::Call, 300'000, 0, 2'665'000, 0)), 0.5s);
  EXPECT_EQ(LabelText("ownBet"), "Tất tay") << "a call with the last gold does not show as all in";
  SaveScreenshot("bet");

  Run(Table().Proc_ShowGameResult(
          MakeGameResult(2, {{0, -50'000, JocboType::None, "", "", true},
                             {1, -640'000, JocboType::Flush, "2h Qh 7h Ah 9h", "Ah Qh 9h 7h 2h"},
                             {2, 1'632'500, JocboType::Fullhouse, "Kc Kh 9d 9s Kd", "Kh Kc Kd 9d 9s"},
                             {3, -640'000, JocboType::Top, "3d As Qs Js 4c", "As"},
                             {4, -302'500, JocboType::Triple, "10h 10c 10d 8h 5s", "10h 10d 10c"}})),
      1.7s);
  SaveScreenshot("special");
  stage.Advance(1.6s);
  EXPECT_EQ(Seat(4).Cards(), Cards("10h 10c 10d 8h 5s"));
  stage.Advance(0.8s);
  SaveScreenshot("result");
  TakeSentMessageNames();
  stage.Advance(6s);
  EXPECT_EQ(TakeSentMessageNames(), "AIOReadyGameToS");
  EXPECT_TRUE(Seat(2).CardList().empty());
  EXPECT_FALSE(IsVisible("moneyTable")) << "the pot shows before the next hand";
  EXPECT_EQ(Seat(2).player.gameMoney, 6'632'500);
}

TEST_F(XitoSceneTest, TimeRunsFromTheArrivalOfTheMessage) {
  auto room = MakeRoomInfo(0);
  room.set_max_opencard_timer_count(22);
  Run(Table().Proc_SetRoomInfo(room), 0.3s);
  Table().AddProc(Table().Proc_SetGameStart(MakeStartGame()));  // the players' time already runs during the deal
  Run(Table().Proc_StartOpenCard(MakeOpenCard("Kh Kc")), 3s);
  EXPECT_NEAR(Seat(1).GetRemainingTimer(), 17, 0.1);
  Table().AddProc(Table().Proc_DealCard(MakeDealCard(Common::ROOM_STATE_BET_FIRST, "5c 7h 9d Qs 10d")));
  Run(Table().Proc_BettingStart(MakePrepareBetting(1)), 4s);
  EXPECT_NEAR(Seat(1).GetRemainingTimer(), 8, 0.1);
}

TEST_F(XitoSceneTest, AnAfkPlayerSeesTheirShorterTime) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.3s);
  Run(Table().Proc_SetGameStart(MakeStartGame()), 2s);
  auto turn = MakePrepareBetting(2, {{1, 0}, {8, 300}});
  turn.set_timer_count(9);  // seconds that have already passed, of the 12 that players see
  Run(Table().Proc_BettingStart(turn), 0.02s);
  EXPECT_EQ(LabelText("seconds"), "3");
  stage.Advance(1.5s);
  EXPECT_EQ(LabelText("seconds"), "2");
  SaveScreenshot("short-turn");
  turn.set_timer_count(0);  // the player has touched the screen
  Run(Table().Proc_BettingStart(turn), 0.02s);
  EXPECT_EQ(LabelText("seconds"), "12");
  TakeSentMessageNames();
  stage.Advance(5s);
  EXPECT_EQ(TakeSentMessageNames(), "") << "the turn ended after the short time";
  EXPECT_EQ(LabelText("seconds"), "7");
  SaveScreenshot("whole-turn");
}

TEST_F(XitoSceneTest, ThePlayerStillSeesTheirFaceDownCard) {
  // In rooms without a discard (type 0), the server sends 0 as the discarded card. This is also the number of the ace
  // of hearts, which must stay in the player's hand.
  for (int type : {0, 2}) {
    Run(Table().Proc_SetRoomInfo(MakeRoomInfo(type, 3)), 0.3s);
    Run(Table().Proc_SetGameStart(MakeStartGame(3)), 2s);
    Run(Table().Proc_StartOpenCard(MakeOpenCard(type ? "5c Ah Kc" : "Ah Kc")), 0.5s);
    Xito::SelectCardToC selection;
    selection.set_seat_index(2);
    Run(Table().Proc_ShowOpenCardSelect(selection), 0.3s);
    Run(Table().Proc_ShowOpenCardSelect(selection), 0.6s);  // after a reconnect, the message may arrive twice
    Xito::OpenCardResultToC result;
    result.add_open_card_infos()->set_seat_index(2);
    result.mutable_open_card_infos(0)->set_card_num(Cards("Kc")[0].GetServerData());
    if (type) result.set_discarded_card(Cards("5c")[0].GetServerData());
    Run(Table().Proc_ShowOpenCardResult(result), 1.5s);
    EXPECT_EQ(Seat(2).Cards(), Cards("Ah Kc")) << type;
  }
}

TEST_F(XitoSceneTest, ARefusedSelectionChangesNothing) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(2, 3)), 0.3s);
  Run(Table().Proc_SetGameStart(MakeStartGame(3)), 2s);
  Run(Table().Proc_StartOpenCard(MakeOpenCard("5c Ah Kc")), 0.5s);
  PopupSelectCard& popup = *Seat(2).ForUserUI().SelectionPopup();
  Object& card = popup.object.GetInTree<CardUI>()->object;
  finger.Tap(card);
  Xito::RegisterDiscardCardToC mark;
  mark.set_ret_code(Xito::RET_FAIL);
  mark.set_current_register_card_number(Cards("5c")[0].GetServerData());
  ExpectError("RegisterDiscardCardToC result fail");
  Run(Table().Pro_UpdateDiscardCard(mark), 0.1s);
  EXPECT_EQ(popup.Phase(), PopupSelectCard::SelectPhase::Discard);
  TakeSentMessageNames();
  finger.Tap(card);
  EXPECT_EQ(TakeSentMessageNames(), "RegisterDiscardCardToS") << "the player can't try again";

  Xito::SelectCardToC choice;
  choice.set_ret_code(Xito::RET_FAIL);
  choice.set_seat_index(1);
  ExpectError("SelectCardToC result fail, Seat Index is 1");
  Run(Table().Proc_ShowOpenCardSelect(choice), 1s);
  EXPECT_EQ(Seat(1).CardList().size(), 3) << "a refused selection removed a card";
}

TEST_F(XitoSceneTest, AReconnectKeepsTheChosenDiscard) {
  const auto open = [&] { Run(Table().Proc_StartOpenCard(MakeOpenCard("5c Ah Kc")), 0.5s); };
  const auto card = [&](int index) -> Object& {
    std::vector<CardUI*> cards;
    Seat(2).ForUserUI().SelectionPopup()->object.ForEachInTree<CardUI>([&](CardUI& one) { cards.push_back(&one); });
    return cards.at(index)->object;
  };
  const auto confirm = [&] {
    Xito::RegisterDiscardCardToC mark;
    mark.set_current_register_card_number(Cards("5c")[0].GetServerData());
    Run(Table().Pro_UpdateDiscardCard(mark), 0.1s);
  };
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(2, 3)), 0.3s);
  Run(Table().Proc_SetGameStart(MakeStartGame(3)), 2s);
  open();
  finger.Tap(card(0));
  // The connection is lost, and the table gets its state again.
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(2, 3)), 0.3s);
  TakeSentMessageNames();
  open();
  EXPECT_EQ(TakeSentMessageNames(), "RegisterDiscardCardToS");
  finger.Tap(card(1));
  EXPECT_EQ(TakeSentMessageNames(), "") << "the card to show was discarded";
  confirm();
  finger.Tap(card(1));
  EXPECT_EQ(TakeSentMessageNames(), "SelectCardToS");
}

TEST_F(XitoSceneTest, TheWinnerShowsNoCardsIfAllOthersFold) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(1, 3)), 0.3s);
  Run(Table().Proc_SetGameStart(MakeStartGame(3)), 2s);
  EXPECT_EQ(Seat(0).CardList().size(), 3);
  auto result = MakeGameResult(1, {{0, -50'000, JocboType::None, "", "", true},
                                   {1, 100'000, JocboType::None, "", ""},
                                   {2, -50'000, JocboType::None, "", "", true}});
  result.set_is_give_up(true);
  result.mutable_game_result_infos()->Add()->set_seat_index(4);  // this player has left
  Run(Table().Proc_ShowGameResult(result), 2s);
  EXPECT_EQ(Seat(1).Cards(), std::vector(3, CardData::DefaultCard));
  EXPECT_EQ(Seat(1).object.FindDescendant("jocboText")->Get<Label>()->text, "Thắng");
  EXPECT_EQ(Seat(0).object.FindDescendant("jocboText")->Get<Label>()->text, "Úp bỏ");
  stage.Advance(5s);
  EXPECT_TRUE(TakeSentMessageNames().ends_with("AIOReadyGameToS"));

  result.set_is_give_up(false);
  Run(Table().Proc_ShowGameResult(result), 2s);
  EXPECT_FALSE(Seat(1).object.FindDescendant("jocboText")->IsActive())
      << "the hand has a name although the server has sent none";
}

// ---- bets ---------------------------------------------------------------------------------------
TEST_F(XitoSceneTest, ABetCanBePressedOnceIfItIsOffered) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.3s);
  Run(Table().Proc_SetGameStart(MakeStartGame()), 2s);
  const auto visibleBets = [&] {
    std::string text;
    for (XitoBettingButton* button : VisibleBetButtons()) {
      text += std::to_string(ParseToInt(button->GetBettType())) + (button->KeyPressAble() ? "" : "-") +
              (button->Money() ? ":" + std::to_string(button->Money()) : "") + " ";
    }
    return text;
  };
  Run(Table().Proc_BettingStart(MakePrepareBetting(1, {{1, 0}, {2, 0}})), 0.3s);
  EXPECT_EQ(visibleBets(), "") << "bets are offered in another player's turn";
  Run(Table().Proc_BettingStart(MakePrepareBetting(2, {{1, 0}, {2, 0}, {3, 7}, {4, 1'000}, {64, 5'000}, {128, -1}})),
      0.3s);
  EXPECT_EQ(visibleBets(), "1 2 4:1000 64:5000 128- ");
  const auto buttons = VisibleBetButtons();
  EXPECT_EQ(buttons[4]->object.position.Flat(), buttons[0]->object.position.Flat() + Vec2(0, -88));
  TakeSentMessageNames();
  finger.Tap(buttons[4]->object);
  EXPECT_EQ(TakeSentMessageNames(), "");
  finger.Press(buttons[3]->object);
  EXPECT_EQ(TakeSentMessageNames(), "BettingToS") << "the bet was not sent as soon as the finger touched it";
  finger.Release();
  for (XitoBettingButton* button : buttons) finger.Tap(button->object);
  EXPECT_EQ(TakeSentMessageNames(), "");
  Run(Table().Proc_BettingStart(MakePrepareBetting(2, {{1, 0}, {8, 300}})), 0.3s);
  EXPECT_EQ(visibleBets(), "1 8:300 ");
  XitoBettingButtonManager& all = *Seat(2).ForUserUI().BettingButtonManagerInst;
  all.ClickBtn(BettingType::Half);
  EXPECT_EQ(TakeSentMessageNames(), "") << "a bet that is not offered was sent";
  all.ClickBtn(BettingType::Call);
  EXPECT_EQ(TakeSentMessageNames(), "BettingToS");
  Run(Table().Proc_BettingStart(MakePrepareBetting(2, {{1, 0}, {8, 300'000}})), 0.1s);
  finger.TapWithoutWaiting(VisibleBetButtons()[1]->object);
  EXPECT_EQ(TakeSentMessageNames(), "") << "a tap right after the price changed placed a bet";
  Run(Table().Proc_BettingStart(MakePrepareBetting(2, {{1, 0}, {8, 300}})), 0.3s);
  stage.Advance(13s);
  EXPECT_EQ(TakeSentMessageNames(), "BettingToS") << "nothing was sent when the player's time was over";
  EXPECT_EQ(visibleBets(), "1- 8- ");
  Run(Table().Proc_BettingStart(MakePrepareBetting(2, {{1, 0}, {8, 300}})), 0.3s);
  Xito::RoomInfoReply room = MakeRoomInfo(0, 5, Common::ROOM_STATE_BET_FIRST);
  *room.mutable_betting_infos() = MakePrepareBetting(2, {{1, 0}, {8, 300'000}}).betting_infos();
  Run(Table().Proc_SetRoomInfo(room), 0.1s);
  EXPECT_EQ(visibleBets(), "1 8:300000 ");
  finger.TapWithoutWaiting(VisibleBetButtons()[1]->object);
  EXPECT_EQ(TakeSentMessageNames(), "AIOReadyGameToS") << "a tap right after a reconnect placed a bet at a new price";
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0, 5, Common::ROOM_STATE_BET_FIRST)), 0.3s);
  EXPECT_EQ(visibleBets(), "1- 8- ") << "bets are enabled although the player's turn ended during the reconnect";
  TakeSentMessageNames();

  Xito::AutoBettingToC round;
  for (int seat : {1, 2}) {
    auto& bet = *round.add_autobetting_info();
    bet.set_seat_index(seat);
    bet.set_betting_type(int(XitoBet::BetStake));
    bet.set_betting_money(50'000);
    bet.set_game_money(1'000'000);
  }
  Run(Table().Proc_AutoBetting(round), 0.1s);
  EXPECT_TRUE(IsVisible("autoMark"));
  stage.Advance(1s);
  EXPECT_EQ(TakeSentMessageNames(), "AutoBettingDoneToS");
  EXPECT_EQ(Seat(2).player.gameMoney, 1'000'000);
}

TEST_SCENE(AnIdlePlayerChecksIfThatIsFree) {
  Show("<Object> <BrovikCoreInspector serviceId=\"PLAZIO\"/> <LocalizingStringManager/> </Object>");
  ScriptedServer server{*this};
  server.SignIn();
  Common::UserInfo me;
  me.set_user_id("2");
  MyInfo::Instance().SetUserInfo(me);
  stage.LoadScene(SceneNameXito);
  stage.Advance(0.1s);
  server.ExpectMessage<Xito::RoomInfoRequest>();
  Xito::RoomInfoReply room = XitoSceneTest::MakeRoomInfo(0);
  room.set_max_betting_timer_count(5);
  server.Reply(room);
  server.Push(XitoSceneTest::MakeStartGame());
  stage.Advance(2s);
  for (const int64_t checkCost : {0, -1}) {
    server.Push(XitoSceneTest::MakePrepareBetting(2, {{1, 0}, {2, checkCost}, {4, 1'000}}));
    stage.Advance(3s);
    const auto bet = server.ExpectMessage<Xito::BettingToS>();
    EXPECT_EQ(XitoBet(bet.selected_button()), checkCost < 0 ? XitoBet::Die : XitoBet::Check);
    EXPECT_EQ(bet.is_timeout_die(), checkCost < 0);
  }
  stage.Advance(30s);
  EXPECT_TRUE(server.ExpectMessage<Xito::XitoTimeOutExitToS>().istimeoutexit());
  server.Push(XitoSceneTest::MakePrepareBetting(2, {{1, 0}, {2, 0}, {4, 1'000}}));
  stage.Advance(1.5s);
  finger.Tap(Vec2());
  stage.Advance(1s);
  EXPECT_FALSE(server.ExpectMessage<Xito::XitoTimeOutExitToS>().istimeoutexit());
  RoomNetworkManager::SendEmoticon(3);
  // The emoticon is the next message, so the client has sent no bet, although the short turn of an AFK player is over.
  // The player is back, so the server will start the turn again with the full time.
  server.ExpectMessage<Common::EmoticonToS>();
}

TEST_F(XitoSceneTest, AutomaticBetsNeitherStartNorStopTheAfkCheck) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0)), 0.3s);
  Run(Table().Proc_SetGameStart(MakeStartGame()), 2s);
  Xito::AutoBettingToC round;
  round.add_autobetting_info()->set_seat_index(2);
  Run(Table().Proc_AutoBetting(round), 40s);
  EXPECT_FALSE(TakeAfkReport());
  // The player's own turn starts the AFK check. The player is reported after 30 seconds, during the automatic bet.
  Run(Table().Proc_BettingStart(MakePrepareBetting(2)), 20s);
  Run(Table().Proc_AutoBetting(round), 20s);
  EXPECT_TRUE(TakeAfkReport());
}

TEST(XitoBettingTest, BetsAreReadFromTheServersNumbers) {
  for (int number : {1, 2, 4, 8, 16, 32, 64, 128, 256}) EXPECT_EQ(ParseToInt(ParseBettingType(number)), number);
  for (int number : {0, 3, 512, -1}) EXPECT_EQ(ParseBettingType(number), BettingType::None);
}

}  // namespace
}  // namespace plazio
