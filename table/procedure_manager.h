// The order of things at a table. What the server tells becomes procedures, which run one after the other, each with
// its flights and pauses. What players say to each other goes beside them, as soon as its seats are taken.
#pragma once
#include <deque>

#include "core/game_ids.h"
#include "protocol/PlazioGameProto.pb.h"
#include "table/player_ui.h"

namespace plazio {

class ProcedureManager : public Component {
 public:
  static ProcedureManager* Instance() { return instance_.Get(); }  // of the table that shows
  enum class Return { InLobby, InChannel, Login };
  // Filled by the lobby, which knows what it shows then. The message, a key, is read there.
  static inline std::function<void(Return where, const std::string& message)> leaveTable;

  void AddProc(Routine procedure);
  void TryOrReserveProcedure(Routine procedure, std::vector<int> seats);
  void ReleaseReserved(int seat);    // somebody has sat down there
  void StopProcedure(bool isClear);  // also what runs beside
  void ExitRoom(Return where, const std::string& message = "");

  // ---- of every game
  Routine Proc_RemovePlayer(Common::ExitRoomToC exit);
  Routine Proc_ForceLeaveRoom(bool isForceLogout);
  Routine Proc_ExitReservePlayer(int seat, bool isReserve);
  Routine Proc_Disconnect(int seat, bool isDisconnect);
  Routine Proc_Emoticon(int seat, int emoticon);
  Routine Proc_Chatting(int seat, std::string message);
  Routine Proc_ExpressFeeling(int from, int to, int feeling);

  virtual PlayerUI* GetPlayerUI(int serverIndex) const = 0;  // none: nobody sits there
  void OnCreated() override { instance_ = *this; }
  void OnFirstFrame() override;

 protected:
  virtual void RemovePlayer(int seat, int hostIndex) = 0;  // another one
  virtual void ShowExitReserve(bool isReserve) = 0;        // the player's own button

 private:
  struct Reserved {
    std::vector<int> missing;  // seats that are not taken yet
    Routine procedure;
  };
  Routine Run();
  Routine RunAlone(Routine procedure);
  static inline Ref<ProcedureManager> instance_;
  std::deque<Routine> listProcData_;
  std::vector<Reserved> reserveProc_;
  Running running_;
  bool isRunning_ = false, isEnabled_ = false;
  BOOST_DESCRIBE_CLASS(ProcedureManager, (Component), (), (), ())
};

}  // namespace plazio
