// A queue in which the clients' IP addresses take turns. An address that adds many items delays only its own items.
#pragma once
#include <deque>
#include <map>
#include <string>
#include <utility>

namespace plazio {

template <class Item> class FairQueue {
 public:
  void Add(const std::string& ipAddress, Item item) { waitingByAddress_[ipAddress].push_back(std::move(item)); }
  size_t Count(const std::string& ipAddress) const {
    auto found = waitingByAddress_.find(ipAddress);
    return found == waitingByAddress_.end() ? 0 : found->second.size();
  }
  bool IsEmpty() const { return waitingByAddress_.empty(); }
  Item TakeNext() {  // the queue must not be empty
    auto next = waitingByAddress_.upper_bound(lastServedAddress_);
    if (next == waitingByAddress_.end()) next = waitingByAddress_.begin();
    lastServedAddress_ = next->first;
    Item item = std::move(next->second.front());
    next->second.pop_front();
    if (next->second.empty()) waitingByAddress_.erase(next);
    return item;
  }

 private:
  std::map<std::string, std::deque<Item>> waitingByAddress_;  // no entry is empty
  std::string lastServedAddress_;
};

}  // namespace plazio
