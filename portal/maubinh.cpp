#include "portal/maubinh_table.h"

namespace plazio {

const Tables<MauBinhTable> mauBinhTables({.game = Common::TUVO, .saysReady = false}, &MauBinhTable::Exchange,
                                         &MauBinhTable::Submit);

static bool AreSame(const MBCardArrangement& a, const MBCardArrangement& b) {
  return std::ranges::is_permutation(a.GetListCard(), b.GetListCard()) && a.bottomHand.size() == 5 &&
         a.middleHand.size() == 5;
}

// ---- who is there ---------------------------------------------------------------------------------
MauBinhTable::State MauBinhTable::Shown() const { return state_ == Showing && !IsResultShown() ? Waiting : state_; }

Common::MBRoomPlayerInfo MauBinhTable::DescribeOne(int seat) const {
  constexpr int plays = 1, watches = 2;
  Common::MBRoomPlayerInfo info;
  DescribePlayer(info, seat);
  info.set_player_type(IsInHand(seat) ? plays : watches);
  info.set_is_submit(IsInHand(seat) && hands_[seat].isSubmitted);
  return info;
}

void MauBinhTable::Introduce(int seat) {
  hands_[seat] = {};
  Common::AddRoomPlayerInfoToC notice;
  *notice.mutable_room_player_info() = DescribeOne(seat);
  Tell(notice, seat);
}

Common::RoomInfoReply MauBinhTable::Describe(int own) const {
  Common::RoomInfoReply reply;
  Common::MBRoomInfo& info = *reply.mutable_room_info();
  DescribeRoom(info);
  info.set_room_state(Shown());
  info.set_totaltime(int(arrangeTime * 1000));
  info.set_maxplayer(SeatCount());
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!room_.seats[seat]) continue;
    Common::MBRoomPlayerInfo& player = *reply.add_room_player_infos() = DescribeOne(seat);
    if (seat == own && IsInHand(seat)) *player.mutable_hand_cards() = hands_[seat].cards;
  }
  return reply;
}

void MauBinhTable::Remind(int seat) {
  if (state_ != Arranging) return;
  Common::MBRemainTimeNoti notice;
  notice.set_remaintime(int(std::max(0., began_ + arrangeTime - hall_.Now()) * 1000));
  Tell(seat, notice);
}

// ---- a hand ---------------------------------------------------------------------------------------
void MauBinhTable::Begin() {
  constexpr double cardTime = 0.025, flight = 0.3;
  constexpr size_t cardsInHand = 13;
  state_ = Dealing;
  ++number_;
  const auto written = WrittenDeal();
  const std::vector<int> deck = Shuffled();
  Common::StartGameToC start;
  int players = 0;
  hands_.assign(SeatCount(), {});
  for (int seat : InHand()) {
    CardList cards;
    for (size_t i = 0; i < cardsInHand; ++i) {
      cards.push_back(CardOfDeck(written ? written->hands.at(players).at(i) : deck[players * cardsInHand + i]));
    }
    hands_[seat].cards = MBCardArrangement(cards);
    start.add_playingplayers(room_.seats[seat]->player.plazioId);
    ++players;
  }
  const CardList closed(cardsInHand, Card(Common::NONE_CARDRANK, Common::NONE_CARDSUIT, true));  // for who watches
  for (int seat = 0; seat < SeatCount(); ++seat) {
    *start.mutable_playercards() = IsInHand(seat) ? hands_[seat].cards : MBCardArrangement(closed);
    Tell(seat, start);
  }
  Next(players * cardsInHand * cardTime + flight, [this] { Arrange(); });
}

void MauBinhTable::Arrange() {
  state_ = Arranging;
  began_ = hall_.Now();
  for (int seat = 0; seat < SeatCount(); ++seat) {
    Remind(seat);
    if (!IsInHand(seat) || !room_.seats[seat]->IsBot()) continue;
    After(Think(3, 20), [this, seat, number = number_] {
      if (number != number_ || !IsArranging(seat)) return;
      hands_[seat].cards = ArrangeAsBot(hands_[seat].cards.GetListCard());
      Submitted(seat);
    });
  }
  After(arrangeTime - lastSeconds, [this, number = number_] {
    if (number == number_) HelpTheAbsent();
  });
  Next(arrangeTime + grace, [this] { End(); });
}

// Who could not arrange his cards has no foul. Who goes later than this could have: else it would pay to pull the plug.
void MauBinhTable::HelpTheAbsent() {
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!IsArranging(seat)) continue;
    const Seat& player = *room_.seats[seat];
    const Session* session = hall_.SessionOf(player.player.id);
    const bool isSilent = !session || hall_.HasMissedPing(session->line);  // a phone without a net hangs up for nobody
    if (!player.isDropped && !isSilent) continue;
    MBCardArrangement& cards = hands_[seat].cards;
    if (!IsLegal(cards)) cards = MakeLegal(cards);
  }
}

void MauBinhTable::Exchange(int seat, const Common::MBCardArangementUpdateReq& wish) {
  Common::MBCardArangementUpdateRes answer;
  const MBCardArrangement cards = wish.cardarrangement();
  if (IsArranging(seat) && AreSame(cards, hands_[seat].cards)) {
    hands_[seat].cards = cards;
  } else {
    answer.set_result(Common::MBCardArangementUpdateRes::FAIL);
  }
  Reply(answer);
}

void MauBinhTable::Submit(int seat, const Common::MBSubmitCardReq& wish) {
  Common::MBSubmitCardRes answer;
  const MBCardArrangement cards = wish.cardarrangement();
  const bool isAccepted = IsArranging(seat) && AreSame(cards, hands_[seat].cards) && IsLegal(cards);
  if (!isAccepted) answer.set_result(Common::MBSubmitCardRes::FAIL);
  Reply(answer);
  if (!isAccepted) return;
  hands_[seat].cards = LayOut(cards);  // as his screen does now
  Submitted(seat);
}

void MauBinhTable::Submitted(int seat) {
  hands_[seat].isSubmitted = true;
  Common::MBSubmitCardUpdateNoti notice;
  notice.set_plazioid(room_.seats[seat]->player.plazioId);
  Tell(notice);
  for (int other = 0; other < SeatCount(); ++other) {
    if (IsArranging(other)) return;
  }
  Next(0, [this] { End(); });
}

// ---- the result -----------------------------------------------------------------------------------
void MauBinhTable::End() {
  const std::vector<int> seats = InHand();
  std::vector<MBCardArrangement> players;
  for (int seat : seats) players.push_back(hands_[seat].cards);  // who was too late plays as they lie
  const MBRoomRules rules = RulesOf(room_.type, room_.stake);
  const auto results = Settle(players, rules);
  std::vector<Debt> debts;  // each two settle their own account
  for (size_t i = 0; i < seats.size(); ++i) {
    for (size_t j = 0; j < i; ++j) {
      const int64_t won = Settle({players[i], players[j]}, rules)[0].changeamount();
      debts.push_back(won > 0 ? Lost(seats[j], seats[i], won) : Lost(seats[i], seats[j], -won));
    }
  }
  std::vector<Done> deeds;
  for (size_t i = 0; i < seats.size(); ++i) {
    const bool isOutright = results[i].naturalranking() != Common::MB_NONE_RANKING && results[i].changeamount() > 0;
    if (isOutright) deeds.push_back({seats[i], Deed::MaubinhOutright});
  }
  const std::vector<int64_t> won = Pay(debts, deeds);

  Common::MBEndGameNoti notice;
  for (size_t i = 0; i < seats.size(); ++i) {
    const Account& player = room_.seats[seats[i]]->player;
    Common::MBPlayerResult& result = *notice.add_playerresult() = results[i];
    result.set_plazioid(player.plazioId);
    result.set_changeamount(won[seats[i]]);
    result.set_remainstack(player.gold);
    result.set_level(static_cast<float>(player.level));
  }
  Tell(notice);
  state_ = Showing;
  const auto compared = std::ranges::count(results, Common::MB_NONE_RANKING, &Common::MBPlayerResult::naturalranking);
  EndHand(compared >= 2 ? revealTime : outrightTime);
}

}  // namespace plazio
