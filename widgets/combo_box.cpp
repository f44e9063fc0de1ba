#include "widgets/combo_box.h"

#include "core/localizing.h"
#include "core/popup_util.h"

namespace plazio {

COMPONENT(PopupComboBox)

void PopupComboBox::SetPopupInfo(const std::vector<std::string>& list, int selectIndex, Vec2 itemSize, Vec2 popupPos,
                                 Vec2 textPivot, Vec2 textPos, std::function<void(int)> callback,
                                 std::function<void()> cancel) {
  // If the list was opened from a popup, that popup must not be dimmed. So the dim panel moves below it.
  if (auto& dim = PopupManager::Instance()->dimPanel) dim->depth = GetDepth() - PopupManager::DEPTH_GAP_PER_POPUP - 1;
  constexpr float OFFSET = 5;         // between the rows and the list's edge
  constexpr float ITEM_GAP = 2;       // between two rows
  constexpr float minRowHeight = 72;  // includes the gap; smaller rows are hard to touch
  constexpr float minDistanceToScreenEdge = 8;
  itemSize.y = std::max(itemSize.y, minRowHeight - ITEM_GAP);
  const float rowHeight = itemSize.y + ITEM_GAP;
  const float height = static_cast<float>(list.size()) * rowHeight - ITEM_GAP + 2 * OFFSET;
  backgroundImage_->size = {itemSize.x + 2 * OFFSET, height};
  object.SetWorldPosition(popupPos);
  const float lowerScreenEdge = -Screen::current->VisibleSize().y / 2;
  object.position.y = std::max(object.position.y, height + minDistanceToScreenEdge + lowerScreenEdge);

  for (size_t i = 0; i < list.size(); ++i) {
    Object& row = Clone(*item_.prototype, &buttonController_->object);
    row.position = Vec2{0, -OFFSET - itemSize.y / 2 - static_cast<float>(i) * rowHeight};
    row.Get<Sprite>()->size = itemSize;
    Label& text = *row.GetInTree<Label>();
    text.pivot = textPivot;
    text.object.position = textPos;
    buttonController_->AddButton(*row.Get<RidionButtonComponent>());
    ListenUntilInactive(row.Get<Button>()->clicked, &PopupComboBox::OnBtnClose);
  }
  buttonController_->RegisterCallback(std::move(callback));
  buttonController_->SetButtonText(list);
  buttonController_->OnBtnClick(selectIndex);
  cancelCallback_ = std::move(cancel);
}

void PopupComboBox::Open(Button& field, Sprite& arrow, const std::vector<std::string>& list, int selectIndex,
                         std::function<void(int)> callback) {
  auto* popup = PopupUtil::ShowPopup<PopupComboBox>();
  if (!popup) return;
  const Vec2 fieldSize = MainWidgetInTree(field.object)->Extent();
  const Vec2 rowSize{fieldSize.x - 8, 70};  // a little narrower than the field, because the list has a border
  const Vec2 belowField = field.object.ToWorld() * Vec2{0, -fieldSize.y / 2 - 4};
  const Vec2 textPivot{0.5f, 0.5f}, textPosition{0, 0};  // centred in the row
  auto onChosen = [field = Ref(field), callback = std::move(callback)](int index) {
    if (field) callback(index);
  };
  auto onClosed = [arrow = Ref(arrow)] {
    if (arrow) arrow->upsideDown = false;
  };
  popup->SetPopupInfo(list, selectIndex, rowSize, belowField, textPivot, textPosition, onChosen, onClosed);
  arrow.upsideDown = true;
}

void PopupComboBox::OnBtnClose() {
  auto cancel = std::move(cancelCallback_);
  Hide();
  if (cancel) cancel();
}

}  // namespace plazio
