// Compares the game-server library with the same work done with Asio and protobuf alone.
//
// Both clients use the same server over loopback. It replies to "AuthenticationReq", and to "Ping" with a whole stream.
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

constexpr int streamFrames = 10'000;

tcp::socket AcceptClient(tcp::acceptor& acceptor) {
  tcp::socket socket = acceptor.accept();
  socket.set_option(tcp::no_delay(true));
  return socket;
}

class Server {
 public:
  explicit Server(const Message& streamed) {
    const std::string frame = EncodeFrame(NexlowPacket(streamed).header, streamed.SerializeAsString());
    for (int i = 0; i < streamFrames; ++i) stream_ += frame;
    thread_ = std::thread([this] { Serve(); });
  }
  ~Server() { thread_.join(); }  // the client has disconnected by then

  tcp::endpoint Endpoint() const { return acceptor_.local_endpoint(); }

 private:
  void Serve() {
    tcp::socket socket = AcceptClient(acceptor_);
    PacketParser parser;
    NexlowPacket frame;
    char bytes[4096];
    boost::system::error_code end;
    for (;;) {
      const size_t size = socket.read_some(asio::buffer(bytes), end);
      if (end) return;
      parser.Receive({bytes, size});
      while (parser.GetMessage(frame)) {
        if (frame.packet.command == "Ping") {
          asio::write(socket, asio::buffer(stream_), end);
        } else {
          Base::Header header;
          header.set_msg_name("AuthenticationRes");
          header.set_seq(frame.header.seq());
          asio::write(socket, asio::buffer(EncodeFrame(header, "")), end);
        }
      }
    }
  }

  asio::io_context io_;
  tcp::acceptor acceptor_{io_, {asio::ip::address_v4::loopback(), 0}};
  std::string stream_;
  std::thread thread_;
};

struct LibraryClient {
  explicit LibraryClient(const Server& server) {
    connector.pingInterval = 0;
    connector.Init();
    session = connector.GetSession();
    session->onAuthenticationListeners.Add([this](SessionAgent&, bool, const Payload&) { ++replies; });
    session->Connect("127.0.0.1", server.Endpoint().port());
    while (!connector.IsConnected()) connector.Update();
    RoundTrip();
  }
  void RoundTrip() {
    session->Request(Base::AuthenticationReq());
    for (const int before = replies; replies == before;) connector.Update();
  }
  template <class M> void Stream() {
    int left = streamFrames;
    const Subscription hearing = session->AddListener<M>([&left](SessionAgent&, const M& message) {
      benchmark::DoNotOptimize(message.ByteSizeLong());
      --left;
    });
    session->Send(Base::Ping());
    while (left > 0) connector.Update();
    hearing.end();
  }

  Connector connector;
  SessionAgent* session;
  int replies = 0;
};

// The same client without the library, written for this benchmark only.
class MinimalClient {
 public:
  explicit MinimalClient(const Server& server) : socket_(io_) {
    socket_.connect(server.Endpoint());
    socket_.set_option(tcp::no_delay(true));
    Handle<Base::AuthenticationRes>();
  }
  void RoundTrip() {
    Write("AuthenticationReq", ++seq_);
    Read(1);
  }
  template <class M> void Stream() {
    Handle<M>();
    Write("Ping", 0);
    Read(streamFrames);
  }

 private:
  void Write(const std::string& name, int seq) {
    Base::Header header;
    header.set_msg_name(name);
    header.set_seq(seq);
    std::string frame(1, static_cast<char>(header.ByteSizeLong()));
    header.AppendToString(&frame);
    asio::write(socket_, asio::buffer(frame));
  }
  template <class M> void Handle() {
    handlers_[M::descriptor()->name()] = [](const char* body, int size) {
      M message;
      message.ParseFromArray(body, size);
      benchmark::DoNotOptimize(message.ByteSizeLong());
    };
  }
  void Read(int frames) {
    size_t size = 0;
    while (frames > 0) {
      size += socket_.read_some(asio::buffer(buffer_.data() + size, buffer_.size() - size));
      size_t at = 0;
      while (at < size) {
        const size_t body = at + 1 + static_cast<unsigned char>(buffer_[at]);
        if (body > size) break;
        header_.ParseFromArray(buffer_.data() + at + 1, static_cast<int>(body - at - 1));
        if (body + header_.body_size() > size) break;
        handlers_.at(header_.msg_name())(buffer_.data() + body, header_.body_size());
        at = body + header_.body_size();
        --frames;
      }
      size -= at;
      std::memmove(buffer_.data(), buffer_.data() + at, size);
    }
  }

  asio::io_context io_;
  tcp::socket socket_;
  std::vector<char> buffer_ = std::vector<char>(1 << 16);
  Base::Header header_;
  std::unordered_map<std::string, std::function<void(const char*, int)>> handlers_;
  int seq_ = 0;
};

Tienlen::TurnResultToC MakeTurnResult() {
  Tienlen::TurnResultToC turn;
  turn.set_turn_seat_index(2);
  for (int card : {3, 16, 29}) turn.add_throw_cards(card);
  turn.set_mission_completer(-1);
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
  Server server(MakeTurnResult());
  Client client(server);
  for (auto _ : state) client.RoundTrip();
}
BENCHMARK(RoundTrip<MinimalClient>)->UseRealTime();
BENCHMARK(RoundTrip<LibraryClient>)->UseRealTime();

template <class Client, auto Make> void StreamedFrames(benchmark::State& state) {
  const auto message = Make();
  Server server(message);
  Client client(server);
  const size_t before = allocations;
  for (auto _ : state) client.template Stream<std::remove_const_t<decltype(message)>>();
  const auto frames = state.iterations() * streamFrames;
  state.SetItemsProcessed(frames);
  state.counters["allocations"] = static_cast<double>(allocations - before) / static_cast<double>(frames);
}
BENCHMARK(StreamedFrames<MinimalClient, MakeTurnResult>)->UseRealTime();
BENCHMARK(StreamedFrames<LibraryClient, MakeTurnResult>)->UseRealTime();
BENCHMARK(StreamedFrames<MinimalClient, MakeRoomList>)->UseRealTime();
BENCHMARK(StreamedFrames<LibraryClient, MakeRoomList>)->UseRealTime();

}  // namespace
}  // namespace plazio
