#include "portal/sign_in.h"
#include "portal/testing.h"

namespace plazio {
namespace {

struct AccountPages : PortalTest {
  AccountPages() {
    portal.server.options.sendEmail = [this](const std::string& address, const std::string&) {
      told.push_back(address);
    };
  }
  bool Says(const char* page, const std::string& form, const std::string& words) {
    for (auto& [name, value] : SendHttpRequest("POST", std::string("/page/") + page, form, key).headers) {
      if (name == "Location") return SendHttpRequest("GET", value, "", key).body.find(words) != std::string::npos;
    }
    return false;  // A form must answer with a redirect, or the browser sends it again when the player comes back.
  }
  std::vector<std::string> told;
  int64_t minh = portal.MakeAccount("Minh");
  std::vector<std::pair<std::string, std::string>> key =
      ProfileCookie(portal.server.accounts.Issue(minh, Accounts::TokenKind::Identity));
};

TEST_F(AccountPages, ChangingTheEmailAddressNeedsTheSafePassword) {
  for (const char* odd : {"a@b", "@mail.vn", "a@mail.", "a@b@mail.vn"}) {
    EXPECT_TRUE(Says("profile", std::string("email=") + odd, std::string("value=\"") + odd))
        << "the form shows an invalid address again, to be corrected";
  }
  EXPECT_TRUE(Says("profile", "email=minh@mail.vn", "Đã lưu")) << "the first address needs no password";
  EXPECT_TRUE(Says("profile", "email=minh@mail.com", "Đã lưu")) << "without a safe, no password is needed";
  EXPECT_EQ(told, std::vector<std::string>{"minh@mail.vn"});
  TestClient phone(*this, "phone");
  phone.SignIn(minh);
  Common::CreateSafeMoneyServicePasswordRequest safe;
  safe.set_password("123456");
  phone.Ask<Common::CreateSafeMoneyServicePasswordReply>(safe);

  EXPECT_FALSE(Says("profile", "email=thief@mail.vn", "Đã lưu"));
  EXPECT_TRUE(Says("profile", "email=minh@mail.vn&password=123456", "Đã lưu"));
  EXPECT_EQ(told, (std::vector<std::string>{"minh@mail.vn", "minh@mail.com"}));
  Common::CheckSafeMoneyServicePasswordRequest guess;
  guess.set_password("000000");
  for (int i = 0; i < 3; ++i) phone.Ask<Common::CheckSafeMoneyServicePasswordReply>(guess);
  for (int i = 0; i < 2; ++i) EXPECT_FALSE(Says("profile", "email=thief@mail.vn&password=000000", "Đã lưu"));
  EXPECT_FALSE(Says("profile", "email=thief@mail.vn&password=123456", "Đã lưu"))
      << "blocked after five wrong passwords in the app and on the page";
  portal.server.options.startUnixTime -= 86400;
  EXPECT_TRUE(Says("profile", "email=minh@mail.com&password=123456", "Đã lưu"))
      << "a block from before the clock was set back ends at once";
}

TEST_F(AccountPages, ANewPasswordNeedsTheOldAndEndsAllSessions) {
  Accounts& accounts = portal.server.accounts;
  const int64_t account = accounts.SignUp("minh99", HashPassword("cavang7"))->id;
  const std::string thiefs = accounts.Issue(account, Accounts::TokenKind::Platform);
  const std::string known = accounts.Issue(account, Accounts::TokenKind::Identity, thiefs);  // for the web API
  TestClient phone(*this, "thief's phone"), tablet(*this, "thief's tablet");
  for (TestClient* thief : {&phone, &tablet}) {
    thief->Connect();
    thief->Authenticate(account, thiefs);
  }
  phone.Login();
  const std::string form = "name=Minh99&next=cavang8&again=cavang8&password=";
  EXPECT_FALSE(Says("password", form + "guessed", "Đã đổi"));
  EXPECT_FALSE(Says("password", "name=minh99&next=ca&again=ca&password=cavang7", "Đã đổi"));
  EXPECT_FALSE(Says("password", "name=minh99&next=cavang8&again=cavang9&password=cavang7", "Đã đổi"));
  EXPECT_TRUE(Says("password", form + "cavang7", "Đã đổi"));
  EXPECT_TRUE(IsCorrectPassword("cavang8", accounts.FindCredentials("minh99")->passwordHash));
  for (const std::string& token : {thiefs, known}) EXPECT_FALSE(accounts.IsTokenValid(DigestOf(token)));
  for (TestClient* thief : {&phone, &tablet}) thief->Expect("lost");
}

TEST_F(AccountPages, SigningInFailsWhenThePasswordChangesDuringTheCheck) {
  portal.server.accounts.SignUp("minh99", HashPassword("cavang7"));
  std::optional<int64_t> signedIn;
  SignIn signIn(portal.server);
  const HttpResponse thiefs = signIn.CheckPassword("", "minh99", "cavang7", [&](auto account) {
    signedIn = account;
    return HttpResponse();
  });
  thiefs.backgroundWork();
  EXPECT_TRUE(Says("password", "name=minh99&next=cavang8&again=cavang8&password=cavang7", "Đã đổi"));
  thiefs.makeResponse();
  EXPECT_FALSE(signedIn);
}

TEST_F(AccountPages, AreInTheAppsLanguageOrElseTheBrowsers) {
  struct {
    const char *address, *browser, *title;
  } cases[] = {{"?language=en", "vi", "<h1>Policy"},
               {"?l=vn", "en", "<h1>Chính sách"},
               {"", "en-US,en;q=0.9,vi;q=0.8", "<h1>Policy"},
               {"", "vi,en;q=0.5", "<h1>Chính sách"},
               {"", "", "<h1>Chính sách"}};
  for (auto& [address, browser, title] : cases) {
    const auto page = SendHttpRequest("GET", std::string("/page/policy") + address, "", {{"Accept-Language", browser}});
    EXPECT_NE(page.body.find(title), std::string::npos) << address << ' ' << browser;
  }
}

}  // namespace
}  // namespace plazio
