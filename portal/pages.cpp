// The pages that the lobby opens in a browser: news, events and the ranking. They run no scripts, and make no use of
// the tokens in their addresses.
#include <algorithm>

#include "portal/form.h"
#include "portal/gold.h"

namespace plazio {

namespace {

struct Text {
  const char *vietnamese, *english;
};

bool IsEnglish(const HttpRequest& request) {
  const std::string query = '&' + request.query + '&';
  return query.find("&l=en&") != query.npos || query.find("&language=en&") != query.npos;
}

std::string Plain(std::string_view typed) {  // what players have typed is never markup
  std::string text;
  for (char c : typed) {
    if (c == '<' || c == '>' || c == '&' || c == '"') {
      text += "&#" + std::to_string(int(c)) + ';';
    } else {
      text += c;
    }
  }
  return text;
}

std::string Money(int64_t amount) {
  std::string text = std::to_string(amount);
  for (int at = static_cast<int>(text.size()) - 3; at > 0; at -= 3) text.insert(at, ",");
  return text;
}

HttpAnswer Page(const HttpRequest& request, Text title, const std::string& content) {
  const bool isEnglish = IsEnglish(request);
  const std::string heading = isEnglish ? title.english : title.vietnamese;
  return {200,
          std::string("<!doctype html><html lang=") + (isEnglish ? "en" : "vi") +
              R"(><meta charset=utf-8><meta name=viewport content="width=device-width">
<style>
body { margin: 0; padding: 8vh 20px; background: #170b09; color: #f7ecd6; font: 18px/1.6 Lato, sans-serif }
main { max-width: 560px; margin: auto; padding: 12px 28px 24px; border: 1.5px solid #7a4a38; border-radius: 16px;
  background: linear-gradient(#481e18, #2b110e) }
h1 { color: #e8c07a; font-weight: 600 }
table { width: 100%; border-collapse: collapse }
td { padding: 8px 4px; border-top: 1px solid #7a4a38 }
td:last-child { text-align: right; color: #e8c07a }
input, button { padding: 8px 12px; border: 1px solid #7a4a38; border-radius: 8px; font: inherit }
button { background: #e8c07a }
.own { font-weight: bold; background: #126450 }
</style><title>)" +
              heading + "</title><main><h1>" + heading + "</h1>" + content + "</main></html>",
          "text/html"};
}

HttpAnswer RankingPage(const Accounts& accounts, const HttpRequest& request) {
  std::string rows;
  int place = 0;
  for (const Account& player : accounts.Richest(20)) {
    const bool isAsking = ('&' + request.query + '&').find("&userId=" + player.plazioId + '&') != std::string::npos;
    rows += std::string(isAsking ? "<tr class=own>" : "<tr>") + "<td>" + std::to_string(++place) + "<td>" +
            Plain(player.nickname) + "<td>" + Money(player.gold);
  }
  return Page(request, {"Bảng xếp hạng", "Ranking"}, "<table>" + rows + "</table>");
}

// His account: the address that a forgotten safe password goes to. Its link holds his token and his portal id.
HttpAnswer Profile(Hall& hall, const HttpRequest& request) {
  const Text title{"Tài khoản", "Account"};
  const bool isEnglish = IsEnglish(request);
  auto link = ReadForm(request.query), form = ReadForm(request.body);
  const auto owner = hall.accounts.Owner(link["t"], Accounts::Token::Identity);
  if (!owner) {
    return Page(request, title,
                isEnglish ? "<p>Please open this page from the app." : "<p>Vui lòng mở trang này từ ứng dụng.");
  }
  std::string told;
  if (request.method == "POST") {
    const std::string& address = form["email"];
    const size_t at = address.find('@');
    const bool isAddress = at != 0 && at + 1 < address.size() && address.size() < 200 &&
                           std::ranges::all_of(address, [](unsigned char c) { return c > ' ' && c != 127; });
    if (isAddress) hall.database.Run("INSERT OR REPLACE INTO emails VALUES(?, ?)", *owner, address);
    told = isAddress ? (isEnglish ? "<p class=own>Saved." : "<p class=own>Đã lưu.")
                     : (isEnglish ? "<p>This email address is not right. Check it and enter it again."
                                  : "<p>Địa chỉ email chưa đúng. Hãy kiểm tra rồi nhập lại.");
  }
  const std::string address = EmailOf(hall, *owner);
  return Page(
      request, title,
      told + "<form method=post><p>" +
          (isEnglish ? "Your email, for a forgotten safe password:" : "Email của bạn, để lấy lại mật khẩu két:") +
          "<p><input name=email type=email required value=\"" + Plain(address) + "\"> <button>" +
          (isEnglish ? "Save" : "Lưu") + "</button></form>");
}

void OfferPages(Hall& hall) {
  auto offer = [&hall](const std::string& name, Text title, Text content) {
    hall.OnHttp("GET", "/page/" + name, [title, content](const HttpRequest& request) {
      return Page(request, title, std::string("<p>") + (IsEnglish(request) ? content.english : content.vietnamese));
    });
  };
  offer("news", {"Tin tức", "News"},
        {"Tiến lên, Xì tố, Mậu binh, Rummy và Tài xỉu đều đã mở. Người mới nhận 100,000 vàng.",
         "Tiến lên, Xì tố, Mậu binh, Rummy and Tài xỉu are all open. New players get 100,000 gold."});
  offer("event", {"Quà vàng", "Gold gifts"},
        {"Hiện chưa có mã quà nào. Hẹn gặp bạn sớm!", "There is no gift code at the moment. See you soon!"});
  offer("event-month/index", {"Sự kiện", "Events"},
        {"Tháng này chưa có sự kiện nào. Hẹn gặp bạn sớm!", "There is no event this month. See you soon!"});
  const Text later{"Trang này chưa mở. Mời bạn quay lại sau nhé.",
                   "This page is not open yet. Please come back later."};
  offer("shop", {"Cửa hàng", "Shop"}, later);
  offer("support", {"Hỗ trợ", "Support"}, later);
  offer("password", {"Mật khẩu", "Password"}, later);
  offer("install", {"Cài đặt", "Install"}, later);
  for (const char* method : {"GET", "POST"}) {
    hall.OnHttp(method, "/page/profile", [&hall](const HttpRequest& request) { return Profile(hall, request); });
  }
  hall.OnHttp("GET", "/page/leadboard/index",
              [&hall](const HttpRequest& request) { return RankingPage(hall.accounts, request); });
}

const Service pagesService(OfferPages);

}  // namespace
}  // namespace plazio
