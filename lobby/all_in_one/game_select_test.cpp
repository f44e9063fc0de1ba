#include "lobby/all_in_one/game_select.h"

#include <future>

#include "core/popup_util.h"
#include "lobby/all_in_one/channel_carousel.h"
#include "lobby/all_in_one/testing.h"

namespace plazio {
namespace {

TEST_SCENE(GamesAreDownloadedAndStartedFromTheirTiles) {
  std::promise<void> end;  // Until it is set, the download server does not reply.
  TestWebServer files([over = end.get_future().share()](const TestRequest&) {
    over.wait();
    return TestWebServer::MakeResponse("", "404 Not Found");
  });
  ScriptedAllInOneServer lobby(*this, GameType::AIO, ScriptedLobbyServer::TestPlayer(), files.url);
  AllinOneAssetBundleManager& bundles = *lobby.bundles;
  const int latest = bundles.GetAssetBundleVersionFromGameType(GameType::Xito);
  bundles.SetCurrentLocalVersion(GameType::Xito, latest - 1);
  bundles.SetCurrentLocalVersion(GameType::Tienlen, latest);
  bundles.SetCurrentLocalVersion(GameType::Tuvo, latest);

  auto& games = *stage.Find("gameModeSelectUI").Get<AIOGameSelectMode>();
  games.Show();
  auto tile = [&](int index) -> Object& { return *games.itemList.at(index); };
  auto players = [&](int index) { return tile(index).FindDescendant("playerCount")->Get<Label>()->text; };
  auto shown = [&] {  // the visible buttons of each tile
    std::string all;
    for (auto& item : games.itemList) {
      for (const char* part : {"btnDownload", "btnUpdate", "btnJoinGame", "btnJoinLast", "progressBar"}) {
        if (item->FindDescendant(part)->IsActive()) all += part + std::string(" ");
      }
    }
    return all;
  };
  EXPECT_EQ(tile(0).SiblingIndex(), 0) << "the tile for other games comes after these";
  lobby.RunUntil([&] { return !players(3).empty(); });
  EXPECT_EQ(shown(), "btnUpdate btnJoinGame btnJoinGame btnDownload ");
  EXPECT_EQ(players(1), "1,309") << "players of the game for two are not counted";

  stage.Advance(1s);
  Step("get one", [&] { finger.Tap(*tile(3).FindDescendant("btnDownload")); });
  Step("get another, too soon", [&] { finger.Tap(*tile(0).FindDescendant("btnUpdate")); });
  EXPECT_FALSE(bundles.IsDownloading(GameType::Xito));
  games.Show();
  EXPECT_EQ(shown(), "btnUpdate btnJoinGame btnJoinGame progressBar ")
      << "the progress bar stays when the tiles are shown again";
  end.set_value();
  lobby.RunUntil([&] { return !bundles.IsDownloading(GameType::Kimbo); });
  EXPECT_EQ(shown(), "btnUpdate btnJoinGame btnJoinGame btnDownload ") << "the download has failed";
  stage.Advance(0.3s);
  PopupUtil::FindPopup<PopupMessage>()->Hide();

  lobby.RunUntil([&] { return !players(3).empty(); });  // Until then the screen takes no touch.
  stage.Advance(1s);
  Step("play", [&] { finger.Tap(*tile(1).FindDescendant("btnJoinGame")); });
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterLobbyReq>().game_type(), GetGameID(GameType::Tienlen));
  lobby.ReplyEnterLobby(GameType::AIO);
  EXPECT_EQ(shown(), "btnUpdate btnJoinLast btnJoinGame btnDownload ");
  lobby.RunUntil([&] { return players(3) != ""; });
  stage.Advance(1s);

  const Vec2 play = TestFinger::MiddleOf(*tile(1).FindDescendant("btnJoinLast")) + Vec2{40, 0};
  finger.Tap(play);
  lobby.ExpectMessage<Common::EnterLobbyReq>();
  lobby.ReplyEnterLobby(GameType::Tienlen);
  lobby.RunUntil([&] { return stage.SceneRoot().GetInChildren<AIOLobbyChannelItem>(); });
  finger.TapWithoutWaiting(play);
  EXPECT_TRUE(input.FindTouchable(play)->GetInParents<AIOLobbyChannelItem>());
  EXPECT_TRUE(stage.SceneRoot().GetInChildren<AIOLobbyChannelListUI>()->tapLimiter.Allow())
      << "the second tap was meant for the game's tile";
}

}  // namespace
}  // namespace plazio
