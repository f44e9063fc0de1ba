// The buttons and panels for chat and emoticons, and the button that starts a hand, in Tien len and Xi to. Each game's
// own buttons are in UserAddUI.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"

namespace plazio {

class InputManager : public Component {
 public:
  // None and Jocbo both close all panels. While no panel is open, Xi to shows the list of combinations (JocboRankUI).
  enum class ShowType { None, Chat, Jocbo, Emoticon };

  // Fires for each chat message at the table, including the local player's. The chat log listens to it.
  Event<const std::string& /*message*/, bool /*isOwnMessage*/> chatMessage;

  virtual void SetGameStart() { ShowGameStartButton(false); }  // a hand starts
  virtual void ShowGameStartButton(bool isShow);
  // Opens this panel and closes the others. Keeps an unsent text.
  virtual void ShowInputMain(ShowType showType);
  virtual void OnBtnGameStart();  // asks the server to start the hand and hides the button

  void CloseChatPanels();  // closes both panels, which would cover the cards during the local player's turn
  bool IsStartButtonShown() const { return gameStartBtn_->object.IsActiveSelf(); }
  // Unused. Throws an emoticon at a player; see feelings.h.
  void OnBtnExpressFeel(int targetServerIndex, int feelIndex);
  // Adds a line to the chat log, such as "[Thu Hà] Chào!".
  void ShowChatMessage(const std::string& message, bool isOwnMessage) { chatMessage(message, isOwnMessage); }
  void OnActive() override;
  void OnFrame() override;  // closes the panels after a touch outside them

 protected:
  Ref<PopupButton> gameStartBtn_;

 private:
  bool IsChatOrEmoticonPanelOpen() const;
  void OnBtnShowEmoticonMain();  // opens or closes the emoticons
  void OnBtnEmoticon(int emoticon);
  void OnBtnSwitchChat();  // opens or closes the chat
  void OnSubmitMessage();
  Ref<Button> chat_, emote_, send_;
  Ref<Object> chatMain_, emoticonMain_;   // the panels
  std::vector<Ref<Button>> btnEmoticon_;  // emoticons 1 to 12
  Ref<TextInput> input_;
  FIELDS(InputManager, Component, gameStartBtn_, chat_, emote_, send_, chatMain_, emoticonMain_, btnEmoticon_, input_)
};

}  // namespace plazio
