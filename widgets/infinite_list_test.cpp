#include "widgets/infinite_list.h"

#include <numeric>

#include "core/testing.h"

namespace plazio {
namespace {

struct Room {
  int number;
  int64_t stake = 5000;
  int players = 2;
};

class TestRoomRow : public InfiniteItem<Room> {
 public:
  void Set(const Room& room) override {
    number->text = std::to_string(room.number);
    stake_->text = std::to_string(room.stake);
    for (size_t i = 0; i < seats_.size(); ++i) {
      seats_[i]->picture = static_cast<int>(i) < room.players ? i % 2 ? "avatar-woman" : "avatar-man" : "seat-empty";
    }
    ++sets;
  }
  Ref<Label> number;
  Ref<Button> join;
  int sets = 0;

 private:
  Ref<Label> stake_;
  std::vector<Ref<Sprite>> seats_;
  FIELDS(TestRoomRow, InfiniteItem<Room>, number, join, stake_, seats_)
};
COMPONENT(TestRoomRow)

constexpr float pitch = 83, height = 410;

struct RoomListTest : SceneTest {
  RoomListTest() {
    templates.Add("RoomRow", R"(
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
    Object& shown = Show(R"(
      <Sprite picture="panel" size="896 450">
        <Panel.Scroll.InfiniteListPopulator size="856 410" clip="true" itemPrefab="RoomRow" cellHeight="83" enableLog="false">
          <Widget name="content"/>
        </Panel.Scroll.InfiniteListPopulator>
      </Sprite>)");
    list = shown.GetBelow<InfiniteListPopulator>();
    scroll = shown.GetBelow<Scroll>();
  }
  void Fill(int count) {
    std::vector<Room> rooms;
    for (int i = 0; i < count; ++i) rooms.push_back({.number = i, .players = i % 5});
    list->InitTableView(rooms);
  }
  std::string NumberAt(int row) {
    auto* view = static_cast<TestRoomRow*>(list->GetItemFromData(row));
    return view ? view->number->text : "";
  }
  // Every row that can be seen stands in its place and shows what it should.
  void ExpectRowsInView() {
    float position = scroll->Position();
    int rows = static_cast<int>(list->dataList.size());
    for (int row = 0; row < rows; ++row) {
      float top = static_cast<float>(row) * pitch - position;
      if (top <= -pitch || top >= height) continue;
      auto* view = list->GetItemFromData(row);
      ASSERT_TRUE(view) << row;
      EXPECT_EQ(NumberAt(row), std::to_string(list->GetData<Room>(row).number));
      EXPECT_NEAR(view->object.WorldPosition().y, height / 2 - top - pitch / 2, 1) << row;
    }
  }
  int LastId() { return static_cast<int>(NewObject(stage.Scene()).Id()); }
  TestApp app;
  Ref<InfiniteListPopulator> list;
  Ref<Scroll> scroll;
};

TEST_F(RoomListTest, TenThousandRowsNeedFourteenViews) {
  Fill(10'000);
  stage.Step();
  EXPECT_EQ(scroll->content->object.Children().size(), 14u);
  int before = LastId();
  for (float way : {320.f, 320.f, 320.f, -320.f, 120.f}) {
    finger.Flick({0, -way / 2}, {0, way / 2}, 0.05s);
    for (int frame = 0; frame < 30; ++frame) {
      stage.Step();
      ExpectRowsInView();
    }
  }
  EXPECT_GT(scroll->Position(), 3000);
  EXPECT_EQ(LastId(), before + 1) << "nothing is made while it moves";
  scroll->SetAmount(1);
  ExpectRowsInView();
  EXPECT_EQ(NumberAt(9999), "9999");
}

TEST_F(RoomListTest, RowsComeAndGoWhileItScrolls) {
  std::minstd_rand random(3);
  std::vector<int> numbers(40);
  std::iota(numbers.begin(), numbers.end(), 0);
  Fill(40);
  for (int step = 0; step < 400; ++step) {
    if (step % 25 == 0) finger.Flick({0, 0}, {0, step % 50 ? -150.f : 150.f}, 0.05s);
    int row = static_cast<int>(random() % (numbers.size() + 1));
    bool remove = step < 300 ? random() % 2 : true;  // at last fewer than there are views, and then none
    if (remove && row < static_cast<int>(numbers.size())) {
      list->RemoveData(row);
      numbers.erase(numbers.begin() + row);
    } else if (!remove) {
      list->AddData(row, Room{.number = 1000 + step});
      numbers.insert(numbers.begin() + row, 1000 + step);
    }
    ExpectRowsInView();
    stage.Step();
    ExpectRowsInView();
  }
  ASSERT_EQ(list->dataList.size(), numbers.size());
  for (size_t i = 0; i < numbers.size(); ++i) EXPECT_EQ(list->GetData<Room>(static_cast<int>(i)).number, numbers[i]);
  size_t shown = 0;
  for (auto& view : scroll->content->object.Children()) shown += view->IsActive();
  EXPECT_EQ(shown, std::min(numbers.size(), size_t{14}));
}

TEST_F(RoomListTest, ATapMeansTheRoomThatWasPressed) {
  Fill(100);
  std::string joined;
  scroll->content->object.EachBelow<TestRoomRow>(
      [&](TestRoomRow& row) { row.join->clicked.Add([&] { joined += row.number->text + " "; }); });
  auto joinRoomWhile = [&](int row, auto change) {
    finger.Press(static_cast<TestRoomRow*>(list->GetItemFromData(row))->join->object);
    stage.Advance(0.1s);
    change();
    stage.Step();
    finger.Release();
  };
  joinRoomWhile(2, [&] { list->AddData(0, Room{.number = 500}); });
  EXPECT_EQ(joined, "") << "room 1 lies under the finger now";
  scroll->SetPosition(50 * pitch);
  joinRoomWhile(52, [&] { list->AddData(0, Room{.number = 501}); });
  EXPECT_EQ(joined, "51 ") << "what comes above moves nothing";
  joinRoomWhile(52, [&] { list->RemoveData(3); });
  EXPECT_EQ(joined, "51 50 ");
  joinRoomWhile(52, [&] { list->RemoveData(52); });
  EXPECT_EQ(joined, "51 50 ") << "the pressed room is gone";
}

TEST_F(RoomListTest, ShortHiddenAndEmptyLists) {
  list->object.SetActive(false);
  Fill(3);
  EXPECT_EQ(scroll->content->object.Children().size(), 0u);
  list->object.SetActive(true);
  EXPECT_EQ(NumberAt(2), "2");
  EXPECT_EQ(list->GetItemFromData(2)->object.name, "item00002");
  EXPECT_EQ(list->GetItemFromData(3), nullptr);
  finger.Flick({0, -100}, {0, 100}, 0.1s);
  EXPECT_EQ(scroll->Position(), 0);

  list->UpdateData(1, Room{.number = 77});
  list->UpdateData(3, Room{.number = 88});
  list->AddData(-1, Room{.number = 88});
  list->AddData(9, Room{.number = 99});
  list->RemoveData(4);
  list->RemoveData(0);
  EXPECT_EQ(NumberAt(0) + " " + NumberAt(1) + " " + NumberAt(2), "77 2 99");
  ExpectRowsInView();

  Ref old = list->GetItemFromData(0);
  list->Clear();
  EXPECT_FALSE(old);
  list->RemoveData(0);
  list->AddData(0, Room{.number = 5});
  EXPECT_EQ(NumberAt(0), "5");
  Fill(30);
  scroll->SetPosition(900);
  list->object.SetActive(false);
  list->object.SetActive(true);
  EXPECT_EQ(scroll->Position(), 0) << "it appears with its first row";
  ExpectRowsInView();
}

}  // namespace
}  // namespace plazio
