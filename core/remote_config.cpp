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

template <class Record> std::vector<Record> GetValueList(const json::value* list, std::string_view name) {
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

std::string ChannelPrefix(const std::string& channelID) {  // empty if the id is not that of a game's channel
  const size_t colon = channelID.find(':');
  return colon == channelID.npos ? "" : boost::to_lower_copy(channelID.substr(0, colon));
}

template <class Channel>
std::vector<Channel> FilterByPrefix(const std::vector<Channel>& all, const std::string& prefix) {
  if (prefix.empty()) return all;
  std::vector<Channel> fitting;
  std::ranges::copy_if(all, std::back_inserter(fitting), [&](auto& c) { return ChannelPrefix(c.channelID) == prefix; });
  return fitting;
}

std::vector<std::string> LowerCaseCharacters(std::string_view composed) {
  std::vector<std::string> letters;
  for (auto letter : SplitCharacters(composed)) letters.push_back(LowerCase(letter));
  return letters;
}

}  // namespace

QuenvarConfigData& QuenvarConfigData::Instance() { return engine::Stage::current->GetOrCreate<QuenvarConfigData>(); }

void QuenvarConfigData::LoadData() {
  engine::Print(LogType::Log, " -------- QUENVAR LOAD JSON DATA --------- ");
  const json::value* channels = ConfigLoader::Find("channelList");
  channelList = GetValueList<ChannelData>(channels, "channelList");
  channelListAIO = GetValueList<AIOChannelData>(channels, "channelList");
  gameInfoList = GetValueList<GameInfo>(ConfigLoader::Find("gameInfo"), "gameInfo");
  const json::value* settings = ConfigLoader::Find("client_setting");
  clientSetting_ = settings ? std::make_shared<json::value>(*settings) : nullptr;
  forbiddenWords_.clear();
  if (const json::value* words = ConfigLoader::Find("forbidden_words"); words && words->is_array()) {
    for (const json::value& word : words->as_array()) {
      if (word.is_string())
        forbiddenWords_.push_back(LowerCaseCharacters(NormalizeUnicode(std::string(word.as_string()))));
    }
  }
  // A word that consists only of "*" would be found again and again.
  std::erase_if(forbiddenWords_,
                [](auto& word) { return std::ranges::all_of(word, [](auto& c) { return c == "*"; }); });
  std::ranges::stable_sort(forbiddenWords_, std::ranges::greater(), &std::vector<std::string>::size);
}

// ---- client settings -----------------------------------------------------------------------------
const json::value* QuenvarConfigData::GetClientSetting(std::string_view key) const {
  const json::object* settings = clientSetting_ ? clientSetting_->if_object() : nullptr;
  return settings ? settings->if_contains(key) : nullptr;
}
std::string QuenvarConfigData::GetClientText(std::string_view key, const std::string& otherwise) const {
  const json::value* value = GetClientSetting(key);
  return value && value->is_string() ? std::string(value->as_string()) : otherwise;
}
int QuenvarConfigData::GetClientNumber(std::string_view key, int otherwise) const {
  const json::value* value = GetClientSetting(key);
  json::error_code error;
  const int number = value && value->is_number() ? value->to_number<int>(error) : otherwise;
  return error ? otherwise : number;
}
bool QuenvarConfigData::GetClientFlag(std::string_view key, bool otherwise) const {
  const json::value* value = GetClientSetting(key);
  return value && value->is_bool() ? value->as_bool() : otherwise;
}
bool QuenvarConfigData::IsForThisGame(std::string_view games) {
  return boost::icontains(games, ToString(GameModeManager::GetCurrentGameMode()));
}

// ---- channels ------------------------------------------------------------------------------------
static std::string ConfigUrl() { return BrovikCoreInspector::Instance()->GetTargetServerData().configUrl; }
static std::string ChannelListUrl() { return ConfigUrl() + "?key=channelList"; }

template <class Channel>
void QuenvarConfigData::Refresh(std::vector<Channel>& list, const std::string& prefix, Callback<Channel> callback) {
  ConfigLoader::Instance()->Download(ChannelListUrl(), [this, &list, prefix, callback](const ConfigDownload& download) {
    if (download.result == ConfigLoaderResult::Timeout) {
      Logger::Error("RefreshChannelList failed ! timeout");
    } else if (download.result != ConfigLoaderResult::Success) {
      Logger::Error("RefreshChannelList failed ! error=" + download.error);
    } else {
      const json::value document = json::parse(download.text);
      const json::value* channels = document.is_object() ? document.as_object().if_contains("channelList") : nullptr;
      list = GetValueList<Channel>(channels, "channelList");
      // Unreadable or empty: return to the configuration's list, or there would be no game to choose.
      if (list.empty()) {
        Logger::Error("RefreshChannelList json parsing error / json = " + download.text);
        LoadData();
      }
    }
    if (callback) callback(FilterByPrefix(list, prefix));
  });
}
void QuenvarConfigData::RefreshChannelList(const std::string& prefix, Callback<ChannelData> callback) {
  engine::Print(LogType::Log, engine::Format("RefreshChannelList--{0}-->{1}-->{2}", ConfigLoader::GetGameID(),
                                             Preferences::Environment.Get(), ChannelListUrl()));
  Refresh(channelList, prefix, std::move(callback));
}
void QuenvarConfigData::RefreshChannelListAIO(const std::string& prefix, Callback<AIOChannelData> callback) {
  Logger::Log(engine::Format("RefreshChannelListAIO: channelID: {0}--GameId: {1}--Link: {2}", prefix,
                             ConfigLoader::GetGameID(), ConfigUrl()));
  Refresh(channelListAIO, prefix, std::move(callback));
}

std::string QuenvarConfigData::GetAIOChannelID() const {
  std::string last = "AIO:SPACE";
  for (const ChannelData& channel : channelList) {
    if (boost::to_lower_copy(channel.channelID).find("aio") != std::string::npos) last = channel.channelID;
  }
  return last;
}

std::string QuenvarConfigData::GetRandomChannelID() const {
  if (channelList.empty()) {
    Logger::Error("GetRandomChannelID Error channelList is Empty");
    return BrovikCoreInspector::Instance()->channelId;
  }
  const std::string prefix = GetChannelIDPrefix(GameModeManager::GetCurrentGameMode());
  const std::vector<ChannelData> candidates = FilterByPrefix(channelList, prefix);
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
    for (const GameDefinition& game : AllGames() | std::views::reverse) {
      // An id with "tienlen_1_1" also counts for Tien len, which comes first.
      const bool isNamed = *game.package && id.find(game.channelIDPrefix) != id.npos;
      if (isNamed && !std::ranges::count(games, game.type)) games.push_back(game.type);
    }
  }
  return games;
}

// ---- chat ----------------------------------------------------------------------------------------
std::string QuenvarConfigData::CheckForbiddenWords(std::string_view text) const {
  if (forbiddenWords_.empty()) return std::string(text);
  const std::string composed = NormalizeUnicode(text);
  std::vector<std::string_view> letters = SplitCharacters(composed);
  std::vector<std::string> lower = LowerCaseCharacters(composed);
  for (const auto& word : forbiddenWords_) {
    while (true) {
      const auto found = std::ranges::search(lower, word);
      if (found.empty()) break;
      for (auto at = found.begin(); at != found.end(); ++at) {
        *at = "*";
        letters[at - lower.begin()] = "*";
      }
    }
  }
  std::string masked;
  for (auto letter : letters) masked += letter;
  return masked;
}

}  // namespace plazio
