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
  // Sends the two requests of a guest's sign-in. Returns the second response, or the first one if it is a refusal.
  // `secret` signs the requests. The portal has the same one in its options.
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
  static std::string StringAt(const json::object& object, const char* pointer) {
    return std::string(json::value(object).at_pointer(pointer).as_string());
  }
  // Returns the code of a refusal. Throws if the response reports success.
  static int ErrorCode(const json::object& response) { return response.at("error").at("code").to_number<int>(); }
};

TEST_F(IdentityTest, ADeviceAlwaysSignsInAsTheSameGuest) {
  auto login = [&](const std::string& serial) {
    const json::object guestSignIn = SignInGuest(serial);
    return CallSdk("login",
                   {{"provider", "guest"}, {"info", {{"plazio_access_token", guestSignIn.at("AccessToken")}}}});
  };
  const json::object first = login("device-1"), again = login("device-1"), other = login("device-2");
  EXPECT_EQ(StringAt(first, "/member/userId"), StringAt(again, "/member/userId"));
  EXPECT_NE(StringAt(first, "/member/userId"), StringAt(other, "/member/userId"));
  EXPECT_EQ(StringAt(first, "/member/authList/0/idPCode"), "guest");
  EXPECT_EQ(SignInGuest("device-1", "guessed").at("Status"), "fail");
  portal.SendUnusualGuestResponse(UnusualGuestResponse::NumberAsId);  // the next InitId is a number, not a string
  EXPECT_EQ(SignInGuest("device-1").at("Status"), "success");

  const auto signInAgain = [&](const json::object& login) {
    return CallSdk("login/last", {{"userId", StringAt(login, "/member/userId")},
                                  {"accessToken", StringAt(login, "/token/accessToken")}});
  };
  EXPECT_EQ(ErrorCode(signInAgain(first)), SdkError::LoginEnded)
      << "the guest's previous login, which may be a copy, still works";

  // The previous token works until the next one is used, because the response with the next one may be lost.
  const json::object lost = signInAgain(again), next = signInAgain(again);
  EXPECT_TRUE(next.at("error").is_null());
  TestClient phone(*this, "phone");
  phone.Connect();
  // The first use of `next` ends the login that it replaces, and with it the unused `lost`.
  for (const json::object* login : {&next, &again, &lost}) {
    phone.session->Authenticate("phone", StringAt(first, "/member/userId"), StringAt(*login, "/token/accessToken"));
    phone.ExpectNextEvent(login == &next ? "auth 1" : "auth 0");
  }
  EXPECT_EQ(ErrorCode(signInAgain(again)), SdkError::LoginEnded);
}

TEST_F(IdentityTest, SigningOutEndsAllTokensOfThatLogin) {
  auto login = [&](const json::value& ticket) {
    return CallSdk("login", {{"provider", "guest"}, {"info", {{"plazio_access_token", ticket}}}});
  };
  const json::object guestSignIn = SignInGuest("device-1"), first = login(guestSignIn.at("AccessToken"));
  const std::string bearer = StringAt(first, "/provider/accessToken");
  const auto cookieHeader = FetchProfileCookieHeader(bearer);
  const auto isProfilePageShown = [&] {
    return SendHttpRequest("GET", "/page/profile", "", cookieHeader).body.find("<form") != std::string::npos;
  };
  EXPECT_TRUE(isProfilePageShown());
  // Neither the profile page's cookie, nor a used ticket, nor the web API's token can sign a player in.
  const std::string cookie = cookieHeader.at(0).second;
  EXPECT_EQ(ErrorCode(login(json::value(cookie.substr(cookie.find('=') + 1)))), SdkError::LoginEnded);
  for (const json::value& token : {guestSignIn.at("AccessToken"), json::value(bearer)}) {
    EXPECT_EQ(ErrorCode(login(token)), SdkError::LoginEnded) << "a used ticket or a web API token signed a player in";
  }
  const std::string loginToken = StringAt(first, "/token/accessToken");
  const json::object next =
      CallSdk("login/last", {{"accessToken", loginToken}, {"userId", StringAt(first, "/member/userId")}});
  CallSdk("logout", {{"accessToken", loginToken}});
  EXPECT_FALSE(isProfilePageShown());
  for (const std::string& ended : {bearer, StringAt(next, "/provider/accessToken")}) {
    EXPECT_FALSE(portal.server.accounts.Authenticate(ended, Accounts::TokenKind::WebApi));
  }
}

TEST_F(IdentityTest, WrongPasswordsBlockOnlyTheAddressThatSendsThem) {
  const json::object minh{{"user_name", "minh99"}, {"password", "cá vàng 7"}};
  auto trySignIn = [&](const char* call, const json::object& info) {
    return CallSdk(call, {{"provider", "plazio"}, {"info", info}}).at("error").is_null();
  };
  EXPECT_TRUE(trySignIn("signup", minh));
  httpClientAddress = "127.0.0.2";
  for (int i = 0; i < 5; ++i) EXPECT_FALSE(trySignIn("login", {{"user_name", "Minh99"}, {"password", "guessed"}}));
  EXPECT_FALSE(trySignIn("login", minh)) << "the sixth attempt was not refused";
  httpClientAddress = "127.0.0.1";
  EXPECT_TRUE(trySignIn("login", minh)) << "the owner was also blocked at another address";
  httpClientAddress = "127.0.0.2";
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
  EXPECT_LE(done.find('b'), 1u);  // waits only for the task of "a" that was already running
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
  EXPECT_TRUE(CallSdk("signup", {{"info", {{"user_name", "minh99"}, {"password", "cavang7"}}}}).at("error").is_null());
}

TEST_F(IdentityTest, PlayersSignInWithAPasswordOrFacebook) {
  auto login = [&](const char* call, json::object info) {
    return CallSdk(call, {{"provider", "plazio"}, {"info", std::move(info)}});
  };
  const json::object minh{{"user_name", "minh99"}, {"password", "cá vàng 7"}};
  EXPECT_TRUE(login("signup", minh).at("error").is_null());
  EXPECT_FALSE(login("signup", minh).at("error").is_null()) << "a second account got the same name";
  EXPECT_TRUE(login("login", minh).at("error").is_null());
  for (const char* wrong : {"ca vang 7", "' OR 1=1 --", ""}) {
    EXPECT_EQ(ErrorCode(login("login", {{"user_name", "minh99"}, {"password", wrong}})), SdkError::InvalidCredentials);
  }
  EXPECT_EQ(StringAt(login("login", {{"facebook_access_token", "fb:Lan"}}), "/member/userId"),
            StringAt(login("login", {{"facebook_access_token", "fb:Lan"}}), "/member/userId"));
}

TEST_F(IdentityTest, SdkCallsReturnSimulatedFaults) {
  portal.FailSdkCall("items", 3701);
  EXPECT_EQ(ErrorCode(CallSdk("items", {})), 3701);
  portal.SetNextLaunchStatus(303, "Bảo trì");
  EXPECT_EQ(json::value(CallSdk("launching", {})).at_pointer("/launching/status/code"), 303);
  EXPECT_EQ(json::value(CallSdk("launching", {})).at_pointer("/launching/status/code"), 200) << "a fault occurs once";
}

TEST_F(IdentityTest, TheConfigurationListsTheGameServerAndItsChannels) {
  const json::value configuration = json::parse(SendHttpRequest("GET", "/config?app=x").body);
  EXPECT_EQ(configuration.at_pointer("/session_server/0/portNo"), portal.GamePort());
  EXPECT_EQ(configuration.at_pointer("/channelList/0/channelID"), "XITO:FREE-1");
  EXPECT_EQ(json::parse(SendHttpRequest("GET", "/config?key=channelList").body).as_object().size(), 1u)
      << "the response has more than the channels";
  EXPECT_EQ(configuration.at_pointer("/channelList/0/userCurrentCnt"), 16);  // bots in its rooms
  portal.FailConfiguration(500);
  EXPECT_EQ(SendHttpRequest("GET", "/config").status, 500);
  portal.ServeBadConfiguration(BadConfiguration::WebPage);
  EXPECT_EQ(SendHttpRequest("GET", "/config").body[0], '<');
  EXPECT_EQ(SendHttpRequest("GET", "/elsewhere").status, 404);
  const std::string tooLongBody(2 << 20, ' ');
  EXPECT_EQ(SendHttpRequest("POST", "/sdk/login", tooLongBody).status, 413);
  EXPECT_EQ(SendHttpRequest("POST", "/sdk/login", "{").status, 400);
}

TEST_F(IdentityTest, TheRankingShowsNamesAsTheyWereTyped) {
  portal.MakeAccount("Minh");
  portal.SetGoldSilently(portal.MakeAccount("<b>Lan"), 1234567);
  const std::string page =
      SendHttpRequest("GET", "/page/leadboard/index?userId=G100001&&language=en&targetOs=mobile").body;
  const size_t lan = page.find("<tr><td>1<td>&#60;b&#62;Lan<td>1,234,567");
  EXPECT_LT(lan, page.find("<tr class=own><td>2<td>Minh<td>100,000"));
  EXPECT_NE(page.find("Ranking"), page.npos);
}

}  // namespace
}  // namespace plazio
