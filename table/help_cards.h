// A row of cards for pages that explain a game: HelpPage.xml holds such a page, HelpSet.xml a named set of cards.
#pragma once
#include "engine/engine.h"

namespace plazio {

class HelpCards : public Component {  // stands on its place
 public:
  std::string cards;  // "3s 10h Ac"
  float step = 46;    // from one to the next: rank and suit stay in view
  bool lit = false;   // with a golden rim

  void OnCreated() override;
  FIELDS(HelpCards, Component, cards, step, lit)
};

}  // namespace plazio
