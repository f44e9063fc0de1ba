#include "core/popup_message.h"

namespace plazio {

COMPONENT(PopupSimple)
COMPONENT(PopupMessage)

static constexpr float minMessageHeight = 120,
                       maxMessageHeight = 340;  // height for the message in design pixels: 3 lines, 8 lines

void PopupSimple::SetCallback(Action onOK, Action onCancle) {
  onBtnOK_ = std::move(onOK);
  onBtnCancle_ = std::move(onCancle);
}

void PopupSimple::HideThen(Action act) {
  Hide();  // before the callback, which may open the next popup
  if (act) act();
}

void PopupMessage::SetData(const std::string& title, const std::string& message, ButtonType useBtnType,
                           const std::string& okBtnString, const std::string& cancleBtnString, Action onOK,
                           Action onCancle) {
  title_->text = title;
  message_->text = message;
  buttonType_ = useBtnType;
  bool asks = useBtnType == ButtonType::TWO;
  btnOK_->object.position.x = asks ? -btnCancle_->object.position.x : 0;
  btnCancle_->object.SetActive(asks);
  SetCallback(std::move(onOK), std::move(onCancle));
  if (!okBtnString.empty()) btnOK_->ChangeButtonText(okBtnString);
  if (!cancleBtnString.empty()) btnCancle_->ChangeButtonText(cancleBtnString);
  FitHeightToMessage();
}

void PopupMessage::FitHeightToMessage() {
  message_->size.y = 0;
  float room = std::clamp(message_->Measure().y, minMessageHeight, maxMessageHeight),
        more = room - minMessageHeight - addedHeight_;
  message_->size.y = room;
  addedHeight_ += more;
  back_->size.y += more;
  head_->position.y += more / 2;
  foot_->position.y -= more / 2;
}

void PopupMessage::OnReceiveEscape() {
  if (buttonType_ == ButtonType::ONE) {
    OnBtnOK();
  } else if (!onBtnCancle_) {
    OnBtnCancle();
  }
}

}  // namespace plazio
