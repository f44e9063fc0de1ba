#include "session/ask.h"

#include "session/testing.h"

namespace plazio {
namespace {

class MailLoader : public Component {  // requests mails and remembers what it gets
 public:
  std::vector<std::string> results;
  void Load(int mailBox, SendMode sendMode) { Start(LoadAndWait(mailBox, sendMode)); }

 private:
  Routine LoadAndWait(int mailBox, SendMode sendMode) {
    Common::MailBoxRequest request;
    request.set_mail_box_type(mailBox);
    const auto reply = co_await Ask<Common::MailBoxReply>(request, sendMode);
    results.push_back(Format("{0}:{1}", mailBox, reply ? reply->mail_infos(0).mail_title() : "none"));
  }
  FIELDS(MailLoader, Component)
};
COMPONENT(MailLoader)

Common::MailBoxReply MakeReply(const std::string& mailTitle) {
  Common::MailBoxReply reply;
  reply.add_mail_infos()->set_mail_title(mailTitle);
  return reply;
}

struct AskTest : SceneTest {
  AskTest() {
    Show(R"(<BrovikCoreInspector serviceId="game"/>)");
    server.SignIn();
  }
  ScriptedServer server{*this};
  MailLoader& mailLoader = NewObject(stage.SceneRoot()).Add<MailLoader>();
};

TEST_F(AskTest, EachReplyGoesToOneRequest) {
  for (SendMode sendMode : {SendMode::Immediate, SendMode::AfterPreviousReply}) {
    mailLoader.results.clear();
    for (int mailBox : {2, 1}) mailLoader.Load(mailBox, sendMode);
    for (const char* title : {"mails", "gifts"}) {
      server.ExpectMessage<Common::MailBoxRequest>();
      server.Reply(MakeReply(title));
    }
    stage.Step();
    EXPECT_EQ(mailLoader.results, (std::vector<std::string>{"2:mails", "1:gifts"}));
  }
}

TEST_F(AskTest, ANumberedReplyGoesToItsRequest) {
  mailLoader.Load(2, SendMode::Immediate);
  mailLoader.Load(1, SendMode::AfterPreviousReply);
  server.ExpectMessage<Common::MailBoxRequest>();
  server.ExpectMessage<Common::MailBoxRequest>();
  server.Reply(MakeReply("gifts"));
  server.Push(MakeReply("mails"));
  stage.Step();
  EXPECT_EQ(mailLoader.results, (std::vector<std::string>{"1:gifts", "2:mails"}));
}

TEST_F(AskTest, ALateReplyDoesNotGoToTheNextRequest) {
  auto requestAndCancel = [&](int mailBox) {
    mailLoader.Load(mailBox, SendMode::Immediate);
    stage.Step();
    Indicator::Instance()->RemoveAllWaits();
    stage.Step();
  };
  requestAndCancel(2);
  mailLoader.Load(1, SendMode::Immediate);
  server.Push(MakeReply("mails"));
  server.Push(MakeReply("gifts"));
  stage.Step();
  EXPECT_EQ(mailLoader.results, (std::vector<std::string>{"2:none", "1:gifts"}));

  mailLoader.results.clear();
  requestAndCancel(2);  // this time, the server does not reply to this request
  auto loadGifts = [&](const char* title) {
    mailLoader.Load(1, SendMode::Immediate);
    server.Push(MakeReply(title));
    stage.Step();
  };
  loadGifts("gifts");
  stage.Advance(1s);  // for this time, the reply may still belong to the cancelled request
  loadGifts("gifts again");
  EXPECT_EQ(mailLoader.results, (std::vector<std::string>{"2:none", "1:gifts", "1:gifts again"}));
}

TEST_F(AskTest, AReplyArrivesAfterThePlayerReturnsToTheApp) {
  Show("<ReconnectManager/>");
  mailLoader.Load(2, SendMode::AfterPreviousReply);
  ReconnectManager::Instance()->onConnectResult(ConnectResult::OK);  // the connection has survived the pause
  server.ExpectMessage<Common::MailBoxRequest>();
  server.Reply(MakeReply("mails"));
  stage.Step();
  EXPECT_EQ(mailLoader.results, std::vector<std::string>{"2:mails"});
}

TEST_F(AskTest, ATimeoutEndsOnlyTheUnansweredRequest) {
  Connector& connector = BrovikCoreInspector::Instance()->connector;
  auto now = connector.clock();
  connector.clock = [&] { return now; };
  for (int mailBox : {2, 1}) mailLoader.Load(mailBox, SendMode::AfterPreviousReply);
  server.ExpectMessage<Common::MailBoxRequest>();
  now += std::chrono::seconds(connector.defaultReqestTimeout);
  stage.Step();
  server.ExpectMessage<Common::MailBoxRequest>();
  server.Reply(MakeReply("gifts"));
  stage.Step();
  EXPECT_EQ(mailLoader.results, (std::vector<std::string>{"2:none", "1:gifts"}));
}

TEST_F(AskTest, TestModeShowsTheOverlayAndSendsNothing) {
  *isTestMode = true;
  mailLoader.Load(2, SendMode::Immediate);
  BrovikNetworkSender::Send(Common::UserInfoRequest());
  *isTestMode = false;
  stage.Step();
  EXPECT_TRUE(Indicator::Instance()->IsActive());
  mailLoader.Load(1, SendMode::Immediate);
  EXPECT_EQ(server.ExpectMessage<Common::MailBoxRequest>().mail_box_type(), 1);
}

}  // namespace
}  // namespace plazio
