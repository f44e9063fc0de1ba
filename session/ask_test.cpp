#include "session/ask.h"

#include "session/testing.h"

namespace plazio {
namespace {

constexpr int giftBox = 1, messageBox = 2;  // protocol values of a player's two mailboxes

class MailLoader : public Component {  // requests a mailbox and remembers what it gets
 public:
  std::vector<std::string> results;  // such as "gifts: a rose"; without a reply, "gifts: nothing"
  void Load(int mailBox, SendMode sendMode) { Start(LoadAndWait(mailBox, sendMode)); }

 private:
  Routine LoadAndWait(int mailBox, SendMode sendMode) {
    Common::MailBoxRequest request;
    request.set_mail_box_type(mailBox);
    const auto reply = co_await Ask<Common::MailBoxReply>(request, sendMode);
    const std::string title = reply ? reply->mail_infos(0).mail_title() : "nothing";
    results.push_back((mailBox == giftBox ? "gifts: " : "messages: ") + title);
  }
  FIELDS(MailLoader, Component)
};
COMPONENT(MailLoader)

Common::MailBoxReply MakeReply(const std::string& mailTitle) {
  Common::MailBoxReply reply;
  reply.add_mail_infos()->set_mail_title(mailTitle);
  return reply;
}

// SendMode::Immediate sends requests without a number, and SendMode::AfterPreviousReply sends them with one.
struct AskTest : SceneTest {
  AskTest() {
    Show(R"(<BrovikCoreInspector serviceId="game"/>)");
    server.LogIn();
  }
  void RequestAndCancel(int mailBox) {
    mailLoader.Load(mailBox, SendMode::Immediate);
    stage.Step();
    Indicator::Instance()->RemoveAllWaits();  // as if the player closes the busy overlay
    stage.Step();
  }
  ScriptedServer server{*this};
  MailLoader& mailLoader = NewObject(stage.SceneRoot()).Add<MailLoader>();
};

TEST_F(AskTest, EachReplyGoesToOneRequest) {
  for (SendMode sendMode : {SendMode::Immediate, SendMode::AfterPreviousReply}) {
    mailLoader.results.clear();
    for (int mailBox : {messageBox, giftBox}) mailLoader.Load(mailBox, sendMode);
    for (const char* title : {"a letter", "a rose"}) {
      server.ExpectNextMessage<Common::MailBoxRequest>();
      server.Reply(MakeReply(title));
    }
    stage.Step();
    EXPECT_EQ(mailLoader.results, (std::vector<std::string>{"messages: a letter", "gifts: a rose"}));
  }
}

TEST_F(AskTest, ANumberedReplyGoesToItsRequest) {
  mailLoader.Load(messageBox, SendMode::Immediate);
  mailLoader.Load(giftBox, SendMode::AfterPreviousReply);
  server.ExpectNextMessage<Common::MailBoxRequest>();
  server.ExpectNextMessage<Common::MailBoxRequest>();
  server.Reply(MakeReply("a rose"));   // has the number of the second request
  server.Push(MakeReply("a letter"));  // has no number
  stage.Step();
  EXPECT_EQ(mailLoader.results, (std::vector<std::string>{"gifts: a rose", "messages: a letter"}));
}

TEST_F(AskTest, ALateReplyDoesNotGoToTheNextRequest) {
  RequestAndCancel(messageBox);
  mailLoader.Load(giftBox, SendMode::Immediate);
  server.Push(MakeReply("a letter"));  // the late reply to the cancelled request
  server.Push(MakeReply("a rose"));
  stage.Step();
  EXPECT_EQ(mailLoader.results, (std::vector<std::string>{"messages: nothing", "gifts: a rose"}));
}

TEST_F(AskTest, ARequestAfterAnUnansweredOneGetsItsReply) {
  RequestAndCancel(messageBox);
  const auto loadGifts = [&](const char* title) {
    mailLoader.Load(giftBox, SendMode::Immediate);
    server.Push(MakeReply(title));
    stage.Step();
  };
  loadGifts("a rose");
  stage.RunFor(1s);  // the client waits for another reply, because "a rose" may belong to the cancelled request
  loadGifts("a cake");
  EXPECT_EQ(mailLoader.results, (std::vector<std::string>{"messages: nothing", "gifts: a rose", "gifts: a cake"}));
}

TEST_F(AskTest, AReplyArrivesAfterThePlayerReturnsToTheApp) {
  Show("<ReconnectManager/>");
  mailLoader.Load(messageBox, SendMode::AfterPreviousReply);
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::OK);  // the connection survived the pause
  server.ExpectNextMessage<Common::MailBoxRequest>();
  server.Reply(MakeReply("a letter"));
  stage.Step();
  EXPECT_EQ(mailLoader.results, std::vector<std::string>{"messages: a letter"});
}

TEST_F(AskTest, ATimeoutEndsOnlyTheUnansweredRequest) {
  Connector& connector = BrovikCoreInspector::Instance()->connector;
  auto now = connector.clock();
  connector.clock = [&] { return now; };
  for (int mailBox : {messageBox, giftBox}) mailLoader.Load(mailBox, SendMode::AfterPreviousReply);
  server.ExpectNextMessage<Common::MailBoxRequest>();  // the server does not reply to this request
  now += std::chrono::seconds(connector.defaultReqestTimeout);
  stage.Step();
  server.ExpectNextMessage<Common::MailBoxRequest>();  // the second one, which had to wait for the first
  server.Reply(MakeReply("a rose"));
  stage.Step();
  EXPECT_EQ(mailLoader.results, (std::vector<std::string>{"messages: nothing", "gifts: a rose"}));
}

// In test mode, developers view the lobby without a server.
TEST_F(AskTest, TestModeShowsTheBusyOverlay) {
  *isTestMode = true;
  mailLoader.Load(messageBox, SendMode::Immediate);
  stage.Step();
  EXPECT_TRUE(Indicator::Instance()->IsActive());
}

TEST_F(AskTest, TestModeSendsNothing) {
  *isTestMode = true;
  mailLoader.Load(messageBox, SendMode::Immediate);
  BrovikNetworkSender::Send(Common::UserInfoRequest());
  *isTestMode = false;
  mailLoader.Load(giftBox, SendMode::Immediate);
  EXPECT_EQ(server.ExpectNextMessage<Common::MailBoxRequest>().mail_box_type(), giftBox)
      << "a request of the test mode was sent";
}

}  // namespace
}  // namespace plazio
