// Passes each message that an agent receives to the app's listeners, then to the library's own handler.
#pragma once
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <unordered_map>

#include "net/frame.h"
#include "net/log.h"

namespace plazio {

// The base class of UserAgent and SessionAgent. TAgent is the derived class.
template <class TAgent> class PacketDispatcher {
 public:
  // Calls target->method(agent, message) for every received message of the class that the method takes, before the
  // agent itself handles the message. Each listener gets its own copy. If a listener throws, the error is logged and
  // the other listeners are still called.
  //
  // A listener that takes a Packet is never called, because no message has the wire name "Packet".
  //
  // The listener stays until RemoveListener or the subscription's `end` is called. Destroying the subscription does not
  // remove it. `target` must exist as long as its listener, unless `target` is an engine component.
  //
  // Message classes of two packages can have the same wire name. While one class has listeners, AddListener and
  // RemoveListener throw std::logic_error for the other class.
  template <class T, class C, class M> Subscription AddListener(T* target, void (C::*method)(TAgent&, M)) {
    using Type = std::remove_cvref_t<M>;
    Listeners& listeners = ListenersFor<Type>("AddListener");
    auto listener = WrapListener<Type>(engine::Bind(target, method));
    return LogWhenEnded<Type>(listeners.Add(HandlerKey::Of(target, method), std::move(listener)));
  }
  // Adds a function as a listener. Only the subscription's `end` can remove it.
  template <class M, class F> Subscription AddListener(F listener) {
    return LogWhenEnded<M>(ListenersFor<M>("AddListener").Add(WrapListener<M>(std::move(listener))));
  }
  // Removes the listener. If it was added several times, only the first one is removed.
  template <class T, class C, class M> void RemoveListener(T* target, void (C::*method)(TAgent&, M)) {
    ListenersFor<std::remove_cvref_t<M>>("RemoveListener").Remove(HandlerKey::Of(target, method), Listeners::First);
  }

 protected:
  explicit PacketDispatcher(const LogHooks& log) : log_(log), aliveToken_(&log, [](auto*) {}) {}

  // Sets the library's own handler for messages of class M. It is called after the app's listeners.
  template <class M, class F> void SetLibraryHandler(const char* logName, F handler) {
    handlersByName_[WireName<M>()].libraryHandler = [this, logName, handler](const NexlowPacket& frame) {
      log_.Log(NetLogLevel::LV4, "[", logName, "][Receive] Called");
      handler(frame.header, Parse<M>(frame.packet.buf));
    };
  }
  // Sets the library's own handler for replies of class M. If a reply's result is ERROR, the agent's
  // onErrorCommandListeners are called with `request` instead.
  template <class M, class Command, class F>
  void SetLibraryReplyHandler(const char* logName, Command request, F handler) {
    SetLibraryHandler<M>(logName, [this, request, handler](const Base::Header& header, const M& reply) {
      if (reply.result_code() == Base::ERROR) {
        Agent().onErrorCommandListeners(Agent(), GetHeaderErrorCode(header), request);
      } else {
        handler(reply);
      }
    });
  }

  void Dispatch(const NexlowPacket& frame) {
    const auto found = handlersByName_.find(frame.packet.command);
    if (found == handlersByName_.end()) return;
    const MessageHandlers& handlers = found->second;  // remains valid if a listener adds handlers
    handlers.listeners(Agent(), frame.packet);
    if (handlers.libraryHandler) handlers.libraryHandler(frame);
  }

 private:
  TAgent& Agent() { return static_cast<TAgent&>(*this); }

  using Listeners = Event<TAgent&, const Packet&>;
  struct MessageHandlers {
    const std::type_info* type = nullptr;  // the message class that the listeners expect; ignored if there are none
    Listeners listeners;
    std::function<void(const NexlowPacket&)> libraryHandler;  // called after the listeners; may be empty
  };

  // Returns the wire name of M, or "Packet" if M is Packet, which is no message class.
  template <class M> static std::string MessageName() {
    if constexpr (std::is_same_v<M, Packet>) {
      return "Packet";
    } else {
      return WireName<M>();
    }
  }

  // Throws std::logic_error as described at AddListener. `callerName` is for the log and the error.
  template <class M> Listeners& ListenersFor(const char* callerName) {
    const std::string name = MessageName<M>();
    MessageHandlers& handlers = handlersByName_[name];
    if (!handlers.listeners.IsEmpty() && *handlers.type != typeid(M)) {
      throw std::logic_error(std::string(callerName) + ": another class named " + name +
                             " has listeners; remove them first");
    }
    handlers.type = &typeid(M);
    log_.Log(NetLogLevel::LV4, "[PacketDispatcher.", callerName, "] [", name, "]");
    return handlers.listeners;
  }

  template <class M> Subscription LogWhenEnded(Subscription subscription) {
    return {[weakLog = std::weak_ptr(aliveToken_), end = std::move(subscription.end)] {
      if (const auto log = weakLog.lock())
        log->Log(NetLogLevel::LV4, "[PacketDispatcher.RemoveListener] [", MessageName<M>(), "]");
      end();
    }};
  }

  // Returns a function that parses the packet and calls the listener.
  template <class M, class F> typename Listeners::Call WrapListener(F listener) {
    return [this, listener = std::move(listener)](TAgent& agent, const Packet& packet) {
      log_.Log(NetLogLevel::LV4, "[", packet.command, "][Receive]");
      if constexpr (std::is_same_v<M, Packet>) {
        CallListener(packet.command, [&] { listener(agent, Packet(packet)); });
      } else {
        M message = Parse<M>(packet.buf);  // outside CallListener, because PacketManager handles a ParseError
        CallListener(packet.command, [&] { listener(agent, std::move(message)); });
      }
    };
  }

  template <class F> void CallListener(const std::string& name, F&& call) {
    try {
      call();
    } catch (const std::exception& error) {
      log_.Log(LogLevel::Error, "A listener of ", name, " has failed: ", error.what());
    }
  }

  const LogHooks& log_;
  // Points to log_ without owning it, and expires with the dispatcher. A subscription that ends later logs nothing.
  const std::shared_ptr<const LogHooks> aliveToken_;
  std::unordered_map<std::string, MessageHandlers> handlersByName_;  // by wire name
};

}  // namespace plazio
