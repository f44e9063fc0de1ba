// A list of the hands of Xi to, each with an example. The best hand comes first.
#pragma once
#include "table/cards.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupXitoHelp_Item : public Component {
 public:
  void SetData(JocboType jocbo);
  void HideUnderLine() { underLine_->object.SetActive(false); }

 private:
  Ref<Label> lbExplain_;
  Ref<Object> cardList_;  // position of the first card; the others are to the left of it
  Ref<Sprite> underLine_;
  FIELDS(PopupXitoHelp_Item, Component, lbExplain_, cardList_, underLine_)
};

class PopupXitoHelp : public PopupBase {
 public:
  void OnFirstFrame() override;

 private:
  float rowSpace_ = 40;
  Ref<Object> itemList_;
  FIELDS(PopupXitoHelp, PopupBase, rowSpace_, itemList_)
};

}  // namespace plazio
