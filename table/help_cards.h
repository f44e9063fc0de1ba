// A row of cards on a help page. HelpPage.xml holds such a page, HelpSet.xml a named set of cards.
#pragma once
#include "engine/engine.h"

namespace plazio {

// The object's position is the middle of the row's lower edge.
class HelpCards : public Component {
 public:
  std::string cards;  // "3s 10h Ac"
  float step = 46;    // distance between two cards; rank and suit stay visible
  bool lit = false;   // the cards have a golden rim

  void OnCreated() override;
  FIELDS(HelpCards, Component, cards, step, lit)
};

}  // namespace plazio
