#include "lobby/all_in_one/game_select.h"

#include <future>

#include "core/popup_util.h"
#include "lobby/all_in_one/channel_carousel.h"
#include "lobby/all_in_one/testing.h"

namespace plazio {
namespace {

TEST_SCENE(GamesAreDownloadedAndStartedFromTheirTiles) {
  std::promise<void> allowReply;  // until it is set, the download server does not reply
  TestWebServer files([isReplyAllowed = allowReply.get_future().share()](const TestRequest&) {
    isReplyAllowed.wait();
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
  auto tile = [&](GameType game) -> Object& {
    for (auto& item : games.itemList) {
      if (item->Get<AIOGameItem>()->GetGameType() == game) return *item;
    }
    throw std::runtime_error("no tile for " + ToString(game));
  };
  auto playerCount = [&](GameType game) { return tile(game).FindDescendant("playerCount")->Get<Label>()->text; };
  auto waitForPlayerCounts = [&] {  // until they arrive, the busy overlay covers the tiles
    lobby.RunUntil([&] { return !playerCount(GameType::Kimbo).empty(); });
  };
  auto visibleButtons = [&] {  // one for each tile: Xi to, Tien len, Mau binh, rummy
    std::string names;
    for (auto& item : games.itemList) {
      for (const char* part : {"btnDownload", "btnUpdate", "btnJoinGame", "btnJoinLast", "progressBar"}) {
        if (item->FindDescendant(part)->IsActive()) names += part + std::string(" ");
      }
    }
    return names;
  };
  EXPECT_EQ(tile(GameType::Xito).SiblingIndex(), 0) << "the tile for other games comes after these";
  waitForPlayerCounts();
  EXPECT_EQ(visibleButtons(), "btnUpdate btnJoinGame btnJoinGame btnDownload ");
  EXPECT_EQ(playerCount(GameType::Tienlen), "1,309") << "players of the game for two are not counted";

  stage.Advance(1s);
  Step("download a game", [&] { finger.Tap(*tile(GameType::Kimbo).FindDescendant("btnDownload")); });
  Step("update another one too soon", [&] { finger.Tap(*tile(GameType::Xito).FindDescendant("btnUpdate")); });
  EXPECT_FALSE(bundles.IsDownloading(GameType::Xito));
  games.Show();
  EXPECT_EQ(visibleButtons(), "btnUpdate btnJoinGame btnJoinGame progressBar ")
      << "the progress bar stays when the tiles are shown again";
  allowReply.set_value();
  lobby.RunUntil([&] { return !bundles.IsDownloading(GameType::Kimbo); });
  EXPECT_EQ(visibleButtons(), "btnUpdate btnJoinGame btnJoinGame btnDownload ") << "the download has failed";
  stage.Advance(0.3s);
  PopupUtil::FindPopup<PopupMessage>()->Hide();

  waitForPlayerCounts();
  stage.Advance(1s);
  Step("play a game", [&] { finger.Tap(*tile(GameType::Tienlen).FindDescendant("btnJoinGame")); });
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterLobbyReq>().game_type(), GetGameID(GameType::Tienlen));
  lobby.ReplyEnterLobby(GameType::AIO);  // shows the tiles again
  EXPECT_EQ(visibleButtons(), "btnUpdate btnJoinLast btnJoinGame btnDownload ");
  waitForPlayerCounts();
  stage.Advance(1s);

  // A place on the button where a channel's card will be when the game's lobby has opened.
  const Vec2 position = TestFinger::MiddleOf(*tile(GameType::Tienlen).FindDescendant("btnJoinLast")) + Vec2{40, 0};
  finger.Tap(position);
  lobby.ExpectMessage<Common::EnterLobbyReq>();
  lobby.ReplyEnterLobby(GameType::Tienlen);
  lobby.RunUntil([&] { return stage.SceneRoot().GetInTree<AIOLobbyChannelItem>(); });
  finger.TapWithoutWaiting(position);
  EXPECT_TRUE(input.FindTopmostTouchable(position)->GetInSelfOrAncestors<AIOLobbyChannelItem>());
  EXPECT_TRUE(stage.SceneRoot().GetInTree<AIOLobbyChannelListUI>()->tapLimiter.Allow())
      << "the second tap was aimed at the game's tile, so it must not enter the channel that is there now";
}

}  // namespace
}  // namespace plazio
