// What the player says at a table, and the button that starts a game.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"

namespace plazio {

class InputManager : public Component {
 public:
  enum class ShowType { None, Chat, Jocbo, Emoticon };  // Jocbo: the list of hands, of games that have one

  // What is said at the table, also by the player: for a list that keeps it.
  Event<const std::string& /*line*/, bool /*isUserMessage*/> chatMessage;

  virtual void SetGameStart() { ShowGameStartButton(false); }
  virtual void ShowGameStartButton(bool isShow);
  virtual void ShowInputMain(ShowType showType);  // what he has begun to write is there again the next time
  virtual void OnBtnGameStart();

  void CloseChat();  // by itself, as his turn begins
  bool CanStart() const { return gameStartBtn_->object.IsActiveSelf(); }
  void OnBtnExpressFeel(int targetServerIndex, int feelIndex);  // see BubbleManager
  void ShowChatMessage(const std::string& message, bool isUserMessage) { chatMessage(message, isUserMessage); }
  void OnActive() override;
  void OnFrame() override;

 protected:
  Ref<PopupButton> gameStartBtn_;

 private:
  bool IsChatOpen() const;
  void OnBtnShowEmoticonMain();
  void OnBtnEmoticon(int emoticon);
  void OnBtnSwitchChat();
  void OnSubmitMessage();
  Ref<Button> chat_, emote_, send_;
  Ref<Object> chatMain_, emoticonMain_;
  std::vector<Ref<Button>> btnEmoticon_;  // 1 to 12
  Ref<TextInput> input_;
  FIELDS(InputManager, Component, gameStartBtn_, chat_, emote_, send_, chatMain_, emoticonMain_, btnEmoticon_, input_)
};

}  // namespace plazio
