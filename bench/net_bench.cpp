// Compares net/, the library that talks to the game server, with a client that uses only Asio and protobuf.
//
// Each client connects to a server in this process. The server replies to "AuthenticationReq" with one message, and to
// "Ping" with a stream of messages. A frame is one message as it is sent, with its header (see net/frame.h).
#include <benchmark/benchmark.h>

#include <boost/asio/buffer.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <thread>

#include "bench/allocations.h"
#include "net/connector.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {
namespace {

namespace asio = boost::asio;
using asio::ip::tcp;

constexpr int framesPerStream = 10'000;

tcp::socket AcceptClient(tcp::acceptor& acceptor) {
  tcp::socket socket = acceptor.accept();
  socket.set_option(tcp::no_delay(true));
  return socket;
}

// Serves one client in a thread of its own. Replies to "Ping" by sending `streamed` framesPerStream times.
class Server {
 public:
  explicit Server(const Message& streamed) {
    const std::string frame = EncodeFrame(NexlowPacket(streamed).header, streamed.SerializeAsString());
    for (int i = 0; i < framesPerStream; ++i) stream_ += frame;
    thread_ = std::thread([this] { ServeOneClient(); });
  }
  ~Server() { thread_.join(); }  // The thread ends when the client disconnects.

  tcp::endpoint Endpoint() const { return acceptor_.local_endpoint(); }

 private:
  void ServeOneClient() {
    tcp::socket socket = AcceptClient(acceptor_);
    PacketParser parser;
    NexlowPacket frame;
    char bytes[4096];
    boost::system::error_code error;
    while (true) {
      const size_t size = socket.read_some(asio::buffer(bytes), error);
      if (error) return;
      parser.Receive({bytes, size});
      while (parser.GetMessage(frame)) {
        if (frame.packet.command == "Ping") {
          asio::write(socket, asio::buffer(stream_), error);
        } else {
          Base::Header header;
          header.set_msg_name("AuthenticationRes");
          header.set_seq(frame.header.seq());
          asio::write(socket, asio::buffer(EncodeFrame(header, /*body=*/"")), error);
        }
      }
    }
  }

  asio::io_context syncIo_;
  tcp::acceptor acceptor_{syncIo_, {asio::ip::address_v4::loopback(), 0}};
  std::string stream_;
  std::thread thread_;
};

struct ConnectorClient {
  explicit ConnectorClient(const Server& server) {
    connector.pingInterval = 0;  // The library sends no pings of its own.
    connector.Init();
    session = connector.GetSession();
    session->onAuthenticationListeners.Add([this](SessionAgent&, bool, const Payload&) { ++authenticationReplies; });
    session->Connect("127.0.0.1", server.Endpoint().port());
    while (!connector.IsConnected()) connector.Update();
    RoundTrip();  // Authenticates the client. Before that, the library refuses to send a "Ping".
  }
  void RoundTrip() {
    const int repliesBefore = authenticationReplies;
    session->Request(Base::AuthenticationReq());
    while (authenticationReplies == repliesBefore) connector.Update();
  }
  // Sends a "Ping" and waits until all messages of the stream are handled. They must have the type M.
  template <class M> void ReceiveStream() {
    int missingMessages = framesPerStream;
    const engine::ScopedSubscription subscription =
        session->AddListener<M>([&missingMessages](SessionAgent&, const M& message) {
          benchmark::DoNotOptimize(message.ByteSizeLong());
          --missingMessages;
        });
    session->Send(Base::Ping());
    while (missingMessages > 0) connector.Update();
  }

  Connector connector;
  SessionAgent* session;
  int authenticationReplies = 0;
};

// The same client without the library.
class MinimalClient {
 public:
  explicit MinimalClient(const Server& server) : socket_(syncIo_) {
    socket_.connect(server.Endpoint());
    socket_.set_option(tcp::no_delay(true));
    AddHandler<Base::AuthenticationRes>();
  }
  void RoundTrip() {
    ++lastRequestSeq_;
    SendEmptyMessage("AuthenticationReq", lastRequestSeq_);
    ReceiveMessages(1);
  }
  template <class M> void ReceiveStream() {
    AddHandler<M>();
    SendEmptyMessage("Ping", /*seq=*/0);
    ReceiveMessages(framesPerStream);
  }

 private:
  void SendEmptyMessage(const std::string& name, int seq) {
    Base::Header header;
    header.set_msg_name(name);
    header.set_seq(seq);
    std::string frame(1, static_cast<char>(header.ByteSizeLong()));  // begins with the header's size in one byte
    header.AppendToString(&frame);
    asio::write(socket_, asio::buffer(frame));
  }
  // Adds a handler that only parses the message, like the listener in ConnectorClient::ReceiveStream.
  template <class M> void AddHandler() {
    handlers_[M::descriptor()->name()] = [](const char* body, int size) {
      M message;
      message.ParseFromArray(body, size);
      benchmark::DoNotOptimize(message.ByteSizeLong());
    };
  }
  // Waits for this number of messages and calls each message's handler.
  void ReceiveMessages(int count) {
    size_t size = 0;
    while (count > 0) {
      size += socket_.read_some(asio::buffer(buffer_.data() + size, buffer_.size() - size));
      size_t frameStart = 0;
      while (frameStart < size) {  // a frame: the header's size in one byte, the header, and the body
        const size_t bodyStart = frameStart + 1 + static_cast<unsigned char>(buffer_[frameStart]);
        if (bodyStart > size) break;
        receivedHeader_.ParseFromArray(buffer_.data() + frameStart + 1, static_cast<int>(bodyStart - frameStart - 1));
        if (bodyStart + receivedHeader_.body_size() > size) break;
        handlers_.at(receivedHeader_.msg_name())(buffer_.data() + bodyStart, receivedHeader_.body_size());
        frameStart = bodyStart + receivedHeader_.body_size();
        --count;
      }
      size -= frameStart;
      std::memmove(buffer_.data(), buffer_.data() + frameStart, size);
    }
  }

  asio::io_context syncIo_;
  tcp::socket socket_;
  std::vector<char> buffer_ = std::vector<char>(1 << 16);
  Base::Header receivedHeader_;
  std::unordered_map<std::string, std::function<void(const char*, int)>> handlers_;
  int lastRequestSeq_ = 0;
};

Tienlen::TurnResultToC MakeTurnResult() {
  Tienlen::TurnResultToC turn;
  turn.set_turn_seat_index(2);
  for (int card : {3, 16, 29}) turn.add_throw_cards(card);
  turn.set_mission_completer(-1);  // nobody
  return turn;
}

Common::RoomListToC MakeRoomList() {
  Common::RoomListToC list;
  for (int i = 0; i < 20; ++i) {
    Common::ChannelRoomInfo& room = *list.add_channel_room_infos();
    room.set_room_id("TIENLEN:FREE-1:" + std::to_string(i));
    room.set_room_no(i);
    room.set_max_player_count(4);
    room.set_seed_money(500);
    for (const char* name : {"Minh", "Lan", "Tuấn"}) {
      Common::ChannelRoomPlayerInfo& player = *room.add_room_user_info();
      player.set_nickname(name);
      player.set_game_money(1'000'000);
      player.set_level(3);
    }
  }
  return list;
}

template <class Client> void RoundTrip(benchmark::State& state) {
  Server server(MakeTurnResult());  // This message is not sent here, because the clients send no "Ping".
  Client client(server);
  for (auto _ : state) client.RoundTrip();
}
BENCHMARK(RoundTrip<MinimalClient>)->UseRealTime();
BENCHMARK(RoundTrip<ConnectorClient>)->UseRealTime();

template <class Client, auto Make> void StreamedFrames(benchmark::State& state) {
  const auto message = Make();
  Server server(message);
  Client client(server);
  const size_t allocationsBefore = allocations;
  for (auto _ : state) client.template ReceiveStream<std::remove_const_t<decltype(message)>>();
  const auto frames = state.iterations() * framesPerStream;
  state.SetItemsProcessed(frames);
  state.counters["allocations"] = static_cast<double>(allocations - allocationsBefore) / static_cast<double>(frames);
}
BENCHMARK(StreamedFrames<MinimalClient, MakeTurnResult>)->UseRealTime();
BENCHMARK(StreamedFrames<ConnectorClient, MakeTurnResult>)->UseRealTime();
BENCHMARK(StreamedFrames<MinimalClient, MakeRoomList>)->UseRealTime();
BENCHMARK(StreamedFrames<ConnectorClient, MakeRoomList>)->UseRealTime();

}  // namespace
}  // namespace plazio
