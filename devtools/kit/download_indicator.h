// An overlay for downloads of many steps, shown above every scene.
//   AllinOneDownloadIndicator::Show(Translate("@Ui_Downloading"));
//   AllinOneDownloadIndicator::SetTotalStep(4);
//   AllinOneDownloadIndicator::IncCurrent();
#pragma once
#include "engine/engine.h"

namespace plazio {

class AllinOneDownloadIndicator : public Component {
 public:
  // All these functions do nothing if there is no indicator.
  static void Show(const std::string& message);  // hides the number until the next progress
  static void Hide();
  static void ShowDownloadProgress(float progress);  // as a number, such as 0.25; the bar stays as it is
  static void SetActiveProgressBar(bool isActive);
  static void ResetCounter() { Count(0, 0); }
  static void IncTotal();
  static void SetTotalStep(float total);
  static void IncCurrent();
  static void SetCurrent(float current);

  void OnCreated() override;  // replaces the earlier indicator

 private:
  static void Count(float total, float current);  // sets the steps in total and those done, and shows the progress
  static inline Ref<AllinOneDownloadIndicator> instance_;
  float totalStep_ = 0, currentStep_ = 0;
  Ref<Label> text_, downloadProgressText_;
  Ref<Panel> panel_;
  Ref<Gauge> progressSlider_;
  FIELDS(AllinOneDownloadIndicator, Component, text_, downloadProgressText_, panel_, progressSlider_)
};

}  // namespace plazio
