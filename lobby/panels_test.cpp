#include "core/popup_util.h"
#include "lobby/banners.h"
#include "lobby/gold_ranking.h"
#include "lobby/lobby_bars.h"
#include "lobby/testing.h"
#include "toolkit/preferences.h"

namespace plazio {
namespace {

// The bars with all buttons that the code supports. No app has all of them.
constexpr auto barsWithAllButtons = R"(<LobbyTopBottomUI>
  <Object at="0 316"> <LobbyBar/>
    <Rows at="624 0" pivot="1 0.5" flow="Right" spacing="8">
      <IconButton name="sevenDaysButton" calls="OnBtnSevenBonus" icon.picture="i-calendar"/>
      <IconButton name="adsButton" calls="OnBtnAdvertisement" icon.picture="i-video">
        <Sprite name="adsReadyBadge" at="28 26" picture="badge"/>
        <Label name="adsRemainTime" at="0 -20" font="small" fontSize="19"/>
      </IconButton>
      <IconButton name="news" icon.picture="i-news"/>
      <IconButton name="settings" icon.picture="i-settings"/>
    </Rows>
  </Object>
  <Object at="0 -314"> <LobbyBar size="2600 92" light.size="92 2600"/>
    <Rows at="-624 0" pivot="0 0.5" flow="Right">
      <LobbyNavButton name="friends" icon.picture="i-friends" caption.text="@Ui_Friends"> <NewBadge name="friendsBadge"/> </LobbyNavButton>
      <LobbyNavButton name="mission" calls="OnBtnMissionInfo" icon.picture="i-mission" caption.text="@Ui_Missions"> <NewBadge name="missionBadge"/> <LobbyMission/> </LobbyNavButton>
      <LobbyNavButton name="safe" calls="OnBtnSafe" icon.picture="i-safe" caption.text="@Ui_Safe">
        <Sprite name="safeTitle" at="0 14"/> <Sprite name="safeEffect" at="28 30" scale="0.5" picture="coin"/>
      </LobbyNavButton>
      <LobbyNavButton name="vip" calls="OnBtnVIPInfo" icon.picture="i-vip" caption.text="@Ui_Vip"/>
      <LobbyNavButton name="facebook" calls="OnBtnLinkFacebook" icon.picture="i-facebook" caption.text="@Ui_LinkFacebook"/>
    </Rows>
  </Object>
  <Rows flow="Right"> <TestEventIcon/> <TestEventIcon/> </Rows>
</LobbyTopBottomUI>)";

class TestEventIcon : public LobbyEventUI {
 public:
  std::string assignedEventName;
  void SetInfo(const LobbyEventIconInfo& event) override { assignedEventName = event.eventName; }
  FIELDS(TestEventIcon, Component)
};
COMPONENT(TestEventIcon)

// Loads a configuration with this JSON object as its client settings.
void Configure(SceneTest& test, const std::string& clientSettings) {
  TestWebServer web([&](const TestRequest&) {
    return TestWebServer::MakeResponse(R"({"gameInfo":[],"channelList":[],"client_setting":)" + clientSettings + "}");
  });
  BrovikCoreInspector::Instance()->localServer.configUrl = web.url;
  LoadConfig(test);
}

bool IsActive(const char* name) { return Stage::current->Find(name)->IsActive(); }
std::string TextOf(const char* name) { return Stage::current->Find(name)->Get<Label>()->text; }

TEST_SCENE(EachButtonRequestsTheDataOfItsPanel) {
  ScriptedLobbyServer lobby(*this);
  Show(barsWithAllButtons);
  auto tap = [&](const char* button) { finger.Tap(stage.Find(button)); };
  tap("safe");
  lobby.ExpectNextMessage<Common::EnterSafeMoneyServiceRequest>();
  // This reply has no request number. The next request must be sent nevertheless.
  lobby.Push(Common::EnterSafeMoneyServiceReply());
  tap("vip");
  lobby.ExpectNextMessage<Common::UserVipInfoRequest>();
  lobby.Reply(Common::UserVipInfoReply());
  tap("mission");
  EXPECT_TRUE(lobby.ExpectNextMessage<Common::LoadPlazioMissionRequest>().load_mission_legacy())
      << "the long-term missions are missing";
  lobby.Reply(Common::LoadPlazioMissionResponse());
  PopupManager::Instance()->HideHighestOne();  // the popup with the missions
  stage.RunFor(popupTime);
  tap("sevenDaysButton");
  lobby.ExpectNextMessage<Common::GetEventLoginBonusInfoReq>();
  lobby.Reply(Common::EventLoginBonusNoti());
  tap("adsButton");
  lobby.ExpectNextMessage<Common::GetAdsRewardListRequest>();
  lobby.Reply(Common::GetAdsRewardListReply());
}

TEST_SCENE(ThePlayerIsToldIfSigningInToFacebookFails) {
  ScriptedLobbyServer lobby(*this);
  Show(barsWithAllButtons);
  LobbyTopBottomUI::connectFacebook = [](auto callback) { callback(FacebookLoginState::Fail); };
  finger.Tap(stage.Find("facebook"));
  EXPECT_EQ(AlertTitle(), Translate("@Popup_Notice"));
  EXPECT_EQ(CloseAlert(finger), Translate("@Popup_ConnectFacebookFail"));
}

TEST_SCENE(TwoQuickTapsMoveTheAppListByTwo) {
  ScriptedLobbyServer lobby(*this);
  // Seven apps without an id. The first one counts as this app, which has no id in tests, so the list shows six.
  Configure(*this, R"({"appIconInfoList":[{},{},{},{},{},{},{}]})");
  Object& apps = Show("<LobbyAppIconUI/>");
  stage.RunFor(playerReactionTime);
  const Vec3& position = apps.FindDescendant("iconParent")->position;
  const float firstX = position.x;
  Object& nextArrow = *apps.Children().back();
  // The first two taps move the list by two icons. The next two move it by only one, to its end.
  for (int hiddenIconsOnTheLeft : {2, 3}) {
    for (int tap = 0; tap < 2; ++tap) finger.TapImmediately(nextArrow);
    stage.RunFor(LobbyAppIconUI::MOVE_TIME + 0.1s);
    EXPECT_FLOAT_EQ(position.x, firstX - LobbyAppIconUI::ICON_GAP * float(hiddenIconsOnTheLeft));
  }
}

TEST_SCENE(OnlyAPaidSafeHasATitleOnItsButton) {
  ScriptedLobbyServer lobby(*this);
  Show(barsWithAllButtons);
  auto player = ScriptedLobbyServer::TestPlayer();
  for (auto [tier, hasTitle] : {std::pair{Common::SafeMoneyInfo::SILVER, true}, {Common::SafeMoneyInfo::FREE, false}}) {
    player.set_safe_type(tier);
    MyInfo::Instance().SetUserInfo(player);
    EXPECT_EQ(IsActive("safeTitle"), hasTitle) << tier;
  }
}

TEST_SCENE(TheSafeButtonShowsWhetherTheSafeHasGold) {
  ScriptedLobbyServer lobby(*this);
  Show(barsWithAllButtons);
  auto player = ScriptedLobbyServer::TestPlayer();
  for (int gold : {0, 1}) {
    player.mutable_currency_info()->set_safe_money(gold);
    MyInfo::Instance().SetUserInfo(player);
    EXPECT_EQ(IsActive("safeEffect"), gold > 0) << gold;
  }
}

TEST_SCENE(BadgesAppearOnlyWhenSomethingIsNew) {
  ScriptedLobbyServer lobby(*this);
  auto& bars = *Show(barsWithAllButtons).Get<LobbyTopBottomUI>();
  EXPECT_FALSE(IsActive("friendsBadge"));
  EXPECT_FALSE(IsActive("missionBadge"));
  bars.SetFriendMessageCount(150);
  EXPECT_TRUE(IsActive("friendsBadge"));
  EXPECT_EQ(stage.Find("friendsBadge").GetInTree<Label>()->text, "150");
  Common::GetCompletePlazioMissionCountResponse missions;
  missions.set_completed_legacy_missions(2);
  lobby.Push(missions);
  EXPECT_TRUE(IsActive("missionBadge"));
}

TEST_SCENE(TheServerCanHideTheLoginBonusButton) {
  ScriptedLobbyServer lobby(*this);
  Show(barsWithAllButtons);
  Common::EventLoginBonusNoti bonus;
  bonus.set_status(1);  // only 0 shows the button
  lobby.Push(bonus);
  EXPECT_FALSE(IsActive("sevenDaysButton"));
}

TEST_SCENE(TheVideoButtonCountsDownToTheNextVideo) {
  ScriptedLobbyServer lobby(*this);
  auto& bars = *Show(barsWithAllButtons).Get<LobbyTopBottomUI>();
  LobbyTopBottomUI::isVideoLoaded = [] { return true; };
  bars.UpdateAdsRemainTime(/*waitTime=*/90, /*canViewVideo=*/true, /*maxView=*/false);
  stage.Step();
  EXPECT_EQ(TextOf("adsRemainTime"), "01 : 29");
  stage.RunFor(60s);
  EXPECT_EQ(TextOf("adsRemainTime"), "00 : 29");
  EXPECT_FALSE(IsActive("adsReadyBadge"));
  stage.RunFor(30s);
  EXPECT_TRUE(IsActive("adsReadyBadge"));
}

TEST_SCENE(TheVideoCountdownStopsIfNoVideoIsLeftForToday) {
  ScriptedLobbyServer lobby(*this);
  auto& bars = *Show(barsWithAllButtons).Get<LobbyTopBottomUI>();
  LobbyTopBottomUI::isVideoLoaded = [] { return true; };
  bars.UpdateAdsRemainTime(/*waitTime=*/90, /*canViewVideo=*/true, /*maxView=*/false);
  bars.UpdateAdsRemainTime(/*waitTime=*/-1, /*canViewVideo=*/false, /*maxView=*/true);
  stage.RunFor(100s);
  EXPECT_FALSE(IsActive("adsReadyBadge")) << "the old countdown continued";
  EXPECT_FALSE(IsActive("adsRemainTime"));
  EXPECT_TRUE(IsActive("adsButton"));
}

TEST_SCENE(EventsOfThisGameFillTheIconsInTheirOrder) {
  ScriptedLobbyServer lobby(*this);
  Configure(*this, R"({"eventMonthlyInfo":[
    {"eventName":"cards","isEnableEvent":"xito,tuvo"}, {"eventName":"moon","isEnableEvent":"tienlen"},
    {"isEnableEvent":"kimbo"}, {"eventName":"race","isEnableEvent":"tienlenvs"}, {"eventName":"late","isEnableEvent":"tienlen"}]})");
  // The names in the two icons. "-" means that the icon is hidden.
  auto shownNames = [&] {
    std::vector<std::string> names;
    Object& bars = Show(barsWithAllButtons);
    bars.ForEachInTree<TestEventIcon>(
        [&](auto& icon) { names.push_back(icon.IsActive() ? icon.assignedEventName : "-"); });
    bars.DestroyNow();
    return names;
  };
  // In Tien len, events of two-player Tien len are also shown. No icon is left for the third event.
  EXPECT_EQ(shownNames(), (std::vector<std::string>{"moon", "race"}));
  GameModeManager::Instance()->SetGameType(GameType::Xito);
  EXPECT_EQ(shownNames(), (std::vector<std::string>{"cards", "-"}));
  Configure(*this, R"({"eventMonthlyInfo":"soon"})");  // no list, so there are no events
  ExpectError("eventMonthlyInfo");
  EXPECT_EQ(shownNames(), (std::vector<std::string>{"-", "-"}));
}

TEST_SCENE(TheButtonForOtherAppsFitsBesideThreeEvents) {
  ScriptedLobbyServer lobby(*this);
  Configure(*this, R"({"appIconInfoList":[{"bundleID_Android":"another"}],"eventMonthlyInfo":[
    {"isEnableEvent":"tienlen"}, {"isEnableEvent":"tienlen"}, {"isEnableEvent":"tienlen"}]})");
  Object& events = Show("<LobbyEventTiles/>");
  EXPECT_TRUE(stage.Find("otherApps").IsActive());
  constexpr float panelWidth = 408, usualIconWidth = 128;
  EXPECT_LE(events.Get<Rows>()->Extent().x, panelWidth + 0.5f);
  Configure(*this, "{}");
  events.SetActive(false);
  events.SetActive(true);  // shows the new configuration
  EXPECT_EQ(stage.Find("otherApps").Get<Sprite>()->size.x, usualIconWidth)
      << "with fewer events, the buttons stayed narrow";
}

TEST_SCENE(TheLobbyOfASingleGameAppRequestsAdvertisingPopups) {
  std::atomic<int> requestCount = 0;
  TestWebServer web([&](const TestRequest& request) {
    requestCount += request.path.ends_with("/toppopup/list");
    return TestWebServer::MakeResponse(R"({"Status":"success"})");
  });
  ScriptedLobbyServer lobby(*this, GameType::Xito);
  Configure(*this, R"({"wepApiURL":")" + web.url + R"("})");
  stage.LoadScene(SceneNameLobby);
  stage.Step();
  lobby.ExpectNextMessage<Common::EnterLobbyReq>();
  lobby.Reply(Common::EnterLobbyRes());
  lobby.RunUntil([&] { return requestCount == 1; });
}

// Remembers which page the client opens in the browser.
struct WebPageTest {
  SimulatedTavenrix sdk{urlWithoutServer};  // opens web pages
  ScriptedLobbyServer lobby;
  SceneTest& test;
  std::string openedUrl;
  explicit WebPageTest(SceneTest& test) : lobby(test), test(test) {
    Device::openUrlOverride = [this](const std::string& address) { openedUrl = address; };
    lobby.OpenLobbyInChannel();
  }
  std::string Open(const char* button) {
    openedUrl = "";
    test.finger.Tap(test.stage.Find(button));
    return openedUrl;
  }
};

TEST_SCENE(WebPagesReceiveThePlayersData) {
  WebPageTest pages(*this);
  Configure(*this, R"({"wepApiURL":"https://portal"})");
  EXPECT_EQ(pages.Open("monthlyEvent"),
            "https://portal/page/event-month/index?userId=a%26b&language=vi&targetOs=mobile");
  // This page's address really has two "&" in a row.
  EXPECT_EQ(pages.Open("leaderboard"), "https://portal/page/leadboard/index?userId=a%26b&&language=vi&targetOs=mobile");
  Configure(*this, R"({"monthlyeventWepURL":"https://events/{2}/{1}/{0}"})");
  EXPECT_EQ(pages.Open("monthlyEvent"), "https://events/mobile/vi/a%26b") << "the configured address was not used";
}

TEST_SCENE(TheNewsPageReceivesNothingAboutThePlayer) {
  WebPageTest pages(*this);
  LoadConfig(*this);
  EXPECT_EQ(pages.Open("news"), "http://portal/news");
}

TEST_SCENE(TheEventPageReceivesPlayerDataFromACertainLevel) {
  WebPageTest pages(*this);  // the player has level 12
  Configure(*this, R"({"eventWepLevel":13,"eventWepURL":"https://portal/event"})");
  EXPECT_EQ(pages.Open("event"), "https://portal/event");
  Configure(*this, R"({"eventWepLevel":12,"eventWepURL2":"https://portal/event?t={0}&l={1}&s={2}&u={3}&o={4}"})");
  EXPECT_EQ(pages.Open("event"), "https://portal/event?t=&l=vn&s=TIENLEN&u=a%26b&o=IOS");
}

TEST_SCENE(TheGoldIsRequestedAfterTheEventPage) {
  WebPageTest pages(*this);
  LoadConfig(*this);
  pages.Open("event");
  stage.windowFocusGained();                                        // the player returns from the browser
  stage.RunFor(0.2s);                                               // the client sends the request after a short delay
  pages.lobby.ExpectNextMessage<Common::UserInfoRefreshRequest>();  // the player may have received gold on that page
}

TEST_SCENE(ATapBesideAButtonCounts) {
  WebPageTest pages(*this);
  Configure(*this, R"({"eventWepLevel":13,"eventWepURL":"https://portal/event"})");
  constexpr float halfButtonWidth = 60;
  finger.Tap(TestFinger::CentreOf(stage.Find("event")) + Vec2{halfButtonWidth + 4, 0});
  EXPECT_EQ(pages.openedUrl, "https://portal/event");
}

TEST_SCENE(PassingAFriendIsAnnouncedAfterOtherPopupsClose) {
  TestWebServer web([](const TestRequest&) {
    return TestWebServer::MakeResponse(R"({"status":"success","data":{"friendList":[
        {"plazioId":"P1","nickName":"Lan","gold":2000000},{"plazioId":"P2","nickName":"Thu","gold":1000000}]}})");
  });
  ScriptedLobbyServer lobby(*this);
  // In a channel, the ranking is hidden, but the change is announced anyway.
  lobby.OpenLobbyInChannel();
  Configure(*this, R"({"wepApiURL":")" + web.url + R"("})");
  SignedInTavenrix sdk("token");
  const char* rankKey = "GlodRank_a&b";  // the player's rank when the ranking was last loaded
  PlayerPrefs::Set(rankKey, 3);          // now the player has more gold than Thu, and less than Lan
  PopupUtil::ShowAlert("another popup");
  LobbySceneManager::friendRankingReloadRequested();
  lobby.RunUntil([] { return !LobbyFriends::Instance()->listFriendRank.empty(); });
  lobby.ExpectNextMessage<Common::FriendListRequest>();  // for the friends' VIP levels
  stage.RunFor(1s);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupRankingChange>());
  EXPECT_EQ(PlayerPrefs::GetInt(rankKey), 3);
  CloseAlert(finger);
  stage.RunFor(1s);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupRankingChange>());
  EXPECT_EQ(PlayerPrefs::GetInt(rankKey), 2);
}

TEST_SCENE(ThePlayerIsToldAboutALostVipLevel) {
  ScriptedLobbyServer lobby(*this);
  LobbyTopBottomUI::ShowPopupVipReward(/*level=*/0, /*gold=*/0);
  EXPECT_EQ(AlertTitle(), Translate("@Vip_Notification"));
  EXPECT_EQ(CloseAlert(finger), Translate("@Vip_NotifiVIp0"));
}

TEST_SCENE(AnAlertShowsTheDailyVipReward) {
  ScriptedLobbyServer lobby(*this);
  LobbyTopBottomUI::ShowVipDailyReward(/*gold=*/50'000, /*level=*/2);
  EXPECT_EQ(AlertTitle(), Translate("@PopupMessage_VipRewardTitle"));
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@PopupMessage_VipDailyReward"), "50,000", 2));
}

TEST_SCENE(TheRewardForANewVipLevelFollowsThePopupWithTheLevel) {
  ScriptedLobbyServer lobby(*this);
  std::function<void()> closePopup;
  LobbyTopBottomUI::showVipLevelUp = [&](int, std::function<void()> onClose) { closePopup = std::move(onClose); };
  LobbyTopBottomUI::ShowPopupVipLevelUp(/*level=*/3, /*gold=*/50'000);
  EXPECT_EQ(CloseAlert(finger), "") << "the reward did not wait for the popup with the new level";
  closePopup();
  EXPECT_EQ(AlertTitle(), Translate("@PopupMessage_VipRewardTitle"));
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@PopupMessage_VipLevelUpReward"), "50,000", 3));
  LobbyTopBottomUI::ShowPopupVipLevelUp(/*level=*/3, /*gold=*/0);
  closePopup();
  EXPECT_EQ(CloseAlert(finger), "") << "an alert appeared without a reward";
}

void SetPremiumCurrency(SceneTest& test, int64_t amount, bool isHidden) {
  Common::UserInfo player = ScriptedLobbyServer::TestPlayer();
  player.set_is_hide_zirbel(isHidden);
  player.mutable_currency_info()->set_zirbel(amount);
  MyInfo::Instance().SetUserInfo(player);
  test.stage.Step();
}

TEST_SCENE(ThePremiumCurrencyAppearsOnlyWhenEnabled) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  Configure(*this, R"({"eventEnable1":false})");
  SetPremiumCurrency(*this, 1'500'000, /*isHidden=*/false);
  EXPECT_FALSE(IsActive("buyZirbelButton"));
  Configure(*this, R"({"eventEnable1":true})");
  SetPremiumCurrency(*this, 1'500'000, /*isHidden=*/true);
  EXPECT_FALSE(IsActive("buyZirbelButton"));
  SetPremiumCurrency(*this, 1'500'000, /*isHidden=*/false);
  EXPECT_TRUE(IsActive("buyZirbelButton"));
  EXPECT_EQ(TextOf("cashText"), "1,500K");
  SetPremiumCurrency(*this, 1'500'000, /*isHidden=*/true);  // has no effect on a currency that is already visible
  EXPECT_TRUE(IsActive("buyZirbelButton")) << "the visible currency disappeared";
}

TEST_SCENE(TheClockLeavesSpaceForThePremiumCurrency) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  Configure(*this, R"({"eventEnable1":true})");
  SetPremiumCurrency(*this, 1'500'000, /*isHidden=*/true);
  const float clockX = stage.Find("playTimeButton").Parent()->position.x;
  SetPremiumCurrency(*this, 1'500'000, /*isHidden=*/false);
  constexpr float minWidthOfCurrency = 150;
  EXPECT_GT(stage.Find("playTimeButton").Parent()->position.x, clockX + minWidthOfCurrency);
}

TEST_SCENE(TheClockOpensAndClosesTheBubbleWithThePlayTime) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  Configure(*this, R"({"eventEnable1":true})");
  MyInfo::Instance().SetUserInfo(ScriptedLobbyServer::TestPlayer());  // shows the premium currency, moving the clock
  stage.Step();
  stage.RunFor(0.3s);  // taps now count at the clock's new position
  auto tapClock = [&] { finger.TapImmediately(stage.Find("playTimeButton")); };
  constexpr auto pauseBetweenTaps = 0.4s;  // after a shorter one, the second tap is ignored
  tapClock();
  tapClock();
  EXPECT_TRUE(IsActive("remainTimeBubble")) << "the second of two quick taps closed the bubble";
  const Object& bubble = stage.Find("remainTimeBubble");
  EXPECT_TRUE(Input::current->FindTopmostTouchable(finger.CentreOf(bubble))->IsSameOrDescendantOf(bubble))
      << "the tap reached the advertisement below";
  stage.RunFor(pauseBetweenTaps);
  tapClock();
  EXPECT_FALSE(IsActive("remainTimeBubble"));
  stage.RunFor(pauseBetweenTaps);
  tapClock();
  stage.RunFor(2.5s);  // a bubble is visible for 3 s; the first one opened 3.3 s ago
  EXPECT_TRUE(IsActive("remainTimeBubble")) << "the timer of the first bubble closed the second one";
  stage.RunFor(0.6s);
  EXPECT_FALSE(IsActive("remainTimeBubble"));
  tapClock();
  EXPECT_TRUE(IsActive("remainTimeBubble")) << "one tap did not open the bubble again after it closed by itself";
}

}  // namespace
}  // namespace plazio
