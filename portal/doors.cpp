#include "portal/doors.h"

#include <algorithm>
#include <array>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <map>
#include <optional>
#include <set>

#include "portal/turns.h"

namespace plazio {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::use_awaitable;
using asio::ip::tcp;
using WebSocket = beast::websocket::stream<tcp::socket>;

constexpr size_t largestBody = 1 << 20;  // a player's photo
constexpr size_t mostUnsent = 1 << 20;   // bytes; whoever takes none of them is cut off
constexpr size_t mostGuests = 300;       // at once from one address, which many players may share

}  // namespace

std::string HttpRequest::Header(std::string_view name) const {
  auto found = std::ranges::find_if(headers, [&](auto& header) { return beast::iequals(header.first, name); });
  return found == headers.end() ? "" : found->second;
}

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

  Inside(Doors& doors, int gamePort, int httpPort, bool isForNetwork) : doors(doors) {
    using asio::ip::address_v4;
    auto open = [&](int port) {
      return tcp::acceptor(io,
                           {isForNetwork ? address_v4::any() : address_v4::loopback(), static_cast<uint16_t>(port)});
    };
    games = open(gamePort);
    asio::co_spawn(io, AcceptGames(), asio::detached);
    if (httpPort == none) return;
    documents = open(httpPort);
    asio::co_spawn(io, AcceptDocuments(), asio::detached);
  }

  // A connection, as long as it lasts.
  struct Guest {
    Guest(Inside& inside, std::string address) : all(inside.guests), at(all.insert(std::move(address))) {}
    ~Guest() { all.erase(at); }
    Guest(const Guest&) = delete;
    std::multiset<std::string>& all;
    const std::multiset<std::string>::iterator at;
  };

  // The next connection. Without a free file descriptor there is none until somebody has gone.
  asio::awaitable<tcp::socket> Accept(tcp::acceptor& door) {
    while (true) {
      beast::error_code error;
      tcp::socket socket = co_await door.async_accept(asio::redirect_error(use_awaitable, error));
      if (!error && guests.count(AddressOf(socket)) < mostGuests) co_return socket;
      if (!error) continue;
      asio::steady_timer pause(io, std::chrono::milliseconds(100));
      co_await pause.async_wait(use_awaitable);
    }
  }

  std::chrono::milliseconds Patience() const { return std::chrono::milliseconds(int64_t(doors.patience * 1000)); }

  static std::string AddressOf(const tcp::socket& socket) {
    beast::error_code gone;
    return socket.remote_endpoint(gone).address().to_string();
  }

  asio::awaitable<void> AcceptGames() {
    while (true) {
      tcp::socket socket = co_await Accept(games);
      if (!doors.isOpen) continue;
      beast::error_code ignored;  // of one that has gone already
      socket.set_option(tcp::no_delay(true), ignored);
      auto client = std::make_shared<Client>();
      client->line = ++last;
      client->address = AddressOf(socket);
      client->plain = std::move(socket);
      clients[client->line] = client;
      asio::co_spawn(io, Serve(client), asio::detached);
    }
  }

  // A connection that begins with "GET " is a WebSocket: a frame cannot begin so.
  asio::awaitable<void> Serve(ClientPtr client) {
    const Guest guest(*this, client->address);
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

  // Whatever comes in waits here, so that nobody's flood of it goes before what others say.
  asio::awaitable<void> Turn(const std::string& address) {
    asio::steady_timer turn(io, asio::steady_timer::time_point::max());  // only there to be cancelled
    turns.Add(address, &turn);
    beast::error_code cancelled;
    co_await turn.async_wait(asio::redirect_error(use_awaitable, cancelled));
  }

  asio::awaitable<void> Hear(Client& client, std::string_view bytes) {
    co_await Turn(client.address);
    doors.received(client.line, bytes);
    if (!client.pause) co_return;
    asio::steady_timer pause(io, std::chrono::microseconds(int64_t(std::exchange(client.pause, 0) * 1e6)));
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

  asio::awaitable<void> AcceptDocuments() {
    while (true) {
      asio::co_spawn(io, Answer(beast::tcp_stream(co_await Accept(documents))), asio::detached);
    }
  }

  asio::awaitable<void> Answer(beast::tcp_stream stream) {
    const auto patience = Patience();
    const std::string address = AddressOf(stream.socket());
    const Guest guest(*this, address);
    try {
      beast::flat_buffer buffer;
      while (true) {
        stream.expires_after(patience);
        http::request_parser<http::string_body> parser;
        parser.body_limit(largestBody);
        HttpAnswer answer;
        beast::error_code error;
        co_await http::async_read(stream, buffer, parser, asio::redirect_error(use_awaitable, error));
        if (error == http::error::body_limit) {
          answer.status = 413;
        } else if (error) {
          co_return;
        } else {
          stream.expires_never();
          co_await Turn(address);
          answer = co_await Ask(parser.get(), address);
        }
        http::response<http::string_body> response(static_cast<http::status>(answer.status), 11,
                                                   std::move(answer.body));
        response.set(http::field::content_type, answer.type + "; charset=utf-8");
        response.keep_alive(parser.get().keep_alive() && !error);
        response.prepare_payload();
        for (auto& [name, value] : answer.headers) response.set(name, value);
        stream.expires_after(patience);
        co_await http::async_write(stream, response, use_awaitable);
        if (!response.keep_alive()) co_return;
      }
    } catch (const boost::system::system_error&) {  // nobody waits for the answer any more
    }
  }

  // The answer may come later; the timer is only there to be cancelled by it.
  asio::awaitable<HttpAnswer> Ask(const http::request<http::string_body>& message, std::string address) {
    const std::string target(message.target());
    const size_t mark = std::min(target.find('?'), target.size());
    HttpRequest request{std::string(message.method_string()), target.substr(0, mark),
                        target.substr(std::min(mark + 1, target.size())), message.body()};
    request.address = std::move(address);
    for (const auto& field : message) request.headers.emplace_back(field.name_string(), field.value());
    struct Waiting {
      explicit Waiting(asio::io_context& io) : answered(io, asio::steady_timer::time_point::max()) {}
      asio::steady_timer answered;
      std::optional<HttpAnswer> answer;
    };
    auto waiting = std::make_shared<Waiting>(io);
    doors.asked(request, [waiting](HttpAnswer answer) {
      waiting->answer = std::move(answer);
      waiting->answered.cancel();
    });
    if (!waiting->answer) {
      beast::error_code cancelled;
      co_await waiting->answered.async_wait(asio::redirect_error(use_awaitable, cancelled));
    }
    co_return std::move(*waiting->answer);
  }

  Doors& doors;
  std::multiset<std::string> guests;  // their addresses
  asio::io_context io;
  tcp::acceptor games{io}, documents{io};
  std::map<Line, ClientPtr> clients;
  Line last = 0;
  Turns<asio::steady_timer*> turns;
  asio::thread_pool workers{1};
};

Doors::Doors(int gamePort, int httpPort, bool isForNetwork)
    : inside_(std::make_unique<Inside>(*this, gamePort, httpPort, isForNetwork)) {}
Doors::~Doors() = default;

int Doors::GamePort() const { return inside_->games.local_endpoint().port(); }
int Doors::HttpPort() const { return inside_->documents.local_endpoint().port(); }

void Doors::Poll() {
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(5);
  do {
    while (inside_->io.poll_one() && std::chrono::steady_clock::now() < end) {
    }
    if (inside_->turns.IsEmpty()) return;
    inside_->turns.TakeNext()->cancel();
  } while (std::chrono::steady_clock::now() < end);
}
void Doors::Wait(double seconds) {
  if (inside_->turns.IsEmpty()) inside_->io.run_one_for(std::chrono::microseconds(int64_t(seconds * 1e6)));
}

void Doors::Beside(std::function<void()> work, std::function<void()> then) {
  asio::post(inside_->workers, [this, work = std::move(work), then = std::move(then)] {
    work();
    asio::post(inside_->io, then);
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
  auto end = std::make_shared<asio::steady_timer>(inside_->io, inside_->Patience());  // he may never take the rest
  end->async_wait([end, client = found->second](beast::error_code) { client->Shut(); });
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
