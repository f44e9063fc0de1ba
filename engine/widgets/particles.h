// Particle effects: sparks, petals, gold dust. Particles appear anywhere in the widget's rectangle.
#pragma once
#include <random>

#include "engine/screen/widget.h"

namespace engine {

struct ReadContext;

struct RandomRange {  // each particle gets a random value; templates write "100 160", or "100" for a fixed value
  float low = 0, high = 0;
};
void Read(std::string_view text, RandomRange& value, const ReadContext&);

class Particles : public Widget {
 public:
  std::string picture;            // empty for plain squares
  float rate = 0;                 // new particles per second
  int burst = 0;                  // particles that appear together at the start
  float seconds = 0;              // how long new particles appear; 0 means until Stop is called
  bool playing = true;            // if false, the effect waits for Play; becomes false after `seconds`
  RandomRange life{1, 1};         // seconds
  RandomRange height{16, 16};     // design pixels; the width follows from the picture
  RandomRange speed;              // design pixels per second
  RandomRange direction{0, 360};  // degrees, counterclockwise from the right
  RandomRange turn;               // rotation at the start, in degrees
  RandomRange spin;               // rotation speed, in degrees per second
  Vec2 gravity;                   // acceleration, in design pixels per second squared
  Ease heightFactorOverLife;      // such as "0 0, 0.2 1, 1 0": the particle grows, then shrinks until it disappears
  // Each particle changes gradually from the first colour to the last. Without any, it keeps the widget's colour.
  std::vector<Colour> colours;

  void Play();                      // starts the effect again, also its burst; existing particles stay
  void Stop() { playing = false; }  // existing particles stay until their life ends
  size_t Count() const { return particles_.size(); }

  void OnActive() override;  // removes old particles and starts the effect if `playing`
  void OnFrame() override;
  void Draw(Painter& painter, const Matrix& transform, Colour tint) override;

 private:
  struct Particle {
    double bornAt;  // game time
    float life, height;
    float startRotation, rotationSpeed;
    Vec2 start;  // relative to the widget's position
    Vec2 speed;
  };
  float RandomIn(RandomRange range) {
    return range.low + (range.high - range.low) * std::uniform_real_distribution()(random_);
  }
  void EmitParticle(double bornAt);
  std::vector<Particle> particles_;
  std::minstd_rand random_{Id()};
  double startedAt_ = 0, nextEmitAt_ = 0;  // game time
  FIELDS(Particles, Widget, picture, rate, burst, seconds, playing, life, height, speed, direction, turn, spin, gravity,
         heightFactorOverLife, colours)
};

}  // namespace engine
