// A button whose state is set by other code. The subclass decides how each state looks; everything else comes from the
// template.
#pragma once
#include "engine/engine.h"

namespace plazio {

class StateButton : public Button {
 public:
  enum class State { Normal, Select, Disable, Hide };

  virtual void SetState(State state) { state_ = state; }
  void Enable(bool isEnabled) { SetState(isEnabled ? State::Normal : State::Disable); }
  State GetState() const { return state_; }

 protected:
  struct Look {
    std::string picture = {};                        // the button's picture; empty for its normal one
    Colour contentColour = {.isStyleFactor = true};  // colour of the widgets on the button; only counts if it is set
    Colour colourFactor = {};                        // multiplied with the colours of the button and its widgets
  };
  void ApplyLook(const Look& look);
  void StoreColours();  // stores the current colours of all widgets, unless some are stored already
  void ClearStoredColours() { storedColours_.clear(); }

 private:
  struct StoredColour {
    Ref<Widget> widget;
    Colour colour;
    BOOST_DESCRIBE_CLASS(StoredColour, (), (widget, colour), (), ())
  };
  State state_ = State::Normal;
  std::string normalPicture_;  // only set while another picture is shown
  std::vector<StoredColour> storedColours_;
  BOOST_DESCRIBE_NESTED_ENUM(State, Normal, Select, Disable, Hide)
  BOOST_DESCRIBE_CLASS(StateButton, (Button), (state_, normalPicture_, storedColours_), (), ())
};

}  // namespace plazio
