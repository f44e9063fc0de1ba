// Smaller parts of the Xi to table.
#pragma once
#include "games/xito/seat.h"
#include "table/effect_manager.h"
#include "table/hand_display.h"
#include "table/input_manager.h"
#include "table/table_ui_manager.h"

namespace plazio {

// The top of the table: the pot, the amount to call, and the number of cards.
class XitoTableUIManager : public TableUIManager {
 public:
  void SetRoomType(RoomType roomType) override;  // also hides the pot
  void SetGameResultEnd() override;              // hides the pot and the number of cards

  void ShowRoomTypeAndRules(BettingRule bettingRule, bool hasDiscard);  // call SetRoomType first
  void SetGameStart(int64_t callMoney, int64_t totalMoney);  // shows 1 as the number of cards until the deal ends
  void ShowMoneyTable(bool isShow) { moneyTable_->SetActive(isShow); }  // the pot and the amount to call
  void ShowMinPlayersHint(bool isShow) { xito5CardsNoti_->SetActive(isShow); }
  void SetRoomTotalMoney(int64_t money);  // the pot
  void SetRoomCallMoney(int64_t money);   // the amount to call

  // ---- the number of cards that each player has, which these names call "turn"
  void SetTurn(int turnCount);                         // 0 hides the number
  void SetTurn(int roomState, RoomType roomType);      // the number of cards in this state, not counting a discard
  void AddTurn() { SetTurn(turnCount_ + 1); }          // one card more
  void RegisterDisCard() { SetTurn(turnCount_ - 1); }  // one card less, since each player discarded one
  void ShowTurn(bool isShow);                          // never shows 0

  void OnActive() override;

 private:
  int turnCount_ = 0;         // number of cards that each player has
  std::string roomTypeName_;  // such as "5 cards"
  Ref<Label> turn_;
  Ref<Label> moneyTableTotal_, moneyTableCall_;
  Ref<Object> moneyTable_;      // parent of the pot and the amount to call
  Ref<Object> xito5CardsNoti_;  // says that a room with five cards needs three players
  FIELDS(XitoTableUIManager, TableUIManager, turn_, moneyTableTotal_, moneyTableCall_, moneyTable_, xito5CardsNoti_)
};

class XitoEffectManager : public EffectManager {
 public:
  void Initialize() override;  // hides all effects

  void HideJocboEffect() { specialEffect_->object.position.x = 3000; }  // 3000 is outside the screen
  // Announces a strong combination and returns how long that takes. Returns 0 for other combinations.
  Seconds ShowJocboEffect(JocboType jocbo, const std::vector<CardData>& cardList);

  void ShowWinEffect(XitoPlayerUI& winner);  // also plays a sound; the effect stays until HideWinEffect
  void HideWinEffect();

 private:
  Ref<SpecialJocbo> specialEffect_;
  Ref<Animator> winEffectBG_;       // at the winner's cards
  Ref<Animator> winEffectProfile_;  // around the winner's photo
  FIELDS(XitoEffectManager, EffectManager, specialEffect_, winEffectBG_, winEffectProfile_)
};

// The chat and the emoticons. The list of combinations is visible in their place while they are closed.
class XitoInputManager : public InputManager {
 public:
  void ShowInputMain(ShowType showType) override;

 private:
  Ref<JocboRankUI> jocboRankUI_;  // the list of combinations
  FIELDS(XitoInputManager, InputManager, jocboRankUI_)
};

}  // namespace plazio
