#include "lobby/room_row.h"

#include "core/game_mode.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "lobby/lobby_scene.h"
#include "lobby/popup_join_room_password.h"
#include "toolkit/logger.h"
#include "widgets/vip_icon.h"

namespace plazio {

COMPONENT(LobbyRoomSeat)
COMPONENT(LobbyRoomListItem)
COMPONENT(LobbyRoomPlayerListUI)

void LobbyRoomSeat::ShowPlayer(const LobbyRoomPlayerInfo* player) {
  taken_->SetActive(player);
  free_->SetActive(!player);
  if (!player) return;
  photo_->SetInfo(player->photo);
  LobbyVIP::SetImgVip(vipIcon_.Get(), player->vipType);
}

// ---- row -------------------------------------------------------------------------------------------
void LobbyRoomListItem::OnActive() {
  ListenUntilInactive(join_->clicked, &LobbyRoomListItem::OnBtnJoinRoom);
  ListenUntilInactive(players_->clicked, &LobbyRoomListItem::OnBtnRoomPlayerInfo);
}

static float SeatDistance(GameType game, int seatCount) {
  if (game == GameType::TienlenVS) return 132;  // leaves space for the icon between the two players
  return seatCount > 4 ? 54 : 66;
}

void LobbyRoomListItem::Set(const RoomItemInfo& room) {
  const GameType game = GameModeManager::GetCurrentGameMode();
  info_ = room;
  title_->text = std::to_string(room.roomNo);
  stake_->text = ToMoneyString(room.seedMoney);
  lock_->SetActive(room.isLocked);
  ShowRoomType(game);
  UpdateVersusIcons(game);
  ShowSeats(SeatDistance(game, room.maxPlayer));
  join_->Enable(std::ssize(room.playerInfos) < room.maxPlayer);
}

void LobbyRoomListItem::ShowRoomType(GameType game) {
  const bool isXito = game == GameType::Xito;
  if (isXito) Logger::Info("xito filter " + std::to_string(info_.roomType));
  if (auto* kind = GameOf(game).roomOptions.FindKind(info_.roomType)) roomType_->text = kind->listSymbol;
  const bool hasDiscard = isXito && info_.IsDiscardMode();
  discard_->SetActive(hasDiscard);
  stake_->object.position.y = hasDiscard ? 11 : 0;  // the text about the discard is below the stake
  roomTypeIcon_->SetActive(game != GameType::TienlenVS);
}

void LobbyRoomListItem::UpdateVersusIcons(GameType game) {
  const bool isOneAgainstOne = game == GameType::TienlenVS;
  const bool isFull = std::ssize(info_.playerInfos) >= info_.maxPlayer;
  availabilityIcon_->object.SetActive(isOneAgainstOne);
  availabilityIcon_->picture = isFull ? "Icon_Unavailable" : "Icon_Available";
  versusIcon_->object.SetActive(isOneAgainstOne);
  versusIcon_->picture = isFull ? "Icon_VS_On" : "Icon_VS_Off";
}

void LobbyRoomListItem::ShowSeats(float seatDistance) {
  for (size_t i = 0; i < seats_.size(); ++i) {
    const bool isTaken = i < info_.playerInfos.size();
    seats_[i]->object.SetActive(isTaken || static_cast<int>(i) < info_.maxPlayer);
    seats_[i]->object.position.x = static_cast<float>(i) * seatDistance;
    seats_[i]->ShowPlayer(isTaken ? &info_.playerInfos[i] : nullptr);
  }
}

void LobbyRoomListItem::OnBtnJoinRoom() {
  if (!info_.isLocked) return LobbySceneManager::Instance()->ReqJoinRoom(info_.roomID, /*password=*/"");
  if (auto* popup = PopupUtil::ShowPopup<PopupJoinRoomPassword>()) popup->SetPopupInfo(info_);
}

void LobbyRoomListItem::OnBtnRoomPlayerInfo() {
  // All rows share one list.
  Stage::current->ForEach<LobbyRoomPlayerListUI>([&](LobbyRoomPlayerListUI& list) { list.Show(info_, object); },
                                                 /*includeInactive=*/true);
}

// ---- players of a room -----------------------------------------------------------------------------
void LobbyRoomPlayerListUI::Show(const RoomItemInfo& info, const Object& row) {
  constexpr float margin = 25;  // the sum of the space above and below the players
  // In world units, unlike the sizes here. For rows at this height or below, the list opens upwards.
  constexpr float highestWorldYToOpenUpwards = -0.35f;
  roomID_ = info.roomID;
  for (size_t i = 0; i < items_.size(); ++i) {
    const bool isUsed = i < info.playerInfos.size();
    items_[i]->SetActive(isUsed);
    if (!isUsed) continue;
    items_[i]->FindDescendant("nickname")->Get<Label>()->text = info.playerInfos[i].nickname.EscapedForMarkup();
    items_[i]->FindDescendant("gold")->Get<Label>()->text = ToMoneyString(info.playerInfos[i].money);
  }
  background_->size.y = static_cast<float>(info.playerInfos.size()) * (ITEM_HEIGHT + ITEM_GAP) + margin;
  const float rowWorldY = row.WorldPosition().y;
  const float halfRowHeight = MainWidgetInTree(row)->Extent().y / 2;
  object.SetWorldPosition({object.WorldPosition().x, rowWorldY});
  // The position of the list is that of its upper edge, which is level with the row's upper edge. If the list opens
  // upwards, the lower edges are level instead.
  const bool opensUpwards = rowWorldY <= highestWorldYToOpenUpwards;
  const float upperEdge = opensUpwards ? background_->size.y - halfRowHeight : halfRowHeight;  // above the row's centre
  object.position.y += upperEdge;
  arrow_->position.y = -upperEdge;
  object.SetActive(true);
}

void LobbyRoomPlayerListUI::CheckHide(const std::string& roomID) {
  if (roomID == roomID_ && IsActive()) Hide();
}

}  // namespace plazio
