#include "table/remain_time.h"

#include "core/localizing.h"
#include "core/times.h"
#include "widgets/notice.h"

namespace plazio {

COMPONENT(RemainTimeView)

std::string GetTimeString(int seconds) {
  const int minutes = (std::max(0, seconds) + 59) / 60;
  return TwoDigits(minutes / 60) + ":" + TwoDigits(minutes % 60);
}

void RemainTimeView::OnActive() { ListenUntilInactive(remainTimeBtn_->clicked, &RemainTimeView::OnBtnRemainTime); }

void RemainTimeView::OnFirstFrame() {
  playingWithoutBreakSince_ = GameTime();
  Start(RunBreakReminder());
}

Routine RemainTimeView::RunBreakReminder() {
  while (reminds_) {
    co_await Seconds(PlayMaxTime);
    NoticeManager::ShowNotice<NoticeZelto>(Translate("@Xito_PlayOver3Hour") + "\n" +
                                           Translate("@Xito_OverPlayMessage"));
    playingWithoutBreakSince_ = GameTime();
  }
}

void RemainTimeView::OnBtnRemainTime() {
  if (remainTime_->object.IsActiveSelf()) return remainTime_->Hide();
  const auto left = static_cast<int>(playingWithoutBreakSince_ + PlayMaxTime - GameTime());
  remainTime_->Show(Format(Translate("@Table_PlayTimeLeft"), GetTimeString(left)));
}

}  // namespace plazio
