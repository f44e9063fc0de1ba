// Base class of the tables that use ChatManagerCanvasUI for their chat.
#pragma once
#include "table/chat_manager.h"
#include "table/room.h"

namespace plazio {

class RoomWithChat : public IRoom, public IChatRequest {
 public:
  // ---- show what players sent
  void Chatting(int seat, const std::string& message) override;
  void Emoticon(int seat, int emoticon) override;
  void ExpressFeeling(int from, int to, int feeling) override;  // an emoticon flies from one player to another
  void CloseChatPanels() override { ChatManagerCanvasUI::Instance()->CloseChatPanels(); }
  // ---- send what the local player typed or chose
  void RequestEmoticon(int emoticon) override;
  void RequestChat(const std::string& text) override;

 protected:
  ~RoomWithChat() = default;
  // Calls `show` now if these seats are taken, otherwise after the queued procedures. If a seat is still free then,
  // `show` is never called.
  void RunWhenSeated(std::vector<int> seats, std::function<void()> show);
};

}  // namespace plazio
