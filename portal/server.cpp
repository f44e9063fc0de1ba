#include "portal/server.h"

#include <lz4.h>

#include <boost/json/serialize.hpp>

#include "portal/rooms.h"
#include "protocol/send_mode.h"

namespace plazio {

namespace {

// Both limit the real time without any data from a client. Clients ping every 4 s.
constexpr double connectionTimeoutSeconds = 15;
constexpr double maxSecondsBetweenPings = 6;

constexpr double disconnectedSessionTimeoutSeconds = 300;

// Returns seconds of real time, which tests can't skip. Data on sockets also needs real time.
double SteadyClockSeconds() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

double ReadClockSeconds(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

// Returns whether base.proto defines the message, such as Ping, LoginReq or JoinRoomReq.
bool IsBaseProtocolMessage(std::string_view name) {
  return Base::Header::descriptor()->file()->FindMessageTypeByName(std::string(name));
}

void TrimOldLines(std::vector<std::string>& lines, size_t maxLines) {
  if (lines.size() > maxLines) lines.erase(lines.begin(), lines.begin() + static_cast<std::ptrdiff_t>(maxLines / 2));
}

// The server compresses a message only if a test asks for that with Portal::CompressNextMessage.
void CompressBody(Base::Header& header, std::string& body) {
  const int size = static_cast<int>(body.size());
  std::string compressed(LZ4_compressBound(size), '\0');
  compressed.resize(LZ4_compress_default(body.data(), compressed.data(), size, static_cast<int>(compressed.size())));
  header.set_uncompress_size(size);
  body = std::move(compressed);
}

}  // namespace

double MachineSuspendedSeconds() { return ReadClockSeconds(CLOCK_BOOTTIME) - ReadClockSeconds(CLOCK_MONOTONIC); }

Server::Server(PortalOptions portalOptions)
    : options(std::move(portalOptions)),
      database(options.databaseFile),
      sockets(options.gamePort, options.httpPort),
      accounts(database, [this](int64_t account) { return rooms->IsInHand(account); }),
      secureRandom(options.randomSeed),
      botRandom(options.randomSeed ? *options.randomSeed : std::random_device()()),
      startedAt_(Now()),
      suspendedSecondsAtStart_(options.machineSuspendedSeconds()) {
  sockets.onConnectionOpened = [this](SocketServer::ConnectionId connectionId) {
    connections_[connectionId].id = connectionId;
    connections_[connectionId].lastReceivedAt = SteadyClockSeconds();
  };
  sockets.onBytesReceived = [this](SocketServer::ConnectionId connectionId, std::string_view bytes) {
    HandleReceivedBytes(connectionId, bytes);
  };
  sockets.onConnectionClosed = [this](SocketServer::ConnectionId connectionId) {
    // Tests can simulate a network that fails silently.
    const bool staysUnnoticed = simulatedFaults.unnoticedDisconnects.Take().has_value();
    if (!staysUnnoticed) RemoveConnection(connectionId);
  };
  sockets.onHttpRequest = [this](const HttpRequest& request, const SocketServer::SendHttpResponse& send) {
    HandleHttpRequest(request, send);
  };
  rooms = std::make_unique<Rooms>(*this);
  for (auto registerService : ServiceRegistration::RegisteredServices()) registerService(*this);
}
Server::~Server() = default;

std::vector<void (*)(Server&)>& ServiceRegistration::RegisteredServices() {
  static std::vector<void (*)(Server&)> functions;
  return functions;
}

double Server::Now() const {
  return std::chrono::duration<double>(options.clock().time_since_epoch()).count() + testState.skippedSeconds;
}

int64_t Server::UnixTime() const {
  return options.startUnixTime + static_cast<int64_t>(Now() - startedAt_) +
         std::lround(options.machineSuspendedSeconds() - suspendedSecondsAtStart_);
}

// Runs the action and logs its exceptions, so that an exception ends one request or one timer, but never the server.
template <class Action> void Server::RunAndLogErrors(Action action) {
  try {
    action();
  } catch (const std::exception& error) {
    LogError(error.what());
  }
}

void Server::Poll() {
  sockets.acceptsGameConnections = Now() >= testState.refuseConnectionsUntil;
  sockets.Poll();
  RunDueTimers();
  std::vector<SocketServer::ConnectionId> timedOut;
  for (auto& [connectionId, connection] : connections_) {
    if (SteadyClockSeconds() - connection.lastReceivedAt > connectionTimeoutSeconds) timedOut.push_back(connectionId);
  }
  for (SocketServer::ConnectionId connectionId : timedOut) {
    CloseAfterSending(connectionId);
    // If the client no longer receives data, onConnectionClosed is called much later.
    RemoveConnection(connectionId);
  }
  std::erase_if(sessions, [&](auto& entry) {
    const Session& session = entry.second;
    const bool isSeated = session.location.IsAtTable();  // a hand may last longer than the timeout
    return !session.connectionId && !isSeated &&
           Now() - session.reconnectTimeoutStartedAt > disconnectedSessionTimeoutSeconds;
  });
}

void Server::RunDueTimers() {
  while (!timers_.empty() && timers_.begin()->first <= Now()) {
    const auto action = std::move(timers_.begin()->second);
    timers_.erase(timers_.begin());
    RunAndLogErrors(action);
  }
}

void Server::LogError(const std::string& message) {
  TrimOldLines(testState.errors, 1000);
  testState.errors.push_back(message);
  if (options.log) options.log("error: " + message);
}

Session* Server::FindSession(int64_t account) {
  auto found = sessions.find(account);
  return found == sessions.end() ? nullptr : &found->second;
}
Connection* Server::FindConnection(SocketServer::ConnectionId connectionId) {
  auto found = connections_.find(connectionId);
  return found == connections_.end() ? nullptr : &found->second;
}
void Server::CloseSignedOutConnections(int64_t account) {
  for (const auto& [connectionId, connection] : connections_) {
    if (connection.authenticatedAccount == account && !accounts.IsTokenDigestValid(connection.tokenDigest))
      CloseAfterSending(connectionId);
  }
}
bool Server::HasMissedPing(SocketServer::ConnectionId connectionId) {
  Connection* connection = FindConnection(connectionId);
  return !connection || SteadyClockSeconds() - connection->lastReceivedAt > maxSecondsBetweenPings;
}

// ---- received messages ---------------------------------------------------------------------------
void Server::HandleReceivedBytes(SocketServer::ConnectionId connectionId, std::string_view bytes) {
  Connection* connection = FindConnection(connectionId);
  if (!connection) return;
  connection->parser.Receive(bytes);
  NexlowPacket frame;
  try {
    while (connection && connection->parser.GetMessage(frame)) {
      if (frame.packet.unCompressSize) throw FrameError("a compressed body");  // only the server compresses
      const std::string& name = frame.header.msg_name();
      const bool usesSequenceNumber =
          options.echoesUnneededSequenceNumbers || IsQueuedByDefault(name) || IsBaseProtocolMessage(name);
      if (!usesSequenceNumber) frame.header.clear_seq();  // then the reply has none either
      // Slows down a client that sends too fast, because its messages reach other players.
      if (options.limitsRequestRate) {
        const double now = SteadyClockSeconds(), pauseSeconds = connection->messageLimit.SecondsUntilAllowed(now);
        connection->messageLimit.Record(now);
        if (pauseSeconds > 0) sockets.PauseReading(connectionId, pauseSeconds);
      }
      DispatchToHandler(*connection, frame);
      // Due timers run before the next message. Otherwise a player could prevent hands from starting by getting ready
      // and leaving in the same packet.
      RunDueTimers();
      // If the handler or a timer has closed the connection, its remaining messages are dropped.
      connection = sockets.IsOpen(connectionId) ? FindConnection(connectionId) : nullptr;
    }
    if (connection && connection->authenticatedAccount) connection->lastReceivedAt = SteadyClockSeconds();
  } catch (const std::exception& error) {
    LogError(std::string("connection closed: ") + error.what());
    CloseAfterSending(connectionId);
  }
}

bool Server::HasAccess(const Connection& connection, Needs needs) {
  if (needs == Needs::Nothing) return true;
  if (!connection.authenticatedAccount) return false;
  if (needs == Needs::Authentication) return true;
  Session* session = FindSession(connection.authenticatedAccount);
  if (!session || session->connectionId != connection.id) return false;  // not logged in on this connection
  return needs == Needs::Login || !accounts.Find(connection.authenticatedAccount)->nickname.empty();
}

void Server::DispatchToHandler(Connection& connection, const NexlowPacket& frame) {
  const std::string& name = frame.header.msg_name();
  TrimOldLines(testState.messageTrace, 10000);
  testState.messageTrace.push_back("> " + name + ' ' + std::to_string(frame.header.seq()));
  if (Now() < testState.unresponsiveUntil) return;

  auto handler = messageHandlers_.find(name);
  if (!connection.authenticatedAccount && name != "Ping" && name != "AuthenticationReq") {
    throw FrameError(name + " before the authentication");
  }
  HandleRequest(connection, frame.header, [&](Call& call) {
    if (auto reply = simulatedFaults.repliesWithoutHandling.Take(name)) return call.Reply(**reply);
    const bool isForTable = handler == messageHandlers_.end();
    if (!HasAccess(connection, isForTable ? Needs::Nickname : handler->second.needs)) {
      LogError(name + " is not offered here");
    } else if (isForTable) {
      rooms->PassMessageToTable(call, frame.packet.buf);
    } else {
      handler->second.handle(call, frame.packet.buf);
    }
  });
}

Server::OutgoingMessage Server::MakeErrorReply(Base::Header requestHeader) {
  requestHeader.clear_timeout();
  const std::string requestName = requestHeader.msg_name();
  if (!IsBaseProtocolMessage(requestName) || !requestName.ends_with("Req")) {
    requestHeader.set_msg_name("NotOffered");
    return {requestHeader, "", MessageKind::Reply};
  }
  requestHeader.set_msg_name(requestName.substr(0, requestName.size() - 3) + "Res");
  Base::LoginRes error;  // all replies in base.proto have the same field for the result
  error.set_result_code(Base::ERROR);
  return {requestHeader, error.SerializeAsString(), MessageKind::Reply};
}

void Server::HandleRequest(Connection& connection, const Base::Header& header,
                           const std::function<void(Call&)>& handler) {
  Call call(*this, connection, header);
  currentConnectionId_ = connection.id;
  RunAndLogErrors([&] { handler(call); });
  currentConnectionId_ = 0;
  // The client waits for a reply before it sends its next request.
  if (header.seq() && !call.hasReply) queuedMessages_.push_back(MakeErrorReply(header));
  std::vector<OutgoingMessage> messages = std::exchange(queuedMessages_, {});
  SendMessages(connection.id, std::move(messages), header.msg_name());
}

// ---- sent messages -------------------------------------------------------------------------------
void Call::Reply(const Message& message, Base::ErrorCode error) {
  if (hasReply && header.seq()) throw std::logic_error(header.msg_name() + " has two replies");
  hasReply = true;
  Base::Header reply;
  reply.set_seq(header.seq());
  reply.set_error_code(error);
  const std::string& name = WireName(message);
  // The client passes replies with a service to its UserAgent, and all others to its SessionAgent.
  const bool isForSessionAgent = name == "AuthenticationRes" || name == "Pong";
  if (!isForSessionAgent) {
    reply.set_service(header.service());
    reply.set_subid(header.subid());
  }
  server.QueueMessage(connection, reply, message, Server::MessageKind::Reply);
}

bool Call::TryRunInBackground(std::function<void()> work, std::function<void(Call&)> onDone) {
  auto reply = [&server = server, connectionId = connection.id, account = connection.authenticatedAccount,
                header = header, onDone = std::move(onDone)](std::future<void> done) {
    Connection* connection = server.FindConnection(connectionId);
    const Session* session = server.FindSession(account);
    if (!connection || !session || session->connectionId != connectionId) return;
    server.HandleRequest(*connection, header, [&](Call& call) {
      done.get();  // rethrows an exception of the work
      onDone(call);
    });
  };
  const bool isAccepted =
      server.backgroundQueue.TryAdd(server.sockets.AddressOf(connection.id), std::move(work), std::move(reply));
  if (isAccepted) hasReply = true;  // `onDone` will reply
  return isAccepted;
}

Session& Call::session() const { return server.sessions.at(connection.authenticatedAccount); }

void Server::Push(Connection& connection, const Message& message) {
  Base::Header header;
  header.set_service(connection.appId);
  header.set_subid(connection.subIdForPushes);
  QueueMessage(connection, header, message, MessageKind::Push);
}

void Server::Push(int64_t account, const Message& message) {
  Session* session = FindSession(account);
  Connection* connection = session ? FindConnection(session->connectionId) : nullptr;
  if (connection) Push(*connection, message);
}

void Server::QueueMessage(Connection& connection, Base::Header header, const Message& message, MessageKind kind) {
  header.set_msg_name(WireName(message));
  OutgoingMessage outgoing{header, message.SerializeAsString(), kind};
  if (!outgoing.body.empty() && !IsBaseProtocolMessage(header.msg_name()) &&
      simulatedFaults.compressedMessages.Take(header.msg_name()))
    CompressBody(outgoing.header, outgoing.body);
  if (connection.id == currentConnectionId_) {
    queuedMessages_.push_back(std::move(outgoing));
  } else {
    SendMessages(connection.id, {std::move(outgoing)}, /*requestNameForFaults=*/"");
  }
}

Server::OutgoingMessage Server::JoinIntoBatch(const std::vector<OutgoingMessage>& messages, Base::Header header) {
  Base::MultiMessage batch;
  for (const OutgoingMessage& message : messages) {
    Base::Payload& entry = message.kind == MessageKind::Reply ? *batch.mutable_reply() : *batch.add_payload();
    entry.set_command(message.header.msg_name());
    entry.set_data(message.body);
  }
  header.set_msg_name(WireName(batch));
  return {header, batch.SerializeAsString(), MessageKind::Reply};
}

// Sends the reply and the other messages that one request caused, or a single message without a request. Most of the
// simulated faults happen here.
void Server::SendMessages(SocketServer::ConnectionId connectionId, std::vector<OutgoingMessage> messages,
                          const std::string& requestNameForFaults) {
  if (Now() < testState.unresponsiveUntil) return;
  const auto reply = std::ranges::find(messages, MessageKind::Reply, &OutgoingMessage::kind);
  if (messages.size() > 1 && reply != messages.end() &&
      simulatedFaults.repliesJoinedWithPushes.Take(requestNameForFaults)) {
    messages = {JoinIntoBatch(messages, reply->header)};
  }
  for (const OutgoingMessage& message : messages) {
    const std::string& name = message.header.msg_name();
    testState.messageTrace.push_back("< " + name + ' ' + std::to_string(message.header.seq()));
    std::string bytes;
    try {
      bytes = EncodeFrame(message.header, message.body);
    } catch (const std::length_error&) {
      // The header repeats the client's service and subid, which are too long.
      LogError("connection closed: a header too long");
      return CloseAfterSending(connectionId);
    }
    if (auto moment = simulatedFaults.connectionDrops.Take(name)) {
      if (*moment == DropMoment::WhileSending) SendBytes(connectionId, bytes.substr(0, bytes.size() / 2));
      if (*moment == DropMoment::AfterSending) SendBytes(connectionId, bytes);
      return CloseAfterSending(connectionId);
    }
    if (auto delaySeconds = simulatedFaults.messageDelays.Take(name)) {
      RunAfter(*delaySeconds, [this, connectionId, bytes] { SendBytes(connectionId, bytes); });
    } else {
      SendBytes(connectionId, bytes);
    }
  }
}

void Server::SendBytes(SocketServer::ConnectionId connectionId, const std::string& bytes) {
  const auto bytesInPart = simulatedFaults.splitMessages.Take();
  const size_t partSize = bytesInPart ? std::max(*bytesInPart, 1) : bytes.size();
  for (size_t at = 0; at < bytes.size(); at += partSize) sockets.Send(connectionId, bytes.substr(at, partSize));
}

void Server::RemoveConnection(SocketServer::ConnectionId connectionId) {
  connections_.erase(connectionId);
  for (auto& [account, session] : sessions) {
    if (session.connectionId == connectionId) MarkSessionDisconnected(session);
  }
}

void Server::MarkSessionDisconnected(Session& session) {
  session.connectionId = 0;
  session.reconnectTimeoutStartedAt = Now();
  for (auto& callback : onSessionDisconnected) RunAndLogErrors([&] { callback(session); });
}

// ---- HTTP ----------------------------------------------------------------------------------------
HttpResponse JsonResponse(const boost::json::object& body) { return {200, serialize(body)}; }

void Server::HandleHttpRequest(const HttpRequest& request, const SocketServer::SendHttpResponse& send) {
  auto found = httpHandlersByMethodAndPath_.find(request.method + ' ' + request.path);
  if (found == httpHandlersByMethodAndPath_.end())
    return send({404, R"({"status":"fail","errorMessage":"not offered"})"});
  const auto responseOrError = [](const std::function<HttpResponse()>& makeResponse) -> HttpResponse {
    try {
      return makeResponse();
    } catch (const std::exception&) {
      // The usual cause is an unreadable body. The exception is not logged, because it may contain private data.
      return {400, R"({"status":"fail","errorMessage":"not done"})"};
    }
  };
  const HttpResponse response = responseOrError([&] { return found->second(request); });
  if (response.backgroundWork) {
    auto onDone = [send, responseOrError, makeResponse = response.makeResponseAfterWork](std::future<void> done) {
      send(responseOrError([&] {
        done.get();  // rethrows an exception of the work
        return makeResponse();
      }));
    };
    const bool isAccepted = backgroundQueue.TryAdd(request.clientAddress, response.backgroundWork, std::move(onDone));
    if (!isAccepted) send({503, R"({"status":"fail","errorMessage":"too many at once"})"});
    return;
  }
  std::optional<double> delaySeconds;
  if (request.path == "/config") delaySeconds = simulatedFaults.configurationDelays.Take();
  const bool isDownload = request.path.starts_with("/webgl/");  // see game_packages.cpp
  if (isDownload) delaySeconds = simulatedFaults.downloadDelays.Take();
  if (delaySeconds) {
    RunAfter(*delaySeconds, [send, response] { send(response); });
  } else {
    send(response);
  }
}

std::optional<int64_t> Server::AuthenticateBearerToken(const HttpRequest& request) {
  const std::string prefix = "Bearer ", authorization = request.Header("Authorization");
  if (!authorization.starts_with(prefix)) return {};
  return accounts.Authenticate(authorization.substr(prefix.size()), Accounts::TokenKind::WebApi);
}

}  // namespace plazio
