// Parses the data of web forms. Both functions return the values by the fields' names.
#pragma once
#include <map>
#include <string>

#include "portal/socket_server.h"

namespace plazio {

// Parses "name=Minh&sex=1": the body of an ordinary form, or the query of a URL.
std::map<std::string, std::string> ParseUrlEncoded(std::string_view text);
// Parses the body of a form that uploads files.
std::map<std::string, std::string> ParseMultipartForm(const HttpRequest& request);

}  // namespace plazio
