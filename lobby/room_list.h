// The list of rooms in the player's channel. While the list is visible, the server sends updates.
#pragma once
#include "core/localizing.h"
#include "lobby/room_info.h"
#include "lobby/room_option_filter.h"
#include "protocol/PlazioGameProto.pb.h"
#include "widgets/infinite_list.h"

namespace plazio {

struct ChannelStakes {                       // the stakes that the rooms of a channel can have
  int channelType = 0;                       // the protocol value, see ParseChannelType()
  std::vector<int64_t> stakes;               // lowest first
  std::vector<int64_t> minGoldToCreateRoom;  // for each of `stakes`
};

// The options of the rooms that quick play looks for. They last until the app ends.
struct QuickPlaySetting {
  int stakeIndex = 0;  // index in the channel's stakes
  int64_t stake = 0;   // 0 until the player enters a channel
  int roomType = 1;    // its meaning depends on the game, see core/room_options.h
  int bettingRule = int(BettingRule::Auto);
  bool isInitialized = false;

  void SetDefaultsOnce(GameType game);  // later calls have no effect
  // Keeps the stake if the channel's `stakes` have it at the same index. Otherwise selects the highest stake.
  void KeepStakeOrSelectHighest(const std::vector<int64_t>& stakes);
};
inline PerRun<QuickPlaySetting> quickPlaySetting;

// The header above the list: the channel's name and, for some games, what the symbols of the room types mean.
class LobbyChannelTopUI : public Component {
 public:
  void SetInfo(int channelType);
  void OnCreated() override;  // logs an error if no game is selected

 private:
  Ref<Label> channelName_;
  Ref<Label> gameModeDesciription_;  // explains the symbols of the room types
  FIELDS(LobbyChannelTopUI, Component, channelName_, gameModeDesciription_)
};

class PopupCreateRoom;

// The list with its header and filter, and the buttons for new rooms and quick play.
class LobbyRoomListUI : public Component, public ILocalizeLanguageReceiver {
 public:
  // Shows the channel's rooms. For a new channel, also resets the filter and may change the stake of quick play.
  void SetInfo(const Common::EnterChannelToC& channel);
  void ReqRoomList();  // unused, because the server sends changes by itself
  // Called when the player is banned. Has no effect, because nothing schedules ReqRoomList().
  void StopRepeateLogic() { CancelCalls(&LobbyRoomListUI::ReqRoomList); }
  void OnBtnCreateRoom();  // opens the options for a new room
  void OnBtnQuickPlay();   // asks to join any room that matches quickPlaySetting

  void OnCreated() override;
  void OnActive() override;
  void OnInactive() override;  // removes all rooms from the list
  void LocalizeText() override;

 private:
  void RcvRoomList(const Common::RoomListToC& list);  // keeps the filter and the scroll position
  void RcvRoomUpdate(const Common::RoomUpdateToC& update);
  void AddRoom(const Common::ChannelRoomInfo& info);  // updates the room if it is already in the list
  void RemoveRoom(int roomNo);                        // also closes the list of its players
  // Does not apply the filter again. A visible room stays visible and a hidden one stays hidden, so that no row moves
  // while the player may be tapping it.
  void UpdateRoom(const Common::ChannelRoomInfo& info);
  bool IsFilterRoom(const RoomItemInfo& room) const;  // returns whether the room passes the filter
  std::vector<RoomItemInfo>::iterator FindRoom(int roomNo);
  int FindRow(int roomNo) const;                          // returns -1 if the list hides the room
  int InsertionRow(int roomNo) const;                     // returns the room's row, or where it would be inserted
  void ChangeRoomOptionFilter(const RoomFilter& filter);  // also closes the list of a room's players
  void ResetFilter();
  void UpdateEmptyHints();        // shows a hint if no room passes the filter, or if the channel has no rooms
  void OnBtnRoomOptionSetting();  // opens the options of quick play
  // `fill` is SetPopupInfo() for a new room, or ShowQuickPlayOptions().
  void OpenRoomOptions(void (PopupCreateRoom::*fill)(const ChannelStakes&));

  ChannelStakes stakes_;
  int channelNo_ = 0;                       // number among the channels of the same type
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
