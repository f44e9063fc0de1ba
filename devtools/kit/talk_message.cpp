#include "devtools/kit/talk_message.h"

#include "table/bubbles.h"

namespace plazio {

COMPONENT(TalkMessage)
COMPONENT(TalkMessage_RemainTime)

void TalkMessage::OnActive() {
  if (Button* button = object.GetInTree<Button>()) ListenUntilInactive(button->clicked, &TalkMessage::Hide);
}

void TalkMessage::SetUI(const std::string& message) { WriteInBubble(message, *text_, *bubbleBG_); }

void TalkMessage::Show(const std::string& message) {
  for (auto& child : object.Children()) child->SetActive(true);
  SetUI(message);
  CancelCalls(&TalkMessage::Hide);
  CallLater(3s, &TalkMessage::Hide);
}

void TalkMessage::Hide() {
  CancelCalls(&TalkMessage::Hide);
  for (auto& child : object.Children()) child->SetActive(false);
}

}  // namespace plazio
