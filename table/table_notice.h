// A plate that tells what goes on: above the hand, that the player is on turn and how long; behind the play, clear of
// what a result shows, what the table waits for.
#pragma once
#include "engine/engine.h"

namespace plazio {

class TableNotice : public Component {
 public:
  void Show(const std::string& text);  // what it waits for, as it is to be read; none: nothing, but his turn stays
  void ShowTurn(int seconds);          // left; the last five are red
  void Hide(bool isAnimation = true);

 private:
  void ShowPlate(const std::string& text, const std::string& seconds, const char* picture, Vec2 place, Vec2 size);
  bool isShown_ = false;  // it may still be fading
  Vec2 status_;           // where what it waits for stands, from the middle of the table
  Ref<Object> group_;
  Ref<Sprite> plate_;
  Ref<Label> words_, seconds_;
  FIELDS(TableNotice, Component, status_, group_, plate_, words_, seconds_)
};

}  // namespace plazio
