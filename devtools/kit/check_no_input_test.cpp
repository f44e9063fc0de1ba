#include "devtools/kit/check_no_input.h"

#include "core/testing.h"

namespace plazio {
namespace {

class AfkListener : public Component, public IRequestNoInput {
 public:
  std::string reported;
  void RequestNoInput(bool isNoInput) override { reported += isNoInput ? "AFK " : "back "; }
  FIELDS(AfkListener, Component)
};
COMPONENT(AfkListener)

TEST_SCENE(APlayerWithoutInputIsReportedAsAfk) {
  Object& table = Show("<AfkListener.CheckNoInput/>");
  AfkListener& listener = *table.Get<AfkListener>();
  CheckNoInput& check = *table.Get<CheckNoInput>();
  check.requestNoInput = &listener;
  stage.Advance(100s);
  EXPECT_EQ(listener.reported, "") << "the check has not been started";

  check.StartCheckInputTime();
  stage.Advance(50s);
  check.StartCheckInputTime();
  stage.Advance(59s);
  finger.Press(Vec2{0, 0});
  stage.Advance(70s);
  finger.Release();
  stage.Advance(59s);
  EXPECT_EQ(listener.reported, "");
  stage.Advance(100s);
  EXPECT_EQ(listener.reported, "AFK ");

  check.StopCheckInputTime();
  check.StartCheckInputTime();
  EXPECT_EQ(listener.reported, "AFK back ");
  stage.Advance(59s);
  check.StopCheckInputTime();
  stage.Advance(100s);
  EXPECT_EQ(listener.reported, "AFK back ");
}

}  // namespace
}  // namespace plazio
