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

constexpr size_t maxBodyBytes = 1 << 20;  // enough for a player's photo

HttpRequest ToHttpRequest(const http::request<http::string_body>& message, const std::string& address) {
  const std::string target(message.target());
  const size_t mark = std::min(target.find('?'), target.size());
  HttpRequest request{std::string(message.method_string()), target.substr(0, mark),
                      target.substr(std::min(mark + 1, target.size())), message.body()};
  request.clientAddress = address;
  for (const auto& field : message) request.headers.emplace_back(field.name_string(), field.value());
  return request;
}

// Waits until the response is there, at once or later. The timer never fires; the response cancels it, which resumes
// this coroutine.
asio::awaitable<HttpResponse> AwaitResponse(SocketServer& doors, HttpRequest request) {
  struct Waiting {
    explicit Waiting(const asio::any_io_executor& loop) : answered(loop, asio::steady_timer::time_point::max()) {}
    asio::steady_timer answered;
    std::optional<HttpResponse> answer;
  };
  auto waiting = std::make_shared<Waiting>(co_await asio::this_coro::executor);
  doors.onHttpRequest(request, [waiting](HttpResponse answer) {
    waiting->answer = std::move(answer);
    waiting->answered.cancel();
  });
  if (!waiting->answer) {
    beast::error_code cancelled;
    co_await waiting->answered.async_wait(asio::redirect_error(use_awaitable, cancelled));
  }
  co_return std::move(*waiting->answer);
}

asio::awaitable<void> ServeHttpConnection(ServerLoop& entrance, beast::tcp_stream stream, SocketServer& doors) {
  const auto patience = InMicroseconds(doors.timeoutSeconds);
  const std::string address = ServerLoop::AddressOf(stream.socket());
  const ServerLoop::ConnectionSlot guest(entrance, address);
  try {
    beast::flat_buffer buffer;
    while (true) {
      stream.expires_after(patience);
      http::request_parser<http::string_body> parser;
      parser.body_limit(maxBodyBytes);
      HttpResponse answer;
      beast::error_code error;
      co_await http::async_read(stream, buffer, parser, asio::redirect_error(use_awaitable, error));
      if (error == http::error::body_limit) {
        answer.status = 413;
      } else if (error) {
        co_return;
      } else {
        stream.expires_never();
        co_await entrance.WaitForTurn(address);
        answer = co_await AwaitResponse(doors, ToHttpRequest(parser.get(), address));
      }
      http::response<http::string_body> response(static_cast<http::status>(answer.status), 11, std::move(answer.body));
      response.set(http::field::content_type, answer.contentType + "; charset=utf-8");
      response.keep_alive(parser.get().keep_alive() && !error);
      response.prepare_payload();
      for (auto& [name, value] : answer.headers) response.set(name, value);
      stream.expires_after(patience);
      co_await http::async_write(stream, response, use_awaitable);
      if (!response.keep_alive()) co_return;
    }
  } catch (const boost::system::system_error&) {  // the client has disconnected
  }
}

}  // namespace

asio::awaitable<void> ServeHttp(ServerLoop& entrance, ServerLoop::Acceptor& port, SocketServer& doors) {
  while (true) {
    beast::tcp_stream stream(co_await entrance.Accept(port));
    asio::co_spawn(entrance.Context(), ServeHttpConnection(entrance, std::move(stream), doors), asio::detached);
  }
}

}  // namespace plazio
