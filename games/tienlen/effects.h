// Shows plays that fly to the table, bombs, badges with the players' places, and outright wins. A clientIndex is a
// seat position.
#pragma once
#include "games/tienlen/table_parts.h"
#include "games/tienlen/thrown_cards.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "table/effect_manager.h"

namespace plazio {

class TienlenEffectManager : public EffectManager {
 public:
  void Initialize() override;        // removes all effects, and the cards on the table
  void SetGameResult() override;     // hides the bomb and the beaten cards
  void SetGameResultEnd() override;  // removes all effects, and the cards on the table
  // Shows the bomb and the cards that are on the table when the local player enters or reconnects.
  virtual void SetRoomInfo(const Tienlen::TienLenRoomInfo& room, int bombClientIndex,
                           const std::vector<CardData>& tableCards);
  void SetRoundEnd();  // hides the bomb and the cards on the table

  // Moves the cards from the player's seat to the table. Does nothing for a pass. `catchedCards` are the cards on the
  // table that this play beats as a bomb.
  Routine ThrowCard(Ref<TienlenPlayerUI> throwPlayer, std::vector<CardData> cards, std::vector<CardData> catchedCards);
  // For BombState::Set, a bomb with a multiplier flies to the player whose cards were beaten. For BombState::Fire, the
  // bomb explodes, because nobody has beaten it, and the balances of both players change.
  Routine ShowBombAnimation(Tienlen::BombInfo bomb, Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to);
  // Moves the cards that win outright to the centre of the table, and shows their name there.
  Routine ShowSpecialEffect(Ref<TienlenPlayerUI> winner, Tienlen::GameResultInfo result, TienlenJocbo jocbo);
  // Announces that the hand ends in a draw. Returns how long the text takes.
  Seconds ShowDrawGameEffect() { return drawGameEffect_->ShowText("@Tienlen_Draw"); }
  // Shows at the player's seat the name of the combination that wins outright. Returns how long that takes.
  Seconds ShowPlayerJocboEffect(const PlayerUI& player, TienlenJocbo jocbo);
  void ShowRankEffect(int clientIndex, TienlenRank rank);  // shows this badge; does nothing for None
  void HideRankEffect();                                   // hides the badges of all seats
  virtual void HideBomb();                                 // also hides the amounts that were paid for it

 protected:
  // Whether all beaten cards lie in one row. Otherwise, there is a row for each player.
  virtual bool UseAllBombCard() const { return true; }
  // The bomb flies to `to`, whose cards it beat.
  virtual Routine ThrowBombAnimation(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple);
  virtual void ShowBombSenderAnimation(const PlayerUI& player);  // shows a face at the seat of the bomb's player
  // The bomb explodes at `to`, who pays for it.
  virtual Routine FireBomb(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple);
  // Shows at both seats what the bomb's player wins and the other player loses. Returns how long that takes.
  virtual Seconds ShowBombMoney(int winnerClientIndex, int loserClientIndex, int64_t money, int multiple);

  TienlenCardEffectManager& TableCards() const { return *cardEffectManager_; }

 private:
  void HideEffectsExceptCards();                // hides bombs, badges, names at the seats, and the text of a draw
  void SetBomb(int clientIndex, int multiple);  // shows a bomb at this seat, without its flight; ignores -1
  // Relative to the centre of the table.
  Vec2 BombPosition(int clientIndex) const { return bombPosition_.at(clientIndex)->position.Flat(); }

  Ref<TienlenSpeicalEffect> drawGameEffect_;
  Ref<TienlenBomb> bombSetEffect_;   // waits at a seat
  Ref<TienlenBomb> bombFireEffect_;  // explodes
  Ref<TienlenBombSender> bombSenderEffect_;
  Ref<TienlenCardEffectManager> cardEffectManager_;
  std::vector<Ref<Object>> bombPosition_;      // where a bomb waits, by clientIndex
  std::vector<Ref<Object>> bombMoneyParent_;   // where the gold paid for a bomb appears, by clientIndex
  std::vector<Ref<Object>> playerPosProfile_;  // where the badge appears, by clientIndex
  std::vector<Ref<Object>> jocboPosition_;     // where the name of an outright win appears, by clientIndex
  RecycleMono::Manager bombMoneyPool_;
  RecycleMono::Manager winEffectPool_, loseEffectPool_, rankEffectPool_;  // badges: won, lost, or a place from 1 to 4
  RecycleMono::Manager playerJocboPool_;                                  // names of outright wins
  FIELDS(TienlenEffectManager, EffectManager, drawGameEffect_, bombSetEffect_, bombFireEffect_, bombSenderEffect_,
         cardEffectManager_, bombPosition_, bombMoneyParent_, playerPosProfile_, jocboPosition_, bombMoneyPool_,
         winEffectPool_, loseEffectPool_, rankEffectPool_, playerJocboPool_)
};

}  // namespace plazio
