// The list of the current game's channels, with their stakes and how full they are. A tap on a channel leads directly
// to a table. The first row shows the saved gold, which grows while the player plays, and which the player can buy.
#pragma once
#include "core/game_ids.h"
#include "core/localizing.h"
#include "toolkit/config_records.h"

namespace plazio {

BOOST_DESCRIBE_ENUM(ChannelType, Lobby, None, Street, Free, Amateur, Pro, Open, NoIpLimit, Max, Friend)

// The order of channel types for some games and a range of the player's gold. Channels that suit the gold come first.
struct ChannelSortingData {
  std::vector<GameType> games;
  int64_t minRange = 0, maxRange = std::numeric_limits<int64_t>::max();  // gold, both inclusive
  std::vector<ChannelType> listChannel;                                  // the types in this order
};
RECORD(ChannelSortingData, games, minRange, maxRange, listChannel)

// Sorts channels. Despite its name, it loads nothing. The sort orders are in its template.
class ChannelConfigLoader : public MonoSingleton<ChannelConfigLoader> {
 public:
  std::vector<ChannelSortingData> sortOrders;  // the first one that fits the game and the gold is used
  // Types that are not listed come last. Channels of the same type are sorted by their numbers. If no game is chosen,
  // the order for Xi to is used.
  void Sort(std::vector<ChannelData>& channels, GameType game, int64_t gold) const;
  FIELDS(ChannelConfigLoader, Component, sortOrders)
};

// A channel in the list: a row in a game's own lobby, or a card in the all-in-one app.
class ChannelRowBase : public Component, public ILocalizeLanguageReceiver {
 public:
  // Subclasses also show the channel. `index` is its position in the list.
  virtual void SetInfo(const ChannelData& channel, int /*index*/) { info_ = channel; }
  const ChannelData& Channel() const { return info_; }

 protected:
  ChannelData info_;
};

// A channel's row in a game's own lobby.
class LobbyChannelItem : public ChannelRowBase {
 public:
  void SetInfo(const ChannelData& channel, int index) override;  // the row's background depends on the index
  void SetSelected(bool isSelected) { selected_->SetActive(isSelected); }
  void LocalizeText() override;
  void OnActive() override;

 private:
  void OnBtnJoinChannel();  // also joins any room there
  Ref<Label> channelName_;
  Ref<Label> stake_;  // the channel's highest stake
  Ref<Gauge> fullnessGauge_;
  Ref<Object> selected_;  // the highlight of the player's current channel
  FIELDS(LobbyChannelItem, Component, channelName_, stake_, fullnessGauge_, selected_)
};

// Shows how full a channel is, from 0 to 1. The gauge is green up to 0.6, then orange, and red if the channel is full.
void ShowFullness(Gauge& gauge, float fullness);

class LobbyChannelListUI : public Component, public ILocalizeLanguageReceiver {
 public:
  void SetInfo();             // reloads and shows the channels
  void SetGoldBoxInfoText();  // shows the saved gold; hides the button until the server sends the amount
  // Highlights the player's channel and scrolls to it. With `ChannelType::None`, the player is in no channel and the
  // list scrolls to its start.
  void SetCurrentChannel(int channelType, int channelNo);
  // Returns the first channel in the list that allows the player's gold. If there is none, returns the one that needs
  // the least, so that the server's refusal says how much gold is needed. Returns null if the list is empty.
  const ChannelData* AffordableOrCheapestChannel() const;

  void LocalizeText() override;  // only the game's name; each row updates its own texts
  void OnActive() override;

 protected:
  using Channels = std::vector<ChannelData>;
  // Passes the channels of one game to `onLoaded`. `prefix` is the result of GetChannelIDPrefix(). If loading fails,
  // passes the ones that were loaded last.
  virtual void Load(const std::string& prefix, std::function<void(const Channels&)> onLoaded);
  virtual void SortChannels(Channels& channels) const;  // puts channels first that suit the player's gold
  virtual void MakeChannelList();  // reuses the rows of channels that are still listed, so that no tap is lost
  void SetChannelList(const Channels& channels);  // also sorts the channels
  Channels channels_;                             // in the order shown
  Ref<Scroll> scrollView_;
  TemplateRef channelItem_;  // a channel's row or card

 private:
  void OnBtnPurchaseGoldBox();  // opens the popup in which the player can buy the saved gold
  void HighlightAndScrollToCurrent();
  int latestRequest_ = 0;  // the number of the last request for the channels; replies to earlier ones are ignored
  int currentChannelType_ = int(ChannelType::None);  // of the highlighted channel
  int currentChannelNo_ = 0;                         // among the channels of this type
  Ref<Button> goldBox_;                              // opens the popup for buying the saved gold
  Ref<Label> savedGoldText_;  // gold saved during play, which the player can buy; not the gold in their safe
  Ref<Label> gameName_;
  FIELDS(LobbyChannelListUI, Component, scrollView_, channelItem_, gameName_, goldBox_, savedGoldText_)
};

}  // namespace plazio
