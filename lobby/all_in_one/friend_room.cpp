#include "lobby/all_in_one/friend_room.h"

#include "core/game_mode.h"
#include "core/money.h"
#include "lobby/lobby_scene.h"
#include "session/tracking.h"
#include "widgets/combo_box.h"

namespace plazio {

COMPONENT(AllinOneChannelSettingPanel)

void AllinOneChannelSettingPanel::SetInfo(const ChannelData& channel) {
  channel_ = channel;
  const GameType game = GameModeManager::GetCurrentGameMode();
  const RoomOptions& options = GameOf(game).roomOptions;
  int roomType = options.defaultRoomType;
  if (game == GameType::Tuvo) roomType = int(TuvoRoomType::Normal);  // friends play without penalties by default
  FillForm(roomType, options.defaultBettingRule);
  ChangeStatke(0);  // the lowest stake
  FitHeightToRows();
}

int64_t AllinOneChannelSettingPanel::GetStake() const {
  return channel_.seedMoneyList.empty() ? 0 : channel_.seedMoneyList.at(currentStakeIndex_);
}

void AllinOneChannelSettingPanel::OnBtnStake() {
  std::vector<std::string> stakes;
  for (int stake : channel_.seedMoneyList) stakes.push_back(ToMoneyString(stake));
  if (stakes.empty()) return;
  PopupComboBox::Open(*stake_, *comboBoxArrow_, stakes, currentStakeIndex_, [this](int index) { ChangeStatke(index); });
}

void AllinOneChannelSettingPanel::ChangeStatke(int index) {
  currentStakeIndex_ = index;
  txtCurrentStatke_->text = ToMoneyString(GetStake());
}

// Requests a new room in the current channel.
static void CreateFriendRoom(int64_t stake, int roomType, int bettingRule) {
  const GameType game = GameModeManager::GetCurrentGameMode();
  const int seatCount = game == GameType::TienlenVS ? 2 : 8;  // the server lowers 8 to the game's maximum
  LobbySceneManager::Instance()->ReqCreateRoom(stake, roomType, bettingRule, seatCount, /*password=*/"");
  const std::string event = Format("JoinRoomFriend{0}--{1}", ToString(BaseGameOf(game)), stake);
  // "Success" only means that the request was sent.
  FacebookTrackingManager::LogCompleteJoinRoomEvent(event, "Success", /*isFriendChannel=*/true);
}

void AllinOneChannelSettingPanel::OnBtnOK() {
  const int64_t stake = GetStake();
  const int roomType = SelectedRoomType(), bettingRule = SelectedBettingRule();
  const std::string channelID = channel_.channelID;
  Hide();
  LobbySceneManager::Instance()->ReqEnterChannel(channelID,
                                                 [=](auto&) { CreateFriendRoom(stake, roomType, bettingRule); });
}

}  // namespace plazio
