// A list of choices that drops down from a field. It closes when the player has chosen.
#pragma once
#include "toolkit/popup_base.h"
#include "widgets/radio_group.h"

namespace plazio {

class PopupComboBox : public PopupBase {
 public:
  // Fills the list. Must be called right after the popup was opened. `popupPos` is the middle of the list's upper edge
  // in world coordinates. The list is moved up if it would leave the screen. Rows that are lower than 70 design pixels
  // get that height. `textPivot` and `textPos` place the text in its row. `callback` gets the selected index, and is
  // also called at once with selectIndex. `cancel` is called when the list closes for any reason.
  void SetPopupInfo(const std::vector<std::string>& list, int selectIndex, Vec2 itemSize, Vec2 popupPos, Vec2 textPivot,
                    Vec2 textPos, std::function<void(int index)> callback, std::function<void()> cancel);
  // Opens the list below `field`, with the same width. `arrow` points up until the list closes. `callback` gets the
  // selected index, and is also called at once with selectIndex.
  static void Open(Button& field, Sprite& arrow, const std::vector<std::string>& list, int selectIndex,
                   std::function<void(int index)> callback);
  void OnBtnClose();  // also called after a choice
  void OnReceiveEscape() override { OnBtnClose(); }

 private:
  Ref<RidioButtonController> buttonController_;  // the rows
  TemplateRef item_;                             // one row
  Ref<Sprite> backgroundImage_;
  std::function<void()> cancelCallback_;  // called when the list closes for any reason
  FIELDS(PopupComboBox, PopupBase, OnBtnClose, buttonController_, item_, backgroundImage_)
};

}  // namespace plazio
