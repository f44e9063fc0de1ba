#pragma once
#include "games/tienlen/action_bar.h"
#include "games/tienlen/pass_mark.h"
#include "games/tienlen/result_info.h"
#include "table/player_ui.h"

namespace plazio {

// A seat at the Tien len table. The player's own cards are face-up, and the player can select and sort them. The other
// players' cards are a pile with their number until the end of the hand.
class TienlenPlayerUI : public PlayerUI {
 public:
  // Returns the player's buttons and selected cards. Only for the player's own seat.
  TienlenUserAddUI& ForUserUI() const { return dynamic_cast<TienlenUserAddUI&>(*forUserUI_); }

  void Reset() override;  // frees the seat, and removes its cards
  // Shows the player and the cards that they have already. enableShowWait: marks players who wait for a hand.
  void SitDown(const Data& data, bool enableShowWait) override;
  void SetGameResult() override;     // the hand is over; hides the marks, and moves selected cards down
  void SetGameResultEnd() override;  // the result was shown; removes it and the cards
  void SetDie();                     // marks a player who has played all cards and waits until the others have finished
  void SetRoundEnd();                // hides the pass mark and the player's button to return to the round

  // ---- turns
  virtual void PlaySoundTurnStart() const;  // only for the player's own turn
  // Marks that the player has passed, and returns how long the animation takes. At the player's own seat, also shows
  // the button to return to the round, if the cards allow that.
  Seconds ShowPass(bool isAnimation);
  void HidePass(bool isAnimation) { passMark_->Hide(isAnimation); }  // leaves the button to return as it is
  bool HasPassed() const { return passMark_->object.IsActive(); }    // in the current round

  // ---- number of cards
  void ShowCardCount(bool isShow);        // always hides it at the player's own seat
  void RefreshCardCount(int count = -1);  // changes only the text; -1: the number of cards in the hand
  void ShowCardSum();                     // replaces the number by the points for which the player pays in Point rooms
  Vec2 CardCountPositionOnTable() const { return PositionOnTable(countBadge_->object); }

  // ---- cards
  // Moves the card to this seat, where it shows `data`; for other players that is a face-down card. Returns how long
  // the card flies.
  virtual Seconds ReceiveCard(CardUI& card, const CardData& data);

  // ---- only at the player's own seat
  void SortCard(bool isAnimation);  // in the order that the player has chosen last
  void SwitchSortCard();            // sorts by suit if the cards were sorted by rank, and the other way round
  void AllCardDown();               // moves the selected cards down; the caller has cleared the selection
  // The order and the selection of the player's cards.
  struct Arranged {
    std::vector<CardData> hand, chosen;  // all cards in their order, and the selected ones
  };
  Arranged GetCardArrangement() const;  // empty during the deal
  // Restores the order and the selection after a reconnect. Otherwise the player could play only a part of the selected
  // set by mistake.
  void RestoreArrangement(const Arranged& arrangement);
  // Moves all cards to their places, and raises the selected ones. Skips cards that are being dealt or dragged.
  void SyncCardListAndUI(bool isAnimation);

  // ---- playing and revealing cards
  CardUI* GetCard(const CardData& data) const;  // null if no card of the hand shows this
  // Takes a card that is played out of the hand, and returns it. Other players' cards are face-down, so it takes any of
  // them. Null if the hand doesn't have the card. Also stops the seat's turn timer.
  CardUI* RemoveThrowCard(const CardData& data);
  // Reveals the hand at the end, card by card, and highlights the cards in jocboList. isShowCardCount: also shows
  // how many cards are already face-up. Returns how long that takes.
  Seconds ResultOpenCard(const std::vector<CardData>& cards, const std::vector<CardData>& jocboList,
                         bool isShowCardCount);
  void CloseGapsInRevealedHand();  // after some of its cards have moved to the table
  // Returns the part of the seat that shows the gold won or lost, and the cards that cost a penalty.
  TienlenPlayerUIResultInfo& Result() const { return *result_; }

 protected:
  virtual void PlayPassSound() const;  // the player's voice, which says that they pass

 private:
  void ShowCardCountAtOpenCards();
  // Only for the player's own seat: moves the result and the badge above the cards, or to the cards' place if there are
  // none.
  void PlaceOwnResultAndBadge();
  Vec2 OpenCardPosition(size_t index) const;
  // Turns a face-down card over. A face-up card hops instead. openCardCount: the number that the seat then shows as its
  // number of cards; -1: no change.
  void OpenCard(size_t index, const CardData& data, bool isHighlighted, Seconds delay, int openCardCount);
  // Returns the card's position in the hand's row, as if it weren't selected. During the deal, the row has space for a
  // full hand.
  Vec2 UnselectedPositionOf(const CardUI& card) const;
  void OnCardMoveComplete(CardUI& card);    // sets depth, scale and rotation; the player's own card also gets its input
  void EnableInputIfOwnCard(CardUI& card);  // only while the player takes part in the hand
  void OnCardTouch(CardUI& card);           // selects or deselects the card
  void OnCardDrag(CardUI& card);            // moves the card within the hand's order
  void OnCardDrop(CardUI& card);            // moves the card to its place in the row

  enum class SortType { Number, Kind } currentSortType_ = SortType::Number;  // Number: by rank; Kind: by suit
  float cardUp_ = 0;                                                         // how far a selected card rises
  Vec2 cardMoveAreaLow_, cardMoveAreaHigh_;  // area for dragged cards, relative to CardGroupPos
  Ref<TienlenPassmark> passMark_;
  Ref<Widget> countBadge_;                 // contains cardCount_
  Ref<Label> cardCount_;                   // number of cards, or the points to pay at the end
  Ref<TienlenPlayerUIResultInfo> result_;  // gold won or lost, and the cards that cost a penalty

  // Parent objects of the player's own result and badge. Null at the other seats, where they don't move.
  OptionalRef<Object> gain_, badge_;
  // Positions of gain_ and badge_ while the player has cards. badgeAside_ is relative to gain_.
  Vec2 gainAside_, badgeAside_;
  FIELDS(TienlenPlayerUI, PlayerUI, cardUp_, cardMoveAreaLow_, cardMoveAreaHigh_, gainAside_, badgeAside_, passMark_,
         countBadge_, cardCount_, result_, gain_, badge_)
};

}  // namespace plazio
