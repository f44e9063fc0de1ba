// The player's own cards: sorted, chosen with a tap, and put in order with a finger.
#pragma once
#include "table/card_ui.h"

namespace plazio {

class TienlenHand : public Component {
 public:
  Event<> selectionChanged;

  void Set(std::vector<CardData> cards);          // all at once
  void Receive(const CardData& card, Vec2 from);  // one that is dealt; it shows its face when it arrives
  void Sort();                                    // as the player has chosen last
  void SwitchSortCard();                          // by number or by suit
  void AllCardDown();                             // none is chosen
  void EnableTouch(bool isEnabled);               // while he plays
  CardUI* RemoveThrowCard(const CardData& card);  // on its way to the table; none: he never had it
  void Clear();

  std::vector<CardData> Cards() const;
  std::vector<CardData> Selected() const;  // in the order in which they were chosen
  size_t Count() const { return cards_.size(); }

 private:
  static constexpr float step_ = 90, scale_ = 1.1f, up_ = 17.6f;
  Vec2 PlaceOf(size_t index) const;
  void Lay(Seconds time, const CardUI* except = nullptr);
  void Ready(CardUI& card);
  void OnCardTouch(CardUI& card);
  void OnCardDrag(CardUI& card);
  bool IsSelected(const CardUI& card) const { return std::ranges::count(selected_, card.Get()) > 0; }

  std::vector<Ref<CardUI>> cards_;
  std::vector<CardData> selected_;
  bool isSortedByKind_ = false, isTouchable_ = false;
  FIELDS(TienlenHand, Component)
};

}  // namespace plazio
