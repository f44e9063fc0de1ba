#include "engine/content/fields.h"

#include <boost/core/demangle.hpp>

#include "engine/stage/log.h"

namespace engine {

namespace {
std::map<std::string_view, const ClassInfo*>& ClassesByName() {
  static std::map<std::string_view, const ClassInfo*> classes;  // null if several classes have the same name
  return classes;
}
}  // namespace

Object* ReadContext::FindObject(std::string_view name) const {
  if (holder.name == name) return &holder;
  if (Object* found = holder.FindDescendant(name)) return found;
  return searchRoot.name == name ? &searchRoot : searchRoot.FindDescendant(name);
}

std::vector<std::string_view> SplitAtSpacesAndCommas(std::string_view text) {
  std::vector<std::string_view> words;
  while (true) {
    size_t from = text.find_first_not_of(" ,\t\r\n");
    if (from == text.npos) return words;
    size_t end = std::min(text.find_first_of(" ,\t\r\n", from), text.size());
    words.push_back(text.substr(from, end - from));
    text.remove_prefix(end);
  }
}

float ReadNumber(std::string_view text) {
  float number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error == std::errc{} && end == text.data() + text.size()) return number;
  throw BadValue("\"" + std::string(text) + "\" is not a number");
}

void Read(std::string_view text, bool& value, const ReadContext&) {
  if (text != "true" && text != "false") throw BadValue("\"" + std::string(text) + "\" is neither true nor false");
  value = text == "true";
}
void Read(std::string_view text, std::string& value, const ReadContext&) { value = text; }

// If the text has too few numbers, the remaining values stay as they are.
static void ReadNumbers(std::string_view text, std::span<float> values) {
  auto words = SplitAtSpacesAndCommas(text);
  if (words.empty() || words.size() > values.size()) {
    throw BadValue("\"" + std::string(text) + "\" is not one to " + std::to_string(values.size()) + " numbers");
  }
  for (size_t i = 0; i < words.size(); ++i) values[i] = ReadNumber(words[i]);
}
void Read(std::string_view text, Vec3& value, const ReadContext&) { ReadNumbers(text, {&value.x, 3}); }
void Read(std::string_view text, Vec2& value, const ReadContext&) { ReadNumbers(text, {&value.x, 2}); }
void Read(std::string_view text, Colour& value, const ReadContext&) {
  uint32_t rgba = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), rgba, /*base=*/16);
  if (error != std::errc{} || end != text.data() + text.size() || (text.size() != 6 && text.size() != 8)) {
    throw BadValue("\"" + std::string(text) + "\" is not a colour: rrggbb or rrggbbaa");
  }
  if (text.size() == 6) rgba = rgba << 8 | 0xff;
  value = {static_cast<uint8_t>(rgba >> 24), static_cast<uint8_t>(rgba >> 16), static_cast<uint8_t>(rgba >> 8),
           static_cast<uint8_t>(rgba)};
}
void Read(std::string_view text, Ease& value, const ReadContext&) {
  static const std::map<std::string_view, float (*)(float)> easesByName{
      {"Linear", Linear}, {"InOutQuad", InOutQuad}, {"InQuad", InQuad},       {"OutQuad", OutQuad},
      {"InBack", InBack}, {"OutBack", OutBack},     {"InOutBack", InOutBack}, {"OutElastic", OutElastic}};
  if (auto known = easesByName.find(text); known != easesByName.end()) {
    value = known->second;
    return;
  }
  auto words = SplitAtSpacesAndCommas(text);
  std::vector<Vec2> points;
  for (size_t i = 0; i + 1 < words.size(); i += 2) points.push_back({ReadNumber(words[i]), ReadNumber(words[i + 1])});
  auto isNotAscending = [](Vec2 a, Vec2 b) { return a.x >= b.x; };
  if (words.size() % 2 || points.size() < 2 || std::ranges::adjacent_find(points, isNotAscending) != points.end()) {
    throw BadValue("\"" + std::string(text) + "\" is neither an ease nor a curve like \"0 0, 0.4 1.2, 1 1\"");
  }
  value = SmoothCurve(std::move(points));
}
void Read(std::string_view text, TemplateRef& value, const ReadContext& context) {
  Object* found = context.FindObject(text);
  if (!found && context.findOrLoadTemplate) found = context.findOrLoadTemplate(text);
  if (!found) throw BadValue("no object or template \"" + std::string(text) + "\"");
  value.prototype = found;
}
void Read(std::string_view text, Ref<Object>& value, const ReadContext& context) {
  value = FindObjectOrThrow(text, context);
}

Object& FindObjectOrThrow(std::string_view name, const ReadContext& context) {
  if (Object* found = context.FindObject(name)) return *found;
  throw BadValue("no object \"" + std::string(name) + "\"");
}
void ThrowMissingComponent(std::string_view objectName, const std::type_info& wantedType) {
  throw BadValue("object \"" + std::string(objectName) + "\" has no " + boost::core::demangle(wantedType.name()));
}

const Field* ClassInfo::FindField(std::string_view field) const {
  auto found = std::ranges::find(fields, field, &Field::name);
  return found == fields.end() ? nullptr : &*found;
}
const ClassInfo* ClassInfo::FindClass(std::string_view name) {
  auto found = ClassesByName().find(name);
  if (found == ClassesByName().end()) return nullptr;
  if (!found->second) throw BadValue("two components are called \"" + std::string(name) + "\"");
  return found->second;
}
bool RegisterClass(const ClassInfo& info) {
  auto [registered, isNew] = ClassesByName().emplace(info.name, &info);
  if (!isNew) registered->second = nullptr;
  return isNew;
}

void BindEmptyRefs(Component& component) {
  for (auto& field : component.Info().fields)
    field.type->tryBindIfEmpty(field.addressIn(component), field.name, component.object);
}

static const Method* FindMethod(const Component& component, std::string_view method) {
  auto& all = component.Info().methods;
  auto found = std::ranges::find(all, method, &Method::name);
  return found == all.end() ? nullptr : &*found;
}

bool CallMethod(Component& component, std::string_view method) {
  const Method* found = FindMethod(component, method);
  if (!found) return false;
  found->call(component);
  return true;
}

Component* FindMethodOwner(const Object& from, std::string_view method) {
  for (const Object* object = &from; object; object = object->Parent()) {
    for (auto& component : object->Components()) {
      if (component->IsAlive() && FindMethod(*component, method)) return component.get();
    }
  }
  return nullptr;
}

void CallNearestMethod(const Object& from, std::string_view method) {
  if (method.empty()) return;
  if (Component* owner = FindMethodOwner(from, method)) {
    TryOrLog(*owner, std::string(method).c_str(), [&] { CallMethod(*owner, method); });
  } else {
    Print(LogType::Error,
          from.name + ": no component on this object or an ancestor has a method " + std::string(method));
  }
}

}  // namespace engine
