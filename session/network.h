// Sends messages to the game server and registers handlers for messages from it.
#pragma once
#include "core/game_ids.h"
#include "engine/engine.h"
#include "net/user_agent.h"
#include "protocol/send_mode.h"
#include "toolkit/packet_log.h"
#include "toolkit/util.h"

namespace plazio {

// True if developers view a screen without a server. Then nothing is sent, but requests show the busy overlay.
inline PerRun<bool> isTestMode;

class BrovikNetworkSender {
 public:
  // The client waits this long for a reply, but at least 12 seconds. The request also contains this number.
  static constexpr int requestTimeoutMilliseconds = 2000;
  static constexpr int roomInfoTimeoutMilliseconds = 20000;

  // If the client is not logged in, the message is dropped and a reconnect starts. Returns the request's number, with
  // which Ask() finds the reply, or 0 if the request has none. Handlers for the reply's type also receive the reply.
  static int Send(const Message& message) { return Send(message, DefaultSendMode(message)); }
  static int Send(const Message& message, SendMode sendMode);  // for types that are sent in both modes
  // Sends in mode AfterPreviousReply, whatever the default of the message's type. Returns the request's number.
  static int Request(const Message& message, int timeoutMilliseconds = requestTimeoutMilliseconds);

  // Returns the agent for requests such as UserAgent::CreateRoom(). If the client is not logged in, returns null and
  // starts a reconnect. In test mode, only returns null. `message` is only logged, followed by `callName`.
  static UserAgent* GetUserOrReconnect(const Message& message, const char* callName = " Request");

  static inline Hook<void()> restoreConnection;  // filled by the reconnect manager
};

// The client of a table on the local network.
struct IClient {
  virtual void Disconnect() = 0;  // leaves the table

 protected:
  ~IClient() = default;
};

// Passes messages from the game server to a component while it is active:
//   void ChatPanel::OnActive() { ListenUntilInactive(ClientNetwork::AddHandler(this, &ChatPanel::RcvChat)); }
//   void ChatPanel::RcvChat(const Common::ChatMessageToC& chat) { … }
// Several components can listen for the same message, which is logged once. If a handler throws, the error is logged,
// and the other handlers still receive the message.
struct ClientNetwork {
  template <class C, class M> static Subscription AddHandler(C* component, void (C::*method)(const M&)) {
    return AddHandler<M>(*component, [component, method](const M& message) { (component->*method)(message); });
  }
  // The same for a lambda: AddHandler<Common::ChatMessageToC>(*this, [this](auto& chat) { … })
  template <class M, class F> static Subscription AddHandler(const Component& component, F handler) {
    UserAgent* user = Util::GetUser();
    if (!user) return {[] {}};  // there is nothing to unsubscribe from
    return user->AddListener<M>([target = Ref<const Component>(component), handler](UserAgent&, const M& message) {
      if (target) handler(message);
    });
  }

  // ---- not used by the app
  static inline Hook<IClient*()> GameClient;  // returns the client of the open table on the local network
  // Leaves the table on the local network and drops the actions that still wait to be shown there.
  static inline Hook<void()> Disconnect;
};

// Closes the connection, if there is one. If `isShowPopup` is true and the login scene is open, that scene shows that
// the connection was lost. `reason` is only logged.
void CloseNexlowSocket(bool isShowPopup, const std::string& reason);
inline PerRun<bool> isShowDisconnectPopup;  // whether the login scene shows a popup when the connection is lost

// Reads a message from the payload of a login or of another reply of the network library, and logs the message's name.
// Returns nothing if the message is missing or unreadable.
template <class M> std::optional<M> ReadPayload(const Payload& payload) {
  std::optional<M> message;
  TryOrLog("ReadPayload", WireName<M>().c_str(), [&] { message = payload.Read<M>(); });
  if (message) ShowMessageLog(Direction::Received, WireName<M>());
  return message;
}

void RequestEnterLobby(GameType game);  // AIO and None mean the lobby of the all-in-one app

Payload GetDevicePayload();  // describes this device; sent with the authentication

}  // namespace plazio
