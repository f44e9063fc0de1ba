// Chat messages and emoticons beside the players' avatars, and the emoticons that players throw at each other.
#pragma once
#include "table/player_canvas_ui.h"

namespace plazio {

// A bubble that a tap hides.
class BubbleParent : public Component {
 public:
  virtual void Hide();
  void OnActive() override;  // from now on, a tap hides the bubble

 protected:
  void Show(Routine routine);  // runs the routine while the bubble shows; the routine hides it at its end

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
  void MoveBesideAvatar(Vec2 avatar);     // to the side that faces the middle of the table

 private:
  Routine HideAfterDelay();
  Ref<Sprite> bubbleBG_;
  Ref<Label> text_;
  FIELDS(Bubble_TalkMessage, BubbleParent, bubbleBG_, text_)
};

// Plays the animation of an emoticon (1 to 12) twice.
class Bubble_Emoticon : public BubbleParent {
 public:
  void ShowAnimationView(int emoticon, float size = 1);  // also plays a sound; `size` is a scale

 private:
  Routine Play(int emoticon);  // plays the animation twice, then hides the bubble
  Ref<Sprite> emoticon_;
  FIELDS(Bubble_Emoticon, BubbleParent, emoticon_)
};

// The bubbles of all seats, and the emoticons that players throw at each other.
class BubbleManager : public Component {
 public:
  // Shows a chat message beside the player's avatar. Their emoticon stays.
  void ShowTalkMessage(const PlayerCanvasUI& player, const std::string& message);
  void ShowEmoticon(const PlayerCanvasUI& player, int emoticon);  // 1 to 12
  // Throws an emoticon from one player to another. feelings.h lists them.
  void ShowExpressFeeling(const PlayerCanvasUI& from, const PlayerCanvasUI& to, int feeling);
  void Hide(const PlayerCanvasUI& player);  // hides this player's bubbles

 private:
  template <class Bubble> using BubblesByClientIndex = std::map<int, Ref<Bubble>>;  // by PlayerCanvasUI::clientIndex
  // Returns the player's bubble after moving it to their avatar, in front of the other bubbles. Creates it if
  // necessary.
  template <class Bubble>
  Bubble& PlaceBubbleAtPlayer(BubblesByClientIndex<Bubble>& bubbles, const PlayerCanvasUI& player,
                              const char* templateName);
  // Each bubble is created when it is first needed.
  BubblesByClientIndex<Bubble_TalkMessage> playerTalkMessage_;
  BubblesByClientIndex<Bubble_Emoticon> playerEmoticon_;
  FIELDS(BubbleManager, Component)
};

}  // namespace plazio
