#include "portal/form.h"

namespace plazio {

std::map<std::string, std::string> ReadForm(std::string_view body) {
  std::map<std::string, std::string> fields;
  auto decode = [](std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
      if (text[i] == '%' && i + 2 < text.size()) {
        plain += static_cast<char>(std::stoi(std::string(text.substr(i + 1, 2)), nullptr, 16));
        i += 2;
      } else {
        plain += text[i] == '+' ? ' ' : text[i];
      }
    }
    return plain;
  };
  while (!body.empty()) {
    std::string_view field = body.substr(0, body.find('&'));
    const size_t mark = std::min(field.find('='), field.size());
    fields[decode(field.substr(0, mark))] = decode(field.substr(std::min(mark + 1, field.size())));
    body.remove_prefix(std::min(field.size() + 1, body.size()));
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
