// Notices that are drawn over all screens and popups.
//
// NoticeManager::ShowNotice<NoticeZelto>(Translate("@PopupSafe_WrongPassword"))
#pragma once
#include "toolkit/singleton.h"
#include "widgets/recycle_mono.h"

namespace plazio {

class NoticeZelto : public RecycleMono {  // a short message that drops in and disappears by itself or after a tap
 public:
  // Called by NoticeManager. The notice is drawn over all widgets with a depth below baseDepth.
  virtual void Show(const std::string& text, int baseDepth);

  void OnBtnClose() { PlayHideAnimation(); }
  void OnActive() override;

 protected:
  virtual void OnCompleteShow();     // called after the notice appears; enables taps, and later hides it
  virtual void PlayHideAnimation();  // also calls EndUse when the animation ends
  void DisableTaps();                // the notice must not block taps while it appears or disappears
  void ActivateWithText(const std::string& text, int depth);  // the first step of Show in all kinds of notices

  Ref<Sprite> bg_;  // the visible box, which contains the text
  Ref<Label> text_;
  Ref<Button> collider_;  // receives the taps

 private:
  float HiddenY() const { return isAtBottom_ ? -bg_->size.y / 2 : bg_->size.y / 2; }  // just outside the screen
  bool isAtBottom_ = false;  // comes from the lower edge of the screen instead of the upper one
  FIELDS(NoticeZelto, RecycleMono, bg_, text_, collider_, isAtBottom_)
};

class NoticeFlow : public NoticeZelto {  // a bar whose text runs through it once
 public:
  void Show(const std::string& text, int baseDepth) override;  // replaces text that is still running
  void OnFrame() override;  // moves the bar when a popup opens or the last one closes

 protected:
  void OnCompleteShow() override;     // starts the running text
  void PlayHideAnimation() override;  // also stops the running text

 private:
  Ref<Panel> textClippingPanel_;
  void AdaptToPopups(Seconds animationTime);
  bool isTextRunning_ = false;
  bool isAdaptedToPopup_ = false;
  FIELDS(NoticeFlow, NoticeZelto, textClippingPanel_)
};

class NoticeManager : public MonoSingleton<NoticeManager> {
 public:
  // Shows the notice immediately, in front of those that are still visible. T is NoticeZelto for a short message,
  // or NoticeFlow for running text. New running text replaces the last one.
  template <class T> static void ShowNotice(const std::string& text) {
    auto manager = Instance();
    if (!manager) return;  // the app is ending
    if constexpr (std::is_same_v<T, NoticeFlow>) {
      manager->Show(*manager->notiFlow_, text);
    } else {
      manager->Show(manager->noticeZeltoPool_.template GetFreeObject<T>(manager->object), text);
    }
  }
  static void ShowAtBottom(const std::string& text);  // for tables, where a seat is at the upper edge

 private:
  void Show(NoticeZelto& notice, const std::string& text);

  RecycleMono::Manager noticeZeltoPool_, bottomNoticePool_;
  Ref<NoticeFlow> notiFlow_;  // the only bar; it is used for all running texts
  FIELDS(NoticeManager, Component, noticeZeltoPool_, bottomNoticePool_, notiFlow_)
};

}  // namespace plazio
