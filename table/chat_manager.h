// Chat at the tables of Mau binh and rummy. The table implements IChatSeat and IChatRequest.
#pragma once
#include "engine/widgets/text_input.h"
#include "table/chat_bubbles.h"

namespace plazio {

// Sends the local player's messages.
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

  // ---- messages from the server, with the server's seat indexes
  void ShowChatMessage(const std::string& name, const std::string& message);  // adds it to the log
  void ShowBubbleChat(const std::string& message, int seatIndex) {
    BubbleChat->ShowChatBubble(seatIndex, message, /*emoticonOrZero=*/0);
  }
  void ShowBubbleEmoticon(int emoticon, int seatIndex);  // 1 to 12; ignores other numbers
  // Throws an emoticon from one player to another. `feeling` is its number in feelings.h.
  void ShowExpressFeeling(int feeling, int fromSeatIndex, int toSeatIndex) {
    BubbleChat->ShowEmoticonFeeling(feeling, fromSeatIndex, toSeatIndex);
  }

  // ---- the panels and the input
  // Closes both panels, which would cover the cards during the local player's turn. Keeps an unsent text.
  void CloseChatPanels();
  // Saves the unsent text and the input's focus before a reconnect loads the scene again.
  void SaveDraftForReconnect() { draft_ = {input_->value, TextInput::FocusedField() == input_}; }
  void OnActive() override;
  void OnFirstFrame() override;  // restores the draft
  void OnFrame() override;       // closes the panels after a touch outside them

 private:
  static constexpr size_t maxLogLines = 30;
  bool IsChatOrEmoticonPanelOpen() const;
  void OnClickBackground();  // closes both panels
  void EndEdit();            // sends the text and closes the log
  void OnSubmitChat();       // handles the arrow button: opens or closes the log, but sends nothing
  void OnClickEmoticonButton() { ShowEmoticonPannel(true); }
  void ShowEmoticonPannel(bool isShow);  // `true` toggles the panel; opening it closes the log
  void ShowChatArena(bool isShow);
  void ScrollToEnd();

  struct ReconnectDraft {
    std::string text;
    bool isTyping;
  };
  static inline PerRun<ReconnectDraft> draft_;
  Ref<TextInput> input_;
  Ref<Object> chatArena_;  // the panel with the log and the input
  Ref<Object> emoticonPannel_;
  Ref<Object> arrow_;                     // on the log's button; points down while the log is open
  std::vector<Ref<Button>> btnEmoticon_;  // emoticons 1 to 12
  Ref<Scroll> scroll_;
  Ref<Rows> ChatLog_;     // the oldest line first
  TemplateRef chatItem_;  // a line of the log
  FIELDS(ChatManagerCanvasUI, Component, EndEdit, OnSubmitChat, OnClickEmoticonButton, BubbleChat, input_, chatArena_,
         emoticonPannel_, arrow_, btnEmoticon_, scroll_, ChatLog_, chatItem_)
};

}  // namespace plazio
