// The help of Xi to: a list of all combinations with examples, the best first.
#pragma once
#include "table/cards.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupXitoHelp_Item : public Component {
 public:
  void SetData(JocboType jocbo);  // creates the example's cards, so it can be called only once
  void HideUnderLine() { underLine_->object.SetActive(false); }

 private:
  Ref<Label> lbExplain_;  // name and explanation of the combination
  Ref<Object> cardList_;
  Ref<Sprite> underLine_;
  FIELDS(PopupXitoHelp_Item, Component, lbExplain_, cardList_, underLine_)
};

class PopupXitoHelp : public PopupBase {
 public:
  void OnFirstFrame() override;

 private:
  float rowSpace_ = 40;
  Ref<Object> itemList_;  // parent of the rows
  FIELDS(PopupXitoHelp, PopupBase, rowSpace_, itemList_)
};

}  // namespace plazio
