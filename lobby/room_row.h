// A row of the room list, and the list of a room's players, which opens beside the row.
#pragma once
#include "core/localizing.h"
#include "core/popup_button.h"
#include "lobby/room_info.h"
#include "toolkit/escape_signal.h"
#include "widgets/infinite_list.h"
#include "widgets/profile_photo.h"

namespace plazio {

class LobbyRoomSeat : public Component {  // a seat in a row of the room list
 public:
  void ShowPlayer(const LobbyRoomPlayerInfo* player);  // null: shows a free seat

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
  void UpdateOneOnOneAvailability(GameType game);
  void ShowSeats(GameType game);

  RoomItemInfo info_;
  Ref<Label> title_, stake_, roomType_;        // the room's number, its stake, and the letter of its type
  Ref<Object> discard_, lock_, roomTypeIcon_;  // discard_: shown if the game is played with a discard
  Ref<Sprite> availabilityIcon_, versusIcon_;  // only in a game for two players: whether the room is full
  std::vector<Ref<LobbyRoomSeat>> seats_;
  Ref<PopupButton> join_;  // disabled while the room is full
  Ref<Button> players_;    // opens the list of the room's players
  FIELDS(LobbyRoomListItem, InfiniteItemBehavior, title_, stake_, roomType_, discard_, lock_, roomTypeIcon_,
         availabilityIcon_, versusIcon_, seats_, join_, players_)
};

// Lists the players of one room with their gold. All rows share this list.
class LobbyRoomPlayerListUI : public Component, public IEscapeSignalReceiver {
 public:
  static constexpr float ITEM_HEIGHT = 40, ITEM_GAP = 7;
  void Show(const RoomItemInfo& info, const Object& row);  // beside the room's row
  void Hide() { object.SetActive(false); }
  void CheckHide(const std::string& roomID);  // hides the list if it shows the players of this room
  void OnReceiveEscape() override { Hide(); }

 private:
  std::string roomID_;
  Ref<Sprite> background_;
  Ref<Object> arrow_;               // points at the row
  std::vector<Ref<Object>> items_;  // each holds the labels "nickname" and "gold"
  FIELDS(LobbyRoomPlayerListUI, Component, Hide, background_, arrow_, items_)
};

}  // namespace plazio
