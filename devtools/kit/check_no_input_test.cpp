#include "devtools/kit/check_no_input.h"

#include "core/testing.h"

namespace plazio {
namespace {

class AwayListener : public Component, public IRequestNoInput {
 public:
  std::string reported;
  void RequestNoInput(bool isNoInput) override { reported += isNoInput ? "away " : "back "; }
  FIELDS(AwayListener, Component)
};
COMPONENT(AwayListener)

TEST_SCENE(APlayerWithoutInputIsReportedAsAway) {
  Object& table = Show("<AwayListener.CheckNoInput/>");
  AwayListener& listener = *table.Get<AwayListener>();
  CheckNoInput& watch = *table.Get<CheckNoInput>();
  watch.requestNoInput = &listener;
  stage.Advance(100s);
  EXPECT_EQ(listener.reported, "") << "the check has not been started";

  watch.StartCheckInputTime();
  stage.Advance(50s);
  watch.StartCheckInputTime();
  stage.Advance(59s);
  finger.Press(Vec2{0, 0});
  stage.Advance(70s);
  finger.Release();
  stage.Advance(59s);
  EXPECT_EQ(listener.reported, "");
  stage.Advance(100s);
  EXPECT_EQ(listener.reported, "away ");

  watch.StopCheckInputTime();
  watch.StartCheckInputTime();
  EXPECT_EQ(listener.reported, "away back ");
  stage.Advance(59s);
  watch.StopCheckInputTime();
  stage.Advance(100s);
  EXPECT_EQ(listener.reported, "away back ");
}

}  // namespace
}  // namespace plazio
