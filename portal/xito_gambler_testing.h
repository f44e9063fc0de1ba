// For tests: a Xi to player who bets at random and tracks the table's state from the server's messages.
#pragma once
#include <map>

#include "portal/gambler_testing.h"
#include "portal/xito_table.h"

namespace plazio {

class XitoGambler : public Gambler {
 public:
  XitoGambler(PortalTest& test, int64_t account, const std::string& clientRunId)
      : Gambler(test, account, clientRunId, Common::XITO), random_(static_cast<unsigned>(account)) {
    user->AddListener<Xito::RoomInfoReply>([this](auto&, Xito::RoomInfoReply info) {
      ReadModeAndSeat(info);
      clientHandState_ = ToHandState(info);
    });
    user->AddListener<Xito::StartGameToC>([this](auto&, Xito::StartGameToC start) {
      clientHandState_ = {.pot = start.pot_money(), .leaderSeat = start.boss_seat_index()};
      for (auto& info : start.start_infos()) clientHandState_.seats[info.seat_index()].gold = info.game_money();
    });
    user->AddListener<Xito::OpenCardToC>([this](auto&, Xito::OpenCardToC open) {
      if (open.cards().empty()) return;  // the player already chose
      offeredCards = CardData::ConvertCardList(open.cards());
      if (!isPlayedByTest) SelectCards();
    });
    user->AddListener<Xito::SelectCardToC>([this](auto&, Xito::SelectCardToC choice) {
      if (choice.ret_code() != Xito::RET_OK) ++refusedSelections;
    });
    user->AddListener<Xito::OpenCardResultToC>([this](auto&, Xito::OpenCardResultToC result) {
      clientHandState_.leaderSeat = result.boss_seat_index();
      for (auto& info : result.open_card_infos()) {
        auto& cards = clientHandState_.seats[info.seat_index()].cards;
        // After a reconnect, the cards may already be in their final order: the hidden ones, then the shown one.
        const int hiddenCardCount = mode.HasSevenCards() ? 2 : 1;
        const bool isInFinalOrder = std::ssize(cards) == hiddenCardCount + 1 && cards.back() == info.card_num();
        if (isInFinalOrder) continue;
        if (info.seat_index() != seat) {
          cards.assign(static_cast<size_t>(hiddenCardCount), -1);
        } else {
          cards.clear();
          for (const CardData& card : offeredCards) {
            const int number = card.GetServerData();
            const bool isDiscarded = mode.HasDiscard() && number == result.discarded_card();
            if (number != info.card_num() && !isDiscarded) cards.push_back(number);
          }
        }
        cards.push_back(info.card_num());
      }
    });
    user->AddListener<Xito::DealCardToC>([this](auto&, Xito::DealCardToC deal) {
      clientHandState_.hasBettingStarted = true;
      for (auto& info : deal.deal_card_infos())
        clientHandState_.seats[info.seat_index()].cards.push_back(info.card_num());
    });
    user->AddListener<Xito::DealHiddenCardToC>([this](auto&, Xito::DealHiddenCardToC deal) {
      for (int index : deal.seat_index_list()) {
        clientHandState_.seats[index].cards.push_back(index == seat ? deal.card_number() : -1);
      }
    });
    user->AddListener<Xito::PrepareBettingToC>([this](auto&, Xito::PrepareBettingToC turn) {
      clientHandState_.turnSeat = turn.seat_index();
      clientHandState_.leaderSeat = turn.boss_seat_index();
      lastTurnNotice = turn;
      if (clientHandState_.turnSeat == seat && !isPlayedByTest) PlaceRandomBet();
    });
    user->AddListener<Xito::BettingResultToC>([this](auto&, Xito::BettingResultToC bet) {
      HandState::Seat& seatState = clientHandState_.seats[bet.seat_index()];
      clientHandState_.turnSeat = -1;
      clientHandState_.pot = bet.pot_money();
      seatState.gold = bet.game_money();
      // A player who folds hides their cards from the others.
      if (bet.betting_type() == int(XitoBet::Die) && bet.seat_index() != seat) std::ranges::fill(seatState.cards, -1);
    });
    user->AddListener<Xito::AutoBettingToC>([this](auto&, Xito::AutoBettingToC round) {
      ++receivedAutoBetRounds;
      clientHandState_.leaderSeat = round.boss_seat_index();
      for (auto& bet : round.autobetting_info()) {
        clientHandState_.seats[bet.seat_index()].gold = bet.game_money();
        clientHandState_.pot = bet.pot_money();
      }
      if (!isPlayedByTest) user->Send(Xito::AutoBettingDoneToS());
    });
    user->AddListener<Xito::GameResultToC>([this](auto&, Xito::GameResultToC result) {
      clientHandState_ = {};
      results.push_back(result);
      HandleHandResult(result);
    });
  }

  void SendTableOpened() override {
    Ask<Xito::RoomInfoReply>(Xito::RoomInfoRequest());
    user->Send(Aiocommon::AIOReadyGameToS());
  }
  void SendCardSelection(const CardData& shown, const CardData& discarded) {
    Xito::SelectCardToS choice;
    choice.set_select_number(shown.GetServerData());
    if (mode.HasDiscard()) choice.set_discard_number(discarded.GetServerData());
    user->Send(choice);
  }
  void SendBet(int xitoBetValue) {
    Xito::BettingToS bet;
    bet.set_selected_button(xitoBetValue);
    user->Send(bet);
  }
  std::string ClientHandSnapshot() const override { return clientHandState_.ToSnapshot(); }
  std::string TableHandSnapshot(Table& table) override {
    return ToHandState(dynamic_cast<XitoTable&>(table).ToRoomInfo(seat)).ToSnapshot();
  }

  XitoMode mode;
  int refusedSelections = 0, receivedAutoBetRounds = 0;
  std::vector<CardData> offeredCards;  // the player shows one of these, and in some modes discards another one
  // The last message about any player's turn. It contains possible bets only if it is this player's turn.
  Xito::PrepareBettingToC lastTurnNotice;
  std::vector<Xito::GameResultToC> results;

 private:
  struct HandState {
    struct Seat {
      int64_t gold = 0;
      std::vector<int> cards;  // numbers of the protocol; -1 if face down
    };
    std::map<int, Seat> seats = {};  // only players in the hand
    int64_t pot = 0;
    int turnSeat = -1, leaderSeat = -1;
    bool hasBettingStarted = false;  // until then, players still choose cards, and snapshots contain none
    std::string ToSnapshot() const {
      std::string text = "pot " + std::to_string(pot) + ", turn of " + std::to_string(turnSeat) + ", leader " +
                         std::to_string(leaderSeat);
      for (auto& [index, seat] : seats) {
        text += "; " + std::to_string(index) + " has " + std::to_string(seat.gold) + " and";
        for (int card : hasBettingStarted ? seat.cards : std::vector<int>()) text += ' ' + std::to_string(card);
      }
      return text;
    }
  };
  void ReadModeAndSeat(const Xito::RoomInfoReply& info) {
    mode.roomType = info.room_info().room_type();
    for (auto& player : info.room_player_infos()) {
      if (player.user_id() == std::to_string(account)) seat = player.seat_index();
    }
  }
  static HandState ToHandState(const Xito::RoomInfoReply& info) {
    const auto& room = info.room_info();
    HandState state{.pot = room.pot_money(), .turnSeat = room.current_betting_index()};
    state.hasBettingStarted = room.room_state() > Common::ROOM_STATE_OPEN_CARD;
    if (room.room_state() != Common::ROOM_STATE_WAITING) state.leaderSeat = room.boss_seat_index();
    for (auto& player : info.room_player_infos()) {
      if (player.hand_cards().empty()) continue;
      auto& seatState = state.seats[player.seat_index()];
      seatState.gold = player.game_money();
      seatState.cards.assign(player.hand_cards().begin(), player.hand_cards().end());
    }
    return state;
  }
  void SelectCards() {
    const XitoCardSelection choice = ChooseXitoCards(offeredCards, mode);
    if (mode.HasDiscard()) {
      Xito::RegisterDiscardCardToS mark;  // the app sends this when the player marks a card, before the final choice
      mark.set_card_number(choice.discarded.GetServerData());
      user->Send(mark);
    }
    SendCardSelection(choice.shown, choice.discarded);
  }
  void PlaceRandomBet() {
    std::vector<int> choices;  // Cheap bets are eight times as likely as a fold or a raise, which soon end the hand.
    for (auto& info : lastTurnNotice.betting_infos()) {
      const XitoBet bet{info.betting_type()};
      const bool isCheap = bet == XitoBet::Check || bet == XitoBet::BetStake || bet == XitoBet::Call;
      const bool isPossible = info.betting_money() >= 0;
      if (isPossible) choices.insert(choices.end(), isCheap ? 8 : 1, info.betting_type());
    }
    SendBet(choices.at(std::uniform_int_distribution<size_t>(0, choices.size() - 1)(random_)));
  }
  HandState clientHandState_;
  std::minstd_rand random_;
};

}  // namespace plazio
