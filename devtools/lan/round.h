// The game at a table on the local network: each player gets five cards, and after two seconds all hands are revealed.
#pragma once
#include <set>

#include "devtools/lan/client_and_host.h"

namespace plazio {

class RoundClient : public Client {  // buys in at the start, and shows the host's messages
 public:
  void OnFirstFrame() override;
  void OnBtnLeave() { Disconnect(); }
  void OnBtnDeal();  // starts the next hand; only the host has this button

 private:
  void ClientRecvPacketFromHost(const PacketData& packet) override;
  void ShowPlayers();
  void OnPlayerJoin(int, const lan::LanPlayer& player);
  void OnPlayerLeave(int, const lan::LanPlayer& player);
  void AddCards(Object& holder, const lan::LanHand& hand);
  Ref<Label> news_, players_;
  Ref<Object> ownHand_, results_, deal_;
  TemplateRef card_, result_;
  FIELDS(RoundClient, Client, OnBtnLeave, OnBtnDeal, news_, players_, ownHand_, results_, deal_, card_, result_)
};

class RoundHost : public Host {  // deals the cards, and decides who wins
 public:
  void Deal();  // does nothing with fewer than two players, or while a hand is being played

 private:
  void SetupCallBack() override;
  void OnBuyIn(const PacketData& packet) override;  // also deals, if enough players have bought in
  void OnPlayerLeave(int channelID, const lan::LanPlayer& player) override;
  Routine PlayHand();
  std::set<std::string> playerIds_;  // of the players who have bought in
  bool isHandRunning_ = false;
  FIELDS(RoundHost, Host)
};

}  // namespace plazio
