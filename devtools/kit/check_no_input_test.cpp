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

constexpr auto almostAMinute = 59s, moreThanAMinute = 100s;  // the player is reported after a minute

TEST_SCENE(APlayerWithoutInputIsReportedAsAfk) {
  Object& table = Show("<AfkListener.CheckNoInput/>");
  AfkListener& listener = *table.Get<AfkListener>();
  CheckNoInput& check = *table.Get<CheckNoInput>();
  check.requestNoInput = &listener;
  stage.RunFor(moreThanAMinute);
  EXPECT_EQ(listener.reported, "") << "a report came before the check was started";

  check.StartCheckInputTime();
  stage.RunFor(almostAMinute);
  check.StartCheckInputTime();  // starts the minute again
  stage.RunFor(almostAMinute);
  finger.Press(Vec2{0, 0});
  stage.RunFor(moreThanAMinute);
  finger.Release();
  stage.RunFor(almostAMinute);
  EXPECT_EQ(listener.reported, "") << "a finger that stayed on the screen did not count as input";
  stage.RunFor(moreThanAMinute);
  EXPECT_EQ(listener.reported, "AFK ");

  check.StopCheckInputTime();
  check.StartCheckInputTime();
  EXPECT_EQ(listener.reported, "AFK back ") << "the return was not reported after a stop";
  stage.RunFor(almostAMinute);
  check.StopCheckInputTime();
  stage.RunFor(moreThanAMinute);
  EXPECT_EQ(listener.reported, "AFK back ") << "a stopped check sent a report";
}

}  // namespace
}  // namespace plazio
