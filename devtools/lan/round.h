// The game at a table on the local network: each player gets five cards, and after two seconds all hands are revealed.
#pragma once
#include <set>

#include "devtools/lan/client_and_host.h"

namespace plazio {

class RoundClient : public Client {  // buys in at the start, and shows the host's messages
 public:
  void OnFirstFrame() override;        // buys in; on the host's device, first starts the RoundHost
  void OnBtnLeave() { Disconnect(); }  // if the host leaves, the table closes for all players
  void OnBtnDeal();                    // starts the next hand; only the host has this button

 private:
  // Shows this player's new hand, or the hands of all players and the winner.
  void ClientRecvPacketFromHost(const PacketData& packet) override;
  void ShowPlayers();
  void OnPlayerJoin(int, const lan::LanPlayer& player);     // shows that another player has joined
  void OnPlayerLeave(int, const lan::LanPlayer& player);    // shows that another player has left
  void AddCards(Object& holder, const lan::LanHand& hand);  // adds the cards' pictures to `holder`

  Ref<Label> news_;            // the latest event, such as who has won, or the kind of the player's new hand
  Ref<Label> players_;         // names of all players at the table
  Ref<Object> ownHand_;        // parent of this player's cards
  Ref<Object> results_;        // parent of the rows with all players' hands
  Ref<Object> deal_;           // button for the next hand; only the host sees it
  TemplateRef card_, result_;  // a card, and a row of `results_`
  FIELDS(RoundClient, Client, OnBtnLeave, OnBtnDeal, news_, players_, ownHand_, results_, deal_, card_, result_)
};

class RoundHost : public Host {  // deals the cards, and decides who wins
 public:
  void Deal();  // does nothing with fewer than two players, or while a hand is being played

 private:
  void SetupCallBack() override;                    // lets OnBuyIn handle the players' buy-ins
  void OnBuyIn(const PacketData& packet) override;  // also deals, if enough players have bought in
  // The player takes part no longer, unless they have already reconnected.
  void OnPlayerLeave(int channelID, const lan::LanPlayer& player) override;
  Routine PlayHand();                        // deals, waits two seconds, and sends all hands, the best one first
  std::set<std::string> boughtInPlayerIds_;  // by PermanentPlayerId
  bool isHandRunning_ = false;
  FIELDS(RoundHost, Host)
};

}  // namespace plazio
