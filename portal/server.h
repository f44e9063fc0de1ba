// The portal's server. It keeps connections, sessions and accounts, runs timers, and passes each message of a client to
// the handler that a service has registered for it.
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

double SecondsAsleep();  // seconds that this machine has been suspended since it booted

struct PortalOptions {
  int gamePort = 0, httpPort = 0;  // 0: any free port
  std::string databaseFile = ":memory:";
  std::string signingSecret = "portal";  // the key with which clients sign guests' requests
  std::optional<unsigned> randomSeed;    // for everything random; without it nobody can predict the results
  int maxBotsPerTable = 3;
  std::function<std::chrono::steady_clock::time_point()> clock = std::chrono::steady_clock::now;
  std::time_t startUnixTime = std::time(nullptr);  // date and time at the server's start
  // Added to the date, because `clock` stops while the machine is suspended.
  std::function<double()> secondsAsleep = SecondsAsleep;
  std::function<void(const std::string&)> log = {};  // receives each log line; none contains a secret
  std::function<void(const std::string& address, const std::string& text)> sendEmail = [](auto&, auto&) {};
  std::string pictureFolder = {};  // images for banners and popups
  std::string packageFolder = {};  // zip files that the app for all games downloads
  // Whether players get popups with their daily gold when they enter. Off in tests.
  bool hasWelcomePopups = false;
  // Some versions of the app put a sequence number on messages that need none. If this is true, the reply carries it,
  // too. Off in tests.
  bool allowsSeqOnAnyMessage = false;
  // Limits how fast a client may send messages and ask for seats. Off in tests, which play faster.
  bool hasRateLimits = false;
};

// Where a player is in the portal.
struct Location {
  Common::LocationInfo::eLocationState state = Common::LocationInfo::LOCATION_SPACE;
  std::string channelId;
  int roomNo = 0;
  // A player at a table can't send, bet or put away gold elsewhere, not even between two hands: the other players play
  // for it.
  bool IsTable() const { return state == Common::LocationInfo::LOCATION_GAME; }
};

// A signed-in player. The session starts with a login. It ends 300 s after the player has lost both the connection and
// the seat at a table.
struct Session {
  int64_t account = 0;
  std::string clientRunId;  // the client makes a new one at each start
  std::string tokenDigest;  // digest of the token that the client authenticated with
  std::string service;
  Common::GameType game = Common::NO_GAME;
  SocketServer::ConnectionId connectionId = 0;  // 0: disconnected
  double disconnectedAt = 0;
  Location location;
  // Gold won in a hand that ended while the player was disconnected; lost if below 0. Sent when they are back in the
  // lobby.
  std::optional<int64_t> goldWonWhileDisconnected;
  struct {
    RateLimiter chat{.burst = 5, .intervalSeconds = 1};  // chat, emoticons and invitations; a bubble shows for 3 s
    RateLimiter seatRequests{.burst = 5, .intervalSeconds = 1};  // requests for a seat
    bool hasBeenWarned = false;                                  // the player knows that they are sending too fast
  } rateLimits;
};

// A connection to a client, and the account and device that the client has authenticated.
struct Connection {
  SocketServer::ConnectionId id = 0;
  PacketParser parser{64 << 10};
  double lastReceivedAt = 0;  // by real time, which tests can't skip
  // Also by real time. An app sends many messages at once when it starts.
  RateLimiter messageLimit{.burst = 100, .intervalSeconds = 0.02};
  int64_t account = 0;  // 0: not authenticated
  std::string clientRunId, tokenDigest;
  std::string deviceType;      // shown to the player on their other devices
  std::string service, subId;  // of the last login; sent along with pushes
};

class Server;
class Rooms;
struct Game;

// A client's message while it is being handled.
class Call {
 public:
  Call(Server& server, Connection& visit, const Base::Header& header)
      : server(server), connection(visit), header(header) {}
  // Sends the reply. A request with a sequence number gets exactly one.
  void Reply(const Message& message, Base::ErrorCode error = Base::UNKNOWN);
  // Runs `work` on another thread. Then calls `then` on the server's thread, which has to reply; it is not called if
  // the client has disconnected. Returns false if too much work for the client's address is waiting. In that case
  // nothing runs, and the caller has to reply at once.
  bool RunInBackground(std::function<void()> work, std::function<void(Call&)> then);
  // Counts a message to other players. Returns false if the player sends too fast and the message has to be dropped.
  // The player has been told so.
  bool AllowChat();
  // Returns the text as it can be sent to a channel. Returns nothing if the player may not write there now, or the text
  // is not allowed.
  std::optional<std::string> CheckChatLine(const std::string& typed);
  Session& session() const;
  Server& server;
  Connection& connection;
  const Base::Header& header;
  bool hasReply = false;
};

// What a client must have done before it can use a handler. `Name`: logged in with an account that has a nickname.
enum class Needs { Nothing, Authentication, Login, Nickname };

class Server {
 public:
  explicit Server(PortalOptions options);
  ~Server();
  void Poll();

  // ---- for services
  template <class M> void AddHandler(Needs needs, std::function<void(Call&, const M&)> answer) {
    handlers_[WireName<M>()] = {needs,
                                [answer](Call& call, const std::string& bytes) { answer(call, Parse<M>(bytes)); }};
  }
  using HttpHandler = std::function<HttpResponse(const HttpRequest&)>;
  void AddHttpHandler(const std::string& method, const std::string& path, HttpHandler answer) {
    httpHandlers_[method + ' ' + path] = std::move(answer);
  }
  std::optional<int64_t> BearerAccount(const HttpRequest& request) const;  // by its identity token
  std::string WebUrl() const { return "http://127.0.0.1:" + std::to_string(sockets.HttpPort()); }
  void Push(Connection& visit, const Message& message);
  void Push(int64_t account, const Message& message);  // does nothing if the player is disconnected
  // Sends the player's gold. Needed if it has changed and no other message says so.
  void PushBalances(int64_t account);
  // Sends the lobby's data after a table to the app for all games. Other apps ask for it.
  void PushLobbyAfterTable(int64_t account);
  void RunAfter(double seconds, std::function<void()> act) { timers_.insert({Now() + seconds, std::move(act)}); }
  double Now() const;        // seconds by `options.clock`, plus those that tests have skipped
  int64_t UnixTime() const;  // by the same clock, so tests can skip days; see calendar.h
  void LogError(const std::string& what);
  Session* SessionOf(int64_t account);
  Connection* FindConnection(SocketServer::ConnectionId line);
  bool HasMissedPing(SocketServer::ConnectionId line);
  void CloseConnection(SocketServer::ConnectionId line) { sockets.Close(line); }
  // Closes the account's connections whose login token has become invalid.
  void CloseSignedOutConnections(int64_t account);
  // Marks the session as disconnected: its connection is lost, or belongs to another session now.
  void DetachConnection(Session& session);
  std::vector<std::function<void(const Session&)>> onSessionDisconnected;
  std::vector<std::function<void(Call&)>> onLobbyEntered;  // when a player enters the app or a lobby
  // Each sends a player what has changed in the lobby: on entering, after a table and at midnight.
  std::vector<std::function<void(int64_t account)>> onLobbyRefresh;
  std::unique_ptr<Rooms> rooms;  // also get the messages that no service handles

  PortalOptions options;
  Database database;
  SocketServer sockets;
  BackgroundQueue backgroundQueue{sockets};
  Accounts accounts;
  boost::json::object clientSettings;  // `client_setting` of the configuration; each service adds its own
  SecureRandom secureRandom;
  std::mt19937 botRandom;  // for the decisions of bots and simulated players
  std::map<int64_t, Session> sessions;
  InjectedFaults injectedFaults;
  TestState testState;

 private:
  friend class Call;
  struct Handler {
    Needs needs;
    std::function<void(Call&, const std::string& bytes)> handle;
  };
  struct OutgoingMessage {
    Base::Header header;
    std::string body;
    bool isReply;
  };
  template <class Act> void RunAndLogErrors(Act act);
  void RunDueTimers();
  void HandleReceivedBytes(SocketServer::ConnectionId line, std::string_view bytes);
  void Dispatch(Connection& visit, const NexlowPacket& frame);
  void RunHandler(Connection& visit, const Base::Header& header, const std::function<void(Call&)>& act);
  bool HasAccess(const Connection& visit, Needs needs);
  void SendOrHold(Connection& visit, Base::Header header, const Message& message, bool isReply);
  void SendAll(SocketServer::ConnectionId line, std::vector<OutgoingMessage> all, const std::string& answered);
  void SendBytes(SocketServer::ConnectionId line, const std::string& bytes);
  void RemoveConnection(SocketServer::ConnectionId line);
  void HandleHttpRequest(const HttpRequest& request, const SocketServer::SendHttpResponse& reply);

  const double startedAt_, secondsAsleepAtStart_;  // by the clocks in `options`
  std::map<SocketServer::ConnectionId, Connection> connections_;
  std::map<std::string, Handler, std::less<>> handlers_;
  std::map<std::string, HttpHandler, std::less<>> httpHandlers_;
  std::multimap<double, std::function<void()>> timers_;
  SocketServer::ConnectionId currentConnectionId_ = 0;  // the one whose message is being handled; 0: none
  std::vector<OutgoingMessage> heldMessages_;           // sent to that connection when its message has been handled
};

int UserClassOf(int64_t gold);  // the class of players with this much gold
HttpResponse JsonResponse(const boost::json::object& answer);
inline Account CallerAccount(Call& call) { return call.server.accounts.Find(call.connection.account).value(); }
Common::UserCurrencyInfo ToCurrencyInfo(const Account& account);

// Registers a service with the server. Each service has its own source file and adds itself there:
//   const Service safeService(RegisterSafe);
class Service {
 public:
  explicit Service(void (*offer)(Server&)) { RegisterFunctions().push_back(offer); }
  static std::vector<void (*)(Server&)>& RegisterFunctions();
};

}  // namespace plazio
