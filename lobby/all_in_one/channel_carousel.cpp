#include "lobby/all_in_one/channel_carousel.h"

#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/all_in_one/friend_room.h"
#include "lobby/lobby_scene.h"
#include "lobby/mode_select.h"
#include "lobby/room_info.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(AIOLobbyChannelItem)
COMPONENT(AIOLobbyChannelListUI)

static bool IsForFriends(const ChannelData& channel) {
  return ParseChannelType(channel.channelType) == ChannelType::Friend;
}
static int64_t HighestStake(const ChannelData& channel) {
  return channel.seedMoneyList.empty() ? 0 : channel.seedMoneyList.back();  // the list begins with the lowest stake
}
// The level from which players can play Xi to in a room for friends.
static int MinXitoLevelWithFriends() { return QuenvarConfigData::Instance().GetClientNumber("joinXitoLevel", 3); }
static bool IsXito() { return GameModeManager::GetCurrentGameMode() == GameType::Xito; }
// The channel for friends allows any amount of gold, but Xi to needs a minimum level there.
static bool IsAllowedByGoldOrLevel(const ChannelData& channel) {
  const MyInfo& me = MyInfo::Instance();
  if (IsForFriends(channel)) return !IsXito() || me.Level() >= static_cast<float>(MinXitoLevelWithFriends());
  const int64_t gold = me.GameMoney();
  const bool hasGold = gold != 0;  // without any gold, not even a channel with a minimum of 0 is allowed
  return hasGold && channel.channelEnterMinMoney <= gold && gold <= channel.channelEnterLimitMoney;
}

// ---- card ------------------------------------------------------------------------------------------
void AIOLobbyChannelItem::SetInfo(const ChannelData& channel, int index) {
  // In Xi to, players below this level see which level a room for friends needs. The server's configuration can change
  // the needed level, but not this one.
  constexpr float experiencedLevel = 3;
  constexpr int pictureCount = 4;  // the cards show these pictures in turn
  constexpr Colour dim{0x6a, 0x5a, 0x50};
  ChannelRowBase::SetInfo(channel, index);
  const bool isForFriends = IsForFriends(channel), isEnterable = IsAllowedByGoldOrLevel(channel);
  object.Get<Button>()->enabled = isEnterable;
  picture_->picture = isForFriends ? "channel-friends" : "channel-" + std::to_string(index % pictureCount + 1);
  picture_->colour = isEnterable ? Colour() : dim;
  normalContent_->SetActive(!isForFriends);
  friendsContent_->SetActive(isForFriends);
  level_->object.SetActive(isForFriends && IsXito() && MyInfo::Instance().Level() < experiencedLevel);
  seedMoney_->text = ToMoneyString(HighestStake(channel));
  ShowFullness(*fullnessGauge_, static_cast<float>(channel.capacity) / 100);  // capacity is in percent
  using State = PopupButton::State;
  channelDisableItem_->SetActive(!isEnterable);
  playNow_->object.SetActive(isEnterable);
  playNow_->SetState(channel.channelID == LastChannelId.Get() ? State::Select : State::Normal);
  LocalizeText();
}

void AIOLobbyChannelItem::LocalizeText() {
  constexpr int64_t unlimited = 9'223'372'036'855;  // a millionth of the largest int64_t; no player has so much gold
  constexpr float beginnerLevel = 1.2f;             // players below this level see which channel of Xi to suits them
  const int64_t maxGold = info_.channelEnterLimitMoney;
  limitMoney_->text = ToMoneyString(info_.channelEnterMinMoney) + " ~ " +
                      (maxGold >= unlimited ? Translate("@Unlimited") : ToMoneyString(maxGold));
  level_->text = Format(Translate("@ChannelItem_FromLevel"), MinXitoLevelWithFriends());
  const bool isForBeginner = info_.channelID == "XITO:2" && MyInfo::Instance().Level() < beginnerLevel;
  const char* textKey = isForBeginner ? "@ChannelItem_Newbie" : "@ChannelItem_Play";
  if (IsForFriends(info_)) textKey = "@Ui_CreateRoom";
  classUser_->text = Translate(textKey);
}

void AIOLobbyChannelItem::OnBtnJoinChannel() {
  if (!IsForFriends(info_)) {
    if (object.GetInSelfOrAncestors<AIOLobbyChannelListUI>()->tapLimiter.Allow()) {
      LobbySceneManager::Instance()->ReqEnterChannel(info_.channelID);
    }
    return;
  }
  if (!IsCardGame(GameModeManager::GetCurrentGameMode())) return Logger::Error("invalid gametype");
  if (auto* panel = PopupUtil::ShowPopup<AllinOneChannelSettingPanel>()) panel->SetInfo(info_);
}

// ---- row of cards ----------------------------------------------------------------------------------
void AIOLobbyChannelListUI::OnActive() {
  LobbyChannelListUI::OnActive();
  ListenUntilInactive(MyInfo::Instance().changed, &AIOLobbyChannelListUI::RemakeChannelList);
}

void AIOLobbyChannelListUI::ResetData() {
  enterableWhenShown_.clear();  // so that the list scrolls to the first enterable channel again
  SetInfo();
}

void AIOLobbyChannelListUI::Load(const std::string& prefix, std::function<void(const Channels&)> onLoaded) {
  QuenvarConfigData::Instance().RefreshChannelListAIO(prefix, [onLoaded](const std::vector<AIOChannelData>& entries) {
    Channels channels(entries.begin(), entries.end());
    std::erase_if(channels, [](const ChannelData& channel) { return channel.isLobby; });
    onLoaded(channels);
  });
}

void AIOLobbyChannelListUI::SortChannels(Channels& channels) const {
  std::ranges::stable_sort(channels, {}, HighestStake);
  // The channel for friends moves to the end.
  auto friends = std::ranges::find_if(channels, IsForFriends);
  if (friends != channels.end()) std::rotate(friends, friends + 1, channels.end());
}

std::vector<bool> AIOLobbyChannelListUI::EnterableFlags() const {
  std::vector<bool> flags;
  for (auto& channel : channels_) flags.push_back(IsAllowedByGoldOrLevel(channel));
  return flags;
}

void AIOLobbyChannelListUI::RemakeChannelList() {
  if (EnterableFlags() != enterableWhenShown_) MakeChannelList();
}

void AIOLobbyChannelListUI::MakeChannelList() {
  LobbyChannelListUI::MakeChannelList();
  LocalizingStringManager::LocalizeGameObject(carousel_->Content());
  const std::vector<bool> previousFlags = std::exchange(enterableWhenShown_, EnterableFlags());
  if (enterableWhenShown_ == previousFlags) return;  // keep the scroll position
  const auto firstEnterable = std::ranges::find(enterableWhenShown_, true);
  carousel_->Show();  // scrolls to the first card
  if (firstEnterable == enterableWhenShown_.end()) return;
  const int index = static_cast<int>(firstEnterable - enterableWhenShown_.begin());
  carousel_->ScrollToItem(index - 1);  // the card before the enterable one stays visible
  Scroll& scroll = *carousel_->uiScrollView;
  scroll.SetPosition(scroll.ExpectedStopPosition());  // without an animation, so that no tap hits a moving card
}

}  // namespace plazio
