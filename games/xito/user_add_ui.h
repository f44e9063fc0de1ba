// What only the player's own seat has at the Xi to table: the betting buttons, the list of hands, and the card
// selection.
#pragma once
#include "games/xito/betting.h"
#include "games/xito/jocbo.h"
#include "games/xito/select_card.h"
#include "table/hand_display.h"
#include "table/user_add_ui.h"

namespace plazio {

class XitoPlayerUI;

// Only the player's own seat has this component.
class XitoUserAddUI : public UserAddUI {
 public:
  Ref<XitoBettingButtonManager> BettingButtonManagerInst;

  void OnCreate(RoomType roomType) override;  // fills the list of hands, and disables the betting buttons
  void SetGameStart() override;               // hides the combination, and disables the betting buttons
  void SetGameResultEnd() override;           // as SetGameStart; also removes what ReserveJocbo has stored

  void ShowJocbo(JocboType jocboCode);  // highlights it in the list of hands; strong ones also get an effect
  // Stores the player's new combination, which shows when the player turns over the last card.
  void ReserveJocbo(const Jocbo& jocbo) { reserveJocboData_ = jocbo; }
  // Returns what ReserveJocbo has stored in this hand. Empty: nothing.
  const std::optional<Jocbo>& GetReservedJocbo() const { return reserveJocboData_; }
  // isAuto: the server bets for the player. Disables the buttons, and ignores the offers.
  void RefreshBettingButton(const BetButtonCosts& offers, bool isAuto);

  // Lets the player select a card, and sends the selection to the server. See PopupSelectCard::SetData.
  void ShowSelectOpenCardPopup(float maxTime, float flowTime, const std::vector<CardData>& cardData,
                               bool isDiscardMode);
  // Returns null if the player has nothing to select.
  PopupSelectCard* SelectionPopup() const { return selectCardPopup_.Get(); }
  void HideSelectCardPopup();  // remembers the chosen discard, in case the popup opens again after a reconnect
  // Sets the cards that only the player sees. Needed after a reconnect, when the selection may be over.
  void SetHiddenCards(std::vector<CardData> cards) { userOpenCardList_ = std::move(cards); }
  void RemoveCard(const CardData& selectedCard);  // removes a card from the hidden ones
  // Closes the popup and turns over the cards that only the player sees.
  Routine ShowOpenCardFlip(Ref<XitoPlayerUI> seat);

 private:
  void HideHandEffects();
  std::vector<CardData> userOpenCardList_;     // cards that only the player sees; before the selection, all cards
  std::vector<CardData> offeredCards_;         // in the last popup for the card selection
  std::optional<CardData> chosenDiscard_;      // the player's choice in that popup
  std::optional<Jocbo> reserveJocboData_;      // the combination that shows when the player turns over the last card
  std::vector<Ref<Animator>> jocboAnimation_;  // for hands with HandEffectLevel 1, 2 and 3
  Ref<PopupSelectCard> selectCardPopup_;       // null while the player has nothing to select
  Ref<JocboRankUI> jocboRankUI_;               // the list of hands
  FIELDS(XitoUserAddUI, UserAddUI, BettingButtonManagerInst, jocboAnimation_, jocboRankUI_)
};

}  // namespace plazio
