// Shows the strength of the device's wireless signal, from 0 to 1. Updated every three seconds.
#pragma once
#include "engine/engine.h"

namespace plazio {

class SignalStrengthDisplay : public Component {
 public:
  virtual void Show(float strength) = 0;  // 0 to 1
  void OnFirstFrame() override;

 private:
  void Refresh();
  BOOST_DESCRIBE_CLASS(SignalStrengthDisplay, (Component), (), (), ())
};

class UIWifiStrength : public SignalStrengthDisplay {  // as bars
 public:
  std::vector<Ref<Sprite>> sprite;  // the weakest first
  void Show(float strength) override;
  FIELDS(UIWifiStrength, SignalStrengthDisplay, sprite)
};

class WifiStrength : public SignalStrengthDisplay {  // as one picture
 public:
  std::vector<std::string> listsprite;  // the weakest first
  Ref<Sprite> targetImage;
  void Show(float strength) override;
  FIELDS(WifiStrength, SignalStrengthDisplay, listsprite, targetImage)
};

}  // namespace plazio
