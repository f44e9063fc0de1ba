// The cards on the table: the last play, as a fan, and the cards that bombs have caught.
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
  virtual Routine CoThrowCard(Ref<TienlenPlayerUI> player, std::vector<CardData> cards);
  Routine CoThrowCardOnResult(Ref<TienlenPlayerUI> player, std::vector<CardData> cards, TienlenJocbo jocbo);
  // clientIndex: the player whose play was caught; -1: unknown.
  virtual void ShowCatchedCard(const std::vector<CardData>& cards, int clientIndex);
  Routine CoShowCatchedCard(std::vector<CardData> cards);
  Vec2 GetFirstCardWorlPosition() const;  // position of a single card
  Vec2 GetLastCardPosition() const;       // position of the last card of the play
  bool HasCards() const { return !tableCardList_.empty(); }

  int lastPlayerClientIndex = -1;

 protected:
  // Takes the card out of the player's hand.
  virtual CardUI& SetThrowCard(TienlenPlayerUI& player, const CardData& card);
  virtual Vec2 CatchedCardStartPos(int clientIndex) const;  // position of the next caught card
  // Parent object of the caught cards. It may follow an edge of the screen.
  virtual Object& CatchedCardParent(int) const { return object; }
  virtual void PlayLastCardAnimation(int gender);
  size_t CountBeatenCardsOf(int clientIndex) const;  // -1: for all players

 private:
  struct CardPose {
    Vec2 position;
    float rotation;
  };
  static CardPose FanPose(size_t index, size_t count);
  static CardPose OutrightWinPose(TienlenJocbo jocbo, size_t index);
  void ThrowCard(TienlenPlayerUI& player, CardPose slot, const CardData& card, float peak);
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
