// The filter buttons above the room list. Each tap chooses the button's next option; after the last one, all rooms show
// again.
#pragma once
#include <boost/describe/enum.hpp>

#include "engine/engine.h"
#include "lobby/room_info.h"

namespace plazio {

enum class eRoomOptionFilterType { Stakes, PlayType, Players, DiscardMode };
BOOST_DESCRIBE_ENUM(eRoomOptionFilterType, Stakes, PlayType, Players, DiscardMode)

class LobbyRoomOptionFilter : public Component {
 public:
  Event<const RoomFilter&> changed;  // raised when the player taps a button

  void Reset(const std::vector<int64_t>& seedMoneys, const RoomFilter& filter);  // for the present game's options
  void OnActive() override;

 private:
  static constexpr size_t filterCount = 4;
  void Next(size_t kind);
  void SetButton(size_t kind);
  void ResizeButtons();  // to fill the panel's width

  RoomFilter filter_;
  std::vector<std::string> options_[filterCount];
  std::vector<Ref<Button>> buttons_;  // in the order of the enumeration; each holds the labels "normal" and "select"
  FIELDS(LobbyRoomOptionFilter, Component, buttons_)
};

}  // namespace plazio
