// The cards on the table: the last play, as a fan, and the small cards that show what bombs have beaten. "Catched" in a
// name means these beaten cards. A clientIndex is a seat's position on the screen.
#pragma once
#include "games/tienlen/seat.h"
#include "games/tienlen/throw_effects.h"

namespace plazio {

class TienlenCardEffectManager : public Component {
 public:
  virtual void Initialize();                             // removes all cards and effects
  void SetRoundEnd();                                    // removes the last play and the beaten cards
  virtual void SetGameResult() { ClearCatchedCards(); }  // removes the beaten cards
  void SetGameResultEnd();                               // removes all cards and the name of the hand

  void ShowThrowCard(const std::vector<CardData>& cards);  // shows a play that is already on the table
  // Moves the cards of a play from the player's hand to the middle of the table.
  virtual Routine CoThrowCard(Ref<TienlenPlayerUI> player, std::vector<CardData> cards);
  // Moves a hand that wins outright to the middle of the table, and shows its name.
  Routine CoThrowCardOnResult(Ref<TienlenPlayerUI> player, std::vector<CardData> cards, TienlenJocbo jocbo);
  // Adds beaten cards. clientIndex: the player who had played them; -1: unknown.
  virtual void ShowCatchedCard(const std::vector<CardData>& cards, int clientIndex);
  // Moves the last play to the beaten cards, where `cards` are added.
  Routine CoShowCatchedCard(std::vector<CardData> cards);
  // Positions relative to the middle of the table: of a play that is a single card, and of the last play's last card.
  Vec2 GetFirstCardWorlPosition() const;
  Vec2 GetLastCardPosition() const;
  bool HasCards() const { return !tableCardList_.empty(); }

  int lastPlayerClientIndex = -1;  // the player who has made the last play; -1: nobody

 protected:
  // Takes the card out of the player's hand and returns it. The caller moves it to the table.
  virtual CardUI& SetThrowCard(TienlenPlayerUI& player, const CardData& card);
  virtual Vec2 CatchedCardStartPos(int clientIndex) const;  // position of the next beaten card
  // Parent object of the beaten cards. It may follow an edge of the screen.
  virtual Object& CatchedCardParent(int) const { return object; }
  // Plays a voice and shakes the screen after a player's last card.
  virtual void PlayLastCardAnimation(int gender);
  size_t CountBeatenCardsOf(int clientIndex) const;  // beaten cards that this player had played; -1: all players

 private:
  struct CardPose {
    Vec2 position;
    float rotation;
  };
  static CardPose FanPose(size_t index, size_t count);
  static CardPose OutrightWinPose(TienlenJocbo jocbo, size_t index);
  void ThrowCard(TienlenPlayerUI& player, CardPose target, const CardData& card, float midFlightScale);
  void ShrinkWinningHand();  // makes space for the hands that are shown around it
  void ClearThrowCard();
  void ClearCatchedCards();

  std::vector<Ref<CardUI>> tableCardList_;
  std::map<int, std::vector<Ref<SmallCard>>> catchedCardList_;  // by clientIndex
  std::vector<Ref<TienlenThrowCardEffect>> throwEffectList_;
  Ref<TienlenSpeicalEffect> specialEffect_;
  FIELDS(TienlenCardEffectManager, Component, throwEffectList_, specialEffect_)
};

}  // namespace plazio
