// Popups for a session that did not end by the player's choice: a ban, a login on another device, a missed hand.
#pragma once
#include "net/packet.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

// Tells the player which other device has taken over the session. When the player closes the popup, it signs them out
// and calls `leave`. Returns false and shows nothing if the server has given no reason.
bool ShowForceLogoutPopup(const Payload& payload, std::function<void()> leave);

class ForceKickoutComponent : public SingletonDontDestroy<ForceKickoutComponent> {
 public:
  static inline Event<> playerBanned;  // tells the lobby to end its repeated requests
  static bool IsBanAlertOpen() { return HasInstance() && Instance()->banAlert_; }
  void OnFirstFrame() override;

 private:
  void RcvBan(const Common::BanUserNoti& ban);
  Ref<PopupBase> banAlert_;
  FIELDS(ForceKickoutComponent, Component)
};

// Tells the player in the lobby that the hand went on without them. Tables request this when the player cannot return.
// The notice is dropped if the login leads to a table again, or if the server sends the result of the missed hand.
class WebGLVisibilityChangeEvent : public SingletonDontDestroy<WebGLVisibilityChangeEvent> {
 public:
  void ShowPopupKickOut();
  void OnFirstFrame() override;
  Event<bool> onVisibilytyChange;  // whether the app has the focus; not raised yet

 private:
  Routine ShowMissedHandAlert();
  FIELDS(WebGLVisibilityChangeEvent, Component)
};

}  // namespace plazio
