#include "widgets/radio_group.h"

namespace plazio {

COMPONENT(RidionButtonComponent)
COMPONENT(RidioButtonController)

using RadioState = RidionButtonComponent::eRidioButtonState;

void RidionButtonComponent::SetButtonInfo(int index, RadioState state, std::function<void(int)> callback) {
  index_ = index;
  buttonCallback_ = std::move(callback);
  SetState(state);
}

void RidionButtonComponent::SetState(RadioState state) {
  bool isSelected = state == RadioState::Select;
  PopupButton& button = *object.Get<PopupButton>();
  button.Enable(!isSelected);
  // Allows taps again, because Enable(false) blocks them. Input can ignore a tap on a button that was blocked a moment
  // ago, so a player who chose another button could not return to this one at once.
  button.enabled = true;
  const bool looksPressedOnTouch = !isSelected;
  button.sinks = looksPressedOnTouch;
  if (selectMark) selectMark->SetActive(isSelected);
}

void RidionButtonComponent::SetButtonText(const std::string& text) {
  if (buttonText) buttonText->text = text;
}

void RidionButtonComponent::OnBtnClick() {
  const bool isSelected = object.Get<PopupButton>()->GetState() == PopupButton::State::Disable;
  if (buttonCallback_ && !isSelected) buttonCallback_(index_);
}

void RidioButtonController::Initialize() {
  if (isInitialized_) return;
  isInitialized_ = true;
  auto buttons = std::exchange(buttonList, {});
  if (buttons.empty()) object.ForEachInTree<RidionButtonComponent>([&](auto& button) { buttons.push_back(button); });
  for (auto& button : buttons) AddButton(*button);
}

void RidioButtonController::AddButton(RidionButtonComponent& button) {
  Initialize();
  if (std::ranges::count(buttonList, Ref(button))) return;  // Initialize has added the button already
  int index = static_cast<int>(buttonList.size());
  buttonList.push_back(button);
  button.SetButtonInfo(index, index == selectIndex ? RadioState::Select : RadioState::None,
                       WhileAlive([this](int clicked) { OnBtnClick(clicked); }));
}

void RidioButtonController::SetButtonText(const std::vector<std::string>& texts) {
  Initialize();
  for (size_t i = 0; i < buttonList.size(); ++i) {
    buttonList[i]->object.SetActive(i < texts.size());
    if (i < texts.size()) buttonList[i]->SetButtonText(texts[i]);
  }
}

void RidioButtonController::OnBtnClick(int index) {
  Initialize();
  selectIndex = index;
  for (size_t i = 0; i < buttonList.size(); ++i) {
    buttonList[i]->SetState(static_cast<int>(i) == index ? RadioState::Select : RadioState::None);
  }
  if (callback_) callback_(index);
}

}  // namespace plazio
