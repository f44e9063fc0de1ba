// An older purchase SDK, which only the sample screens in iap_views.h use. Each reply of the native library has the id
// of its request.
#pragma once
#include <boost/describe/class.hpp>
#include <boost/json/object.hpp>
#include <functional>
#include <map>
#include <string>

#include "engine/services/device.h"

namespace plazio::iap {

enum IAPErrorType {  // result codes of the native library
  SUCCESS = 0,       // also API_SUCCESS_CODE
  NETWORK_TIMEOUT_ERROR = 100,
  AUTHORIZATION_ERRROR,
  UNSUPPORTED_DEVICE_ERROR,
  UNSUPPORTED_STORE_ERROR,
  USER_CANCELED_ERROR,
  FAILED_INITIALIZED_ERROR,  // also returned if RegisterUserId fails
  SERVER_UNKNOWN_ERROR,
  RESPONSE_ERROR,
  INAPP_INITIALIZED_ERROR,
  INAPP_PURCHASE_ERROR,
  INAPP_VERIFY_SIGNATURE_ERROR,
  INAPP_CONSUME_ERROR,
  INAPP_VERIFY_CONSUME_ERROR,
  INAPP_SERVER_NETWORK_FAIL,
  INAPP_RECEIPT_REFRESH,
  INAPP_VARNOK_CASH_INSUFFICIENT,  // The balance at Varnok, the portal's payment gateway, is too low.
  INAPP_APPLE_CLEAR_PAYMENT_QUEUE
};

struct PluginVersion {                                   // the purchase SDK's version
  static constexpr int VersionInt = 273;                 // unused
  static constexpr const char* VersionString = "1.1.1";  // shown on the sample screen
};

struct Result {
  bool isSuccessful = false;
  int resultCode = 0;             // an IAPErrorType, or another code of the native library
  std::string resultString = {};  // the error's text; the user's id after RegisterUserId
  std::string ToString() const;
};
BOOST_DESCRIBE_STRUCT(Result, (), (isSuccessful, resultCode, resultString))
// Receives the reply to a request. `data` is JSON text, or empty after an error.
using OnResponsePurchase = std::function<void(const Result& result, const std::string& data)>;

enum class IAPEvent { REQUEST_PURCHASE, QUERY_PURCHASES, QUERY_ITEMS, PROCESSES_INCOMPLETE_PURCHASES };

class IAPCallbackHandler {  // keeps the callback of each request until its reply arrives
 public:
  static IAPCallbackHandler& Instance();
  int AddCallback(OnResponsePurchase callback);          // returns the id for the request
  OnResponsePurchase GetCallback(int id) const;          // returns an empty function for an unknown id
  void RemoveCallback(int id) { callbacks_.erase(id); }  // The reply to this request is then ignored.
  // Calls and removes the callback of the request that this JSON text answers. For an invalid text, only logs an error.
  void HandleCallback(const std::string& response);

 private:
  int eventId_ = 0;                              // the next request's id
  std::map<int, OnResponsePurchase> callbacks_;  // by the request's id
};

// Returns JSON text in which all values are strings, as the native library expects.
std::string MakeRequest(boost::json::object members, int requestId, IAPEvent event);

// The SDK's functions. The callbacks of the Async… functions receive the reply of the native library. If the platform
// has no such library, they are never called.
struct InAppPurchase {
  static constexpr int API_SUCCESS_CODE = 0;
  static Result Init();                                     // Must be called first. Always succeeds.
  static void SetDebugMode(bool isDebuggable);              // only changes the native library, not EnableDebug
  static Result RegisterUserId(const std::string& userId);  // fails if the native library is missing or refuses
  static void AsyncRequestPurchase(int64_t itemId, OnResponsePurchase callback);
  static void AsyncQueryPurchases(OnResponsePurchase callback);  // the user's purchases
  static void AsyncQueryItems(OnResponsePurchase callback);      // the items that the app sells
  // Finishes interrupted purchases.
  static void AsyncProcessesIncompletePurchases(OnResponsePurchase callback);
};

struct DebugUtil {  // the SDK's log
  static inline engine::PerRun<bool> EnableDebug{engine::Device::IsDebugBuild()};
  static inline engine::Event<const std::string&> afterLogLinsteners;
  static engine::Subscription AddAfterLogListener(std::function<void(const std::string& msg)> listener) {
    return afterLogLinsteners.Add(std::move(listener));
  }
  static void RemoveAfterLogListener(const engine::Subscription& listener) { listener.end(); }
  static void Log(const std::string& msg);  // only if EnableDebug is set
};

}  // namespace plazio::iap
