// What the lobby offers before the player chooses a channel: banners, promotions, free gold, and gifts.
#include "core/popup_util.h"
#include "lobby/banners.h"
#include "lobby/free_gold.h"
#include "lobby/gift_box.h"
#include "lobby/gold_ranking.h"
#include "lobby/testing.h"
#include "lobby/top_popup.h"
#include "toolkit/preferences.h"
#include "toolkit/web_images.h"

namespace plazio {
namespace {

using Common::MailInfo;

// The player is in the lobby of Xi to, and in no channel yet.
struct LobbyHomeFixture {
  SimulatedTavenrix sdk{urlWithoutServer};  // opens web pages
  ScriptedLobbyServer lobby;
  SceneTest& test;
  explicit LobbyHomeFixture(SceneTest& test) : lobby(test, GameType::Xito), test(test) { lobby.OpenChannelList(); }
  std::string LabelText(const char* name) { return test.stage.Find(name).Get<Label>()->text; }
};

// ---- banners ---------------------------------------------------------------------------------------
struct BannerFixture {  // shows three banners without pages and pictures
  LobbyHomeFixture home;
  LobbyBannerUI& banners;
  explicit BannerFixture(SceneTest& test) : home(test), banners(*test.stage.Find("banners").Get<LobbyBannerUI>()) {
    banners.SetBanners({{.id = 1}, {.id = 2}, {.id = 3}});
  }
  int CurrentIndex() {  // the index of the highlighted dot
    int highlighted = -1, i = 0;
    for (auto& dot : home.test.stage.Find("dots").Children()) {
      if (dot->Get<Sprite>()->picture == "dot-on" && dot->IsActive()) highlighted = i;
      ++i;
    }
    return highlighted;
  }
};

TEST_SCENE(BannersRotate) {
  BannerFixture fixture(*this);
  EXPECT_EQ(fixture.CurrentIndex(), 0);
  stage.RunFor(LobbyBannerUI::AUTO_MOVE_TIME + 0.1s);
  EXPECT_EQ(fixture.CurrentIndex(), 1);
}

TEST_SCENE(ASwipeShowsTheNeighbouringBanner) {
  BannerFixture fixture(*this);
  stage.RunFor(playerReactionTime);
  const Vec2 centre = TestFinger::CentreOf(fixture.banners.object);
  auto swipe = [&](Vec2 movement) {  // returns the index of the banner that is shown afterwards
    finger.Flick(centre, centre + movement, 0.1s);
    stage.RunFor(LobbyBannerUI::MOVE_TIME + 0.1s);
    return fixture.CurrentIndex();
  };
  EXPECT_EQ(swipe({40, 0}), 0) << "a short swipe changed the banner";
  EXPECT_EQ(swipe({60, 80}), 0) << "a mostly vertical swipe changed the banner";
  EXPECT_EQ(swipe({90, 10}), 2) << "the last banner did not come before the first";
  EXPECT_EQ(swipe({90, 10}), 1) << "a swipe to the right did not show the previous banner";
}

TEST_SCENE(BannersThatAppearAgainBeginWithTheFirst) {
  BannerFixture fixture(*this);
  stage.RunFor(LobbyBannerUI::AUTO_MOVE_TIME + 0.1s);
  fixture.banners.object.SetActive(false);
  fixture.banners.object.SetActive(true);
  EXPECT_EQ(fixture.CurrentIndex(), 0);
}

TEST_SCENE(WithoutBannersOnlyTheDefaultPictureIsVisible) {
  BannerFixture fixture(*this);
  EXPECT_TRUE(stage.Find("bannerRoot").IsActive());
  fixture.banners.SetBanners({});
  EXPECT_FALSE(stage.Find("bannerRoot").IsActive());
  EXPECT_TRUE(stage.Find("defaultBanner").IsActive());
}

TEST_SCENE(ATapOpensTheBannerThatThePlayerHasSeen) {
  LobbyHomeFixture home(*this);
  std::string openedPages;
  Device::openUrlOverride = [&](const std::string& page) { openedPages += page; };
  WebImageLoader::Instance()->AddToMemoryCache("http://banner", Image(404, 200), /*shownBy=*/nullptr);
  auto& banners = *stage.Find("banners").Get<LobbyBannerUI>();
  banners.SetBanners({{.id = 1, .link_url = "https://portal/1", .img = "http://banner"},
                      {.id = 2, .link_url = "https://portal/2", .img = "http://banner"}});
  stage.RunFor(LobbyBannerUI::AUTO_MOVE_TIME + 0.05s);  // the next banner is sliding in
  finger.TapImmediately(banners.object);
  EXPECT_EQ(openedPages, "") << "the tap opened a banner that the player had not seen yet";
  finger.Tap(banners.object);
  EXPECT_EQ(openedPages, "https://portal/2");
}

// ---- promotions ------------------------------------------------------------------------------------
struct PromotionFixture {
  LobbyHomeFixture home;
  std::string openedIds;
  explicit PromotionFixture(SceneTest& test) : home(test) {
    PlayerPrefs::DeleteAll();
    // An item without a picture only opens its page. The last character of the page's address is the item's id.
    Device::openUrlOverride = [this](const std::string& page) { openedIds += page.back(); };
  }
  std::string Receive(const TopPopupData& data) {  // returns the ids of the items that the client then opens
    home.test.stage.RunFor(1.1s);  // within a second, the platform SDK would not open the same page again
    openedIds.clear();
    TopPopupManager::Instance()->RecieveTopPopupData(&data);
    return openedIds;
  }
};

constexpr int always = 0, oncePerDay = 1;  // values of ToppopupItemData::displayCondition

ToppopupItemData MakePromotion(int id, int priority = 1, const char* game = "ALL",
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

TopPopupData MakePromotionList(std::vector<ToppopupItemData> items) {
  constexpr int allTogether = 1;
  return {.resetTime = "", .restTime = 0, .conditionType = allTogether, .data = std::move(items)};
}

TEST_SCENE(PromotionsForThisGameAndWindowAppearByPriority) {
  PromotionFixture promotions(*this);
  const ToppopupItemData first = MakePromotion(/*id=*/2, /*priority=*/9);
  const ToppopupItemData second = MakePromotion(/*id=*/1, /*priority=*/5);
  const ToppopupItemData itemForOtherGame = MakePromotion(/*id=*/3, /*priority=*/7, "tuvo");
  const ToppopupItemData itemForOtherWindow = MakePromotion(/*id=*/4, /*priority=*/8, "xito", EWindowTarget::Channel);
  const TopPopupData all = MakePromotionList({second, first, itemForOtherGame, itemForOtherWindow});
  EXPECT_EQ(promotions.Receive(all), "21") << "this is not the order of the priorities, or too many appeared";
}

TEST_SCENE(APromotionAppearsOnceADay) {
  PromotionFixture promotions(*this);
  const TopPopupData promotion = MakePromotionList({MakePromotion(/*id=*/1)});
  EXPECT_EQ(promotions.Receive(promotion), "1");
  EXPECT_EQ(promotions.Receive(promotion), "");
}

// Returns two promotions, of which only one appears each time the lobby opens.
TopPopupData MakeQueue(const char* resetTime) {
  constexpr int oneAtATime = 2, pauseMinutes = 60;
  return {.resetTime = resetTime,
          .restTime = pauseMinutes,
          .conditionType = oneAtATime,
          .data = {MakePromotion(/*id=*/5, /*priority=*/1), MakePromotion(/*id=*/6, /*priority=*/2)}};
}

TEST_SCENE(QueuedPromotionsPauseAfterTheLastOne) {
  PromotionFixture promotions(*this);
  TopPopupData queue = MakeQueue(/*resetTime=*/"2020-01-01 00:00:00");
  for (auto& item : queue.data) item.displayCondition = always;  // so that only the pause hides them
  EXPECT_EQ(promotions.Receive(queue), "6");
  EXPECT_EQ(promotions.Receive(queue), "5");
  EXPECT_EQ(promotions.Receive(queue), "") << "a promotion appeared during the pause";
  queue.resetTime = "soon";
  EXPECT_EQ(promotions.Receive(queue), "") << "an unreadable reset time ended the pause";
}

TEST_SCENE(AfterAResetThePauseWaitsForTheLastPromotion) {
  PromotionFixture promotions(*this);
  PlayerPrefs::Set("P_S_LastRestTimeHome", "2020-01-01 00:00:00");            // the last reset
  const TopPopupData queue = MakeQueue(/*resetTime=*/"2020-01-02 00:00:00");  // later, so a new reset is due
  EXPECT_EQ(promotions.Receive(queue), "6");
  EXPECT_EQ(promotions.Receive(queue), "5") << "the pause began before the last promotion had appeared";
}

TEST_SCENE(APromotionForTwoGamesAppearsOnceADayInEach) {
  PromotionFixture promotions(*this);
  ToppopupItemData item = MakePromotion(/*id=*/8, /*priority=*/1, "xito");
  item.gameTarget.push_back("tuvo");
  for (int day : {1, 2}) {
    for (GameType game : {GameType::Xito, GameType::Tuvo}) {
      GameModeManager::Instance()->SetGameType(game);
      EXPECT_EQ(promotions.Receive(MakePromotionList({item})), "8") << "day " << day << ", " << ToString(game);
      EXPECT_EQ(promotions.Receive(MakePromotionList({item})), "") << "day " << day << ", " << ToString(game);
    }
    PlayerPrefs::Set("Date:8", PlayerPrefs::GetInt("Date:8") - 1);  // as if it had last appeared the day before
  }
}

struct WaitingPromotionFixture : PromotionFixture {  // a promotion with a picture is due
  explicit WaitingPromotionFixture(SceneTest& test) : PromotionFixture(test) {
    test.ExpectError("LoadImage fail URL");  // there is no such picture
    test.ExpectError("Top popup Image Download fail");
    ToppopupItemData item = MakePromotion(/*id=*/7);
    item.imageURL = std::string(urlWithoutServer) + "/7";
    item.showAgain = 1;  // adds the checkbox that hides the promotion until tomorrow
    Receive(MakePromotionList({item}));
  }
  void ExpectPopup() {
    home.test.stage.RunFor(1s);  // every half second, the client checks whether it can open the popup
    ASSERT_TRUE(PopupUtil::FindPopup<PopupTopPopup>());
    home.lobby.RunUntil([&] { return !home.test.stage.Find("loadingSign").IsActive(); });
    home.test.stage.RunFor(0.2s);  // for the preview, which shows the scene as the test leaves it
  }
};

TEST_SCENE(APromotionWaitsForOtherPopups) {
  WaitingPromotionFixture promotion(*this);
  PopupUtil::ShowAlert("the gift of the day");
  stage.RunFor(1s);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTopPopup>()) << "a promotion appeared over the gift alert";
  CloseAlert(finger);
  promotion.ExpectPopup();
}

TEST_SCENE(APromotionWaitsForTheLobby) {
  WaitingPromotionFixture promotion(*this);
  PopupUtil::ShowAlert("the gift of the day");  // stays open until the next scene, so the promotion still waits then
  ExpectError("a table scene: no scene");
  stage.LoadScene("a table");  // a scene that exists only by name
  stage.RunFor(1s);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTopPopup>()) << "a promotion appeared at a table";
  stage.LoadScene(SceneNameLobby);
  promotion.ExpectPopup();
}

TEST_SCENE(TheLightOfAnEventStopsUntilTheScreenIsTouched) {
  Object& event = Show(R"(<LobbyMonthlyEvent active="true"/>)");
  const float& angle = event.FindDescendant("effectEventMonthly")->rotation.z;
  constexpr float degreesPerSecond = -65;
  stage.RunFor(5s);
  EXPECT_NEAR(angle, degreesPerSecond * 5, 3);
  stage.RunFor(6s);  // the light stops after ten seconds
  const float stoppedAngle = angle;
  stage.RunFor(5s);
  EXPECT_EQ(angle, stoppedAngle) << "the light did not stop by itself";
  finger.Tap(Vec2{500, 300});  // anywhere on the screen
  stage.RunFor(1s);
  EXPECT_LT(angle, stoppedAngle - 30) << "the light did not turn again after the touch";
}

// ---- gifts -----------------------------------------------------------------------------------------
constexpr int giftMailboxType = 1;  // a value of the protocol

struct GiftBoxFixture {  // the gift box is open and waits for its gifts
  LobbyHomeFixture home;
  Common::MailBoxReply box;
  static constexpr int reportedGiftCount = 120;  // more than a badge can show
  explicit GiftBoxFixture(SceneTest& test) : home(test) {
    test.Show("<FriendRequestGiftBoxChecker/>");  // stores the numbers of new mails in MyInfo
    test.stage.Step();
    PushGiftCount(reportedGiftCount);
    RankingGiftTabs::Instance()->OnBtnGiftBoxTab();
    EXPECT_EQ(home.lobby.ExpectNextMessage<Common::MailBoxRequest>().mail_box_type(), giftMailboxType);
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
  void AddAndCollectGift() {
    AddMail(1, MailInfo::GACHA, /*sender=*/"", 5'000);
    home.lobby.Reply(box);
    Rows().at(0)->OnBtnReceiveGold();
    Common::ReceiveMailItemReply collected;
    collected.add_mail_sids(home.lobby.ExpectNextMessage<Common::ReceiveMailItemRequest>().mail_sids(0));
    collected.mutable_currency_info()->set_game_money(1'289'000);  // 5,000 more than before
    home.lobby.Reply(collected);
  }
};

TEST_SCENE(ABadgeShowsAtMost99Gifts) {
  GiftBoxFixture gifts(*this);
  EXPECT_EQ(stage.Find("giftsTabBadge").GetInTree<Label>()->text, "99+");
}

TEST_SCENE(TheGiftBoxShowsOnlyGifts) {
  GiftBoxFixture gifts(*this);
  gifts.box.add_mail_infos()->set_mail_category(MailInfo::NOTICE);
  gifts.box.add_mail_infos()->set_mail_category(MailInfo::FRIEND_ACCEPT);
  gifts.home.lobby.Reply(gifts.box);
  EXPECT_TRUE(gifts.Rows().empty()) << "the gift box handled the list of other mails";
  gifts.box.Clear();
  gifts.AddMail(1, MailInfo::GACHA, /*sender=*/"", 5'000);
  gifts.AddMail(2, MailInfo::GACHA, "Thu Hà", 5'000);
  gifts.AddMail(3, MailInfo::NOTICE, /*sender=*/"", 1);
  gifts.home.lobby.Reply(gifts.box);
  EXPECT_EQ(gifts.Rows().size(), 2u) << "a notice was listed as a gift";
}

TEST_SCENE(ACollectedGiftIsAddedToTheBalance) {
  GiftBoxFixture gifts(*this);
  gifts.AddAndCollectGift();
  EXPECT_EQ(gifts.home.LabelText("goldText"), "1,284K") << "the balance changed before the player closed the alert";
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@Lobby_ReceiveGift"), "5,000"));
  EXPECT_EQ(gifts.home.LabelText("goldText"), "1,289K");
  EXPECT_EQ(MyInfo::Instance().newGiftBoxCount, gifts.reportedGiftCount - 1) << "the collected gift is still counted";
}

TEST_SCENE(CoinsFlyAfterAGiftIsCollected) {
  GiftBoxFixture gifts(*this);
  gifts.AddAndCollectGift();
  CloseAlert(finger);
  EXPECT_TRUE(stage.Find("coinEffect").IsActive());
  stage.RunFor(2.1s);  // the coins are visible for two seconds
  EXPECT_FALSE(stage.Find("coinEffect").IsActive());
}

TEST_SCENE(GiftsThatArriveDuringTheAlertAreCounted) {
  GiftBoxFixture gifts(*this);
  gifts.AddAndCollectGift();
  gifts.PushGiftCount(gifts.reportedGiftCount + 1);
  CloseAlert(finger);
  EXPECT_EQ(MyInfo::Instance().newGiftBoxCount, gifts.reportedGiftCount + 1)
      << "the collected gift was subtracted from the server's new count";
  gifts.home.lobby.ExpectNextMessage<Common::MailBoxRequest>();  // because there are new gifts
}

TEST_SCENE(CollectingGiftsKeepsTheScrollPosition) {
  GiftBoxFixture gifts(*this);
  for (int sid = 1; sid <= 24; ++sid) gifts.AddMail(sid, MailInfo::GACHA, /*sender=*/"", 5'000);
  gifts.home.lobby.Reply(gifts.box);
  auto& giftBox = *LobbyGiftBoxUI::Instance();
  Scroll& list = *giftBox.object.GetInTree<InfiniteListPopulator>()->object.Get<Scroll>();
  constexpr float position = 500;
  list.SetPosition(position);
  giftBox.TakeGift({10, 11});
  stage.Step();
  EXPECT_EQ(list.Position(), position);
}

// ---- ranking ---------------------------------------------------------------------------------------
GameFriendInfo MakeFriend(const char* plazioId, const char* name) {
  GameFriendInfo info;
  info.plazioId = plazioId;
  info.nickName = PlayerText(name);
  return info;
}

TEST_SCENE(ARankingLoadedWhileHiddenAppearsLater) {
  LobbyHomeFixture home(*this);
  Object& panels = stage.Find("lobbyRoot");
  panels.SetActive(false);
  const GameFriendInfo thu = MakeFriend("P2", "Thu");
  LobbyFriends::Instance()->listFriendRank = {thu};
  LobbyFriends::rankingLoaded(LobbyFriends::Instance()->listFriendRank);
  panels.SetActive(true);
  stage.Step();
  EXPECT_EQ(stage.Find("nicknameText").Get<Label>()->text, thu.nickName.EscapedForMarkup());
}

TEST_SCENE(TheRankingKeepsChangesMadeSinceItLoaded) {
  LobbyHomeFixture home(*this);
  const GameFriendInfo thu = MakeFriend("P2", "Thu");
  GameFriendInfo me;
  me.plazioId = MyInfo::Instance().PlazioID();
  me.gold = 1;  // outdated
  LobbyFriends::Instance()->listFriendRank = {me, thu};
  LobbyFriends::rankingLoaded(LobbyFriends::Instance()->listFriendRank);
  constexpr size_t ownRow = 0, friendRow = 1;
  auto row = [&](size_t index) -> Object& {
    std::vector<Object*> rows;
    stage.ForEach<LobbyGoldRankingItem>([&](LobbyGoldRankingItem& item) { rows.push_back(&item.object); });
    return *rows.at(index);
  };
  auto canSendGift = [&] { return row(friendRow).GetInTree<GameButton>()->GetState() == GameButton::State::Normal; };
  EXPECT_TRUE(canSendGift());
  auto& ranking = *LobbyGoldRankingUI::Instance();
  ranking.SuccessSendGold(thu.nickName);
  stage.RunFor(0.3s);  // the animation of the gift is running
  ranking.object.SetActive(false);
  ranking.object.SetActive(true);  // shows the loaded ranking again, in which the gift is missing
  stage.Step();
  EXPECT_FALSE(canSendGift()) << "the player can send a second gift on the same day";
  EXPECT_TRUE(row(friendRow).FindDescendant("sendGoldImage")->IsActiveSelf())
      << "the icon stayed hidden after the interrupted animation";
  EXPECT_EQ(row(ownRow).FindDescendant("goldText")->Get<Label>()->text, "1,284K")
      << "the row shows an outdated balance";
  const std::string photo = std::string(urlWithoutServer) + "/photo";  // exists only in the cache
  WebImageLoader::Instance()->AddToMemoryCache(photo, Image(300, 300), /*shownBy=*/nullptr);
  MyInfo::Instance().SetPhotoUrlLocally(photo);
  EXPECT_TRUE(row(ownRow).GetInTree<Photo>()->image) << "the row does not show the new photo";
}

TEST_SCENE(AGiftGoesToTheFriendThePlayerSaw) {
  LobbyHomeFixture home(*this);
  const GameFriendInfo thu = MakeFriend("P2", "Thu"), lan = MakeFriend("P3", "Lan");
  LobbyFriends::rankingLoaded({thu, lan});
  stage.RunFor(playerReactionTime);
  const Vec2 firstButton = TestFinger::CentreOf(*stage.Find("item00000").FindDescendant("sendGold"));
  LobbyFriends::rankingLoaded({lan, thu});  // the two friends change places
  finger.TapImmediately(firstButton);       // ignored, because the player still saw Thu there
  finger.Tap(*stage.Find("item00001").FindDescendant("sendGold"));
  EXPECT_EQ(home.lobby.ExpectNextMessage<Common::SendGoldGiftRequest>().receiver_id(), thu.plazioId);
}

TEST_SCENE(ThePlayerIsToldWhyAGiftWasRefused) {
  using Reply = Common::SendGoldGiftReply;
  LobbyHomeFixture home(*this);
  auto errorFor = [&](Reply::eRetCode code) {  // returns the message that the player sees
    LobbyGoldRankingUI::Instance()->ReqSendGoldGift(/*receiver=*/{});
    home.lobby.ExpectNextMessage<Common::SendGoldGiftRequest>();
    Reply refusal;
    refusal.set_gift_type(1);  // the daily gift
    refusal.set_ret_code(code);
    home.lobby.Push(refusal);
    return CloseAlert(finger);
  };
  EXPECT_EQ(errorFor(Reply::RET_NO_GOLD), Translate("@PopupSendGold_NoGold"));
  EXPECT_EQ(errorFor(Reply::RET_BLOCK_FRIEND), Translate("@PopupSendGold_Blocked"));
  EXPECT_EQ(errorFor(Reply::RET_MAX_COUNT), Translate("@PopupSendGold_AlreadyGift"));
  ExpectError("SendGoldGiftReply RetCode = RetFail");
  EXPECT_EQ(errorFor(Reply::RET_FAIL), Translate("@PopupSendGold_Error"));
}

// ---- free gold -------------------------------------------------------------------------------------
struct FreeGoldFixture {
  LobbyHomeFixture home;
  LobbyFreeGoldComponent& freeGold;
  Common::FreeGoldToC paid;  // the server's reply to a successful claim
  explicit FreeGoldFixture(SceneTest& test)
      : home(test), freeGold(*test.stage.Find("freeGold").Get<LobbyFreeGoldComponent>()) {
    constexpr int claimsLeft = 3;
    freeGold.SetInfo(claimsLeft, /*millisecondsToNextClaim=*/0);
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
    home.lobby.ExpectNextMessage<Common::FreeGoldToS>();
  }
};

TEST_SCENE(FreeGoldCanBeClaimedOnlyWhenItIsDue) {
  FreeGoldFixture fixture(*this);
  EXPECT_TRUE(fixture.CanClaim());
  finger.Tap(stage.Find("gameButton"));
  fixture.home.lobby.ExpectNextMessage<Common::FreeGoldToS>();
  fixture.home.lobby.Reply(fixture.paid);
  EXPECT_FALSE(fixture.CanClaim());
  EXPECT_EQ(fixture.home.LabelText("remainTimeText"), "05:00");  // 65 minutes; the clock has no hours
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@Popup_SuccessFreeGold"), "10,000", 2));
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 1'294'000);
}

TEST_SCENE(FreeGoldWaitsUntilTomorrowIfNoClaimIsLeft) {
  FreeGoldFixture fixture(*this);
  fixture.freeGold.SetInfo(/*claimsLeftToday=*/0, FreeGoldFixture::millisecondsPerMinute);
  EXPECT_EQ(fixture.home.LabelText("descText"), Translate("@Lobby_WaitNextDay"));
  fixture.freeGold.object.SetActive(false);
  fixture.freeGold.object.SetActive(true);
  EXPECT_FALSE(fixture.CanClaim()) << "the button was enabled when the panel appeared again";
}

TEST_SCENE(FreeGoldCountsAlthoughThePlayerCancelledTheWait) {
  FreeGoldFixture fixture(*this);
  fixture.SendClaim();
  CancelBusyOverlay(*this);
  fixture.home.lobby.Reply(fixture.paid);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 1'294'000);
  EXPECT_FALSE(fixture.CanClaim());
}

TEST_SCENE(FreeGoldDoesNotReplaceANewerBalance) {
  FreeGoldFixture fixture(*this);
  fixture.SendClaim();
  fixture.home.lobby.Reply(fixture.paid);
  fixture.home.lobby.PushGold(1'500'000);  // the player wins in the dice game while the alert is open
  CloseAlert(finger);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 1'500'000);
  fixture.home.lobby.ExpectNextMessage<Common::UserInfoRefreshRequest>();  // the client asks for the exact balance
}

TEST_SCENE(ThePlayerIsToldWhyFreeGoldWasRefused) {
  FreeGoldFixture fixture(*this);
  constexpr int failed = 1, tooEarly = 3, unknownCode = 4;
  ExpectError("FreeGoldToC RetCode = 4");
  for (auto [code, textKey] : {std::pair{failed, "@Popup_FailFreeGold"},
                               {tooEarly, "@Popup_WaitFreeGold"},
                               {unknownCode, "@Popup_ErrorFreeGold"}}) {
    fixture.SendClaim();
    Common::FreeGoldToC refused;
    refused.set_ret_code(code);
    fixture.home.lobby.Reply(refused);
    EXPECT_EQ(CloseAlert(finger), Translate(textKey));
  }
}

}  // namespace
}  // namespace plazio
