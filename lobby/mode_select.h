// The two ways to play Tien len, four at a table or one against one, and how many players each has.
#pragma once
#include "core/game_ids.h"
#include "engine/engine.h"
#include "toolkit/config_records.h"

namespace plazio {

class TienlenGameModeSelectUI : public Component {
 public:
  void Show();
  void Hide() { object.SetActive(false); }
  void OnActive() override;

 private:
  void OnBtnTienlen() { SetGameMode(GameType::Tienlen); }
  void OnBtnTienlen1vs1() { SetGameMode(GameType::TienlenVS); }
  void SetGameMode(GameType type);
  void SetChannelList(const std::vector<ChannelData>& channels);
  Ref<Object> tienlen_, tienlen1vs1_;  // each holds the label "players" and the button "play"
  FIELDS(TienlenGameModeSelectUI, Component, tienlen_, tienlen1vs1_)
};

}  // namespace plazio
