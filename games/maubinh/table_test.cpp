#include "core/money.h"
#include "games/maubinh/auto_player_testing.h"
#include "games/maubinh/scene_testing.h"
#include "portal/table_testing.h"

namespace plazio {
namespace {

struct MauBinhTableTest : ClientTableTest {
  // The help does not open by itself.
  MauBinhTableTest() : ClientTableTest(GameType::Tuvo) { MBGameManager::isInitScene = false; }

  MauBinhAutoPlayer player{finger, [this](double seconds) { stage.Advance(Seconds(seconds)); }};
};

TEST_F(MauBinhTableTest, AGuestPlaysTwoGamesAndLeaves) {
  OpenNewTable(static_cast<int>(TuvoRoomType::Normal));
  std::vector<Common::MBEndGameNoti> results;
  auto listening = User().AddListener<Common::MBEndGameNoti>([&](auto&, const auto& end) { results.push_back(end); });
  const double timeLimit = GameTime() + 400;
  while (results.size() < 2 && GameTime() < timeLimit) {
    player.ContinueGame();
    stage.Advance(0.4s);
  }
  listening.end();
  ASSERT_EQ(results.size(), 2);
  const std::string plazioId = "G" + std::to_string(account);  // of a guest
  for (const auto& game : results) {
    const auto& own = *std::ranges::find(game.playerresult(), plazioId, &Common::MBPlayerResult::plazioid);
    EXPECT_TRUE(IsLegal(own.cardarrangement()));
  }
  stage.Advance(15s);  // until the result is shown and the table is cleared
  Object& gold = *MBSeatManager::Instance()->GetMySeat()->object.FindDescendant("gold");
  EXPECT_EQ(gold.Get<Label>()->text, ToMoneyString(portal.GoldOf(account)));
  player.Tap("leave");
  RunUntil("the lobby", [&] { return tableExitCount == 1; });
  EXPECT_TRUE(portal.Errors().empty()) << portal.Errors()[0];
}

TEST_F(MauBinhTableTest, AnUnsentChatMessageSurvivesAReconnect) {
  Show("<ReconnectManager/>");
  OpenNewTable(static_cast<int>(TuvoRoomType::Normal));
  const auto isSeated = [] { return MBSeatManager::HasInstance() && MBSeatManager::Instance()->GetMySeat(); };
  RunUntil("the table", isSeated);
  finger.Tap(stage.Find("btnShowChat"));
  finger.Tap(stage.Find("input"));
  TextInput::FocusedField()->InsertTypedText("Chào");
  const auto reconnectToRoom = [&] {
    ReconnectManager::Instance()->onConnectResult(ConnectResult::ReconnectRoom);
    stage.Step();
    RunUntil("the table again", isSeated);
  };
  reconnectToRoom();
  ASSERT_TRUE(TextInput::FocusedField());
  TextInput::FocusedField()->InsertTypedText(" bạn");
  finger.Tap(stage.Find("btnShowChat"));
  reconnectToRoom();
  EXPECT_FALSE(stage.Find("chatArena").IsActive()) << "the chat opened again although the player had closed it";
  EXPECT_EQ(stage.Find("input").Get<TextInput>()->value, "Chào bạn");
}

}  // namespace
}  // namespace plazio
