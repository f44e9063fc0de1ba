#include "engine/content/templates.h"

#include <pugixml.hpp>

#include "engine/content/fields.h"
#include "engine/stage/log.h"

namespace engine {

namespace {

// An element that begins in lower case fills a field of the object around it: <styles type="Xito" style="blue"/>. All
// other elements are objects.
bool IsRecordElement(const char* tag) { return *tag >= 'a' && *tag <= 'z'; }

// Some templates are downloaded. Without these limits, a few templates that contain each other many times could use up
// the memory or the stack. Our largest template has a tenth of this.
constexpr int maxObjectsPerTemplate = 5'000, maxTemplateDepth = 100;

struct TreeSize {
  int objectCount = 1, depth = 1;  // an object without children has depth 1
};
TreeSize TreeSizeOf(const Object& object) {
  TreeSize all;
  for (auto& child : object.Children()) {
    const TreeSize inner = TreeSizeOf(*child);
    all.objectCount += inner.objectCount;
    all.depth = std::max(all.depth, inner.depth + 1);
  }
  return all;
}

class TemplateBuilder {
 public:
  TemplateBuilder(Templates& templates, std::string_view templateName, std::string_view xml, Object& container)
      : templates_(templates), templateName_(templateName), xml_(xml), container_(container) {}

  Object& Build() {
    pugi::xml_document document;
    auto result = document.load_buffer(xml_.data(), xml_.size());
    if (!result) ThrowBadFile(result.offset, result.description());
    auto root = document.document_element();
    if (auto next = root.next_sibling())
      ThrowBadFile(next.offset_debug(), "a file must have one object that contains all others");
    CreateTree(root, container_);
    Object& made = *container_.Children().front();
    if (made.name.empty()) made.name = templateName_;
    SetAllFields(made);
    return made;
  }

 private:
  struct Element {  // an XML element and the object that was created for it
    pugi::xml_node node;
    Object* object;
  };

  template <class F> void WithErrorPrefix(const pugi::xml_node& node, F&& read) const {  // adds file and line to errors
    try {
      read();
    } catch (const BadValue& error) {
      ThrowBadFile(node.offset_debug(), error.what());
    }
  }
  [[noreturn]] void ThrowBadFile(ptrdiff_t offset, const std::string& what) const {
    throw BadFile(ErrorPrefix(templateName_, xml_, offset) + what);
  }

  // <Sprite.Button name="ok"> is one object with two components; <Seat> may be another template.
  void CreateTree(const pugi::xml_node& node, Object& parent, int depth = 1) {
    Object* object = nullptr;
    WithErrorPrefix(node, [&] { object = &CreateObject(node.name(), parent, depth); });
    if (auto nameAttribute = node.attribute("name")) object->name = nameAttribute.value();
    elements_.push_back({node, object});
    if (!object->sourceTemplateContainer) object->sourceTemplateContainer = container_;
    for (auto& child : node.children()) {
      if (child.type() != pugi::node_element) {
        ThrowBadFile(node.offset_debug(), "\"" + std::string(child.value()) + "\" is outside of attributes");
      }
      if (!IsRecordElement(child.name())) CreateTree(child, *object, depth + 1);
    }
  }

  // Creates the object of one element. CreateTree then adds the objects of the elements inside.
  Object& CreateObject(std::string_view tag, Object& parent, int depth) {
    const bool isOwnName = tag == templateName_;  // in Seat.xml, <Seat> is the component, not the template
    Object* otherTemplate = isOwnName ? nullptr : templates_.FindOrLoad(tag);
    const TreeSize size = otherTemplate ? TreeSizeOf(*otherTemplate) : TreeSize();
    objectCount_ += size.objectCount;
    if (objectCount_ > maxObjectsPerTemplate) throw BadValue("contains too many objects");
    if (depth + size.depth > maxTemplateDepth) throw BadValue("contains too many objects inside each other");
    if (otherTemplate) return CopyTree(*otherTemplate, parent);
    Object& made = NewObject(parent);
    if (tag == "Object") return made;
    while (!tag.empty()) {
      std::string_view name = tag.substr(0, tag.find('.'));
      const ClassInfo* info = ClassInfo::FindClass(name);
      if (!info) throw BadValue("no component or template \"" + std::string(name) + "\"");
      info->addTo(made);
      tag.remove_prefix(std::min(name.size() + 1, tag.size()));
    }
    return made;
  }

  void SetAllFields(Object& root) {  // fields refer to objects by name, so all objects must exist by now
    const auto findOrLoadTemplate = [this](std::string_view name) { return templates_.FindOrLoad(name); };
    for (auto& [node, object] : elements_) {
      ReadContext context{.searchRoot = root, .holder = *object, .findOrLoadTemplate = findOrLoadTemplate};
      WithErrorPrefix(node, [&, &node = node, &object = *object] {
        for (auto& attribute : node.attributes()) {
          if (node.attribute(attribute.name()) != attribute) {
            throw BadValue("\"" + std::string(attribute.name()) + "\" is written twice");
          }
          SetAttribute(object, attribute.name(), attribute.value(), context);
        }
      });
      for (auto& child : node.children()) {
        if (IsRecordElement(child.name()))
          WithErrorPrefix(child, [&, &object = *object] { ReadRecord(object, child, context); });
      }
    }
    for (auto& [node, object] : elements_) {
      for (auto& component : object->Components()) BindEmptyRefs(*component);
    }
  }

  // Sets a property of the object itself, such as "at", or else the field of this name in one of its components. A name
  // with a dot means a descendant's field.
  void SetAttribute(Object& object, std::string_view name, std::string_view value, const ReadContext& context) {
    if (name == "name") return;  // CreateTree has set it
    if (name == "tag") return Read(value, object.tag, context);
    if (name == "at") return Read(value, object.position, context);
    if (name == "turn") {  // a single number rotates the object on the screen
      if (SplitAtSpacesAndCommas(value).size() == 1) return Read(value, object.rotation.z, context);
      return Read(value, object.rotation, context);
    }
    if (name == "scale") {
      Read(value, object.scale, context);
      if (SplitAtSpacesAndCommas(value).size() == 1) object.scale.y = object.scale.x;
      return;
    }
    if (name == "active") {
      bool isActive = true;
      Read(value, isActive, context);
      return object.SetActive(isActive);
    }
    if (size_t dot = name.find('.'); dot != name.npos) {  // caption.text="..."
      Object* descendant = object.FindDescendant(name.substr(0, dot));
      if (!descendant) throw BadValue("no object \"" + std::string(name.substr(0, dot)) + "\" among its descendants");
      return SetAttribute(*descendant, name.substr(dot + 1), value, context);
    }
    for (auto& component : object.Components()) {
      if (auto* field = component->Info().FindField(name))
        return field->type->read(field->addressIn(*component), value, context);
    }
    throw BadValue("no field \"" + std::string(name) + "\"");
  }

  void ReadRecord(Object& object, const pugi::xml_node& node, const ReadContext& context) {
    RecordElement element{node.name(), {}};
    for (auto& attribute : node.attributes()) element.attributes.push_back({attribute.name(), attribute.value()});
    for (auto& component : object.Components()) {
      auto* field = component->Info().FindField(element.name);
      if (field && field->type->readIfRecord(field->addressIn(*component), element, context)) return;
    }
    throw BadValue("no record \"" + std::string(element.name) + "\"; an object begins with a capital");
  }

  Templates& templates_;
  std::string_view templateName_, xml_;
  Object& container_;  // the sourceTemplateContainer of all objects except copies of other templates
  std::vector<Element> elements_;
  int objectCount_ = 0;
};

}  // namespace

std::string ErrorPrefix(std::string_view name, std::string_view xml, ptrdiff_t offset) {
  auto end = xml.begin() + std::min<size_t>(offset, xml.size());
  return std::string(name) + ".xml:" + std::to_string(1 + std::count(xml.begin(), end, '\n')) + ": ";
}

Object& Templates::Add(std::string_view name, std::string_view xml) {
  if (std::ranges::find(filesBeingRead_, name) != filesBeingRead_.end()) {
    throw BadValue(std::string(name) + ".xml contains itself");
  }
  struct ReadingScope {
    ReadingScope(std::vector<std::string>& list, std::string_view name) : list(list) { list.emplace_back(name); }
    ~ReadingScope() { list.pop_back(); }
    std::vector<std::string>& list;
  } scope(filesBeingRead_, name);
  auto container = std::make_unique<Object>();  // stays inactive with its descendants
  Object& root = TemplateBuilder(*this, name, xml, *container).Build();
  templateContainers_[std::string(name)] = std::move(container);
  return root;
}

std::unique_ptr<Object> Templates::UnloadContainerOf(std::string_view name) {
  auto found = templateContainers_.find(name);
  if (found == templateContainers_.end()) return nullptr;
  auto container = std::move(found->second);
  templateContainers_.erase(found);
  return container;
}

Object* Templates::FindOrLoad(std::string_view name) {
  auto found = templateContainers_.find(name);
  if (found != templateContainers_.end()) return found->second->Children().front().get();
  std::string text = readXmlFile ? readXmlFile(name) : "";
  return text.empty() ? nullptr : &Add(name, text);
}

Object& Templates::Get(std::string_view name) {
  if (Object* found = FindOrLoad(name)) return *found;
  throw BadFile("no template " + std::string(name) + ".xml; add it to the templates/ of a package that is mounted");
}

std::string_view NameOf(const ClassInfo& info) { return info.name; }

Object& CopyTree(const Object& from, Object& parent, std::string name) {
  if (parent.IsSameOrDescendantOf(from))
    throw std::logic_error("\"" + from.name + "\" cannot contain a copy of itself");
  auto copyObjects = [](auto& self, const Object& original, Object& parent) -> Object& {
    Object& copiedObject = NewObject(parent, original.name);
    copiedObject.active_ = false;  // the copy becomes active when it is complete
    copiedObject.activeSelf_ = original.activeSelf_;
    copiedObject.tag = original.tag;
    copiedObject.sourceTemplateContainer = original.sourceTemplateContainer;
    copiedObject.position = original.position;
    copiedObject.rotation = original.rotation;
    copiedObject.scale = original.scale;
    original.copyBeingMade = &copiedObject;
    for (auto& component : original.components_) {
      if (!component->IsAlive()) continue;
      const ClassInfo& info = component->Info();
      if (!info.type || *info.type != typeid(*component)) {
        Print(LogType::Error, component->DebugName() + ": left out of a copy; its class needs FIELDS and COMPONENT");
        continue;
      }
      Component& copy = info.addTo(copiedObject);
      copy.enabled_ = component->enabled_;
      component->copyBeingMade = &copy;
    }
    for (auto& child : original.children_) {
      if (child->IsAlive()) self(self, *child, copiedObject);
    }
    return copiedObject;
  };
  Object& copiedObject = copyObjects(copyObjects, from, parent);

  auto forEachObject = [](auto& self, const Object& original, auto&& f) -> void {
    f(original);
    for (auto& child : original.children_) self(self, *child, f);
  };
  // Fields are copied only now, because their references may need the copy of any object.
  forEachObject(forEachObject, from, [](const Object& original) {
    for (auto& component : original.components_) {
      if (!component->copyBeingMade) continue;
      auto& copy = static_cast<Component&>(*component->copyBeingMade);
      for (auto& field : component->Info().fields)
        field.type->copyAndRemapRefs(field.addressIn(copy), field.addressIn(*component));
    }
  });
  forEachObject(forEachObject, from, [](const Object& original) {
    original.copyBeingMade = nullptr;
    for (auto& component : original.components_) component->copyBeingMade = nullptr;
  });
  if (!name.empty()) copiedObject.name = std::move(name);
  if (copiedObject.activeSelf_ && parent.active_) copiedObject.Activate();
  return copiedObject;
}

}  // namespace engine
