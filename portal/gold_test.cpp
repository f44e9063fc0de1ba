#include "portal/gold.h"

#include <boost/json.hpp>

#include "portal/calendar.h"
#include "portal/mail.h"
#include "portal/sdk.h"
#include "portal/testing.h"
#include "protocol/PlazioUnifiedProto.pb.h"

namespace plazio {
namespace {

constexpr Seconds videoPause = 61s;  // The portal counts at most one video per minute.

using ResultCodeName = std::string;  // such as "RetOk"

struct GoldTest : PortalTest {
  GoldTest() { phone.ConnectAndLogin(minh); }
  int64_t minh = portal.MakeAccount("Minh");
  TestClient phone{*this, "phone"};

  Account MinhAccount() { return *portal.server.accounts.Find(minh); }
  int64_t QueryNumberOrZero(const std::string& sql) { return portal.server.database.QueryNumberOrZero(sql); }

  // ---- the shop
  // Product ids.
  static constexpr int goldPack = 1002, packFor10Zirbel = 1101, packFor50Zirbel = 1102, packByTextMessage = 1201,
                       silverSafe = 2001, premiumSafe = 2002, goldJar = 3001, unknownProduct = 9999;
  static constexpr const char *phoneStore = "GG", *storePaidInZirbel = "Varnok";
  // Pays for the product in the store. Returns 0 or an SdkErrorCode. DeliverPurchases then gives the product to the
  // player.
  int PayFor(int64_t product, const std::string& store = phoneStore) {
    const HttpResponse response =
        SendHttpRequest("POST", "/sdk/purchase",
                        serialize(boost::json::object{
                            {"accessToken", portal.IssueLoginToken(minh)}, {"store", store}, {"itemSeq", product}}));
    const auto reply = boost::json::parse(response.body);
    return reply.at("error").is_null() ? 0 : reply.at("error").at("code").to_number<int>();
  }
  void DeliverPurchases(const std::string& store = phoneStore) {
    Common::ConsumeRequest request;
    request.set_storetype(store);
    EXPECT_EQ(phone.Ask<Common::ConsumeReply>(request).res(), Common::ConsumeReply::SUCCESS);
  }
  // Pays for a product by text message, as the app does. Returns the response.
  std::string SendTextMessage(const std::string& text) {
    const boost::json::object request{{"accessToken", portal.IssueLoginToken(minh)}, {"text", text}};
    return SendHttpRequest("POST", "/sdk/message", serialize(request)).body;
  }

  // ---- the safe
  // `Request` decides whether the password is created or checked.
  template <class Reply, class Request>
  ResultCodeName SendSafePassword(TestClient& player, const std::string& password) {
    Request request;
    request.set_password(password);
    return PascalCaseEnumName(player.Ask<Reply>(request).ret_code());
  }
  ResultCodeName CreateSafePassword(const std::string& password) {
    return SendSafePassword<Common::CreateSafeMoneyServicePasswordReply, Common::CreateSafeMoneyServicePasswordRequest>(
        phone, password);
  }
  ResultCodeName UnlockSafe(TestClient& player, const std::string& password) {
    return SendSafePassword<Common::CheckSafeMoneyServicePasswordReply, Common::CheckSafeMoneyServicePasswordRequest>(
        player, password);
  }
  static constexpr int intoSafe = 0, outOfSafe = 1;  // protocol values
  ResultCodeName MoveSafeGold(TestClient& player, int64_t gold, int direction) {
    Common::UpdateSafeMoneyRequest request;
    request.set_safe_type(direction);
    request.set_change_money(gold);
    return PascalCaseEnumName(player.Ask<Common::UpdateSafeMoneyReply>(request).ret_code());
  }
  ResultCodeName DepositInSafe(TestClient& player, int64_t gold) { return MoveSafeGold(player, gold, intoSafe); }
  ResultCodeName WithdrawFromSafe(int64_t gold) { return MoveSafeGold(phone, gold, outOfSafe); }
  ResultCodeName ChangeSafePassword(const std::string& current, const std::string& next, const std::string& nextAgain) {
    Common::UpdateSafeMoneyPasswordRequest request;
    request.set_currentpassword(current);
    request.set_newpassword(next);
    request.set_newpassword_check(nextAgain);
    return PascalCaseEnumName(phone.Ask<Common::UpdateSafeMoneyPasswordReply>(request).ret_code());
  }
  void SaveEmailAddress() {
    const std::string token = portal.server.accounts.IssueToken(minh, Accounts::TokenKind::WebApi);
    SendHttpRequest("POST", "/page/profile", "email=minh%40mail.vn", FetchProfileCookieHeader(token));
  }

  std::string lastEmail;  // the address, then the text
  ResultCodeName RequestNewSafePassword() {
    portal.server.options.sendEmail = [this](const std::string& address, const std::string& text) {
      lastEmail = address + text;
    };
    Common::FindSafeMoneyPasswordRequest request;
    request.set_plazio_id(PlazioIdOf(minh));
    request.set_email("Minh@mail.vn");  // as in SaveEmailAddress, but upper case makes no difference
    return PascalCaseEnumName(phone.Ask<Common::FindSafeMoneyPasswordReply>(request).ret_code());
  }

  // ---- rewards
  Common::ConsumeGachaReply WatchVideo() { return phone.Ask<Common::ConsumeGachaReply>(Common::ConsumeGachaRequest()); }
  Common::ClaimPlazioMissionBonusResponse ClaimMission(int id) {
    Common::ClaimPlazioMissionBonusRequest request;
    request.set_id(id);
    return phone.Ask<Common::ClaimPlazioMissionBonusResponse>(request);
  }
};

// ---- the safe ----------------------------------------------------------------------------------------
TEST_F(GoldTest, ASafeCanBeUsedOnlyWithAPassword) {
  EXPECT_EQ(DepositInSafe(phone, 1000), "RetFail");
  EXPECT_EQ(CreateSafePassword("1234567"), "Fail") << "a password that is too long for the app's field was accepted";
  EXPECT_EQ(CreateSafePassword("123456"), "Success");
  EXPECT_EQ(CreateSafePassword("654321"), "Fail") << "the existing password was replaced";
  EXPECT_EQ(DepositInSafe(phone, 1000), "RetOk");
}

TEST_F(GoldTest, TheSafeNeedsItsPasswordAfterEachAppStart) {
  CreateSafePassword("123456");
  TestClient tablet(*this, "tablet");
  tablet.ConnectAndAuthenticate(minh);
  EXPECT_EQ(tablet.Login(/*endOtherSession=*/true), "login RetOk");
  EXPECT_EQ(DepositInSafe(tablet, 1000), "RetFail") << "another run of the app opened the safe without the password";
  EXPECT_EQ(UnlockSafe(tablet, "123456"), "Success");
  EXPECT_EQ(DepositInSafe(tablet, 1000), "RetOk");
}

TEST_F(GoldTest, OnlyGoldThatThePlayerHasCanBeDeposited) {
  CreateSafePassword("123456");
  EXPECT_EQ(DepositInSafe(phone, welcomeGold + 1), "RetNotEnough");
  EXPECT_EQ(DepositInSafe(phone, 0), "RetFail");
  EXPECT_EQ(DepositInSafe(phone, -5), "RetFail");
  EXPECT_EQ(DepositInSafe(phone, welcomeGold), "RetOk");
}

TEST_F(GoldTest, MovingGoldToOrFromTheFreeSafeCosts2Percent) {
  portal.SetGoldSilently(minh, 1'000'000);
  CreateSafePassword("123456");
  EXPECT_EQ(DepositInSafe(phone, 100'000), "RetOk");
  EXPECT_EQ(MinhAccount().gold, 900'000);
  EXPECT_EQ(MinhAccount().safeGold, 98'000);
  EXPECT_EQ(WithdrawFromSafe(98'000), "RetOk");
  EXPECT_EQ(MinhAccount().gold, 900'000 + 96'040);
}

TEST_F(GoldTest, ChangingTheSafePasswordNeedsTheCurrentOne) {
  CreateSafePassword("123456");
  EXPECT_EQ(ChangeSafePassword("123456", "111111", "222222"), "RetNewPasswordDiff");
  EXPECT_EQ(ChangeSafePassword("123456", "123456", "123456"), "RetNewPasswordSame");
  EXPECT_EQ(ChangeSafePassword("000000", "111111", "111111"), "RetPasswordWrong");
  EXPECT_EQ(ChangeSafePassword("123456", "111111", "111111"), "RetOk");
  EXPECT_EQ(UnlockSafe(phone, "111111"), "Success");
}

TEST_F(GoldTest, FiveWrongPasswordsLockTheSafe) {
  CreateSafePassword("123456");
  for (int i = 0; i < 5; ++i) EXPECT_EQ(UnlockSafe(phone, "00000" + std::to_string(i)), "Fail");
  EXPECT_EQ(UnlockSafe(phone, "123456"), "Fail");
  constexpr Seconds safeLockTime = 600s;
  AdvanceClock(safeLockTime + 1s);
  EXPECT_EQ(UnlockSafe(phone, "123456"), "Success");
}

TEST_F(GoldTest, SafePasswordsAreStoredAsHashes) {
  CreateSafePassword("123456");
  EXPECT_EQ(QueryNumberOrZero("SELECT count(*) FROM safes WHERE password != ''"), 1);
  EXPECT_EQ(QueryNumberOrZero("SELECT count(*) FROM safes WHERE password LIKE '%123456%'"), 0);
}

TEST_F(GoldTest, AForgottenSafePasswordIsReplacedByEmail) {
  CreateSafePassword("123456");
  EXPECT_EQ(RequestNewSafePassword(), "RetEmailAddressError");
  SaveEmailAddress();
  EXPECT_EQ(RequestNewSafePassword(), "RetOk");
  ASSERT_TRUE(lastEmail.starts_with("minh@mail.vn")) << lastEmail;
  EXPECT_EQ(UnlockSafe(phone, lastEmail.substr(lastEmail.size() - 6)), "Success")
      << "the password at the end of the email does not open the safe";
}

TEST_F(GoldTest, WrongAttemptsWithAForgottenSafePasswordDoNotCountForTheNewOne) {
  CreateSafePassword("123456");
  SaveEmailAddress();
  for (int i = 0; i < 4; ++i) UnlockSafe(phone, "wrong");  // a fifth attempt would lock the safe
  EXPECT_EQ(RequestNewSafePassword(), "RetOk");
  UnlockSafe(phone, "wrong");
  EXPECT_EQ(UnlockSafe(phone, lastEmail.substr(lastEmail.size() - 6)), "Success") << "one typing error locked the safe";
}

// The app reminds players who gave neither an email address nor a phone number.
TEST_F(GoldTest, TheAppLearnsWhetherThePlayerGaveAnEmailAddress) {
  const auto getUserInfo = [&] { return phone.Ask<Common::UserInfoReply>(Common::UserInfoRequest()).user_info(); };
  EXPECT_EQ(getUserInfo().email_verified(), "N");
  SaveEmailAddress();
  EXPECT_EQ(getUserInfo().email_verified(), "Y");
  EXPECT_EQ(getUserInfo().phone_verified(), "N");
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
  AdvanceClock(31 * 24h);  // A tier lasts 30 days.
  DeliverAllMessages();
  EXPECT_FALSE(expired) << "a player at a table was interrupted";
  location.state = Common::LocationInfo::LOCATION_CHANNEL;
  AdvanceClock(61s);  // The portal checks all safes once a minute.
  EXPECT_TRUE(WaitUntil([&] { return expired.has_value(); }));
  EXPECT_EQ(expired->withdraw_gold(), 49'500'000)
      << "the player did not get back the deposit minus the silver tier's fee of 1 %";
  EXPECT_EQ(expired->pre_safe_type(), Common::SafeMoneyInfo::SILVER);
  EXPECT_EQ(MinhAccount().safeGold, 0);
  EXPECT_EQ(DepositInSafe(phone, 21'000'000), "RetMaxGoldBalanceAllow")
      << "the safe kept the limits of the silver tier";
}

TEST_F(GoldTest, TheFreeSafeCostsOnePercentAMonthForAYearAtMost) {
  CreateSafePassword("123456");
  portal.SetGoldSilently(minh, 10'000'000);
  EXPECT_EQ(DepositInSafe(phone, 10'000'000), "RetOk");
  const int64_t goldInSafe = MinhAccount().safeGold;
  std::optional<Common::NoticeSafeMoneyUpdateToC> charged;
  phone.user->AddListener<Common::NoticeSafeMoneyUpdateToC>([&](auto&, auto notice) { charged = notice; });
  constexpr Seconds month = 30 * 24h;
  AdvanceClock(14 * month);
  EXPECT_TRUE(WaitUntil([&] { return charged.has_value(); }));
  EXPECT_EQ(charged->maintain_fee_charge_times(), 12);
  EXPECT_EQ(charged->maintain_fee_gold(), goldInSafe - MinhAccount().safeGold);
  EXPECT_NEAR(double(MinhAccount().safeGold) / double(goldInSafe), std::pow(0.99, 12), 0.001);
}

TEST_F(GoldTest, ASmallerSafeTierDoesNotShortenALargerOne) {
  // All safes are paid before any is delivered, because the owner of a premium safe can't buy a silver one.
  for (int item : {premiumSafe, premiumSafe, premiumSafe, silverSafe}) EXPECT_EQ(PayFor(item), 0);
  DeliverPurchases();
  EXPECT_EQ(SafeTierOf(portal.server, minh), Common::SafeMoneyInfo::PREMIUM);
  EXPECT_EQ(QueryNumberOrZero("SELECT until FROM safes"), UnixMilliseconds(portal.server) + 3 * 30 * dayMilliseconds);
  EXPECT_EQ(PayFor(silverSafe), SdkErrorCode::ItemNotAvailable)
      << "a smaller tier was sold to the owner of a larger one";
}

// ---- the shop ----------------------------------------------------------------------------------------
TEST_F(GoldTest, AnUnknownOrUnaffordableProductIsNotSold) {
  EXPECT_EQ(PayFor(unknownProduct), SdkErrorCode::ItemNotAvailable);
  EXPECT_EQ(PayFor(packFor10Zirbel, storePaidInZirbel), SdkErrorCode::NotEnoughZirbel);
}

TEST_F(GoldTest, AStoreDeliversOnlyItsOwnProducts) {
  EXPECT_EQ(PayFor(goldPack), 0);
  DeliverPurchases(storePaidInZirbel);
  EXPECT_EQ(MinhAccount().gold, welcomeGold) << "a purchase of another store was delivered";
  DeliverPurchases();
  EXPECT_EQ(MinhAccount().gold, welcomeGold + FindProduct(goldPack)->GoldWithBonus());
}

TEST_F(GoldTest, APurchaseIsCreditedOnceEvenAfterALostReply) {
  EXPECT_EQ(PayFor(goldPack), 0);
  portal.DropConnectionBeforeSending("ConsumeReply");
  Common::ConsumeRequest request;
  request.set_storetype(phoneStore);
  phone.user->Request(request);
  phone.ExpectNextEvent("lost");
  const int64_t goldAfterPurchase = welcomeGold + FindProduct(goldPack)->GoldWithBonus();
  EXPECT_EQ(MinhAccount().gold, goldAfterPurchase);
  phone.pendingSessionEvents.clear();
  phone.ConnectAndLogin(minh);
  DeliverPurchases();
  EXPECT_EQ(MinhAccount().gold, goldAfterPurchase) << "the purchase was credited twice";
}

// A valid message contains the product's id twice, then the player.
TEST_F(GoldTest, ATextMessageMustNameAProductAndItsSender) {
  const std::string sender = " Korvex." + PlazioIdOf(minh), refused = std::to_string(SdkErrorCode::ItemNotAvailable);
  for (const std::string& text : {
           "DT 1001 1001" + sender,                // not sold by text message
           "DT 1201 1202" + sender,                // two products
           "1201" + sender,                        // the id only once
           sender,                                 // no product
           std::string("DT 1201 1201 Korvex.G1"),  // an unknown player
       }) {
    EXPECT_NE(SendTextMessage(text).find(refused), std::string::npos) << text;
  }
  EXPECT_EQ(MinhAccount().gold, welcomeGold);
}

TEST_F(GoldTest, ATextMessageBuysTheProductThatItNames) {
  int64_t shownGold = 0;
  phone.user->AddListener<Common::UserCurrencyInfoReply>(
      [&](auto&, const auto& message) { shownGold = message.user_currency_info().game_money(); });
  const int64_t boughtGold = FindProduct(packByTextMessage)->GoldWithBonus();
  EXPECT_EQ(SendTextMessage("DT 1201 1201 Korvex." + PlazioIdOf(minh)), R"({"error":null})");
  EXPECT_TRUE(WaitUntil([&] { return shownGold == welcomeGold + boughtGold; }))
      << "the app did not get the new balance";
  EXPECT_EQ(QueryNumberOrZero("SELECT total(amount) FROM ledger WHERE reason = 'shop'"), boughtGold);
  DeliverPurchases("SMS");
  EXPECT_EQ(MinhAccount().gold, welcomeGold + boughtGold) << "the product was delivered twice";
}

TEST_F(GoldTest, OnlyAFullGoldJarCanBeBought) {
  portal.SetGoldSilently(minh, 5'000'000);
  EXPECT_EQ(PayFor(goldJar), SdkErrorCode::ItemNotAvailable);
  // The jar collects what the player loses at tables. It is full at four million.
  EXPECT_TRUE(portal.server.accounts.TransferFunds("hand TIENLEN", {{minh, -4'000'000}, {houseAccount, 4'000'000}}));
  EXPECT_EQ(PayFor(goldJar), 0);
  EXPECT_EQ(PayFor(goldJar), SdkErrorCode::ItemNotAvailable) << "the jar was sold twice";
  DeliverPurchases();
  EXPECT_EQ(MinhAccount().gold, 5'000'000);
}

struct TopUpCardTest : GoldTest {
  TopUpCardTest() { portal.MakeTopUpCard("GATECARD", "42", "secret", zirbelOnCard); }
  ResultCodeName RedeemCard(const char* code) {
    Common::ChargeZirbelRequest card;
    card.set_card_type("GATECARD");
    card.set_card_serial("42");
    card.set_card_pin_code(code);
    return PascalCaseEnumName(phone.Ask<Common::ChargeZirbelReply>(card).res());
  }
  static constexpr int64_t zirbelOnCard = 50;
};

TEST_F(TopUpCardTest, ATopUpCardWorksOnce) {
  EXPECT_EQ(RedeemCard("wrong"), "WrongNumber");
  EXPECT_EQ(RedeemCard("secret"), "Success");
  EXPECT_EQ(MinhAccount().zirbel, zirbelOnCard);
  EXPECT_EQ(RedeemCard("secret"), "ConsumedNumber");
}

TEST_F(TopUpCardTest, FiveWrongCodesBlockThePlayer) {
  for (int i = 0; i < 5; ++i) EXPECT_EQ(RedeemCard("wrong"), "WrongNumber");
  EXPECT_EQ(RedeemCard("secret"), "Error");
  SetServerDateBackOneDay();  // now the block would last a day longer, so the server has to ignore it
  EXPECT_EQ(RedeemCard("secret"), "Success") << "the block continued after the clock was set back";
}

TEST_F(TopUpCardTest, AUsedCardDoesNotResetTheWrongCodes) {
  RedeemCard("secret");
  for (int i = 0; i < 4; ++i) RedeemCard("wrong");
  EXPECT_EQ(RedeemCard("secret"), "ConsumedNumber");
  EXPECT_EQ(RedeemCard("wrong"), "WrongNumber");
  EXPECT_EQ(RedeemCard("wrong"), "Error") << "the player can try other codes without end";
}

TEST_F(TopUpCardTest, ZirbelBuysGold) {
  RedeemCard("secret");
  EXPECT_EQ(PayFor(packFor50Zirbel, storePaidInZirbel), 0);
  DeliverPurchases(storePaidInZirbel);
  EXPECT_EQ(MinhAccount().gold, welcomeGold + FindProduct(packFor50Zirbel)->GoldWithBonus());
  EXPECT_EQ(MinhAccount().zirbel, 0);
}

// ---- rewards -----------------------------------------------------------------------------------------
constexpr int64_t firstLoginBonus = 10'000, freeGold = 10'000;

// The daily mission asks for 5 won hands. The levels of the long-term mission ask for 10 and 100 won hands in total.
constexpr int dailyMission = 2, longTermMission = 103, unknownMission = 77;

TEST_F(GoldTest, AMissionPaysOnceForEachLevel) {
  EXPECT_EQ(ClaimMission(dailyMission).result(), Common::RET_NOT_COMPLETED);
  EXPECT_EQ(ClaimMission(unknownMission).result(), Common::RET_MISSION_INVALID);
  AddMissionProgress(portal.server, minh, MissionGoal::WinAnyGame, /*times=*/12);
  EXPECT_EQ(ClaimMission(dailyMission).result(), Common::RET_OK);
  EXPECT_EQ(ClaimMission(dailyMission).result(), Common::RET_ALREADY_CLAIMED);
  const auto firstLevel = ClaimMission(longTermMission);
  EXPECT_EQ(firstLevel.next_mission().id(), longTermMission);
  EXPECT_EQ(firstLevel.next_mission().requirement_value(), 100);
  EXPECT_EQ(firstLevel.next_mission().progress(), 12);
  EXPECT_EQ(firstLevel.currency_info().user_currency_info().game_money(), welcomeGold + 100'000)
      << "the two rewards of 50,000 were not both paid";
}

TEST_F(GoldTest, FortyLostHandsRaiseANewPlayerToLevelFive) {
  constexpr int levelMission = 102;  // its first level asks for the player's level 5
  for (int i = 0; i < 40; ++i) {
    UpdateLevelAndMissions(portal.server, minh, Common::ChannelInfo::CHANNEL_FREE, /*isWin=*/false);
  }
  EXPECT_EQ(ClaimMission(levelMission).result(), Common::RET_OK);
}

TEST_F(GoldTest, ADailyMissionStartsAgainTheNextDay) {
  AddMissionProgress(portal.server, minh, MissionGoal::WinAnyGame, /*times=*/12);
  for (int mission : {dailyMission, longTermMission}) EXPECT_EQ(ClaimMission(mission).result(), Common::RET_OK);
  AdvanceClock(24h);
  EXPECT_EQ(ClaimMission(dailyMission).result(), Common::RET_NOT_COMPLETED);
  EXPECT_EQ(ClaimMission(longTermMission).result(), Common::RET_NOT_COMPLETED)
      << "the first level was paid again the next day";
}

// Records what the lobby shows.
struct LobbyDataTest : GoldTest {
  LobbyDataTest() {
    phone.user->AddListener<Common::GetCompletePlazioMissionCountResponse>([this](auto&, const auto& count) {
      claimableDailyMissions = count.completed_daily_missions();
      claimableLongTermMissions = count.completed_legacy_missions();
    });
    phone.user->AddListener<Common::FreeGoldInfoReply>(
        [this](auto&, const auto& info) { freeGoldLeft = info.remain_count(); });
    phone.user->AddListener<Common::EventInfoReply>(
        [this](auto&, const auto& gifts) { sentGifts = gifts.event_info().ival1(); });
    phone.user->AddListener<Common::GoldBoxInfoReply>([this](auto&, const auto& jar) { jarGold = jar.gold(); });
  }
  void CompleteVideoMission() {  // the mission asks for two videos
    for (int i = 0; i < 2; ++i) {
      WatchVideo();
      AdvanceClock(videoPause);
    }
    EXPECT_TRUE(WaitUntil([this] { return claimableDailyMissions == 1; }));
  }
  int claimableDailyMissions = 0, claimableLongTermMissions = 0;
  std::optional<int> freeGoldLeft;  // how often the player can still claim free gold today
  std::optional<int> sentGifts;     // today
  int64_t jarGold = 0;
};

TEST_F(LobbyDataTest, TheLobbyIsUpdatedWhenThePlayerLeavesATable) {
  Location& location = portal.server.FindSession(minh)->location;
  location.state = Common::LocationInfo::LOCATION_GAME;
  // A daily mission is to play three hands.
  for (int i = 0; i < 3; ++i) {
    UpdateLevelAndMissions(portal.server, minh, Common::ChannelInfo::CHANNEL_FREE, /*isWin=*/false);
  }
  EXPECT_TRUE(portal.server.accounts.TransferFunds("hand TIENLEN", {{minh, -5'000}, {houseAccount, 5'000}}));
  location.state = Common::LocationInfo::LOCATION_CHANNEL;
  phone.Ask<Common::UserInfoReply>(Common::UserInfoRequest());  // The lobby sends this when it opens.
  EXPECT_TRUE(WaitUntil([&] { return claimableDailyMissions == 1; }));
  EXPECT_TRUE(WaitUntil([&] { return jarGold == 5'000; }));
}

TEST_F(LobbyDataTest, TheLobbyShowsACompletedMissionAtOnce) {
  CompleteVideoMission();
  EXPECT_TRUE(portal.server.accounts.TransferFunds("dice", {{minh, 1'000'000}, {houseAccount, -1'000'000}}));
  EXPECT_TRUE(WaitUntil([&] { return claimableLongTermMissions == 1; }))
      << "the mission for owning a million gold was not completed";
}

TEST_F(LobbyDataTest, TheLobbyShowsTheNewDayAtMidnight) {
  CompleteVideoMission();
  phone.Ask<Common::FreeGoldToC>(Common::FreeGoldToS());
  AdvanceClock(24h);
  EXPECT_TRUE(WaitUntil([&] { return claimableDailyMissions == 0; }));
  constexpr int maxFreeGoldClaimsPerDay = 3;
  EXPECT_TRUE(WaitUntil([&] { return freeGoldLeft == maxFreeGoldClaimsPerDay; }));
  EXPECT_TRUE(WaitUntil([&] { return sentGifts == 0; }));
}

TEST_F(GoldTest, FreeGoldCannotBeClaimedTooSoon) {
  const auto claim = [&] { return phone.Ask<Common::FreeGoldToC>(Common::FreeGoldToS()).ret_code(); };
  constexpr int granted = 0, tooEarly = 3;
  EXPECT_EQ(claim(), granted);
  EXPECT_EQ(claim(), tooEarly);
  EXPECT_EQ(MinhAccount().gold, welcomeGold + freeGold);
}

TEST_F(GoldTest, AtMostOneVideoPerMinuteCounts) {
  EXPECT_EQ(WatchVideo().currentview(), 1);
  EXPECT_EQ(WatchVideo().currentview(), 1);
  AdvanceClock(videoPause);
  EXPECT_EQ(WatchVideo().currentview(), 2);
}

TEST_F(GoldTest, TheThirdVideoPaysARewardByMail) {
  for (int i = 0; i < 2; ++i) {
    WatchVideo();
    AdvanceClock(videoPause);
  }
  const auto rewarded = WatchVideo();
  EXPECT_EQ(rewarded.currentview(), rewarded.viewrequire());
  EXPECT_EQ(rewarded.goldreward(), 5'000);
  Common::MailBoxRequest giftsRequest;
  giftsRequest.set_mail_box_type(Mailboxes::Gifts);
  const auto box = phone.Ask<Common::MailBoxReply>(giftsRequest);
  ASSERT_EQ(box.mail_infos_size(), 1);
  EXPECT_EQ(box.mail_infos(0).item_info().quantity(), 5'000);
  EXPECT_EQ(MinhAccount().gold, welcomeGold) << "the reward was paid before the player opened the mail";
}

struct LoginBonusTest : GoldTest {
  LoginBonusTest() {
    portal.server.options.hasDailyGoldAndPopups = true;
    phone.user->AddListener<Common::EventLoginBonusNoti>([this](auto&, auto notice) { notices.push_back(notice); });
  }
  Common::EventLoginBonusNoti EnterApp() {
    const size_t before = notices.size();
    phone.Ask<Common::EnterAppRes>(Common::EnterAppReq());
    EXPECT_TRUE(WaitUntil([&] { return notices.size() > before; }));
    return notices.back();
  }
  std::vector<Common::EventLoginBonusNoti> notices;
};

// `is_received` says whether the day's bonus was already paid before the player entered the app.
TEST_F(LoginBonusTest, TheLoginBonusIsPaidOncePerDay) {
  EXPECT_TRUE(EnterApp().show_popup());
  EXPECT_TRUE(EnterApp().is_received());
  EXPECT_EQ(MinhAccount().gold, welcomeGold + firstLoginBonus);
  AdvanceClock(24h);
  EXPECT_FALSE(EnterApp().is_received());
  SetServerDateBackOneDay();
  EXPECT_TRUE(EnterApp().is_received()) << "the first day's bonus was paid again after the clock was corrected";
}

TEST_F(LoginBonusTest, AMissedDayDoesNotRestartTheLoginBonuses) {
  EnterApp();
  AdvanceClock(3 * 24h);
  EXPECT_EQ(EnterApp().last_login_day(), 2);
}

TEST_F(LoginBonusTest, APhoneThatWasPausedAtMidnightGetsTheNewBonus) {
  EnterApp();
  AdvanceClock(24h);
  phone.Ask<Common::UserInfoReply>(Common::UserInfoRequest());  // The lobby sends this when the app continues.
  EXPECT_TRUE(WaitUntil([&] { return notices.back().last_login_day() == 2; }));
}

TEST_F(GoldTest, DaysPassWhileTheMachineIsSuspended) {
  const auto getLoginDay = [&] {
    return phone.Ask<Common::EventLoginBonusNoti>(Common::GetEventLoginBonusInfoReq()).last_login_day();
  };
  const int firstDay = getLoginDay();
  int freeGoldUpdates = 0;
  phone.user->AddListener<Common::FreeGoldInfoReply>([&](auto&, const auto&) { ++freeGoldUpdates; });
  const double suspendedSeconds = MachineSuspendedSeconds() + 24 * 3600;
  portal.server.options.machineSuspendedSeconds = [=] { return suspendedSeconds; };
  AdvanceClock(61s);  // The portal notices a new day within a minute.
  EXPECT_TRUE(WaitUntil([&] { return freeGoldUpdates > 0; })) << "the lobby did not get the new day's free gold";
  EXPECT_EQ(getLoginDay(), firstDay + 1);
}

TEST_F(GoldTest, PastDaysShowTheBonusThatWasPaid) {
  const auto login = [&] { return phone.Ask<Common::EventLoginBonusNoti>(Common::GetEventLoginBonusInfoReq()); };
  login();
  AddVipPointsAndRewards(portal.server, minh, 1'000);  // VIP level 1, which adds 50,000 to each login bonus
  AdvanceClock(24h);
  const auto days = login();
  EXPECT_EQ(std::vector<int64_t>(days.rewards().begin(), days.rewards().begin() + 3),
            (std::vector<int64_t>{firstLoginBonus, 20'000 + 50'000, 30'000 + 50'000}))
      << "the VIP bonus is missing, or was added to a day before the VIP level";
}

TEST_F(GoldTest, AVipLevelReachedWhileDisconnectedIsAnnouncedLater) {
  portal.Disconnect(minh);
  phone.ExpectNextEvent("lost");
  AddVipPointsAndRewards(portal.server, minh, 1'000);  // VIP level 1
  RunFrame();  // the portal announces new levels now, but only to connected players
  int announcedLevel = 0;
  phone.user->AddListener<Common::UpGradeVipReply>(
      [&](auto&, const auto& notice) { announcedLevel = notice.new_vip_level(); });
  phone.ConnectAndAuthenticate(minh);
  phone.Login(/*endOtherSession=*/true);
  phone.Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  EXPECT_TRUE(WaitUntil([&] { return announcedLevel == 1; }));
}

TEST_F(GoldTest, EveryRewardForInvitedFriendsIsPaid) {
  Common::FacebookFriendInvitationCompleteRequest invited;
  invited.set_invitation_count(50);  // enough for every reward
  phone.Ask<Common::FacebookFriendInvitationCompleteReply>(invited);
  const auto rewards =
      phone.Ask<Common::EnterFacebookFriendInvitationReply>(Common::EnterFacebookFriendInvitationRequest());
  ASSERT_GT(rewards.info().state_size(), 0);
  for (auto& reward : rewards.info().state()) {
    Common::RecvFacebookFriendInvitationRewardRequest claim;
    claim.set_invitation_count(reward.invitation_count());
    EXPECT_EQ(phone.Ask<Common::RecvFacebookFriendInvitationRewardReply>(claim).result(),
              Common::RecvFacebookFriendInvitationRewardReply::SUCCESS)
        << reward.invitation_count();
  }
  EXPECT_EQ(MinhAccount().gold, welcomeGold + rewards.info().daily_max_gold_reward());
}

TEST_F(GoldTest, TheBalanceIncludesTheLoginBonusAtOnce) {
  int64_t shownGold = 0;
  phone.user->AddListener<Common::UserCurrencyInfoReply>(
      [&](auto&, const auto& message) { shownGold = message.user_currency_info().game_money(); });
  phone.Ask<Common::EventLoginBonusNoti>(Common::GetEventLoginBonusInfoReq());
  EXPECT_EQ(shownGold, welcomeGold + firstLoginBonus);
}

// ---- the ledger --------------------------------------------------------------------------------------
struct LedgerTest : GoldTest {
  LedgerTest() {
    CreateSafePassword("123456");
    ChangeAccountExceptBalances(minh, [](Account& player) { player.level = 12; });  // high enough to send gifts
    SignInAgain(tablet);
  }
  int RandomBelow(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }
  // Signs in on a new connection, which signs the player's other device out.
  void SignInAgain(TestClient& player);
  // Sends the request and waits for the reply. Sometimes, the portal drops the connection when it replies. The player
  // then signs in again.
  template <class Reply> void AskAndMayDisconnect(TestClient& player, const Message& request);
  void SendRandomRequest(TestClient& player);
  // Compares the ledger with the balances, purchases, missions, gifts and mails.
  void ExpectLedgerMatchesTables();

  std::mt19937 random{7};
  int64_t lan = portal.MakeAccount("Lan");
  TestClient tablet{*this, "tablet"};
  static constexpr int64_t goldPerGiftMail = 1'000;
  int giftMails = 0;  // sent by the portal to the player
};

void LedgerTest::SignInAgain(TestClient& player) {
  do {
    player.CloseSocket();
    WaitUntil([&] { return !player.IsConnected(); });
    for (int i = 0; i < 3; ++i) RunFrame();  // receives the last events of the old connection
    player.pendingSessionEvents.clear();
    player.ConnectAndAuthenticate(minh);
  } while (player.Login(/*endOtherSession=*/true) != "login RetOk");
}

template <class Reply> void LedgerTest::AskAndMayDisconnect(TestClient& player, const Message& request) {
  if (RandomBelow(4) == 0) portal.DropConnection(DropMoment(RandomBelow(3)), WireName<Reply>());
  bool hasReply = false;
  const engine::ScopedSubscription subscription =
      player.user->AddListener<Reply>([&](auto&, const auto&) { hasReply = true; });
  player.SendAsAppDoes(request);
  WaitUntil([&] { return hasReply || !player.pendingSessionEvents.empty(); });
  if (!player.pendingSessionEvents.empty()) SignInAgain(player);
}

void LedgerTest::SendRandomRequest(TestClient& player) {
  switch (RandomBelow(9)) {
    case 0: PayFor(1001 + RandomBelow(7)); [[fallthrough]];  // one of the seven packs of gold
    case 1: {
      Common::ConsumeRequest request;
      request.set_storetype(phoneStore);
      return AskAndMayDisconnect<Common::ConsumeReply>(player, request);
    }
    case 2: {
      AddMissionProgress(portal.server, minh, MissionGoal(1 + RandomBelow(6)), /*times=*/RandomBelow(9));
      Common::ClaimMultiPlazioMissionBonusRequest request;
      for (int id : {1, 2, 3, 5, 2, 103, 104, 103}) request.add_ids(id);  // some missions are claimed twice
      return AskAndMayDisconnect<Common::ClaimMultiPlazioMissionBonusResponse>(player, request);
    }
    case 3: return AskAndMayDisconnect<Common::FreeGoldToC>(player, Common::FreeGoldToS());
    case 4: {
      Common::CheckSafeMoneyServicePasswordRequest request;
      request.set_password("123456");
      return AskAndMayDisconnect<Common::CheckSafeMoneyServicePasswordReply>(player, request);
    }
    case 5: {
      Mailboxes(portal.server).SendMail(minh, {.gold = goldPerGiftMail});
      ++giftMails;
      const int newestMail = static_cast<int>(QueryNumberOrZero("SELECT max(id) FROM mails"));
      const int anyMail = RandomBelow(newestMail) + 1;  // may be a mail to Lan, or one whose gift was already taken
      Common::ReceiveMailItemRequest request;
      for (int id : {anyMail, newestMail, newestMail}) request.add_mail_sids(id);  // one gift is requested twice
      return AskAndMayDisconnect<Common::ReceiveMailItemReply>(player, request);
    }
    case 6: {
      Common::SendGoldGiftRequest request;
      request.set_gift_type(2);  // a large gift, whose amount the sender chooses
      request.set_receiver_id(PlazioIdOf(lan));
      request.set_gift_gold(1'000'000);
      return AskAndMayDisconnect<Common::SendGoldGiftReply>(player, request);
    }
    default: {
      Common::UpdateSafeMoneyRequest request;
      request.set_safe_type(RandomBelow(2));  // intoSafe or outOfSafe
      request.set_change_money(RandomBelow(5'000'000));
      AskAndMayDisconnect<Common::UpdateSafeMoneyReply>(player, request);
    }
  }
}

void LedgerTest::ExpectLedgerMatchesTables() {
  // The ledger's `purse` is the number of the BalanceKind.
  const char* columnsByBalanceKind[] = {"gold", "safe_gold", "zirbel"};
  for (int kind = 0; kind < 3; ++kind) {
    EXPECT_EQ(QueryNumberOrZero(std::string("SELECT total(") + columnsByBalanceKind[kind] + ") FROM accounts"),
              QueryNumberOrZero("SELECT total(amount) FROM ledger WHERE purse = " + std::to_string(kind)))
        << columnsByBalanceKind[kind];
  }
  EXPECT_GE(QueryNumberOrZero("SELECT min(balance) FROM ledger"), 0);
  // The minimum counts here and below ensure that the random requests changed enough to compare.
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
            giftMails * goldPerGiftMail);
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
  constexpr Seconds betweenRequests = 31s, halfADay = 40'000s;
  for (int i = 0; i < 250; ++i) {
    TestClient& player = RandomBelow(3) ? phone : tablet;
    if (!player.pendingSessionEvents.empty()) SignInAgain(player);
    AdvanceClock(RandomBelow(20) ? betweenRequests : halfADay);
    SendRandomRequest(player);
  }
  SignInAgain(phone);
  DeliverPurchases();
  portal.Errors().clear();  // errors are expected: a signed-out device may still send a request
  ExpectLedgerMatchesTables();
}

}  // namespace
}  // namespace plazio
