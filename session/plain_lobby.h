// Who is signed in, until the lobby is there.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "toolkit/singleton.h"

namespace plazio {

class LobbySceneManager : public Singleton<LobbySceneManager> {
 public:
  void OnActive() override;
  void OnFirstFrame() override { ReqEnterApp(); }
  void ReqEnterApp();

 private:
  void RcvUserInfo(const Common::UserInfoReply& reply);
  Ref<Label> nickname_, gold_, level_;
  Ref<Sprite> photo_;
  FIELDS(LobbySceneManager, Component, nickname_, gold_, level_, photo_)
};

}  // namespace plazio
