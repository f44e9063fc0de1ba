// The free gold of the lobby: how often he can still take some today, and when the next time is.
#pragma once
#include "core/localizing.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "toolkit/singleton.h"
#include "widgets/game_button.h"

namespace plazio {

class LobbyFreeGoldComponent : public Singleton<LobbyFreeGoldComponent>, public ILocalizeLanguageReceiver {
 public:
  void SetInfo(int count, int64_t remainTime);  // claims left today; ms until the next one
  void ReqFreeGold() { Start(Claim()); }
  void LocalizeText() override;
  void OnActive() override;

 private:
  void Enable(int64_t remainTime);
  void Disable();
  void SetButton(bool isEnabled);
  void RcvFreeGoldInfo(const Common::FreeGoldInfoReply& info);
  Routine UpdateRemainTime();
  Routine Claim();

  bool isInitialized_ = false;
  int remainCount_ = 0;
  double lastTime_ = 0;  // real time at which the wait ends
  Running countdown_;
  Ref<Label> remainCountText_, descText_, remainTimeText_;
  Maybe<GameButton> gameButton_;
  FIELDS(LobbyFreeGoldComponent, Component, remainCountText_, descText_, remainTimeText_, gameButton_, ReqFreeGold)
};

}  // namespace plazio
