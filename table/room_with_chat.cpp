#include "table/room_with_chat.h"

#include "table/room_network_manager.h"

namespace plazio {

static Routine CallAsRoutine(std::function<void()> show) {
  show();
  co_return;
}

void RoomWithChat::RunWhenSeated(std::vector<int> seats, std::function<void()> show) {
  const auto isSeated = [this](int seat) { return HasUpToDatePlayer(seat); };
  if (std::ranges::all_of(seats, isSeated)) return show();
  AddProc(CallAsRoutine([=, show = std::move(show)] {  // a queued procedure may still add the player
    if (std::ranges::all_of(seats, isSeated)) show();
  }));
}

void RoomWithChat::Chatting(int seat, const std::string& message) {
  RunWhenSeated({seat}, [=, this] {
    ChatManagerCanvasUI::Instance()->ShowChatMessage(GetPlayerUI(seat)->player.nickname.raw, message);
    ChatManagerCanvasUI::Instance()->ShowBubbleChat(message, seat);
  });
}

void RoomWithChat::Emoticon(int seat, int emoticon) {
  RunWhenSeated({seat}, [=] { ChatManagerCanvasUI::Instance()->ShowBubbleEmoticon(emoticon, seat); });
}

void RoomWithChat::ExpressFeeling(int from, int to, int feeling) {
  RunWhenSeated({from, to}, [=] { ChatManagerCanvasUI::Instance()->ShowExpressFeeling(feeling, from, to); });
}

void RoomWithChat::RequestEmoticon(int emoticon) { RoomNetworkManager::SendEmoticon(emoticon); }
void RoomWithChat::RequestChat(const std::string& text) { RoomNetworkManager::SendChatMessage(text); }

}  // namespace plazio
