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
  auto listen = [this](Ref<GameButton>& arrow, void (PageButtonController::*turn)()) {
    if (arrow) Listen(arrow->clicked, turn);
  };
  listen(prevArrowButton, &PageButtonController::OnBtnPrevPage);
  listen(nextArrowButton, &PageButtonController::OnBtnNextPage);
  listen(prevBigArrowButton, &PageButtonController::OnBtnPrevPage_Big);
  listen(nextBigArrowButton, &PageButtonController::OnBtnNextPage_Big);
  UpdateArrowButton();
}

void PageButtonController::Set(int count, std::function<void(int)> callback) {
  updateCallback_ = std::move(callback);
  if (count == std::exchange(maxPageCount_, count)) return;
  CreatePageButtons();
}

void PageButtonController::Reset() {
  selectPage_ = 1;
  Set(0, nullptr);
  UpdateArrowButton();
}

bool PageButtonController::AvailableUpdatePage() const { return RealTime() - lastUpdateTime_ > buttonDelay; }

void PageButtonController::GoToPage(int page) {
  if (page >= 1 && page <= maxPageCount_ && AvailableUpdatePage()) UpdatePage(page);
}

void PageButtonController::UpdatePage(int page) {
  int group = FirstPageOfGroup();
  selectPage_ = page;
  lastUpdateTime_ = RealTime();
  if (group != FirstPageOfGroup()) {
    CreatePageButtons();
  } else {
    for (auto& item : items_) item->SetState(StateOf(item->GetPage()));
    UpdateArrowButton();
  }
  if (auto call = updateCallback_) call(page);  // a copy, because the call may replace updateCallback_
}

void PageButtonController::CreatePageButtons() {
  for (auto& item : std::exchange(items_, {})) item->object.DestroyNow();
  int first = FirstPageOfGroup(), count = std::clamp(maxPageCount_ - first + 1, 0, pageCount);
  Vec2 ways[] = {{1, 0}, {-1, 0}, {0, -1}, {0, 1}}, way = ways[static_cast<int>(direction)];
  Vec2 step{way.x * (buttonSize.x + buttonGap), way.y * (buttonSize.y + buttonGap)};
  if (auto* room = pageRoot->Get<Widget>()) {
    float more = static_cast<float>(std::max(0, count - 1));
    room->size = buttonSize + Vec2{std::abs(step.x), std::abs(step.y)} * more;
  }
  for (int i = 0; i < count; ++i) {
    Object& made = Clone(*pageButton.prototype, pageRoot.Get());
    made.position = step * (static_cast<float>(i) - static_cast<float>(count - 1) / 2);
    made.SetActive(true);
    items_.push_back(made.Get<PageButtonCompnent>());
    items_.back()->SetButtonInfo(first + i, StateOf(first + i), WhileAlive([this](int chosen) { GoToPage(chosen); }));
  }
  UpdateArrowButton();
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
