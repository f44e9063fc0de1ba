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

  void Reset() override;                                         // frees the seat
  void SitDown(const Data& data, bool enableShowWait) override;  // also shows the cards
  void SetGameResult() override;                                 // hides the marks, and moves selected cards down
  void SetGameResultEnd() override;                              // removes the result and the cards
  void SetDie();       // marks a player who has no cards left, while the others play on; also sets player.state
  void SetRoundEnd();  // hides the pass mark and the button to return to the round

  // ---- turns
  virtual void PlaySoundTurnStart() const;  // only for the local player's turn
  // Marks that the player passed. `isAnimation` also plays a voice. Returns how long the animation takes. At the local
  // player's seat, also shows the button to return to the round, if the cards allow that.
  Seconds ShowPass(bool isAnimation);
  void HidePass(bool isAnimation) { passMark_->Hide(isAnimation); }  // doesn't change the buttons
  bool HasPassed() const { return passMark_->object.IsActive(); }    // in the current round

  // ---- number of cards
  void ShowCardCount(bool isShow);        // at the local player's seat, only hides the number
  void RefreshCardCount(int count = -1);  // changes only the text; -1 stands for the player's number of cards
  void ShowCardSum();  // only for Point rooms: shows the points to pay instead of the number of cards
  Vec2 CardCountPositionOnTable() const { return PositionOnTable(countBadge_->object); }  // from the table's centre

  // ---- cards
  // Moves the card to this seat, where it shows `data`. Other players' cards stay face-down. Returns how long the card
  // flies.
  virtual Seconds ReceiveCard(CardUI& card, const CardData& data);

  // ---- only at the local player's seat
  void SortCard(bool isAnimation);  // by rank or suit, as the local player last chose; also plays a sound
  void SwitchSortCard();            // changes between sorting by rank and by suit
  void AllCardDown();               // lowers the cards that the caller has deselected; also plays a sound
  struct OrderAndSelection {        // what a reconnect must not change
    std::vector<CardData> order;    // all cards, from left to right
    std::vector<CardData> selection;
  };
  OrderAndSelection GetOrderAndSelection() const;  // empty during the deal
  // Used after a reconnect. Does nothing if a new hand was dealt. If the selection were lost, the local player could
  // play too few cards by mistake.
  void RestoreOrderAndSelection(const OrderAndSelection& earlier);
  // Moves all cards to their places, and raises the selected ones. Skips cards that are being dealt or dragged.
  void SyncCardListAndUI(bool isAnimation);

  // ---- playing and revealing cards
  CardUI* GetCard(const CardData& data) const;  // null if the player has no such face-up card
  // Takes a played card from the player and returns it. Other players' cards are face-down, so any of them is taken.
  // Returns null if the player doesn't have the card. Also stops the seat's turn timer.
  CardUI* RemoveThrowCard(const CardData& data);
  // Reveals the cards one by one at the end of the hand, and highlights those in `jocboList`. If `isShowCardCount`, a
  // number beside the cards counts the revealed ones. Returns how long the animation takes.
  Seconds ResultOpenCard(const std::vector<CardData>& cards, const std::vector<CardData>& jocboList,
                         bool isShowCardCount);
  void CloseRevealedCardGaps();  // after some of the revealed cards moved to the table
  // Returns the part of the seat that shows the gold won or lost, and the cards that cost a penalty.
  TienlenPlayerUIResultInfo& Result() const { return *result_; }

 protected:
  virtual void PlayPassSound() const;

 private:
  // Shows countBadge_ beside the revealed cards. The player must have a card. RefreshCardCount sets the number.
  void ShowCountBadgeAtRevealedCards();
  // Moves gain_ and badge_ above the local player's cards, or to the cards' position if there are none. Does nothing
  // at the other seats.
  void LayOutOwnResult();
  // Returns where a revealed card lies. Positions of cards are in design pixels from the centre of the table.
  Vec2 OpenCardPosition(size_t index) const;
  // Turns a face-down card over. A face-up card hops instead. Then the seat shows `openCardCount` as the number of
  // cards. -1 keeps the number that was shown.
  void OpenCard(size_t index, const CardData& data, bool isHighlighted, Seconds delay, int openCardCount);
  // Returns the card's position in the row, as if it weren't selected. During the deal, the row has space for 13 cards.
  Vec2 UnselectedPositionOf(const CardUI& card) const;
  void OnCardMoveComplete(CardUI& card);  // sets depth, scale and rotation, and enables input
  void EnableCardInput(CardUI& card);     // only at the local player's seat, while they take part in the hand
  void OnCardTouch(CardUI& card);         // selects or deselects the card
  void OnCardDrag(CardUI& card);          // changes the order of the cards
  void OnCardDrop(CardUI& card);

  enum class SortType { Number, Kind } currentSortType_ = SortType::Number;  // Number: by rank; Kind: by suit
  float cardUp_ = 0;                         // design pixels by which a selected card rises
  Vec2 cardMoveAreaLow_, cardMoveAreaHigh_;  // area for dragged cards, relative to CardGroupPos
  Ref<TienlenPassmark> passMark_;
  Ref<Widget> countBadge_;  // contains cardCount_
  Ref<Label> cardCount_;    // number of cards, or the points to pay at the end
  Ref<TienlenPlayerUIResultInfo> result_;

  // Parents of the gold that the local player won or lost, and of their TienlenRankEffect. Null at the other seats.
  OptionalRef<Object> gain_, badge_;
  Vec2 gainAside_;   // position of gain_ while the local player has cards
  Vec2 badgeAside_;  // the same for badge_, relative to gain_
  FIELDS(TienlenPlayerUI, PlayerUI, cardUp_, cardMoveAreaLow_, cardMoveAreaHigh_, gainAside_, badgeAside_, passMark_,
         countBadge_, cardCount_, result_, gain_, badge_)
};

}  // namespace plazio
