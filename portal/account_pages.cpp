// Web pages for a player's own account. One changes the email address that gets a new password for the player's safe.
// The other changes the password for signing in.
#include <algorithm>
#include <boost/url/url.hpp>

#include "portal/form.h"
#include "portal/gold.h"
#include "portal/html_page.h"
#include "portal/player_text.h"
#include "portal/safe_password.h"
#include "portal/sign_in.h"

namespace plazio {

namespace {

constexpr BilingualText profilePageTitle{"Tài khoản", "Account"};
const std::string profilePath = "/page/profile", profileCookieName = "plazio_profile";
const std::string outcomeParameter = "told";  // a query parameter of the pages; its value is an outcome's urlValue

// What a page shows after its form is submitted.
constexpr struct {
  std::string_view urlValue;
  BilingualText text;
  bool isSuccess = false;
} formOutcomes[] = {
    {"saved", {"Đã lưu.", "Saved."}, true},
    {"invalid-address",
     {"Địa chỉ email chưa đúng. Hãy kiểm tra rồi nhập lại.",
      "This email address is not right. Check it and enter it again."}},
    {"wrong-safe-password",
     {"Mật khẩu két chưa đúng. Hãy nhập lại; sai nhiều lần thì phải chờ.",
      "This safe password is not right. Enter it again; after too many tries, wait."}},
    {"changed",
     {"Đã đổi mật khẩu. Hãy đăng nhập lại vào ứng dụng.", "Your password is changed. Please sign in to the app again."},
     true},
    {"different-passwords",
     {"Hai lần nhập mật khẩu mới không giống nhau. Hãy nhập lại.",
      "The two new passwords are not the same. Please enter them again."}},
    {"invalid-password",
     {"Mật khẩu cần từ 6 đến 32 ký tự. Hãy chọn mật khẩu khác.",
      "A password has 6 to 32 characters. Please choose another one."}},
    {"wrong-password",
     {"Tên đăng nhập hoặc mật khẩu chưa đúng. Hãy nhập lại; sai nhiều lần thì phải chờ.",
      "This user name or password is not right. Enter it again; after too many tries, wait."}}};

std::string OutcomeMessageHtml(const HttpRequest& request) {
  const auto found = std::ranges::find(formOutcomes, ParseUrlEncoded(request.query)[outcomeParameter],
                                       [](auto& outcome) { return outcome.urlValue; });
  if (found == std::end(formOutcomes)) return "";
  return std::string(found->isSuccess ? "<p class=done>" : "<p class=wrong>") + Translated(request, found->text);
}

HttpResponse RedirectTo(std::string_view address) {
  HttpResponse response{303, "", "text/plain"};
  response.headers = {
      {"Location", std::string(address)}, {"Cache-Control", "no-store"}, {"Referrer-Policy", "no-referrer"}};
  return response;
}

// Responds to a form with a redirect back to its page, which then shows the outcome. Without the redirect, the browser
// would offer to send the form again when the player returns to the page. The page fills `value` into `fieldToRefill`.
HttpResponse RedirectToForm(const HttpRequest& request, std::string_view outcome, std::string_view fieldToRefill = "",
                            std::string_view value = "") {
  boost::urls::url page(request.path);
  page.params().append({"l", Translated(request, {"vi", "en"})});  // keeps the page's language
  page.params().append({outcomeParameter, outcome});
  if (!fieldToRefill.empty()) page.params().append({fieldToRefill, value});
  return RedirectTo(page.buffer());
}

std::string TranslatedRequiredField(const HttpRequest& request, BilingualText label, const std::string& attributes) {
  return std::string("<label>") + Translated(request, label) + "<input required " + attributes + "></label>";
}

// ---- the email address -----------------------------------------------------------------------------
bool IsEmailAddress(const std::string& input) {
  constexpr size_t maxBytes = 199;  // more than any usual address has
  const size_t at = input.find('@');
  const bool hasOneAt = at != input.npos && at == input.rfind('@');
  if (!hasOneAt || at == 0 || input.size() > maxBytes) return false;
  const size_t dot = input.find('.', at + 2);  // at least one character is between "@" and the dot
  const bool hasDomain = dot != input.npos && dot + 1 < input.size();
  return hasDomain && std::ranges::all_of(input, [](unsigned char c) { return c > ' ' && c != 127; });
}

// A new safe password is sent to the player's email address. So a thief with the player's phone must not be able to
// change this address. Players who forgot their safe password request a new one in the app first. That also needs an
// address, so players who have none can add one without the password.
bool EmailChangeNeedsSafePassword(Server& server, int64_t account) {
  return HasSafePassword(server, account) && !EmailOf(server, account).empty();
}

HttpResponse EmailChangePage(Server& server, const HttpRequest& request, int64_t account) {
  // What the player typed, if the form was refused.
  const std::string unsavedAddress = ParseUrlEncoded(request.query)["email"];
  std::string fields = TranslatedRequiredField(
      request, {"Email của bạn, để lấy lại mật khẩu két", "Your email, for a forgotten safe password"},
      "name=email type=email value=\"" +
          EscapeHtml(unsavedAddress.empty() ? EmailOf(server, account) : unsavedAddress) + '"');
  if (EmailChangeNeedsSafePassword(server, account)) {
    fields +=
        TranslatedRequiredField(request, {"Mật khẩu két, để đổi email", "Your safe password, to change the email"},
                                "name=password type=password inputmode=numeric autocomplete=off");
  }
  return HtmlPage(request, profilePageTitle,
                  OutcomeMessageHtml(request) + "<form method=post>" + fields + "<button>" +
                      Translated(request, {"Lưu", "Save"}) + "</button></form>");
}

// If somebody else changed the address, the notice warns the owner of the account.
HttpResponse SaveEmailAndNotifyOldAddress(Server& server, const HttpRequest& request, int64_t account,
                                          const std::string& validAddress) {
  const std::string oldAddress = EmailOf(server, account);
  server.database.Run("INSERT OR REPLACE INTO emails VALUES(?, ?)", account, validAddress);
  if (!oldAddress.empty() && oldAddress != validAddress) {
    const std::string name = server.accounts.Find(account)->nickname;
    server.options.sendEmail(oldAddress, "Tài khoản " + name +
                                             " đã đổi sang email khác. Nếu không phải bạn đổi, hãy liên hệ hỗ trợ. · "
                                             "The account " +
                                             name +
                                             " has another email now. If that was not you, please contact support.");
  }
  return RedirectToForm(request, "saved");
}

HttpResponse ChangeEmail(Server& server, const HttpRequest& request, int64_t account) {
  auto form = ParseUrlEncoded(request.body);
  const std::string& address = form["email"];
  const std::string& password = form["password"];
  if (!IsEmailAddress(address)) return RedirectToForm(request, "invalid-address", "email", address);
  if (!EmailChangeNeedsSafePassword(server, account))
    return SaveEmailAndNotifyOldAddress(server, request, account, address);
  auto isMatch = std::make_shared<bool>();
  const std::string hash = SafePasswordHashUnlessLockedOut(server, account);
  return {.backgroundWork = [=] { *isMatch = CheckPassword(password, hash); },
          .makeResponseAfterWork =
              [=, &server] {
                const bool isLocked = hash.empty();  // after too many failed attempts
                const bool isAccepted = !isLocked && RecordSafePasswordAttempt(server, account, hash, *isMatch);
                if (isAccepted) return SaveEmailAndNotifyOldAddress(server, request, account, address);
                return RedirectToForm(request, "wrong-safe-password", "email", address);
              }};
}

// Returns an empty string if there is no such cookie. The "; " excludes cookies whose names only end like this one.
std::string ProfileTokenFromCookie(const HttpRequest& request) {
  const std::string cookies = "; " + request.Header("Cookie"), nameStart = "; " + profileCookieName + "=";
  const size_t found = cookies.find(nameStart), begin = found + nameStart.size();
  return found == cookies.npos ? "" : cookies.substr(begin, cookies.find(';', begin) - begin);
}

HttpResponse HandleProfilePage(Server& server, const HttpRequest& request) {
  const std::string bearerToken = ParseUrlEncoded(request.query)["t"];
  const std::string profileToken = server.accounts.IssueProfilePageToken(bearerToken);
  if (!profileToken.empty()) {
    // The app opens the page with the bearer token in the URL. The browser must not keep that URL, so it gets a cookie
    // instead and is redirected to the page without the token.
    HttpResponse response = RedirectTo(profilePath);
    response.headers.emplace_back(
        "Set-Cookie", profileCookieName + "=" + profileToken + "; Path=" + profilePath + "; HttpOnly; SameSite=Strict");
    return response;
  }
  const auto owner = server.accounts.Authenticate(ProfileTokenFromCookie(request), Accounts::TokenKind::ProfilePage);
  // An invalid bearer token in the URL is refused even if the browser has a valid cookie.
  if (!owner || !bearerToken.empty()) {
    return HtmlPage(request, profilePageTitle,
                    std::string("<p>") + Translated(request, {"Vui lòng mở trang này từ ứng dụng.",
                                                              "Please open this page from the app."}));
  }
  if (request.method == "POST") return ChangeEmail(server, request, *owner);
  return EmailChangePage(server, request, *owner);
}

const ServiceRegistration profilePageService([](Server& server) {
  for (const char* method : {"GET", "POST"}) {
    server.AddHttpHandler(method, profilePath,
                          [&server](const HttpRequest& request) { return HandleProfilePage(server, request); });
  }
});

// ---- the password ----------------------------------------------------------------------------------
HttpResponse PasswordChangePage(const HttpRequest& request) {
  const BilingualText title{"Đổi mật khẩu", "Change password"};
  return HtmlPage(
      request, title,
      OutcomeMessageHtml(request) + "<form method=post>" +
          TranslatedRequiredField(request, {"Tên đăng nhập", "User name"},
                                  "name=name autocomplete=username autocapitalize=none value=\"" +
                                      EscapeHtml(ParseUrlEncoded(request.query)["name"]) + '"') +
          TranslatedRequiredField(request, {"Mật khẩu hiện tại", "Current password"},
                                  "name=password type=password autocomplete=current-password") +
          TranslatedRequiredField(request, {"Mật khẩu mới", "New password"},
                                  "name=next type=password minlength=6 maxlength=32 autocomplete=new-password") +
          TranslatedRequiredField(request, {"Nhập lại mật khẩu mới", "New password again"},
                                  "name=again type=password autocomplete=new-password") +
          "<button>" + Translated(request, title) + "</button></form>");
}

HttpResponse ChangePassword(PasswordSignIn& signIn, const HttpRequest& request) {
  auto form = ParseUrlEncoded(request.body);
  const std::string name = form["name"], newPassword = form["next"];
  const auto redirect = [=](const char* outcome) { return RedirectToForm(request, outcome, "name", name); };
  if (newPassword != form["again"]) return redirect("different-passwords");
  if (FindPasswordError(newPassword)) return redirect("invalid-password");
  return signIn.ChangePassword(request.clientAddress, name, form["password"], newPassword,
                               [=](auto account) { return redirect(account ? "changed" : "wrong-password"); });
}

}  // namespace

void RegisterPasswordChangePage(Server& server, const std::shared_ptr<PasswordSignIn>& signIn) {
  server.AddHttpHandler("GET", "/page/password", PasswordChangePage);
  server.AddHttpHandler("POST", "/page/password",
                        [signIn](const HttpRequest& request) { return ChangePassword(*signIn, request); });
}

}  // namespace plazio
