// The cards on the table: the last play, as a fan, and the row of those that bombs have caught.
#pragma once
#include "games/tienlen/seat.h"
#include "games/tienlen/throw_effects.h"

namespace plazio {

class TienlenCardEffectManager : public Component {
 public:
  virtual void Initialize();  // nothing lies there, nothing shines
  void SetRoundEnd();
  virtual void SetGameResult() { ClearCatchedCards(); }
  void SetGameResultEnd();

  void ShowThrowCard(const std::vector<CardData>& cards);  // at once
  virtual Routine CoThrowCard(Ref<TienlenPlayerUI> player, std::vector<CardData> cards);
  Routine CoThrowCardOnResult(Ref<TienlenPlayerUI> player, std::vector<CardData> cards, TienlenJocbo jocbo);
  // Whose last play they were, by his place on the screen; -1: nobody knows any more.
  virtual void ShowCatchedCard(const std::vector<CardData>& cards, int clientIndex);
  Routine CoShowCatchedCard(std::vector<CardData> cards);
  Vec2 GetFirstCardWorlPosition() const;  // where a single card lies
  Vec2 GetLastCardPosition() const;       // of the play that lies there
  bool HasCards() const { return !tableCardList_.empty(); }

  int lastPlayerClientIndex = -1;

 protected:
  virtual CardUI& SetThrowCard(TienlenPlayerUI& player, const CardData& card);  // it leaves his hand
  virtual Vec2 CatchedCardStartPos(int clientIndex) const;                      // of the next one
  virtual Object& CatchedCardParent(int) const { return object; }               // follows the screen's edge for them
  virtual void PlayLastCardAnimation(int gender);
  size_t CatchedCount(int clientIndex) const;  // -1: of all

 private:
  struct CardPose {
    Vec2 position;
    float rotation;
  };
  static CardPose FanPose(size_t index, size_t count);
  static CardPose OutrightWinPose(TienlenJocbo jocbo, size_t index);
  void ThrowCard(TienlenPlayerUI& player, CardPose slot, const CardData& card, float peak);
  void ShrinkWinningHand();  // for the hands that open around them
  void ClearThrowCard();
  void ClearCatchedCards();

  std::vector<Ref<CardUI>> tableCardList_;
  std::map<int, std::vector<Ref<SmallCard>>> catchedCardList_;
  std::vector<Ref<TienlenThrowCardEffect>> throwEffectList_;
  Ref<TienlenSpeicalEffect> specialEffect_;
  FIELDS(TienlenCardEffectManager, Component, throwEffectList_, specialEffect_)
};

}  // namespace plazio
