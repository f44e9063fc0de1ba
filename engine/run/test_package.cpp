#include "engine/run/test_package.h"

#include "engine/content/fields.h"

namespace engine {

void PackageTest::CheckPackage(const std::string& package) {
  for (auto& path : packages.FilePathsIn(package)) {
    constexpr std::string_view extension = ".xml";
    if (!path.ends_with(extension)) continue;
    const size_t folderLength = path.rfind('/') + 1;
    const std::string name = path.substr(folderLength, path.size() - folderLength - extension.size());
    try {
      if (path.starts_with("clips/")) {
        templates.clips.FindOrLoad(name);
      } else {
        ReportMissingParts(path, templates.Get(name));
      }
    } catch (const std::exception& error) {
      // The error's text begins with the file name.
      ADD_FAILURE() << package << "/" << path.substr(0, folderLength) << error.what();
    }
  }
}

// Whether the object or an ancestor has methods that buttons can call. If not, other templates include this one, and
// its buttons are checked there.
static bool SelfOrAncestorHasMethods(const Object& from) {
  for (const Object* object = &from; object; object = object->Parent()) {
    for (auto& component : object->Components()) {
      if (!component->Info().methods.empty()) return true;
    }
  }
  return false;
}

void PackageTest::ReportMissingParts(const std::string& file, const Object& object) {
  for (auto& component : object.Components()) {
    for (auto& field : component->Info().fields) {
      if (field.type->isEmptyRequiredRef(field.addressIn(*component))) {
        ADD_FAILURE() << file << ": " << component->DebugName() << " has no descendant \"" << field.name
                      << "\" of the right type";
      }
      if (field.type != &FieldTypeOf<std::string>()) continue;
      auto& value = *static_cast<std::string*>(field.addressIn(*component));
      const char* missing = nullptr;
      const bool isPicture = field.name.ends_with("picture") || field.name.ends_with("Picture");
      if (isPicture && !value.empty() && !screen.pictures.Has(value)) missing = "picture";
      if (field.name == "font" && !screen.fonts.HasStyle(value)) missing = "text style";
      if (field.name == "calls" && !value.empty() && SelfOrAncestorHasMethods(object) &&
          !FindMethodOwner(object, value)) {
        missing = "method";
      }
      if (value.starts_with('@') && !texts.Find(value, Language::English)) missing = "text";
      if (missing)
        ADD_FAILURE() << file << ": there is no " << missing << " \"" << value << "\" for " << component->DebugName();
    }
  }
  for (auto& child : object.Children()) ReportMissingParts(file, *child);
}

}  // namespace engine
