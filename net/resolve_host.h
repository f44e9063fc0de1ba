// Finds a host's addresses for the transports. Each lookup has its own thread, so that a name server without a response
// delays neither the next attempt nor the end of the app.
#pragma once
#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/posix/stream_descriptor.hpp>
#include <boost/asio/this_coro.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <future>
#include <thread>

namespace plazio {

inline boost::asio::awaitable<boost::asio::ip::tcp::resolver::results_type> ResolveHost(std::string host,
                                                                                        std::string port) {
  using namespace boost::asio;
  std::packaged_task<ip::tcp::resolver::results_type()> lookUp([host, port] {
    io_context own;
    return ip::tcp::resolver(own).resolve(host, port);
  });
  auto found = lookUp.get_future();
  // The thread closes a pipe when it is done. It cannot call back, because the caller may not exist any more.
  std::array<int, 2> ends;
  if (pipe2(ends.data(), O_CLOEXEC) != 0) throw boost::system::system_error(errno, boost::system::system_category());
  posix::stream_descriptor over(co_await this_coro::executor, ends[0]);
  std::thread([lookUp = std::move(lookUp), end = ends[1]]() mutable {
    lookUp();
    close(end);
  }).detach();
  co_await over.async_wait(posix::stream_descriptor::wait_read, use_awaitable);
  co_return found.get();
}

}  // namespace plazio
