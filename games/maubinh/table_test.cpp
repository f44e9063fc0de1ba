#include "core/money.h"
#include "games/maubinh/auto_player_testing.h"
#include "games/maubinh/scene_testing.h"
#include "portal/table_testing.h"

namespace plazio {
namespace {

struct MauBinhTableTest : ClientTableTest {
  MauBinhTableTest() : ClientTableTest(GameType::Tuvo) {
    MBGameManager::isInitScene = false;  // otherwise, the help would open by itself
  }

  // Plays until this number of hands has ended, but no longer than 400 s. Returns their results.
  std::vector<Common::MBEndGameNoti> PlayHands(size_t count) {
    std::vector<Common::MBEndGameNoti> results;
    const ScopedSubscription listening =
        User().AddListener<Common::MBEndGameNoti>([&](auto&, const auto& end) { results.push_back(end); });
    const double timeLimit = GameTime() + 400;
    while (results.size() < count && GameTime() < timeLimit) {
      player.StartHandOrPlay();
      stage.RunFor(0.4s);
    }
    return results;
  }
  static bool IsSeated() { return MBSeatManager::HasInstance() && MBSeatManager::Instance()->GetMySeat(); }
  void SimulateReconnect() {
    ReconnectManager::Instance()->reconnectEnded(ConnectResult::ReconnectRoom);
    stage.Step();
    RunUntil("the table again", IsSeated);
  }

  MauBinhAutoPlayer player{finger, [this](Seconds seconds) { stage.RunFor(seconds); }};
};

TEST_F(MauBinhTableTest, AGuestPlaysTwoHandsAndLeaves) {
  OpenNewTable(static_cast<int>(TuvoRoomType::Normal));
  const auto results = PlayHands(2);
  ASSERT_EQ(results.size(), 2);
  const std::string plazioId = "G" + std::to_string(account);  // guests' ids begin with G
  for (const auto& result : results) {
    const auto& own = *std::ranges::find(result.playerresult(), plazioId, &Common::MBPlayerResult::plazioid);
    EXPECT_TRUE(IsLegal(own.cardarrangement()));
  }
  RunUntil("the table without cards", [&] { return !stage.SceneRoot().GetInTree<MBCardView>(); });
  Object& gold = *MBSeatManager::Instance()->GetMySeat()->object.FindDescendant("gold");
  EXPECT_EQ(gold.Get<Label>()->text, ToMoneyString(portal.GoldOf(account)));
  player.Tap("leave");
  RunUntil("the lobby", [&] { return tableExitCount == 1; });
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

TEST_F(MauBinhTableTest, AnUnsentChatMessageSurvivesAReconnect) {
  Show("<ReconnectManager/>");
  OpenNewTable(static_cast<int>(TuvoRoomType::Normal));
  RunUntil("the table", IsSeated);
  finger.Tap(stage.Find("btnShowChat"));
  finger.Tap(stage.Find("input"));
  TextInput::FocusedField()->InsertTypedText("Chào");
  SimulateReconnect();
  ASSERT_TRUE(TextInput::FocusedField());
  TextInput::FocusedField()->InsertTypedText(" bạn");
  finger.Tap(stage.Find("btnShowChat"));  // closes the chat
  SimulateReconnect();
  EXPECT_FALSE(stage.Find("chatArena").IsActive()) << "the chat opened again although the player had closed it";
  EXPECT_EQ(stage.Find("input").Get<TextInput>()->value, "Chào bạn");
}

}  // namespace
}  // namespace plazio
