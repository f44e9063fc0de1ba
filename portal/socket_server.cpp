#include "portal/socket_server.h"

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

#include "portal/http_server.h"

namespace plazio {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::use_awaitable;
using asio::ip::tcp;
using WebSocket = beast::websocket::stream<tcp::socket>;

constexpr size_t maxUnsentBytesPerClient = 1 << 20;

}  // namespace

struct SocketServer::Impl {
  // The connection of a client on the game port. It has a tcpSocket, or a webSocket after AcceptWebSocket.
  struct Client {
    ConnectionId id;
    std::string address;
    std::optional<tcp::socket> tcpSocket;
    std::optional<WebSocket> webSocket;
    std::deque<std::string> unsent;
    size_t unsentBytes = 0;
    bool isClosing = false;           // received data is ignored; the socket is closed when `unsent` is empty
    double nextReadDelaySeconds = 0;  // applies once

    void CloseSocket() {
      isClosing = true;
      beast::error_code ignored;
      tcp::socket& socket = webSocket ? webSocket->next_layer() : *tcpSocket;
      socket.shutdown(tcp::socket::shutdown_both, ignored);
      socket.close(ignored);
    }
  };
  using ClientPtr = std::shared_ptr<Client>;

  Impl(SocketServer& socketServer, int gamePort, int httpPort, bool acceptsOtherMachines)
      : socketServer(socketServer), gameAcceptor(loop.Listen(gamePort, acceptsOtherMachines)) {
    asio::co_spawn(loop.Context(), AcceptGameConnections(), asio::detached);
    if (httpPort == noHttpPort) return;
    httpAcceptor = loop.Listen(httpPort, acceptsOtherMachines);
    asio::co_spawn(loop.Context(), ServeHttp(loop, *httpAcceptor, socketServer), asio::detached);
  }

  asio::awaitable<void> AcceptGameConnections() {
    while (true) {
      tcp::socket socket = co_await loop.Accept(gameAcceptor);
      if (!socketServer.acceptsGameConnections) continue;
      beast::error_code ignored;  // the client may already be disconnected
      socket.set_option(tcp::no_delay(true), ignored);
      auto client = std::make_shared<Client>();
      client->id = ++lastId;
      client->address = ServerLoop::AddressOf(socket);
      client->tcpSocket = std::move(socket);
      clients[client->id] = client;
      asio::co_spawn(loop.Context(), ServeGameConnection(client), asio::detached);
    }
  }

  // A connection whose first bytes are "GET " is a WebSocket. The game's own frames never begin with them.
  asio::awaitable<void> ServeGameConnection(ClientPtr client) {
    const ServerLoop::CountedConnection countedConnection(loop, client->address);
    socketServer.onConnectionOpened(client->id);
    try {
      std::array<char, 256> bytes;  // small, so that clients take turns after a few messages
      size_t size = 0;
      while (size < 4) size += co_await client->tcpSocket->async_read_some(asio::buffer(bytes) + size, use_awaitable);
      if (std::string_view(bytes.data(), 4) == "GET ") {
        co_await AcceptWebSocket(*client, {bytes.data(), size});
        while (true) {
          size = co_await client->webSocket->async_read_some(asio::buffer(bytes), use_awaitable);
          co_await ForwardReceivedBytes(*client, {bytes.data(), size});
        }
      }
      while (true) {
        co_await ForwardReceivedBytes(*client, {bytes.data(), size});
        size = co_await client->tcpSocket->async_read_some(asio::buffer(bytes), use_awaitable);
      }
    } catch (const boost::system::system_error&) {  // the connection ended
    }
    client->CloseSocket();
    clients.erase(client->id);
    socketServer.onConnectionClosed(client->id);
  }

  asio::awaitable<void> ForwardReceivedBytes(Client& client, std::string_view bytes) {
    co_await loop.WaitForAddressTurn(client.address);
    if (client.isClosing) co_return;  // the last data is still being sent; received data is ignored
    socketServer.onBytesReceived(client.id, bytes);
    const double delay = std::exchange(client.nextReadDelaySeconds, 0);
    if (!delay) co_return;
    asio::steady_timer pause(loop.Context(), InMicroseconds(delay));
    co_await pause.async_wait(use_awaitable);
  }

  // `received` is the beginning of the client's HTTP request.
  static asio::awaitable<void> AcceptWebSocket(Client& client, std::string_view received) {
    beast::flat_buffer buffer;
    buffer.commit(asio::buffer_copy(buffer.prepare(received.size()), asio::buffer(received)));
    http::request<http::empty_body> request;
    co_await http::async_read(*client.tcpSocket, buffer, request, use_awaitable);
    if (request.target() != "/nexlow") throw boost::system::system_error(http::error::bad_target);
    client.webSocket.emplace(std::move(*client.tcpSocket));
    client.webSocket->binary(true);
    co_await client.webSocket->async_accept(request, use_awaitable);
  }

  // Call it only if `unsent` has data and none of it is being sent.
  void SendAllUnsent(ClientPtr client) {
    auto onWritten = [this, client](beast::error_code error, size_t) {
      client->unsentBytes -= client->unsent.front().size();
      client->unsent.pop_front();
      if (error) return;
      if (!client->unsent.empty()) {
        SendAllUnsent(client);
      } else if (client->isClosing) {
        client->CloseSocket();
      }
    };
    if (client->webSocket) {
      client->webSocket->async_write(asio::buffer(client->unsent.front()), onWritten);
    } else {
      asio::async_write(*client->tcpSocket, asio::buffer(client->unsent.front()), onWritten);
    }
  }

  SocketServer& socketServer;
  ServerLoop loop;
  ServerLoop::Acceptor gameAcceptor;
  std::optional<ServerLoop::Acceptor> httpAcceptor;
  std::map<ConnectionId, ClientPtr> clients;
  ConnectionId lastId = 0;
  asio::thread_pool backgroundThread{1};
};

SocketServer::SocketServer(int gamePort, int httpPort, bool acceptsOtherMachines)
    : impl_(std::make_unique<Impl>(*this, gamePort, httpPort, acceptsOtherMachines)) {}
SocketServer::~SocketServer() = default;

int SocketServer::GamePort() const { return impl_->gameAcceptor.local_endpoint().port(); }
int SocketServer::HttpPort() const { return impl_->httpAcceptor->local_endpoint().port(); }
void SocketServer::Poll() { impl_->loop.Poll(); }
void SocketServer::WaitUntilPollIsNeeded(double maxWaitSeconds) { impl_->loop.WaitUntilPollIsNeeded(maxWaitSeconds); }

void SocketServer::RunInBackground(std::function<void()> work, std::function<void()> onDone) {
  asio::post(impl_->backgroundThread, [this, work = std::move(work), onDone = std::move(onDone)] {
    work();
    asio::post(impl_->loop.Context(), onDone);
  });
}

void SocketServer::Send(ConnectionId connectionId, std::string bytes) {
  auto found = impl_->clients.find(connectionId);
  if (found == impl_->clients.end() || found->second->isClosing) return;
  found->second->unsentBytes += bytes.size();
  if (found->second->unsentBytes > maxUnsentBytesPerClient) return found->second->CloseSocket();
  found->second->unsent.push_back(std::move(bytes));
  if (found->second->unsent.size() == 1) impl_->SendAllUnsent(found->second);
}

void SocketServer::CloseAfterSending(ConnectionId connectionId) {
  auto found = impl_->clients.find(connectionId);
  if (found == impl_->clients.end()) return;
  found->second->isClosing = true;
  if (found->second->unsent.empty()) return found->second->CloseSocket();
  // Closes the socket after a while, even if the client never reads the unsent data.
  auto timer = std::make_shared<asio::steady_timer>(impl_->loop.Context(), InMicroseconds(maxTransferSeconds));
  timer->async_wait([timer, client = found->second](beast::error_code) { client->CloseSocket(); });
}

bool SocketServer::IsOpen(ConnectionId connectionId) const {
  auto found = impl_->clients.find(connectionId);
  return found != impl_->clients.end() && !found->second->isClosing;
}

void SocketServer::PauseReading(ConnectionId connectionId, double seconds) {
  auto found = impl_->clients.find(connectionId);
  if (found != impl_->clients.end()) found->second->nextReadDelaySeconds = seconds;
}

std::string SocketServer::AddressOf(ConnectionId connectionId) const {
  auto found = impl_->clients.find(connectionId);
  return found == impl_->clients.end() ? "" : found->second->address;
}

}  // namespace plazio
