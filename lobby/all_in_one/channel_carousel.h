// The present game's channels in the app for all games: a row of cards, sorted by stake. A tap on a card leads directly
// to a table. The last card creates a room for friends, with the popup in lobby/all_in_one/friend_room.h.
#pragma once
#include "core/popup_button.h"
#include "lobby/channel_list.h"
#include "widgets/dynamic_scroll_view.h"
#include "widgets/tap_limiter.h"

namespace plazio {

// The card of one channel.
class AIOLobbyChannelItem : public ChannelRow {
 public:
  void SetInfo(const ChannelData& channel, int index) override;  // the card's picture depends on the index
  void LocalizeText() override;

 private:
  void OnBtnJoinChannel();  // on the card for friends, opens the popup for a new room instead
  Ref<Sprite> picture_;
  Ref<Gauge> fullnessGauge_;
  Ref<Label> seedMoney_, limitMoney_;           // the highest stake; how much gold players may have to enter
  Ref<Label> classUser_, level_;                // the button's text; the level that a room for friends needs
  Ref<Object> normalContent_, friendsContent_;  // only one is visible: the latter on the card for friends
  Ref<Object> channelDisableItem_;              // visible if the player's gold or level does not allow the channel
  Ref<PopupButton> playNow_;                    // highlighted at the channel played last
  FIELDS(AIOLobbyChannelItem, Component, OnBtnJoinChannel, picture_, fullnessGauge_, seedMoney_, limitMoney_,
         classUser_, level_, normalContent_, friendsContent_, channelDisableItem_, playNow_)
};

// The present game's channels as a row of cards.
class AIOLobbyChannelListUI : public LobbyChannelListUI {
 public:
  TapLimiter tapLimiter{5s};  // shared by all cards that enter a channel
  void ResetData();           // loads the channels again, and scrolls to the first one that the player can enter
  // Updates the cards. If the player can now enter other channels than before, also scrolls to the first channel that
  // they can enter.
  void MakeChannelList() override;
  void RemakeChannelList();  // calls MakeChannelList() if the player can now enter other channels, such as after a win
  void OnActive() override;  // also updates the cards whenever the player can enter other channels

 private:
  // Loads the channels of the app for all games whose ids begin with the prefix, and passes them to `onLoaded`. Leaves
  // out the lobby's own entry, which is no channel to play in.
  void Load(const std::string& prefix, std::function<void(const Channels&)> onLoaded) override;
  // Sorts the channels by their highest stake, with the one for friends at the end.
  void SortChannels(Channels& channels) const override;
  std::vector<bool> EnterableFlags() const;  // for each channel: whether the player can enter it
  std::vector<bool> enterableWhenShown_;     // the same flags when the cards were last updated
  Ref<BaseDynamicScrollView> carousel_;      // scrolls the cards
  FIELDS(AIOLobbyChannelListUI, LobbyChannelListUI, carousel_)
};

}  // namespace plazio
