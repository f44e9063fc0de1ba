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
constexpr auto answerTime = 2s;
constexpr size_t shortestToken = 10;  // "Bearer " and three characters

std::string Base64(const std::string& text) {
  constexpr int variant = sodium_base64_VARIANT_ORIGINAL;
  std::string encoded(sodium_base64_encoded_len(text.size(), variant) - 1, '\0');  // it counts the end of the text
  sodium_bin2base64(encoded.data(), encoded.size() + 1, reinterpret_cast<const unsigned char*>(text.data()),
                    text.size(), variant);
  return encoded;
}

using Headers = std::vector<std::pair<std::string, std::string>>;

// Whether a question is signed with the player's token, how an answer says whether it is one, and what the log has of
// it.
struct Envelope {
  const char* status;        // the member that says "success", in letters of any case
  const char* result = "";   // before the whole answer
  const char* refusal = "";  // before why there is none; empty: that is no failure
  const char* reason = "errorMessage";
  bool isSigned = false;
};
constexpr Envelope player{"status", "API-Result: ", "errorMessage", "errorMessage", true};
constexpr Envelope anybody{"status", "API-Result: ", "errorMessage"};
constexpr Envelope friendship{"status", "CheckFriend-Result: ", "output.code", "errorMessage", true};
constexpr Envelope report{"status", "CheckReport-Result: "};
constexpr Envelope offer{"Status", "", "output.status", "Status"};

std::string TextOf(const json::value& answer, const char* member) {
  const json::value* text = answer.is_object() ? answer.as_object().if_contains(member) : nullptr;
  return text && text->is_string() ? std::string(text->as_string()) : "";
}

// Reads `member` of the answer, or all of it, into a T for the callback. What does not fit is no answer.
template <class T>
std::function<void(const json::value*)> Read(const char* member, std::function<void(const T*)> callback) {
  return [member, callback](const json::value* answer) {
    T data{};
    const bool isRead = answer && Guard("WebAPIManager", "answer", [&] {
                          const json::value* part = *member ? answer->as_object().if_contains(member) : answer;
                          if (part) ReadJson(*part, data);
                        });
    if (callback) callback(isRead ? &data : nullptr);
  };
}

std::string Address(std::string_view service) { return QuenvarConfigData::Instance().GetClientText(service); }
std::string WebApi() { return Address("wepApiURL"); }

std::string AppName() { return std::string(GetChannelIDPrefix(GameModeManager::GetCurrentGameMode())); }

}  // namespace

struct WebAPIManager::Question {
  const Envelope& envelope;
  std::string url;
  Headers headers;
  std::function<void(const json::value*)> answered;
};

void WebAPIManager::OnActive() { Listen(Stage::current->onSceneLoaded, &WebAPIManager::EndAll); }

void WebAPIManager::EndAll(const std::string&) {
  StopRoutines();
  if (listClassInfo->empty() && !WebApi().empty()) GetClassInfo();  // the first try may have ended with its scene
}

void WebAPIManager::SetAccessTokenV3() { accessToken_ = TavenrixManager::GetAuthProviderAccessToken(); }

std::string WebAPIManager::GetAccessTokenV3() {
  if (accessToken_.empty()) SetAccessTokenV3();
  return "Bearer " + accessToken_;
}

void WebAPIManager::Send(Question question) { Start(Ask(std::move(question))); }

Routine WebAPIManager::Ask(Question question) {
  const auto& [envelope, url, headers, answered] = question;
  const std::string token = envelope.isSigned ? GetAccessTokenV3() : "";
  if (envelope.isSigned && token.size() < shortestToken) {
    Logger::Error("WepAPI fail URL = " + url + " / Error Authorization is null");
    answered(nullptr);
    co_return;
  }
  if (url.starts_with("/")) {
    Logger::Warning("the configuration names no server for " + url);
    answered(nullptr);
    co_return;
  }
  auto request = Web::Get(url, answerTime);
  if (envelope.isSigned) request.Header("Authorization", token);
  for (auto& [name, value] : headers) request.Header(name, value);
  const WebReply reply = co_await std::move(request);

  json::error_code error;
  const json::value answer = json::parse(reply.body, error);
  const bool isGood = reply.error.empty() && boost::iequals(TextOf(answer, envelope.status), "success");
  const std::string failure = "RequestWepAPI fail / URL = " + url + " / ";
  if (!reply.error.empty()) {
    Logger::Error(failure + "error = " + reply.error + " / text = " + reply.body);
  } else {
    const std::string reason = TextOf(answer, envelope.reason);
    if (*envelope.result) Logger::Info(envelope.result + reply.body);
    if (!isGood && *envelope.refusal && reason.find("You are not friend each other") == reason.npos) {
      Logger::Error(failure + envelope.refusal + " = " + reason);
    }
  }
  answered(isGood ? &answer : nullptr);
}

// ---- the questions -------------------------------------------------------------------------------
void WebAPIManager::GetGameFriendList(const std::string& plazioID, int page, int size,
                                      Answer<GameFriendList> callback) {
  Send({player,
        WebApi() + "/api/v3.0/user/friends",
        {{"plazioId", plazioID}, {"page", std::to_string(page)}, {"size", std::to_string(size)}},
        Read("data", callback)});
}

void WebAPIManager::GetBlockFriendList(const std::string& plazioID, int page, int size,
                                       Answer<BlockFriendList> callback) {
  Send({player,
        WebApi() + "/api/v3.0/user/block-friends",
        {{"plazioId", plazioID}, {"page", std::to_string(page)}, {"size", std::to_string(size)}},
        Read("data", callback)});
}

void WebAPIManager::GetUserLCSInfo(const std::vector<std::string>& userIDs, const std::string& tokenID,
                                   Answer<std::vector<UserLCSInfo>> callback) {
  Send({anybody,
        WebApi() + "/api/v2.0/user/lcs",
        {{"plazioIds", boost::algorithm::join(userIDs, ",")}, {"tokenId", tokenID}},
        Read("data", callback)});
}

void WebAPIManager::GetUserDetailInfo(const std::string& plazioID, const std::string& nickname,
                                      Answer<UserDetailInfo> callback) {
  Send({player,
        WebApi() + "/api/v3.0/user",
        {{"plazioId", plazioID}, {"plazioNickName", Base64(nickname)}, {"appName", AppName()}},
        Read("data", callback)});
}

void WebAPIManager::GetUserFriend(const std::string& plazioID, const std::string& nickname,
                                  Answer<UserDetailInfo> callback) {
  Send({player,
        WebApi() + "/api/v3.0/user/find-friend",
        {{"plazioId", plazioID}, {"friendNickName", nickname}, {"appName", AppName()}},
        Read("data", callback)});
}

void WebAPIManager::GetFriendStatusList(const std::string& plazioID, Answer<FriendStatusInfo> callback) {
  Send({player, WebApi() + "/api/v3.0/user/find-friend/lcs", {{"plazioId", plazioID}}, Read("data", callback)});
}

void WebAPIManager::CheckUserFriend(const std::string& friendPlazioID, Answer<std::string> callback) {
  Send({friendship,
        WebApi() + "/api/v3.0/aio/user/CheckUserFriend",
        {{"FriendID", friendPlazioID}},
        Read("Status", callback)});
}

void WebAPIManager::CheckUserReport(const std::string& reporterId, const std::string& targetId,
                                    Answer<std::string> callback) {
  const std::string who = "targetId=" + EncodeQuery(targetId) + "&reporterId=" + EncodeQuery(reporterId);
  Send({report, WebApi() + "/api/v3.0/user/checkReportUser?" + who, {}, Read("Status", callback)});
}

void WebAPIManager::GetClassInfo() {
  const Answer<std::vector<ClassInfo>> keep = [](const std::vector<ClassInfo>* classes) {
    if (!classes) return Logger::Error("Wrong to get config classinfo");
    listClassInfo = *classes;
  };
  Send({anybody, WebApi() + "/api/v1.0/user/class", {}, Read("data", keep)});
}

void WebAPIManager::GetBannerAds(const std::string& game, int category, Answer<std::vector<BannerInfoJson>> callback) {
  const std::string what = "game=" + EncodeQuery(game) + "&category=" + std::to_string(category);
  Send({offer, Address("bannerApiURL") + "/api/v1/getBannerAds?" + what, {}, Read("data", callback)});
}

void WebAPIManager::GetTopPopup(Answer<TopPopupData> callback) {
  Send({offer, WebApi() + "/api/v1/toppopup/list", {}, Read("", callback)});
}

void WebAPIManager::CountClickTopPopUp(const std::string& popupID, Answer<TopPopupJson> callback) {
  Send({offer,
        WebApi() + "/api/v1/toppopup/update/clicktime?pop_up_id=" + EncodeQuery(popupID),
        {},
        Read("", callback)});
}

}  // namespace plazio
