// What somebody's cards are worth, as the table shows it: the hand, its cards and their ranks.
#pragma once
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "table/cards.h"

namespace plazio {

struct Jocbo {
  JocboType jocbo = JocboType::None;
  std::string detail;              // "[ K ]"
  std::vector<CardData> cardList;  // that make it

  Jocbo() = default;
  explicit Jocbo(const Common::HandStrengthInfo& handstrength);
  template <class M> static Jocbo Of(const M& message) {  // none, where none came along
    return message.has_handstrength_info() ? Jocbo(message.handstrength_info()) : Jocbo();
  }
  std::string Text(const char* format) const;  // {0} its detail, {1} its name; empty for no hand
};

}  // namespace plazio
