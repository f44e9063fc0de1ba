// The objects of a scene. Code that uses them includes component.h, which defines their function templates.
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
using Seconds = std::chrono::duration<double>;  // written as 0.3s, 250ms or Seconds(number)

class Component;

// What stays the same when an object gets another parent: its position, rotation and scale relative to the parent, or
// those on the screen.
enum ReparentRule { KeepLocalTransform, KeepWorldTransform };

// A node in the tree of a scene. Its components define its behaviour.
class Object final : public Entity {
 public:
  std::string name, tag;                    // need not be unique; for Stage::Find and Stage::FindActiveByTag
  Vec3 position, rotation, scale{1, 1, 1};  // relative to the parent, in design pixels and degrees; y goes up
  // The container of the template that this object was copied from, or null. Each template has its own, so this
  // identifies the objects to destroy when a package is unmounted.
  Ref<Object> sourceTemplateContainer;

  ~Object() override;
  Object* Parent() const { return parent_; }
  // Makes this the last child of `to`, unless it is a child of `to` already. If `to` is inactive, the object also
  // becomes inactive.
  void SetParent(Object& to, ReparentRule rule = KeepLocalTransform);
  bool IsSameOrDescendantOf(const Object& other) const;
  std::span<const std::unique_ptr<Object>> Children() const { return children_; }
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  // clamped; of widgets with equal depth, later siblings are in front

  void SetActive(bool on);
  bool IsActiveSelf() const { return activeSelf_; }
  bool IsActive() const { return active_; }  // true only if all its ancestors are also active

  // T is a component class or an interface. The searches for a T begin with this object itself. They include inactive
  // objects unless `includeInactive` is false.
  template <class T> T& Add();  // if this object is active, calls OnCreated and OnActive before it returns
  template <class T> T* Get() const;
  template <class T> T* GetInTree(bool includeInactive = true) const;
  template <class T> T* GetInSelfOrAncestors() const;  // the nearest one, on this object or an ancestor
  // `f` may create and destroy objects.
  template <class T, class F> void ForEachInTree(F&& f, bool includeInactive = true) const;
  std::span<const std::unique_ptr<Component>> Components() const { return components_; }
  // Also finds inactive objects, but not this object itself. Prefers a child to a grandchild. Null if there is none.
  Object* FindDescendant(std::string_view name) const;

  // ---- in world units, see Stage::SetWorldUnitsPerDesignPixel
  Matrix ToWorld() const;
  Vec2 WorldPosition() const { return ToWorld() * Vec2{}; }
  void SetWorldPosition(Vec2 worldPosition);

  // Destroying an object also destroys its descendants.
  void DestroyAtFrameEnd();
  void DestroyAfter(Seconds delay);  // in game time
  void DestroyNow();                 // the memory is freed at the end of the frame
  void DestroyChildrenNow();
  void KeepAcrossScenes();  // moves the object to Stage::PersistentRoot

 private:
  friend class Component;
  friend class Stage;
  friend Object& NewObject(Object& parent, std::string name);
  friend Object& CopyTree(const Object& from, Object& parent, std::string name);

  template <class F> void VisitTree(F&& f);
  template <class T> void CollectInTree(std::vector<Ref<T>>& found, bool includeInactive) const;
  // Calls OnCreated of all new components in the tree, then `afterCreation`, then OnActive.
  void Activate(const std::function<void()>& afterCreation = {});
  void Deactivate();

  Object* parent_ = nullptr;
  std::vector<std::unique_ptr<Object>> children_;
  std::vector<std::unique_ptr<Component>> components_;
  bool activeSelf_ = true, active_ = false;
  bool isBeingDestroyed_ = false;  // set when DestroyNow begins: the object cannot become active again
  static inline Object* newComponentOwner_ = nullptr;  // the object that a component is being constructed for
};

Object& NewObject(Object& parent, std::string name = {});

// Copies an object with all its descendants. Of their components, only the fields in FIELDS are copied. References
// inside the tree point to the copied parts. Without `name`, the copy has the name of the original.
Object& CopyTree(const Object& from, Object& parent, std::string name = {});

}  // namespace engine
