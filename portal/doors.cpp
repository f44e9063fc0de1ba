#include "portal/doors.h"

#include <array>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <map>
#include <optional>

#include "portal/http_door.h"

namespace plazio {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::use_awaitable;
using asio::ip::tcp;
using WebSocket = beast::websocket::stream<tcp::socket>;

constexpr size_t mostUnsent = 1 << 20;  // bytes; whoever takes none of them is cut off

}  // namespace

struct Doors::Inside {
  struct Client {
    Line line;
    std::string address;
    std::optional<tcp::socket> plain;
    std::optional<WebSocket> web;
    std::deque<std::string> unsent;
    size_t unsentBytes = 0;
    bool isClosing = false;
    double pause = 0;  // seconds, before more is read

    void Shut() {
      beast::error_code ignored;
      tcp::socket& socket = web ? web->next_layer() : *plain;
      socket.shutdown(tcp::socket::shutdown_both, ignored);
      socket.close(ignored);
    }
  };
  using ClientPtr = std::shared_ptr<Client>;

  Inside(Doors& doors, int gamePort, int httpPort, bool isForNetwork)
      : doors(doors), games(entrance.Open(gamePort, isForNetwork)) {
    asio::co_spawn(entrance.Loop(), AcceptGames(), asio::detached);
    if (httpPort == none) return;
    documents = entrance.Open(httpPort, isForNetwork);
    asio::co_spawn(entrance.Loop(), AnswerHttp(entrance, *documents, doors), asio::detached);
  }

  asio::awaitable<void> AcceptGames() {
    while (true) {
      tcp::socket socket = co_await entrance.Accept(games);
      if (!doors.isOpen) continue;
      beast::error_code ignored;  // of one that has gone already
      socket.set_option(tcp::no_delay(true), ignored);
      auto client = std::make_shared<Client>();
      client->line = ++last;
      client->address = Entrance::AddressOf(socket);
      client->plain = std::move(socket);
      clients[client->line] = client;
      asio::co_spawn(entrance.Loop(), Serve(client), asio::detached);
    }
  }

  // A connection that begins with "GET " is a WebSocket: a frame cannot begin so.
  asio::awaitable<void> Serve(ClientPtr client) {
    const Entrance::Guest guest(entrance, client->address);
    doors.opened(client->line);
    try {
      std::array<char, 256> bytes;  // a few messages, then it is the next one's turn
      size_t size = 0;
      while (size < 4) size += co_await client->plain->async_read_some(asio::buffer(bytes) + size, use_awaitable);
      if (std::string_view(bytes.data(), 4) == "GET ") {
        co_await BecomeWebSocket(*client, {bytes.data(), size});
        while (true) {
          size = co_await client->web->async_read_some(asio::buffer(bytes), use_awaitable);
          co_await Hear(*client, {bytes.data(), size});
        }
      }
      while (true) {
        co_await Hear(*client, {bytes.data(), size});
        size = co_await client->plain->async_read_some(asio::buffer(bytes), use_awaitable);
      }
    } catch (const boost::system::system_error&) {  // however it ended, it is over
    }
    client->Shut();
    clients.erase(client->line);
    doors.closed(client->line);
  }

  asio::awaitable<void> Hear(Client& client, std::string_view bytes) {
    co_await entrance.Turn(client.address);
    if (client.isClosing) co_return;  // he may take his time with the last that is sent, and says nothing meanwhile
    doors.received(client.line, bytes);
    if (!client.pause) co_return;
    asio::steady_timer pause(entrance.Loop(), InMicroseconds(std::exchange(client.pause, 0)));
    co_await pause.async_wait(use_awaitable);
  }

  static asio::awaitable<void> BecomeWebSocket(Client& client, std::string_view begun) {
    beast::flat_buffer buffer;
    buffer.commit(asio::buffer_copy(buffer.prepare(begun.size()), asio::buffer(begun)));
    http::request<http::empty_body> request;
    co_await http::async_read(*client.plain, buffer, request, use_awaitable);
    if (request.target() != "/nexlow") throw boost::system::system_error(beast::websocket::error::bad_method);
    client.web.emplace(std::move(*client.plain));
    client.web->binary(true);
    co_await client.web->async_accept(request, use_awaitable);
  }

  void WriteNext(ClientPtr client) {
    auto written = [this, client](beast::error_code error, size_t) {
      client->unsentBytes -= client->unsent.front().size();
      client->unsent.pop_front();
      if (error) return;
      if (!client->unsent.empty()) {
        WriteNext(client);
      } else if (client->isClosing) {
        client->Shut();
      }
    };
    if (client->web) {
      client->web->async_write(asio::buffer(client->unsent.front()), written);
    } else {
      asio::async_write(*client->plain, asio::buffer(client->unsent.front()), written);
    }
  }

  Doors& doors;
  Entrance entrance;
  Entrance::Port games;
  std::optional<Entrance::Port> documents;
  std::map<Line, ClientPtr> clients;
  Line last = 0;
  asio::thread_pool workers{1};
};

Doors::Doors(int gamePort, int httpPort, bool isForNetwork)
    : inside_(std::make_unique<Inside>(*this, gamePort, httpPort, isForNetwork)) {}
Doors::~Doors() = default;

int Doors::GamePort() const { return inside_->games.local_endpoint().port(); }
int Doors::HttpPort() const { return inside_->documents->local_endpoint().port(); }
void Doors::Poll() { inside_->entrance.Poll(); }
void Doors::Wait(double seconds) { inside_->entrance.Wait(seconds); }

void Doors::Beside(std::function<void()> work, std::function<void()> then) {
  asio::post(inside_->workers, [this, work = std::move(work), then = std::move(then)] {
    work();
    asio::post(inside_->entrance.Loop(), then);
  });
}

void Doors::Send(Line line, std::string bytes) {
  auto found = inside_->clients.find(line);
  if (found == inside_->clients.end() || found->second->isClosing) return;
  found->second->unsentBytes += bytes.size();
  if (found->second->unsentBytes > mostUnsent) return found->second->Shut();
  found->second->unsent.push_back(std::move(bytes));
  if (found->second->unsent.size() == 1) inside_->WriteNext(found->second);
}

void Doors::Close(Line line) {
  auto found = inside_->clients.find(line);
  if (found == inside_->clients.end()) return;
  found->second->isClosing = true;
  if (found->second->unsent.empty()) return found->second->Shut();
  auto end = std::make_shared<asio::steady_timer>(inside_->entrance.Loop(), InMicroseconds(patience));
  end->async_wait([end, client = found->second](beast::error_code) { client->Shut(); });  // he may never take the rest
}

void Doors::Pause(Line line, double seconds) {
  auto found = inside_->clients.find(line);
  if (found != inside_->clients.end()) found->second->pause = seconds;
}

std::string Doors::AddressOf(Line line) const {
  auto found = inside_->clients.find(line);
  return found == inside_->clients.end() ? "" : found->second->address;
}

}  // namespace plazio
