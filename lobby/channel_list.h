// The channels of the present game: their stakes, and how full they are. A tap enters one. Above them stands what the
// server saves for the player while he plays.
#pragma once
#include "core/game_ids.h"
#include "core/localizing.h"
#include "toolkit/config_records.h"

namespace plazio {

BOOST_DESCRIBE_ENUM(ChannelType, Lobby, None, Street, Free, Amateur, Pro, Open, NoIpLimit, Max, Friend)

// Players see first what suits their gold. Its template holds the bands of all games.
struct ChannelSortingData {
  std::vector<GameType> games;
  int64_t minRange = 0, maxRange = std::numeric_limits<int64_t>::max();  // gold; both belong to it
  std::vector<ChannelType> listChannel;                                  // the types in their order
};
RECORD(ChannelSortingData, games, minRange, maxRange, listChannel)

class ChannelConfigLoader : public MonoSingleton<ChannelConfigLoader> {
 public:
  std::vector<ChannelSortingData> bands;  // the first that holds the player's gold decides
  // Types that are not in its list come last, equal ones by their numbers.
  void Sort(std::vector<ChannelData>& channels, GameType game, int64_t gold) const;
  FIELDS(ChannelConfigLoader, Component, bands)
};

class ChannelRow : public Component, public ILocalizeLanguageReceiver {
 public:
  virtual void SetInfo(const ChannelData& channel, int /*index*/) { info_ = channel; }
  const ChannelData& Channel() const { return info_; }

 protected:
  ChannelData info_;
};

class LobbyChannelItem : public ChannelRow {
 public:
  void SetInfo(const ChannelData& channel, int index) override;
  void SetSelected(bool isSelected) { selected_->SetActive(isSelected); }
  void LocalizeText() override;
  void OnActive() override;

 private:
  void OnBtnJoinChannel();
  Ref<Label> channelName_, stake_;
  Ref<Gauge> gauge_;
  Ref<Object> selected_;
  FIELDS(LobbyChannelItem, Component, channelName_, stake_, gauge_, selected_)
};

// Its fill, and the colour that says the same: more than 60 % is much, all is too much.
void ShowFullness(Gauge& gauge, float amount);

class LobbyChannelListUI : public Component, public ILocalizeLanguageReceiver {
 public:
  void SetInfo();             // asks how full they are now, and shows them
  void SetGoldBoxInfoText();  // the gold saved; not there while the server has told of none
  void SetCurrentChannel(int channelType, int channelNo);  // where the player is; ChannelType::None: nowhere
  const ChannelData* FirstEnterableChannel() const;        // in the order shown: one that takes the player's gold
  void LocalizeText() override;
  void OnActive() override;

 protected:
  using Channels = std::vector<ChannelData>;
  virtual void Load(const std::string& prefix, std::function<void(const Channels&)> show);
  virtual void FilterAndSort(Channels& channels) const;
  virtual void MakeChannelList();  // a channel that is still there keeps its row, so that a tap on it always counts
  void SetChannelList(const Channels& channels);
  Channels channels_;  // as arranged
  Ref<Scroll> scrollView_;
  Template channelItem_;

 private:
  void OnBtnPurchaseGoldBox();
  void HighlightCurrentChannel();
  int latestRequest_ = 0;
  int currentChannelType_ = -1, currentChannelNo_ = 0;
  Ref<Button> goldBox_;
  Ref<Label> gameName_, savedGoldText_;
  FIELDS(LobbyChannelListUI, Component, scrollView_, channelItem_, gameName_, goldBox_, savedGoldText_)
};

}  // namespace plazio
