// The mini chat of the dice game: the last lines in the popup, and all of them once it is tapped.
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
  Ref<PopupChatting> popup_;  // while it is open
  Ref<Label> chatMessage_;
  FIELDS(TaiXiuChatManager, Component, OnBtnChatting, chatMessage_)
};

}  // namespace plazio
