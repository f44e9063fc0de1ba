// An overlay with a label, a bar and a number, for downloads of many steps. It stays when another scene opens. The app
// does not use it. Its functions do nothing until its template is added to a scene.
//   AllinOneDownloadIndicator::Show(Translate("@Ui_Downloading"));
//   AllinOneDownloadIndicator::SetTotalStep(4);
//   AllinOneDownloadIndicator::IncCurrent();
#pragma once
#include "engine/engine.h"

namespace plazio {

class AllinOneDownloadIndicator : public Component {
 public:
  static void Show(const std::string& message);      // hides the number until the next progress
  static void Hide();                                // keeps the counted steps
  static void ShowDownloadProgress(float progress);  // as a number, such as 0.25; the bar stays as it is
  static void SetActiveProgressBar(bool isActive);

  static void SetTotalStep(float total);  // sets the number of steps, and shows the new progress
  static void SetCurrent(float current);  // sets how many steps are finished, and shows the new progress
  static void IncTotal();
  static void IncCurrent();
  static void ResetCounter() { UpdateProgress(0, 0); }

  void OnCreated() override;  // replaces the earlier indicator

 private:
  static void UpdateProgress(float total, float current);
  static inline Ref<AllinOneDownloadIndicator> instance_;
  float totalStep_ = 0;
  float currentStep_ = 0;  // number of finished steps
  Ref<Label> text_, downloadProgressText_;
  Ref<Panel> panel_;  // contains all parts; inactive while the indicator is hidden
  Ref<Gauge> progressSlider_;
  FIELDS(AllinOneDownloadIndicator, Component, text_, downloadProgressText_, panel_, progressSlider_)
};

}  // namespace plazio
