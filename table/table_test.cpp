// Tests what all tables have in common, with a minimal game and a scripted server. A new game can start as a copy of
// TestTable and TestNetwork.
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

constexpr int ownSeat = 2, otherSeat = 3;  // seat indexes; at first, only ownSeat is taken
constexpr int stake = 20'000;
constexpr float turnSeconds = 10;
constexpr Vec2 tableCentre{0, 0};  // a tap there presses nothing

class TestSeats : public GamePlayerManager<PlayerUI> {
 public:
  std::vector<int> GetSeatOrder(int) const override { return {0, 1, 2, 3}; }
  FIELDS(TestSeats, GamePlayerManager)
};
COMPONENT(TestSeats)

class TestTable : public GameProcedureManager<TestSeats> {  // one procedure for each message of the server
 public:
  Routine Proc_SetRoomInfo(Xito::RoomInfoReply info) {
    if (!SetUpTableOrLeaveIfNotSeated(info, RoomType::NONE)) co_return;
    co_await NextFrame();
    RoomNetworkManager::SendGameReady();
  }
  Routine Proc_SetGameStart(Xito::StartGameToC start) {
    SetGameStart(start.seed_money());
    co_return;
  }
  Routine Proc_BettingStart(Xito::PrepareBettingToC turn) {
    Players().StartTurn(turn.seat_index(), turnSeconds, ElapsedTurnSeconds(turn.timer_count()));
    co_return;
  }
  Routine Proc_ShowGameResult(Xito::GameResultToC result) {
    SetGameResult(result.winner_index());
    for (const auto& info : result.game_result_infos()) {
      if (PlayerUI* seat = Seat(info.seat_index())) seat->SetGameMoney(info.result_money());
    }
    co_await RefreshLevels(result.game_result_infos());
    co_await EndGame();
  }
  FIELDS(TestTable, GameProcedureManager)
};
COMPONENT(TestTable)

// The network manager of this minimal game. Only SendNoInput is replaced for the tests.
class TestNetwork : public GameNetworkManager<Xito::RoomInfoRequest, Xito::StartGameToS, Xito::XitoTimeOutExitToS> {
 public:
  void OnActive() override {
    AddRoomInfoProcedure(&TestTable::Proc_SetRoomInfo);
    AddMessageProcedure(&TestTable::Proc_AddPlayer<Xito::AddRoomPlayerInfoToC>);
    AddMessageProcedure(&TestTable::Proc_SetGameStart);
    AddMessageProcedure(&TestTable::Proc_BettingStart);
    AddMessageProcedure(&TestTable::Proc_ShowGameResult);
    RoomNetworkManager::OnActive();
  }

  // ---- for the tests
  using GameNetworkManager::ReqRoomInfo;
  void SendNoInput(bool isTimeOut) override { afkReports += isTimeOut ? '+' : '-'; }
  std::string afkReports;  // '+' when the client reports the player AFK, '-' when they are back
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
    <InputManager name="InputManagerInst" gameStartBtn="start">
      <TalkButtons/> <ButtonPrimary name="start"/>
    </InputManager>
    <TableBubbles name="BubbleManagerInst"/>
    <EffectManager name="EffectManagerInst"> <levelUpEffectPool pref="LevelUpEffect"/> </EffectManager>
  </TestTable.TestNetwork>)";

Routine WaitFor(Seconds time) { co_await time; }

// ---- the scripted server ------------------------------------------------------------------------
struct TableTest : SceneTest {
  TableTest() {
    TableExitHooks::openSceneAfterTable = [this](ExitDestination destination) {
      if (destination == ExitDestination::Lobby) exitLog += "to the lobby";
      if (destination == ExitDestination::Channel) exitLog += "to the channel";
      if (destination == ExitDestination::Login) exitLog += "to the login";
    };
    TableExitHooks::showInLobby = [this](const std::string& key) { exitLog += key + " "; };
    Show(
        R"(<Object> <BrovikCoreInspector serviceId="PLAZIO"/> <LocalizingStringManager/> <ReconnectManager/>
                 <ForceKickoutComponent/> <WebGLVisibilityChangeEvent/> </Object>)");
    server.LogIn();
    Common::UserInfo me;
    me.set_user_id(std::to_string(ownSeat));  // in these tests, a player's id is their seat
    MyInfo::Instance().SetUserInfo(me);
    AddTestSeatTemplate(templates);
    templates.Add("Help", "<Panel.PopupBase> <HelpFrame/> </Panel.PopupBase>");
    Show(scene);
    ReplyWithRoomInfo();
  }
  static Common::RoomPlayerInfo MakePlayerInfo(int seat) {
    Common::RoomPlayerInfo player;
    player.set_seat_index(seat);
    player.set_user_id(std::to_string(seat));
    player.set_nickname("Thu Hà");
    player.set_player_type(2);  // PlayerState::WAITER
    player.set_game_money(30'000);
    player.set_level(3.5);
    return player;
  }
  static Xito::RoomInfoReply MakeRoomInfo(const std::vector<int>& takenSeats) {
    Xito::RoomInfoReply info;
    info.mutable_room_info()->set_max_player_count(4);
    info.mutable_room_info()->set_boss_seat_index(ownSeat);
    for (int seat : takenSeats) *info.add_room_player_infos() = MakePlayerInfo(seat);
    return info;
  }
  // Replies to the client's request. The local player is alone at the table.
  void ReplyWithRoomInfo(int state = Common::ROOM_STATE_BET_FIRST) {
    ExpectNextMessage<Xito::RoomInfoRequest>();
    Xito::RoomInfoReply info = MakeRoomInfo({ownSeat});
    info.mutable_room_info()->set_room_state(state);
    server.Reply(info);
    stage.Step();
  }

  void ReloadRoom(int state = Common::ROOM_STATE_BET_FIRST) {
    Network().ReqRoomInfo();
    ReplyWithRoomInfo(state);
  }

  void OpenLobby() {
    templates.Add(SceneNameLobby, "<Object/>");
    stage.LoadScene(SceneNameLobby);
    MyInfo::Instance().isInitialized = true;  // the alert about a lost seat waits for this
    stage.RunFor(1s);
  }

  static ProcedureManager& Table() { return *ProcedureManager::Instance(); }
  static TestSeats& Seats() { return ProcedureManager::Instance<TestTable>()->Players(); }
  static TestNetwork& Network() { return dynamic_cast<TestNetwork&>(*RoomNetworkManager::Instance()); }
  static void SitDown(int seat) { Seats().JoinPlayer(MakeTestPlayer(seat), /*isRoomStateWait=*/false); }
  static void StartTurn(int seat) { Seats().StartTurn(seat, turnSeconds, /*flowTime=*/0); }
  // Later procedures have to wait, as they do while the table shows the result of a hand.
  static void KeepQueueBusy(Seconds time) { Table().AddProc(WaitFor(time)); }
  std::string StatusText() { return stage.Find("words").IsActive() ? stage.Find("words").Get<Label>()->text : ""; }
  template <class Bubble> std::string SeatsWithBubble() {  // "23" for the seats 2 and 3
    std::string seats;
    stage.ForEach<Bubble>([&](Bubble& bubble) {
      Seats().ForEachPlayer([&](PlayerUI& seat) {
        const float distance = (bubble.object.position.Flat() - seat.AvatarPositionOnTable()).Length();
        if (bubble.object.IsActive() && distance < 100) seats += std::to_string(seat.serverIndex);
      });
    });
    return seats;
  }

  template <class M> void Push(const M& message) { server.Push(message); }
  void PushNewPlayer(int seat, const std::string& nickname = "Thu Hà") {
    Xito::AddRoomPlayerInfoToC message;
    *message.mutable_room_player_info() = MakePlayerInfo(seat);
    message.mutable_room_player_info()->set_nickname(nickname);
    Push(message);
  }
  void PushStart(int64_t newStake) {
    Xito::StartGameToC start;
    start.set_seed_money(newStake);
    Push(start);
  }
  // Starts a hand and sends its result, without any turns. The winner may start the next hand.
  void PushShortHand(int winnerSeat) {
    PushStart(stake);
    Xito::GameResultToC result;
    result.set_winner_index(winnerSeat);
    Push(result);
  }
  void PushChat(int seat, const std::string& text) {
    Common::ChatMessageToC chat;
    chat.set_seat_index(seat);
    chat.set_message(text);
    Push(chat);
  }
  // Also runs a frame, unlike the other Push functions.
  void PushExit(int seat, ExitType type,
                Common::ExitRoomToC::eExitReasonDetail reason = Common::ExitRoomToC::REASON_NONE) {
    Common::ExitRoomToC exit;
    exit.set_seat_index(seat);
    exit.set_exit_type(static_cast<int>(type));
    exit.set_reasondetail(reason);
    exit.set_boss_seat_index(ownSeat);
    exit.set_room_owner_seat_index(ownSeat);
    Push(exit);
    stage.Step();
  }
  template <class M> M ExpectNextMessage() { return server.ExpectNextMessage<M>(); }
  // Sends an emoticon. If the client had sent anything before it, the server would receive that first.
  void ExpectNothingSent() {
    constexpr int anyEmoticon = 3;
    RoomNetworkManager::SendEmoticon(anyEmoticon);
    ExpectNextMessage<Common::EmoticonToS>();
  }

  ScriptedServer server{*this};
  struct OfflineTavenrix : SimulatedTavenrix {
    OfflineTavenrix() : SimulatedTavenrix("http://127.0.0.1:1") {}  // no server answers at this address
    // Sends nothing. A request would fail, and if that happened before the test's end, the app would log an error.
    void Logout(Done) override {}
  } sdk;
  SimulatedFacebook analytics;
  std::string exitLog;  // the texts that the lobby will show, and where the client goes
};

// ---- a hand -------------------------------------------------------------------------------------
TEST_F(TableTest, APlayerWhoIsAloneCannotStartAHand) {
  ReloadRoom(Common::ROOM_STATE_RESULT);  // between two hands
  EXPECT_FALSE(stage.Find("start").IsActive());
  EXPECT_EQ(StatusText(), Translate("@Table_WaitPlayers"));
}

TEST_F(TableTest, TheBossStartsTheHand) {
  ReloadRoom(Common::ROOM_STATE_RESULT);
  PushNewPlayer(otherSeat);
  Push(Aiocommon::AIOBossCanStartGameNoti());
  stage.RunFor(0.2s);  // the start button appears
  EXPECT_EQ(StatusText(), "");
  finger.Tap(stage.Find("start"));
  ExpectNextMessage<Xito::StartGameToS>();
}

TEST_F(TableTest, EachHandHasItsOwnStake) {
  for (const auto& [newStake, text] : {std::pair(20'000, "20,000"), {50'000, "50,000"}}) {
    PushStart(newStake);
    stage.Step();
    EXPECT_EQ(stage.Find("seedMoney").Get<Label>()->text, text);
  }
}

TEST_F(TableTest, TheTimerRunsAtTheSeatWhoseTurnItIs) {
  PushNewPlayer(otherSeat);
  Xito::PrepareBettingToC turn;
  turn.set_seat_index(otherSeat);
  Push(turn);
  stage.Step();
  EXPECT_TRUE(Seats().GetPlayerUI(otherSeat)->object.FindDescendant("timerGauge")->IsActive());
  EXPECT_FALSE(Seats().User().object.FindDescendant("timerGauge")->IsActive());
}

TEST_F(TableTest, TheResultUpdatesGoldAndAnnouncesANewLevel) {
  const auto isAnnounced = [this] {
    return stage.SceneRoot().GetInTree<LevelUpEffect>(/*includeInactive=*/false) != nullptr;
  };
  Xito::GameResultToC result;
  result.set_winner_index(ownSeat);
  auto& won = *result.add_game_result_infos();
  won.set_seat_index(ownSeat);
  won.set_result_money(50'000);
  won.set_level(4.1f);                                // a new level, see MakePlayerInfo
  result.add_game_result_infos()->set_seat_index(1);  // this player already left
  Push(result);
  stage.RunFor(1s);
  EXPECT_EQ(Seats().User().player.gameMoney, 50'000);
  EXPECT_TRUE(isAnnounced());
  stage.RunFor(5.1s);  // the result is over; a new level makes it longer
  EXPECT_FALSE(isAnnounced());
}

TEST_F(TableTest, AnalyticsGetTheGoldThatTheLocalPlayerWon) {
  PushNewPlayer(otherSeat);
  Xito::GameResultToC result;
  result.set_winner_index(ownSeat);
  for (const auto& [seat, change] : {std::pair(otherSeat, -500), {ownSeat, 500}}) {
    auto& info = *result.add_game_result_infos();
    info.set_seat_index(seat);
    info.set_change_money(change);
  }
  analytics.events.clear();
  Push(result);
  stage.Step();
  EXPECT_EQ(analytics.events, std::vector<std::string>{"Change Money: 500"});
}

TEST_F(TableTest, ThePlayerIsReadyBeforeTheResultEnds) {
  PushShortHand(ownSeat);
  ExpectNextMessage<Aiocommon::AIOReadyGameToS>();  // was sent after the room info
  stage.RunFor(2.6s);                               // the result is visible for four seconds
  ExpectNextMessage<Aiocommon::AIOReadyGameToS>();
}

TEST_F(TableTest, TheStatusSaysWhoStartsTheNextHand) {
  PushNewPlayer(otherSeat);
  PushShortHand(ownSeat);
  stage.RunFor(4.1s);  // the result is over
  EXPECT_EQ(StatusText(), Translate("@Table_YouStart"));
  PushShortHand(otherSeat);
  stage.RunFor(0.6s);  // the result is visible
  EXPECT_EQ(StatusText(), Format(Translate("@Table_WaitStart"), PlayerText("Thu Hà")));
}

TEST_F(TableTest, APlayerWhoLeavesDoesNotCountForTheNextHand) {
  PushNewPlayer(otherSeat);
  PushShortHand(otherSeat);
  stage.RunFor(0.6s);  // the result is visible
  EXPECT_EQ(StatusText(), Format(Translate("@Table_WaitStart"), PlayerText("Thu Hà")));
  Seats().GetPlayerUI(otherSeat)->ExitReservePlayer(/*isReserve=*/true);
  stage.RunFor(1s);  // the status is updated each second
  EXPECT_EQ(StatusText(), Translate("@Table_WaitPlayers"));
}

TEST_F(TableTest, APlayerWhoCannotPayTheStakeDoesNotCountForTheNextHand) {
  PushNewPlayer(otherSeat);
  PushShortHand(otherSeat);
  stage.RunFor(0.6s);  // the result is visible
  Seats().GetPlayerUI(otherSeat)->SetGameMoney(stake - 1);
  stage.RunFor(1s);  // the status is updated each second
  EXPECT_EQ(StatusText(), Translate("@Table_WaitPlayers"));
}

// ---- procedures ---------------------------------------------------------------------------------
// The dot follows after `time`.
Routine LogNameThenDot(std::string* log, char name, Seconds time) {
  *log += name;
  co_await time;
  *log += '.';
}
struct RoutineHost : Component {
  Routine WaitLong() { co_await 100s; }
};
Routine ThrowException() {
  co_await NextFrame();
  throw std::runtime_error("no card");
}
Routine StopRunningProcedures(std::string* log) {
  TableTest::Table().StopProcedure(/*isClear=*/false);
  *log += "stopped ";
  co_await NextFrame();
  *log += "continued ";
}

TEST_F(TableTest, AFailedProcedureDoesNotStopTheNextOnes) {
  std::string log;
  Table().AddProc(LogNameThenDot(&log, 'a', 1s));
  Table().AddProc(ThrowException());
  ExpectError("no card");
  RoutineHost& host = NewObject(stage.SceneRoot()).Add<RoutineHost>();
  Table().AddProc(host.WaitLong());
  Table().AddProc(LogNameThenDot(&log, 'b', 1s));
  Table().AddProc(LogNameThenDot(&log, 'c', 0s));
  stage.RunFor(0.9s);
  host.object.DestroyNow();  // before its procedure starts
  EXPECT_EQ(log, "a");
  stage.RunFor(1s);  // `a` ends, the next two procedures end early, and `b` starts
  EXPECT_EQ(log, "a.b");
  stage.RunFor(1s);
  EXPECT_EQ(log, "a.b.c.");
}

TEST_F(TableTest, AStoppedProcedureLetsTheNextOneBegin) {
  std::string log;
  Table().AddProc(StopRunningProcedures(&log));
  Table().AddProc(LogNameThenDot(&log, 'a', 1s));
  Table().AddProc(LogNameThenDot(&log, 'b', 1s));
  stage.RunFor(0.5s);
  EXPECT_EQ(log, "stopped a") << "a procedure that stopped itself went on";
  Table().StopProcedure(/*isClear=*/false);  // stops only `a`
  stage.RunFor(0.5s);
  EXPECT_EQ(log, "stopped ab");
  Table().AddProc(LogNameThenDot(&log, 'c', 1s));
  Table().StopProcedure(/*isClear=*/true);  // stops `b`, and removes `c` from the queue
  Table().AddProc(LogNameThenDot(&log, 'd', 1s));
  stage.RunFor(5s);
  EXPECT_EQ(log, "stopped abd.");
}

TEST_F(TableTest, ATurnsTimeRunsWhileItsMessageWaits) {
  KeepQueueBusy(4s);
  stage.Step();
  Xito::PrepareBettingToC turn;
  turn.set_seat_index(ownSeat);
  turn.set_timer_count(1);  // a second had passed when the server sent the message
  Push(turn);
  stage.RunFor(4.1s);
  const float shownPart = Seats().User().object.FindDescendant("timerGauge")->Get<Sprite>()->amount;
  EXPECT_NEAR(shownPart, 0.5f, 0.02f) << "the timer does not show that half of the turn is over";
}

// ---- chat ---------------------------------------------------------------------------------------
TEST_F(TableTest, AMessageWaitsForItsSenderButNotForTheQueue) {
  std::string lines;
  const ScopedSubscription subscription = Table().InputManagerInst->chatMessage.Add(
      [&](const std::string& line, bool isOwn) { lines += line + (isOwn ? " (own)" : ""); });
  KeepQueueBusy(100s);  // chat must not wait for the queue
  PushChat(otherSeat, "Chào\n[b]");
  stage.Step();
  EXPECT_EQ(SeatsWithBubble<Bubble_TalkMessage>(), "");
  SitDown(otherSeat);
  stage.Step();
  EXPECT_EQ(SeatsWithBubble<Bubble_TalkMessage>(), "3");
  EXPECT_EQ(lines, "[Thu Hà] Chào [b]");  // on one line
  stage.RunFor(3.1s);                     // a message stays for three seconds
  EXPECT_EQ(SeatsWithBubble<Bubble_TalkMessage>(), "");
}

TEST_F(TableTest, AnEmoticonDoesNotWaitForTheQueue) {
  KeepQueueBusy(100s);
  Common::EmoticonToC emoticon;
  emoticon.set_seat_index(ownSeat);
  emoticon.set_emoticon_type(3);
  Push(emoticon);
  stage.Step();
  EXPECT_EQ(SeatsWithBubble<Bubble_Emoticon>(), "2");
  stage.RunFor(3.1s);  // longer than the animation
  EXPECT_EQ(SeatsWithBubble<Bubble_Emoticon>(), "");
}

TEST_F(TableTest, AThrownEmoticonWaitsForBothPlayers) {
  constexpr int targetSeat = 0;
  const auto flyingEmoticons = [] {
    return std::ranges::count_if(Table().BubbleManagerInst->object.Children(),
                                 [](auto& child) { return child->template Get<Sprite>() != nullptr; });
  };
  KeepQueueBusy(100s);
  Common::ExpressFeelingToC feeling;
  feeling.set_from_seat_index(otherSeat);
  feeling.set_to_seat_index(targetSeat);
  feeling.set_feeling_type(1);
  Push(feeling);
  SitDown(otherSeat);
  stage.Step();
  EXPECT_EQ(flyingEmoticons(), 0);
  SitDown(targetSeat);
  stage.Step();
  EXPECT_EQ(flyingEmoticons(), 1);
  stage.RunFor(3.1s);  // longer than the animation
  EXPECT_EQ(flyingEmoticons(), 0);
}

TEST_F(TableTest, TheTypedTextIsInFrontOfTheChatPanel) {
  finger.Tap(stage.Find("chat"));
  Object& chatPanel = stage.Find("chatMain");
  // The input's "view" contains the text. With a lower depth, the panel would cover it.
  EXPECT_EQ(chatPanel.FindDescendant("view")->Get<Panel>()->depth, chatPanel.Get<Panel>()->depth);
}

TEST_F(TableTest, AMessageFromANewPlayerWaitsUntilTheySit) {
  std::string lines;
  const ScopedSubscription subscription =
      Table().InputManagerInst->chatMessage.Add([&](const std::string& line, bool) { lines += line; });
  SitDown(otherSeat);
  KeepQueueBusy(1s);
  PushExit(otherSeat, ExitType::IMMEDIATE);
  PushNewPlayer(otherSeat, "Bảo");
  PushChat(otherSeat, "Chào");
  EXPECT_EQ(lines, "") << "the message appeared beside the player who left";
  stage.RunFor(1.1s);
  EXPECT_EQ(lines, "[Bảo] Chào");
}

TEST_F(TableTest, AfterAReconnectTheRoomInfoIsShownBeforeNewerMessages) {
  SitDown(otherSeat);
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::ReconnectRoom);
  KeepQueueBusy(1s);
  ExpectNextMessage<Xito::RoomInfoRequest>();
  Xito::RoomInfoReply info = MakeRoomInfo({ownSeat, otherSeat});
  info.mutable_room_player_infos(1)->set_is_disconnect(true);
  server.Reply(info);
  Common::DisconnectRoomToC reconnected;
  reconnected.set_seat_index(otherSeat);
  reconnected.set_is_disconnect(false);
  Push(reconnected);
  stage.RunFor(1.1s);
  EXPECT_FALSE(Seats().GetPlayerUI(otherSeat)->object.FindDescendant("disconnect")->IsActive())
      << "the older room info marked the player as disconnected again";
}

TEST_F(TableTest, ThePlayersTurnOrATapOutsideClosesTheChat) {
  TextInput& input = *stage.Find("input").Get<TextInput>();
  for (const bool isTurn : {true, false}) {
    finger.Tap(stage.Find("chat"));
    EXPECT_TRUE(stage.Find("chatMain").IsActive());
    input.InsertTypedText("A");
    if (isTurn) {
      StartTurn(ownSeat);
    } else {
      finger.Tap(tableCentre);
    }
    EXPECT_FALSE(stage.Find("chatMain").IsActive());
  }
  EXPECT_EQ(input.value, "AA") << "the unsent text was lost";
}

TEST_F(TableTest, HelpClosesWhenThePlayersTurnBegins) {
  SitDown(otherSeat);
  for (const char* popup : {"Help", "PopupMessage", "Help"}) PopupManager::Instance()->Show(popup);
  StartTurn(otherSeat);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 3u);
  StartTurn(ownSeat);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 1u);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupMessage>()) << "a popup that asks the player something was closed, too";
}

TEST_F(TableTest, HelpOpenedDuringTheTurnClosesForTheLastFiveSeconds) {
  StartTurn(ownSeat);
  PopupManager::Instance()->Show("Help");
  stage.RunFor(4.9s);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 1u);
  stage.RunFor(0.2s);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 0u);
}

TEST_F(TableTest, ATapOnAClosingPopupPressesNothing) {
  PopupManager::Instance()->Show("Help");
  stage.RunFor(1s);  // the player sees the popup
  StartTurn(ownSeat);
  EXPECT_TRUE(PopupManager::Instance()->Showing().empty());
  stage.RunFor(0.2s);  // the popup closed, but the finger was already on its way
  finger.TapImmediately(stage.Find("chat"));
  EXPECT_FALSE(stage.Find("chatMain").IsActive());
}

TEST_F(TableTest, ADoubleTapDoesNotCloseThePanelAgain) {
  for (const auto& [button, panel] : {std::pair("emote", "emoticonMain"), {"chat", "chatMain"}}) {
    finger.Tap(stage.Find(button));
    finger.TapImmediately(stage.Find(button));
    EXPECT_TRUE(stage.Find(panel).IsActive());
  }
}

TEST_F(TableTest, ATapMeantForTheClosedChatDoesNotOpenItAgain) {
  finger.Tap(stage.Find("chat"));
  stage.RunFor(1s);  // the player sees the chat
  EXPECT_TRUE(stage.Find("chatMain").IsActive());
  StartTurn(ownSeat);  // closes the chat
  finger.TapImmediately(stage.Find("chat"));
  EXPECT_FALSE(stage.Find("chatMain").IsActive());
}

TEST_F(TableTest, EmoticonsAreDroppedUntilTheRoomInfoArrives) {
  Network().ReqRoomInfo();
  Common::EmoticonToC emoticon;
  emoticon.set_seat_index(ownSeat);
  emoticon.set_emoticon_type(3);
  Push(emoticon);
  RoomNetworkManager::SendEmoticon(1);  // is also dropped
  ReplyWithRoomInfo();
  RoomNetworkManager::SendEmoticon(4);
  EXPECT_EQ(ExpectNextMessage<Common::EmoticonToS>().emoticon_type(), 4);
  stage.Step();
  EXPECT_EQ(SeatsWithBubble<Bubble_Emoticon>(), "") << "an emoticon from before the room info appeared";
  Push(emoticon);
  stage.Step();
  EXPECT_EQ(SeatsWithBubble<Bubble_Emoticon>(), "2");
}

TEST_F(TableTest, AThrownEmoticonIsNotDroppedBeforeTheRoomInfo) {
  constexpr int feelingType = 2;
  Network().ReqRoomInfo();
  stage.Step();  // sends the request
  RoomNetworkManager::SendExpressFeeling(otherSeat, feelingType);
  ReplyWithRoomInfo();
  EXPECT_EQ(ExpectNextMessage<Common::ExpressFeelingToS>().feeling_type(), feelingType);
}

// ---- leaving ------------------------------------------------------------------------------------
TEST_F(TableTest, CancellingTheWaitForTheRoomLeavesTheSeat) {
  Network().ReqRoomInfo();
  ExpectNextMessage<Xito::RoomInfoRequest>();
  stage.RunFor(11s);  // the button appears after 10 seconds
  finger.Tap(stage.Find("cancelButton"));
  stage.Step();
  EXPECT_FALSE(ExpectNextMessage<Common::ExitRoomToS>().is_pause());
  EXPECT_EQ(exitLog, "to the channel");
}

TEST_F(TableTest, AnotherPlayersExitIsShownAtTheirSeat) {
  using enum ExitType;
  constexpr ExitType unknownType{5};
  const struct {
    ExitType type;
    bool isOtherStillSeated = true, expectsReservedExit = false;  // after the message
  } cases[] = {
      {.type = NONE},
      {.type = RESERVE, .expectsReservedExit = true},
      {.type = CANCEL},
      {.type = unknownType},
      {.type = IMMEDIATE, .isOtherStillSeated = false},
      {.type = NOMONEY, .isOtherStillSeated = false},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(int(c.type));
    // A seated player keeps the state of the previous case, so CANCEL has a reserved exit to cancel.
    if (!Seats().GetPlayerUI(otherSeat)) SitDown(otherSeat);
    PushExit(otherSeat, c.type);
    const PlayerUI* seat = Seats().GetPlayerUI(otherSeat);
    EXPECT_EQ(seat != nullptr, c.isOtherStillSeated);
    EXPECT_EQ(seat && seat->player.isExitReserve, c.expectsReservedExit);
    EXPECT_FALSE(stage.Find("leavesLater").IsActive()) << "the local player's exit button is marked";
    EXPECT_EQ(exitLog, "");
  }
}

TEST_F(TableTest, TheExitButtonShowsThatThePlayerLeavesLater) {
  for (const auto type : {ExitType::RESERVE, ExitType::CANCEL}) {
    PushExit(ownSeat, type);
    EXPECT_EQ(stage.Find("leavesLater").IsActive(), type == ExitType::RESERVE);
    EXPECT_EQ(Seats().User().player.isExitReserve, type == ExitType::RESERVE);
    EXPECT_TRUE(stage.Find("leave").Get<Button>()->enabled);
  }
}

TEST_F(TableTest, TheLobbyShowsWhyThePlayerHadToLeave) {
  using Exit = Common::ExitRoomToC;
  const struct {
    ExitType type;
    Exit::eExitReasonDetail reason;
    const char* expectedExitLog;
  } cases[] = {{ExitType::IMMEDIATE, Exit::REASON_NONE, "to the channel"},
               {ExitType::IMMEDIATE, Exit::REASON_AFK, "@PopupMessage_afk_30s to the channel"},
               {ExitType::IMMEDIATE, Exit::REASON_KICK_OUT, "@PopupMessage_AIOKickOutRoom to the channel"},
               // The lobby shows only one reason.
               {ExitType::NOMONEY, Exit::REASON_AFK, "@PopupMessage_OutOfGold to the lobby"}};
  for (auto& c : cases) {
    PushExit(ownSeat, c.type, c.reason);
    EXPECT_EQ(std::exchange(exitLog, ""), c.expectedExitLog);
    EXPECT_TRUE(Seats().GetPlayerUI(ownSeat)) << "the seat was freed, although the whole table closes";
    ExpectNextMessage<Common::ExitChannelToS>();  // the lobby can enter the channel again
    ReloadRoom();                                 // the player returns
  }
}

TEST_F(TableTest, AnUnreservedExitDoesNotWaitForTheResult) {
  KeepQueueBusy(5s);
  PushExit(ownSeat, ExitType::IMMEDIATE);
  EXPECT_EQ(exitLog, "to the channel");
}

TEST_F(TableTest, AReservedExitWaitsForTheEndOfTheResult) {
  KeepQueueBusy(5s);
  PushExit(ownSeat, ExitType::RESERVE);
  PushExit(ownSeat, ExitType::IMMEDIATE);
  stage.RunFor(4s);
  EXPECT_EQ(exitLog, "");
  stage.RunFor(2s);
  EXPECT_EQ(exitLog, "to the channel");
}

TEST_F(TableTest, ThePlayerCanLeaveBeforeTheEndOfTheResult) {
  KeepQueueBusy(5s);
  PushExit(ownSeat, ExitType::RESERVE);
  PushExit(ownSeat, ExitType::IMMEDIATE);
  stage.RunFor(4s);
  finger.Tap(stage.Find("leave"));
  EXPECT_EQ(exitLog, "to the channel");
}

TEST_F(TableTest, ARequestToLeaveIsNotRepeatedBeforeItsReply) {
  SitDown(otherSeat);
  enum ExpectedResult { RequestIsSent, NothingIsSent };
  const auto tapLeave = [this](ExpectedResult expected) {
    finger.Tap(stage.Find("leave"));
    if (expected == RequestIsSent) ExpectNextMessage<Common::ExitRoomToS>();
    ExpectNothingSent();
  };
  tapLeave(RequestIsSent);
  stage.RunFor(2s);
  tapLeave(NothingIsSent);  // a second request would cancel the first one
  PushExit(otherSeat, ExitType::RESERVE);
  stage.RunFor(1s);
  tapLeave(NothingIsSent);  // the message was about another player
  PushExit(ownSeat, ExitType::RESERVE);
  tapLeave(NothingIsSent);  // so soon after the reply, the finger was already on its way
  stage.RunFor(0.5s);
  tapLeave(RequestIsSent);  // cancels the exit
  stage.RunFor(10s);
  tapLeave(RequestIsSent);  // no reply came
  ReloadRoom();
  tapLeave(RequestIsSent);  // after a reconnect, the room info replaces the missing reply
}

TEST_F(TableTest, ABannedPlayerSeesOneAlert) {
  Common::BanUserNoti ban;
  ban.set_reason("Chơi gian lận");
  Push(ban);
  Push(Base::ForceLeaveRoomRecv());
  Push(Base::ForceLogoutNoti());
  stage.RunFor(1s);
  EXPECT_EQ(exitLog, "") << "the scene changed, which closes the alert";
  int alerts = 0;
  stage.ForEach<PopupMessage>([&](auto&) { ++alerts; });
  EXPECT_EQ(alerts, 1);
  EXPECT_FALSE(Util::GetUser()->onForceLogoutListeners.IsEmpty()) << "the table no longer handles a forced logout";
  EXPECT_EQ(CloseAlert(finger), PlayerText("Chơi gian lận").EscapedForMarkup());
}

TEST_F(TableTest, AForcedLogoutLeadsToTheLogin) {
  Push(Base::ForceLogoutNoti());  // gives no reason
  server.RunUntil([] { return PopupUtil::FindPopup<PopupMessage>(); });
  EXPECT_EQ(CloseAlert(finger), Translate("@Popup_ForceLogoutMessage"));
  EXPECT_EQ(exitLog, "to the login");
}

TEST_F(TableTest, AGameOnAnotherDeviceSignsThePlayerOut) {
  MyInfo::Instance().isInitialized = true;
  const char* otherDevice = "Pixel [b]";
  Common::LoginResult reason;
  reason.set_ret_code(Common::LoginResult::RET_PLAYING_GAME);
  reason.set_reason(otherDevice);
  Base::ForceLogoutNoti notice;
  *notice.add_payload() = ToPayloadEntry(Packet(reason));
  Push(notice);
  ExpectError("CLOSE_SOCKET: USER_LOGOUT");
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@PopupDuplicate_ShowOnKickerDV"), PlayerText(otherDevice)));
  server.RunUntil([&] { return !exitLog.empty(); });  // even if the server does not reply to the sign-out
  EXPECT_EQ(exitLog, "to the login");
  EXPECT_FALSE(MyInfo::Instance().isInitialized);
  EXPECT_FALSE(BrovikCoreInspector::Instance()->connector.IsConnected());
  EXPECT_FALSE(ReconnectManager::Instance()->IsEnabled());
}

TEST_F(TableTest, AReconnectStopsTheOldProcedures) {
  std::string log;
  Table().AddProc(LogNameThenDot(&log, 'a', 1s));
  Table().AddProc(LogNameThenDot(&log, 'b', 1s));
  stage.Step();
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::ReconnectRoom);
  stage.RunFor(5s);
  EXPECT_EQ(log, "a");
}

// After a reconnect, the server may still count the player as AFK.
TEST_F(TableTest, TheFirstTouchAfterAReconnectReportsThePlayerBack) {
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::ReconnectRoom);
  ReplyWithRoomInfo();
  finger.Tap(tableCentre);
  EXPECT_EQ(Network().afkReports, "-");
}

TEST_F(TableTest, AFailedReconnectLeadsToTheLogin) {
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::Fail_Auth);
  EXPECT_EQ(exitLog, "to the login");
}

TEST_F(TableTest, AReconnectWithoutASeatLeadsToTheChannel) {
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::Reconnect);
  EXPECT_EQ(exitLog, "to the channel");
  OpenLobby();
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupKickout_InGame"))
      << "the player is not told why they are in the lobby";
}

TEST_F(TableTest, AfterAReconnectThePlayerSeesOnlyTheExitReason) {
  KeepQueueBusy(5s);
  PushExit(ownSeat, ExitType::NOMONEY);
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::ReconnectLobby);
  EXPECT_EQ(exitLog, "@PopupMessage_OutOfGold to the lobby");
  OpenLobby();
  EXPECT_EQ(CloseAlert(finger), "");
}

// When a phone wakes up, the exit and the reply to the login can arrive in the same frame.
TEST_F(TableTest, AReconnectAfterTheExitAddsNoSecondReason) {
  PushExit(ownSeat, ExitType::IMMEDIATE, Common::ExitRoomToC::REASON_AFK);
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::ReconnectLobby);  // before the lobby opens
  EXPECT_EQ(exitLog, "@PopupMessage_afk_30s to the channel");
  OpenLobby();
  EXPECT_EQ(CloseAlert(finger), "");
}

TEST_F(TableTest, TheLobbyExplainsALostSeatOnlyOnce) {
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::Fail_Connect);
  ReloadRoom();  // the player signed in and came back to the table
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::Fail_Connect);
  OpenLobby();
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupKickout_InGame"));
  stage.RunFor(0.5s);  // a second alert would be open now
  EXPECT_EQ(CloseAlert(finger), "") << "the reason appeared twice";
}

// ---- AFK ----------------------------------------------------------------------------------------
TEST_F(TableTest, APlayerWhoOnlyWatchesIsNotAfk) {
  SitDown(otherSeat);
  StartTurn(otherSeat);
  stage.RunFor(60s);
  EXPECT_EQ(Network().afkReports, "");
}

TEST_F(TableTest, APlayerIdleSinceTheirTurnIsReportedAfk) {
  for (int turn = 0; turn < 2; ++turn) {  // the second turn doesn't restart the 30 seconds
    StartTurn(ownSeat);
    stage.RunFor(14s);
  }
  EXPECT_EQ(Network().afkReports, "");
  stage.RunFor(3s);
  EXPECT_EQ(Network().afkReports, "+");
  StartTurn(ownSeat);
  EXPECT_EQ(Network().afkReports, "+") << "a new turn withdrew the AFK report";
}

TEST_F(TableTest, TheFirstTouchEndsTheAfkStateAndDoesNothingElse) {
  StartTurn(ownSeat);
  stage.RunFor(31s);  // the player is AFK after 30 seconds
  EXPECT_EQ(Network().afkReports, "+");
  finger.Press(stage.Find("leave"));
  stage.RunFor(0.06s);  // the AFK cover disappears while the finger is down
  finger.Release();
  EXPECT_EQ(Network().afkReports, "+-");
  finger.TapImmediately(stage.Find("leave"));
  ExpectNothingSent();  // the double tap did not press the button
  stage.RunFor(0.4s);   // the next tap no longer belongs to the double tap
  finger.Tap(stage.Find("leave"));
  EXPECT_FALSE(ExpectNextMessage<Common::ExitRoomToS>().is_pause());
  stage.RunFor(60s);
  EXPECT_EQ(Network().afkReports, "+-") << "the player was reported AFK outside their turn";
}

TEST_F(TableTest, ARemovedPlayerSeesNothingAboutTheNextHand) {
  SitDown(otherSeat);
  StartTurn(ownSeat);
  stage.RunFor(31s);  // the player is AFK after 30 seconds
  const auto isAfkCoverShown = [this] { return stage.SceneRoot().FindDescendant("AwayShade")->IsActive(); };
  EXPECT_TRUE(isAfkCoverShown());
  Xito::GameResultToC result;
  result.set_winner_index(otherSeat);
  Push(result);
  stage.RunFor(0.5s);
  EXPECT_EQ(StatusText(), Format(Translate("@Table_WaitStart"), PlayerText("Thu Hà")));
  PushExit(ownSeat, ExitType::IMMEDIATE, Common::ExitRoomToC::REASON_AFK);
  stage.RunFor(1s);
  EXPECT_FALSE(isAfkCoverShown());
  EXPECT_EQ(StatusText(), "");
  finger.Tap(tableCentre);
  EXPECT_EQ(Network().afkReports, "+") << "a touch withdrew the AFK report although the seat is lost";
  stage.RunFor(3s);  // the result is over
  EXPECT_EQ(exitLog, "@PopupMessage_afk_30s to the channel");
}

}  // namespace
}  // namespace plazio
