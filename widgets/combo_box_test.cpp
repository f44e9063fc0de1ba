#include "widgets/combo_box.h"

#include <SDL_keycode.h>

#include "core/popup_util.h"
#include "core/testing.h"

namespace plazio {
namespace {

// A popup like the one that creates a room: stakes side by side, and a drop-down list for the number of seats.
struct NewRoomPopup {
  explicit NewRoomPopup(SceneTest& scene) {
    scene.templates.Add("PopupRoom", R"(
      <Panel.PopupBase>
        <Sprite.TouchArea picture="panel" size="960 564"/>
        <Rows.RidioButtonController name="stakes" at="84 110" flow="Right" spacing="13" selectIndex="2">
          <Choice/> <Choice/> <Choice/> <Choice/> <Choice/>
        </Rows.RidioButtonController>
        <Sprite.Button name="seats" at="-186 -30" picture="input" size="168 68" area="0 72">
          <Label name="count" at="-52 0" font="num" colour="ffffff"/>
          <Sprite name="arrow" at="50 0" scale="0.6" picture="i-down" colour="e8c07a"/>
        </Sprite.Button>
      </Panel.PopupBase>)");
    scene.Show(R"(<Sprite picture="painting"> <EscapeSignalSender/> </Sprite>)");
    popup = PopupUtil::ShowPopup("PopupRoom");
    stakes = popup->object.GetInTree<RidioButtonController>();
    stakes->SetButtonText({"1,000", "2,000", "5,000", "10,000"});
    scene.stage.RunFor(popupTime);
  }
  Object& Find(const char* name) { return *popup->object.FindDescendant(name); }
  Ref<PopupBase> popup;
  Ref<RidioButtonController> stakes;
};

TEST_SCENE(ExactlyOneChoiceIsSelected) {
  NewRoomPopup room(*this);
  std::string selections;
  room.stakes->RegisterCallback([&](int index) { selections += std::to_string(index) + " "; });
  auto tap = [&](int index) { finger.Tap(room.stakes->buttonList[index]); };
  auto selected = [&] {
    std::string marks;  // one for each button; 1 means selected
    for (auto& button : room.stakes->buttonList)
      marks += button->object.Get<Sprite>()->picture == "choice-on" ? "1" : "0";
    return marks;
  };
  EXPECT_EQ(selected(), "00100");
  tap(2);
  EXPECT_EQ(selections, "") << "a tap on the selected choice was reported";
  tap(0);
  EXPECT_EQ(selected(), "10000");
  room.stakes->OnBtnClick(3);
  EXPECT_EQ(selections, "0 3 ");
  EXPECT_EQ(room.stakes->GetSelectIndex(), 3);
}

TEST_SCENE(AChoiceWithoutATextIsHidden) {
  NewRoomPopup room(*this);  // has five choices, but only four stakes
  EXPECT_TRUE(room.stakes->buttonList[3]->object.IsActive());
  EXPECT_FALSE(room.stakes->buttonList[4]->object.IsActive());
}

TEST_SCENE(AQuickSecondTapReturnsToThePreviousChoice) {
  NewRoomPopup room(*this);  // choice 2 is selected
  std::string selections;
  room.stakes->RegisterCallback([&](int index) { selections += std::to_string(index) + " "; });
  finger.TapImmediately(room.stakes->buttonList[0]->object);
  finger.TapImmediately(room.stakes->buttonList[2]->object);
  EXPECT_EQ(selections, "0 2 ");
  EXPECT_EQ(room.stakes->GetSelectIndex(), 2);
}

// A drop-down list for the number of seats, above a NewRoomPopup.
struct SeatsComboBox {
  SeatsComboBox(SceneTest& scene, int selectedIndex) : room(scene) {
    const Vec2 rowSize{272, 46}, textPivot{0.5f, 0.5f}, textPosition{0, -2};
    const Vec2 belowField = room.Find("seats").WorldPosition() + Vec2{0, -40};
    auto onSelect = [this](int index) { events += std::to_string(index) + " "; };
    auto onClose = [this] { events += "closed "; };
    list->SetPopupInfo({"5", "4", "3", "2"}, selectedIndex, rowSize, belowField, textPivot, textPosition, onSelect,
                       onClose);
    scene.stage.RunFor(popupTime);
  }
  Object& Row(int index) { return *list->object.GetInTree<RidioButtonController>()->object.Children()[index]; }
  NewRoomPopup room;
  Ref<PopupComboBox> list = PopupUtil::ShowPopup<PopupComboBox>();
  std::string events;  // the index of each selection, and "closed"
};

TEST_SCENE(AComboBoxClosesAfterASelection) {
  SeatsComboBox seats(*this, /*selectedIndex=*/1);
  EXPECT_EQ(seats.events, "1 ") << "the list did not report its first selection when it opened";
  finger.Tap(seats.Row(2));
  EXPECT_EQ(seats.events, "1 2 closed ");
  stage.RunFor(popupTime);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupComboBox>());
  EXPECT_TRUE(seats.room.popup);
}

TEST_SCENE(ATapBesideAComboBoxClosesIt) {
  SeatsComboBox seats(*this, /*selectedIndex=*/2);
  finger.Tap({400, -100});
  EXPECT_EQ(seats.events, "2 closed ");
}

TEST_SCENE(TheBackKeyClosesOnlyTheComboBox) {
  SeatsComboBox seats(*this, /*selectedIndex=*/0);
  input.KeyDown(SDLK_ESCAPE);
  stage.Step();
  input.KeyUp(SDLK_ESCAPE);
  stage.Step();
  EXPECT_EQ(seats.events, "0 closed ");
  EXPECT_TRUE(seats.room.popup) << "the back key also closed the popup below the list";
}

TEST_SCENE(AComboBoxStaysOnTheScreen) {
  SeatsComboBox seats(*this, /*selectedIndex=*/0);
  const Vec2 centreOfLastRow = TestFinger::CentreOf(seats.Row(3));
  constexpr float halfRowHeight = 35;  // the list makes its rows at least 70 high
  constexpr float lowerScreenEdge = -360;
  EXPECT_GT(centreOfLastRow.y, lowerScreenEdge + halfRowHeight);
}

}  // namespace
}  // namespace plazio
