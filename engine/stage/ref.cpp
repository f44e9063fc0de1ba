#include "engine/stage/ref.h"

#include <boost/core/demangle.hpp>

namespace engine {

void ThrowEmptyReference(bool destroyed, const std::type_info& type) {
  throw EmptyReference((destroyed ? "destroyed " : "missing ") + boost::core::demangle(type.name()));
}

Entity::Entity() {
  static uint32_t last = 0;
  if (freeSlots_.empty()) {
    freeSlots_.push_back(static_cast<uint32_t>(idsBySlot_.size()));
    idsBySlot_.push_back(0);
  }
  slot_ = freeSlots_.back();
  freeSlots_.pop_back();
  idsBySlot_[slot_] = id_ = ++last;
}

void Entity::InvalidateReferences() {
  if (!IsAlive()) return;
  idsBySlot_[slot_] = 0;
  freeSlots_.push_back(slot_);
}

}  // namespace engine
