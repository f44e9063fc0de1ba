// A table whose talk the ChatManagerCanvasUI shows, and takes from the player.
#pragma once
#include "table/chat_manager.h"
#include "table/room.h"

namespace plazio {

class RoomWithChat : public IRoom, public IChatRequest {
 public:
  void Chatting(int seat, const std::string& message) override;
  void Emoticon(int seat, int emoticon) override;
  void ExpressFeeling(int from, int to, int feeling) override;
  void CloseChat() override { ChatManagerCanvasUI::Instance()->CloseChat(); }
  void RequestEmoticon(int index) override;
  void RequestChat(const std::string& text) override;

 protected:
  ~RoomWithChat() = default;
  void RunWhenSeated(std::vector<int> seats, std::function<void()> show);  // never, if they don't sit down
};

}  // namespace plazio
