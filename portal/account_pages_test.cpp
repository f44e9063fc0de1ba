#include "portal/sign_in.h"
#include "portal/testing.h"

namespace plazio {
namespace {

struct AccountPagesTest : PortalTest {
  AccountPagesTest() {
    portal.server.options.sendEmail = [this](const std::string& address, const std::string&) {
      emailedAddresses.push_back(address);
    };
  }
  // Submits a page's form, follows the redirect, and returns whether the resulting page contains the text.
  bool SubmitFormAndFind(const char* page, const std::string& form, const std::string& text) {
    for (auto& [name, value] : SendHttpRequest("POST", std::string("/page/") + page, form, cookieHeader).headers) {
      if (name == "Location")
        return SendHttpRequest("GET", value, /*body=*/"", cookieHeader).body.find(text) != std::string::npos;
    }
    ADD_FAILURE() << "Without a redirect, the browser would send the form again when the player returns to the page.";
    return false;
  }
  bool SaveEmail(const std::string& form) { return SubmitFormAndFind("profile", form, /*saved*/ "Đã lưu"); }
  bool ChangePassword(const std::string& form) { return SubmitFormAndFind("password", form, /*changed*/ "Đã đổi"); }
  std::vector<std::string> emailedAddresses;
  int64_t minh = portal.MakeAccount("Minh");
  std::vector<std::pair<std::string, std::string>> cookieHeader =
      FetchProfileCookieHeader(portal.server.accounts.IssueToken(minh, Accounts::TokenKind::WebApi));
};

TEST_F(AccountPagesTest, ARefusedEmailAddressStaysInTheForm) {
  for (const char* invalid : {"a@b", "@mail.vn", "a@mail.", "a@b@mail.vn"}) {
    EXPECT_TRUE(SubmitFormAndFind("profile", std::string("email=") + invalid, std::string("value=\"") + invalid))
        << "the player has to type the whole address again";
  }
}

TEST_F(AccountPagesTest, TheOldEmailAddressGetsANoticeOfTheChange) {
  EXPECT_TRUE(SaveEmail("email=minh@mail.vn"));
  EXPECT_EQ(emailedAddresses, std::vector<std::string>());
  EXPECT_TRUE(SaveEmail("email=minh@mail.com")) << "the page asked for a safe password that does not exist";
  EXPECT_EQ(emailedAddresses, std::vector<std::string>{"minh@mail.vn"});
}

struct EmailChangeTest : AccountPagesTest {  // Minh has an email address and a safe password.
  EmailChangeTest() {
    EXPECT_TRUE(SaveEmail("email=minh@mail.vn"));
    phone.ConnectAndLogin(minh);
    Common::CreateSafeMoneyServicePasswordRequest creation;
    creation.set_password("123456");
    phone.Ask<Common::CreateSafeMoneyServicePasswordReply>(creation);
  }
  void GuessSafePassword(int count) {
    Common::CheckSafeMoneyServicePasswordRequest guess;
    guess.set_password("000000");
    for (int i = 0; i < count; ++i) phone.Ask<Common::CheckSafeMoneyServicePasswordReply>(guess);
  }
  TestClient phone{*this, "phone"};
};

TEST_F(EmailChangeTest, ChangingTheEmailAddressNeedsTheSafePassword) {
  EXPECT_FALSE(SaveEmail("email=thief@mail.vn"));
  EXPECT_FALSE(SaveEmail("email=thief@mail.vn&password=000000"));
  EXPECT_TRUE(SaveEmail("email=minh@mail.com&password=123456"));
}

TEST_F(EmailChangeTest, WrongSafePasswordsInTheAppAndOnThePageAreCountedTogether) {
  GuessSafePassword(3);
  for (int i = 0; i < 2; ++i) EXPECT_FALSE(SaveEmail("email=thief@mail.vn&password=000000"));
  EXPECT_FALSE(SaveEmail("email=thief@mail.vn&password=123456")) << "five wrong passwords did not block the player";
}

TEST_F(EmailChangeTest, ABlockDoesNotLastADayLongerIfTheClockIsSetBack) {
  GuessSafePassword(5);       // the last wrong password blocks the player
  SetServerDateBackOneDay();  // the block would now last a day longer, so the server ignores it
  EXPECT_TRUE(SaveEmail("email=minh@mail.com&password=123456"));
}

struct PasswordPageTest : AccountPagesTest {
  Accounts& accounts = portal.server.accounts;
  const int64_t account = accounts.SignUp("minh99", HashPassword("cavang7"))->id;
};

TEST_F(PasswordPageTest, ANewPasswordNeedsTheOldOne) {
  EXPECT_FALSE(ChangePassword("name=minh99&next=cavang8&again=cavang8&password=guessed"));
  // Upper case makes no difference in a user name.
  EXPECT_TRUE(ChangePassword("name=Minh99&next=cavang8&again=cavang8&password=cavang7"));
  EXPECT_TRUE(CheckPassword("cavang8", accounts.FindCredentials("minh99")->passwordHash));
}

TEST_F(PasswordPageTest, AnInvalidNewPasswordIsRefused) {
  EXPECT_FALSE(ChangePassword("name=minh99&next=ca&again=ca&password=cavang7")) << "too short";
  EXPECT_FALSE(ChangePassword("name=minh99&next=cavang8&again=cavang9&password=cavang7")) << "two different passwords";
  EXPECT_TRUE(CheckPassword("cavang7", accounts.FindCredentials("minh99")->passwordHash));
}

TEST_F(PasswordPageTest, APlayerWithAForbiddenUserNameCanStillChangeThePassword) {
  accounts.SignUp("badword", HashPassword("cavang7"));  // an account from before this name was forbidden
  EXPECT_FALSE(ChangePassword("name=badword&next=ca&again=ca&password=cavang7")) << "the new password was not checked";
  EXPECT_TRUE(ChangePassword("name=badword&next=cavang8&again=cavang8&password=cavang7"));
}

TEST_F(PasswordPageTest, ANewPasswordEndsAllSessions) {
  const std::string loginToken = accounts.IssueToken(account, Accounts::TokenKind::Login);
  const std::string bearerToken = accounts.IssueToken(account, Accounts::TokenKind::WebApi, loginToken);
  TestClient phone(*this, "thief's phone"), tablet(*this, "thief's tablet");
  for (TestClient* thief : {&phone, &tablet}) {
    thief->Connect();
    thief->Authenticate(account, loginToken);
  }
  phone.Login();  // The tablet has only authenticated. It must also be disconnected.
  EXPECT_TRUE(ChangePassword("name=minh99&next=cavang8&again=cavang8&password=cavang7"));
  for (const std::string& token : {loginToken, bearerToken})
    EXPECT_FALSE(accounts.IsTokenDigestValid(Blake2bHexDigest(token)));
  for (TestClient* thief : {&phone, &tablet}) thief->ExpectNextEvent("lost");
}

TEST_F(PasswordPageTest, SigningInFailsWhenThePasswordChangesDuringTheCheck) {
  std::optional<int64_t> signedIn;
  PasswordSignIn signIn(portal.server);
  const auto keepAccount = [&](std::optional<int64_t> account) {
    signedIn = account;
    return HttpResponse();
  };
  const HttpResponse response = signIn.CheckPasswordInBackground(/*address=*/"", "minh99", "cavang7", keepAccount);
  response.backgroundWork();
  EXPECT_TRUE(ChangePassword("name=minh99&next=cavang8&again=cavang8&password=cavang7"));
  response.makeResponseAfterWork();
  EXPECT_FALSE(signedIn);
}

TEST_F(AccountPagesTest, PagesAreInTheAppsLanguageOrElseTheBrowsers) {
  struct {
    const char *query, *browserLanguages, *title;
  } cases[] = {{"?language=en", "vi", "<h1>Policy"},  // the app uses either parameter, `language` or `l`
               {"?l=vn", "en", "<h1>Chính sách"},
               {"", "en-US,en;q=0.9,vi;q=0.8", "<h1>Policy"},
               {"", "vi,en;q=0.5", "<h1>Chính sách"},
               {"", "", "<h1>Chính sách"}};
  for (auto& [query, browserLanguages, title] : cases) {
    const auto page = SendHttpRequest("GET", std::string("/page/policy") + query, /*body=*/"",
                                      {{"Accept-Language", browserLanguages}});
    EXPECT_NE(page.body.find(title), std::string::npos) << query << ' ' << browserLanguages;
  }
}

}  // namespace
}  // namespace plazio
