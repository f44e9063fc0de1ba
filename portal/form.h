// Parses web forms. Both functions return the fields' values by name.
#pragma once
#include <map>
#include <string>

#include "portal/socket_server.h"

namespace plazio {

std::map<std::string, std::string> ParseUrlEncoded(std::string_view body);
std::map<std::string, std::string> ParseMultipartForm(const HttpRequest& request);  // a form that uploads files

}  // namespace plazio
