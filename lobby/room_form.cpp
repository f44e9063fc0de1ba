#include "lobby/room_form.h"

#include "core/game_texts.h"
#include "core/localizing.h"

namespace plazio {

int RoomForm::RoomTypeOf(size_t playType, bool isOptionOn) const {
  if (playType >= playTypes.size()) return roomType;
  return playTypes[playType].roomType + (option && isOptionOn == isUpperWithOption ? 2 : 0);
}

int RoomForm::IndexOf(int type) const {
  if (option) type %= 2;
  auto found = std::ranges::find(playTypes, type, &PlayType::roomType);
  return found == playTypes.end() ? 0 : static_cast<int>(found - playTypes.begin());
}

bool RoomForm::IsOptionOn(int type) const { return option && (type >= 2) == isUpperWithOption; }

RoomForm GetRoomForm(GameType game) {
  auto type = [](int number, const char* key) { return PlayType{number, Translate(key)}; };
  switch (game) {
    case GameType::Xito:
      return {.playTypes = {type(1, "@Xito_GameType_7Poker"), type(0, "@Xito_GameType_5Poker")},
              .option = "@Xito_RoomListFilter_DiscardButton",
              .roomType = 3,
              .bettingRule = 1,
              .hasBettingRule = true,
              .seats = {5, 4, 3, 2},
              .hidesTwoSeats = true,
              .resetsTwoSeats = true};
    case GameType::Tienlen:
      return {.playTypes = {type(2, "@Tienlen_RoomType_Winner"), type(1, "@Tienlen_RoomType_Point"),
                            type(0, "@Tienlen_RoomType_Ranking")},
              .roomType = 2,
              .seats = {4, 3, 2}};
    case GameType::TienlenVS: return {.roomType = 3, .seats = {2}};
    case GameType::Tuvo:
      return {.playTypes = {type(0, "@Tuvo_RoomType_Tradition"), type(1, "@Tuvo_RoomType_Normal"),
                            type(2, "@Tuvo_RoomType_Cardpenalty")},
              .roomType = 2,
              .seats = {4, 3, 2}};
    case GameType::Kimbo:
      return {.playTypes = {type(0, "@Rummy_RoomType_Chain"), type(1, "@Rummy_RoomType_NoChain")},
              .option = "@Rummy_RoomType_Mission",
              .isUpperWithOption = false,
              .seats = {4, 3, 2},
              .resetsTwoSeats = true};
    default: return {};
  }
}

std::vector<std::string> GetPlayTypeFilters(GameType game) {
  std::vector<std::string> texts;
  if (game == GameType::Kimbo) {
    for (int type = 0; type < 4; ++type) texts.push_back(GetString(RummyRoomType(type)));
    return texts;
  }
  // One against one there is only one kind of room, yet the three of Tien len can be asked for.
  for (auto& type : GetRoomForm(game == GameType::TienlenVS ? GameType::Tienlen : game).playTypes) {
    texts.push_back(type.text);
  }
  return texts;
}

}  // namespace plazio
