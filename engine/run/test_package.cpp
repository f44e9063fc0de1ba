#include "engine/run/test_package.h"

#include "engine/content/fields.h"

namespace engine {

void PackageTest::Check(const std::string& package) {
  for (auto& path : packages.Files(package)) {
    if (!path.ends_with(".xml")) continue;
    size_t folder = path.rfind('/') + 1;
    std::string name = path.substr(folder, path.size() - folder - 4);
    try {
      if (path.starts_with("clips/")) {
        templates.clips.Find(name);
      } else {
        CheckNames(path, templates.Get(name));
      }
    } catch (const std::exception& error) {
      ADD_FAILURE() << package << "/" << path.substr(0, folder) << error.what();
    }
  }
}

// Parts that other files hold are checked there: only these know what their buttons call.
static bool HasOperations(const Object& from) {
  for (const Object* object = &from; object; object = object->Parent()) {
    for (auto& component : object->Components()) {
      if (!component->Info().operations.empty()) return true;
    }
  }
  return false;
}

void PackageTest::CheckNames(const std::string& file, const Object& object) {  // of what other files hold
  for (auto& component : object.Components()) {
    for (auto& field : component->Info().fields) {
      if (field.type->isMissing(field.at(*component))) {
        ADD_FAILURE() << file << ": " << component->Who() << " finds no \"" << field.name << "\" below it";
      }
      if (field.type != &ValueTypeOf<std::string>()) continue;
      auto& value = *static_cast<std::string*>(field.at(*component));
      const char* missing = nullptr;
      if (field.name.ends_with("icture") && !value.empty() && !screen.pictures.Has(value)) missing = "picture";
      if (field.name == "font" && !screen.fonts.Has(value)) missing = "text style";
      if (field.name == "calls" && !value.empty() && HasOperations(object) && !FindOperation(object, value)) {
        missing = "operation";
      }
      if (value.starts_with('@') && !texts.Find(value, Language::English)) missing = "text";
      if (missing)
        ADD_FAILURE() << file << ": there is no " << missing << " \"" << value << "\" for " << component->Who();
    }
  }
  for (auto& child : object.Children()) CheckNames(file, *child);
}

}  // namespace engine
