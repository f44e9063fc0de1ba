#include "portal/server.h"

#include <lz4.h>

#include <boost/json/serialize.hpp>

#include "portal/rooms.h"
#include "protocol/send_mode.h"

namespace plazio {

namespace {

constexpr double connectionTimeoutSeconds = 15;  // in real time, without any data from the client
constexpr double missedPingSeconds = 6;          // in real time; clients ping every 4 s
constexpr double sessionTimeoutSeconds = 300;    // after the connection was lost

double RealNow() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

double ReadClockSeconds(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

bool IsBaseMessage(std::string_view name) {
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

double SecondsAsleep() { return ReadClockSeconds(CLOCK_BOOTTIME) - ReadClockSeconds(CLOCK_MONOTONIC); }

Server::Server(PortalOptions given)
    : options(std::move(given)),
      database(options.databaseFile),
      sockets(options.gamePort, options.httpPort),
      accounts(database, [this](int64_t account) { return rooms->IsInHand(account); }),
      secureRandom(options.randomSeed),
      botRandom(options.randomSeed ? *options.randomSeed : std::random_device()()),
      startedAt_(Now()),
      secondsAsleepAtStart_(options.secondsAsleep()) {
  sockets.onConnectionOpened = [this](SocketServer::ConnectionId line) {
    connections_[line].id = line;
    connections_[line].lastReceivedAt = RealNow();
  };
  sockets.onBytesReceived = [this](SocketServer::ConnectionId line, std::string_view bytes) {
    HandleReceivedBytes(line, bytes);
  };
  sockets.onConnectionClosed = [this](SocketServer::ConnectionId line) {
    if (!injectedFaults.Take("unnoticed")) RemoveConnection(line);
  };
  sockets.onHttpRequest = [this](const HttpRequest& request, const SocketServer::SendHttpResponse& reply) {
    HandleHttpRequest(request, reply);
  };
  rooms = std::make_unique<Rooms>(*this);
  for (auto offer : Service::RegisterFunctions()) offer(*this);
}
Server::~Server() = default;

std::vector<void (*)(Server&)>& Service::RegisterFunctions() {
  static std::vector<void (*)(Server&)> all;
  return all;
}

double Server::Now() const {
  return std::chrono::duration<double>(options.clock().time_since_epoch()).count() + testState.skippedSeconds;
}

int64_t Server::UnixTime() const {
  return options.startUnixTime + static_cast<int64_t>(Now() - startedAt_) +
         std::lround(options.secondsAsleep() - secondsAsleepAtStart_);
}

// An error ends one request or one connection, never the server.
template <class Act> void Server::RunAndLogErrors(Act act) {
  try {
    act();
  } catch (const std::exception& error) {
    LogError(error.what());
  }
}

void Server::Poll() {
  sockets.acceptsConnections = Now() >= testState.refuseConnectionsUntil;
  sockets.Poll();
  RunDueTimers();
  std::vector<SocketServer::ConnectionId> silent;
  for (auto& [line, visit] : connections_) {
    if (RealNow() - visit.lastReceivedAt > connectionTimeoutSeconds) silent.push_back(line);
  }
  for (SocketServer::ConnectionId line : silent) {
    CloseConnection(line);
    RemoveConnection(line);  // at once: a dead client never receives the data that Close waits for
  }
  std::erase_if(sessions, [&](auto& entry) {
    const Session& session = entry.second;
    const bool mayWait = session.location.IsTable();  // a hand may last longer than the timeout
    return !session.connectionId && !mayWait && Now() - session.disconnectedAt > sessionTimeoutSeconds;
  });
}

void Server::RunDueTimers() {
  while (!timers_.empty() && timers_.begin()->first <= Now()) {
    auto act = std::move(timers_.begin()->second);
    timers_.erase(timers_.begin());
    RunAndLogErrors(act);
  }
}

void Server::LogError(const std::string& what) {
  if (testState.errors.size() > 1000) testState.errors.erase(testState.errors.begin(), testState.errors.begin() + 500);
  testState.errors.push_back(what);
  if (options.log) options.log("error: " + what);
}

Session* Server::SessionOf(int64_t account) {
  auto found = sessions.find(account);
  return found == sessions.end() ? nullptr : &found->second;
}
Connection* Server::FindConnection(SocketServer::ConnectionId line) {
  auto found = connections_.find(line);
  return found == connections_.end() ? nullptr : &found->second;
}
void Server::CloseSignedOutConnections(int64_t account) {
  for (const auto& [line, visit] : connections_) {
    if (visit.account == account && !accounts.IsTokenDigestValid(visit.tokenDigest)) CloseConnection(line);
  }
}
bool Server::HasMissedPing(SocketServer::ConnectionId line) {
  Connection* visit = FindConnection(line);
  return !visit || RealNow() - visit->lastReceivedAt > missedPingSeconds;
}

// ---- received messages ---------------------------------------------------------------------------
void Server::HandleReceivedBytes(SocketServer::ConnectionId line, std::string_view bytes) {
  Connection* visit = FindConnection(line);
  if (!visit) return;
  visit->parser.Receive(bytes);
  NexlowPacket frame;
  try {
    while (visit->parser.GetMessage(frame)) {
      if (frame.packet.unCompressSize) throw FrameError("a compressed body");
      const std::string& name = frame.header.msg_name();
      if (!options.allowsSeqOnAnyMessage && !CanHaveSeq(name) && !IsBaseMessage(name)) frame.header.clear_seq();
      // Slows down a client that sends too fast, because its messages reach other players.
      if (options.hasRateLimits) {
        const double now = RealNow(), early = visit->messageLimit.SecondsUntilAllowed(now);
        visit->messageLimit.Record(now);
        if (early > 0) sockets.PauseReading(line, early);
      }
      Dispatch(*visit, frame);
      // Timers run before the next message. Otherwise a player could delay every hand by getting ready and leaving in
      // the same packet.
      RunDueTimers();
      visit = FindConnection(line);
      if (!visit) return;
    }
    // A client that has not authenticated can't keep its connection open by sending something.
    if (visit->account) visit->lastReceivedAt = RealNow();
  } catch (const std::exception& error) {
    LogError(std::string("line closed: ") + error.what());
    CloseConnection(line);
  }
}

bool Server::HasAccess(const Connection& visit, Needs needs) {
  if (needs == Needs::Nothing) return true;
  if (!visit.account) return false;
  if (needs == Needs::Authentication) return true;
  Session* session = SessionOf(visit.account);
  if (!session || session->connectionId != visit.id) return false;  // not logged in, or on another connection since
  return needs == Needs::Login || !accounts.Find(visit.account)->nickname.empty();
}

void Server::Dispatch(Connection& visit, const NexlowPacket& frame) {
  const std::string& name = frame.header.msg_name();
  if (testState.trace.size() > 10000) testState.trace.erase(testState.trace.begin(), testState.trace.begin() + 5000);
  testState.trace.push_back("> " + name + ' ' + std::to_string(frame.header.seq()));
  if (Now() < testState.ignoreMessagesUntil) return;

  auto handler = handlers_.find(name);
  if (!visit.account && name != "Ping" && name != "AuthenticationReq") {
    throw FrameError(name + " before the authentication");
  }
  RunHandler(visit, frame.header, [&](Call& call) {
    if (auto fault = injectedFaults.Take("answer", name)) return call.Reply(*fault->reply);
    const bool isForTable = handler == handlers_.end();
    if (!HasAccess(visit, isForTable ? Needs::Nickname : handler->second.needs)) {
      LogError(name + " is not offered here");
    } else {
      isForTable ? rooms->HandleMessage(call, frame.packet.buf) : handler->second.handle(call, frame.packet.buf);
    }
  });
}

void Server::RunHandler(Connection& visit, const Base::Header& header, const std::function<void(Call&)>& act) {
  Call call(*this, visit, header);
  const SocketServer::ConnectionId line = visit.id;
  currentConnectionId_ = visit.id;
  RunAndLogErrors([&] { act(call); });
  currentConnectionId_ = 0;
  if (header.seq() && !call.hasReply) {  // the client sends no other request before it has a reply
    Base::Header refusal = header;
    refusal.set_msg_name("NotOffered");
    refusal.clear_timeout();
    heldMessages_.push_back({refusal, "", true});
  }
  SendAll(line, std::exchange(heldMessages_, {}), header.msg_name());
}

// ---- sent messages -------------------------------------------------------------------------------
void Call::Reply(const Message& message, Base::ErrorCode error) {
  if (hasReply && header.seq()) throw std::logic_error(header.msg_name() + " is answered twice");
  hasReply = true;
  Base::Header reply;
  reply.set_seq(header.seq());
  reply.set_error_code(error);
  const std::string& name = WireName(message);
  if (name != "AuthenticationRes" && name != "Pong") {
    reply.set_service(header.service());
    reply.set_subid(header.subid());
  }
  server.SendOrHold(connection, reply, message, true);
}

bool Call::RunInBackground(std::function<void()> work, std::function<void(Call&)> then) {
  auto answer = [&server = server, line = connection.id, account = connection.account, header = header,
                 then = std::move(then)](std::future<void> done) {
    Connection* visit = server.FindConnection(line);
    const Session* session = server.SessionOf(account);
    if (!visit || !session || session->connectionId != line) return;
    server.RunHandler(*visit, header, [&](Call& call) {
      done.get();
      then(call);
    });
  };
  const bool isTaken =
      server.backgroundQueue.Add(server.sockets.AddressOf(connection.id), std::move(work), std::move(answer));
  hasReply |= isTaken;  // the reply follows later
  return isTaken;
}

Session& Call::session() const { return server.sessions.at(connection.account); }

void Server::Push(Connection& visit, const Message& message) {
  Base::Header header;
  header.set_service(visit.service);
  header.set_subid(visit.subId);
  SendOrHold(visit, header, message, false);
}

void Server::Push(int64_t account, const Message& message) {
  Session* session = SessionOf(account);
  Connection* visit = session ? FindConnection(session->connectionId) : nullptr;
  if (visit) Push(*visit, message);
}

void Server::SendOrHold(Connection& visit, Base::Header header, const Message& message, bool isReply) {
  header.set_msg_name(WireName(message));
  OutgoingMessage out{header, message.SerializeAsString(), isReply};
  if (!out.body.empty() && !IsBaseMessage(header.msg_name()) && injectedFaults.Take("lz4", header.msg_name()))
    Compress(out.header, out.body);
  if (visit.id == currentConnectionId_) {
    heldMessages_.push_back(std::move(out));
  } else {
    SendAll(visit.id, {std::move(out)}, "");
  }
}

// Sends everything that one message has caused, so that tests can delay, cut or join it.
void Server::SendAll(SocketServer::ConnectionId line, std::vector<OutgoingMessage> all, const std::string& answered) {
  if (Now() < testState.ignoreMessagesUntil) return;
  auto reply = std::ranges::find(all, true, &OutgoingMessage::isReply);
  if (all.size() > 1 && reply != all.end() && injectedFaults.Take("batch", answered)) {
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
    testState.trace.push_back("< " + name + ' ' + std::to_string(out.header.seq()));
    std::string bytes;
    try {
      bytes = EncodeFrame(out.header, out.body);
    } catch (const std::length_error&) {
      // The header repeats the client's service and id, which are too long.
      LogError("line closed: a header too long");
      return CloseConnection(line);
    }
    if (auto fault = injectedFaults.Take("drop", name)) {
      if (fault->variant == "mid") SendBytes(line, bytes.substr(0, bytes.size() / 2));
      if (fault->variant == "after") SendBytes(line, bytes);
      return CloseConnection(line);
    }
    if (auto fault = injectedFaults.Take("late", name)) {
      RunAfter(fault->seconds, [this, line, bytes] { SendBytes(line, bytes); });
    } else {
      SendBytes(line, bytes);
    }
  }
}

void Server::SendBytes(SocketServer::ConnectionId line, const std::string& bytes) {
  auto fault = injectedFaults.Take("split");
  const size_t step = fault ? std::max(fault->number, 1) : bytes.size();
  for (size_t at = 0; at < bytes.size(); at += step) sockets.Send(line, bytes.substr(at, step));
}

void Server::RemoveConnection(SocketServer::ConnectionId line) {
  connections_.erase(line);
  for (auto& [account, session] : sessions) {
    if (session.connectionId == line) DetachConnection(session);
  }
}

void Server::DetachConnection(Session& session) {
  session.connectionId = 0;
  session.disconnectedAt = Now();
  for (auto& tell : onSessionDisconnected) RunAndLogErrors([&] { tell(session); });
}

// ---- HTTP ----------------------------------------------------------------------------------------
HttpResponse JsonResponse(const boost::json::object& answer) { return {200, serialize(answer)}; }

void Server::HandleHttpRequest(const HttpRequest& request, const SocketServer::SendHttpResponse& reply) {
  auto found = httpHandlers_.find(request.method + ' ' + request.path);
  if (found == httpHandlers_.end()) return reply({404, R"({"status":"fail","errorMessage":"not offered"})"});
  const auto answering = [](const std::function<HttpResponse()>& ask) -> HttpResponse {
    try {
      return ask();
    } catch (const std::exception&) {
      // Usually an unreadable body. It is not logged because it may be private.
      return {400, R"({"status":"fail","errorMessage":"not done"})"};
    }
  };
  const HttpResponse answer = answering([&] { return found->second(request); });
  if (answer.backgroundWork) {
    const bool isTaken = backgroundQueue.Add(request.clientAddress, answer.backgroundWork,
                                             [reply, answering, then = answer.makeResponse](std::future<void> done) {
                                               reply(answering([&] {
                                                 done.get();
                                                 return then();
                                               }));
                                             });
    if (!isTaken) reply({503, R"({"status":"fail","errorMessage":"too many at once"})"});
    return;
  }
  const char* kind = request.path == "/config" ? "config" : request.path.starts_with("/webgl/") ? "bundle" : nullptr;
  if (auto slow = kind ? injectedFaults.Take(kind, "", "slow") : std::nullopt) {
    RunAfter(slow->seconds, [reply, answer] { reply(answer); });
  } else {
    reply(answer);
  }
}

std::optional<int64_t> Server::BearerAccount(const HttpRequest& request) const {
  const std::string bearer = "Bearer ", token = request.Header("Authorization");
  if (!token.starts_with(bearer)) return {};
  return accounts.AuthenticateToken(token.substr(bearer.size()), Accounts::TokenKind::WebApi);
}

}  // namespace plazio
