// A table of Xi to: timers, messages and payment. XitoGame holds the cards and checks the rules.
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

  Xito::RoomInfoReply ToRoomInfo(int seat) const;
  void SelectCard(int seat, const Xito::SelectCardToS& choice);
  void RegisterDiscard(int seat, const Xito::RegisterDiscardCardToS& mark);
  void Bet(int seat, const Xito::BettingToS& bet);
  void HandleAutoBettingDone(int seat, const Xito::AutoBettingDoneToS&);

 private:
  static constexpr int cardSelectionSeconds = 22;  // new players have to read what the choice is about

  enum class State { Waiting, Dealing, Opening, Showing, Turn };
  bool IsFaceUp(int seat, int card) const;  // to the other players
  bool HasNotFolded(int seat) const { return game_.bets.seats[seat].isActivePlayer; }
  Common::HandStrengthInfo StrengthOf(int seat) const;

  void StartCardSelection();
  // Empty if the player has already chosen.
  Xito::OpenCardToC ToCardChoices(int seat) const;
  void ApplyCardSelection(int seat, const CardData& shown, const CardData& discarded);
  static Xito::SelectCardToC ToSelectionNotice(int seat);
  void EndCardSelection();
  void DealRound();
  void ContinueHand();  // with the next bet, the next card or the result
  Xito::PrepareBettingToC ToTurnNotice(int seat) const;
  void BetAsBot();
  void ApplyAndSendBet(XitoBet bet);  // of the player on turn
  // Does the same for one of several bets. Returns false if the bet is not possible.
  template <class M> bool ApplyBet(XitoBet bet, M& result);
  void PlaceAutomaticBets();
  std::vector<int64_t> PayPot(const std::vector<int>& best);
  void SettleHand();

  State state_ = State::Waiting;
  XitoGame game_;
  int announcedLeaderSeat_ = -1;  // clients learn of a new leader when the next turn starts
  std::array<XitoBet, XitoBettingState::seatCount> lastBets_{};  // in this round
  std::array<int, XitoBettingState::seatCount> raiseCounts_{};
  std::set<int> seatsShowingBets_;  // whose clients still show the automatic bets
};

}  // namespace plazio
