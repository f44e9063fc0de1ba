// The cards on the table: the last play, as a fan, and the small cards that show what bombs beat. "Catched" in a name
// means these beaten cards. A clientIndex is a seat position.
#pragma once
#include "games/tienlen/seat.h"
#include "games/tienlen/throw_effects.h"

namespace plazio {

class TienlenCardEffectManager : public Component {
 public:
  virtual void Initialize();  // removes all cards and effects
  void SetRoundEnd();         // removes the last play and the beaten cards
  virtual void SetGameResult() { ClearBeatenCards(); }
  void SetGameResultEnd();  // removes all cards and the name of an outright win

  void ShowThrowCard(const std::vector<CardData>& cards);  // shows a play that is already on the table
  // Moves the cards from the player's seat to the centre of the table, where they replace the last play. Also shows the
  // effect for this kind of play.
  virtual Routine CoThrowCard(Ref<TienlenPlayerUI> player, std::vector<CardData> cards);
  // Moves the cards of an outright win to the centre of the table, and shows its name.
  Routine CoThrowCardOnResult(Ref<TienlenPlayerUI> player, std::vector<CardData> cards, TienlenJocbo jocbo);
  // Adds beaten cards. `clientIndex` is the player who played them, or -1 if unknown.
  virtual void ShowCatchedCard(const std::vector<CardData>& cards, int clientIndex);
  // Moves the last play to the beaten cards and shows `cards` there. Call this before CoThrowCard, which removes the
  // last play. Does nothing if `cards` is empty or no play is on the table.
  Routine CoShowCatchedCard(std::vector<CardData> cards);
  Vec2 GetFirstCardWorlPosition() const;  // where a play of one card lies, relative to the table's centre
  // Returns where the last play's last card lies, relative to the table's centre. IsLastPlayVisible must be true.
  Vec2 GetLastCardPosition() const;
  bool IsLastPlayVisible() const { return !tableCardList_.empty(); }

  int lastPlayerClientIndex = -1;  // who made the last play, maybe in an earlier hand; -1 before the first play

 protected:
  // Takes the card from the player and returns it, or returns a new card if the player doesn't have it. The caller
  // moves it to the table.
  virtual CardUI& SetThrowCard(TienlenPlayerUI& player, const CardData& card);
  // Returns where this player's next beaten card will lie, relative to the table's centre.
  virtual Vec2 CatchedCardStartPos(int clientIndex) const;
  // Parent object of the beaten cards. It may follow an edge of the screen.
  virtual Object& BeatenCardsParent(int /*clientIndex*/) const { return object; }
  virtual void PlayLastCardAnimation(int gender);  // when a player has no cards left: a voice, and the screen shakes
  static constexpr int allPlayers = -1;            // for CountBeatenCards
  size_t CountBeatenCards(int clientIndex) const;  // the beaten cards of this player

 private:
  struct CardPose {
    Vec2 position;   // relative to this component's object, in design pixels
    float rotation;  // degrees
  };
  static CardPose RandomFanPose(size_t index, size_t count);
  static CardPose OutrightWinPose(TienlenJocbo jocbo, size_t index);
  // Moves one card from the player's seat to the table. Halfway, the card has the size `midFlightScale`.
  void ThrowCard(TienlenPlayerUI& player, CardPose target, const CardData& card, float midFlightScale);
  void ShrinkWinningHand();  // makes space for the other players' cards, which are revealed around it
  void ClearThrowCard();     // removes the last play
  void ClearBeatenCards();

  std::vector<Ref<CardUI>> tableCardList_;                      // the last play
  std::map<int, std::vector<Ref<SmallCard>>> catchedCardList_;  // beaten cards, by the clientIndex of who played them
  // At most one effect per kind of play, hidden until a player makes this play.
  std::vector<Ref<TienlenThrowCardEffect>> throwEffectList_;
  Ref<TienlenSpeicalEffect> specialEffect_;  // the name of an outright win
  FIELDS(TienlenCardEffectManager, Component, throwEffectList_, specialEffect_)
};

}  // namespace plazio
