// A table of Mau binh. All players have the same minute to arrange their cards. A foul is an arrangement that is not
// allowed, because a row does not beat the row above it.
#pragma once
#include "games/maubinh/rules_settlement.h"
#include "portal/table.h"

namespace plazio {

class MauBinhTable : public Table {
 public:
  MauBinhTable(Rooms& rooms, Room& room) : Table(rooms, room), arrangements_(SeatCount()) {}

  void ResetSeatAndAnnouncePlayer(int seat) override;
  void ReplyWithTableState(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendCurrentStep(int seat) override;  // sends the time left for arranging, if players are arranging
  void StartHand() override;
  Common::RoomInfoReply ToRoomInfo(int viewerSeat) const;  // hides what the player at this seat may not see
  // Stores the player's current arrangement. It counts if the player does not submit one. Allows a foul.
  void UpdateArrangement(int seat, const Common::MBCardArangementUpdateReq& request);
  void SubmitCards(int seat, const Common::MBSubmitCardReq& request);  // refuses a foul

 private:
  static constexpr double shownArrangeSeconds = 60;
  // Added to shownArrangeSeconds, because clients start their timers a little later.
  static constexpr double clientTimerDelaySeconds = 3;
  // After this time of arranging, the fouls of disconnected players are corrected.
  static constexpr double foulCorrectionAfterSeconds = shownArrangeSeconds - 5;
  // How long clients take to close the panels for arranging, compare the cards and show the result.
  static constexpr double resultSeconds = 15;
  // Clients compare cards only if at least two players have no outright win.
  static constexpr double resultSecondsWithoutComparison = 11;

  enum State { Waiting = 10, Dealing = 20, Arranging = 50, ShowingResult = 300 };  // the values of the protocol
  struct Arrangement {
    MBCardArrangement cards;
    bool isSubmitted = false;  // the player can't change the arrangement any more
  };

  State StateForClients() const;  // state_, but Waiting when clients no longer show the result
  Common::MBRoomPlayerInfo ToPlayerInfo(int seat) const;
  bool IsArranging(int seat) const { return state_ == Arranging && IsInHand(seat) && !arrangements_[seat].isSubmitted; }
  void StartArranging();
  void CorrectFoulsOfDisconnected();
  void FinishArranging(int seat);  // settles the hand if no other player is still arranging
  void SettleHand();

  std::vector<Arrangement> arrangements_;  // by seat
  State state_ = Waiting;
  double arrangingStartedAt_ = 0;
  int handNumberForTimers_ = 0;  // of the current hand; timers of earlier hands do nothing
};

}  // namespace plazio
