// The first screen of the all-in-one app, with a tile for each game. A tap on a tile downloads or updates the game,
// or enters its lobby.
#pragma once
#include "core/game_ids.h"
#include "lobby/mode_select.h"
#include "toolkit/indicator.h"
#include "widgets/dynamic_scroll_view.h"
#include "widgets/tap_limiter.h"

namespace plazio {

class AIOGameSelectMode;

class AIOGameItem : public Component {
 public:
  void SetGameType(AIOGameSelectMode& screen, GameType game);  // called once, for a new tile
  void SetPlayerCount(int64_t count);
  GameType GetGameType() const { return type_; }

 private:
  void OnBtnTile();     // a tap beside the visible button does the same as the button
  void OnSelectGame();  // enters the game's lobby
  void OnDownload();    // also called for an update
  void Download();      // starts the download, or shows the progress of one that is already running
  void UpdateProgress(float fraction);
  void FinishDownloadAsset(bool success);  // after a failure, offers to try again or asks for a newer app
  void UpdateButtons();                    // shows the download, update or play button, or the progress of a download

  GameType type_ = GameType::None;
  Ref<AIOGameSelectMode> gameSelectmode_;
  Ref<Sprite> card_, rim_;  // highlighted if the game was played last
  Ref<Sprite> background_;  // the game's own picture
  Ref<Sprite> progressSprite_;
  Ref<Label> caption_, playerCount_, progressLabel_;
  Ref<Object> progressBar_, btnDownload_, btnUpdate_, btnJoinGame_;  // at most one is visible
  Ref<Object> btnJoinLast_;  // replaces btnJoinGame_ for the game that was played last
  FIELDS(AIOGameItem, Component, OnBtnTile, OnSelectGame, OnDownload, card_, background_, rim_, progressSprite_,
         caption_, playerCount_, progressLabel_, progressBar_, btnDownload_, btnUpdate_, btnJoinGame_, btnJoinLast_)
};

class AIOGameSelectMode : public BaseDynamicScrollView, public IGameSelectMode {
 public:
  TapLimiter tapLimiter{0.69s};  // shared by all tiles
  void Show() override;          // makes the tiles and requests how many players each game has
  void Hide() override { BaseDynamicScrollView::Hide(); }  // also deletes the tiles
  void OnSelectGame(GameType game);                        // remembers the game as the last one and enters its lobby

 private:
  void ShowGameItem(GameType game);                                  // adds a tile
  void SetChannelList(const std::vector<AIOChannelData>& channels);  // shows only how many players each game has
  TemplateRef gameItem_;
  OptionalRef<Object> gamesWithoutLobby_;  // the last tile; its game opens in a popup, not in a lobby
  BusyIndicator loading_;                  // while the numbers of players load
  FIELDS(AIOGameSelectMode, BaseDynamicScrollView, gameItem_, gamesWithoutLobby_)
};

}  // namespace plazio
