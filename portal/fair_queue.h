// A queue in which the clients' IP addresses take turns. An address that adds many items delays only its own.
#pragma once
#include <deque>
#include <map>
#include <string>
#include <utility>

namespace plazio {

template <class Item> class FairQueue {
 public:
  void Add(const std::string& address, Item item) { waiting_[address].push_back(std::move(item)); }
  size_t Count(const std::string& address) const {
    auto found = waiting_.find(address);
    return found == waiting_.end() ? 0 : found->second.size();
  }
  bool IsEmpty() const { return waiting_.empty(); }
  Item TakeNext() {  // the queue must not be empty
    auto next = waiting_.upper_bound(lastAddress_);
    if (next == waiting_.end()) next = waiting_.begin();
    lastAddress_ = next->first;
    Item item = std::move(next->second.front());
    next->second.pop_front();
    if (next->second.empty()) waiting_.erase(next);
    return item;
  }

 private:
  std::map<std::string, std::deque<Item>> waiting_;  // by address; no entry is empty
  std::string lastAddress_;                          // whose item was taken last
};

}  // namespace plazio
