// A small card with only its rank and suit, for beaten cards, penalties and help pages.
#pragma once
#include "table/cards.h"
#include "toolkit/singleton.h"
#include "widgets/recycle_mono.h"

namespace plazio {

class SmallCard : public RecycleMono {
 public:
  void Show(const CardData& card, int depth);                            // CardData::DefaultCard shows the back
  bool IsSameCard(const CardData& card) const { return data_ == card; }  // only tests use it
  void EndUse() override;                                                // hides the card, and returns it to the pool

 private:
  std::optional<CardData> data_;  // empty until the first Show
  Ref<Sprite> num_, kind_;        // rank and suit
  Ref<Widget> face_;
  FIELDS(SmallCard, RecycleMono, face_, num_, kind_)
};

class SmallCardManager : public Singleton<SmallCardManager> {
 public:
  // Takes a card from the pool. Show makes it visible.
  static SmallCard& GetFreeCard(Object& parent) { return Instance()->pool_.GetFreeObject<SmallCard>(parent); }
  // Unused. Creates a card that does not belong to the pool.
  static SmallCard& CreateCard(Object& parent) { return Instance()->pool_.CreateObject<SmallCard>(parent); }

 private:
  RecycleMono::Manager pool_;
  FIELDS(SmallCardManager, Component, pool_)
};

}  // namespace plazio
