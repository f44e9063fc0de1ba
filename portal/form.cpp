#include "portal/form.h"

#include <boost/url/parse_query.hpp>
#include <ranges>

namespace plazio {

// Fields beyond this limit are ignored, because all clients wait while a form is parsed. Real forms have far fewer.
static constexpr int maxParsedFormFields = 50;

std::map<std::string, std::string> ParseUrlEncoded(std::string_view text) {
  std::map<std::string, std::string> fields;
  boost::urls::encoding_opts options;
  options.space_as_plus = true;
  if (const auto form = boost::urls::parse_query(text)) {
    for (const auto& field : *form | std::views::take(maxParsedFormFields))
      fields[field.key.decode(options)] = field.value.decode(options);
  }
  return fields;
}

std::map<std::string, std::string> ParseMultipartForm(const HttpRequest& request) {
  constexpr size_t maxBoundaryCharacters = 70;  // the limit that the format defines
  std::map<std::string, std::string> fields;
  const std::string type = request.Header("Content-Type"), parameter = "boundary=";
  const size_t found = type.find(parameter);
  if (found == type.npos) return fields;
  const std::string boundary = type.substr(found + parameter.size());
  if (boundary.size() > maxBoundaryCharacters) return fields;

  // Each part begins with a line that contains the boundary. An empty line separates the part's headers from its value.
  const std::string firstLine = "--" + boundary, end = "\r\n--" + boundary, emptyLine = "\r\n\r\n",
                    nameStart = " name=\"";
  const std::string_view body = request.body;
  size_t partStart = body.find(firstLine);
  for (int i = 0; i < maxParsedFormFields && partStart != body.npos; ++i) {
    const size_t partEnd = body.find(end, partStart + firstLine.size());
    if (partEnd == body.npos) break;
    const std::string_view part = body.substr(partStart, partEnd - partStart);
    const size_t headersEnd = part.find(emptyLine), nameAt = part.find(nameStart);
    if (headersEnd != part.npos && nameAt < headersEnd) {
      const std::string_view name = part.substr(nameAt + nameStart.size());
      fields[std::string(name.substr(0, name.find('"')))] = part.substr(headersEnd + emptyLine.size());
    }
    partStart = partEnd + 2;  // after the line break
  }
  return fields;
}

}  // namespace plazio
