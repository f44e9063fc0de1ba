#include "engine/run/testing.h"

namespace engine {

StageTest::StageTest() {
  logged_ = Printed().Add([this](const LogLine& line) {
    if (line.type == LogType::Warning || line.type == LogType::Log) return;
    auto expected = std::ranges::find_if(expected_, [&](auto& part) { return line.text.find(part) != line.text.npos; });
    if (expected == expected_.end()) {
      errors_.push_back(line.text);
    } else {
      expected_.erase(expected);
    }
  });
}

void StageTest::TearDown() {
  for (auto& error : errors_) ADD_FAILURE() << error;
  for (auto& part : expected_) ADD_FAILURE() << "no error told of \"" << part << "\"";
}

Object& StageTest::TestStage::Find(std::string_view name) {
  if (Object* found = Stage::Find(name)) return *found;
  throw std::runtime_error("nothing on the stage is called " + std::string(name));
}

SceneTest::SceneTest()
    : surface_(SDL_CreateRGBSurfaceWithFormat(0, 1280, 720, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface),
      renderer_(SDL_CreateSoftwareRenderer(surface_.get()), SDL_DestroyRenderer),
      screen(renderer_.get()) {}

Object& SceneTest::Show(std::string_view xml) { return CopyTree(templates.Add("Shown", xml), stage.Scene()); }

void SceneTest::Step(const char* what, const std::function<void()>& act) {
  SCOPED_TRACE(what);
  act();
  stage.Step();
}

void SceneTest::Check(const char* what, const std::function<bool()>& holds, Seconds patience) {
  for (double end = RealTime() + patience.count(); !holds() && RealTime() < end;) stage.Step();
  EXPECT_TRUE(holds()) << what;
}

}  // namespace engine
