// Chat messages and emoticons beside the players' avatars, and the emoticons that players throw at each other.
#pragma once
#include "table/player_canvas_ui.h"

namespace plazio {

// Base class of the bubbles. A tap hides a bubble.
class BubbleParent : public Component {
 public:
  virtual void Hide();
  void OnActive() override;

 protected:
  void Show(Routine routine);  // the routine has to hide the bubble at its end

 private:
  RunningRoutine showRoutine_;
  FIELDS(BubbleParent, Component)
};

// Writes the message, or "..." if it is empty, and resizes the bubble to fit it.
void WriteInBubble(const std::string& message, Label& text, Sprite& bubble);

// Shows a chat message for three seconds.
class Bubble_TalkMessage : public BubbleParent {
 public:
  void Show(const std::string& message);  // also plays a sound
  void MoveBesideAvatar(Vec2 avatar);     // moves to the avatar's side that faces the table's centre, {0, 0}

 private:
  Routine HideAfterDelay();
  Ref<Sprite> bubbleBG_;
  Ref<Label> text_;
  FIELDS(Bubble_TalkMessage, BubbleParent, bubbleBG_, text_)
};

// Plays the animation of an emoticon (1 to 12) twice, then disappears.
class Bubble_Emoticon : public BubbleParent {
 public:
  void ShowAnimationView(int emoticon, float size = 1);  // also plays a sound; `size` is a scale

 private:
  Routine Play(int emoticon);
  Ref<Sprite> emoticon_;
  FIELDS(Bubble_Emoticon, BubbleParent, emoticon_)
};

// The bubbles of all seats in Tien len and Xi to.
class BubbleManager : public Component {
 public:
  void ShowTalkMessage(const PlayerCanvasUI& player, const std::string& message);
  void ShowEmoticon(const PlayerCanvasUI& player, int emoticon);  // 1 to 12
  // Throws an emoticon from one player to another. `feeling` is its number in feelings.h.
  void ShowExpressFeeling(const PlayerCanvasUI& from, const PlayerCanvasUI& to, int feeling);
  void Hide(const PlayerCanvasUI& player);

 private:
  template <class Bubble> using BubblesByScreenSeat = std::map<int, Ref<Bubble>>;  // by PlayerCanvasUI::clientIndex
  // Moves the player's bubble to their avatar, in front of the other bubbles. Creates the bubble if necessary.
  template <class Bubble>
  Bubble& MoveOrCreateBubble(BubblesByScreenSeat<Bubble>& bubbles, const PlayerCanvasUI& player,
                             const char* templateName);
  BubblesByScreenSeat<Bubble_TalkMessage> playerTalkMessage_;
  BubblesByScreenSeat<Bubble_Emoticon> playerEmoticon_;
  FIELDS(BubbleManager, Component)
};

}  // namespace plazio
