// The order of things at a table. What the server tells becomes procedures, which run one after the other, each with
// its flights and pauses. What players say to each other goes beside them, as soon as its seats are taken.
#pragma once
#include <deque>

#include "protocol/PlazioGameProto.pb.h"
#include "table/bubbles.h"
#include "table/effect_manager.h"
#include "table/input_manager.h"
#include "table/player_manager.h"
#include "table/table_ui_manager.h"

namespace plazio {

class ProcedureManager : public Component {
 public:
  static ProcedureManager* Instance() { return instance_.Get(); }  // of the table that shows
  enum class Return { InLobby, InChannel, Login };
  // Filled by the lobby, which knows what it shows then, and shows a message that waits for it.
  static inline std::function<void(Return where)> leaveTable;
  static inline std::function<void(const std::string& key)> tellInLobby;

  Ref<TableUIManager> TableManagerInst;
  Ref<PlayerManager> PlayerManagerInst;
  Ref<InputManager> InputManagerInst;
  Ref<BubbleManager> BubbleManagerInst;
  Ref<EffectManager> EffectManagerInst;

  void AddProc(Routine procedure);
  void TryOrReserveProcedure(Routine procedure, std::vector<int> seats);
  void StopProcedure(bool isClear);  // also what runs beside
  void ClearProcedure() { listProcData_.clear(); }
  void ExitRoom(Return where);
  bool HasBegun() const { return isEnabled_; }
  void CancleTimer() { PlayerManagerInst->User().StopTimer(); }
  RoomType GetRoomType() const { return roomType_; }

  // ---- beside the others
  void ExitReservePlayer(int seat, bool isReserve) { TryOrReserveProcedure(Proc_ExitReserve(seat, isReserve), {seat}); }
  void AIOKickOutPlayer() { TryOrReserveProcedure(Proc_AIOKickOutPlayer(), {}); }
  void Emoticon(int seat, int emoticon) { TryOrReserveProcedure(Proc_Emoticon(seat, emoticon), {seat}); }
  void ExpressFeeling(int from, int to, int feeling) {
    TryOrReserveProcedure(Proc_ExpressFeeling(from, to, feeling), {from, to});
  }
  void Chatting(int seat, const std::string& message) { TryOrReserveProcedure(Proc_Chatting(seat, message), {seat}); }
  void Disconnect(int seat, bool isDisconnect) { TryOrReserveProcedure(Proc_Disconnect(seat, isDisconnect), {seat}); }

  // ---- in their turn
  Routine Proc_RemovePlayer(Common::ExitRoomToC exit);
  Routine Proc_ForceLeaveRoom(bool isForceLogout);

  void OnCreated() override { instance_ = *this; }
  void OnFirstFrame() override;

 protected:
  virtual Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex);  // another one
  void ReleaseReserved(int seat);                                             // somebody has sat down there
  void RefreshInviteButton();

  ChannelType channelType_ = ChannelType::None;
  RoomType roomType_ = RoomType::Poker7;

 private:
  struct Prce_ReserveInfo {
    std::vector<int> missing;  // seats that are not taken yet
    Routine procedure;
  };
  Routine Proc_ExitReserve(int seat, bool isReserve);
  Routine Proc_AIOKickOutPlayer();
  Routine Proc_Emoticon(int seat, int emoticon);
  Routine Proc_ExpressFeeling(int from, int to, int feeling);
  Routine Proc_Chatting(int seat, std::string message);
  Routine Proc_Disconnect(int seat, bool isDisconnect);
  Routine Run();
  Routine RunAlone(Routine procedure);

  static inline Ref<ProcedureManager> instance_;
  std::deque<Routine> listProcData_;
  std::vector<Prce_ReserveInfo> reserveProc_;
  Running running_;
  bool isRunning_ = false, isEnabled_ = false;
  FIELDS(ProcedureManager, Component, TableManagerInst, PlayerManagerInst, InputManagerInst, BubbleManagerInst,
         EffectManagerInst)
};

}  // namespace plazio
