// The seats of a Tien len table.
#pragma once
#include "games/tienlen/leader_pick.h"
#include "table/player_manager.h"

namespace plazio {

// Deals the cards, starts the turns, shows the leader pick, and stores the cards that have to be beaten.
class TienlenPlayerManager : public GamePlayerManager<TienlenPlayerUI> {
 public:
  // Returns the clientIndex of each seat. The first seat is the player's own; the others follow in the server's order.
  std::vector<int> GetSeatOrder(int playerMaxCount) const override;
  virtual bool IsShowCardCount(ChannelType channel) const;  // whether players see how many cards the others have
  // Whether the number of cards shows beside a hand that is revealed at the end.
  virtual bool ShowCardCountOnResult() const { return false; }

  // Restores the passes and the cards to beat, and stops a running deal or leader pick.
  virtual void SetRoomInfo(const Tienlen::RoomInfoReply& info);
  void SetGameStart() override;  // also removes the cards of the leader pick
  void SetRoundEnd();            // removes the pass marks; the next player leads
  // Stores the cards that the next player has to beat.
  void SetThrowCard(std::vector<CardData> cards) { throwCardList_ = std::move(cards); }
  const std::vector<CardData>& CardsToBeat() const { return throwCardList_; }  // empty: the next player leads

  void ShowCardCountAll();                        // shows how many cards each player has, if IsShowCardCount allows it
  std::vector<TienlenPlayerUI*> Playing() const;  // players who still have cards to play

  // Starts the player's timer. If it is the player's own turn, they can now play. flowTime: seconds that have already
  // passed.
  void SetTurnStart(int playerServerIndex, float flowTime);
  void AllowTurnRetry();  // the server has refused the player's play

  // ---- leader pick: the player with the best "turn card" plays first

  // Shows the face-down cards, and lets the player pick one.
  virtual Routine StartSelectTurnCard(Tienlen::SelectTurnCardToC pick);
  Routine SelectTurnCard(Tienlen::SunSelectCardInfo picked);  // a player has picked this card
  void AllowPickRetry();                                      // another player was quicker to pick this card
  // Turns over the picked cards, shows who plays first, and removes the cards.
  Routine ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result);

  // ---- cards

  // Deals all cards, and sorts the player's own. Players who get none wait for the next hand.
  Routine CoReceiveCard(Tienlen::StartGameToC start);
  // Reveals these players' hands at the end. Returns how long that takes.
  Seconds ResultCardOpen(const std::vector<Tienlen::GameResultInfo>& results);
  // Returns the taken seats, by the server's numbers, with the boss first. Empty if the boss has left.
  std::vector<int> GetOrderedServerListByBoss() const;

 protected:
  // A card that is dealt to a player.
  struct ReceiveCardData {
    Ref<TienlenPlayerUI> player;
    CardData card;
  };
  void SendMoveOnTimeOut() override;  // tells the server, and ends the player's turn
  // `cards`: the first card of each player, then the second, and so on.
  virtual Routine CoDealCard(std::vector<ReceiveCardData> cards);

 private:
  float maxTimeSelectCard_ = 6, maxTimeThrowCard_ = 10;  // seconds that players see; the server waits longer
  double turnOrPickStartedAt_ = 0;                       // in GameTime()
  bool isCardCountShown_ = false;
  std::vector<CardData> throwCardList_;              // the cards to beat; empty: the next player leads
  std::vector<Ref<CardUI>> effectCardStack_;         // cards in the middle that are still to be dealt
  Ref<TienlenBossDecideManager> bossDecideManager_;  // the leader pick
  FIELDS(TienlenPlayerManager, GamePlayerManager, bossDecideManager_)
};

}  // namespace plazio
