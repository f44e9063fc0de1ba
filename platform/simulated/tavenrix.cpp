#include "platform/simulated/tavenrix.h"

#include <boost/json.hpp>

#include "engine/services/device.h"
#include "engine/services/storage.h"
#include "engine/services/web.h"
#include "engine/stage/stage.h"

namespace plazio {

namespace json = boost::json;

namespace {

// Values of a wrong type count as missing. An exception would prevent the call of the request's callback.
const json::value* FindValue(const json::value& from, const char* path) {
  json::error_code error;
  return from.find_pointer(path, error);
}
std::string ReadText(const json::value& from, const char* path) {
  const json::value* value = FindValue(from, path);
  return value && value->is_string() ? std::string(value->as_string()) : "";
}
template <class T = int> T ReadNumber(const json::value& from, const char* path) {
  const json::value* value = FindValue(from, path);
  json::error_code error;
  return value ? value->to_number<T>(error) : 0;
}
json::array ReadList(const json::value& from, const char* path) {
  const json::value* value = FindValue(from, path);
  return value && value->is_array() ? value->as_array() : json::array();
}

Tavenrix::PurchasableReceipt ReadReceipt(const json::value& from) {
  return {.itemSeq = ReadNumber<int64_t>(from, "/itemSeq"),
          .price = ReadNumber<double>(from, "/price"),
          .currency = ReadText(from, "/currency"),
          .paymentSeq = ReadText(from, "/paymentSeq"),
          .purchaseToken = ReadText(from, "/purchaseToken")};
}

}  // namespace

struct SimulatedTavenrix::PendingRequest {
  engine::WebRequest request;
  ReplyCallback reply;
};

SimulatedTavenrix::SimulatedTavenrix(std::string portalUrl) : portalUrl_(std::move(portalUrl)) {
  json::error_code error;
  const json::value saved = json::parse(engine::Secrets::Load(), error);
  if (!error) {
    lastLogin_.userId = ReadText(saved, "/userId");
    lastLogin_.accessToken = ReadText(saved, "/accessToken");
  }
  frameSubscription_ = engine::Stage::current->frameBegan.Add([this] { HandleResponses(); });
  focusSubscription_ = engine::Stage::current->windowFocusGained.Add([this] { ReportPageClosed(); });
}
SimulatedTavenrix::~SimulatedTavenrix() = default;

void SimulatedTavenrix::SaveLogin(const LastLogin& login) {
  lastLogin_ = login;
  engine::Secrets::Store(serialize(json::object{{"userId", login.userId}, {"accessToken", login.accessToken}}));
}

void SimulatedTavenrix::Post(const std::string& call, const json::object& request, ReplyCallback reply) {
  constexpr engine::Seconds timeout(5);
  auto webRequest = engine::Web::PostJson(portalUrl_ + "/sdk/" + call, serialize(request), timeout);
  webRequest.Begin();
  pendingRequests_.push_back({std::move(webRequest), std::move(reply)});
}

void SimulatedTavenrix::HandleResponses() {
  for (auto pending = pendingRequests_.begin(); pending != pendingRequests_.end();) {
    if (!pending->request.IsOver()) {
      ++pending;
      continue;
    }
    PendingRequest finished = std::move(*pending);
    pending = pendingRequests_.erase(pending);
    const engine::WebResponse response = finished.request.Result();
    json::error_code error;
    const json::value document = json::parse(response.body, error);
    if (!response || error || !document.is_object()) {
      finished.reply({}, {TavenrixErrorCode::SOCKET_ERROR, response.transferError});
    } else {
      finished.reply(document, {ReadNumber(document, "/error/code"), ReadText(document, "/error/message")});
    }
  }
}

void SimulatedTavenrix::Initialize(std::function<void(const LaunchingInfo&, const TavenrixError&)> callback) {
  Post("launching", {{"appId", "korvex"}, {"appVersion", "1.0.0"}},
       [callback](const json::value& reply, const TavenrixError& error) {
         LaunchingInfo info;
         if (error.IsSuccess()) info.status = ReadNumber(reply, "/launching/status/code");
         info.message = ReadText(reply, "/launching/status/message");
         info.maintenance = ReadText(reply, "/launching/maintenance/message");
         info.installUrl = ReadText(reply, "/launching/app/install/url");
         info.facebookPermissionJson = ReadText(reply, "/launching/app/idP/facebook/additional");
         callback(info, error);
       });
}

// ---- login ---------------------------------------------------------------------------------------
void SimulatedTavenrix::PostLogin(const std::string& call, const json::object& request, LoginDone callback) {
  Post(call, request, [this, callback](const json::value& reply, const TavenrixError& error) {
    AuthToken token;
    if (error.IsSuccess()) {
      token.userId = ReadText(reply, "/member/userId");
      token.accessToken = ReadText(reply, "/token/accessToken");
      token.provider = ReadText(reply, "/member/authList/0/idPCode");
      SaveLogin({.userId = token.userId,
                 .accessToken = token.accessToken,
                 .providerToken = ReadText(reply, "/provider/accessToken"),
                 .providerTokenId = ReadText(reply, "/provider/information/token_id")});
    } else if (error.code == TavenrixErrorCode::AUTH_TOKEN_LOGIN_FAILED) {
      // The token has expired, for example because a second running copy of the app has replaced it. Delete it.
      // Otherwise, a later Logout would send it, and the portal would also sign out the other copy.
      SaveLogin({});
    }
    callback(token, error);
  });
}

void SimulatedTavenrix::Login(const std::string& provider, const Info& info, LoginDone callback) {
  if (!info.contains("login_webview_params")) {
    json::object details;
    for (auto& [name, value] : info) {
      if (auto* text = std::get_if<std::string>(&value)) details[name] = *text;
    }
    return PostLogin("login", {{"provider", provider}, {"info", details}}, std::move(callback));
  }
  if (!showSignInPage) return callback({}, {TavenrixErrorCode::AUTH_USER_CANCELED});
  showSignInPage([this, provider, callback](const LoginInput* input, const ResultCallback& showResult) {
    if (!input) return callback({}, {TavenrixErrorCode::AUTH_USER_CANCELED});
    const json::object details{{"user_name", input->userName}, {"password", input->password}};
    PostLogin(input->isSignUp ? "signup" : "login", {{"provider", provider}, {"info", details}},
              [callback, showResult](const AuthToken& token, const TavenrixError& error) {
                const bool isRefused = error.code == TavenrixErrorCode::AUTH_INVALID_CREDENTIALS;
                showResult(isRefused ? error.message : "");
                if (!isRefused) callback(token, error);  // otherwise the player can try again
              });
  });
}

void SimulatedTavenrix::LoginForLastLoggedInProvider(LoginDone callback) {
  PostLogin("login/last", {{"userId", lastLogin_.userId}, {"accessToken", lastLogin_.accessToken}},
            std::move(callback));
}

void SimulatedTavenrix::Logout(Done callback) {
  const std::string token = lastLogin_.accessToken;
  SaveLogin({});
  Post("logout", {{"accessToken", token}},
       [callback](const json::value&, const TavenrixError& error) { callback(error); });
}

// ---- purchases, push, pages ----------------------------------------------------------------------
void SimulatedTavenrix::RequestPurchase(int64_t itemSeq,
                                        std::function<void(const PurchasableReceipt&, const TavenrixError&)> callback) {
  if (purchaseOutcome == PurchaseOutcome::Cancels) return callback({}, {TavenrixErrorCode::PURCHASE_USER_CANCELED});
  Post("purchase", {{"accessToken", lastLogin_.accessToken}, {"store", storeCode}, {"itemSeq", itemSeq}},
       [callback, isResultLost = purchaseOutcome == PurchaseOutcome::PaysThenConnectionFails](
           const json::value& reply, const TavenrixError& error) {
         if (isResultLost) return callback({}, {TavenrixErrorCode::SOCKET_ERROR});
         const json::value* receipt = FindValue(reply, "/receipt");
         callback(receipt ? ReadReceipt(*receipt) : PurchasableReceipt(), error);
       });
}

void SimulatedTavenrix::ForwardPaymentMessage(const std::string& textMessage) {
  Post("message", {{"accessToken", lastLogin_.accessToken}, {"text", textMessage}}, [](auto&, auto&) {});
}

void SimulatedTavenrix::RequestItemListPurchasable(
    std::function<void(const std::vector<PurchasableItem>&, const TavenrixError&)> callback) {
  Post("items", {{"accessToken", lastLogin_.accessToken}, {"store", storeCode}},
       [callback](const json::value& reply, const TavenrixError& error) {
         std::vector<PurchasableItem> items;
         for (const json::value& item : ReadList(reply, "/items")) {
           items.push_back({.itemSeq = ReadNumber<int64_t>(item, "/itemSeq"),
                            .price = ReadNumber<double>(item, "/price"),
                            .currency = ReadText(item, "/currency"),
                            .itemName = ReadText(item, "/itemName"),
                            .marketItemId = ReadText(item, "/marketItemId")});
         }
         callback(items, error);
       });
}

void SimulatedTavenrix::RequestItemListOfNotConsumed(
    std::function<void(const std::vector<PurchasableReceipt>&, const TavenrixError&)> callback) {
  Post("notconsumed", {{"accessToken", lastLogin_.accessToken}, {"store", storeCode}},
       [callback](const json::value& reply, const TavenrixError& error) {
         std::vector<PurchasableReceipt> receipts;
         for (const json::value& receipt : ReadList(reply, "/receipts")) receipts.push_back(ReadReceipt(receipt));
         callback(receipts, error);
       });
}

void SimulatedTavenrix::RegisterPush(bool pushEnabled, bool adAgreement, bool adAgreementNight, Done callback) {
  Post("push",
       {{"accessToken", lastLogin_.accessToken},
        {"pushEnabled", pushEnabled},
        {"adAgreement", adAgreement},
        {"adAgreementNight", adAgreementNight}},
       [callback](const json::value&, const TavenrixError& error) { callback(error); });
}

void SimulatedTavenrix::ShowWebView(const Page& page) {
  // A second tap still reaches the app until the browser appears. It must not open the page again.
  constexpr double browserStartSeconds = 1;
  if (page.url == openPageUrl_ && engine::RealTime() - lastPageOpenedAt_ < browserStartSeconds) return;
  ReportPageClosed();
  openPageUrl_ = page.url;
  lastPageOpenedAt_ = engine::RealTime();
  pageClosed_ = page.closed;
  engine::Device::OpenUrl(page.url, [this] { ReportPageClosed({TavenrixErrorCode::WEBVIEW_NOT_OPENED}); });
}

void SimulatedTavenrix::ReportPageClosed(const TavenrixError& error) {
  openPageUrl_.clear();
  const Done closed = std::exchange(pageClosed_, {});
  if (closed) closed(error);
}

}  // namespace plazio
