// A table of Xi to: the clock, the messages and the gold of its hands. What is allowed in them, XitoGame knows.
#pragma once
#include <set>

#include "games/xito/rules_bot.h"
#include "portal/table.h"
#include "protocol/XitoRoomProto.pb.h"

namespace plazio {

class XitoTable : public Table {
 public:
  using Table::Table;

  void Introduce(int seat) override;
  void Show(int seat) override { Reply(Describe(seat)); }
  void Remind(int seat) override;
  void Begin() override;
  void TellTurn() override;
  void RunOutOfTime() override;
  int Needed() const override { return XitoMode{room_.type}.IsSeven() ? 2 : 3; }

  Xito::RoomInfoReply Describe(int seat) const;
  void SelectCard(int seat, const Xito::SelectCardToS& choice);
  void RegisterDiscard(int seat, const Xito::RegisterDiscardCardToS& mark);
  void Bet(int seat, const Xito::BettingToS& bet);
  void HasSeenBets(int seat, const Xito::AutoBettingDoneToS&);

 private:
  static constexpr int openTime = 22;  // seconds for the choice of cards; newcomers read what they choose from

  enum class State { Waiting, Dealing, Opening, Showing, Turn };
  bool IsOpen(int seat, int card) const;  // to the others
  bool IsIn(int seat) const { return game_.bets.seats[seat].isIn; }
  Common::HandStrengthInfo StrengthOf(int seat) const;

  void BeginOpening();
  Xito::OpenCardToC Choices(int seat) const;  // none: he has nothing to choose any more
  void Choose(int seat, const CardData& shown, const CardData& discarded);
  static Xito::SelectCardToC Chosen(int seat);
  void EndOpening();
  void DealRound();
  void GoOn();  // with the next bet, the next card or the result
  Xito::PrepareBettingToC Notice(int seat) const;
  void ActAsBot();
  void Act(XitoBet bet);                                  // of the seat on turn
  template <class M> bool Place(XitoBet bet, M& result);  // the same, for one of several; false: he can't
  void BetByItself();                                     // a whole round
  std::vector<int64_t> Settle(const std::vector<int>& best);
  void End();

  State state_ = State::Waiting;
  XitoGame game_;
  int shownLeader_ = -1;                                 // clients hear of a new one when he has to bet
  std::array<XitoBet, XitoBets::seatCount> lastBets_{};  // of this round
  std::array<int, XitoBets::seatCount> raises_{};
  std::set<int> watching_;  // seats whose screens still show the bets that the table has made
};

}  // namespace plazio
