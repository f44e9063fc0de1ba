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
#include "portal/doors.h"
#include "portal/fate.h"
#include "portal/faults.h"
#include "portal/slow_work.h"
#include "portal/throttle.h"
#include "protocol/PlazioCommonProto.pb.h"

namespace plazio {

double SecondsAsleep();  // that this machine has spent so since it was started

struct PortalOptions {
  int gamePort = 0, httpPort = 0;  // 0: free ones
  std::string database = ":memory:";
  std::string secret = "portal";  // that client and portal sign guests' requests with
  std::optional<unsigned> seed;   // of all that comes by chance; without one nobody can foresee it
  int botCount = 3;               // at a table, at most
  std::function<std::chrono::steady_clock::time_point()> clock = std::chrono::steady_clock::now;
  std::time_t beganAt = std::time(nullptr);          // what the calendar says when the clock begins
  std::function<double()> asleep = SecondsAsleep;    // the clock stands still while the machine sleeps, days go on
  std::function<void(const std::string&)> log = {};  // what the program prints; no line holds a secret
  std::function<void(const std::string& address, const std::string& text)> mail = [](auto&, auto&) {};
  std::string pictures = {};    // the folder of those that it shows
  std::string content = {};     // the folder of the zips that the app for all games downloads
  bool greets = false;          // whoever comes, with the gold of the day; the program does
  bool takesAnyNumber = false;  // apps of other days number what needs none; the program answers that with its number
  bool setsPace = false;        // for messages and for seats; the program does, tests play faster
};

struct Place {  // where a player is; the number is LocationInfo's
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
  Doors::Line line = 0;  // 0: dropped
  double droppedAt = 0;
  Place place;
  std::optional<int64_t> awayResult;  // won or lost in a hand that ended without him; told when he is back
  struct {
    Throttle talk{.atOnce = 5, .gap = 1};   // words, pictures and invitations: a bubble shows for 3 s
    Throttle seats{.atOnce = 5, .gap = 1};  // that he asks for
    bool isHushed = false;                  // he has been told that he talks too fast
  } throttles;
};

struct Visit {  // a line to a client, and what is known about who is at its other end
  Doors::Line line = 0;
  PacketParser parser{64 << 10};
  double heardAt = 0;                             // real time
  Throttle messages{.atOnce = 100, .gap = 0.02};  // an app says much at once when it comes; real time, too
  int64_t account = 0;                            // 0: not authenticated
  std::string deviceId, token;
  std::string deviceType;      // what the player's other devices are told about this one
  std::string service, subId;  // of the last login, for pushes
};

class Hall;
class Rooms;
struct Game;

class Call {  // a message on its way through a service
 public:
  Call(Hall& hall, Visit& visit, const Base::Header& header) : hall(hall), visit(visit), header(header) {}
  void Reply(const Message& message, Base::ErrorCode error = Base::UNKNOWN);  // exactly one for a numbered request
  // What takes long is done beside the loop. Then follows the answer, if he is still there. False: too much of his
  // waits already, and he has to be answered now.
  bool Beside(std::function<void()> work, std::function<void(Call&)> then);
  // Whether what he sends may reach other players now. No: he talks too fast, is told so, and it is dropped.
  bool MayTalk();
  // What he says to all in a channel, ready to be sent. None: he may not, or it is nothing that can be said.
  std::optional<std::string> Spoken(const std::string& typed);
  Session& session() const;
  Hall& hall;
  Visit& visit;
  const Base::Header& header;
  bool isAnswered = false;
};

enum class Needs { Nothing, Authentication, Login, Name };  // Name: a login of an account that has one

class Hall {
 public:
  explicit Hall(PortalOptions options);
  ~Hall();
  void Poll();

  // ---- for services
  template <class M> void On(Needs needs, std::function<void(Call&, const M&)> answer) {
    handlers_[WireName<M>()] = {needs,
                                [answer](Call& call, const std::string& bytes) { answer(call, Parse<M>(bytes)); }};
  }
  using Asked = std::function<HttpAnswer(const HttpRequest&)>;
  void OnHttp(const std::string& method, const std::string& path, Asked answer) {
    documents_[method + ' ' + path] = std::move(answer);
  }
  std::optional<int64_t> Bearer(const HttpRequest& request) const;  // whose token it brings
  std::string WebUrl() const { return "http://127.0.0.1:" + std::to_string(doors.HttpPort()); }
  void Push(Visit& visit, const Message& message);
  void Push(int64_t account, const Message& message);  // nothing when he is not there
  void PushPurses(int64_t account);                    // after his gold has moved, if his screen does not know yet
  void TellOfReturn(int64_t account);                  // from a table: the app for all games does not ask
  void After(double seconds, std::function<void()> act) { timers_.insert({Now() + seconds, std::move(act)}); }
  double Now() const;        // seconds by the injected clock
  int64_t UnixTime() const;  // by the same clock, so that days pass in tests; see calendar.h
  void Error(const std::string& what);
  Session* SessionOf(int64_t account);
  Visit* VisitOf(Doors::Line line);
  bool HasMissedPing(Doors::Line line);
  void Drop(Doors::Line line) { doors.Close(line); }
  void DropEndedLines(int64_t account);  // on which he has logged in, or still could, by a login that has ended since
  void Detach(Session& session);         // its line is lost, or somebody else's now
  std::vector<std::function<void(const Session&)>> dropped;     // called when a session has lost its line
  std::vector<std::function<void(Call&)>> arrived;              // whenever he asks for his record in app or lobby
  std::vector<std::function<void(int64_t account)>> tellLobby;  // also after a table and at midnight: what has changed
  std::unique_ptr<Rooms> rooms;                                 // who sits where; a table takes what no service answers

  PortalOptions options;
  Database database;
  Doors doors;
  SlowWork slowWork{doors};
  Accounts accounts;
  boost::json::object settings;  // "client_setting" of the configuration; each service adds its own
  Fate fate;
  std::mt19937 chance;  // what bots and the crowd think
  std::map<int64_t, Session> sessions;
  Faults faults;
  Staged staged;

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
  void DoWhatIsDue();
  void Receive(Doors::Line line, std::string_view bytes);
  void Dispatch(Visit& visit, const NexlowPacket& frame);
  void Answer(Visit& visit, const Base::Header& header, const std::function<void(Call&)>& act);
  bool MayAsk(const Visit& visit, Needs needs);
  void Post(Visit& visit, Base::Header header, const Message& message, bool isReply);
  void Flush(Doors::Line line, std::vector<Outgoing> all, const std::string& answered);
  void Write(Doors::Line line, const std::string& bytes);
  void Leave(Doors::Line line);
  void Ask(const HttpRequest& request, const Doors::Answering& reply);

  const double began_, sleptBefore_;  // by the injected clocks
  std::map<Doors::Line, Visit> visits_;
  std::map<std::string, Handler, std::less<>> handlers_;
  std::map<std::string, Asked, std::less<>> documents_;
  std::multimap<double, std::function<void()>> timers_;
  Doors::Line answering_ = 0;       // whose message it is, while there is one
  std::vector<Outgoing> outgoing_;  // what goes back to him
};

int ClassOf(int64_t gold);  // the user class whose range holds it
HttpAnswer Json(const boost::json::object& answer);
inline Account Who(Call& call) { return call.hall.accounts.Find(call.visit.account).value(); }  // he who asks
Common::UserCurrencyInfo DescribePurses(const Account& account);  // for the messages that bring his gold

// What the portal offers stands in files of its own, each with one line that no list repeats:
//   const Service safeService(OfferSafe);
class Service {
 public:
  explicit Service(void (*offer)(Hall&)) { All().push_back(offer); }
  static std::vector<void (*)(Hall&)>& All();
};

}  // namespace plazio
