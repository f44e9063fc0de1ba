#pragma once
#include "core/popup_button.h"
#include "games/maubinh/card_view.h"
#include "table/poker_hands.h"

namespace plazio {

// A ranking in the panel's list, such as "flush". It has a lantern for each of the three rows of cards, which is lit if
// the row has this ranking.
class MBHandRankingView : public Component {
 public:
  void ResetHandRank() { HighLight(false); }  // doesn't change the lanterns
  // Lights or turns off the lantern of this row. If `isHighLigh` is true, also highlights the name of the ranking.
  void SetSpriteColor(MBHandPosition row, bool isHighLigh);

 private:
  void HighLight(bool isHighLigh);         // the name of the ranking, not the lanterns
  Colour normalColor_;                     // colour of an unlit lantern
  Colour topColor_, midColor_, botColor_;  // colours of the rows' lit lanterns
  Ref<Sprite> top_, mid_, bot_;            // the lanterns
  Ref<Object> text_, highLightText_;       // the name of the ranking; only one of them is visible
  FIELDS(MBHandRankingView, Component, normalColor_, topColor_, midColor_, botColor_, top_, mid_, bot_, text_,
         highLightText_)
};

// An object that has one position on the table and another one on the open panel.
class MBUpdatePosition : public Component {
 public:
  void SetDefaultPos() { object.SetParent(*listTransform_.at(0)); }  // moves the object to the table
  void SetChangePos() { object.SetParent(*listTransform_.at(1)); }   // moves the object to the panel

 private:
  std::vector<Ref<Object>> listTransform_;  // two parents: on the table, and on the panel
  FIELDS(MBUpdatePosition, Component, listTransform_)
};

// The panel on which the local player arranges cards. It moves the cards apart and shows the rankings of the three rows
// and the remaining time.
class MBArrangeCardView : public Component {
 public:
  static constexpr float timeScale = 0.5f;  // seconds in which the cards move apart or back together

  // `time` and `totalTime` are as in UpdateTimer. Calls `done` when the cards are in their new positions.
  void ShowPanelArrangement(int time, int totalTime, std::function<void()> done);
  void OnCardSubmited();  // closes the panel after the queued actions
  // Shows and restarts the timer. `time` is what remains of `totalTime`, in milliseconds.
  void UpdateTimer(int time, int totalTime);
  void HideTimer();  // also ends the warning in the last seconds
  // Shows the rankings of the three rows. Disables the Done button if the cards are a foul (a row does not beat the one
  // above it). Returns the cards that make the rankings, such as the two cards of a pair.
  CardList OnChangeArrangement(const MBCardArrangement& cards);

  OptionalRef<MBSeatView> mySeat;  // the local player's cards; set by the scene
  Ref<PopupButton> doneBtn;

 private:
  Routine Open(int time, int totalTime, std::function<void()> done);
  Routine Close();  // the timer stays visible
  Routine ScaleGridTo(Vec2 spacing, EdgeInsets padding);
  void ShowDoneAndRankings(bool isShown);  // the Done button and the background with the rankings
  void SetHandRank(const CardRanking& cardRanking, MBHandPosition row);
  void ShowSecondsLeft(int seconds);                  // 0 shows the clock instead
  Routine WarnInLastSeconds(float remainingSeconds);  // waits until the last seconds begin
  RunningRoutine lastSecondsRoutine_;

  Vec2 defaultSpacing_, arrangeSpacing_;        // space between the cards, while the panel is closed or open
  EdgeInsets defaultPadding_, arrangePadding_;  // space around the cards, while the panel is closed or open

  Ref<Widget> backGround_;  // the open panel's background, with the list of rankings
  Ref<Label> maubinh_;      // name of the natural that the cards make, such as "six pairs"
  Ref<Object> timer_;
  Ref<Sprite> timerFill_;                        // the arc that shows the remaining time
  Ref<Sprite> clock_;                            // the picture inside the arc
  Ref<Label> secondsLeft_;                       // the last seconds, shown in place of the clock
  std::vector<Ref<MBHandRankingView>> ranking_;  // one for each ranking, from the straight flush down to the high card
  Ref<Sprite> missetHandTopImage_, missetHandMidImage_, missetHandBotImage_;  // the marks next to the rows
  std::string missetHandSprite_;                                              // mark of a row in the wrong order
  std::string validCardtopSprite_, validCardmidSprite_, validCardbotSprite_;  // marks of valid rows
  std::vector<Ref<MBUpdatePosition>> listChangePosition_;  // objects that move to the panel while it is open
  FIELDS(MBArrangeCardView, Component, mySeat, doneBtn, defaultSpacing_, arrangeSpacing_, defaultPadding_,
         arrangePadding_, backGround_, maubinh_, timer_, timerFill_, clock_, secondsLeft_, ranking_,
         missetHandTopImage_, missetHandMidImage_, missetHandBotImage_, missetHandSprite_, validCardtopSprite_,
         validCardmidSprite_, validCardbotSprite_, listChangePosition_)
};

// Returns the average of two paddings, weighted by `a` and `b`, in whole pixels.
EdgeInsets AddRectOffset(const EdgeInsets& rect1, const EdgeInsets& rect2, float a, float b);

}  // namespace plazio
