// A simulated native library. It replies to each request immediately, always with the same purchase.
#pragma once
#include <boost/json.hpp>

#include "devtools/purchase/native_plugin.h"

namespace plazio {

class SimulatedIAPPlugin : public IAPNativePlugin {
 public:
  void SetDebugMode(bool) override {}
  bool RegisterUserId(const std::string&) override { return true; }
  void RequestAsyncEvent(const std::string& request) override {
    const boost::json::object requestJson = boost::json::parse(request).as_object();
    const boost::json::object purchase{
        {"paymentSeq", "2014092310000073"},
        {"itemSeq", "1000002"},
        {"purchaseToken", "Rm4Wc7YzQp2Lx9Dk-Tf6Hs1Nb8Vg3Ja5Ue0Oi_Zr7Kq2Mw9Pt4Xy6Cd1Ln8Fh3Gs5Bv0Ea7Ij2Uo9Ym4Rk6Tz1"},
        {"currency", "KRW"},
        {"price", "1000"}};
    boost::json::value result = purchase;
    const bool expectsList = requestJson.at("event") != "REQUEST_PURCHASE";
    if (expectsList) result = boost::json::array{purchase, purchase};
    if (onReply) {
      onReply(serialize(boost::json::object{{"eventId", requestJson.at("eventId")},
                                            {"event", requestJson.at("event")},
                                            {"isSuccess", "true"},
                                            {"code", "0"},
                                            {"message", ""},
                                            {"result", result}}));
    }
  }
};

}  // namespace plazio
