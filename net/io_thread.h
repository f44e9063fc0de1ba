// A thread for the asynchronous work of a Connector's sockets. Each Connector has its own thread.
#pragma once
#include <memory>
#include <thread>

namespace boost::asio {
class io_context;
}

namespace plazio {

class IoThread {
 public:
  IoThread();
  ~IoThread();  // stops all socket operations

  boost::asio::io_context& Context() { return *context_; }

 private:
  std::unique_ptr<boost::asio::io_context> context_;
  std::thread thread_;
};

}  // namespace plazio
