// What a bot does in Xi to. It sees what a player on its seat sees, guesses the rest, and has a temper of its own.
#pragma once
#include <random>

#include "games/xito/rules_game.h"

namespace plazio {

struct XitoBotStyle {
  double requiredMargin = 0;       // how much better than fair its chance has to be before it pays
  double raiseProbability = 0.5;   // how often it raises when it is ahead
  double bluffProbability = 0.05;  // and when it is not

  static XitoBotStyle FromPreset(int number);
};

struct XitoBotView {  // of one seat
  XitoMode mode;
  std::vector<CardData> ownCards;
  std::vector<std::vector<CardData>> opponentsOpenCards = {};  // the open cards of those who are in
  std::vector<XitoOfferedBet> offeredBets = {};
  int64_t winnablePot = 0, stake = 0;
  int raiseCount = 0;  // its own in this round

  static XitoBotView Of(const XitoGame& game, int seat, int raises);
};

double ChanceToWin(const XitoBotView& sight, std::mt19937& chance);  // 0 to 1
XitoBet ChooseXitoBet(const XitoBotView& sight, const XitoBotStyle& bot, std::mt19937& chance);

struct XitoCardSelection {
  CardData shown, discarded;
};
XitoCardSelection ChooseXitoCards(const std::vector<CardData>& cards, XitoMode mode);

uint32_t FastHandStrength(std::span<const CardData> cards);  // ranks hands as RateXitoHand does, but for suits

}  // namespace plazio
