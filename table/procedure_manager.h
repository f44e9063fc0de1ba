// Shows what happens at a table, in the server's order. Each message becomes a procedure: a routine with all its
// animations and pauses. Procedures wait in a queue and run one after the other. Chat and similar messages skip the
// queue and only wait until their players are seated. Games derive from GameProcedureManager and add their own
// procedures.
#pragma once
#include <deque>

#include "table/bubbles.h"
#include "table/effect_manager.h"
#include "table/input_manager.h"
#include "table/player_manager.h"
#include "table/room.h"
#include "table/table_ui_manager.h"

namespace plazio {

class ProcedureManager : public Component, public IRoom {
 public:
  // The current table; null if it belongs to another game.
  template <class Table = ProcedureManager> static Table* Instance() { return dynamic_cast<Table*>(instance_.Get()); }

  Ref<TableUIManager> TableManagerInst;
  Ref<PlayerManager> PlayerManagerInst;
  Ref<InputManager> InputManagerInst;
  Ref<BubbleManager> BubbleManagerInst;
  Ref<EffectManager> EffectManagerInst;

  // Adds a procedure to the queue. If it throws, the error is logged and the next procedure starts.
  void AddProc(Routine procedure) override { listProcData_.push_back({std::move(procedure), GameTime()}); }
  // Runs a procedure outside the queue, as soon as HasUpToDatePlayer is true for all these seats.
  void TryOrReserveProcedure(Routine procedure, std::vector<int> seats) {
    reserveProc_.push_back({std::move(procedure), std::move(seats)});
    StartReadyUnqueuedProcedures();
  }
  // Stops the running procedures, in and outside the queue. `isClear` also removes the waiting procedures. After that,
  // new calls of TryOrReserveProcedure wait until their seats are set up again.
  void StopProcedure(bool isClear) override;
  // Unused. Empties the queue. The running procedure continues, but new procedures no longer wait for it.
  void ClearProcedure() {
    listProcData_.clear();
    currentProcedure_ = {};
  }
  PlayerCanvasUI* GetPlayerUI(int seat) const override { return PlayerManagerInst->GetPlayerUI(seat); }
  // Whether no hand is in progress and no result is visible. There may still be too few players to start.
  bool IsRoomStartable() const { return roomState_ == Common::ROOM_STATE_WAITING; }
  void CancleTimer() { PlayerManagerInst->User().StopTimer(); }  // only at the local player's seat

  // ---- outside the queue, as soon as the players are seated
  void ExitReservePlayer(int seat, bool isReserve) override {
    TryOrReserveProcedure(Proc_ExitReservePlayer(seat, isReserve), {seat});
  }
  // Shows that the owner removes the local player after this hand.
  void AIOKickOutPlayer() override { TryOrReserveProcedure(Proc_AIOKickOutPlayer(), {}); }
  void Emoticon(int seat, int emoticon) override { TryOrReserveProcedure(Proc_Emoticon(seat, emoticon), {seat}); }
  void ExpressFeeling(int from, int to, int feeling) override {
    TryOrReserveProcedure(Proc_ExpressFeeling(from, to, feeling), {from, to});
  }
  void Chatting(int seat, const std::string& message) override {
    TryOrReserveProcedure(Proc_Chatting(seat, message), {seat});
  }
  void Disconnect(int seat, bool isDisconnect) override {
    TryOrReserveProcedure(Proc_Disconnect(seat, isDisconnect), {seat});
  }

  // ---- other functions of IRoom
  void CloseChatPanels() override { InputManagerInst->CloseChatPanels(); }
  void BossCanStartGame() override { AddProc(Proc_BossCanStartGame()); }
  Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) override;  // the caller queues it if necessary

  void OnCreated() override { instance_ = *this; }
  void OnFrame() override;

 protected:
  // The information about a room that the messages of all games contain.
  struct Room {
    ChannelType channelType = ChannelType::None;
    RoomType roomType = RoomType::NONE;
    int number = 0;
    int state = 0;  // see roomState_
    int maxPlayerCount = 0;
    int ownerIndex = -1;    // seat index; -1 if there is no owner
    int bossIndex = -1;     // seat index; -1 if there is no boss
    std::string password;   // empty if the room has none
    int64_t seedMoney = 0;  // the stake
  };
  struct SeatResult {
    int seat;
    int64_t moneyChange;  // below 0 for a loss
    float level;          // after the hand
  };

  // `players` can be empty. If it contains only other players, leaves the table and returns false.
  bool SetUpTableOrLeaveIfNotSeated(const Room& room, const std::vector<PlayerCanvasUI::Data>& players);
  // Adds a player who comes to the open table. Returns false if there is no free seat position.
  virtual bool Join(const PlayerCanvasUI::Data& player);

  // ---- phases of a hand. All parts of the table have functions with the same names.
  virtual void SetGameStart(int64_t seedMoney);  // a hand starts
  virtual void SetGameResult(int bossIndex);     // the hand is over, and the server says who may start the next one
  virtual void SetGameResultEnd();               // the result was shown; clears the table for the next hand
  // Tells analytics how much the local player won or lost.
  void TrackOwnMoneyChange(const std::vector<SeatResult>& results) const;
  // Updates the players' levels. If somebody reaches a new level, shows an effect and waits.
  Routine RefreshLevels(std::vector<SeatResult> results);
  // Shows the result for a few more seconds and then clears the table. Meanwhile, calls SendReadyForNextHand.
  Routine EndGame();
  virtual void SendReadyForNextHand();
  void UpdateStartButtonAndStatus();  // also updates the text that says what the table waits for

  // Returns how many seconds of a turn have passed. `elapsedSecondsWhenSent` comes from the message; this function adds
  // the time that the running procedure waited in the queue.
  float ElapsedTurnSeconds(int elapsedSecondsWhenSent) const {
    return static_cast<float>(elapsedSecondsWhenSent) + procedureQueuedSeconds_;
  }

  int roomState_ = Common::ROOM_STATE_NONE;  // Games have their own states between WAITING and RESULT.
  ChannelType channelType_ = ChannelType::None;
  RoomType roomType_ = RoomType::Poker7;
  int64_t seedMoney_ = 0;  // the stake

 private:
  // A procedure outside the queue, which waits until its players are seated.
  struct Prce_ReserveInfo {
    Routine procedure;
    std::vector<int> seats;  // seat indexes
  };
  struct QueuedProcedure {
    Routine procedure;
    double queuedAt;  // by GameTime()
  };
  void StartReadyUnqueuedProcedures();  // only those whose players are seated
  // Shows the invite button only in a room for friends that has a free seat. Closes the invite popup when the table is
  // full.
  void UpdateInviteButtonAndPopup();
  // Returns a message that says what the table waits for before the next hand. It is empty if the local player won't
  // play that hand, or if the boss won't play it but enough other players will.
  std::string TableStatusText() const;
  // ---- procedures that the public functions with the same names start
  Routine Proc_BossCanStartGame();
  Routine Proc_ExitReservePlayer(int seat, bool isReserve);
  Routine Proc_AIOKickOutPlayer();
  Routine Proc_Emoticon(int seat, int emoticon);
  Routine Proc_ExpressFeeling(int from, int to, int feeling);
  Routine Proc_Chatting(int seat, std::string message);
  Routine Proc_Disconnect(int seat, bool isDisconnect);

  static inline Ref<ProcedureManager> instance_;
  std::deque<QueuedProcedure> listProcData_;   // the queue, without the running procedure
  std::vector<Prce_ReserveInfo> reserveProc_;  // outside the queue, until their players are seated
  RunningRoutine currentProcedure_;            // the procedure that the queue started last
  float procedureQueuedSeconds_ = 0;           // how long the running procedure was in the queue
  FIELDS(ProcedureManager, Component, TableManagerInst, PlayerManagerInst, InputManagerInst, BubbleManagerInst,
         EffectManagerInst)
};

}  // namespace plazio
