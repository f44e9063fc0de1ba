// Effects behind special plays, badges with the players' places, and large texts over the table.
#pragma once
#include "engine/content/animator.h"
#include "games/tienlen/rules_codes.h"
#include "widgets/picture_animations.h"
#include "widgets/recycle_mono.h"

namespace plazio {

BOOST_DESCRIBE_ENUM(TienlenJocbo, None, Card2, Triple, Straight34, FourCard, OverFiveCard, Pair6, FourCard2, Straight12,
                    StraightPair5, DragonStraight)

// The effect behind one kind of play. It is hidden until Show.
class TienlenThrowCardEffect : public Component {
 public:
  TienlenJocbo jocbo = TienlenJocbo::None;  // the kind of play that has this effect
  Seconds Show();                           // returns how long the table waits
  virtual void Hide();                      // also cancels an effect that is still delayed

 protected:
  virtual void Animation();                                // starts the effect; Show calls it after delayTime_
  virtual Seconds GetAnimationTime() const { return 0s; }  // how long the table waits after delayTime_
  void ShowFromStart();  // shows the object and starts its animation again, also if it is still running
  void PlaySound() const;

 private:
  float delayTime_ = 0;    // seconds between Show and the effect
  std::string soundName_;  // can be empty
  FIELDS(TienlenThrowCardEffect, Component, jocbo, delayTime_, soundName_)
};

// An effect that is an animation clip.
class TienlenThrowCardEffect_Animator : public TienlenThrowCardEffect {
 protected:
  void Animation() override;  // also shakes the screen for four cards of a rank
  Seconds GetAnimationTime() const override { return Animator::ClipDuration(clipName_); }

 private:
  std::string clipName_;
  FIELDS(TienlenThrowCardEffect_Animator, TienlenThrowCardEffect, clipName_)
};

// The effect behind a single two: six sparks that drift away.
class TienlenThrowCardEffect_Card2 : public TienlenThrowCardEffect {
 protected:
  void Animation() override;  // hides the effect after 2 seconds; the table doesn't wait for that

 private:
  std::vector<Ref<Sprite>> effectList_;  // the sparks
  FIELDS(TienlenThrowCardEffect_Card2, TienlenThrowCardEffect, effectList_)
};

// The effect behind three cards of a rank: several bursts, one after the other.
class TienlenThrowCardEffect_Triple : public TienlenThrowCardEffect {
 protected:
  void Animation() override;
  Seconds GetAnimationTime() const override;  // until the last burst ends

 private:
  Routine Burst();
  static constexpr Seconds ShowDelay = 0.15s;           // delay between two bursts
  std::vector<Ref<UIAnimationSprite>> smokeAnimation_;  // the bursts
  FIELDS(TienlenThrowCardEffect_Triple, TienlenThrowCardEffect, smokeAnimation_)
};

// Returns the text key of an outright win's name. Logs an error for other combinations.
const char* OutrightWinNameKey(TienlenJocbo jocbo);

// A large text over the table.
class TienlenSpeicalEffect : public Component {
 public:
  // Shows the name of an outright win. The table waits for half of the returned time.
  Seconds Show(TienlenJocbo jocbo);
  Seconds ShowText(const std::string& key, Seconds delay = 0s);  // returns how long it takes, including the delay
  void Hide();

 protected:
  virtual void PlaySound(TienlenJocbo jocbo);

 private:
  void Animation();                              // shows the text; ShowText calls it after the delay
  TienlenJocbo playJocbo_ = TienlenJocbo::None;  // the named outright win; None for other texts, which have no sound
  Ref<Animator> animator_;
  Ref<Label> text_;
  FIELDS(TienlenSpeicalEffect, Component, animator_, text_)
};

// A badge: a rosette with the place, or a plate that says won or lost.
class TienlenRankEffect : public RecycleMono {
 public:
  void Show(TienlenRank rank);  // a rosette needs Rank1 to Rank4, a plate Win or Lose

 private:
  OptionalRef<Sprite> rankImage_, rankEffectImage_;  // the rosette and its shine; null if the badge is a plate
  OptionalRef<Label> lbResult_;                      // the text on the plate
  OptionalRef<Widget> glow_;                         // behind a first place or a win; null on the badge for a loss
  FIELDS(TienlenRankEffect, RecycleMono, rankImage_, rankEffectImage_, lbResult_, glow_)
};

}  // namespace plazio
