// Widgets of the developers' tables: cards that can be tapped, and drop-down lists.
#pragma once
#include "devtools/kit/card_view.h"
#include "widgets/radio_group.h"

namespace plazio {

using CardList = std::vector<Card>;

// Shows cards that can be tapped. The layout that arranges them is on the same object.
class TestCards : public Component {
 public:
  Event<CardView&> touched;

  CardView& Add(const Card& card, bool isTurning = false);  // isTurning: shows an animation that turns the card face up
  void Show(const CardList& cards);                         // replaces all cards; the new ones turn over
  void Remove(const Card& card);
  void Clear();

 private:
  void UpdateSpacing();
  TemplateRef prefab_;
  float maxWidth_ = 0;  // width of the row, 0: unlimited; if the cards do not fit, they move closer together
  FIELDS(TestCards, Component, prefab_, maxWidth_)
};

class DropDown : public Component {
 public:
  Event<int> chosen;  // with the option's index; also called by Select

  void SetOptions(const std::vector<std::string>& options);  // the selected index stays the same
  void Select(int index);                                    // selects the option and calls `chosen`, like a tap
  void Open() { list_->SetActive(!list_->IsActiveSelf()); }  // opens the list, or closes it

 private:
  void OnChosen(int index);
  TemplateRef item_;                    // template for the button of an option
  Ref<Object> list_;                    // has the options; hidden while the list is closed
  Ref<Label> value_;                    // shows the selected option
  Ref<RidioButtonController> buttons_;  // one for each option
  std::vector<std::string> options_;
  FIELDS(DropDown, Component, Open, item_, list_, value_, buttons_)
};

}  // namespace plazio
