#include "engine/stage/object.h"

#include <algorithm>

#include "engine/stage/stage.h"

namespace engine {

Object& NewObject(Object& parent, std::string name) {
  auto made = std::make_unique<Object>();
  Object& object = *made;
  object.name = std::move(name);
  object.parent_ = &parent;
  object.active_ = parent.active_;
  parent.children_.push_back(std::move(made));
  return object;
}

Object::~Object() = default;

int Object::SiblingIndex() const {
  auto self = std::ranges::find(parent_->children_, this, &std::unique_ptr<Object>::get);
  return static_cast<int>(self - parent_->children_.begin());
}

void Object::SetSiblingIndex(int index) {
  auto begin = parent_->children_.begin();
  int from = SiblingIndex(), to = std::clamp(index, 0, static_cast<int>(parent_->children_.size()) - 1);
  if (from < to) {
    std::rotate(begin + from, begin + from + 1, begin + to + 1);
  } else {
    std::rotate(begin + to, begin + from, begin + from + 1);
  }
}

bool Object::IsSameOrDescendantOf(const Object& other) const {
  const Object* ancestor = this;
  while (ancestor && ancestor != &other) ancestor = ancestor->parent_;
  return ancestor;
}

void Object::SetParent(Object& to, ReparentRule rule) {
  if (!parent_) throw std::logic_error("\"" + name + "\" is the root of a scene and cannot have a parent");
  if (to.IsSameOrDescendantOf(*this)) throw std::logic_error("\"" + name + "\" cannot be its own descendant");
  if (parent_ == &to) return;
  if (rule == KeepWorldTransform) {
    Matrix toNewParent = to.ToWorld().Inverse() * parent_->ToWorld();
    Vec2 newPosition = toNewParent * position.Flat();
    position.x = newPosition.x;
    position.y = newPosition.y;
    const float scaleX = std::hypot(toNewParent.xAxisX, toNewParent.xAxisY);
    if (scaleX != 0) {
      const float determinant = toNewParent.xAxisX * toNewParent.yAxisY - toNewParent.xAxisY * toNewParent.yAxisX;
      rotation.z += std::atan2(toNewParent.xAxisY, toNewParent.xAxisX) / radiansPerDegree;
      const float scaleY = determinant / scaleX;  // negative if one of the parents is mirrored
      scale.x *= scaleX;
      scale.y *= scaleY;
    }
  }
  auto& siblings = parent_->children_;
  auto at = siblings.begin() + SiblingIndex();
  auto self = std::move(*at);
  siblings.erase(at);
  to.children_.push_back(std::move(self));
  parent_ = &to;
  SetActive(activeSelf_);  // the new parent may be active while the old one was not, or the reverse
}

void Object::SetActive(bool on) {
  activeSelf_ = on;
  bool isActive = on && !isBeingDestroyed_ && parent_ && parent_->active_;
  if (isActive == active_) return;
  if (isActive) {
    Activate();
  } else {
    Deactivate();
  }
}

template <class F> void Object::VisitTree(F&& f) {
  f(*this);
  for (auto& child : children_) child->VisitTree(f);
}

void Object::Activate(const std::function<void()>& afterCreation) {
  std::vector<Ref<Component>> activated;
  auto collect = [&](auto& self, Object& object) -> void {
    if (object.isBeingDestroyed_ || !object.activeSelf_) return;
    object.active_ = true;
    for (auto& component : object.components_) {
      if (component->IsAlive()) activated.push_back(component.get());
    }
    for (auto& child : object.children_) self(self, *child);
  };
  collect(collect, *this);
  for (auto& component : activated) {
    if (!component || component->created_ || !component->object.active_) continue;
    component->created_ = true;
    TryOrLog(*component, "OnCreated", [&] { component->OnCreated(); });
  }
  if (afterCreation) afterCreation();
  for (auto& component : activated) {
    if (component) component->UpdateActive();
  }
}

void Object::Deactivate() {
  std::vector<Ref<Component>> deactivated;
  VisitTree([&](Object& object) {
    if (!object.active_) return;
    object.active_ = false;
    for (auto& component : object.components_) deactivated.push_back(component.get());
  });
  for (auto& component : deactivated) {
    if (component) component->UpdateActive();
  }
}

Object* Object::FindDescendant(std::string_view wanted) const {
  for (auto& child : children_) {
    if (child->IsAlive() && child->name == wanted) return child.get();
  }
  for (auto& child : children_) {
    if (Object* found = child->FindDescendant(wanted)) return found;
  }
  return nullptr;
}

Matrix Object::ToWorld() const {
  Matrix own = Matrix::Of(position, rotation, scale);
  return parent_ ? parent_->ToWorld() * own : own;
}

void Object::SetWorldPosition(Vec2 worldPosition) {
  Vec2 local = parent_ ? parent_->ToWorld().Inverse() * worldPosition : worldPosition;
  position.x = local.x;
  position.y = local.y;
}

void Object::DestroyAtFrameEnd() { DestroyAfter(0s); }
void Object::DestroyAfter(Seconds delay) {
  Stage::current->delayedDestroys_.push_back({this, GameTime() + delay.count()});
}

void Object::DestroyChildrenNow() {
  std::vector<Ref<Object>> children;  // OnDestroyed of a child may remove other children
  for (auto& child : children_) children.push_back(*child);
  for (auto& child : children) {
    if (child) child->DestroyNow();
  }
}

void Object::DestroyNow() {
  if (isBeingDestroyed_) return;
  isBeingDestroyed_ = true;
  if (active_) Deactivate();
  std::vector<Ref<Component>> components;
  do {  // OnDestroyed may move objects out of the tree, and add others
    components.clear();
    VisitTree([&](Object& object) {
      for (auto& component : object.components_) {
        if (!component->isBeingDestroyed_) components.push_back(component.get());
      }
    });
    for (auto& component : components) {
      if (component && component->object.IsSameOrDescendantOf(*this)) component->EndLifeCycle();
    }
  } while (!components.empty());
  VisitTree([](Object& object) {
    object.isBeingDestroyed_ = true;
    object.InvalidateReferences();
  });
  Stage::current->StopOrphanedRoutines();
  if (!parent_) return;  // a root belongs to the stage, which frees it
  auto& siblings = parent_->children_;
  auto self = siblings.begin() + SiblingIndex();
  Stage::current->destroyedObjects_.push_back(std::move(*self));
  siblings.erase(self);
}

void Object::KeepAcrossScenes() {
  Object& kept = Stage::current->PersistentRoot();
  if (!IsSameOrDescendantOf(kept)) SetParent(kept, KeepWorldTransform);
}

}  // namespace engine
