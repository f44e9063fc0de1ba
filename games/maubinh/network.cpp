#include "games/maubinh/network.h"

#include "core/all_in_one.h"
#include "core/packet_log.h"
#include "games/maubinh/game_manager.h"
#include "session/network.h"
#include "toolkit/indicator.h"

namespace plazio {

COMPONENT(MBNetWork)

void MBNetWork::OnActive() {
  MBGameManager& game = *MBGameManager::Instance();
  const auto hear = [this, &game]<class M>(void (MBGameManager::*act)(const M&)) {
    UserAgent* user = Util::GetUser();
    if (!user) return;
    Listen(user->AddListener<M>([game = Ref(game), act](UserAgent&, const M& message) {
      ShowMessageLogStoC(message);
      if (game) Guard(*game, WireName<M>().c_str(), [&] { ((*game).*act)(message); });
    }));
  };
  hear(&MBGameManager::StartGame);
  hear(&MBGameManager::EndGameNoti);
  hear(&MBGameManager::NaturalNoti);
  hear(&MBGameManager::ReMainTimeNoti);
  hear(&MBGameManager::SubmitCardUpdateNoti);
  hear(&MBGameManager::CardArrangementUpdateRes);
  hear(&MBGameManager::SubmitCardRes);
  hear(&MBGameManager::PlayerExitRoom);
  hear(&MBGameManager::UpdateRoomInfo);
  hear(&MBGameManager::KickOut);
  hear(&MBGameManager::AddPlayerToRoom);
  hear(&MBGameManager::ShowChannelUserList);
  hear(&MBGameManager::ChatMessage);
  hear(&MBGameManager::Disconnect);
  hear(&MBGameManager::Emoticon);
  hear(&MBGameManager::ExpressFeeling);
  hear(&MBGameManager::PlayerInviteResult);
  hear(&MBGameManager::BossCanStartGame);
  if (auto reconnect = ReconnectManager::Instance()) {
    Listen(reconnect->onConnectResult.Add(&game, &MBGameManager::OnReconnect));
  }
}

// ---- what the table says ------------------------------------------------------------------------
template <class M, class Set> static void Send(const Set& set) {
  M message;
  set(message);
  BrovikNetworkSender::Send(message);
}

void MBNetWork::RequestRoomInfo() {
  if (AllinOneAssetBundleManager::UseAssetBundle) return BrovikNetworkSender::Send(Aiocommon::AIORoomInfoRequest());
  BrovikNetworkSender::Send(Common::RoomInfoRequest());
}

void MBNetWork::RequestStartGame() {
  if (AllinOneAssetBundleManager::UseAssetBundle) return BrovikNetworkSender::Send(Aiocommon::AIOStartGameToS());
  BrovikNetworkSender::Send(Common::StartGameToS());
}

void MBNetWork::RequestArrangementCardUpdate(const Common::MBCardArrangement& arrangement) {
  Indicator::Instance()->BlockUI();
  Send<Common::MBCardArangementUpdateReq>([&](auto& request) { *request.mutable_cardarrangement() = arrangement; });
}

void MBNetWork::RequestSubmitCards(const Common::MBCardArrangement& arrangement) {
  Indicator::Instance()->BlockUI();
  Send<Common::MBSubmitCardReq>([&](auto& request) { *request.mutable_cardarrangement() = arrangement; });
}

void MBNetWork::RequestExitGame(bool isPause) {
  Send<Common::ExitRoomToS>([=](auto& exit) { exit.set_is_pause(isPause); });
}
void MBNetWork::RequestChannelUserList() {
  Send<Common::ChannelUserListToS>([](auto& wish) { wish.set_size(0); });
}
void MBNetWork::RequestEmoticon(int emoticon) {
  Send<Common::EmoticonToS>([=](auto& said) { said.set_emoticon_type(emoticon); });
}
void MBNetWork::RequestChat(const std::string& message) {
  Send<Common::ChatMessageToS>([&](auto& said) { said.set_message(message); });
}

}  // namespace plazio
