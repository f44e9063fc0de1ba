// Sends messages to the game server and receives them, once the player is logged in.
#pragma once
#include "core/game_ids.h"
#include "engine/engine.h"
#include "net/user_agent.h"
#include "protocol/send_mode.h"
#include "toolkit/packet_log.h"
#include "toolkit/util.h"

namespace plazio {

// For developers who look at screens without a server. Nothing is sent, and requests show the busy overlay.
inline PerRun<bool> isTestMode;

class BrovikNetworkSender {
 public:
  // For the server, in the request's header. The client itself waits 12 or 20 seconds for the reply.
  static constexpr int requestTimeoutMilliseconds = 2000, roomInfoTimeoutMilliseconds = 20000;

  // If the player is not logged in, the message is dropped and a reconnect starts. Returns the request's number, by
  // which Ask() finds the reply; 0: it has none. All listeners for the reply's type receive it like any other message.
  static int Send(const Message& message) { return Send(message, SendModeOf(message)); }
  static int Send(const Message& message, SendMode sendMode);  // for types that are sent in both modes
  static int Request(const Message& message,
                     int timeout = requestTimeoutMilliseconds);  // always queued, whatever the type's mode

  // For requests that have a method of their own in UserAgent. If the player is not logged in, returns null and starts
  // a reconnect.
  static UserAgent* GetUserOrReconnect(const Message& message, const char* what = " Request");

  static inline Hook<void()> restoreConnection;  // filled by the reconnect manager
};

struct IClient {
  virtual void Disconnect() = 0;

 protected:
  ~IClient() = default;
};

// Passes messages from the game server to a component while it is active:
//   void ChatPanel::OnActive() { Listen(ClientNetwork::AddHandler(this, &ChatPanel::RcvChat)); }
//   void ChatPanel::RcvChat(const Common::ChatMessageToC& chat) { … }
// Several components can listen for the same message. It is logged once. If a handler throws, that is logged, and the
// other handlers still receive the message.
struct ClientNetwork {
  // Filled by the open table on the local network. GameClient returns its client. Disconnect leaves the table and drops
  // the actions that still wait to be shown there.
  static inline Hook<IClient*()> GameClient;
  static inline Hook<void()> Disconnect;

  template <class C, class M> static Subscription AddHandler(C* component, void (C::*method)(const M&)) {
    return AddHandler<M>(*component, [component, method](const M& message) { (component->*method)(message); });
  }
  // The same for a lambda: AddHandler<Common::ChatMessageToC>(*this, [this](auto& chat) { … })
  template <class M, class F> static Subscription AddHandler(const Component& component, F handler) {
    UserAgent* user = Util::GetUser();
    if (!user) return {[] {}};
    return user->AddListener<M>([target = Ref<const Component>(component), handler](UserAgent&, const M& message) {
      if (target) handler(message);
    });
  }
};

// Closes the connection, if there is one. The reason is for the log. isShowPopup: the login scene tells the player that
// the connection is lost.
void CloseNexlowSocket(bool isShowPopup, const std::string& reason);
inline PerRun<bool> isShowDisconnectPopup;  // whether the login scene reports the next lost connection

// Reads the message that the payload of a login or another library call carries, and logs it. Returns nothing if it is
// missing or unreadable.
template <class Record> std::optional<Record> ReadPayload(const Payload& payload) {
  std::optional<Record> record;
  TryOrLog("ReadPayload", WireName<Record>().c_str(), [&] { record = payload.Read<Record>(); });
  if (record) ShowMessageLog(Direction::Received, WireName<Record>());
  return record;
}

void RequestEnterLobby(GameType game);  // AIO and None: the lobby of the all-in-one app

Payload GetDevicePayload();  // identifies this device when the app authenticates

}  // namespace plazio
