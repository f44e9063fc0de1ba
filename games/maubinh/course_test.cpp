#include "core/game_mode.h"
#include "core/money.h"
#include "games/maubinh/testing.h"
#include "games/maubinh/testing_finger.h"
#include "portal/portal.h"
#include "toolkit/util.h"

namespace plazio {
namespace {

// The real client at a table of the real portal, both on the stage's clock.
struct MauBinhCourse : SceneTest {
  MauBinhCourse() {
    ProcedureManager::leaveTable = [this](ProcedureManager::Return) { ++left; };
    stage.stepped = [this] { portal.Poll(); };
    Show(R"(<Object> <BrovikCoreInspector serviceId="tuvo" targetServer="LOCAL"/>
                     <GameModeManager currentGameType="Tuvo"/> <LocalizingStringManager/> </Object>)");
    SignIn();
  }
  ~MauBinhCourse() override { ProcedureManager::leaveTable = nullptr; }

  void Until(const char* what, const std::function<bool()>& holds, double seconds = 60) {
    const auto patience = std::chrono::steady_clock::now() + 5s;  // a busy machine lets the line's thread wait
    for (double end = Now() + seconds; !holds() && (Now() < end || std::chrono::steady_clock::now() < patience);) {
      stage.Step();
    }
    ASSERT_TRUE(holds()) << what;
  }
  void SignIn() {
    SessionAgent& session = *BrovikCoreInspector::Instance()->connector.GetSession();
    bool isThere = false;
    auto connected = session.onConnectListeners.Add([&](SessionAgent&, bool ok) { isThere = ok; });
    session.Connect("127.0.0.1", portal.GamePort());
    Until("the connection", [&] { return isThere; });
    connected();
    isThere = false;
    auto authenticated =
        session.onAuthenticationListeners.Add([&](SessionAgent&, bool ok, const Payload&) { isThere = ok; });
    session.Authenticate(BrovikCoreInspector::Instance()->brovikUserSubID, std::to_string(account),
                         portal.Token(account));
    Until("the authentication", [&] { return isThere; });
    authenticated();
    Common::UserLoginInfo info;
    info.set_game_type(Common::TUVO);
    User().Login(Payload().Add(info), "TUVO:FREE-1", "");
    Until("the login", [&] { return User().IsLogind(); });
    Common::UserInfo me;
    me.set_user_id(std::to_string(account));
    me.set_plazio_id("G" + std::to_string(account));
    me.set_nickname("Minh Châu");
    MyInfo::Instance().SetUserInfo(me);
  }
  void OpenRoom(int type) {
    Common::EnterChannelToS channel;
    channel.set_channel_id("TUVO:FREE-1");
    User().Request(channel);
    Common::JoinRoomInfo wish;
    wish.set_seed_money(500);
    wish.set_room_type(type);
    wish.set_max_user(4);
    bool isSeated = false;
    auto created = User().onCreateRoomListeners.Add([&](auto&, bool ok, auto&, auto&) { isSeated = ok; });
    User().CreateRoom(Payload().Add(wish));
    Until("the room", [&] { return isSeated; });
    created();
    MBGameManager::isInitScene = false;
    stage.LoadScene(SceneNameTuvo);
  }
  static UserAgent& User() { return *Util::GetUser(); }
  Portal portal{
      {.clock = [] { return std::chrono::steady_clock::time_point(std::chrono::microseconds(int64_t(Now() * 1e6))); }}};
  int64_t account = portal.MakeAccount("Minh Châu");
  MauBinhFinger player{finger, [this](double seconds) { stage.Advance(Seconds(seconds)); }};
  int left = 0;
};

TEST_F(MauBinhCourse, AGuestPlaysTwoGamesAndLeaves) {
  OpenRoom(1);
  std::vector<Common::MBEndGameNoti> results;
  auto listening = User().AddListener<Common::MBEndGameNoti>([&](auto&, const auto& end) { results.push_back(end); });
  for (double end = Now() + 400; results.size() < 2 && Now() < end; stage.Advance(0.4s)) {
    if (player.CanPress("start")) player.Tap("start");
    if (player.IsOnTurn()) player.PlayTurn();
  }
  listening();
  ASSERT_EQ(results.size(), 2);
  for (const auto& game : results) {
    const auto& own =
        *std::ranges::find(game.playerresult(), "G" + std::to_string(account), &Common::MBPlayerResult::plazioid);
    EXPECT_TRUE(IsLegal(own.cardarrangement()));
  }
  stage.Advance(15s);
  Object& gold = *MBSeatManager::Instance()->GetMySeat()->object.FindBelow("gold");
  EXPECT_EQ(gold.Get<Label>()->text, ToMoneyString(portal.hall.accounts.Find(account)->gold));
  player.Tap("leave");
  Until("the lobby", [&] { return left == 1; });
  EXPECT_TRUE(portal.Errors().empty()) << portal.Errors()[0];
}

}  // namespace
}  // namespace plazio
