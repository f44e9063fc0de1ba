// For tests: a player of Tien len who plays like a bot.
#pragma once
#include "portal/gambler_testing.h"
#include "portal/tienlen_table.h"
#include "table/cards_from_text.h"

namespace plazio {

inline Common::JoinRoomInfo MakeJoinInfo(int64_t stake, TienlenRoomType roomType, int maxPlayers = 4,
                                         const std::string& password = "") {
  return MakeJoinInfo(stake, static_cast<int>(roomType), maxPlayers, password);
}

class TienlenGambler : public Gambler {
 public:
  TienlenGambler(PortalTest& test, int64_t account, const std::string& clientRunId,
                 Common::GameType game = Common::TIENLEN)
      : Gambler(test, account, clientRunId, game) {
    user->AddListener<Tienlen::RoomInfoReply>([this](auto&, Tienlen::RoomInfoReply info) {
      for (auto& player : info.room_player_infos()) {
        if (player.user_id() != std::to_string(this->account)) continue;
        seat = player.seat_index();
        hand = CardData::ConvertCardList(player.hand_cards());
      }
      cardsToBeat = CardData::ConvertCardList(info.room_info().bottom_cards());
      turnSeat = info.room_info().current_turn_index();
    });
    user->AddListener<Tienlen::StartGameToC>([this](auto&, Tienlen::StartGameToC start) {
      cardsToBeat.clear();
      for (auto& info : start.start_infos()) {
        if (info.seat_index() == seat) hand = CardData::ConvertCardList(info.cards());
      }
    });
    user->AddListener<Tienlen::NoticeTurnToC>([this](auto&, Tienlen::NoticeTurnToC notice) {
      turnSeat = notice.turn_seat_index();
      if (turnSeat != seat || isPlayedByTest) return;
      Tienlen::ThrowCardToS thrown;
      for (auto& card : ChoosePlay(hand, cardsToBeat)) thrown.add_throw_cards(card.GetServerData());
      user->Send(thrown);
    });
    user->AddListener<Tienlen::TurnResultToC>([this](auto&, Tienlen::TurnResultToC result) {
      turnSeat = -1;
      const auto cards = CardData::ConvertCardList(result.throw_cards());
      if (!cards.empty()) cardsToBeat = cards;
      if (result.isroundend()) cardsToBeat.clear();
      if (result.turn_seat_index() == seat) {
        for (auto& card : cards) std::erase(hand, card);
      }
    });
    user->AddListener<Tienlen::GameResultToC>([this](auto&, Tienlen::GameResultToC result) {
      hand.clear();
      cardsToBeat.clear();
      results.push_back(result);
      HandleHandResult(result);
    });
  }
  void SendTableOpened() override {
    Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());
    user->Send(Aiocommon::AIOReadyGameToS());
  }
  void ThrowCards(const std::vector<int>& cards) {  // card numbers of the protocol; the player passes if there are none
    Tienlen::ThrowCardToS thrown;
    thrown.mutable_throw_cards()->Add(cards.begin(), cards.end());
    user->Send(thrown);
  }
  std::string ClientHandSnapshot() const override { return ToSnapshot(turnSeat, cardsToBeat, hand); }
  std::string TableHandSnapshot(Table& table) override {
    const auto info = dynamic_cast<TienlenTable&>(table).ToRoomInfo(seat);
    std::vector<CardData> cards;
    for (auto& player : info.room_player_infos()) {
      if (player.seat_index() == seat) cards = CardData::ConvertCardList(player.hand_cards());
    }
    return ToSnapshot(info.room_info().current_turn_index(), CardData::ConvertCardList(info.room_info().bottom_cards()),
                      cards);
  }

  int turnSeat = -1;  // -1 between two turns
  std::vector<CardData> hand, cardsToBeat;
  std::vector<Tienlen::GameResultToC> results;

 private:
  static std::string ToSnapshot(int turnSeat, const std::vector<CardData>& cardsToBeat,
                                const std::vector<CardData>& hand) {
    std::string text = "turn of " + std::to_string(turnSeat) + ", to beat";
    for (const CardData& card : cardsToBeat) text += ' ' + std::to_string(card.GetServerData());
    text += ", hand";
    for (const CardData& card : hand) text += ' ' + std::to_string(card.GetServerData());
    return text;
  }
};

}  // namespace plazio
