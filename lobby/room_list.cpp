#include "lobby/room_list.h"

#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/popup_util.h"
#include "lobby/lobby_scene.h"
#include "lobby/popup_create_room.h"
#include "lobby/room_row.h"
#include "session/network.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(LobbyRoomListUI)
COMPONENT(LobbyChannelTopUI)

void QuickPlaySetting::Initialize(GameType game) {
  const RoomOptions& form = GameOf(game).roomOptions;
  if (std::exchange(isInitialized, true) || form.seatChoices.empty()) return;
  roomType = game == GameType::TienlenVS ? 2 : form.defaultRoomType;
  bettingRule = form.defaultBettingRule;
}

void QuickPlaySetting::AdjustStakeTo(const std::vector<int64_t>& seedMoneys) {
  if (seedMoneys.empty()) return;
  const bool isOffered = stakeIndex < std::ssize(seedMoneys) && seedMoneys[stakeIndex] == stake;
  if (stake && isOffered) return;
  stakeIndex = static_cast<int>(seedMoneys.size()) - 1;
  stake = seedMoneys.back();
}

// ---- channel ---------------------------------------------------------------------------------------
void LobbyRoomListUI::OnCreated() { quickPlaySetting->Initialize(GameModeManager::GetCurrentGameMode()); }

void LobbyRoomListUI::OnActive() {
  Listen(ClientNetwork::AddHandler(this, &LobbyRoomListUI::RcvRoomList));
  Listen(ClientNetwork::AddHandler(this, &LobbyRoomListUI::RcvRoomUpdate));
  Listen(filterButtons_->changed, &LobbyRoomListUI::ChangeRoomOptionFilter);
}

void LobbyRoomListUI::OnInactive() {
  roomItemList_.clear();
  rooms_->Clear();
}

void LobbyRoomListUI::SetInfo(const Common::EnterChannelToC& channel) {
  const bool isBack = !roomItemList_.empty() && stakes_.channelType == channel.channel_type() &&
                      channelNo_ == channel.channel_no();  // after a lost connection
  channelNo_ = channel.channel_no();
  stakes_ = {channel.channel_type(),
             {channel.seed_money_list().begin(), channel.seed_money_list().end()},
             {channel.room_create_limit_money_list().begin(), channel.room_create_limit_money_list().end()}};
  if (isBack) {  // keep the filter and the scroll position
    Common::RoomListToC rooms;
    *rooms.mutable_channel_room_infos() = channel.channel_room_infos();
    return RcvRoomList(rooms);
  }
  roomItemList_.clear();
  for (auto& room : channel.channel_room_infos()) roomItemList_.push_back(ConvertRoomInfo(room));
  std::ranges::stable_sort(roomItemList_, {}, &RoomItemInfo::roomNo);
  filter_ = {};
  LocalizeText();
  quickPlaySetting->AdjustStakeTo(stakes_.stakes);
  roomPlayers_->Hide();
  rooms_->InitTableView(roomItemList_);
  UpdateEmptyHints();
}

void LobbyRoomListUI::LocalizeText() {
  channelTop_->SetInfo(stakes_.channelType);
  filterButtons_->Reset(stakes_.stakes, filter_);
}

void LobbyChannelTopUI::OnCreated() {
  if (GameOf(GameModeManager::GetCurrentGameMode()).roomOptions.seatChoices.empty()) Logger::Error("Ivalid gametype");
}

void LobbyChannelTopUI::SetInfo(int channelType) {
  const GameType game = GameModeManager::GetCurrentGameMode();
  const char* letters = GameOf(game).roomSymbolsTextKey;
  channelName_->text = GetString(ParseChannelType(channelType));
  channelName_->object.position.y = *letters ? 12 : 0;
  channelName_->size = game == GameType::Xito ? Vec2{140, 60} : Vec2{212, 30};  // Xi to has a fourth filter beside it
  gameModeDesciription_->object.SetActive(*letters);
  gameModeDesciription_->text = Translate(letters);
}

void LobbyRoomListUI::ReqRoomList() { BrovikNetworkSender::Send(Common::RoomListToS()); }

// ---- updates of rooms ------------------------------------------------------------------------------
void LobbyRoomListUI::RcvRoomList(const Common::RoomListToC& list) {
  std::vector<const Common::ChannelRoomInfo*> added;
  std::set<int> listed;
  for (auto& info : list.channel_room_infos()) {
    listed.insert(info.room_no());
    if (FindRoom(info.room_no()) == roomItemList_.end()) {
      added.push_back(&info);
    } else {
      UpdateRoom(info);
    }
  }
  for (auto* info : added) AddRoom(*info);
  std::vector<int> gone;
  for (auto& room : roomItemList_) {
    if (!listed.contains(room.roomNo)) gone.push_back(room.roomNo);
  }
  for (int roomNo : gone) RemoveRoom(roomNo);
}

void LobbyRoomListUI::RcvRoomUpdate(const Common::RoomUpdateToC& update) {
  if (!update.has_lobby_room_infos()) return;
  Logger::Info("RcvRoomUpdate--->" + std::to_string(update.lobby_room_infos().room_no()));
  switch (update.type()) {
    case 0: return AddRoom(update.lobby_room_infos());
    case 1: return UpdateRoom(update.lobby_room_infos());
    case 2: return RemoveRoom(update.lobby_room_infos().room_no());
  }
}

void LobbyRoomListUI::AddRoom(const Common::ChannelRoomInfo& info) {
  if (FindRoom(info.room_no()) != roomItemList_.end()) return UpdateRoom(info);
  RoomItemInfo room = ConvertRoomInfo(info);
  roomItemList_.insert(std::ranges::lower_bound(roomItemList_, room.roomNo, {}, &RoomItemInfo::roomNo), room);
  if (IsFilterRoom(room)) rooms_->AddData(InsertionRow(info.room_no()), std::move(room));
  UpdateEmptyHints();
}

// A visible room stays in the list even if it no longer passes the filter, so that no row moves under a finger.
void LobbyRoomListUI::UpdateRoom(const Common::ChannelRoomInfo& info) {
  auto room = FindRoom(info.room_no());
  if (room == roomItemList_.end()) return;
  *room = ConvertRoomInfo(info);
  if (int row = FindRow(info.room_no()); row >= 0) rooms_->UpdateData(row, *room);
}

void LobbyRoomListUI::RemoveRoom(int roomNo) {
  auto room = FindRoom(roomNo);
  if (room == roomItemList_.end()) return;
  roomPlayers_->CheckHide(room->roomID);
  roomItemList_.erase(room);
  if (int row = FindRow(roomNo); row >= 0) rooms_->RemoveData(row);
  UpdateEmptyHints();
}

std::vector<RoomItemInfo>::iterator LobbyRoomListUI::FindRoom(int roomNo) {
  auto room = std::ranges::lower_bound(roomItemList_, roomNo, {}, &RoomItemInfo::roomNo);
  return room != roomItemList_.end() && room->roomNo == roomNo ? room : roomItemList_.end();
}

int LobbyRoomListUI::InsertionRow(int roomNo) const {
  auto numberOf = [](const std::any& row) { return std::any_cast<const RoomItemInfo&>(row).roomNo; };
  auto& view = rooms_->dataList;
  return static_cast<int>(std::ranges::lower_bound(view, roomNo, {}, numberOf) - view.begin());
}

int LobbyRoomListUI::FindRow(int roomNo) const {
  const int row = InsertionRow(roomNo);
  const bool isThere = row < std::ssize(rooms_->dataList) && rooms_->GetData<RoomItemInfo>(row).roomNo == roomNo;
  return isThere ? row : -1;
}

// ---- filter and buttons ----------------------------------------------------------------------------
bool LobbyRoomListUI::IsFilterRoom(const RoomItemInfo& room) const {
  return filter_.Passes(room, GameModeManager::GetCurrentGameMode(), stakes_.stakes);
}

void LobbyRoomListUI::ChangeRoomOptionFilter(const RoomFilter& filter) {
  filter_ = filter;
  std::vector<RoomItemInfo> passing;
  std::ranges::copy_if(roomItemList_, std::back_inserter(passing), [&](auto& room) { return IsFilterRoom(room); });
  roomPlayers_->Hide();
  rooms_->InitTableView(passing);
  UpdateEmptyHints();
}

void LobbyRoomListUI::ResetFilter() {
  filterButtons_->Reset(stakes_.stakes, {});
  ChangeRoomOptionFilter({});
}

void LobbyRoomListUI::UpdateEmptyHints() {
  noMatchHint_->SetActive(rooms_->dataList.empty() && !roomItemList_.empty());
  noRoomsHint_->SetActive(roomItemList_.empty());
}

void LobbyRoomListUI::OnBtnCreateRoom() { OpenRoomOptions(&PopupCreateRoom::SetPopupInfo); }

void LobbyRoomListUI::OnBtnRoomOptionSetting() { OpenRoomOptions(&PopupCreateRoom::SetQuickPlayInfo); }

void LobbyRoomListUI::OpenRoomOptions(void (PopupCreateRoom::*fill)(const ChannelStakes&)) {
  if (GameOf(GameModeManager::GetCurrentGameMode()).roomOptions.seatChoices.empty())
    return Logger::Error("GameType is invalid");
  if (auto* popup = PopupUtil::ShowPopup<PopupCreateRoom>()) (popup->*fill)(stakes_);
}

void LobbyRoomListUI::OnBtnQuickPlay() {
  const int roomType = GameModeManager::GetCurrentGameMode() == GameType::TienlenVS ? 3 : quickPlaySetting->roomType;
  LobbySceneManager::Instance()->ReqAutoJoinRoom(quickPlaySetting->stake, roomType, quickPlaySetting->bettingRule);
}

}  // namespace plazio
