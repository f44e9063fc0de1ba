#include "engine/stage/event.h"

#include <algorithm>

namespace engine {

HandlerList::HandlerList() : list_(std::make_shared<List>()) {}
HandlerList::~HandlerList() = default;

std::vector<HandlerKey> HandlerList::KeysInCallOrder() const {
  std::vector<HandlerKey> keys;
  if (*list_) std::ranges::transform(**list_, std::back_inserter(keys), &Handler::key);
  return keys;
}

HandlerKey HandlerList::NewFunctionKey() {
  HandlerKey key{list_.get()};
  ++functionKeyCounter_;
  std::memcpy(key.methodPointerBytes.data(), &functionKeyCounter_, sizeof functionKeyCounter_);
  return key;
}

std::vector<HandlerList::Handler>& HandlerList::EditableHandlers(List& list) {
  if (!list) {
    list = std::make_shared<std::vector<Handler>>();
  } else if (list.use_count() > 1) {  // a call of the event is using the list
    list = std::make_shared<std::vector<Handler>>(*list);
  }
  return *list;
}

Subscription HandlerList::Insert(const HandlerKey& key, std::any call, Position position) {
  auto& handlers = EditableHandlers(*list_);
  handlers.insert(position == First ? handlers.begin() : handlers.end(), {key, std::move(call)});
  return {[key, list = std::weak_ptr(list_)] {
    if (auto alive = list.lock()) EraseHandler(*alive, key, Last);
  }};
}

void HandlerList::AppendHandlersOf(const HandlerList& other) {
  if (!*other.list_) return;
  auto& handlers = EditableHandlers(*list_);
  handlers.insert(handlers.end(), (*other.list_)->begin(), (*other.list_)->end());
}

bool HandlerList::EraseHandler(List& list, const HandlerKey& key, Position whichOfEqual) {
  if (!list) return false;
  auto found = list->end();
  if (whichOfEqual == First) {
    found = std::ranges::find(*list, key, &Handler::key);
  } else {
    auto last = std::find_if(list->rbegin(), list->rend(), [&](const Handler& handler) { return handler.key == key; });
    if (last != list->rend()) found = std::prev(last.base());
  }
  if (found == list->end()) return false;
  const auto index = found - list->begin();
  auto& handlers = EditableHandlers(list);  // may be a copy, to which `found` does not belong
  handlers.erase(handlers.begin() + index);
  return true;
}

}  // namespace engine
