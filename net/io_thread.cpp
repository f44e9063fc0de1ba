#include "net/io_thread.h"

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>

namespace plazio {

IoThread::IoThread() : context_(std::make_unique<boost::asio::io_context>(/*concurrency_hint=*/1)) {
  thread_ = std::thread([this] {
    const auto keepRunning = boost::asio::make_work_guard(*context_);
    context_->run();
  });
}

IoThread::~IoThread() {
  context_->stop();
  thread_.join();
}

}  // namespace plazio
