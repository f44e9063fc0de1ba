// What ends a session from outside: a ban, and the notice of a game that went on without the player.
#pragma once
#include "net/packet.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"

namespace plazio {

// Another device has taken his place. The player reads which, and is signed out; then `leave` shows the way on. False:
// the server does not say why, and he has been told nothing.
bool ShowForceLogoutPopup(const Payload& payload, std::function<void()> leave);

class ForceKickoutComponent : public SingletonDontDestroy<ForceKickoutComponent> {
 public:
  static inline Event<> stopRequests;  // a lobby that asks again and again has to stop
  static bool IsBanNoticeOpen() { return HasInstance() && Instance()->banNotice_; }  // that he is banned
  void OnFirstFrame() override;

 private:
  void RcvBan(const Common::BanUserNoti& ban);
  Ref<PopupBase> banNotice_;
  FIELDS(ForceKickoutComponent, Component)
};

// Tables ask for it when they cannot take the player back: he reads it in the lobby, unless the sign-in leads him to a
// table again, or the server tells him what his hand has brought.
class WebGLVisibilityChangeEvent : public SingletonDontDestroy<WebGLVisibilityChangeEvent> {
 public:
  void ShowPopupKickOut();
  void OnFirstFrame() override;
  Event<bool> onVisibilytyChange;  // whether the app has the focus; nothing raises it yet

 private:
  Routine ShowNoticeInLobby();
  FIELDS(WebGLVisibilityChangeEvent, Component)
};

}  // namespace plazio
