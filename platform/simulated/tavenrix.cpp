#include "platform/simulated/tavenrix.h"

#include <boost/json.hpp>

#include "engine/services/device.h"
#include "engine/services/storage.h"
#include "engine/services/web.h"
#include "engine/stage/stage.h"

namespace plazio {

namespace json = boost::json;

namespace {

std::string Text(const json::object& from, const char* path) {
  json::error_code error;
  const json::value all(from);
  const json::value* value = all.find_pointer(path, error);
  return value && value->is_string() ? std::string(value->as_string()) : "";
}
int Number(const json::object& from, const char* path) {
  json::error_code error;
  const json::value all(from);
  const json::value* value = all.find_pointer(path, error);
  return value && value->is_number() ? value->to_number<int>() : 0;
}

}  // namespace

struct SimulatedTavenrix::Call {
  engine::WebRequest request;
  Reply reply;
};

SimulatedTavenrix::SimulatedTavenrix(std::string address) : address_(std::move(address)) {
  json::error_code error;
  const json::value kept = json::parse(engine::Secret::Load(), error);
  if (!error && kept.is_object()) {
    login_ = {Text(kept.as_object(), "/userId"), Text(kept.as_object(), "/accessToken"), "", ""};
  }
  frames_ = engine::Stage::current->frameBegan.Add([this] { TakeReplies(); });
}
SimulatedTavenrix::~SimulatedTavenrix() { frames_.end(); }

void SimulatedTavenrix::Remember(const Record& record) {
  login_ = record;
  engine::Secret::Store(serialize(json::object{{"userId", record.userId}, {"accessToken", record.accessToken}}));
}

void SimulatedTavenrix::Post(const std::string& call, const json::object& request, Reply reply) {
  auto web = engine::Web::PostJson(address_ + "/sdk/" + call, serialize(request), engine::Seconds(5));
  web.Begin();
  calls_.push_back({std::move(web), std::move(reply)});
}

void SimulatedTavenrix::TakeReplies() {
  for (auto call = calls_.begin(); call != calls_.end();) {
    if (!call->request.IsOver()) {
      ++call;
      continue;
    }
    Call done = std::move(*call);
    call = calls_.erase(call);
    const engine::WebReply answer = done.request.Result();
    json::error_code error;
    const json::value read = json::parse(answer.body, error);
    if (!answer || error || !read.is_object()) {
      done.reply({}, {TavenrixError::SocketError, answer.error});
    } else {
      const json::object& members = read.as_object();
      done.reply(members, {Number(members, "/error/code"), Text(members, "/error/message")});
    }
  }
}

void SimulatedTavenrix::Initialize(std::function<void(const LaunchingInfo&, const TavenrixError&)> callback) {
  Post("launching", {{"appId", "korvex"}, {"appVersion", "1.0.0"}},
       [callback](const json::object& reply, const TavenrixError& error) {
         LaunchingInfo info;
         if (error.IsSuccess()) info.status = Number(reply, "/launching/status/code");
         info.message = Text(reply, "/launching/status/message");
         info.maintenance = Text(reply, "/launching/maintenance/message");
         info.installUrl = Text(reply, "/launching/app/install/url");
         info.facebook = Text(reply, "/launching/app/idP/facebook/additional");
         callback(info, error);
       });
}

// ---- signing in ----------------------------------------------------------------------------------
void SimulatedTavenrix::PostLogin(const std::string& call, const json::object& request, LoginDone callback) {
  Post(call, request, [this, callback](const json::object& reply, const TavenrixError& error) {
    AuthToken token;
    if (error.IsSuccess()) {
      token = {Text(reply, "/member/userId"), Text(reply, "/token/accessToken"),
               Text(reply, "/member/authList/0/idPCode")};
      Remember({token.userId, token.accessToken, Text(reply, "/provider/accessToken"),
                Text(reply, "/provider/information/token_id")});
    }
    callback(token, error);
  });
}

void SimulatedTavenrix::Login(const std::string& provider, const Info& info, LoginDone callback) {
  if (!info.contains("login_webview_params")) {
    json::object details;
    for (auto& [name, value] : info) details[name] = value;
    return PostLogin("login", {{"provider", provider}, {"info", details}}, std::move(callback));
  }
  if (!loginPage) return callback({}, {TavenrixError::UserCancelled});
  loginPage([this, provider, callback](const Person* person, const Refused& refused) {
    if (!person) return callback({}, {TavenrixError::UserCancelled});
    const json::object details{{"user_name", person->userName}, {"password", person->password}};
    PostLogin(person->isNew ? "signup" : "login", {{"provider", provider}, {"info", details}},
              [callback, refused](const AuthToken& token, const TavenrixError& error) {
                refused(error.code == TavenrixError::WrongPassword ? error.message : "");
                if (error.code != TavenrixError::WrongPassword) callback(token, error);
              });
  });
}

void SimulatedTavenrix::LoginForLastLoggedInProvider(LoginDone callback) {
  PostLogin("login/last", {{"userId", login_.userId}, {"accessToken", login_.accessToken}}, std::move(callback));
}

void SimulatedTavenrix::Logout(Done callback) {
  const std::string token = login_.accessToken;
  Remember({});
  Post("logout", {{"accessToken", token}},
       [callback](const json::object&, const TavenrixError& error) { callback(error); });
}

// ---- purchases, push, pages ----------------------------------------------------------------------
auto SimulatedTavenrix::ReadReceipt(const json::object& from) -> Receipt {
  return {from.at("itemSeq").to_number<int64_t>(), from.at("price").to_number<double>(), Text(from, "/currency"),
          Text(from, "/paymentSeq"), Text(from, "/purchaseToken")};
}

void SimulatedTavenrix::RequestPurchase(int64_t itemSeq,
                                        std::function<void(const Receipt&, const TavenrixError&)> callback) {
  if (counter == Counter::Cancels) return callback({}, {TavenrixError::PurchaseCancelled});
  Post("purchase", {{"accessToken", login_.accessToken}, {"store", storeCode}, {"itemSeq", itemSeq}},
       [callback, isCutOff = counter == Counter::PaysAndIsCutOff](const json::object& reply,
                                                                  const TavenrixError& error) {
         if (isCutOff) return callback({}, {TavenrixError::SocketError});
         const json::value* receipt = reply.if_contains("receipt");
         callback(receipt ? ReadReceipt(receipt->as_object()) : Receipt(), error);
       });
}

void SimulatedTavenrix::RequestItemListPurchasable(
    std::function<void(const std::vector<Item>&, const TavenrixError&)> callback) {
  Post("items", {{"accessToken", login_.accessToken}, {"store", storeCode}},
       [callback](const json::object& reply, const TavenrixError& error) {
         std::vector<Item> items;
         const json::value* list = reply.if_contains("items");
         if (list && list->is_array()) {
           for (const json::value& item : list->as_array()) {
             const json::object& members = item.as_object();
             items.push_back({members.at("itemSeq").to_number<int64_t>(), members.at("price").to_number<double>(),
                              Text(members, "/currency"), Text(members, "/itemName"), Text(members, "/marketItemId")});
           }
         }
         callback(items, error);
       });
}

void SimulatedTavenrix::RequestItemListOfNotConsumed(
    std::function<void(const std::vector<Receipt>&, const TavenrixError&)> callback) {
  Post("notconsumed", {{"accessToken", login_.accessToken}, {"store", storeCode}},
       [callback](const json::object& reply, const TavenrixError& error) {
         std::vector<Receipt> receipts;
         if (const json::value* list = reply.if_contains("receipts")) {
           for (const json::value& receipt : list->as_array()) receipts.push_back(ReadReceipt(receipt.as_object()));
         }
         callback(receipts, error);
       });
}

void SimulatedTavenrix::RegisterPush(bool pushEnabled, bool adAgreement, bool adAgreementNight, Done callback) {
  Post("push",
       {{"accessToken", login_.accessToken},
        {"pushEnabled", pushEnabled},
        {"adAgreement", adAgreement},
        {"adAgreementNight", adAgreementNight}},
       [callback](const json::object&, const TavenrixError& error) { callback(error); });
}

void SimulatedTavenrix::ShowWebView(const Page& page) {
  pages.push_back(page.url.substr(0, page.url.find('?')));
  engine::Device::OpenAddress(page.url);
  if (page.closed) page.closed({});
}

}  // namespace plazio
