// The chat of the dice game.
#pragma once
#include "games/taixiu/sides.h"
#include "table/popup_chatting.h"

namespace plazio {

// Shows the last chat messages in the dice game's popup. A tap on them opens the whole chat.
class TaiXiuChatManager : public Component {
 public:
  void AddMessageResult(int sum, int64_t gameId);  // adds a line with the result of a round
  void ClearChatMessage();                         // not used by the app
  void OnActive() override;                        // subscribes to the server's chat messages
  void OnInactive() override;                      // removes all messages, and closes the whole chat

 private:
  void RcvChatMiniMessage(const Overunder::ChatMiniMessageToC& chat);  // from another player, or the player's own
  static void ReqChatMiniMessage(const std::string& message);          // sends what the player has written
  // Stores the message, and shows it in the dice game's popup. If the whole chat is open, shows it there, too.
  void Add(const ChattingInfo& message);
  void OnBtnChatting();                     // opens the whole chat
  void ShowLastMessages();                  // updates the last messages in the dice game's popup
  std::vector<ChattingInfo> chattingList_;  // messages and results of rounds since the popup was opened
  Ref<PopupChatting> popup_;                // the popup with the whole chat; null while it is closed
  Ref<Label> chatMessage_;                  // the last messages, in one line
  FIELDS(TaiXiuChatManager, Component, OnBtnChatting, chatMessage_)
};

}  // namespace plazio
