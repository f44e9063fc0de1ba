// The prototype's game: whoever is at the table gets five cards, and after a moment all of them are opened.
#pragma once
#include <set>

#include "devtools/lan/table_talk.h"

namespace plazio {

class RoundClient : public Client {  // buys in when it comes, and shows what the host says
 public:
  void OnFirstFrame() override;
  void OnBtnLeave() { Disconnect(); }
  void OnBtnDeal();  // at the host

 private:
  void ClientRecvPacketFromHost(const PacketData& packet) override;
  void ShowPlayers();
  void SomebodyCame(int, const lan::LanPlayer& player);
  void SomebodyLeft(int, const lan::LanPlayer& player);
  void ShowHand(Object& holder, const lan::LanHand& hand);
  Ref<Label> news_, players_;
  Ref<Object> ownHand_, results_, deal_;
  Template card_, result_;
  FIELDS(RoundClient, Client, OnBtnLeave, OnBtnDeal, news_, players_, ownHand_, results_, deal_, card_, result_)
};

class RoundHost : public Host {
 public:
  void Deal();  // nothing happens with less than two players, or before the last hands are open

 private:
  void SetupCallBack() override;
  void OnBuyIn(const PacketData& packet) override;
  void OnPlayerLeave(int channelID, const lan::LanPlayer& player) override;
  Routine Play();
  std::set<std::string> seated_;  // player ids
  bool isPlaying_ = false;
  FIELDS(RoundHost, Host)
};

}  // namespace plazio
