#include "devtools/purchase/iap_views.h"
#include "devtools/purchase/simulated_library.h"
#include "engine/run/testing.h"

namespace plazio {
namespace {

using iap::IAPCallbackHandler;
using iap::IAPEvent;
using iap::InAppPurchase;
using iap::Result;

TEST(OldPurchases, ARequestHasOnlyStrings) {
  EXPECT_EQ(iap::MakeRequest({{"itemId", 1000033}}, /*requestId=*/7, IAPEvent::REQUEST_PURCHASE),
            R"({"itemId":"1000033", "eventId":"7", "event":"REQUEST_PURCHASE"})");
}

TEST(OldPurchases, EachResultGoesToItsOwnCallback) {
  auto& handler = IAPCallbackHandler::Instance();
  std::string results;
  auto writeResult = [&](const char* name) {
    return [&results, name](const Result& result, const std::string& data) {
      results += name + result.ToString() + ", data=" + data + "\n";
    };
  };
  const int firstId = handler.AddCallback(writeResult("first "));
  const int secondId = handler.AddCallback(writeResult("second "));
  EXPECT_EQ(secondId, firstId + 1);
  auto reply = [&](int id, const std::string& members) {
    handler.HandleCallback(R"({"eventId":")" + std::to_string(id) + "\"," + members + "}");
  };
  reply(secondId, R"("isSuccess":"TRUE","result":[1])");
  reply(firstId, R"("isSuccess":false,"code":104,"message":"gone")");
  reply(firstId, R"("isSuccess":true)");  // is ignored, because this request already has a reply
  EXPECT_EQ(results,
            "second isSuccessful=True, resultCode=0, resultString=, data=[1]\n"
            "first isSuccessful=False, resultCode=104, resultString=gone, data=\n");
}

TEST_SCENE(TheOldPurchaseLogOutlivesItsConsole) {
  SimulatedIAPPlugin library;
  Object& console = Show("<ZeltoIAPConsoleView/>");
  stage.Step();
  gui.Tap("Request Purchase");
  stage.Step();
  console.DestroyNow();
  const std::string startOfNewestLine = R"(IAP] RequestPurchaseCallback.OnCallback():{"paymentSeq")";
  EXPECT_TRUE(ZeltoIAPConsoleView::Log().starts_with(startOfNewestLine)) << ZeltoIAPConsoleView::Log();
}

TEST_SCENE(TheOldPurchaseSampleLogsNoTokens) {
  SimulatedIAPPlugin library;
  auto& sample = *Show("<ZeltoIAPSampleView/>").Get<ZeltoIAPSampleView>();
  stage.Step();
  sample.QueryItemList();
  EXPECT_TRUE(sample.Log().starts_with(" [0001] ## QueryItemList\n"));
  EXPECT_NE(sample.Log().find("## Response-Data : [{"), std::string::npos);
  const std::string startOfToken = "Rm4Wc7Yz";  // the simulated library's tokens begin with this
  EXPECT_EQ(sample.Log().find(startOfToken), std::string::npos) << "the log contains a purchase token";
}

TEST_SCENE(TheOldPurchaseSampleShortensALongLog) {
  auto& sample = *Show("<ZeltoIAPSampleView/>").Get<ZeltoIAPSampleView>();
  constexpr size_t tooLong = 11'000, sizeAfterCut = 8'000;
  sample.PrintLog(std::string(tooLong, 'x'));
  sample.PrintLog("end");
  EXPECT_EQ(sample.Log().size(), sizeAfterCut + std::string(" [0002] end\n").size());
}

}  // namespace
}  // namespace plazio
