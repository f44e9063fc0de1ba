// The chat of the local player's channel. Other chats also use this popup: they set `sendMessage` and add the messages
// that they receive.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "table/text_list.h"
#include "toolkit/popup_base.h"
#include "widgets/game_button.h"

namespace plazio {

// A message and its sender. Results of the dice game are also messages: their nickname contains "RESULT#".
struct ChattingInfo {
  PlayerText nickname, message;
};

// Returns the colour tag for a player's message or a dice result. "[-]" ends the colour.
std::string GetChatMessageColor(const PlayerText& nickname);

class ChatLine : public Component {
 public:
  void Set(const ChattingInfo& line);  // may be called only once, because each call shifts the nickname's label

 private:
  Ref<Label> nickname_, message_;
  Ref<Object> own_;  // marks the local player's messages
  FIELDS(ChatLine, Component, nickname_, message_, own_)
};

class PopupChatting : public PopupBase {
 public:
  // Shows the earlier messages in `list`, with the chat's name above them.
  void SetPopupInfo(const std::vector<ChattingInfo>& list, const std::string& chatName = "");
  // Adds a message, or a result of the dice game (Tai xiu).
  void AddResultTaiXiu(const PlayerText& nickname, const PlayerText& message) { Add({nickname, message}); }
  // Sends the typed text. If this is not set, the text goes to the channel.
  std::function<void(const std::string& message)> sendMessage;
  void OnBtnSend();  // sends nothing if the player's level is at most maxLevelMutedInChannels
  void OnActive() override;

 private:
  void Add(const ChattingInfo& line) { textList_->Add<ChatLine>(line); }
  void TextChanged();  // enables the send button unless the text is empty
  // Returns whether the last call was at least three seconds ago. Only the log uses the result.
  static bool IsCanSend();
  void ReqChatMessage(const std::string& message);
  void RcvChatMessage(const Common::ChannelChatMessageToC& message);  // ignores the message if `sendMessage` is set

  static inline PerRun<double> lastTimeSend_;  // RealTime() when the player last pressed Send
  Ref<TextList> textList_;
  Ref<TextInput> input_;
  Ref<GameButton> sendButton_;
  Ref<Label> place_;  // the chat's name
  Ref<Label> hint_;   // shown in the empty input
  FIELDS(PopupChatting, PopupBase, textList_, input_, sendButton_, place_, hint_, OnBtnSend)
};

}  // namespace plazio
