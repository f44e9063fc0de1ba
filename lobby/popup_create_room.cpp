#include "lobby/popup_create_room.h"

#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "lobby/lobby_scene.h"
#include "widgets/combo_box.h"

namespace plazio {

COMPONENT(PopupCreateRoom)

// Returns the index of the highest stake for which the player's gold is enough to create a room. If there is none,
// returns 0.
static int HighestAffordableStakeIndex(const ChannelStakes& channel) {
  const int64_t gold = MyInfo::Instance().GameMoney();
  const size_t count = std::min(channel.stakes.size(), channel.minGoldToCreateRoom.size());
  for (size_t i = count; i-- > 0;) {
    if (channel.minGoldToCreateRoom[i] <= gold) return static_cast<int>(i);
  }
  return 0;
}

// ---- opening ---------------------------------------------------------------------------------------
void PopupCreateRoom::SetPopupInfo(const ChannelStakes& channel) {
  const GameType game = GameModeManager::GetCurrentGameMode();
  const RoomOptions& options = GameOf(game).roomOptions;
  const bool isForBeginners = game == GameType::Xito && channel.channelType == int(ChannelType::Street);
  constexpr int lowestStakeIndex = 0;
  const int stakeIndex = isForBeginners ? lowestStakeIndex : HighestAffordableStakeIndex(channel);
  ShowOptions(channel, stakeIndex, options.defaultRoomType, options.defaultBettingRule);
}

void PopupCreateRoom::ShowQuickPlayOptions(const ChannelStakes& channel) {
  isCreateRoom_ = false;
  title_->text = Translate("@PopupQuickPlaySetting_Title");
  btnOK_->ChangeButtonText(Translate("@Ui_Ok"));
  ShowOptions(channel, quickPlaySetting->stakeIndex, quickPlaySetting->roomType, quickPlaySetting->bettingRule);
}

void PopupCreateRoom::ShowOptions(const ChannelStakes& channel, int stakeIndex, int roomType, int bettingRule) {
  channel_ = channel;
  FillForm(roomType, bettingRule);
  gameTypeButtons_->RegisterCallback([this](int index) { ChangeGameType(index); });
  std::vector<std::string> texts;
  for (int64_t stake : channel.stakes) texts.push_back(ToMoneyString(stake));
  SetChoices(*seedMoneyButtons_, texts);
  seedMoneyButtons_->OnBtnClick(stakeIndex);

  seatRow_->SetActive(isCreateRoom_ && roomOptions_.seatChoices.size() > 1);
  ChangeMaxUser(0);  // the highest number of seats
  UpdateHint();
  const float heightWithoutRows = tipText_->text.empty() ? 264 : 312;  // the hint needs more space
  FitHeightToRows(heightWithoutRows);
}

void PopupCreateRoom::UpdateHint() {
  const GameType game = GameModeManager::GetCurrentGameMode();
  tipText_->text = "";
  if (game == GameType::Xito) {
    const bool isForBeginners = channel_.channelType == int(ChannelType::Street);
    const std::string channelPart = isForBeginners ? "1_" : "2_";
    // The discard rule changes the room type, but not its kind.
    const bool hasSevenCards = roomOptions_.FindKind(SelectedRoomType())->type == sevenCardRoom;
    const std::string cardsPart = hasSevenCards ? "2" : "1";
    tipText_->text = Translate("@PopupQuickPlaySetting_Tip_" + channelPart + cardsPart);
  } else if (isCreateRoom_ && BaseGameOf(game) == GameType::Tienlen && !channel_.minGoldToCreateRoom.empty()) {
    tipText_->text =
        Format(Translate("@PopupCreateRoom_Tienlen_Tip2"), ToMoneyString(channel_.minGoldToCreateRoom.front()),
               GetString(ParseChannelType(channel_.channelType)));
  }
}

// ---- choosing --------------------------------------------------------------------------------------
void PopupCreateRoom::ChangeGameType(int index) {
  const bool hasTooFewSeats = roomOptions_.seatChoices[maxUserIndex_] < roomOptions_.kinds.at(index).usualMinSeats;
  if (hasTooFewSeats) ChangeMaxUser(0);  // the highest number of seats
  UpdateHint();
}

void PopupCreateRoom::OnBtnMaxUser() {
  const RoomKind* kind = roomOptions_.FindKind(SelectedRoomType());
  const bool hasMinimum = kind && !roomOptions_.allowsSeatCountBelowUsualMin;
  // The highest number comes first in seatChoices. Leaving out low numbers does not change the index of the others.
  std::vector<std::string> texts;
  for (int seatCount : roomOptions_.seatChoices) {
    if (!hasMinimum || seatCount >= kind->usualMinSeats) texts.push_back(std::to_string(seatCount));
  }
  PopupComboBox::Open(*maxUser_, *comboBoxArrow_, texts, maxUserIndex_, [this](int index) { ChangeMaxUser(index); });
}

void PopupCreateRoom::ChangeMaxUser(int index) {
  maxUserIndex_ = index;
  if (!roomOptions_.seatChoices.empty()) maxUserText_->text = std::to_string(roomOptions_.seatChoices.at(index));
}

void PopupCreateRoom::OnBtnOK() {
  const int index = seedMoneyButtons_->GetSelectIndex(), roomType = SelectedRoomType();
  const int bettingRule = SelectedBettingRule();
  const std::string password = input_->value;
  Hide();
  if (index < 0 || index >= std::ssize(channel_.stakes)) return;  // the channel has no stakes
  const int64_t stake = channel_.stakes[index];
  if (isCreateRoom_) {
    return LobbySceneManager::Instance()->ReqCreateRoom(stake, roomType, bettingRule,
                                                        roomOptions_.seatChoices.at(maxUserIndex_), password);
  }
  quickPlaySetting->stakeIndex = index;
  quickPlaySetting->stake = stake;
  if (!roomOptions_.kinds.empty()) quickPlaySetting->roomType = roomType;
  if (roomOptions_.hasBettingRule) quickPlaySetting->bettingRule = bettingRule;
}

}  // namespace plazio
