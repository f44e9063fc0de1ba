// The order of things at a table. What the server tells becomes procedures, which run one after the other, each with
// its flights and pauses. What players say to each other goes beside them, as soon as its seats are taken. Here stands
// what is done at every table; a game derives TableOf<its seats, its effects> and adds its own procedures.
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
  // Of the table that shows; none if it is one of another game.
  template <class Table = ProcedureManager> static Table* Instance() { return dynamic_cast<Table*>(instance_.Get()); }

  Ref<TableUIManager> TableManagerInst;
  Ref<PlayerManager> PlayerManagerInst;
  Ref<InputManager> InputManagerInst;
  Ref<BubbleManager> BubbleManagerInst;
  Ref<EffectManager> EffectManagerInst;

  // One that fails is logged, and the next one begins.
  void AddProc(Routine procedure) override { listProcData_.push_back({std::move(procedure), GameTime()}); }
  void TryOrReserveProcedure(Routine procedure, std::vector<int> seats) {  // beside the others, once he sits there
    reserveProc_.push_back({std::move(procedure), std::move(seats)});
    StartReserved();
  }
  void StopProcedure(bool isClear) override;  // also what runs beside
  void ClearProcedure() {
    listProcData_.clear();
    currentProcedure_ = {};
  }
  PlayerCanvasUI* GetPlayerUI(int seat) const override { return PlayerManagerInst->GetPlayerUI(seat); }
  bool IsRoomStartable() const { return roomState_ == Common::ROOM_STATE_WAITING; }
  void CancleTimer() { PlayerManagerInst->User().StopTimer(); }

  // ---- beside the others
  void ExitReservePlayer(int seat, bool isReserve) override {
    TryOrReserveProcedure(Proc_ExitReservePlayer(seat, isReserve), {seat});
  }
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
  void CloseChat() override { InputManagerInst->CloseChat(); }

  // ---- in their turn
  void BossCanStartGame() override { AddProc(Proc_BossCanStartGame()); }
  Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) override;

  void OnCreated() override { instance_ = *this; }
  void OnFrame() override;

 protected:
  struct Room {  // what the server of any game tells of it
    ChannelType channelType = ChannelType::None;
    RoomType roomType = RoomType::NONE;
    int number = 0, state = 0, maxPlayerCount = 0, ownerIndex = -1, bossIndex = -1;
    std::string password;
    int64_t seedMoney = 0;
  };
  struct SeatResult {  // what a hand has brought a seat
    int seat;
    int64_t money;
    float level;
  };

  // The whole table anew. False: the player is not among those who sit there, and leaves.
  bool RebuildTable(const Room& room, const std::vector<PlayerCanvasUI::Data>& players);
  virtual bool Join(const PlayerCanvasUI::Data& player);  // false: there is no place for him

  // ---- the phases of a game, for all parts of the table
  virtual void SetGameStart(int64_t seedMoney);
  virtual void SetGameResult(int bossIndex);
  virtual void SetGameResultEnd();
  // Whoever has risen is celebrated. Analytics hears what the player has won, unless it is not to.
  Routine ShowLevelUps(std::vector<SeatResult> gains, bool isGainTold);
  Routine EndGame();  // leaves time to read the result, and says meanwhile that the next game may come
  virtual void SendReady();
  void ShowStartIfAllowed();

  // What a message said were so many seconds are more by now: its procedure has waited for those before it.
  float ElapsedSeconds(int told) const { return static_cast<float>(told) + secondsWaited_; }

  int roomState_ = Common::ROOM_STATE_NONE;  // each game counts its own between waiting and the result
  ChannelType channelType_ = ChannelType::None;
  RoomType roomType_ = RoomType::Poker7;
  int64_t seedMoney_ = 0;

 private:
  struct Prce_ReserveInfo {
    Routine procedure;
    std::vector<int> seats;
  };
  struct Waiting {
    Routine procedure;
    double queuedAt;
  };
  void StartReserved();
  void RefreshInviteButton();
  std::string StatusText() const;  // before a game
  Routine Proc_BossCanStartGame();
  Routine Proc_ExitReservePlayer(int seat, bool isReserve);
  Routine Proc_AIOKickOutPlayer();
  Routine Proc_Emoticon(int seat, int emoticon);
  Routine Proc_ExpressFeeling(int from, int to, int feeling);
  Routine Proc_Chatting(int seat, std::string message);
  Routine Proc_Disconnect(int seat, bool isDisconnect);

  static inline Ref<ProcedureManager> instance_;
  std::deque<Waiting> listProcData_;
  std::vector<Prce_ReserveInfo> reserveProc_;
  RunningRoutine currentProcedure_;
  float secondsWaited_ = 0;
  FIELDS(ProcedureManager, Component, TableManagerInst, PlayerManagerInst, InputManagerInst, BubbleManagerInst,
         EffectManagerInst)
};

}  // namespace plazio
