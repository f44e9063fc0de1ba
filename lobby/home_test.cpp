// What the lobby offers before a channel is chosen: banners, promotions, free gold, and gifts.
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
  const Vec2 middle = TestFinger::MiddleOf(banners.object);
  auto swipe = [&](Vec2 movement) {  // returns the index of the banner that is shown afterwards
    finger.Flick(middle, middle + movement, 0.1s);
    stage.Advance(LobbyBannerUI::MOVE_TIME + 0.1s);
    return currentBanner();
  };
  EXPECT_EQ(swipe({40, 0}), 1) << "the swipe is too short";
  EXPECT_EQ(swipe({60, 80}), 1) << "the swipe is not sideways";
  EXPECT_EQ(swipe({90, 10}), 0) << "a swipe to the right shows the previous banner";
  EXPECT_EQ(swipe({90, 10}), 2) << "the last banner comes before the first";
  banners.object.SetActive(false);
  banners.object.SetActive(true);
  EXPECT_EQ(currentBanner(), 0) << "the banners begin again with the first one";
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
  EXPECT_EQ(openedPages, "") << "the player has not seen the second banner yet";
  finger.Tap(banners.object);
  EXPECT_EQ(openedPages, "https://portal/2");
}

TEST_SCENE(PromotionsAppearOnlyWhenTheyAreDue) {
  constexpr int always = 0, oncePerDay = 1;     // values of ToppopupItemData::displayCondition
  constexpr int allAtOnce = 1, oneAtATime = 2;  // values of TopPopupData::conditionType
  LobbyHomeTest home(*this);
  PlayerPrefs::DeleteAll();
  // An item without a picture opens its page at once. The last character of the page's address is the item's id.
  std::string openedIds;
  Device::openUrlOverride = [&](const std::string& page) { openedIds += page.back(); };
  auto makeItem = [](int id, int priority, const char* game = "ALL", EWindowTarget window = EWindowTarget::Home) {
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
  };
  auto openedItems = [&](const TopPopupData& data) {  // returns the ids of the items that are shown for this data
    openedIds.clear();
    TopPopupManager::Instance()->RecieveTopPopupData(&data);
    return openedIds;
  };
  auto showAllAtOnce = [](std::vector<ToppopupItemData> items) {
    return TopPopupData{.resetTime = "", .restTime = 0, .conditionType = allAtOnce, .data = std::move(items)};
  };
  const ToppopupItemData itemForOtherGame = makeItem(3, 7, "tuvo");
  const ToppopupItemData itemForOtherWindow = makeItem(4, 8, "xito", EWindowTarget::Channel);
  const TopPopupData all = showAllAtOnce({makeItem(1, 5), makeItem(2, 9), itemForOtherGame, itemForOtherWindow});
  EXPECT_EQ(openedItems(all), "21")
      << "the most important one comes first, and those for other games or windows are left out";
  EXPECT_EQ(openedItems(all), "") << "each promotion shows once a day";

  TopPopupData queue{.resetTime = "2020-01-01 00:00:00",
                     .restTime = 60,  // minutes
                     .conditionType = oneAtATime,
                     .data = {makeItem(5, 1), makeItem(6, 2)}};
  for (auto& item : queue.data) item.displayCondition = always;
  EXPECT_EQ(openedItems(queue), "6");
  EXPECT_EQ(openedItems(queue), "5");
  EXPECT_EQ(openedItems(queue), "") << "promotions pause for an hour after the last one";
  queue.resetTime = "soon";
  EXPECT_EQ(openedItems(queue), "") << "an unreadable reset time must not end the pause";
  PlayerPrefs::Set("P_S_LastRestTimeHome", "2020-01-01 00:00:00");  // when the last pause began
  queue.resetTime = "2020-01-02 00:00:00";
  for (auto& item : queue.data) item.displayCondition = oncePerDay;
  EXPECT_EQ(openedItems(queue), "6");
  EXPECT_EQ(openedItems(queue), "5") << "promotions that were not shown yet are still due, and no pause has begun";

  // A promotion for two games shows once a day in each of them.
  ToppopupItemData multiGameItem = makeItem(8, 1, "xito");
  multiGameItem.gameTarget.push_back("tuvo");
  for (int day : {1, 2}) {
    for (GameType game : {GameType::Xito, GameType::Tuvo}) {
      GameModeManager::Instance()->SetGameType(game);
      multiGameItem.destinationURL = "https://portal/" + ToString(game) + std::to_string(day);  // each page opens once
      EXPECT_EQ(openedItems(showAllAtOnce({multiGameItem})), std::to_string(day)) << ToString(game);
    }
    PlayerPrefs::Set("Date:8", PlayerPrefs::GetInt("Date:8") - 1);  // the next day
  }
  GameModeManager::Instance()->SetGameType(GameType::Xito);

  ToppopupItemData itemWithPicture = makeItem(7, 1);
  itemWithPicture.imageURL = "http://127.0.0.1:1/7";
  itemWithPicture.showAgain = 1;
  PopupUtil::ShowAlert("the gift of the day");  // stays open until the next scene
  openedItems(showAllAtOnce({itemWithPicture}));
  stage.Advance(1s);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTopPopup>()) << "the alert about a gift comes before promotions";
  ExpectError("LoadImage fail URL");
  ExpectError("Top popup Image Download fail");
  ExpectError("a table scene: no scene");
  stage.LoadScene("a table");  // a scene that exists only by name
  stage.Advance(1s);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTopPopup>()) << "promotions wait until the player is in the lobby again";
  stage.LoadScene(SceneNameLobby);
  stage.Advance(1s);
  ASSERT_TRUE(PopupUtil::FindPopup<PopupTopPopup>());
  home.lobby.RunUntil([&] { return !stage.Find("loadingSign").IsActive(); });  // the picture could not be loaded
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
  EXPECT_EQ(angle, stoppedAngle) << "the glow must stop by itself after some seconds";
  finger.Tap(Vec2{500, 300});  // anywhere on the screen
  stage.Advance(1s);
  EXPECT_LT(angle, stoppedAngle - 30) << "the glow must turn again";
}

TEST_SCENE(AnAcceptedGiftIsAddedToTheBalance) {
  LobbyHomeTest home(*this);
  auto& lobby = home.lobby;
  Show("<FriendRequestGiftBoxChecker/>");  // stores the numbers of new mails in MyInfo
  stage.Step();
  Common::MailInfoReply counts;
  counts.set_new_giftbox_count(120);
  lobby.Push(counts);
  EXPECT_EQ(stage.Find("giftsTabBadge").GetInTree<Label>()->text, "99+");
  RankingGiftTabs::Instance()->OnBtnGiftBoxTab();
  EXPECT_EQ(lobby.ExpectMessage<Common::MailBoxRequest>().mail_box_type(), 1);
  Common::MailBoxReply box;
  box.add_mail_infos()->set_mail_category(MailInfo::NOTICE);
  lobby.Reply(box);
  // If the gift box had handled this reply, it would show that there are no gifts.
  EXPECT_FALSE(LobbyGiftBoxUI::Instance()->object.FindDescendant("emptyItem")->IsActive())
      << "this mail belongs to the message box, not to the gifts";
  box.Clear();
  auto addMail = [&](int sid, MailInfo::eMailCategory category, const char* sender, int64_t gold) {
    auto& mail = *box.add_mail_infos();
    mail.set_mail_sid(sid);
    mail.set_mail_category(category);
    mail.mutable_sender()->set_nickname(sender);
    mail.mutable_item_info()->set_quantity(gold);
  };
  addMail(1, MailInfo::GACHA, "", 5'000);
  addMail(2, MailInfo::GACHA, "Thu [b] Hà", 999'999'000'000);
  addMail(3, MailInfo::NOTICE, "", 1);
  lobby.Reply(box);
  std::vector<LobbyGiftBoxItem*> rows;
  stage.ForEach<LobbyGiftBoxItem>([&](LobbyGiftBoxItem& row) { rows.push_back(&row); });
  ASSERT_EQ(rows.size(), 2u) << "a notice is no gift";
  rows[0]->OnBtnReceiveGold();
  Common::ReceiveMailItemReply collected;
  collected.add_mail_sids(lobby.ExpectMessage<Common::ReceiveMailItemRequest>().mail_sids(0));
  collected.mutable_currency_info()->set_game_money(1'289'000);  // 5,000 more than before
  lobby.Reply(collected);
  EXPECT_EQ(home.LabelText("goldText"), "1,284K") << "the balance changes only when the player has closed the alert";
  EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate("@Lobby_ReceiveGift"), "5,000"));
  EXPECT_EQ(home.LabelText("goldText"), "1,289K");
  EXPECT_TRUE(stage.Find("coinEffect").IsActive());
  stage.Advance(1s);
  Step("the coins have arrived", [&] { stage.Advance(1.1s); });
  EXPECT_FALSE(stage.Find("coinEffect").IsActive());

  EXPECT_EQ(MyInfo::Instance().newGiftBoxCount, 119) << "one of the 120 gifts is collected";
  rows[1]->OnBtnReceiveGold();
  collected.set_mail_sids(0, lobby.ExpectMessage<Common::ReceiveMailItemRequest>().mail_sids(0));
  lobby.Reply(collected);
  counts.set_new_giftbox_count(121);
  lobby.Push(counts);  // more gifts arrive while the alert is open
  ReadAndCloseMessage(finger);
  EXPECT_EQ(MyInfo::Instance().newGiftBoxCount, 121) << "the server's new count leaves out the collected gift already";
  lobby.ExpectMessage<Common::MailBoxRequest>();  // because there are new gifts
  for (int sid = 4; sid < 24; ++sid) addMail(sid, MailInfo::GACHA, "", 5'000);
  lobby.Reply(box);
  auto& gifts = *LobbyGiftBoxUI::Instance();
  Scroll& list = *gifts.object.GetInTree<InfiniteListPopulator>()->object.Get<Scroll>();
  constexpr float position = 500;
  list.SetPosition(position);
  gifts.TakeGift({10, 11});
  stage.Step();
  EXPECT_EQ(list.Position(), position) << "the list must keep its scroll position";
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
  EXPECT_FALSE(canSendGift()) << "one gift per friend and day";
  EXPECT_TRUE(row(1).FindDescendant("sendGoldImage")->IsActiveSelf())
      << "the icon must return after the interrupted animation";
  EXPECT_EQ(row(0).FindDescendant("goldText")->Get<Label>()->text, "1,284K")
      << "the row shows the player's current balance";
  const char* photo = "http://127.0.0.1:1/photo";  // exists only in the cache
  WebImageLoader::Instance()->AddToCache(photo, Image(300, 300), nullptr);
  MyInfo::Instance().SetPhotoUrlLocally(photo);
  EXPECT_TRUE(row(0).GetInTree<Photo>()->image) << "the row shows the player's current photo";
}

TEST_SCENE(AGiftGoesToTheFriendThePlayerSaw) {
  LobbyHomeTest home(*this);
  GameFriendInfo thu, lan;
  thu.plazioId = "P2";
  lan.plazioId = "P3";
  LobbyFriends::rankingLoaded({thu, lan});
  stage.Advance(1s);
  const Vec2 firstButton = TestFinger::MiddleOf(*stage.Find("item00000").FindDescendant("sendGold"));
  LobbyFriends::rankingLoaded({lan, thu});  // the two friends change places
  finger.TapWithoutWaiting(firstButton);    // ignored, because the player still saw Thu there
  finger.Tap(*stage.Find("item00001").FindDescendant("sendGold"));
  EXPECT_EQ(home.lobby.ExpectMessage<Common::SendGoldGiftRequest>().receiver_id(), thu.plazioId);
}

TEST_SCENE(ThePlayerReadsWhyAGiftWasRefused) {
  using Reply = Common::SendGoldGiftReply;
  LobbyHomeTest home(*this);
  auto errorFor = [&](Reply::eRetCode code) {  // returns the text that the player reads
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

TEST_SCENE(FreeGoldCanBeClaimedOnlyWhenItIsDue) {
  LobbyHomeTest home(*this);
  auto& lobby = home.lobby;
  auto& freeGold = *stage.Find("freeGold").Get<LobbyFreeGoldComponent>();
  constexpr int claimsLeft = 3;
  auto canClaim = [&] { return stage.Find("gameButton").Get<GameButton>()->GetState() == GameButton::State::Normal; };
  freeGold.SetInfo(claimsLeft, 0);
  EXPECT_TRUE(canClaim());
  finger.Tap(stage.Find("gameButton"));
  lobby.ExpectMessage<Common::FreeGoldToS>();
  Common::FreeGoldToC paid;
  paid.set_game_money(10'000);
  paid.set_remain_count(2);
  constexpr int millisecondsPerMinute = 60'000;
  paid.set_next_time(65 * millisecondsPerMinute);
  paid.mutable_currency_info()->set_game_money(1'294'000);
  lobby.Reply(paid);
  EXPECT_FALSE(canClaim());
  EXPECT_EQ(home.LabelText("remainTimeText"), "05:00") << "the clock does not show the hour";
  EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate("@Popup_SuccessFreeGold"), "10,000", 2));
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 1'294'000);

  freeGold.SetInfo(claimsLeft, 0);
  freeGold.ReqFreeGold();
  lobby.ExpectMessage<Common::FreeGoldToS>();
  TapBusyOverlayCancelButton(*this);
  paid.mutable_currency_info()->set_game_money(1'304'000);
  lobby.Reply(paid);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 1'304'000) << "the gold counts although the player cancelled the wait";
  EXPECT_FALSE(canClaim());

  freeGold.ReqFreeGold();
  lobby.ExpectMessage<Common::FreeGoldToS>();
  lobby.Reply(paid);
  Common::UserCurrencyInfoReply won;  // the player wins at the dice game while the alert is open
  won.mutable_user_currency_info()->set_game_money(1'500'000);
  lobby.Push(won);
  ReadAndCloseMessage(finger);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 1'500'000) << "the older balance must not replace the newer one";
  lobby.ExpectMessage<Common::UserInfoRefreshRequest>();  // the client asks for the exact balance

  constexpr int failed = 1, tooEarly = 3, unknownCode = 4;
  ExpectError("FreeGoldToC RetCode = 4");
  for (auto [code, textKey] : {std::pair{failed, "@Popup_FailFreeGold"},
                               {tooEarly, "@Popup_WaitFreeGold"},
                               {unknownCode, "@Popup_ErrorFreeGold"}}) {
    freeGold.ReqFreeGold();
    lobby.ExpectMessage<Common::FreeGoldToS>();
    Common::FreeGoldToC refused;
    refused.set_ret_code(code);
    lobby.Reply(refused);
    EXPECT_EQ(ReadAndCloseMessage(finger), Translate(textKey));
  }
  freeGold.SetInfo(0, millisecondsPerMinute);
  EXPECT_EQ(home.LabelText("descText"), Translate("@Lobby_WaitNextDay"));
  freeGold.object.SetActive(false);
  freeGold.object.SetActive(true);
  EXPECT_FALSE(canClaim()) << "no claim is left for today, whatever the clock says";
}

}  // namespace
}  // namespace plazio
