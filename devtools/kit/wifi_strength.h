// Shows the strength of the device's wireless signal and updates it every three seconds. Phones do not report the
// signal yet, so the strength is always 0.7.
#pragma once
#include "engine/engine.h"

namespace plazio {

class SignalStrengthDisplayBase : public Component {
 public:
  virtual void Show(float strength) = 0;  // 0 to 1
  void OnFirstFrame() override;

 private:
  void Refresh();
  BOOST_DESCRIBE_CLASS(SignalStrengthDisplayBase, (Component), (), (), ())
};

class UIWifiStrength : public SignalStrengthDisplayBase {  // shows the signal strength as bars
 public:
  std::vector<Ref<Sprite>> sprite;     // the bars, beginning with the one for the weakest signal
  void Show(float strength) override;  // fades the bars above this strength
  FIELDS(UIWifiStrength, SignalStrengthDisplayBase, sprite)
};

class WifiStrength : public SignalStrengthDisplayBase {  // shows the signal strength as one picture
 public:
  std::vector<std::string> listsprite;  // names of the pictures, beginning with the weakest signal
  Ref<Sprite> targetImage;
  void Show(float strength) override;
  FIELDS(WifiStrength, SignalStrengthDisplayBase, listsprite, targetImage)
};

}  // namespace plazio
