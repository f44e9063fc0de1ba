// A vertical or horizontal list of cells of equal size. It gets its cells from a data source, and reuses cells that are
// no longer visible. It needs a Scroll on the same object, whose content is an empty Widget.
#pragma once
#include <map>

#include "engine/engine.h"

namespace plazio {

class RecycleList;

class RecycleItem : public Component {  // a cell of a RecycleList
 public:
  std::function<void(RecycleItem&)> onItemSelected = [](RecycleItem&) {};  // called for a tap on the cell
  std::string cellIdentifier = "defaultCellIdentifier";  // a cell is only reused for rows with the same identifier

  virtual void OnCellSelected();
  virtual Object* GetShakingObject() { return nullptr; }  // unused
  void OnActive() override;                               // a tap is only reported if the cell has a Button
  FIELDS(RecycleItem, Component, cellIdentifier)
};

class IRecycleListDataSource {
 public:
  virtual int NumberOfRow(RecycleList& list) = 0;
  virtual float HeightForRow(RecycleList& list) = 0;  // the same for all rows; only vertical lists use it
  virtual float WidthForRow(RecycleList& list) = 0;   // the same for all rows; only horizontal lists use it
  virtual RecycleItem* CellForRowAtIndex(RecycleList& list, int index) = 0;  // null leaves the row empty

 protected:
  ~IRecycleListDataSource() = default;
};

class RecycleList : public Component {
 public:
  static constexpr int EXTRA_ROW = 1;  // cells in addition to those that fill the view

  Ref<IRecycleListDataSource> dataSource;  // Set it, then call ReloadData. Until then, the list is empty.
  float cellMargin = 0;                    // space before the first cell and between cells
  float timeAnimateDeleteInsert = 0.3f;    // seconds in which the gap of a deleted cell closes
  bool canLoadMore = true;                 // false after OnEndOfScrollView was called, until ReInitScrollView
  bool isShiftingPage = false;             // while true, scrolling does not update the cells
  // Called when the list is scrolled to its end while `canLoadMore` is true. Never called if all rows are at least
  // partly visible without scrolling.
  std::function<void()> OnEndOfScrollView;
  std::function<void()> onSetupCompleted;  // called at the end of ReloadData

  void ReloadData();        // scrolls to the start and creates all cells again
  void ReInitScrollView();  // updates the length; call it instead of ReloadData if the visible rows stay the same
  // Scrolls the row to the list's centre. ReloadData or another call stops the scrolling without the callback.
  void ScrollToIndex(int index, std::function<void()> onFinishCallBack = {});
  // Removes a cell. `index` is its index in Cells(), not its row. The cells after it close the gap. The caller must
  // remove the row from the data, and call ReloadData afterwards. Does nothing while another gap closes.
  void DeleteAtIndex(int index);
  void ClearList();  // removes all cells; the list stays empty until ReloadData

  // ---- for the data source
  RecycleItem* GetReuseCell(const std::string& cellIdentifier);  // null if there is no unused cell
  RecycleItem& CreateCell(const Object& cell);                   // adds a copy of `cell` to the list

  struct Cell {
    int row;  // index in the data source
    Ref<RecycleItem> item;
  };
  const std::vector<Cell>& Cells() const { return cells_; }  // cells in use, in the order of their rows
  void OnActive() override;

 private:
  Scroll& View() const { return *object.Get<Scroll>(); }
  float Middle(int row) const;  // distance from the list's start to the centre of the row
  void OnScrollViewValueChanged();
  void ShowRows(int first);        // gives cells to as many rows as fill the view, beginning with `first`
  void ReleaseCell(size_t index);  // `index` in `cells_`; does not hide the cell
  void OnDeleteAnimationEnded() { isDeleteAnimating_ = false; }

  float cellLength_ = 0;  // height of a cell, or its width in a horizontal list
  int maxCellCount_ = 0;  // number of cells that fill the view, plus EXTRA_ROW
  std::vector<Cell> cells_;
  int firstRow_ = 0, endRow_ = 0;  // the first row with a cell, and the row after the last one
  std::map<std::string, std::vector<Ref<RecycleItem>>> availableCells_;  // unused cells, by their identifiers
  bool isDeleteAnimating_ = false;  // while a gap closes; scrolling then does not update the cells
  Tween moveAction_;                // scrolls to a row
  FIELDS(RecycleList, Component, cellMargin, timeAnimateDeleteInsert)
};

// A data source with one kind of cells.
class RecycleListController : public Component, public IRecycleListDataSource {
 public:
  TemplateRef cell;  // all cells are copies of this template, which has a RecycleItem
  Ref<RecycleList> list;

  void EnableLoadMore() { list->canLoadMore = true; }  // OnEndOfScrollView will be called again at the end
  virtual void OnEndOfScrollView() {}                  // override it to load more rows
  virtual void OnClickCell(RecycleItem&) {}
  virtual void SetDataAtIndex(int index, RecycleItem& recycleItem) = 0;  // shows the row's data in this cell
  float HeightForRow(RecycleList&) override { return MainWidgetInTree(*cell.prototype)->Extent().y; }
  float WidthForRow(RecycleList&) override { return MainWidgetInTree(*cell.prototype)->Extent().x; }

  RecycleItem* CellForRowAtIndex(RecycleList& recycleList, int index) override;
  void OnCreated() override;  // becomes the list's data source; the list stays empty until ReloadData

 private:
  BOOST_DESCRIBE_CLASS(RecycleListController, (Component), (cell, list), (), ())
};

}  // namespace plazio
