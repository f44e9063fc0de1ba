// The talk at the tables of Mau binh and rummy: a list of what was said, a line to write, and twelve masks. The game
// says where its players sit and sends what the player says.
#pragma once
#include "engine/widgets/text_input.h"
#include "table/chat_bubbles.h"

namespace plazio {

class IChatRequest {
 public:
  virtual void RequestEmoticon(int index) = 0;
  virtual void RequestChat(const std::string& text) = 0;

 protected:
  ~IChatRequest() = default;
};

class ChatManagerCanvasUI : public Singleton<ChatManagerCanvasUI> {
 public:
  Ref<IChatRequest> ChatRequest;
  Ref<ChatBubbleManager> BubbleChat;

  // What came from the server.
  void ShowChatMessage(const std::string& name, const std::string& message);
  void ShowBubbleChat(const std::string& message, int seatIndex) { BubbleChat->ShowChatBubble(seatIndex, message, 0); }
  void ShowBubbleEmoticon(int type, int seatIndex);
  void ShowExpressFeeling(int type, int seatFrom, int seatTo) {
    BubbleChat->ShowEmoticonFeeling(type, seatFrom, seatTo);
  }

  void CloseChat();  // by itself, as his cards need him; what he has begun to write is there again the next time
  void SaveDraft() { draft_ = {input_->value, TextInput::Focused() == input_}; }  // for its scene that begins anew
  void OnActive() override;
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  static constexpr size_t maxLogLines = 30;  // lines
  bool IsChatOpen() const;
  void OnClickBackground();  // closes what is open
  void EndEdit();
  void OnSubmitChat();  // the button with the arrow
  void OnClickEmoticonButton() { ShowEmoticonPannel(true); }
  void ShowEmoticonPannel(bool isShow);  // one that shows is hidden in any case
  void ShowChatArena(bool isShow);
  void ScrollToEnd();

  static inline PerRun<std::pair<std::string, bool>> draft_;  // and whether he is writing it
  Ref<TextInput> input_;
  Ref<Object> chatArena_, emoticonPannel_, arrow_;
  std::vector<Ref<Button>> btnEmoticon_;  // 1 to 12
  Ref<Scroll> scroll_;
  Ref<Rows> ChatLog_;  // the oldest line first
  Template chatItem_;
  FIELDS(ChatManagerCanvasUI, Component, EndEdit, OnSubmitChat, OnClickEmoticonButton, BubbleChat, input_, chatArena_,
         emoticonPannel_, arrow_, btnEmoticon_, scroll_, ChatLog_, chatItem_)
};

}  // namespace plazio
