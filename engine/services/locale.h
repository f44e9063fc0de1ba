// The device's language, which can differ from the app's.
#pragma once
#include <optional>
#include <string>

#include "engine/stage/per_run.h"

namespace engine {

std::string DeviceLanguageCode();  // such as "vi"; empty if the system does not say

inline PerRun<std::optional<std::string>> deviceLanguageCodeOverride;  // for tests

}  // namespace engine
