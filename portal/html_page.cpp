#include "portal/html_page.h"

#include "portal/form.h"

namespace plazio {

namespace {

// The app puts the language into the URL, as `l` or `language`. For other URLs, the browser's language counts.
bool IsEnglishRequested(const HttpRequest& request) {
  auto parameters = ParseUrlEncoded(request.query);
  const std::string& language = parameters["l"].empty() ? parameters["language"] : parameters["l"];
  if (!language.empty()) return language == "en";
  const std::string browserLanguages = request.Header("Accept-Language");  // in order of preference
  return browserLanguages.find("en") < browserLanguages.find("vi");
}

constexpr const char* pageStyle = R"(
:root { color-scheme: dark }
body { margin: 0; padding: 8vh 20px; background: #170b09; color: #f7ecd6; font: 18px/1.6 Lato, sans-serif }
main { max-width: 560px; margin: auto; padding: 12px 28px 24px; border: 1.5px solid #7a4a38; border-radius: 16px;
  background: linear-gradient(#481e18, #2b110e) }
h1 { color: #e8c07a; font-weight: 600 }
a, code { color: #e8c07a }
table { width: 100%; border-collapse: collapse }
td { padding: 8px 4px; border-top: 1px solid #7a4a38 }
td:last-child { text-align: right; color: #e8c07a }
label { display: block; margin: 16px 0 }
input, button { display: block; box-sizing: border-box; width: 100%; margin-top: 4px; padding: 10px 14px;
  border: 1.5px solid #7a4a38; border-radius: 10px; font: inherit }
input { background: #1d0d0b; color: inherit }
input:focus { outline: 2px solid #e8c07a }
button { margin-top: 24px; border-color: #e8c07a; background: #e8c07a; color: #2b110e; font-weight: 600 }
.own { font-weight: bold; background: #126450 }
.done, .wrong { padding: 10px 14px; border-radius: 10px }
.done { background: #126450 }
.wrong { border: 1.5px solid #e2604a; color: #ff8a73 }
@media (max-width: 600px) { body { padding: 12px } main { padding: 4px 18px 20px } h1 { font-size: 28px } }
)";

}  // namespace

const char* Translated(const HttpRequest& request, BilingualText text) {
  return IsEnglishRequested(request) ? text.english : text.vietnamese;
}

std::string EscapeHtml(std::string_view input) {
  std::string text;
  for (char c : input) {
    if (c == '<' || c == '>' || c == '&' || c == '"' || c == '\'') {
      text += "&#" + std::to_string(int(c)) + ';';
    } else {
      text += c;
    }
  }
  return text;
}

HttpResponse HtmlPage(const HttpRequest& request, BilingualText title, const std::string& contentHtml) {
  const std::string heading = Translated(request, title);
  // Many pages show private data. So browsers must not store the pages, show them in a frame of another site, or send
  // their URL to other sites.
  return {.body = std::string("<!doctype html><html lang=") + Translated(request, {"vi", "en"}) +
                  "><meta charset=utf-8><meta name=viewport content=\"width=device-width, initial-scale=1\"><style>" +
                  pageStyle + "</style><title>" + heading + "</title><main><h1>" + heading + "</h1>" + contentHtml +
                  "</main></html>",
          .contentType = "text/html",
          .headers = {{"Cache-Control", "no-store"},
                      {"Content-Security-Policy", "frame-ancestors 'none'"},
                      {"Referrer-Policy", "no-referrer"}}};
}

}  // namespace plazio
