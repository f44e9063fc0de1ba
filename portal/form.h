// Parses web forms. Both functions return the fields' values by name.
#pragma once
#include <map>
#include <string>

#include "portal/socket_server.h"

namespace plazio {

std::map<std::string, std::string> ReadForm(std::string_view body);
std::map<std::string, std::string> ReadMultipartForm(const HttpRequest& request);  // a form that uploads files

}  // namespace plazio
