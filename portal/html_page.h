// Web pages without scripts, in the language that the request asks for.
//   return HtmlPage(request, {"Tin tức", "News"}, std::string("<p>") + Translated(request, {"Chào bạn!", "Hello!"}));
#pragma once
#include <string>
#include <string_view>

#include "portal/socket_server.h"

namespace plazio {

struct BilingualText {
  const char *vietnamese, *english;
};
const char* Translated(const HttpRequest& request, BilingualText words);
std::string EscapeHtml(std::string_view typed);  // for everything that players have typed
HttpResponse HtmlPage(const HttpRequest& request, BilingualText title, const std::string& content);

}  // namespace plazio
