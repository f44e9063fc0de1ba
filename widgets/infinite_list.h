// A vertical list of any number of rows that needs only a few views. A view that scrolls out of sight is reused for a
// row that appears.
//   <Panel.Scroll.InfiniteListPopulator name="rooms" size="856 410" clip="true" itemPrefab="RoomRow" cellHeight="83">
//     <Widget name="content"/>
//   </Panel.Scroll.InfiniteListPopulator>
#pragma once
#include <any>

#include "engine/engine.h"

namespace plazio {

class InfiniteListPopulator;

class InfiniteItemBehavior : public Component {  // a view that shows one row; see InfiniteItem
 public:
  Ref<InfiniteListPopulator> listPopulator;
  static constexpr int noRow = -1;
  int itemDataIndex = noRow;  // index of the row that this view shows

 protected:
  void SetRowKey(std::string key);  // a new key makes the view ignore taps for a moment

 private:
  friend InfiniteListPopulator;
  virtual void Bind(const std::any& row) = 0;
  bool isStale_ = false;  // the view may show an older row, so ShowVisibleRows updates it
  std::string rowKey_;
  BOOST_DESCRIBE_CLASS(InfiniteItemBehavior, (Component), (), (), ())
};

// A view for rows of one type: class RoomRow : public InfiniteItem<RoomInfo>. Its template needs tag="listItem".
//
// If updates can move rows, the row type needs a Key() that returns its id. The list then ignores a tap if another
// row has just moved to that place.
template <class Row> class InfiniteItem : public InfiniteItemBehavior {
 public:
  virtual void Set(const Row& row) = 0;  // shows a row; also called again for the same row

 private:
  void Bind(const std::any& row) final {  // ignores rows of another type
    auto* typedRow = std::any_cast<Row>(&row);
    if (!typedRow) return;
    if constexpr (requires { typedRow->Key(); }) SetRowKey(typedRow->Key());
    Set(*typedRow);
  }
  BOOST_DESCRIBE_CLASS(InfiniteItem, (InfiniteItemBehavior), (), (), ())
};

class InfiniteListPopulator : public Component {
 public:
  static constexpr std::string_view listItemTag = "listItem";  // tag that itemPrefab must have

  TemplateRef itemPrefab;          // template of the views
  float cellHeight = 94;           // height of a row, with the gap below it
  bool enableLog = true;           // logs the name of each view when the list is filled
  std::vector<std::any> dataList;  // the rows; use the functions below to change them

  // Replaces all rows and scrolls to startIndex. A hidden list begins with its first row when it is shown.
  template <class Row> void InitTableView(const std::vector<Row>& rows, int startIndex = 0) {
    InitTableView(std::vector<std::any>(rows.begin(), rows.end()), startIndex);
  }
  void InitTableView(std::vector<std::any> rows, int startIndex = 0);
  void RefreshTableView();  // unused; updates all views and scrolls to the first row
  void Clear();             // removes all rows, and destroys the views

  // Inserts a row, or appends it if `index` is too large. Ignores a negative `index`. If the new row is above the
  // visible rows, they stay in place. But if the list is scrolled to its top, they move down to show the new row.
  void AddData(int index, std::any row);
  // Removes the row, if it exists. If the row was above the visible rows, they stay in place.
  void RemoveData(int index);
  void UpdateData(int index, std::any row);  // replaces the row; only logs a message if there is no such row

  template <class Row> const Row& GetData(int index) const { return std::any_cast<const Row&>(dataList.at(index)); }
  InfiniteItemBehavior* GetItemFromData(int dataIndex) const;  // null if the row has no view

  void OnCreated() override;
  void OnActive() override;

 private:
  friend InfiniteItemBehavior;
  static constexpr int extraBuffer = 10;  // views in addition to the visible ones
  void Build(int startIndex);  // updates all views and scrolls to startIndex; does nothing while the list is hidden
  void UpdatePool();           // creates the views again if their number or template changed
  void DestroyPool();
  void ResizeContentAndMarkViewsStale();  // resizes the scrolled content to the number of rows
  // Updates all views without moving the visible rows. `heightAddedAbove` is the height of the rows that were added
  // above them; negative after a removal.
  void RefreshInPlace(float heightAddedAbove);
  void ShowVisibleRows();  // after a change of the rows, call ResizeContentAndMarkViewsStale first
  void AssignRowsToViews(int first, int end);
  void UpdateView(InfiniteItemBehavior& view);  // hides the view if it has no row

  std::vector<Ref<InfiniteItemBehavior>> itemsPool_;  // all views, also those without a row
  Ref<Object> poolTemplate_;                          // the template from which itemsPool_ was created
  int firstRowWithView_ = InfiniteItemBehavior::noRow;
  FIELDS(InfiniteListPopulator, Component, itemPrefab, cellHeight, enableLog)
};

}  // namespace plazio
