#include "lobby/room_option_filter.h"

#include <boost/algorithm/string/replace.hpp>

#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/money.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(LobbyRoomOptionFilter)

// The field of RoomFilter that each button sets.
static constexpr int RoomFilter::*filterFields[] = {&RoomFilter::stakeOption, &RoomFilter::roomTypeOption,
                                                    &RoomFilter::playerCountOption, &RoomFilter::discardOption};

void LobbyRoomOptionFilter::OnActive() {
  CallEachFrameEndUntilInactive(*this, &LobbyRoomOptionFilter::WidenButtonsOnWideScreens);
  for (size_t button = 0; button < buttons_.size(); ++button) {
    ListenUntilInactive(buttons_[button]->clicked.Add([this, button] { SelectNextOption(button); }));
  }
}

void LobbyRoomOptionFilter::Reset(const std::vector<int64_t>& stakes, const RoomFilter& filter) {
  const GameType game = GameModeManager::GetCurrentGameMode();
  const RoomOptions& options = GameOf(game).roomOptions;
  if (!IsCardGame(game)) return Logger::Error("invalid gametype");
  auto& [stakeTexts, roomTypeTexts, playerCountTexts, discardTexts] = optionTexts_;
  stakeTexts.clear();
  for (int64_t stake : stakes) stakeTexts.push_back(ToMoneyString(stake));
  roomTypeTexts.clear();
  for (int type : RoomFilter::SelectableRoomTypes(game)) {  // a name with two parts gets two lines
    roomTypeTexts.push_back(boost::replace_first_copy(GetRoomText(BaseGameOf(game), type), " - ", "\n"));
  }
  playerCountTexts.clear();
  constexpr int maxPlayersInFilter = 4;              // even if a room has more seats
  const int maxSeats = options.seatChoices.front();  // the highest number comes first
  const int maxCount = std::min(maxSeats, maxPlayersInFilter);
  for (int count = options.firstPlayerCountInFilter; count <= maxCount; ++count) {
    playerCountTexts.push_back(Format(Translate("@Lobby_RoomFilter_Players"), count));
  }
  discardTexts.clear();
  if (game == GameType::Xito) discardTexts = {Translate("@No"), Translate("@Yes")};

  filter_ = filter;
  for (size_t button = 0; button < buttons_.size(); ++button) {
    buttons_[button]->object.SetActive(!optionTexts_[button].empty());
    SetButton(button);
  }
}

void LobbyRoomOptionFilter::WidenButtonsOnWideScreens() {
  const bool hasFourButtons = !optionTexts_[int(eRoomOptionFilterType::DiscardMode)].empty();
  const float minWidth = hasFourButtons ? 130 : 149, maxWidth = 180;
  const float additionalWidth = Screen::current->VisibleSize().x - Screen::minVisibleSize.x;
  // Each button gets a quarter of the additional width, even if there are only three.
  const float width = std::min(maxWidth, minWidth + additionalWidth / filterCount);
  for (auto& button : buttons_) {
    button->object.Get<Sprite>()->size.x = width;
    button->object.FindDescendant("arrow")->position.x = width / 2 - 15;
  }
}

void LobbyRoomOptionFilter::SelectNextOption(size_t button) {
  const auto type = eRoomOptionFilterType(button);
  if (type != eRoomOptionFilterType::Stakes) {
    Logger::Info(Format("<Color=red> discard OnBtn{0}  </Color>", ToString(type)));
  }
  int& option = filter_.*filterFields[button];
  option = (option + 1) % static_cast<int>(optionTexts_[button].size() + 1);
  SetButton(button);
  changed(filter_);
}

void LobbyRoomOptionFilter::SetButton(size_t button) {
  Object& root = buttons_[button]->object;
  const int option = filter_.*filterFields[button];
  const bool isOn = option != 0;
  root.Get<Sprite>()->picture = isOn ? "choice-on" : "choice";
  root.FindDescendant("normal")->SetActive(!isOn);
  Label& select = *root.FindDescendant("select")->Get<Label>();
  select.object.SetActive(isOn);
  if (isOn) select.text = optionTexts_[button][option - 1];
}

}  // namespace plazio
