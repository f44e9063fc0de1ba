// Chat and emoticons at a table, with their buttons and panels, and the button that starts a hand. The game's own
// buttons are in UserAddUI.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"

namespace plazio {

class InputManager : public Component {
 public:
  // The panel that is open. None and Jocbo both mean that no panel is open. Tables with a list of poker hands
  // (JocboRankUI) show that list in both cases.
  enum class ShowType { None, Chat, Jocbo, Emoticon };

  // Fires for each chat message at the table, also the player's own. The chat log listens to it.
  Event<const std::string& /*message*/, bool /*isOwnMessage*/> chatMessage;

  virtual void SetGameStart() { ShowGameStartButton(false); }
  virtual void ShowGameStartButton(bool isShow);
  // Opens this panel and closes the others. Keeps a text that isn't sent yet.
  virtual void ShowInputMain(ShowType showType);
  virtual void OnBtnGameStart();

  void CloseChat();  // also closes the emoticons; is called when the player's turn begins
  bool CanStart() const { return gameStartBtn_->object.IsActiveSelf(); }
  void OnBtnExpressFeel(int targetServerIndex, int feelIndex);  // throws an emoticon at a player; see feelings.h
  void ShowChatMessage(const std::string& message, bool isOwnMessage) { chatMessage(message, isOwnMessage); }
  void OnActive() override;
  void OnFrame() override;

 protected:
  Ref<PopupButton> gameStartBtn_;

 private:
  bool IsAnyPanelOpen() const;   // the chat or the emoticons
  void OnBtnShowEmoticonMain();  // opens or closes the emoticons
  void OnBtnEmoticon(int emoticon);
  void OnBtnSwitchChat();  // opens or closes the chat
  void OnSubmitMessage();
  Ref<Button> chat_, emote_, send_;
  Ref<Object> chatMain_, emoticonMain_;
  std::vector<Ref<Button>> btnEmoticon_;  // emoticons 1 to 12
  Ref<TextInput> input_;
  FIELDS(InputManager, Component, gameStartBtn_, chat_, emote_, send_, chatMain_, emoticonMain_, btnEmoticon_, input_)
};

}  // namespace plazio
