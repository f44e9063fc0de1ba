// Parts of the Xi to table: its top with the pot and the number of cards, the list of hands, and the effects for the
// winner.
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

  void ShowRule(BettingRule bettingRule, bool hasDiscard);
  void SetGameStart(int64_t callMoney, int64_t totalMoney);
  void ShowMoneyTable(bool isShow) { moneyTable_->SetActive(isShow); }
  // Says that a room with five cards needs three players.
  void ShowMinPlayersHint(bool isShow) { xito5CardsNoti_->SetActive(isShow); }
  void SetRoomTotalMoney(int64_t money);
  void SetRoomCallMoney(int64_t money);

  // ---- number of cards that each player has. In these names it is called "turn".
  void SetTurn(int turnCount);
  void SetTurn(int roomState, RoomType roomType);  // shows how many cards each player has in this state
  void AddTurn() { SetTurn(turnCount_ + 1); }
  void RegisterDisCard() { SetTurn(turnCount_ - 1); }  // subtracts the card that each player has discarded
  void ShowTurn(bool isShow);                          // 0 is never shown

  void OnActive() override;

 private:
  int turnCount_ = 0;      // number of cards that each player has
  std::string cardCount_;  // name of the room type, such as "5 cards"
  // turn_: the number of cards that each player has. The others: the pot, and the amount to call.
  Ref<Label> turn_, moneyTableTotal_, moneyTableCall_;
  Ref<Object> moneyTable_, xito5CardsNoti_;  // xito5CardsNoti_: see ShowMinPlayersHint
  FIELDS(XitoTableUIManager, TableUIManager, turn_, moneyTableTotal_, moneyTableCall_, moneyTable_, xito5CardsNoti_)
};

class XitoEffectManager : public EffectManager {
 public:
  void Initialize() override;                                           // hides all effects
  void HideJocboEffect() { specialEffect_->object.position.x = 3000; }  // moves it out of the screen
  // Returns 0 if this hand is not announced.
  Seconds ShowJocboEffect(JocboType jocbo, const std::vector<CardData>& cardList);
  void ShowWinEffect(XitoPlayerUI& winner);
  void HideWinEffect();

 private:
  Ref<SpecialJocbo> specialEffect_;
  Ref<Animator> winEffectBG_, winEffectProfile_;  // at the winner's cards, and around their photo
  FIELDS(XitoEffectManager, EffectManager, specialEffect_, winEffectBG_, winEffectProfile_)
};

class XitoInputManager : public InputManager {
 public:
  void ShowInputMain(ShowType showType) override;  // also shows the list of hands while no panel is open

 private:
  Ref<JocboRankUI> jocboRankUI_;
  FIELDS(XitoInputManager, InputManager, jocboRankUI_)
};

}  // namespace plazio
