// A queue in which client addresses take turns, so that an address that adds very much delays only itself.
#pragma once
#include <deque>
#include <map>
#include <string>
#include <utility>

namespace plazio {

template <class Thing> class FairQueue {
 public:
  void Add(const std::string& address, Thing thing) { waiting_[address].push_back(std::move(thing)); }
  size_t Count(const std::string& address) const {
    auto own = waiting_.find(address);
    return own == waiting_.end() ? 0 : own->second.size();
  }
  bool IsEmpty() const { return waiting_.empty(); }
  Thing TakeNext() {
    auto next = waiting_.upper_bound(lastServed_);
    if (next == waiting_.end()) next = waiting_.begin();
    lastServed_ = next->first;
    Thing thing = std::move(next->second.front());
    next->second.pop_front();
    if (next->second.empty()) waiting_.erase(next);
    return thing;
  }

 private:
  std::map<std::string, std::deque<Thing>> waiting_;
  std::string lastServed_;  // address
};

}  // namespace plazio
