// Templates: XML files that describe objects. Each is read once into an inactive object, which is copied to the stage.
// engine/README.md describes the format.
#pragma once
#include <functional>
#include <map>

#include "engine/content/clips.h"
#include "engine/stage/component.h"

namespace engine {

struct BadFile : std::runtime_error {  // for example: PopupSafe.xml:12: no field "colur"
  using std::runtime_error::runtime_error;
};
// Returns the file and the line of this offset in its XML, such as "PopupSafe.xml:12: ". `name` is without .xml.
std::string ErrorPrefix(std::string_view name, std::string_view xml, ptrdiff_t offset);

// Loads templates, and returns the objects that all copies are made from. To get an object on the stage, call
// CreateFromTemplate or CopyTree.
class Templates {
 public:
  Templates() { current = this; }
  ~Templates() { current = nullptr; }
  static inline Templates* current = nullptr;

  std::function<std::string(std::string_view name)> readXmlFile;  // returns "" if there is no such file
  Clips clips;

  Object* FindOrLoad(std::string_view name);                 // name without .xml; null if there is no such file
  Object& Get(std::string_view name);                        // throws BadFile if there is no such file
  Object& Add(std::string_view name, std::string_view xml);  // reads the template from this text instead of a file
  // Returns the object that contains the template, or null if it was not loaded. The next use reads the file again.
  std::unique_ptr<Object> UnloadContainerOf(std::string_view name);

 private:
  // By the template's name. The template is the only child of its container.
  std::map<std::string, std::unique_ptr<Object>, std::less<>> templateContainers_;
  std::vector<std::string> filesBeingRead_;  // each of these files contains the next one
};

std::string_view NameOf(const ClassInfo& info);  // ClassInfo::name, for code that does not include fields.h

// Copies the template that has the name of the class T.
template <class T> T& CreateFromTemplate(Object& parent) {
  std::string name(NameOf(T::Class()));
  Object& made = CopyTree(Templates::current->Get(name), parent);
  for (auto& component : made.Components()) {  // Get<T>() finds none if the object destroyed itself in OnCreated
    if (T* match = dynamic_cast<T*>(component.get())) return *match;
  }
  throw BadFile(name + ".xml: its first element has no component " + name);
}

}  // namespace engine
