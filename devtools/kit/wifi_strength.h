// Shows the strength of the device's wireless signal, from 0 to 1. Updated every three seconds.
#pragma once
#include "engine/engine.h"

namespace plazio {

class SignalWatch : public Component {
 public:
  virtual void Show(float strength) = 0;
  void OnFirstFrame() override;

 private:
  void Refresh();
  BOOST_DESCRIBE_CLASS(SignalWatch, (Component), (), (), ())
};

class UIWifiStrength : public SignalWatch {  // as bars
 public:
  std::vector<Ref<Sprite>> sprite;  // the weakest first
  void Show(float strength) override;
  FIELDS(UIWifiStrength, SignalWatch, sprite)
};

class WifiStrength : public SignalWatch {  // as one picture
 public:
  std::vector<std::string> listsprite;  // the weakest first
  Ref<Sprite> targetImage;
  void Show(float strength) override;
  FIELDS(WifiStrength, SignalWatch, listsprite, targetImage)
};

}  // namespace plazio
