// Popups about the player's VIP level and its benefits.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupVipInfo : public PopupBase {
 public:
  void UpdatePopupVIPInfo(const Common::UserVipInfoReply& reply);
  void BtnHelp();  // opens PopupVipTutorial, which hides this popup until the player returns

 private:
  Ref<Sprite> CurrentAvatarVIP_, NextAvatarVIP_;  // the icons of the current and the next VIP level
  Ref<Object> ArowNextVip_;
  Ref<Object> firstLevelHint_;  // visible at VIP 0; explains how to reach the first level
  Ref<Label> TxtCurrentVIP_, TxtNextVIP_, TxtVIPPoint_;
  Ref<Label> TxtTimeVIP_;                 // the time until the current level ends
  Ref<Label> TxtTip_;                     // says how many points to collect in that time for the next level
  Ref<Label> TxtRemainVIPPoint_;          // how many points are missing for the next level
  Ref<Gauge> ProcessVip_;                 // the progress to the next level
  Ref<Label> TxtProcess_;                 // this progress in percent
  std::vector<Ref<Object>> BenefitList_;  // one for each kind of benefit; its label "value" shows the amount
  FIELDS(PopupVipInfo, PopupBase, CurrentAvatarVIP_, NextAvatarVIP_, ArowNextVip_, firstLevelHint_, TxtCurrentVIP_,
         TxtNextVIP_, TxtVIPPoint_, TxtProcess_, TxtTip_, TxtTimeVIP_, TxtRemainVIPPoint_, ProcessVip_, BenefitList_,
         BtnHelp)
};

class PopupVipTutorial : public PopupBase {  // explains how to collect VIP points
 public:
  void ShowVipTutorial(PopupBase* prePopup);  // only hides `prePopup`, which may be null; this popup is already open
  void OnBtnBack();                           // returns to `prePopup`
  void OnBtnClose();                          // also closes `prePopup`
  void OnReceiveEscape() override { OnBtnBack(); }

 private:
  Ref<PopupBase> PrePopup_;  // the popup that is hidden while this one is open; may be null
  FIELDS(PopupVipTutorial, PopupBase, OnBtnBack, OnBtnClose)
};

class PopupVipLevelUp : public PopupBase {  // congratulates the player on a new VIP level
 public:
  void SetData(int level, std::function<void()> onClose);
  void ClosePopup();  // calls `onClose`; the back key closes the popup without this call

 private:
  std::function<void()> OnClosePopup_;
  Ref<Sprite> vipIcon_;
  Ref<Label> vipName_;
  FIELDS(PopupVipLevelUp, PopupBase, vipIcon_, vipName_, ClosePopup)
};

// A part of the lobby's VIP button. Opens PopupVipInfo when the requested data arrives.
class VipRequests : public Component {
 public:
  static void SendGetCurrentVIP();     // the reply updates MyInfo
  static void SendUserVipDashBoard();  // unused; the reply would open PopupVipTutorial
  void OnActive() override;

 private:
  void OpenVipInfoPopup(const Common::UserVipInfoReply& reply);
  FIELDS(VipRequests, Component)
};

}  // namespace plazio
