#include "engine/widgets/particles.h"

#include "engine/run/testing.h"

namespace engine {
namespace {

TEST_SCENE(ParticlesDisappearAfterTheirLife) {
  templates.Add("Particles", R"(<Particles burst="5" rate="10" seconds="1" life="0.5"/>)");
  Particles& particles = stage.Create<Particles>();
  EXPECT_EQ(particles.Count(), 5u);  // the burst
  stage.RunFor(0.25s);
  EXPECT_EQ(particles.Count(), 5u + 3u);  // the burst, and those that appeared after 0, 0.1 and 0.2 s
  stage.RunFor(0.5s);
  EXPECT_EQ(particles.Count(), 5u);  // those of the last half second; the burst is gone
  stage.RunFor(1s);
  EXPECT_EQ(particles.Count(), 0u);
  EXPECT_FALSE(particles.playing);
}

TEST_SCENE(AParticleFollowsItsSpeedAndGravity) {
  templates.Add("Particles", R"(<Particles burst="1" speed="100" direction="90" gravity="0 -400"/>)");
  stage.Create<Particles>();
  stage.RunFor(0.25s);  // the particle rises by 100 * 0.25 - 400 / 2 * 0.25 * 0.25 = 12.5 design pixels
  EXPECT_EQ(ColourAt({0, 12}), (Colour{255, 255, 255}));
  EXPECT_EQ(ColourAt({0, -12}), screen.background);
}

TEST_SCENE(ABurstEndsWhileAContinuousEffectGoesOn) {
  templates.Add("Win", R"(
    <Object>
      <Sprite picture="table"/>
      <Particles name="dust" picture="star-14" size="300 60" rate="40" life="0.6 1.4" height="8 16" speed="20 60"
                 direction="60 120" gravity="0 30" spin="-90 90" heightFactorOverLife="0 0, 0.3 1, 1 0"
                 colours="f7dfa8 e8c07a d3a15500"/>
      <Sprite picture="place-1"/>
      <Particles name="sparks" picture="star-14" burst="60" life="0.5 1.1" height="10 26" speed="120 420"
                 gravity="0 -500" spin="-200 200" heightFactorOverLife="0 1, 0.6 0.8, 1 0"
                 colours="fff6dd f7dfa8 e8c07a d3a15500"/>
    </Object>)");
  CopyTree(templates.Get("Win"), stage.SceneRoot());
  for (int i = 0; i < 4; ++i) Step("later", [&] { stage.RunFor(0.2s); });  // each step is a picture in a preview
  stage.RunFor(1s);                                                        // the sparks live for at most 1.1 s
  EXPECT_GT(stage.Find("dust").Get<Particles>()->Count(), 20u);
  EXPECT_EQ(stage.Find("sparks").Get<Particles>()->Count(), 0u);
}

}  // namespace
}  // namespace engine
