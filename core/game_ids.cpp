#include "core/game_ids.h"

#include "engine/content/texts.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "toolkit/logger.h"

namespace plazio {

namespace {

const GameDefinition games[] = {
    {.type = GameType::Xito,
     .nameTextKey = "@Popup_LocationXito",
     .emblemPicture = "emblem-xito",
     .tilePicture = "ico_box_pirsa",
     .scene = SceneNameXito,
     .package = "xito",
     .appAndBundleName = "xito",
     .fallbackLabelStyleGame = GameType::Xito,
     .eventPageGameCode = "XITO",
     .channelIDPrefix = "xito",
     .requestName = "Xito",
     .id = Common::XITO,
     .roomOptions = {.kinds = {{sevenCardRoom, "@Xito_GameType_7Poker", '7', RoomType::Poker7},
                               {fiveCardRoom, "@Xito_GameType_5Poker", '5', RoomType::Poker5, /*usualMinSeats=*/3}},
                     .extraRuleTextKey = "@Xito_RoomListFilter_DiscardButton",
                     .defaultRoomType = sevenCardRoomWithDiscard,
                     .defaultBettingRule = int(BettingRule::Auto),
                     .aioRoomTypeToJoin = sevenCardRoomWithDiscard,
                     .hasBettingRule = true,
                     .seatChoices = {5, 4, 3, 2}}},
    // Must come before Tienlen. FindGameType returns the first match, and "tienlen_1_1" also contains "tienlen".
    {.type = GameType::TienlenVS,
     .nameTextKey = "@Popup_LocationTienlen1vs1",
     .emblemPicture = "emblem-tienlen",
     .tilePicture = "ico_box_quarvel11",
     .scene = SceneNameTienlenVS,
     .package = "tienlen",
     .appAndBundleName = "tienlen",
     .fallbackLabelStyleGame = GameType::TienlenVS,
     .eventPageGameCode = "TIENLEN",
     .channelIDPrefix = "tienlen_1_1",
     .requestName = "tienlen_1_1",
     .id = Common::TIENLEN_1_1,
     .roomOptions = {.defaultRoomType = int(TienlenRoomType::Duel), .seatChoices = {2}}},
    {.type = GameType::Tienlen,
     .nameTextKey = "@Popup_LocationTienlen",
     .emblemPicture = "emblem-tienlen",
     .tilePicture = "ico_box_quarvel",
     .scene = SceneNameTienlen,
     .package = "tienlen",
     .appAndBundleName = "tienlen",
     .fallbackLabelStyleGame = GameType::Tienlen,
     .eventPageGameCode = "TIENLEN",
     .channelIDPrefix = "tienlen",
     .requestName = "TienLen",
     .id = Common::TIENLEN,
     .roomListLegendTextKey = "@Ui_TienlenLetters",
     .roomOptions = {.kinds = {{int(TienlenRoomType::Winner), "@Tienlen_RoomType_Winner", 'W', RoomType::Winner},
                               {int(TienlenRoomType::Point), "@Tienlen_RoomType_Point", 'P', RoomType::Point},
                               {int(TienlenRoomType::Ranking), "@Tienlen_RoomType_Ranking", 'R', RoomType::Ranking}},
                     .defaultRoomType = int(TienlenRoomType::Winner),
                     .seatChoices = {4, 3, 2},
                     .firstPlayerCountInFilter = 2}},
    {.type = GameType::Tuvo,
     .nameTextKey = "@Popup_LocationTuvo",
     .emblemPicture = "emblem-maubinh",
     .tilePicture = "ico_box_tuvo",
     .scene = SceneNameTuvo,
     .package = "maubinh",
     .appAndBundleName = "tuvo",
     .fallbackLabelStyleGame = GameType::Xito,
     .eventPageGameCode = "TUVO",
     .channelIDPrefix = "tuvo",
     .requestName = "Tuvo",
     .id = Common::TUVO,
     .roomListLegendTextKey = "@Ui_TuvoLetters",
     .roomOptions = {.kinds = {{int(TuvoRoomType::Tradition), "@Tuvo_RoomType_Tradition", 'T'},
                               {int(TuvoRoomType::Normal), "@Tuvo_RoomType_Normal", 'N'},
                               {int(TuvoRoomType::CardPenatly), "@Tuvo_RoomType_Cardpenalty", 'A'}},
                     .defaultRoomType = int(TuvoRoomType::CardPenatly),
                     .seatChoices = {4, 3, 2}}},
    {.type = GameType::Kimbo,
     .nameTextKey = "@Popup_LocationKimbo",
     .emblemPicture = "emblem-rummy",
     .tilePicture = "ico_box_kimbo",
     .scene = SceneNameRummy,
     .package = "rummy",
     .appAndBundleName = "kimbo",
     .fallbackLabelStyleGame = GameType::Tienlen,
     .eventPageGameCode = "KIMBO",
     .channelIDPrefix = "kimbo",
     .requestName = "Kimbo",
     .id = Common::KIMBO,
     .roomListLegendTextKey = "@Ui_RummyLetters",
     .roomOptions = {.kinds = {{int(RummyRoomType::MISSION_CHAIN), "@Rummy_RoomType_Chain", 'M', RoomType::NONE,
                                /*usualMinSeats=*/3},
                               {int(RummyRoomType::MISSION_UNCHAIN), "@Rummy_RoomType_NoChain", 'T'}},
                     .extraRuleTextKey = "@Rummy_RoomType_Mission",
                     .noExtraRulePrefixTextKey = "@Rummy_RoomType_NoMission",
                     .extraRuleAddsTwo = false,
                     .seatChoices = {4, 3, 2},
                     .allowsSeatCountBelowUsualMin = true}},
    {.type = GameType::AIO,
     .scene = SceneNameAIOLobby,
     .appAndBundleName = "aio",
     .fallbackLabelStyleGame = GameType::AIO,
     .channelIDPrefix = "aio",
     .id = Common::XITO},  // the protocol has no number for AIO
};
const GameDefinition noGame{.type = GameType::None, .id = Common::XITO};

}  // namespace

std::span<const GameDefinition> AllGamesIncludingAio() { return games; }

const GameDefinition& GameOf(GameType type) {
  auto found = std::ranges::find(games, type, &GameDefinition::type);
  return found == std::end(games) ? noGame : *found;
}

GameType FindGameType(std::string_view channelID) {
  std::string lower = engine::LowerCase(channelID);
  for (const GameDefinition& game : games) {
    if (lower.find(game.channelIDPrefix) != lower.npos) return game.type;
  }
  return GameType::None;
}

ChannelType ParseChannelType(int channelType) {
  const bool isKnown = channelType >= int(ChannelType::Street) && channelType <= int(ChannelType::Friend);
  return isKnown ? ChannelType(channelType) : ChannelType::None;
}

RoomType ParseRoomType(int roomType, GameType game) {
  const RoomOptions& rooms = GameOf(game).roomOptions;
  const bool usesRoomTypeEnum = !rooms.kinds.empty() && rooms.kinds.front().typeAsEnum != RoomType::NONE;
  if (!usesRoomTypeEnum) Logger::Error("GameType is invalid");
  const RoomKind* kind = rooms.FindKind(roomType);
  return kind ? kind->typeAsEnum : RoomType::NONE;
}

PlayerState ParsePlayerState(int state) {
  if (state == 1) return PlayerState::PLAYER;
  if (state == 2) return PlayerState::WAITER;
  return PlayerState::NONE;
}

}  // namespace plazio
