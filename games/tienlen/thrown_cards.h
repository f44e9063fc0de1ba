// The cards on the table: the last play, as a fan, and the small cards that show what bombs have beaten. "Catched" in a
// name means these beaten cards. A clientIndex is a seat's position on the screen.
#pragma once
#include "games/tienlen/seat.h"
#include "games/tienlen/throw_effects.h"

namespace plazio {

// Shows the last play in the middle of the table, and the cards that bombs have beaten.
class TienlenCardEffectManager : public Component {
 public:
  virtual void Initialize();                            // removes all cards and effects
  void SetRoundEnd();                                   // removes the last play and the beaten cards
  virtual void SetGameResult() { ClearBeatenCards(); }  // removes the beaten cards
  void SetGameResultEnd();                              // removes all cards and the name of the hand

  void ShowThrowCard(const std::vector<CardData>& cards);  // shows a play that is already on the table
  // Moves the cards of a play from the player's hand to the middle of the table, where they replace the last play. Also
  // shows the effect for this kind of play.
  virtual Routine CoThrowCard(Ref<TienlenPlayerUI> player, std::vector<CardData> cards);
  // Moves a hand that wins outright to the middle of the table, and shows its name.
  Routine CoThrowCardOnResult(Ref<TienlenPlayerUI> player, std::vector<CardData> cards, TienlenJocbo jocbo);
  // Adds beaten cards. clientIndex: the player who had played them; -1: unknown.
  virtual void ShowCatchedCard(const std::vector<CardData>& cards, int clientIndex);
  // After a bomb: moves the last play to the beaten cards, where `cards` are added. Does nothing if `cards` is empty or
  // no play is on the table.
  Routine CoShowCatchedCard(std::vector<CardData> cards);
  Vec2 GetFirstCardWorlPosition() const;  // where a single card lies when played; relative to the middle of the table
  Vec2 GetLastCardPosition() const;       // of the last play's last card; relative to the middle of the table
  bool IsPlayOnTable() const { return !tableCardList_.empty(); }

  int lastPlayerClientIndex = -1;  // the player who has made the last play, also in an earlier hand; -1: nobody

 protected:
  // Takes the card out of the player's hand and returns it, or a new card if the hand doesn't have it. The caller moves
  // it to the table.
  virtual CardUI& SetThrowCard(TienlenPlayerUI& player, const CardData& card);
  virtual Vec2 CatchedCardStartPos(int clientIndex) const;  // position of the next beaten card
  // Parent object of the beaten cards. It may follow an edge of the screen.
  virtual Object& BeatenCardsParent(int) const { return object; }
  // Plays a voice and shakes the screen after a player's last card.
  virtual void PlayLastCardAnimation(int gender);
  size_t CountBeatenCardsPlayedBy(int clientIndex) const;  // -1: by all players

 private:
  struct CardPose {
    Vec2 position;   // relative to this component's object
    float rotation;  // degrees
  };
  static CardPose RandomFanPose(size_t index, size_t count);
  static CardPose OutrightWinPose(TienlenJocbo jocbo, size_t index);
  // Moves one card from the player's hand to the table. midFlightScale: its size halfway.
  void ThrowCard(TienlenPlayerUI& player, CardPose target, const CardData& card, float midFlightScale);
  void ShrinkWinningHand();  // makes space for the hands that are shown around it
  void ClearThrowCard();     // removes the last play
  void ClearBeatenCards();

  std::vector<Ref<CardUI>> tableCardList_;                      // the last play
  std::map<int, std::vector<Ref<SmallCard>>> catchedCardList_;  // beaten cards, by who had played them (clientIndex)
  std::vector<Ref<TienlenThrowCardEffect>> throwEffectList_;    // at most one for each kind of play
  Ref<TienlenSpeicalEffect> specialEffect_;                     // the name of a hand that wins outright
  FIELDS(TienlenCardEffectManager, Component, throwEffectList_, specialEffect_)
};

}  // namespace plazio
