#include "portal/gold.h"

#include <boost/json.hpp>

#include "portal/calendar.h"
#include "portal/mail.h"
#include "portal/sdk.h"
#include "portal/testing.h"
#include "protocol/PlazioUnifiedProto.pb.h"

namespace plazio {
namespace {

constexpr int daySeconds = 86400;
constexpr Seconds videoPause = 61s;  // The portal counts at most one video per minute.

struct GoldTest : PortalTest {
  GoldTest() { phone.SignIn(minh); }
  int64_t minh = portal.MakeAccount("Minh");
  TestClient phone{*this, "phone"};

  Account MinhAccount() { return *portal.server.accounts.Find(minh); }
  int64_t QueryNumberOrZero(const std::string& sql) { return portal.server.database.QueryNumberOrZero(sql); }

  // ---- the shop
  // The ids of products.
  static constexpr int goldPack = 1002, packFor10Zirbel = 1101, packFor50Zirbel = 1102, silverSafe = 2001,
                       premiumSafe = 2002, goldJar = 3001, unknownProduct = 9999;
  static constexpr const char* storePaidInZirbel = "Varnok";
  // Pays for the product in the store. Returns the error code, or 0. DeliverPurchases then gives the product to the
  // player.
  int PayFor(int64_t item, const std::string& store = "GG") {
    const HttpResponse response =
        SendHttpRequest("POST", "/sdk/purchase",
                        serialize(boost::json::object{
                            {"accessToken", portal.IssueLoginToken(minh)}, {"store", store}, {"itemSeq", item}}));
    const auto reply = boost::json::parse(response.body);
    return reply.at("error").is_null() ? 0 : reply.at("error").at("code").to_number<int>();
  }
  // Delivers everything that the player paid for in this store.
  void DeliverPurchases(const std::string& store = "GG") {
    Common::ConsumeRequest request;
    request.set_storetype(store);
    EXPECT_EQ(phone.Ask<Common::ConsumeReply>(request).res(), Common::ConsumeReply::SUCCESS);
  }

  // ---- the safe
  template <class Reply, class Request> std::string SendSafePassword(TestClient& player, const std::string& password) {
    Request request;
    request.set_password(password);
    return PascalCaseEnumName(player.Ask<Reply>(request).ret_code());
  }
  std::string CreateSafePassword(const std::string& password) {
    return SendSafePassword<Common::CreateSafeMoneyServicePasswordReply, Common::CreateSafeMoneyServicePasswordRequest>(
        phone, password);
  }
  std::string UnlockSafe(TestClient& player, const std::string& password) {
    return SendSafePassword<Common::CheckSafeMoneyServicePasswordReply, Common::CheckSafeMoneyServicePasswordRequest>(
        player, password);
  }
  std::string MoveSafeGold(TestClient& player, int64_t gold, int direction) {
    Common::UpdateSafeMoneyRequest request;
    request.set_safe_type(direction);
    request.set_change_money(gold);
    return PascalCaseEnumName(player.Ask<Common::UpdateSafeMoneyReply>(request).ret_code());
  }
  std::string DepositInSafe(TestClient& player, int64_t gold) { return MoveSafeGold(player, gold, 0); }
  std::string WithdrawFromSafe(int64_t gold) { return MoveSafeGold(phone, gold, 1); }
  std::string ChangeSafePassword(const std::string& current, const std::string& next, const std::string& nextAgain) {
    Common::UpdateSafeMoneyPasswordRequest request;
    request.set_currentpassword(current);
    request.set_newpassword(next);
    request.set_newpassword_check(nextAgain);
    return PascalCaseEnumName(phone.Ask<Common::UpdateSafeMoneyPasswordReply>(request).ret_code());
  }
};

// ---- the safe ----------------------------------------------------------------------------------------
TEST_F(GoldTest, TheSafeNeedsItsPasswordAfterEachAppStart) {
  portal.SetGoldSilently(minh, 1'000'000);
  EXPECT_EQ(DepositInSafe(phone, 1000), "RetFail") << "a safe without a password accepted gold";
  EXPECT_EQ(CreateSafePassword("1234567"), "Fail") << "a password was longer than the app's field";
  EXPECT_EQ(CreateSafePassword("123456"), "Success");
  EXPECT_EQ(CreateSafePassword("654321"), "Fail") << "the existing password was replaced";
  EXPECT_EQ(DepositInSafe(phone, 1'000'001), "RetNotEnough");
  EXPECT_EQ(DepositInSafe(phone, 0), "RetFail");
  EXPECT_EQ(DepositInSafe(phone, -5), "RetFail");
  EXPECT_EQ(DepositInSafe(phone, 100'000), "RetOk");
  EXPECT_EQ(MinhAccount().gold, 900'000);
  EXPECT_EQ(MinhAccount().safeGold, 98'000) << "the deposit did not cost 2 %";
  EXPECT_EQ(WithdrawFromSafe(98'000), "RetOk");
  EXPECT_EQ(MinhAccount().gold, 900'000 + 96'040) << "the withdrawal did not cost 2 %";

  TestClient tablet(*this, "tablet");
  tablet.Connect();
  tablet.Authenticate(minh, portal.IssueLoginToken(minh));
  EXPECT_EQ(tablet.Login(Common::TIENLEN, "TIENLEN:FREE-1", true), "login 0 RetOk");
  EXPECT_EQ(DepositInSafe(tablet, 1000), "RetFail") << "another run of the app opened the safe without the password";
  EXPECT_EQ(UnlockSafe(tablet, "123456"), "Success");
  EXPECT_EQ(DepositInSafe(tablet, 1000), "RetOk");
}

TEST_F(GoldTest, SafePasswordsAreHashedAndWrongOnesAreLimited) {
  CreateSafePassword("123456");
  EXPECT_EQ(ChangeSafePassword("123456", "111111", "222222"), "RetNewPasswordDiff");
  EXPECT_EQ(ChangeSafePassword("123456", "123456", "123456"), "RetNewPasswordSame");
  EXPECT_EQ(ChangeSafePassword("000000", "111111", "111111"), "RetPasswordWrong");
  EXPECT_EQ(ChangeSafePassword("123456", "111111", "111111"), "RetOk");
  for (int i = 0; i < 5; ++i) EXPECT_EQ(UnlockSafe(phone, "00000" + std::to_string(i)), "Fail");
  EXPECT_EQ(UnlockSafe(phone, "111111"), "Fail") << "five wrong passwords did not block the safe";
  constexpr Seconds safeLockTime = 600s;
  AdvanceClock(safeLockTime + 1s);
  EXPECT_EQ(UnlockSafe(phone, "111111"), "Success");
  EXPECT_EQ(QueryNumberOrZero("SELECT count(*) FROM safes WHERE password LIKE '%111111%'"), 0)
      << "the database contains the password itself";
}

TEST_F(GoldTest, AForgottenSafePasswordIsReplacedByEmail) {
  std::string email;
  portal.server.options.sendEmail = [&](const std::string& address, const std::string& text) {
    email = address + text;
  };
  CreateSafePassword("123456");
  const auto requestNewPassword = [&] {
    Common::FindSafeMoneyPasswordRequest request;
    request.set_plazio_id(MinhAccount().plazioId);
    request.set_email("Minh@mail.vn");
    return PascalCaseEnumName(phone.Ask<Common::FindSafeMoneyPasswordReply>(request).ret_code());
  };
  // Returns "Y" or "N" for the email address, then for the phone number. The app reminds players who gave
  // neither.
  const auto getVerified = [&] {
    const auto userInfo = phone.Ask<Common::UserInfoReply>(Common::UserInfoRequest()).user_info();
    return userInfo.email_verified() + userInfo.phone_verified();
  };
  EXPECT_EQ(requestNewPassword(), "RetEmailAddressError");
  EXPECT_EQ(getVerified(), "NN");
  const std::string token = portal.server.accounts.IssueToken(minh, Accounts::TokenKind::WebApi);
  const auto cookieHeader = FetchProfileCookieHeader(token);
  SendHttpRequest("POST", "/page/profile", "email=minh%40mail.vn", cookieHeader);
  EXPECT_EQ(getVerified(), "YN");
  EXPECT_EQ(requestNewPassword(), "RetOk");
  ASSERT_TRUE(email.starts_with("minh@mail.vn")) << email;
  EXPECT_EQ(UnlockSafe(phone, email.substr(email.size() - 6)), "Success")
      << "the password at the end of the email does not open the safe";
}

TEST_F(GoldTest, TheTierOfTheSafeSetsItsLimits) {
  portal.SetGoldSilently(minh, 60'000'000);
  CreateSafePassword("123456");
  EXPECT_EQ(DepositInSafe(phone, 21'000'000), "RetMaxGoldBalanceAllow")
      << "the free safe accepted more than 20 million";
  for (int i = 0; i < 5; ++i) EXPECT_EQ(DepositInSafe(phone, 1000), "RetOk");
  EXPECT_EQ(DepositInSafe(phone, 1000), "RetMaxUseCount") << "the free safe allowed a sixth transfer on one day";
  EXPECT_EQ(PayFor(silverSafe), 0);
  DeliverPurchases();
  EXPECT_EQ(DepositInSafe(phone, 50'000'000), "RetOk") << "the larger tier has the limits of the free one";
}

TEST_F(GoldTest, WhenATierOfTheSafeEndsThePlayerGetsTheGoldBack) {
  portal.SetGoldSilently(minh, 60'000'000);
  CreateSafePassword("123456");
  EXPECT_EQ(PayFor(silverSafe), 0);
  DeliverPurchases();
  EXPECT_EQ(DepositInSafe(phone, 50'000'000), "RetOk");
  std::optional<Common::WarningSafeMoneyServiceExpiredToC> expired;
  phone.user->AddListener<Common::WarningSafeMoneyServiceExpiredToC>([&](auto&, auto notice) { expired = notice; });
  Location& location = portal.server.FindSession(minh)->location;
  location.state = Common::LocationInfo::LOCATION_GAME;
  AdvanceClock(31 * 24h);
  DeliverAllMessages();
  EXPECT_FALSE(expired) << "a player at a table was interrupted";
  location.state = Common::LocationInfo::LOCATION_CHANNEL;
  AdvanceClock(61s);  // The portal checks all safes once a minute.
  EXPECT_TRUE(WaitUntil([&] { return expired.has_value(); }));
  EXPECT_EQ(expired->withdraw_gold(), 49'500'000) << "the player did not get back the deposit minus its fee of 1 %";
  EXPECT_EQ(expired->pre_safe_type(), Common::SafeMoneyInfo::SILVER);
  EXPECT_EQ(MinhAccount().safeGold, 0);
  EXPECT_EQ(DepositInSafe(phone, 21'000'000), "RetMaxGoldBalanceAllow")
      << "the safe kept the limits of the silver tier";
}

TEST_F(GoldTest, ASmallerSafeTierDoesNotShortenALargerOne) {
  for (int item : {premiumSafe, premiumSafe, premiumSafe, silverSafe}) EXPECT_EQ(PayFor(item), 0);
  DeliverPurchases();
  EXPECT_EQ(SafeTierOf(portal.server, minh), Common::SafeMoneyInfo::PREMIUM);
  EXPECT_EQ(QueryNumberOrZero("SELECT until FROM safes"), UnixMilliseconds(portal.server) + 90 * dayMilliseconds);
  EXPECT_EQ(PayFor(silverSafe), SdkError::ItemNotAvailable) << "a smaller tier was sold to the owner of a larger one";
}

// ---- the shop ----------------------------------------------------------------------------------------
TEST_F(GoldTest, APurchaseIsCreditedOnceEvenAfterALostReply) {
  EXPECT_EQ(PayFor(goldPack), 0);
  EXPECT_EQ(PayFor(unknownProduct), SdkError::ItemNotAvailable);
  EXPECT_EQ(PayFor(packFor10Zirbel, storePaidInZirbel), SdkError::NotEnoughZirbel)
      << "a player without Zirbel bought a pack";
  DeliverPurchases(storePaidInZirbel);
  EXPECT_EQ(MinhAccount().gold, welcomeGold) << "a purchase of another store was delivered";
  // The connection is lost before the reply is sent.
  portal.DropConnectionBefore("ConsumeReply");
  Common::ConsumeRequest request;
  request.set_storetype("GG");
  phone.user->Request(request);
  phone.ExpectNextEvent("lost");
  const int64_t goldAfterPurchase = welcomeGold + FindProduct(goldPack)->GoldWithBonus();
  EXPECT_EQ(MinhAccount().gold, goldAfterPurchase);
  phone.events.clear();
  phone.Connect();
  phone.Authenticate(minh, portal.IssueLoginToken(minh));
  phone.Login();
  DeliverPurchases();
  EXPECT_EQ(MinhAccount().gold, goldAfterPurchase) << "the purchase was credited twice";
}

TEST_F(GoldTest, ATextMessageBuysTheProductThatItNames) {
  const auto send = [&](const std::string& text) {
    return SendHttpRequest(
               "POST", "/sdk/message",
               serialize(boost::json::object{{"accessToken", portal.IssueLoginToken(minh)}, {"text", text}}))
        .body;
  };
  int64_t shown = 0;
  phone.user->AddListener<Common::UserCurrencyInfoReply>(
      [&](auto&, const auto& message) { shown = message.user_currency_info().game_money(); });
  // A valid message contains the product's id twice, then the player. Product 1001 is not sold by text message.
  const std::string player = " Korvex." + MinhAccount().plazioId, refused = std::to_string(SdkError::ItemNotAvailable);
  for (const char* text : {"DT 1001 1001", "DT 1201 1202", "1201", ""}) {
    EXPECT_NE(send(text + player).find(refused), std::string::npos) << text;
  }
  EXPECT_NE(send("DT 1201 1201 Korvex.G1").find(refused), std::string::npos)
      << "a message that names another player was accepted";
  EXPECT_EQ(MinhAccount().gold, welcomeGold);
  EXPECT_EQ(send("DT 1201 1201" + player), R"({"error":null})");
  EXPECT_TRUE(WaitUntil([&] { return shown == welcomeGold + 400'000; })) << "the app did not get the new balance";
  EXPECT_EQ(QueryNumberOrZero("SELECT total(amount) FROM ledger WHERE reason = 'shop'"), 400'000);
  DeliverPurchases("SMS");
  EXPECT_EQ(MinhAccount().gold, welcomeGold + 400'000) << "the product was delivered twice";
}

TEST_F(GoldTest, OnlyAFullGoldJarCanBeBought) {
  portal.SetGoldSilently(minh, 5'000'000);
  EXPECT_EQ(PayFor(goldJar), SdkError::ItemNotAvailable);
  // The jar collects what the player loses at tables. It is full at four million.
  EXPECT_TRUE(portal.server.accounts.TransferFunds("hand TIENLEN", {{minh, -4'000'000}, {houseAccount, 4'000'000}}));
  EXPECT_EQ(PayFor(goldJar), 0);
  EXPECT_EQ(PayFor(goldJar), SdkError::ItemNotAvailable) << "the jar was sold twice";
  DeliverPurchases();
  EXPECT_EQ(MinhAccount().gold, 5'000'000);
}

TEST_F(GoldTest, ATopUpCardWorksOnceAndCannotBeGuessed) {
  portal.MakeTopUpCard("GATECARD", "42", "secret", 50);
  auto charge = [&](const char* code) {
    Common::ChargeZirbelRequest card;
    card.set_card_type("GATECARD");
    card.set_card_serial("42");
    card.set_card_pin_code(code);
    return PascalCaseEnumName(phone.Ask<Common::ChargeZirbelReply>(card).res());
  };
  EXPECT_EQ(charge("wrong"), "WrongNumber");
  EXPECT_EQ(charge("secret"), "Success");
  EXPECT_EQ(MinhAccount().zirbel, 50);
  EXPECT_EQ(charge("secret"), "ConsumedNumber");
  for (int i = 0; i < 5; ++i) charge("wrong");
  EXPECT_EQ(charge("secret"), "Error") << "five wrong codes did not block the player";
  portal.server.options.startUnixTime -= daySeconds;
  EXPECT_EQ(charge("secret"), "ConsumedNumber") << "the block continued after the clock was set back";
  EXPECT_EQ(PayFor(packFor50Zirbel, storePaidInZirbel), 0);
  DeliverPurchases(storePaidInZirbel);
  EXPECT_EQ(MinhAccount().gold, welcomeGold + FindProduct(packFor50Zirbel)->GoldWithBonus());
  EXPECT_EQ(MinhAccount().zirbel, 0);
}

// ---- rewards -----------------------------------------------------------------------------------------
TEST_F(GoldTest, AMissionPaysOnceForEachLevel) {
  auto claim = [&](int id) {
    Common::ClaimPlazioMissionBonusRequest request;
    request.set_id(id);
    return phone.Ask<Common::ClaimPlazioMissionBonusResponse>(request);
  };
  // The daily mission asks for 5 won hands. The levels of the long-term mission ask for 10 and 100 won hands in total.
  constexpr int dailyMission = 2, longTermMission = 103, unknownMission = 77;
  EXPECT_EQ(claim(dailyMission).result(), Common::RET_NOT_COMPLETED);
  EXPECT_EQ(claim(unknownMission).result(), Common::RET_MISSION_INVALID);
  AddMissionProgress(portal.server, minh, MissionGoal::WinAnyGame, 12);
  EXPECT_EQ(claim(dailyMission).result(), Common::RET_OK);
  EXPECT_EQ(claim(dailyMission).result(), Common::RET_ALREADY_CLAIMED);
  const auto firstLevel = claim(longTermMission);
  EXPECT_EQ(firstLevel.next_mission().id(), longTermMission);
  EXPECT_EQ(firstLevel.next_mission().requirement_value(), 100);
  EXPECT_EQ(firstLevel.next_mission().progress(), 12);
  EXPECT_EQ(firstLevel.currency_info().user_currency_info().game_money(), welcomeGold + 100'000)
      << "the two rewards of 50,000 were not both paid";
  AdvanceClock(24h);
  EXPECT_EQ(claim(dailyMission).result(), Common::RET_NOT_COMPLETED) << "the daily mission did not start again";
  EXPECT_EQ(claim(longTermMission).result(), Common::RET_NOT_COMPLETED);
}

TEST_F(GoldTest, FortyLostHandsRaiseANewPlayerToLevelFive) {
  for (int i = 0; i < 40; ++i) {
    RecordPlayedHand(portal.server, minh, Common::ChannelInfo::CHANNEL_FREE, /*isWin=*/false);
  }
  Common::ClaimPlazioMissionBonusRequest request;
  request.set_id(102);  // the first level of this mission asks for the player's level 5
  EXPECT_EQ(phone.Ask<Common::ClaimPlazioMissionBonusResponse>(request).result(), Common::RET_OK);
}

TEST_F(GoldTest, MissionsAndGoldJarAreUpdatedWhenThePlayerLeavesATable) {
  int completed = 0;
  int64_t jarGold = 0;
  phone.user->AddListener<Common::GetCompletePlazioMissionCountResponse>(
      [&](auto&, const auto& count) { completed = count.completed_daily_missions(); });
  phone.user->AddListener<Common::GoldBoxInfoReply>([&](auto&, const auto& jar) { jarGold = jar.gold(); });
  // A daily mission is to play three hands.
  for (int i = 0; i < 3; ++i) {
    RecordPlayedHand(portal.server, minh, Common::ChannelInfo::CHANNEL_FREE, /*isWin=*/false);
  }
  EXPECT_TRUE(portal.server.accounts.TransferFunds("hand TIENLEN", {{minh, -5'000}, {houseAccount, 5'000}}));
  phone.Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  EXPECT_TRUE(WaitUntil([&] { return completed == 1 && jarGold == 5'000; }));
}

TEST_F(GoldTest, TheLobbyShowsNewMissionsAndFreeGoldAtOnce) {
  // What the lobby shows: missions with a reward to claim, how often free gold is left today, and gifts sent today.
  int dailyMissions = 0, longTermMissions = 0, freeGoldLeft = -1, sentGifts = -1;
  phone.user->AddListener<Common::GetCompletePlazioMissionCountResponse>([&](auto&, const auto& count) {
    dailyMissions = count.completed_daily_missions();
    longTermMissions = count.completed_legacy_missions();
  });
  phone.user->AddListener<Common::FreeGoldInfoReply>(
      [&](auto&, const auto& info) { freeGoldLeft = info.remain_count(); });
  phone.user->AddListener<Common::EventInfoReply>(
      [&](auto&, const auto& gifts) { sentGifts = gifts.event_info().ival1(); });
  phone.Ask<Common::FreeGoldToC>(Common::FreeGoldToS());
  for (int i = 0; i < 2; ++i) {  // the mission asks for two videos
    phone.Ask<Common::ConsumeGachaReply>(Common::ConsumeGachaRequest());
    AdvanceClock(videoPause);
  }
  EXPECT_TRUE(WaitUntil([&] { return dailyMissions == 1; }));
  EXPECT_TRUE(portal.server.accounts.TransferFunds("dice", {{minh, 1'000'000}, {houseAccount, -1'000'000}}));
  EXPECT_TRUE(WaitUntil([&] { return longTermMissions == 1; }))
      << "the mission for owning a million gold was not completed";
  AdvanceClock(24h);
  EXPECT_TRUE(WaitUntil([&] { return dailyMissions == 0 && freeGoldLeft == 3 && sentGifts == 0; }))
      << "the lobby still shows the previous day";
}

TEST_F(GoldTest, FreeGoldAndVideosCannotBeClaimedTooSoon) {
  auto claim = [&] { return phone.Ask<Common::FreeGoldToC>(Common::FreeGoldToS()); };
  constexpr int granted = 0, tooEarly = 3;
  EXPECT_EQ(claim().ret_code(), granted);
  EXPECT_EQ(claim().ret_code(), tooEarly);
  const auto video = [&] { return phone.Ask<Common::ConsumeGachaReply>(Common::ConsumeGachaRequest()); };
  EXPECT_EQ(video().currentview(), 1);
  EXPECT_EQ(video().currentview(), 1) << "a video within the same minute was counted";
  AdvanceClock(videoPause);
  video();
  AdvanceClock(videoPause);
  const auto rewarded = video();
  EXPECT_EQ(rewarded.currentview(), rewarded.viewrequire());
  EXPECT_EQ(rewarded.goldreward(), 5'000);
  Common::MailBoxRequest giftsRequest;
  giftsRequest.set_mail_box_type(Mailboxes::Gifts);
  const auto box = phone.Ask<Common::MailBoxReply>(giftsRequest);
  ASSERT_EQ(box.mail_infos_size(), 1);
  EXPECT_EQ(box.mail_infos(0).item_info().quantity(), 5'000);
  EXPECT_EQ(MinhAccount().gold, welcomeGold + 10'000)
      << "the video's reward was paid before the player opened the mail";
}

TEST_F(GoldTest, TheLoginBonusIsPaidOncePerDay) {
  portal.server.options.hasDailyGoldAndPopups = true;
  std::vector<Common::EventLoginBonusNoti> notices;
  phone.user->AddListener<Common::EventLoginBonusNoti>([&](auto&, auto notice) { notices.push_back(notice); });
  const auto enterApp = [&] {
    const size_t before = notices.size();
    phone.Ask<Common::EnterAppRes>(Common::EnterAppReq());
    EXPECT_TRUE(WaitUntil([&] { return notices.size() > before; }));
    return notices.back();
  };
  EXPECT_TRUE(enterApp().show_popup());
  EXPECT_TRUE(enterApp().is_received());
  EXPECT_EQ(MinhAccount().gold, welcomeGold + 10'000);
  AdvanceClock(3 * 24h);
  EXPECT_EQ(enterApp().last_login_day(), 2);
  AdvanceClock(24h);
  phone.Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  EXPECT_TRUE(WaitUntil([&] { return notices.back().last_login_day() == 3; }))
      << "a phone that was paused at midnight did not get the new day's bonus";
  portal.server.options.startUnixTime -= daySeconds;  // The clock was a day ahead and is corrected.
  EXPECT_TRUE(enterApp().is_received());
}

TEST_F(GoldTest, DaysPassWhileTheMachineIsSuspended) {
  const auto getLoginDay = [&] {
    return phone.Ask<Common::EventLoginBonusNoti>(Common::GetEventLoginBonusInfoReq()).last_login_day();
  };
  const int first = getLoginDay();
  int updates = 0;
  phone.user->AddListener<Common::FreeGoldInfoReply>([&](auto&, const auto&) { ++updates; });
  const double suspendedSeconds = MachineSuspendedSeconds() + daySeconds;
  portal.server.options.machineSuspendedSeconds = [=] { return suspendedSeconds; };
  AdvanceClock(61s);  // The portal notices a new day within a minute.
  EXPECT_TRUE(WaitUntil([&] { return updates > 0; })) << "the lobby did not get the new day's free gold";
  EXPECT_EQ(getLoginDay(), first + 1);
}

TEST_F(GoldTest, PastDaysShowTheBonusThatWasPaid) {
  const auto login = [&] { return phone.Ask<Common::EventLoginBonusNoti>(Common::GetEventLoginBonusInfoReq()); };
  login();
  AddVipPoints(portal.server, minh, 1'000);  // VIP level 1, which adds 50,000 to each login bonus
  AdvanceClock(24h);
  const auto days = login();
  EXPECT_EQ(std::vector<int64_t>(days.rewards().begin(), days.rewards().begin() + 3),
            (std::vector<int64_t>{10'000, 20'000 + 50'000, 30'000 + 50'000}))
      << "the VIP bonus is missing, or was added to a day before the VIP level";
}

TEST_F(GoldTest, EveryRewardForInvitedFriendsIsPaid) {
  Common::FacebookFriendInvitationCompleteRequest invited;
  invited.set_invitation_count(50);
  phone.Ask<Common::FacebookFriendInvitationCompleteReply>(invited);
  const auto steps =
      phone.Ask<Common::EnterFacebookFriendInvitationReply>(Common::EnterFacebookFriendInvitationRequest());
  ASSERT_GT(steps.info().state_size(), 0);
  for (auto& step : steps.info().state()) {
    Common::RecvFacebookFriendInvitationRewardRequest reward;
    reward.set_invitation_count(step.invitation_count());
    EXPECT_EQ(phone.Ask<Common::RecvFacebookFriendInvitationRewardReply>(reward).result(),
              Common::RecvFacebookFriendInvitationRewardReply::SUCCESS)
        << step.invitation_count();
  }
  EXPECT_EQ(MinhAccount().gold, welcomeGold + steps.info().daily_max_gold_reward());
}

TEST_F(GoldTest, TheBalanceIncludesTheLoginBonusAtOnce) {
  int64_t shown = 0;
  phone.user->AddListener<Common::UserCurrencyInfoReply>(
      [&](auto&, const auto& message) { shown = message.user_currency_info().game_money(); });
  phone.Ask<Common::EventLoginBonusNoti>(Common::GetEventLoginBonusInfoReq());
  EXPECT_EQ(shown, welcomeGold + 10'000);
}

// ---- the ledger --------------------------------------------------------------------------------------
struct LedgerTest : GoldTest {
  // Compares the ledger with the balances, purchases, missions, gifts and mails. `mailedGold` is all gold that the
  // portal sent to players by mail.
  void ExpectLedgerMatchesTables(int64_t mailedGold);
};

void LedgerTest::ExpectLedgerMatchesTables(int64_t mailedGold) {
  const char* balanceColumns[] = {"gold", "safe_gold", "zirbel"};  // in the order of BalanceKind
  for (int kind = 0; kind < 3; ++kind) {
    EXPECT_EQ(QueryNumberOrZero(std::string("SELECT total(") + balanceColumns[kind] + ") FROM accounts"),
              QueryNumberOrZero("SELECT total(amount) FROM ledger WHERE purse = " + std::to_string(kind)))
        << balanceColumns[kind];
  }
  EXPECT_GE(QueryNumberOrZero("SELECT min(balance) FROM ledger"), 0);
  EXPECT_GT(QueryNumberOrZero("SELECT count(*) FROM receipts"), 10);
  EXPECT_EQ(QueryNumberOrZero("SELECT count(*) FROM receipts WHERE credited = 0"), 0)
      << "a purchase was paid and never credited";
  int64_t bought = 0;
  for (auto receipts = portal.server.database.Query("SELECT product FROM receipts"); receipts.executeStep();) {
    bought += FindProduct(receipts.getColumn(0))->GoldWithBonus();
  }
  EXPECT_EQ(QueryNumberOrZero("SELECT total(amount) FROM ledger WHERE reason = 'shop'"), bought);
  EXPECT_EQ(QueryNumberOrZero("SELECT count(*) FROM ledger WHERE reason LIKE 'mission %'"),
            QueryNumberOrZero("SELECT count(*) FROM claims"));
  EXPECT_EQ(QueryNumberOrZero("SELECT total(amount) FROM ledger WHERE reason = 'gift box'") +
                QueryNumberOrZero("SELECT total(gold) FROM mails WHERE sender = 0"),
            mailedGold);
  EXPECT_GT(QueryNumberOrZero("SELECT count(*) FROM gifts"), 2);
  EXPECT_EQ(QueryNumberOrZero("SELECT total(gold) FROM gifts"),
            QueryNumberOrZero("SELECT -total(amount) FROM ledger WHERE reason = 'gift'"));
  EXPECT_EQ(QueryNumberOrZero("SELECT count(*) FROM gifts"),
            QueryNumberOrZero("SELECT count(*) FROM mails WHERE gold = 980000"))
      << "a gift of a million did not arrive as a mail, minus the fee of 2 %";
  EXPECT_GT(QueryNumberOrZero("SELECT count(*) FROM ledger WHERE reason LIKE '%safe'"), 10);
}

// Two devices of one player claim, buy, give and move gold at random. Connections are lost before, during and after
// replies, and each sign-in on one device signs the other one out. Every change of gold must still be in the ledger.
TEST_F(LedgerTest, EveryCoinIsAccountedFor) {
  std::mt19937 random(7);
  const auto randomBelow = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
  CreateSafePassword("123456");
  const int64_t lan = portal.MakeAccount("Lan");
  Account owner = MinhAccount();
  owner.level = 12;  // high enough to send gifts
  portal.server.accounts.SaveExceptBalances(owner);
  TestClient tablet(*this, "tablet");
  auto signIn = [&](TestClient& player) {
    do {
      player.CloseSocket();
      WaitUntil([&] { return !player.IsConnected(); });
      for (int i = 0; i < 3; ++i) RunFrame();
      player.events.clear();
      player.Connect();
      player.Authenticate(minh, portal.IssueLoginToken(minh));
    } while (player.Login(Common::TIENLEN, "TIENLEN:FREE-1", true).find("login 0") == std::string::npos);
  };
  signIn(tablet);
  // Sends the request and waits for a reply of the last argument's type, or until the connection is lost.
  const auto sendAndWait = [&]<class M>(TestClient& player, const Message& request, const M&) {
    if (randomBelow(4) == 0) {
      portal.DropConnection(DropMoment(randomBelow(3)), WireName<M>());
    }
    bool hasReply = false;
    auto subscription = player.user->AddListener<M>([&](auto&, const auto&) { hasReply = true; });
    player.SendInDefaultMode(request);
    WaitUntil([&] { return hasReply || !player.events.empty(); });
    subscription.end();
    if (!player.events.empty()) signIn(player);
  };
  int giftMails = 0;  // sent by the portal to the player
  for (int i = 0; i < 250; ++i) {
    TestClient& player = randomBelow(3) ? phone : tablet;
    if (!player.events.empty()) signIn(player);
    AdvanceClock(randomBelow(20) ? 31s : 40'000s);  // Now and then, half a day passes.
    switch (randomBelow(9)) {
      case 0: PayFor(1001 + randomBelow(7)); [[fallthrough]];  // one of the seven packs of gold
      case 1: {
        Common::ConsumeRequest request;
        request.set_storetype("GG");
        sendAndWait(player, request, Common::ConsumeReply());
        break;
      }
      case 2: {
        AddMissionProgress(portal.server, minh, MissionGoal(1 + randomBelow(6)), randomBelow(9));
        Common::ClaimMultiPlazioMissionBonusRequest request;
        for (int id : {1, 2, 3, 5, 2, 103, 104, 103}) request.add_ids(id);  // some missions are claimed twice
        sendAndWait(player, request, Common::ClaimMultiPlazioMissionBonusResponse());
        break;
      }
      case 3: sendAndWait(player, Common::FreeGoldToS(), Common::FreeGoldToC()); break;
      case 4: {
        Common::CheckSafeMoneyServicePasswordRequest request;
        request.set_password("123456");
        sendAndWait(player, request, Common::CheckSafeMoneyServicePasswordReply());
        break;
      }
      case 5: {
        Mailboxes(portal.server).SendMail(minh, {.gold = 1'000});
        Common::ReceiveMailItemRequest request;
        ++giftMails;
        const int anyMail = randomBelow(giftMails) + 1;
        for (int id : {anyMail, giftMails, giftMails}) request.add_mail_sids(id);  // some mails are opened twice
        sendAndWait(player, request, Common::ReceiveMailItemReply());
        break;
      }
      case 6: {
        Common::SendGoldGiftRequest request;
        request.set_gift_type(2);  // a large gift, whose amount the sender chooses
        request.set_receiver_id(portal.server.accounts.Find(lan)->plazioId);
        request.set_gift_gold(1'000'000);
        sendAndWait(player, request, Common::SendGoldGiftReply());
        break;
      }
      default: {
        Common::UpdateSafeMoneyRequest request;
        request.set_safe_type(randomBelow(2));
        request.set_change_money(randomBelow(5'000'000));
        sendAndWait(player, request, Common::UpdateSafeMoneyReply());
      }
    }
  }
  signIn(phone);
  DeliverPurchases();
  portal.Errors().clear();  // a device sent something after it was signed out
  ExpectLedgerMatchesTables(giftMails * 1'000);
}

}  // namespace
}  // namespace plazio
