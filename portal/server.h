// The portal's server. It keeps connections, sessions and accounts, runs timers, and passes each client message to the
// handler that a service registered for it.
#pragma once
#include <boost/json/object.hpp>
#include <chrono>
#include <ctime>
#include <functional>
#include <map>
#include <optional>
#include <random>
#include <set>

#include "net/frame.h"
#include "portal/accounts.h"
#include "portal/background_queue.h"
#include "portal/rate_limiter.h"
#include "portal/secure_random.h"
#include "portal/socket_server.h"
#include "portal/test_state.h"
#include "protocol/PlazioCommonProto.pb.h"

namespace plazio {

double MachineSuspendedSeconds();  // the time since boot in which this machine was suspended

struct PortalOptions {
  int gamePort = 0;  // 0 picks a free port
  int httpPort = 0;  // 0 picks a free port
  std::string databaseFile = ":memory:";
  std::string requestSigningSecret = "portal";  // the key with which apps sign requests about accounts
  std::optional<unsigned> randomSeed;  // makes cards, dice and bots predictable; for tests and demonstrations only
  std::function<std::chrono::steady_clock::time_point()> clock = std::chrono::steady_clock::now;
  std::time_t startUnixTime = std::time(nullptr);  // date and time at the server's start; s since 1970
  // The server adds this to the date, because `clock` stops while the machine is suspended.
  std::function<double()> machineSuspendedSeconds = MachineSuspendedSeconds;
  std::function<void(const std::string&)> log = {};  // receives each log line; none contains a secret
  std::function<void(const std::string& address, const std::string& text)> sendEmail = [](auto&, auto&) {};
  std::string promotionPictureFolder = {};  // images for banners and popups
  std::string packageFolder = {};           // zip files with the games' content, served to the all-in-one app
  // Whether players who enter the app get their daily gold, and popups about gold and offers. Off in tests.
  bool hasDailyGoldAndPopups = false;
  // Some versions of the app put a sequence number on messages that need none. If true, the replies repeat the number.
  // Otherwise the server ignores it. Off in tests.
  bool echoesUnneededSequenceNumbers = false;
  // Limits how fast a client may send requests and ask for seats. Off in tests, which play faster.
  bool limitsRequestRate = false;
};

// Where a player is in the portal.
struct Location {
  // LOCATION_SPACE: in the app, but in no lobby.
  Common::LocationInfo::eLocationState state = Common::LocationInfo::LOCATION_SPACE;
  std::string channelId;  // such as "TIENLEN:FREE-1", or "TIENLEN:LOBBY" in a game's lobby; empty if in neither
  int roomNo = 0;         // 0 if the player is not in a room
  // While a player is at a table, their gold can't be used elsewhere, not even between two hands, because the other
  // players play for it.
  bool IsAtTable() const { return state == Common::LocationInfo::LOCATION_GAME; }
};

// A signed-in player. The session starts with a login. It ends after the player was disconnected for 300 s, unless they
// have a seat at a table.
struct Session {
  int64_t account = 0;
  // The client makes a new id at each start. AuthenticationReq calls it `device_id`, LoginReq calls it `id`, and
  // headers call it `subid`.
  std::string clientRunId;
  std::string tokenDigest;                      // digest of the Login token with which the client authenticated
  std::string appId;                            // the protocol's name of the player's app, such as "tienlen"
  SocketServer::ConnectionId connectionId = 0;  // 0 while disconnected
  // Seconds by Server::Now. Set when the connection is lost. Also set when the player leaves a table, so that a
  // disconnected player has the full time to return and see the hand's result.
  double reconnectTimeoutStartedAt = 0;
  Location location;
  // Result of a hand that ended while the player was disconnected or had paused the app. Negative if they lost gold.
  // Sent when the player enters the lobby.
  std::optional<int64_t> unseenHandGoldChange;
  struct {
    RateLimiter messagesToPlayers{.burst = 5, .secondsPerAction = 1};  // chat, emoticons, invitations, mails and likes
    RateLimiter seatRequests{.burst = 5, .secondsPerAction = 1};
    bool hasBeenWarnedAboutSpeed = false;
  } rateLimits;
};

// A connection to a client, with the account that the client has authenticated.
struct Connection {
  SocketServer::ConnectionId id = 0;
  PacketParser parser{64 << 10};  // the limit for a message, in bytes
  // Seconds of real time, which tests can't skip. Until the client authenticates, this stays the time when the
  // connection was opened, so that a client that never authenticates is disconnected.
  double lastReceivedAt = 0;
  // Uses real time. The burst allows for the messages that an app sends when it starts.
  RateLimiter messageLimit{.burst = 100, .secondsPerAction = 0.02};
  int64_t authenticatedAccount = 0;      // 0 until the client authenticates
  std::string clientRunId, tokenDigest;  // as in Session
  std::string deviceType;                // shown to the player on their other devices
  std::string appId, subIdForPushes;     // `service` and `subid` in the last login's header; pushed messages copy them
};

class Server;
class Rooms;
struct Game;

// The request that is being handled, and the way to reply to it.
class Call {
 public:
  Call(Server& server, Connection& connection, const Base::Header& header)
      : server(server), connection(connection), header(header) {}
  // Sends the reply. A request with a sequence number gets exactly one reply.
  void Reply(const Message& message, Base::ErrorCode error = Base::UNKNOWN);  // UNKNOWN: no error
  // Runs `work` on another thread, then calls `onDone` on the server's thread. `onDone` has to reply. It is not called
  // if the player is no longer logged in on this connection. Returns false and runs nothing if too much work for the
  // client's address is waiting. Then the caller has to reply.
  bool TryRunInBackground(std::function<void()> work, std::function<void(Call&)> onDone);
  // Counts a message to other players. Returns false if the player sends too fast. The caller must then drop the
  // message. The player is already notified.
  bool AllowMessageToPlayers();
  // For chat in channels and in the dice game. Returns the text to send, or nothing if the text is not allowed, the
  // player's level is too low, or AllowMessageToPlayers returns false.
  std::optional<std::string> AcceptChatLine(const std::string& input);
  Session& session() const;  // only for handlers that need a login; throws if there is no session
  Server& server;
  Connection& connection;
  const Base::Header& header;
  bool hasReply = false;  // a reply was sent, or will be sent after background work
};

// What a client must do before it can use a handler. Each value includes those before it. For Nickname, the player must
// have chosen one.
enum class Needs { Nothing, Authentication, Login, Nickname };

class Server {
 public:
  explicit Server(PortalOptions options);
  ~Server();
  void Poll();  // handles received messages, due timers, and timeouts of connections and sessions

  // ---- for services
  template <class M> void AddHandler(Needs needs, std::function<void(Call&, const M&)> handler) {
    messageHandlers_[WireName<M>()] = {
        needs, [handler](Call& call, const std::string& bytes) { handler(call, Parse<M>(bytes)); }};
  }
  using HttpHandler = std::function<HttpResponse(const HttpRequest&)>;
  void AddHttpHandler(const std::string& method, const std::string& path, HttpHandler handler) {
    httpHandlersByMethodAndPath_[method + ' ' + path] = std::move(handler);
  }
  bool HasHttpHandler(const std::string& method, const std::string& path) const {
    return httpHandlersByMethodAndPath_.contains(method + ' ' + path);
  }
  // Returns the account that the request's bearer token belongs to, or nothing if the token is missing or not valid.
  std::optional<int64_t> AuthenticateBearerToken(const HttpRequest& request);
  std::string WebUrl() const { return "http://127.0.0.1:" + std::to_string(sockets.HttpPort()); }
  void Push(Connection& connection, const Message& message);
  void Push(int64_t account, const Message& message);  // does nothing if the player is disconnected
  // Sends the player's gold and Zirbel. Call it if they changed and no other message contains the new balance.
  void PushBalances(int64_t account);
  // Sends the lobby's data to a player who left a table. Does nothing for the apps of single games, which request the
  // data.
  void PushLobbyAfterTable(int64_t account);
  void RunAfter(double seconds, std::function<void()> action) { timers_.insert({Now() + seconds, std::move(action)}); }
  // Seconds since an arbitrary moment, for timers and durations. Uses `options.clock`, and adds the time that tests
  // skipped.
  double Now() const;
  int64_t UnixTime() const;                   // seconds since 1970, including the time that tests skipped
  void LogError(const std::string& message);  // tests fail if they did not expect the error
  Session* FindSession(int64_t account);      // also finds a disconnected session
  Connection* FindConnection(SocketServer::ConnectionId connectionId);
  // Returns whether the client has sent nothing for longer than the time between two pings. Its network may be lost.
  // Also true if the connection is closed.
  bool HasMissedPing(SocketServer::ConnectionId connectionId);
  void CloseAfterSending(SocketServer::ConnectionId connectionId) { sockets.CloseAfterSending(connectionId); }
  // Closes the account's connections whose login token is no longer valid.
  void CloseSignedOutConnections(int64_t account);
  // Marks the session as disconnected and calls onSessionDisconnected. Call it when the connection is lost or belongs
  // to another session now.
  void MarkSessionDisconnected(Session& session);
  std::vector<std::function<void(const Session&)>> onSessionDisconnected;
  // Called when a player enters the app or a lobby. Services then do what is due, such as paying the daily gold.
  std::vector<std::function<void(Call&)>> onAppOrLobbyEntered;
  // Each function sends the player one part of the lobby's data. They are called when the player enters the lobby or
  // leaves a table, and at midnight.
  std::vector<std::function<void(int64_t account)>> lobbyDataSenders;
  std::unique_ptr<Rooms> rooms;  // also handles all messages for which no service has a handler

  PortalOptions options;
  Database database;
  SocketServer sockets;
  BackgroundQueue backgroundQueue{sockets};
  Accounts accounts;
  boost::json::object clientSettings;  // `client_setting` in the client's configuration; each service adds its own
  SecureRandom secureRandom;
  std::mt19937 botRandom;               // for the decisions of bots and simulated players
  std::map<int64_t, Session> sessions;  // by account
  SimulatedFaults simulatedFaults;
  ServerStateForTests testState;

 private:
  friend class Call;
  struct Handler {
    Needs needs;
    std::function<void(Call&, const std::string& bytes)> handle;
  };
  enum class MessageKind { Reply, Push };
  // A message for a client. EncodeFrame joins header and body when it is sent.
  struct OutgoingMessage {
    Base::Header header;
    std::string body;
    MessageKind kind;
  };
  template <class Action> void RunAndLogErrors(Action action);
  void RunDueTimers();
  void HandleReceivedBytes(SocketServer::ConnectionId connectionId, std::string_view bytes);
  void DispatchToHandler(Connection& connection, const NexlowPacket& frame);
  void HandleRequest(Connection& connection, const Base::Header& header, const std::function<void(Call&)>& handler);
  // Returns the reply to a request that got no other reply, for example because its handler failed. Requests that
  // base.proto defines, such as LoginReq, get an error. The protocol has no error for others, so their reply is empty.
  static OutgoingMessage MakeErrorReply(Base::Header requestHeader);
  bool HasAccess(const Connection& connection, Needs needs);
  // Sends the message after the connection's current request is handled, or immediately if there is none.
  void QueueMessage(Connection& connection, Base::Header header, const Message& message, MessageKind kind);
  // `requestNameForFaults` is the request that caused the messages, or empty.
  void SendMessages(SocketServer::ConnectionId connectionId, std::vector<OutgoingMessage> messages,
                    const std::string& requestNameForFaults);
  // Used only by the simulated fault `repliesJoinedWithPushes`.
  static OutgoingMessage JoinIntoBatch(const std::vector<OutgoingMessage>& messages, Base::Header header);
  void SendBytes(SocketServer::ConnectionId connectionId, const std::string& bytes);
  void RemoveConnection(SocketServer::ConnectionId connectionId);
  void HandleHttpRequest(const HttpRequest& request, const SocketServer::SendHttpResponse& send);

  const double startedAt_;                // Now() at the server's start
  const double suspendedSecondsAtStart_;  // options.machineSuspendedSeconds() at the server's start
  std::map<SocketServer::ConnectionId, Connection> connections_;
  std::map<std::string, Handler, std::less<>> messageHandlers_;                  // by message name
  std::map<std::string, HttpHandler, std::less<>> httpHandlersByMethodAndPath_;  // the keys are like "GET /config"
  std::multimap<double, std::function<void()>> timers_;                          // by due time
  SocketServer::ConnectionId currentConnectionId_ = 0;  // the connection whose request is being handled, or 0
  std::vector<OutgoingMessage> queuedMessages_;         // to currentConnectionId_, sent after its request
};

int UserClassIdForGold(int64_t gold);  // players with more gold have a higher class
HttpResponse JsonResponse(const boost::json::object& body);
inline Account CallerAccount(Call& call) {
  return call.server.accounts.Find(call.connection.authenticatedAccount).value();
}
Common::UserCurrencyInfo ToCurrencyInfo(const Account& account);

// Adds a service, such as the safe or the shop, to all servers. Each service has its own source file and registers
// itself there:
//   const ServiceRegistration safeService(RegisterSafe);
// Each Server calls the function once, to let the service add its handlers and tables.
class ServiceRegistration {
 public:
  explicit ServiceRegistration(void (*registerService)(Server&)) { RegisteredServices().push_back(registerService); }
  static std::vector<void (*)(Server&)>& RegisteredServices();
};

}  // namespace plazio
