// For tests: a client that records its callbacks as text, and a server whose messages the test sends itself.
#pragma once
#include <poll.h>

#include <gmock/gmock.h>
#include <lz4.h>

#include <boost/asio/buffer.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <boost/describe/enum_to_string.hpp>
#include <sstream>

#include "net/connector.h"

namespace plazio {

using namespace std::chrono_literals;

// Returns an entry of a payload or batch.
inline Base::Payload MakeEntry(const std::string& command, const std::string& data = "", int priority = 0) {
  Base::Payload entry;
  entry.set_command(command);
  entry.set_data(data);
  entry.set_priority(priority);
  return entry;
}

// Returns an LZ4 block, as in the body of a compressed frame.
inline std::string Compress(const std::string& plain) {
  const int plainSize = static_cast<int>(plain.size()), maxCompressedSize = LZ4_compressBound(plainSize);
  std::string compressed(maxCompressedSize, '\0');
  compressed.resize(LZ4_compress_default(plain.data(), compressed.data(), plainSize, maxCompressedSize));
  return compressed;
}

// Serves one connection at a time. Each call blocks until it is done. The client sends queued requests only in Update,
// so call Update before Read.
class FakeServer {
 public:
  int Port() const { return acceptor_.local_endpoint().port(); }
  void Accept() {
    socket_ = acceptor_.accept();
    socket_.set_option(boost::asio::ip::tcp::no_delay(true));
    parser_ = PacketParser();
  }
  // The client sees a closed connection. The server can still read.
  void HalfCloseConnection() { socket_.shutdown(boost::asio::socket_base::shutdown_send); }

  void Write(const std::string& bytes) { boost::asio::write(socket_, boost::asio::buffer(bytes)); }
  // With the default header, the message goes to the session.
  void Write(const Message& message, Base::Header header = {}) {
    header.set_msg_name(WireName(message));
    Write(EncodeFrame(header, message.SerializeAsString()));
  }
  // Returns the header of a message to the client's user. With a service other than "serv", the message goes to the
  // session.
  static Base::Header MakeHeader(const std::string& service = "serv") {
    Base::Header header;
    header.set_service(service);
    header.set_subid("id");
    return header;
  }
  // Sends a message that is no reply. `service` chooses the receiver, as in MakeHeader.
  void Push(const Message& message, const std::string& service = "serv") { Write(message, MakeHeader(service)); }
  // Sends the message as the reply to the request that Read returned last.
  void Reply(const Message& message) {
    Base::Header header = lastFrame_.header;
    header.clear_timeout();
    Write(message, header);
  }

  // Waits for the client's next message. Throws if none arrives in time.
  const NexlowPacket& Read() {
    char bytes[4096];
    while (!parser_.GetMessage(lastFrame_)) {
      constexpr int timeoutMs = 30'000;
      pollfd ready{socket_.native_handle(), POLLIN, 0};
      if (poll(&ready, /*count=*/1, timeoutMs) <= 0) throw std::runtime_error("the client has sent nothing");
      parser_.Receive({bytes, socket_.read_some(boost::asio::buffer(bytes))});
    }
    return lastFrame_;
  }
  template <class M> M Read() {
    const Packet& packet = Read().packet;
    EXPECT_EQ(packet.command, WireName<M>());
    return Parse<M>(packet.buf);
  }

 private:
  boost::asio::io_context syncIo_;
  boost::asio::ip::tcp::acceptor acceptor_{syncIo_, {boost::asio::ip::address_v4::loopback(), 0}};
  boost::asio::ip::tcp::socket socket_{syncIo_};
  PacketParser parser_;
  NexlowPacket lastFrame_;
};

// Records each callback as a string with its name and arguments. "leave ok 7 {}" means: leaving succeeded, room id "7",
// an empty payload. In "leave failed - {}", the room id is empty.
class RecordingClient : public Connector {
 public:
  RecordingClient() {
    clock = [this] { return now; };
    logger.Add([this](LogLevel, const std::string& text) { warningsAndErrors.push_back(text); });
    messageNameLogger.Add([this](Direction direction, const std::string& name) {
      sentAndReceivedNames.push_back((direction == Direction::Sent ? "> " : "< ") + name);
    });
    Init();
    session = GetSession();
    user = CreateUser("serv", "id");
    RecordEventsOf("connect", session->onConnectListeners);
    RecordEventsOf("auth", session->onAuthenticationListeners);
    RecordEventsOf("channel list", session->onChannelListListeners);
    RecordEventsOf("channel info", session->onChannelInfoListeners);
    RecordEventsOf("disconnect", session->onDisconnectListeners);
    RecordEventsOf("session error", session->onErrorCommandListeners);
    RecordEventsOf("session error", session->onErrorCustomCommandListeners);
    RecordEventsOf("login", user->onLoginListeners);
    RecordEventsOf("relogin", user->onReloginListeners);
    RecordEventsOf("logout", user->onLogoutListeners);
    RecordEventsOf("force logout", user->onForceLogoutListeners);
    RecordEventsOf("auto join", user->onAutoJoinRoomListeners);
    RecordEventsOf("create", user->onCreateRoomListeners);
    RecordEventsOf("join", user->onJoinRoomListeners);
    RecordEventsOf("named join", user->onNamedRoomJoinListeners);
    RecordEventsOf("leave", user->onLeaveRoomListeners);
    RecordEventsOf("force leave", user->onForceLeaveRoomListeners);
    RecordEventsOf("move", user->onMoveChannelListeners);
    RecordEventsOf("snapshot", user->onSnapshotListeners);
    RecordEventsOf("error", user->onErrorCommandListeners);
    RecordEventsOf("error", user->onErrorCustomCommandListeners);
  }

  void Connect(FakeServer& server) {
    session->Connect("127.0.0.1", server.Port());
    server.Accept();
    ExpectNextEvents({"connect ok"});
  }
  // Connects and authenticates, then reads the client's ping. Advances `now` by a minute first, so that a ping is also
  // due after a reconnect.
  void Authenticate(FakeServer& server) {
    now += 1min;
    Connect(server);
    session->Authenticate("device", "42", "token");
    Update();
    server.Read<Base::AuthenticationReq>();
    Base::AuthenticationRes reply;
    reply.set_account_id("42");
    server.Reply(reply);
    ExpectNextEvents({"auth ok {}"});
    server.Read<Base::Ping>();
  }
  void LogIn(FakeServer& server) {
    Authenticate(server);
    user->Login({}, /*channelId=*/"", /*lobbyId=*/"");
    Update();
    server.Read<Base::LoginReq>();
    server.Reply(Base::LoginRes());
    ExpectNextEvents({"login LOGIN_SUCCESS - - {}"});
  }

  // Calls Update until there are as many events as expected, but at most for 10 s. If `expected` is empty, does not
  // call Update. Then compares the events and clears the list.
  void ExpectNextEvents(const std::vector<std::string>& expected) {
    const auto limit = Clock::now() + 10s;
    while (events.size() < expected.size() && Clock::now() < limit) Update();
    EXPECT_EQ(events, expected);
    events.clear();
  }
  template <class... Parts> void RecordEvent(const Parts&... parts) {
    std::ostringstream text;
    ((text << ' ' << parts), ...);
    events.push_back(text.str().substr(1));
  }

  Clock::time_point now{};  // the client's clock
  SessionAgent* session = nullptr;
  UserAgent* user = nullptr;
  std::vector<std::string> events;
  std::vector<std::string> warningsAndErrors;     // the library's warnings and errors
  std::vector<std::string> sentAndReceivedNames;  // the user's messages: "> name" if sent, "< name" if received

 private:
  template <class Agent, class... Args> void RecordEventsOf(const char* name, Event<Agent&, Args...>& listeners) {
    listeners.Add([this, name](Agent&, Args... args) { RecordEvent(name, Text(args)...); });
  }
  static std::string Text(const std::string& text) { return text.empty() ? "-" : text; }
  // Returns each packet as "name:body", all in one pair of braces.
  static std::string Text(const Payload& payload) {
    std::string text = "{";
    for (const Packet& packet : payload.Values()) text += packet.command + ":" + packet.buf;
    return text + "}";
  }
  // Returns the items in brackets, without separators.
  template <class T> static std::string Text(const std::vector<T>& list) {
    std::string text = "[";
    for (const T& item : list) text += Text(item);
    return text + "]";
  }
  static std::string Text(bool isSuccess) { return isSuccess ? "ok" : "failed"; }
  static std::string Text(LoginResultType result) { return Base::ResultCodeLogin_Name(static_cast<int>(result)); }
  static std::string Text(AutoJoinRoomResultType result) {
    return Base::AutoJoinResultType_Name(static_cast<int>(result));
  }
  template <class Enum> static std::string Text(Enum value) {
    return boost::describe::enum_to_string(value, /*ifUnnamed=*/"");
  }
};

}  // namespace plazio
