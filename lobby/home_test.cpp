// What the lobby offers before the player chooses a channel: banners, promotions, free gold, and gifts.
#include "core/popup_util.h"
#include "lobby/banners.h"
#include "lobby/free_gold.h"
#include "lobby/gift_box.h"
#include "lobby/gold_ranking.h"
#include "lobby/testing.h"
#include "lobby/top_popup.h"
#include "platform/simulated/tavenrix.h"
#include "toolkit/preferences.h"
#include "toolkit/web_images.h"

namespace plazio {
namespace {

using Common::MailInfo;

struct LobbyHomeTest {                          // the player is in the lobby of Xi to, and in no channel yet
  SimulatedTavenrix sdk{"http://127.0.0.1:1"};  // no web server answers there
  ScriptedLobbyServer lobby;
  SceneTest& test;
  explicit LobbyHomeTest(SceneTest& test) : lobby(test, GameType::Xito), test(test) {
    test.stage.LoadScene(SceneNameLobby);
    test.stage.Step();
    lobby.ExpectMessage<Common::EnterLobbyReq>();
    lobby.Reply(Common::EnterLobbyRes());
    Common::UserInfoReply record;
    *record.mutable_user_info() = ScriptedLobbyServer::TestPlayer();
    lobby.Push(record);
    lobby.WaitForChannelList();
  }
  std::string LabelText(const char* name) { return test.stage.Find(name).Get<Label>()->text; }
};

TEST_SCENE(BannersRotateAndCanBeSwiped) {
  LobbyHomeTest home(*this);
  auto& banners = *stage.Find("banners").Get<LobbyBannerUI>();
  const BannerInfoJson first{1, "", ""}, second{2, "", ""}, third{3, "", ""};  // they have no pages and no pictures
  banners.SetBanners({third, first, second});
  auto currentBanner = [&] {  // the index of the highlighted dot
    int highlighted = -1, i = 0;
    for (auto& dot : stage.Find("dots").Children()) {
      if (dot->Get<Sprite>()->picture == "dot-on" && dot->IsActive()) highlighted = i;
      ++i;
    }
    return highlighted;
  };
  EXPECT_EQ(currentBanner(), 0);
  stage.Advance(LobbyBannerUI::AUTO_MOVE_TIME + 0.1s);
  EXPECT_EQ(currentBanner(), 1);
  stage.Advance(LobbyBannerUI::MOVE_TIME);
  const Vec2 centre = TestFinger::CentreOf(banners.object);
  auto swipe = [&](Vec2 movement) {  // returns the index of the banner that is shown afterwards
    finger.Flick(centre, centre + movement, 0.1s);
    stage.Advance(LobbyBannerUI::MOVE_TIME + 0.1s);
    return currentBanner();
  };
  EXPECT_EQ(swipe({40, 0}), 1) << "a short swipe changed the banner";
  EXPECT_EQ(swipe({60, 80}), 1) << "a mostly vertical swipe changed the banner";
  EXPECT_EQ(swipe({90, 10}), 0) << "a swipe to the right did not show the previous banner";
  EXPECT_EQ(swipe({90, 10}), 2) << "the last banner did not come before the first";
  banners.object.SetActive(false);
  banners.object.SetActive(true);
  EXPECT_EQ(currentBanner(), 0) << "the banners did not begin again with the first one";
  banners.SetBanners({});
  EXPECT_TRUE(stage.Find("defaultBanner").IsActive());
}

TEST_SCENE(ATapOpensTheBannerThatThePlayerHasSeen) {
  LobbyHomeTest home(*this);
  std::string openedPages;
  Device::openUrlOverride = [&](const std::string& page) { openedPages += page; };
  WebImageLoader::Instance()->AddToCache("http://banner", Image(404, 200), nullptr);
  auto& banners = *stage.Find("banners").Get<LobbyBannerUI>();
  banners.SetBanners({{1, "https://portal/1", "http://banner"}, {2, "https://portal/2", "http://banner"}});
  stage.Advance(LobbyBannerUI::AUTO_MOVE_TIME + 0.05s);  // the next banner is sliding in
  finger.TapWithoutWaiting(banners.object);
  EXPECT_EQ(openedPages, "") << "the tap opened a banner that the player had not seen yet";
  finger.Tap(banners.object);
  EXPECT_EQ(openedPages, "https://portal/2");
}

struct PromotionTest {
  LobbyHomeTest home;
  std::string openedIds;
  explicit PromotionTest(SceneTest& test) : home(test) {
    PlayerPrefs::DeleteAll();
    // An item without a picture only opens its page. The last character of the page's address is the item's id.
    Device::openUrlOverride = [this](const std::string& page) { openedIds += page.back(); };
  }
  std::string OpenedItems(const TopPopupData& data) {  // returns the ids of the items that are shown for this data
    openedIds.clear();
    TopPopupManager::Instance()->RecieveTopPopupData(&data);
    return openedIds;
  }
};

constexpr int always = 0, oncePerDay = 1;  // values of ToppopupItemData::displayCondition

ToppopupItemData MakePromotion(int id, int priority, const char* game = "ALL",
                               EWindowTarget window = EWindowTarget::Home) {
  ToppopupItemData item;
  item.id = id;
  item.heavy = priority;
  item.gameTarget = {game};
  item.osTarget = {"android"};
  item.startDate = "2020-01-01 00:00:00";
  item.endDate = "2090-01-01 00:00:00";
  item.destinationURL = "https://portal/" + std::to_string(id);
  item.displayCondition = oncePerDay;
  item.active = 1;
  item.windowTarget = static_cast<int>(window);
  return item;
}

TopPopupData ShowAllTogether(std::vector<ToppopupItemData> items) {
  constexpr int allTogether = 1;
  return {.resetTime = "", .restTime = 0, .conditionType = allTogether, .data = std::move(items)};
}

TEST_SCENE(PromotionsAppearOnceADayInTheirGameAndWindow) {
  PromotionTest promotions(*this);
  const ToppopupItemData itemForOtherGame = MakePromotion(3, 7, "tuvo");
  const ToppopupItemData itemForOtherWindow = MakePromotion(4, 8, "xito", EWindowTarget::Channel);
  const TopPopupData all =
      ShowAllTogether({MakePromotion(1, 5), MakePromotion(2, 9), itemForOtherGame, itemForOtherWindow});
  EXPECT_EQ(promotions.OpenedItems(all), "21")
      << "the order is wrong, or a promotion for another game or window appeared";
  EXPECT_EQ(promotions.OpenedItems(all), "") << "a promotion appeared twice on the same day";
}

TEST_SCENE(QueuedPromotionsPauseAfterTheLastOne) {
  PromotionTest promotions(*this);
  constexpr int oneAtATime = 2;
  TopPopupData queue{.resetTime = "2020-01-01 00:00:00",
                     .restTime = 60,  // minutes
                     .conditionType = oneAtATime,
                     .data = {MakePromotion(5, 1), MakePromotion(6, 2)}};
  for (auto& item : queue.data) item.displayCondition = always;
  EXPECT_EQ(promotions.OpenedItems(queue), "6");
  EXPECT_EQ(promotions.OpenedItems(queue), "5");
  EXPECT_EQ(promotions.OpenedItems(queue), "") << "a promotion appeared during the pause";
  queue.resetTime = "soon";
  EXPECT_EQ(promotions.OpenedItems(queue), "") << "an unreadable reset time ended the pause";
  PlayerPrefs::Set("P_S_LastRestTimeHome", "2020-01-01 00:00:00");  // when the last pause began
  queue.resetTime = "2020-01-02 00:00:00";
  for (auto& item : queue.data) item.displayCondition = oncePerDay;
  EXPECT_EQ(promotions.OpenedItems(queue), "6");
  EXPECT_EQ(promotions.OpenedItems(queue), "5") << "the pause began before all promotions had appeared";
}

TEST_SCENE(APromotionForTwoGamesAppearsOnceADayInEach) {
  PromotionTest promotions(*this);
  ToppopupItemData item = MakePromotion(8, 1, "xito");
  item.gameTarget.push_back("tuvo");
  for (int day : {1, 2}) {
    for (GameType game : {GameType::Xito, GameType::Tuvo}) {
      GameModeManager::Instance()->SetGameType(game);
      item.destinationURL = "https://portal/" + ToString(game) + std::to_string(day);  // each page opens once
      EXPECT_EQ(promotions.OpenedItems(ShowAllTogether({item})), std::to_string(day)) << ToString(game);
    }
    PlayerPrefs::Set("Date:8", PlayerPrefs::GetInt("Date:8") - 1);  // the next day
  }
}

TEST_SCENE(PromotionsWaitForOtherPopupsAndForTheLobby) {
  PromotionTest promotions(*this);
  ToppopupItemData itemWithPicture = MakePromotion(7, 1);
  itemWithPicture.imageURL = "http://127.0.0.1:1/7";
  itemWithPicture.showAgain = 1;
  PopupUtil::ShowAlert("the gift of the day");  // stays open until the next scene
  promotions.OpenedItems(ShowAllTogether({itemWithPicture}));
  stage.Advance(1s);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTopPopup>()) << "a promotion appeared over the gift alert";
  ExpectError("LoadImage fail URL");
  ExpectError("Top popup Image Download fail");
  ExpectError("a table scene: no scene");
  stage.LoadScene("a table");  // a scene that exists only by name
  stage.Advance(1s);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTopPopup>()) << "a promotion appeared at a table";
  stage.LoadScene(SceneNameLobby);
  stage.Advance(1s);
  ASSERT_TRUE(PopupUtil::FindPopup<PopupTopPopup>());
  promotions.home.lobby.RunUntil([&] { return !stage.Find("loadingSign").IsActive(); });  // there is no such picture
  stage.Advance(0.2s);  // for the preview, which shows the scene as the test leaves it
}

TEST_SCENE(TheEventGlowStopsUntilTheScreenIsTouched) {
  Object& event = Show(R"(<LobbyMonthlyEvent active="true"/>)");
  const float& angle = event.FindDescendant("effectEventMonthly")->rotation.z;
  constexpr float degreesPerSecond = -65;
  stage.Advance(5s);
  EXPECT_NEAR(angle, degreesPerSecond * 5, 3);
  stage.Advance(6s);
  const float stoppedAngle = angle;
  stage.Advance(5s);
  EXPECT_EQ(angle, stoppedAngle) << "the glow did not stop by itself";
  finger.Tap(Vec2{500, 300});  // anywhere on the screen
  stage.Advance(1s);
  EXPECT_LT(angle, stoppedAngle - 30) << "the glow did not turn again after the touch";
}

struct GiftBoxTest {  // the gift box is open and waits for its gifts
  LobbyHomeTest home;
  Common::MailBoxReply box;
  explicit GiftBoxTest(SceneTest& test) : home(test) {
    test.Show("<FriendRequestGiftBoxChecker/>");  // stores the numbers of new mails in MyInfo
    test.stage.Step();
    PushGiftCount(120);
    RankingGiftTabs::Instance()->OnBtnGiftBoxTab();
    EXPECT_EQ(home.lobby.ExpectMessage<Common::MailBoxRequest>().mail_box_type(), 1);
  }
  void PushGiftCount(int count) {
    Common::MailInfoReply counts;
    counts.set_new_giftbox_count(count);
    home.lobby.Push(counts);
  }
  void AddMail(int sid, MailInfo::eMailCategory category, const char* sender, int64_t gold) {
    auto& mail = *box.add_mail_infos();
    mail.set_mail_sid(sid);
    mail.set_mail_category(category);
    mail.mutable_sender()->set_nickname(sender);
    mail.mutable_item_info()->set_quantity(gold);
  }
  std::vector<LobbyGiftBoxItem*> Rows() {
    std::vector<LobbyGiftBoxItem*> rows;
    home.test.stage.ForEach<LobbyGiftBoxItem>([&](LobbyGiftBoxItem& row) { rows.push_back(&row); });
    return rows;
  }
  // Shows a gift of 5,000 gold and collects it. The gift-received alert stays open.
  void CollectGift() {
    AddMail(1, MailInfo::GACHA, "", 5'000);
    home.lobby.Reply(box);
    Rows().at(0)->OnBtnReceiveGold();
    Common::ReceiveMailItemReply collected;
    collected.add_mail_sids(home.lobby.ExpectMessage<Common::ReceiveMailItemRequest>().mail_sids(0));
    collected.mutable_currency_info()->set_game_money(1'289'000);  // 5,000 more than before
    home.lobby.Reply(collected);
  }
};

TEST_SCENE(TheGiftBoxShowsOnlyGifts) {
  GiftBoxTest gifts(*this);
  EXPECT_EQ(stage.Find("giftsTabBadge").GetInTree<Label>()->text, "99+");
  gifts.box.add_mail_infos()->set_mail_category(MailInfo::NOTICE);
  gifts.box.add_mail_infos()->set_mail_category(MailInfo::FRIEND_ACCEPT);
  gifts.home.lobby.Reply(gifts.box);
  // If the gift box had handled this reply, it would show that there are no gifts.
  EXPECT_FALSE(LobbyGiftBoxUI::Instance()->object.FindDescendant("emptyItem")->IsActive())
      << "the gift box handled the list of other mails";
  gifts.box.Clear();
  gifts.AddMail(1, MailInfo::GACHA, "", 5'000);
  gifts.AddMail(2, MailInfo::GACHA, "Thu [b] Hà", 999'999'000'000);
  gifts.AddMail(3, MailInfo::NOTICE, "", 1);
  gifts.home.lobby.Reply(gifts.box);
  EXPECT_EQ(gifts.Rows().size(), 2u) << "a notice was listed as a gift";
}

TEST_SCENE(AnAcceptedGiftIsAddedToTheBalance) {
  GiftBoxTest gifts(*this);
  gifts.CollectGift();
  EXPECT_EQ(gifts.home.LabelText("goldText"), "1,284K") << "the balance changed before the player closed the alert";
  EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate("@Lobby_ReceiveGift"), "5,000"));
  EXPECT_EQ(gifts.home.LabelText("goldText"), "1,289K");
  EXPECT_EQ(MyInfo::Instance().newGiftBoxCount, 119) << "the collected gift is still counted";
  EXPECT_TRUE(stage.Find("coinEffect").IsActive());
  stage.Advance(1s);
  Step("the coins have arrived", [&] { stage.Advance(1.1s); });
  EXPECT_FALSE(stage.Find("coinEffect").IsActive());
}

TEST_SCENE(GiftsThatArriveDuringTheAlertAreCounted) {
  GiftBoxTest gifts(*this);
  gifts.CollectGift();
  gifts.PushGiftCount(121);
  ReadAndCloseMessage(finger);
  EXPECT_EQ(MyInfo::Instance().newGiftBoxCount, 121) << "the collected gift was subtracted from the server's new count";
  gifts.home.lobby.ExpectMessage<Common::MailBoxRequest>();  // because there are new gifts
}

TEST_SCENE(TheGiftBoxKeepsItsScrollPosition) {
  GiftBoxTest gifts(*this);
  for (int sid = 1; sid <= 24; ++sid) gifts.AddMail(sid, MailInfo::GACHA, "", 5'000);
  gifts.home.lobby.Reply(gifts.box);
  auto& giftBox = *LobbyGiftBoxUI::Instance();
  Scroll& list = *giftBox.object.GetInTree<InfiniteListPopulator>()->object.Get<Scroll>();
  constexpr float position = 500;
  list.SetPosition(position);
  giftBox.TakeGift({10, 11});
  stage.Step();
  EXPECT_EQ(list.Position(), position);
}

TEST_SCENE(ARankingLoadedWhileHiddenShowsLater) {
  LobbyHomeTest home(*this);
  Object& panels = stage.Find("lobbyRoot");
  panels.SetActive(false);
  GameFriendInfo thu;
  thu.plazioId = "P2";
  thu.nickName = "Thu";
  LobbyFriends::Instance()->listFriendRank = {thu};
  LobbyFriends::rankingLoaded(LobbyFriends::Instance()->listFriendRank);
  panels.SetActive(true);
  stage.Step();
  EXPECT_EQ(stage.Find("nicknameText").Get<Label>()->text, thu.nickName.EscapedForMarkup());
}

TEST_SCENE(TheRankingKeepsChangesMadeSinceItLoaded) {
  LobbyHomeTest home(*this);
  GameFriendInfo me, thu;
  me.plazioId = MyInfo::Instance().PlazioID();
  me.gold = 1;  // outdated
  thu.plazioId = "P2";
  thu.nickName = "Thu";
  LobbyFriends::Instance()->listFriendRank = {me, thu};
  LobbyFriends::rankingLoaded(LobbyFriends::Instance()->listFriendRank);
  auto row = [&](size_t index) -> Object& {
    std::vector<Object*> rows;
    stage.ForEach<LobbyGoldRankingItem>([&](LobbyGoldRankingItem& item) { rows.push_back(&item.object); });
    return *rows.at(index);
  };
  auto canSendGift = [&] { return row(1).GetInTree<GameButton>()->GetState() == GameButton::State::Normal; };
  EXPECT_TRUE(canSendGift());
  auto& ranking = *LobbyGoldRankingUI::Instance();
  ranking.SuccessSendGold(thu.nickName);
  stage.Advance(0.3s);  // the animation of the gift is running
  ranking.object.SetActive(false);
  ranking.object.SetActive(true);  // shows the loaded ranking again, in which the gift is missing
  stage.Step();
  EXPECT_FALSE(canSendGift()) << "the player can send a second gift on the same day";
  EXPECT_TRUE(row(1).FindDescendant("sendGoldImage")->IsActiveSelf())
      << "the icon stayed hidden after the interrupted animation";
  EXPECT_EQ(row(0).FindDescendant("goldText")->Get<Label>()->text, "1,284K") << "the row shows an outdated balance";
  const char* photo = "http://127.0.0.1:1/photo";  // exists only in the cache
  WebImageLoader::Instance()->AddToCache(photo, Image(300, 300), nullptr);
  MyInfo::Instance().SetPhotoUrlLocally(photo);
  EXPECT_TRUE(row(0).GetInTree<Photo>()->image) << "the row does not show the new photo";
}

TEST_SCENE(AGiftGoesToTheFriendThePlayerSaw) {
  LobbyHomeTest home(*this);
  GameFriendInfo thu, lan;
  thu.plazioId = "P2";
  lan.plazioId = "P3";
  LobbyFriends::rankingLoaded({thu, lan});
  stage.Advance(1s);
  const Vec2 firstButton = TestFinger::CentreOf(*stage.Find("item00000").FindDescendant("sendGold"));
  LobbyFriends::rankingLoaded({lan, thu});  // the two friends change places
  finger.TapWithoutWaiting(firstButton);    // ignored, because the player still saw Thu there
  finger.Tap(*stage.Find("item00001").FindDescendant("sendGold"));
  EXPECT_EQ(home.lobby.ExpectMessage<Common::SendGoldGiftRequest>().receiver_id(), thu.plazioId);
}

TEST_SCENE(ThePlayerIsToldWhyAGiftWasRefused) {
  using Reply = Common::SendGoldGiftReply;
  LobbyHomeTest home(*this);
  auto errorFor = [&](Reply::eRetCode code) {  // returns the message that the player sees
    LobbyGoldRankingUI::Instance()->ReqSendGoldGift({});
    home.lobby.ExpectMessage<Common::SendGoldGiftRequest>();
    Reply refusal;
    refusal.set_gift_type(1);  // the daily gift
    refusal.set_ret_code(code);
    home.lobby.Push(refusal);
    return ReadAndCloseMessage(finger);
  };
  EXPECT_EQ(errorFor(Reply::RET_NO_GOLD), Translate("@PopupSendGold_NoGold"));
  EXPECT_EQ(errorFor(Reply::RET_BLOCK_FRIEND), Translate("@PopupSendGold_Blocked"));
}

struct FreeGoldTest {
  LobbyHomeTest home;
  LobbyFreeGoldComponent& freeGold;
  Common::FreeGoldToC paid;  // the server's reply to a successful claim
  explicit FreeGoldTest(SceneTest& test)
      : home(test), freeGold(*test.stage.Find("freeGold").Get<LobbyFreeGoldComponent>()) {
    constexpr int claimsLeft = 3;
    freeGold.SetInfo(claimsLeft, 0);
    paid.set_game_money(10'000);
    paid.set_remain_count(2);
    paid.set_next_time(65 * millisecondsPerMinute);
    paid.mutable_currency_info()->set_game_money(1'294'000);
  }
  static constexpr int millisecondsPerMinute = 60'000;
  bool CanClaim() {
    return home.test.stage.Find("gameButton").Get<GameButton>()->GetState() == GameButton::State::Normal;
  }
  void SendClaim() {
    freeGold.ReqFreeGold();
    home.lobby.ExpectMessage<Common::FreeGoldToS>();
  }
};

TEST_SCENE(FreeGoldCanBeClaimedOnlyWhenItIsDue) {
  FreeGoldTest test(*this);
  EXPECT_TRUE(test.CanClaim());
  finger.Tap(stage.Find("gameButton"));
  test.home.lobby.ExpectMessage<Common::FreeGoldToS>();
  test.home.lobby.Reply(test.paid);
  EXPECT_FALSE(test.CanClaim());
  EXPECT_EQ(test.home.LabelText("remainTimeText"), "05:00") << "the clock does not leave out the hour";
  EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate("@Popup_SuccessFreeGold"), "10,000", 2));
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 1'294'000);

  test.freeGold.SetInfo(0, FreeGoldTest::millisecondsPerMinute);
  EXPECT_EQ(test.home.LabelText("descText"), Translate("@Lobby_WaitNextDay"));
  test.freeGold.object.SetActive(false);
  test.freeGold.object.SetActive(true);
  EXPECT_FALSE(test.CanClaim()) << "the player can claim gold although no claim is left today";
}

TEST_SCENE(FreeGoldCountsAlthoughThePlayerCancelledTheWait) {
  FreeGoldTest test(*this);
  test.SendClaim();
  CancelBusyOverlay(*this);
  test.home.lobby.Reply(test.paid);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 1'294'000);
  EXPECT_FALSE(test.CanClaim());
}

TEST_SCENE(FreeGoldDoesNotReplaceANewerBalance) {
  FreeGoldTest test(*this);
  test.SendClaim();
  test.home.lobby.Reply(test.paid);
  Common::UserCurrencyInfoReply won;  // the player wins in the dice game while the alert is open
  won.mutable_user_currency_info()->set_game_money(1'500'000);
  test.home.lobby.Push(won);
  ReadAndCloseMessage(finger);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 1'500'000);
  test.home.lobby.ExpectMessage<Common::UserInfoRefreshRequest>();  // the client asks for the exact balance
}

TEST_SCENE(ThePlayerIsToldWhyFreeGoldWasRefused) {
  FreeGoldTest test(*this);
  constexpr int failed = 1, tooEarly = 3, unknownCode = 4;
  ExpectError("FreeGoldToC RetCode = 4");
  for (auto [code, textKey] : {std::pair{failed, "@Popup_FailFreeGold"},
                               {tooEarly, "@Popup_WaitFreeGold"},
                               {unknownCode, "@Popup_ErrorFreeGold"}}) {
    test.SendClaim();
    Common::FreeGoldToC refused;
    refused.set_ret_code(code);
    test.home.lobby.Reply(refused);
    EXPECT_EQ(ReadAndCloseMessage(finger), Translate(textKey));
  }
}

}  // namespace
}  // namespace plazio
