#include "portal/channels.h"

#include <algorithm>
#include <boost/algorithm/string/case_conv.hpp>

namespace plazio {

// The protocol calls Mau binh "Tuvo", and rummy "Kimbo".
std::span<const Game> Games() {
  static const std::vector<Game> games{{"xito", "XITO", Common::XITO, "xito"},
                                       {"tienlen", "TIENLEN", Common::TIENLEN, "tienlen"},
                                       {"tienlen", "TIENLEN_1_1", Common::TIENLEN_1_1, ""},
                                       {"tuvo", "TUVO", Common::TUVO, "maubinh"},
                                       {"kimbo", "KIMBO", Common::KIMBO, "rummy"}};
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
      all.push_back({game.channelPrefix + ":FREE-1", &game, ChannelInfo::CHANNEL_FREE, 1, {100, 500}, 500});
      all.push_back({game.channelPrefix + ":AMA-1", &game, ChannelInfo::CHANNEL_AMATEUR, 1, {1000, 5000}, 50000});
      // New players have too little gold for this channel.
      all.push_back({game.channelPrefix + ":PRO-1", &game, ChannelInfo::CHANNEL_PRO, 1, {10000, 50000}, 1000000});
      all.push_back({game.channelPrefix + ":FRIEND-1", &game, ChannelInfo::CHANNEL_FRIEND, 1, {100, 1000}, 1000});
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
