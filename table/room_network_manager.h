// A table's ear and mouth, the same for every game. It hears what the server of every room says and asks the table, an
// IRoom, about it: who comes and goes, what is said, and each way out. Until the room's information is there nothing
// else is heard, and nothing is said. Each game derives NetworkOf<its messages>, below, and adds its own.
#pragma once
#include "core/app_build.h"
#include "engine/screen/touch.h"
#include "protocol/RoomCommonProto.pb.h"
#include "session/network.h"
#include "session/reconnect_manager.h"
#include "table/procedure_manager.h"
#include "table/table_exit.h"
#include "toolkit/indicator.h"
#include "widgets/tap_limiter.h"

namespace plazio {

class RoomNetworkManager : public Component {
 public:
  static RoomNetworkManager* Instance() { return instance_.Get(); }  // of the table that shows

  void SendMessage(const Message& message);                  // is dropped while the table waits for its information
  static void SendMoveAndStopTimer(const Message& message);  // of the player's turn: his clock stops
  static void SendExitRoom(bool isPause);
  static void SendEmoticon(int emoticonType);
  static void SendExpressFeeling(int toSeatIndex, int feelingType);
  static void SendChatMessage(const std::string& chatMessage);
  static void SendGameReady();
  virtual void SendStartGame() = 0;

  // ---- ways out
  static void Leave(ExitDestination where);
  void ExitRoom(const Common::ExitRoomToC& exit);  // somebody goes, or wants to after the hand
  void ForceLeaveRoom(bool isForceLogout);
  bool IsLeaving() const { return pendingExit_.has_value(); }  // as soon as he has read the result

  // ---- is he still there?
  // Whoever touches nothing from a turn of his own on is reported away after a while. His next touch takes that back,
  // and does nothing else. Further turns give him no more time, and those of others he may watch as long as he likes.
  void StartCheckInputTime();  // his clock runs
  void StopCheckInputTime();
  void InitializeCheckInputTime();  // the server knows nothing of him yet
  // Then a turn that was short for him begins anew, and the word of it may still be on its way.
  bool HasJustEndedAfk() const { return GameTime() - afkEndedAt_ < 3; }

  void OnCreated() override;
  void OnActive() override;
  void OnFrame() override;

 protected:
  virtual IRoom& Room() const { return Procedures(); }
  virtual bool IsAtTable() const { return true; }

  // Hears a message once the room is known.
  template <class M> void AddRoomHandler(std::function<void(const M&)> act) {
    Listen(ClientNetwork::AddHandler<M>(*this, [this, act](const M& message) {
      if (hasRoomInfo_) act(message);
    }));
  }
  // Each message of this kind becomes this procedure, in its turn; `now` does what cannot wait for it. The room's
  // information opens the gate.
  template <class Table, class M>
  void Play(Routine (Table::*procedure)(M), std::type_identity_t<std::function<void(const M&)>> now = {}) {
    AddRoomHandler<M>([procedure, now](const M& message) {
      if (now) now(message);
      QueueProcedure(procedure, message);
    });
  }
  template <class M> void AddRoomInfoHandler(std::function<void(const M&)> act) {
    Listen(ClientNetwork::AddHandler<M>(*this, [this, act](const M& message) {
      OnRoomInfoReceived();
      act(message);
    }));
  }
  template <class Table, class M> void AddRoomInfoProcedure(Routine (Table::*procedure)(M)) {
    AddRoomInfoHandler<M>([procedure](const M& message) { QueueProcedure(procedure, message); });
  }
  virtual void ReqRoomInfo();  // shows that it waits; the game asks
  void OnRoomInfoReceived();   // the gate is open
  void ResetRoomState();       // he has left it, or what is known is from before a drop
  bool HasRoomInfo() const { return hasRoomInfo_; }
  virtual void ReloadRoom();  // after a drop: his seat has waited for him
  virtual ExitDestination DestinationWithoutGold() const {
    return ExitDestination::Lobby;
  }  // he has too little to play on
  virtual void SendNoInput(bool isTimeOut) = 0;
  virtual double InputCheckTime() const { return 30; }       // seconds
  virtual bool NeedsRepeatedInput() const { return false; }  // than one touch: each begins the time anew
  void MakeCurrent();                                        // its table shows, and from now on outlives a drop

 private:
  static ProcedureManager& Procedures() { return *ProcedureManager::Instance(); }
  template <class Table, class M> static void QueueProcedure(Routine (Table::*procedure)(M), const M& message) {
    Procedures().AddProc((ProcedureManager::Instance<Table>()->*procedure)(message));
  }
  void RemovePlayer(const Common::ExitRoomToC& exit);
  Routine Proc_RemovePlayer(Common::ExitRoomToC exit);
  void FinishExit(Common::ExitRoomToC exit);
  Routine Proc_ForceLeaveRoom(bool isForceLogout);
  void ForceLogout(const Payload& payload);
  void OnReconnect(ConnectResult result);
  void ShowAfkCover(bool isCovered);
  void ReportAfk(bool isAway);

  static inline Ref<RoomNetworkManager> instance_;
  bool hasRoomInfo_ = false;
  BusyIndicator enteringOverlay_;
  TapLimiter leaveTaps_{10s};                       // the next one takes it back: he has to see the answer first
  std::optional<Common::ExitRoomToC> pendingExit_;  // his seat is gone; the table still shows him a result
  static inline PerRun<bool> isKicked_;  // by the host, and has heard so; some tables begin anew after a drop
  bool isCheckingInput_ = false, isReportedAfk_ = false;
  double idleSince_ = 0, afkEndedAt_ = -3;
  Ref<Object> cancelCollider30sec_;  // lies over the table while he is away
  BOOST_DESCRIBE_CLASS(RoomNetworkManager, (Component), (), (), ())
};

// What every game says, in its own messages. The build of all games has others where those of several games bear one
// name.
template <class RoomInfoRequest, class StartGameToS, class TimeOutExitToS>
class GameNetworkManager : public RoomNetworkManager {
 public:
  void SendStartGame() override { SendForBuild(Aiocommon::AIOStartGameToS(), StartGameToS()); }

 protected:
  template <class OfAllGames, class Own> void SendForBuild(const OfAllGames& ofAllGames, const Own& own) {
    AppBuild::UseAssetBundle ? SendMessage(ofAllGames) : SendMessage(own);
  }
  void ReqRoomInfo() override {
    RoomNetworkManager::ReqRoomInfo();
    const auto ask = [](const Message& request) {  // the one of all games travels as the one that it stands for
      using Sender = BrovikNetworkSender;
      const bool isInTurn = SendModeOf(RoomInfoRequest()) == SendMode::Queued;
      isInTurn ? Sender::Request(request, Sender::roomInfoTimeoutMilliseconds)
               : Sender::Send(request, SendMode::Immediate);
    };
    AppBuild::UseAssetBundle ? ask(Aiocommon::AIORoomInfoRequest()) : ask(RoomInfoRequest());
  }
  void SendNoInput(bool isTimeOut) override {
    TimeOutExitToS message;
    message.set_istimeoutexit(isTimeOut);
    message.set_isafk(isTimeOut);
    SendMessage(message);
  }

 private:
  BOOST_DESCRIBE_CLASS(GameNetworkManager, (RoomNetworkManager), (), (), ())
};

}  // namespace plazio
