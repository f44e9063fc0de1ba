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
    std::string picture = {};          // of the button itself; empty: its own
    Colour words = {.ofStyle = true};  // of what stands on it, once it is given
    Colour factor = {};                // to the colours of all
  };
  void Draw(const Look& look);
  void Remember();  // the colours that all on it have now, unless it knows them already
  void Forget() { parts_.clear(); }

 private:
  struct Part {
    Ref<Widget> widget;
    Colour colour;
    BOOST_DESCRIBE_CLASS(Part, (), (widget, colour), (), ())
  };
  State state_ = State::Normal;
  std::string ownPicture_;  // while another one shows
  std::vector<Part> parts_;
  BOOST_DESCRIBE_NESTED_ENUM(State, Normal, Select, Disable, Hide)
  BOOST_DESCRIBE_CLASS(StateButton, (Button), (state_, ownPicture_, parts_), (), ())
};

}  // namespace plazio
