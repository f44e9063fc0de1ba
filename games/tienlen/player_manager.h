// The seats of Tien len: who is dealt what, who is on turn, and what he has to beat.
#pragma once
#include "games/tienlen/leader_pick.h"
#include "table/player_manager.h"

namespace plazio {

class TienlenPlayerManager : public Seats<TienlenPlayerUI> {
 public:
  std::vector<int> GetSeatOrder(int playerMaxCount) const override;
  virtual bool IsShowCardCount(ChannelType channel) const;  // everybody may know how many cards are left
  virtual bool ShowCardCountOnResult() const { return false; }

  virtual void SetRoomInfo(const Tienlen::RoomInfoReply& info);
  void SetGameStart() override;
  void SetRoundEnd();
  void SetThrowCard(std::vector<CardData> cards) { throwCardList_ = std::move(cards); }
  const std::vector<CardData>& CardsToBeat() const { return throwCardList_; }  // to be beaten; none: a lead

  void ShowCardCountAll();
  std::vector<TienlenPlayerUI*> Playing() const;  // who has been dealt in and is not out yet

  void SetTurnStart(int playerServerIndex, float flowTime);  // seconds of it that are gone already
  void AllowTurnRetry();                                     // the player's: what he did was refused

  // ---- who begins
  virtual Routine StartSelectTurnCard(Tienlen::SelectTurnCardToC pick);
  Routine SelectTurnCard(Tienlen::SunSelectCardInfo picked);
  void AllowPickRetry();  // the player's: somebody was quicker
  Routine ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result);

  // ---- cards
  Routine CoReceiveCard(Tienlen::StartGameToC start);
  Seconds ResultCardOpen(const std::vector<Tienlen::GameResultInfo>& results);
  std::vector<int> GetOrderedServerListByBoss() const;

 protected:
  struct ReceiveCardData {
    Ref<TienlenPlayerUI> player;
    CardData card;
  };
  void OnTurnTimeOut() override;
  virtual Routine CoDealCard(std::vector<ReceiveCardData> cards);  // the first card of all, then the second …

 private:
  float maxTimeSelectCard_ = 6, maxTimeThrowCard_ = 10;  // seconds, as players see them
  double timerStartedAt_ = 0;
  bool isCardCountShown_ = false;
  std::vector<CardData> throwCardList_;
  std::vector<Ref<CardUI>> effectCardStack_;  // what is dealt, while it lies in the middle
  Ref<TienlenBossDecideManager> bossDecideManager_;
  FIELDS(TienlenPlayerManager, Seats, bossDecideManager_)
};

}  // namespace plazio
