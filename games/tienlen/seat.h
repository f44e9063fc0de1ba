// A seat at the Tien len table. The player's own cards are face-up, and the player can select and sort them. The other
// players' cards are a pile with their number until the end of the hand.
#pragma once
#include "games/tienlen/action_bar.h"
#include "games/tienlen/pass_mark.h"
#include "games/tienlen/result_info.h"
#include "table/player_ui.h"

namespace plazio {

class TienlenPlayerUI : public PlayerUI {
 public:
  // Returns the player's buttons and selected cards. Only for the player's own seat.
  TienlenUserAddUI& ForUserUI() const { return dynamic_cast<TienlenUserAddUI&>(*forUserUI_); }

  void Reset() override;
  void SitDown(const Data& data, bool enableShowWait) override;
  void SetGameResult() override;
  void SetGameResultEnd() override;
  void SetDie();       // marks a player who has played all cards and waits until the others have finished
  void SetRoundEnd();  // hides the pass mark and the player's button to return to the round

  // ---- turns
  virtual void PlaySoundTurnStart() const;
  Seconds ShowPass(bool isAnimation);  // marks that the player has passed; returns how long the animation takes
  void HidePass(bool isAnimation) { passMark_->Hide(isAnimation); }
  bool HasPassed() const { return passMark_->object.IsActive(); }  // in the current round

  // ---- number of cards
  void ShowCardCount(bool isShow);        // always hides it at the player's own seat
  void RefreshCardCount(int count = -1);  // -1: the number of cards in the hand
  void ShowCardSum();                     // shows the points for which the player pays in Point rooms
  Vec2 CardCountPosition() const { return PositionOnTable(countBadge_->object); }

  // ---- cards
  // Moves the card to this seat, where it shows `data`; for other players that is a face-down card.
  virtual Seconds ReceiveCard(CardUI& card, const CardData& data);
  void SortCard(bool isAnimation);  // in the order that the player has chosen last
  void SwitchSortCard();            // switches between rank and suit
  void AllCardDown();               // moves the selected cards down; the caller has cleared the selection
  // The player's cards in their order, and the selected ones.
  struct Arranged {
    std::vector<CardData> hand, chosen;
  };
  Arranged GetCardArrangement() const;  // empty during the deal
  // Restores the order and the selection after a reconnect. Otherwise the player could play only a part of the selected
  // set by mistake.
  void RestoreArrangement(const Arranged& arrangement);
  // Moves all cards to their places, except one that is being dragged.
  void SyncCardListAndUI(bool isAnimation);
  CardUI* GetCard(const CardData& data) const;    // null if no card of the hand shows this
  CardUI* RemoveThrowCard(const CardData& data);  // returns the card that is played; null if there is none
  // Reveals the hand at the end, and highlights the cards in jocboList.
  Seconds ResultOpenCard(const std::vector<CardData>& cards, const std::vector<CardData>& jocboList,
                         bool isShowCardCount);
  void CloseGapsInRevealedHand();  // after some of its cards have moved to the table
  TienlenPlayerUIResultInfo& Result() const { return *result_; }

 protected:
  virtual void PlayPassSound() const;

 private:
  static constexpr int fullHandSize = 13;
  void ShowCardCountAtOpenCards();
  // Only for the player's own seat: moves the result and the badge above the cards, or to the cards' place if there are
  // none.
  void PlaceOwnResultAndBadge();
  Vec2 OpenCardPosition(size_t index) const;
  // Turns a card over, or lets a face-up one hop. openCardCount: number of cards to show from then on; -1: no change.
  void OpenCard(size_t index, const CardData& data, bool isHighlighted, Seconds delay, int openCardCount);
  // Returns the card's position in the hand's row. During the deal, the row has space for a full hand.
  Vec2 TargetPositionOf(const CardUI& card) const;
  void OnCardMoveComplete(CardUI& card);  // sets the card's depth, scale and rotation, and enables its input
  void EnableCardInput(CardUI& card);
  void OnCardTouch(CardUI& card);  // selects or deselects the card
  void OnCardDrag(CardUI& card);   // moves the card within the hand's order
  void OnCardDrop(CardUI& card);

  enum class SortType { Number, Kind } currentSortType_ = SortType::Number;
  float cardUp_ = 0;                         // how far a selected card rises
  Vec2 cardMoveAreaLow_, cardMoveAreaHigh_;  // area for dragged cards, relative to CardGroupPos
  // Positions of gain_ and badge_ while the player has cards. badgeAside_ is relative to gain_.
  Vec2 gainAside_, badgeAside_;
  Ref<TienlenPassmark> passMark_;
  Ref<Widget> countBadge_;
  Ref<Label> cardCount_;
  Ref<TienlenPlayerUIResultInfo> result_;
  // Parent objects of the player's own result and badge. Null at the other seats, where they don't move.
  OptionalRef<Object> gain_, badge_;
  FIELDS(TienlenPlayerUI, PlayerUI, cardUp_, cardMoveAreaLow_, cardMoveAreaHigh_, gainAside_, badgeAside_, passMark_,
         countBadge_, cardCount_, result_, gain_, badge_)
};

}  // namespace plazio
