// The seats of Tien len: who is dealt what, who is on turn, and what he has to beat.
#pragma once
#include "games/tienlen/pick.h"
#include "table/player_manager.h"

namespace plazio {

class TienlenPlayerManager : public PlayerManager {
 public:
  std::vector<int> GetSeatOrder(int playerMaxCount) const override;
  virtual bool IsShowCardCount(ChannelType channel) const;  // everybody may know how many cards are left
  virtual bool ShowCardCountOnResult() const { return false; }

  // False when the player is not among those who sit there.
  virtual bool SetRoomInfo(const Tienlen::RoomInfoReply& info);
  void SetGameStart() override;
  void SetRoundEnd();
  void SetThrowCard(std::vector<CardData> cards) { throwCardList_ = std::move(cards); }
  const std::vector<CardData>& ThrowCardList() const { return throwCardList_; }  // to be beaten; none: a lead

  TienlenPlayerUI* GetTienlenPlayerUI(int serverIndex) const;
  TienlenPlayerUI& UserUI() const { return Of(User()); }
  bool JoinTienlenPlayer(const Tienlen::TienLenRoomPlayerInfo& info, bool isRoomStateWait);
  void ShowCardCountAll();
  std::vector<TienlenPlayerUI*> Playing() const;  // who has been dealt in and is not out yet

  void SetTurnStart(int playerServerIndex, float flowTime);  // seconds of it that are gone already
  void GoOnWithTurn();                                       // the player's: what he did was refused

  // ---- who begins
  virtual Routine StartSelectTurnCard(Tienlen::SelectTurnCardToC pick);
  Seconds SelectTurnCard(const Tienlen::SunSelectCardInfo& picked);
  void RefreshCardTouch();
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
  virtual Routine CoDealCard(std::vector<ReceiveCardData> cards);  // the first card of all, then the second …

 private:
  static TienlenPlayerUI& Of(PlayerUI& seat) { return dynamic_cast<TienlenPlayerUI&>(seat); }
  float maxTimeSelectCard_ = 6, maxTimeThrowCard_ = 10;  // seconds, as players see them
  double turnBegan_ = 0;
  bool isCardCountShown_ = false;
  std::vector<CardData> throwCardList_;
  std::vector<Ref<CardUI>> effectCardStack_;  // what is dealt, while it lies in the middle
  Ref<TienlenBossDecideManager> bossDecideManager_;
  FIELDS(TienlenPlayerManager, PlayerManager, bossDecideManager_)
};

}  // namespace plazio
