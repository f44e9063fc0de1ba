#include "table/chat_log.h"

#include "table/input_manager.h"

namespace plazio {

COMPONENT(TableChatLine)
COMPONENT(ChatManager)

void TableChatLine::Set(const ChatEntry& entry) {
  Label& label = *object.Get<Label>();
  label.text = entry.message;
  if (entry.isOwnMessage) label.colour = {221, 221, 221, 225};
}

void ChatManager::OnActive() {
  if (auto* input = object.GetInSelfOrAncestors<InputManager>())
    ListenUntilInactive(input->chatMessage, &ChatManager::AddChatMessage);
}

void ChatManager::AddChatMessage(const std::string& message, bool isOwnMessage) {
  log_->SetActive(true);
  list_->Add<TableChatLine>(TableChatLine::ChatEntry{message, isOwnMessage});
}

}  // namespace plazio
