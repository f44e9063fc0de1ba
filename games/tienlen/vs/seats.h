// The two seats of a game for two, who begins, and what the loser is made to pay for.
#pragma once
#include "games/tienlen/player_manager.h"
#include "games/tienlen/vs/penalties.h"

namespace plazio {

class TienlenVSPlayerUI : public TienlenPlayerUI {
 public:
  void SetGameResult() override;  // all cards close, to be opened one by one
  void PlaySoundTurnStart() const override;

 private:
  void PlayPassSound() const override;
  FIELDS(TienlenVSPlayerUI, TienlenPlayerUI)
};

class TienlenVSBossDecideManager : public TienlenBossDecideManager {  // one row of cards, and arrows on those picked
 public:
  Routine ShowCardList(int cardCount, bool isShowAnimation, bool isPlayerAsked) override;
  Routine ShowBoss(TienlenPlayerUI* player) override;

 private:
  void ShowWhoPicked(TienlenSelectCardInfo& info, PlayerUI& player, int depth) override;
  FIELDS(TienlenVSBossDecideManager, TienlenBossDecideManager)
};

class TienlenVSPlayerManager : public TienlenPlayerManager {
 public:
  std::vector<int> GetSeatOrder(int) const override { return {0, 1}; }
  bool ShowCardCountOnResult() const override { return true; }
  TienlenPlayerUI* GetOtherPlayerUI(int serverIndex) const;  // none: he is alone
  // Shows in the loser's hand what he pays for, and completes it: where that is, and how many cards count. The time.
  Seconds ShowPenalty(int losePlayerServerIndex, PenaltyData& penalty);

 private:
  Routine CoDealCard(std::vector<ReceiveCardData> cards) override;  // straight from the middle
  FIELDS(TienlenVSPlayerManager, TienlenPlayerManager)
};

}  // namespace plazio
