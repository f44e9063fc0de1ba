// What all services of the portal share: lines and sessions, accounts, the clock, and the way of a message to whoever
// answers it.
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

double SecondsAsleep();  // that this machine has spent so since it was started

struct PortalOptions {
  int gamePort = 0, httpPort = 0;  // 0: free ones
  std::string database = ":memory:";
  std::string signingSecret = "portal";  // that client and portal sign guests' requests with
  std::optional<unsigned> seed;          // of all that comes by chance; without one nobody can foresee it
  int maxBotsPerTable = 3;               // at a table, at most
  std::function<std::chrono::steady_clock::time_point()> clock = std::chrono::steady_clock::now;
  std::time_t startUnixTime = std::time(nullptr);         // what the calendar says when the clock begins
  std::function<double()> secondsAsleep = SecondsAsleep;  // the clock stands still while the machine sleeps, days go on
  std::function<void(const std::string&)> log = {};       // what the program prints; no line holds a secret
  std::function<void(const std::string& address, const std::string& text)> sendEmail = [](auto&, auto&) {};
  std::string pictureFolder = {};  // the folder of those that it shows
  std::string content = {};        // the folder of the zips that the app for all games downloads
  bool hasWelcomePopups = false;   // whoever comes, with the gold of the day; the program does
  bool allowsSeqOnAnyMessage =
      false;                   // apps of other days number what needs none; the program answers that with its number
  bool hasRateLimits = false;  // for messages and for seats; the program does, tests play faster
};

struct Location {  // where a player is; the number is LocationInfo's
  Common::LocationInfo::eLocationState state = Common::LocationInfo::LOCATION_SPACE;
  std::string channelId;
  int roomNo = 0;
  // There he gives, hides and bets nothing elsewhere, between two hands either: the others play for it.
  bool IsTable() const { return state == Common::LocationInfo::LOCATION_GAME; }
};

struct Session {  // of one account: from a login until 300 s after it has lost its line, and then its seat
  int64_t account = 0;
  std::string id;     // of the client's run
  std::string token;  // digest of the one that it authenticated with
  std::string service;
  Common::GameType game = Common::NO_GAME;
  SocketServer::ConnectionId connectionId = 0;  // 0: dropped
  double disconnectedAt = 0;
  Location location;
  std::optional<int64_t> resultWhileAway;  // won or lost in a hand that ended without him; told when he is back
  struct {
    RateLimiter chat{.burst = 5, .intervalSeconds = 1};   // words, pictures and invitations: a bubble shows for 3 s
    RateLimiter seats{.burst = 5, .intervalSeconds = 1};  // that he asks for
    bool hasBeenWarned = false;                           // he has been told that he talks too fast
  } rateLimits;
};

struct Connection {  // a line to a client, and what is known about who is at its other end
  SocketServer::ConnectionId id = 0;
  PacketParser parser{64 << 10};
  double lastReceivedAt = 0;  // real time
  RateLimiter messageLimit{.burst = 100,
                           .intervalSeconds = 0.02};  // an app says much at once when it comes; real time, too
  int64_t account = 0;                                // 0: not authenticated
  std::string deviceId, token;
  std::string deviceType;      // what the player's other devices are told about this one
  std::string service, subId;  // of the last login, for pushes
};

class Server;
class Rooms;
struct Game;

class Call {  // a message on its way through a service
 public:
  Call(Server& server, Connection& visit, const Base::Header& header) : server(server), connection(visit), header(header) {}
  void Reply(const Message& message, Base::ErrorCode error = Base::UNKNOWN);  // exactly one for a numbered request
  // What takes long is done beside the loop. Then follows the answer, if he is still there. False: too much of his
  // waits already, and he has to be answered now.
  bool RunInBackground(std::function<void()> work, std::function<void(Call&)> then);
  // Whether what he sends may reach other players now. No: he talks too fast, is told so, and it is dropped.
  bool AllowChat();
  // What he says to all in a channel, ready to be sent. None: he may not, or it is nothing that can be said.
  std::optional<std::string> CheckChatLine(const std::string& typed);
  Session& session() const;
  Server& server;
  Connection& connection;
  const Base::Header& header;
  bool isAnswered = false;
};

enum class Needs { Nothing, Authentication, Login, Name };  // Name: a login of an account that has one

class Server {
 public:
  explicit Server(PortalOptions options);
  ~Server();
  void Poll();

  // ---- for services
  template <class M> void On(Needs needs, std::function<void(Call&, const M&)> answer) {
    handlers_[WireName<M>()] = {needs,
                                [answer](Call& call, const std::string& bytes) { answer(call, Parse<M>(bytes)); }};
  }
  using HttpHandler = std::function<HttpResponse(const HttpRequest&)>;
  void OnHttp(const std::string& method, const std::string& path, HttpHandler answer) {
    httpHandlers_[method + ' ' + path] = std::move(answer);
  }
  std::optional<int64_t> BearerAccount(const HttpRequest& request) const;  // whose token it brings
  std::string WebUrl() const { return "http://127.0.0.1:" + std::to_string(sockets.HttpPort()); }
  void Push(Connection& visit, const Message& message);
  void Push(int64_t account, const Message& message);  // nothing when he is not there
  void PushBalances(int64_t account);                  // after his gold has moved, if his screen does not know yet
  void PushLobbyAfterTable(int64_t account);           // from a table: the app for all games does not ask
  void After(double seconds, std::function<void()> act) { timers_.insert({Now() + seconds, std::move(act)}); }
  double Now() const;        // seconds by the injected clock
  int64_t UnixTime() const;  // by the same clock, so that days pass in tests; see calendar.h
  void Error(const std::string& what);
  Session* SessionOf(int64_t account);
  Connection* FindConnection(SocketServer::ConnectionId line);
  bool HasMissedPing(SocketServer::ConnectionId line);
  void CloseConnection(SocketServer::ConnectionId line) { sockets.Close(line); }
  void CloseSignedOutConnections(
      int64_t account);  // on which he has logged in, or still could, by a login that has ended since
  void DetachConnection(Session& session);                               // its line is lost, or somebody else's now
  std::vector<std::function<void(const Session&)>> sessionDisconnected;  // called when a session has lost its line
  std::vector<std::function<void(Call&)>> lobbyEntered;  // whenever he asks for his record in app or lobby
  std::vector<std::function<void(int64_t account)>>
      lobbyUpdates;              // also after a table and at midnight: what has changed
  std::unique_ptr<Rooms> rooms;  // who sits where; a table takes what no service answers

  PortalOptions options;
  Database database;
  SocketServer sockets;
  BackgroundQueue slowWork{sockets};
  Accounts accounts;
  boost::json::object clientSettings;  // "client_setting" of the configuration; each service adds its own
  SecureRandom secureRandom;
  std::mt19937 botRandom;  // what bots and the crowd think
  std::map<int64_t, Session> sessions;
  InjectedFaults injectedFaults;
  TestState testState;

 private:
  friend class Call;
  struct Handler {
    Needs needs;
    std::function<void(Call&, const std::string& bytes)> answer;
  };
  struct Outgoing {
    Base::Header header;
    std::string body;
    bool isReply;
  };
  template <class Act> void Try(Act act);
  void RunDueTimers();
  void Receive(SocketServer::ConnectionId line, std::string_view bytes);
  void Dispatch(Connection& visit, const NexlowPacket& frame);
  void RunHandler(Connection& visit, const Base::Header& header, const std::function<void(Call&)>& act);
  bool HasAccess(const Connection& visit, Needs needs);
  void SendOrHold(Connection& visit, Base::Header header, const Message& message, bool isReply);
  void Flush(SocketServer::ConnectionId line, std::vector<Outgoing> all, const std::string& answered);
  void Write(SocketServer::ConnectionId line, const std::string& bytes);
  void RemoveConnection(SocketServer::ConnectionId line);
  void HandleHttpRequest(const HttpRequest& request, const SocketServer::SendHttpResponse& reply);

  const double startedAt_, secondsAsleepAtStart_;  // by the injected clocks
  std::map<SocketServer::ConnectionId, Connection> connections_;
  std::map<std::string, Handler, std::less<>> handlers_;
  std::map<std::string, HttpHandler, std::less<>> httpHandlers_;
  std::multimap<double, std::function<void()>> timers_;
  SocketServer::ConnectionId currentConnectionId_ = 0;  // whose message it is, while there is one
  std::vector<Outgoing> heldMessages_;                  // what goes back to him
};

int UserClassOf(int64_t gold);  // the user class whose range holds it
HttpResponse JsonResponse(const boost::json::object& answer);
inline Account CallerAccount(Call& call) {
  return call.server.accounts.Find(call.connection.account).value();
}  // he who asks
Common::UserCurrencyInfo ToCurrencyInfo(const Account& account);  // for the messages that bring his gold

// What the portal offers stands in files of its own, each with one line that no list repeats:
//   const Service safeService(OfferSafe);
class Service {
 public:
  explicit Service(void (*offer)(Server&)) { All().push_back(offer); }
  static std::vector<void (*)(Server&)>& All();
};

}  // namespace plazio
