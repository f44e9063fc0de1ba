#include "widgets/small_effects.h"

#include "core/testing.h"
#include "widgets/picture_animations.h"

namespace plazio {
namespace {

TEST_SCENE(AnAnimationShowsItsPicturesInOrder) {
  Object& shown = Show(R"(
    <Object>
      <UIAnimationSprite name="marks" _interval="0.33" _spriteNameList="num-a num-2 num-3"> <Sprite name="_sprite"/> </UIAnimationSprite>
      <Sprite.ImageAnimation name="laugh" at="100 0"/>
    </Object>)");
  auto& marks = *shown.GetInTree<UIAnimationSprite>();
  int ended = 0;
  marks.ShowAnimation([&](UIAnimationSprite&) { ++ended; });
  stage.Advance(0.9s);
  EXPECT_TRUE(ended == 0 && marks._sprite->picture == "num-3");
  stage.Advance(0.15s);
  EXPECT_EQ(ended, 1);
  marks.ShowAnimation([&](UIAnimationSprite&) { ++ended; });
  marks.Hide();
  stage.Advance(2s);
  EXPECT_EQ(ended, 1) << "a hidden animation reported its end";
  marks._bLoop = true;
  marks.ShowAnimation([&](UIAnimationSprite&) { ++ended; });
  stage.Advance(3s);
  EXPECT_EQ(ended, 1) << "an animation that repeats forever reported its end";

  auto& laugh = *shown.GetInTree<ImageAnimation>();
  laugh.Play({"num-4", "num-5"}, 0.1f);  // repeats until the next call
  stage.Advance(5s);
  laugh.Play({"num-6", "num-7"}, 0.1f, [&] { ++ended; });
  stage.Advance(1s);
  EXPECT_TRUE(ended == 2 && laugh.object.Get<Sprite>()->picture == "num-7");
}

TEST_SCENE(TheLevelBarFillsToTheNewLevel) {
  Object& shown = Show(R"(
    <Object>
      <Sprite picture="avatar-woman"/>
      <LevelProgressBar at="0 -90"> <Sprite picture="bar-track" size="200 18"/> <Sprite name="progressBar" picture="bar-gold" size="200 18" fill="Right"/> </LevelProgressBar>
    </Object>)");
  auto& bar = *shown.GetInTree<LevelProgressBar>();
  bar.ShowLevelGauge(12.35f);
  bar.ShowLevelGauge(12.35f, 14.2f, /*isShowAnimation=*/true);  // takes 1.85 s, one second per level
  stage.Advance(0.5s);
  EXPECT_NEAR(bar.progressBar->amount, 0.85f, 0.03f);
  stage.Advance(1.4s);
  EXPECT_NEAR(bar.progressBar->amount, 0.2f, 1e-4f);
  bar.ShowLevelGauge(12.5f, 12.3f, /*isShowAnimation=*/false);
  EXPECT_NEAR(bar.progressBar->amount, 0.3f, 1e-4f);
}

TEST_SCENE(ALevelUpEffectStartsAgainWhenItIsShownAgain) {
  auto& effect = CreateFromTemplate<LevelUpEffect>(Show(R"(<Sprite picture="avatar-woman"/>)"));
  effect.Show();
  stage.Advance(1s);
  effect.Show();
  stage.Advance(0.5s);
  EXPECT_NEAR(effect.object.Get<Animator>()->time, 0.5f, 1e-4f);
}

TEST_SCENE(ASecondShakeCanOnlyLengthenTheFirst) {
  auto& shake = *Show(R"(<Sprite.CameraShake at="10 20" picture="avatar-man"/>)").Get<CameraShake>();
  const Vec3 restPosition{10, 20};
  constexpr float maxDistance = 45;  // how far a shake with strength 1 moves the object
  shake.Action(1, 0.3f);
  stage.Advance(0.1s);
  shake.Action(1, 0.3f);  // so the shake lasts 0.4 s
  shake.Action(5, 0.1f);  // would end earlier, and has no effect
  stage.Advance(0.25s);
  const Vec3 position = shake.object.position;
  EXPECT_NE(position, restPosition) << "the second call did not lengthen the shake";
  EXPECT_LE(std::abs(position.x - restPosition.x), maxDistance);
  EXPECT_LE(std::abs(position.y - restPosition.y), maxDistance);
  stage.Advance(0.1s);
  EXPECT_EQ(shake.object.position, restPosition);
  shake.Action(1, 1);
  stage.Advance(0.1s);
  shake.object.SetActive(false);
  EXPECT_EQ(shake.object.position, restPosition)
      << "an object that was hidden during the shake did not return to its position";
}

TEST_SCENE(StopEndsAllTweensOfAManagedTween) {
  Object& card = Show(R"(<Sprite picture="avatar-man"/>)");
  ManagedTween tween;
  int ended = 0;
  const float duration = 1, noDelay = 0;
  tween.Position(card, {100, 0}, duration, noDelay, [&] { ++ended; });
  tween.Alpha(card, 0, duration, 0.5f);
  stage.Advance(0.75s);
  tween.Stop();
  const float x = card.position.x;
  stage.Advance(1s);
  EXPECT_GT(x, 50);
  EXPECT_EQ(card.position.x, x) << "the card moved after Stop";
  EXPECT_EQ(ended, 0);
  tween.Width(*card.Get<Sprite>(), 10, 0.1f, noDelay, [&] { ++ended; });
  EXPECT_GT(card.Get<Sprite>()->size.x, 10) << "the animation does not begin with the picture's width";
  stage.Advance(0.2s);
  EXPECT_TRUE(ended == 1 && card.Get<Sprite>()->size.x == 10);
}

}  // namespace
}  // namespace plazio
