// Shows the strength of the device's wireless signal, from 0 to 1. Updated every three seconds. No phone reports it so
// far, so the shown value is always 0.7.
#pragma once
#include "engine/engine.h"

namespace plazio {

class SignalStrengthDisplay : public Component {
 public:
  virtual void Show(float strength) = 0;  // 0 to 1
  void OnFirstFrame() override;           // shows the strength at once, and again every three seconds

 private:
  void Refresh();
  BOOST_DESCRIBE_CLASS(SignalStrengthDisplay, (Component), (), (), ())
};

class UIWifiStrength : public SignalStrengthDisplay {  // shows the signal strength as bars
 public:
  std::vector<Ref<Sprite>> sprite;     // the bars, beginning with the one for the weakest signal
  void Show(float strength) override;  // 0 to 1; bars above this strength are faded
  FIELDS(UIWifiStrength, SignalStrengthDisplay, sprite)
};

class WifiStrength : public SignalStrengthDisplay {  // shows the signal strength as one picture
 public:
  std::vector<std::string> listsprite;  // names of the pictures, beginning with the weakest signal
  Ref<Sprite> targetImage;
  void Show(float strength) override;  // 0 to 1
  FIELDS(WifiStrength, SignalStrengthDisplay, listsprite, targetImage)
};

}  // namespace plazio
