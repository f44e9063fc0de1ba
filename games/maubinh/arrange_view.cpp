#include "games/maubinh/arrange_view.h"

#include "core/sound_manager.h"
#include "games/maubinh/constants.h"
#include "games/maubinh/hand_names.h"
#include "protocol/numbers.h"
#include "table/action_queue.h"
#include "table/last_seconds_ticker.h"

namespace plazio {

COMPONENT(MBHandRankingView)
COMPONENT(MBUpdatePosition)
COMPONENT(MBArrangeCardView)

// ---- opening and closing ------------------------------------------------------------------------
void MBArrangeCardView::ShowPanelArrangement(int time, int totalTime, std::function<void()> done) {
  Start(Open(time, totalTime, std::move(done)));
}

Routine MBArrangeCardView::Open(int time, int totalTime, std::function<void()> done) {
  // Called before the animation. If the hand ended during the animation, a later call would show the timer again.
  UpdateTimer(time, totalTime);
  for (auto& moving : listChangePosition_) moving->SetChangePos();  // to the panel
  co_await ScaleGridTo(arrangeSpacing_, arrangePadding_);
  done();
  ShowDoneAndRankings(true);
}

void MBArrangeCardView::OnCardSubmited() { ActionQueue::AddAction(*this, Close()); }

Routine MBArrangeCardView::Close() {
  ShowDoneAndRankings(false);
  maubinh_->object.SetActive(false);  // the name of the natural
  SoundManager::PlaySound("e_set");
  for (auto& moving : listChangePosition_) moving->SetDefaultPos();  // back to the table
  co_await ScaleGridTo(defaultSpacing_, defaultPadding_);
}

void MBArrangeCardView::ShowDoneAndRankings(bool isShown) {
  backGround_->object.SetActive(isShown);
  doneBtn->object.SetActive(isShown);
  if (!isShown) return;
  backGround_->alpha = 0;
  backGround_->FadeTo(1, MBConstant::timeFadePanel).With(OutQuad);
}

EdgeInsets AddRectOffset(const EdgeInsets& rect1, const EdgeInsets& rect2, float a, float b) {
  auto mix = [=](float side1, float side2) { return std::trunc((side1 * a + side2 * b) / (a + b)); };
  return {mix(rect1.left, rect2.left), mix(rect1.right, rect2.right), mix(rect1.top, rect2.top),
          mix(rect1.bottom, rect2.bottom)};
}

// The padding starts halfway to the new one, so the cards jump half of the distance first. This is intended.
Routine MBArrangeCardView::ScaleGridTo(Vec2 spacing, EdgeInsets padding) {
  Grid& grid = *mySeat->object.GetInTree<Grid>();
  const Vec2 fromSpacing = grid.spacing;
  const EdgeInsets fromPadding = grid.padding;
  float elapsed = 0;
  while (elapsed < timeScale) {
    elapsed += DeltaTime();
    grid.spacing = (fromSpacing * (timeScale - elapsed) + spacing * elapsed) * (1 / timeScale);
    grid.padding = AddRectOffset(fromPadding, padding, timeScale - elapsed, timeScale);
    co_await NextFrame();
  }
  grid.spacing = spacing;
  grid.padding = padding;
}

// ---- remaining time -----------------------------------------------------------------------------
void MBArrangeCardView::UpdateTimer(int time, int totalTime) {
  const float seconds = static_cast<float>(std::max(time, 0)) / 1000;
  timer_->SetActive(true);
  timerFill_->picture = "turn-arc";
  timerFill_->amount = totalTime > 0 ? std::clamp(static_cast<float>(time) / totalTime, 0.f, 1.f) : 0;
  timerFill_->FillTo(0, Seconds(seconds)).With(Linear);
  lastSecondsRoutine_.Stop();
  ShowSecondsLeft(0);  // shows the clock instead
  lastSecondsRoutine_ = Start(WarnInLastSeconds(seconds));
}

Routine MBArrangeCardView::WarnInLastSeconds(float remainingSeconds) {
  const double end = GameTime() + remainingSeconds;
  co_await Seconds(std::max(0.f, remainingSeconds - LastSecondsTicker::tickingSeconds));
  timerFill_->picture = "turn-arc-late";
  LastSecondsTicker ticker;
  int shownSeconds = LastSecondsTicker::tickingSeconds + 1;
  while (GameTime() < end) {
    const int left = SaturatingCast(std::ceil(end - GameTime()));
    if (left < shownSeconds) {
      shownSeconds = left;
      ShowSecondsLeft(left);
      // There is no sound after the cards are submitted.
      if (doneBtn->object.IsActive()) ticker.Update(left, /*isOwnTimer=*/true);
    }
    co_await NextFrame();
  }
}

void MBArrangeCardView::ShowSecondsLeft(int seconds) {
  clock_->object.SetActive(!seconds);
  secondsLeft_->object.SetActive(seconds);
  secondsLeft_->text = std::to_string(seconds);
}

void MBArrangeCardView::HideTimer() {
  lastSecondsRoutine_.Stop();
  timerFill_->StopObjectTweens();
  timer_->SetActive(false);
}

// ---- the rankings -------------------------------------------------------------------------------
void MBHandRankingView::SetSpriteColor(MBHandPosition row, bool isHighLigh) {
  const auto setColour = [&](Ref<Sprite>& lantern, Colour colour) {
    lantern->colour = isHighLigh ? colour : normalColor_;
  };
  switch (row) {
    case TopHand: setColour(top_, topColor_); break;
    case MiddleHand: setColour(mid_, midColor_); break;
    case BottomHand: setColour(bot_, botColor_); break;
  }
  if (isHighLigh) HighLight(true);
}

void MBHandRankingView::HighLight(bool isHighLigh) {
  text_->SetActive(!isHighLigh);
  highLightText_->SetActive(isHighLigh);
}

void MBArrangeCardView::SetHandRank(const CardRanking& cardRanking, MBHandPosition row) {
  int shownRanking = Common::STRAIGHT_FLUSH;  // the list goes from this one down to the high card
  for (auto& view : ranking_) {
    view->SetSpriteColor(row, cardRanking.handRanking == shownRanking);
    --shownRanking;
  }
}

CardList MBArrangeCardView::OnChangeArrangement(const MBCardArrangement& cards) {
  const Common::MBNaturalRanking natural = GetNaturalRanking(cards).naturalRanking;
  const bool isNatural = natural != Common::MB_NONE_RANKING;
  maubinh_->object.SetActive(isNatural);
  maubinh_->text = MBUtil::GetString(natural);

  const CardRanking top = GetCardRank(cards.topHand), middle = GetCardRank(cards.middleHand),
                    bottom = GetCardRank(cards.bottomHand);
  for (auto& view : ranking_) view->ResetHandRank();
  SetHandRank(top, TopHand);
  SetHandRank(middle, MiddleHand);
  SetHandRank(bottom, BottomHand);

  const bool isBottomValid = isNatural || CompareHoldemCardRanking(bottom, middle) > 0;
  const bool isTopValid = isNatural || CompareHoldemCardRanking(middle, top) > 0;
  const bool isValid = isBottomValid && isTopValid;
  missetHandBotImage_->picture = isBottomValid ? validCardbotSprite_ : missetHandSprite_;
  missetHandTopImage_->picture = isTopValid ? validCardtopSprite_ : missetHandSprite_;
  missetHandMidImage_->picture = isValid ? validCardmidSprite_ : missetHandSprite_;
  doneBtn->Enable(isValid);

  CardList rankingCards = top.cards;
  rankingCards.insert(rankingCards.end(), middle.cards.begin(), middle.cards.end());
  rankingCards.insert(rankingCards.end(), bottom.cards.begin(), bottom.cards.end());
  return rankingCards;
}

}  // namespace plazio
