#include "widgets/notice.h"

#include "toolkit/popup_manager.h"

namespace plazio {

COMPONENT(NoticeZelto)
COMPONENT(NoticeFlow)
COMPONENT(NoticeManager)

namespace {

constexpr Seconds ShowAnimationTime = 0.3s;  // also the time in which a notice disappears
constexpr Seconds displayTime = 3s;
constexpr float distanceToScreenEdge = 18;  // design pixels
constexpr float maxTextWidth = 1000;        // a short notice shrinks longer text to this width
constexpr Vec2 extraBoxSize{130, 34.25f};   // the box is this much larger than its text; it also contains a star
constexpr float PaddingBG = 10;             // the running text starts and ends this far outside the bar
constexpr Seconds FlowTimePerCoord{0.005};  // time in which the running text moves by one design pixel
const Vec3 aniStartScale{0.01f, 1, 1};      // scale of the bar before it appears and after it disappears

struct BarSizeAndOffset {  // layout of the bar with the running text
  float scale;
  float height;
  float offsetY;  // upwards from the normal position
};
constexpr BarSizeAndOffset noPopupLayout{.scale = 1, .height = 56, .offsetY = 0};
// While a popup is open, the bar is at the screen's upper edge. Even the largest popup leaves some space there.
constexpr BarSizeAndOffset overPopupLayout{.scale = 0.8f, .height = 40, .offsetY = 155};

bool IsPopupOpen() { return PopupManager::HasInstance() && !PopupManager::Instance()->Showing().empty(); }

}  // namespace

void NoticeZelto::OnActive() { ListenUntilInactive(collider_->clicked, &NoticeZelto::OnBtnClose); }

void NoticeZelto::ActivateWithText(const std::string& text, int depth) {
  object.SetActive(true);
  bg_->StopObjectTweens();  // an animation of the previous notice would move this one
  object.Get<Panel>()->depth = maxDepth = depth;
  text_->text = text;
}

void NoticeZelto::Show(const std::string& text, int baseDepth) {
  ActivateWithText(text, baseDepth);
  DisableTaps();
  text_->size = {};  // unlimited, for MeasureText
  const Vec2 fullSize = text_->MeasureText();
  text_->size.x = std::min(fullSize.x, maxTextWidth);
  bg_->size = Vec2{text_->size.x, fullSize.y} + extraBoxSize;

  CancelCalls(&NoticeZelto::PlayHideAnimation);
  const float y = distanceToScreenEdge + bg_->size.y / 2;  // distance of the notice's centre from the screen's edge
  bg_->object.position.y = HiddenY();
  bg_->MoveTo({0, isAtBottom_ ? y : -y}, ShowAnimationTime).With(OutQuad).Then([this] { OnCompleteShow(); });
}

void NoticeZelto::OnCompleteShow() {
  collider_->enabled = true;
  CallLater(displayTime, &NoticeZelto::PlayHideAnimation);
}

void NoticeZelto::DisableTaps() { collider_->enabled = false; }

void NoticeZelto::PlayHideAnimation() {
  CancelCalls(&NoticeZelto::PlayHideAnimation);
  DisableTaps();
  bg_->MoveTo({0, HiddenY()}, ShowAnimationTime).With(InQuad).Then([this] { EndUse(); });
}

void NoticeFlow::OnFrame() {
  if (isAdaptedToPopup_ != IsPopupOpen()) AdaptToPopups(/*animationTime=*/0.18s);
}

void NoticeFlow::AdaptToPopups(Seconds animationTime) {
  isAdaptedToPopup_ = IsPopupOpen();
  const BarSizeAndOffset& layout = isAdaptedToPopup_ ? overPopupLayout : noPopupLayout;
  ScaleTo(layout.scale, animationTime).With(OutQuad);
  bg_->SizeTo({bg_->size.x, layout.height}, animationTime).With(OutQuad);
  bg_->MoveTo({0, layout.offsetY}, animationTime).With(OutQuad);
}

void NoticeFlow::Show(const std::string& text, int baseDepth) {
  ActivateWithText(text, baseDepth);
  DisableTaps();
  AdaptToPopups(/*animationTime=*/0s);
  textClippingPanel_->depth = maxDepth = baseDepth + 1;
  if (isTextRunning_) return OnCompleteShow();  // the bar is already visible, so only its text starts again
  text_->object.SetActive(false);
  bg_->object.scale = aniStartScale;
  bg_->ScaleTo(1, ShowAnimationTime).With(OutQuad).Then([this] { OnCompleteShow(); });
}

void NoticeFlow::OnCompleteShow() {
  isTextRunning_ = true;
  collider_->enabled = true;
  text_->object.SetActive(true);
  const float distance = bg_->size.x + 2 * PaddingBG + text_->MeasureText().x;
  const float startX = bg_->size.x / 2 + PaddingBG;
  text_->object.position.x = startX;
  text_->MoveTo({startX - distance, 0}, FlowTimePerCoord * distance).With(Linear).Then([this] { PlayHideAnimation(); });
}

void NoticeFlow::PlayHideAnimation() {
  isTextRunning_ = false;
  DisableTaps();
  text_->StopObjectTweens();
  text_->object.SetActive(false);
  bg_->ScaleTo(aniStartScale, ShowAnimationTime).With(InQuad).Then([this] { EndUse(); });
}

void NoticeManager::ShowAtBottom(const std::string& text) {
  auto manager = Instance();
  if (manager) manager->Show(manager->bottomNoticePool_.GetFreeObject<NoticeZelto>(manager->object), text);
}

void NoticeManager::Show(NoticeZelto& notice, const std::string& text) {
  int maxDepth = noticeZeltoPool_.GetUpperDepth(&notice);
  // A short notice must be drawn over the bar, because both are at the screen's upper edge while a popup is open.
  const bool mustCoverBar = &notice != notiFlow_.Get() && notiFlow_->object.IsActiveSelf();
  if (mustCoverBar) maxDepth = std::max(maxDepth, notiFlow_->maxDepth);
  notice.Show(text, maxDepth + 1);
}

}  // namespace plazio
