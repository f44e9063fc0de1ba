// An overlay for downloads of many steps, shown above every scene.
//   AllinOneDownloadIndicator::Show(Translate("@Ui_Downloading"));
//   AllinOneDownloadIndicator::SetTotalStep(4);
//   AllinOneDownloadIndicator::IncCurrent();
#pragma once
#include "engine/engine.h"

namespace plazio {

class AllinOneDownloadIndicator : public Component {
 public:
  // These change the newest indicator, and do nothing if there is none.
  static void Show(const std::string& message);
  static void Hide();
  static void ShowDownloadProgress(float progress);  // shown as a number
  static void SetActiveProgressBar(bool isActive);
  static void ResetCounter() { Count(0, 0); }
  static void IncTotal();
  static void SetTotalStep(float total);
  static void IncCurrent();
  static void SetCurrent(float current);

  void OnCreated() override;

 private:
  static void Count(float total, float current);  // sets both numbers of steps, and shows the progress
  static inline Ref<AllinOneDownloadIndicator> instance_;
  float totalStep_ = 0, currentStep_ = 0;
  Ref<Label> text_, downloadProgressText_;
  Ref<Panel> panel_;
  Ref<Gauge> progressSlider_;
  FIELDS(AllinOneDownloadIndicator, Component, text_, downloadProgressText_, panel_, progressSlider_)
};

}  // namespace plazio
