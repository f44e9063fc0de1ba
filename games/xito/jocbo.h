// A player's hand as the table shows it: its kind, its cards and their ranks.
#pragma once
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "table/cards.h"

namespace plazio {

struct Jocbo {
  JocboType jocbo = JocboType::None;
  std::string detail;              // "[ K ]"
  std::vector<CardData> cardList;  // the cards that make the hand

  Jocbo() = default;
  explicit Jocbo(const Common::HandStrengthInfo& handstrength);
  template <class M> static Jocbo Of(const M& message) {  // an empty hand if the message has none
    return message.has_handstrength_info() ? Jocbo(message.handstrength_info()) : Jocbo();
  }
  std::string Text(const char* format) const;  // {0}: detail, {1}: name of the hand; empty without a hand
};

}  // namespace plazio
