// A seat at the Tien len table. The player's own cards lie open, and he chooses and orders them; the others' are a pile
// with their number, which opens at the end.
#pragma once
#include "games/tienlen/action_bar.h"
#include "games/tienlen/pass_mark.h"
#include "games/tienlen/result_info.h"
#include "table/player_ui.h"

namespace plazio {

class TienlenPlayerUI : public PlayerUI {
 public:
  TienlenUserAddUI& ForUserUI() const { return dynamic_cast<TienlenUserAddUI&>(*forUserUI_); }  // of the own seat

  void Reset() override;
  void SitDown(const Data& data, bool enableShowWait) override;
  void SetGameResult() override;
  void SetGameResultEnd() override;
  void SetDie();  // he has no cards left, the others play on
  void SetRoundEnd();

  // ---- turns
  virtual void PlaySoundTurnStart() const;
  Seconds ShowPass(bool isAnimation);
  void HidePass(bool isAnimation) { passMark_->Hide(isAnimation); }
  bool HasPassed() const { return passMark_->object.IsActive(); }  // in the round that still shows

  // ---- how many cards he has
  void ShowCardCount(bool isShow);
  void RefreshCardCount(int count = -1);  // -1: as many as he has
  void ShowCardSum();                     // what he pays by in Point rooms
  Vec2 CardCountPosition() const { return PositionOnTable(countBadge_->object); }

  // ---- cards
  virtual Seconds ReceiveCard(CardUI& card, const CardData& data);  // flies to him, and opens there if he may see it
  void SortCard(bool isAnimation);                                  // as he has chosen last
  void SwitchSortCard();                                            // by number or by suit
  void AllCardDown();                                               // none is chosen
  struct Arranged {                                                 // by the player
    std::vector<CardData> hand, chosen;
  };
  Arranged GetCardArrangement() const;              // nothing while he is dealt
  void RestoreArrangement(const Arranged& before);  // after a drop; else he would play a card without its partner
  void SyncCardListAndUI(bool isAnimation);         // each one goes to its place, but for one in his finger
  CardUI* GetCard(const CardData& data) const;      // that shows this; or none
  CardUI* RemoveThrowCard(const CardData& data);    // on its way to the table
  Seconds ResultOpenCard(const std::vector<CardData>& cards, const std::vector<CardData>& jocboList,
                         bool isShowCardCount);
  void CloseGaps();  // in a hand that lies open, where some have gone to the table
  TienlenPlayerUIResultInfo& Result() const { return *result_; }

 protected:
  virtual void PlayPassSound() const;

 private:
  static constexpr int fullHandSize = 13;
  void MoveCardCountToOpenCards();
  void PositionGainAndBadge();  // and his badge: in a line over his cards, or where they were
  Vec2 OpenCardPosition(size_t index) const;
  void OpenCard(size_t index, const CardData& data, bool isPart, Seconds delay, int openCardCount);
  Vec2 PositionOf(const CardUI& card) const;  // in his row; while he is dealt, in that of a full hand
  void OnCardMoveComplete(CardUI& card);
  void EnableCardInput(CardUI& card);
  void OnCardTouch(CardUI& card);
  void OnCardDrag(CardUI& card);
  void OnCardDrop(CardUI& card);

  enum class SortType { Number, Kind } currentSortType_ = SortType::Number;
  float cardUp_ = 0;                         // how far a chosen card rises
  Vec2 cardMoveAreaLow_, cardMoveAreaHigh_;  // where a dragged one may go, from where they lie
  Vec2 gainAside_, badgeAside_;              // over his cards; the badge's from the gain
  Ref<TienlenPassmark> passMark_;
  Ref<Widget> countBadge_;
  Ref<Label> cardCount_;
  Ref<TienlenPlayerUIResultInfo> result_;
  OptionalRef<Object> gain_, badge_;  // of the own seat; at the others they stay
  FIELDS(TienlenPlayerUI, PlayerUI, cardUp_, cardMoveAreaLow_, cardMoveAreaHigh_, gainAside_, badgeAside_, passMark_,
         countBadge_, cardCount_, result_, gain_, badge_)
};

}  // namespace plazio
