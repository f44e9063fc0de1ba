// The list of rooms in the player's channel. The server's updates change it while it shows.
#pragma once
#include "core/localizing.h"
#include "lobby/room_info.h"
#include "lobby/room_option_filter.h"
#include "protocol/PlazioGameProto.pb.h"
#include "widgets/infinite_list.h"

namespace plazio {

struct ChannelStakes {  // what the popups for new rooms and quick play need to know about the channel
  int channelType = 0;  // the server's number, see ParseChannelType()
  std::vector<int64_t> stakes;
  std::vector<int64_t> minGoldToCreateRoom;  // the gold that a player needs for a new room, for each of `stakes`
};

// The options of the rooms that quick play looks for. They are kept until the app ends.
struct QuickPlaySetting {
  int stakeIndex = 0;  // the position of `stake` in the channel's list
  int64_t stake = 0;
  int roomType = 1, bettingRule = 1;  // the server's number of the type, see core/room_options.h; a BettingRule
  bool isInitialized = false;         // SetDefaultsOnce() was called

  void SetDefaultsOnce(GameType game);  // sets the game's default options; later calls have no effect
  // stakes: those of the channel. If the present stake is not at the same position among them, chooses the highest one.
  void UseHighestStakeIfUnavailable(const std::vector<int64_t>& stakes);
};
inline PerRun<QuickPlaySetting> quickPlaySetting;

// The header above the list: the channel's name and, for some games, what the symbols of the room types mean.
class LobbyChannelTopUI : public Component {
 public:
  void SetInfo(int channelType);
  void OnCreated() override;  // logs an error if no game is selected

 private:
  Ref<Label> channelName_, gameModeDesciription_;  // gameModeDesciription_ explains the symbols of the room types
  FIELDS(LobbyChannelTopUI, Component, channelName_, gameModeDesciription_)
};

class PopupCreateRoom;

// The list with its header and filter, and the buttons for new rooms and quick play.
class LobbyRoomListUI : public Component, public ILocalizeLanguageReceiver {
 public:
  // Shows the channel's rooms. Resets the filter, unless the list already shows this channel.
  void SetInfo(const Common::EnterChannelToC& channel);
  void ReqRoomList();  // not used yet, because the server sends changes by itself
  // Called when the player is banned. Cancels scheduled calls of ReqRoomList(), of which there are none yet.
  void StopRepeateLogic() { CancelCalls(&LobbyRoomListUI::ReqRoomList); }
  void OnBtnCreateRoom();                                  // opens the options for a new room
  void OnBtnQuickPlay();                                   // asks to join any room that matches quickPlaySetting
  const ChannelStakes& Stakes() const { return stakes_; }  // of the channel that the list shows

  void OnCreated() override;     // sets the default options of quick play
  void OnActive() override;      // subscribes to the server's messages about rooms
  void OnInactive() override;    // removes all rooms from the list
  void LocalizeText() override;  // also fills the header and the filter buttons for a new channel

 private:
  void RcvRoomList(const Common::RoomListToC& list);  // keeps the filter and the scroll position
  void RcvRoomUpdate(const Common::RoomUpdateToC& update);
  void AddRoom(const Common::ChannelRoomInfo& info);  // updates the room if it is in the list already
  void RemoveRoom(int roomNo);                        // also closes the list of its players
  // Does not apply the filter again. A visible room stays visible and a hidden one stays hidden, so that no row moves
  // while the player may be tapping it.
  void UpdateRoom(const Common::ChannelRoomInfo& info);
  bool IsFilterRoom(const RoomItemInfo& room) const;         // whether the room passes the filter
  std::vector<RoomItemInfo>::iterator FindRoom(int roomNo);  // end(): there is none
  int FindRow(int roomNo) const;                             // -1: the room is not shown
  int InsertionRow(int roomNo) const;  // the room's row; if the room is not shown, the row where it would be inserted
  void ChangeRoomOptionFilter(const RoomFilter& filter);  // also closes the list of a room's players
  void ResetFilter();                                     // shows all rooms
  void UpdateEmptyHints();        // shows a hint if no room passes the filter, or if the channel has no rooms
  void OnBtnRoomOptionSetting();  // opens the options of quick play
  // fill: SetPopupInfo() for a new room, or SetQuickPlayInfo().
  void OpenRoomOptions(void (PopupCreateRoom::*fill)(const ChannelStakes&));

  ChannelStakes stakes_;
  int channelNo_ = 0;                       // the number among the channels of the same type
  std::vector<RoomItemInfo> roomItemList_;  // all rooms, sorted by number; rooms_ shows those that pass the filter
  RoomFilter filter_;
  Ref<LobbyChannelTopUI> channelTop_;
  Ref<LobbyRoomOptionFilter> filterButtons_;
  Ref<InfiniteListPopulator> rooms_;
  Ref<class LobbyRoomPlayerListUI> roomPlayers_;
  Ref<Object> noMatchHint_, noRoomsHint_;
  FIELDS(LobbyRoomListUI, Component, ResetFilter, OnBtnCreateRoom, OnBtnRoomOptionSetting, noMatchHint_, noRoomsHint_,
         channelTop_, filterButtons_, rooms_, roomPlayers_)
};

}  // namespace plazio
