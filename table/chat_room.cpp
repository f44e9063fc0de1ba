#include "table/chat_room.h"

#include "table/room_network_manager.h"

namespace plazio {

static Routine Call(std::function<void()> show) {
  show();
  co_return;
}

void ChatRoom::OnceSeated(std::vector<int> seats, std::function<void()> show) {
  const auto isSeated = [this](int seat) { return IsSeated(seat); };
  if (std::ranges::all_of(seats, isSeated)) return show();
  AddProc(Call([=, show = std::move(show)] {  // he may be about to sit down
    if (std::ranges::all_of(seats, isSeated)) show();
  }));
}

void ChatRoom::Chatting(int seat, const std::string& message) {
  OnceSeated({seat}, [=, this] {
    ChatManagerCanvasUI::Instance()->ShowChatMessage(GetPlayerUI(seat)->player.nickname.raw, message);
    ChatManagerCanvasUI::Instance()->ShowBubbleChat(message, seat);
  });
}

void ChatRoom::Emoticon(int seat, int emoticon) {
  OnceSeated({seat}, [=] { ChatManagerCanvasUI::Instance()->ShowBubbleEmoticon(emoticon, seat); });
}

void ChatRoom::ExpressFeeling(int from, int to, int feeling) {
  OnceSeated({from, to}, [=] { ChatManagerCanvasUI::Instance()->ShowExpressFeeling(feeling, from, to); });
}

void ChatRoom::RequestEmoticon(int index) { RoomNetworkManager::SendEmoticon(index); }
void ChatRoom::RequestChat(const std::string& text) { RoomNetworkManager::SendChatMessage(text); }

}  // namespace plazio
