#include "table/chat_manager.h"

#include "table/touch_outside.h"

namespace plazio {

COMPONENT(ChatManagerCanvasUI)

void ChatManagerCanvasUI::OnActive() {
  ListenUntilInactive(input_->submitted, &ChatManagerCanvasUI::EndEdit);
  for (int i = 0; i < static_cast<int>(btnEmoticon_.size()); ++i) {
    ListenUntilInactive(btnEmoticon_[i]->clicked.Add(WhileAlive([this, emoticon = i + 1] {
      ShowEmoticonPannel(false);
      if (ChatRequest) ChatRequest->RequestEmoticon(emoticon);
    })));
  }
  OnClickBackground();  // closes both panels
}

void ChatManagerCanvasUI::OnFirstFrame() {
  const auto [text, isTyping] = std::exchange(*draft_, {});
  input_->value = text;
  if (!isTyping) return;
  ShowChatArena(true);
  input_->Focus();
}

// ---- messages -----------------------------------------------------------------------------------
void ChatManagerCanvasUI::EndEdit() {
  if (input_->value.empty() || !ChatRequest) return;
  const std::string text = std::exchange(input_->value, {});
  ChatRequest->RequestChat(text);
  ShowChatArena(false);  // the log covers the local player's cards
}

void ChatManagerCanvasUI::ShowChatMessage(const std::string& name, const std::string& message) {
  const auto lines = ChatLog_->object.Children();
  const bool isFull = lines.size() >= maxLogLines;  // then the oldest line is reused
  Object& line = isFull ? *lines.front() : CopyTree(*chatItem_.prototype, ChatLog_->object);
  line.SetActive(true);
  line.SetSiblingIndex(static_cast<int>(ChatLog_->object.Children().size()) - 1);
  line.Get<Label>()->text = Format("<#FF8000><b>{0}</b></color> : {1}", PlayerText(name), PlayerText(message));
  if (chatArena_->IsActive()) ScrollToEnd();
}

void ChatManagerCanvasUI::ShowBubbleEmoticon(int emoticon, int seatIndex) {
  if (emoticon < 1 || emoticon > static_cast<int>(btnEmoticon_.size())) return;
  BubbleChat->ShowChatBubble(seatIndex, "", emoticon);
}

// ---- panels -------------------------------------------------------------------------------------
bool ChatManagerCanvasUI::IsChatOrEmoticonPanelOpen() const {
  return chatArena_->IsActive() || emoticonPannel_->IsActive();
}

void ChatManagerCanvasUI::CloseChatPanels() {
  // If the player is about to tap a panel's button to close it, that tap would now open the panel again.
  if (IsChatOrEmoticonPanelOpen()) RejectStaleTaps(object);
  OnClickBackground();
}

void ChatManagerCanvasUI::OnFrame() {
  if (!IsChatOrEmoticonPanelOpen() || !HasNewTouchOutside(object)) return;
  AcceptTapsOnLastTapResult();  // the player may tap the cards behind the panel immediately
  OnClickBackground();
}

void ChatManagerCanvasUI::OnSubmitChat() {
  emoticonPannel_->SetActive(false);
  ShowChatArena(!chatArena_->IsActiveSelf());
}

void ChatManagerCanvasUI::ShowEmoticonPannel(bool isShow) {
  const bool isOpening = isShow && !emoticonPannel_->IsActiveSelf();  // the button also closes the panel
  if (isOpening) ShowChatArena(false);  // both together would cover all of the local player's cards
  emoticonPannel_->SetActive(isOpening);
}

void ChatManagerCanvasUI::ShowChatArena(bool isShow) {
  chatArena_->SetActive(isShow);
  arrow_->rotation.z = isShow ? 180 : 0;
  if (isShow) ScrollToEnd();
}

void ChatManagerCanvasUI::OnClickBackground() {
  emoticonPannel_->SetActive(false);
  ShowChatArena(false);
}

void ChatManagerCanvasUI::ScrollToEnd() { scroll_->SetNormalizedPosition(1); }

}  // namespace plazio
