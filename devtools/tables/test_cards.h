// Widgets of the developers' tables: cards that can be tapped, and drop-down lists.
#pragma once
#include "devtools/kit/card_view.h"
#include "widgets/radio_group.h"

namespace plazio {

using CardList = std::vector<Card>;

// Cards that can be tapped. A layout on the same object arranges them.
class TestCards : public Component {
 public:
  Event<CardView&> touched;

  CardView& Add(const Card& card, bool isTurning = false);  // With `isTurning`, an animation turns the card face up.
  void Show(const CardList& cards);                         // replaces all cards; the new ones turn face up
  void Remove(const Card& card);
  void Clear();

 private:
  void FitToMaxWidth();
  TemplateRef prefab_;
  float maxWidth_ = 0;  // the row's maximum width; 0 means unlimited. Cards that do not fit overlap.
  FIELDS(TestCards, Component, prefab_, maxWidth_)
};

class DropDown : public Component {
 public:
  Event<int> chosen;  // the argument is the option's index

  void SetOptions(const std::vector<std::string>& options);  // keeps the selected index and the shown text
  void Select(int index);                                    // like a tap, but also works for the selected option
  void Open() { list_->SetActive(!list_->IsActiveSelf()); }  // opens or closes the list

 private:
  void OnChosen(int index);
  TemplateRef item_;                    // the button of an option
  Ref<Object> list_;                    // inactive while the list is closed
  Ref<Label> value_;                    // shows the selected option
  Ref<RidioButtonController> buttons_;  // one for each option
  std::vector<std::string> options_;
  FIELDS(DropDown, Component, Open, item_, list_, value_, buttons_)
};

}  // namespace plazio
