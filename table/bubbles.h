// What players say and feel, at their pictures, and what they throw at each other.
#pragma once
#include "table/player_canvas_ui.h"

namespace plazio {

class BubbleParent : public Component {  // a tap hides it
 public:
  virtual void Hide();
  void OnActive() override;

 protected:
  void Show(Routine how);

 private:
  RunningRoutine showRoutine_;
  FIELDS(BubbleParent, Component)
};

void WriteInBubble(const std::string& message, Label& text, Sprite& bubble);  // which grows with the words

class Bubble_TalkMessage : public BubbleParent {  // for three seconds
 public:
  void Show(const std::string& message);
  void MoveBesideAvatar(Vec2 player);  // beside his picture, towards the middle of the table

 private:
  Routine HideAfterDelay();
  Ref<Sprite> bubbleBG_;
  Ref<Label> text_;
  FIELDS(Bubble_TalkMessage, BubbleParent, bubbleBG_, text_)
};

class Bubble_Emoticon : public BubbleParent {  // 1 to 12; it moves twice
 public:
  void ShowAnimationView(int emoticon, float size = 1);

 private:
  Routine Play(int emoticon);
  Ref<Sprite> emoticon_;
  FIELDS(Bubble_Emoticon, BubbleParent, emoticon_)
};

class BubbleManager : public Component {
 public:
  void ShowTalkMessage(const PlayerCanvasUI& player, const std::string& message);
  void ShowEmoticon(const PlayerCanvasUI& player, int emoticon);
  void ShowExpressFeeling(const PlayerCanvasUI& from, const PlayerCanvasUI& to, int feeling);
  void Hide(const PlayerCanvasUI& player);  // he has left

 private:
  template <class Bubble> using Bubbles = std::map<int, Ref<Bubble>>;  // by the seats' places on the screen
  template <class Bubble>
  Bubble& GetOrCreateBubble(Bubbles<Bubble>& bubbles, const PlayerCanvasUI& player, const char* file);
  Bubbles<Bubble_TalkMessage> playerTalkMessage_;
  Bubbles<Bubble_Emoticon> playerEmoticon_;
  FIELDS(BubbleManager, Component)
};

}  // namespace plazio
