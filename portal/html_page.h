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
const char* Translated(const HttpRequest& request, BilingualText text);
std::string EscapeHtml(std::string_view input);  // for all text that players typed, also in quoted attributes
HttpResponse HtmlPage(const HttpRequest& request, BilingualText title, const std::string& contentHtml);

}  // namespace plazio
