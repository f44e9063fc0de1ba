// Buttons of which one is selected. The selected one looks disabled, and a tap on it does nothing.
//   <Rows.RidioButtonController name="stakes" flow="Right" spacing="13" selectIndex="0"> <Choice/> <Choice/> </Rows…>
#pragma once
#include "core/popup_button.h"

namespace plazio {

class RidionButtonComponent : public Component {  // one button of a group; needs a PopupButton on the same object
 public:
  enum class eRidioButtonState { None, Select };

  Ref<Label> buttonText;
  OptionalRef<Object> selectMark;  // visible while the button is selected

  // Called by the group. `callback` gets the index when the button is tapped.
  void SetButtonInfo(int index, eRidioButtonState state, std::function<void(int index)> callback);
  void SetState(eRidioButtonState state);  // does not change the other buttons, so only the group calls it

  void SetButtonText(const std::string& text);
  // Unused. Sets whether the button reacts to taps. Its look does not change.
  void EnableCollider(bool isEnabled) { object.Get<PopupButton>()->enabled = isEnabled; }
  void OnBtnClick();
  void OnActive() override {
    ListenUntilInactive(object.Get<PopupButton>()->clicked, &RidionButtonComponent::OnBtnClick);
  }

 private:
  int index_ = 0;
  std::function<void(int)> buttonCallback_;
  FIELDS(RidionButtonComponent, Component, buttonText, selectMark)
};

class RidioButtonController : public Component {  // the group; selects one button at a time
 public:
  std::vector<Ref<RidionButtonComponent>> buttonList;  // if empty, all buttons among the descendants are used
  int selectIndex = -1;                                // -1 if no button is selected

  void AddButton(RidionButtonComponent& button);              // its index is the number of buttons before it
  void SetButtonText(const std::vector<std::string>& texts);  // hides the buttons after the last text
  // Replaces the previous callback. `change` is also called when code selects a button.
  void RegisterCallback(std::function<void(int index)> change) { callback_ = std::move(change); }
  // Selects the button and calls the callback, even if the button is selected already.
  void OnBtnClick(int index);
  int GetSelectIndex() const { return selectIndex; }
  void OnCreated() override { Initialize(); }

 private:
  void Initialize();  // collects the buttons at the first call
  bool isInitialized_ = false;
  std::function<void(int)> callback_;
  FIELDS(RidioButtonController, Component, buttonList, selectIndex)
};

}  // namespace plazio
