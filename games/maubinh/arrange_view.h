// The panel on which the player arranges: it spreads his cards, names his hands, and shows how much time is left.
#pragma once
#include "core/popup_button.h"
#include "games/maubinh/card_view.h"
#include "table/poker_hands.h"

namespace plazio {

enum class MBHand { top, mid, bot };  // of the panel; the protocol has a message of this name

class MBHandRankingView : public Component {  // a row of the list of hands, with a lantern for each of the player's
 public:
  void ResetHandRank() { HighLight(false); }
  void SetSpriteColor(MBHand hand, bool isHighLigh);

 private:
  void HighLight(bool isHighLigh);
  Colour normalColor_, topColor_, midColor_, botColor_;
  Ref<Sprite> top_, mid_, bot_;
  Ref<Object> text_, highLightText_;
  FIELDS(MBHandRankingView, Component, normalColor_, topColor_, midColor_, botColor_, top_, mid_, bot_, text_,
         highLightText_)
};

class MBUpdatePosition : public Component {  // has one place on the table and one on the open panel
 public:
  void SetDefaultPos() { object.SetParent(*listTransform_.at(0)); }
  void SetChangePos() { object.SetParent(*listTransform_.at(1)); }

 private:
  std::vector<Ref<Object>> listTransform_;
  FIELDS(MBUpdatePosition, Component, listTransform_)
};

class MBArrangeCardView : public Component {
 public:
  static constexpr float timeScale = 0.5f;  // seconds, until the cards are spread or together again

  // Times are in milliseconds. `done`: the cards are spread.
  void ShowPanelArrangement(int time, int totalTime, std::function<void()> done);
  void OnCardSubmited();  // closes, once what happens before is over
  void UpdateTimer(int time, int totalTime);
  void HideTimer();
  CardList OnChangeArrangement(const MBCardArrangement& cards);  // the cards that make the three hands

  OptionalRef<MBSeatView> mySeat;  // whose cards they are; the scene says it
  Ref<PopupButton> doneBtn;

 private:
  Routine Open(int time, int totalTime, std::function<void()> done);
  Routine Close();
  Routine ScaleGridTo(Vec2 spacing, Edges padding);
  void ShowControls(bool isShown);
  void SetHandRank(const CardRanking& cardRanking, MBHand hand);
  void ShowSecondsLeft(int seconds);  // 0: the clock
  Routine WarnInLastSeconds(float seconds);
  RunningRoutine lastSecondsRoutine_;

  Vec2 defaultSpacing_, arrangeSpacing_;
  Edges defaultPadding_, arrangePadding_;
  Ref<Widget> backGround_;
  Ref<Label> maubinh_;  // which natural the cards are
  Ref<Object> timer_;
  Ref<Sprite> timerFill_, clock_;
  Ref<Label> secondsLeft_;                       // the last ones, in the clock's place
  std::vector<Ref<MBHandRankingView>> ranking_;  // from the straight flush down to the high card
  Ref<Sprite> missetHandTopImage_, missetHandMidImage_, missetHandBotImage_;
  std::string missetHandSprite_, validCardtopSprite_, validCardmidSprite_, validCardbotSprite_;
  std::vector<Ref<MBUpdatePosition>> listChangePosition_;
  FIELDS(MBArrangeCardView, Component, mySeat, doneBtn, defaultSpacing_, arrangeSpacing_, defaultPadding_,
         arrangePadding_, backGround_, maubinh_, timer_, timerFill_, clock_, secondsLeft_, ranking_,
         missetHandTopImage_, missetHandMidImage_, missetHandBotImage_, missetHandSprite_, validCardtopSprite_,
         validCardmidSprite_, validCardbotSprite_, listChangePosition_)
};

// Between two paddings, in whole pixels.
Edges AddRectOffset(const Edges& rect1, const Edges& rect2, float a, float b);

}  // namespace plazio
