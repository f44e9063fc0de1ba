// Weak references to objects and components. All references to a target become empty when it is destroyed.
#pragma once
#include <cstdint>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <vector>

namespace engine {

struct EmptyReference : std::runtime_error {
  using std::runtime_error::runtime_error;
};
[[noreturn]] void ThrowEmptyReference(bool wasDestroyed, const std::type_info& type);

// Base class of objects and components, the possible targets of a Ref. Each has a slot in `idsBySlot_` until it is
// destroyed.
class Entity {
 public:
  Entity();
  Entity(const Entity&) = delete;
  Entity& operator=(const Entity&) = delete;
  virtual ~Entity() { InvalidateReferences(); }

  uint32_t Id() const { return id_; }  // never given to another entity while the program runs
  // False once the entity is destroyed, although its memory stays valid until the end of the frame.
  bool IsAlive() const { return idsBySlot_[slot_] == id_; }

  mutable Entity* copyBeingMade = nullptr;  // the copy that CopyTree is making of this entity; null at other times

 protected:
  void InvalidateReferences();  // makes all references to this entity empty

 private:
  template <class T> friend class Ref;
  static inline std::vector<uint32_t> idsBySlot_, freeSlots_;  // the id in a free slot is 0
  uint32_t slot_, id_;
};

template <class T> class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T& target) : Ref(&target) {}
  Ref(T* target) : uncheckedTarget_(target) {
    if (!target) return;
    const Entity* entity;
    if constexpr (std::is_base_of_v<Entity, T>) {
      entity = target;
    } else {
      entity = &dynamic_cast<const Entity&>(*target);  // T is an interface that a component implements
    }
    slot_ = entity->slot_;
    id_ = entity->id_;
  }

  T* Get() const { return id_ && Entity::idsBySlot_[slot_] == id_ ? uncheckedTarget_ : nullptr; }
  T* operator->() const {
    if (T* target = Get()) return target;
    ThrowEmptyReference(/*wasDestroyed=*/id_ != 0, typeid(T));
  }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return Get(); }
  bool operator==(const Ref& other) const { return Get() == other.Get(); }
  bool operator==(const T* other) const { return Get() == other; }

 private:
  T* uncheckedTarget_ = nullptr;  // may point to a destroyed target; Get checks that
  uint32_t slot_ = 0, id_ = 0;    // of the target; 0 if there never was a target
};

// A reference that a template may leave empty. A plain Ref must find its target in every template that contains the
// component; otherwise the test of the template's package fails.
template <class T> class OptionalRef : public Ref<T> {
 public:
  using Ref<T>::Ref;
  OptionalRef() = default;
  OptionalRef(const Ref<T>& other) : Ref<T>(other) {}
};

}  // namespace engine
