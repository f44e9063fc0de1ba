// The panel on which the player arranges cards. It enlarges the space between the cards, and shows the rankings of the
// three hands and the remaining time.
#pragma once
#include "core/popup_button.h"
#include "games/maubinh/card_view.h"
#include "table/poker_hands.h"

namespace plazio {

// A row in the list of rankings. It has a lantern for each of the player's hands, which is lit if the hand has this
// ranking.
class MBHandRankingView : public Component {
 public:
  void ResetHandRank() { HighLight(false); }  // shows the normal name of the ranking, not the highlighted one
  // Sets the lantern of this hand. `isHighLigh`: the hand has this ranking. Then the name is highlighted, too.
  void SetSpriteColor(MBHandPosition hand, bool isHighLigh);

 private:
  void HighLight(bool isHighLigh);                       // the name of the ranking, not the lanterns
  Colour normalColor_, topColor_, midColor_, botColor_;  // of a lantern that is not lit, and of each lit one
  Ref<Sprite> top_, mid_, bot_;                          // the lanterns
  Ref<Object> text_, highLightText_;                     // the normal and the highlighted name; one is visible
  FIELDS(MBHandRankingView, Component, normalColor_, topColor_, midColor_, botColor_, top_, mid_, bot_, text_,
         highLightText_)
};

// An object that has one position on the table and another one on the open panel.
class MBUpdatePosition : public Component {
 public:
  void SetDefaultPos() { object.SetParent(*listTransform_.at(0)); }  // moves it to the table
  void SetChangePos() { object.SetParent(*listTransform_.at(1)); }   // moves it to the panel

 private:
  std::vector<Ref<Object>> listTransform_;  // two parents: on the table, and on the panel
  FIELDS(MBUpdatePosition, Component, listTransform_)
};

class MBArrangeCardView : public Component {
 public:
  static constexpr float timeScale = 0.5f;  // seconds in which the cards move apart or back together

  // Times are in milliseconds. `done` is called when the cards have moved apart.
  void ShowPanelArrangement(int time, int totalTime, std::function<void()> done);
  void OnCardSubmited();  // closes the panel after the actions that are already queued
  // Shows the timer and starts it again. `time`: milliseconds that are left of `totalTime`.
  void UpdateTimer(int time, int totalTime);
  void HideTimer();  // also ends the warning in the last seconds
  // Shows the rankings of the three hands, and enables the Done button if the hands are valid. Returns the cards that
  // count for the rankings, such as the two cards of a pair.
  CardList OnChangeArrangement(const MBCardArrangement& cards);

  OptionalRef<MBSeatView> mySeat;  // the seat whose cards are arranged; set by the scene
  Ref<PopupButton> doneBtn;        // enabled only while the hands are valid

 private:
  Routine Open(int time, int totalTime, std::function<void()> done);  // see ShowPanelArrangement
  Routine Close();                                                    // the timer stays visible
  Routine ScaleGridTo(Vec2 spacing, EdgeInsets padding);              // gradually changes the space between the cards
  void ShowControls(bool isShown);  // the Done button and the background with the rankings
  // Lights the lantern of this hand in the row of its ranking.
  void SetHandRank(const CardRanking& cardRanking, MBHandPosition hand);
  void ShowSecondsOrClock(int seconds);               // 0: shows the clock instead
  Routine WarnInLastSeconds(float remainingSeconds);  // waits until the last seconds begin
  RunningRoutine lastSecondsRoutine_;                 // runs WarnInLastSeconds

  // Space between the cards and around them: on the table, and on the open panel.
  Vec2 defaultSpacing_, arrangeSpacing_;
  EdgeInsets defaultPadding_, arrangePadding_;

  Ref<Widget> backGround_;                       // of the open panel, with the list of rankings
  Ref<Label> maubinh_;                           // name of the natural that the cards make, such as "six pairs"
  Ref<Object> timer_;                            // contains the arc, the clock and the seconds
  Ref<Sprite> timerFill_, clock_;                // the arc that shows the remaining time, and the picture inside it
  Ref<Label> secondsLeft_;                       // the last seconds, shown in place of the clock
  std::vector<Ref<MBHandRankingView>> ranking_;  // rows from the straight flush down to the high card
  // Marks next to the three hands, and their pictures: `missetHandSprite_` for a hand in the wrong order, the others
  // for valid hands. The hands are valid if each one beats the hand above it, or if the cards are a natural.
  Ref<Sprite> missetHandTopImage_, missetHandMidImage_, missetHandBotImage_;
  std::string missetHandSprite_, validCardtopSprite_, validCardmidSprite_, validCardbotSprite_;
  std::vector<Ref<MBUpdatePosition>> listChangePosition_;  // objects that move to the panel while it is open
  FIELDS(MBArrangeCardView, Component, mySeat, doneBtn, defaultSpacing_, arrangeSpacing_, defaultPadding_,
         arrangePadding_, backGround_, maubinh_, timer_, timerFill_, clock_, secondsLeft_, ranking_,
         missetHandTopImage_, missetHandMidImage_, missetHandBotImage_, missetHandSprite_, validCardtopSprite_,
         validCardmidSprite_, validCardbotSprite_, listChangePosition_)
};

// Returns the average of two paddings, weighted by `a` and `b`, in whole pixels.
EdgeInsets AddRectOffset(const EdgeInsets& rect1, const EdgeInsets& rect2, float a, float b);

}  // namespace plazio
