// Reads the fields of components from text and copies them. A component's class lists these fields with FIELDS. Its
// source file includes this header for COMPONENT(Type), which registers the class.
#pragma once
#include <boost/describe.hpp>
#include <boost/mp11.hpp>
#include <charconv>
#include <map>

#include "engine/stage/component.h"

namespace engine {

struct BadValue : std::runtime_error {  // an unreadable value in a template or clip
  using std::runtime_error::runtime_error;
};

// Where to look for objects that a value names.
struct ReadContext {
  Object& searchRoot;
  Object& holder;  // the object with the field that is read
  // Returns null if there is no such template.
  std::function<Object*(std::string_view)> findOrLoadTemplate;
  // Searches the tree of `holder` first, then that of `searchRoot`. Returns null if there is no such object.
  Object* FindObject(std::string_view name) const;
};

// Refers to an object that code will copy: an inactive object in the same file, or another template.
struct TemplateRef {
  Ref<Object> prototype;
};

// An XML element that fills a RECORD struct: <styles type="Xito" style="blue"/>
struct RecordElement {
  std::string_view name;                                                  // the field that the element fills
  std::vector<std::pair<std::string_view, std::string_view>> attributes;  // names and values
};

// ---- reading values from text; invalid text throws BadValue -------------------------------------
std::vector<std::string_view> SplitAtSpacesAndCommas(std::string_view text);  // line breaks and tabs count as spaces
float ReadNumber(std::string_view text);
void Read(std::string_view text, bool& value, const ReadContext&);
void Read(std::string_view text, std::string& value, const ReadContext&);
// If the text has too few numbers, the last coordinates keep their values.
void Read(std::string_view text, Vec2& value, const ReadContext&);
void Read(std::string_view text, Vec3& value, const ReadContext&);
void Read(std::string_view text, Colour& value, const ReadContext&);  // rrggbb or rrggbbaa
void Read(std::string_view text, Ease& value, const ReadContext&);    // OutBack, or a curve: "0 0, 0.4 1.2, 1 1"
// Looks for an object with FindObject first, then for a template.
void Read(std::string_view text, TemplateRef& value, const ReadContext& context);
void Read(std::string_view text, Ref<Object>& value, const ReadContext& context);
Object& FindObjectOrThrow(std::string_view name, const ReadContext& context);
[[noreturn]] void ThrowMissingComponent(std::string_view objectName, const std::type_info& wantedType);

template <class T>
requires std::is_arithmetic_v<T>
void Read(std::string_view text, T& value, const ReadContext&) {
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error == std::errc{} && end == text.data() + text.size()) return;
  throw BadValue("\"" + std::string(text) + "\" is not a" + (std::is_integral_v<T> ? " whole number" : " number"));
}
template <class E>
requires std::is_enum_v<E>
void Read(std::string_view text, E& value, const ReadContext&) {
  if (boost::describe::enum_from_string(std::string(text).c_str(), value)) return;
  std::string choices;
  boost::mp11::mp_for_each<boost::describe::describe_enumerators<E>>(
      [&](auto e) { choices.append(" ").append(e.name); });
  throw BadValue("\"" + std::string(text) + "\" is none of" + choices);
}
template <class T> void Read(std::string_view text, Ref<T>& value, const ReadContext& context) {
  value = FindObjectOrThrow(text, context).Get<T>();
  if (!value) ThrowMissingComponent(text, typeid(T));
}
template <class T> void Read(std::string_view text, std::vector<T>& values, const ReadContext& context) {
  values.clear();
  for (auto word : SplitAtSpacesAndCommas(text)) {
    T value{};
    Read(word, value, context);
    values.push_back(std::move(value));
  }
}

// ---- records: plain structs whose fields RECORD(Type, a, b) lists --------------------------------
#define RECORD(Type, ...) BOOST_DESCRIBE_STRUCT(Type, (), (__VA_ARGS__))

template <class T>
constexpr bool isRecord =
    std::is_class_v<T>&& boost::describe::has_describe_members<T>::value && !std::is_base_of_v<Entity, T>;

constexpr std::string_view StripTrailingUnderscore(std::string_view member) {  // templates write "title" for title_
  return member.ends_with('_') ? member.substr(0, member.size() - 1) : member;
}

template <class T>
using FieldsOf = boost::describe::describe_members<T, boost::describe::mod_any_access | boost::describe::mod_inherited>;
template <class T>
using MethodsOf = boost::describe::describe_members<T, boost::describe::mod_any_access | boost::describe::mod_function |
                                                           boost::describe::mod_inherited>;

template <class T> void FillRecord(const RecordElement& element, T& record, const ReadContext& context) {
  for (auto [name, text] : element.attributes) {
    bool found = false;
    boost::mp11::mp_for_each<FieldsOf<T>>([&](auto field) {
      if (name != StripTrailingUnderscore(field.name)) return;
      Read(text, record.*field.pointer, context);
      found = true;
    });
    if (!found) throw BadValue("no field \"" + std::string(name) + "\" in <" + std::string(element.name) + ">");
  }
}

// ---- copying fields -----------------------------------------------------------------------------
template <class T> void CopyAndRemapRefs(T& to, const T& from) { to = from; }  // for values without references
// If the target is also copied, the new reference points to its copy.
template <class T> void CopyAndRemapRefs(Ref<T>& to, const Ref<T>& from) {
  const T* target = from.Get();
  const Entity* copy = nullptr;
  if constexpr (std::is_base_of_v<Entity, T>) {
    if (target) copy = static_cast<const Entity*>(target)->copyBeingMade;
  } else {  // T is an interface that components implement
    if (target) copy = dynamic_cast<const Entity&>(*target).copyBeingMade;
  }
  to = copy ? Ref<T>(dynamic_cast<T*>(const_cast<Entity*>(copy))) : from;
}
template <class T> void CopyAndRemapRefs(OptionalRef<T>& to, const OptionalRef<T>& from) {
  CopyAndRemapRefs(static_cast<Ref<T>&>(to), static_cast<const Ref<T>&>(from));
}
inline void CopyAndRemapRefs(TemplateRef& to, const TemplateRef& from) {
  CopyAndRemapRefs(to.prototype, from.prototype);
}
template <class T> void CopyAndRemapRefs(std::vector<T>& to, const std::vector<T>& from) {
  to.resize(from.size());
  for (size_t i = 0; i < from.size(); ++i) CopyAndRemapRefs(to[i], from[i]);
}
template <class T>
requires isRecord<T>
void CopyAndRemapRefs(T& to, const T& from) {
  boost::mp11::mp_for_each<FieldsOf<T>>([&](auto field) { CopyAndRemapRefs(to.*field.pointer, from.*field.pointer); });
}

// ---- references that a template does not set ----------------------------------------------------
template <class T> T* ObjectOrComponent(Object& object) {
  if constexpr (std::is_same_v<T, Object>) {
    return &object;
  } else {
    return object.Get<T>();
  }
}
template <class T>
void TryBindIfEmpty(T&, std::string_view, Object&) {}  // for fields that are not references; does nothing
// Sets an empty Ref to the descendant that has the name of the field.
template <class T> void TryBindIfEmpty(Ref<T>& reference, std::string_view fieldName, Object& holder) {
  if (reference) return;
  if (Object* found = holder.FindDescendant(fieldName)) reference = ObjectOrComponent<T>(*found);
}
template <class T> void TryBindIfEmpty(OptionalRef<T>& reference, std::string_view fieldName, Object& holder) {
  TryBindIfEmpty(static_cast<Ref<T>&>(reference), fieldName, holder);
}
// Fills an empty list with those children of the descendant that have the right type.
template <class T> void TryBindIfEmpty(std::vector<Ref<T>>& list, std::string_view fieldName, Object& holder) {
  Object* found = list.empty() ? holder.FindDescendant(fieldName) : nullptr;
  if (!found) return;
  for (auto& child : found->Children()) {
    if (T* match = ObjectOrComponent<T>(*child)) list.push_back(match);
  }
}

template <class T> bool IsEmptyRequiredRef(const T&) { return false; }  // also for an OptionalRef, which may be empty
template <class T> bool IsEmptyRequiredRef(const Ref<T>& reference) { return !reference; }

// ---- the numbers of fields that a clip can change gradually --------------------------------------
template <class T> std::span<float> AnimatableNumbers(T&) { return {}; }
inline std::span<float> AnimatableNumbers(float& value) { return {&value, 1}; }
inline std::span<float> AnimatableNumbers(Vec2& value) { return {&value.x, 2}; }
inline std::span<float> AnimatableNumbers(Vec3& value) { return {&value.x, 3}; }

// ---- the functions above, for fields that are found by name --------------------------------------
struct FieldType {  // one for each C++ type of a field
  void (*read)(void* value, std::string_view text, const ReadContext& context);
  // Fills a record, or adds one to a list of records. Returns false for all other fields.
  bool (*readIfRecord)(void* value, const RecordElement& element, const ReadContext& context);
  void (*tryBindIfEmpty)(void* value, std::string_view fieldName, Object& holder);
  void (*copyAndRemapRefs)(void* to, const void* from);
  std::span<float> (*animatableNumbers)(void* value);
  bool (*isEmptyRequiredRef)(const void* value);
};

// The type of a vector's items, or void for other types.
template <class T> struct ListItem { using Type = void; };
template <class T> struct ListItem<std::vector<T>> { using Type = T; };

template <class T> const FieldType& FieldTypeOf() {
  static constexpr FieldType type{
      .read =
          [](void* value, std::string_view text, const ReadContext& context) {
            if constexpr (isRecord<T> || isRecord<typename ListItem<T>::Type>) {
              throw BadValue("\"" + std::string(text) + "\" cannot set this field; use an element of its own");
            } else if constexpr (requires { Read(text, std::declval<T&>(), context); }) {
              Read(text, *static_cast<T*>(value), context);
            } else {
              throw BadValue("can only be set by code");
            }
          },
      .readIfRecord =
          [](void* value, const RecordElement& element, const ReadContext& context) {
            if constexpr (isRecord<T>) {
              FillRecord(element, *static_cast<T*>(value), context);
              return true;
            } else if constexpr (isRecord<typename ListItem<T>::Type>) {
              FillRecord(element, static_cast<T*>(value)->emplace_back(), context);
              return true;
            } else {
              return false;
            }
          },
      .tryBindIfEmpty = [](void* value, std::string_view fieldName,
                           Object& holder) { TryBindIfEmpty(*static_cast<T*>(value), fieldName, holder); },
      .copyAndRemapRefs =
          [](void* to, const void* from) { CopyAndRemapRefs(*static_cast<T*>(to), *static_cast<const T*>(from)); },
      .animatableNumbers = [](void* value) { return AnimatableNumbers(*static_cast<T*>(value)); },
      .isEmptyRequiredRef = [](const void* value) { return IsEmptyRequiredRef(*static_cast<const T*>(value)); }};
  return type;
}

struct Field {
  std::string_view name;  // as templates write it, without a final "_"
  void* (*addressIn)(Component&);
  const FieldType* type;
};
// A method that FIELDS lists, so that it can be called by its name.
struct Method {
  std::string_view name;  // as in C++
  void (*call)(Component&);
};

struct ClassInfo {
  std::string_view name;  // without a namespace
  std::vector<Field> fields = {};
  std::vector<Method> methods = {};
  Component& (*addTo)(Object&) = nullptr;  // adds a new component of this class to the object
  const std::type_info* type = nullptr;    // null for Component itself
  const Field* FindField(std::string_view field) const;
  // Returns null if no class has this name. Throws BadValue if several have it.
  static const ClassInfo* FindClass(std::string_view name);
};
// Lets FindClass find the class. If another class has the same name, this returns false, and FindClass throws for both.
bool RegisterClass(const ClassInfo& info);
// Sets each empty Ref of the component to the descendant that has the name of the field.
void BindEmptyRefs(Component& component);

// ---- methods that are called by their name ------------------------------------------------------
bool CallMethod(Component& component, std::string_view method);  // returns false if the component has no such method
// Returns the nearest component, on this object or an ancestor, that has this method, or null.
Component* FindMethodOwner(const Object& from, std::string_view method);
// Calls the method of the component that FindMethodOwner returns. Logs an error if there is none. Does nothing if the
// name is empty.
void CallNearestMethod(const Object& from, std::string_view method);

template <class T> ClassInfo MakeClassInfo(std::string_view name) {
  ClassInfo info{name};
  info.addTo = [](Object& object) -> Component& { return object.Add<T>(); };
  info.type = &typeid(T);
  boost::mp11::mp_for_each<FieldsOf<T>>([&]<class F>(F) {
    using Value = std::remove_reference_t<decltype(std::declval<T&>().*F::pointer)>;
    info.fields.push_back({StripTrailingUnderscore(F::name),
                           [](Component& c) -> void* { return &(static_cast<T&>(c).*F::pointer); },
                           &FieldTypeOf<Value>()});
  });
  boost::mp11::mp_for_each<MethodsOf<T>>([&]<class F>(F) {
    info.methods.push_back({F::name, [](Component& c) { (static_cast<T&>(c).*F::pointer)(); }});
  });
  return info;
}

#define COMPONENT(Type)                                            \
  const ::engine::ClassInfo& Type::Class() {                       \
    static const auto info = ::engine::MakeClassInfo<Type>(#Type); \
    return info;                                                   \
  }                                                                \
  [[maybe_unused]] static const bool Type##IsKnown = ::engine::RegisterClass(Type::Class());

}  // namespace engine
