// Connects a table (IRoom) with the server. RoomNetworkManager handles the messages that all games have in common, such
// as chat and lost connections, and all ways to leave a table. Until the room's information arrives, it drops all other
// messages in both directions, except those of SendExitRoom and SendExpressFeeling. Games derive from
// GameNetworkManager, below, and add their own messages.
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
  static RoomNetworkManager* Instance() { return instance_.Get(); }  // belongs to the current table; can be null

  void SendMessage(const Message& message);      // dropped until the room's information arrives
  static void SendMove(const Message& message);  // also stops the local player's timer; needs a ProcedureManager
  // Asks to leave the table. During a hand, the local player leaves at its end, and a second call cancels the exit.
  // Calls before the server's reply are ignored, for up to 10 seconds. If the seat is already lost, leaves immediately.
  // `isPause` only tells the server that the app goes to the background; the player keeps the seat.
  static void SendExitRoom(bool isPause);
  static void SendEmoticon(int emoticonType);                        // 1 to 12; everyone sees it at the player's seat
  static void SendExpressFeeling(int toSeatIndex, int feelingType);  // 1 to 6; an emoticon flies to another player
  static void SendChatMessage(const std::string& chatMessage);       // replaces forbidden words by asterisks
  static void SendGameReady();                                       // for the next hand
  virtual void SendStartGame() = 0;                                  // only the boss may send this

  // ---- leaving
  // Opens the next scene without telling the server. Does nothing while an alert says why the local player is banned.
  static void Leave(ExitDestination destination);
  void ExitRoom(const Common::ExitRoomToC& exit);  // handles this message, see ExitType
  // Disables reconnecting. Leaves the table after the procedures in the queue, or immediately if the room's information
  // is still missing. `isForceLogout` shows an alert immediately and then opens the login scene.
  void ForceLeaveRoom(bool isForceLogout);
  // Whether the local player has lost the seat, but still sees the result of the hand.
  bool HasLostSeat() const { return exitAfterResult_.has_value(); }

  // ---- AFK
  // The local player becomes AFK if they touch nothing for InputCheckTime after their turn begins. Later turns don't
  // extend the time. The next touch ends the AFK state and does nothing else. Players who only watch are never AFK.
  void StartCheckInputTime();       // call it when the local player's turn begins; also closes the chat
  void StopCheckInputTime();        // a player who is already AFK stays AFK
  void InitializeCheckInputTime();  // ends the check and the AFK state without telling the server
  // True for three seconds after the local player was AFK. AFK players have shorter turns. When they are back, the
  // server starts the turn again. Until then, the end of the short turn has to be ignored.
  bool WasJustAfk() const { return GameTime() - afkEndedAt_ < 3; }

  void OnCreated() override;  // calls MakeCurrentAndEnableReconnect and drops messages for the previous scene
  void OnActive() override;   // adds the message handlers and requests the room's information
  void OnFrame() override;    // checks whether the local player is AFK

 protected:
  virtual IRoom& Room() const { return Procedures(); }
  // Whether the table's scene is open. Only a network manager that lives as long as the app has to override this.
  virtual bool IsTableOpen() const { return true; }

  // Adds a handler for messages that arrive after the room's information. Earlier messages are dropped.
  template <class M> void AddMessageHandler(std::function<void(const M&)> handler) {
    ListenUntilInactive(ClientNetwork::AddHandler<M>(*this, [this, handler](const M& message) {
      if (hasRoomInfo_) handler(message);
    }));
  }
  // Each message of class M adds this procedure to the table's queue. `onArrival` is called when the message arrives.
  template <class Table, class M>
  void AddMessageProcedure(Routine (Table::*procedure)(M),
                           std::type_identity_t<std::function<void(const M&)>> onArrival = {}) {
    AddMessageHandler<M>([procedure, onArrival](const M& message) {
      if (onArrival) onArrival(message);
      QueueProcedure(procedure, message);
    });
  }
  // Adds a handler for the message that contains the room's information.
  template <class M> void AddRoomInfoHandler(std::function<void(const M&)> handler) {
    ListenUntilInactive(ClientNetwork::AddHandler<M>(*this, [this, handler](const M& message) {
      StartHandlingMessages();
      handler(message);
    }));
  }
  // Like AddRoomInfoHandler, but the message adds this procedure to the table's queue.
  template <class Table, class M> void AddRoomInfoProcedure(Routine (Table::*procedure)(M)) {
    AddRoomInfoHandler<M>([procedure](const M& message) { QueueProcedure(procedure, message); });
  }
  virtual void ReqRoomInfo();    // shows the busy overlay; games also send the request
  void StartHandlingMessages();  // all messages are handled after this call
  // Call this when the local player leaves the room, or when its information is out of date after a lost connection.
  // Stops the procedures and drops all messages.
  void ResetUntilNextRoomInfo();
  bool HasRoomInfo() const { return hasRoomInfo_; }
  virtual void ReloadRoom();  // called after a reconnect if the local player still has the seat
  // Where the local player goes when they have too little gold to stay.
  virtual ExitDestination DestinationWithoutGold() const { return ExitDestination::Lobby; }
  virtual void SendNoInput(bool isTimeOut) = 0;         // tells the server that the local player is AFK or back
  virtual double InputCheckTime() const { return 30; }  // seconds without a touch until the local player is AFK
  // If this is false, a touch ends the check until the local player's next turn.
  virtual bool RestartsAfkCheckOnTouch() const { return false; }
  // Makes this the current table's network manager and enables reconnecting. If the connection is already lost,
  // reconnects now.
  void MakeCurrentAndEnableReconnect();

 private:
  static ProcedureManager& Procedures() { return *ProcedureManager::Instance(); }
  template <class Table, class M> static void QueueProcedure(Routine (Table::*procedure)(M), const M& message) {
    Procedures().AddProc((ProcedureManager::Instance<Table>()->*procedure)(message));
  }
  // Removes a player from the table, immediately or after the procedures in the queue.
  void RemovePlayer(const Common::ExitRoomToC& exit);
  // Removes a player from their seat. If it is the local player, leaves the table after the result was shown.
  Routine Proc_RemovePlayer(Common::ExitRoomToC exit);
  // Leaves the channel and the table. The lobby shows the reason, and usually enters the channel again.
  void LeaveAndShowReason(Common::ExitRoomToC exit);
  Routine Proc_ForceLeaveRoom(bool isForceLogout);  // see ForceLeaveRoom
  void ForceLogout(const Payload& payload);         // the server signed the local player out; shows the reason
  // Requests the room again. Leaves the table if the seat is lost or reconnecting failed.
  void OnReconnect(ConnectResult result);
  void ShowAfkCover(bool isCovered);
  void ReportAfkChange(bool isAfk);  // if this is a change, tells the server and shows or hides the cover

  static inline Ref<RoomNetworkManager> instance_;
  bool hasRoomInfo_ = false;
  BusyIndicator enteringOverlay_;
  // A second tap would cancel the first, so it counts only after the server's reply, or after 10 seconds.
  TapLimiter leaveTaps_{10s};
  // Set while the table still shows the result to a local player who lost the seat.
  std::optional<Common::ExitRoomToC> exitAfterResult_;
  bool hasLeft_ = false;  // true from Leave until the next scene opens
  // Static, since some tables are loaded again after a lost connection.
  static inline PerRun<bool> hasShownKickAtThisTable_;
  bool isCheckingInput_ = false;
  bool isAfkAtServer_ = false;  // also true after a reconnect, since the server may still count the player as AFK
  double idleStartedAt_ = 0, afkEndedAt_ = -3;  // by GameTime(); at -3, WasJustAfk is false from the start
  Ref<Object> cancelCollider30sec_;             // covers the table while the local player is AFK
  BOOST_DESCRIBE_CLASS(RoomNetworkManager, (Component), (), (), ())
};

// RoomNetworkManager with the messages of one game. The all-in-one app sends other messages to request the room's
// information and to start a hand. Their names begin with AIO.
template <class RoomInfoRequest, class StartGameToS, class TimeOutExitToS>
class GameNetworkManager : public RoomNetworkManager {
 public:
  void SendStartGame() override { SendForBuild(Aiocommon::AIOStartGameToS(), StartGameToS()); }

 protected:
  // Sends the first message in the all-in-one app, and the second one in the game's own app.
  template <class AllGamesMessage, class OwnMessage>
  void SendForBuild(const AllGamesMessage& allGamesMessage, const OwnMessage& ownMessage) {
    if (AppBuild::IsAllInOne()) {
      SendMessage(allGamesMessage);
    } else {
      SendMessage(ownMessage);
    }
  }
  void ReqRoomInfo() override {
    RoomNetworkManager::ReqRoomInfo();
    // The request of the all-in-one app is sent the same way as the game's own.
    const auto send = [](const Message& request) {
      using Sender = BrovikNetworkSender;
      if (DefaultSendMode(RoomInfoRequest()) == SendMode::AfterPreviousReply) {
        Sender::Request(request, Sender::roomInfoTimeoutMilliseconds);
      } else {
        Sender::Send(request, SendMode::Immediate);
      }
    };
    if (AppBuild::IsAllInOne()) {
      send(Aiocommon::AIORoomInfoRequest());
    } else {
      send(RoomInfoRequest());
    }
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
