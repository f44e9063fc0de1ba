// What players say and feel, over their seats, and the buttons with which the player does so.
#pragma once
#include "engine/engine.h"
#include "engine/widgets/text_input.h"

namespace plazio {

class SeatTalk : public Component {  // over one seat: a line for three seconds, or an emoticon that moves
 public:
  void ShowTalkMessage(const std::string& message);
  void ShowEmoticon(int emoticon);  // 1 to 12
  void OnActive() override { Hide(); }

 private:
  Routine RunTalk();
  Routine RunEmoticon(int emoticon);
  void Hide();
  Running running_;
  Ref<Sprite> bubble_, emoticon_;
  Ref<Label> text_;
  FIELDS(SeatTalk, Component, bubble_, emoticon_, text_)
};

class BubbleManager : public Component {  // what flies from seat to seat, and the time that somebody has played
 public:
  static BubbleManager* Instance() { return instance_.Get(); }
  void ShowExpressFeeling(Vec2 from, Vec2 to, int feeling);  // 1 heart, 2 hammer, 3 clapping, 4 spray, 5 beer, 6 bucket
  void OnCreated() override { instance_ = *this; }
  void OnFirstFrame() override { Start(WatchTime()); }

 private:
  Routine Fly(Ref<Sprite> sprite, Vec2 to, int feeling);
  Routine WatchTime();
  static inline Ref<BubbleManager> instance_;
  FIELDS(BubbleManager, Component)
};

class TalkPanel : public Component {  // the two buttons, the line to write and the twelve emoticons
 public:
  void OnActive() override;

 private:
  void OnBtnChat();
  void OnBtnEmote();
  void OnSubmit();
  void SendEmoticon(int emoticon);
  Ref<Button> chat_, emote_, send_;
  Ref<Object> line_, emoticons_;
  Ref<TextInput> input_;
  FIELDS(TalkPanel, Component, chat_, emote_, send_, line_, emoticons_, input_)
};

}  // namespace plazio
