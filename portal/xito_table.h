// A table of Xi to, with its timers, messages and payment. XitoGame has the cards and checks the rules.
#pragma once
#include <set>

#include "games/xito/rules_bot.h"
#include "portal/table.h"
#include "protocol/XitoRoomProto.pb.h"

namespace plazio {

class XitoTable : public Table {
 public:
  using Table::Table;

  void AnnouncePlayer(int seat) override;
  void ReplyWithRoom(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendCurrentStep(int seat) override;
  void StartHand() override;
  void TellTurn() override;
  void OnTurnTimeout() override;
  int MinPlayers() const override { return XitoMode{room_.type}.HasSevenCards() ? 2 : 3; }

  Xito::RoomInfoReply ToRoomInfo(int ownSeat) const;  // as the player at this seat may see it
  void SelectCard(int seat, const Xito::SelectCardToS& choice);
  void RegisterDiscard(int seat, const Xito::RegisterDiscardCardToS& mark);
  void Bet(int seat, const Xito::BettingToS& bet);
  void HandleAutoBettingDone(int seat, const Xito::AutoBettingDoneToS&);

 private:
  static constexpr int cardSelectionSeconds = 22;  // new players need time to read what they have to choose

  enum class State {
    Waiting,  // for the next hand
    Dealing,
    CardSelection,  // players choose the card to show, and in some rooms a card to discard
    Animating,      // clients show the last bet or the new cards
    Turn,
  };
  bool IsFaceUp(int seat, int cardIndex) const;                                          // to the other players
  bool IsActivePlayer(int seat) const { return game_.bets.seats[seat].isActivePlayer; }  // has not folded
  Common::HandStrengthInfo HandStrengthOf(int seat) const;                               // with the face-down cards

  void StartCardSelection();
  Xito::OpenCardToC ToCardChoices(int seat) const;  // without cards if the player has already chosen
  void TryCardSelection(int seat, const CardData& shown, const CardData& discarded);
  static Xito::SelectCardToC ToSelectionNotice(int seat);
  void EndCardSelection();  // after all players have selected: shows their cards, and who leads
  void DealRound();         // deals a card to each player; then the next betting round begins
  void ContinueHand();      // with the next bet, the next card or the result
  Xito::PrepareBettingToC ToTurnNotice(int receiverSeat) const;  // only the player on turn gets the possible bets
  void BetAsBot();
  void ApplyAndSendBet(XitoBet bet);  // of the player on turn, who can choose again if the bet is not possible
  // Applies the bet of the player on turn, and describes it in `result`. Returns false if the bet is not possible.
  template <class M> bool TryBet(XitoBet bet, M& result);
  void PlaceAutomaticFirstBets();  // for all players; only called if the room has such bets
  // Returns what each seat has won or lost. `rankedSeats`: the best hand first.
  std::vector<int64_t> PayPot(const std::vector<int>& rankedSeats);
  void SettleHand();

  State state_ = State::Waiting;
  XitoGame game_;
  int announcedLeaderSeat_ = -1;  // the leader that clients show; a new leader is sent to them with the next turn
  std::array<XitoBet, XitoBettingState::seatCount> lastBets_{};   // in this round
  std::array<int, XitoBettingState::seatCount> raisesInRound_{};  // by seat
  std::set<int> seatsShowingAutoBets_;                            // players whose clients still show the automatic bets
};

}  // namespace plazio
