#include "engine/stage/ref.h"

#include <boost/core/demangle.hpp>

namespace engine {

void ThrowEmptyReference(bool wasDestroyed, const std::type_info& type) {
  throw EmptyReference((wasDestroyed ? "destroyed " : "missing ") + boost::core::demangle(type.name()));
}

Entity::Entity() {
  static uint32_t lastId = 0;
  if (freeSlots_.empty()) {
    freeSlots_.push_back(static_cast<uint32_t>(idsBySlot_.size()));
    idsBySlot_.push_back(0);
  }
  slot_ = freeSlots_.back();
  freeSlots_.pop_back();
  id_ = ++lastId;
  idsBySlot_[slot_] = id_;
}

void Entity::InvalidateReferences() {
  if (!IsAlive()) return;
  idsBySlot_[slot_] = 0;
  freeSlots_.push_back(slot_);
}

}  // namespace engine
