#include "portal/form.h"

#include <boost/url/parse_query.hpp>

namespace plazio {

std::map<std::string, std::string> ReadForm(std::string_view body) {
  std::map<std::string, std::string> fields;
  boost::urls::encoding_opts options;
  options.space_as_plus = true;
  if (const auto form = boost::urls::parse_query(body)) {
    for (const auto& field : *form) fields[field.key.decode(options)] = field.value.decode(options);
  }
  return fields;
}

std::map<std::string, std::string> ReadParts(const HttpRequest& request) {
  std::map<std::string, std::string> parts;
  const std::string type = request.Header("Content-Type"), mark = "boundary=";
  const size_t found = type.find(mark);
  if (found == type.npos) return parts;
  const std::string line = "--" + type.substr(found + mark.size());
  const std::string& body = request.body;
  for (size_t at = body.find(line); at != body.npos;) {
    const size_t next = body.find("\r\n" + line, at + line.size());
    if (next == body.npos) break;
    const size_t value = body.find("\r\n\r\n", at), name = body.find(" name=\"", at);
    if (value < next && name < value) {
      const size_t from = name + 7;
      parts[body.substr(from, body.find('"', from) - from)] = body.substr(value + 4, next - value - 4);
    }
    at = next + 2;
  }
  return parts;
}

}  // namespace plazio
