#include "lobby/vip.h"

#include <cmath>

#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "lobby/lobby_bars.h"
#include "session/network.h"

namespace plazio {

COMPONENT(PopupVipInfo)
COMPONENT(PopupVipTutorial)
COMPONENT(PopupVipLevelUp)
COMPONENT(VipRequests)

namespace {

[[maybe_unused]] const bool isLevelUpHookSet = [] {
  LobbyTopBottomUI::showVipLevelUp = [](int level, std::function<void()> onClose) {
    if (auto* popup = PopupUtil::ShowPopup<PopupVipLevelUp>()) popup->SetData(level, std::move(onClose));
  };
  return true;
}();

constexpr int maxVipLevel = 3;

std::string ChangeTextVipLevel(int level) {  // returns the level's name, such as "Gold"; changes nothing
  if (level == 1) return Translate("@Vip_Silver");
  return Translate(level == 2 ? "@Gold" : "@Vip_Pearl");
}
std::string VipTitle(int level) {  // "VIP 2 · Gold"
  return level < 1 ? "VIP 0" : "VIP " + std::to_string(level) + " · " + ChangeTextVipLevel(level);
}
// Returns the time until the VIP level ends, such as "2 months 5 days", or an empty string for VIP 0, which has no end.
std::string VipTimeLeftText(const Common::UserVipInfoReply& reply) {
  std::string time;
  auto add = [&](int64_t count, const char* unit) {
    if (count >= 1) time += (time.empty() ? "" : " ") + std::to_string(count) + ' ' + Translate(unit);
  };
  add(reply.remain_month(), "@Vip_Month");
  add(reply.remain_day(), "@Vip_Day");
  add(reply.remain_hour(), "@Vip_Hour");
  return time;
}
// Returns the percentage with up to two decimals.
std::string Percent(double fraction) {
  char text[16];
  std::snprintf(text, sizeof text, "%g%%", std::round(fraction * 10'000) / 100);
  return text;
}
std::string HighlightedPoints(int64_t points) { return "[f7dfa8]" + ToMoneyString(points) + "[-]"; }

}  // namespace

void PopupVipInfo::UpdatePopupVIPInfo(const Common::UserVipInfoReply& reply) {
  const int level = std::clamp(reply.curent_vip_level(), 0, maxVipLevel);
  const int next = std::min(level + 1, maxVipLevel);
  constexpr int64_t maxPoints = 1'000'000'000'000;  // more than a player can have; avoids an overflow of the sum below
  const int64_t points = std::clamp<int64_t>(reply.curent_vip_point(), 0, maxPoints);
  const int64_t missingPoints = std::clamp<int64_t>(reply.remain_vip_point(), 0, maxPoints);
  const int64_t pointsForNextLevel = points + missingPoints;
  CurrentAvatarVIP_->picture = "vip-" + std::to_string(level);
  NextAvatarVIP_->picture = "vip-" + std::to_string(next);
  ArowNextVip_->SetActive(level < maxVipLevel);
  TxtCurrentVIP_->text = VipTitle(level);
  TxtNextVIP_->text = VipTitle(next);
  TxtVIPPoint_->text = Format(Translate("@Ui_VipPoints"), ToMoneyString(points));

  const std::string time = VipTimeLeftText(reply);
  TxtTimeVIP_->object.SetActive(!time.empty());
  TxtTimeVIP_->text = Format(Translate("@Vip_TimeExpire"), time);
  if (level < maxVipLevel) {
    TxtRemainVIPPoint_->text =
        Format(Translate("@Vip_ProcessPoint"), HighlightedPoints(missingPoints), ChangeTextVipLevel(next));
    TxtTip_->text = Format(Translate("@Vip_Tip"), HighlightedPoints(pointsForNextLevel), ChangeTextVipLevel(next));
  } else {
    TxtRemainVIPPoint_->text = Translate("@Ui_VipHighest");
    TxtTip_->text = "";
  }
  // The tip says how many points lead to the next level before the current one ends. VIP 0 never ends.
  TxtTip_->object.SetActive(level > 0);
  firstLevelHint_->SetActive(level == 0);

  const float progress = pointsForNextLevel > 0 ? float(points) / float(pointsForNextLevel) : 0;
  TxtProcess_->text = Percent(progress);
  ProcessVip_->value = progress;
  const int benefitCount = std::min(reply.vipeventlevel_size(), static_cast<int>(BenefitList_.size()));
  for (int i = 0; i < benefitCount; ++i) {
    BenefitList_[i]->FindDescendant("value")->Get<Label>()->text =
        ToMoneyString(reply.vipeventlevel(i).benefit_value());
  }
}

void PopupVipInfo::BtnHelp() {
  if (auto* help = PopupUtil::ShowPopup<PopupVipTutorial>()) help->ShowVipTutorial(this);
}

void PopupVipTutorial::ShowVipTutorial(PopupBase* prePopup) {
  PrePopup_ = prePopup;
  if (prePopup) prePopup->object.SetActive(false);
}

void PopupVipTutorial::OnBtnBack() {
  if (PrePopup_) PrePopup_->object.SetActive(true);
  Hide();
}

void PopupVipTutorial::OnBtnClose() {
  if (PrePopup_) PrePopup_->Hide();
  Hide();
}

void PopupVipLevelUp::SetData(int level, std::function<void()> onClose) {
  OnClosePopup_ = std::move(onClose);
  vipIcon_->picture = "vip-" + std::to_string(std::clamp(level, 0, maxVipLevel));
  vipName_->text = VipTitle(level);
}

void PopupVipLevelUp::ClosePopup() {
  const std::function<void()> onClose = std::move(OnClosePopup_);
  Hide();
  if (onClose) onClose();
}

void VipRequests::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &VipRequests::OpenVipInfoPopup));
  ListenUntilInactive(ClientNetwork::AddHandler<Common::DashBoardVipInfoReply>(
      *this, [](const auto&) { PopupUtil::ShowPopup<PopupVipTutorial>(); }));
}

void VipRequests::SendGetCurrentVIP() { BrovikNetworkSender::Send(Common::VipTypeInfoRequest()); }

void VipRequests::SendUserVipDashBoard() { BrovikNetworkSender::Send(Common::UserVipDashBoardInfoRequest()); }

void VipRequests::OpenVipInfoPopup(const Common::UserVipInfoReply& reply) {
  auto* popup = PopupUtil::FindPopup<PopupVipInfo>();  // open already if it was requested twice
  if (!popup) popup = PopupUtil::ShowPopup<PopupVipInfo>();
  if (popup) popup->UpdatePopupVIPInfo(reply);
}

}  // namespace plazio
