#include "widgets/pager.h"

#include "core/localizing.h"

namespace plazio {

COMPONENT(PageButtonCompnent)
COMPONENT(PageButtonController)

using ButtonState = PageButtonCompnent::ePageButtonState;

void PageButtonCompnent::SetButtonInfo(int page, ButtonState state, std::function<void(int)> callback) {
  page_ = page;
  buttonCallback_ = std::move(callback);
  SetState(state);
}

void PageButtonCompnent::SetState(ButtonState state) {
  bool isSelected = state == ButtonState::Select;
  object.Get<Sprite>()->picture = isSelected ? selectImageName : normalImageName;
  pageText_Normal->text = pageText_Select->text = std::to_string(page_);
  pageText_Normal->object.SetActive(!isSelected);
  pageText_Select->object.SetActive(isSelected);
  object.Get<GameButton>()->Enable(!isSelected);
}

void PageButtonController::OnActive() {
  auto listenTo = [this](Ref<GameButton>& arrow, void (PageButtonController::*onClick)()) {
    if (arrow) ListenUntilInactive(arrow->clicked, onClick);
  };
  listenTo(prevArrowButton, &PageButtonController::OnBtnPrevPage);
  listenTo(nextArrowButton, &PageButtonController::OnBtnNextPage);
  listenTo(prevBigArrowButton, &PageButtonController::OnBtnPrevPage_Big);
  listenTo(nextBigArrowButton, &PageButtonController::OnBtnNextPage_Big);
  UpdateArrowButton();
}

void PageButtonController::Set(int count, std::function<void(int)> callback) {
  updateCallback_ = std::move(callback);
  if (count == maxPageCount_) return;
  maxPageCount_ = count;
  RecreatePageButtons();
  UpdateArrowButton();
}

void PageButtonController::Reset() {
  selectPage_ = 1;
  Set(0, nullptr);
  UpdateArrowButton();
}

bool PageButtonController::AvailableUpdatePage() const { return RealTime() - lastUpdateTime_ > buttonDelay; }

void PageButtonController::TryGoToPage(int page) {
  if (page >= 1 && page <= maxPageCount_ && AvailableUpdatePage()) UpdatePage(page);
}

void PageButtonController::UpdatePage(int page) {
  const int oldGroup = FirstPageOfGroup();
  selectPage_ = page;
  lastUpdateTime_ = RealTime();
  if (oldGroup != FirstPageOfGroup()) {
    RecreatePageButtons();
  } else {
    for (auto& item : items_) item->SetState(StateOf(item->GetPage()));
  }
  UpdateArrowButton();
  if (auto callback = updateCallback_) callback(page);  // a copy, because the callback may replace updateCallback_
}

void PageButtonController::RecreatePageButtons() {
  for (auto& item : std::exchange(items_, {})) item->object.DestroyNow();
  const int first = FirstPageOfGroup(), count = std::clamp(maxPageCount_ - first + 1, 0, pageCount);
  const Vec2 directions[] = {{1, 0}, {-1, 0}, {0, -1}, {0, 1}};  // in the order of ePageDirection
  const Vec2 unit = directions[static_cast<int>(direction)];
  const Vec2 step{unit.x * (buttonSize.x + buttonGap), unit.y * (buttonSize.y + buttonGap)};
  if (auto* container = pageRoot->Get<Widget>()) {
    const float stepCount = static_cast<float>(std::max(0, count - 1));
    container->size = buttonSize + Vec2{std::abs(step.x), std::abs(step.y)} * stepCount;
  }
  for (int i = 0; i < count; ++i) {
    Object& button = Clone(*pageButton.prototype, pageRoot.Get());
    button.position = step * (static_cast<float>(i) - static_cast<float>(count - 1) / 2);
    button.SetActive(true);
    items_.push_back(button.Get<PageButtonCompnent>());
    items_.back()->SetButtonInfo(first + i, StateOf(first + i), WhileAlive([this](int page) { TryGoToPage(page); }));
  }
}

void PageButtonController::UpdateArrowButton() {
  auto show = [](Ref<GameButton>& arrow, bool isShown) {
    if (arrow) arrow->SetVisible(isShown);
  };
  show(prevArrowButton, selectPage_ > 1);
  show(prevBigArrowButton, selectPage_ > pageCount);
  show(nextArrowButton, selectPage_ < maxPageCount_);
  show(nextBigArrowButton, FirstPageOfGroup() + pageCount <= maxPageCount_);
}

}  // namespace plazio
