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
  void BtnClaim();

 private:
  int idMission_ = 0;
  Ref<Sprite> icon_;
  Ref<Label> ContentMisstion_, RewardMisson_, TxtProgressMission_;
  Ref<Gauge> ProgressMission_;
  Ref<PopupButton> BtnClaim_;
  Ref<Object> complete_;  // visible if the mission is finished
  FIELDS(MissonDailyItem, InfiniteItemBehavior, icon_, ContentMisstion_, RewardMisson_, TxtProgressMission_,
         ProgressMission_, BtnClaim_, complete_, BtnClaim)
};

// The list of missions, with a tab for the daily ones and a tab for the long-term ones.
class PopupMission : public PopupBase {
 public:
  enum Tab { Daily, LongTerm };
  // Shows LobbyMission's daily missions in the popup, which is already open. `missions` is only used for the time
  // at which the daily missions change.
  void ShowPopupMission(const Common::LoadPlazioMissionResponse& missions);
  void SwitchTab(int tab);                                // shows the tab's missions, but does not select its button
  void Refresh() { SwitchTab(tabs_->GetSelectIndex()); }  // sends no request
  void BtnClaimAll();                                     // only for the selected tab
  void BtnClose();  // also updates the lobby's mission badge and loads the friends' ranking again
  void OnReceiveEscape() override { BtnClose(); }
  void OnActive() override;

 private:
  void CheckNotifyClaim();    // updates the badges of the tabs and the button "claim all"
  std::string timeEndDaily_;  // when the daily missions change, in Vietnam's time, such as "07:00"
  Ref<RidioButtonController> tabs_;
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<Object> NotifyDaily_, NotifyLegacy_;  // the tabs' badges, for missions whose gold can be claimed
  Ref<Label> txtContentClaimAll_;           // a hint about the tab's missions, such as when new ones come
  Ref<PopupButton> GoClaimAll_;
  FIELDS(PopupMission, PopupBase, tabs_, infiniteList_, NotifyDaily_, NotifyLegacy_, txtContentClaimAll_, GoClaimAll_,
         BtnClaimAll, BtnClose)
};

// Loads the player's missions and claims their gold.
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
  void RequestClaim(int idMission) { Start(Claim(idMission)); }
  void RequestAllClaim(int tab) { Start(ClaimAll(tab)); }

  // Returns the missions that the list shows: claimable ones first, claimed ones and those at their highest level last.
  std::vector<Common::PlazioMissionInfo> MissionsToShow(int tab) const;
  int CountClaimable(int tab) const;  // how many missions ClaimAll() would claim; 0 until the missions are loaded
  void CheckNumberMissionComplete();  // updates the lobby's badge from the loaded missions

  void OnActive() override;

 private:
  void OpenMissionsPopup(const Common::LoadPlazioMissionResponse& reply);
  // If the reply is lost or comes after the player cancelled the wait, the missions are loaded again.
  template <class Reply> PendingReply<Reply> SendClaimRequest(const Message& request);
  Routine Claim(int idMission);
  Routine ClaimAll(int tab);
  Routine ReloadMissions();  // if the popup is closed, requests only the number for the badge
  const google::protobuf::RepeatedPtrField<Common::PlazioMissionInfo>& MissionsOf(int tab) const;
  // Updates a mission after a claim. `next` is the mission's next level, which has the same id, or empty if there is
  // none. `isClaimed` is false if the server refused the claim.
  void Update(const Common::PlazioMissionInfo& claimed, const Common::PlazioMissionInfo& next, bool isClaimed);
  // Ends a claim: updates the popup and the player's balances, and shows the gold or an error.
  void Finish(bool isClaimed, int64_t gold, const Common::UserCurrencyInfoReply& currency);

  Common::LoadPlazioMissionResponse data_;  // the missions in the popup, updated with each claim
  FIELDS(LobbyMission, Component)
};

std::string MoneyString2(int64_t value);  // a short number for progress texts, such as 999, 1K or 2M

}  // namespace plazio
