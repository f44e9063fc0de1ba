// What was said at the table, for as long as one sits there; each talk bubble is gone after a moment.
#pragma once
#include "table/text_list.h"

namespace plazio {

class TableChatLine : public Component {
 public:
  struct ChatEntry {
    std::string message;
    bool isBold;  // the player's own
  };
  void Set(const ChatEntry& said);
  FIELDS(TableChatLine, Component)
};

class ChatManager : public Component {  // below the table's InputManager
 public:
  void AddChatMessage(const std::string& message, bool isBold);
  void OnActive() override;

 private:
  Ref<Object> log_;  // hidden until somebody has said something
  Ref<TextList> list_;
  FIELDS(ChatManager, Component, log_, list_)
};

}  // namespace plazio
