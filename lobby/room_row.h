// A row of the room list, and the list of a room's players, which opens beside the row.
#pragma once
#include "core/localizing.h"
#include "core/popup_button.h"
#include "lobby/room_info.h"
#include "toolkit/escape_signal.h"
#include "widgets/infinite_list.h"
#include "widgets/profile_photo.h"

namespace plazio {

class LobbyRoomSeat : public Component {
 public:
  void ShowPlayer(const LobbyRoomPlayerInfo* player);  // shows a free seat if `player` is null

 private:
  Ref<ProfilePhotoComponent> photo_;
  Ref<Object> taken_, free_;
  Ref<Sprite> vipIcon_;
  FIELDS(LobbyRoomSeat, Component, photo_, taken_, free_, vipIcon_)
};

class LobbyRoomListItem : public InfiniteItem<RoomItemInfo>, public ILocalizeLanguageReceiver {
 public:
  void Set(const RoomItemInfo& room) override;
  void LocalizeText() override { Set(info_); }
  void OnActive() override;

 private:
  void OnBtnJoinRoom();        // if the room is locked, asks for its password first
  void OnBtnRoomPlayerInfo();  // opens the list of the room's players
  void ShowRoomType(GameType game);
  void UpdateVersusIcons(GameType game);
  void ShowSeats(float seatDistance);

  RoomItemInfo info_;
  Ref<Label> title_;  // the room's number
  Ref<Label> stake_;
  Ref<Label> roomType_;  // the symbol of the room's type
  Ref<Object> lock_, roomTypeIcon_;
  Ref<Object> discard_;                        // visible in Xi to rooms that play with a discard
  Ref<Sprite> availabilityIcon_, versusIcon_;  // only in one-against-one Tien len; show whether the room is full
  std::vector<Ref<LobbyRoomSeat>> seats_;
  Ref<PopupButton> join_;  // disabled while the room is full
  Ref<Button> players_;
  FIELDS(LobbyRoomListItem, InfiniteItemBehavior, title_, stake_, roomType_, discard_, lock_, roomTypeIcon_,
         availabilityIcon_, versusIcon_, seats_, join_, players_)
};

// The players of one room with their gold. All rows share this list.
class LobbyRoomPlayerListUI : public Component, public IEscapeSignalReceiver {
 public:
  static constexpr float ITEM_HEIGHT = 40, ITEM_GAP = 7;
  void Show(const RoomItemInfo& info, const Object& row);  // beside the room's row
  void Hide() { object.SetActive(false); }
  void CheckHide(const std::string& roomID);  // hides the list if it belongs to this room
  void OnReceiveEscape() override { Hide(); }

 private:
  std::string roomID_;
  Ref<Sprite> background_;
  Ref<Object> arrow_;               // points at the row
  std::vector<Ref<Object>> items_;  // each holds the labels "nickname" and "gold"
  FIELDS(LobbyRoomPlayerListUI, Component, Hide, background_, arrow_, items_)
};

}  // namespace plazio
