// A list of choices that drops down from a field. The one that is chosen closes it.
#pragma once
#include "toolkit/popup_base.h"
#include "widgets/radio_group.h"

namespace plazio {

class PopupComboBox : public PopupBase {
 public:
  // Right after it has been opened. `popupPos`, in world units, is the middle of its upper edge; it keeps inside the
  // screen. The callback hears of the first choice at once, and `cancel` when the list closes, in whatever way.
  void SetPopupInfo(const std::vector<std::string>& list, int selectIndex, Vec2 itemSize, Vec2 popupPos, Vec2 textPivot,
                    Vec2 textPos, std::function<void(int index)> callback, std::function<void()> cancel);
  // Drops down from this field, as wide as it; the arrow on it points up until the list closes.
  static void Open(Button& field, Sprite& arrow, const std::vector<std::string>& list, int selectIndex,
                   std::function<void(int index)> callback);
  void OnBtnClose();
  void OnReceiveEscape() override { OnBtnClose(); }

 private:
  Ref<RidioButtonController> buttonController_;
  Template item_;  // a row
  Ref<Sprite> backgroundImage_;
  std::function<void()> cancelCallback_;
  FIELDS(PopupComboBox, PopupBase, OnBtnClose, buttonController_, item_, backgroundImage_)
};

}  // namespace plazio
