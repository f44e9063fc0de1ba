#include "widgets/infinite_list.h"

#include <numeric>

#include "core/testing.h"

namespace plazio {
namespace {

struct Room {
  int number;
  int64_t stake = 5000;
  int playerCount = 2;
};

class TestRoomRow : public InfiniteItem<Room> {
 public:
  void Set(const Room& room) override {
    number->text = std::to_string(room.number);
    stake_->text = std::to_string(room.stake);
    for (size_t i = 0; i < seats_.size(); ++i) {
      const char* player = i % 2 ? "avatar-woman" : "avatar-man";
      seats_[i]->picture = static_cast<int>(i) < room.playerCount ? player : "seat-empty";
    }
  }
  Ref<Label> number;
  Ref<Button> join;

 private:
  Ref<Label> stake_;
  std::vector<Ref<Sprite>> seats_;
  FIELDS(TestRoomRow, InfiniteItem<Room>, number, join, stake_, seats_)
};
COMPONENT(TestRoomRow)

constexpr float rowHeight = 83, listHeight = 410;
constexpr size_t viewCount = 14;  // for the four rows that fit into the list, and ten more

struct RoomList {  // a list of rooms like that of the lobby
  explicit RoomList(SceneTest& scene) : scene(scene) {
    scene.templates.Add("RoomRow", R"(
      <Sprite.TestRoomRow tag="listItem" picture="row" size="856 76">
        <Label name="number" at="-408 0" pivot="0 0.5" font="head"/>
        <Sprite picture="coin" at="-270 0" scale="0.6"/>
        <Label name="stake" at="-246 0" pivot="0 0.5" font="num"/>
        <Rows name="seats" flow="Right" spacing="12" at="20 0">
          <Sprite size="54 54"/> <Sprite size="54 54"/> <Sprite size="54 54"/> <Sprite size="54 54"/>
        </Rows>
        <Sprite.Button name="join" picture="btn-secondary" size="118 66" area="0 76" at="355 0">
          <Label at="0 3" font="label" text="@Ui_Join"/>
        </Sprite.Button>
      </Sprite.TestRoomRow>)");
    Object& shown = scene.Show(R"(
      <Sprite picture="panel" size="896 450">
        <Panel.Scroll.InfiniteListPopulator size="856 410" clip="true" itemPrefab="RoomRow" cellHeight="83" enableLog="false">
          <Widget name="content"/>
        </Panel.Scroll.InfiniteListPopulator>
      </Sprite>)");
    list = shown.GetInTree<InfiniteListPopulator>();
    scroll = shown.GetInTree<Scroll>();
  }
  void Fill(int count) {
    std::vector<Room> rooms;
    for (int i = 0; i < count; ++i) rooms.push_back({.number = i, .playerCount = i % 5});
    list->InitTableView(rooms);
  }
  std::string NumberAt(int row) {
    auto* view = static_cast<TestRoomRow*>(list->GetItemFromData(row));
    return view ? view->number->text : "";
  }
  // Expects each visible row to be in its place and to show the right room.
  void ExpectRowsInView() {
    float position = scroll->Position();
    int rowCount = static_cast<int>(list->dataList.size());
    for (int row = 0; row < rowCount; ++row) {
      float top = static_cast<float>(row) * rowHeight - position;
      if (top <= -rowHeight || top >= listHeight) continue;
      auto* view = list->GetItemFromData(row);
      ASSERT_TRUE(view) << row;
      EXPECT_EQ(NumberAt(row), std::to_string(list->GetData<Room>(row).number));
      EXPECT_NEAR(view->object.WorldPosition().y, listHeight / 2 - top - rowHeight / 2, 1) << row;
    }
  }
  // Ids are counted, so two calls show how many objects were created in between.
  int CreateObjectToGetId() { return static_cast<int>(NewObject(scene.stage.SceneRoot()).Id()); }
  SceneTest& scene;
  Ref<InfiniteListPopulator> list;
  Ref<Scroll> scroll;
};

TEST_SCENE(TenThousandRowsNeedFourteenViews) {
  RoomList rooms(*this);
  rooms.Fill(10'000);
  stage.Step();
  EXPECT_EQ(rooms.scroll->content->object.Children().size(), viewCount);
  const int idBefore = rooms.CreateObjectToGetId();
  for (float distance : {320.f, 320.f, 320.f, -320.f, 120.f}) {
    finger.Flick({0, -distance / 2}, {0, distance / 2}, 0.05s);
    for (int frame = 0; frame < 30; ++frame) {
      stage.Step();
      rooms.ExpectRowsInView();
    }
  }
  EXPECT_GT(rooms.scroll->Position(), 3000) << "the list scrolled too little for this test";
  EXPECT_EQ(rooms.CreateObjectToGetId(), idBefore + 1) << "objects were created while the list scrolled";
  rooms.scroll->SetNormalizedPosition(1);
  rooms.ExpectRowsInView();
  EXPECT_EQ(rooms.NumberAt(9999), "9999");
}

TEST_SCENE(ScrollingAllocatesNoMemory) {
  RoomList rooms(*this);
  rooms.Fill(10'000);
  rooms.scroll->SetNormalizedPosition(1);
  const auto scrollForASecond = [&] {
    rooms.scroll->speedTowardsEnd = -5000;
    stage.RunFor(1s);
  };
  // Memory is allocated until each view has shown rows of all kinds and the engine's list of recent frames is full.
  for (int i = 0; i < 6; ++i) scrollForASecond();
  EXPECT_EQ(CountAllocations(scrollForASecond), 0u);
  EXPECT_LT(rooms.scroll->Position(), rooms.scroll->MeasureMaxPosition() - 2000)
      << "the list scrolled too little for this test";
}

TEST_SCENE(AScrollingListCanBeChanged) {
  RoomList rooms(*this);
  std::minstd_rand random(3);
  std::vector<int> numbers(40);  // the rooms that the list must contain
  std::iota(numbers.begin(), numbers.end(), 0);
  rooms.Fill(40);
  for (int step = 0; step < 400; ++step) {
    if (step % 25 == 0) {
      const float distance = step % 50 == 0 ? 150 : -150;
      finger.Flick({0, 0}, {0, distance}, 0.05s);
    }
    int row = static_cast<int>(random() % (numbers.size() + 1));
    // The last steps only remove rows, until there are fewer rows than views, and then none.
    const bool isRemoval = step >= 300 || random() % 2;
    if (isRemoval && row < static_cast<int>(numbers.size())) {
      rooms.list->RemoveData(row);
      numbers.erase(numbers.begin() + row);
    } else if (!isRemoval) {
      const int newNumber = 1000 + step;
      rooms.list->AddData(row, Room{.number = newNumber});
      numbers.insert(numbers.begin() + row, newNumber);
    }
    rooms.ExpectRowsInView();
    stage.Step();
    rooms.ExpectRowsInView();
    ASSERT_EQ(rooms.list->dataList.size(), numbers.size());
    for (size_t i = 0; i < numbers.size(); ++i)
      ASSERT_EQ(rooms.list->GetData<Room>(static_cast<int>(i)).number, numbers[i]);
    size_t activeViews = 0;
    for (auto& view : rooms.scroll->content->object.Children()) activeViews += view->IsActive();
    ASSERT_EQ(activeViews, std::min(numbers.size(), viewCount));
  }
}

TEST_SCENE(ATapJoinsTheRoomThatWasPressed) {
  RoomList rooms(*this);
  rooms.Fill(100);
  std::string joined;
  rooms.scroll->content->object.ForEachInTree<TestRoomRow>(
      [&](TestRoomRow& row) { row.join->clicked.Add([&] { joined = row.number->text; }); });
  auto roomJoinedByTap = [&](int row, auto change) {  // the list changes between press and release
    joined.clear();
    finger.Press(static_cast<TestRoomRow*>(rooms.list->GetItemFromData(row))->join->object);
    stage.RunFor(0.1s);  // in a list, a button is pressed after a short delay
    change();
    stage.Step();
    finger.Release();
    return joined;
  };
  EXPECT_EQ(roomJoinedByTap(2, [&] { rooms.list->AddData(0, Room{.number = 500}); }), "2")
      << "the tap did not join the room that moved away from under the finger";
  rooms.scroll->SetPosition(50 * rowHeight);
  // Row 52 shows room 51 now, because a room was added above it. After another addition, it shows room 50.
  EXPECT_EQ(roomJoinedByTap(52, [&] { rooms.list->AddData(0, Room{.number = 501}); }), "51")
      << "a row that was added above moved the visible rows";
  EXPECT_EQ(roomJoinedByTap(52, [&] { rooms.list->RemoveData(3); }), "50");
  EXPECT_EQ(roomJoinedByTap(52, [&] { rooms.list->RemoveData(52); }), "")
      << "a tap on a removed room joined another one";
}

TEST_SCENE(AHiddenListIsUpdatedWhenItAppears) {
  RoomList rooms(*this);
  rooms.list->object.SetActive(false);
  rooms.Fill(3);
  EXPECT_EQ(rooms.scroll->content->object.Children().size(), 0u);
  rooms.list->object.SetActive(true);
  EXPECT_EQ(rooms.NumberAt(2), "2");
  rooms.list->object.SetActive(false);
  rooms.Fill(0);
  rooms.list->object.SetActive(true);
  EXPECT_FALSE(rooms.list->GetItemFromData(0)) << "a row is left although the list was emptied while it was hidden";
}

TEST_SCENE(AListThatAppearsAgainBeginsWithItsFirstRow) {
  RoomList rooms(*this);
  rooms.Fill(30);
  rooms.scroll->SetPosition(900);
  rooms.list->object.SetActive(false);
  rooms.list->object.SetActive(true);
  EXPECT_EQ(rooms.scroll->Position(), 0);
  rooms.ExpectRowsInView();
}

TEST_SCENE(AViewIsNamedAfterItsRow) {
  RoomList rooms(*this);
  rooms.Fill(3);
  EXPECT_EQ(rooms.list->GetItemFromData(2)->object.name, "item00002");
}

TEST_SCENE(AShortListDoesNotScroll) {
  RoomList rooms(*this);
  rooms.Fill(3);
  finger.Flick({0, -100}, {0, 100}, 0.1s);
  EXPECT_EQ(rooms.scroll->Position(), 0);
}

TEST_SCENE(ChangesOfMissingRowsAreIgnored) {
  RoomList rooms(*this);
  rooms.Fill(3);  // 0, 1 and 2
  rooms.list->UpdateData(1, Room{.number = 77});
  rooms.list->UpdateData(3, Room{.number = 88});  // ignored
  rooms.list->AddData(-1, Room{.number = 88});    // ignored
  rooms.list->AddData(9, Room{.number = 99});     // becomes the last row
  rooms.list->RemoveData(4);                      // ignored
  rooms.list->RemoveData(0);
  EXPECT_EQ(rooms.NumberAt(0) + " " + rooms.NumberAt(1) + " " + rooms.NumberAt(2), "77 2 99");
  stage.Step();
  rooms.ExpectRowsInView();
}

TEST_SCENE(AClearedListCanBeFilledAgain) {
  RoomList rooms(*this);
  rooms.Fill(3);
  Ref view = rooms.list->GetItemFromData(0);
  rooms.list->Clear();
  EXPECT_FALSE(view) << "the view still exists";
  rooms.list->RemoveData(0);  // ignored, because the list is empty
  rooms.list->AddData(0, Room{.number = 5});
  EXPECT_EQ(rooms.NumberAt(0), "5");
}

}  // namespace
}  // namespace plazio
