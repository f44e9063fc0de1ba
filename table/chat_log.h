// The chat log of a table, which stays until the local player leaves.
#pragma once
#include "table/text_list.h"

namespace plazio {

class TableChatLine : public Component {
 public:
  struct ChatEntry {
    std::string message;  // with the sender's name
    bool isOwnMessage;
  };
  void Set(const ChatEntry& entry);
  FIELDS(TableChatLine, Component)
};

// The chat log at tables with an InputManager, which must be an ancestor of this object. Other tables show the log of
// ChatManagerCanvasUI.
class ChatManager : public Component {
 public:
  void AddChatMessage(const std::string& message, bool isOwnMessage);  // also makes the log visible
  void OnActive() override;

 private:
  Ref<Object> log_;  // hidden until the first message
  Ref<TextList> list_;
  FIELDS(ChatManager, Component, log_, list_)
};

}  // namespace plazio
