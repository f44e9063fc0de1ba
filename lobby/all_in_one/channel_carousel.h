// In the lobby of all games: the channels of the present one as cards side by side, by their stakes. Whoever enters one
// is led to a table at once. The last card is for a room among friends; lobby/all_in_one/friend_room.h asks for that.
#pragma once
#include "core/popup_button.h"
#include "lobby/channel_list.h"
#include "widgets/dynamic_scroll_view.h"
#include "widgets/taps.h"

namespace plazio {

class AIOLobbyChannelItem : public Component, public ILocalizeLanguageReceiver {
 public:
  void SetInfo(const ChannelData& channel, int index, bool isActive);
  void LocalizeText() override;

 private:
  void OnBtnJoinChannel();
  ChannelData info_;
  Ref<Sprite> picture_;
  Ref<Gauge> gauge_;
  Ref<Label> seedMoney_, limitMoney_, classUser_, level_;
  Ref<Object> stakes_, friends_;  // what shows of an open channel, and of that for friends
  Ref<PopupButton> playNow_;      // the gold one at the channel played last
  FIELDS(AIOLobbyChannelItem, Component, OnBtnJoinChannel, picture_, gauge_, seedMoney_, limitMoney_, classUser_,
         level_, stakes_, friends_, playNow_)
};

class AIOLobbyChannelListUI : public LobbyChannelListUI {
 public:
  Taps taps{5s};     // on all cards that lead into a channel at once
  void ResetData();  // another lobby was entered: its channels
  void MakeChannelList() override;
  void RemakeChannelList();  // if the player may enter others now, as when his gold has changed
  void OnActive() override;

 private:
  void Load(const std::string& prefix, std::function<void(const Channels&)> show) override;
  void Arrange(Channels& channels) const override;
  std::vector<bool> Playable() const;
  std::vector<bool> playable_;  // as shown
  Template channelDisableItem_;
  Ref<BaseDynamicScrollView> strip_;
  FIELDS(AIOLobbyChannelListUI, LobbyChannelListUI, channelDisableItem_, strip_)
};

}  // namespace plazio
