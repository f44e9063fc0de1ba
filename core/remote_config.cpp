#include "core/remote_config.h"

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/algorithm/string/predicate.hpp>
#include <ranges>

#include "core/game_mode.h"
#include "engine/content/texts.h"
#include "toolkit/config_loader.h"
#include "toolkit/json_records.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"
#include "toolkit/random.h"

namespace plazio {

namespace {

namespace json = boost::json;

// If the list is missing or one of its records is invalid, logs an error with `name` and returns an empty list.
template <class Record> std::vector<Record> ReadRecords(const json::value* list, std::string_view name) {
  std::vector<Record> records;
  try {
    if (!list) throw std::runtime_error("missing");
    ReadJson(*list, records);
  } catch (const std::exception&) {
    Logger::Error("[Get Error] GetValueList Error key : " + std::string(name));
    records.clear();
  }
  return records;
}

// Returns "tienlen" for "TIENLEN:FREE-1". Returns an empty string if the id has no colon.
std::string ChannelPrefixInLowerCase(const std::string& channelID) {
  const size_t colon = channelID.find(':');
  return colon == channelID.npos ? "" : boost::to_lower_copy(channelID.substr(0, colon));
}

// Returns the channels whose id has exactly this prefix before the colon, or all channels if the prefix is empty.
template <class Channel> std::vector<Channel> FilterByGame(const std::vector<Channel>& all, const std::string& prefix) {
  if (prefix.empty()) return all;
  std::vector<Channel> matching;
  std::ranges::copy_if(all, std::back_inserter(matching),
                       [&](const Channel& channel) { return ChannelPrefixInLowerCase(channel.channelID) == prefix; });
  return matching;
}

// The text must be the result of NormalizeUnicode.
std::vector<std::string> LowerCaseCharacters(std::string_view text) {
  std::vector<std::string> characters;
  for (std::string_view character : SplitCharacters(text)) characters.push_back(LowerCase(character));
  return characters;
}

}  // namespace

QuenvarConfigData& QuenvarConfigData::Instance() {
  return engine::Stage::current->GetOrCreateSingleton<QuenvarConfigData>();
}

void QuenvarConfigData::LoadData() {
  engine::Print(LogType::Log, " -------- QUENVAR LOAD JSON DATA --------- ");
  const json::value* channels = ConfigLoader::Find("channelList");
  channelList = ReadRecords<ChannelData>(channels, "channelList");
  channelListAIO = ReadRecords<AIOChannelData>(channels, "channelList");
  gameInfoList = ReadRecords<GameInfo>(ConfigLoader::Find("gameInfo"), "gameInfo");
  const json::value* settings = ConfigLoader::Find("client_setting");
  clientSetting_ = settings ? std::make_shared<json::value>(*settings) : nullptr;
  forbiddenWords_.clear();
  if (const json::value* words = ConfigLoader::Find("forbidden_words"); words && words->is_array()) {
    for (const json::value& word : words->as_array()) {
      if (word.is_string())
        forbiddenWords_.push_back(LowerCaseCharacters(NormalizeUnicode(std::string(word.as_string()))));
    }
  }
  // A word that consists only of "*" would still be found after masking it, and CheckForbiddenWords would never end.
  std::erase_if(forbiddenWords_,
                [](auto& word) { return std::ranges::all_of(word, [](auto& c) { return c == "*"; }); });
  std::ranges::stable_sort(forbiddenWords_, std::ranges::greater(), &std::vector<std::string>::size);
}

// ---- client settings -----------------------------------------------------------------------------
const json::value* QuenvarConfigData::GetClientSetting(std::string_view key) const {
  const json::object* settings = clientSetting_ ? clientSetting_->if_object() : nullptr;
  return settings ? settings->if_contains(key) : nullptr;
}
std::string QuenvarConfigData::GetClientText(std::string_view key, const std::string& defaultValue) const {
  const json::value* value = GetClientSetting(key);
  return value && value->is_string() ? std::string(value->as_string()) : defaultValue;
}
int QuenvarConfigData::GetClientNumber(std::string_view key, int defaultValue) const {
  const json::value* value = GetClientSetting(key);
  json::error_code error;
  const int number = value && value->is_number() ? value->to_number<int>(error) : defaultValue;
  return error ? defaultValue : number;
}
bool QuenvarConfigData::GetClientFlag(std::string_view key, bool defaultValue) const {
  const json::value* value = GetClientSetting(key);
  return value && value->is_bool() ? value->as_bool() : defaultValue;
}
bool QuenvarConfigData::IsCurrentGameIn(std::string_view games) {
  return boost::icontains(games, ToString(GameModeManager::GetCurrentGameMode()));
}

// ---- channels ------------------------------------------------------------------------------------
// URL of the whole configuration, on the server that the app uses.
static std::string ConfigUrl() { return BrovikCoreInspector::Instance()->GetTargetServerData().configUrl; }
static std::string ChannelListUrl() { return ConfigUrl() + "?key=channelList"; }

template <class Channel>
void QuenvarConfigData::Refresh(std::vector<Channel>& list, const std::string& prefix, Callback<Channel> callback) {
  ConfigLoader::Instance()->Download(ChannelListUrl(), [this, &list, prefix,
                                                        callback](const ConfigTextOrError& download) {
    if (download.result == ConfigLoaderResult::Timeout) {
      Logger::Error("RefreshChannelList failed ! timeout");
    } else if (download.result != ConfigLoaderResult::Success) {
      Logger::Error("RefreshChannelList failed ! error=" + download.error);
    } else {
      const json::value document = json::parse(download.text);
      const json::value* channels = document.is_object() ? document.as_object().if_contains("channelList") : nullptr;
      list = ReadRecords<Channel>(channels, "channelList");
      if (list.empty()) {
        Logger::Error("RefreshChannelList json parsing error / json = " + download.text);
        LoadData();  // restores `list` from the last full download, because the player needs a channel
      }
    }
    if (callback) callback(FilterByGame(list, prefix));
  });
}
void QuenvarConfigData::RefreshChannelList(const std::string& channelIDPrefix, Callback<ChannelData> callback) {
  engine::Print(LogType::Log, engine::Format("RefreshChannelList--{0}-->{1}-->{2}", ConfigLoader::GetGameID(),
                                             Preferences::Environment.Get(), ChannelListUrl()));
  Refresh(channelList, channelIDPrefix, std::move(callback));
}
void QuenvarConfigData::RefreshChannelListAIO(const std::string& channelIDPrefix, Callback<AIOChannelData> callback) {
  Logger::Log(engine::Format("RefreshChannelListAIO: channelID: {0}--GameId: {1}--Link: {2}", channelIDPrefix,
                             ConfigLoader::GetGameID(), ConfigUrl()));
  Refresh(channelListAIO, channelIDPrefix, std::move(callback));
}

std::string QuenvarConfigData::GetAIOChannelID() const {
  std::string id = "AIO:SPACE";
  for (const ChannelData& channel : channelList) {  // the last match counts
    if (boost::to_lower_copy(channel.channelID).find("aio") != std::string::npos) id = channel.channelID;
  }
  return id;
}

std::string QuenvarConfigData::GetRandomChannelID() const {
  if (channelList.empty()) {
    Logger::Error("GetRandomChannelID Error channelList is Empty");
    return BrovikCoreInspector::Instance()->channelId;
  }
  const std::string prefix = GetChannelIDPrefix(GameModeManager::GetCurrentGameMode());
  const std::vector<ChannelData> candidates = FilterByGame(channelList, prefix);
  if (!prefix.empty() && !candidates.empty())
    return candidates[RandomBetween<size_t>(0, candidates.size() - 1)].channelID;
  Logger::Error("GetRandomChannelID Error / game = " + prefix);
  return BrovikCoreInspector::Instance()->channelId;
}

std::vector<GameType> QuenvarConfigData::GetListGameLobbyAIO() const {
  std::vector<GameType> games;
  for (const AIOChannelData& channel : channelListAIO) {
    if (!channel.isLobby) continue;
    const std::string id = boost::to_lower_copy(channel.channelID);
    for (const GameDefinition& game : AllGamesIncludingAio() | std::views::reverse) {
      // An id with "tienlen_1_1" also contains "tienlen", so it adds both games. AllGamesIncludingAio has TienlenVS
      // before Tienlen. The loop runs backwards, so that the lobby shows Tienlen first.
      const bool isInId = game.type != GameType::AIO && id.find(game.channelIDPrefix) != id.npos;
      if (isInId && !std::ranges::count(games, game.type)) games.push_back(game.type);
    }
  }
  return games;
}

// ---- chat ----------------------------------------------------------------------------------------
std::string QuenvarConfigData::CheckForbiddenWords(std::string_view text) const {
  if (forbiddenWords_.empty()) return std::string(text);
  const std::string normalized = NormalizeUnicode(text);
  std::vector<std::string_view> characters = SplitCharacters(normalized);
  std::vector<std::string> lowerCase = LowerCaseCharacters(normalized);
  for (const auto& word : forbiddenWords_) {
    while (true) {
      const auto found = std::ranges::search(lowerCase, word);
      if (found.empty()) break;
      for (auto character = found.begin(); character != found.end(); ++character) {
        *character = "*";
        characters[character - lowerCase.begin()] = "*";
      }
    }
  }
  std::string masked;
  for (std::string_view character : characters) masked += character;
  return masked;
}

}  // namespace plazio
