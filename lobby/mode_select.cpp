#include "lobby/mode_select.h"

#include "core/localizing.h"
#include "core/remote_config.h"
#include "lobby/lobby_scene.h"

namespace plazio {

COMPONENT(TienlenGameModeSelectUI)

void TienlenGameModeSelectUI::OnActive() {
  Listen(tienlen_->FindBelow("play")->Get<Button>()->clicked, &TienlenGameModeSelectUI::OnBtnTienlen);
  Listen(tienlen1vs1_->FindBelow("play")->Get<Button>()->clicked, &TienlenGameModeSelectUI::OnBtnTienlen1vs1);
}

void TienlenGameModeSelectUI::Show() {
  object.SetActive(true);
  SetChannelList({});
  QuenvarConfigData::Instance().RefreshChannelList("", [self = Ref(*this)](const std::vector<ChannelData>& channels) {
    if (self) self->SetChannelList(channels);
  });
}

void TienlenGameModeSelectUI::SetChannelList(const std::vector<ChannelData>& channels) {
  auto count = [&](Object& tile, GameType game) {
    int players = 0;
    for (auto& channel : channels) {
      if (FindGameType(channel.channelID) == game) players += channel.lobbyUserCurrentCnt;
    }
    tile.FindBelow("players")->Get<Label>()->text = Format(Translate("@Ui_PlayerCount"), players);
  };
  count(*tienlen_, GameType::Tienlen);
  count(*tienlen1vs1_, GameType::TienlenVS);
}

void TienlenGameModeSelectUI::SetGameMode(GameType type) {
  LobbySceneManager::Instance()->ChangeGame(type);  // which hides this
}

}  // namespace plazio
