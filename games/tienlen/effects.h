// The effects of Tien len. A clientIndex is a seat's position on the screen.
#pragma once
#include "games/tienlen/table_parts.h"
#include "games/tienlen/thrown_cards.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "table/effect_manager.h"

namespace plazio {

// Shows plays that fly to the table, bombs, badges with the players' places, and hands that win outright.
class TienlenEffectManager : public EffectManager {
 public:
  void Initialize() override;        // hides all effects, and removes the cards on the table
  void SetGameResult() override;     // hides the bomb and the cards that bombs have beaten
  void SetGameResultEnd() override;  // hides everything
  // Shows the bomb and the cards that are on the table when the player enters or reconnects.
  virtual void SetRoomInfo(const Tienlen::TienLenRoomInfo& room, int bombClientIndex,
                           const std::vector<CardData>& tableCards);
  void SetRoundEnd();  // hides the bomb and the cards on the table

  // Moves the cards from the player's hand to the table. Does nothing for a pass. catchedCards: the cards on the table
  // that this play beats as a bomb.
  Routine ThrowCard(Ref<TienlenPlayerUI> throwPlayer, std::vector<CardData> cards, std::vector<CardData> catchedCards);
  // Shows one of two steps; the message says which. After a play that is a bomb, a bomb with a multiplier flies to the
  // player whose cards were beaten (ThrowBombAnimation). If nobody beats that play, the bomb explodes (FireBomb), and
  // the balances of both players change.
  Routine ShowBombAnimation(Tienlen::BombInfo bomb, Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to);
  // Moves the cards of a hand that wins outright to the middle of the table.
  Routine ShowSpecialEffect(Ref<TienlenPlayerUI> throwPlayer, Tienlen::GameResultInfo winner, TienlenJocbo jocbo);
  // Shows that nobody has won the hand. Returns how long that takes.
  Seconds ShowDrawGameEffect() { return drawGameEffect_->ShowText("@Tienlen_Draw"); }
  // Shows the name of a hand that wins outright, at its player's seat. Returns how long that takes.
  Seconds ShowPlayerJocboEffect(const PlayerUI& player, TienlenJocbo jocbo);
  void ShowRankEffect(int clientIndex, TienlenRank rank);  // shows a badge with the player's place
  void HideRankEffect();                                   // hides the badges of all seats
  virtual void HideBomb();                                 // also hides the amounts that were paid for it

 protected:
  // Whether all cards that bombs have beaten lie in one row. False: there is a row for each player.
  virtual bool UseAllBombCard() const { return true; }
  // The bomb flies to `to`, whose cards it has beaten.
  virtual Routine ThrowBombAnimation(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple);
  virtual void ShowBombSenderAnimation(const PlayerUI& player);  // shows the face of the player who has thrown the bomb
  // The bomb explodes at `to`, who pays for it.
  virtual Routine FireBomb(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple);
  // Shows at both seats what the bomb's player wins and the other one loses. Returns how long that takes.
  virtual Seconds ShowBombMoney(int winnerClientIndex, int loserClientIndex, int64_t money, int multiple);

  TienlenCardEffectManager& Cards() const { return *cardEffectManager_; }  // the cards on the table

 private:
  void HideBombBadgesAndTexts();                // all except the cards on the table and the level-ups
  void SetBomb(int clientIndex, int multiple);  // shows a bomb at this seat, without its flight
  // Relative to the middle of the table.
  Vec2 BombPosition(int clientIndex) const { return bombPosition_.at(clientIndex)->position.Flat(); }

  Ref<TienlenSpeicalEffect> drawGameEffect_;         // says that nobody has won
  Ref<TienlenBomb> bombSetEffect_, bombFireEffect_;  // a bomb that waits at a seat, and one that explodes
  Ref<TienlenBombSender> bombSenderEffect_;  // a laughing face at the seat of the player who has thrown the bomb
  Ref<TienlenCardEffectManager> cardEffectManager_;  // the cards on the table
  // By position on the screen: where a seat's bomb lies, and where its bomb money, its badge and its hand's name show.
  std::vector<Ref<Object>> bombPosition_, bombMoneyParent_, playerPosProfile_, jocboPosition_;
  // Amounts paid for bombs, badges (won, lost, first to fourth place), and names of hands that win outright.
  RecycleMono::Manager bombMoneyPool_, winEffectPool_, loseEffectPool_, rankEffectPool_, playerJocboPool_;
  FIELDS(TienlenEffectManager, EffectManager, drawGameEffect_, bombSetEffect_, bombFireEffect_, bombSenderEffect_,
         cardEffectManager_, bombPosition_, bombMoneyParent_, playerPosProfile_, jocboPosition_, bombMoneyPool_,
         winEffectPool_, loseEffectPool_, rankEffectPool_, playerJocboPool_)
};

}  // namespace plazio
