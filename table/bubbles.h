// What players say and feel, over their seats, and what they throw at each other. Seats are counted as on the screen.
#pragma once
#include "engine/engine.h"

namespace plazio {

class BubbleParent : public Component {  // a tap hides it
 public:
  virtual void Hide();
  void OnActive() override;

 protected:
  void Show(Routine how);

 private:
  Running running_;
  FIELDS(BubbleParent, Component)
};

class Bubble_TalkMessage : public BubbleParent {  // for three seconds
 public:
  void Show(const std::string& message);

 private:
  Routine Talk();
  Ref<Sprite> bubbleBG_;
  Ref<Label> text_;
  FIELDS(Bubble_TalkMessage, BubbleParent, bubbleBG_, text_)
};

class Bubble_Emoticon : public BubbleParent {  // 1 to 12; it moves twice
 public:
  void ShowAnimationView(int emoticon);

 private:
  Routine Play(int emoticon);
  Ref<Sprite> emoticon_;
  FIELDS(Bubble_Emoticon, BubbleParent, emoticon_)
};

class BubbleManager : public Component {
 public:
  static constexpr int PlayMaxTime = 3 * 60 * 60;  // seconds; then he reads that a break would do him good

  void ShowTalkMessage(int player, const std::string& message);
  void ShowEmoticon(int player, int emoticon);
  void ShowExpressFeeling(int from, int to, int feeling);  // 1 heart, 2 hammer, 3 clapping, 4 spray, 5 beer, 6 bucket
  void OnBtnRemainTime();                                  // how long he may still play
  void Hide(int player);                                   // he has left

  static std::string GetTimeString(int seconds);  // rounded up to whole minutes: 02:15

  void OnActive() override;
  void OnFirstFrame() override { Start(WatchTime()); }

 private:
  Routine Fly(Ref<Sprite> sprite, Vec2 to, int feeling);
  Routine WatchTime();
  double enterRoomTime_ = 0;
  std::vector<Ref<Bubble_TalkMessage>> playerTalkMessage_;
  std::vector<Ref<Bubble_Emoticon>> playerEmoticon_;
  std::vector<Ref<Object>> expressFeelPos_;
  Ref<Bubble_TalkMessage> remainTime_;
  Ref<Button> remainTimeBtn_;
  FIELDS(BubbleManager, Component, playerTalkMessage_, playerEmoticon_, expressFeelPos_, remainTime_, remainTimeBtn_)
};

}  // namespace plazio
