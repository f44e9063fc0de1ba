// Popups that say why the player was signed out or missed a hand: a ban, a sign-in on another device, a lost
// connection.
#pragma once
#include "net/packet.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

// Disables the reconnect, deletes the stored login, and shows which other device has the session. When the player
// closes the popup, they are signed out, and `openNextScene` is called. If the payload does not name the reason, this
// only disables the reconnect, closes the busy overlay and returns false. If the ban alert is already open, this
// changes nothing and returns true.
bool TrySignOutWithReason(const Payload& payload, std::function<void()> openNextScene);

// Shows that the server banned the player and signs them out.
class ForceKickoutComponent : public SingletonDontDestroy<ForceKickoutComponent> {
 public:
  static inline Event<> playerBanned;  // the lobby then stops its repeated requests
  static bool IsBanAlertOpen() { return HasInstance() && Instance()->banAlert_; }
  void OnFirstFrame() override;

 private:
  void RcvBan(const Common::BanUserNoti& ban);
  Ref<PopupBase> banAlert_;
  FIELDS(ForceKickoutComponent, Component)
};

// In spite of its name, this shows an alert in the lobby: a hand continued without the player. Tables request the alert
// when the player cannot return to them. No alert appears if the login leads to a table again, or if the server sends
// the result of the missed hand, which the lobby shows instead.
class WebGLVisibilityChangeEvent : public SingletonDontDestroy<WebGLVisibilityChangeEvent> {
 public:
  // Requests the alert, which waits for the next user record. Sets MyInfo::isInitialized to false until then.
  void ShowPopupKickOut();
  void OnFirstFrame() override;    // starts to listen for the missed hand's result; a change of gold cancels the alert
  Event<bool> onVisibilytyChange;  // never raised yet; the value would be whether the app has the focus

 private:
  Routine ShowMissedHandAlert();
  FIELDS(WebGLVisibilityChangeEvent, Component)
};

}  // namespace plazio
