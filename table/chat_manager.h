// Chat at the tables of Mau binh and rummy: a log, a text input and twelve emoticons. The game provides the positions
// of the avatars (IChatSeat) and sends what the player writes (IChatRequest).
#pragma once
#include "engine/widgets/text_input.h"
#include "table/chat_bubbles.h"

namespace plazio {

// The table implements this interface, to send what the player writes.
class IChatRequest {
 public:
  virtual void RequestEmoticon(int emoticon) = 0;  // 1 to 12
  virtual void RequestChat(const std::string& text) = 0;

 protected:
  ~IChatRequest() = default;
};

// The chat's buttons, and the panels that they open: one with the log and the input, one with the emoticons.
class ChatManagerCanvasUI : public Singleton<ChatManagerCanvasUI> {
 public:
  Ref<IChatRequest> ChatRequest;  // the table; while it is null, nothing is sent
  Ref<ChatBubbleManager> BubbleChat;

  // The following functions show what the server has sent.
  void ShowChatMessage(const std::string& name, const std::string& message);  // in the log
  void ShowBubbleChat(const std::string& message, int seatIndex) { BubbleChat->ShowChatBubble(seatIndex, message, 0); }
  void ShowBubbleEmoticon(int type, int seatIndex);  // type: 1 to 12
  // Throws an emoticon from one player to another. feelings.h lists them.
  void ShowExpressFeeling(int type, int seatFrom, int seatTo) {
    BubbleChat->ShowEmoticonFeeling(type, seatFrom, seatTo);
  }

  // Closes the chat and the emoticons when the player has to act, since they cover the cards. Keeps a text that isn't
  // sent yet.
  void CloseChatAndEmoticons();
  // Keeps a text that isn't sent yet, and whether the player is typing, for when the scene is loaded again.
  void SaveDraft() { draft_ = {input_->value, TextInput::FocusedField() == input_}; }
  void OnActive() override;      // subscribes to the buttons and the input, and closes both panels
  void OnFirstFrame() override;  // restores the draft
  void OnFrame() override;       // closes the panels when the player touches something else

 private:
  static constexpr size_t maxLogLines = 30;
  bool IsAnyPanelOpen() const;  // the chat or the emoticons
  void OnClickBackground();     // closes both panels
  void EndEdit();               // sends the text, and closes the log; does nothing if the text is empty
  void OnSubmitChat();          // is called by the arrow button: opens or closes the log, and sends nothing
  void OnClickEmoticonButton() { ShowEmoticonPannel(true); }  // opens or closes the emoticons
  void ShowEmoticonPannel(bool isShow);  // true: opens it and closes the log, or closes it if it is open
  void ShowChatArena(bool isShow);       // opens or closes the panel with the log and the input
  void ScrollToEnd();                    // of the log

  struct Draft {
    std::string text;
    bool isTyping;
  };
  static inline PerRun<Draft> draft_;
  Ref<TextInput> input_;
  Ref<Object> chatArena_, emoticonPannel_;  // the panel with the log and the input; the panel with the emoticons
  Ref<Object> arrow_;                       // on the button of the chat; points down while the chat is open
  std::vector<Ref<Button>> btnEmoticon_;    // emoticons 1 to 12
  Ref<Scroll> scroll_;
  Ref<Rows> ChatLog_;     // the oldest line first
  TemplateRef chatItem_;  // a line of the log
  FIELDS(ChatManagerCanvasUI, Component, EndEdit, OnSubmitChat, OnClickEmoticonButton, BubbleChat, input_, chatArena_,
         emoticonPannel_, arrow_, btnEmoticon_, scroll_, ChatLog_, chatItem_)
};

}  // namespace plazio
