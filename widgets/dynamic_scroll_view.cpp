#include "widgets/dynamic_scroll_view.h"

namespace plazio {

COMPONENT(BaseDynamicScrollView)

void BaseDynamicScrollView::OnActive() {
  ListenUntilInactive(uiScrollView->dragEnded, &BaseDynamicScrollView::FinishDrag);
  ListenUntilInactive(uiScrollView->rested, &BaseDynamicScrollView::FinishDrag);  // a mouse wheel can stop anywhere
  const auto listenTo = [this](auto& arrow, void (BaseDynamicScrollView::*onClick)()) {
    if (!arrow) return;
    arrow->repeats = true;  // both of two quick taps count
    ListenUntilInactive(arrow->clicked, onClick);
  };
  listenTo(moveNext, &BaseDynamicScrollView::OnMoveNext);
  listenTo(movePrevious, &BaseDynamicScrollView::OnMovePrevious);
  CallEachFrameEndUntilInactive(*this, &BaseDynamicScrollView::UpdateItemWidthAndArrows);
}

void BaseDynamicScrollView::Show() {
  object.SetActive(true);
  uiScrollView->SetPosition(0);
}

void BaseDynamicScrollView::Hide() {
  for (auto& item : std::exchange(itemList, {})) {
    if (item) item->DestroyNow();
  }
  object.SetActive(false);
}

// Throws if the content is not a Grid.
float BaseDynamicScrollView::ItemWidth() const { return Ref(dynamic_cast<Grid*>(uiScrollView->content.Get()))->cell.x; }

int BaseDynamicScrollView::ActiveItemCount() const {
  return static_cast<int>(
      std::ranges::count_if(Content().Children(), [](auto& child) { return child->IsActiveSelf(); }));
}

void BaseDynamicScrollView::FitItemsToView() {
  if (minItemWidth <= 0) return;
  const float viewWidth = uiScrollView->object.Get<Panel>()->size.x;
  fitItem = std::max(1, static_cast<int>(viewWidth / minItemWidth));
  const float width = viewWidth / static_cast<float>(std::clamp(ActiveItemCount(), 1, fitItem));
  if (width == ItemWidth()) return;
  const int index = FirstIndexAtRest();
  dynamic_cast<Grid&>(*uiScrollView->content).cell.x = width;
  uiScrollView->SetPosition(static_cast<float>(index) * width);
}

int BaseDynamicScrollView::FirstIndexAtRest() const {
  return static_cast<int>(std::lrint(uiScrollView->ExpectedStopPosition() / ItemWidth()));
}

void BaseDynamicScrollView::ScrollToItem(int index) {
  constexpr float springStrength = 8;
  FitItemsToView();
  const float position = static_cast<float>(std::clamp(index, 0, MaxFirstIndex())) * ItemWidth();
  uiScrollView->SpringTo(position, springStrength);
}

void BaseDynamicScrollView::UpdateItemWidthAndArrows() {
  auto update = [](Ref<GameButton>& arrow, bool hasMoreItems) {
    if (!arrow) return;
    const bool isEnabled = arrow->GetState() != GameButton::State::Disable;
    if (isEnabled != hasMoreItems) arrow->Enable(hasMoreItems);
  };
  FitItemsToView();
  const int index = FirstIndexAtRest();
  update(movePrevious, index > 0);
  update(moveNext, index < MaxFirstIndex());
}

}  // namespace plazio
