// The app's one road to the game server once the player is signed in.
#pragma once
#include "core/game_ids.h"
#include "engine/engine.h"
#include "net/user_agent.h"
#include "protocol/send_mode.h"
#include "toolkit/packet_log.h"
#include "toolkit/util.h"

namespace plazio {

// For developers who look at screens without a server: questions show that they wait, and nothing is sent.
inline PerRun<bool> isTestMode;

class BrovikNetworkSender {
 public:
  static constexpr int requestTimeoutMilliseconds = 2000,
                       roomInfoTimeoutMilliseconds = 20000;  // as servers expect them in the header

  // Without a login nothing is sent, and the connection is restored; what was to be sent is lost.
  // An answer comes as an ordinary message, to whoever listens for its type; the number is what Ask knows it by, 0 if
  // it has none.
  static int Send(const Message& message) { return Send(message, SendModeOf(message)); }
  static int Send(const Message& message, SendMode sendMode);  // for those that go both ways
  static int Request(const Message& message,
                     int timeout = requestTimeoutMilliseconds);  // in its turn, whatever its type

  // Who sends it, for requests that a user agent has operations of its own for; null without a login, as above.
  static UserAgent* GetUserOrReconnect(const Message& message, const char* what = " Request");

  static inline Hook<void()> restoreConnection;  // filled by the reconnect manager
};

struct IClient {
  virtual void Disconnect() = 0;

 protected:
  ~IClient() = default;
};

// Messages from the game server, for as long as a component is active:
//   void ChatPanel::OnActive() { Listen(ClientNetwork::AddHandler(this, &ChatPanel::RcvChat)); }
//   void ChatPanel::RcvChat(const Common::ChatMessageToC& chat) { … }
// Several components may hear the same message. The line logs it, once, and what a handler throws; the others still
// hear it.
struct ClientNetwork {
  // Of a table on the local network, filled by the one that shows: its client, and the way out of it, which also
  // forgets what still waits to be shown there.
  static inline Hook<IClient*()> GameClient;
  static inline Hook<void()> Disconnect;

  template <class C, class M> static Subscription AddHandler(C* component, void (C::*method)(const M&)) {
    return AddHandler<M>(*component, [component, method](const M& message) { (component->*method)(message); });
  }
  // The same for a call that is not an operation: AddHandler<Common::ChatMessageToC>(*this, [this](auto& chat) { … })
  template <class M, class F> static Subscription AddHandler(const Component& component, F handler) {
    UserAgent* user = Util::GetUser();
    if (!user) return {[] {}};
    return user->AddListener<M>([target = Ref<const Component>(component), handler](UserAgent&, const M& message) {
      if (target) handler(message);
    });
  }
};

// Closes the line, if there is one. The reason is for the log. isShowPopup: the login scene tells the player that his
// connection is lost.
void CloseNexlowSocket(bool isShowPopup, const std::string& reason);
inline PerRun<bool> isShowDisconnectPopup;  // what the last close, or a connect, has said

// What an answer of the library carries for the app, in the log like a message of its own; none when it is missing or
// cannot be read.
template <class Record> std::optional<Record> ReadRecord(const Payload& payload) {
  std::optional<Record> record;
  TryOrLog("ReadRecord", WireName<Record>().c_str(), [&] { record = payload.Read<Record>(); });
  if (record) ShowMessageLog(Direction::Received, WireName<Record>());
  return record;
}

void RequestEnterLobby(GameType game);  // of this game; AIO and None: that of the app for all games

Payload GetDevicePayload();  // who this device is, for the authentication

}  // namespace plazio
