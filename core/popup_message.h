// A popup with a message and one or two buttons. PopupUtil::ShowMessagePopup opens it.
#pragma once
#include "core/popup_button.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupSimple : public PopupBase {  // a popup with OK and Cancel
 public:
  using Action = std::function<void()>;  // may be empty

  void SetCallback(Action onOK, Action onCancle);
  void OnBtnOK() { HideThen(onBtnOK_); }
  void OnBtnCancle() { HideThen(onBtnCancle_); }

 protected:
  OptionalRef<PopupButton> btnOK_, btnCancle_;
  Action onBtnOK_, onBtnCancle_;

 private:
  void HideThen(Action action);
  FIELDS(PopupSimple, PopupBase, OnBtnOK, OnBtnCancle, btnOK_, btnCancle_)
};

class PopupMessage : public PopupSimple {
 public:
  enum class ButtonType { ONE, TWO };  // only OK, or OK and Cancel

  // If a caption is empty, the button keeps its own.
  void SetData(const std::string& title, const std::string& message, ButtonType useBtnType,
               const std::string& okBtnString, const std::string& cancleBtnString, Action onOK, Action onCancle);
  // The back key presses the only button. If there are two, it presses Cancel, but only if Cancel has no callback.
  // Otherwise the player has to decide.
  void OnReceiveEscape() override;

 private:
  void FitHeightToMessage();
  ButtonType buttonType_ = ButtonType::TWO;
  float addedHeight_ = 0;  // added to the popup's height for a long message
  Ref<Label> title_, message_;
  Ref<Sprite> back_;         // the popup's background
  Ref<Object> head_, foot_;  // the parts with the title and the buttons; they move apart for a long message
  FIELDS(PopupMessage, PopupSimple, title_, message_, back_, head_, foot_)
};

}  // namespace plazio
