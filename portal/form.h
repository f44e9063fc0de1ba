// What web forms bring, by the names of their fields.
#pragma once
#include <map>
#include <string>

#include "portal/socket_server.h"

namespace plazio {

std::map<std::string, std::string> ReadForm(std::string_view body);
std::map<std::string, std::string> ReadMultipartForm(const HttpRequest& request);  // of one that carries files

}  // namespace plazio
