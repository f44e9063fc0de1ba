// Input that Tien len and Xi to have in common. Each game's own buttons are in UserAddUI.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"

namespace plazio {

// The buttons and panels for chat and emoticons, and the button that starts a hand.
class InputManager : public Component {
 public:
  // The panel to open. None and Jocbo do the same: they close all panels. Tables that have a list of poker hands
  // (JocboRankUI) show this list while no panel is open.
  enum class ShowType { None, Chat, Jocbo, Emoticon };

  // Fires for each chat message at the table, also the player's own. The chat log listens to it.
  Event<const std::string& /*message*/, bool /*isOwnMessage*/> chatMessage;

  virtual void SetGameStart() { ShowGameStartButton(false); }  // a hand starts; hides the start button
  virtual void ShowGameStartButton(bool isShow);
  // Opens this panel and closes the others. Keeps a text that isn't sent yet.
  virtual void ShowInputMain(ShowType showType);
  virtual void OnBtnGameStart();  // asks the server to start the hand

  void CloseChat();  // also closes the emoticons; is called when the player's turn begins
  bool CanStart() const { return gameStartBtn_->object.IsActiveSelf(); }
  void OnBtnExpressFeel(int targetServerIndex, int feelIndex);  // throws an emoticon at a player; see feelings.h
  // Adds the message to the chat log.
  void ShowChatMessage(const std::string& message, bool isOwnMessage) { chatMessage(message, isOwnMessage); }
  void OnActive() override;
  void OnFrame() override;  // closes the panels when the player touches something else

 protected:
  Ref<PopupButton> gameStartBtn_;

 private:
  bool IsAnyPanelOpen() const;   // the chat or the emoticons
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
