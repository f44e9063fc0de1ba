// Parts of the Xi to table: its top with the pot and the number of cards, the list of hands, and the effects for the
// winner.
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

  void ShowRule(BettingRule bettingRule, bool hasDiscard);
  void SetGameStart(int64_t callMoney, int64_t totalMoney);             // shows the amount to call and the pot
  void ShowMoneyTable(bool isShow) { moneyTable_->SetActive(isShow); }  // the pot and the amount to call
  // Says that a room with five cards needs three players.
  void ShowMinPlayersHint(bool isShow) { xito5CardsNoti_->SetActive(isShow); }
  void SetRoomTotalMoney(int64_t money);  // changes the pot's text, which ShowMoneyTable shows
  void SetRoomCallMoney(int64_t money);   // the same for the text of the amount to call

  // ---- number of cards that each player has. In these names it is called "turn".
  void SetTurn(int turnCount);                         // shows this number; 0 hides it
  void SetTurn(int roomState, RoomType roomType);      // shows how many cards each player has in this state
  void AddTurn() { SetTurn(turnCount_ + 1); }          // each player gets one more card
  void RegisterDisCard() { SetTurn(turnCount_ - 1); }  // subtracts the card that each player has discarded
  void ShowTurn(bool isShow);                          // shows or hides this number; 0 is never shown

  void OnActive() override;  // hides the pot and the number of cards

 private:
  int turnCount_ = 0;      // number of cards that each player has
  std::string cardCount_;  // name of the room type, such as "5 cards"
  // turn_: the number of cards that each player has. The others: the pot, and the amount to call.
  Ref<Label> turn_, moneyTableTotal_, moneyTableCall_;
  // moneyTable_: the pot and the amount to call. xito5CardsNoti_: says that a room with five cards needs three players.
  Ref<Object> moneyTable_, xito5CardsNoti_;
  FIELDS(XitoTableUIManager, TableUIManager, turn_, moneyTableTotal_, moneyTableCall_, moneyTable_, xito5CardsNoti_)
};

class XitoEffectManager : public EffectManager {
 public:
  void Initialize() override;                                           // hides all effects
  void HideJocboEffect() { specialEffect_->object.position.x = 3000; }  // moves it out of the screen
  // Announces the hand if it is a strong one. Returns how long that takes, or 0 for other hands.
  Seconds ShowJocboEffect(JocboType jocbo, const std::vector<CardData>& cardList);

  void ShowWinEffect(XitoPlayerUI& winner);  // with a sound; stays until HideWinEffect
  void HideWinEffect();

 private:
  Ref<SpecialJocbo> specialEffect_;               // announces a strong hand
  Ref<Animator> winEffectBG_, winEffectProfile_;  // at the winner's cards, and around their photo
  FIELDS(XitoEffectManager, EffectManager, specialEffect_, winEffectBG_, winEffectProfile_)
};

// The chat and the emoticons. The list of hands shows in their place while they are closed.
class XitoInputManager : public InputManager {
 public:
  void ShowInputMain(ShowType showType) override;  // also shows the list of hands while no panel is open

 private:
  Ref<JocboRankUI> jocboRankUI_;  // the list of hands
  FIELDS(XitoInputManager, InputManager, jocboRankUI_)
};

}  // namespace plazio
