#include "lobby/all_in_one/game_select.h"

#include "core/all_in_one.h"
#include "core/popup_util.h"
#include "lobby/all_in_one/testing.h"

namespace plazio {
namespace {

TEST_SCENE(GamesAreFetchedAndEnteredFromTheirTiles) {
  AllGamesOnline lobby(*this, GameType::AIO);
  auto& bundles = stage.Add<AllinOneAssetBundleManager>();
  AllinOneAssetBundleManager::UseAssetBundle = false;  // but for its content, this is the lobby of one game
  bundles.forceDownload = false;
  bundles.GetAssetBundleServer_HardCode();
  const int latest = bundles.GetAssetBundleVersionFromGameType(GameType::Xito);
  bundles.SetCurrentLocalVersion(GameType::Xito, latest - 1);
  bundles.SetCurrentLocalVersion(GameType::Tienlen, latest);
  bundles.SetCurrentLocalVersion(GameType::Tuvo, latest);

  auto& games = stage.Add<AIOGameSelectMode>();
  LocalizingStringManager::LocalizeGameObject(games.object);
  games.Show();
  auto tile = [&](int index) -> Object& { return *games.itemList.at(index); };
  auto players = [&](int index) { return tile(index).FindBelow("playerCount")->Get<Label>()->text; };
  auto shown = [&] {  // what can be done with each
    std::string all;
    for (auto& item : games.itemList) {
      for (const char* part : {"btnDownload", "btnUpdate", "btnJoinGame", "btnJoinLast", "progressBar"}) {
        if (item->FindBelow(part)->IsActive()) all += part + std::string(" ");
      }
    }
    return all;
  };
  lobby.Wait([&] { return !players(3).empty(); });
  EXPECT_EQ(shown(), "btnUpdate btnJoinGame btnJoinGame btnDownload ");
  EXPECT_EQ(players(1), "1,309") << "without those who play one against one";

  stage.Advance(1s);
  Step("play", [&] { finger.Tap(*tile(1).FindBelow("btnJoinGame")); });
  EXPECT_EQ(lobby.Read<Common::EnterLobbyReq>().game_type(), GetGameID(GameType::Tienlen));
  Step("get another, too soon", [&] { finger.Tap(*tile(3).FindBelow("btnDownload")); });
  EXPECT_FALSE(bundles.IsDownloading(GameType::Kimbo));
  stage.Advance(1s);
  Step("get another", [&] { finger.Tap(*tile(3).FindBelow("btnDownload")); });
  games.Show();
  EXPECT_EQ(shown(), "btnUpdate btnJoinLast btnJoinGame progressBar ") << "shown anew while it is on its way";
  lobby.Wait([&] { return !bundles.IsDownloading(GameType::Kimbo); });
  EXPECT_EQ(shown(), "btnUpdate btnJoinLast btnJoinGame btnDownload ") << "there is no such server";
  stage.Advance(0.3s);
  PopupUtil::FindPopup<PopupMessage>()->Hide();
  lobby.Wait([&] { return players(3) != ""; });
  stage.Advance(1s);
}

}  // namespace
}  // namespace plazio
