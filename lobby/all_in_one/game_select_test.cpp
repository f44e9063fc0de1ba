#include "lobby/all_in_one/game_select.h"

#include <future>

#include "core/popup_util.h"
#include "lobby/all_in_one/channel_carousel.h"
#include "lobby/all_in_one/testing.h"

namespace plazio {
namespace {

// Shows the tiles of all games. Xi to needs an update, Tien len and Mau binh are ready, and rummy is not downloaded.
struct GameSelectLobby : ScriptedAllInOneServer {
  explicit GameSelectLobby(SceneTest& test, const std::string& bundleUrl = urlWithoutServer)
      : ScriptedAllInOneServer(test, GameType::AIO, TestPlayer(), bundleUrl),
        games(*test.stage.Find("gameModeSelectUI").Get<AIOGameSelectMode>()) {
    const int latest = bundles->GetAssetBundleVersionFromGameType(GameType::Xito);
    bundles->SetCurrentLocalVersion(GameType::Xito, latest - 1);
    bundles->SetCurrentLocalVersion(GameType::Tienlen, latest);
    bundles->SetCurrentLocalVersion(GameType::Tuvo, latest);
    games.Show();
    RunUntil([&] { return !PlayerCount(GameType::Kimbo).empty(); });  // until then, the busy overlay covers the tiles
    test.stage.RunFor(playerReactionTime);
  }
  Object& Tile(GameType game) {
    for (auto& item : games.itemList) {
      if (item->Get<AIOGameItem>()->GetGameType() == game) return *item;
    }
    throw std::runtime_error("no tile for " + ToString(game));
  }
  std::string PlayerCount(GameType game) { return Tile(game).FindDescendant("playerCount")->Get<Label>()->text; }
  std::string VisibleButtons() {  // one for each tile: Xi to, Tien len, Mau binh, rummy
    std::string names;
    for (auto& item : games.itemList) {
      for (const char* part : {"btnDownload", "btnUpdate", "btnJoinGame", "btnJoinLast", "progressBar"}) {
        if (item->FindDescendant(part)->IsActive()) names += part + std::string(" ");
      }
    }
    return names;
  }
  AIOGameSelectMode& games;
};

TEST_SCENE(EachTileOffersWhatItsGameNeeds) {
  GameSelectLobby lobby(*this);
  EXPECT_EQ(lobby.VisibleButtons(), "btnUpdate btnJoinGame btnJoinGame btnDownload ");
}

TEST_SCENE(GamesWithoutALobbyComeAfterAllTiles) {
  GameSelectLobby lobby(*this);
  EXPECT_EQ(stage.Find("gamesWithoutLobby").SiblingIndex(), std::ssize(lobby.games.itemList));
}

TEST_SCENE(ATileShowsTheNumberOfPlayers) {
  GameSelectLobby lobby(*this);
  // The sum of the game's channels in ScriptedAllInOneServer::ConfigJson().
  EXPECT_EQ(lobby.PlayerCount(GameType::Tienlen), "1,309") << "players of two-player Tien len were counted";
}

TEST_SCENE(TheGamePlayedLastHasItsOwnButton) {
  GameSelectLobby lobby(*this);
  Step("play a game", [&] { finger.Tap(*lobby.Tile(GameType::Tienlen).FindDescendant("btnJoinGame")); });
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterLobbyReq>().game_type(), GetGameID(GameType::Tienlen));
  lobby.ReplyEnterLobby(GameType::AIO);  // shows the tiles again
  EXPECT_EQ(lobby.VisibleButtons(), "btnUpdate btnJoinLast btnJoinGame btnDownload ");
}

TEST_SCENE(NewTilesShowARunningDownloadUntilItFails) {
  std::promise<void> allowReply;  // until it is set, the download server does not reply
  TestWebServer files([replyAllowed = allowReply.get_future().share()](const TestRequest&) {
    replyAllowed.wait();
    return TestWebServer::MakeResponse("", "404 Not Found");
  });
  GameSelectLobby lobby(*this, files.url);
  const AllinOneAssetBundleManager& bundles = *lobby.bundles;
  Step("download a game", [&] { finger.Tap(*lobby.Tile(GameType::Kimbo).FindDescendant("btnDownload")); });
  Step("tap another button too soon", [&] { finger.Tap(*lobby.Tile(GameType::Xito).FindDescendant("btnUpdate")); });
  EXPECT_FALSE(bundles.IsDownloading(GameType::Xito)) << "the second tap was not ignored";
  lobby.games.Show();
  EXPECT_EQ(lobby.VisibleButtons(), "btnUpdate btnJoinGame btnJoinGame progressBar ");
  allowReply.set_value();
  lobby.RunUntil([&] { return !bundles.IsDownloading(GameType::Kimbo); });
  EXPECT_EQ(lobby.VisibleButtons(), "btnUpdate btnJoinGame btnJoinGame btnDownload ")
      << "the game can't be downloaded again after a failure";
  stage.RunFor(popupTime);
  PopupUtil::FindPopup<PopupMessage>()->Hide();
}

TEST_SCENE(ASecondTapOnAGameDoesNotEnterAChannel) {
  GameSelectLobby lobby(*this);
  // A point on the button where a channel's card appears when the game's lobby opens.
  const Vec2 position =
      TestFinger::CentreOf(*lobby.Tile(GameType::Tienlen).FindDescendant("btnJoinGame")) + Vec2{40, 0};
  finger.Tap(position);
  lobby.ExpectNextMessage<Common::EnterLobbyReq>();
  lobby.ReplyEnterLobby(GameType::Tienlen);
  lobby.RunUntil([&] { return stage.SceneRoot().GetInTree<AIOLobbyChannelItem>(); });
  finger.TapImmediately(position);
  EXPECT_TRUE(input.FindTopmostTouchable(position)->GetInSelfOrAncestors<AIOLobbyChannelItem>());
  // After a tap that enters a channel, the limiter would not allow the next tap yet.
  EXPECT_TRUE(stage.SceneRoot().GetInTree<AIOLobbyChannelListUI>()->tapLimiter.Allow())
      << "the second tap entered the channel that appeared under the finger";
}

}  // namespace
}  // namespace plazio
