#include "session/ask.h"

#include "session/testing.h"

namespace plazio {
namespace {

class Asker : public Component {
 public:
  std::vector<std::string> answers;
  void Load(int mailBox, SendMode travels) { Start(Wait(mailBox, travels)); }

 private:
  Routine Wait(int mailBox, SendMode travels) {
    Common::MailBoxRequest request;
    request.set_mail_box_type(mailBox);
    const auto answer = co_await Ask<Common::MailBoxReply>(request, travels);
    answers.push_back(Format("{0}:{1}", mailBox, answer ? answer->mail_infos(0).mail_title() : "none"));
  }
  FIELDS(Asker, Component)
};
COMPONENT(Asker)

Common::MailBoxReply Box(const std::string& title) {
  Common::MailBoxReply box;
  box.add_mail_infos()->set_mail_title(title);
  return box;
}

struct AskTest : SceneTest {
  AskTest() {
    Show(R"(<BrovikCoreInspector serviceId="game"/>)");
    server.SignIn();
  }
  ScriptedServer server{*this};
  Asker& asker = NewObject(stage.SceneRoot()).Add<Asker>();
};

TEST_F(AskTest, EachReplyGoesToOneRequest) {
  for (SendMode travels : {SendMode::Immediate, SendMode::Queued}) {
    asker.answers.clear();
    for (int mailBox : {2, 1}) asker.Load(mailBox, travels);
    for (const char* title : {"letters", "gifts"}) {
      server.ExpectMessage<Common::MailBoxRequest>();
      server.Reply(Box(title));
    }
    stage.Step();
    EXPECT_EQ(asker.answers, (std::vector<std::string>{"2:letters", "1:gifts"}));
  }
}

TEST_F(AskTest, ANumberedReplyGoesToItsRequest) {
  asker.Load(2, SendMode::Immediate);
  asker.Load(1, SendMode::Queued);
  server.ExpectMessage<Common::MailBoxRequest>();
  server.ExpectMessage<Common::MailBoxRequest>();
  server.Reply(Box("gifts"));
  server.Push(Box("letters"));
  stage.Step();
  EXPECT_EQ(asker.answers, (std::vector<std::string>{"1:gifts", "2:letters"}));
}

TEST_F(AskTest, ALateReplyDoesNotGoToTheNextRequest) {
  auto giveUp = [&](int mailBox) {
    asker.Load(mailBox, SendMode::Immediate);
    stage.Step();
    Indicator::Instance()->RemoveAllWaits();
    stage.Step();
  };
  giveUp(2);
  asker.Load(1, SendMode::Immediate);
  server.Push(Box("letters"));
  server.Push(Box("gifts"));
  stage.Step();
  EXPECT_EQ(asker.answers, (std::vector<std::string>{"2:none", "1:gifts"}));

  asker.answers.clear();
  giveUp(2);  // this time the server never got the request
  for (const char* title : {"gifts", "gifts again"}) {
    asker.Load(1, SendMode::Immediate);
    server.Push(Box(title));
    stage.Step();
    if (asker.answers.size() < 2) stage.Advance(1s);
  }
  EXPECT_EQ(asker.answers, (std::vector<std::string>{"2:none", "1:gifts", "1:gifts again"}));
}

TEST_F(AskTest, AReplyArrivesAfterThePlayerReturnsToTheApp) {
  Show("<ReconnectManager/>");
  asker.Load(2, SendMode::Queued);
  ReconnectManager::Instance()->onConnectResult(ConnectResult::OK);
  server.ExpectMessage<Common::MailBoxRequest>();
  server.Reply(Box("letters"));
  stage.Step();
  EXPECT_EQ(asker.answers, std::vector<std::string>{"2:letters"});
}

TEST_F(AskTest, ATimeoutEndsOnlyTheUnansweredRequest) {
  Connector& line = BrovikCoreInspector::Instance()->connector;
  auto now = line.clock();
  line.clock = [&] { return now; };
  for (int mailBox : {2, 1}) asker.Load(mailBox, SendMode::Queued);
  server.ExpectMessage<Common::MailBoxRequest>();
  now += std::chrono::seconds(line.defaultReqestTimeout);
  stage.Step();
  server.ExpectMessage<Common::MailBoxRequest>();
  server.Reply(Box("gifts"));
  stage.Step();
  EXPECT_EQ(asker.answers, (std::vector<std::string>{"2:none", "1:gifts"}));
}

TEST_F(AskTest, TestModeShowsTheOverlayAndSendsNothing) {
  *isTestMode = true;
  asker.Load(2, SendMode::Immediate);
  BrovikNetworkSender::Send(Common::UserInfoRequest());
  *isTestMode = false;
  stage.Step();
  EXPECT_TRUE(Indicator::Instance()->IsActive());
  asker.Load(1, SendMode::Immediate);
  EXPECT_EQ(server.ExpectMessage<Common::MailBoxRequest>().mail_box_type(), 1);
}

}  // namespace
}  // namespace plazio
