#include "portal/channels.h"

#include <algorithm>
#include <boost/algorithm/string/case_conv.hpp>

namespace plazio {

// The protocol calls Mau binh "Tuvo", rummy "Kimbo", and Tien len for two players "TIENLEN_1_1".
std::span<const Game> Games() {
  static const std::vector<Game> games{
      {.ownAppId = "xito", .channelPrefix = "XITO", .type = Common::XITO, .packageName = "xito"},
      {.ownAppId = "tienlen", .channelPrefix = "TIENLEN", .type = Common::TIENLEN, .packageName = "tienlen"},
      {.ownAppId = "tienlen", .channelPrefix = "TIENLEN_1_1", .type = Common::TIENLEN_1_1},
      {.ownAppId = "tuvo", .channelPrefix = "TUVO", .type = Common::TUVO, .packageName = "maubinh"},
      {.ownAppId = "kimbo", .channelPrefix = "KIMBO", .type = Common::KIMBO, .packageName = "rummy"}};
  return games;
}

const Game* FindGame(Common::GameType type) {
  auto found = std::ranges::find(Games(), type, &Game::type);
  return found == Games().end() ? nullptr : &*found;
}

std::span<const Channel> Channels() {
  using Common::ChannelInfo;
  static const std::vector<Channel> channels = [] {
    std::vector<Channel> all;
    for (const Game& game : Games()) {
      all.push_back({.id = game.channelPrefix + ":FREE-1",
                     .game = &game,
                     .type = ChannelInfo::CHANNEL_FREE,
                     .stakes = {100, 500},
                     .minGoldToEnter = 500});
      all.push_back({.id = game.channelPrefix + ":AMA-1",
                     .game = &game,
                     .type = ChannelInfo::CHANNEL_AMATEUR,
                     .stakes = {1'000, 5'000},
                     .minGoldToEnter = 50'000});
      all.push_back({.id = game.channelPrefix + ":PRO-1",
                     .game = &game,
                     .type = ChannelInfo::CHANNEL_PRO,
                     .stakes = {10'000, 50'000},
                     .minGoldToEnter = 1'000'000});  // more than new players have
      all.push_back({.id = game.channelPrefix + ":FRIEND-1",
                     .game = &game,
                     .type = ChannelInfo::CHANNEL_FRIEND,
                     .stakes = {100, 1'000},
                     .minGoldToEnter = 1'000});
    }
    return all;
  }();
  return channels;
}

const Channel* FindChannel(std::string_view id) {
  auto found = std::ranges::find(Channels(), id, &Channel::id);
  return found == Channels().end() ? nullptr : &*found;
}

std::string ChannelPrefixOf(std::string_view channelId) {
  return boost::to_upper_copy(std::string(channelId.substr(0, channelId.find(':'))));
}

}  // namespace plazio
