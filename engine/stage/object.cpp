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

bool Object::IsBelow(const Object& other) const {
  const Object* above = this;
  while (above && above != &other) above = above->parent_;
  return above;
}

void Object::SetParent(Object& to, PlaceRule rule) {
  if (!parent_) throw std::logic_error("\"" + name + "\" is the root of a scene and stands below nothing");
  if (to.IsBelow(*this)) throw std::logic_error("\"" + name + "\" cannot stand below itself");
  if (parent_ == &to) return;
  if (rule == KeepPlace) {
    Matrix change = to.ToWorld().Inverse() * parent_->ToWorld();
    Vec2 place = change * position.Flat();
    position.x = place.x;
    position.y = place.y;
    if (float width = std::hypot(change.xx, change.xy)) {
      turn.z += std::atan2(change.xy, change.xx) / Radians;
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
  bool now = on && !ending_ && parent_ && parent_->active_;
  if (now == active_) return;
  if (now) {
    Wake();
  } else {
    Sleep();
  }
}

template <class F> void Object::Walk(F&& f) {
  f(*this);
  for (auto& child : children_) child->Walk(f);
}

void Object::Wake(const std::function<void()>& onceCreated) {
  std::vector<Ref<Component>> due;
  auto collect = [&](auto& self, Object& object) -> void {
    if (object.ending_ || !object.activeSelf_) return;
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
    Guard(*component, "OnCreated", [&] { component->OnCreated(); });
  }
  if (onceCreated) onceCreated();
  for (auto& component : due) {
    if (component) component->Refresh();
  }
}

void Object::Sleep() {
  std::vector<Ref<Component>> due;
  Walk([&](Object& object) {
    if (!object.active_) return;
    object.active_ = false;
    for (auto& component : object.components_) due.push_back(component.get());
  });
  for (auto& component : due) {
    if (component) component->Refresh();
  }
}

Object* Object::FindBelow(std::string_view wanted) const {
  for (auto& child : children_) {
    if (child->IsAlive() && child->name == wanted) return child.get();
  }
  for (auto& child : children_) {
    if (Object* found = child->FindBelow(wanted)) return found;
  }
  return nullptr;
}

Matrix Object::ToWorld() const {
  Matrix own = Matrix::Of(position, turn, scale);
  return parent_ ? parent_->ToWorld() * own : own;
}

void Object::SetWorldPosition(Vec2 place) {
  Vec2 local = parent_ ? parent_->ToWorld().Inverse() * place : place;
  position.x = local.x;
  position.y = local.y;
}

void Object::Destroy() { Destroy(0s); }
void Object::Destroy(Seconds time) { Stage::current->dying_.push_back({this, Now() + time.count()}); }

void Object::DestroyChildren() {
  std::vector<Ref<Object>> due;  // last steps may take some away
  for (auto& child : children_) due.push_back(*child);
  for (auto& child : due) {
    if (child) child->DestroyNow();
  }
}

void Object::DestroyNow() {
  if (std::exchange(ending_, true)) return;
  if (active_) Sleep();
  std::vector<Ref<Component>> due;
  do {  // last steps may take objects out of the tree, and bring others in
    due.clear();
    Walk([&](Object& object) {
      for (auto& component : object.components_) {
        if (!component->ending_) due.push_back(component.get());
      }
    });
    for (auto& component : due) {
      if (component && component->object.IsBelow(*this)) component->End();
    }
  } while (!due.empty());
  Walk([](Object& object) {
    object.ending_ = true;
    object.Die();
  });
  Stage::current->StopBrokenRoutines();
  if (!parent_) return;  // a root: the stage buries it
  auto& siblings = parent_->children_;
  auto self = siblings.begin() + SiblingIndex();
  Stage::current->buried_.push_back(std::move(*self));
  siblings.erase(self);
}

void Object::KeepAcrossScenes() {
  Object& kept = Stage::current->Kept();
  if (!IsBelow(kept)) SetParent(kept, KeepPlace);
}

}  // namespace engine
