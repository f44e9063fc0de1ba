#include "engine/services/locale.h"

#include <SDL_locale.h>
#include <SDL_stdinc.h>

namespace engine {

std::string DeviceLanguageCode() {
  const std::optional<std::string>& fromTest = deviceLanguageCodeOverride;
  if (fromTest) return *fromTest;
  SDL_Locale* preferred = SDL_GetPreferredLocales();
  std::string language = preferred && preferred->language ? preferred->language : "";
  SDL_free(preferred);
  return language;
}

}  // namespace engine
