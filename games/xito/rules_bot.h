// The decisions of Xi to bots. A bot sees only what a player at its seat sees. Each has its own style.
#pragma once
#include <random>

#include "games/xito/rules_game.h"

namespace plazio {

struct XitoBotStyle {
  double requiredMargin = 0;       // how far the chance to win has to exceed the pot odds before the bot pays
  double raiseProbability = 0.5;   // how often the bot raises when it is ahead
  double bluffProbability = 0.05;  // how often it raises when it is not ahead

  static XitoBotStyle FromPreset(int number);  // accepts any number from 0 on; the styles repeat
};

// Everything that the bot at one seat can see.
struct XitoBotView {
  XitoMode mode;
  std::vector<CardData> ownCards;
  std::vector<std::vector<CardData>> opponentsOpenCards = {};  // for each opponent who has not folded
  std::vector<XitoBetCost> betCosts = {};
  int64_t winnablePot = 0, stake = 0;  // stake: what each player has paid at the start of the hand
  int ownRaisesInRound = 0;

  static XitoBotView FromGame(const XitoGame& game, int seat, int ownRaisesInRound);
};

double ChanceToWin(const XitoBotView& view, std::mt19937& random);  // 0 to 1
XitoBet ChooseXitoBet(const XitoBotView& view, const XitoBotStyle& style, std::mt19937& random);

struct XitoCardSelection {
  CardData shown, discarded;
};
XitoCardSelection ChooseXitoCards(const std::vector<CardData>& cards, XitoMode mode);

// Higher is better, as in IsBetterXitoHand. Hands are equal here if only a suit decides between them.
uint32_t FastHandStrength(std::span<const CardData> cards);

}  // namespace plazio
