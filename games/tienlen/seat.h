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
  // Only for the player's own seat.
  TienlenUserAddUI& ForUserUI() const { return dynamic_cast<TienlenUserAddUI&>(*forUserUI_); }

  void Reset() override;
  void SitDown(const Data& data, bool enableShowWait) override;
  void SetGameResult() override;
  void SetGameResultEnd() override;
  void SetDie();       // the player has no cards left, and the others play on
  void SetRoundEnd();  // hides the mark of a pass

  // ---- turns
  virtual void PlaySoundTurnStart() const;
  Seconds ShowPass(bool isAnimation);  // marks that the player has passed; returns how long the animation takes
  void HidePass(bool isAnimation) { passMark_->Hide(isAnimation); }
  bool HasPassed() const { return passMark_->object.IsActive(); }  // in the current round

  // ---- number of cards
  void ShowCardCount(bool isShow);
  void RefreshCardCount(int count = -1);  // -1: the number of cards in the hand
  void ShowCardSum();                     // shows the value that the player pays in Point rooms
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
  void CloseGaps();  // after some cards of a face-up hand have moved to the table
  TienlenPlayerUIResultInfo& Result() const { return *result_; }

 protected:
  virtual void PlayPassSound() const;

 private:
  static constexpr int fullHandSize = 13;
  void MoveCardCountToOpenCards();
  // Only for the player's own seat: moves the result and the badge above the cards, or to the cards' place if there are
  // none.
  void PlaceOwnResultAndBadge();
  Vec2 OpenCardPosition(size_t index) const;
  // Turns a card over, or lets a face-up one hop. openCardCount: number of cards to show from then on; -1: no change.
  void OpenCard(size_t index, const CardData& data, bool isHighlighted, Seconds delay, int openCardCount);
  Vec2 PositionOf(const CardUI& card) const;  // position in the row; during the deal, in the row of a full hand
  void OnCardMoveComplete(CardUI& card);
  void EnableCardInput(CardUI& card);
  void OnCardTouch(CardUI& card);
  void OnCardDrag(CardUI& card);
  void OnCardDrop(CardUI& card);

  enum class SortType { Number, Kind } currentSortType_ = SortType::Number;
  float cardUp_ = 0;                         // how far a selected card rises
  Vec2 cardMoveAreaLow_, cardMoveAreaHigh_;  // area for dragged cards, relative to CardGroupPos
  Vec2 gainAside_, badgeAside_;              // positions above the cards; badgeAside_ is relative to gain_
  Ref<TienlenPassmark> passMark_;
  Ref<Widget> countBadge_;
  Ref<Label> cardCount_;
  Ref<TienlenPlayerUIResultInfo> result_;
  // Parent objects of the player's own result and badge. Null at the other seats, where these don't move.
  OptionalRef<Object> gain_, badge_;
  FIELDS(TienlenPlayerUI, PlayerUI, cardUp_, cardMoveAreaLow_, cardMoveAreaHigh_, gainAside_, badgeAside_, passMark_,
         countBadge_, cardCount_, result_, gain_, badge_)
};

}  // namespace plazio
