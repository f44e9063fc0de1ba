#include "portal/http_server.h"

#include <algorithm>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http.hpp>
#include <optional>

namespace plazio {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::use_awaitable;

std::string HttpRequest::Header(std::string_view name) const {
  auto found = std::ranges::find_if(headers, [&](auto& header) { return beast::iequals(header.first, name); });
  return found == headers.end() ? "" : found->second;
}

namespace {

constexpr size_t maxRequestBodyBytes = 1 << 20;  // enough for a player's photo

HttpRequest ToHttpRequest(const http::request<http::string_body>& message, const std::string& address) {
  const std::string target(message.target());
  const size_t queryMark = std::min(target.find('?'), target.size());
  HttpRequest request{.method = std::string(message.method_string()),
                      .path = target.substr(0, queryMark),
                      .query = target.substr(std::min(queryMark + 1, target.size())),
                      .body = message.body(),
                      .clientAddress = address};
  for (const auto& field : message) request.headers.emplace_back(field.name_string(), field.value());
  return request;
}

// Passes the request to socketServer.onHttpRequest and waits for the response.
asio::awaitable<HttpResponse> AwaitResponse(SocketServer& socketServer, HttpRequest request) {
  struct PendingResponse {
    explicit PendingResponse(const asio::any_io_executor& executor)
        : arrivedSignal(executor, asio::steady_timer::time_point::max()) {}
    // This timer never fires. The response cancels it, which resumes the coroutine.
    asio::steady_timer arrivedSignal;
    std::optional<HttpResponse> response;
  };
  auto pending = std::make_shared<PendingResponse>(co_await asio::this_coro::executor);
  socketServer.onHttpRequest(request, [pending](HttpResponse response) {
    pending->response = std::move(response);
    pending->arrivedSignal.cancel();
  });
  if (!pending->response) {  // the handler may already have responded
    beast::error_code cancelled;
    co_await pending->arrivedSignal.async_wait(asio::redirect_error(use_awaitable, cancelled));
  }
  co_return std::move(*pending->response);
}

// Handles the requests of one connection, one after the other, until the connection is closed.
asio::awaitable<void> ServeHttpConnection(ServerLoop& loop, beast::tcp_stream stream, SocketServer& socketServer) {
  const auto timeout = InMicroseconds(socketServer.maxTransferSeconds);
  const std::string address = ServerLoop::AddressOf(stream.socket());
  const ServerLoop::CountedConnection countedConnection(loop, address);
  try {
    beast::flat_buffer buffer;
    while (true) {
      stream.expires_after(timeout);
      http::request_parser<http::string_body> parser;
      parser.body_limit(maxRequestBodyBytes);
      HttpResponse response;
      beast::error_code error;
      co_await http::async_read(stream, buffer, parser, asio::redirect_error(use_awaitable, error));
      if (error == http::error::body_limit) {
        response.status = 413;
      } else if (error) {
        co_return;
      } else {
        stream.expires_never();
        co_await loop.WaitForAddressTurn(address);
        response = co_await AwaitResponse(socketServer, ToHttpRequest(parser.get(), address));
      }
      constexpr unsigned httpVersion = 11;  // 1.1
      http::response<http::string_body> message(static_cast<http::status>(response.status), httpVersion,
                                                std::move(response.body));
      message.set(http::field::content_type, response.contentType + "; charset=utf-8");
      message.keep_alive(parser.get().keep_alive() && !error);
      message.prepare_payload();
      for (auto& [name, value] : response.headers) message.set(name, value);
      stream.expires_after(timeout);
      co_await http::async_write(stream, message, use_awaitable);
      if (!message.keep_alive()) co_return;
    }
  } catch (const boost::system::system_error&) {  // the client disconnected
  }
}

}  // namespace

asio::awaitable<void> ServeHttp(ServerLoop& loop, ServerLoop::Acceptor& acceptor, SocketServer& socketServer) {
  while (true) {
    beast::tcp_stream stream(co_await loop.Accept(acceptor));
    asio::co_spawn(loop.Context(), ServeHttpConnection(loop, std::move(stream), socketServer), asio::detached);
  }
}

}  // namespace plazio
