// Missions that earn gold: daily and long-term ones.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "session/ask.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"
#include "widgets/infinite_list.h"
#include "widgets/radio_group.h"

namespace plazio {

// A row in the list of missions, also for the long-term ones.
class MissonDailyItem : public InfiniteItem<Common::PlazioMissionInfo> {
 public:
  void Set(const Common::PlazioMissionInfo& info) override;
  void BtnClaim();  // claims the mission's gold

 private:
  int idMission_ = 0;
  Ref<Sprite> icon_;
  Ref<Label> ContentMisstion_, RewardMisson_, TxtProgressMission_;
  Ref<Gauge> ProgressMission_;
  Ref<PopupButton> BtnClaim_;
  Ref<Object> complete_;  // visible once the player has claimed all gold of the mission
  FIELDS(MissonDailyItem, InfiniteItemBehavior, icon_, ContentMisstion_, RewardMisson_, TxtProgressMission_,
         ProgressMission_, BtnClaim_, complete_, BtnClaim)
};

// The list of missions, with a tab for the daily ones and a tab for the long-term ones.
class PopupMission : public PopupBase {
 public:
  // Legacy: the long-term missions.
  enum Tab { Daily, Legacy };
  // Updates the popup, which is already open, and selects the daily missions.
  void ShowPopupMission(const Common::LoadPlazioMissionResponse& missions);
  void SwitchTab(int tab);  // shows the tab's missions; called when the player selects the tab
  // Shows the selected tab's missions again; sends no request.
  void Refresh() { SwitchTab(tabs_->GetSelectIndex()); }
  void BtnClaimAll();  // claims the gold of all completed missions of the selected tab
  void BtnClose();     // also updates the lobby's mission badge, and loads the friends' ranking again
  void OnReceiveEscape() override { BtnClose(); }
  void OnActive() override;  // subscribes to taps on the tabs

 private:
  void CheckNotifyClaim();    // updates the badges of the tabs and the button "claim all"
  std::string timeEndDaily_;  // when the daily missions change, in Vietnam's time: "07:00"
  Ref<RidioButtonController> tabs_;
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<Object> NotifyDaily_, NotifyLegacy_;  // the tabs' badges, for missions whose gold can be claimed
  Ref<Label> txtContentClaimAll_;           // a hint about the tab's missions, such as when new ones come
  Ref<PopupButton> GoClaimAll_;             // the button "claim all"
  FIELDS(PopupMission, PopupBase, tabs_, infiniteList_, NotifyDaily_, NotifyLegacy_, txtContentClaimAll_, GoClaimAll_,
         BtnClaimAll, BtnClose)
};

// Loads the player's missions and claims their gold. A child of the lobby's mission button.
class LobbyMission : public Singleton<LobbyMission> {
 public:
  enum MissionStatus {
    MISSION_STATUS_NONE,
    MISSION_STATUS_IN_PROGRESS,
    MISSION_STATUS_COMPLETED,  // the gold can be claimed
    MISSION_STATUS_BONUS_CLAIMED,
    MISSION_STATUS_EXPIRE
  };

  void LoadMissionRequest();  // requests the missions; the reply opens the popup
  void RequestNotify();       // requests the number of claimable missions, for the badge
  // These claim the gold of a mission, or of all completed missions of a tab, and show the result.
  void RequestClaim(int idMission) { Start(Claim(idMission)); }
  void RequestAllClaim(int tab) { Start(ClaimAll(tab)); }

  // Returns the missions to show: claimable ones first, finished ones last, and no expired ones.
  std::vector<Common::PlazioMissionInfo> MissionsToShow(int tab) const;
  int CountClaimable(int tab) const;  // the number of missions whose gold can be claimed
  void CheckNumberMissionComplete();  // updates the badge at the button

  void OnActive() override;  // subscribes to the reply with the missions

 private:
  void RcvLoadMission(const Common::LoadPlazioMissionResponse& reply);  // opens the popup with the missions
  // If the reply is lost or comes after the player has cancelled, the missions are loaded again.
  template <class Reply> PendingReply<Reply> SendClaimRequest(const Message& request);
  Routine Claim(int idMission);
  Routine ClaimAll(int tab);
  Routine ReloadPopupOrBadge();  // when the missions shown may be outdated
  const google::protobuf::RepeatedPtrField<Common::PlazioMissionInfo>& MissionsOf(int tab) const;
  // Updates a mission after a claim. If it has a next level, that replaces it. An empty `next` means that it has none.
  void Update(const Common::PlazioMissionInfo& claimed, const Common::PlazioMissionInfo& next, bool isClaimed);
  // Ends a claim: updates the popup and the player's balances, and shows the gold or an error.
  void Finish(bool isPaid, int64_t gold, const Common::UserCurrencyInfoReply& currency);

  Common::LoadPlazioMissionResponse data_;  // the missions in the popup, updated with each claim
  FIELDS(LobbyMission, Component)
};

std::string MoneyString2(int64_t value);  // a short number for progress texts: 999, 1K, 2M

}  // namespace plazio
