#include <boost/json.hpp>

#include "portal/digest.h"
#include "portal/sdk.h"
#include "portal/testing.h"

namespace plazio {
namespace {

namespace json = boost::json;

class IdentityTest : public PortalTest {
 protected:
  json::object PostAndParse(const std::string& path, const std::string& body) {
    const HttpResponse response = SendHttpRequest("POST", path, body);
    EXPECT_EQ(response.status, 200);
    return json::parse(response.body).as_object();
  }
  static std::string Md5(const std::string& text) { return HexDigest(EVP_md5(), text); }
  // Sends the two requests of a guest's sign-in. Returns the second response, or the first if the portal refuses.
  // `secret` signs the requests. The portal expects the default.
  json::object SignInGuest(const std::string& serial, const std::string& secret = "portal") {
    const std::string user = "/server/api/v3/user/";
    json::object first =
        PostAndParse(user + "SignupAppInit",
                     "ClientId=korvex&PlatformInfo=android&VersionCode=com.plazio.app&SerialNumber=" + serial +
                         "&Signature=" + Md5(Md5(secret) + "korvexandroidcom.plazio.app" + serial));
    if (first["Status"] != "success") return first;
    const std::string id = first["InitId"].is_string() ? std::string(first["InitId"].as_string())
                                                       : std::to_string(first["InitId"].to_number<int64_t>());
    const std::string guid(first["Guid"].as_string());
    return PostAndParse(user + "SignupAppConfirm", "ClientId=korvex&InitId=" + id + "&Guid=" + guid +
                                                       "&Signature=" + Md5(Md5(secret) + "korvex" + id + guid));
  }
  json::object CallSdk(const std::string& call, const json::object& request) {
    return PostAndParse("/sdk/" + call, json::serialize(request));
  }
  // Returns the response to a login with the ticket that SignInGuest returned.
  json::object LogInToSdk(const json::value& ticket) {
    return CallSdk("login", {{"provider", "guest"}, {"info", {{"plazio_access_token", ticket}}}});
  }
  json::object LogInGuest(const std::string& serial) { return LogInToSdk(SignInGuest(serial).at("AccessToken")); }
  // Logs in again with the token of an earlier login, as the app does when it starts.
  json::object LogInWithLastToken(const json::object& lastLogin) {
    return CallSdk("login/last", {{"userId", StringAt(lastLogin, "/member/userId")},
                                  {"accessToken", StringAt(lastLogin, "/token/accessToken")}});
  }
  static std::string StringAt(const json::object& object, const char* pointer) {
    return std::string(json::value(object).at_pointer(pointer).as_string());
  }
  // Returns the code of a refusal. Throws if the response reports success.
  static int ErrorCode(const json::object& response) { return response.at("error").at("code").to_number<int>(); }
};

TEST_F(IdentityTest, ADeviceAlwaysSignsInAsTheSameGuest) {
  const json::object first = LogInGuest("device-1"), again = LogInGuest("device-1"), other = LogInGuest("device-2");
  EXPECT_EQ(StringAt(first, "/member/userId"), StringAt(again, "/member/userId"));
  EXPECT_NE(StringAt(first, "/member/userId"), StringAt(other, "/member/userId"));
  EXPECT_EQ(StringAt(first, "/member/authList/0/idPCode"), "guest");
}

TEST_F(IdentityTest, AGuestSignInMustBeSignedWithTheAppsSecret) {
  EXPECT_EQ(SignInGuest("device-1", "guessed").at("Status"), "fail");
}

TEST_F(IdentityTest, AGuestCanSignInWithANumberAsId) {
  portal.SendUnusualGuestResponse(UnusualGuestResponse::NumberAsId);  // the next InitId is a number, not a string
  EXPECT_EQ(SignInGuest("device-1").at("Status"), "success");
}

TEST_F(IdentityTest, ANewGuestLoginEndsTheEarlierOne) {
  const json::object first = LogInGuest("device-1");
  LogInGuest("device-1");
  EXPECT_EQ(ErrorCode(LogInWithLastToken(first)), SdkErrorCode::LoginEnded)
      << "the earlier login, which may be a copy, still works";
}

// The response with the next token may be lost.
TEST_F(IdentityTest, ALoginTokenWorksUntilTheNextOneIsUsed) {
  const json::object login = LogInGuest("device-1"), lost = LogInWithLastToken(login), next = LogInWithLastToken(login);
  EXPECT_TRUE(next.at("error").is_null());
  TestClient phone(*this, "phone");
  phone.Connect();
  const auto authenticate = [&](const json::object& response) {
    phone.session->Authenticate("phone", StringAt(response, "/member/userId"),
                                StringAt(response, "/token/accessToken"));
    return phone.WaitForEvent();
  };
  EXPECT_EQ(authenticate(next), "auth ok");
  EXPECT_EQ(authenticate(login), "auth refused");
  EXPECT_EQ(authenticate(lost), "auth refused") << "the token of the lost response still works";
  EXPECT_EQ(ErrorCode(LogInWithLastToken(login)), SdkErrorCode::LoginEnded);
}

TEST_F(IdentityTest, OnlyAnUnusedTicketLogsAGuestIn) {
  const json::value ticket = SignInGuest("device-1").at("AccessToken");
  const std::string webApiToken = StringAt(LogInToSdk(ticket), "/provider/accessToken");
  const std::string cookie = FetchProfileCookieHeader(webApiToken).at(0).second;
  const std::string profileToken = cookie.substr(cookie.find('=') + 1);
  EXPECT_EQ(ErrorCode(LogInToSdk(ticket)), SdkErrorCode::LoginEnded) << "a ticket was used twice";
  EXPECT_EQ(ErrorCode(LogInToSdk(json::value(webApiToken))), SdkErrorCode::LoginEnded);
  EXPECT_EQ(ErrorCode(LogInToSdk(json::value(profileToken))), SdkErrorCode::LoginEnded);
}

TEST_F(IdentityTest, SigningOutEndsAllTokensOfThatLogin) {
  const json::object login = LogInGuest("device-1"), next = LogInWithLastToken(login);
  const std::string webApiToken = StringAt(login, "/provider/accessToken");
  const auto cookieHeader = FetchProfileCookieHeader(webApiToken);
  const auto isProfilePageShown = [&] {
    return SendHttpRequest("GET", "/page/profile", "", cookieHeader).body.find("<form") != std::string::npos;
  };
  EXPECT_TRUE(isProfilePageShown());
  CallSdk("logout", {{"accessToken", StringAt(login, "/token/accessToken")}});
  EXPECT_FALSE(isProfilePageShown());
  for (const std::string& ended : {webApiToken, StringAt(next, "/provider/accessToken")}) {
    EXPECT_FALSE(portal.server.accounts.Authenticate(ended, Accounts::TokenKind::WebApi));
  }
}

TEST_F(IdentityTest, WrongPasswordsBlockOnlyTheAddressThatSendsThem) {
  const json::object minh{{"user_name", "minh99"}, {"password", "cá vàng 7"}};
  auto trySignIn = [&](const char* call, const json::object& info) {
    return CallSdk(call, {{"provider", "plazio"}, {"info", info}}).at("error").is_null();
  };
  EXPECT_TRUE(trySignIn("signup", minh));
  httpClientBindAddress = "127.0.0.2";
  // Attempts also count if the name has capitals.
  for (int i = 0; i < 5; ++i) EXPECT_FALSE(trySignIn("login", {{"user_name", "Minh99"}, {"password", "guessed"}}));
  EXPECT_FALSE(trySignIn("login", minh)) << "the sixth attempt was not refused";
  httpClientBindAddress = "127.0.0.1";
  EXPECT_TRUE(trySignIn("login", minh)) << "the owner was also blocked at another address";
  httpClientBindAddress = "127.0.0.2";
  AdvanceClock(11s);
  EXPECT_TRUE(trySignIn("login", minh)) << "the first block lasted longer than ten seconds";
}

TEST_F(IdentityTest, SlowWorkOfOneClientDoesNotDelayOthers) {
  std::string done;  // the addresses of the finished tasks, in their order
  auto add = [&](const char* address) {
    return portal.server.backgroundQueue.TryAdd(
        address, [] {}, [&done, address](auto) { done += address; });
  };
  int accepted = 0;
  while (accepted < 1000 && add("a")) ++accepted;
  EXPECT_LT(accepted, 1000) << "one address can add any number of tasks";
  EXPECT_TRUE(add("b"));
  EXPECT_TRUE(WaitUntil([&] { return int(done.size()) == accepted + 1; }));
  EXPECT_LE(done.find('b'), 1u);  // "b" waits only for the task of "a" that was already running
}

TEST_F(IdentityTest, FailedSlowWorkEndsOnlyItsOwnRequest) {
  bool isDone = false;
  portal.server.backgroundQueue.TryAdd(
      "a", [] { throw std::runtime_error("no memory"); },
      [&](std::future<void> done) {
        EXPECT_THROW(done.get(), std::runtime_error);
        isDone = true;
      });
  EXPECT_TRUE(WaitUntil([&] { return isDone; }));
  // A sign-up hashes the password in the same queue.
  EXPECT_TRUE(CallSdk("signup", {{"info", {{"user_name", "minh99"}, {"password", "cavang7"}}}}).at("error").is_null());
}

TEST_F(IdentityTest, APlayerSignsInWithTheirPassword) {
  const auto call = [&](const char* name, const json::object& info) {
    return CallSdk(name, {{"provider", "plazio"}, {"info", info}});
  };
  const json::object minh{{"user_name", "minh99"}, {"password", "cá vàng 7"}};
  EXPECT_TRUE(call("signup", minh).at("error").is_null());
  EXPECT_FALSE(call("signup", minh).at("error").is_null()) << "a second account got the same name";
  EXPECT_TRUE(call("login", minh).at("error").is_null());
  for (const char* wrong : {"ca vang 7", "' OR 1=1 --", ""}) {
    EXPECT_EQ(ErrorCode(call("login", {{"user_name", "minh99"}, {"password", wrong}})),
              SdkErrorCode::InvalidCredentials);
  }
}

TEST_F(IdentityTest, AFacebookUserAlwaysGetsTheSameAccount) {
  const auto logIn = [&](const char* facebookToken) {
    const json::object info{{"facebook_access_token", facebookToken}};
    return StringAt(CallSdk("login", {{"provider", "plazio"}, {"info", info}}), "/member/userId");
  };
  const std::string lan = logIn("fb:Lan");
  EXPECT_EQ(logIn("fb:Lan"), lan);
  EXPECT_NE(logIn("fb:Minh"), lan);
}

TEST_F(IdentityTest, SdkCallsReturnSimulatedFaults) {
  constexpr int simulatedErrorCode = 3701, inService = 200, inMaintenance = 303;
  portal.FailNextSdkCall("items", simulatedErrorCode);
  EXPECT_EQ(ErrorCode(CallSdk("items", {})), simulatedErrorCode);
  portal.SetNextLaunchStatus(inMaintenance, "Bảo trì");
  const auto getLaunchStatus = [&] {
    return json::value(CallSdk("launching", {})).at_pointer("/launching/status/code");
  };
  EXPECT_EQ(getLaunchStatus(), inMaintenance);
  EXPECT_EQ(getLaunchStatus(), inService) << "the fault occurred twice";
}

// ---- other web requests ------------------------------------------------------------------------------
TEST_F(IdentityTest, TheConfigurationNamesTheGameServer) {
  const json::value configuration = json::parse(SendHttpRequest("GET", "/config?app=x").body);
  EXPECT_EQ(configuration.at_pointer("/session_server/0/portNo"), portal.GamePort());
}

TEST_F(IdentityTest, TheConfigurationListsTheChannels) {
  const json::value configuration = json::parse(SendHttpRequest("GET", "/config?app=x").body);
  EXPECT_EQ(configuration.at_pointer("/channelList/0/channelID"), "XITO:FREE-1");
  EXPECT_EQ(configuration.at_pointer("/channelList/0/userCurrentCnt"), 16);  // bots in its rooms
  const json::object onlyChannels = json::parse(SendHttpRequest("GET", "/config?key=channelList").body).as_object();
  EXPECT_TRUE(onlyChannels.contains("channelList"));
  EXPECT_EQ(onlyChannels.size(), 1u);
}

TEST_F(IdentityTest, TheConfigurationCanHaveASimulatedFault) {
  portal.FailNextConfiguration(500);
  EXPECT_EQ(SendHttpRequest("GET", "/config").status, 500);
  portal.BreakNextConfiguration(BadConfiguration::WebPage);
  EXPECT_EQ(SendHttpRequest("GET", "/config").body[0], '<');
}

TEST_F(IdentityTest, AnInvalidWebRequestIsRefused) {
  EXPECT_EQ(SendHttpRequest("GET", "/elsewhere").status, 404);
  const std::string tooLongBody(2 << 20, ' ');
  EXPECT_EQ(SendHttpRequest("POST", "/sdk/login", tooLongBody).status, 413);
  EXPECT_EQ(SendHttpRequest("POST", "/sdk/login", "{").status, 400);
}

TEST_F(IdentityTest, TheRankingSortsByGoldAndEscapesNames) {
  const int64_t caller = portal.MakeAccount("Minh");
  portal.SetGoldSilently(portal.MakeAccount("<b>Lan"), 1234567);
  // The app's URL also has "&&".
  const std::string query = "?userId=" + PlazioIdOf(caller) + "&&language=en&targetOs=mobile";
  const std::string page = SendHttpRequest("GET", "/page/leadboard/index" + query).body;
  const size_t lan = page.find("<tr><td>1<td>&#60;b&#62;Lan<td>1,234,567");
  const size_t minh = page.find("<tr class=own><td>2<td>Minh<td>100,000");
  EXPECT_LT(lan, minh);
  EXPECT_NE(minh, page.npos);
  EXPECT_NE(page.find("Ranking"), page.npos) << "the page is not in English";
}

}  // namespace
}  // namespace plazio
