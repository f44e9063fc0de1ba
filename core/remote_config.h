// What the app takes from the configuration: channels, games, its own switches and addresses, and words that chats
// mask.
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

  std::vector<ChannelData> channelList;
  std::vector<AIOChannelData> channelListAIO;
  std::vector<GameInfo> gameInfoList;

  void LoadData();           // from the document, as soon as it is loaded
  bool IsComplete() const {  // without channels and settings nobody gets in
    return !channelList.empty() && clientSetting_;
  }

  // A member of "client_setting". One that is missing or of another kind reads as `otherwise`.
  std::string GetClientText(std::string_view key, const std::string& otherwise = "") const;
  int GetClientNumber(std::string_view key, int otherwise = 0) const;
  bool GetClientFlag(std::string_view key, bool otherwise = false) const;
  const boost::json::value* GetClientSetting(std::string_view key) const;  // none: there is no such member
  // Whether such a list of games names the present one; what is on for "tienlenvs" is on for "tienlen" too.
  static bool IsForThisGame(std::string_view games);

  // Asks the server for the present numbers. The callback gets the channels of one game, "tienlen", or of all for "",
  // also when the server did not answer: then as they were known before.
  template <class Channel> using Callback = std::function<void(const std::vector<Channel>&)>;
  void RefreshChannelList(const std::string& channelIDPrefix, Callback<ChannelData> callback);
  void RefreshChannelListAIO(const std::string& channelIDPrefix, Callback<AIOChannelData> callback);

  std::string GetAIOChannelID() const;     // to log in with, in the build of all games
  std::string GetRandomChannelID() const;  // in any other
  std::vector<GameType> GetListGameLobbyAIO() const;

  std::string CheckForbiddenWords(std::string_view text) const;  // each letter of such a word becomes a "*"

 private:
  template <class Channel>
  void Refresh(std::vector<Channel>& list, const std::string& prefix, Callback<Channel> callback);
  std::shared_ptr<const boost::json::value> clientSetting_;  // stays while another document is loaded
  std::vector<std::vector<std::string>> forbiddenWords_;     // as letters in lower case, the longest first
};

}  // namespace plazio
