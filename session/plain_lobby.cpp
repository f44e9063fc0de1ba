#include "session/plain_lobby.h"

#include "core/money.h"
#include "core/my_info.h"
#include "session/network.h"

namespace plazio {

COMPONENT(LobbySceneManager)

void LobbySceneManager::OnActive() { Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvUserInfo)); }

void LobbySceneManager::ReqEnterApp() { BrovikNetworkSender::Request(Common::EnterAppReq()); }

void LobbySceneManager::RcvUserInfo(const Common::UserInfoReply& reply) {
  if (!reply.has_user_info()) return;
  MyInfo& me = MyInfo::Instance();
  me.SetUserInfo(reply.user_info());
  me.isInitialized = true;
  nickname_->text = Typed(me.NIckname());
  gold_->text = ToMoneyString(me.GameMoney());
  level_->text = Format("LV. {0}", static_cast<int>(me.Level()));
  photo_->picture = me.GetProfileInfo().avatarID == 2 ? "avatar-woman" : "avatar-man";
}

}  // namespace plazio
