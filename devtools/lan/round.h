// The game at a table on the local network. Each player gets five cards, and all cards are revealed two seconds later.
#pragma once
#include <set>

#include "devtools/lan/client_and_host.h"

namespace plazio {

class RoundClient : public Client {  // buys in at the start and shows the host's messages
 public:
  void OnFirstFrame() override;        // on the host's device, also starts the RoundHost
  void OnBtnLeave() { Disconnect(); }  // if the host leaves, the table closes for all players
  void OnBtnDeal();                    // starts the next hand

 private:
  void ClientRecvPacketFromHost(const PacketData& packet) override;
  void ShowOwnCards(const lan::LanHand& hand);
  void ShowResult(const lan::LanRoundResult& result);
  void ShowPlayers();
  void OnPlayerJoin(int, const lan::LanPlayer& player);
  void OnPlayerLeave(int, const lan::LanPlayer& player);
  void AddCards(Object& holder, const lan::LanHand& hand);

  Ref<Label> news_;            // the latest event, such as who won, or the combination of the local player's cards
  Ref<Label> players_;         // names of all players at the table
  Ref<Object> ownHand_;        // parent of the local player's cards
  Ref<Object> results_;        // parent of the rows with all players' cards
  Ref<Object> deal_;           // button for the next hand; only the host sees it
  TemplateRef card_, result_;  // a card, and a row of `results_`
  FIELDS(RoundClient, Client, OnBtnLeave, OnBtnDeal, news_, players_, ownHand_, results_, deal_, card_, result_)
};

class RoundHost : public Host {  // deals the cards and decides who wins
 public:
  void StartHandIfPossible();  // does nothing with fewer than two players, or while a hand is being played

 private:
  void SetupCallBack() override;
  void OnBuyIn(const PacketData& packet) override;  // also calls StartHandIfPossible
  // Cancels the player's buy-in, unless the player already reconnected.
  void OnPlayerLeave(int channelID, const lan::LanPlayer& player) override;
  Routine PlayHand();
  std::set<std::string> participantIds_;  // permanent ids of the players who get cards in the next hand
  bool isHandRunning_ = false;
  FIELDS(RoundHost, Host)
};

}  // namespace plazio
