#include "core/popup_util.h"
#include "games/maubinh/chips.h"
#include "games/maubinh/scene_testing.h"
#include "session/testing.h"
#include "table/popup_room_invite.h"
#include "toolkit/logger.h"

namespace plazio {
namespace {

// The cards of each seat, from the bottom row to the top. The names say where the seat is on the screen.
constexpr const char* ownCards = "Qs Qd Qc 8s 8d Ah 10h 7h 5h 3h Kc Kd 6s";
constexpr const char* rightCards = "9s 8s 7d 6c 5s As Ad 4c 4d Jc Qh 2c 3d";
constexpr const char* topCards = "Ks Js 9h 7s 4s 10s 10d 6d 2d 5d 9c 8h 3c";
constexpr const char* leftCards = "2s 2h 3s 5c 10c Kh Jd 9d 8c 6h Kc 7c 4h";

constexpr const char* sixPairs = "2s 2h 5s 5h 7s 7h 9s 9h Js Jh Ks Kh Ad";
constexpr const char* dragon = "2d 4h 6c 8c 10s 3h 5d 7c 9d Jc Ac Qd Kc";
constexpr const char* noCards = "";  // for a player who only watches or left

// Returns the cards of a seat as the screen shows them, such as "Qs Qd", or "##" if both lie face down.
std::string SeatCardsToText(const MBSeatController& seat) {
  std::string text;
  for (auto& card : seat.view->GetCards()) {
    const bool isFaceUp = card->object.FindDescendant("cardSprite")->Get<Sprite>()->picture == card->Model.GetName();
    if (isFaceUp && !text.empty()) text += ' ';
    text += isFaceUp ? CardsToText({card->Model}) : "#";
  }
  return text;
}
constexpr const char* hiddenCards = "#############";

// Returns an empty string if the seat shows no reason.
std::string ReasonOfReducedPayment(const MBSeatController& seat) {
  const Label* reason = seat.object.FindDescendant("whyLess")->GetInTree<Label>();
  return reason ? reason->text : "";
}

TEST_F(MauBinhSceneTest, TheLocalPlayerAlwaysSitsAtTheBottom) {
  // The places of the seats 0 to 3 on the screen, for each seat that the local player can have.
  const std::vector<std::string> expectedPlaces[] = {{"own", "right", "top", "left"},
                                                     {"left", "own", "right", "top"},
                                                     {"top", "left", "own", "right"},
                                                     {"right", "top", "left", "own"}};
  Common::RoomInfoReply room = MakeRoomWithPlayers(4);
  for (int own = 0; own < 4; ++own) {
    for (int seat = 0; seat < 4; ++seat) room.mutable_room_player_infos(seat)->set_seat_index((seat + own) % 4);
    Game().UpdateRoomInfo(room);
    std::vector<std::string> places;
    for (int seat = 0; seat < 4; ++seat) places.push_back(Seat(seat).object.name);
    EXPECT_EQ(places, expectedPlaces[own]);
    EXPECT_EQ(MBSeatManager::Instance()->GetMySeatIndex(), own);
  }
}

TEST_F(MauBinhSceneTest, NobodyElseGetsTheLocalPlayersSeat) {
  Common::RoomInfoReply room = MakeRoomWithPlayers(3);
  room.mutable_room_player_infos(2)->set_seat_index(0);  // the local player's seat
  Game().UpdateRoomInfo(room);
  EXPECT_EQ(MBSeatManager::Instance()->GetMySeatIndex(), 0);
}

TEST_F(MauBinhSceneTest, ThePlayerLeavesARoomWithInvalidInfo) {
  std::vector<std::string> exitLog;
  TableExitHooks::openSceneAfterTable = [&](ExitDestination destination) {
    exitLog.push_back(destination == ExitDestination::Channel ? "left" : "left to another place");
  };
  TableExitHooks::showInLobby = [&](auto& key) { exitLog.push_back(key); };
  Common::RoomInfoReply withoutOwnSeat = MakeRoomWithPlayers(3), withoutTime = MakeRoomWithPlayers(2);
  withoutOwnSeat.mutable_room_player_infos()->DeleteSubrange(0, 1);
  withoutTime.mutable_room_info()->set_totaltime(0);
  Game().UpdateRoomInfo(withoutOwnSeat);
  Game().UpdateRoomInfo(withoutTime);
  EXPECT_EQ(exitLog,
            (std::vector<std::string>{"@Lobby_CommonErrorMessage", "left", "@Lobby_CommonErrorMessage", "left"}));
}

TEST_F(MauBinhSceneTest, AReturningPlayerSeesTheCurrentHand) {
  Common::RoomInfoReply room = MakeRoomWithPlayers(3, arranging);
  for (int seat : {0, 1}) room.mutable_room_player_infos(seat)->set_player_type(playing);
  *room.mutable_room_player_infos(0)->mutable_hand_cards() = MBCardArrangement(ReadCards(ownCards));
  room.mutable_room_player_infos(1)->set_is_submit(true);
  for (int message = 0; message < 2; ++message) Game().UpdateRoomInfo(room);
  EXPECT_EQ(SeatCardsToText(Seat(0)), ownCards);
  EXPECT_EQ(SeatCardsToText(Seat(1)), hiddenCards);
  EXPECT_EQ(SeatCardsToText(Seat(2)), "");
  EXPECT_EQ(CountCardsOnTable(), 2 * MBSeatView::cardCount) << "the second room info dealt the cards again";
  EXPECT_TRUE(Seat(1).object.FindDescendant("arrangeObj")->IsActive()) << "no mark for a player who has finished";
  SendTimeToArrange();
  stage.RunFor(0.1s);
  EXPECT_TRUE(MBArrangeCardController::Instance()->IsArrangging());
}

TEST_F(MauBinhSceneTest, ARoomInfoDuringTheResultDealsNoCards) {
  SendRoomWithPlayers(2);
  StartArranging(2, ownCards);
  SendGameResult({ownCards, rightCards});
  WaitUntilRowIsRevealed(BottomHand);
  Common::RoomInfoReply room = MakeRoomWithPlayers(2, arranging);
  for (auto& player : *room.mutable_room_player_infos()) player.set_player_type(playing);
  *room.mutable_room_player_infos(0)->mutable_hand_cards() = MBCardArrangement(ReadCards(ownCards));
  Game().UpdateRoomInfo(room);
  EXPECT_EQ(CountCardsOnTable(), 2 * MBSeatView::cardCount);
}

TEST_F(MauBinhSceneTest, TheTimeToArrangeClosesTheChatOnce) {
  SendRoomWithPlayers(2);
  SendHandStart(2, ownCards);
  WaitUntilCardsAreDealt();
  finger.Tap(stage.Find("btnShowChat"));
  EXPECT_TRUE(stage.Find("chatArena").IsActive());
  SendTimeToArrange();
  EXPECT_FALSE(stage.Find("chatArena").IsActive()) << "the chat covers the cards when the time to arrange begins";
  finger.Tap(stage.Find("btnShowChat"));
  SendTimeToArrange();
  EXPECT_TRUE(stage.Find("chatArena").IsActive()) << "a later message about the time closed the chat";
}

TEST_F(MauBinhSceneTest, OnlyPlayersNamedByTheServerGetCards) {
  SendRoomWithPlayers(4);
  StartArranging(4, ownCards);  // all four play this hand, but only two the next one
  SendGameResult({ownCards, rightCards, topCards, leftCards});
  WaitUntilResultIsOver();
  MBSeatManager::Instance()->RemovePlayer(2);
  SendJoin(MakePlayer(2));  // on a slow connection, the new player and the start arrive together
  Common::StartGameToC start;
  *start.mutable_playercards() = MBCardArrangement(ReadCards(ownCards));
  for (int seat : {0, 2}) start.add_playingplayers(PlazioIdOf(seat));
  Game().StartGame(start);
  WaitUntilCardsAreDealt();
  EXPECT_EQ(SeatCardsToText(Seat(0)), ownCards);
  EXPECT_EQ(SeatCardsToText(Seat(1)), "");
  EXPECT_EQ(SeatCardsToText(Seat(2)), hiddenCards) << "the cards were dealt before the new player was seated";
  EXPECT_EQ(SeatCardsToText(Seat(3)), "");
}

TEST_F(MauBinhSceneTest, MessagesDuringTheResultApplyToTheNextHand) {
  SendRoomWithPlayers(3);
  StartArranging(3, ownCards);
  SendGameResult({ownCards, rightCards, topCards});
  WaitUntilRowIsRevealed(MiddleHand);
  SendJoin(MakePlayer(3));
  Game().Disconnect(3, /*isDisconnect=*/true);
  SendHandStart(4, ownCards);
  for (int seat : {1, 3}) {  // these players already arranged their new cards
    Common::MBSubmitCardUpdateNoti done;
    done.set_plazioid(PlazioIdOf(seat));
    Game().SubmitCardUpdateNoti(done);
  }
  WaitUntilResultIsOver();
  WaitUntilCardsAreDealt();
  EXPECT_TRUE(Seat(3).object.FindDescendant("disconnect")->IsActive());
  for (int seat : {1, 2, 3}) EXPECT_EQ(Seat(seat).IsSubmit(), seat != 2) << seat;
}

TEST_F(MauBinhSceneTest, AHandStartedDuringAResultGetsNoExtraTime) {  // happens if the connection stalled
  SendRoomWithPlayers(2);
  StartArranging(2, ownCards);
  SendGameResult({ownCards, rightCards});
  WaitUntilResultIsShown();
  SendHandStart(2, ownCards);  // the cards are dealt after the result
  SendTimeToArrange();
  stage.RunFor(61s);  // longer than the 60 s to arrange; the panel stays open until the result
  EXPECT_TRUE(stage.Find("doneBtn").IsActive()) << "the panel for the new cards did not open";
  EXPECT_EQ(stage.Find("timerFill").Get<Sprite>()->amount, 0) << "the time began only after the result";
}

TEST_F(MauBinhSceneTest, TheRowsAreRevealedOneAfterTheOther) {
  SendRoomWithPlayers(2);
  StartArranging(2, leftCards);  // unlike ownCards, these lose two rows to rightCards
  Object& right = Seat(1).object;
  auto rankingName = [&] {
    return right.FindDescendant("ranking")->IsActive() ? right.FindDescendant("textRanking")->Get<Label>()->text : "";
  };
  auto frame = [&] {
    const Sprite& bounder = *right.FindDescendant("bounder")->Get<Sprite>();
    return bounder.IsEnabled() ? bounder.picture : "";
  };
  SendGameResult({leftCards, rightCards});
  const struct {
    MBHandPosition row;
    const char *ranking, *cardFrame;
  } expectedRows[] = {{BottomHand, "Sảnh", "open-won"},     // straight
                      {MiddleHand, "Thú", "open-won"},      // two pairs
                      {TopHand, "Mậu thầu", "open-lost"}};  // high card
  for (const auto& expected : expectedRows) {
    WaitUntilRowIsRevealed(expected.row);
    EXPECT_EQ(rankingName(), expected.ranking);
    EXPECT_EQ(frame(), expected.cardFrame);
  }
  WaitUntilResultIsShown();
  EXPECT_EQ(rankingName(), "");
  EXPECT_EQ(frame(), "");
  EXPECT_EQ(right.FindDescendant("gold")->Get<Label>()->text, "1,020K");  // a million and one stake
}

TEST_F(MauBinhSceneTest, PlayersWhoJoinDuringAResultSitDownAfterIt) {
  SendRoomWithPlayers(2);
  StartArranging(2, ownCards);
  SendGameResult({ownCards, rightCards});
  SendJoin(MakePlayer(2));
  SendJoin(MakePlayer(3));
  SendExit(3, ExitType::IMMEDIATE);
  WaitUntilResultIsShown();
  EXPECT_FALSE(Seat(2).PlayerInfo) << "the new player sits down before the table is free";
  WaitUntilResultIsOver();
  EXPECT_TRUE(Seat(2).PlayerInfo);
  EXPECT_FALSE(Seat(3).PlayerInfo) << "a player who had already left got a seat";
}

TEST_F(MauBinhSceneTest, TheChatClosesWhenTheCardsAreRevealed) {
  SendRoomWithPlayers(2);
  StartArranging(2, ownCards);
  finger.Tap(stage.Find("btnShowChat"));
  EXPECT_TRUE(stage.Find("chatArena").IsActive());
  SaveScreenshotIfRequested("talk");
  SendGameResult({ownCards, rightCards});
  WaitUntilRowIsRevealed(BottomHand);
  EXPECT_FALSE(stage.Find("chatArena").IsActive()) << "the chat covers the revealed cards";
}

TEST_F(MauBinhSceneTest, AFoulIsMarkedUntilTheResult) {
  SendRoomWithPlayers(2);
  StartArranging(2, ownCards);
  constexpr const char* flushBelowFullHouse = "Ah 10h 7h 5h 3h Qs Qd Qc 8s 8d Kc Kd 6s";
  SendGameResult({flushBelowFullHouse, rightCards});
  WaitUntilRowIsRevealed(MiddleHand);
  const auto shows = [&](int seat, const char* mark) { return Seat(seat).object.FindDescendant(mark)->IsActive(); };
  EXPECT_TRUE(shows(0, "foul_eff"));
  EXPECT_FALSE(shows(0, "maubinhchi2_eff")) << "the bonus for the full house is shown in spite of the foul";
  EXPECT_FALSE(shows(1, "foul_eff"));
  SaveScreenshotIfRequested("foul");
  WaitUntilResultIsShown();
  EXPECT_FALSE(shows(0, "foul_eff"));
}

TEST_F(MauBinhSceneTest, TheResultShowsTheGoldForAces) {
  SendRoomWithPlayers(2, TuvoRoomType::CardPenatly);
  StartArranging(2, ownCards);
  SendGameResult({ownCards, rightCards});
  WaitUntilResultIsShown();
  const auto aces = [&](int seat) {
    return Seat(seat).object.FindDescendant("aceChiResult")->GetInTree<Label>()->text;
  };
  EXPECT_EQ(aces(0), "Thua át -20,000");
  EXPECT_EQ(aces(1), "Ăn át +20,000");
}

TEST_F(MauBinhSceneTest, AReducedPaymentIsExplained) {
  struct Case {
    const char* name;
    int64_t ownChange, ownBalanceAfter, opponentBalanceAfter;
    std::string reason = "";
  };
  // The local player has six pairs, which are worth six stakes.
  const Case cases[] = {
      {.name = "paid", .ownChange = 6 * stake, .ownBalanceAfter = 900'000, .opponentBalanceAfter = 0},
      // The local player had only 30,000 before the hand and can't win more.
      {.name = "small-winner",
       .ownChange = 30'000,
       .ownBalanceAfter = 60'000,
       .opponentBalanceAfter = 800'000,
       .reason = Translate("@Table_WinnerHadNoMore")},
      {.name = "poor-loser",
       .ownChange = 50'000,
       .ownBalanceAfter = 900'000,
       .opponentBalanceAfter = 0,
       .reason = Translate("@Table_LoserHasNoMore")},
      // A gain can become a loss if a beaten opponent can't pay but another one wins. No reason is shown then.
      {.name = "loss-with-better-hands",
       .ownChange = -10'000,
       .ownBalanceAfter = 800'000,
       .opponentBalanceAfter = 900'000},
  };
  SendRoomWithPlayers(2);
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    StartArranging(2, sixPairs);
    auto end = MakeGameResult({sixPairs, rightCards});
    end.mutable_playerresult(0)->set_changeamount(each.ownChange);
    end.mutable_playerresult(0)->set_remainstack(each.ownBalanceAfter);
    end.mutable_playerresult(1)->set_changeamount(-each.ownChange);
    end.mutable_playerresult(1)->set_remainstack(each.opponentBalanceAfter);
    Game().EndGameNoti(end);
    WaitUntilResultIsShown();
    SaveScreenshotIfRequested(each.name);
    for (int seat : {0, 1}) EXPECT_EQ(ReasonOfReducedPayment(Seat(seat)), each.reason);
    WaitUntilResultIsOver();
  }
}

TEST_F(MauBinhSceneTest, ADrawPlaysNeitherTheWinNorTheLossSound) {
  SendRoomWithPlayers(2);
  for (const int64_t change : {-20'000, 0}) {
    StartArranging(2, ownCards);
    auto end = MakeGameResult({ownCards, rightCards});
    end.mutable_playerresult(0)->set_changeamount(change);
    Game().EndGameNoti(end);
    WaitUntilRowIsRevealed(TopHand);
    SoundCounter sounds;
    WaitUntilResultIsShown();
    EXPECT_EQ(sounds.CountNew(), change ? 2 : 1) << "wrong number of sounds (a loss has one more than a draw)";
    WaitUntilResultIsOver();
  }
}

TEST_F(MauBinhSceneTest, TheReasonOfAReducedPaymentDependsOnlyOnPlayersWhoPayTheWinner) {
  // The first player wins only as much gold as they had, all from the third. The second has no gold left, but lost it
  // to the third.
  const std::vector<std::string> cards = {"Ah 10h 6h 5h 3h Qc 9c 8c 6c 3c 2c 7d 7s",
                                          "Ad Kd 10d 8d 5d As Kh Qs 8s 7c 2h 3d 6s",
                                          "Js Jh Jd Jc Qd 4h 4d 2s 2d 10s 6d 7h 9s"};
  SendRoomWithPlayers(3, TuvoRoomType::CardPenatly);
  StartArranging(3, cards[0]);
  auto end = MakeGameResult(cards);
  const struct {
    int64_t change, balanceAfter;
  } payments[] = {{.change = stake, .balanceAfter = 2 * stake},
                  {.change = -stake, .balanceAfter = 0},
                  {.change = 0, .balanceAfter = 2 * stake}};
  for (int seat = 0; seat < 3; ++seat) {
    end.mutable_playerresult(seat)->set_changeamount(payments[seat].change);
    end.mutable_playerresult(seat)->set_remainstack(payments[seat].balanceAfter);
  }
  Game().EndGameNoti(end);
  WaitUntilResultIsShown();
  EXPECT_EQ(ReasonOfReducedPayment(Seat(0)), Translate("@Table_WinnerHadNoMore"));
}

TEST_F(MauBinhSceneTest, ANoticeSaysWhatThePlayerIsWaitingFor) {
  const auto waitingText = [&] {
    stage.RunFor(0.3s);  // the notice appears or disappears
    Object& notice = stage.Find("tableNotice");
    return notice.IsActive() ? notice.FindDescendant("words")->Get<Label>()->text : "";
  };
  const std::string waitsForBoss = Format(Translate("@Table_WaitStart"), PlayerText("Quốc Bảo"));
  SendRoomWithPlayers(1);
  EXPECT_EQ(waitingText(), Translate("@Table_WaitPlayers"));
  Common::RoomInfoReply room = MakeRoomWithPlayers(3);
  room.mutable_room_info()->set_boss_seat_index(1);
  Game().UpdateRoomInfo(room);
  EXPECT_EQ(waitingText(), waitsForBoss);
  StartArranging(3, noCards);
  EXPECT_EQ(waitingText(), Translate("@Ui_NextHand"));
  SendGameResult({noCards, rightCards, topCards});
  WaitUntilResultIsOver();
  EXPECT_EQ(waitingText(), waitsForBoss);
  StartArranging(3, ownCards);
  EXPECT_EQ(waitingText(), "") << "a notice is shown although the local player takes part";
}

TEST_F(MauBinhSceneTest, OnlyAPlayerInTheHandIsReportedAfk) {
  int afkReports = 0;  // RoomNetworkManager logs "CheckInputTime" with each report
  const ScopedSubscription logSubscription =
      Logger::OnLog().Add([&](const LogMessage& message) { afkReports += message.text == "CheckInputTime"; });
  SendRoomWithPlayers(3);
  StartArranging(3, noCards);
  stage.RunFor(60s);  // a player who touches nothing for so long is AFK
  EXPECT_EQ(afkReports, 0);
  StartArranging(3, ownCards);
  stage.RunFor(60s);
  EXPECT_EQ(afkReports, 1);
}

TEST_F(MauBinhSceneTest, NobodyCanBeInvitedToAFullTable) {
  Common::RoomInfoReply room = MakeRoomWithPlayers(1);
  room.mutable_room_info()->set_maxplayer(2);
  room.mutable_room_info()->set_channel_type(int(ChannelType::Friend));
  Game().UpdateRoomInfo(room);
  const auto inviteState = [&] { return stage.Find("inviteButton").Get<GameButton>()->GetState(); };
  EXPECT_EQ(inviteState(), GameButton::State::Normal);
  ASSERT_TRUE(PopupUtil::ShowPopup<PopupRoomInvite>());
  SendJoin(MakePlayer(1));
  stage.RunFor(0.1s);
  EXPECT_NE(inviteState(), GameButton::State::Normal);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupRoomInvite>());
}

TEST_F(MauBinhSceneTest, OnePlayerAgainstNaturalsRevealsAllRowsTogether) {
  SendRoomWithPlayers(3);
  StartArranging(3, sixPairs);
  SendGameResult({sixPairs, rightCards, dragon});
  WaitUntilRowIsRevealed(BottomHand);
  EXPECT_EQ(Seat(0).object.FindDescendant("maubinh_title_text")->Get<Label>()->text, "Lục phé bôn");
  EXPECT_EQ(Seat(1).object.FindDescendant("bounder")->Get<Sprite>()->picture, "open-lost");
  EXPECT_EQ(Seat(1).object.FindDescendant("tempCardPannel")->Children().size(), 13);
  EXPECT_EQ(Seat(2).object.FindDescendant("maubinh_icon_eff")->GetInTree<Label>()->text, "Sảnh rồng");
  SaveScreenshotIfRequested("outright");
  WaitUntilResultIsShown();
  for (int seat : {0, 1, 2}) {
    const Colour colour = Seat(seat).view->GetCard(0)->object.FindDescendant("cardSprite")->Get<Sprite>()->colour;
    EXPECT_EQ(colour == Colour(), seat == 2) << "wrong colour (only the winner's cards stay bright)";
  }
}

TEST_F(MauBinhSceneTest, AResultWithAnUnknownPlayerBlocksNothing) {
  SendRoomWithPlayers(3);
  StartArranging(3, ownCards);
  Seat(2).RemovePlayer();  // the result names this player
  SendGameResult({ownCards, rightCards, topCards});
  SendJoin(MakePlayer(3));
  stage.RunFor(1s);  // much less than a result takes
  EXPECT_TRUE(Seat(3).PlayerInfo);
}

TEST_F(MauBinhSceneTest, SeatsThatDoNotExistAreIgnored) {
  SendRoomWithPlayers(2);
  for (int seat : {-1, 4}) {
    Common::MBRoomPlayerInfo player = MakePlayer(2);
    player.set_seat_index(seat);
    SendJoin(player);
    SendExit(seat, ExitType::IMMEDIATE);
    Game().Chatting(seat, "?");
    constexpr int emoticon = 1;
    Game().ExpressFeeling(/*from=*/0, seat, emoticon);
  }
  stage.RunFor(0.2s);
  EXPECT_FALSE(Seat(2).PlayerInfo);
  EXPECT_FALSE(Seat(3).PlayerInfo);
  EXPECT_FALSE(ChatManagerCanvasUI::Instance()->BubbleChat->object.GetInTree<Sprite>(/*includeInactive=*/false))
      << "an emoticon is shown for a seat that does not exist";
}

TEST_F(MauBinhSceneTest, APlayerWhoLeavesAfterTheHandIsMarked) {
  SendRoomWithPlayers(2);
  StartArranging(2, ownCards);
  Object& mark = *Seat(1).object.FindDescendant("exitReserve");
  SendExit(1, ExitType::RESERVE);
  EXPECT_TRUE(mark.IsActive());
  SendExit(1, ExitType::CANCEL);
  EXPECT_FALSE(mark.IsActive());
  SendExit(0, ExitType::RESERVE);
  EXPECT_TRUE(stage.Find("leavesLater").IsActive()) << "the local player's exit is not marked";
  SendExit(0, ExitType::CANCEL);
  EXPECT_FALSE(stage.Find("leavesLater").IsActive());
}

TEST_F(MauBinhSceneTest, APlayerWhoLeavesDuringAResultStaysUntilTheTableIsCleared) {
  SendRoomWithPlayers(2);
  StartArranging(2, ownCards);
  SendGameResult({ownCards, rightCards});
  SendExit(1, ExitType::IMMEDIATE);
  WaitUntilResultIsShown();
  EXPECT_TRUE(Seat(1).PlayerInfo) << "the player left while their cards were still shown";
  WaitUntilResultIsOver();
  EXPECT_FALSE(Seat(1).PlayerInfo);
}

TEST_F(MauBinhSceneTest, OnlyTheServerEnablesTheStartButton) {
  SendRoomWithPlayers(2);
  Object& start = stage.Find("start");
  EXPECT_FALSE(start.IsActive());
  Game().BossCanStartGame();
  EXPECT_TRUE(start.IsActive());
  finger.Tap(start);
  EXPECT_FALSE(start.IsActive());
}

TEST_SCENE(AnEarlyMessageStillShowsTheStartButton) {
  Show("<Object> <BrovikCoreInspector serviceId=\"PLAZIO\"/> <LocalizingStringManager/> </Object>");
  ScriptedServer server{*this};
  server.LogIn();
  for (int state : {MauBinhSceneTest::betweenHands, MauBinhSceneTest::arranging}) {
    stage.LoadScene(SceneNameTuvo);
    server.ExpectNextMessage<Common::RoomInfoRequest>();
    server.Push(Aiocommon::AIOBossCanStartGameNoti());
    server.Reply(MauBinhSceneTest::MakeRoomWithPlayers(2, state));
    EXPECT_EQ(stage.Find("start").IsActive(), state == MauBinhSceneTest::betweenHands)
        << "the button is missing, or visible during a hand";
  }
}

TEST_F(MauBinhSceneTest, MultiTouchIsOffOnlyAtThisTable) {
  EXPECT_FALSE(input.isMultiTouchAllowed);
  Game().object.DestroyNow();
  EXPECT_TRUE(input.isMultiTouchAllowed);
}

TEST_F(MauBinhSceneTest, ATapShowsOrHidesThePassword) {
  Common::RoomInfoReply room = MakeRoomWithPlayers(1);
  room.mutable_room_info()->set_password("ấm1");
  Game().UpdateRoomInfo(room);
  Label& text = *stage.Find("roomName").Get<Label>();
  constexpr const char* roomName = "Nghiệp dư-1 · Phòng 77";
  finger.Tap(stage.Find("roomNameCollider"));
  stage.RunFor(0.2s);
  EXPECT_EQ(text.text, PlayerText("ấm1").EscapedForMarkup());
  stage.RunFor(3.1s);  // the password is shown for three seconds
  EXPECT_EQ(text.text, roomName);
  finger.Tap(stage.Find("roomNameCollider"));
  finger.Tap(stage.Find("roomNameCollider"));
  EXPECT_EQ(text.text, roomName) << "a second tap did not hide the password";
}

TEST_F(MauBinhSceneTest, AStackOfChipsShowsTheLeadingDigits) {
  const std::pair<int64_t, std::vector<std::string>> cases[] = {
      // the gold, and the chips from the lowest to the top
      {0, {}},
      {3, {"1", "1", "1"}},
      {350, {"100", "100", "100", "10", "10", "10", "10", "10"}},
      {2'099'999, {"1m", "1m"}},
  };
  constexpr int seat = 0;
  const auto visibleChips = [&] {
    std::vector<std::string> chips;
    const size_t prefixLength = std::strlen("img_chip_");
    stage.Find("Pots").Children()[seat]->ForEachInTree<Sprite>(
        [&](Sprite& chip) { chips.push_back(chip.picture.substr(prefixLength)); }, /*includeInactive=*/false);
    return chips;
  };
  for (const auto& [money, expected] : cases) {
    MBChipController::Instance()->ThrowChip(seat, /*worldPosition=*/{}, money);
    stage.RunFor(1s);  // the chips appear one after the other
    EXPECT_EQ(visibleChips(), expected) << money;
    RunUntil("a seat without chips", [&] { return visibleChips().empty(); });
  }
}

// Only saves pictures, one for each step of the result.
TEST_F(MauBinhSceneTest, PicturesOfAHand) {
  const struct {
    const char* name;
    std::vector<std::string> cards;  // the cards of each seat
  } hands[] = {
      {"four", {ownCards, rightCards, topCards, leftCards}},
      {"three", {ownCards, rightCards, leftCards}},
      {"two", {leftCards, rightCards}},
      {"natural", {sixPairs, rightCards, noCards, leftCards}},
      {"against-natural", {ownCards, dragon, noCards, leftCards}},
      {"two-naturals", {sixPairs, dragon, topCards}},
      {"watching", {noCards, rightCards, topCards, leftCards}},
  };
  if (!std::getenv("PLAZIO_PICTURES")) GTEST_SKIP();
  for (const auto& [name, cards] : hands) {
    const int playerCount = static_cast<int>(cards.size());
    SendRoomWithPlayers(playerCount, TuvoRoomType::CardPenatly);
    StartArranging(playerCount, cards[0]);
    SaveScreenshotIfRequested(name + std::string("-0"));
    SendGameResult(cards);
    int picture = 0;
    for (const Seconds delay : {2.5s, 2.5s, 2.5s, 2.5s, 1.8s}) {
      stage.RunFor(delay);
      SaveScreenshotIfRequested(name + ("-" + std::to_string(++picture)));
    }
    WaitUntilResultIsOver();
    for (int seat = 1; seat < playerCount; ++seat) MBSeatManager::Instance()->RemovePlayer(seat);
  }
}

}  // namespace
}  // namespace plazio
