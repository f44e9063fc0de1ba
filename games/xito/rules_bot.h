// What a bot does in Xi to. It sees what a player on its seat sees, guesses the rest, and has a temper of its own.
#pragma once
#include <random>

#include "games/xito/rules_game.h"

namespace plazio {

struct XitoBot {
  double caution = 0;   // how much better than fair its chance has to be before it pays
  double nerve = 0.5;   // how often it raises when it is ahead
  double bluff = 0.05;  // and when it is not

  static XitoBot OfTemper(int number);
};

struct XitoSight {  // of one seat
  XitoMode mode;
  std::vector<CardData> own;
  std::vector<std::vector<CardData>> rivals = {};  // the open cards of those who are in
  std::vector<XitoOffer> offers = {};
  int64_t pot = 0, stake = 0;
  int raises = 0;  // its own in this round

  static XitoSight Of(const XitoGame& game, int seat, int raises);
};

double ChanceToWin(const XitoSight& sight, std::mt19937& chance);  // 0 to 1
XitoBet ChooseXitoBet(const XitoSight& sight, const XitoBot& bot, std::mt19937& chance);

struct XitoChoice {
  CardData shown, discarded;
};
XitoChoice ChooseXitoCard(const std::vector<CardData>& cards, XitoMode mode);

uint32_t QuickStrength(std::span<const CardData> cards);  // ranks hands as RateXitoHand does, but for suits

}  // namespace plazio
