// Requests to the purchase server of the older SDK, and its replies, as JSON records. Names that end with Seq are ids.
// A market is an app store. Nothing in this program uses them.
#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <string>
#include <vector>

namespace plazio::iap {

struct IapReserveRequest {  // reserves a purchase before the payment; not used
  int64_t appSeq = 0;       // the app's id
  std::string userChannel, userKey;
  int64_t itemSeq = 0;  // the item's id
  std::string location, currency;
  float price = 0;
  std::string title, marketAddInfo;  // marketAddInfo: additional data for the app store
};
BOOST_DESCRIBE_STRUCT(IapReserveRequest, (),
                      (appSeq, userChannel, userKey, itemSeq, location, currency, price, title, marketAddInfo))

struct IapVerifyRequest {                                  // asks whether a payment is valid; not used
  std::string paymentSeq, userKey, userChannel, currency;  // paymentSeq: the payment's id
  float price = 0;
};
BOOST_DESCRIBE_STRUCT(IapVerifyRequest, (), (paymentSeq, userKey, userChannel, currency, price))

struct IapConsumableRequest {  // asks for the user's payments that were not consumed yet; not used
  int64_t appSeq = 0;          // the app's id
  std::string userChannel, userKey;
};
BOOST_DESCRIBE_STRUCT(IapConsumableRequest, (), (appSeq, userChannel, userKey))

struct IapApiResultOfReserve {                     // reply to IapReserveRequest; not used
  std::string marketId, paymentSeq, marketItemId;  // ids of the app store, the payment, and the item in the store
};
BOOST_DESCRIBE_STRUCT(IapApiResultOfReserve, (), (marketId, paymentSeq, marketItemId))

struct IapApiResultOfVerify {  // reply to IapVerifyRequest; not used
  std::string paymentSeq;      // the payment's id
  int64_t itemSeq = 0;         // the item's id
  std::string purchaseToken, currency;
  float price = 0;
};
BOOST_DESCRIBE_STRUCT(IapApiResultOfVerify, (), (paymentSeq, itemSeq, purchaseToken, currency, price))

struct IapApiResultOfItemList {  // the items that the app sells; not used
  struct Item {
    int itemSeq = 0;  // the item's id
    // A market is an app store. regYmdt is the date on which the item was registered.
    std::string itemName, marketItemId, usingStatus, regYmdt, appName, marketId;
    double price = 0;
    std::string currency;
    BOOST_DESCRIBE_CLASS(Item, (),
                         (itemSeq, itemName, marketItemId, usingStatus, regYmdt, appName, marketId, price, currency),
                         (), ())
  };
  std::string appUsingStatus, marketAppId, appSeq;  // the last two: the app's id in the app store, and its own id
  std::vector<Item> itemList;
};
BOOST_DESCRIBE_STRUCT(IapApiResultOfItemList, (), (appUsingStatus, marketAppId, appSeq, itemList))

struct IapApiResultOfConsumable {  // a payment that was not consumed yet; not used
  std::string paymentSeq;          // the payment's id
  int itemSeq = 0;                 // the item's id
  std::string currency;
  float price = 0;
  std::string purchaseToken;
};
BOOST_DESCRIBE_STRUCT(IapApiResultOfConsumable, (), (paymentSeq, itemSeq, currency, price, purchaseToken))

class IapApiResult {  // interface of replies that have a header; not used
 public:
  virtual bool IsSuccess() const = 0;
  virtual int GetCode() const = 0;
  virtual const std::string& GetMessage() const = 0;

 protected:
  ~IapApiResult() = default;
};

struct IapApiHeader {  // of a reply; not used
  bool isSuccessful = false;
  int resultCode = 0;
  std::string resultMessage;
};
BOOST_DESCRIBE_STRUCT(IapApiHeader, (), (isSuccessful, resultCode, resultMessage))

// A reply with a code and a message in place of the header. Not used.
template <class T> struct IapApiBaseResult {
  std::string code, message;
  T result{};
  BOOST_DESCRIBE_CLASS(IapApiBaseResult, (), (code, message, result), (), ())
};

// A reply with a header. Not used.
template <class T> struct IapApiStandardBaseResult : IapApiResult {
  IapApiHeader header;
  T result{};
  bool IsSuccess() const final { return header.isSuccessful; }
  int GetCode() const final { return header.resultCode; }
  const std::string& GetMessage() const final { return header.resultMessage; }
  BOOST_DESCRIBE_CLASS(IapApiStandardBaseResult, (), (header, result), (), ())
};

// The reply to IapConsumableRequest. Not used.
using IapApiResultConsumableList = IapApiStandardBaseResult<std::vector<IapApiResultOfConsumable>>;

}  // namespace plazio::iap
