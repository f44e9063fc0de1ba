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

bool Object::IsInTreeOf(const Object& other) const {
  const Object* above = this;
  while (above && above != &other) above = above->parent_;
  return above;
}

void Object::SetParent(Object& to, PositionRule rule) {
  if (!parent_) throw std::logic_error("\"" + name + "\" is the root of a scene and stands below nothing");
  if (to.IsInTreeOf(*this)) throw std::logic_error("\"" + name + "\" cannot stand below itself");
  if (parent_ == &to) return;
  if (rule == KeepWorldPosition) {
    Matrix change = to.ToWorld().Inverse() * parent_->ToWorld();
    Vec2 place = change * position.Flat();
    position.x = place.x;
    position.y = place.y;
    if (float width = std::hypot(change.xx, change.xy)) {
      rotation.z += std::atan2(change.xy, change.xx) / radiansPerDegree;
      scale.x *= width;
      scale.y *= (change.xx * change.yy - change.xy * change.yx) / width;
    }
  }
  auto& siblings = parent_->children_;
  auto at = siblings.begin() + SiblingIndex();
  auto self = std::move(*at);
  siblings.erase(at);
  to.children_.push_back(std::move(self));
  parent_ = &to;
  SetActive(activeSelf_);
}

void Object::SetActive(bool on) {
  activeSelf_ = on;
  bool now = on && !isBeingDestroyed_ && parent_ && parent_->active_;
  if (now == active_) return;
  if (now) {
    Activate();
  } else {
    Deactivate();
  }
}

template <class F> void Object::VisitTree(F&& f) {
  f(*this);
  for (auto& child : children_) child->VisitTree(f);
}

void Object::Activate(const std::function<void()>& onceCreated) {
  std::vector<Ref<Component>> due;
  auto collect = [&](auto& self, Object& object) -> void {
    if (object.isBeingDestroyed_ || !object.activeSelf_) return;
    object.active_ = true;
    for (auto& component : object.components_) {
      if (component->IsAlive()) due.push_back(component.get());
    }
    for (auto& child : object.children_) self(self, *child);
  };
  collect(collect, *this);
  for (auto& component : due) {
    if (!component || component->created_ || !component->object.active_) continue;
    component->created_ = true;
    TryOrLog(*component, "OnCreated", [&] { component->OnCreated(); });
  }
  if (onceCreated) onceCreated();
  for (auto& component : due) {
    if (component) component->UpdateActive();
  }
}

void Object::Deactivate() {
  std::vector<Ref<Component>> due;
  VisitTree([&](Object& object) {
    if (!object.active_) return;
    object.active_ = false;
    for (auto& component : object.components_) due.push_back(component.get());
  });
  for (auto& component : due) {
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

void Object::SetWorldPosition(Vec2 place) {
  Vec2 local = parent_ ? parent_->ToWorld().Inverse() * place : place;
  position.x = local.x;
  position.y = local.y;
}

void Object::Destroy() { Destroy(0s); }
void Object::Destroy(Seconds time) { Stage::current->delayedDestroys_.push_back({this, GameTime() + time.count()}); }

void Object::DestroyChildren() {
  std::vector<Ref<Object>> due;  // OnDestroyed of a child may remove others
  for (auto& child : children_) due.push_back(*child);
  for (auto& child : due) {
    if (child) child->DestroyNow();
  }
}

void Object::DestroyNow() {
  if (std::exchange(isBeingDestroyed_, true)) return;
  if (active_) Deactivate();
  std::vector<Ref<Component>> due;
  do {  // OnDestroyed may move objects out of the tree, and add others
    due.clear();
    VisitTree([&](Object& object) {
      for (auto& component : object.components_) {
        if (!component->isBeingDestroyed_) due.push_back(component.get());
      }
    });
    for (auto& component : due) {
      if (component && component->object.IsInTreeOf(*this)) component->BeginDestruction();
    }
  } while (!due.empty());
  VisitTree([](Object& object) {
    object.isBeingDestroyed_ = true;
    object.EmptyReferences();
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
  if (!IsInTreeOf(kept)) SetParent(kept, KeepWorldPosition);
}

}  // namespace engine
