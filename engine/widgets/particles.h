// Particle effects: sparks, petals, gold dust. Particles begin anywhere in the widget's rectangle, and have its depth.
#pragma once
#include <random>

#include "engine/screen/widget.h"

namespace engine {

struct ReadContext;

struct RandomRange {  // each particle gets a random value: "100 160", or "100" for all
  float low = 0, high = 0;
};
void Read(std::string_view text, RandomRange& value, const ReadContext&);

class Particles : public Widget {
 public:
  std::string picture;            // empty: plain squares
  float rate = 0;                 // new particles in a second
  int burst = 0;                  // particles that appear at once at the start
  float seconds = 0;              // for how long new particles appear; 0: until Stop is called
  bool playing = true;            // in a template: whether it starts when it is shown
  RandomRange life{1, 1};         // seconds
  RandomRange height{16, 16};     // design pixels; the width follows from the picture
  RandomRange speed;              // design pixels a second
  RandomRange direction{0, 360};  // degrees, counterclockwise from the right
  RandomRange turn, spin;         // `turn`: rotation at the beginning, in degrees. `spin`: degrees a second
  Vec2 gravity;                   // acceleration: design pixels a second, each second
  Ease heightFactorOverLife;      // from birth to end: "0 0, 0.2 1, 1 0"
  // Each particle changes gradually from the first colour to the last. Empty: it keeps the widget's colour.
  std::vector<Colour> colours;

  void Play();                      // starts the effect again, also its burst; present particles stay
  void Stop() { playing = false; }  // no new particles appear
  size_t Count() const { return particles_.size(); }

  void OnActive() override;  // removes old particles, and starts the effect if `playing`
  void OnFrame() override;
  void Draw(Painter& painter, const Matrix& transform, Colour tint) override;

 private:
  struct Particle {
    double bornAtGameTime;
    float life, height, startRotation, rotationSpeed;  // seconds, design pixels, degrees, degrees a second
    Vec2 startPlace, speed;  // design pixels from the widget's position; design pixels a second
  };
  float RandomIn(RandomRange range) {
    return range.low + (range.high - range.low) * std::uniform_real_distribution()(random_);
  }
  void EmitParticle(double bornAtGameTime);
  std::vector<Particle> particles_;
  std::minstd_rand random_{Id()};
  double startedAtGameTime_ = 0, nextEmitAtGameTime_ = 0;
  FIELDS(Particles, Widget, picture, rate, burst, seconds, playing, life, height, speed, direction, turn, spin, gravity,
         heightFactorOverLife, colours)
};

}  // namespace engine
