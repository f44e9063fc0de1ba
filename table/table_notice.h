// A short message on a plate. During the local player's turn, it shows the remaining seconds above the player's cards.
// Between hands, it says what the table waits for, in a place where it doesn't cover the result.
#pragma once
#include "engine/engine.h"

namespace plazio {

class TableNotice : public Component {
 public:
  // Shows a translated message that says what the table waits for. An empty string hides the plate, except during the
  // local player's turn.
  void ShowStatus(const std::string& text);
  void ShowTurn(int remainingSeconds);  // call it each second; the plate is red in the last five seconds
  void Hide(bool isAnimation = true);   // `isAnimation` fades the plate out

 private:
  void ShowPlate(const std::string& text, const std::string& seconds, const char* picture, Vec2 position, Vec2 size);
  bool isShown_ = false;  // false as soon as the plate begins to fade out
  Vec2 status_;           // position of the plate between hands, relative to the table's centre
  Ref<Object> group_;
  Ref<Sprite> plate_;
  Ref<Label> words_, seconds_;
  FIELDS(TableNotice, Component, status_, group_, plate_, words_, seconds_)
};

}  // namespace plazio
