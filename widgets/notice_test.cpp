// A short notice drops in for 0.3 s, stays for 3 s, and disappears in 0.3 s.
#include "widgets/notice.h"

#include "core/popup_util.h"
#include "core/testing.h"

namespace plazio {
namespace {

constexpr auto background = R"(<Sprite picture="painting"/>)";
constexpr auto longText = "Thu Hà vừa thắng 12,500K ở Xì tố! Phòng 204 đang chờ người chơi.";
constexpr Vec2 shortNoticeTapPoint{0, 310}, flowingNoticeTapPoint{0, 220};  // where the tests tap, in design pixels

std::vector<Ref<NoticeZelto>> VisibleNotices() {
  std::vector<Ref<NoticeZelto>> all;
  Stage::current->ForEach<NoticeZelto>([&](NoticeZelto& notice) { all.push_back(notice); });
  return all;
}

// Shows one notice per second, and returns them a second after the last one.
std::vector<Ref<NoticeZelto>> ShowThreeNotices(SceneTest& scene) {
  scene.Show(background);
  for (auto* text : {"Mật khẩu chưa đúng.", "Đã gửi lời mời.", "Chúc mừng, bạn đã lên cấp 13!"}) {
    NoticeManager::ShowNotice<NoticeZelto>(text);
    scene.stage.RunFor(1s);
  }
  return VisibleNotices();
}

TEST_SCENE(AShortNoticeCoversTheOneBefore) {
  const auto notices = ShowThreeNotices(*this);
  ASSERT_EQ(notices.size(), 3u);
  constexpr float distanceToScreenEdge = 18, noticeHeight = 68;
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(notices[i]->object.FindDescendant("bg")->position.y, -distanceToScreenEdge - noticeHeight / 2)
        << "the notice is not at the upper edge";
    EXPECT_EQ(notices[i]->maxDepth, notices[0]->maxDepth + i);
  }
}

TEST_SCENE(AShortNoticeDisappearsAfterThreeSecondsOrATap) {
  const auto notices = ShowThreeNotices(*this);
  ASSERT_EQ(notices.size(), 3u);
  stage.RunFor(0.7s);  // 3.7 s after the first notice was shown
  EXPECT_FALSE(notices[0]->object.IsActive()) << "the first notice did not disappear after 3 s";
  Step("tap the topmost notice", [&] { finger.Tap(shortNoticeTapPoint); });
  stage.RunFor(0.4s);
  EXPECT_FALSE(notices[2]->object.IsActive());
  EXPECT_TRUE(notices[1]->object.IsActive());
  stage.RunFor(1s);
  EXPECT_TRUE(VisibleNotices().empty());
}

TEST_SCENE(ANewShortNoticeReusesAnOldObject) {
  const auto notices = ShowThreeNotices(*this);
  stage.RunFor(3s);
  EXPECT_TRUE(VisibleNotices().empty());
  NoticeManager::ShowNotice<NoticeZelto>("Chúc mừng, bạn đã lên cấp 13!");
  EXPECT_EQ(VisibleNotices(), std::vector{notices[0]});
}

TEST_SCENE(WhileANoticeMovesATapReachesWhatThePlayerSaw) {
  int taps = 0;
  Button& below = *Show(R"(<Sprite.Button picture="painting"/>)").Get<Button>();
  below.clicked.Add([&] { ++taps; });
  NoticeManager::ShowNotice<NoticeZelto>("Đã gửi lời mời.");
  stage.RunFor(0.2s);
  finger.TapImmediately(shortNoticeTapPoint);
  EXPECT_EQ(taps, 1) << "a tap on the covered button was lost while the notice appeared";
  stage.RunFor(3.2s);  // the notice is just beginning to disappear
  finger.TapImmediately(shortNoticeTapPoint);
  EXPECT_EQ(taps, 1) << "a tap that was meant for the notice reached the button below";
  stage.RunFor(0.5s);
  finger.TapImmediately(shortNoticeTapPoint);
  EXPECT_EQ(taps, 2);

  NoticeManager::ShowNotice<NoticeZelto>("Đã gửi lời mời.");
  stage.RunFor(3.5s);
  finger.TapImmediately({0, 290});  // the notice is disappearing and has just left this point
  EXPECT_EQ(taps, 2) << "a tap that was meant for the disappearing notice reached the button below";
}

TEST_SCENE(TheFlowingNoticeCrossesItsBarOnce) {
  Show(background);
  constexpr float barWidth = 744, paddingBeyondBar = 10, startX = barWidth / 2 + paddingBeyondBar;
  constexpr float speed = 200;  // design pixels per second
  auto textX = [&] { return stage.Find("text").position.x; };
  NoticeManager::ShowNotice<NoticeFlow>("Máy chủ bảo trì lúc 02:00.");
  stage.RunFor(0.3s);
  EXPECT_EQ(textX(), startX) << "the text does not begin just past the right end of the bar";
  const float textWidth = stage.Find("text").Get<Label>()->MeasureText().x;
  const Seconds duration{(barWidth + 2 * paddingBeyondBar + textWidth) / speed};
  stage.RunFor(duration / 2);
  EXPECT_NEAR(textX(), -textWidth / 2, 4) << "the text is not centred in the bar after half of its time";
  stage.RunFor(duration / 2 + 0.5s);  // until the bar has disappeared
  EXPECT_TRUE(VisibleNotices().empty());
}

TEST_SCENE(ANewFlowingTextReplacesTheOldOne) {
  Show(background);
  auto textX = [&] { return stage.Find("text").position.x; };
  NoticeManager::ShowNotice<NoticeFlow>("Máy chủ bảo trì lúc 02:00.");
  stage.RunFor(0.3s);
  const float startX = textX();
  stage.RunFor(3s);
  EXPECT_LT(textX(), startX);
  NoticeManager::ShowNotice<NoticeFlow>(longText);
  EXPECT_EQ(textX(), startX) << "the new text did not begin immediately";
  stage.RunFor(5s);  // more than the rest of the short text's time
  EXPECT_TRUE(stage.Find("text").IsActive()) << "the longer text disappeared as early as the short one";
  stage.RunFor(5s);
  EXPECT_TRUE(VisibleNotices().empty());
}

TEST_SCENE(ATapClosesTheFlowingNotice) {
  Show(background);
  NoticeManager::ShowNotice<NoticeFlow>("Chào bạn!");
  stage.RunFor(1s);
  Step("tap the notice", [&] { finger.Tap(flowingNoticeTapPoint); });
  stage.RunFor(0.4s);
  EXPECT_TRUE(VisibleNotices().empty());
  stage.RunFor(5s);
  EXPECT_TRUE(VisibleNotices().empty()) << "the notice appeared again after a tap closed it";
}

TEST_SCENE(TheFlowingNoticeMovesUpWhileAPopupIsOpen) {
  Show(background);
  NoticeManager::ShowNotice<NoticeFlow>(longText);
  stage.RunFor(1s);
  const Vec2 normalPosition = stage.Find("text").WorldPosition();
  auto* popup = PopupUtil::ShowMessagePopup("Thông báo", "Phòng đã đầy.", nullptr);
  stage.RunFor(0.5s);
  constexpr float riseOverPopup = 155 * 0.8f;  // the bar's offset and scale while a popup is open
  EXPECT_NEAR(stage.Find("text").WorldPosition().y, normalPosition.y + riseOverPopup, 0.1)
      << "the notice covers the title of the popup";
  popup->Hide();
  stage.RunFor(0.5s);
  EXPECT_NEAR(stage.Find("text").WorldPosition().y, normalPosition.y, 0.1);
}

TEST_SCENE(AShortNoticeCoversTheFlowingOne) {
  Show(background);
  NoticeManager::ShowNotice<NoticeFlow>(longText);
  PopupUtil::ShowMessagePopup("Thông báo", "Phòng đã đầy.", nullptr);  // now both kinds are at the upper edge
  stage.RunFor(0.5s);
  NoticeManager::ShowNotice<NoticeZelto>("Mật khẩu chưa đúng.");
  stage.RunFor(0.5s);
  auto both = VisibleNotices();
  ASSERT_EQ(both.size(), 2u);
  const int textDepth = stage.Find("textClippingPanel").Get<Panel>()->depth;
  for (auto& notice : both) {
    const bool isFlowing = notice->object.Get<NoticeFlow>();
    if (!isFlowing) EXPECT_GT(notice->maxDepth, textDepth);
  }
  SaveScreenshotIfRequested("notice-over-popup");
}

}  // namespace
}  // namespace plazio
