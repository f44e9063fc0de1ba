#pragma once
#include "games/tienlen/action_bar.h"
#include "games/tienlen/pass_mark.h"
#include "games/tienlen/result_info.h"
#include "table/player_ui.h"

namespace plazio {

// A seat at the Tien len table. The local player's cards are face-up, and can be selected and sorted. The other
// players' cards are a pile with their number until the end of the hand.
class TienlenPlayerUI : public PlayerUI {
 public:
  // Returns the local player's buttons and selected cards. Only for the local player's seat.
  TienlenUserAddUI& ForUserUI() const { return dynamic_cast<TienlenUserAddUI&>(*forUserUI_); }

  void Reset() override;  // frees the seat, and removes its cards
  // Shows the player and their cards. If `enableShowWait`, marks players who wait for a hand.
  void SitDown(const Data& data, bool enableShowWait) override;
  void SetGameResult() override;     // hides the marks, and moves selected cards down
  void SetGameResultEnd() override;  // removes the result and the cards
  void SetDie();                     // marks a player who has no cards left and waits for the end of the hand
  void SetRoundEnd();                // hides the pass mark and the button to return to the round

  // ---- turns
  virtual void PlaySoundTurnStart() const;  // only for the local player's turn
  // Marks that the player passed, and returns how long the animation takes. At the local player's seat, also shows the
  // button to return to the round, if the cards allow that.
  Seconds ShowPass(bool isAnimation);
  void HidePass(bool isAnimation) { passMark_->Hide(isAnimation); }  // doesn't change the return button
  bool HasPassed() const { return passMark_->object.IsActive(); }    // in the current round

  // ---- number of cards
  void ShowCardCount(bool isShow);        // always hides it at the local player's seat
  void RefreshCardCount(int count = -1);  // changes only the text; -1 stands for the player's number of cards
  void ShowCardSum();                     // in Point rooms, shows the points to pay instead of the number of cards
  Vec2 CardCountPositionOnTable() const { return PositionOnTable(countBadge_->object); }

  // ---- cards
  // Moves the card to this seat, where it shows `data`; for other players that is a face-down card. Returns how long
  // the card flies.
  virtual Seconds ReceiveCard(CardUI& card, const CardData& data);

  // ---- only at the local player's seat
  void SortCard(bool isAnimation);  // sorts by rank or suit, as the local player last chose
  void SwitchSortCard();            // changes between sorting by rank and by suit
  void AllCardDown();               // the caller clears the selection first
  struct Arranged {
    std::vector<CardData> hand;    // all cards, in their order on the screen
    std::vector<CardData> chosen;  // the selected cards
  };
  Arranged GetCardArrangement() const;  // empty during the deal
  // Restores the order and the selection after a reconnect. Otherwise, the local player could play only a part of the
  // selected set by mistake.
  void RestoreArrangement(const Arranged& arrangement);
  // Moves all cards to their places, and raises the selected ones. Skips cards that are being dealt or dragged.
  void SyncCardListAndUI(bool isAnimation);

  // ---- playing and revealing cards
  CardUI* GetCard(const CardData& data) const;  // null if none of the player's cards shows this
  // Takes a played card from the player and returns it. Other players' cards are face-down, so it takes any of them.
  // Returns null if the player doesn't have the card. Also stops the seat's turn timer.
  CardUI* RemoveThrowCard(const CardData& data);
  // Reveals the cards one by one at the end of the hand, and highlights those in `jocboList`. If `isShowCardCount`,
  // also counts the cards that are already face-up. Returns how long that takes.
  Seconds ResultOpenCard(const std::vector<CardData>& cards, const std::vector<CardData>& jocboList,
                         bool isShowCardCount);
  void CloseCardGaps();  // after some of the revealed cards moved to the table
  // Returns the part of the seat that shows the gold won or lost, and the cards that cost a penalty.
  TienlenPlayerUIResultInfo& Result() const { return *result_; }

 protected:
  virtual void PlayPassSound() const;

 private:
  void ShowOpenCardCount();  // shows the number beside the revealed cards
  // Moves the local player's result and badge above their cards, or to the cards' position if there are none. Does
  // nothing at the other seats.
  void LayOutResult();
  Vec2 OpenCardPosition(size_t index) const;
  // Turns a face-down card over. A face-up card hops instead. The seat then shows `openCardCount` as its number of
  // cards, unless it is -1.
  void OpenCard(size_t index, const CardData& data, bool isHighlighted, Seconds delay, int openCardCount);
  // Returns the card's position in the row, as if it weren't selected. During the deal, the row has space for 13 cards.
  Vec2 UnselectedPositionOf(const CardUI& card) const;
  void OnCardMoveComplete(CardUI& card);  // sets depth, scale and rotation, and enables input
  void EnableCardInput(CardUI& card);     // only for the local player's cards, and only if they take part in the hand
  void OnCardTouch(CardUI& card);         // selects or deselects the card
  void OnCardDrag(CardUI& card);          // changes the order of the cards
  void OnCardDrop(CardUI& card);

  enum class SortType { Number, Kind } currentSortType_ = SortType::Number;  // Number: by rank; Kind: by suit
  float cardUp_ = 0;                                                         // how far a selected card rises
  Vec2 cardMoveAreaLow_, cardMoveAreaHigh_;  // area for dragged cards, relative to CardGroupPos
  Ref<TienlenPassmark> passMark_;
  Ref<Widget> countBadge_;  // contains cardCount_
  Ref<Label> cardCount_;    // number of cards, or the points to pay at the end
  Ref<TienlenPlayerUIResultInfo> result_;

  // Parent objects of the local player's result and badge. Null at the other seats, where they don't move.
  OptionalRef<Object> gain_, badge_;
  Vec2 gainAside_;   // position of gain_ while the local player has cards
  Vec2 badgeAside_;  // the same for badge_, relative to gain_
  FIELDS(TienlenPlayerUI, PlayerUI, cardUp_, cardMoveAreaLow_, cardMoveAreaHigh_, gainAside_, badgeAside_, passMark_,
         countBadge_, cardCount_, result_, gain_, badge_)
};

}  // namespace plazio
