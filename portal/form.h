// Parses the data of web forms.
#pragma once
#include <map>
#include <string>

#include "portal/socket_server.h"

namespace plazio {

// Parses "name=Minh&sex=1": the body of an ordinary form, or the query of a URL. Returns the values by the fields'
// names.
std::map<std::string, std::string> ParseUrlEncoded(std::string_view text);
// Parses the body of a form that uploads files. Returns the values by the fields' names.
std::map<std::string, std::string> ParseMultipartForm(const HttpRequest& request);

}  // namespace plazio
