#include "portal/hall.h"

#include <lz4.h>

#include <boost/json/serialize.hpp>

#include "portal/rooms.h"
#include "protocol/travels.h"

namespace plazio {

namespace {

constexpr double silence = 15;       // real seconds without a byte, then the line is dropped
constexpr double pingGap = 6;        // real seconds; clients ping every 4 s
constexpr double keptSession = 300;  // seconds after a drop

double RealNow() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

double Seconds(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

bool IsOfTheLibrary(std::string_view name) {
  return Base::Header::descriptor()->file()->FindMessageTypeByName(std::string(name));
}

void Compress(Base::Header& header, std::string& body) {
  std::string block(LZ4_compressBound(static_cast<int>(body.size())), '\0');
  int size =
      LZ4_compress_default(body.data(), block.data(), static_cast<int>(body.size()), static_cast<int>(block.size()));
  header.set_uncompress_size(static_cast<int>(body.size()));
  body = block.substr(0, size);
}

}  // namespace

double SecondsAsleep() { return Seconds(CLOCK_BOOTTIME) - Seconds(CLOCK_MONOTONIC); }

Hall::Hall(PortalOptions given)
    : options(std::move(given)),
      database(options.database),
      doors(options.gamePort, options.httpPort),
      accounts(database, [this](int64_t account) { return rooms->IsInHand(account); }),
      fate(options.seed),
      chance(options.seed ? *options.seed : std::random_device()()),
      began_(Now()),
      sleptBefore_(options.asleep()) {
  doors.opened = [this](Doors::Line line) {
    visits_[line].line = line;
    visits_[line].heardAt = RealNow();
  };
  doors.received = [this](Doors::Line line, std::string_view bytes) { Receive(line, bytes); };
  doors.closed = [this](Doors::Line line) {
    if (!faults.Take("unnoticed")) Leave(line);
  };
  doors.asked = [this](const HttpRequest& request, const Doors::Answering& reply) { Ask(request, reply); };
  rooms = std::make_unique<Rooms>(*this);
  for (auto offer : Service::All()) offer(*this);
}
Hall::~Hall() = default;

std::vector<void (*)(Hall&)>& Service::All() {
  static std::vector<void (*)(Hall&)> all;
  return all;
}

double Hall::Now() const {
  return std::chrono::duration<double>(options.clock().time_since_epoch()).count() + staged.ahead;
}

int64_t Hall::UnixTime() const {
  return options.beganAt + static_cast<int64_t>(Now() - began_) + std::lround(options.asleep() - sleptBefore_);
}

// An error ends one request or one line, never the portal.
template <class Act> void Hall::Try(Act act) {
  try {
    act();
  } catch (const std::exception& error) {
    Error(error.what());
  }
}

void Hall::Poll() {
  doors.isOpen = Now() >= staged.refusedUntil;
  doors.Poll();
  DoWhatIsDue();
  std::vector<Doors::Line> silent;
  for (auto& [line, visit] : visits_) {
    if (RealNow() - visit.heardAt > silence) silent.push_back(line);
  }
  for (Doors::Line line : silent) {
    Drop(line);
    Leave(line);  // now: the other end may never take what is still to be sent
  }
  std::erase_if(sessions, [&](auto& entry) {
    const Session& session = entry.second;
    const bool mayWait = session.place.IsTable();  // a hand may last longer
    return !session.line && !mayWait && Now() - session.droppedAt > keptSession;
  });
}

void Hall::DoWhatIsDue() {
  while (!timers_.empty() && timers_.begin()->first <= Now()) {
    auto act = std::move(timers_.begin()->second);
    timers_.erase(timers_.begin());
    Try(act);
  }
}

void Hall::Error(const std::string& what) {
  if (staged.errors.size() > 1000) staged.errors.erase(staged.errors.begin(), staged.errors.begin() + 500);
  staged.errors.push_back(what);
  if (options.log) options.log("error: " + what);
}

Session* Hall::SessionOf(int64_t account) {
  auto found = sessions.find(account);
  return found == sessions.end() ? nullptr : &found->second;
}
Visit* Hall::VisitOf(Doors::Line line) {
  auto found = visits_.find(line);
  return found == visits_.end() ? nullptr : &found->second;
}
void Hall::DropEndedLines(int64_t account) {
  for (const auto& [line, visit] : visits_) {
    if (visit.account == account && !accounts.IsLive(visit.token)) Drop(line);
  }
}
bool Hall::HasMissedPing(Doors::Line line) {
  Visit* visit = VisitOf(line);
  return !visit || RealNow() - visit->heardAt > pingGap;
}

// ---- messages in ---------------------------------------------------------------------------------
void Hall::Receive(Doors::Line line, std::string_view bytes) {
  Visit* visit = VisitOf(line);
  if (!visit) return;
  visit->parser.Receive(bytes);
  NexlowPacket frame;
  try {
    while (visit->parser.GetMessage(frame)) {
      if (frame.packet.unCompressSize) throw FrameError("a compressed body");
      const std::string& name = frame.header.msg_name();
      if (!options.takesAnyNumber && !MayHaveNumber(name) && !IsOfTheLibrary(name)) frame.header.clear_seq();
      if (options.setsPace) {  // who hurries waits for himself: what he does reaches others
        const double now = RealNow(), early = visit->messages.Early(now);
        visit->messages.Count(now);
        if (early > 0) doors.Pause(line, early);
      }
      Dispatch(*visit, frame);
      DoWhatIsDue();  // before his next word: who is ready and gone in one breath would put off every hand
      visit = VisitOf(line);
      if (!visit) return;
    }
    if (visit->account) visit->heardAt = RealNow();  // nobody else keeps a line by talking
  } catch (const std::exception& error) {
    Error(std::string("line closed: ") + error.what());
    Drop(line);
  }
}

bool Hall::MayAsk(const Visit& visit, Needs needs) {
  if (needs == Needs::Nothing) return true;
  if (!visit.account) return false;
  if (needs == Needs::Authentication) return true;
  Session* session = SessionOf(visit.account);
  if (!session || session->line != visit.line) return false;  // not logged in, or somewhere else since
  return needs == Needs::Login || !accounts.Find(visit.account)->nickname.empty();
}

void Hall::Dispatch(Visit& visit, const NexlowPacket& frame) {
  const std::string& name = frame.header.msg_name();
  if (staged.trace.size() > 10000) staged.trace.erase(staged.trace.begin(), staged.trace.begin() + 5000);
  staged.trace.push_back("> " + name + ' ' + std::to_string(frame.header.seq()));
  if (Now() < staged.silentUntil) return;

  auto handler = handlers_.find(name);
  if (!visit.account && name != "Ping" && name != "AuthenticationReq") {
    throw FrameError(name + " before the authentication");
  }
  Answer(visit, frame.header, [&](Call& call) {
    if (auto fault = faults.Take("answer", name)) return call.Reply(*fault->answer);
    const bool isForTable = handler == handlers_.end();
    if (!MayAsk(visit, isForTable ? Needs::Name : handler->second.needs)) {
      Error(name + " is not offered here");
    } else {
      isForTable ? rooms->Hear(call, frame.packet.buf) : handler->second.answer(call, frame.packet.buf);
    }
  });
}

void Hall::Answer(Visit& visit, const Base::Header& header, const std::function<void(Call&)>& act) {
  Call call(*this, visit, header);
  const Doors::Line line = visit.line;
  answering_ = visit.line;
  Try([&] { act(call); });
  answering_ = 0;
  if (header.seq() && !call.isAnswered) {  // the client holds all later requests until it comes
    Base::Header refusal = header;
    refusal.set_msg_name("NotOffered");
    refusal.clear_timeout();
    outgoing_.push_back({refusal, "", true});
  }
  Flush(line, std::exchange(outgoing_, {}), header.msg_name());
}

// ---- messages out --------------------------------------------------------------------------------
void Call::Reply(const Message& message, Base::ErrorCode error) {
  if (isAnswered && header.seq()) throw std::logic_error(header.msg_name() + " is answered twice");
  isAnswered = true;
  Base::Header reply;
  reply.set_seq(header.seq());
  reply.set_error_code(error);
  const std::string& name = WireName(message);
  if (name != "AuthenticationRes" && name != "Pong") {
    reply.set_service(header.service());
    reply.set_subid(header.subid());
  }
  hall.Post(visit, reply, message, true);
}

bool Call::Beside(std::function<void()> work, std::function<void(Call&)> then) {
  auto answer = [&hall = hall, line = visit.line, account = visit.account, header = header,
                 then = std::move(then)](std::future<void> done) {
    Visit* visit = hall.VisitOf(line);
    const Session* session = hall.SessionOf(account);
    if (!visit || !session || session->line != line) return;
    hall.Answer(*visit, header, [&](Call& call) {
      done.get();
      then(call);
    });
  };
  const bool isTaken = hall.slowWork.Add(hall.doors.AddressOf(visit.line), std::move(work), std::move(answer));
  isAnswered |= isTaken;  // later
  return isTaken;
}

Session& Call::session() const { return hall.sessions.at(visit.account); }

void Hall::Push(Visit& visit, const Message& message) {
  Base::Header header;
  header.set_service(visit.service);
  header.set_subid(visit.subId);
  Post(visit, header, message, false);
}

void Hall::Push(int64_t account, const Message& message) {
  Session* session = SessionOf(account);
  Visit* visit = session ? VisitOf(session->line) : nullptr;
  if (visit) Push(*visit, message);
}

void Hall::Post(Visit& visit, Base::Header header, const Message& message, bool isReply) {
  header.set_msg_name(WireName(message));
  Outgoing out{header, message.SerializeAsString(), isReply};
  if (!out.body.empty() && !IsOfTheLibrary(header.msg_name()) && faults.Take("lz4", header.msg_name()))
    Compress(out.header, out.body);
  if (visit.line == answering_) {
    outgoing_.push_back(std::move(out));
  } else {
    Flush(visit.line, {std::move(out)}, "");
  }
}

// All that one message has brought about leaves together, so that it can be held back, cut or joined.
void Hall::Flush(Doors::Line line, std::vector<Outgoing> all, const std::string& answered) {
  if (Now() < staged.silentUntil) return;
  auto reply = std::ranges::find(all, true, &Outgoing::isReply);
  if (all.size() > 1 && reply != all.end() && faults.Take("batch", answered)) {
    Base::MultiMessage batch;
    for (auto& out : all) {
      Base::Payload& entry = out.isReply ? *batch.mutable_reply() : *batch.add_payload();
      entry.set_command(out.header.msg_name());
      entry.set_data(out.body);
    }
    Base::Header header = reply->header;
    header.set_msg_name(WireName(batch));
    all = {{header, batch.SerializeAsString(), true}};
  }
  for (auto& out : all) {
    const std::string& name = out.header.msg_name();
    staged.trace.push_back("< " + name + ' ' + std::to_string(out.header.seq()));
    std::string bytes;
    try {
      bytes = WriteFrame(out.header, out.body);
    } catch (const std::length_error&) {  // he calls himself by a name that leaves no room for the message's
      Error("line closed: a header too long");
      return Drop(line);
    }
    if (auto fault = faults.Take("drop", name)) {
      if (fault->how == "mid") Write(line, bytes.substr(0, bytes.size() / 2));
      if (fault->how == "after") Write(line, bytes);
      return Drop(line);
    }
    if (auto fault = faults.Take("late", name)) {
      After(fault->seconds, [this, line, bytes] { Write(line, bytes); });
    } else {
      Write(line, bytes);
    }
  }
}

void Hall::Write(Doors::Line line, const std::string& bytes) {
  auto fault = faults.Take("split");
  const size_t step = fault ? std::max(fault->number, 1) : bytes.size();
  for (size_t at = 0; at < bytes.size(); at += step) doors.Send(line, bytes.substr(at, step));
}

void Hall::Leave(Doors::Line line) {
  visits_.erase(line);
  for (auto& [account, session] : sessions) {
    if (session.line == line) Detach(session);
  }
}

void Hall::Detach(Session& session) {
  session.line = 0;
  session.droppedAt = Now();
  for (auto& tell : dropped) Try([&] { tell(session); });
}

// ---- documents -----------------------------------------------------------------------------------
HttpAnswer Json(const boost::json::object& answer) { return {200, serialize(answer)}; }

void Hall::Ask(const HttpRequest& request, const Doors::Answering& reply) {
  auto found = documents_.find(request.method + ' ' + request.path);
  if (found == documents_.end()) return reply({404, R"({"status":"fail","errorMessage":"not offered"})"});
  const auto answering = [](const std::function<HttpAnswer()>& ask) -> HttpAnswer {
    try {
      return ask();
    } catch (const std::exception&) {  // most often of a body that cannot be read; what was in it is nobody's business
      return {400, R"({"status":"fail","errorMessage":"not done"})"};
    }
  };
  const HttpAnswer answer = answering([&] { return found->second(request); });
  if (answer.beside) {
    const bool isTaken =
        slowWork.Add(request.address, answer.beside, [reply, answering, then = answer.then](std::future<void> done) {
          reply(answering([&] {
            done.get();
            return then();
          }));
        });
    if (!isTaken) reply({503, R"({"status":"fail","errorMessage":"too many at once"})"});
    return;
  }
  const char* kind = request.path == "/config" ? "config" : request.path.starts_with("/webgl/") ? "bundle" : nullptr;
  if (auto slow = kind ? faults.Take(kind, "", "slow") : std::nullopt) {
    After(slow->seconds, [reply, answer] { reply(answer); });
  } else {
    reply(answer);
  }
}

std::optional<int64_t> Hall::Bearer(const HttpRequest& request) const {
  const std::string bearer = "Bearer ", token = request.Header("Authorization");
  if (!token.starts_with(bearer)) return {};
  return accounts.Owner(token.substr(bearer.size()), Accounts::Token::Identity);
}

}  // namespace plazio
