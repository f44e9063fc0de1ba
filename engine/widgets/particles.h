// Many small pictures that fly: sparks, petals, gold dust. They begin anywhere in the widget's rectangle, and are drawn
// in its place in the order of its panel.
#pragma once
#include <random>

#include "engine/screen/widget.h"

namespace engine {

struct ReadContext;

struct RandomRange {  // each takes a value of its own: "100 160", or "100" for all
  float low = 0, high = 0;
};
void Read(std::string_view text, RandomRange& value, const ReadContext&);

class Particles : public Widget {
 public:
  std::string picture;            // none: plain squares
  float rate = 0;                 // new ones a second,
  int burst = 0;                  // and at once when it starts
  float seconds = 0;              // how long there are new ones; 0: until it is stopped
  bool playing = true;            // it starts when it is shown, unless the file says no
  RandomRange life{1, 1};         // seconds
  RandomRange height{16, 16};     // design pixels
  RandomRange speed;              // design pixels a second
  RandomRange direction{0, 360};  // degrees from the right, against the clock
  RandomRange turn, spin;         // degrees; degrees a second
  Vec2 gravity;                   // design pixels a second, each second
  Ease heightOverLife;            // a factor: "0 0, 0.2 1, 1 0"
  std::vector<Colour> colours;    // one after the other, evenly over its life

  void Play();                      // anew, beside what still flies
  void Stop() { playing = false; }  // no new ones
  size_t Count() const { return particles_.size(); }

  void OnActive() override;
  void OnFrame() override;
  void Draw(Painter& painter, const Matrix& at, Colour tint) override;

 private:
  struct Particle {
    double bornAt;
    float life, height, turn, spin;
    Vec2 startPlace, speed;
  };
  float RandomIn(RandomRange range) {
    return range.low + (range.high - range.low) * std::uniform_real_distribution()(random_);
  }
  void Emit(double born);
  std::vector<Particle> particles_;
  std::minstd_rand random_{Id()};
  double startedAt_ = 0, nextEmitAt_ = 0;  // when it began, and when the next one is due
  FIELDS(Particles, Widget, picture, rate, burst, seconds, playing, life, height, speed, direction, turn, spin, gravity,
         heightOverLife, colours)
};

}  // namespace engine
