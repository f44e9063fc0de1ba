// A seat at the Xi to table: its cards, its last bet, and the name of its combination.
#pragma once
#include "games/xito/rules.h"
#include "games/xito/user_add_ui.h"
#include "table/money_animation.h"
#include "table/player_ui.h"

namespace plazio {

// A short text beside a seat.
class BetPill : public Component {
 public:
  static constexpr Colour gold{247, 223, 168};
  void Show(const std::string& text, Colour colour = gold);  // empty: hides it
  void Hide() { Show(""); }

 private:
  float mostWidth_ = 0;  // the largest width of the text; 0: no limit
  Ref<Sprite> rim_;
  FIELDS(BetPill, Component, mostWidth_, rim_)
};

// The result of a hand at a seat.
class XitoPlayerUIResultInfo : public PlayerUIResultInfo {
 public:
  void ShowJocbo(const std::string& text) { jocboText_->Show(text); }
  void Hide() override;

 private:
  Ref<BetPill> jocboText_;
  FIELDS(XitoPlayerUIResultInfo, PlayerUIResultInfo, jocboText_)
};

// Functions that return Seconds return how long their animation takes.
class XitoPlayerUI : public PlayerUI {
 public:
  // Only for the player's own seat.
  XitoUserAddUI& ForUserUI() const { return dynamic_cast<XitoUserAddUI&>(*forUserUI_); }
  XitoPlayerUIResultInfo& Result() const { return *result_; }
  Object& WinEffectParent() const { return *winPlace_; }

  void Reset() override;
  void SetLocationInfo(RoomType roomType) override;
  void SitDown(const Data& data, bool enableShowWait) override;
  void SetGameStart() override;
  void SetGameResult() override;
  void SetGameResultEnd() override;
  // Shows what the player has done in the running hand, after a reconnect.
  void Restore(const Common::RoomPlayerInfo& info);

  // ---- bets
  // Shows the player's bet beside the seat. At the player's own seat, this also disables the betting buttons.
  void ShowBettingResult(BettingType bettingType, bool isPlayAnimation);
  void HideBettingResult() { lbBetting_->Hide(); }
  void SetDie(bool isShowAnimation);  // the player has folded

  // ---- the player's hand
  // isShowStr: also shows the name beside the seat, and marks the cards. False: only highlights it in the list of
  // hands.
  Seconds ShowJocbo(const Jocbo& jocbo, bool isShowStr);
  void HideJocbo() {
    if (lbCurrentjocbo_) lbCurrentjocbo_->Hide();
  }

  // ---- cards
  Seconds ReceiveCard(const CardData& cardData);  // CardData::DefaultCard stays face-down
  void ThrowDiscardCard() override;
  // Shows the card that the player has selected, as the last one. Also removes it and the discard from the hidden
  // cards.
  Seconds CardOpenPlayer(const CardData& openCardData, const CardData& discardCardData);
  // Turns a card over, and shows the combination that XitoUserAddUI::ReserveJocbo has stored. isShowJocboStr: with its
  // name.
  Seconds CardOpen(size_t cardIndex, const CardData& cardData, bool isShowJocboStr);
  // Turns over the player's last card. This happens when the player touches it, and otherwise before the player's bet
  // and before the result. Returns the time until the card is face-up.
  Seconds LastCardOpen(bool isShowJocboStr);

 private:
  // Whether only the player sees this card.
  bool IsHiddenCardIndex(size_t cardIndex) const;
  // Whether this is the last card of a full hand.
  bool IsLastCard(const CardUI& card) const;
  // Whether the player turns it over by a touch.
  bool IsFlipCard(const CardUI& card) const { return IsUser() && IsLastCard(card); }
  void OnCardArrived(CardUI& card, const CardData& cardData);
  void ForgetLastCardAndCombination();  // forgets the closed last card and the marked combination

  XitoMode mode_;                             // says if hands have five or seven cards; HasDiscard is always false
  std::optional<CardData> closedLastCard_;    // the last card, until the player turns it over
  double lastCardOpenAt_ = 0;                 // time at which the last card is face-up
  std::vector<CardData> savedJocboCardList_;  // the combination that was marked last
  Ref<BetPill> lbBetting_;
  OptionalRef<BetPill> lbCurrentjocbo_;  // only at the player's own seat
  Ref<XitoPlayerUIResultInfo> result_;
  Ref<Object> winPlace_;
  FIELDS(XitoPlayerUI, PlayerUI, lbBetting_, lbCurrentjocbo_, result_, winPlace_)
};

}  // namespace plazio
