// What the developers' tables show: cards that a finger can take, and lists of choices that drop down.
#pragma once
#include "devtools/kit/card_view.h"
#include "widgets/radio_group.h"

namespace plazio {

using CardList = std::vector<Card>;

class TestCards : public Component {  // stands on the layout that puts the cards in their places
 public:
  Event<CardView&> touched;

  CardView& Add(const Card& card, bool isTurning = false);
  void Show(const CardList& cards);  // these and no others, each turning over
  void Remove(const Card& card);
  void Clear();

 private:
  void CloseUp();
  Template prefab_;
  float room_ = 0;  // for a row: more cards than fit lie closer
  FIELDS(TestCards, Component, prefab_, room_)
};

class DropDown : public Component {
 public:
  Event<int> chosen;

  void SetOptions(const std::vector<std::string>& options);  // the choice stays the one of the same number
  void Select(int index);                                    // as a finger does
  void Open() { list_->SetActive(!list_->IsActiveSelf()); }

 private:
  void OnChosen(int index);
  Template item_;
  Ref<Object> list_;
  Ref<Label> value_;
  Ref<RidioButtonController> buttons_;
  std::vector<std::string> options_;
  FIELDS(DropDown, Component, Open, item_, list_, value_, buttons_)
};

}  // namespace plazio
