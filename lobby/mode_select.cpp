#include "lobby/mode_select.h"

#include "core/popup_button.h"
#include "core/remote_config.h"
#include "lobby/lobby_scene.h"

namespace plazio {

COMPONENT(TienlenGameModeSelectUI)

void TienlenGameModeSelectUI::Show() {
  object.SetActive(true);
  const bool wasOneAgainstOne = LastChosenGame.Get() == GetChannelIDPrefix(GameType::TienlenVS);
  SetHighlighted(*tienlen_, !wasOneAgainstOne);
  SetHighlighted(*tienlen1vs1_, wasOneAgainstOne);
  SetChannelList({});
  loading_.Begin();
  auto onLoaded = WhileAlive([this](const std::vector<ChannelData>& channels) {
    loading_.End();
    SetChannelList(channels);
  });
  const std::string allGames;  // an empty prefix matches the channels of every game
  QuenvarConfigData::Instance().RefreshChannelList(allGames, onLoaded);
}

void TienlenGameModeSelectUI::LocalizeText() { SetChannelList(channels_); }

void TienlenGameModeSelectUI::SetHighlighted(Object& tile, bool isHighlighted) {
  using State = PopupButton::State;
  tile.FindDescendant("play")->Get<PopupButton>()->SetState(isHighlighted ? State::Select : State::Normal);
}

void TienlenGameModeSelectUI::SetChannelList(const std::vector<ChannelData>& channels) {
  channels_ = channels;
  auto showPlayerCount = [&](Object& tile, GameType game) {
    int playerCount = 0;
    for (auto& channel : channels) {
      if (FindGameType(channel.channelID) == game) playerCount += channel.lobbyUserCurrentCnt;
    }
    tile.FindDescendant("players")->Get<Label>()->text = Format(Translate("@Ui_PlayerCount"), playerCount);
  };
  showPlayerCount(*tienlen_, GameType::Tienlen);
  showPlayerCount(*tienlen1vs1_, GameType::TienlenVS);
}

void TienlenGameModeSelectUI::SetGameMode(GameType type) {
  LastChosenGame.Set(GetChannelIDPrefix(type));
  LobbySceneManager::Instance()->SetGameAndShowLobby(type);  // also hides this screen
}

}  // namespace plazio
