// What is said in a channel: what was said before the popup came, each line as it arrives, and the player's own. Other
// places take their own lines, and hand over what they hear.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "table/text_list.h"
#include "toolkit/popup_base.h"
#include "widgets/game_button.h"

namespace plazio {

struct ChattingInfo {
  PlayerText nickname, message;
};

// The mark that begins the colour of what a player says; "[-]" ends it. Results of the dice come as lines, too.
std::string GetChatMessageColor(const PlayerText& nickname);

class ChatLine : public Component {
 public:
  void Set(const ChattingInfo& said);

 private:
  Ref<Label> nickname_, message_;
  Ref<Object> own_;
  FIELDS(ChatLine, Component, nickname_, message_, own_)
};

class PopupChatting : public PopupBase {
 public:
  // Who opens it has kept the lines. `place` is where they were said.
  void SetPopupInfo(const std::vector<ChattingInfo>& list, const std::string& place = "");
  void AddResultTaiXiu(const PlayerText& nickname, const PlayerText& message) { Add({nickname, message}); }
  std::function<void(const std::string& message)> sendMessage;  // what he writes; none: to his channel
  void OnBtnSend();
  void OnActive() override;

 private:
  void Add(const ChattingInfo& said) { textList_->Add<ChatLine>(said); }
  void TextChanged();
  static bool IsCanSend();
  void ReqChatMessage(const std::string& message);
  void RcvChatMessage(const Common::ChannelChatMessageToC& said);

  static inline PerRun<double> lastTimeSend_;  // real time
  Ref<TextList> textList_;
  Ref<TextInput> input_;
  Ref<GameButton> sendButton_;
  Ref<Label> place_, hint_;  // hint_: in the empty input
  FIELDS(PopupChatting, PopupBase, textList_, input_, sendButton_, place_, hint_, OnBtnSend)
};

}  // namespace plazio
