// An older purchase SDK, which only its sample screens in iap_views.h use. Each request to the native library has an
// id, and the reply has the same one.
#pragma once
#include <boost/describe/class.hpp>
#include <boost/json/object.hpp>
#include <functional>
#include <map>
#include <string>

#include "engine/services/device.h"

namespace plazio::iap {

enum IAPErrorType {  // result codes of the native library
  SUCCESS = 0,       // the same as API_SUCCESS_CODE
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

struct PluginVersion {                                   // of the purchase SDK
  static constexpr int VersionInt = 273;                 // not used
  static constexpr const char* VersionString = "1.1.1";  // shown on the sample screen
};

struct Result {
  bool isSuccessful = false;
  int resultCode = 0;             // an IAPErrorType, or another code of the native library
  std::string resultString = {};  // the error's text; the user's id after RegisterUserId
  std::string ToString() const;
};
BOOST_DESCRIBE_STRUCT(Result, (), (isSuccessful, resultCode, resultString))
// Receives the reply to a request. `data` is its result as JSON text, and empty after an error.
using OnResponsePurchase = std::function<void(const Result& result, const std::string& data)>;

enum class IAPEvent { REQUEST_PURCHASE, QUERY_PURCHASES, QUERY_ITEMS, PROCESSES_INCOMPLETE_PURCHASES };

class IAPCallbackHandler {  // keeps the callback of each request until its reply arrives
 public:
  static IAPCallbackHandler& Instance();
  int AddCallback(OnResponsePurchase callback);          // returns the id for the request
  OnResponsePurchase GetCallback(int id) const;          // does not remove it; empty: unknown id
  void RemoveCallback(int id) { callbacks_.erase(id); }  // the reply to this request will be ignored
  // Calls and removes the callback to which the JSON response belongs. An invalid response is only logged.
  void HandleCallback(const std::string& response);

 private:
  int eventId_ = 0;                              // for the next request
  std::map<int, OnResponsePurchase> callbacks_;  // by the request's id
};

std::string MakeRequest(boost::json::object members, int eventId, IAPEvent event);  // writes all values as strings

// The SDK's functions. Each Async… function sends a request to the native library, and returns at once. The callback
// gets the reply.
struct InAppPurchase {
  static constexpr int API_SUCCESS_CODE = 0;
  static Result Init();                         // Call it first. Without it, no callback is called.
  static void SetDebugMode(bool isDebuggable);  // of the native library; does not change DebugUtil::EnableDebug
  static Result RegisterUserId(const std::string& userId);  // fails without a native library, or if it refuses the id
  static void AsyncRequestPurchase(int64_t itemId, OnResponsePurchase callback);
  static void AsyncQueryPurchases(OnResponsePurchase callback);  // the user's purchases
  static void AsyncQueryItems(OnResponsePurchase callback);      // the items that the app sells
  // Finishes purchases that were interrupted.
  static void AsyncProcessesIncompletePurchases(OnResponsePurchase callback);
};

struct DebugUtil {  // the SDK's log
  static inline engine::PerRun<bool> EnableDebug{engine::Device::IsDebugBuild()};
  static inline engine::Event<const std::string&> afterLogLinsteners;
  static engine::Subscription AddAfterLogListener(std::function<void(const std::string& msg)> listener) {
    return afterLogLinsteners.Add(std::move(listener));
  }
  static void RemoveAfterLogListener(const engine::Subscription& listener) { listener.end(); }
  static void Log(const std::string& msg);  // does nothing unless EnableDebug is set
};

}  // namespace plazio::iap
