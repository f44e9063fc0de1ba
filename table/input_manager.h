// Input that Tien len and Xi to have in common. Each game's own buttons are in UserAddUI.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"

namespace plazio {

// The buttons and panels for chat and emoticons, and the button that starts a hand.
class InputManager : public Component {
 public:
  // The panel to open. None and Jocbo have the same effect: they close all panels. At Xi to, the list of poker hands
  // (JocboRankUI) then appears in their place.
  enum class ShowType { None, Chat, Jocbo, Emoticon };

  // Fires for each chat message at the table, also the player's own. The chat log listens to it.
  Event<const std::string& /*message*/, bool /*isOwnMessage*/> chatMessage;

  virtual void SetGameStart() { ShowGameStartButton(false); }  // a hand starts; hides the start button
  virtual void ShowGameStartButton(bool isShow);
  // Opens this panel and closes the others. Keeps a text that isn't sent yet.
  virtual void ShowInputMain(ShowType showType);
  virtual void OnBtnGameStart();  // asks the server to start the hand, and hides the button

  void CloseChatAndEmoticons();  // is called when the player's turn begins
  bool IsStartButtonShown() const { return gameStartBtn_->object.IsActiveSelf(); }
  void OnBtnExpressFeel(int targetServerIndex, int feelIndex);  // throws an emoticon at a player; see feelings.h
  // Adds the message to the chat log.
  void ShowChatMessage(const std::string& message, bool isOwnMessage) { chatMessage(message, isOwnMessage); }
  void OnActive() override;  // subscribes to the buttons; hides the start button and the panels
  void OnFrame() override;   // closes the panels when the player touches something else

 protected:
  Ref<PopupButton> gameStartBtn_;

 private:
  bool IsAnyPanelOpen() const;            // the chat or the emoticons
  void OnBtnShowEmoticonMain();           // opens or closes the emoticons
  void OnBtnEmoticon(int emoticon);       // sends it, and closes the panel
  void OnBtnSwitchChat();                 // opens or closes the chat
  void OnSubmitMessage();                 // sends the text, and closes the chat
  Ref<Button> chat_, emote_, send_;       // open the chat; open the emoticons; send the text
  Ref<Object> chatMain_, emoticonMain_;   // the panels
  std::vector<Ref<Button>> btnEmoticon_;  // emoticons 1 to 12
  Ref<TextInput> input_;
  FIELDS(InputManager, Component, gameStartBtn_, chat_, emote_, send_, chatMain_, emoticonMain_, btnEmoticon_, input_)
};

}  // namespace plazio
