// Base class of the tables that use ChatManagerCanvasUI for their chat.
#pragma once
#include "table/chat_manager.h"
#include "table/room.h"

namespace plazio {

class RoomWithChat : public IRoom, public IChatRequest {
 public:
  void Chatting(int seat, const std::string& message) override;
  void Emoticon(int seat, int emoticon) override;
  void ExpressFeeling(int from, int to, int feeling) override;  // an emoticon flies from one player to another
  void CloseChatAndEmoticons() override { ChatManagerCanvasUI::Instance()->CloseChatAndEmoticons(); }
  void RequestEmoticon(int index) override;            // sends the player's emoticon to the server
  void RequestChat(const std::string& text) override;  // sends the player's message to the server

 protected:
  ~RoomWithChat() = default;
  // Calls `show` if these seats are taken now, or after the queued procedures. Otherwise never calls it.
  void RunIfSeatedNowOrAfterQueue(std::vector<int> seats, std::function<void()> show);
};

}  // namespace plazio
