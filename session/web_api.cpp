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
constexpr auto webApiTimeout = 2s;
constexpr size_t minAuthorizationLength = 10;  // "Bearer " and three characters

std::string Base64(const std::string& text) {
  constexpr int variant = sodium_base64_VARIANT_ORIGINAL;
  std::string encoded(sodium_base64_encoded_len(text.size(), variant) - 1, '\0');  // the length includes the final '\0'
  sodium_bin2base64(encoded.data(), encoded.size() + 1, reinterpret_cast<const unsigned char*>(text.data()),
                    text.size(), variant);
  return encoded;
}

using Headers = std::vector<std::pair<std::string, std::string>>;

// How a part of the web API reports success and errors, whether it needs the player's token, and what is logged.
struct ApiFormat {
  const char* statusMember;            // the member that is "success", in upper or lower case, if the request succeeded
  const char* responseLogPrefix = "";  // if empty, responses are not logged
  const char* errorLogLabel = "";      // stands before the reason of an error; if empty, errors are not logged
  const char* errorReasonMember = "errorMessage";  // the member with the reason of an error
  bool needsToken = false;
};
constexpr ApiFormat playerApi{
    .statusMember = "status", .responseLogPrefix = "API-Result: ", .errorLogLabel = "errorMessage", .needsToken = true};
constexpr ApiFormat publicApi{
    .statusMember = "status", .responseLogPrefix = "API-Result: ", .errorLogLabel = "errorMessage"};
constexpr ApiFormat friendCheckApi{.statusMember = "status",
                                   .responseLogPrefix = "CheckFriend-Result: ",
                                   .errorLogLabel = "output.code",
                                   .needsToken = true};
constexpr ApiFormat reportCheckApi{.statusMember = "status", .responseLogPrefix = "CheckReport-Result: "};
constexpr ApiFormat promotionApi{
    .statusMember = "Status", .errorLogLabel = "output.status", .errorReasonMember = "Status"};

std::string TextOf(const json::value& response, const char* member) {  // empty if there is no such text
  const json::value* text = response.is_object() ? response.as_object().if_contains(member) : nullptr;
  return text && text->is_string() ? std::string(text->as_string()) : "";
}

using ResponseHandler = std::function<void(const json::value*)>;  // gets null if the request failed

// Returns a function that reads the whole response into a T and passes it to the callback. If a value has the wrong
// type, the callback gets null. Missing members keep their default.
template <class T> ResponseHandler ReadResponse(std::function<void(const T*)> callback) {
  return [callback](const json::value* response) {
    T data{};
    const bool isRead = response && TryOrLog("WebAPIManager", "response", [&] { ReadJson(*response, data); });
    if (callback) callback(isRead ? &data : nullptr);
  };
}

// Like ReadResponse(), but reads only the member "data". If there is none, the callback gets null.
template <class T> ResponseHandler ReadData(std::function<void(const T*)> callback) {
  return [read = ReadResponse(callback)](const json::value* response) {
    const json::value* data = response ? response->as_object().if_contains("data") : nullptr;
    const bool hasData = data && !data->is_null();
    read(hasData ? data : nullptr);
  };
}

// For requests where success means "yes" and an error means "no". The callback gets the response's member "Status" (not
// "status"), or null for "no".
ResponseHandler ReadSuccessAsYes(WebAPIManager::Callback<std::string> callback) {
  return [callback](const json::value* response) {
    const std::string answer = response ? TextOf(*response, "Status") : "";
    if (callback) callback(response ? &answer : nullptr);
  };
}

std::string ServiceUrl(std::string_view configKey) { return QuenvarConfigData::Instance().GetClientText(configKey); }
std::string WebApiUrl() { return ServiceUrl("wepApiURL"); }  // empty until the configuration is loaded

// The web API's name for the current game, such as "tienlen".
std::string CurrentGameApiName() { return std::string(GetChannelIDPrefix(GameModeManager::GetCurrentGameMode())); }

}  // namespace

struct WebAPIManager::ApiRequest {
  const ApiFormat& format;
  std::string url;  // includes the query; begins with "/" if the configuration names no server
  Headers headers;
  ResponseHandler onResponse;
};

void WebAPIManager::OnActive() { ListenUntilInactive(Stage::current->onSceneLoaded, &WebAPIManager::OnSceneLoaded); }

void WebAPIManager::OnSceneLoaded(const std::string&) {
  StopRoutines();
  // All scenes need the list of player classes. StopRoutines may have cancelled the request for it.
  if (listClassInfo->empty() && !WebApiUrl().empty()) GetClassInfo();
}

void WebAPIManager::SetAccessTokenV3() { accessToken_ = TavenrixManager::GetAuthProviderAccessToken(); }

std::string WebAPIManager::GetAccessTokenV3() {
  if (accessToken_.empty()) SetAccessTokenV3();
  return "Bearer " + accessToken_;
}

void WebAPIManager::Send(ApiRequest request) { Start(RunRequest(std::move(request))); }

Routine WebAPIManager::RunRequest(ApiRequest apiRequest) {
  const auto& [format, url, headers, onResponse] = apiRequest;
  const std::string authorization = format.needsToken ? GetAccessTokenV3() : "";
  if (format.needsToken && authorization.size() < minAuthorizationLength) {
    Logger::Error("WepAPI fail URL = " + url + " / Error Authorization is null");
    onResponse(nullptr);
    co_return;
  }
  if (url.starts_with("/")) {
    Logger::Warning("the configuration names no server for " + url);
    onResponse(nullptr);
    co_return;
  }
  auto request = Web::Get(url, webApiTimeout);
  if (format.needsToken) request.Header("Authorization", authorization);
  for (auto& [name, value] : headers) request.Header(name, value);
  const WebResponse response = co_await std::move(request);

  json::error_code error;
  const json::value parsed = json::parse(response.body, error);
  const bool isSuccess =
      response.transferError.empty() && boost::iequals(TextOf(parsed, format.statusMember), "success");
  const std::string errorBegin = "RequestWepAPI fail / URL = " + url + " / ";
  if (!response.transferError.empty()) {
    Logger::Error(errorBegin + "error = " + response.transferError + " / text = " + response.body);
  } else {
    const std::string reason = TextOf(parsed, format.errorReasonMember);
    const bool isExpected = reason.find("You are not friend each other") != reason.npos;  // "no" to CheckUserFriend()
    if (*format.responseLogPrefix) Logger::Info(format.responseLogPrefix + response.body);
    if (!isSuccess && *format.errorLogLabel && !isExpected) {
      Logger::Error(errorBegin + format.errorLogLabel + " = " + reason);
    }
  }
  onResponse(isSuccess ? &parsed : nullptr);
}

// ---- requests ------------------------------------------------------------------------------------
void WebAPIManager::GetGameFriendList(const std::string& plazioID, int page, int size,
                                      Callback<GameFriendList> callback) {
  Send({playerApi,
        WebApiUrl() + "/api/v3.0/user/friends",
        {{"plazioId", plazioID}, {"page", std::to_string(page)}, {"size", std::to_string(size)}},
        ReadData(callback)});
}

void WebAPIManager::GetBlockFriendList(const std::string& plazioID, int page, int size,
                                       Callback<BlockFriendList> callback) {
  Send({playerApi,
        WebApiUrl() + "/api/v3.0/user/block-friends",
        {{"plazioId", plazioID}, {"page", std::to_string(page)}, {"size", std::to_string(size)}},
        ReadData(callback)});
}

void WebAPIManager::GetUserLCSInfo(const std::vector<std::string>& plazioIDs, const std::string& tokenID,
                                   Callback<std::vector<UserLCSInfo>> callback) {
  Send({publicApi,
        WebApiUrl() + "/api/v2.0/user/lcs",
        {{"plazioIds", boost::algorithm::join(plazioIDs, ",")}, {"tokenId", tokenID}},
        ReadData(callback)});
}

void WebAPIManager::GetUserDetailInfo(const std::string& plazioID, const std::string& nickname,
                                      Callback<UserDetailInfo> callback) {
  // Unlike GetUserFriend(), this request has the name in Base64.
  Send({playerApi,
        WebApiUrl() + "/api/v3.0/user",
        {{"plazioId", plazioID}, {"plazioNickName", Base64(nickname)}, {"appName", CurrentGameApiName()}},
        ReadData(callback)});
}

void WebAPIManager::GetUserFriend(const std::string& plazioID, const std::string& nickname,
                                  Callback<UserDetailInfo> callback) {
  Send({playerApi,
        WebApiUrl() + "/api/v3.0/user/find-friend",
        {{"plazioId", plazioID}, {"friendNickName", nickname}, {"appName", CurrentGameApiName()}},
        ReadData(callback)});
}

void WebAPIManager::GetFriendStatusList(const std::string& plazioID, Callback<FriendStatusInfo> callback) {
  Send({playerApi, WebApiUrl() + "/api/v3.0/user/find-friend/lcs", {{"plazioId", plazioID}}, ReadData(callback)});
}

void WebAPIManager::CheckUserFriend(const std::string& friendPlazioID, Callback<std::string> callback) {
  Send({friendCheckApi,
        WebApiUrl() + "/api/v3.0/aio/user/CheckUserFriend",
        {{"FriendID", friendPlazioID}},
        ReadSuccessAsYes(callback)});
}

void WebAPIManager::CheckUserReport(const std::string& reporterId, const std::string& targetId,
                                    Callback<std::string> callback) {
  const std::string query = "targetId=" + EncodeQuery(targetId) + "&reporterId=" + EncodeQuery(reporterId);
  Send({reportCheckApi, WebApiUrl() + "/api/v3.0/user/checkReportUser?" + query, /*headers=*/{},
        ReadSuccessAsYes(callback)});
}

void WebAPIManager::GetClassInfo() {
  const Callback<std::vector<ClassInfo>> storeClasses = [](const std::vector<ClassInfo>* classes) {
    if (!classes) return Logger::Error("Wrong to get config classinfo");
    listClassInfo = *classes;
  };
  Send({publicApi, WebApiUrl() + "/api/v1.0/user/class", /*headers=*/{}, ReadData(storeClasses)});
}

void WebAPIManager::GetBannerAds(const std::string& game, int category,
                                 Callback<std::vector<BannerInfoJson>> callback) {
  const std::string query = "game=" + EncodeQuery(game) + "&category=" + std::to_string(category);
  Send({promotionApi, ServiceUrl("bannerApiURL") + "/api/v1/getBannerAds?" + query,
        /*headers=*/{}, ReadData(callback)});
}

void WebAPIManager::GetTopPopup(Callback<TopPopupData> callback) {
  Send({promotionApi, WebApiUrl() + "/api/v1/toppopup/list", /*headers=*/{}, ReadResponse(callback)});
}

void WebAPIManager::CountClickTopPopUp(const std::string& popupID, Callback<TopPopupJson> callback) {
  Send({promotionApi, WebApiUrl() + "/api/v1/toppopup/update/clicktime?pop_up_id=" + EncodeQuery(popupID),
        /*headers=*/{}, ReadResponse(callback)});
}

}  // namespace plazio
