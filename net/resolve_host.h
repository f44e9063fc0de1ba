// Finds a host's IP addresses for the transports. Each look-up has its own thread. So a name server that does not
// respond delays neither the next attempt nor the end of the app.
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
    io_context context;
    return ip::tcp::resolver(context).resolve(host, port);
  });
  auto found = lookUp.get_future();
  // This coroutine waits until the thread closes its end of a pipe. The thread must not resume the coroutine itself,
  // because the coroutine may be destroyed by then.
  std::array<int, 2> pipeEnds;
  if (pipe2(pipeEnds.data(), O_CLOEXEC) != 0)
    throw boost::system::system_error(errno, boost::system::system_category());
  posix::stream_descriptor readEnd(co_await this_coro::executor, pipeEnds[0]);
  std::thread([lookUp = std::move(lookUp), writeEnd = pipeEnds[1]]() mutable {
    lookUp();
    close(writeEnd);
  }).detach();
  co_await readEnd.async_wait(posix::stream_descriptor::wait_read, use_awaitable);
  co_return found.get();
}

}  // namespace plazio
