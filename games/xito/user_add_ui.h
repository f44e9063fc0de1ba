// What only the local player's seat has at the Xi to table: the betting buttons, the list of combinations, and the card
// selection.
#pragma once
#include "games/xito/betting.h"
#include "games/xito/jocbo.h"
#include "games/xito/select_card.h"
#include "table/hand_display.h"
#include "table/user_add_ui.h"

namespace plazio {

class XitoPlayerUI;

class XitoUserAddUI : public UserAddUI {
 public:
  Ref<XitoBettingButtonManager> BettingButtonManagerInst;

  void OnCreate(RoomType roomType) override;
  void SetGameStart() override;      // removes the mark in the list of combinations, and disables the betting buttons
  void SetGameResultEnd() override;  // like SetGameStart; also removes the reserved combination

  // Marks the combination in the list. A new strong combination also gets an effect and a sound.
  void ShowJocbo(JocboType jocboCode);
  // Stores the combination that appears when the last card is turned over.
  void ReserveJocbo(const Jocbo& jocbo) { reserveJocboData_ = jocbo; }
  const std::optional<Jocbo>& GetReservedJocbo() const { return reserveJocboData_; }
  // If `offers` is empty, the buttons don't change. If `isAuto` is true, the server bets for the player, so the buttons
  // are disabled and `offers` is ignored.
  void RefreshBettingButton(const BetButtonCosts& offers, bool isAuto);

  // Lets the player select a card and sends the selection. See PopupSelectCard::SetData.
  void ShowSelectOpenCardPopup(float maxTime, float flowTime, const std::vector<CardData>& cardData,
                               bool isDiscardMode);
  PopupSelectCard* SelectionPopup() const { return selectCardPopup_.Get(); }  // null while it is closed
  void HideSelectCardPopup();  // keeps the chosen discard, in case the popup opens again after a reconnect
  // Sets the cards that ShowOpenCardFlip turns over. Needed after a reconnect, if the player has already selected.
  void SetCardsToTurnOver(std::vector<CardData> cards) { userOpenCardList_ = std::move(cards); }
  void RemoveCard(const CardData& selectedCard);  // from the cards to turn over
  // Closes the popup and turns over the cards that only the local player may see.
  Routine ShowOpenCardFlip(Ref<XitoPlayerUI> seat);

 private:
  void DisableBetsAndHideCombination();  // also removes the mark in the list of combinations
  void HideCombinationEffects();
  std::vector<CardData> userOpenCardList_;     // hidden from other players; all cards until the selection is over
  std::vector<CardData> offeredCards_;         // in the last popup for the card selection
  std::optional<CardData> savedDiscard_;       // selected from offeredCards_; set when that popup closes
  std::optional<Jocbo> reserveJocboData_;      // see ReserveJocbo
  std::vector<Ref<Animator>> jocboAnimation_;  // for HandEffectLevel 1, 2 and 3
  Ref<PopupSelectCard> selectCardPopup_;
  Ref<JocboRankUI> jocboRankUI_;  // the list of combinations
  FIELDS(XitoUserAddUI, UserAddUI, BettingButtonManagerInst, jocboAnimation_, jocboRankUI_)
};

}  // namespace plazio
