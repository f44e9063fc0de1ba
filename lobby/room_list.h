// The rooms of the channel that the player is in, as they come, change and go.
#pragma once
#include "core/localizing.h"
#include "lobby/room_info.h"
#include "lobby/room_option_filter.h"
#include "protocol/PlazioGameProto.pb.h"
#include "widgets/infinite_list.h"

namespace plazio {

struct ChannelStakes {
  int channelType = 0;
  std::vector<int64_t> seedMoneys;
  std::vector<int64_t> createRoomLimitMoneys;  // the gold that a new room of the stake at the same place asks for
};

// What quick play asks for, for the whole run.
struct QuickPlaySetting {
  int seedMoneyIndex = 0;  // in the channel's stakes
  int64_t seedMoney = 0;   // that stake
  int roomType = 1, bettingRule = 1;
  bool isInitialized = false;

  void Initialize(GameType game);                              // once
  void AdjustStakeTo(const std::vector<int64_t>& seedMoneys);  // its highest stake, where the last one is not offered
};
inline PerRun<QuickPlaySetting> quickPlaySetting;

// The head of the list: the channel's name, and what the letters of its rooms mean where nobody can guess it.
class LobbyChannelTopUI : public Component {
 public:
  void SetInfo(int channelType);
  void OnCreated() override;

 private:
  Ref<Label> channelName_, gameModeDesciription_;
  FIELDS(LobbyChannelTopUI, Component, channelName_, gameModeDesciription_)
};

class PopupCreateRoom;

class LobbyRoomListUI : public Component, public ILocalizeLanguageReceiver {
 public:
  void SetInfo(const Common::EnterChannelToC& channel);
  void ReqRoomList();
  void StopRepeateLogic() { CancelCalls(&LobbyRoomListUI::ReqRoomList); }
  void OnBtnCreateRoom();
  void OnBtnQuickPlay();
  const ChannelStakes& Stakes() const { return stakes_; }

  void OnCreated() override;
  void OnActive() override;
  void OnInactive() override;
  void LocalizeText() override;

 private:
  void RcvRoomList(const Common::RoomListToC& list);
  void RcvRoomUpdate(const Common::RoomUpdateToC& update);
  void AddRoom(const Common::ChannelRoomInfo& info);
  void UpdateRoom(const Common::ChannelRoomInfo& info);
  void RemoveRoom(int roomNo);
  bool IsFilterRoom(const RoomItemInfo& room) const;
  std::vector<RoomItemInfo>::iterator FindRoom(int roomNo);  // the end: there is none
  int FindRow(int roomNo) const;                             // -1: it is not there
  int InsertionRow(int roomNo) const;                        // where it is, or would be
  void ChangeRoomOptionFilter(const RoomFilter& filter);
  void ShowAll();           // without a filter
  void UpdateEmptyHints();  // or there is none: then he is told so
  void OnBtnRoomOptionSetting();
  void OpenRoomOptions(void (PopupCreateRoom::*fill)(const ChannelStakes&));

  ChannelStakes stakes_;
  int channelNo_ = 0;                       // among those of its type
  std::vector<RoomItemInfo> roomItemList_;  // all of the channel, by their numbers; the view holds those that pass
  RoomFilter filter_;
  Ref<LobbyChannelTopUI> channelTop_;
  Ref<LobbyRoomOptionFilter> filters_;
  Ref<InfiniteListPopulator> rooms_;
  Ref<class LobbyRoomPlayerListUI> roomPlayers_;
  Ref<Object> nothingFits_, noRooms_;
  FIELDS(LobbyRoomListUI, Component, ShowAll, OnBtnCreateRoom, OnBtnRoomOptionSetting, nothingFits_, noRooms_,
         channelTop_, filters_, rooms_, roomPlayers_)
};

}  // namespace plazio
