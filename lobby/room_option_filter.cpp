#include "lobby/room_option_filter.h"

#include <boost/algorithm/string/replace.hpp>

#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/money.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(LobbyRoomOptionFilter)

static constexpr int RoomFilter::*filterFields[] = {&RoomFilter::stakeOption, &RoomFilter::roomTypeOption,
                                                    &RoomFilter::playerCountOption, &RoomFilter::discardOption};

void LobbyRoomOptionFilter::OnActive() {
  CallEveryFrameEnd(*this, &LobbyRoomOptionFilter::ResizeButtons);
  for (size_t kind = 0; kind < buttons_.size(); ++kind) {
    Listen(buttons_[kind]->clicked.Add([this, kind] { Next(kind); }));
  }
}

void LobbyRoomOptionFilter::Reset(const std::vector<int64_t>& seedMoneys, const RoomFilter& filter) {
  const GameType game = GameModeManager::GetCurrentGameMode();
  const RoomOptions& rooms = GameOf(game).roomOptions;
  if (rooms.seatChoices.empty()) return Logger::Error("invalid gametype");
  const bool isXito = game == GameType::Xito;
  auto& [stakes, playTypes, players, discard] = options_;
  stakes.clear();
  for (int64_t stake : seedMoneys) stakes.push_back(ToMoneyString(stake));
  playTypes.clear();
  for (int type : RoomFilter::RoomTypesOf(game)) {  // a name with two parts gets two lines
    playTypes.push_back(boost::replace_first_copy(GetRoomText(BaseGameOf(game), type), " - ", "\n"));
  }
  players.clear();
  for (int count = rooms.minPlayersInFilter; count <= std::min(rooms.seatChoices.front(), 4); ++count) {
    players.push_back(Format(Translate("@Lobby_RoomFilter_Players"), count));
  }
  discard.clear();
  if (isXito) discard = {Translate("@No"), Translate("@Yes")};

  filter_ = filter;
  for (size_t kind = 0; kind < buttons_.size(); ++kind) {
    buttons_[kind]->object.SetActive(!options_[kind].empty());
    SetButton(kind);
  }
}

void LobbyRoomOptionFilter::ResizeButtons() {
  constexpr float threeFit = 149, fourFit = 130, most = 180;
  const bool areFour = !options_[int(eRoomOptionFilterType::DiscardMode)].empty();
  const float beside = Screen::current->VisibleSize().x - Screen::designSize.x;
  const float width = std::min(most, (areFour ? fourFit : threeFit) + beside / filterCount);
  for (auto& button : buttons_) {
    button->object.Get<Sprite>()->size.x = width;
    button->object.FindDescendant("arrow")->position.x = width / 2 - 15;
  }
}

void LobbyRoomOptionFilter::Next(size_t kind) {
  if (const auto type = eRoomOptionFilterType(kind); type != eRoomOptionFilterType::Stakes) {
    Logger::Info(Format("<Color=red> discard OnBtn{0}  </Color>", ToString(type)));
  }
  int& index = filter_.*filterFields[kind];
  index = (index + 1) % static_cast<int>(options_[kind].size() + 1);
  SetButton(kind);
  changed(filter_);
}

void LobbyRoomOptionFilter::SetButton(size_t kind) {
  Object& button = buttons_[kind]->object;
  const int index = filter_.*filterFields[kind];
  button.Get<Sprite>()->picture = index ? "choice-on" : "choice";
  button.FindDescendant("normal")->SetActive(!index);
  Label& select = *button.FindDescendant("select")->Get<Label>();
  select.object.SetActive(index);
  if (index) select.text = options_[kind][index - 1];
}

}  // namespace plazio
