// A row of cards as a picture on a help page. The object's position is the centre of the row's lower edge. The template
// HelpSet.xml adds a caption below the row.
#pragma once
#include "engine/engine.h"

namespace plazio {

class HelpCards : public Component {
 public:
  std::string cards;  // "3s 10h Ac"
  float step = 46;    // distance between two cards; at 46 they overlap, but each card's rank and suit are visible
  bool lit = false;   // the cards have a golden rim

  void OnCreated() override;  // creates the pictures; later changes of the fields have no effect
  FIELDS(HelpCards, Component, cards, step, lit)
};

}  // namespace plazio
