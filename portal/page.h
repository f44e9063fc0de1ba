// A page for a browser, in the language of whoever asks. It runs no scripts.
//   return Page(request, {"Tin tức", "News"}, std::string("<p>") + Translated(request, {"Chào bạn!", "Hello!"}));
#pragma once
#include <string>
#include <string_view>

#include "portal/doors.h"

namespace plazio {

struct Wording {
  const char *vietnamese, *english;
};
const char* Translated(const HttpRequest& request, Wording words);
std::string Plain(std::string_view typed);  // what players have typed is never markup
HttpAnswer Page(const HttpRequest& request, Wording title, const std::string& content);

}  // namespace plazio
