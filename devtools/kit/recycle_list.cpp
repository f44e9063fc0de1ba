#include "devtools/kit/recycle_list.h"

#include "core/localizing.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(RecycleItem)
COMPONENT(RecycleList)

// ---- cells ------------------------------------------------------------------------------------------
void RecycleItem::OnActive() {
  if (auto* button = object.Get<Button>()) ListenUntilInactive(button->clicked, &RecycleItem::OnCellSelected);
}

void RecycleItem::OnCellSelected() {
  Logger::Info("this clicked");
  onItemSelected(*this);
}

RecycleItem* RecycleList::GetReuseCell(const std::string& cellIdentifier) {
  auto& cells = availableCells_[cellIdentifier];
  if (cells.empty()) return nullptr;
  Ref<RecycleItem> oldest = cells.front();
  cells.erase(cells.begin());
  return oldest.Get();
}

RecycleItem& RecycleList::CreateCell(const Object& cell) {
  return *Clone(cell, &View().content->object).Get<RecycleItem>();
}

void RecycleList::ReleaseCell(size_t index) {
  RecycleItem& item = *cells_[index].item;
  availableCells_[item.cellIdentifier].push_back(item);
  cells_.erase(cells_.begin() + static_cast<int>(index));
}

void RecycleList::ClearList() {
  while (!cells_.empty()) ReleaseCell(0);
  for (auto& [cellIdentifier, cells] : availableCells_) {
    for (auto& cell : cells) cell->object.DestroyNow();
  }
  availableCells_.clear();
}

// ---- the list ---------------------------------------------------------------------------------------
void RecycleList::OnActive() { ListenUntilInactive(View().moved, &RecycleList::OnScrollViewValueChanged); }

float RecycleList::Middle(int row) const {
  return cellMargin + static_cast<float>(row) * (cellLength_ + cellMargin) + cellLength_ / 2;
}

void RecycleList::ReInitScrollView() {
  bool isVertical = View().axis == Axis::Vertical;
  Vec2 viewSize = object.Get<Panel>()->size;
  const float viewLength = isVertical ? viewSize.y : viewSize.x;
  cellLength_ = isVertical ? dataSource->HeightForRow(*this) : dataSource->WidthForRow(*this);
  maxCellCount_ = static_cast<int>(std::ceil(viewLength / cellLength_)) + EXTRA_ROW;
  float contentLength = Middle(dataSource->NumberOfRow(*this)) - cellLength_ / 2;  // where one more row would start
  View().content->pivot = isVertical ? Vec2{0.5f, 1} : Vec2{0, 0.5f};
  View().content->size = isVertical ? Vec2{viewSize.x, contentLength} : Vec2{contentLength, viewSize.y};
  canLoadMore = true;
}

void RecycleList::ReloadData() {
  if (!dataSource) throw std::invalid_argument("Data source cannot be null: IRecycleListDataSource");
  moveAction_.Stop();
  ReInitScrollView();
  ClearList();
  firstRow_ = endRow_ = 0;
  View().SetPosition(0);
  ShowRows(0);
  if (onSetupCompleted) onSetupCompleted();
}

void RecycleList::OnScrollViewValueChanged() {
  if (isDeleteAnimating_ || isShiftingPage || cells_.empty()) return;
  int rows = dataSource->NumberOfRow(*this);
  const bool showsAllRows = rows <= maxCellCount_ - EXTRA_ROW;
  if (showsAllRows) return;
  float position = View().Position();
  int first = static_cast<int>((position - cellMargin) / (cellLength_ + cellMargin));
  ShowRows(std::clamp(first, 0, rows - maxCellCount_));
  if (position < View().MeasureMaxPosition() || !canLoadMore) return;
  canLoadMore = false;
  if (OnEndOfScrollView) OnEndOfScrollView();
}

void RecycleList::ShowRows(int first) {
  int end = std::min(first + maxCellCount_, dataSource->NumberOfRow(*this));
  for (size_t i = cells_.size(); i-- > 0;) {  // backwards, because the loop removes cells
    if (cells_[i].row < first || cells_[i].row >= end) ReleaseCell(i);
  }
  const int oldFirst = std::exchange(firstRow_, first);
  const int oldEnd = std::exchange(endRow_, end);
  for (int row = first; row < end; ++row) {
    if (row >= oldFirst && row < oldEnd) continue;  // the row has its cell already
    RecycleItem* item = dataSource->CellForRowAtIndex(*this, row);
    if (!item) continue;
    item->object.SetActive(true);
    item->object.position = View().axis == Axis::Vertical ? Vec2{0, -Middle(row)} : Vec2{Middle(row), 0};
    cells_.insert(std::ranges::upper_bound(cells_, row, {}, &Cell::row), {row, *item});
  }
  for (auto& [cellIdentifier, cells] : availableCells_) {
    for (auto& cell : cells) cell->object.SetActive(false);
  }
}

void RecycleList::ScrollToIndex(int index, std::function<void()> onFinishCallBack) {
  Vec2 viewSize = object.Get<Panel>()->size;
  const float viewLength = View().axis == Axis::Vertical ? viewSize.y : viewSize.x;
  const float centred = Middle(index) - viewLength / 2;
  const float start = View().Position();
  const float target = std::clamp(centred, 0.f, View().MeasureMaxPosition());
  moveAction_.Stop();
  if (std::abs(target - start) < 1) {  // already there
    if (onFinishCallBack) onFinishCallBack();
    return;
  }
  auto scrollTo = [this](float position) { View().SetPosition(position); };
  moveAction_ = StartNumberTween(*this, start, target, 1s, scrollTo).With(InOutQuad);
  moveAction_.Then([callback = std::move(onFinishCallBack)] {
    if (callback) callback();
  });
}

void RecycleList::DeleteAtIndex(int index) {
  if (isDeleteAnimating_ || index < 0 || index >= static_cast<int>(cells_.size())) return;
  isDeleteAnimating_ = true;
  Vec3 gap = cells_[index].item->object.position;  // the next cell moves here
  cells_[index].item->object.SetActive(false);
  ReleaseCell(index);
  for (size_t i = index; i < cells_.size(); ++i) {
    RecycleItem& item = *cells_[i].item;
    Vec3 oldPosition = item.object.position;
    item.MoveTo(gap, Seconds(timeAnimateDeleteInsert));
    gap = oldPosition;
  }
  CallLater(Seconds(timeAnimateDeleteInsert), &RecycleList::OnDeleteAnimationEnded);
}

// ---- the data source --------------------------------------------------------------------------------
void RecycleListController::OnCreated() {
  list->dataSource = static_cast<IRecycleListDataSource*>(this);
  list->OnEndOfScrollView = WhileAlive([this] { OnEndOfScrollView(); });
}

RecycleItem* RecycleListController::CellForRowAtIndex(RecycleList& recycleList, int index) {
  RecycleItem* item = recycleList.GetReuseCell(cell.prototype->Get<RecycleItem>()->cellIdentifier);
  if (!item) item = &recycleList.CreateCell(*cell.prototype);
  item->onItemSelected = WhileAlive([this](RecycleItem& selected) { OnClickCell(selected); });
  SetDataAtIndex(index, *item);
  return item;
}

}  // namespace plazio
