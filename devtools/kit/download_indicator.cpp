#include "devtools/kit/download_indicator.h"

#include <sstream>

namespace plazio {

COMPONENT(AllinOneDownloadIndicator)

void AllinOneDownloadIndicator::OnCreated() {
  if (instance_) instance_->object.DestroyNow();
  instance_ = *this;
  object.KeepAcrossScenes();
  Hide();
}

void AllinOneDownloadIndicator::Show(const std::string& message) {
  if (!instance_) return;
  instance_->panel_->object.SetActive(true);
  instance_->text_->text = message;
  instance_->downloadProgressText_->object.SetActive(false);
}

void AllinOneDownloadIndicator::Hide() {
  if (instance_) instance_->panel_->object.SetActive(false);
}

void AllinOneDownloadIndicator::ShowDownloadProgress(float progress) {
  if (!instance_) return;
  instance_->downloadProgressText_->object.SetActive(true);
  std::ostringstream number;
  number << progress;
  instance_->downloadProgressText_->text = number.str();
}

void AllinOneDownloadIndicator::SetActiveProgressBar(bool isActive) {
  if (instance_) instance_->progressSlider_->object.SetActive(isActive);
}

void AllinOneDownloadIndicator::UpdateProgress(float total, float current) {
  if (!instance_) return;
  instance_->totalStep_ = total;
  instance_->currentStep_ = current;
  const float progress = total > 0 ? current / total : 0;
  instance_->progressSlider_->value = progress;
  ShowDownloadProgress(progress);
}

void AllinOneDownloadIndicator::SetTotalStep(float total) {
  if (instance_) UpdateProgress(total, instance_->currentStep_);
}
void AllinOneDownloadIndicator::SetCurrent(float current) {
  if (instance_) UpdateProgress(instance_->totalStep_, current);
}
void AllinOneDownloadIndicator::IncTotal() {
  if (instance_) SetTotalStep(instance_->totalStep_ + 1);
}
void AllinOneDownloadIndicator::IncCurrent() {
  if (instance_) SetCurrent(instance_->currentStep_ + 1);
}

}  // namespace plazio
