// The seats of Tien len for two players, the leader pick, and the cards for which the loser pays.
#pragma once
#include "games/tienlen/player_manager.h"
#include "games/tienlen/vs/penalties.h"

namespace plazio {

class TienlenVSPlayerUI : public TienlenPlayerUI {
 public:
  void SetGameResult() override;  // turns all cards face-down, to reveal them one by one later
  void PlaySoundTurnStart() const override;

 private:
  void PlayPassSound() const override;
  FIELDS(TienlenVSPlayerUI, TienlenPlayerUI)
};

// Shows the cards of the leader pick in one row, with arrows at the picked ones.
class TienlenVSBossDecideManager : public TienlenBossDecideManager {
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
  TienlenPlayerUI* GetOtherPlayerUI(int serverIndex) const;  // null if there is no other player
  // Marks the penalty's cards in the loser's hand, and sets the penalty's position. If the penalty is for the whole
  // hand, also multiplies it by the number of cards. Returns how long the animation takes.
  Seconds ShowPenalty(int losePlayerServerIndex, PenaltyData& penalty);

 private:
  Routine CoDealCard(std::vector<ReceiveCardData> cards) override;  // cards fly from the middle, without a pile
  FIELDS(TienlenVSPlayerManager, TienlenPlayerManager)
};

}  // namespace plazio
