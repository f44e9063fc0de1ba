#include "core/game_ids.h"

#include "engine/content/texts.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "toolkit/logger.h"

namespace plazio {

namespace {

constexpr GameRow noGame{GameType::None, "", "", "", "", "", GameType::None, "", "", "", Common::XITO, "", ""};
constexpr GameRow games[] = {
    {.type = GameType::Xito,
     .name = "@Popup_LocationXito",
     .emblem = "emblem-xito",
     .tile = "ico_box_pirsa",
     .scene = SceneNameXito,
     .package = "xito",
     .look = GameType::Xito,
     .shopType = "XITO",
     .channelIDPrefix = "xito",
     .idString = "Xito",
     .id = Common::XITO,
     .roomLetters = "5757",
     .lettersText = ""},
    {.type = GameType::TienlenVS,  // before the next one, whose prefix its own holds
     .name = "@Popup_LocationTienlen1vs1",
     .emblem = "emblem-tienlen",
     .tile = "ico_box_quarvel11",
     .scene = SceneNameTienlenVS,
     .package = "tienlen",
     .look = GameType::TienlenVS,
     .shopType = "TIENLEN",
     .channelIDPrefix = "tienlen_1_1",
     .idString = "tienlen_1_1",
     .id = Common::TIENLEN_1_1,
     .roomLetters = "",
     .lettersText = ""},
    {.type = GameType::Tienlen,
     .name = "@Popup_LocationTienlen",
     .emblem = "emblem-tienlen",
     .tile = "ico_box_quarvel",
     .scene = SceneNameTienlen,
     .package = "tienlen",
     .look = GameType::Tienlen,
     .shopType = "TIENLEN",
     .channelIDPrefix = "tienlen",
     .idString = "TienLen",
     .id = Common::TIENLEN,
     .roomLetters = "RPW",
     .lettersText = "@Ui_TienlenLetters"},
    {.type = GameType::Tuvo,
     .name = "@Popup_LocationTuvo",
     .emblem = "emblem-maubinh",
     .tile = "ico_box_tuvo",
     .scene = SceneNameTuvo,
     .package = "maubinh",
     .look = GameType::Xito,
     .shopType = "TUVO",
     .channelIDPrefix = "tuvo",
     .idString = "Tuvo",
     .id = Common::TUVO,
     .roomLetters = "TNA",
     .lettersText = "@Ui_TuvoLetters"},
    {.type = GameType::Kimbo,
     .name = "@Popup_LocationKimbo",
     .emblem = "emblem-rummy",
     .tile = "ico_box_kimbo",
     .scene = SceneNameRummy,
     .package = "rummy",
     .look = GameType::Tienlen,
     .shopType = "KIMBO",
     .channelIDPrefix = "kimbo",
     .idString = "Kimbo",
     .id = Common::KIMBO,
     .roomLetters = "MTMT",
     .lettersText = "@Ui_RummyLetters"},
    {.type = GameType::AIO,
     .name = "",
     .emblem = "",
     .tile = "",
     .scene = SceneNameAIOLobby,
     .package = "",
     .look = GameType::AIO,
     .shopType = "",
     .channelIDPrefix = "aio",
     .idString = "",
     .id = Common::XITO,
     .roomLetters = "",
     .lettersText = ""},
};

}  // namespace

std::span<const GameRow> AllGames() { return games; }

const GameRow& GameOf(GameType type) {
  auto found = std::ranges::find(games, type, &GameRow::type);
  return found == std::end(games) ? noGame : *found;
}

GameType FindGameType(std::string_view text) {
  std::string lower = engine::LowerCase(text);
  for (const GameRow& game : games) {
    if (lower.find(game.channelIDPrefix) != lower.npos) return game.type;
  }
  return GameType::None;
}

ChannelType ParseChannelType(int channelType) {
  return channelType >= 0 && channelType <= 7 ? ChannelType(channelType) : ChannelType::None;
}

RoomType ParseRoomType(int roomType, GameType game) {
  if (game == GameType::Xito) return roomType & 1 ? RoomType::Poker7 : RoomType::Poker5;
  if (game != GameType::Tienlen) {
    Logger::Error("GameType is invalid");
    return RoomType::NONE;
  }
  constexpr RoomType types[] = {RoomType::Ranking, RoomType::Point, RoomType::Winner};
  return roomType >= 0 && roomType < 3 ? types[roomType] : RoomType::NONE;
}

PlayerState ParsePlayerState(int state) {
  return state == 1 ? PlayerState::PLAYER : state == 2 ? PlayerState::WAITER : PlayerState::NONE;
}

}  // namespace plazio
