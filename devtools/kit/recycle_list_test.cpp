#include "devtools/kit/recycle_list.h"

#include "core/testing.h"

namespace plazio {
namespace {

constexpr int rowCount = 20, rowCountAfterLoadingMore = 35;
// Sizes in the templates of NumberedList.
constexpr float viewWidth = 600, viewHeight = 480;
constexpr float cellWidth = 600, cellHeight = 100, cellMargin = 10;
constexpr float rowDistance = cellHeight + cellMargin, columnDistance = cellWidth + cellMargin;

// Returns the expected position of a row's cell, from the top of the list. It is negative because y points upwards.
float RowY(int row) { return -(cellMargin + static_cast<float>(row) * rowDistance + cellHeight / 2); }

class RecyleItemDemo : public RecycleItem {
 public:
  void SetData(const std::string& text) { text_->text = text; }
  const std::string& Text() const { return text_->text; }

 private:
  Ref<Label> text_;
  FIELDS(RecyleItemDemo, RecycleItem, text_)
};
COMPONENT(RecyleItemDemo)

// A sample list with numbered rows. It adds more rows two seconds after the player scrolls to its end.
class RecycleListDemo : public RecycleListController {
 public:
  void OnFirstFrame() override {
    for (int i = 0; i < rowCount; ++i) data.push_back(std::to_string(i));
    list->ReloadData();
  }
  int NumberOfRow(RecycleList&) override { return static_cast<int>(data.size()); }
  void SetDataAtIndex(int index, RecycleItem& item) override {
    static_cast<RecyleItemDemo&>(item).SetData(data[index]);
  }
  void OnClickCell(RecycleItem& item) override { clicked = static_cast<RecyleItemDemo&>(item).Text(); }
  void OnEndOfScrollView() override {
    ++endReachedCount;
    CallLater(2s, &RecycleListDemo::Test);
  }
  void Test() {  // adds more rows
    for (int i = rowCount; i < rowCountAfterLoadingMore; ++i) data.push_back(std::to_string(i));
    list->ReloadData();
  }
  void InsertAtIndex(int index, const std::string& text) {
    data.insert(data.begin() + index, text);
    list->ReloadData();
  }
  virtual void RemoveDataAt(int index) { data.erase(data.begin() + index); }
  void RemoveAtIndex(int index) {
    RemoveDataAt(index);
    list->ReloadData();
  }

  // ---- unused
  void InsertAtHead(const std::string& text) { InsertAtIndex(0, text); }
  void InsertAtTail(const std::string& text) { InsertAtIndex(static_cast<int>(data.size()), text); }
  void TestInsertAt(int index) { InsertAtIndex(index, std::to_string(index)); }
  void TestRemoveAt(int index) { RemoveAtIndex(index); }

  std::vector<std::string> data;
  std::string clicked;  // text of the row that was tapped last
  int endReachedCount = 0;
  FIELDS(RecycleListDemo, RecycleListController)
};
COMPONENT(RecycleListDemo)

// Shows a RecycleListDemo. Its view shows up to six rows: four whole ones, and parts of the first and the last one.
struct NumberedList {
  explicit NumberedList(SceneTest& test) {
    test.templates.Add("Numbered", R"(
      <Sprite.Button.RecyleItemDemo picture="row" size="600 100">
        <Label name="text" font="head"/>
      </Sprite.Button.RecyleItemDemo>)");
    dataSource = test.Show(R"(
      <RecycleListDemo cell="Numbered">
        <Sprite picture="panel" size="640 520"/>
        <Panel.Scroll.RecycleList name="list" size="600 480" clip="true" cellMargin="10">
          <Widget name="content"/>
        </Panel.Scroll.RecycleList>
      </RecycleListDemo>)")
                     .Get<RecycleListDemo>();
    list = dataSource->list;
    scroll = list->object.Get<Scroll>();
    test.stage.Step();
  }
  // Returns the texts of all cells, and checks the position of each cell.
  std::string Texts() {
    std::string texts;
    for (auto& cell : list->Cells()) {
      texts += static_cast<RecyleItemDemo&>(*cell.item).Text() + " ";
      EXPECT_EQ(cell.item->object.position.y, RowY(cell.row)) << "a cell is not in its row";
    }
    return texts;
  }
  void ScrollTo(float row) { scroll->SetPosition(cellMargin + row * rowDistance); }  // 7.5: half of row 7 is hidden
  Ref<RecycleListDemo> dataSource;
  Ref<RecycleList> list;
  Ref<Scroll> scroll;
};

TEST_SCENE(SixCellsServeAllRows) {
  NumberedList numbers(*this);
  auto& demo = numbers.dataSource;
  auto& list = numbers.list;
  auto& scroll = numbers.scroll;
  EXPECT_EQ(scroll->content->size.y, cellMargin + rowCount * rowDistance);
  EXPECT_EQ(numbers.Texts(), "0 1 2 3 4 5 ");
  numbers.ScrollTo(7.5f);
  EXPECT_EQ(numbers.Texts(), "7 8 9 10 11 12 ");
  numbers.ScrollTo(4.5f);
  EXPECT_EQ(numbers.Texts(), "4 5 6 7 8 9 ");
  EXPECT_EQ(scroll->content->object.Children().size(), 6u) << "scrolling created more cells";
  finger.Tap(list->Cells()[2].item);
  EXPECT_EQ(demo->clicked, "6");
}

TEST_SCENE(AListScrollsARowToTheCentre) {
  NumberedList numbers(*this);
  auto& list = numbers.list;
  const int middleRow = 10, lastRow = rowCount - 1;
  int finishedScrolls = 0;
  list->ScrollToIndex(middleRow, [&] { ++finishedScrolls; });
  stage.RunFor(2s);
  EXPECT_EQ(finishedScrolls, 1);
  EXPECT_EQ(numbers.Texts(), "8 9 10 11 12 13 ");
  EXPECT_NEAR(list->Cells()[2].item->object.WorldPosition().y, 0, 1) << "row 10 is not in the centre of the screen";

  list->ScrollToIndex(lastRow);
  list->ScrollToIndex(middleRow, [&] { ++finishedScrolls; });  // The list has not left this row yet.
  EXPECT_EQ(finishedScrolls, 2) << "the callback did not run immediately";
  stage.RunFor(1s);
  EXPECT_EQ(numbers.Texts(), "8 9 10 11 12 13 ") << "the earlier scroll continued";

  list->ScrollToIndex(lastRow, [&] { ++finishedScrolls; });
  stage.RunFor(0.5s);
  list->ReloadData();
  stage.RunFor(1s);
  EXPECT_EQ(numbers.Texts(), "0 1 2 3 4 5 ") << "ReloadData did not stop the scroll and return to the start";
  EXPECT_EQ(finishedScrolls, 2) << "the callback of a stopped scroll ran";
}

TEST_SCENE(AListCanScrollSideways) {
  NumberedList numbers(*this);
  auto& list = numbers.list;
  auto& scroll = numbers.scroll;
  scroll->axis = Axis::Horizontal;
  scroll->content->object.position = {};  // the vertical list moved the content
  list->ReloadData();
  EXPECT_EQ(scroll->content->size, (Vec2{cellMargin + rowCount * columnDistance, viewHeight}));
  const float position = 700;  // in row 1, so that the view also shows the first part of row 2
  scroll->SetPosition(position);
  ASSERT_EQ(list->Cells().size(), 2u);
  EXPECT_EQ(list->Cells()[1].row, 2);
  // Both are distances from the start of the list.
  const float centreOfRow = cellMargin + 2 * columnDistance + cellWidth / 2, centreOfView = position + viewWidth / 2;
  EXPECT_EQ(list->Cells()[1].item->object.WorldPosition(), (Vec2{centreOfRow - centreOfView, 0}));
}

TEST_SCENE(TheEndOfAListIsReportedOncePerReload) {
  NumberedList numbers(*this);
  auto& demo = numbers.dataSource;
  auto& scroll = numbers.scroll;
  scroll->SetNormalizedPosition(1);
  scroll->SetNormalizedPosition(0.9f);
  scroll->SetNormalizedPosition(1);
  EXPECT_EQ(demo->endReachedCount, 1);
  stage.RunFor(2.1s);  // the demo adds rows and reloads the list, which scrolls to its start
  EXPECT_EQ(numbers.Texts(), "0 1 2 3 4 5 ");
  scroll->SetNormalizedPosition(1);
  EXPECT_EQ(demo->endReachedCount, 2);
  EXPECT_EQ(numbers.Texts(), "29 30 31 32 33 34 ");
}

TEST_SCENE(CellsCloseTheGapOfADeletedRow) {
  NumberedList numbers(*this);
  auto& demo = numbers.dataSource;
  auto& list = numbers.list;
  list->DeleteAtIndex(1);
  list->DeleteAtIndex(1);  // ignored, because the gap of the first deleted row is still closing
  stage.RunFor(0.15s);     // half of the animation
  EXPECT_EQ(list->Cells().size(), 5u);
  const Object& nextCell = list->Cells()[1].item->object;
  EXPECT_LT(nextCell.position.y, RowY(1));
  EXPECT_GT(nextCell.position.y, RowY(2));
  stage.RunFor(0.3s);
  EXPECT_EQ(nextCell.position.y, RowY(1));
  demo->RemoveAtIndex(1);  // DeleteAtIndex only removes the cell, not the data
  EXPECT_EQ(numbers.Texts(), "0 2 3 4 5 6 ");
}

TEST_SCENE(AShortListAlwaysShowsAllRows) {
  NumberedList numbers(*this);
  numbers.dataSource->data.resize(3);
  numbers.dataSource->InsertAtIndex(0, "new");
  numbers.scroll->SetPosition(100);
  EXPECT_EQ(numbers.Texts(), "new 0 1 2 ") << "scrolling removed rows that fit into the view";
}

TEST_SCENE(AListNeedsADataSource) {
  NumberedList numbers(*this);
  numbers.list->dataSource = nullptr;
  EXPECT_THROW(numbers.list->ReloadData(), std::invalid_argument);
}

}  // namespace
}  // namespace plazio
