#include "devtools/purchase/iap.h"

#include <boost/algorithm/string/predicate.hpp>
#include <boost/json.hpp>

#include "devtools/purchase/native_plugin.h"
#include "protocol/numbers.h"
#include "toolkit/logger.h"

namespace plazio::iap {

namespace json = boost::json;

namespace {

// In the order of IAPEvent.
constexpr const char* eventNames[] = {"REQUEST_PURCHASE", "QUERY_PURCHASES", "QUERY_ITEMS",
                                      "PROCESSES_INCOMPLETE_PURCHASES"};

std::string ReadAsText(const json::object& object, const char* key) {  // The values may be strings or numbers.
  const json::value* value = object.if_contains(key);
  if (!value || value->is_null()) return "";
  return value->is_string() ? std::string(value->as_string()) : serialize(*value);
}

void SendRequest(const char* nameInLog, IAPEvent event, OnResponsePurchase callback, json::object members = {}) {
  const int id = IAPCallbackHandler::Instance().AddCallback(std::move(callback));
  const std::string request = MakeRequest(std::move(members), id, event);
  DebugUtil::Log(std::string("Call Native ") + nameInLog + " = " + request);
  if (IAPNativePlugin::current) IAPNativePlugin::current->RequestAsyncEvent(request);
}

}  // namespace

std::string Result::ToString() const {
  return "isSuccessful=" + plazio::ToString(isSuccessful) + ", resultCode=" + std::to_string(resultCode) +
         ", resultString=" + resultString;
}

void DebugUtil::Log(const std::string& msg) {
  if (!EnableDebug) return;
  Logger::Info(msg);
  afterLogLinsteners(msg);
}

// ---- requests and replies -----------------------------------------------------------------------
std::string MakeRequest(json::object members, int requestId, IAPEvent event) {
  members["eventId"] = std::to_string(requestId);
  members["event"] = eventNames[static_cast<int>(event)];
  std::string text;
  for (auto& member : members) {
    const json::string name(member.key()), value(ReadAsText(members, member.key_c_str()));
    text += (text.empty() ? "{" : ", ") + serialize(name) + ":" + serialize(value);
  }
  return text + "}";
}

IAPCallbackHandler& IAPCallbackHandler::Instance() {
  static engine::PerRun<IAPCallbackHandler> handler;
  return *handler;
}

OnResponsePurchase IAPCallbackHandler::GetCallback(int id) const {
  const auto found = callbacks_.find(id);
  return found == callbacks_.end() ? nullptr : found->second;
}

int IAPCallbackHandler::AddCallback(OnResponsePurchase callback) {
  callbacks_[eventId_] = std::move(callback);
  return eventId_++;
}

void IAPCallbackHandler::HandleCallback(const std::string& response) {
  json::error_code error;
  const json::value document = json::parse(response, error);
  if (error || !document.is_object()) return Logger::Error("IAPCallbackHandler: the response is not a JSON object");
  const json::object& reply = document.as_object();
  constexpr int noRequest = -1;
  const auto entry = callbacks_.extract(ParseInteger<int>(ReadAsText(reply, "eventId")).value_or(noRequest));
  if (!entry || !entry.mapped()) return;
  const OnResponsePurchase& callback = entry.mapped();
  if (boost::iequals(ReadAsText(reply, "isSuccess"), "true")) {
    const json::value* result = reply.if_contains("result");
    callback({.isSuccessful = true, .resultCode = InAppPurchase::API_SUCCESS_CODE}, result ? serialize(*result) : "");
  } else {
    const int errorCode = ParseInteger<int>(ReadAsText(reply, "code")).value_or(0);
    callback({.isSuccessful = false, .resultCode = errorCode, .resultString = ReadAsText(reply, "message")}, "");
  }
}

// ---- the public functions -----------------------------------------------------------------------
Result InAppPurchase::Init() {
  if (IAPNativePlugin::current) {
    IAPNativePlugin::current->onReply = [](const std::string& text) {
      IAPCallbackHandler::Instance().HandleCallback(text);
    };
  }
  return {.isSuccessful = true, .resultCode = API_SUCCESS_CODE};
}

void InAppPurchase::SetDebugMode(bool isDebuggable) {
  if (IAPNativePlugin::current) IAPNativePlugin::current->SetDebugMode(isDebuggable);
}

Result InAppPurchase::RegisterUserId(const std::string& userId) {
  if (IAPNativePlugin::current && IAPNativePlugin::current->RegisterUserId(userId)) {
    return {.isSuccessful = true, .resultCode = API_SUCCESS_CODE, .resultString = userId};
  }
  return {.isSuccessful = false, .resultCode = FAILED_INITIALIZED_ERROR};
}

void InAppPurchase::AsyncRequestPurchase(int64_t itemId, OnResponsePurchase callback) {
  SendRequest("RequestPurchase", IAPEvent::REQUEST_PURCHASE, std::move(callback), {{"itemId", std::to_string(itemId)}});
}
void InAppPurchase::AsyncQueryPurchases(OnResponsePurchase callback) {
  SendRequest("QueryPurchases", IAPEvent::QUERY_PURCHASES, std::move(callback));
}
void InAppPurchase::AsyncQueryItems(OnResponsePurchase callback) {
  SendRequest("QueryItems", IAPEvent::QUERY_ITEMS, std::move(callback));
}
void InAppPurchase::AsyncProcessesIncompletePurchases(OnResponsePurchase callback) {
  SendRequest("ProcessesIncompletePurchases", IAPEvent::PROCESSES_INCOMPLETE_PURCHASES, std::move(callback));
}

}  // namespace plazio::iap
