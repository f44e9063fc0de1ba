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
  Ref<Object> complete_;
  FIELDS(MissonDailyItem, InfiniteItemBehavior, icon_, ContentMisstion_, RewardMisson_, TxtProgressMission_,
         ProgressMission_, BtnClaim_, complete_, BtnClaim)
};

class PopupMission : public PopupBase {
 public:
  enum Tab { Daily, Legacy };
  void ShowPopupMission(const Common::LoadPlazioMissionResponse& missions);
  void SwitchTab(int tab);
  void Refresh() { SwitchTab(tabs_->GetSelectIndex()); }
  void BtnClaimAll();
  void BtnClose();  // also updates the number of claimable missions in the lobby
  void OnReceiveEscape() override { BtnClose(); }
  void OnActive() override;

 private:
  void CheckNotifyClaim();
  std::string timeEndDaily_;  // "07:00"
  Ref<RidioButtonController> tabs_;
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<Object> NotifyDaily_, NotifyLegacy_;
  Ref<Label> txtContentClaimAll_;
  Ref<PopupButton> GoClaimAll_;
  FIELDS(PopupMission, PopupBase, tabs_, infiniteList_, NotifyDaily_, NotifyLegacy_, txtContentClaimAll_, GoClaimAll_,
         BtnClaimAll, BtnClose)
};

class LobbyMission : public Singleton<LobbyMission> {  // a child of the lobby's mission button
 public:
  enum MissionStatus {
    MISSION_STATUS_NONE,
    MISSION_STATUS_IN_PROGRESS,
    MISSION_STATUS_COMPLETED,  // the gold can be claimed
    MISSION_STATUS_BONUS_CLAIMED,
    MISSION_STATUS_EXPIRE
  };

  void LoadMissionRequest();  // the reply opens the popup
  void RequestNotify();       // requests the number of claimable missions
  void RequestClaim(int idMission) { Start(Claim(idMission)); }
  void RequestAllClaim(int tab) { Start(ClaimAll(tab)); }

  std::vector<Common::PlazioMissionInfo> SortedMissions(int tab) const;  // claimable ones first, finished ones last
  int CountClaimable(int tab) const;
  void CheckNumberMissionComplete();  // updates the badge at the button

  void OnActive() override;

 private:
  void RcvLoadMission(const Common::LoadPlazioMissionResponse& reply);
  template <class Reply> PendingRequest<Reply> SendClaimRequest(const Message& request);
  Routine Claim(int idMission);
  Routine ClaimAll(int tab);
  Routine ReloadMissions();
  const google::protobuf::RepeatedPtrField<Common::PlazioMissionInfo>& MissionsOf(int tab) const;
  void Update(const Common::PlazioMissionInfo& claimed, const Common::PlazioMissionInfo& next, bool isClaimed);
  void Finish(bool isPaid, int64_t gold, const Common::UserCurrencyInfoReply& currency);

  Common::LoadPlazioMissionResponse data_;  // shown in the popup, and updated when gold is claimed
  FIELDS(LobbyMission, Component)
};

std::string MoneyString2(int64_t value);  // a short number for progress texts: 999, 1K, 2M

}  // namespace plazio
