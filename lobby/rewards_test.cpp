// Rewards for playing often: missions, the login bonus of seven days, and the VIP level.
#include <SDL_keycode.h>

#include "core/money.h"
#include "core/popup_util.h"
#include "lobby/missions.h"
#include "lobby/seven_days.h"
#include "lobby/testing.h"
#include "lobby/vip.h"

namespace plazio {
namespace {

using Common::PlazioMissionInfo;
using enum LobbyMission::MissionStatus;

PlazioMissionInfo MakeMission(int id, int type, int requirementType, int64_t requiredValue, int64_t progress,
                              LobbyMission::MissionStatus status, int64_t rewardGold, bool isMaxLevel = false) {
  PlazioMissionInfo mission;
  mission.set_id(id);
  mission.set_type(type);
  mission.set_requirement_type(requirementType);
  mission.set_requirement_value(requiredValue);
  mission.set_progress(progress);
  mission.set_status(status);
  mission.set_reward_gold(rewardGold);
  mission.set_order(id);
  mission.set_is_max_level(isMaxLevel);
  return mission;
}

Common::LoadPlazioMissionResponse MakeMissions() {
  Common::LoadPlazioMissionResponse missions;
  for (auto& mission : {MakeMission(1, 1, 13, 1, 1, MISSION_STATUS_BONUS_CLAIMED, 10'000),
                        MakeMission(2, 1, 27, 3, 1, MISSION_STATUS_IN_PROGRESS, 80'000),
                        MakeMission(3, 1, 1, 5, 5, MISSION_STATUS_COMPLETED, 50'000),
                        MakeMission(4, 1, 4, 2, 2, MISSION_STATUS_COMPLETED, 20'000),
                        MakeMission(5, 1, 3, 1'000'000, 350'000, MISSION_STATUS_IN_PROGRESS, 100'000),
                        MakeMission(6, 1, 2, 5, 0, MISSION_STATUS_EXPIRE, 1)}) {
    *missions.add_missiondaily() = mission;
  }
  *missions.add_missionlegacy() = MakeMission(9, 2, 15, 20, 20, MISSION_STATUS_COMPLETED, 200'000);
  *missions.add_missionlegacy() = MakeMission(10, 2, 25, 1'000, 1'000, MISSION_STATUS_COMPLETED, 999'999'000, true);
  missions.set_time_daily_quest_reset(0);
  return missions;
}

struct MissionsPopupTest {  // the constructor opens the popup
  ScriptedLobbyServer lobby;
  explicit MissionsPopupTest(SceneTest& test) : lobby(test) {
    lobby.ReturnFromTable({});
    if (!LobbyMission::HasInstance()) test.Show("<LobbyMission/>");
    test.Show("<ReconnectManager/>");
    LobbyMission::Instance()->LoadMissionRequest();
    lobby.ExpectMessage<Common::LoadPlazioMissionRequest>();
    lobby.Reply(MakeMissions());
    test.stage.Advance(0.3s);
  }
  std::vector<std::string> ProgressTexts() {
    std::vector<std::string> rows;
    PopupUtil::FindPopup<PopupMission>()->object.ForEachInTree<MissonDailyItem>(
        [&](MissonDailyItem& row) {
          if (row.IsActive()) rows.push_back(row.object.FindDescendant("TxtProgressMission")->Get<Label>()->text);
        },
        false);
    return rows;
  }
};

TEST_SCENE(ClaimableMissionsComeFirst) {
  MissionsPopupTest popup(*this);
  EXPECT_EQ(popup.ProgressTexts(), (std::vector<std::string>{"5/5", "2/2", "1/3", "350K/1M", "1/1"}));
  EXPECT_EQ(stage.Find("txtContentClaimAll").Get<Label>()->text,
            Format(Translate("@Mission_ContentClaimAll"), "07:00"));
}

TEST_SCENE(AClaimShowsTheGoldThatWasReallyPaid) {
  MissionsPopupTest popupTest(*this);
  ScriptedLobbyServer& lobby = popupTest.lobby;
  auto& missions = *LobbyMission::Instance();
  missions.RequestClaim(3);
  EXPECT_EQ(lobby.ExpectMessage<Common::ClaimPlazioMissionBonusRequest>().id(), 3);
  Common::ClaimPlazioMissionBonusResponse claimed;
  *claimed.mutable_claimed_mission() = MakeMission(3, 1, 1, 5, 5, MISSION_STATUS_BONUS_CLAIMED, 50'000);
  claimed.mutable_currency_info()->mutable_user_currency_info()->set_game_money(77);
  lobby.Reply(claimed);
  EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate("@Mission_ContentPopupReciverGold"), "50,000"));
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 77);
  EXPECT_EQ(missions.CountClaimable(PopupMission::Daily), 1);
  claimed.clear_claimed_mission();
  claimed.set_received_gold(20'000);
  missions.RequestClaim(4);
  lobby.ExpectMessage<Common::ClaimPlazioMissionBonusRequest>();
  lobby.Reply(claimed);
  EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate("@Mission_ContentPopupReciverGold"), "20,000"));

  missions.RequestAllClaim(PopupMission::Legacy);
  EXPECT_EQ(lobby.ExpectMessage<Common::ClaimMultiPlazioMissionBonusRequest>().ids_size(), 2);
  Common::ClaimMultiPlazioMissionBonusResponse refused;
  refused.add_result(Common::RET_ALREADY_CLAIMED);
  *refused.add_claimed_missions() = MakeMissions().missionlegacy(0);
  lobby.Reply(refused);
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@Lobby_CommonErrorMessage")) << "nothing was paid";
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 77) << "a reply without a balance changes nothing";
  lobby.ExpectMessage<Common::LoadPlazioMissionRequest>();  // because the missions in the popup may be outdated
  lobby.Reply(MakeMissions());

  missions.RequestClaim(3);
  lobby.ExpectMessage<Common::ClaimPlazioMissionBonusRequest>();
  TapBusyOverlayCancelButton(*this);
  stage.Step();
  EXPECT_FALSE(Indicator::Instance()->object.FindDescendant("shade")->Get<TouchArea>()->enabled)
      << "the busy overlay must be hidden after the player has cancelled";
  claimed.mutable_currency_info()->mutable_user_currency_info()->set_game_money(88);
  lobby.Reply(claimed);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 88) << "the gold counts although the player cancelled the wait";
  lobby.ExpectMessage<Common::LoadPlazioMissionRequest>();
}

TEST(MissionProgress, IsShownInThousandsOrMillions) {
  EXPECT_EQ(MoneyString2(999), "999");
  EXPECT_EQ(MoneyString2(1500), "1K");
  EXPECT_EQ(MoneyString2(-2'500'000), "-2M");
  EXPECT_EQ(MoneyString2(2'345'678'000'000), "2,345,678M");
}

TEST_SCENE(TheSevenDayBonusWaitsForTheLobby) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  if (!Stage::current->SceneRoot().GetInTree<LobbySevenDayBonus>()) Show("<LobbySevenDayBonus/>");
  Common::EventLoginBonusNoti noti;
  noti.set_to_date("2019-05-20 23:59:59.0");
  for (int gold : {10'000, 20'000, 30'000, 50'000, 80'000, 120'000, 500'000, 1}) noti.add_rewards(gold);
  noti.set_last_login_day(3);
  lobby.Push(noti);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSevenDayBonus>());
  noti.set_show_popup(true);
  lobby.Push(noti);
  auto* popup = PopupUtil::FindPopup<PopupSevenDayBonus>();
  ASSERT_TRUE(popup);
  auto countChecks = [&] {
    int count = 0;
    popup->object.ForEachInTree<PopupSevenDayItem>(
        [&](PopupSevenDayItem& day) { count += day.object.FindDescendant("CheckSprite")->IsActive(); });
    return count;
  };
  EXPECT_EQ(countChecks(), 2);
  lobby.Push(noti);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 1) << "a second message must not open a second popup";
  ExpectSoon("today's gold is checked off after its animation", [&] { return countChecks() == 3; });

  const auto buildScene = std::exchange(stage.buildScene, [](const std::string&, Object&) {});
  stage.LoadScene("a table");
  stage.Step();
  lobby.Push(noti);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSevenDayBonus>());
  stage.buildScene = buildScene;
  lobby.ReturnFromTable({});
  EXPECT_TRUE(PopupUtil::FindPopup<PopupSevenDayBonus>()) << "the popup waits until the player is in the lobby";
  input.KeyDown(SDLK_ESCAPE);
  stage.Step();
  input.KeyUp(SDLK_ESCAPE);
  stage.Step();
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSevenDayBonus>()) << "the back key closes this popup";
}

TEST_SCENE(TheVipPanelOpensOnceForTwoReplies) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  Show("<VipRequests/>");
  for (int i = 0; i < 2; ++i) lobby.Push(Common::UserVipInfoReply());
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 1);
}

TEST_SCENE(TheVipPanelShowsProgressAndBenefits) {
  Common::UserVipInfoReply info;
  info.set_curent_vip_level(1);
  info.set_curent_vip_point(3'000);
  info.set_remain_vip_point(2'000);
  info.set_remain_month(1);
  info.set_remain_day(12);
  for (int64_t value : {100'000, 50'000, 20'000, 5'000'000, 1}) info.add_vipeventlevel()->set_benefit_value(value);
  auto& popup = *PopupUtil::ShowPopup<PopupVipInfo>();
  popup.UpdatePopupVIPInfo(info);
  auto text = [&](const char* name) { return stage.Find(name).Get<Label>()->text; };
  EXPECT_EQ(text("TxtProcess"), "60%");
  EXPECT_EQ(stage.Find("loginBonus").FindDescendant("value")->Get<Label>()->text, ToMoneyString(50'000));
  EXPECT_EQ(text("TxtTimeVIP"),
            Format(Translate("@Vip_TimeExpire"), "1 " + Translate("@Vip_Month") + " 12 " + Translate("@Vip_Day")));
  popup.UpdatePopupVIPInfo({});
  EXPECT_EQ(text("TxtProcess"), "0%") << "an empty record counts as no progress";
  info.set_curent_vip_level(3);
  popup.UpdatePopupVIPInfo(info);
  EXPECT_FALSE(stage.Find("ArowNextVip").IsActive());
  info.set_curent_vip_level(1);
  popup.UpdatePopupVIPInfo(info);
  popup.BtnHelp();
  EXPECT_FALSE(popup.IsActive());
  PopupUtil::FindPopup<PopupVipTutorial>()->OnReceiveEscape();
  EXPECT_TRUE(popup.IsActive()) << "the back key returns to the panel, as the arrow does";
}

}  // namespace
}  // namespace plazio
