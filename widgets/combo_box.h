// A drop-down list of choices. It closes after a choice.
#pragma once
#include "toolkit/popup_base.h"
#include "widgets/radio_group.h"

namespace plazio {

class PopupComboBox : public PopupBase {
 public:
  // Fills the list. Must be called right after opening the popup. `popupPos` is the centre of the list's upper edge in
  // world coordinates. The list moves up if it would leave the screen. Rows are at least 70 design pixels high.
  // `textPivot` and `textPos` place the text in its row. `callback` gets the selected index, and is also called
  // immediately with selectIndex. `cancel` is called when the player closes the list, also by a choice.
  void SetPopupInfo(const std::vector<std::string>& list, int selectIndex, Vec2 itemSize, Vec2 popupPos, Vec2 textPivot,
                    Vec2 textPos, std::function<void(int index)> callback, std::function<void()> cancel);
  // Opens the list below `field`, with the same width. `arrow` points up until the list closes. `callback` gets the
  // selected index, and is also called immediately with selectIndex.
  static void Open(Button& field, Sprite& arrow, const std::vector<std::string>& list, int selectIndex,
                   std::function<void(int index)> callback);
  void OnBtnClose();  // also called after a choice
  void OnReceiveEscape() override { OnBtnClose(); }

 private:
  Ref<RidioButtonController> buttonController_;  // the rows
  TemplateRef item_;                             // template of a row
  Ref<Sprite> backgroundImage_;
  std::function<void()> cancelCallback_;
  FIELDS(PopupComboBox, PopupBase, OnBtnClose, buttonController_, item_, backgroundImage_)
};

}  // namespace plazio
