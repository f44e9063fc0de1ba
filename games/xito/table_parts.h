// What the Xi to table has beside its seats: the pot and the number of cards at the top, the list of hands, and the
// effects of a win.
#pragma once
#include "games/xito/seat.h"
#include "table/effect_manager.h"
#include "table/hand_display.h"
#include "table/input_manager.h"
#include "table/table_ui_manager.h"

namespace plazio {

class XitoTableUIManager : public TableUIManager {
 public:
  void SetRoomType(RoomType roomType) override;
  void SetGameResultEnd() override;

  void SetRule(BettingRule bettingRule, bool hasDiscard);
  void SetGameStart(int64_t callMoney, int64_t totalMoney);
  void ShowMoneyTable(bool isShow) { moneyTable_->SetActive(isShow); }
  void ShowFiveCardsHint(bool isShow) { xito5CardsNoti_->SetActive(isShow); }
  void SetRoomTotalMoney(int64_t money);
  void SetRoomCallMoney(int64_t money);

  // ---- how many cards each player has
  void SetTurn(int turnCount);
  void SetTurn(int roomState, RoomType roomType);
  void AddTurn() { SetTurn(turnCount_ + 1); }
  void RegisterDisCard() { SetTurn(turnCount_ - 1); }  // each has laid one aside
  void ShowTurn(bool isShow);                          // 0 never shows

  void OnActive() override;

 private:
  int turnCount_ = 0;
  std::string cardCount_;
  Ref<Label> turn_, moneyTableTotal_, moneyTableCall_;
  Ref<Object> moneyTable_, xito5CardsNoti_;
  FIELDS(XitoTableUIManager, TableUIManager, turn_, moneyTableTotal_, moneyTableCall_, moneyTable_, xito5CardsNoti_)
};

class XitoEffectManager : public EffectManager {
 public:
  void Initialize() override;
  void HideJocboEffect() { specialEffect_->object.position.x = 3000; }              // beside the screen
  Seconds ShowJocboEffect(JocboType jocbo, const std::vector<CardData>& cardList);  // 0s: it is nothing special
  void ShowWinEffect(XitoPlayerUI& winner);
  void HideWinEffect();

 private:
  Ref<SpecialJocbo> specialEffect_;
  Ref<Animator> winEffectBG_, winEffectProfile_;
  FIELDS(XitoEffectManager, EffectManager, specialEffect_, winEffectBG_, winEffectProfile_)
};

class XitoInputManager : public InputManager {
 public:
  void ShowInputMain(ShowType showType) override;

 private:
  Ref<JocboRankUI> jocboRankUI_;
  FIELDS(XitoInputManager, InputManager, jocboRankUI_)
};

}  // namespace plazio
