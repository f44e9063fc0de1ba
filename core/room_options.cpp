#include "core/room_options.h"

#include <algorithm>

namespace plazio {

const RoomKind* RoomOptions::FindKind(int roomType) const {
  // With an extra rule, one kind has the room types 0 and 2, and the other has 1 and 3.
  const int typeOfKind = extraRuleTextKey ? roomType % 2 : roomType;
  auto found = std::ranges::find(kinds, typeOfKind, &RoomKind::type);
  return found == kinds.end() ? nullptr : &*found;
}

int RoomOptions::ProtocolRoomType(size_t kindIndex, bool hasExtraRule) const {
  if (kindIndex >= kinds.size()) return defaultRoomType;
  // Rooms with the extra rule have the types 2 and 3, or 0 and 1 if `extraRuleAddsTwo` is false.
  const bool addsTwo = extraRuleTextKey && hasExtraRule == extraRuleAddsTwo;
  return kinds[kindIndex].type + (addsTwo ? 2 : 0);
}

int RoomOptions::KindIndexOrFirst(int roomType) const {
  const RoomKind* kind = FindKind(roomType);
  return kind ? static_cast<int>(kind - kinds.data()) : 0;
}

}  // namespace plazio
