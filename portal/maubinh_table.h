// A table of Mau binh: the deal, the minute in which players arrange their cards, and the result.
#pragma once
#include "games/maubinh/rules_settlement.h"
#include "portal/table.h"

namespace plazio {

class MauBinhTable : public Table {
 public:
  MauBinhTable(Rooms& rooms, Room& room) : Table(rooms, room), hands_(SeatCount()) {}

  void AnnouncePlayer(int seat) override;
  void ReplyWithRoom(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendCurrentStep(int seat) override;
  void StartHand() override;
  Common::RoomInfoReply ToRoomInfo(int own) const;  // as the player at this seat may see it
  void UpdateArrangement(int seat, const Common::MBCardArangementUpdateReq& wish);
  void SubmitCards(int seat, const Common::MBSubmitCardReq& wish);

 private:
  static constexpr double arrangeSeconds = 60, graceSeconds = 3;  // seconds; clients start their timers a little later
  // Cards of disconnected players are corrected this long before the end. Players who disconnect later get no help.
  static constexpr double correctionSecondsBeforeEnd = 5;
  // Seconds in which clients close the panels of players who were late, and show the result. If fewer than two hands
  // have to be compared, because the others win outright, all are revealed at once.
  static constexpr double revealSeconds = 15, outrightWinSeconds = 11;

  enum State { Waiting = 10, Dealing = 20, Arranging = 50, Showing = 300 };  // the values of the protocol
  struct Hand {
    MBCardArrangement cards;
    bool isSubmitted = false;
  };

  State StateForClients() const;
  Common::MBRoomPlayerInfo ToPlayerInfo(int seat) const;
  bool IsArranging(int seat) const { return state_ == Arranging && IsInHand(seat) && !hands_[seat].isSubmitted; }
  void StartArranging();
  void CorrectFoulsOfDisconnected();
  void FinishArranging(int seat);
  void SettleHand();

  std::vector<Hand> hands_;  // by seat
  State state_ = Waiting;
  double arrangingStartedAt_ = 0;
  int handNumber_ = 0;
};

}  // namespace plazio
