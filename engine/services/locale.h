// The language of the device, whatever the app speaks.
#pragma once
#include <optional>
#include <string>

namespace engine {

std::string DeviceLanguage();  // "vi", "en"; empty when the system does not tell

inline std::optional<std::string> pretendedLanguage;  // in place of the system's, for tests

}  // namespace engine
