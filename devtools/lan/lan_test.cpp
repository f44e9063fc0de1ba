// The tests start a second program and play at one table with it. That program runs in real time, so the tests wait for
// it with WaitInRealTime.
#include <spawn.h>
#include <sys/wait.h>

#include <fstream>
#include <thread>

#include "core/testing.h"
#include "devtools/lan/server_search.h"
#include "devtools/lan/server_tools.h"
#include "devtools/tables/test_poker.h"

namespace plazio {
namespace {

// Returns a player's text in the form that labels store.
std::string EscapedForLabel(const char* text) { return PlayerText(text).EscapedForMarkup(); }

class OtherProgram {
 public:
  // Starts a program that opens this scene, and there starts or joins a table under this name.
  OtherProgram(const char* scene, const char* playerName) {
    const std::string folder = Storage::current->files.path + "/other";
    const std::string program = Packages::FindBundledPackagesFolder() + "/../bin/devtool";
    const std::string anyPort = "0", searchPort = std::to_string(LanLobbyClient::searchPort);
    std::vector<std::string> arguments{program, scene, playerName, "--folder", folder, "--ports", anyPort, searchPort};
    std::vector<char*> argv;
    for (auto& argument : arguments) argv.push_back(argument.data());
    argv.push_back(nullptr);
    setenv("SDL_VIDEODRIVER", "dummy", /*overwrite=*/1);
    setenv("SDL_AUDIODRIVER", "dummy", /*overwrite=*/1);
    EXPECT_EQ(posix_spawn(&process_, argv[0], /*fileActions=*/nullptr, /*attributes=*/nullptr, argv.data(), environ),
              0);
  }
  ~OtherProgram() { Kill(); }
  void Freeze() { kill(process_, SIGSTOP); }  // The program hangs, but its connection stays open.
  void Kill() {
    if (!process_) return;
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
    process_ = 0;
  }

 private:
  pid_t process_ = 0;
};

struct LanTest : SceneTest {
  LanTest() { LanLobbyClient::searchPort = DatagramSocket().Port(); }  // a free port

  void WaitInRealTime(const char* event, const std::function<bool()>& condition) {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + 30s;
    while (!condition() && Clock::now() < end) {
      std::this_thread::sleep_for(10ms);
      stage.Step(0.01s);
    }
    ASSERT_TRUE(condition()) << "did not happen within 30 seconds: " << event;
  }
  void OpenSceneAs(const char* scene, const char* name) {
    stage.LoadScene(scene);
    stage.RunFor(0.1s);
    if (auto server = ServerController::Instance()) server->serverTcpPort = 0;  // a free port
    finger.Tap(stage.Find("inputName"));
    TextInput::FocusedField()->InsertTypedText(name);
    stage.Step();
  }
  void StartServerAs(const char* playerName) {
    OpenSceneAs("LanServerScene", playerName);
    const auto& startButton = *stage.SceneRoot().GetInTree<PopupButton>();
    finger.Tap(startButton);
  }
  std::string LatestEventText() { return stage.Find("news").Get<Label>()->text; }
  size_t CountChildren(const char* parent) {  // 0 if there is no such object
    const Object* found = Stage::current->Find(parent);
    return found ? found->Children().size() : 0;
  }
};

constexpr size_t cardsPerPlayer = 5, playersAtTable = 2;

TEST_F(LanTest, APlayerPlaysUntilTheHostLeaves) {
  OtherProgram host("LanServerScene", "An");
  OpenSceneAs("LanClientScene", "Binh");
  auto listedTable = [&] { return stage.SceneRoot().GetInTree<HostListItem>(/*includeInactive=*/false); };
  WaitInRealTime("the table in the list", listedTable);
  SaveScreenshotIfRequested("test-lan-list");
  finger.Tap(*listedTable());
  WaitInRealTime("the deal", [&] { return CountChildren("ownHand") == cardsPerPlayer; });
  EXPECT_FALSE(stage.SceneRoot().GetInTree<ServerToolActivator>(/*includeInactive=*/false))
      << "a player who is not the host has the host's tools";
  WaitInRealTime("the revealed cards", [&] { return CountChildren("results") == playersAtTable; });
  EXPECT_TRUE(LatestEventText() == EscapedForLabel("An wins") || LatestEventText() == EscapedForLabel("Binh wins"))
      << LatestEventText();

  SaveScreenshotIfRequested("test-lan-round");
  host.Kill();
  WaitInRealTime("the return to the first scene", [&] { return stage.SceneName() == "LanClientScene"; });
  stage.Step();
  EXPECT_EQ(LatestEventText(), "Disconnected");
}

TEST_F(LanTest, AHostPlaysOnWhenOtherPlayersLeave) {
  stage.LoadScene("LanClientScene");  // A player who searched for other tables can still become a host.
  stage.RunFor(0.1s);
  StartServerAs("An");
  WaitInRealTime("the table", [&] { return stage.SceneName() == "Poker"; });

  OtherProgram player("LanClientScene", "Binh");
  WaitInRealTime("the revealed cards", [&] { return CountChildren("results") == playersAtTable; });
  EXPECT_EQ(stage.Find("players").Get<Label>()->text, EscapedForLabel("An, Binh"));

  player.Kill();
  WaitInRealTime("the text that the player has left",
                 [&] { return LatestEventText() == EscapedForLabel("Binh has left"); });
  EXPECT_EQ(stage.Find("players").Get<Label>()->text, EscapedForLabel("An"));
  SaveScreenshotIfRequested("test-lan-left");

  // Only the missing keep-alive messages show that the program of this player hangs.
  OtherProgram frozenPlayer("LanClientScene", "Chi");
  WaitInRealTime("a second hand", [&] {
    return LatestEventText() == EscapedForLabel("An wins") || LatestEventText() == EscapedForLabel("Chi wins");
  });
  frozenPlayer.Freeze();
  stage.RunFor(Seconds(LanNetwork::timeoutSeconds) + 2s);
  EXPECT_EQ(LatestEventText(), EscapedForLabel("Chi has left"));
}

TEST_F(LanTest, AHostNeedsAName) {
  ExpectError("username can not be null");
  StartServerAs("");
  EXPECT_FALSE(LanNetwork::Instance()->HasOwnServer());
}

TEST_F(LanTest, AHostCanOpenTheTestTable) {
  StartServerAs("An");
  WaitInRealTime("the table", [&] { return stage.SceneName() == "Poker"; });
  finger.Tap(*stage.SceneRoot().GetInTree<ServerToolActivator>()->object.GetInTree<Button>());
  RunUntil("the test table",
           [] { return TestPoker::TestTableController::Share()->View<TestTableView>()->IsVisible(); });
}

TEST_F(LanTest, ATableClosesWhenItsHostLeaves) {
  StartServerAs("An");
  WaitInRealTime("the table", [&] { return stage.SceneName() == "Poker"; });
  stage.LoadScene("MenuScene");
  stage.RunFor(0.1s);
  EXPECT_FALSE(LanNetwork::Instance()->HasOwnServer()) << "the table stayed open after its host left";
}

struct TestVehicle : Component, ShootingVehicle {
  void FireBullet() override { ++firedBullets; }
  int firedBullets = 0;
};

TEST_SCENE(TheFirstVehicleOfTheSceneFires) {
  auto& button = NewObject(stage.SceneRoot()).Add<CarUIController>();
  button.OnClickFire();  // there is no vehicle yet
  auto& first = NewObject(stage.SceneRoot()).Add<TestVehicle>();
  auto& second = NewObject(stage.SceneRoot()).Add<TestVehicle>();
  button.OnClickFire();
  EXPECT_EQ(first.firedBullets, 1);
  EXPECT_EQ(second.firedBullets, 0);
}

}  // namespace
}  // namespace plazio
