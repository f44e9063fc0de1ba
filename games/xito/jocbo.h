// The combination that a player's cards make, as the table shows it.
#pragma once
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "table/cards.h"

namespace plazio {

struct Jocbo {
  JocboType jocbo = JocboType::None;
  std::string detail;              // the combination's ranks, such as "[ K ]"
  std::vector<CardData> cardList;  // only the cards of the combination

  Jocbo() = default;
  explicit Jocbo(const Common::HandStrengthInfo& handstrength);
  template <class M> static Jocbo Of(const M& message) {  // None if the message has no combination
    return message.has_handstrength_info() ? Jocbo(message.handstrength_info()) : Jocbo();
  }
  // In `format`, {0} stands for the detail and {1} for the name. Returns an empty string for None.
  std::string Text(const char* format) const;
};

}  // namespace plazio
