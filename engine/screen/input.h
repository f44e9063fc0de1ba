// Fingers, keys and the wheel, on their way from the window to the topmost touch area.
#pragma once
#include "engine/screen/touch.h"
#include "engine/stage/stage.h"

namespace engine {

class Screen;

class Input {
 public:
  Input(Stage& stage, Screen& screen);
  ~Input();
  static inline Input* current = nullptr;

  // ---- the window tells what happens, and the next frame begins with it
  // Places are real pixels from the upper left corner. `ago` is how long before that frame it was: the speed of a flick
  // depends on it. Mouse buttons are fingers of these numbers, and only the left one touches things; SDL must not tell
  // of fingers as a mouse as well.
  static constexpr int64_t leftButton = -1, middleButton = -2, rightButton = -3;
  void Down(int64_t finger, Vec2 place, Seconds ago = 0s);
  void Move(int64_t finger, Vec2 place, Seconds ago = 0s);  // does nothing for one that is not down
  void Up(int64_t finger, Vec2 place, Seconds ago = 0s);
  void Hover(Vec2 place);              // a mouse that presses nothing
  void Wheel(Vec2 place, Vec2 steps);  // one step up, or to the right, is 1
  void KeyDown(int key);               // SDL key codes; repeats do no harm
  void KeyUp(int key);
  void Cancel();  // the app goes to the background: everything is let go, and nothing is clicked

  // ---- as of this frame
  std::span<const Finger> Fingers() const { return fingers_; }  // the first one first; also those that have just left
  bool Any() const { return !fingers_.empty() || !keysDown_.empty(); }  // a finger, or a key that went down
  bool IsHeld(int key) const;
  bool WentDown(int key) const;
  bool WentUp(int key) const;
  std::span<const int> KeysDown() const { return keysDown_; }  // those that went down, in their order

  bool manyFingers = true;  // off: while one finger is down, others do not count

  bool IsDragged(const TouchArea& area) const;
  void LetGo(const TouchArea& area);  // by the finger that holds it

  // A tap means what stood there when the finger set out. What a tap brings up under the finger never gets the second
  // of two quick ones; that is seen to here. Whoever changes what taps do in another way says so: `where` and all below
  // it take no tap that was on its way, or, if a tap has done it, no second one there. Drags go through.
  void KeepTaps(const Object* where = nullptr);  // none: everywhere
  void Answered();  // the same everywhere, but his last tap has done what changes there in this frame
  void TakeTaps(const Object& where);  // it has lit up or changed by what he has done, and he may go on
  // He may have been tapping while nothing could take it. What follows such a tap counts as little, until he pauses:
  // a price without the card that was to be chosen first is not what he means.
  void Resume();
  // Whoever moves what lies in a row says so before: a finger that was on its way, or down, means what lay there.
  void KeepPlaces(const Object& row);
  bool IsMeant(Vec2 tap) { return IsMeant(tap, Find(tap), RealTime()); }  // it would count there now

  // The topmost object that can be touched there, in design pixels; hits go through `without` and all below it.
  Object* Find(Vec2 place, const Object* without = nullptr) { return Find(place, RealTime(), without); }

 private:
  struct Happening {
    void (Input::*handle)(const Happening&);
    int64_t number;  // of the finger, or the key
    Vec2 place, steps;
    double ago;
    double Time() const;  // in a late frame the stage has yet to come there
  };
  struct Change {  // that he may not have seen when the finger sets out
    bool isEverywhere = true;
    Ref<const Object> where;
    std::optional<Vec2> tap;         // that has made it
    std::vector<Ref<Object>> stood;  // all the time
    double least = 0;                // he has made it himself: it is new until then, and until it was drawn
    double until = 0;                // 0: it has yet to be drawn
  };
  struct Spot {  // where something can be touched
    Ref<Object> object;
    Matrix at;  // of its face
    Vec2 middle, size;
    bool Covers(Vec2 real) const;
  };
  struct Row {  // as it lay before it moved
    Ref<const Object> row;
    std::vector<Spot> spots;  // the topmost one first
    double until = 0;         // 0: it has yet to be drawn
  };
  void BeginFrame();
  void SeeChanges();
  void ForgetChanges();
  void RememberWhatStands(Vec2 tap);
  bool IsMeant(Vec2 tap, const Object* hit, double when) const;  // `when` it was made: it may be late
  Object* Find(Vec2 place, double when, const Object* without = nullptr);
  template <class F> static bool EachSpot(Widget& face, const Matrix& at, F&& f);
  void HandleDown(const Happening& event);
  void HandleMove(const Happening& event);
  void HandleUp(const Happening& event);
  void HandleHover(const Happening& event);
  void HandleWheel(const Happening& event);
  void HandleKeyDown(const Happening& event);
  void HandleKeyUp(const Happening& event);
  void HandleCancel(const Happening& event);

  Finger* Held(int64_t number);
  bool IsPressed(const TouchArea& area) const;
  void Follow(Finger& finger, double now);
  void Take(Finger& finger, TouchArea& area);
  void Press(Finger& finger);
  void Release(Finger& finger, bool click);
  void EndDrag(Finger& finger, bool lifted);

  Screen& screen_;
  Subscription frames_;
  std::vector<Happening> events_;
  std::vector<Finger> fingers_;
  std::vector<Change> changes_;
  std::vector<Row> rows_;
  double seen_ = 0;  // when what has changed everywhere was drawn: no tap before is meant for it
  std::optional<Vec2> lastTap_;
  std::optional<double> tapping_;  // while a tap is being heard: when that finger came down
  bool isAnswered_ = false;
  double lostAt_ = -1, resumedAt_ = -1;  // his last tap that did nothing
  Ref<TouchArea> hovered_;
  std::vector<int> keys_, keysDown_, keysUp_;  // held, and changed in this frame
};

inline bool AnyInput() { return Input::current->Any(); }
inline std::span<const Finger> Fingers() { return Input::current->Fingers(); }
inline void KeepTaps(const Object* where = nullptr) {
  if (Input::current) Input::current->KeepTaps(where);
}
inline void Answered() {
  if (Input::current) Input::current->Answered();
}
inline void ResumeTaps() {
  if (Input::current) Input::current->Resume();
}
inline void KeepPlaces(const Object& row) {
  if (Input::current) Input::current->KeepPlaces(row);
}

struct Keys {                    // escape is the back key on a desktop
  static bool Back();            // is held
  static bool BackReleased();    // in this frame
  static bool Return();          // Return or Enter went down in this frame
  static std::string Numbers();  // the number keys that did, and \b for Backspace, in their order
};

}  // namespace engine
