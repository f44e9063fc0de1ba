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

  void ResetSeatAndAnnouncePlayer(int seat) override;
  void ReplyWithTableState(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendCurrentStep(int seat) override;
  void StartHand() override;
  void TellTurn() override;
  void OnTurnTimeout() override;

  Xito::RoomInfoReply ToRoomInfo(int viewerSeat) const;  // hides what the player at this seat may not see
  void SelectCard(int seat, const Xito::SelectCardToS& choice);
  // Marks the card that is discarded if the player's time to choose runs out, or removes the mark.
  void SetDefaultDiscard(int seat, const Xito::RegisterDiscardCardToS& mark);
  void Bet(int seat, const Xito::BettingToS& bet);
  void HandleAutoBettingDone(int seat, const Xito::AutoBettingDoneToS&);  // the client has shown the automatic bets

 private:
  static constexpr int cardSelectionSeconds = 22;  // new players need time to read the instructions

  enum class State {
    WaitingForHand,
    Dealing,
    CardSelection,  // players choose the card to show, and in some rooms a card to discard
    Animating,      // clients show the last bet or the new cards
    Turn,
  };
  bool IsCardVisibleToOthers(int seat, int cardIndex) const;
  bool IsActive(int seat) const { return game_.bets.seats[seat].isActivePlayer; }  // in the hand and not folded
  Common::HandStrengthInfo HandStrengthOf(int seat) const;                         // includes the face-down cards

  void StartCardSelection();
  Xito::OpenCardToC ToSelectableCards(int seat) const;  // without cards if the player already chose
  // Shows and discards these cards. If that is not possible, the player can choose again.
  void TryCardSelection(int seat, const CardData& shown, const CardData& discarded);
  static Xito::SelectCardToC ToSelectionDoneNotice(int seat);  // says only that the player chose
  void RevealSelectedCards();                                  // when all have chosen; also announces the leader
  void StartRound();                                           // deals a card to each player before the bets
  void ContinueOrSettleHand();                                 // starts the next turn or round, or ends the hand
  // Only the current player gets the possible bets.
  Xito::PrepareBettingToC ToCurrentTurnNotice(int receiverSeat) const;
  void BetAsBot();
  // Places the current player's bet. If it is not possible, the player can choose again.
  void PlaceBet(XitoBet bet);
  // Applies the bet of the current player and fills `result`. Returns false if the bet is not possible.
  template <class M> bool TryBet(XitoBet bet, M& result);
  void PlaceAutomaticFirstRoundBets();
  GoldChanges PayPot(const std::vector<int>& rankedSeats);  // `rankedSeats` begins with the winner
  void SettleHand();

  State state_ = State::WaitingForHand;
  XitoGame game_;
  int announcedLeaderSeat_ = -1;  // the leader that clients show; a new leader is sent to them with the next turn
  std::array<XitoBet, XitoBettingState::seatCount> lastBets_{};   // in this round, by seat; XitoBet{} if none
  std::array<int, XitoBettingState::seatCount> raisesInRound_{};  // in this round, by seat
  std::set<int> seatsWatchingAutoBets_;                           // players whose clients still show the automatic bets
};

}  // namespace plazio
