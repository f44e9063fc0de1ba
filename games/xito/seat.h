// A seat at the Xi to table: its cards, its last bet, and the name of its combination.
#pragma once
#include "games/xito/rules.h"
#include "games/xito/user_add_ui.h"
#include "table/money_animation.h"
#include "table/player_ui.h"

namespace plazio {

// A short text beside a seat, such as the player's bet or the name of a combination.
class BetPill : public Component {
 public:
  static constexpr Colour gold{247, 223, 168};
  void Show(const std::string& text, Colour colour = gold);  // empty: hides it
  void Hide() { Show(""); }

 private:
  float mostWidth_ = 0;  // the largest width of the text, on a screen 1280 units wide; 0: no limit
  Ref<Sprite> rim_;
  FIELDS(BetPill, Component, mostWidth_, rim_)
};

// The result of a hand at a seat.
class XitoPlayerUIResultInfo : public PlayerUIResultInfo {
 public:
  // text: the name of the combination, or that the player has won or folded.
  void ShowJocbo(const std::string& text) { jocboText_->Show(text); }
  void Hide() override;

 private:
  Ref<BetPill> jocboText_;
  FIELDS(XitoPlayerUIResultInfo, PlayerUIResultInfo, jocboText_)
};

// Functions that return Seconds return how long their animation takes.
class XitoPlayerUI : public PlayerUI {
 public:
  // Returns the betting buttons, the list of hands and the card selection. Only the player's own seat has them.
  XitoUserAddUI& ForUserUI() const { return dynamic_cast<XitoUserAddUI&>(*forUserUI_); }
  XitoPlayerUIResultInfo& Result() const { return *result_; }
  Object& WinEffectParent() const { return *winPlace_; }

  void Reset() override;                                         // frees the seat, and closes the card selection
  void SetLocationInfo(RoomType roomType) override;              // selects the layout and the number of cards
  void SitDown(const Data& data, bool enableShowWait) override;  // also shows the cards that the player has
  void SetGameStart() override;                                  // removes the cards and marks of the last hand
  void SetGameResult() override;                                 // the hand is over; hides the bet and the combination
  void SetGameResultEnd() override;                              // hides the result, and removes the cards
  // Shows what the player has done in the running hand, after a reconnect.
  void Restore(const Common::RoomPlayerInfo& info);

  // ---- bets
  // Shows the player's bet beside the seat. At the player's own seat, this also disables the betting buttons.
  void ShowBettingResult(BettingType bettingType, bool isPlayAnimation);

  void HideBettingResult() { lbBetting_->Hide(); }
  // The player has folded. Dims the cards, and turns those of other players face-down.
  void SetDie(bool isShowAnimation);

  // ---- the player's hand
  // isShowStr: also shows the name beside the seat, and marks the cards. False: only highlights it in the list of
  // hands.
  Seconds ShowJocbo(const Jocbo& jocbo, bool isShowStr);
  // Hides only the name; the cards and the list of hands stay marked.
  void HideJocbo() {
    if (lbCurrentjocbo_) lbCurrentjocbo_->Hide();
  }

  // ---- cards
  // Deals a card to the seat. CardData::DefaultCard stays face-down, and so does the player's own last card until they
  // touch it.
  Seconds ReceiveCard(const CardData& cardData);
  void ThrowDiscardCard() override;  // throws the last card of the row off the table
  // Turns over the last card of the row, which shows the card that the player has selected. At the player's own seat,
  // also removes this card and the discard from the cards that only the player sees.
  Seconds CardOpenPlayer(const CardData& openCardData, const CardData& discardCardData);
  // Turns a card over, and shows the combination that XitoUserAddUI::ReserveJocbo has stored. isShowJocboStr: with its
  // name.
  Seconds CardOpen(size_t cardIndex, const CardData& cardData, bool isShowJocboStr);
  // Turns over the player's last card. This happens when the player touches it, and otherwise before the player's bet
  // and before the result. Returns the time until the card is face-up.
  Seconds LastCardOpen(bool isShowJocboStr);

 private:
  // Whether this is one of the player's own cards that the others don't see. Always false at other seats.
  bool IsHiddenCardIndex(size_t cardIndex) const;
  // Whether this is the last card of a full hand.
  bool IsLastCard(const CardUI& card) const;
  // Whether the player turns it over by a touch.
  bool IsFlipCard(const CardUI& card) const { return IsUser() && IsLastCard(card); }
  void OnCardArrived(CardUI& card, const CardData& cardData);  // shows it, or asks the player to turn it over
  void ForgetLastCardAndCombination();  // forgets the closed last card and the marked combination

  XitoMode mode_;                             // says if hands have five or seven cards; HasDiscard is always false
  std::optional<CardData> closedLastCard_;    // the player's own last card, until they turn it over
  double lastCardOpenAt_ = 0;                 // when that card is face-up, by GameTime()
  std::vector<CardData> savedJocboCardList_;  // the combination that was marked last
  Ref<BetPill> lbBetting_;
  OptionalRef<BetPill> lbCurrentjocbo_;  // only at the player's own seat
  Ref<XitoPlayerUIResultInfo> result_;
  Ref<Object> winPlace_;  // parent of the winner's effect
  FIELDS(XitoPlayerUI, PlayerUI, lbBetting_, lbCurrentjocbo_, result_, winPlace_)
};

}  // namespace plazio
