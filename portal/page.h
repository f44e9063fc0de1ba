// A page for a browser, in the language of whoever asks. It runs no scripts.
//   return Page(request, {"Tin tức", "News"}, std::string("<p>") + Translated(request, {"Chào bạn!", "Hello!"}));
#pragma once
#include <string>
#include <string_view>

#include "portal/socket_server.h"

namespace plazio {

struct BilingualText {
  const char *vietnamese, *english;
};
const char* Translated(const HttpRequest& request, BilingualText words);
std::string EscapeHtml(std::string_view typed);  // what players have typed is never markup
HttpResponse HtmlPage(const HttpRequest& request, BilingualText title, const std::string& content);

}  // namespace plazio
