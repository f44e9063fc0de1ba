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
  Ref<Object> firstLevelHint_;  // explains how to reach the first VIP level
  Ref<Label> TxtCurrentVIP_, TxtNextVIP_, TxtVIPPoint_;
  Ref<Label> TxtTimeVIP_;                 // the time until the current level ends
  Ref<Label> TxtTip_;                     // the total points for the next level, to be reached before this level ends
  Ref<Label> TxtRemainVIPPoint_;          // how many points are missing for the next level
  Ref<Gauge> ProcessVip_;                 // the progress to the next level
  Ref<Label> TxtProcess_;                 // the same in percent
  std::vector<Ref<Object>> BenefitList_;  // one for each kind of benefit; its label "value" shows the amount
  FIELDS(PopupVipInfo, PopupBase, CurrentAvatarVIP_, NextAvatarVIP_, ArowNextVip_, firstLevelHint_, TxtCurrentVIP_,
         TxtNextVIP_, TxtVIPPoint_, TxtProcess_, TxtTip_, TxtTimeVIP_, TxtRemainVIPPoint_, ProcessVip_, BenefitList_,
         BtnHelp)
};

class PopupVipTutorial : public PopupBase {  // explains how to collect VIP points
 public:
  void ShowVipTutorial(PopupBase* prePopup);  // hides `prePopup` until this one closes; it may be null
  void OnBtnBack();                           // returns to `prePopup`
  void OnBtnClose();                          // also closes `prePopup`
  void OnReceiveEscape() override { OnBtnBack(); }

 private:
  Ref<PopupBase> PrePopup_;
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

// A part of the lobby's VIP button. Sends requests about the VIP level and opens the popups when the replies arrive.
class VipRequests : public Component {
 public:
  static void SendGetCurrentVIP();     // the reply updates MyInfo
  static void SendUserVipDashBoard();  // not used yet; the reply would open PopupVipTutorial
  void OnActive() override;

 private:
  void OpenVipInfoPopup(const Common::UserVipInfoReply& reply);
  void OpenVipTutorialPopup(const Common::DashBoardVipInfoReply& reply);
  FIELDS(VipRequests, Component)
};

}  // namespace plazio
