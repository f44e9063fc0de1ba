// The app's configuration from the server: channels, games, switches, URLs, and words that are masked in chats.
#pragma once
#include <boost/json/fwd.hpp>
#include <functional>
#include <memory>

#include "core/game_ids.h"
#include "toolkit/config_records.h"

namespace plazio {

class QuenvarConfigData {
 public:
  static QuenvarConfigData& Instance();

  std::vector<ChannelData> channelList;        // the channels of all games
  std::vector<AIOChannelData> channelListAIO;  // the same channels, with more data for the all-in-one app
  std::vector<GameInfo> gameInfoList;          // unused

  void LoadData();  // reads the document that ConfigLoader loaded
  // Whether there are channels and settings. The client cannot log in without them.
  bool IsComplete() const { return !channelList.empty() && clientSetting_; }

  // ---- members of the configuration's object "client_setting"
  // Returns `defaultValue` if there is no such member or if it is not a string.
  std::string GetClientText(std::string_view key, const std::string& defaultValue = "") const;
  int GetClientNumber(std::string_view key, int defaultValue = 0) const;      // the same for numbers
  bool GetClientFlag(std::string_view key, bool defaultValue = false) const;  // the same for truth values
  const boost::json::value* GetClientSetting(std::string_view key) const;     // null if there is no such member

  // `games` is a list such as "xito,tuvo". "tienlenvs" in the list also counts for "tienlen".
  static bool IsCurrentGameIn(std::string_view games);

  template <class Channel> using Callback = std::function<void(const std::vector<Channel>&)>;
  // Downloads the channels. The callback gets those of one game, such as "tienlen", or all if the prefix is empty. If
  // the download fails, the callback gets the channels that are already known.
  void RefreshChannelList(const std::string& channelIDPrefix, Callback<ChannelData> callback);
  void RefreshChannelListAIO(const std::string& channelIDPrefix, Callback<AIOChannelData> callback);

  std::string GetAIOChannelID() const;                // the all-in-one app logs in with this channel
  std::string GetRandomChannelID() const;             // a random channel of the game, for apps with only one game
  std::vector<GameType> GetListGameLobbyAIO() const;  // the games that the all-in-one app offers

  std::string CheckForbiddenWords(std::string_view text) const;  // replaces each character of a forbidden word by "*"

 private:
  template <class Channel>
  void Refresh(std::vector<Channel>& list, const std::string& prefix, Callback<Channel> callback);
  // A copy, which stays if ConfigLoader later fails to load another document. Null if there are no settings.
  std::shared_ptr<const boost::json::value> clientSetting_;
  // Each word is a list of characters in lower case. Longer words come first, because they may contain shorter ones.
  std::vector<std::vector<std::string>> forbiddenWords_;
};

}  // namespace plazio
