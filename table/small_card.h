// A card with its number and suit only, for lists: what was caught, and what has to be paid for.
#pragma once
#include "table/cards.h"
#include "toolkit/singleton.h"
#include "widgets/recycle_mono.h"

namespace plazio {

class SmallCard : public RecycleMono {
 public:
  void Show(const CardData& card, int depth);
  bool IsSameCard(const CardData& card) const { return data_ == card; }
  void EndUse() override;

 private:
  std::optional<CardData> data_;  // none: it has shown nothing yet
  Ref<Sprite> num_, kind_;
  Ref<Widget> face_;
  FIELDS(SmallCard, RecycleMono, face_, num_, kind_)
};

class SmallCardManager : public Singleton<SmallCardManager> {
 public:
  static SmallCard& GetFreeCard(Object& parent) { return Instance()->pool_.GetFreeObject<SmallCard>(parent); }
  static SmallCard& CreateCard(Object& parent) {  // always a new one, which its owner keeps
    return Instance()->pool_.CreateObject<SmallCard>(parent);
  }

 private:
  RecycleMono::Manager pool_;
  FIELDS(SmallCardManager, Component, pool_)
};

}  // namespace plazio
