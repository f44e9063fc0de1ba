#include "widgets/infinite_list.h"

#include "core/localizing.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(InfiniteListPopulator)

constexpr int noRow = InfiniteItemBehavior::noRow;

static std::string NameOfItem(int row) {  // the names have the same order as the rows
  char name[16];
  std::snprintf(name, sizeof name, "item%05d", row);
  return name;
}

void InfiniteListPopulator::OnCreated() {
  if (!itemPrefab.prototype) {
    Logger::Error("itemPrefab is not assigned");
  } else if (const std::string& tag = itemPrefab.prototype->tag; tag != listItemTag) {
    Logger::Error(Format("tag is diffrent itemPrefabtag = {0} / listItemTag = {1}", tag, listItemTag));
  }
}

void InfiniteListPopulator::OnActive() {
  ListenUntilInactive(object.Get<Scroll>()->moved, &InfiniteListPopulator::ShowVisibleRows);
  if (!dataList.empty() || !itemsPool_.empty()) Build(0);  // an empty list may still show removed rows
}

void InfiniteListPopulator::InitTableView(std::vector<std::any> rows, int startIndex) {
  dataList = std::move(rows);
  Build(startIndex);
}

void InfiniteListPopulator::RefreshTableView() {
  if (enableLog && dataList.empty()) Logger::Warning("dataList is null or count = 0");
  Build(0);
}

void InfiniteListPopulator::Build(int startIndex) {
  if (!IsActive()) return;
  UpdatePool();
  ResizeContentAndMarkViewsStale();
  object.Get<Scroll>()->SetPosition(static_cast<float>(startIndex) * cellHeight);
  ShowVisibleRows();
  for (auto& view : itemsPool_) {
    if (enableLog && view->itemDataIndex != noRow) Logger::Info(view->object.name + "::" + view->object.tag);
  }
}

void InfiniteListPopulator::UpdatePool() {
  auto poolSize = static_cast<size_t>(extraBuffer) + static_cast<size_t>(object.Get<Panel>()->size.y / cellHeight);
  if (itemsPool_.size() == poolSize && poolTemplate_ == itemPrefab.prototype) return;
  if (enableLog) Logger::Info("REFRESH POOL SIZE:::" + std::to_string(poolSize));
  DestroyPool();
  poolTemplate_ = itemPrefab.prototype;
  while (itemsPool_.size() < poolSize) {
    Object& view = Clone(*poolTemplate_, &object.Get<Scroll>()->content->object);
    view.SetActive(false);
    itemsPool_.push_back(*Ref(view.Get<InfiniteItemBehavior>()));  // throws if the template has no such component
    itemsPool_.back()->listPopulator = *this;
  }
}

void InfiniteListPopulator::DestroyPool() {
  for (auto& view : std::exchange(itemsPool_, {})) view->object.DestroyNow();
}

void InfiniteListPopulator::Clear() {
  DestroyPool();
  dataList.clear();
  ResizeContentAndMarkViewsStale();
}

void InfiniteListPopulator::ResizeContentAndMarkViewsStale() {
  Widget& content = *object.Get<Scroll>()->content;
  content.pivot = {0.5f, 1};
  content.size = {object.Get<Panel>()->size.x, static_cast<float>(dataList.size()) * cellHeight};
  firstRowWithView_ = noRow;  // otherwise ShowVisibleRows may return early
  for (auto& view : itemsPool_) view->isStale_ = true;
}

// ---- adding, removing and changing rows -------------------------------------------------------------
void InfiniteListPopulator::AddData(int index, std::any row) {
  if (index < 0) return;
  index = std::min(index, static_cast<int>(dataList.size()));
  dataList.insert(dataList.begin() + index, std::move(row));
  for (auto& view : itemsPool_) {
    if (view->itemDataIndex >= index) ++view->itemDataIndex;
  }
  const float position = object.Get<Scroll>()->Position();
  const bool isAboveVisibleRows = position > 0 && static_cast<float>(index) * cellHeight <= position;
  RefreshInPlace(isAboveVisibleRows ? cellHeight : 0);
}

void InfiniteListPopulator::RemoveData(int index) {
  if (index < 0 || index >= static_cast<int>(dataList.size())) return;
  dataList.erase(dataList.begin() + index);
  for (auto& view : itemsPool_) {
    if (view->itemDataIndex == index) {
      view->itemDataIndex = noRow;
    } else if (view->itemDataIndex > index) {
      --view->itemDataIndex;
    }
  }
  // How much of the row was above the visible part of the list.
  const float hiddenHeight = object.Get<Scroll>()->Position() - static_cast<float>(index) * cellHeight;
  RefreshInPlace(-std::clamp(hiddenHeight, 0.f, cellHeight));
}

void InfiniteListPopulator::RefreshInPlace(float heightAddedAbove) {
  if (!IsActive()) return;  // OnActive updates the list when it is shown
  if (itemsPool_.empty()) return Build(0);
  ResizeContentAndMarkViewsStale();
  if (heightAddedAbove != 0) object.Get<Scroll>()->KeepViewAfterGrowthAbove(heightAddedAbove);
  ShowVisibleRows();
}

void InfiniteListPopulator::UpdateData(int index, std::any row) {
  if (index < 0 || index >= static_cast<int>(dataList.size())) {
    return Logger::Info(
        Format("UpdateData Error / dataList.Count = {0} / index = {1}", static_cast<int>(dataList.size()), index));
  }
  dataList[index] = std::move(row);
  if (auto* view = GetItemFromData(index)) view->Bind(dataList[index]);
}

// ---- views ------------------------------------------------------------------------------------------
void InfiniteItemBehavior::SetRowKey(std::string key) {
  if (key == rowKey_) return;
  rowKey_ = std::move(key);
  RejectStaleTaps(object);
}

InfiniteItemBehavior* InfiniteListPopulator::GetItemFromData(int dataIndex) const {
  auto found = std::ranges::find_if(
      itemsPool_, [&](auto& view) { return view->object.IsActive() && view->itemDataIndex == dataIndex; });
  return found == itemsPool_.end() ? nullptr : found->Get();
}

// Gives a view to each visible row and to the rows next to them on both sides.
void InfiniteListPopulator::ShowVisibleRows() {
  const int rowCount = static_cast<int>(dataList.size()), viewCount = static_cast<int>(itemsPool_.size());
  const int firstVisible = static_cast<int>(object.Get<Scroll>()->Position() / cellHeight);
  const int maxFirst = std::max(0, rowCount - viewCount);
  const int first = std::clamp(firstVisible - extraBuffer / 2, 0, maxFirst);
  if (first == firstRowWithView_) return;
  firstRowWithView_ = first;
  AssignRowsToViews(first, std::min(rowCount, first + viewCount));
  for (size_t i = 0; i < itemsPool_.size(); ++i) {  // by index, because a view's Set may change itemsPool_
    InfiniteItemBehavior& view = *itemsPool_[i];
    const bool wasStale = std::exchange(view.isStale_, false);
    if (wasStale) UpdateView(view);
  }
}

// Gives each row from `first` to `end` - 1 a view. Reuses the views of rows outside this range and marks them as stale.
void InfiniteListPopulator::AssignRowsToViews(int first, int end) {
  int next = first;
  auto hasView = [&](int row) {
    return std::ranges::any_of(itemsPool_, [row](auto& view) { return view->itemDataIndex == row; });
  };
  for (auto& view : itemsPool_) {
    const bool isStillNeeded = view->itemDataIndex >= first && view->itemDataIndex < end;
    if (isStillNeeded) continue;
    while (next < end && hasView(next)) ++next;
    view->itemDataIndex = next < end ? next : noRow;
    view->isStale_ = true;
  }
}

void InfiniteListPopulator::UpdateView(InfiniteItemBehavior& view) {
  const int row = view.itemDataIndex;
  if (row != noRow) {
    view.object.name = NameOfItem(row);
    view.object.position = Vec2{0, (static_cast<float>(row) + 0.5f) * -cellHeight};
  }
  view.object.SetActive(row != noRow);
  if (view.object.IsActive()) TryOrLog(view, "Set", [&] { view.Bind(dataList.at(view.itemDataIndex)); });
}

}  // namespace plazio
