// The button of popups. Its owner sets a state, and it looks as that says.
//   <ButtonSecondary name="send" at="150 -118" caption.text="@Ui_Send"/>
#pragma once
#include "engine/engine.h"

namespace plazio {

class PopupButton : public Button {
 public:
  enum class State { Normal, Select, Disable };
  BOOST_DESCRIBE_NESTED_ENUM(State, Normal, Select, Disable)

  // Without a picture a state looks like the normal one. What stands on the button takes the colour, once it is given.
  std::string selectPicture, disablePicture;
  Colour selectColour{.ofStyle = true}, disableColour{.ofStyle = true};

  void SetState(State state);
  State GetState() const { return state_; }
  void ChangeButtonText(const std::string& text);  // of all labels on it

  void OnCreated() override { SetState(state_); }

 private:
  struct Part {  // of what stands on it
    Ref<Widget> widget;
    Colour colour;  // in the normal state
    BOOST_DESCRIBE_CLASS(Part, (), (widget, colour), (), ())
  };
  State state_ = State::Normal;
  std::string normalPicture_;
  std::vector<Part> parts_;  // while they have another colour
  FIELDS(PopupButton, Button, selectPicture, disablePicture, selectColour, disableColour, state_, normalPicture_,
         parts_)
};

}  // namespace plazio
