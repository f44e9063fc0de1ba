// What scenes of popups show: the app's looks, and the templates of this room.
#pragma once
#include <fstream>

#include "engine/run/test_content.h"
#include "engine/run/testing.h"

namespace plazio {

inline void LoadToolkit(engine::SceneTest& scene) {
  engine::LoadCore(scene.screen);
  scene.templates.load = [](std::string_view name) {
    std::ifstream in("packages/toolkit/templates/" + std::string(name) + ".xml");
    return std::string(std::istreambuf_iterator<char>(in), {});
  };
}

}  // namespace plazio
