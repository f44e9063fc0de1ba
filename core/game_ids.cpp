#include "core/game_ids.h"

#include "engine/content/texts.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "toolkit/logger.h"

namespace plazio {

namespace {

struct Game {
  GameType type;
  const char *scene, *shopType, *channelIDPrefix, *idString;
  Common::GameType id;
};
constexpr Game noGame{GameType::None, "", "", "", "", Common::XITO};
constexpr Game games[] = {
    {GameType::Xito, SceneNameXito, "XITO", "xito", "Xito", Common::XITO},
    // first, since its prefix holds the next one's
    {GameType::TienlenVS, SceneNameTienlenVS, "TIENLEN", "tienlen_1_1", "tienlen_1_1", Common::TIENLEN_1_1},
    {GameType::Tienlen, SceneNameTienlen, "TIENLEN", "tienlen", "TienLen", Common::TIENLEN},
    {GameType::Tuvo, SceneNameTuvo, "TUVO", "tuvo", "Tuvo", Common::TUVO},
    {GameType::Kimbo, SceneNameRummy, "KIMBO", "kimbo", "Kimbo", Common::KIMBO},
    {GameType::AIO, SceneNameAIOLobby, "", "aio", "", Common::XITO},
};

const Game& Find(GameType type) {
  auto found = std::ranges::find(games, type, &Game::type);
  return found == std::end(games) ? noGame : *found;
}

}  // namespace

const char* GetSceneName(GameType type) { return Find(type).scene; }
const char* GetShopType(GameType type) { return Find(type).shopType; }
const char* GetChannelIDPrefix(GameType type) { return Find(type).channelIDPrefix; }
const char* GetGameIDString(GameType type) { return Find(type).idString; }
Common::GameType GetGameID(GameType type) { return Find(type).id; }

GameType FindGameType(std::string_view text) {
  std::string lower = engine::LowerCase(text);
  for (const Game& game : games) {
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
