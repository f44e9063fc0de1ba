// A table of no game in particular, whose server the test plays by hand.
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/testing.h"
#include "net/testing.h"
#include "platform/simulated/facebook.h"
#include "platform/simulated/tavenrix.h"
#include "table/room_network_manager.h"
#include "table/testing.h"
#include "toolkit/indicator.h"

namespace plazio {
namespace {

class TestSeats : public PlayerManager {
 public:
  std::vector<int> GetSeatOrder(int) const override { return {0, 1, 2, 3}; }
  FIELDS(TestSeats, PlayerManager)
};
COMPONENT(TestSeats)

class TestInput : public InputManager {
 public:
  void OnBtnGameStart() override {}
  FIELDS(TestInput, InputManager)
};
COMPONENT(TestInput)

class TestNetwork : public RoomNetworkManager {
 public:
  using RoomNetworkManager::RoomInfoCame;
  using RoomNetworkManager::StartCheckInputTime;
  void ReqRoomInfo() override {
    RoomNetworkManager::ReqRoomInfo();
    ++requests;
  }
  void SendNoInput(bool isTimeOut) override { away += isTimeOut ? '+' : '-'; }
  int requests = 0;
  std::string away;  // what the server was told
  FIELDS(TestNetwork, RoomNetworkManager)
};
COMPONENT(TestNetwork)

struct TableTest : SceneTest {
  TableTest() {
    using Return = ProcedureManager::Return;
    ProcedureManager::leaveTable = [this](Return where) {
      told += where == Return::InLobby     ? "to the lobby"
              : where == Return::InChannel ? "to the channel"
                                           : "to the login";
    };
    ProcedureManager::tellInLobby = [this](const std::string& key) { told += key + " "; };
    Show(
        R"(<Object> <BrovikCoreInspector serviceId="PLAZIO"/> <LocalizingStringManager/> <ReconnectManager/> </Object>)");
    SignIn();
    AddTestSeat(templates);
    Show(R"(
      <ProcedureManager.TestNetwork>
        <TableUIManager name="TableManagerInst">
          <Sprite.Button name="leave" at="-592 316" picture="btn-icon"> <Sprite name="leaveIcon" picture="i-exit"/> </Sprite.Button>
          <Sprite.Button name="roomNameCollider" at="-425 318" picture="input" size="246 67">
            <Label name="roomName"/> <Label name="seedMoney" at="0 -20"/> <Sprite name="secretRoom" picture="i-lock"/>
          </Sprite.Button>
        </TableUIManager>
        <TestSeats name="PlayerManagerInst">
          <cardSpaceList index="0"/> <cardSpaceList index="1"/>
          <cardSpaceList index="2"/> <cardSpaceList index="3"/>
          <Object name="playersUI">
            <TestSeat clientIndex="0" at="0 -200"/> <TestSeat clientIndex="1" at="400 0"/>
            <TestSeat clientIndex="2" at="0 200"/> <TestSeat clientIndex="3" at="-400 0"/>
          </Object>
        </TestSeats>
        <TestInput name="InputManagerInst" at="0 -318" gameStartBtn="start"> <TalkButtons/> <ButtonPrimary name="start"/> </TestInput>
        <BubbleManager name="BubbleManagerInst">
          <Object name="playerTalkMessage"> <TalkBubble/> <TalkBubble/> <TalkBubble/> <TalkBubble/> </Object>
          <Object name="playerEmoticon"> <EmoticonBubble/> <EmoticonBubble/> <EmoticonBubble/> <EmoticonBubble/> </Object>
          <Object name="expressFeelPos"> <Object/> <Object/> <Object/> <Object/> </Object>
        </BubbleManager>
        <EffectManager name="EffectManagerInst"/>
        <Panel depth="95"> <Shade.TouchArea name="cancelCollider30sec" active="false"/> </Panel>
      </ProcedureManager.TestNetwork>)");
    Indicator::Instance()->Hide("nobody waits");
    Seats().SetRoomType(4, RoomType::NONE);
    Seats().SetUserSeat(2);
    SitDown(2);
  }
  ~TableTest() override {
    ProcedureManager::leaveTable = nullptr;
    ProcedureManager::tellInLobby = nullptr;
  }

  static ProcedureManager& Table() { return *ProcedureManager::Instance(); }
  static PlayerManager& Seats() { return *Table().PlayerManagerInst; }
  static TestNetwork& Network() { return dynamic_cast<TestNetwork&>(*RoomNetworkManager::Instance()); }
  static PlayerUI* SitDown(int seat) { return Seats().JoinPlayer(ThuHa(seat), false); }
  std::string Shown(const char* bubbles) {  // over which places on the screen
    std::string places;
    for (auto& bubble : stage.Find(bubbles).Children()) {
      if (bubble->IsActive()) places += std::to_string(bubble->SiblingIndex());
    }
    return places;
  }

  // ---- the server
  void Until(const std::function<bool()>& holds) {
    for (int i = 0; i < 10'000 && !holds(); ++i) {
      std::this_thread::yield();
      stage.Step(1ms);
    }
    ASSERT_TRUE(holds());
  }
  template <class M> void Push(const M& message) {
    bool hasCome = false;
    auto end = Util::GetUser()->AddListener<M>([&](UserAgent&, const M&) { hasCome = true; });
    Base::Header header;
    header.set_service("PLAZIO");
    header.set_subid(Util::GetUser()->GetSubId());
    server.Write(message, header);
    Until([&] { return hasCome; });
    end();
  }
  template <class M> M Sent() {  // next, beside pings
    stage.Step();
    const NexlowPacket* frame = &server.Read();
    while (frame->packet.command == WireName<Base::Ping>()) frame = &server.Read();
    EXPECT_EQ(frame->packet.command, WireName<M>());
    return Parse<M>(frame->packet.buf);
  }
  void SignIn() {
    SessionAgent& session = *BrovikCoreInspector::Instance()->connector.GetSession();
    bool isAuthenticated = false;
    session.onAuthenticationListeners.Add([&](SessionAgent&, bool ok, const Payload&) { isAuthenticated = ok; });
    session.Connect("127.0.0.1", server.Port());
    server.Accept();
    Until([] { return BrovikCoreInspector::Instance()->connector.IsConnected(); });
    session.Authenticate("device", "account", "token");
    Sent<Base::AuthenticationReq>();
    server.Reply(Base::AuthenticationRes());
    Until([&] { return isAuthenticated; });
    Util::GetUser()->Login({}, "", "");
    Sent<Base::LoginReq>();
    server.Reply(Base::LoginRes());
    Until([] { return Util::GetUser()->IsLogind(); });
    session.onAuthenticationListeners.Clear();
  }

  FakeServer server;
  SimulatedTavenrix sdk{"http://127.0.0.1:1"};  // nobody answers there
  SimulatedFacebook facebook;
  std::string told;
};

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
  Dealer& dealer = NewObject(stage.Scene()).Add<Dealer>();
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

// ---- what players say ---------------------------------------------------------------------------
TEST_F(TableTest, TalkGoesBesideTheProceduresOnceItsSeatsAreTaken) {
  std::string log, lines;
  Table().AddProc(Play(&log, 'a', 100s));
  auto listening = Table().InputManagerInst->chatMessage.Add(
      [&](const std::string& line, bool isOwn) { lines += line + (isOwn ? " (own)" : ""); });
  Network().RoomInfoCame();
  Common::ChatMessageToC chat;
  chat.set_seat_index(3);
  chat.set_message("Chào [b]");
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
  EXPECT_EQ(Shown("playerEmoticon"), "0");
  EXPECT_EQ(Shown("playerTalkMessage"), "");
  const auto flying = [] { return Table().BubbleManagerInst->object.Children().size(); };
  const size_t before = flying();
  SitDown(3);
  stage.Step();
  EXPECT_EQ(Shown("playerTalkMessage"), "1");
  EXPECT_EQ(lines, "[Thu Hà] Chào [b]");
  EXPECT_EQ(flying(), before) << "the other one is not there yet";
  SitDown(0);
  stage.Step();
  EXPECT_EQ(flying(), before + 1);
  stage.Advance(3.1s);
  EXPECT_EQ(Shown("playerTalkMessage") + Shown("playerEmoticon"), "");
  EXPECT_EQ(flying(), before);
  EXPECT_EQ(log, "a");
}

TEST_F(TableTest, NothingIsHeardOrSaidBeforeTheRoomIsKnown) {
  Common::EmoticonToC emoticon;
  emoticon.set_seat_index(2);
  emoticon.set_emoticon_type(3);
  Push(emoticon);
  RoomNetworkManager::SendEmoticon(1);
  RoomNetworkManager::SendExpressFeeling(1, 2);
  EXPECT_EQ(Sent<Common::ExpressFeelingToS>().feeling_type(), 2) << "this one does not wait for the room";
  Network().RoomInfoCame();
  RoomNetworkManager::SendEmoticon(4);
  EXPECT_EQ(Sent<Common::EmoticonToS>().emoticon_type(), 4);
  stage.Step();
  EXPECT_EQ(Shown("playerEmoticon"), "") << "what came too early is lost";
  Push(emoticon);
  stage.Step();
  EXPECT_EQ(Shown("playerEmoticon"), "0");
}

// ---- ways out -----------------------------------------------------------------------------------
TEST_F(TableTest, WhoLeavesAndHow) {
  Network().RoomInfoCame();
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
               {2, 4, Common::ExitRoomToC::REASON_AFK, "to the lobby", true, false}};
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
    EXPECT_TRUE(!c.isReserved || c.seat != 2 || !stage.Find("leave").Get<Button>()->enabled);
  }
  EXPECT_TRUE(stage.Find("leave").Get<Button>()->enabled) << "he may change his mind again";
}

TEST_F(TableTest, AForcedLogoutEndsAtTheLogin) {
  MyInfo::Instance().isInitialized = true;
  Base::ForceLogoutNoti notice;
  Push(notice);  // says nothing
  Until([] { return PopupUtil::FindPopup<PopupMessage>(); });
  PopupUtil::FindPopup<PopupMessage>()->OnBtnOK();
  EXPECT_EQ(std::exchange(told, ""), "to the login");

  Common::LoginResult why;
  why.set_ret_code(Common::LoginResult::RET_PLAYING_GAME);
  why.set_reason("Pixel [b]");
  *notice.add_payload() = Convert(Packet(why));
  Push(notice);
  auto* popup = PopupUtil::FindPopup<PopupMessage>();
  ASSERT_TRUE(popup);
  EXPECT_EQ(popup->object.FindBelow("message")->Get<Label>()->text,
            Format(Translate("@PopupDuplicate_ShowOnKickerDV"), Typed("Pixel [b]")));
  popup->OnBtnOK();
  Until([&] { return !told.empty(); });  // though the portal does not answer
  EXPECT_EQ(told, "to the login");
  EXPECT_FALSE(MyInfo::Instance().isInitialized);
  EXPECT_FALSE(BrovikCoreInspector::Instance()->connector.IsConnected());
  EXPECT_FALSE(ReconnectManager::Instance()->IsEnabled());
}

TEST_F(TableTest, AfterADropTheTableIsAskedForAgain) {
  std::string log;
  Network().RoomInfoCame();
  Table().AddProc(Play(&log, 'a', 1s));
  Table().AddProc(Play(&log, 'b', 1s));
  stage.Step();
  ReconnectManager::Instance()->onConnectResult(ConnectResult::ReconnectRoom);
  stage.Advance(5s);
  EXPECT_EQ(log, "a");
  EXPECT_EQ(Network().requests, 2);
  Network().RoomInfoCame();
  finger.Tap(Vec2{0, 0});
  EXPECT_EQ(Network().away, "-") << "the server may not have heard that he came back";
  ReconnectManager::Instance()->onConnectResult(ConnectResult::ReconnectLobby);
  ReconnectManager::Instance()->onConnectResult(ConnectResult::Fail_Auth);
  EXPECT_EQ(told, "to the channelto the login");
}

// ---- is he still there? -------------------------------------------------------------------------
TEST_F(TableTest, WhoTouchesNothingIsReportedAway) {
  Network().RoomInfoCame();
  Network().StartCheckInputTime();
  for (int turn = 0; turn < 2; ++turn) {  // further turns give him no more time
    stage.Advance(14s);
    Network().StartCheckInputTime();
  }
  EXPECT_EQ(Network().away, "");
  stage.Advance(3s);
  EXPECT_EQ(Network().away, "+");
  finger.Tap(stage.Find("leave"));
  EXPECT_EQ(Network().away, "+-");
  finger.Tap(stage.Find("leave"));
  EXPECT_FALSE(Sent<Common::ExitRoomToS>().is_pause()) << "the first touch only woke the table";

  Network().StartCheckInputTime(20s);
  stage.Advance(21s);
  EXPECT_EQ(Network().away, "+-+");
  Network().StartCheckInputTime(20s);
  EXPECT_EQ(Network().away, "+-+-") << "a new turn takes it back as well";
  finger.Tap(Vec2{0, 0});
  stage.Advance(21s);
  EXPECT_EQ(Network().away, "+-+-") << "whoever has been there has the usual time";
  stage.Advance(10s);
  EXPECT_EQ(Network().away, "+-+-+");
}

}  // namespace
}  // namespace plazio
