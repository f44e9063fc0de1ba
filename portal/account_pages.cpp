// The pages of one's own account: the email address that a forgotten safe password goes to, and the password that one
// signs in with.
#include <algorithm>
#include <boost/url/url.hpp>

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

constexpr struct {
  std::string_view name;
  Wording words;
  bool isDone = false;
} outcomes[] = {
    {"saved", {"Đã lưu.", "Saved."}, true},
    {"no-address",
     {"Địa chỉ email chưa đúng. Hãy kiểm tra rồi nhập lại.",
      "This email address is not right. Check it and enter it again."}},
    {"wrong-safe-password",
     {"Mật khẩu két chưa đúng. Hãy nhập lại; sai nhiều lần thì phải chờ.",
      "This safe password is not right. Enter it again; after too many tries, wait."}},
    {"changed",
     {"Đã đổi mật khẩu. Hãy đăng nhập lại vào ứng dụng.", "Your password is changed. Please sign in to the app again."},
     true},
    {"unlike",
     {"Hai lần nhập mật khẩu mới không giống nhau. Hãy nhập lại.",
      "The two new passwords are not the same. Please enter them again."}},
    {"no-password",
     {"Mật khẩu cần từ 6 đến 32 ký tự. Hãy chọn mật khẩu khác.",
      "A password has 6 to 32 characters. Please choose another one."}},
    {"wrong-password",
     {"Tên đăng nhập hoặc mật khẩu chưa đúng. Hãy nhập lại; sai nhiều lần thì phải chờ.",
      "This user name or password is not right. Enter it again; after too many tries, wait."}}};

std::string Told(const HttpRequest& request) {
  const auto found = std::ranges::find(outcomes, ReadForm(request.query)["told"], [](auto& each) { return each.name; });
  if (found == std::end(outcomes)) return "";
  return std::string(found->isDone ? "<p class=done>" : "<p class=wrong>") + Translated(request, found->words);
}

HttpAnswer GoTo(std::string_view address) {
  HttpAnswer answer{303, "", "text/plain"};
  answer.headers = {
      {"Location", std::string(address)}, {"Cache-Control", "no-store"}, {"Referrer-Policy", "no-referrer"}};
  return answer;
}

// A page that answered the form itself would want it sent again when he comes back to it.
HttpAnswer Tell(const HttpRequest& request, std::string_view outcome, std::string_view field = "",
                std::string_view typed = "") {
  boost::urls::url page(request.path);
  page.params().append({"l", Translated(request, {"vi", "en"})});
  page.params().append({"told", outcome});
  if (!field.empty()) page.params().append({field, typed});
  return GoTo(page.buffer());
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

HttpAnswer ShowProfile(Hall& hall, const HttpRequest& request, int64_t account) {
  const std::string refused = ReadForm(request.query)["email"];  // stays there to be corrected
  std::string fields =
      Field(request, {"Email của bạn, để lấy lại mật khẩu két", "Your email, for a forgotten safe password"},
            "name=email type=email value=\"" + Plain(refused.empty() ? EmailOf(hall, account) : refused) + '"');
  if (NeedsSafePassword(hall, account)) {
    fields += Field(request, {"Mật khẩu két, để đổi email", "Your safe password, to change the email"},
                    "name=password type=password inputmode=numeric autocomplete=off");
  }
  return Page(request, profile,
              Told(request) + "<form method=post>" + fields + "<button>" + Translated(request, {"Lưu", "Save"}) +
                  "</button></form>");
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
  return Tell(request, "saved");
}

HttpAnswer ChangeAddress(Hall& hall, const HttpRequest& request, int64_t account) {
  auto form = ReadForm(request.body);
  const std::string &address = form["email"], &password = form["password"];
  if (!IsAddress(address)) return Tell(request, "no-address", "email", address);
  if (!NeedsSafePassword(hall, account)) return SaveAddress(hall, request, account, address);
  auto fits = std::make_shared<bool>();
  const std::string hash = SafeHashToWeigh(hall, account);
  return {.beside = [=] { *fits = IsPassword(password, hash); },
          .then =
              [=, &hall] {
                if (!hash.empty() && CountSafeTry(hall, account, hash, *fits)) {
                  return SaveAddress(hall, request, account, address);
                }
                return Tell(request, "wrong-safe-password", "email", address);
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
    HttpAnswer clean = GoTo(profilePath);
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
  return ShowProfile(hall, request, *owner);
}

const Service profilePage([](Hall& hall) {
  for (const char* method : {"GET", "POST"}) {
    hall.OnHttp(method, profilePath, [&hall](const HttpRequest& request) { return Profile(hall, request); });
  }
});

// ---- the password ----------------------------------------------------------------------------------
HttpAnswer ShowPasswords(const HttpRequest& request) {
  const Wording change{"Đổi mật khẩu", "Change password"};
  return Page(request, change,
              Told(request) + "<form method=post>" +
                  Field(request, {"Tên đăng nhập", "User name"},
                        "name=name autocomplete=username autocapitalize=none value=\"" +
                            Plain(ReadForm(request.query)["name"]) + '"') +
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
  const auto tell = [=](const char* outcome) { return Tell(request, outcome, "name", name); };
  if (next != form["again"]) return tell("unlike");
  if (CheckLogin(name, next) >= NoPassword) return tell("no-password");
  return signIn.ChangePassword(request.address, name, form["password"], next,
                               [=](auto account) { return tell(account ? "changed" : "wrong-password"); });
}

}  // namespace

void OfferPasswordPage(Hall& hall, const std::shared_ptr<SignIn>& signIn) {
  hall.OnHttp("GET", "/page/password", ShowPasswords);
  hall.OnHttp("POST", "/page/password",
              [signIn](const HttpRequest& request) { return ChangeSignInPassword(*signIn, request); });
}

}  // namespace plazio
