#include "core/room_form.h"

#include <algorithm>

namespace plazio {

const RoomKind* RoomForm::Find(int roomType) const {
  auto found = std::ranges::find(kinds, option ? roomType % 2 : roomType, &RoomKind::type);
  return found == kinds.end() ? nullptr : &*found;
}

int RoomForm::RoomTypeOf(size_t kind, bool isOptionOn) const {
  if (kind >= kinds.size()) return roomType;
  return kinds[kind].type + (option && isOptionOn == isUpperWithOption ? 2 : 0);
}

int RoomForm::IndexOf(int type) const {
  const RoomKind* kind = Find(type);
  return kind ? static_cast<int>(kind - kinds.data()) : 0;
}

}  // namespace plazio
