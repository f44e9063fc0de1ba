// A list of equal cells, downwards or sideways, that asks a data source for them and gives back those that leave. It
// stands beside a Scroll, whose content is an empty Widget.
#pragma once
#include <map>

#include "engine/engine.h"

namespace plazio {

class RecycleList;

class RecycleItem : public Component {  // a cell
 public:
  std::function<void(RecycleItem&)> onItemSelected = [](RecycleItem&) {};
  std::string cellIdentifier = "defaultCellIdentifier";  // a row gets back only a cell of its own kind

  virtual void OnCellSelected();
  virtual Object* GetShakingObject() { return nullptr; }
  void OnActive() override;  // its Button, if it has one, selects it
  FIELDS(RecycleItem, Component, cellIdentifier)
};

class IRecycleListDataSource {
 public:
  virtual int NumberOfRow(RecycleList& list) = 0;
  virtual float HeightForRow(RecycleList& list) = 0;
  virtual float WidthForRow(RecycleList& list) = 0;
  virtual RecycleItem* CellForRowAtIndex(RecycleList& list, int index) = 0;  // none: the row stays empty

 protected:
  ~IRecycleListDataSource() = default;
};

class RecycleList : public Component {
 public:
  static constexpr int EXTRA_ROW = 1;  // cells beside those that fit

  Ref<IRecycleListDataSource> dataSource;
  float cellMargin = 0;  // before the first cell and between two
  float timeAnimateDeleteInsert = 0.3f;
  bool canLoadMore = true;      // the end has not been told of yet
  bool isShiftingPage = false;  // cells stay as they are while it scrolls
  std::function<void()> OnEndOfScrollView, onSetupCompleted;

  void ReloadData();        // all anew, from the first row on
  void ReInitScrollView();  // there are more rows now, or fewer behind those that show
  void ScrollToIndex(int index, std::function<void()> onFinishCallBack = {});  // brings it into the middle
  void DeleteAtIndex(int index);  // of those that show: the next ones close the gap; the data stay as they are
  void ClearList();

  // For the data source.
  RecycleItem* GetReuseCell(const std::string& cellIdentifier);
  RecycleItem& CreateCell(const Object& cell);

  struct Cell {
    int row;
    Ref<RecycleItem> item;
  };
  const std::vector<Cell>& Cells() const { return cells_; }  // that show, in the order of their rows
  void OnActive() override;

 private:
  Scroll& View() const { return *object.Get<Scroll>(); }
  float Middle(int row) const;  // of a cell, from the list's start
  void OnScrollViewValueChanged();
  void ShowRows(int first);
  void MakeFree(size_t index);
  void EndDelete() { isDeleteAnimating_ = false; }

  float length_ = 0;  // of a cell
  int fit_ = 0;       // cells that are needed to fill the view
  std::vector<Cell> cells_;
  int top_ = 0, bottom_ = 0;  // the first row that has been asked for, and the one behind the last
  std::map<std::string, std::vector<Ref<RecycleItem>>> availableCells_;
  bool isDeleteAnimating_ = false;
  Tween moveAction_;  // to a row
  FIELDS(RecycleList, Component, cellMargin, timeAnimateDeleteInsert)
};

// A data source with one kind of cells.
class RecycleListController : public Component, public IRecycleListDataSource {
 public:
  Template cell;
  Ref<RecycleList> list;

  void EnableLoadMore() { list->canLoadMore = true; }
  virtual void OnEndOfScrollView() {}
  virtual void OnClickCell(RecycleItem&) {}
  virtual void SetDataAtIndex(int index, RecycleItem& recycleItem) = 0;
  float HeightForRow(RecycleList&) override { return MainWidgetOf(*cell.prototype)->Extent().y; }
  float WidthForRow(RecycleList&) override { return MainWidgetOf(*cell.prototype)->Extent().x; }
  RecycleItem* CellForRowAtIndex(RecycleList& list, int index) override;
  void OnCreated() override;

 private:
  BOOST_DESCRIBE_CLASS(RecycleListController, (Component), (cell, list), (), ())
};

}  // namespace plazio
