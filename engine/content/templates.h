// Files that describe objects. Each is read once into an object that never wakes; what is shown is a copy of it.
// One line is one object; engine/README.md tells how a file is written.
#pragma once
#include <functional>
#include <map>

#include "engine/content/clips.h"
#include "engine/stage/component.h"

namespace engine {

struct BadFile : std::runtime_error {  // "PopupSafe.xml:12: no field "colur""
  using std::runtime_error::runtime_error;
};
std::string ErrorPrefix(std::string_view file, std::string_view text, ptrdiff_t offset);  // "PopupSafe.xml:12: "

class Templates {
 public:
  Templates() { current = this; }
  ~Templates() { current = nullptr; }
  static inline Templates* current = nullptr;

  std::function<std::string(std::string_view name)> load;  // the text of a file, empty when there is none
  Clips clips;                                             // files of their own

  Object* FindOrLoad(std::string_view name);  // without .xml; nothing when there is no such file
  Object& Get(std::string_view name);         // throws and says what is missing
  Object& Add(std::string_view name, std::string_view text);
  std::unique_ptr<Object> Unload(std::string_view name);  // out of the list, so that its file is read again

 private:
  std::map<std::string, std::unique_ptr<Object>, std::less<>> loaded_;
  std::vector<std::string> filesBeingRead_;  // files that are being read, each because the one before it names it
};

std::string_view NameOf(const ClassInfo& info);

// A copy of the template that bears the class's name.
template <class T> T& Create(Object& parent) {
  std::string name(NameOf(T::Class()));
  Object& made = CopyTree(Templates::current->Get(name), parent);
  for (auto& component : made.Components()) {  // also one that has ended itself in its first steps
    if (T* match = dynamic_cast<T*>(component.get())) return *match;
  }
  throw BadFile(name + ".xml: its first line makes no " + name);
}

}  // namespace engine
