// A button whose state is set by other code. The subclass decides how each state looks; everything else comes from the
// template.
#pragma once
#include "engine/engine.h"

namespace plazio {

class StateButton : public Button {
 public:
  enum class State {
    Normal,
    Select,  // pressed or chosen
    Disable,
    Hide  // only for GameButton; the button is invisible, but its object stays active
  };

  virtual void SetState(State state) { state_ = state; }
  // Enabling a selected button also deselects it.
  void Enable(bool isEnabled) { SetState(isEnabled ? State::Normal : State::Disable); }
  State GetState() const { return state_; }

 protected:
  // Stands for "no colour". A colour from a template never has this flag.
  static constexpr Colour unsetColour{.multipliesStyleColour = true};
  struct Look {
    std::string picture = {};  // the button's picture; empty for its normal one
    // Colour of the widgets on the button. If it is unset, each widget keeps its own, multiplied by colourFactor.
    Colour contentColour = unsetColour;
    Colour colourFactor = {};  // also multiplies the colour of the button's picture
  };
  static bool IsSet(const Colour& colour) { return !colour.multipliesStyleColour; }
  void ApplyLook(const Look& look);  // changes colours only after StoreColoursOnce
  // Stores the current colours of the button and its widgets, unless colours are stored already.
  void StoreColoursOnce();
  void ClearStoredColours() { storedColours_.clear(); }

 private:
  struct StoredColour {
    Ref<Widget> widget;
    Colour colour;
    BOOST_DESCRIBE_CLASS(StoredColour, (), (widget, colour), (), ())
  };
  State state_ = State::Normal;
  std::string pictureToRestore_;  // the normal picture while another one is visible; otherwise empty
  std::vector<StoredColour> storedColours_;
  BOOST_DESCRIBE_NESTED_ENUM(State, Normal, Select, Disable, Hide)
  BOOST_DESCRIBE_CLASS(StateButton, (Button), (state_, pictureToRestore_, storedColours_), (), ())
};

}  // namespace plazio
