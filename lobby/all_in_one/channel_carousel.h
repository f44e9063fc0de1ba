// The present game's channels in the all-in-one app: a row of cards, sorted by stake. A tap on a card takes the player
// to a table at once. The last card creates a room for friends, with the popup in lobby/all_in_one/friend_room.h.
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
  Ref<Gauge> fullnessGauge_;
  Ref<Label> seedMoney_, limitMoney_, classUser_, level_;
  Ref<Object> normalContent_, friendsContent_;  // the contents of a normal card, and of the card for friends
  Ref<Object> channelDisableItem_;              // shown if the channel does not allow the player's gold or level
  Ref<PopupButton> playNow_;                    // highlighted at the channel played last
  FIELDS(AIOLobbyChannelItem, Component, OnBtnJoinChannel, picture_, fullnessGauge_, seedMoney_, limitMoney_,
         classUser_, level_, normalContent_, friendsContent_, channelDisableItem_, playNow_)
};

class AIOLobbyChannelListUI : public LobbyChannelListUI {
 public:
  TapLimiter tapLimiter{5s};  // for all cards that enter a channel
  void ResetData();           // loads the channels again, and scrolls to the first that the player can enter
  void MakeChannelList() override;
  void RemakeChannelList();  // if the player can enter other channels now, for example because the gold has changed
  void OnActive() override;

 private:
  void Load(const std::string& prefix, std::function<void(const Channels&)> show) override;
  void FilterAndSort(Channels& channels) const override;
  std::vector<bool> EnterableFlags() const;
  std::vector<bool> enterableWhenShown_;  // for each card: whether the player could enter the channel when it was made
  Ref<BaseDynamicScrollView> carousel_;
  FIELDS(AIOLobbyChannelListUI, LobbyChannelListUI, carousel_)
};

}  // namespace plazio
