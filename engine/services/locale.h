// The language of the device, whatever the app speaks.
#pragma once
#include <optional>
#include <string>

#include "engine/stage/per_run.h"

namespace engine {

std::string DeviceLanguage();  // "vi", "en"; empty when the system does not tell

inline PerRun<std::optional<std::string>> languageOverride;  // in place of the system's, for tests

}  // namespace engine
