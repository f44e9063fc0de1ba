#include "portal/form.h"

#include <boost/url/parse_query.hpp>
#include <ranges>

namespace plazio {

static constexpr int maxFormFields = 50;  // far more than real forms have; all clients wait while a form is parsed

std::map<std::string, std::string> ParseUrlEncoded(std::string_view body) {
  std::map<std::string, std::string> fields;
  boost::urls::encoding_opts options;
  options.space_as_plus = true;
  if (const auto form = boost::urls::parse_query(body)) {
    for (const auto& field : *form | std::views::take(maxFormFields))
      fields[field.key.decode(options)] = field.value.decode(options);
  }
  return fields;
}

std::map<std::string, std::string> ParseMultipartForm(const HttpRequest& request) {
  constexpr size_t longestMark = 70;  // characters, by the format's definition
  std::map<std::string, std::string> parts;
  const std::string type = request.Header("Content-Type"), mark = "boundary=";
  const size_t found = type.find(mark);
  if (found == type.npos || type.size() - found - mark.size() > longestMark) return parts;
  const std::string line = "--" + type.substr(found + mark.size()), end = "\r\n" + line;
  const std::string_view body = request.body;
  size_t at = body.find(line);
  for (int i = 0; i < maxFormFields && at != body.npos; ++i) {
    const size_t next = body.find(end, at + line.size());
    if (next == body.npos) break;
    const std::string_view part = body.substr(at, next - at);  // limits the searches below to this part
    const size_t value = part.find("\r\n\r\n"), name = part.find(" name=\"");
    if (value != part.npos && name < value) {
      const std::string_view named = part.substr(name + 7);
      parts[std::string(named.substr(0, named.find('"')))] = part.substr(value + 4);
    }
    at = next + 2;
  }
  return parts;
}

}  // namespace plazio
