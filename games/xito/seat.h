// A seat at the Xi to table: its cards, its last bet, and the name of its combination.
#pragma once
#include "games/xito/rules.h"
#include "games/xito/user_add_ui.h"
#include "table/money_animation.h"
#include "table/player_ui.h"

namespace plazio {

// A short label beside a seat, such as the player's bet or the name of a combination.
class BetPill : public Component {
 public:
  static constexpr Colour gold{247, 223, 168};
  void Show(const std::string& text, Colour colour = gold);  // an empty text hides the label
  void Hide() { Show(""); }

 private:
  float mostWidth_ = 0;  // maximum width of the text on a screen 1280 units wide, or 0 for no limit
  Ref<Sprite> rim_;
  FIELDS(BetPill, Component, mostWidth_, rim_)
};

// The result of a hand at a seat.
class XitoPlayerUIResultInfo : public PlayerUIResultInfo {
 public:
  // `text` is the name of the combination, or says that the player won or folded.
  void ShowJocbo(const std::string& text) { jocboText_->Show(text); }
  void Hide() override;

 private:
  Ref<BetPill> jocboText_;
  FIELDS(XitoPlayerUIResultInfo, PlayerUIResultInfo, jocboText_)
};

// Functions that return Seconds return how long their animation takes.
class XitoPlayerUI : public PlayerUI {
 public:
  // Only for the local player's seat.
  XitoUserAddUI& ForUserUI() const { return dynamic_cast<XitoUserAddUI&>(*forUserUI_); }
  XitoPlayerUIResultInfo& Result() const { return *result_; }
  Object& WinEffectParent() const { return *winPlace_; }

  void Reset() override;                                         // frees the seat and closes the card selection
  void SetLocationInfo(RoomType roomType) override;              // selects the layout and the number of cards
  void SitDown(const Data& data, bool enableShowWait) override;  // also shows the cards in `data`
  void SetGameStart() override;                                  // removes the last hand's cards and the boss's mark
  void SetGameResult() override;                                 // hides the bet and the name of the combination
  void SetGameResultEnd() override;                              // hides the result and removes the cards
  // Shows the player's last bet and combination if the client enters the room, or reconnects, during a hand.
  void Restore(const Common::RoomPlayerInfo& info);

  // ---- bets
  // Shows the bet beside the seat. `isPlayAnimation` also plays a sound. At the local player's seat, this also disables
  // the betting buttons.
  void ShowBettingResult(BettingType bettingType, bool isPlayAnimation);
  void HideBettingResult() { lbBetting_->Hide(); }
  // Sets the state of a player who folded. Dims their cards, and turns them face-down except at the local player's
  // seat.
  void SetDie(bool isShowAnimation);

  // ---- combination
  // Marks the local player's combination in the list of all combinations. If `isShowStr` is true, this also shows its
  // name beside the seat and marks its cards.
  Seconds ShowJocbo(const Jocbo& jocbo, bool isShowStr);
  // Hides only the name. The marks on the cards and in the list of combinations stay.
  void HideJocbo() {
    if (lbCurrentjocbo_) lbCurrentjocbo_->Hide();
  }

  // ---- cards
  // Deals a card to the seat. CardData::DefaultCard is face-down. The local player's last card stays face-down until
  // they touch it or the game calls LastCardOpen.
  Seconds ReceiveCard(const CardData& cardData);
  void ThrowDiscardCard() override;  // throws the last card of the row off the table
  // Turns over the last card of the row. Its face becomes `openCardData`, the card that the player selected to show. At
  // the local player's seat, the shown card and the discard no longer count as cards that only this player sees.
  Seconds CardOpenPlayer(const CardData& openCardData, const CardData& discardCardData);
  // Turns a card over and then shows the combination from XitoUserAddUI::ReserveJocbo. `isShowJocboStr` is the
  // `isShowStr` of ShowJocbo.
  Seconds CardOpen(size_t cardIndex, const CardData& cardData, bool isShowJocboStr);
  // Turns over the local player's last card if it is still face-down. Returns the time until it is face-up.
  Seconds LastCardOpen(bool isShowJocboStr);

 private:
  // Whether only the local player sees this card. Always false at other seats.
  bool IsHiddenCardIndex(size_t cardIndex) const;
  bool IsLastCard(const CardUI& card) const;  // the fifth or seventh card, depending on the room
  // Whether the local player turns this card over by a touch.
  bool IsFlipCard(const CardUI& card) const { return IsUser() && IsLastCard(card); }
  void OnCardArrived(CardUI& card, const CardData& cardData);
  void ClearSavedCards();

  XitoMode mode_;                             // says how many cards a player gets, but not whether there is a discard
  std::optional<CardData> closedLastCard_;    // the local player's last card, until it is turned over
  double lastCardOpenAt_ = 0;                 // GameTime() when the last card is face-up
  std::vector<CardData> savedJocboCardList_;  // cards of the last marked combination
  Ref<BetPill> lbBetting_;
  OptionalRef<BetPill> lbCurrentjocbo_;  // only at the local player's seat
  Ref<XitoPlayerUIResultInfo> result_;
  Ref<Object> winPlace_;  // parent of the winner's effect
  FIELDS(XitoPlayerUI, PlayerUI, lbBetting_, lbCurrentjocbo_, result_, winPlace_)
};

}  // namespace plazio
