// What the player has seen. His finger sets out some 0.25 s before it comes down, so a tap means what lay there in the
// picture that he saw then, wherever that lies now. What has come up since gets no tap, but for what he has brought
// about himself: that he knows by heart, and taps as soon as it is drawn; only not where he has just tapped, for a
// hasty finger taps twice.
#pragma once
#include "engine/screen/screen.h"
#include "engine/screen/touch.h"

namespace engine {

class Sight {  // places are design pixels; `came`: when the finger came down
 public:
  explicit Sight(Screen& screen);
  void Look();  // a frame begins: what the last one has left was on the screen
  Object* Find(Vec2 place, const Object* without = nullptr);                        // the topmost one, now
  Spot Meant(Vec2 place, double came);                                              // none: for nothing that is there
  Spot Touch(Vec2 place, double came);                                              // the same, as a finger comes down
  bool Reaches(const Spot& aim, Vec2 place) { return Reaches(Now(), aim, place); }  // still, for whoever saw it so

  void Tap(Vec2 place, double came, const std::function<void()>& act);           // what comes up by that is his doing,
  void Expect() { isExpecting_ = true; }                                         // and what does in this step
  void Follow(double on = 0) { followed_ = std::max(followed_, looked_ + on); }  // the player watches what moves
  void Answer();                     // the same, but only soon after that tap
  void Change(const Object& where);  // all below it has to be read anew

 private:
  struct Picture {
    double drawn = 0;
    uint32_t changes = 0;
    std::vector<Spot> spots;  // the topmost one first
    const Spot* At(Vec2 real) const;
    const Spot* Find(const Spot& like) const;
    bool Offers(const Spot& like) const;  // and nothing lies above it
  };
  struct Own {  // that he has brought up
    Spot spot;
    double drawn;
  };
  const Picture& Now(Screen::Moment moment = Screen::Present);
  const Picture& SeenAt(double time) const;
  bool Reaches(const Picture& now, const Spot& aim, Vec2 place) const;
  void Learn(const Picture& before);
  bool IsThere(Vec2 place) const;  // where he has tapped last

  Screen& screen_;
  std::vector<Picture> pictures_;  // those of the last moment, the newest one last
  Picture now_, before_;           // present, and as he tapped last
  std::vector<Own> own_;
  Vec2 tap_;
  double tapped_ = -1, tapShown_ = -1;  // when that finger came down, and its effect was drawn
  double touched_ = -1;                 // when the last one did there
  double followed_ = -1, looked_ = 0;
  uint32_t changes_ = 0;
  bool isExpecting_ = false;
};

}  // namespace engine
