// A button whose owner says in which state it is. How it looks then, its subclass says; how it looks else, its file.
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
    std::string picture = {};                        // of the button itself; empty: its own
    Colour contentColour = {.isStyleFactor = true};  // of what stands on it, once it is given
    Colour factor = {};                              // to the colours of all
  };
  void ApplyLook(const Look& look);
  void StoreColours();  // the colours that all on it have now, unless it knows them already
  void ClearColours() { storedColours_.clear(); }

 private:
  struct StoredColour {
    Ref<Widget> widget;
    Colour colour;
    BOOST_DESCRIBE_CLASS(StoredColour, (), (widget, colour), (), ())
  };
  State state_ = State::Normal;
  std::string normalPicture_;  // while another one shows
  std::vector<StoredColour> storedColours_;
  BOOST_DESCRIBE_NESTED_ENUM(State, Normal, Select, Disable, Hide)
  BOOST_DESCRIBE_CLASS(StateButton, (Button), (state_, normalPicture_, storedColours_), (), ())
};

}  // namespace plazio
