#include "widgets/dynamic_scroll_view.h"

namespace plazio {

COMPONENT(BaseDynamicScrollView)

void BaseDynamicScrollView::OnActive() {
  Listen(uiScrollView->dragEnded, &BaseDynamicScrollView::FinishDrag);
  Listen(uiScrollView->rested, &BaseDynamicScrollView::FinishDrag);  // a mouse wheel can stop anywhere
  const auto turnsBy = [this](auto& arrow, void (BaseDynamicScrollView::*turn)()) {
    if (!arrow) return;
    arrow->repeats = true;
    Listen(arrow->clicked, turn);
  };
  turnsBy(moveNext, &BaseDynamicScrollView::OnMoveNext);
  turnsBy(movePrevious, &BaseDynamicScrollView::OnMovePrevious);
  CallEveryFrameEnd(*this, &BaseDynamicScrollView::UpdateArrows);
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

float BaseDynamicScrollView::Width() const { return Ref(dynamic_cast<Grid*>(uiScrollView->content.Get()))->cell.x; }

int BaseDynamicScrollView::ItemCount() const {
  return static_cast<int>(
      std::ranges::count_if(Content().Children(), [](auto& child) { return child->IsActiveSelf(); }));
}

void BaseDynamicScrollView::FitItemWidths() {
  if (minItemWidth <= 0) return;
  const float room = uiScrollView->object.Get<Panel>()->size.x;
  fitItem = std::max(1, static_cast<int>(room / minItemWidth));
  const float width = room / static_cast<float>(std::clamp(ItemCount(), 1, fitItem));
  if (width == Width()) return;
  const int index = FirstVisibleIndex();
  dynamic_cast<Grid&>(*uiScrollView->content).cell.x = width;
  uiScrollView->SetPosition(static_cast<float>(index) * width);
}

int BaseDynamicScrollView::FirstVisibleIndex() const {
  // Halfway between two items, the even index.
  return static_cast<int>(std::lrint(uiScrollView->Destination() / Width()));
}

void BaseDynamicScrollView::ScrollToItem(int index) {
  constexpr float strength = 8;
  FitItemWidths();
  float goal = static_cast<float>(std::clamp(index, 0, MaxFirstIndex())) * Width();
  uiScrollView->SpringTo(goal, strength);
}

void BaseDynamicScrollView::UpdateArrows() {
  auto show = [](Ref<GameButton>& arrow, bool leadsOn) {
    bool isOn = arrow && arrow->GetState() != GameButton::State::Disable;
    if (arrow && isOn != leadsOn) arrow->Enable(leadsOn);
  };
  FitItemWidths();
  int index = FirstVisibleIndex();
  show(movePrevious, index > 0);
  show(moveNext, index < MaxFirstIndex());
}

}  // namespace plazio
