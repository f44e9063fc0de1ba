#pragma once
#include "games/taixiu/sides.h"
#include "table/popup_chatting.h"

namespace plazio {

// Shows the last chat messages in the dice game's popup. A tap opens the whole chat.
class TaiXiuChatManager : public Component {
 public:
  void AddMessageResult(int sum, int64_t gameNo);  // adds a line with the result of a round
  void ClearChatMessage();                         // unused
  void OnActive() override;
  void OnInactive() override;  // removes all messages and closes the whole chat

 private:
  void RcvChatMiniMessage(const Overunder::ChatMiniMessageToC& chat);  // also receives the local player's messages
  static void ReqChatMiniMessage(const std::string& message);          // sends a message of the local player
  void Add(const ChattingInfo& message);
  void OnBtnChatting();  // opens the whole chat
  void ShowLastMessages();
  std::vector<ChattingInfo> chattingList_;  // messages and results of rounds since the dice game was opened
  Ref<PopupChatting> popup_;                // the whole chat; null while it is closed
  Ref<Label> chatMessage_;                  // the last messages, in one line
  FIELDS(TaiXiuChatManager, Component, OnBtnChatting, chatMessage_)
};

}  // namespace plazio
