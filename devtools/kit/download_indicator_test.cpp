#include "devtools/kit/download_indicator.h"

#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(TheIndicatorCountsSteps) {
  CreateFromTemplate<AllinOneDownloadIndicator>(stage.SceneRoot());
  AllinOneDownloadIndicator::Show("Tiến lên");
  AllinOneDownloadIndicator::SetTotalStep(4);
  AllinOneDownloadIndicator::IncCurrent();
  stage.Step();
  EXPECT_EQ(stage.Find("progressSlider").Get<Gauge>()->value, 0.25f) << "the bar does not show one of four steps";
  EXPECT_EQ(stage.Find("downloadProgressText").Get<Label>()->text, "0.25");
  AllinOneDownloadIndicator::Hide();
  EXPECT_FALSE(stage.Find("panel").IsActive());
}

}  // namespace
}  // namespace plazio
