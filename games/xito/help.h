// A list of the hands of Xi to, each with an example. The best hand comes first.
#pragma once
#include "table/cards.h"
#include "toolkit/popup_base.h"

namespace plazio {

// A row of the list: a hand with its example.
class PopupXitoHelp_Item : public Component {
 public:
  void SetData(JocboType jocbo);  // creates the example's cards, so it can be called only once
  void HideUnderLine() { underLine_->object.SetActive(false); }

 private:
  Ref<Label> lbExplain_;  // name and explanation of the hand
  Ref<Object> cardList_;  // position of the first card; the others are to the left of it
  Ref<Sprite> underLine_;
  FIELDS(PopupXitoHelp_Item, Component, lbExplain_, cardList_, underLine_)
};

// Explains all hands, the best first.
class PopupXitoHelp : public PopupBase {
 public:
  void OnFirstFrame() override;  // creates the rows

 private:
  float rowSpace_ = 40;
  Ref<Object> itemList_;  // parent of the rows
  FIELDS(PopupXitoHelp, PopupBase, rowSpace_, itemList_)
};

}  // namespace plazio
