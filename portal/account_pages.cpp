// The pages of one's own account: the email address that a forgotten safe password goes to, and the password that one
// signs in with.
#include <algorithm>

#include "portal/form.h"
#include "portal/gold.h"
#include "portal/names.h"
#include "portal/page.h"
#include "portal/safe_password.h"
#include "portal/sign_in.h"

namespace plazio {

namespace {

constexpr Wording profile{"Tài khoản", "Account"};
const std::string profilePath = "/page/profile", cookie = "plazio_profile=";

std::string Told(const HttpRequest& request, bool isDone, Wording words) {
  return std::string(isDone ? "<p class=done>" : "<p class=wrong>") + Translated(request, words);
}

std::string Field(const HttpRequest& request, Wording label, const std::string& input) {
  return std::string("<label>") + Translated(request, label) + "<input required " + input + "></label>";
}

// ---- the email address -----------------------------------------------------------------------------
bool IsAddress(const std::string& typed) {
  const size_t at = typed.find('@'), dot = typed.find('.', at + 2);
  return at > 0 && at != typed.npos && at == typed.rfind('@') && dot < typed.size() - 1 && typed.size() < 200 &&
         std::ranges::all_of(typed, [](unsigned char c) { return c > ' ' && c != 127; });
}

// A thief of the phone could have a new password sent to himself. Who has forgotten his gets a new one from the app.
bool NeedsSafePassword(Hall& hall, int64_t account) {
  return HasSafePassword(hall, account) && !EmailOf(hall, account).empty();
}

HttpAnswer ShowProfile(Hall& hall, const HttpRequest& request, int64_t account, const std::string& address,
                       const std::string& told = "") {
  std::string fields =
      Field(request, {"Email của bạn, để lấy lại mật khẩu két", "Your email, for a forgotten safe password"},
            "name=email type=email value=\"" + Plain(address) + '"');
  if (NeedsSafePassword(hall, account)) {
    fields += Field(request, {"Mật khẩu két, để đổi email", "Your safe password, to change the email"},
                    "name=password type=password inputmode=numeric autocomplete=off");
  }
  return Page(
      request, profile,
      told + "<form method=post>" + fields + "<button>" + Translated(request, {"Lưu", "Save"}) + "</button></form>");
}

HttpAnswer SaveAddress(Hall& hall, const HttpRequest& request, int64_t account, const std::string& address) {
  const std::string last = EmailOf(hall, account);
  hall.database.Run("INSERT OR REPLACE INTO emails VALUES(?, ?)", account, address);
  if (!last.empty() && last != address) {
    const std::string name = hall.accounts.Find(account)->nickname;
    hall.options.mail(last, "Tài khoản " + name +
                                " đã đổi sang email khác. Nếu không phải bạn đổi, hãy liên hệ hỗ trợ. · "
                                "The account " +
                                name + " has another email now. If that was not you, please contact support.");
  }
  return ShowProfile(hall, request, account, address, Told(request, true, {"Đã lưu.", "Saved."}));
}

HttpAnswer ChangeAddress(Hall& hall, const HttpRequest& request, int64_t account) {
  auto form = ReadForm(request.body);
  const std::string &address = form["email"], &password = form["password"];
  if (!IsAddress(address)) {
    return ShowProfile(hall, request, account, address,
                       Told(request, false,
                            {"Địa chỉ email chưa đúng. Hãy kiểm tra rồi nhập lại.",
                             "This email address is not right. Check it and enter it again."}));
  }
  if (!NeedsSafePassword(hall, account)) return SaveAddress(hall, request, account, address);
  auto fits = std::make_shared<bool>();
  const std::string hash = SafeHashToWeigh(hall, account);
  return {.beside = [=] { *fits = IsPassword(password, hash); },
          .then =
              [=, &hall] {
                if (!hash.empty() && CountSafeTry(hall, account, hash, *fits)) {
                  return SaveAddress(hall, request, account, address);
                }
                return ShowProfile(
                    hall, request, account, address,
                    Told(request, false,
                         {"Mật khẩu két chưa đúng. Hãy nhập lại; sai nhiều lần thì phải chờ.",
                          "This safe password is not right. Enter it again; after too many tries, wait."}));
              }};
}

std::string KeyOf(const HttpRequest& request) {  // to this page alone
  const std::string all = "; " + request.Header("Cookie");
  const size_t found = all.find("; " + cookie), at = found + 2 + cookie.size();
  return found == all.npos ? "" : all.substr(at, all.find(';', at) - at);
}

HttpAnswer Profile(Hall& hall, const HttpRequest& request) {
  const std::string bearer = ReadForm(request.query)["t"], key = hall.accounts.ProfileKey(bearer);
  if (!key.empty()) {  // the address that the app has opened is a whole login: it shall stay nowhere
    HttpAnswer clean = Page(request, profile, "");
    clean.status = 303;
    clean.headers.emplace_back("Location", profilePath);
    clean.headers.emplace_back("Set-Cookie", cookie + key + "; Path=" + profilePath + "; HttpOnly; SameSite=Strict");
    return clean;
  }
  const auto owner = hall.accounts.Owner(KeyOf(request), Accounts::Token::Profile);
  if (!owner || !bearer.empty()) {
    return Page(request, profile,
                std::string("<p>") +
                    Translated(request, {"Vui lòng mở trang này từ ứng dụng.", "Please open this page from the app."}));
  }
  if (request.method == "POST") return ChangeAddress(hall, request, *owner);
  return ShowProfile(hall, request, *owner, EmailOf(hall, *owner));
}

const Service profilePage([](Hall& hall) {
  for (const char* method : {"GET", "POST"}) {
    hall.OnHttp(method, profilePath, [&hall](const HttpRequest& request) { return Profile(hall, request); });
  }
});

// ---- the password ----------------------------------------------------------------------------------
HttpAnswer ShowPasswords(const HttpRequest& request, const std::string& name, const std::string& told = "") {
  const Wording change{"Đổi mật khẩu", "Change password"};
  return Page(request, change,
              told + "<form method=post>" +
                  Field(request, {"Tên đăng nhập", "User name"},
                        "name=name autocomplete=username autocapitalize=none value=\"" + Plain(name) + '"') +
                  Field(request, {"Mật khẩu hiện tại", "Current password"},
                        "name=password type=password autocomplete=current-password") +
                  Field(request, {"Mật khẩu mới", "New password"},
                        "name=next type=password minlength=6 maxlength=32 autocomplete=new-password") +
                  Field(request, {"Nhập lại mật khẩu mới", "New password again"},
                        "name=again type=password autocomplete=new-password") +
                  "<button>" + Translated(request, change) + "</button></form>");
}

HttpAnswer ChangeSignInPassword(SignIn& signIn, const HttpRequest& request) {
  auto form = ReadForm(request.body);
  const std::string name = form["name"], next = form["next"];
  const auto refuse = [=](Wording why) { return ShowPasswords(request, name, Told(request, false, why)); };
  if (next != form["again"]) {
    return refuse({"Hai lần nhập mật khẩu mới không giống nhau. Hãy nhập lại.",
                   "The two new passwords are not the same. Please enter them again."});
  }
  if (CheckLogin(name, next) >= NoPassword) {
    return refuse({"Mật khẩu cần từ 6 đến 32 ký tự. Hãy chọn mật khẩu khác.",
                   "A password has 6 to 32 characters. Please choose another one."});
  }
  return signIn.ChangePassword(request.address, name, form["password"], next, [=](auto account) {
    if (account)
      return ShowPasswords(request, name, Told(request, true, {"Đã đổi mật khẩu.", "Your password is changed."}));
    return refuse({"Tên đăng nhập hoặc mật khẩu chưa đúng. Hãy nhập lại; sai nhiều lần thì phải chờ.",
                   "This user name or password is not right. Enter it again; after too many tries, wait."});
  });
}

}  // namespace

void OfferPasswordPage(Hall& hall, const std::shared_ptr<SignIn>& signIn) {
  hall.OnHttp("GET", "/page/password", [](const HttpRequest& request) { return ShowPasswords(request, ""); });
  hall.OnHttp("POST", "/page/password",
              [signIn](const HttpRequest& request) { return ChangeSignInPassword(*signIn, request); });
}

}  // namespace plazio
