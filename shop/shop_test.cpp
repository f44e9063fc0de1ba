#include "core/popup_util.h"
#include "lobby/testing.h"
#include "platform/simulated/ads.h"
#include "platform/simulated/android.h"
#include "platform/simulated/tavenrix.h"
#include "shop/ads_manager.h"
#include "shop/free_gold.h"
#include "shop/popup_shop.h"
#include "shop/purchase.h"
#include "shop/saved_gold_box.h"
#include "shop/video_reward.h"

namespace plazio {
namespace {

using Shop = Common::ShopEnum;

// `price` is in hundredths of a VND for the phone's store, and in VND for text messages. `gold` is without the bonus.
Common::ShopProductInfo MakePack(int id, int payType, int64_t price, int64_t gold, int bonusPercent, int imageId,
                                 int order, const char* name, bool isFeatured = false) {
  Common::ShopProductInfo product;
  product.set_product_id(std::to_string(id));
  product.set_product_name(name);
  product.set_pay_type(payType);
  product.set_pay_price(price);
  product.set_extra_data(Format(
      R"({"provide_count":{0},"bonus_count_rate":{1},"bonus_count":{2},"item_name_vn":"{3}","item_name_en":"{3}",)"
      R"("feature_type":{4},"product_type":1,"order":{5},"image_id":{6},"promotion_vn":"Lợi nhất","promotion_en":"Best value"})",
      gold, bonusPercent, gold + gold * bonusPercent / 100, name, int(isFeatured), order, imageId));
  return product;
}

ShopProducts MakePacks() {
  constexpr int store = Shop::ePayType_DOLLAR_CARD;
  // id, payment, price, gold, bonus in percent, picture, position in the list, name
  return {MakePack(1007, store, 50'000'000, 100'000'000, 50, 2, 9, "Đại gia", /*isFeatured=*/true),
          MakePack(1002, store, 2'000'000, 2'000'000, 10, 6, 2, "Khá giả"),
          MakePack(1001, store, 1'000'000, 1'000'000, 0, 8, 1, "Bình dân"),
          MakePack(1003, store, 5'000'000, 5'000'000, 20, 5, 3, "Đầu tư"),
          MakePack(1004, store, 10'000'000, 10'000'000, 30, 4, 4, "Làm giàu"),
          MakePack(1005, store, 12'000'000, 20'000'000, 0, 9, 5, "Gói tháng"),
          MakePack(1006, store, 20'000'000, 20'000'000, 40, 3, 6, "Nhà giàu"),
          MakePack(1201, Shop::ePayType_SMS, 5'000, 400'000, 0, 10, 7, "Tin nhắn 5K"),
          MakePack(1203, Shop::ePayType_SMS, 15'000, 1'300'000, 5, 8, 8, "Tin nhắn 15K"),
          MakePack(1202, Shop::ePayType_SMS, 10'000, 850'000, 0, 12, 9, "Tin nhắn 10K")};
}

struct EmptyStore {  // has no products and no uncredited payments
  TestWebServer web{[](const TestRequest&) { return TestWebServer::MakeResponse(R"({"items":[],"receipts":[]})"); }};
  SimulatedTavenrix sdk{web.url};
};

// Opens the shop in the lobby, still without products.
PopupShop& EnterShop(ScriptedLobbyServer& lobby, const char* templateName = "") {
  lobby.ReturnFromTable({});
  PopupShop& shop = *PopupUtil::ShowPopup<PopupShop>(templateName);
  Stage::current->Step();
  lobby.ExpectMessage<Common::EnterShopRequest>();
  lobby.Reply(Common::EnterShopReply());
  return shop;
}

TEST_SCENE(TheShopListsPacksInTheServersOrder) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  PopupShop& shop = EnterShop(lobby);
  Common::ProductListInfoReply list;
  for (auto& product : MakePacks()) *list.add_productlist() = product;
  lobby.Push(list);
  stage.Advance(0.3s);
  std::vector<std::string> names;
  shop.object.ForEachInTree<ShopItem>(
      [&](ShopItem& item) { names.push_back(item.object.FindDescendant("txtItemName")->Get<Label>()->text); });
  EXPECT_EQ(names, (std::vector<std::string>{"Đại gia", "Bình dân", "Khá giả", "Đầu tư", "Làm giàu", "Gói tháng",
                                             "Nhà giàu"}));
  EXPECT_FALSE(stage.Find("tabs").Children().back()->IsActive())
      << "the tab for Zirbel is visible although the configuration doesn't allow Zirbel";
}

TEST_SCENE(TheShopForIosListsThePacks) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  PopupShop& shop = EnterShop(lobby, "PopupShop_IOS");
  Common::ProductListInfoReply list;
  for (int copy = 0; copy < 2; ++copy) {  // more packs than fit on the screen
    for (auto& product : MakePacks()) *list.add_productlist() = product;
  }
  lobby.Push(list);
  EXPECT_TRUE(shop.object.GetInTree<ShopItem>());
}

TEST_SCENE(TheShopRequestsLostProductsAgain) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  Show("<ReconnectManager/>");
  PopupUtil::ShowPopup<PopupShop>();
  stage.Step();
  lobby.ExpectMessage<Common::EnterShopRequest>();
  lobby.Reply(Common::EnterShopReply());
  ReconnectManager::Instance()->onConnectResult(ConnectResult::ReconnectLobby);  // before the products arrive
  lobby.ExpectMessage<Common::EnterShopRequest>();
  lobby.Reply(Common::EnterShopReply());
  Common::ProductListInfoReply list;
  *list.add_productlist() = MakePacks().front();
  lobby.Push(list);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupShop>()->object.GetInTree<ShopItem>());
}

TEST_SCENE(EachResultOfATopUpCardHasItsText) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  PopupShop& shop = EnterShop(lobby);
  shop.SetZirbelOpen();  // the tab for top-up cards
  shop.OnBtnBuy();
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupBuyZirbel_BuyFail_WrongInput"))
      << "an empty card number is accepted";
  auto& serial = *stage.Find("serialNumberInput").Get<TextInput>();
  stage.Find("cardNumberInput").Get<TextInput>()->value = "secret";
  using Reply = Common::ChargeZirbelReply;
  constexpr int unknownResult = 7;
  const std::pair<int, const char*> results[] = {{Reply::ERROR, "@PopupBuyZirbel_BuyFail"},
                                                 {Reply::WRONG_NUMBER, "@PopupBuyZirbel_BuyFail_WrongInput"},
                                                 {Reply::CONSUMED_NUMBER, "@PopupBuyZirbel_BuyFail_Used"},
                                                 {unknownResult, "@PopupBuyZirbel_BuyFail"},
                                                 {Reply::SUCCESS, "@PopupBuyZirbel_BuySuccess"}};
  for (auto [result, textKey] : results) {
    serial.value = "42";
    constexpr int gateCard = 1;
    shop.ChangeCardType(gateCard);
    shop.OnBtnBuy();
    EXPECT_EQ(lobby.ExpectMessage<Common::ChargeZirbelRequest>().card_type(), "GATECARD");
    Reply reply;
    reply.set_res(Reply::eRes(result));
    reply.mutable_user_currency_info()->set_zirbel(7);  // another payment added these, not this card
    lobby.Reply(reply);
    EXPECT_EQ(ReadAndCloseMessage(finger), Translate(textKey));
  }
  EXPECT_EQ(serial.value, "") << "the number of a used card is still there";

  Show("<ReconnectManager/>");
  serial.value = "43";
  stage.Find("cardNumberInput").Get<TextInput>()->value = "secret";
  shop.OnBtnBuy();
  lobby.ExpectMessage<Common::ChargeZirbelRequest>();
  CancelBusyOverlay(*this);
  stage.Step();
  lobby.Reply(Reply());  // by default, `res` is SUCCESS
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupBuyZirbel_BuySuccess"))
      << "the result is not shown after the player stopped waiting";
}

TEST_SCENE(GoldCanBeBoughtByTextMessage) {
  SimulatedAndroid phone;
  MyInfo::Instance().SetUserInfo(ScriptedLobbyServer::TestPlayer());
  ShopProducts messages = MakePacks();
  std::erase_if(messages, [](auto& product) { return product.pay_type() != Shop::ePayType_SMS; });
  auto& popup = *PopupUtil::ShowPopup<PopupBuyGold>();
  popup.SetPopupInfo(Shop::ePayType_SMS, messages);
  std::vector<std::string> prices;
  popup.object.ForEachInTree<PopupBuyGold_Item>([&](auto& item) {
    prices.push_back(item.object.FindDescendant("priceButton")->template GetInTree<Label>()->text);
  });
  EXPECT_EQ(prices, (std::vector<std::string>{"5,000 VND", "10,000 VND", "15,000 VND"}));
  PurchaseNetwork::Purchase(PurchaseNetwork::Of(messages[0]));
  const std::string number = "9029", pack = "1201", playerId = "a&b";
  EXPECT_EQ(phone.textMessages.back(), number + ": DT " + pack + " " + pack + " Korvex." + playerId);
}

struct StoreTest : SceneTest {};

TEST_F(StoreTest, ReturnsItsProductsOrTheError) {
  std::string responseBody = R"({"items":[{"itemSeq":1001,"currency":"USD"}],"receipts":[]})";
  std::atomic<int> requestCount = 0;
  TestWebServer web([&](const TestRequest&) {
    std::string response = TestWebServer::MakeResponse(responseBody);
    ++requestCount;
    return response;
  });
  SimulatedTavenrix sdk(web.url);
  auto& store = *Show("<PurchaseNetworkUtil/>").Get<PurchaseNetworkUtil>();
  std::string result;
  auto requestCurrencyOrError = [&] {
    result.clear();
    store.RequestItemListPurchasableTavenrix(
        Shop::ePayType_ZIRBEL, [&](const PurchasableItems& items) { result = items.at(0).currency; },
        [&](const std::string& error) { result = error; });
    ExpectSoon("the result", [&] { return !result.empty(); });
    return result;
  };
  EXPECT_EQ(requestCurrencyOrError(), "USD");
  EXPECT_EQ(TavenrixManager::CurrencyStore.Get(), "USD");
  ExpectSoon("the request that the store sends when it starts", [&] { return requestCount == 2; });
  responseBody = "?";
  ExpectError("Get list failed. error is ");
  EXPECT_TRUE(requestCurrencyOrError().starts_with("Get list failed. error is "));
}

TEST_SCENE(TheBalanceIsRefreshedWhenThePlayerStopsWaiting) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  Show("<ReconnectManager/>");
  PurchaseNetworkUtil::Instance()->Consume("GG", "@PopupBuyGold_BuySuccess");  // "GG": the phone's store
  lobby.ExpectMessage<Common::ConsumeRequest>();
  CancelBusyOverlay(*this);
  EXPECT_EQ(lobby.ExpectMessage<Common::UserInfoRefreshRequest>().request_type(),
            Common::UserInfoRefreshRequest::CURRENCY);
  // Nothing is left to credit, so the purchase was credited, and an alert says that.
  lobby.RunUntil([] { return PopupUtil::FindPopup<PopupMessage>(); });
}

TEST_SCENE(UncreditedPaymentsAreCreditedAndAnnounced) {
  struct SdkWithUncreditedPayment : SimulatedTavenrix {  // replies only when the test calls ReplyWithOneReceipt
    using SimulatedTavenrix::SimulatedTavenrix;
    using Callback = std::function<void(const std::vector<PurchasableReceipt>&, const TavenrixError&)>;
    void RequestItemListOfNotConsumed(Callback callback) override { pendingCallback = std::move(callback); }
    void ReplyWithOneReceipt() {  // answers the last request
      const Callback callback = std::exchange(pendingCallback, {});
      callback({{}}, {});
    }
    Callback pendingCallback;
  };
  EmptyStore store;
  SdkWithUncreditedPayment sdk(store.web.url);
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  // Payments with Zirbel ("Varnok") are checked first, then those of the phone's store ("GG").
  EXPECT_EQ(TavenrixManager::GetStoreCode(), "Varnok") << "the second store did not wait for the reply of the first";
  sdk.ReplyWithOneReceipt();
  EXPECT_EQ(lobby.ExpectMessage<Common::ConsumeRequest>().storetype(), "Varnok");
  lobby.Reply(Common::ConsumeReply());
  EXPECT_EQ(TavenrixManager::GetStoreCode(), "GG");
  PopupUtil::ShowPopup<PopupShop>();
  lobby.ExpectMessage<Common::EnterShopRequest>();
  lobby.Reply(Common::EnterShopReply());
  sdk.ReplyWithOneReceipt();
  EXPECT_EQ(lobby.ExpectMessage<Common::ConsumeRequest>().storetype(), "GG");
  lobby.Reply(Common::ConsumeReply());
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupBuyGold_Credited"));
}

TEST_SCENE(OnlyAFullGoldJarCanBeBought) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  Common::GoldBoxInfoReply jar;
  jar.set_max_gold(240'000'000);  // 24 million for each of the ten cells
  jar.set_gold(119'999'999);      // the fifth cell is not quite full
  *jar.add_productlist() = MakePack(3001, Shop::ePayType_DOLLAR_CARD, 1'000'000, 4'000'000, 0, 7, 0, "Jar");
  auto expectJar = [&](int expectedCells, bool canBuy) {
    MyInfo::Instance().goldBoxInfo = jar;
    auto& popup = *PopupUtil::ShowPopup<PopupSavedGoldBox>();
    int filledCells = 0;
    for (auto& cell : stage.Find("gaugeItem").Children()) {
      filledCells += cell->Get<Sprite>()->picture == "Img_GoldBox_Gauge2";
    }
    EXPECT_EQ(filledCells, expectedCells);
    EXPECT_EQ(stage.Find("buyButton").Get<Button>()->enabled, canBuy);
    popup.object.DestroyNow();
  };
  expectJar(4, /*canBuy=*/false);
  jar.set_gold(300'000'000);  // more than the jar holds
  expectJar(10, /*canBuy=*/true);
  auto& popup = *PopupUtil::ShowPopup<PopupSavedGoldBox>();
  EXPECT_EQ(popup.object.FindDescendant("goldText")->Get<Label>()->text, "240,000K");
  popup.OnBtnBuyCash();
  lobby.ExpectMessage<Common::EnterSaveGoldBoxRequest>();
  lobby.Reply(Common::EnterSaveGoldBoxReply());  // an empty reply means that the jar can't be bought
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupBuySavingGold_BuyFail"));
  EXPECT_FALSE(stage.Find("zirbelButton").IsActive()) << "the jar is offered for Zirbel";
}

TEST_SCENE(AWatchedVideoCompletesAStepAndPaysItsReward) {
  SimulatedAds ads;
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  Show("<ReconnectManager/>");
  VideoState state{.currentView = 2, .viewRequire = 3, .currentViewToday = 5, .maxViewToday = 12};
  auto& popup = *PopupUtil::ShowPopup<PopupAdvertisementReward>();
  popup.SetData(state, {50'000, 5'000, 20'000, 10'000});
  auto text = [&](const char* name) { return stage.Find(name).Get<Label>()->text; };
  ExpectError("No Video Ads");
  popup.OnBtnWatch();  // before a video is loaded
  EXPECT_EQ(text("txtNextWatchRemain"), Translate("@Ads_NoVideo"));
  AdvertisementManager::Instance()->RequestRewardBasedVideo();
  stage.Advance(1.1s);                                                         // until the video is loaded
  for (int tap = 0; tap < 2; ++tap) finger.Tap(stage.Find("btnWatchButton"));  // the second tap hits the video
  stage.Advance(4s);                                                           // until the video ends
  lobby.ExpectMessage<Common::ConsumeGachaRequest>();
  Common::ConsumeGachaReply reply;
  reply.set_currentview(3);  // the step is complete
  reply.set_viewrequire(3);
  reply.set_currentviewtoday(6);
  reply.set_maxviewtoday(12);
  reply.set_waittime(60);
  reply.set_goldreward(5'000'000'000);
  lobby.Reply(reply);
  EXPECT_TRUE(stage.Find("btnClaimButton").IsActive());
  popup.OnBtnGetReward();
  EXPECT_EQ(text("txtMoney"), "Bạn nhận 5,000M vàng, lấy ở hộp quà nhé!") << "an amount above 32 bits is wrong";
  PopupUtil::FindPopup<PopupClaimVideoReward>()->Hide();

  state.reason = Common::GetAdsRewardListReply::END_EVENT;
  popup.SetData(state, {});
  EXPECT_FALSE(stage.Find("btnWatchButton").IsActive()) << "the button offers a video without a reward";
  stage.Find("btnWatchButton").SetActive(true);  // so that the next check can fail
  popup.SetData({.currentView = 2, .viewRequire = 3, .currentViewToday = 12, .maxViewToday = 12}, {});
  EXPECT_FALSE(stage.Find("btnWatchButton").IsActive()) << "the button offers a video above the daily limit";
}

TEST_SCENE(OnlyAvailableSourcesOfFreeGoldAreEnabled) {
  MyInfo::Instance().freeGoldCount = 3;
  MyInfo::Instance().newGiftBoxCount = 0;
  PopupUtil::ShowPopup<PopupGetFreeGold>();
  EXPECT_TRUE(stage.Find("freeGoldBtn").Get<Button>()->enabled);
  EXPECT_FALSE(stage.Find("giftBoxBtn").Get<Button>()->enabled);
  EXPECT_EQ(stage.Find("freeGoldText").Get<Label>()->text, "3 lần/ngày");
}

}  // namespace
}  // namespace plazio
