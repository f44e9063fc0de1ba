// Public web pages that the lobby opens in a browser: news, events, ranking, support and others.
#include "portal/form.h"
#include "portal/html_page.h"
#include "portal/server.h"

namespace plazio {

namespace {

std::string FormatGold(int64_t amount) {  // "1,234,567"
  std::string text = std::to_string(amount);
  for (int at = static_cast<int>(text.size()) - 3; at > 0; at -= 3) text.insert(at, ",");
  return text;
}

HttpResponse RankingPage(const Accounts& accounts, const HttpRequest& request) {
  const std::string callerId = ParseUrlEncoded(request.query)["userId"];
  std::string rows;
  int rank = 0;
  for (const Account& player : accounts.RichestPlayers(20)) {
    ++rank;
    rows += player.plazioId == callerId ? "<tr class=own>" : "<tr>";
    rows += "<td>" + std::to_string(rank) + "<td>" + EscapeHtml(player.nickname) + "<td>" + FormatGold(player.gold);
  }
  return HtmlPage(request, {"Bảng xếp hạng", "Ranking"}, "<table>" + rows + "</table>");
}

constexpr struct {
  const char* urlPath;
  BilingualText title, content;
} pages[] = {
    {"/page/news",
     {"Tin tức", "News"},
     {"Tiến lên, Xì tố, Mậu binh, Rummy và Tài xỉu đều đã mở. Người mới nhận 100,000 vàng.",
      "Tiến lên, Xì tố, Mậu binh, Rummy and Tài xỉu are all open. New players get 100,000 gold."}},
    {"/page/event",
     {"Quà vàng", "Gold gifts"},
     {"Hiện chưa có mã quà nào. Hẹn gặp bạn sớm!", "There is no gift code at the moment. See you soon!"}},
    {"/page/event-month/index",
     {"Sự kiện", "Events"},
     {"Tháng này chưa có sự kiện nào. Hẹn gặp bạn sớm!", "There is no event this month. See you soon!"}},
    {"/page/shop",
     {"Thẻ Zirbel", "Zirbel cards"},
     {"Hiện chưa có thẻ Zirbel nào được bán ở đây.", "No Zirbel cards are sold here at the moment."}},
    {"/page/install",
     {"Bản mới nhất", "The newest version"},
     {"Đóng trò chơi, lấy mã nguồn mới nhất bằng <code>git pull</code>, rồi chạy lại <code>./play</code>. "
      "<p>Tài khoản và vàng của bạn được giữ nguyên.",
      "Close the game, get the newest source with <code>git pull</code>, then start <code>./play</code> again. "
      "<p>Your account and your gold stay as they are."}},
    {"/page/support",
     {"Hỗ trợ", "Support"},
     {"Cổng trò chơi này chạy ngay trên máy của bạn. Ai đã bật nó thì người đó quản lý: hãy hỏi họ khi tài khoản "
      "bị khóa hoặc khi bạn quên mật khẩu đăng nhập."
      "<p>Trò chơi không chạy đúng? Đóng mọi cửa sổ của nó rồi chạy lại <code>./play</code>. "
      "Tài khoản và vàng của bạn được giữ nguyên.",
      "This portal runs on your own computer. Whoever started it looks after it: ask them when your account is locked, "
      "or when you have forgotten the password that you sign in with."
      "<p>Something does not work? Close all windows of the game, then start <code>./play</code> again. "
      "Your account and your gold stay as they are."}},
    {"/page/policy",
     {"Chính sách", "Policy"},
     {"Mọi thứ bạn làm ở đây đều nằm trên chính máy này: tài khoản, vàng, tin nhắn và ảnh của bạn. Không có gì "
      "được gửi ra ngoài."
      "<p>Mật khẩu không được lưu lại dưới dạng đọc được. Mua vàng ở đây không tốn tiền thật."
      "<p>Người quản lý cổng trò chơi này có thể đọc và xóa những gì nó lưu.",
      "All that you do here stays on this computer: your account, your gold, your messages and your photo. Nothing is "
      "sent anywhere else."
      "<p>Nobody can read your passwords where they are kept. Gold that you buy here costs no real money."
      "<p>Whoever looks after this portal can read and delete what it keeps."}}};

const ServiceRegistration publicPagesService([](Server& server) {
  for (auto& page : pages) {
    server.AddHttpHandler("GET", page.urlPath, [&page](const HttpRequest& request) {
      return HtmlPage(request, page.title, std::string("<p>") + Translated(request, page.content));
    });
  }
  server.AddHttpHandler("GET", "/page/leadboard/index",
                        [&server](const HttpRequest& request) { return RankingPage(server.accounts, request); });
});

}  // namespace
}  // namespace plazio
