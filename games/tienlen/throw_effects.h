// What shines behind a special play, at a finished seat, and over a hand that wins as it is dealt.
#pragma once
#include "engine/content/animator.h"
#include "games/tienlen/rules_codes.h"
#include "widgets/picture_animations.h"
#include "widgets/recycle_mono.h"

namespace plazio {

BOOST_DESCRIBE_ENUM(TienlenJocbo, None, Card2, Triple, Straight34, FourCard, OverFiveCard, Pair6, FourCard2, Straight12,
                    StraightPair5, DragonStraight)

class TienlenThrowCardEffect : public Component {  // behind one kind of play; it is hidden until then
 public:
  TienlenJocbo jocbo = TienlenJocbo::None;
  Seconds Show();  // the time that the table waits for it
  virtual void Hide();

 protected:
  virtual void Animation();
  virtual Seconds GetAnimationTime() const { return 0s; }
  void Restart();  // from its beginning, also when the last one still shows
  void PlaySound() const;

 private:
  float delayTime_ = 0;  // seconds
  std::string soundName_;
  FIELDS(TienlenThrowCardEffect, Component, jocbo, delayTime_, soundName_)
};

class TienlenThrowCardEffect_Animator : public TienlenThrowCardEffect {  // a clip
 protected:
  void Animation() override;
  Seconds GetAnimationTime() const override { return Animator::ClipDuration(clipName_); }

 private:
  std::string clipName_;
  FIELDS(TienlenThrowCardEffect_Animator, TienlenThrowCardEffect, clipName_)
};

class TienlenThrowCardEffect_Card2 : public TienlenThrowCardEffect {  // six sparks that drift away
 protected:
  void Animation() override;

 private:
  std::vector<Ref<Sprite>> effectList_;
  FIELDS(TienlenThrowCardEffect_Card2, TienlenThrowCardEffect, effectList_)
};

class TienlenThrowCardEffect_Triple : public TienlenThrowCardEffect {  // bursts, one after the other
 protected:
  void Animation() override;
  Seconds GetAnimationTime() const override;

 private:
  Routine Burst();
  static constexpr Seconds ShowDelay = 0.15s;
  std::vector<Ref<UIAnimationSprite>> smokeAnimation_;
  FIELDS(TienlenThrowCardEffect_Triple, TienlenThrowCardEffect, smokeAnimation_)
};

// What a hand that wins as it is dealt is called; a key.
const char* HandNameKey(TienlenJocbo jocbo);

class TienlenSpeicalEffect : public Component {  // large words over the table
 public:
  Seconds Show(TienlenJocbo jocbo);
  Seconds ShowText(const std::string& key, Seconds delay = 0s);
  void Hide();

 protected:
  virtual void PlaySound(TienlenJocbo jocbo);

 private:
  void Animation();
  TienlenJocbo playJocbo_ = TienlenJocbo::None;
  Ref<Animator> animator_;
  Ref<Label> text_;
  FIELDS(TienlenSpeicalEffect, Component, animator_, text_)
};

class TienlenRankEffect : public RecycleMono {  // a rosette with a place, or a plate that says won or lost
 public:
  void Show(TienlenRank rank);

 private:
  OptionalRef<Sprite> rankImage_, rankEffectImage_;  // none: a plate of its own
  OptionalRef<Label> lbResult_;                      // on it
  OptionalRef<Widget> glow_;                         // of the first place, where there is room for it
  FIELDS(TienlenRankEffect, RecycleMono, rankImage_, rankEffectImage_, lbResult_, glow_)
};

}  // namespace plazio
