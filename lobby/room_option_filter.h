// The buttons above the room list. Each tap on one goes on to its next option, and behind the last one back to all
// rooms.
#pragma once
#include <boost/describe/enum.hpp>

#include "engine/engine.h"
#include "lobby/room_info.h"

namespace plazio {

enum class eRoomOptionFilterType { Stakes, PlayType, Players, DiscardMode };
BOOST_DESCRIBE_ENUM(eRoomOptionFilterType, Stakes, PlayType, Players, DiscardMode)

class LobbyRoomOptionFilter : public Component {
 public:
  Event<const RoomFilter&> changed;  // by the player

  void Reset(const std::vector<int64_t>& seedMoneys, const RoomFilter& filter);  // the options are the present game's
  void OnActive() override;

 private:
  static constexpr size_t filterCount = 4;
  void Next(size_t kind);
  void SetButton(size_t kind);
  void ResizeButtons();  // as wide as the panel has room for

  RoomFilter filter_;
  std::vector<std::string> options_[filterCount];
  std::vector<Ref<Button>> buttons_;  // in the order of the enumeration; each holds the labels "normal" and "select"
  FIELDS(LobbyRoomOptionFilter, Component, buttons_)
};

}  // namespace plazio
