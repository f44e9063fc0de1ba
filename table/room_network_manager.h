// Connects a table, an IRoom, with the server. It handles the messages that all games have in common: players leave,
// lose their connection, or chat. It also contains all ways to leave a table. Until the room's information has arrived,
// it drops all other messages in both directions. Games derive from GameNetworkManager, below, and add their own
// messages.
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

// Sends and handles the messages that all tables have in common. All ways to leave a table lead through it.
class RoomNetworkManager : public Component {
 public:
  static RoomNetworkManager* Instance() { return instance_.Get(); }  // of the current table; can be null

  void SendMessage(const Message& message);                  // dropped until the room's information has arrived
  static void SendMoveAndStopTimer(const Message& message);  // stops and hides the timer of the player's own seat
  // Asks to leave the table. During a hand, the player leaves at its end, and the next call cancels that. isPause: the
  // app goes to the background, and the player keeps the seat. Without isPause, further calls are ignored until the
  // server has replied, or for 10 seconds. If the player has already lost the seat, leaves the table at once.
  static void SendExitRoom(bool isPause);
  static void SendEmoticon(int emoticonType);                        // shows at the player's own seat, for everyone
  static void SendExpressFeeling(int toSeatIndex, int feelingType);  // an emoticon flies to another player
  static void SendChatMessage(const std::string& chatMessage);       // replaces forbidden words by asterisks
  static void SendGameReady();                                       // the player is ready for the next hand
  virtual void SendStartGame() = 0;                                  // the boss starts the next hand

  // ---- leaving
  // Opens the next scene, and sends nothing to the server. Does nothing while an alert says why the player is banned.
  static void Leave(ExitDestination destination);
  void ExitRoom(const Common::ExitRoomToC& exit);  // a player leaves, will leave after the hand, or has cancelled that
  // Leaves the table after the procedures in the queue, or at once if the room's information has not arrived yet.
  // isForceLogout: shows an alert at once, and then opens the login.
  void ForceLeaveRoom(bool isForceLogout);
  // Whether the server has removed the player, who still sees the result before the table closes.
  bool HasLostSeat() const { return exitAfterResult_.has_value(); }

  // ---- AFK
  // If the player touches nothing for InputCheckTime after their turn has begun, the server is told that they are AFK.
  // The next touch ends that, and does nothing else. Further turns don't extend the time. Players who only watch others
  // are never AFK.
  void StartCheckInputTime();       // the player's turn has begun; also closes the chat
  void StopCheckInputTime();        // a player who is already AFK stays AFK
  void InitializeCheckInputTime();  // ends the check and the AFK state, and sends nothing
  // True for three seconds after the player was AFK. AFK players have shorter turns. When the player is back, the
  // server starts the turn again. Until its message arrives, the end of the short turn has to be ignored.
  bool HasJustEndedAfk() const { return GameTime() - afkEndedAt_ < 3; }

  // Makes this the current table's network manager, and drops messages for the previous scene. If the connection is
  // lost, reconnects now.
  void OnCreated() override;
  void OnActive() override;  // adds the message handlers, and requests the room's information
  void OnFrame() override;   // checks whether the player is AFK

 protected:
  virtual IRoom& Room() const { return Procedures(); }
  // Returns whether the table's scene is open. Only a network manager that lives as long as the app has to override
  // this.
  virtual bool IsTableOpen() const { return true; }

  // Adds a handler that is called only after the room's information has arrived. Earlier messages are lost.
  template <class M> void AddHandlerAfterRoomInfo(std::function<void(const M&)> handler) {
    ListenUntilInactive(ClientNetwork::AddHandler<M>(*this, [this, handler](const M& message) {
      if (hasRoomInfo_) handler(message);
    }));
  }
  // Registers a procedure for all messages of class M. Each message adds it to the table's queue. `onArrival` is called
  // as soon as a message arrives.
  template <class Table, class M>
  void Play(Routine (Table::*procedure)(M), std::type_identity_t<std::function<void(const M&)>> onArrival = {}) {
    AddHandlerAfterRoomInfo<M>([procedure, onArrival](const M& message) {
      if (onArrival) onArrival(message);
      QueueProcedure(procedure, message);
    });
  }
  // Adds a handler for the message that contains the room's information. From its arrival on, all other messages are
  // handled, too.
  template <class M> void AddRoomInfoHandler(std::function<void(const M&)> handler) {
    ListenUntilInactive(ClientNetwork::AddHandler<M>(*this, [this, handler](const M& message) {
      OnRoomInfoReceived();
      handler(message);
    }));
  }
  // The same, with a procedure in the table's queue.
  template <class Table, class M> void AddRoomInfoProcedure(Routine (Table::*procedure)(M)) {
    AddRoomInfoHandler<M>([procedure](const M& message) { QueueProcedure(procedure, message); });
  }
  virtual void ReqRoomInfo();  // shows the busy overlay; games also send the request
  void OnRoomInfoReceived();   // from now on, all messages are handled
  // For a room that the player has left, or whose information is from before a lost connection. Stops what the table
  // still shows, and drops all messages until the next room's information arrives.
  void StopAndResetRoom();
  bool HasRoomInfo() const { return hasRoomInfo_; }
  virtual void ReloadRoom();  // after a reconnect, if the player still has the seat
  // Where the player goes after the server has removed them because they have too little gold.
  virtual ExitDestination DestinationWithoutGold() const { return ExitDestination::Lobby; }
  virtual void SendNoInput(bool isTimeOut) = 0;         // tells the server that the player is AFK, or is back
  virtual double InputCheckTime() const { return 30; }  // seconds without a touch until the player is AFK
  // False: a touch ends the check until the player's next turn.
  virtual bool RestartsAfkCheckOnTouch() const { return false; }
  // If the connection is already lost, reconnects now.
  void MakeCurrentAndEnableReconnect();

 private:
  static ProcedureManager& Procedures() { return *ProcedureManager::Instance(); }
  template <class Table, class M> static void QueueProcedure(Routine (Table::*procedure)(M), const M& message) {
    Procedures().AddProc((ProcedureManager::Instance<Table>()->*procedure)(message));
  }
  // Removes a player from the table, at once or after the procedures in the queue.
  void RemovePlayer(const Common::ExitRoomToC& exit);
  // Removes the player from their seat. If it is the player of this app, leaves the table after the result was shown.
  Routine Proc_RemovePlayer(Common::ExitRoomToC exit);
  void LeaveChannelAndTable(Common::ExitRoomToC exit);  // the lobby shows the reason
  Routine Proc_ForceLeaveRoom(bool isForceLogout);      // what ForceLeaveRoom starts, or adds to the queue
  void ForceLogout(const Payload& payload);             // the server has signed the player out; shows the reason
  // Requests the room again. Leaves the table if the player has lost the seat, or if reconnecting has failed.
  void OnReconnect(ConnectResult result);
  void ShowAfkCover(bool isCovered);
  void ShowAndReportAfk(bool isAfk);  // if this has changed, tells the server, and shows or hides the cover

  static inline Ref<RoomNetworkManager> instance_;
  bool hasRoomInfo_ = false;
  BusyIndicator enteringOverlay_;
  // A second tap would cancel the first, so it counts only after the server's reply, or after 10 seconds.
  TapLimiter leaveTaps_{10s};
  // Set while the table still shows the result to a player who has lost the seat.
  std::optional<Common::ExitRoomToC> exitAfterResult_;
  // The room's owner has removed the player, and the client has shown that. PerRun, since some tables are loaded again
  // after a lost connection.
  static inline PerRun<bool> isKicked_;
  bool isCheckingInput_ = false, isReportedAfk_ = false;
  double idleStartedAt_ = 0, afkEndedAt_ = -3;  // by GameTime(); at -3, HasJustEndedAfk is false from the start
  Ref<Object> cancelCollider30sec_;             // covers the table while the player is AFK
  BOOST_DESCRIBE_CLASS(RoomNetworkManager, (Component), (), (), ())
};

// RoomNetworkManager with the messages of one game. The app for all games sends other messages to request the room's
// information and to start a hand. Their names begin with AIO.
template <class RoomInfoRequest, class StartGameToS, class TimeOutExitToS>
class GameNetworkManager : public RoomNetworkManager {
 public:
  void SendStartGame() override { SendForBuild(Aiocommon::AIOStartGameToS(), StartGameToS()); }

 protected:
  // Sends the first message in the app for all games, and the second one in the game's own app.
  template <class AllGamesMessage, class OwnMessage>
  void SendForBuild(const AllGamesMessage& allGamesMessage, const OwnMessage& ownMessage) {
    if (AppBuild::UseAssetBundle) {
      SendMessage(allGamesMessage);
    } else {
      SendMessage(ownMessage);
    }
  }
  void ReqRoomInfo() override {  // also sends the request
    RoomNetworkManager::ReqRoomInfo();
    // The request of the app for all games is sent the same way as the game's own.
    const auto send = [](const Message& request) {
      using Sender = BrovikNetworkSender;
      if (DefaultSendMode(RoomInfoRequest()) == SendMode::AfterPreviousReply) {
        Sender::Request(request, Sender::roomInfoTimeoutInHeaderMilliseconds);
      } else {
        Sender::Send(request, SendMode::Immediate);
      }
    };
    if (AppBuild::UseAssetBundle) {
      send(Aiocommon::AIORoomInfoRequest());
    } else {
      send(RoomInfoRequest());
    }
  }
  void SendNoInput(bool isTimeOut) override {  // true: the player is AFK; false: the player is back
    TimeOutExitToS message;
    message.set_istimeoutexit(isTimeOut);
    message.set_isafk(isTimeOut);
    SendMessage(message);
  }

 private:
  BOOST_DESCRIBE_CLASS(GameNetworkManager, (RoomNetworkManager), (), (), ())
};

}  // namespace plazio
