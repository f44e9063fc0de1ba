// JSON records of the older SDK's purchase server. Nothing in this program uses them. Names that end with Seq are ids,
// and a market is an app store.
#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <string>
#include <vector>

namespace plazio::iap {

struct IapReserveRequest {  // reserves a purchase before the payment
  int64_t appSeq = 0;
  std::string userChannel, userKey;
  int64_t itemSeq = 0;
  std::string location, currency;
  float price = 0;
  std::string title;
  std::string marketAddInfo;  // additional data for the app store
};
BOOST_DESCRIBE_STRUCT(IapReserveRequest, (),
                      (appSeq, userChannel, userKey, itemSeq, location, currency, price, title, marketAddInfo))

struct IapVerifyRequest {  // asks whether a payment is valid
  std::string paymentSeq, userKey, userChannel, currency;
  float price = 0;
};
BOOST_DESCRIBE_STRUCT(IapVerifyRequest, (), (paymentSeq, userKey, userChannel, currency, price))

struct IapConsumableRequest {  // asks for the user's payments that were not consumed yet
  int64_t appSeq = 0;
  std::string userChannel, userKey;
};
BOOST_DESCRIBE_STRUCT(IapConsumableRequest, (), (appSeq, userChannel, userKey))

struct IapApiResultOfReserve {  // reply to IapReserveRequest
  std::string marketId, paymentSeq, marketItemId;
};
BOOST_DESCRIBE_STRUCT(IapApiResultOfReserve, (), (marketId, paymentSeq, marketItemId))

struct IapApiResultOfVerify {  // reply to IapVerifyRequest
  std::string paymentSeq;
  int64_t itemSeq = 0;
  std::string purchaseToken, currency;
  float price = 0;
};
BOOST_DESCRIBE_STRUCT(IapApiResultOfVerify, (), (paymentSeq, itemSeq, purchaseToken, currency, price))

struct IapApiResultOfItemList {  // the items that the app sells
  struct Item {
    int itemSeq = 0;
    std::string itemName, marketItemId, usingStatus;
    std::string regYmdt;  // date on which the item was registered
    std::string appName, marketId;
    double price = 0;
    std::string currency;
    BOOST_DESCRIBE_CLASS(Item, (),
                         (itemSeq, itemName, marketItemId, usingStatus, regYmdt, appName, marketId, price, currency),
                         (), ())
  };
  std::string appUsingStatus, marketAppId, appSeq;
  std::vector<Item> itemList;
};
BOOST_DESCRIBE_STRUCT(IapApiResultOfItemList, (), (appUsingStatus, marketAppId, appSeq, itemList))

struct IapApiResultOfConsumable {  // a payment that was not consumed yet
  std::string paymentSeq;
  int itemSeq = 0;
  std::string currency;
  float price = 0;
  std::string purchaseToken;
};
BOOST_DESCRIBE_STRUCT(IapApiResultOfConsumable, (), (paymentSeq, itemSeq, currency, price, purchaseToken))

class IapApiResult {  // interface of all replies with a header
 public:
  virtual bool IsSuccess() const = 0;
  virtual int GetCode() const = 0;
  virtual const std::string& GetMessage() const = 0;

 protected:
  ~IapApiResult() = default;
};

struct IapApiResultHeader {
  bool isSuccessful = false;
  int resultCode = 0;
  std::string resultMessage;
};
BOOST_DESCRIBE_STRUCT(IapApiResultHeader, (), (isSuccessful, resultCode, resultMessage))

// A reply with a code and a message in place of an IapApiResultHeader.
template <class T> struct IapApiBaseResult {
  std::string code, message;
  T result{};
  BOOST_DESCRIBE_CLASS(IapApiBaseResult, (), (code, message, result), (), ())
};

template <class T> struct IapApiStandardBaseResult : IapApiResult {
  IapApiResultHeader header;
  T result{};
  bool IsSuccess() const final { return header.isSuccessful; }
  int GetCode() const final { return header.resultCode; }
  const std::string& GetMessage() const final { return header.resultMessage; }
  BOOST_DESCRIBE_CLASS(IapApiStandardBaseResult, (), (header, result), (), ())
};

// The reply to IapConsumableRequest.
using IapApiResultConsumableList = IapApiStandardBaseResult<std::vector<IapApiResultOfConsumable>>;

}  // namespace plazio::iap
