// The filter buttons above the room list. Each tap on a button selects its next option. After the last option, the
// filter is off.
#pragma once
#include <boost/describe/enum.hpp>

#include "engine/engine.h"
#include "lobby/room_info.h"

namespace plazio {

// What each button filters by, in the order of the buttons. PlayType is the room type. DiscardMode is only for Xi to,
// where a room is played with or without a discard.
enum class eRoomOptionFilterType { Stakes, PlayType, Players, DiscardMode };
BOOST_DESCRIBE_ENUM(eRoomOptionFilterType, Stakes, PlayType, Players, DiscardMode)

class LobbyRoomOptionFilter : public Component {
 public:
  Event<const RoomFilter&> changed;  // raised when the player taps a button

  // Shows the options of the current game, with those of `filter` selected.
  void Reset(const std::vector<int64_t>& stakes, const RoomFilter& filter);
  void OnActive() override;

 private:
  static constexpr size_t filterCount = 4;
  void SelectNextOption(size_t button);  // also raises `changed`; `button` is an eRoomOptionFilterType
  void SetButton(size_t button);         // shows the selected option
  void WidenButtonsOnWideScreens();

  RoomFilter filter_;
  std::vector<std::string> optionTexts_[filterCount];  // for each button, from option 1 on; option 0 is "off"
  std::vector<Ref<Button>> buttons_;  // indexed by eRoomOptionFilterType; each holds the labels "normal" and "select"
  FIELDS(LobbyRoomOptionFilter, Component, buttons_)
};

}  // namespace plazio
