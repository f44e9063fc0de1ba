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

void QuickPlaySetting::SetDefaultsOnce(GameType game) {
  const RoomOptions& options = GameOf(game).roomOptions;
  const bool wasInitialized = std::exchange(isInitialized, true);
  if (wasInitialized || !IsCardGame(game)) return;
  // In TienlenVS, quick play ignores this value. It is for Tienlen, to which the player may switch later.
  roomType = GameOf(BaseGameOf(game)).roomOptions.defaultRoomType;
  bettingRule = options.defaultBettingRule;
}

void QuickPlaySetting::KeepStakeOrSelectHighest(const std::vector<int64_t>& stakes) {
  if (stakes.empty()) return;
  const bool isOffered = stakeIndex < std::ssize(stakes) && stakes[stakeIndex] == stake;
  if (stake && isOffered) return;
  stakeIndex = static_cast<int>(stakes.size()) - 1;
  stake = stakes.back();  // the highest
}

// ---- channel ---------------------------------------------------------------------------------------
void LobbyRoomListUI::OnCreated() { quickPlaySetting->SetDefaultsOnce(GameModeManager::GetCurrentGameMode()); }

void LobbyRoomListUI::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyRoomListUI::RcvRoomList));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyRoomListUI::RcvRoomUpdate));
  ListenUntilInactive(filterButtons_->changed, &LobbyRoomListUI::ChangeRoomOptionFilter);
}

void LobbyRoomListUI::OnInactive() {
  roomItemList_.clear();
  rooms_->Clear();
}

void LobbyRoomListUI::SetInfo(const Common::EnterChannelToC& channel) {
  // After a reconnect, the player is still in the channel that the list shows.
  const bool isSameChannel =
      !roomItemList_.empty() && stakes_.channelType == channel.channel_type() && channelNo_ == channel.channel_no();
  channelNo_ = channel.channel_no();
  const auto& stakes = channel.seed_money_list();
  const auto& minGold = channel.room_create_limit_money_list();
  stakes_ = {.channelType = channel.channel_type(),
             .stakes = {stakes.begin(), stakes.end()},
             .minGoldToCreateRoom = {minGold.begin(), minGold.end()}};
  if (isSameChannel) {  // keep the filter and the scroll position
    Common::RoomListToC rooms;
    *rooms.mutable_channel_room_infos() = channel.channel_room_infos();
    return RcvRoomList(rooms);
  }
  roomItemList_.clear();
  for (auto& room : channel.channel_room_infos()) roomItemList_.push_back(ConvertRoomInfo(room));
  std::ranges::stable_sort(roomItemList_, {}, &RoomItemInfo::roomNo);
  filter_ = {};
  LocalizeText();
  quickPlaySetting->KeepStakeOrSelectHighest(stakes_.stakes);
  roomPlayers_->Hide();
  rooms_->InitTableView(roomItemList_);
  UpdateEmptyHints();
}

void LobbyRoomListUI::LocalizeText() {
  channelTop_->SetInfo(stakes_.channelType);
  filterButtons_->Reset(stakes_.stakes, filter_);
}

void LobbyChannelTopUI::OnCreated() {
  if (!IsCardGame(GameModeManager::GetCurrentGameMode())) Logger::Error("Ivalid gametype");
}

void LobbyChannelTopUI::SetInfo(int channelType) {
  const GameType game = GameModeManager::GetCurrentGameMode();
  const std::string_view legendTextKey = GameOf(game).roomListLegendTextKey;
  const bool hasLegend = !legendTextKey.empty();
  channelName_->text = GetString(ParseChannelType(channelType));
  channelName_->object.position.y = hasLegend ? 12 : 0;
  // In Xi to, a fourth filter button leaves less width for the name.
  channelName_->size = game == GameType::Xito ? Vec2{140, 60} : Vec2{212, 30};
  gameModeDesciription_->object.SetActive(hasLegend);
  gameModeDesciription_->text = Translate(legendTextKey);
}

void LobbyRoomListUI::ReqRoomList() { BrovikNetworkSender::Send(Common::RoomListToS()); }

// ---- updates of rooms ------------------------------------------------------------------------------
void LobbyRoomListUI::RcvRoomList(const Common::RoomListToC& list) {
  std::set<int> listedNumbers;
  for (auto& info : list.channel_room_infos()) {
    listedNumbers.insert(info.room_no());
    AddRoom(info);  // or updates the room
  }
  std::vector<int> removedNumbers;
  for (auto& room : roomItemList_) {
    if (!listedNumbers.contains(room.roomNo)) removedNumbers.push_back(room.roomNo);
  }
  for (int roomNo : removedNumbers) RemoveRoom(roomNo);
}

void LobbyRoomListUI::RcvRoomUpdate(const Common::RoomUpdateToC& update) {
  if (!update.has_lobby_room_infos()) return;
  Logger::Info("RcvRoomUpdate--->" + std::to_string(update.lobby_room_infos().room_no()));
  enum UpdateType { Added, Changed, Removed };  // the values of the protocol
  switch (update.type()) {
    case Added: return AddRoom(update.lobby_room_infos());
    case Changed: return UpdateRoom(update.lobby_room_infos());
    case Removed: return RemoveRoom(update.lobby_room_infos().room_no());
  }
}

void LobbyRoomListUI::AddRoom(const Common::ChannelRoomInfo& info) {
  if (FindRoom(info.room_no()) != roomItemList_.end()) return UpdateRoom(info);
  RoomItemInfo room = ConvertRoomInfo(info);
  roomItemList_.insert(std::ranges::lower_bound(roomItemList_, room.roomNo, {}, &RoomItemInfo::roomNo), room);
  if (IsFilterRoom(room)) rooms_->AddData(InsertionRow(info.room_no()), std::move(room));
  UpdateEmptyHints();
}

void LobbyRoomListUI::UpdateRoom(const Common::ChannelRoomInfo& info) {
  auto room = FindRoom(info.room_no());
  if (room == roomItemList_.end()) return;
  *room = ConvertRoomInfo(info);
  const int row = FindRow(info.room_no());
  if (row >= 0) rooms_->UpdateData(row, *room);
}

void LobbyRoomListUI::RemoveRoom(int roomNo) {
  auto room = FindRoom(roomNo);
  if (room == roomItemList_.end()) return;
  roomPlayers_->CheckHide(room->roomID);
  roomItemList_.erase(room);
  const int row = FindRow(roomNo);
  if (row >= 0) rooms_->RemoveData(row);
  UpdateEmptyHints();
}

std::vector<RoomItemInfo>::iterator LobbyRoomListUI::FindRoom(int roomNo) {
  auto room = std::ranges::lower_bound(roomItemList_, roomNo, {}, &RoomItemInfo::roomNo);
  return room != roomItemList_.end() && room->roomNo == roomNo ? room : roomItemList_.end();
}

int LobbyRoomListUI::InsertionRow(int roomNo) const {
  auto numberOf = [](const std::any& row) { return std::any_cast<const RoomItemInfo&>(row).roomNo; };
  auto& rows = rooms_->dataList;
  return static_cast<int>(std::ranges::lower_bound(rows, roomNo, {}, numberOf) - rows.begin());
}

int LobbyRoomListUI::FindRow(int roomNo) const {
  const int row = InsertionRow(roomNo);
  const bool isShown = row < std::ssize(rooms_->dataList) && rooms_->GetData<RoomItemInfo>(row).roomNo == roomNo;
  return isShown ? row : -1;
}

// ---- filter and buttons ----------------------------------------------------------------------------
bool LobbyRoomListUI::IsFilterRoom(const RoomItemInfo& room) const {
  return filter_.Passes(room, GameModeManager::GetCurrentGameMode(), stakes_.stakes);
}

void LobbyRoomListUI::ChangeRoomOptionFilter(const RoomFilter& filter) {
  filter_ = filter;
  std::vector<RoomItemInfo> matches;
  std::ranges::copy_if(roomItemList_, std::back_inserter(matches), [&](auto& room) { return IsFilterRoom(room); });
  roomPlayers_->Hide();
  rooms_->InitTableView(matches);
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

void LobbyRoomListUI::OnBtnRoomOptionSetting() { OpenRoomOptions(&PopupCreateRoom::ShowQuickPlayOptions); }

void LobbyRoomListUI::OpenRoomOptions(void (PopupCreateRoom::*fill)(const ChannelStakes&)) {
  if (!IsCardGame(GameModeManager::GetCurrentGameMode())) return Logger::Error("GameType is invalid");
  if (auto* popup = PopupUtil::ShowPopup<PopupCreateRoom>()) (popup->*fill)(stakes_);
}

void LobbyRoomListUI::OnBtnQuickPlay() {
  const int onlyTypeOfTienlenVS = GameOf(GameType::TienlenVS).roomOptions.defaultRoomType;
  const bool isOneAgainstOne = GameModeManager::GetCurrentGameMode() == GameType::TienlenVS;
  const int roomType = isOneAgainstOne ? onlyTypeOfTienlenVS : quickPlaySetting->roomType;
  LobbySceneManager::Instance()->ReqAutoJoinRoom(quickPlaySetting->stake, roomType, quickPlaySetting->bettingRule);
}

}  // namespace plazio
