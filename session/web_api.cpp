#include "session/web_api.h"

#include <sodium.h>
#include <boost/algorithm/string/join.hpp>
#include <boost/algorithm/string/predicate.hpp>
#include <boost/url/encode.hpp>
#include <boost/url/rfc/unreserved_chars.hpp>

#include "core/game_mode.h"
#include "core/grades.h"
#include "core/remote_config.h"
#include "engine/services/web.h"
#include "session/tavenrix_manager.h"
#include "toolkit/config_loader.h"
#include "toolkit/json_records.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(WebAPIManager)

std::string EncodeQuery(std::string_view value) { return boost::urls::encode(value, boost::urls::unreserved_chars); }

namespace {

namespace json = boost::json;
constexpr auto patience = 2s;
constexpr size_t shortestToken = 3;

std::string Base64(const std::string& text) {
  constexpr int variant = sodium_base64_VARIANT_ORIGINAL;
  std::string encoded(sodium_base64_encoded_len(text.size(), variant) - 1, '\0');  // it counts the end of the text
  sodium_bin2base64(encoded.data(), encoded.size() + 1, reinterpret_cast<const unsigned char*>(text.data()),
                    text.size(), variant);
  return encoded;
}

// Reads `member` of the answer, or all of it, into a T for the callback.
template <class T> std::function<void(const json::value*)> Read(const char* member, WebAPIManager::Answer<T> callback) {
  return [member, callback](const json::value* answer) {
    if (!callback) return;
    T data{};
    if (answer) {
      const json::value* part = *member ? answer->as_object().if_contains(member) : answer;
      if (part && !part->is_null()) ReadJson(*part, data);
    }
    callback(answer ? &data : nullptr);
  };
}

}  // namespace

struct WebAPIManager::Question {
  std::string url;
  std::vector<std::pair<std::string, std::string>> headers = {};
  const char* status = "status";  // the member that says "success"; other servers write it with a capital
  bool needsToken = false;
  std::function<void(const json::value*)> answered = {};
};

void WebAPIManager::AwakeEx() {  // once for the whole run: the configuration is there when the first question comes
  webAPIUrl_ = QuenvarConfigData::Instance().GetClientText("wepApiURL");
  bannerAPIUrl_ = QuenvarConfigData::Instance().GetClientText("bannerApiURL");
}

void WebAPIManager::OnActive() { Listen(Stage::current->onSceneLoaded, &WebAPIManager::EndAll); }

void WebAPIManager::SetAccessTokenV3() { accessToken_ = TavenrixManager::GetAuthProviderAccessToken(); }

WebAPIManager::Question WebAPIManager::Signed(const std::string& path) {
  if (accessToken_.empty()) SetAccessTokenV3();
  return {webAPIUrl_ + path, {{"Authorization", "Bearer " + accessToken_}}, "status", true};
}

void WebAPIManager::Send(Question question) { Start(Ask(std::move(question))); }

Routine WebAPIManager::Ask(Question question) {
  if (question.needsToken && accessToken_.size() < shortestToken) {
    Logger::Error("WepAPI fail URL = " + question.url + " / Error Authorization is null");
    if (question.answered) question.answered(nullptr);
    co_return;
  }
  auto request = Web::Get(question.url, patience);
  for (auto& [name, value] : question.headers) request.Header(name, value);
  WebReply reply = co_await std::move(request);

  json::error_code error;
  json::value answer = json::parse(reply.body, error);
  const json::value* status = !error && answer.is_object() ? answer.as_object().if_contains(question.status) : nullptr;
  const bool isGood = reply.error.empty() && status && status->is_string() &&
                      boost::iequals(std::string(status->as_string()), "success");
  // Players who are no friends are no failure worth a line.
  if (!isGood && reply.body.find("You are not friend each other") == reply.body.npos) {
    Logger::Warning("RequestWepAPI fail / URL = " + question.url + " / error = " + reply.error);
  }
  if (question.answered) question.answered(isGood ? &answer : nullptr);
}

// ---- the questions -------------------------------------------------------------------------------
void WebAPIManager::GetGameFriendList(const std::string& plazioID, int page, int size,
                                      Answer<GameFriendList> callback) {
  Question question = Signed("/api/v3.0/user/friends");
  question.headers.insert(question.headers.end(),
                          {{"plazioId", plazioID}, {"page", std::to_string(page)}, {"size", std::to_string(size)}});
  question.answered = Read<GameFriendList>("data", callback);
  Send(question);
}

void WebAPIManager::GetBlockFriendList(const std::string& plazioID, int page, int size,
                                       Answer<BlockFriendList> callback) {
  Question question = Signed("/api/v3.0/user/block-friends");
  question.headers.insert(question.headers.end(),
                          {{"plazioId", plazioID}, {"page", std::to_string(page)}, {"size", std::to_string(size)}});
  question.answered = Read<BlockFriendList>("data", callback);
  Send(question);
}

void WebAPIManager::GetUserLCSInfo(const std::vector<std::string>& userIDs, const std::string& tokenID,
                                   Answer<std::vector<UserLCSInfo>> callback) {
  Send({webAPIUrl_ + "/api/v2.0/user/lcs",
        {{"plazioIds", boost::algorithm::join(userIDs, ",")}, {"tokenId", tokenID}},
        "status",
        false,
        Read<std::vector<UserLCSInfo>>("data", callback)});
}

void WebAPIManager::GetUserDetailInfo(const std::string& plazioID, const std::string& nickname,
                                      Answer<UserDetailInfo> callback) {
  Question question = Signed("/api/v3.0/user");
  question.headers.insert(question.headers.end(),
                          {{"plazioId", plazioID},
                           {"plazioNickName", Base64(nickname)},
                           {"appName", GetChannelIDPrefix(GameModeManager::GetCurrentGameMode())}});
  question.answered = Read<UserDetailInfo>("data", callback);
  Send(question);
}

void WebAPIManager::GetUserFriend(const std::string& plazioID, const std::string& nickname,
                                  Answer<UserDetailInfo> callback) {
  Question question = Signed("/api/v3.0/user/find-friend");
  question.headers.insert(question.headers.end(),
                          {{"plazioId", plazioID},
                           {"friendNickName", nickname},
                           {"appName", GetChannelIDPrefix(GameModeManager::GetCurrentGameMode())}});
  question.answered = Read<UserDetailInfo>("data", callback);
  Send(question);
}

void WebAPIManager::GetFriendStatusList(const std::string& plazioID, Answer<FriendStatusInfo> callback) {
  Question question = Signed("/api/v3.0/user/find-friend/lcs");
  question.headers.push_back({"plazioId", plazioID});
  question.answered = Read<FriendStatusInfo>("data", callback);
  Send(question);
}

void WebAPIManager::CheckUserFriend(const std::string& friendPlazioID, Answer<std::string> callback) {
  Question question = Signed("/api/v3.0/aio/user/CheckUserFriend");
  question.headers.push_back({"FriendID", friendPlazioID});
  question.answered = Read<std::string>("Status", callback);
  Send(question);
}

void WebAPIManager::CheckUserReport(const std::string& reporterId, const std::string& targetId,
                                    Answer<std::string> callback) {
  Question question{webAPIUrl_ + "/api/v3.0/user/checkReportUser?targetId=" + EncodeQuery(targetId) +
                    "&reporterId=" + EncodeQuery(reporterId)};
  question.answered = Read<std::string>("Status", callback);
  Send(question);
}

void WebAPIManager::GetClassInfo() {
  Question question{webAPIUrl_ + "/api/v1.0/user/class"};
  question.answered = [](const json::value* answer) {
    const json::value* list = answer ? answer->as_object().if_contains("data") : nullptr;
    if (!list) return Logger::Error("Wrong to get config classinfo");
    std::vector<ClassInfo> classes;
    for (const json::value& one : list->as_array()) {
      classes.push_back({one.at("classNumber").to_number<int>(), one.at("minGold").to_number<int64_t>(),
                         one.at("maxGold").to_number<int64_t>()});
    }
    listClassInfo = classes;
  };
  Send(question);
}

void WebAPIManager::GetBannerAds(const std::string& game, int category, Answer<std::vector<BannerInfoJson>> callback) {
  Question question{bannerAPIUrl_ + "/api/v1/getBannerAds?game=" + EncodeQuery(game) +
                    "&category=" + std::to_string(category)};
  question.status = "Status";
  question.answered = Read<std::vector<BannerInfoJson>>("data", callback);
  Send(question);
}

void WebAPIManager::GetTopPopup(Answer<TopPopupData> callback) {
  Question question{webAPIUrl_ + "/api/v1/toppopup/list"};
  question.status = "Status";
  question.answered = Read<TopPopupData>("", callback);
  Send(question);
}

void WebAPIManager::CountClickTopPopUp(const std::string& popupID, Answer<TopPopupJson> callback) {
  Question question{webAPIUrl_ + "/api/v1/toppopup/update/clicktime?pop_up_id=" + EncodeQuery(popupID)};
  question.status = "Status";
  question.answered = Read<TopPopupJson>("", callback);
  Send(question);
}

}  // namespace plazio
