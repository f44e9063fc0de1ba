#include "core/popup_message.h"

namespace plazio {

COMPONENT(PopupSimple)
COMPONENT(PopupMessage)

static constexpr float minMessageHeight = 120, maxMessageHeight = 340;  // design pixels: 3 lines, 8 lines

void PopupSimple::SetCallback(Action onOK, Action onCancle) {
  onBtnOK_ = std::move(onOK);
  onBtnCancle_ = std::move(onCancle);
}

void PopupSimple::HideThen(Action action) {
  Hide();  // before the callback, which may open the next popup
  if (action) action();
}

void PopupMessage::SetData(const std::string& title, const std::string& message, ButtonType useBtnType,
                           const std::string& okBtnString, const std::string& cancleBtnString, Action onOK,
                           Action onCancle) {
  title_->text = title;
  message_->text = message;
  buttonType_ = useBtnType;
  const bool hasCancel = useBtnType == ButtonType::TWO;
  btnOK_->object.position.x = hasCancel ? -btnCancle_->object.position.x : 0;  // opposite Cancel, or centred
  btnCancle_->object.SetActive(hasCancel);
  SetCallback(std::move(onOK), std::move(onCancle));
  if (!okBtnString.empty()) btnOK_->ChangeButtonText(okBtnString);
  if (!cancleBtnString.empty()) btnCancle_->ChangeButtonText(cancleBtnString);
  FitHeightToMessage();
}

void PopupMessage::FitHeightToMessage() {
  message_->size.y = 0;  // unlimited, so that MeasureText returns the height of the whole text
  const float height = std::clamp(message_->MeasureText().y, minMessageHeight, maxMessageHeight);
  const float growth = height - minMessageHeight - addedHeight_;  // negative if the previous message was longer
  message_->size.y = height;
  addedHeight_ += growth;
  back_->size.y += growth;
  head_->position.y += growth / 2;
  foot_->position.y -= growth / 2;
}

void PopupMessage::OnReceiveEscape() {
  if (buttonType_ == ButtonType::ONE) {
    OnBtnOK();
  } else if (!onBtnCancle_) {
    OnBtnCancle();
  }
}

}  // namespace plazio
