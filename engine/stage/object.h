// A thing on the stage: a name, a place, a parent and children. What it does, its components do; see component.h,
// which is the header to include.
#pragma once
#include <chrono>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/stage/math.h"
#include "engine/stage/ref.h"

namespace engine {

using namespace std::chrono_literals;
using Seconds = std::chrono::duration<double>;  // 0.3s, 250ms or Seconds(fromTheServer)

class Component;

enum PositionRule {
  KeepLocalPosition,
  KeepWorldPosition
};  // of an object that gets another parent: it jumps, or stays as it is seen

class Object final : public Entity {
 public:
  std::string name, tag;
  Vec3 position, rotation, scale{1, 1, 1};  // design pixels and degrees, relative to the parent
  Ref<Object> sourceTemplate;               // the top of the file that it was read or copied from, if any

  ~Object() override;
  Object* Parent() const { return parent_; }
  void SetParent(Object& to,
                 PositionRule rule = KeepLocalPosition);  // becomes its last child, unless it is one already
  bool IsInTreeOf(const Object& other) const;             // or the same
  std::span<const std::unique_ptr<Object>> Children() const { return children_; }
  int SiblingIndex() const;
  void SetSiblingIndex(int index);

  void SetActive(bool on);
  bool IsActiveSelf() const { return activeSelf_; }
  bool IsActive() const { return active_; }  // and every object above it too

  // T is a class or an interface; those that are inactive count too, unless told otherwise.
  template <class T> T& Add();
  template <class T> T* Get() const;
  template <class T> T* GetInChildren(bool includeInactive = true) const;  // here or below
  template <class T> T* GetInParents() const;                              // here or above
  template <class T, class F>
  void ForEachInChildren(F&& f, bool inactiveToo = true) const;  // here and below; f may create and destroy
  std::span<const std::unique_ptr<Component>> Components() const { return components_; }
  Object* FindDescendant(std::string_view name) const;

  // World units: what a scene makes of a design pixel; see Stage::SetUnit.
  Matrix ToWorld() const;
  Vec2 WorldPosition() const { return ToWorld() * Vec2{}; }
  void SetWorldPosition(Vec2 place);

  void Destroy();              // at the end of this frame
  void Destroy(Seconds time);  // later
  void DestroyNow();           // dead within this call; its memory goes at the end of the frame
  void DestroyChildren();      // so are they
  void KeepAcrossScenes();     // moves to the root that no scene change touches

 private:
  friend class Component;
  friend class Stage;
  friend Object& NewObject(Object& parent, std::string name);
  friend Object& CopyTree(const Object& from, Object& parent, std::string name);

  template <class F> void VisitTree(F&& f);
  template <class T> void CollectInChildren(std::vector<Ref<T>>& found, bool inactiveToo) const;
  void Activate(const std::function<void()>& onceCreated = {});
  void Deactivate();

  Object* parent_ = nullptr;
  std::vector<std::unique_ptr<Object>> children_;
  std::vector<std::unique_ptr<Component>> components_;
  bool activeSelf_ = true, active_ = false;
  bool isBeingDestroyed_ = false;                      // from the beginning of DestroyNow on: it does not wake again
  static inline Object* newComponentOwner_ = nullptr;  // whose component is being made
};

Object& NewObject(Object& parent, std::string name = {});

// An equal tree, with references inside it pointing at its own parts.
Object& CopyTree(const Object& from, Object& parent, std::string name = {});

}  // namespace engine
