#include "lobby/channel_list.h"

#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/lobby_scene.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ChannelConfigLoader)
COMPONENT(LobbyChannelItem)
COMPONENT(LobbyChannelListUI)

void ChannelConfigLoader::Sort(std::vector<ChannelData>& channels, GameType game, int64_t gold) const {
  const bool isGameChosen = game != GameType::None && game != GameType::AIO;
  if (!isGameChosen) game = GameType::Xito;
  const auto sortOrder = std::ranges::find_if(sortOrders, [&](const ChannelSortingData& candidate) {
    const bool isForGame = std::ranges::count(candidate.games, game) > 0;
    return isForGame && candidate.minRange <= gold && gold <= candidate.maxRange;
  });
  Logger::Info(Format("game: {0}--{1}", ToString(game), sortOrders.size()));
  auto positionOfType = [&](const ChannelData& channel) {
    if (sortOrder == sortOrders.end()) return size_t(0);
    auto& types = sortOrder->listChannel;
    return size_t(std::ranges::find(types, ParseChannelType(channel.channelType)) - types.begin());
  };
  std::ranges::stable_sort(channels, {}, [&](const ChannelData& channel) {
    return std::pair(positionOfType(channel), channel.channelIndex);
  });
}

// ---- row -------------------------------------------------------------------------------------------
void LobbyChannelItem::OnActive() {
  ListenUntilInactive(object.Get<Button>()->clicked, &LobbyChannelItem::OnBtnJoinChannel);
}

void LobbyChannelItem::SetInfo(const ChannelData& channel, int index) {
  ChannelRowBase::SetInfo(channel, index);
  object.Get<Sprite>()->picture = index % 2 ? "BlueList_R02" : "BlueList_R01";
  stake_->text = channel.seedMoneyList.empty() ? "" : ToMoneyString(channel.seedMoneyList.back());
  const float users = static_cast<float>(channel.userCurrentCnt), maxUsers = static_cast<float>(channel.userMaxCnt);
  ShowFullness(*fullnessGauge_, maxUsers > 0 ? users / maxUsers : 0);
  LocalizeText();
}

void ShowFullness(Gauge& gauge, float fullness) {
  gauge.value = std::clamp(fullness, 0.f, 1.f);
  auto& picture = gauge.object.FindDescendant("fill")->Get<Sprite>()->picture;
  if (gauge.value <= 0.6f) {
    picture = "Img_Ch_G";
  } else {
    picture = gauge.value < 1 ? "Img_Ch_O" : "Img_Ch_R";
  }
}

void LobbyChannelItem::LocalizeText() { channelName_->text = GetString(ParseChannelType(info_.channelType)); }

void LobbyChannelItem::OnBtnJoinChannel() { LobbySceneManager::Instance()->ReqEnterChannel(info_.channelID); }

// ---- list ------------------------------------------------------------------------------------------
void LobbyChannelListUI::OnActive() {
  ListenUntilInactive(goldBox_->clicked, &LobbyChannelListUI::OnBtnPurchaseGoldBox);
  ListenUntilInactive(MyInfo::Instance().changed, &LobbyChannelListUI::SetGoldBoxInfoText);
}

void LobbyChannelListUI::LocalizeText() { gameName_->text = GetGameName(GameModeManager::GetCurrentGameMode()); }

void LobbyChannelListUI::SetInfo() {
  SetGoldBoxInfoText();
  const GameType game = GameModeManager::GetCurrentGameMode();
  // Remove another game's channels immediately, because a tap would still enter them.
  if (!channels_.empty() && FindGameType(channels_.front().channelID) != game) channels_.clear();
  MakeChannelList();
  const int request = ++latestRequest_;
  auto onLoaded = WhileAlive([this, request](const Channels& channels) {
    if (request == latestRequest_) SetChannelList(channels);
  });
  Load(GetChannelIDPrefix(game), onLoaded);
}

void LobbyChannelListUI::Load(const std::string& prefix, std::function<void(const Channels&)> onLoaded) {
  QuenvarConfigData::Instance().RefreshChannelList(prefix, std::move(onLoaded));
}

static constexpr const char* goldBoxPopup = "PopupSavedGoldBox";  // part of the shop, which may be missing in this app

void LobbyChannelListUI::SetGoldBoxInfoText() {
  const MyInfo& me = MyInfo::Instance();
  goldBox_->object.SetActive(me.goldBoxInfo.has_value());
  goldBox_->enabled = Templates::current->FindOrLoad(goldBoxPopup);
  savedGoldText_->text = ToMoneyString(std::min(me.SavedGold(), me.GetGoldBoxMaxGold()));
}

void LobbyChannelListUI::OnBtnPurchaseGoldBox() { PopupUtil::ShowPopup(goldBoxPopup); }

void LobbyChannelListUI::SetChannelList(const Channels& channels) {
  if (channels_.empty())
    AcceptTapsOnLastTapResult();  // the player expects the list and can tap it as soon as it appears
  channels_ = channels;
  SortChannels(channels_);
  MakeChannelList();
}

void LobbyChannelListUI::SortChannels(Channels& channels) const {
  const GameType game = GameModeManager::GetCurrentGameMode();
  ChannelConfigLoader::Instance()->Sort(channels, game, MyInfo::Instance().GameMoney());
}

void LobbyChannelListUI::MakeChannelList() {
  Object& rows = scrollView_->content->object;
  std::multimap<std::string, Object*> oldRows;
  rows.ForEachInTree<ChannelRowBase>(
      [&](ChannelRowBase& row) { oldRows.emplace(row.Channel().channelID, &row.object); });
  for (int i = 0; i < std::ssize(channels_); ++i) {
    const auto oldRow = oldRows.extract(channels_[i].channelID);
    Object& row = oldRow ? *oldRow.mapped() : CopyTree(*channelItem_.prototype, rows);
    // Moves each row to the end, in the new order, below the template's rows for the saved gold and the dice game.
    row.SetSiblingIndex(static_cast<int>(rows.Children().size()) - 1);
    row.Get<ChannelRowBase>()->SetInfo(channels_[i], i);
  }
  for (auto& [id, row] : oldRows) row->DestroyNow();
  HighlightAndScrollToCurrent();
}

void LobbyChannelListUI::SetCurrentChannel(int channelType, int channelNo) {
  currentChannelType_ = channelType;
  currentChannelNo_ = channelNo;
  // After leaving a channel, the player finds every channel in its usual place.
  if (channelType == int(ChannelType::None)) scrollView_->SetPosition(0);
  HighlightAndScrollToCurrent();
}

void LobbyChannelListUI::HighlightAndScrollToCurrent() {
  scrollView_->content->object.ForEachInTree<LobbyChannelItem>([&](LobbyChannelItem& row) {
    const bool isCurrent =
        row.Channel().channelType == currentChannelType_ && row.Channel().channelIndex == currentChannelNo_;
    row.SetSelected(isCurrent);
    if (!isCurrent) return;
    // Without an animation, so that no other row moves under the finger.
    scrollView_->SetPosition(scrollView_->PositionToCenter(row.object));
  });
}

const ChannelData* LobbyChannelListUI::AffordableOrCheapestChannel() const {
  const int64_t gold = MyInfo::Instance().GameMoney();
  auto found = std::ranges::find_if(channels_, [&](const ChannelData& channel) {
    return channel.channelEnterMinMoney <= gold && gold <= channel.channelEnterLimitMoney;
  });
  if (found == channels_.end()) found = std::ranges::min_element(channels_, {}, &ChannelData::channelEnterMinMoney);
  return found == channels_.end() ? nullptr : &*found;
}

}  // namespace plazio
