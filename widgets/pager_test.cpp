#include "widgets/pager.h"

#include "core/testing.h"

namespace plazio {
namespace {

struct Pages {  // a pager with 23 pages
  explicit Pages(SceneTest& scene) : scene(scene) {
    pager->Set(23, [this](int page) { reportedPage = page; });
    scene.stage.Step();
  }
  // Returns the visible arrows and the page numbers, with the selected one in brackets. The arrow for one page is ">",
  // the arrow for a group of pages is ">>", and both together are ">>>".
  std::string Look() {
    std::string look;
    auto arrow = [&](Ref<GameButton>& button, const char* sign) { look += button->object.IsActive() ? sign : ""; };
    arrow(pager->prevBigArrowButton, "<<");
    arrow(pager->prevArrowButton, "<");
    for (auto& child : pager->pageRoot->Children()) {
      std::string number = std::to_string(child->Get<PageButtonCompnent>()->GetPage());
      bool isSelected = !child->Get<GameButton>()->enabled;
      look += isSelected ? "[" + number + "]" : " " + number;
    }
    arrow(pager->nextArrowButton, ">");
    arrow(pager->nextBigArrowButton, ">>");
    return look;
  }
  std::string LookAfterTap(const Ref<GameButton>& arrow) {
    scene.stage.RunFor(0.6s);  // longer than buttonDelay
    scene.finger.Tap(arrow);
    return Look();
  }
  SceneTest& scene;
  Object& panel = scene.Show(R"(<Object> <Sprite picture="panel" size="1152 120"/> <Pager name="pager"/> </Object>)");
  Ref<PageButtonController> pager = panel.GetInTree<PageButtonController>();
  int reportedPage = 0;  // the last page that the callback got
};

TEST_SCENE(TheArrowsMoveByOnePageOrOneGroup) {
  Pages pages(*this);
  auto& pager = pages.pager;
  EXPECT_EQ(pages.Look(), "[1] 2 3 4 5 6 7 8 9 10>>>");
  EXPECT_EQ(pages.reportedPage, 0) << "the callback was called before a page was selected";
  EXPECT_EQ(pages.LookAfterTap(pager->nextBigArrowButton), "<<<[11] 12 13 14 15 16 17 18 19 20>>>");
  EXPECT_EQ(pages.LookAfterTap(pager->prevArrowButton), "< 1 2 3 4 5 6 7 8 9[10]>>>");
  EXPECT_EQ(pages.LookAfterTap(pager->nextArrowButton), "<<<[11] 12 13 14 15 16 17 18 19 20>>>");
  EXPECT_EQ(pages.LookAfterTap(pager->nextArrowButton), "<<< 11[12] 13 14 15 16 17 18 19 20>>>");
  // The arrow for a group opens the nearest page of that group.
  EXPECT_EQ(pages.LookAfterTap(pager->nextBigArrowButton), "<<<[21] 22 23>");
  EXPECT_EQ(pages.LookAfterTap(pager->prevBigArrowButton), "<<< 11 12 13 14 15 16 17 18 19[20]>>>");
  EXPECT_EQ(pages.reportedPage, 20);
  pager->UpdatePage(1);
  EXPECT_EQ(pages.Look(), "[1] 2 3 4 5 6 7 8 9 10>>>");
}

TEST_SCENE(MissingPagesHaveNoButton) {
  Pages pages(*this);
  pages.pager->Set(2, nullptr);
  EXPECT_EQ(pages.Look(), "[1] 2>");
  pages.pager->Reset();
  EXPECT_EQ(pages.Look(), "");
}

TEST_SCENE(ThePageChangesAtMostTwiceASecond) {
  Pages pages(*this);
  auto& pager = pages.pager;
  auto tap = [&](int page) {
    finger.Tap(*pager->pageRoot->Children()[page - 1]);
    return pages.reportedPage;
  };
  EXPECT_EQ(tap(3), 3);
  stage.RunFor(0.3s);
  EXPECT_EQ(tap(5), 3);
  stage.RunFor(0.3s);
  EXPECT_EQ(tap(5), 5) << "the delay did not begin at the last change, but at the ignored tap";
  stage.RunFor(1s);
  EXPECT_EQ(tap(5), 5);
  EXPECT_TRUE(pager->AvailableUpdatePage()) << "a tap on the selected page counted as a change";
}

TEST_SCENE(PageButtonsAreCentred) {
  Pages pages(*this);
  auto& pager = pages.pager;
  using enum PageButtonController::ePageDirection;
  // The centres of two neighbours are 50 + 6 apart in a row, and 40 + 6 in a column.
  struct {
    PageButtonController::ePageDirection direction;
    int count;
    Vec2 expectedFirst, expectedLast;
  } cases[] = {{LeftToRight, 10, {-252, 0}, {252, 0}},
               {RightToLeft, 3, {56, 0}, {-56, 0}},
               {TopToBottom, 2, {0, 23}, {0, -23}},
               {BottomToTop, 1, {0, 0}, {0, 0}}};
  pager->buttonSize = {50, 40};
  pager->buttonGap = 6;
  for (auto& c : cases) {
    pager->direction = c.direction;
    pager->Set(c.count, nullptr);
    EXPECT_EQ(pager->pageRoot->Children().front()->position, Vec3(c.expectedFirst)) << c.count;
    EXPECT_EQ(pager->pageRoot->Children().back()->position, Vec3(c.expectedLast)) << c.count;
  }
}

}  // namespace
}  // namespace plazio
