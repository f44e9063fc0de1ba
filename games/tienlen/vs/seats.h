// The seats of two-player Tien len, the leader pick, and the cards for which the loser pays.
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
  // If `isPlayerAsked`, the mascot asks the local player to pick a card.
  Routine ShowCardList(int cardCount, bool isShowAnimation, bool isPlayerAsked) override;
  Routine ShowBoss(TienlenPlayerUI* player) override;  // shows who plays first

 private:
  // Shows an arrow at the picked card. The arrow points to the player.
  void ShowWhoPicked(TienlenSelectCardInfo& info, PlayerUI& player, int depth) override;
  FIELDS(TienlenVSBossDecideManager, TienlenBossDecideManager)
};

class TienlenVSPlayerManager : public TienlenPlayerManager {
 public:
  std::vector<int> GetSeatOrder(int) const override { return {0, 1}; }
  bool ShowCardCountOnResult() const override { return true; }
  // Returns the opponent of the player on this seat, or null.
  TienlenPlayerUI* GetOtherPlayerUI(int serverIndex) const;
  // Marks the penalty's cards at the loser's seat, and sets the penalty's position. If the penalty is for all cards,
  // also multiplies it by their number. Returns how long the animation takes.
  Seconds ShowPenalty(int losePlayerServerIndex, PenaltyData& penalty);

 private:
  Routine CoDealCard(std::vector<ReceiveCardData> cards) override;  // cards fly from the table's centre, without a pile
  FIELDS(TienlenVSPlayerManager, TienlenPlayerManager)
};

}  // namespace plazio
