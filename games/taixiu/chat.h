// The chat of the dice game. The popup shows the last messages, and a tap on them opens the whole chat.
#pragma once
#include "games/taixiu/sides.h"
#include "table/popup_chatting.h"

namespace plazio {

class TaiXiuChatManager : public Component {
 public:
  void AddMessageResult(int sum, int64_t gameId);
  void ClearChatMessage();
  void OnActive() override;
  void OnInactive() override;

 private:
  void RcvChatMiniMessage(const Overunder::ChatMiniMessageToC& said);
  static void ReqChatMiniMessage(const std::string& message);
  void Add(const ChattingInfo& line);
  void OnBtnChatting();
  void Redraw();
  std::vector<ChattingInfo> chattingList_;
  Ref<PopupChatting> popup_;  // null: it is closed
  Ref<Label> chatMessage_;
  FIELDS(TaiXiuChatManager, Component, OnBtnChatting, chatMessage_)
};

}  // namespace plazio
