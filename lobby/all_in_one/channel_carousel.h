// The current game's channels in the all-in-one app, as a row of cards. A tap on a card leads directly to a table.
// The last card creates a room for friends, with the popup in lobby/all_in_one/friend_room.h.
#pragma once
#include "core/popup_button.h"
#include "lobby/channel_list.h"
#include "widgets/dynamic_scroll_view.h"
#include "widgets/tap_limiter.h"

namespace plazio {

class AIOLobbyChannelItem : public ChannelRowBase {
 public:
  void SetInfo(const ChannelData& channel, int index) override;  // the card's picture depends on the index
  void LocalizeText() override;

 private:
  void OnBtnJoinChannel();  // joins any room of the channel; the card for friends opens the popup for a new room
  Ref<Sprite> picture_;
  Ref<Gauge> fullnessGauge_;
  Ref<Label> seedMoney_;            // the highest stake
  Ref<Label> limitMoney_;           // the range of gold that the channel allows
  Ref<Label> classUser_;            // the button's text
  Ref<Label> level_;                // the level that a room for friends needs
  Ref<Object> normalContent_;       // hidden on the card for friends
  Ref<Object> friendsContent_;      // visible only on the card for friends
  Ref<Object> channelDisableItem_;  // visible if the player's gold or level does not allow the channel
  Ref<PopupButton> playNow_;        // highlighted on the channel played last
  FIELDS(AIOLobbyChannelItem, Component, OnBtnJoinChannel, picture_, fullnessGauge_, seedMoney_, limitMoney_,
         classUser_, level_, normalContent_, friendsContent_, channelDisableItem_, playNow_)
};

class AIOLobbyChannelListUI : public LobbyChannelListUI {
 public:
  TapLimiter tapLimiter{5s};  // shared by all cards that enter a channel
  void ResetData();           // reloads the channels and scrolls to the first one that the player can enter
  // Updates the cards. If the set of channels that the player can enter has changed, also scrolls to the first of them.
  void MakeChannelList() override;
  void RemakeChannelList();  // calls MakeChannelList() if the player can now enter other channels, such as after a win
  void OnActive() override;

 private:
  // Skips the lobby itself, which the configuration lists like a channel.
  void Load(const std::string& prefix, std::function<void(const Channels&)> onLoaded) override;
  // Sorts the channels by their highest stake. The channel for friends comes last.
  void SortChannels(Channels& channels) const override;
  std::vector<bool> EnterableFlags() const;  // for each channel: whether the player can enter it
  std::vector<bool> enterableWhenShown_;     // the same flags when the cards were last updated
  Ref<BaseDynamicScrollView> carousel_;
  FIELDS(AIOLobbyChannelListUI, LobbyChannelListUI, carousel_)
};

}  // namespace plazio
