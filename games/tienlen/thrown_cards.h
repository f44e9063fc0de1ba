// The cards on the table: the last play, as a fan, and the cards that bombs have beaten. Names call the second ones
// "catched". A clientIndex is a seat's position on the screen.
#pragma once
#include "games/tienlen/seat.h"
#include "games/tienlen/throw_effects.h"

namespace plazio {

class TienlenCardEffectManager : public Component {
 public:
  virtual void Initialize();  // removes all cards and effects
  void SetRoundEnd();
  virtual void SetGameResult() { ClearCatchedCards(); }
  void SetGameResultEnd();

  void ShowThrowCard(const std::vector<CardData>& cards);  // without the flight
  // Moves the cards of a play from the player's hand to the middle of the table.
  virtual Routine CoThrowCard(Ref<TienlenPlayerUI> player, std::vector<CardData> cards);
  // The same for a hand that wins outright.
  Routine CoThrowCardOnResult(Ref<TienlenPlayerUI> player, std::vector<CardData> cards, TienlenJocbo jocbo);
  // clientIndex: the player whose play was beaten; -1: unknown.
  virtual void ShowCatchedCard(const std::vector<CardData>& cards, int clientIndex);
  // Moves the play on the table to the beaten cards.
  Routine CoShowCatchedCard(std::vector<CardData> cards);
  Vec2 GetFirstCardWorlPosition() const;  // position of a play of one card, relative to the middle of the table
  Vec2 GetLastCardPosition() const;       // position of the last card of the play
  bool HasCards() const { return !tableCardList_.empty(); }

  int lastPlayerClientIndex = -1;  // who has played the cards on the table; -1: nobody

 protected:
  // Takes the card out of the player's hand and returns it. The caller moves it to the table.
  virtual CardUI& SetThrowCard(TienlenPlayerUI& player, const CardData& card);
  virtual Vec2 CatchedCardStartPos(int clientIndex) const;  // position of the next beaten card
  // Parent object of the beaten cards. It may follow an edge of the screen.
  virtual Object& CatchedCardParent(int) const { return object; }
  virtual void PlayLastCardAnimation(int gender);    // a player has played their last card
  size_t CountBeatenCardsOf(int clientIndex) const;  // the cards that this player has played; -1: all players

 private:
  struct CardPose {
    Vec2 position;
    float rotation;
  };
  static CardPose FanPose(size_t index, size_t count);
  static CardPose OutrightWinPose(TienlenJocbo jocbo, size_t index);
  void ThrowCard(TienlenPlayerUI& player, CardPose slot, const CardData& card, float maxScale);
  void ShrinkWinningHand();  // makes space for the hands that are shown around it
  void ClearThrowCard();
  void ClearCatchedCards();

  std::vector<Ref<CardUI>> tableCardList_;
  std::map<int, std::vector<Ref<SmallCard>>> catchedCardList_;
  std::vector<Ref<TienlenThrowCardEffect>> throwEffectList_;
  Ref<TienlenSpeicalEffect> specialEffect_;
  FIELDS(TienlenCardEffectManager, Component, throwEffectList_, specialEffect_)
};

}  // namespace plazio
