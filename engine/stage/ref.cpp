#include "engine/stage/ref.h"

#include <boost/core/demangle.hpp>

namespace engine {

void ThrowEmptyReference(bool destroyed, const std::type_info& type) {
  throw EmptyReference((destroyed ? "destroyed " : "missing ") + boost::core::demangle(type.name()));
}

Entity::Entity() {
  static uint32_t last = 0;
  if (free_.empty()) {
    free_.push_back(static_cast<uint32_t>(living_.size()));
    living_.push_back(0);
  }
  place_ = free_.back();
  free_.pop_back();
  living_[place_] = id_ = ++last;
}

void Entity::Die() {
  if (!IsAlive()) return;
  living_[place_] = 0;
  free_.push_back(place_);
}

}  // namespace engine
