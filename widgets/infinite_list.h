// A list of any number of rows that shows them with a few views: one that scrolls out of sight comes back on the other
// side with another row.
//   <Panel.Scroll.InfiniteListPopulator name="rooms" size="856 410" clip="true" itemPrefab="RoomRow" cellHeight="83">
//     <Widget name="content"/>
//   </Panel.Scroll.InfiniteListPopulator>
#pragma once
#include <any>

#include "engine/engine.h"

namespace plazio {

class InfiniteListPopulator;

class InfiniteItemBehavior : public Component {  // a view; see InfiniteItem
 public:
  Ref<InfiniteListPopulator> listPopulator;
  static constexpr int none = -1;
  int itemDataIndex = none;  // the row that it shows

 protected:
  void SetRowKey(std::string key);

 private:
  friend InfiniteListPopulator;
  virtual void Bind(const std::any& row) = 0;
  bool isStale_ = false;  // it has not shown its row yet
  std::string key_;       // of the row that it shows
  BOOST_DESCRIBE_CLASS(InfiniteItemBehavior, (Component), (), (), ())
};

// A view of rows of one type: class RoomRow : public InfiniteItem<RoomInfo>. Its template says tag="listItem". Rows
// that change places as news comes have a Key(), so that no tap reaches another one than he saw.
template <class Row> class InfiniteItem : public InfiniteItemBehavior {
 public:
  virtual void Set(const Row& row) = 0;  // shows another one, or the same again

 private:
  void Bind(const std::any& row) final {
    auto* own = std::any_cast<Row>(&row);
    if (!own) return;
    if constexpr (requires { own->Key(); }) SetRowKey(own->Key());
    Set(*own);
  }
  BOOST_DESCRIBE_CLASS(InfiniteItem, (InfiniteItemBehavior), (), (), ())
};

class InfiniteListPopulator : public Component {
 public:
  static constexpr std::string_view listItemTag = "listItem";

  Template itemPrefab;
  float cellHeight = 94;  // of a row and the gap below it
  bool enableLog = true;
  std::vector<std::any> dataList;  // the rows, to be read; they are changed below

  // Other rows, from this one on. While the list is hidden they wait; it always appears with its first row.
  template <class Row> void InitTableView(const std::vector<Row>& rows, int startIndex = 0) {
    InitTableView(std::vector<std::any>(rows.begin(), rows.end()), startIndex);
  }
  void InitTableView(std::vector<std::any> rows, int startIndex = 0);
  void RefreshTableView();  // the same rows, from the first one on
  void Clear();

  // Rows in view stay where they are, each with its view, when others come and go above them.
  void AddData(int index, std::any row);  // behind the last one, if there are fewer
  void RemoveData(int index);
  void UpdateData(int index, std::any row);

  template <class Row> const Row& GetData(int index) const { return std::any_cast<const Row&>(dataList.at(index)); }
  InfiniteItemBehavior* GetItemFromData(int dataIndex) const;  // none for a row that has no view

  void OnCreated() override;
  void OnActive() override;

 private:
  friend InfiniteItemBehavior;
  static constexpr int extraBuffer = 10;  // views beside those that fit
  void Build(int startIndex);
  void MakePool();
  void DestroyPool();
  void Reset();                           // to as many rows as there are now; all views have yet to show theirs
  void RefreshInPlace(float grownAbove);  // by so much, above what is in view
  void ShowRows();
  void ReassignViews(int first, int last);
  void ShowRow(InfiniteItemBehavior& view);

  std::vector<Ref<InfiniteItemBehavior>> itemsPool_;
  Ref<Object> pooledTemplate_;              // what the views are copies of
  int first_ = InfiniteItemBehavior::none;  // the first row that has a view
  FIELDS(InfiniteListPopulator, Component, itemPrefab, cellHeight, enableLog)
};

}  // namespace plazio
