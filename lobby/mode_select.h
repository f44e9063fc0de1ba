// The choice between the two modes of Tien len: four players at a table, or one against one.
#pragma once
#include "core/game_ids.h"
#include "core/localizing.h"
#include "engine/engine.h"
#include "toolkit/config_records.h"
#include "toolkit/indicator.h"
#include "toolkit/preferences.h"

namespace plazio {

// ---- stored on the device
// The game or mode that the player last chose, as returned by GetChannelIDPrefix(), such as "tienlen".
inline constexpr TextSetting LastChosenGame{"Last_GameType"};
inline constexpr TextSetting LastChannelId{"Last_Channel"};  // the channel that the player entered last

class IGameSelectMode {  // the screen on which the player chooses a game, or a mode of Tien len
 public:
  virtual void Show() = 0;
  virtual void Hide() = 0;

 protected:
  ~IGameSelectMode() = default;
};

class TienlenGameModeSelectUI : public Component, public IGameSelectMode, public ILocalizeLanguageReceiver {
 public:
  void Show() override;  // also loads the number of players in each mode
  void Hide() override { object.SetActive(false); }
  void LocalizeText() override;

 private:
  void OnBtnTienlen() { SetGameMode(GameType::Tienlen); }
  void OnBtnTienlen1vs1() { SetGameMode(GameType::TienlenVS); }
  void SetGameMode(GameType type);  // stores the choice and shows the channels of this mode
  void SetChannelList(const std::vector<ChannelData>& channels);  // shows only how many players each mode has
  static void SetHighlighted(Object& tile, bool isHighlighted);
  BusyIndicator loading_;
  std::vector<ChannelData> channels_;  // of all games; empty while they load
  Ref<Object> tienlen_, tienlen1vs1_;  // each holds the label "players" and the button "play"
  FIELDS(TienlenGameModeSelectUI, Component, OnBtnTienlen, OnBtnTienlen1vs1, tienlen_, tienlen1vs1_)
};

}  // namespace plazio
