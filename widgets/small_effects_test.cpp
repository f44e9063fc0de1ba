#include "widgets/small_effects.h"

#include "core/testing.h"
#include "widgets/picture_animations.h"

namespace plazio {
namespace {

struct PictureAnimationTest : SceneTest {
  UIAnimationSprite& animation = *Show(R"(
    <UIAnimationSprite _interval="0.33" _spriteNameList="num-a num-2 num-3"> <Sprite name="_sprite"/> </UIAnimationSprite>)")
                                      .Get<UIAnimationSprite>();
  int ended = 0;
  void StartAnimation() {
    animation.ShowAnimation([this](UIAnimationSprite&) { ++ended; });
  }
};

TEST_F(PictureAnimationTest, ShowsItsPicturesInOrder) {
  StartAnimation();
  EXPECT_EQ(animation._sprite->picture, "num-a");
  stage.RunFor(0.5s);
  EXPECT_EQ(animation._sprite->picture, "num-2");
  stage.RunFor(0.4s);
  EXPECT_EQ(animation._sprite->picture, "num-3");
  EXPECT_EQ(ended, 0);
  stage.RunFor(0.15s);
  EXPECT_EQ(ended, 1);
}

TEST_F(PictureAnimationTest, DoesNotReportItsEndIfItIsHidden) {
  StartAnimation();
  animation.Hide();
  stage.RunFor(2s);
  EXPECT_EQ(ended, 0);
}

TEST_F(PictureAnimationTest, DoesNotReportAnEndIfItRepeatsForever) {
  animation._bLoop = true;
  StartAnimation();
  stage.RunFor(3s);
  EXPECT_EQ(ended, 0);
}

TEST_SCENE(ANewImageAnimationReplacesTheRepeatingOne) {
  auto& animation = *Show("<Sprite.ImageAnimation/>").Get<ImageAnimation>();
  int ended = 0;
  animation.Play({"num-4", "num-5"}, 0.1f);  // repeats until the next call
  stage.RunFor(5s);
  animation.Play({"num-6", "num-7"}, 0.1f, [&] { ++ended; });
  stage.RunFor(1s);
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(animation.object.Get<Sprite>()->picture, "num-7");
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
  stage.RunFor(0.5s);
  EXPECT_NEAR(bar.progressBar->amount, 0.85f, 0.03f);
  stage.RunFor(1.4s);
  EXPECT_NEAR(bar.progressBar->amount, 0.2f, 1e-4f);
  bar.ShowLevelGauge(12.5f, 12.3f, /*isShowAnimation=*/false);
  EXPECT_NEAR(bar.progressBar->amount, 0.3f, 1e-4f);
}

TEST_SCENE(ALevelUpEffectStartsAgainWhenItIsShownAgain) {
  auto& effect = CreateFromTemplate<LevelUpEffect>(Show(R"(<Sprite picture="avatar-woman"/>)"));
  effect.Show();
  stage.RunFor(1s);
  effect.Show();
  stage.RunFor(0.5s);
  EXPECT_NEAR(effect.object.Get<Animator>()->time, 0.5f, 1e-4f);
}

TEST_SCENE(ASecondShakeCanOnlyLengthenTheFirst) {
  auto& shake = *Show(R"(<Sprite.CameraShake at="10 20" picture="avatar-man"/>)").Get<CameraShake>();
  const Vec3 restPosition{10, 20};
  constexpr float maxDistance = 45;  // how far a shake with strength 1 moves the object
  shake.Action(/*strength=*/1, 0.3s);
  stage.RunFor(0.1s);
  shake.Action(1, 0.3s);  // so the shake lasts 0.4 s
  shake.Action(5, 0.1s);  // would end earlier, and has no effect
  stage.RunFor(0.25s);
  const Vec3 position = shake.object.position;
  EXPECT_NE(position, restPosition) << "the second call did not lengthen the shake";
  EXPECT_LE(std::abs(position.x - restPosition.x), maxDistance);
  EXPECT_LE(std::abs(position.y - restPosition.y), maxDistance);
  stage.RunFor(0.1s);
  EXPECT_EQ(shake.object.position, restPosition);
}

TEST_SCENE(AnObjectThatIsHiddenDuringAShakeReturnsToItsPosition) {
  auto& shake = *Show(R"(<Sprite.CameraShake at="10 20" picture="avatar-man"/>)").Get<CameraShake>();
  shake.Action(/*strength=*/1, 1s);
  stage.RunFor(0.1s);
  shake.object.SetActive(false);
  EXPECT_EQ(shake.object.position, (Vec3{10, 20}));
}

}  // namespace
}  // namespace plazio
