// The decisions of Xi to bots. A bot sees only what a player at its seat would see.
#pragma once
#include <random>

#include "games/xito/rules_game.h"

namespace plazio {

struct XitoBotStyle {
  double requiredMargin = 0;  // how much the chance to win must exceed the pot odds before the bot pays
  // How often the bot raises when its chance to win is clearly above the average. If there is a bet to call,
  // this value is halved. Otherwise, strong cards increase it.
  double raiseProbability = 0.5;
  double bluffProbability = 0.05;  // how often the bot raises with a lower chance to win

  static XitoBotStyle FromPreset(int number);  // any number from 0 on; the styles repeat
};

struct XitoBotView {
  XitoMode mode;
  std::vector<CardData> ownCards;
  std::vector<std::vector<CardData>> opponentsOpenCards = {};  // for each opponent who didn't fold
  std::vector<XitoBetCost> betCosts = {};
  int64_t winnablePot = 0;  // without gold that the bot can't match
  int64_t stake = 0;
  int ownRaisesInRound = 0;

  static XitoBotView FromGame(const XitoGame& game, int seat, int ownRaisesInRound);
};

double ChanceToWin(const XitoBotView& view, std::mt19937& random);  // 0 to 1, if all unseen cards are equally likely
XitoBet ChooseXitoBet(const XitoBotView& view, const XitoBotStyle& style, std::mt19937& random);

struct XitoCardSelection {
  CardData shown, discarded;  // `discarded` is unused in rooms without a discard
};
XitoCardSelection ChooseXitoCards(const std::vector<CardData>& cards, XitoMode mode);

// Ranks cards like IsBetterXitoHand, but ignores suits between otherwise equal hands. Higher is better.
uint32_t FastHandStrength(std::span<const CardData> cards);

}  // namespace plazio
