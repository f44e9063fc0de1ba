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

struct TestPack {
  int id;
  int64_t price;  // hundredths of a VND; for text messages, VND
  int64_t gold;   // without the bonus
  int bonusPercent = 0;
  int imageId = 0;
  int order = 0;  // position in the list
  const char* name = "";
  bool isFeatured = false;
};

Common::ShopProductInfo MakeProduct(const TestPack& pack, int payType = Shop::ePayType_DOLLAR_CARD) {
  Common::ShopProductInfo product;
  product.set_product_id(std::to_string(pack.id));
  product.set_product_name(pack.name);
  product.set_pay_type(payType);
  product.set_pay_price(pack.price);
  product.set_extra_data(Format(
      R"({"provide_count":{0},"bonus_count_rate":{1},"bonus_count":{2},"item_name_vn":"{3}","item_name_en":"{3}",)"
      R"("feature_type":{4},"product_type":1,"order":{5},"image_id":{6},"promotion_vn":"Lợi nhất","promotion_en":"Best value"})",
      pack.gold, pack.bonusPercent, pack.gold + pack.gold * pack.bonusPercent / 100, pack.name, int(pack.isFeatured),
      pack.order, pack.imageId));
  return product;
}

ShopProducts MakeSmsPacks() {
  const TestPack packs[] = {
      // id, price, gold, bonus in percent, picture, position in the list, name
      {1201, 5'000, 400'000, 0, 10, 7, "Tin nhắn 5K"},
      {1203, 15'000, 1'300'000, 5, 8, 8, "Tin nhắn 15K"},
      {1202, 10'000, 850'000, 0, 12, 9, "Tin nhắn 10K"},
  };
  ShopProducts products;
  for (const TestPack& pack : packs) products.push_back(MakeProduct(pack, Shop::ePayType_SMS));
  return products;
}

ShopProducts MakeStoreAndSmsPacks() {
  const TestPack packsOfPhoneStore[] = {
      // id, price, gold, bonus in percent, picture, position in the list, name
      {1007, 50'000'000, 100'000'000, 50, 2, 9, "Đại gia", /*isFeatured=*/true},
      {1002, 2'000'000, 2'000'000, 10, 6, 2, "Khá giả"},
      {1001, 1'000'000, 1'000'000, 0, 8, 1, "Bình dân"},
      {1003, 5'000'000, 5'000'000, 20, 5, 3, "Đầu tư"},
      {1004, 10'000'000, 10'000'000, 30, 4, 4, "Làm giàu"},
      {1005, 12'000'000, 20'000'000, 0, 9, 5, "Gói tháng"},
      {1006, 20'000'000, 20'000'000, 40, 3, 6, "Nhà giàu"},
  };
  ShopProducts products = MakeSmsPacks();
  for (const TestPack& pack : packsOfPhoneStore) products.push_back(MakeProduct(pack));
  return products;
}

Common::ProductListInfoReply MakeProductList() {
  Common::ProductListInfoReply list;
  for (auto& product : MakeStoreAndSmsPacks()) *list.add_productlist() = product;
  return list;
}

struct EmptyStore {  // has no products and no uncredited payments
  TestWebServer web{[](const TestRequest&) { return TestWebServer::MakeResponse(R"({"items":[],"receipts":[]})"); }};
  SimulatedTavenrix sdk{web.url};
};

// Opens the shop in the lobby. The products have not arrived yet.
PopupShop& OpenEmptyShop(ScriptedLobbyServer& lobby, const char* templateName = "") {
  lobby.OpenLobbyInChannel();
  PopupShop& shop = *PopupUtil::ShowPopup<PopupShop>(templateName);
  Stage::current->Step();
  lobby.ExpectNextMessage<Common::EnterShopRequest>();
  lobby.Reply(Common::EnterShopReply());
  return shop;
}

TEST_SCENE(TheShopListsFeaturedPacksFirst) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  PopupShop& shop = OpenEmptyShop(lobby);
  lobby.Push(MakeProductList());
  stage.RunFor(popupTime);
  std::vector<std::string> names;
  shop.object.ForEachInTree<ShopItem>(
      [&](ShopItem& item) { names.push_back(item.object.FindDescendant("txtItemName")->Get<Label>()->text); });
  EXPECT_EQ(names,
            (std::vector<std::string>{"Đại gia", "Bình dân", "Khá giả", "Đầu tư", "Làm giàu", "Gói tháng", "Nhà giàu"}))
      << "the featured pack has to be first, and the others in their order";
}

// The test's configuration does not allow Zirbel, for which top-up cards are exchanged.
TEST_SCENE(WithoutZirbelTheTopUpCardTabIsHidden) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  OpenEmptyShop(lobby);
  const Object& topUpCardTab = *stage.Find("tabs").Children().back();
  EXPECT_FALSE(topUpCardTab.IsActive());
}

TEST_SCENE(TheShopForIosListsThePacks) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  PopupShop& shop = OpenEmptyShop(lobby, "PopupShop_IOS");  // has no tabs
  lobby.Push(MakeProductList());
  EXPECT_TRUE(shop.object.GetInTree<ShopItem>());
}

TEST_SCENE(TheShopRequestsLostProductsAgain) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  Show("<ReconnectManager/>");
  PopupUtil::ShowPopup<PopupShop>();
  stage.Step();
  lobby.ExpectNextMessage<Common::EnterShopRequest>();
  lobby.Reply(Common::EnterShopReply());
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::ReconnectLobby);  // before the products arrive
  lobby.ExpectNextMessage<Common::EnterShopRequest>();
  lobby.Reply(Common::EnterShopReply());
  lobby.Push(MakeProductList());
  EXPECT_TRUE(PopupUtil::FindPopup<PopupShop>()->object.GetInTree<ShopItem>());
}

// The shop's tab for top-up cards. Its button is hidden without Zirbel, so the constructor opens the tab directly.
struct TopUpCardTab {
  explicit TopUpCardTab(SceneTest& scene) : lobby(scene) { shop.SetZirbelOpen(); }
  void TypeNumbersAndBuy() {
    serial.value = "42";
    secretCode.value = "secret";
    shop.OnBtnBuy();
  }
  EmptyStore store;
  ScriptedLobbyServer lobby;
  PopupShop& shop = OpenEmptyShop(lobby);
  TextInput& serial = *shop.object.FindDescendant("serialNumberInput")->Get<TextInput>();
  TextInput& secretCode = *shop.object.FindDescendant("cardNumberInput")->Get<TextInput>();
};

TEST_SCENE(ATopUpCardNeedsItsNumbers) {
  TopUpCardTab tab(*this);
  tab.shop.OnBtnBuy();
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupBuyZirbel_BuyFail_WrongInput"));
}

TEST_SCENE(EachResultOfATopUpCardHasItsText) {
  TopUpCardTab tab(*this);
  using Reply = Common::ChargeZirbelReply;
  constexpr int unknownResult = 7, gateCard = 1;
  const std::pair<int, const char*> results[] = {{Reply::ERROR, "@PopupBuyZirbel_BuyFail"},
                                                 {Reply::WRONG_NUMBER, "@PopupBuyZirbel_BuyFail_WrongInput"},
                                                 {Reply::CONSUMED_NUMBER, "@PopupBuyZirbel_BuyFail_Used"},
                                                 {unknownResult, "@PopupBuyZirbel_BuyFail"},
                                                 {Reply::SUCCESS, "@PopupBuyZirbel_BuySuccess"}};
  tab.shop.ChangeCardType(gateCard);
  for (auto [result, textKey] : results) {
    tab.TypeNumbersAndBuy();
    EXPECT_EQ(tab.lobby.ExpectNextMessage<Common::ChargeZirbelRequest>().card_type(), "GATECARD");
    Reply reply;
    reply.set_res(Reply::eRes(result));
    // A used card is an error on the first attempt, even if another payment has increased the balance.
    reply.mutable_user_currency_info()->set_zirbel(7);
    tab.lobby.Reply(reply);
    EXPECT_EQ(CloseAlert(finger), Translate(textKey));
  }
  EXPECT_EQ(tab.serial.value, "") << "the serial number is still there after the card was exchanged";
}

TEST_SCENE(TheResultOfATopUpCardIsShownAfterThePlayerStoppedWaiting) {
  TopUpCardTab tab(*this);
  Show("<ReconnectManager/>");
  tab.TypeNumbersAndBuy();
  tab.lobby.ExpectNextMessage<Common::ChargeZirbelRequest>();
  CancelBusyOverlay(*this);
  stage.Step();
  tab.lobby.Reply(Common::ChargeZirbelReply());  // by default, `res` is SUCCESS
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupBuyZirbel_BuySuccess"));
}

TEST_SCENE(PacksForTextMessagesAreSortedByPrice) {
  auto& popup = *PopupUtil::ShowPopup<PopupBuyGold>();
  popup.SetPopupInfo(Shop::ePayType_SMS, MakeSmsPacks());
  std::vector<std::string> prices;
  popup.object.ForEachInTree<PopupBuyGold_Item>([&](auto& item) {
    prices.push_back(item.object.FindDescendant("priceButton")->template GetInTree<Label>()->text);
  });
  EXPECT_EQ(prices, (std::vector<std::string>{"5,000 VND", "10,000 VND", "15,000 VND"}));
}

TEST_SCENE(GoldCanBeBoughtByTextMessage) {
  SimulatedAndroid phone;
  const Common::UserInfo player = ScriptedLobbyServer::TestPlayer();
  MyInfo::Instance().SetUserInfo(player);
  PurchaseNetwork::Purchase(PurchaseNetwork::OrderFor(MakeSmsPacks()[0]));
  const std::string number = "9029", pack = "1201";  // the server expects the pack's id twice
  EXPECT_EQ(phone.textMessages.back(), number + ": DT " + pack + " " + pack + " Korvex." + player.plazio_id());
}

TEST_SCENE(TheStoreReturnsItsProductsOrTheError) {
  std::string responseBody = R"({"items":[{"itemSeq":1001,"currency":"USD"}],"receipts":[]})";
  std::atomic<int> requestCount = 0;
  TestWebServer web([&](const TestRequest&) {
    std::string response = TestWebServer::MakeResponse(responseBody);
    ++requestCount;  // after this, the test may change responseBody
    return response;
  });
  SimulatedTavenrix sdk(web.url);
  auto& purchases = *Show("<PurchaseNetworkUtil/>").Get<PurchaseNetworkUtil>();
  std::string result;
  auto requestCurrencyOrError = [&] {
    result.clear();
    purchases.RequestItemListPurchasableTavenrix(
        Shop::ePayType_ZIRBEL, [&](const PurchasableItems& items) { result = items.at(0).currency; },
        [&](const std::string& error) { result = error; });
    RunUntil("the result", [&] { return !result.empty(); });
    return result;
  };
  EXPECT_EQ(requestCurrencyOrError(), "USD");
  EXPECT_EQ(TavenrixManager::CurrencyStore.Get(), "USD");
  RunUntil("the request that PurchaseNetworkUtil itself sends when it starts", [&] { return requestCount == 2; });
  responseBody = "?";
  ExpectError("Get list failed. error is ");
  EXPECT_TRUE(requestCurrencyOrError().starts_with("Get list failed. error is "));
}

TEST_SCENE(TheBalanceIsRefreshedWhenThePlayerStopsWaitingForAPurchase) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  Show("<ReconnectManager/>");
  PurchaseNetworkUtil::Instance()->Consume("GG", "@PopupBuyGold_BuySuccess");  // "GG": the phone's store
  lobby.ExpectNextMessage<Common::ConsumeRequest>();
  CancelBusyOverlay(*this);
  EXPECT_EQ(lobby.ExpectNextMessage<Common::UserInfoRefreshRequest>().request_type(),
            Common::UserInfoRefreshRequest::CURRENCY);
  // EmptyStore has no uncredited payments, so the server must have credited this one. An alert says that.
  lobby.RunUntil([] { return PopupUtil::FindPopup<PopupMessage>(); });
}

struct SdkWithUncreditedPayment : SimulatedTavenrix {  // replaces EmptyStore's SDK
  using SimulatedTavenrix::SimulatedTavenrix;
  using Callback = std::function<void(const std::vector<PurchasableReceipt>&, const TavenrixError&)>;
  void RequestItemListOfNotConsumed(Callback callback) override { pendingReceiptsCallback = std::move(callback); }
  void ReplyWithOneReceipt() {  // answers the last request
    const Callback callback = std::exchange(pendingReceiptsCallback, {});
    callback(std::vector<PurchasableReceipt>(1), TavenrixError());
  }
  Callback pendingReceiptsCallback;
};

TEST_SCENE(UncreditedPaymentsAreCreditedOneStoreAfterTheOther) {
  EmptyStore store;
  SdkWithUncreditedPayment sdk(store.web.url);
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  // Payments with Zirbel ("Varnok") are checked first, then those of the phone's store ("GG").
  EXPECT_EQ(TavenrixManager::GetStoreCode(), "Varnok") << "the second store was checked before the reply for the first";
  sdk.ReplyWithOneReceipt();
  EXPECT_EQ(lobby.ExpectNextMessage<Common::ConsumeRequest>().storetype(), "Varnok");
  lobby.Reply(Common::ConsumeReply());
  EXPECT_EQ(TavenrixManager::GetStoreCode(), "GG");
}

TEST_SCENE(TheShopAnnouncesPaymentsThatItCredits) {
  EmptyStore store;
  SdkWithUncreditedPayment sdk(store.web.url);
  ScriptedLobbyServer lobby(*this);
  OpenEmptyShop(lobby);
  sdk.ReplyWithOneReceipt();  // to the shop, which checks only payments of the phone's store ("GG")
  EXPECT_EQ(lobby.ExpectNextMessage<Common::ConsumeRequest>().storetype(), "GG");
  lobby.Reply(Common::ConsumeReply());
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupBuyGold_Credited"));
}

// Opens the gold jar, which can hold 240 million.
PopupSavedGoldBox& OpenGoldJar(int64_t gold) {
  Common::GoldBoxInfoReply jar;
  jar.set_max_gold(240'000'000);
  jar.set_gold(gold);
  *jar.add_productlist() =
      MakeProduct({.id = 3001, .price = 1'000'000, .gold = 4'000'000, .imageId = 7, .name = "Jar"});
  MyInfo::Instance().goldBoxInfo = jar;
  return *PopupUtil::ShowPopup<PopupSavedGoldBox>();
}

TEST_SCENE(OnlyAFullGoldJarCanBeBought) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  auto countFilledCells = [this] {
    return std::ranges::count_if(stage.Find("gaugeItem").Children(), [](auto& cell) {
      return cell->template Get<Sprite>()->picture == "Img_GoldBox_Gauge2";
    });
  };
  PopupSavedGoldBox& notFull = OpenGoldJar(119'999'999);  // each of the ten cells stands for 24 million
  EXPECT_EQ(countFilledCells(), 4) << "the fifth cell counts although it is not quite full";
  EXPECT_FALSE(stage.Find("buyButton").Get<Button>()->enabled);
  notFull.object.DestroyNow();
  PopupSavedGoldBox& full = OpenGoldJar(300'000'000);  // more than the jar can hold
  EXPECT_EQ(countFilledCells(), 10);
  EXPECT_TRUE(stage.Find("buyButton").Get<Button>()->enabled);
  EXPECT_EQ(full.object.FindDescendant("goldText")->Get<Label>()->text, "240,000K");
  EXPECT_FALSE(stage.Find("zirbelButton").IsActive()) << "the jar is offered for Zirbel";
}

TEST_SCENE(TheServerCanRefuseToSellAFullGoldJar) {
  EmptyStore store;
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  OpenGoldJar(240'000'000).OnBtnBuyCash();
  lobby.ExpectNextMessage<Common::EnterSaveGoldBoxRequest>();
  lobby.Reply(Common::EnterSaveGoldBoxReply());  // an empty reply means that the jar can't be bought
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupBuySavingGold_BuyFail"));
}

struct RewardVideoPopup {
  explicit RewardVideoPopup(SceneTest& scene) : scene(scene), lobby(scene) {
    lobby.OpenLobbyInChannel();
    scene.Show("<ReconnectManager/>");
    popup = PopupUtil::ShowPopup<PopupAdvertisementReward>();
    popup->SetData(videoAvailable, {5'000, 10'000, 20'000, 50'000});
  }
  std::string Text(const char* label) { return scene.stage.Find(label).Get<Label>()->text; }
  static constexpr VideoProgress videoAvailable{
      .currentView = 2, .viewRequire = 3, .currentViewToday = 5, .maxViewToday = 12};
  SceneTest& scene;
  SimulatedAds ads;
  EmptyStore store;
  ScriptedLobbyServer lobby;
  Ref<PopupAdvertisementReward> popup;
};

TEST_SCENE(ThePlayerIsToldIfNoVideoIsLoaded) {
  RewardVideoPopup videos(*this);  // no video is loaded yet
  ExpectError("No Video Ads");
  videos.popup->OnBtnWatch();
  EXPECT_EQ(videos.Text("txtNextWatchRemain"), Translate("@Ads_NoVideo"));
}

TEST_SCENE(TheLastVideoOfAStepPaysItsReward) {
  RewardVideoPopup videos(*this);
  AdvertisementManager::Instance()->RequestRewardBasedVideo();
  stage.RunFor(1.1s);  // until the video is loaded
  finger.Tap(stage.Find("btnWatchButton"));
  finger.Tap(stage.Find("btnWatchButton"));  // has no effect, because the busy overlay now covers the button
  stage.RunFor(4s);                          // until the video ends
  videos.lobby.ExpectNextMessage<Common::ConsumeGachaRequest>();
  Common::ConsumeGachaReply reply;
  reply.set_currentview(3);  // the step is complete
  reply.set_viewrequire(3);
  reply.set_currentviewtoday(6);
  reply.set_maxviewtoday(12);
  reply.set_waittime(60);
  reply.set_goldreward(5'000'000'000);
  videos.lobby.Reply(reply);
  EXPECT_TRUE(stage.Find("btnClaimButton").IsActive());
  videos.popup->OnBtnGetReward();
  EXPECT_EQ(videos.Text("txtMoney"), "Bạn nhận 5,000M vàng, lấy ở hộp quà nhé!") << "an amount above 32 bits is wrong";
}

TEST_SCENE(NoVideoIsOfferedAfterTheEventOrTheDailyLimit) {
  RewardVideoPopup videos(*this);
  VideoProgress eventIsOver = videos.videoAvailable, limitReached = videos.videoAvailable;
  eventIsOver.reason = Common::GetAdsRewardListReply::END_EVENT;
  limitReached.currentViewToday = limitReached.maxViewToday;
  for (const VideoProgress& state : {eventIsOver, limitReached}) {
    videos.popup->SetData(videos.videoAvailable, /*stepRewards=*/{});
    EXPECT_TRUE(stage.Find("btnWatchButton").IsActive());
    videos.popup->SetData(state, /*stepRewards=*/{});
    EXPECT_FALSE(stage.Find("btnWatchButton").IsActive()) << state.DailyProgressText() << " videos watched today";
  }
}

TEST_SCENE(OnlyAvailableSourcesOfFreeGoldAreEnabled) {
  MyInfo& me = MyInfo::Instance();
  me.freeGoldCount = 3;
  me.rewardAdsCount = 0;
  me.checkMissionCount = 1;
  me.newGiftBoxCount = 0;
  PopupUtil::ShowPopup<PopupGetFreeGold>();
  auto isEnabled = [this](const char* button) { return stage.Find(button).Get<Button>()->enabled; };
  EXPECT_TRUE(isEnabled("freeGoldBtn"));
  EXPECT_FALSE(isEnabled("rewardAdsBtn"));
  EXPECT_TRUE(isEnabled("checkoutMissionBtn"));
  EXPECT_FALSE(isEnabled("giftBoxBtn"));
  EXPECT_EQ(stage.Find("freeGoldText").Get<Label>()->text, "3 lần/ngày");
}

}  // namespace
}  // namespace plazio
