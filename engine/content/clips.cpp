#include "engine/content/clips.h"

#include <pugixml.hpp>

#include "engine/content/fields.h"
#include "engine/content/templates.h"

namespace engine {

namespace {

std::string_view Trim(std::string_view text) {
  constexpr std::string_view whitespace = " \t\r\n";
  const size_t first = text.find_first_not_of(whitespace);
  if (first == text.npos) return {};
  const size_t last = text.find_last_not_of(whitespace);
  return text.substr(first, last - first + 1);
}

std::vector<Clip::Key> ReadKeys(std::string_view text) {  // "0: 0 -180; 0.5: 0 0"
  std::vector<Clip::Key> keys;
  while (!text.empty()) {
    std::string_view key = text.substr(0, text.find(';'));
    text.remove_prefix(std::min(key.size() + 1, text.size()));
    size_t colon = key.find(':');
    if (colon == key.npos) throw BadValue("\"" + std::string(key) + "\" is not a key: \"0.5: value\"");
    keys.push_back({ReadNumber(Trim(key.substr(0, colon))), std::string(Trim(key.substr(colon + 1)))});
    if (keys.size() > 1 && keys.back().time < keys[keys.size() - 2].time) throw BadValue("keys go back in time");
  }
  if (keys.empty()) throw BadValue("no keys");
  return keys;
}

}  // namespace

Clip::Clip(std::string_view name, std::string_view xml) {
  pugi::xml_document document;
  auto result = document.load_buffer(xml.data(), xml.size());
  if (!result) throw BadFile(ErrorPrefix(name, xml, result.offset) + result.description());
  pugi::xml_node node = document.document_element();  // the element that is being read; errors name its line
  auto checkAttributes = [&](std::initializer_list<std::string_view> allowed) {
    for (auto& attribute : node.attributes()) {
      if (std::ranges::find(allowed, attribute.name()) == allowed.end()) {
        throw BadValue("unknown attribute \"" + std::string(attribute.name()) + "\" in <" + node.name() + ">");
      }
    }
  };
  try {
    if (node.name() != std::string_view("Clip")) throw BadValue("a clip begins with <Clip>");
    checkAttributes({"seconds", "loop"});
    float givenSeconds = node.attribute("seconds") ? ReadNumber(node.attribute("seconds").value()) : 0;
    loop = node.attribute("loop").as_bool();
    for (auto& child : document.document_element().children()) {
      if (child.type() != pugi::node_element) continue;
      node = child;
      if (node.name() == std::string_view("Call")) {
        checkAttributes({"at", "name"});
        eventMarkers.push_back({ReadNumber(node.attribute("at").value()), node.attribute("name").value()});
        seconds = std::max(seconds, eventMarkers.back().time);
        continue;
      }
      for (auto& attribute : node.attributes()) {
        tracks.push_back({.objectName = node.name(),
                          .fieldName = attribute.name(),
                          .keys = ReadKeys(attribute.value()),
                          .errorPrefix = ErrorPrefix(name, xml, node.offset_debug())});
        seconds = std::max(seconds, tracks.back().keys.back().time);
      }
    }
    if (givenSeconds && givenSeconds < seconds) throw BadValue("there are keys or calls after the end");
    seconds = std::max(seconds, givenSeconds);
  } catch (const BadValue& error) {
    throw BadFile(ErrorPrefix(name, xml, node.offset_debug()) + error.what());
  }
  std::ranges::stable_sort(eventMarkers, {}, &EventMarker::time);
}

std::shared_ptr<const Clip> Clips::FindOrLoad(std::string_view name) {
  if (auto known = loaded_.find(name); known != loaded_.end()) return known->second;
  std::string text = readXmlFile && !name.empty() ? readXmlFile(name) : "";
  return text.empty() ? nullptr : Add(name, text);
}

std::shared_ptr<const Clip> Clips::Add(std::string_view name, std::string_view xml) {
  auto clip = std::make_shared<const Clip>(name, xml);
  loaded_[std::string(name)] = clip;
  return clip;
}

}  // namespace engine
