// In the lobby of all games: the channels of the present one as cards side by side, by their stakes. Whoever enters one
// is led to a table at once. The last card is for a room among friends; lobby/all_in_one/friend_room.h asks for that.
#pragma once
#include "core/popup_button.h"
#include "lobby/channel_list.h"
#include "widgets/dynamic_scroll_view.h"
#include "widgets/tap_limiter.h"

namespace plazio {

class AIOLobbyChannelItem : public ChannelRow {
 public:
  void SetInfo(const ChannelData& channel, int index) override;
  void LocalizeText() override;

 private:
  void OnBtnJoinChannel();
  Ref<Sprite> picture_;
  Ref<Gauge> gauge_;
  Ref<Label> seedMoney_, limitMoney_, classUser_, level_;
  Ref<Object> stakes_, friends_;    // what shows of an open channel, and of that for friends
  Ref<Object> channelDisableItem_;  // of one that does not take his gold or level: the card says what it asks for
  Ref<PopupButton> playNow_;        // the gold one at the channel played last
  FIELDS(AIOLobbyChannelItem, Component, OnBtnJoinChannel, picture_, gauge_, seedMoney_, limitMoney_, classUser_,
         level_, stakes_, friends_, channelDisableItem_, playNow_)
};

class AIOLobbyChannelListUI : public LobbyChannelListUI {
 public:
  TapLimiter tapLimiter{5s};  // on all cards that lead into a channel at once
  void ResetData();           // he comes anew, and begins with those that he may enter
  void MakeChannelList() override;
  void RemakeChannelList();  // if he may enter others now, as when his gold has changed
  void OnActive() override;

 private:
  void Load(const std::string& prefix, std::function<void(const Channels&)> show) override;
  void FilterAndSort(Channels& channels) const override;
  std::vector<bool> EnterableFlags() const;
  std::vector<bool> enterableWhenShown_;  // as shown
  Ref<BaseDynamicScrollView> strip_;
  FIELDS(AIOLobbyChannelListUI, LobbyChannelListUI, strip_)
};

}  // namespace plazio
