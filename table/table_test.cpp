// A table of no game in particular, whose server the test plays by hand. A next game begins like this one.
#include "core/my_info.h"
#include "core/popup_util.h"
#include "platform/simulated/facebook.h"
#include "platform/simulated/tavenrix.h"
#include "protocol/XitoRoomProto.pb.h"
#include "session/testing.h"
#include "table/game_procedure_manager.h"
#include "table/room_network_manager.h"
#include "table/testing.h"
#include "toolkit/indicator.h"

namespace plazio {
namespace {

class TestSeats : public Seats<PlayerUI> {
 public:
  std::vector<int> GetSeatOrder(int) const override { return {0, 1, 2, 3}; }
  FIELDS(TestSeats, Seats)
};
COMPONENT(TestSeats)

class TestTable : public GameProcedureManager<TestSeats> {  // one procedure for each thing that the server tells
 public:
  Routine Proc_SetRoomInfo(Xito::RoomInfoReply info) {
    if (!RebuildTable(info, RoomType::NONE)) co_return;
    co_await NextFrame();
    RoomNetworkManager::SendGameReady();
  }
  Routine Proc_SetGameStart(Xito::StartGameToC start) {
    SetGameStart(start.seed_money());
    co_return;
  }
  Routine Proc_BettingStart(Xito::PrepareBettingToC turn) {
    Players().StartTurn(turn.seat_index(), 10, ElapsedSeconds(turn.timer_count()));
    co_return;
  }
  Routine Proc_ShowGameResult(Xito::GameResultToC result) {
    SetGameResult(result.winner_index());
    for (const auto& info : result.game_result_infos()) {
      if (PlayerUI* seat = Seat(info.seat_index())) seat->SetGameMoney(info.result_money());
    }
    co_await ShowLevelUps(result.game_result_infos());
    co_await EndGame();
  }
  FIELDS(TestTable, GameProcedureManager)
};
COMPONENT(TestTable)

class TestNetwork : public GameNetworkManager<Xito::RoomInfoRequest, Xito::StartGameToS, Xito::XitoTimeOutExitToS> {
 public:
  void OnActive() override {
    AddRoomInfoProcedure(&TestTable::Proc_SetRoomInfo);
    Play(&TestTable::Proc_AddPlayer<Xito::AddRoomPlayerInfoToC>);
    Play(&TestTable::Proc_SetGameStart);
    Play(&TestTable::Proc_BettingStart);
    Play(&TestTable::Proc_ShowGameResult);
    RoomNetworkManager::OnActive();
  }

  // ---- for the tests
  using GameNetworkManager::ReqRoomInfo;
  void SendNoInput(bool isTimeOut) override { away += isTimeOut ? '+' : '-'; }
  std::string away;  // what the server was told
  FIELDS(TestNetwork, GameNetworkManager)
};
COMPONENT(TestNetwork)

constexpr const char* scene = R"(
  <TestTable.TestNetwork>
    <TableGround/> <TableBar/>
    <TableUIManager name="TableManagerInst"> <TableTop/> </TableUIManager>
    <TestSeats name="PlayerManagerInst">
      <Object name="playersUI">
        <TestSeat clientIndex="0" at="-588 -317"/> <TestSeat clientIndex="1" at="548 106"/>
        <TestSeat clientIndex="2" at="-116 294"/> <TestSeat clientIndex="3" at="-548 106"/>
      </Object>
    </TestSeats>
    <InputManager name="InputManagerInst" gameStartBtn="start"> <TalkButtons/> <ButtonPrimary name="start"/> </InputManager>
    <TableBubbles name="BubbleManagerInst"/>
    <EffectManager name="EffectManagerInst"> <levelUpEffectPool pref="LevelUpEffect"/> </EffectManager>
  </TestTable.TestNetwork>)";

// ---- its server ---------------------------------------------------------------------------------
struct TableTest : SceneTest {
  TableTest() {
    TableExit::leaveTable = [this](ExitDestination where) {
      told += where == ExitDestination::Lobby     ? "to the lobby"
              : where == ExitDestination::Channel ? "to the channel"
                                                  : "to the login";
    };
    TableExit::showInLobby = [this](const std::string& key) { told += key + " "; };
    Show(
        R"(<Object> <BrovikCoreInspector serviceId="PLAZIO"/> <LocalizingStringManager/> <ReconnectManager/>
                 <ForceKickoutComponent/> <WebGLVisibilityChangeEvent/> </Object>)");
    server.SignIn();
    Common::UserInfo me;
    me.set_user_id("2");
    MyInfo::Instance().SetUserInfo(me);
    AddTestSeatTemplate(templates);
    Show(scene);
    TellRoom();
  }
  static Common::RoomPlayerInfo Player(int seat) {
    Common::RoomPlayerInfo player;
    player.set_seat_index(seat);
    player.set_user_id(std::to_string(seat));
    player.set_nickname("Thu Hà");
    player.set_player_type(2);
    player.set_game_money(30'000);
    player.set_level(3.5);
    return player;
  }
  void TellRoom(int state = Common::ROOM_STATE_BET_FIRST) {  // when it is asked for; he sits there alone
    Sent<Xito::RoomInfoRequest>();
    Xito::RoomInfoReply info;
    info.mutable_room_info()->set_max_player_count(4);
    info.mutable_room_info()->set_room_state(state);
    info.mutable_room_info()->set_boss_seat_index(2);
    *info.add_room_player_infos() = Player(2);
    server.Reply(info);
    stage.Step();
  }

  void Reenter() {
    Sent<Common::ExitChannelToS>();
    Network().ReqRoomInfo();
    TellRoom();
  }

  void OpenLobby() {
    templates.Add(SceneNameLobby, "<Object/>");
    stage.LoadScene(SceneNameLobby);
    MyInfo::Instance().isInitialized = true;
    stage.Advance(1s);
  }

  static ProcedureManager& Table() { return *ProcedureManager::Instance(); }
  static TestSeats& Seats() { return ProcedureManager::Instance<TestTable>()->Players(); }
  static TestNetwork& Network() { return dynamic_cast<TestNetwork&>(*RoomNetworkManager::Instance()); }
  static void SitDown(int seat) { Seats().JoinPlayer(MakeTestPlayer(seat), false); }
  std::string Status() { return stage.Find("words").IsActive() ? stage.Find("words").Get<Label>()->text : ""; }
  template <class Bubble> std::string Shown() {  // beside which of the server's seats
    std::string seats;
    stage.ForEach<Bubble>([&](Bubble& bubble) {
      Seats().ForEachPlayer([&](PlayerUI& seat) {
        const float away = (bubble.object.position.Flat() - seat.AvatarPosition()).Length();
        if (bubble.object.IsActive() && away < 100) seats += std::to_string(seat.serverIndex);
      });
    });
    return seats;
  }

  template <class M> void Push(const M& message) { server.Push(message); }
  template <class M> M Sent() { return server.ExpectMessage<M>(); }

  ScriptedServer server{*this};
  SimulatedTavenrix sdk{"http://127.0.0.1:1"};  // nobody answers there
  SimulatedFacebook facebook;
  std::string told;
};

// ---- a hand -------------------------------------------------------------------------------------
TEST_F(TableTest, AHandFromTheStartToTheNextOne) {
  Network().ReqRoomInfo();
  TellRoom(Common::ROOM_STATE_RESULT);
  EXPECT_FALSE(stage.Find("start").IsActive()) << "he is alone";
  EXPECT_EQ(Status(), Translate("@Table_WaitPlayers"));
  Xito::AddRoomPlayerInfoToC player;
  *player.mutable_room_player_info() = Player(3);
  Push(player);
  Push(Aiocommon::AIOBossCanStartGameNoti());
  stage.Advance(0.2s);
  EXPECT_EQ(Status(), "");
  finger.Tap(stage.Find("start"));
  Sent<Xito::StartGameToS>();

  Xito::StartGameToC start;
  start.set_seed_money(20'000);
  Push(start);
  Xito::PrepareBettingToC turn;
  turn.set_seat_index(3);
  Push(turn);
  stage.Step();
  EXPECT_EQ(stage.Find("seedMoney").Get<Label>()->text, "20,000");
  EXPECT_TRUE(Seats().GetPlayerUI(3)->object.FindDescendant("timerGauge")->IsActive());
  EXPECT_FALSE(Seats().User().object.FindDescendant("timerGauge")->IsActive());

  Xito::GameResultToC result;
  result.set_winner_index(2);
  auto& won = *result.add_game_result_infos();
  won.set_seat_index(2);
  won.set_result_money(50'000);
  won.set_level(4.1f);
  result.add_game_result_infos()->set_seat_index(1);  // he has left
  Push(result);
  stage.Advance(1s);
  EXPECT_EQ(Seats().User().player.gameMoney, 50'000);
  EXPECT_TRUE(stage.SceneRoot().GetInChildren<LevelUpEffect>(false)) << "he has reached the next level";
  stage.Advance(1s);
  EXPECT_EQ(Status(), Translate("@Table_YouStart")) << "none begins before he has started it";
  stage.Advance(4.1s);
  Sent<Aiocommon::AIOReadyGameToS>();
  EXPECT_FALSE(stage.SceneRoot().GetInChildren<LevelUpEffect>(false));

  Push(start);
  result.clear_game_result_infos();
  result.set_winner_index(3);
  Push(result);
  stage.Advance(2.6s);
  Sent<Aiocommon::AIOReadyGameToS>();
  EXPECT_EQ(Status(), Format(Translate("@Table_WaitStart"), PlayerText("Thu Hà")));
  PlayerCanvasUI& other = *Seats().GetPlayerUI(3);
  other.ExitReservePlayer(true);
  stage.Advance(1s);
  EXPECT_EQ(Status(), Translate("@Table_WaitPlayers")) << "he leaves with this result";
  other.ExitReservePlayer(false);
  other.SetGameMoney(19'999);
  stage.Advance(1s);
  EXPECT_EQ(Status(), Translate("@Table_WaitPlayers")) << "so does whoever can't pay the next stake";
}

// ---- procedures ---------------------------------------------------------------------------------
Routine Play(std::string* log, char name, Seconds time) {
  *log += name;
  co_await time;
  *log += '.';
}
struct Dealer : Component {
  Routine Deal() { co_await 100s; }
};
Routine Fail() {
  co_await NextFrame();
  throw std::runtime_error("no card");
}
Routine StopAll(std::string* log, bool isClear) {
  TableTest::Table().StopProcedure(isClear);
  *log += "stopped";
  co_await NextFrame();
  *log += "!";
}

TEST_F(TableTest, ProceduresRunOneAfterTheOtherWhateverBecomesOfThem) {
  std::string log;
  Table().AddProc(Play(&log, 'a', 1s));
  Table().AddProc(Fail());
  ExpectError("no card");
  Dealer& dealer = NewObject(stage.SceneRoot()).Add<Dealer>();
  Table().AddProc(dealer.Deal());
  Table().AddProc(Play(&log, 'b', 1s));
  Table().AddProc(Play(&log, 'c', 0s));
  stage.Advance(0.9s);
  dealer.object.DestroyNow();
  EXPECT_EQ(log, "a");
  stage.Advance(1s);
  EXPECT_EQ(log, "a.b");
  stage.Advance(1s);
  EXPECT_EQ(log, "a.b.c.");
}

TEST_F(TableTest, AStoppedProcedureLetsTheNextOneBegin) {
  std::string log;
  Table().AddProc(StopAll(&log, false));
  Table().AddProc(Play(&log, 'a', 1s));
  Table().AddProc(Play(&log, 'b', 1s));
  stage.Advance(0.5s);
  EXPECT_EQ(log, "stoppeda") << "it stopped itself";
  Table().StopProcedure(false);
  stage.Advance(0.5s);
  EXPECT_EQ(log, "stoppedab");
  Table().AddProc(Play(&log, 'c', 1s));
  Table().StopProcedure(true);
  Table().AddProc(Play(&log, 'd', 1s));
  stage.Advance(5s);
  EXPECT_EQ(log, "stoppedabd.");
}

TEST_F(TableTest, ATurnCountsFromWhenItsMessageCame) {
  std::string log;
  Table().AddProc(Play(&log, 'a', 4s));
  stage.Step();
  Xito::PrepareBettingToC turn;
  turn.set_seat_index(2);
  turn.set_timer_count(1);
  Push(turn);
  stage.Advance(4.1s);
  EXPECT_NEAR(Seats().User().object.FindDescendant("timerGauge")->Get<Sprite>()->amount, 0.5f, 0.02f);
}

// ---- what players say ---------------------------------------------------------------------------
TEST_F(TableTest, TalkGoesBesideTheProceduresOnceItsSeatsAreTaken) {
  std::string log, lines;
  Table().AddProc(Play(&log, 'a', 100s));
  auto listening = Table().InputManagerInst->chatMessage.Add(
      [&](const std::string& line, bool isOwn) { lines += line + (isOwn ? " (own)" : ""); });
  Common::ChatMessageToC chat;
  chat.set_seat_index(3);
  chat.set_message("Chào\n[b]");
  Push(chat);
  Common::ExpressFeelingToC feeling;
  feeling.set_from_seat_index(3);
  feeling.set_to_seat_index(0);
  feeling.set_feeling_type(1);
  Push(feeling);
  Common::EmoticonToC emoticon;
  emoticon.set_seat_index(2);
  emoticon.set_emoticon_type(3);
  Push(emoticon);
  stage.Step();
  EXPECT_EQ(Shown<Bubble_Emoticon>(), "2");
  EXPECT_EQ(Shown<Bubble_TalkMessage>(), "");
  const auto flying = [] {
    return std::ranges::count_if(Table().BubbleManagerInst->object.Children(),
                                 [](auto& child) { return child->template Get<Sprite>() != nullptr; });
  };
  SitDown(3);
  stage.Step();
  EXPECT_EQ(Shown<Bubble_TalkMessage>(), "3");
  EXPECT_EQ(lines, "[Thu Hà] Chào [b]");
  EXPECT_EQ(flying(), 0) << "the other one is not there yet";
  SitDown(0);
  stage.Step();
  EXPECT_EQ(flying(), 1);
  stage.Advance(3.1s);
  EXPECT_EQ(Shown<Bubble_TalkMessage>() + Shown<Bubble_Emoticon>(), "");
  EXPECT_EQ(flying(), 0);
  EXPECT_EQ(log, "a");
  finger.Tap(stage.Find("chat"));
  Object& line = stage.Find("chatMain");
  EXPECT_EQ(line.FindDescendant("view")->Get<Panel>()->depth, line.Get<Panel>()->depth)
      << "what he types lies below it";
}

TEST_F(TableTest, WhatIsNewerThanTheSeatWaitsForWhoSitsThereNow) {
  std::string log, lines;
  auto listening = Table().InputManagerInst->chatMessage.Add([&](const std::string& line, bool) { lines += line; });
  SitDown(3);
  Table().AddProc(Play(&log, 'a', 1s));
  Common::ExitRoomToC exit;
  exit.set_seat_index(3);
  exit.set_exit_type(1);
  exit.set_boss_seat_index(2);
  Push(exit);
  Xito::AddRoomPlayerInfoToC next;
  *next.mutable_room_player_info() = Player(3);
  next.mutable_room_player_info()->set_nickname("Bảo");
  Push(next);
  Common::ChatMessageToC chat;
  chat.set_seat_index(3);
  chat.set_message("Chào");
  Push(chat);
  EXPECT_EQ(lines, "") << "the result still shows who has left";
  stage.Advance(1.1s);
  EXPECT_EQ(lines, "[Bảo] Chào");

  ReconnectManager::Instance()->onConnectResult(ConnectResult::ReconnectRoom);
  Table().AddProc(Play(&log, 'b', 1s));
  Sent<Xito::RoomInfoRequest>();
  Xito::RoomInfoReply info;
  info.mutable_room_info()->set_max_player_count(4);
  info.mutable_room_info()->set_boss_seat_index(2);
  for (int seat : {2, 3}) *info.add_room_player_infos() = Player(seat);
  info.mutable_room_player_infos(1)->set_is_disconnect(true);
  server.Reply(info);
  Common::DisconnectRoomToC back;
  back.set_seat_index(3);
  Push(back);
  stage.Advance(1.1s);
  EXPECT_FALSE(Seats().GetPlayerUI(3)->object.FindDescendant("disconnect")->IsActive());
}

TEST_F(TableTest, TalkMakesRoomForHisTurnAndForATouchBeside) {
  TextInput& input = *stage.Find("input").Get<TextInput>();
  for (const bool isTurn : {true, false}) {
    finger.Tap(stage.Find("chat"));
    input.Type("A");
    isTurn ? Seats().StartTurn(2, 10, 0) : finger.Tap(Vec2{0, 0});
    EXPECT_FALSE(stage.Find("chatMain").IsActive());
  }
  EXPECT_EQ(input.value, "AA") << "he goes on writing later";
}

TEST_F(TableTest, WhatHeReadsBesideTheGameClosesWhenHisTurnBegins) {
  templates.Add("Help", "<Panel.PopupBase> <HelpFrame/> </Panel.PopupBase>");
  SitDown(3);
  for (const char* popup : {"Help", "PopupMessage", "Help"}) PopupManager::Instance()->Show(popup);
  Seats().StartTurn(3, 10, 0);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 3u);
  Seats().StartTurn(2, 10, 0);
  ASSERT_EQ(PopupManager::Instance()->Showing().size(), 1u);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupMessage>()) << "that one asks him something";
  PopupManager::Instance()->Show("Help");
  stage.Advance(4.9s);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 2u) << "he has opened it himself";
  stage.Advance(0.2s);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 1u) << "his last seconds";
}

TEST_F(TableTest, ATapOnWhatHisTurnHasClosedPressesNothingBelow) {
  templates.Add("Help", "<Panel.PopupBase> <HelpFrame/> </Panel.PopupBase>");
  SitDown(3);
  finger.Tap(Vec2{0, 0});
  PopupManager::Instance()->Show("Help");
  stage.Advance(1s);
  Seats().StartTurn(2, 10, 0);
  stage.Advance(0.2s);  // it has left the screen, and his finger was on its way
  finger.TapWithoutWaiting(stage.Find("chat"));
  EXPECT_FALSE(stage.Find("chatMain").IsActive());
  for (const auto& [button, pane] : {std::pair("emote", "emoticonMain"), {"chat", "chatMain"}}) {
    finger.Tap(stage.Find(button));
    finger.TapWithoutWaiting(stage.Find(button));
    EXPECT_TRUE(stage.Find(pane).IsActive()) << "a hasty finger taps twice";
  }
  stage.Advance(1s);
  Seats().StartTurn(2, 10, 0);
  finger.TapWithoutWaiting(stage.Find("chat"));
  EXPECT_FALSE(stage.Find("chatMain").IsActive()) << "nor does one that was for the talk, which closes, too";
}

TEST_F(TableTest, NothingIsHeardOrSaidBeforeTheRoomIsKnown) {
  Network().ReqRoomInfo();
  Common::EmoticonToC emoticon;
  emoticon.set_seat_index(2);
  emoticon.set_emoticon_type(3);
  Push(emoticon);
  RoomNetworkManager::SendEmoticon(1);
  RoomNetworkManager::SendExpressFeeling(1, 2);
  TellRoom();
  EXPECT_EQ(Sent<Common::ExpressFeelingToS>().feeling_type(), 2) << "this one does not wait for the room";
  RoomNetworkManager::SendEmoticon(4);
  EXPECT_EQ(Sent<Common::EmoticonToS>().emoticon_type(), 4);
  stage.Step();
  EXPECT_EQ(Shown<Bubble_Emoticon>(), "") << "what came too early is lost";
  Push(emoticon);
  stage.Step();
  EXPECT_EQ(Shown<Bubble_Emoticon>(), "2");
}

// ---- ways out -----------------------------------------------------------------------------------
TEST_F(TableTest, WhoWaitsNoLongerForTheRoomGivesHisSeatBack) {
  Network().ReqRoomInfo();
  Sent<Xito::RoomInfoRequest>();
  stage.Advance(11s);
  finger.Tap(stage.Find("giveUp"));
  stage.Step();
  EXPECT_FALSE(Sent<Common::ExitRoomToS>().is_pause());
  EXPECT_EQ(told, "to the channel");
}

TEST_F(TableTest, WhoLeavesAndHow) {
  const struct {
    int seat, type, reason;
    const char* told;
    bool isSeated, isReserved;
  } cases[] = {{0, 0, 0, "", true, false},
               {0, 2, 0, "", true, true},
               {0, 3, 0, "", true, false},
               {0, 5, 0, "", true, false},
               {0, 1, 0, "", false, false},
               {0, 4, 0, "", false, false},
               {2, 2, 0, "", true, true},
               {2, 3, 0, "", true, false},
               {2, 1, 0, "to the channel", true, false},
               {2, 1, Common::ExitRoomToC::REASON_AFK, "@PopupMessage_afk_30s to the channel", true, false},
               {2, 1, Common::ExitRoomToC::REASON_KICK_OUT, "@PopupMessage_AIOKickOutRoom to the channel", true, false},
               {2, 4, Common::ExitRoomToC::REASON_AFK, "@PopupMessage_OutOfGold to the lobby", true, false}};
  for (auto& c : cases) {
    SCOPED_TRACE(std::to_string(c.seat) + "/" + std::to_string(c.type));
    told.clear();
    SitDown(0);
    Common::ExitRoomToC exit;
    exit.set_seat_index(c.seat);
    exit.set_exit_type(c.type);
    exit.set_reasondetail(static_cast<Common::ExitRoomToC::eExitReasonDetail>(c.reason));
    exit.set_boss_seat_index(2);
    exit.set_room_owner_seat_index(2);
    Push(exit);
    stage.Step();
    EXPECT_EQ(told, c.told);
    PlayerUI* seat = Seats().GetPlayerUI(c.seat);
    EXPECT_EQ(seat != nullptr, c.isSeated);
    EXPECT_EQ(seat && seat->player.isExitReserve, c.isReserved);
    EXPECT_EQ(stage.Find("leavesLater").IsActive(), c.isReserved && c.seat == 2);
    EXPECT_TRUE(stage.Find("leave").Get<Button>()->enabled) << "he may change his mind";
    if (*c.told) Reenter();
  }
}

TEST_F(TableTest, WhoAsksToLeaveGoesAtOnceAndWhoHasReservedItAfterTheResult) {
  std::string log;
  const auto say = [this](ExitType type) {
    Common::ExitRoomToC exit;
    exit.set_seat_index(2);
    exit.set_exit_type(static_cast<int>(type));
    Push(exit);
    stage.Step();
  };
  Table().AddProc(Play(&log, 'a', 5s));
  say(ExitType::IMMEDIATE);
  EXPECT_EQ(std::exchange(told, ""), "to the channel");

  for (const bool isPatient : {true, false}) {
    Reenter();
    Table().AddProc(Play(&log, 'b', 5s));
    say(ExitType::RESERVE);
    say(ExitType::IMMEDIATE);
    stage.Advance(4s);
    EXPECT_EQ(told, "") << "he sees how it ends";
    isPatient ? stage.Advance(2s) : finger.Tap(stage.Find("leave"));
    EXPECT_EQ(std::exchange(told, ""), "to the channel");
  }
}

TEST_F(TableTest, AWishToLeaveIsSentOnceUntilItsAnswerShows) {
  SitDown(0);
  const auto tap = [this](bool counts) {
    finger.Tap(stage.Find("leave"));
    RoomNetworkManager::SendEmoticon(3);
    if (counts) Sent<Common::ExitRoomToS>();
    Sent<Common::EmoticonToS>();
  };
  const auto answer = [this](int seat) {
    Common::ExitRoomToC exit;
    exit.set_seat_index(seat);
    exit.set_exit_type(int(ExitType::RESERVE));
    Push(exit);
    stage.Step();
  };
  tap(true);
  stage.Advance(2s);
  tap(false);  // on a slow line it would take the first one back
  answer(0);
  stage.Advance(1s);
  tap(false);  // somebody else leaves
  answer(2);
  tap(false);  // his finger was on its way
  stage.Advance(0.5s);
  tap(true);  // he has changed his mind
  stage.Advance(10s);
  tap(true);  // there was no answer
  Network().ReqRoomInfo();
  TellRoom();
  tap(true);  // after a drop the room has told him what holds
}

TEST_F(TableTest, AfterABanThereIsOneNotice) {
  Common::BanUserNoti ban;
  ban.set_reason("Chơi gian lận");
  Push(ban);
  Push(Base::ForceLeaveRoomRecv());
  Push(Base::ForceLogoutNoti());
  stage.Advance(1s);
  EXPECT_EQ(told, "") << "a new scene would take the notice away";
  int notices = 0;
  stage.ForEach<PopupMessage>([&](auto&) { ++notices; });
  EXPECT_EQ(notices, 1);
  EXPECT_FALSE(Util::GetUser()->onForceLogoutListeners.IsEmpty()) << "whoever lives on hears of the next one";
  EXPECT_EQ(ReadAndCloseMessage(finger), PlayerText("Chơi gian lận").Escaped());
}

TEST_F(TableTest, AForcedLogoutEndsAtTheLogin) {
  MyInfo::Instance().isInitialized = true;
  Base::ForceLogoutNoti notice;
  Push(notice);  // says nothing
  server.Wait([] { return PopupUtil::FindPopup<PopupMessage>(); });
  PopupUtil::FindPopup<PopupMessage>()->OnBtnOK();
  EXPECT_EQ(std::exchange(told, ""), "to the login");

  Common::LoginResult why;
  why.set_ret_code(Common::LoginResult::RET_PLAYING_GAME);
  why.set_reason("Pixel [b]");
  *notice.add_payload() = ToPayloadEntry(Packet(why));
  Push(notice);
  auto* popup = PopupUtil::FindPopup<PopupMessage>();
  ASSERT_TRUE(popup);
  EXPECT_EQ(popup->object.FindDescendant("message")->Get<Label>()->text,
            Format(Translate("@PopupDuplicate_ShowOnKickerDV"), PlayerText("Pixel [b]")));
  ExpectError("CLOSE_SOCKET: USER_LOGOUT");
  popup->OnBtnOK();
  server.Wait([&] { return !told.empty(); });  // though the portal does not answer
  EXPECT_EQ(told, "to the login");
  EXPECT_FALSE(MyInfo::Instance().isInitialized);
  EXPECT_FALSE(BrovikCoreInspector::Instance()->connector.IsConnected());
  EXPECT_FALSE(ReconnectManager::Instance()->IsEnabled());
}

TEST_F(TableTest, AfterADropTheTableIsAskedForAgain) {
  std::string log;
  Table().AddProc(Play(&log, 'a', 1s));
  Table().AddProc(Play(&log, 'b', 1s));
  stage.Step();
  ReconnectManager::Instance()->onConnectResult(ConnectResult::ReconnectRoom);
  stage.Advance(5s);
  EXPECT_EQ(log, "a");
  TellRoom();
  finger.Tap(Vec2{0, 0});
  EXPECT_EQ(Network().away, "-") << "the server may not have heard that he came back";
  ReconnectManager::Instance()->onConnectResult(ConnectResult::Fail_Auth);
  EXPECT_EQ(std::exchange(told, ""), "to the login");
  ReconnectManager::Instance()->onConnectResult(ConnectResult::Reconnect);
  EXPECT_EQ(told, "to the channel");
  OpenLobby();
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupKickout_InGame")) << "nobody else says why he is there";
}

TEST_F(TableTest, WhoeverHasLeftBeforeTheLineDropsReadsWhyAndNothingElse) {
  std::string log;
  Table().AddProc(Play(&log, 'a', 5s));  // he still sees the result
  Common::ExitRoomToC exit;
  exit.set_seat_index(2);
  exit.set_exit_type(int(ExitType::NOMONEY));
  Push(exit);
  stage.Step();
  ReconnectManager::Instance()->onConnectResult(ConnectResult::ReconnectLobby);
  EXPECT_EQ(told, "@PopupMessage_OutOfGold to the lobby");
  OpenLobby();
  EXPECT_EQ(ReadAndCloseMessage(finger), "");
}

TEST_F(TableTest, WhoeverHasLostHisSeatBehindTheSignInReadsWhy) {
  ReconnectManager::Instance()->onConnectResult(ConnectResult::Fail_Connect);
  Network().ReqRoomInfo();  // the sign-in has led him back
  TellRoom();
  ReconnectManager::Instance()->onConnectResult(ConnectResult::Fail_Connect);
  OpenLobby();
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupKickout_InGame"));
  stage.Advance(0.5s);
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "once";
}

// ---- is he still there? -------------------------------------------------------------------------
TEST_F(TableTest, WhoTouchesNothingFromHisTurnOnIsReportedAway) {
  const auto turn = [](int seat) { Seats().StartTurn(seat, 10, 0); };
  SitDown(3);
  turn(3);
  stage.Advance(60s);
  EXPECT_EQ(Network().away, "") << "he watches the others";
  for (int round = 0; round < 2; ++round) {  // further turns give him no more time
    turn(2);
    stage.Advance(14s);
  }
  EXPECT_EQ(Network().away, "");
  stage.Advance(3s);
  EXPECT_EQ(Network().away, "+");
  turn(2);
  EXPECT_EQ(Network().away, "+") << "that does not call him back";
  finger.Press(stage.Find("leave"));
  stage.Advance(0.06s);
  finger.Release();
  EXPECT_EQ(Network().away, "+-");
  finger.TapWithoutWaiting(stage.Find("leave"));
  RoomNetworkManager::SendEmoticon(3);
  Sent<Common::EmoticonToS>();  // and nothing before it: two quick taps only woke the table
  stage.Advance(0.4s);
  finger.Tap(stage.Find("leave"));
  EXPECT_FALSE(Sent<Common::ExitRoomToS>().is_pause());
  finger.Tap(stage.Find("leave"));
  RoomNetworkManager::SendEmoticon(4);
  Sent<Common::EmoticonToS>();  // and no word that he stays: he has tapped twice
  stage.Advance(60s);
  EXPECT_EQ(Network().away, "+-") << "since then nobody has waited for him";
}

TEST_F(TableTest, WhoseSeatIsGoneIsPromisedNoFurtherHand) {
  SitDown(3);
  Seats().StartTurn(2, 10, 0);
  stage.Advance(31s);
  const auto isShaded = [this] { return stage.SceneRoot().FindDescendant("AwayShade")->IsActive(); };
  EXPECT_TRUE(isShaded());
  Xito::GameResultToC result;
  result.set_winner_index(3);
  Push(result);
  stage.Advance(0.5s);
  EXPECT_EQ(Status(), Format(Translate("@Table_WaitStart"), PlayerText("Thu Hà")));
  Common::ExitRoomToC exit;
  exit.set_seat_index(2);
  exit.set_exit_type(int(ExitType::IMMEDIATE));
  exit.set_reasondetail(Common::ExitRoomToC::REASON_AFK);
  Push(exit);
  stage.Advance(1s);
  EXPECT_FALSE(isShaded());
  EXPECT_EQ(Status(), "");
  finger.Tap(Vec2{0, 0});
  EXPECT_EQ(Network().away, "+") << "no touch keeps his seat";
  stage.Advance(3s);
  EXPECT_EQ(told, "@PopupMessage_afk_30s to the channel");
}

}  // namespace
}  // namespace plazio
