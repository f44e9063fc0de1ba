// The chat log of a table, which stays until the player leaves. The chat bubbles show each message only for a moment.
#pragma once
#include "table/text_list.h"

namespace plazio {

class TableChatLine : public Component {
 public:
  struct ChatEntry {
    std::string message;
    bool isBold;  // true for the player's own messages
  };
  void Set(const ChatEntry& entry);
  FIELDS(TableChatLine, Component)
};

// The log itself, at tables with an InputManager; it has to be a descendant of that. Tables with a ChatManagerCanvasUI
// have their log there.
class ChatManager : public Component {
 public:
  void AddChatMessage(const std::string& message, bool isBold);
  void OnActive() override;

 private:
  Ref<Object> log_;  // hidden until the first message
  Ref<TextList> list_;
  FIELDS(ChatManager, Component, log_, list_)
};

}  // namespace plazio
