#include "engine/stage/event.h"

#include <algorithm>

namespace engine {

HandlerList::HandlerList() : shared_(std::make_shared<SharedWithSubscriptions>()) {}
HandlerList::~HandlerList() = default;

std::vector<HandlerKey> HandlerList::KeysInCallOrder() const {
  std::vector<HandlerKey> keys;
  if (auto handlers = HandlersOrNull()) std::ranges::transform(*handlers, std::back_inserter(keys), &Handler::key);
  return keys;
}

HandlerKey HandlerList::NewFunctionKey() {
  HandlerKey key{shared_.get()};
  ++functionKeyCounter_;
  std::memcpy(key.methodPointerBytes.data(), &functionKeyCounter_, sizeof functionKeyCounter_);
  return key;
}

std::vector<HandlerList::Handler>& HandlerList::EditableHandlers(HandlersPtr& handlers) {
  if (!handlers) {
    handlers = std::make_shared<std::vector<Handler>>();
  } else if (handlers.use_count() > 1) {  // a call of the event is using them
    handlers = std::make_shared<std::vector<Handler>>(*handlers);
  }
  return *handlers;
}

Subscription HandlerList::Insert(const HandlerKey& key, std::any call, Position position) {
  auto& handlers = EditableHandlers(shared_->handlers);
  handlers.insert(position == First ? handlers.begin() : handlers.end(), {key, std::move(call)});
  return {[key, weakShared = std::weak_ptr(shared_)] {
    if (auto shared = weakShared.lock()) EraseHandler(shared->handlers, key, Last);
  }};
}

void HandlerList::AppendHandlersOf(const HandlerList& other) {
  const HandlersPtr added = other.HandlersOrNull();
  if (!added) return;
  auto& handlers = EditableHandlers(shared_->handlers);
  handlers.insert(handlers.end(), added->begin(), added->end());
}

bool HandlerList::EraseHandler(HandlersPtr& handlers, const HandlerKey& key, Position whichOfEqual) {
  if (!handlers) return false;
  auto found = handlers->end();
  if (whichOfEqual == First) {
    found = std::ranges::find(*handlers, key, &Handler::key);
  } else {
    auto hasKey = [&](const Handler& handler) { return handler.key == key; };
    auto last = std::find_if(handlers->rbegin(), handlers->rend(), hasKey);
    if (last != handlers->rend()) found = std::prev(last.base());
  }
  if (found == handlers->end()) return false;
  const auto index = found - handlers->begin();
  auto& editable = EditableHandlers(handlers);  // may be a copy, to which `found` does not belong
  editable.erase(editable.begin() + index);
  return true;
}

}  // namespace engine
