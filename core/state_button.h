// A button whose state is set by other code. The subclass decides how each state looks; everything else comes from the
// template.
#pragma once
#include "engine/engine.h"

namespace plazio {

class StateButton : public Button {
 public:
  // Select: pressed or chosen. Hide: only for GameButton; the button is invisible, but its object stays active.
  enum class State { Normal, Select, Disable, Hide };

  // Only stores the state. Subclasses also change the look.
  virtual void SetState(State state) { state_ = state; }
  // Enabling a selected button also deselects it.
  void Enable(bool isEnabled) { SetState(isEnabled ? State::Normal : State::Disable); }
  State GetState() const { return state_; }

 protected:
  struct Look {
    std::string picture = {};  // the button's picture; empty for its normal one
    // Colour of the widgets on the button. If it is not set, each widget keeps its own colour, multiplied by
    // colourFactor.
    Colour contentColour = {.multipliesStyleColour = true};
    Colour colourFactor = {};  // multiplies the colours of the button and its widgets
  };
  // Returns false for a colour with multipliesStyleColour. Here, it means that no colour was chosen.
  static bool IsSet(const Colour& colour) { return !colour.multipliesStyleColour; }
  void ApplyLook(const Look& look);  // changes colours only after StoreColoursOnce
  // Stores the current colours of the button and its widgets. Does nothing if colours are stored already.
  void StoreColoursOnce();
  void ClearStoredColours() { storedColours_.clear(); }  // without changing the widgets

 private:
  struct StoredColour {
    Ref<Widget> widget;
    Colour colour;
    BOOST_DESCRIBE_CLASS(StoredColour, (), (widget, colour), (), ())
  };
  State state_ = State::Normal;
  std::string pictureToRestore_;  // the normal picture, while another one is shown; otherwise empty
  std::vector<StoredColour> storedColours_;
  BOOST_DESCRIBE_NESTED_ENUM(State, Normal, Select, Disable, Hide)
  BOOST_DESCRIBE_CLASS(StateButton, (Button), (state_, pictureToRestore_, storedColours_), (), ())
};

}  // namespace plazio
