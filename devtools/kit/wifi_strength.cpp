#include "devtools/kit/wifi_strength.h"

#include "toolkit/plugin.h"

namespace plazio {

COMPONENT(UIWifiStrength)
COMPONENT(WifiStrength)

void SignalStrengthDisplayBase::OnFirstFrame() {
  Refresh();
  CallEvery(3s, &SignalStrengthDisplayBase::Refresh);
}

void SignalStrengthDisplayBase::Refresh() { Show(Plugin::GetSignalStrength()); }

void UIWifiStrength::Show(float strength) {
  auto lastBar = static_cast<size_t>(strength * static_cast<float>(sprite.size()));
  for (size_t i = 0; i < sprite.size(); ++i) {
    sprite[i]->object.SetActive(true);
    sprite[i]->alpha = i <= lastBar ? 1 : 0.1f;
  }
}

void WifiStrength::Show(float strength) {
  auto index = static_cast<size_t>(strength * static_cast<float>(listsprite.size()));
  targetImage->picture = listsprite.at(std::min(index, listsprite.size() - 1));
}

}  // namespace plazio
