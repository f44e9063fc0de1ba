// The seats of a Tien len table. Deals the cards, starts the turns, shows the leader pick, and stores the cards that
// have to be beaten.
#pragma once
#include "games/tienlen/leader_pick.h"
#include "table/player_manager.h"

namespace plazio {

class TienlenPlayerManager : public GamePlayerManager<TienlenPlayerUI> {
 public:
  std::vector<int> GetSeatOrder(int playerMaxCount) const override;
  virtual bool IsShowCardCount(ChannelType channel) const;  // whether players see how many cards the others have
  // Whether the number of cards appears beside cards that are revealed at the end.
  virtual bool ShowCardCountOnResult() const { return false; }

  // Restores the passes and the cards to beat. Removes the cards of an interrupted deal or leader pick.
  virtual void SetRoomInfo(const Tienlen::RoomInfoReply& info);
  void SetGameStart() override;  // also removes the cards of the leader pick
  void SetRoundEnd();            // removes the pass marks; the next player leads
  // Stores the cards that the next player has to beat. `cards` must be in ascending order.
  void SetThrowCard(std::vector<CardData> cards) { throwCardList_ = std::move(cards); }
  const std::vector<CardData>& CardsToBeat() const { return throwCardList_; }  // empty if the next player leads

  void ShowCardCountAll();                        // shows how many cards each player has, if IsShowCardCount allows it
  std::vector<TienlenPlayerUI*> Playing() const;  // players who still have cards to play

  // Starts the player's timer. If it is the local player's turn, they can now play. `flowTime` is the number of seconds
  // that the turn already took.
  void SetTurnStart(int playerServerIndex, float flowTime);
  void AllowTurnRetry();  // continues the local player's turn after the server has refused the play

  // ---- leader pick: the player with the best "turn card" plays first

  // Shows the face-down cards, and lets the local player pick one.
  virtual Routine StartSelectTurnCard(Tienlen::SelectTurnCardToC pick);
  Routine SelectTurnCard(Tienlen::SunSelectCardInfo picked);  // shows that a player picked this card
  // Lets the local player pick again after another player was quicker to pick the card.
  void AllowPickRetry();
  // Turns over the picked cards, shows who plays first, and removes the cards.
  Routine ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result);

  // ---- cards

  // Updates all balances, deals the cards, and sorts the local player's. Players who get no cards wait for the next
  // hand.
  Routine CoReceiveCard(Tienlen::StartGameToC start);
  // Reveals these players' cards at the end of the hand. Returns how long that takes.
  Seconds ResultCardOpen(const std::vector<Tienlen::GameResultInfo>& results);
  // Returns the seat indexes of all players, with the boss first. Returns an empty list if the boss left.
  std::vector<int> GetOrderedServerListByBoss() const;

 protected:
  // A card that is dealt to a player.
  struct ReceiveCardData {
    Ref<TienlenPlayerUI> player;
    CardData card;
  };
  void SendMoveOnTimeOut() override;
  // `cards` begins with the first card of each player, then has the second of each, and so on.
  virtual Routine CoDealCard(std::vector<ReceiveCardData> cards);

 private:
  float maxTimeSelectCard_ = 6, maxTimeThrowCard_ = 10;  // seconds that players see; the server waits longer
  double turnStartedAt_ = 0;                             // when the turn or the leader pick started, by GameTime()
  bool isCardCountPublic_ = false;                       // the result of IsShowCardCount for this room
  std::vector<CardData> throwCardList_;                  // the result of CardsToBeat
  std::vector<Ref<CardUI>> effectCardStack_;             // cards in the table's centre that are still to be dealt
  Ref<TienlenBossDecideManager> bossDecideManager_;
  FIELDS(TienlenPlayerManager, GamePlayerManager, bossDecideManager_)
};

}  // namespace plazio
