// Rewards for playing often: missions, the login bonus of seven days, and the VIP level.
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

enum RequirementType {
  WinGames = 1,
  PlayGames = 2,
  ExchangeGold = 3,
  WatchVideos = 4,
  SendGifts = 13,
  MakeFriends = 15,
  WinWithThreeOfSpades = 25,
  WinFirstPlace = 27
};

struct TestMission {
  int id;
  RequirementType requirement;
  int64_t progress, requiredProgress;
  LobbyMission::MissionStatus status;
  int64_t gold;
  bool isLongTerm = false, isMaxLevel = false;
};

PlazioMissionInfo ToMissionInfo(const TestMission& data) {
  constexpr int dailyType = 1, longTermType = 2;
  PlazioMissionInfo mission;
  mission.set_id(data.id);
  mission.set_type(data.isLongTerm ? longTermType : dailyType);
  mission.set_requirement_type(data.requirement);
  mission.set_requirement_value(data.requiredProgress);
  mission.set_progress(data.progress);
  mission.set_status(data.status);
  mission.set_reward_gold(data.gold);
  mission.set_order(data.id);
  mission.set_is_max_level(data.isMaxLevel);
  return mission;
}

constexpr int winGamesId = 3, watchVideosId = 4;  // the daily missions whose gold can be claimed

Common::LoadPlazioMissionResponse MakeMissions() {
  Common::LoadPlazioMissionResponse missions;
  // The columns are: id, requirement, progress, required progress, status, gold.
  for (auto& mission : std::vector<TestMission>{
           {1, SendGifts, 1, 1, MISSION_STATUS_BONUS_CLAIMED, 10'000},
           {2, WinFirstPlace, 1, 3, MISSION_STATUS_IN_PROGRESS, 80'000},
           {winGamesId, WinGames, 5, 5, MISSION_STATUS_COMPLETED, 50'000},
           {watchVideosId, WatchVideos, 2, 2, MISSION_STATUS_COMPLETED, 20'000},
           {5, ExchangeGold, 350'000, 1'000'000, MISSION_STATUS_IN_PROGRESS, 100'000},
           {6, PlayGames, 0, 5, MISSION_STATUS_EXPIRE, 1},
       }) {
    *missions.add_missiondaily() = ToMissionInfo(mission);
  }
  for (auto& mission : std::vector<TestMission>{
           {9, MakeFriends, 20, 20, MISSION_STATUS_COMPLETED, 200'000, /*isLongTerm=*/true},
           {10, WinWithThreeOfSpades, 1000, 1000, MISSION_STATUS_BONUS_CLAIMED, 999'999'000, /*isLongTerm=*/true,
            /*isMaxLevel=*/true},
       }) {
    *missions.add_missionlegacy() = ToMissionInfo(mission);
  }
  missions.set_time_daily_quest_reset(0);  // midnight UTC, which is 7:00 in Vietnam
  return missions;
}

struct MissionsPopupTest {  // the constructor opens the popup
  ScriptedLobbyServer lobby;
  explicit MissionsPopupTest(SceneTest& test) : lobby(test) {
    lobby.OpenLobbyInChannel();
    test.Show("<ReconnectManager/>");  // used by WaitUntilReconnected() after a claim
    LobbyMission::Instance()->LoadMissionRequest();
    lobby.ExpectNextMessage<Common::LoadPlazioMissionRequest>();
    lobby.Reply(MakeMissions());
    test.stage.RunFor(popupTime);
  }
  std::vector<std::string> ProgressTexts() {
    std::vector<std::string> rows;
    PopupUtil::FindPopup<PopupMission>()->object.ForEachInTree<MissonDailyItem>(
        [&](MissonDailyItem& row) {
          if (row.IsActive()) rows.push_back(row.object.FindDescendant("TxtProgressMission")->Get<Label>()->text);
        },
        /*includeInactive=*/false);
    return rows;
  }
};

TEST_SCENE(ClaimableMissionsComeFirst) {
  MissionsPopupTest popup(*this);
  EXPECT_EQ(popup.ProgressTexts(), (std::vector<std::string>{"5/5", "2/2", "1/3", "350K/1M", "1/1"}))
      << "the order is wrong, or the expired mission is in the list";
}

TEST_SCENE(TheMissionsPopupNamesTheTimeOfNewMissions) {
  MissionsPopupTest popup(*this);
  EXPECT_EQ(stage.Find("txtContentClaimAll").Get<Label>()->text,
            Format(Translate("@Mission_ContentClaimAll"), "07:00"));
}

TEST_SCENE(AClaimShowsTheGoldThatWasPaid) {
  MissionsPopupTest popupTest(*this);
  ScriptedLobbyServer& lobby = popupTest.lobby;
  auto& missions = *LobbyMission::Instance();
  missions.RequestClaim(winGamesId);
  EXPECT_EQ(lobby.ExpectNextMessage<Common::ClaimPlazioMissionBonusRequest>().id(), winGamesId);
  Common::ClaimPlazioMissionBonusResponse claimed;
  *claimed.mutable_claimed_mission() = MakeMissions().missiondaily(winGamesId - 1);  // the ids count from 1
  claimed.mutable_claimed_mission()->set_status(MISSION_STATUS_BONUS_CLAIMED);
  claimed.mutable_currency_info()->mutable_user_currency_info()->set_game_money(77);
  lobby.Reply(claimed);
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@Mission_ContentPopupReciverGold"), "50,000"));
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 77);
  EXPECT_EQ(missions.CountClaimable(PopupMission::Daily), 1) << "the claimed mission still counts as claimable";

  claimed.clear_claimed_mission();  // a reply may contain only the gold
  claimed.set_received_gold(20'000);
  missions.RequestClaim(watchVideosId);
  lobby.ExpectNextMessage<Common::ClaimPlazioMissionBonusRequest>();
  lobby.Reply(claimed);
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@Mission_ContentPopupReciverGold"), "20,000"));
}

TEST_SCENE(ARefusedClaimPaysNothing) {
  MissionsPopupTest popupTest(*this);
  ScriptedLobbyServer& lobby = popupTest.lobby;
  const int64_t oldGold = MyInfo::Instance().GameMoney();
  LobbyMission::Instance()->RequestAllClaim(PopupMission::LongTerm);
  EXPECT_EQ(lobby.ExpectNextMessage<Common::ClaimMultiPlazioMissionBonusRequest>().ids_size(), 1)
      << "the client did not claim exactly the completed missions";
  Common::ClaimMultiPlazioMissionBonusResponse refused;
  refused.add_result(Common::RET_ALREADY_CLAIMED);
  *refused.add_claimed_missions() = MakeMissions().missionlegacy(0);
  lobby.Reply(refused);
  EXPECT_EQ(CloseAlert(finger), Translate("@Lobby_CommonErrorMessage")) << "a refused claim looks paid";
  EXPECT_EQ(MyInfo::Instance().GameMoney(), oldGold) << "a reply without a balance changed the player's gold";
  lobby.ExpectNextMessage<Common::LoadPlazioMissionRequest>();  // because the missions in the popup may be outdated
}

TEST_SCENE(ClaimedGoldCountsEvenIfThePlayerCancelsTheWait) {
  MissionsPopupTest popupTest(*this);
  ScriptedLobbyServer& lobby = popupTest.lobby;
  LobbyMission::Instance()->RequestClaim(winGamesId);
  lobby.ExpectNextMessage<Common::ClaimPlazioMissionBonusRequest>();
  CancelBusyOverlay(*this);
  stage.Step();
  EXPECT_FALSE(IsBusy()) << "the busy overlay stayed after the player cancelled";
  Common::ClaimPlazioMissionBonusResponse claimed;
  claimed.set_received_gold(50'000);
  claimed.mutable_currency_info()->mutable_user_currency_info()->set_game_money(88);
  lobby.Reply(claimed);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 88) << "the late reply did not update the player's gold";
  lobby.ExpectNextMessage<Common::LoadPlazioMissionRequest>();  // because the popup still shows the old status
}

TEST(MissionProgress, IsShownInThousandsOrMillions) {
  EXPECT_EQ(MoneyString2(999), "999");
  EXPECT_EQ(MoneyString2(1500), "1K");
  EXPECT_EQ(MoneyString2(-2'500'000), "-2M");
  EXPECT_EQ(MoneyString2(2'345'678'000'000), "2,345,678M");
}

Common::EventLoginBonusNoti MakeLoginBonus() {
  Common::EventLoginBonusNoti noti;
  noti.set_to_date("2019-05-20 23:59:59.0");
  // The popup must ignore the eighth reward.
  for (int gold : {10'000, 20'000, 30'000, 50'000, 80'000, 120'000, 500'000, 1}) noti.add_rewards(gold);
  noti.set_last_login_day(3);  // today
  return noti;
}

struct LoginBonusTest {
  ScriptedLobbyServer lobby;
  explicit LoginBonusTest(SceneTest& test) : lobby(test) { lobby.OpenLobbyInChannel(); }
  void SendBonus() {
    Common::EventLoginBonusNoti bonus = MakeLoginBonus();
    bonus.set_show_popup(true);
    lobby.Push(bonus);
  }
};

TEST_SCENE(TheLoginBonusOpensOnceIfShowPopupIsSet) {
  LoginBonusTest test(*this);
  test.lobby.Push(MakeLoginBonus());  // without show_popup
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSevenDayBonus>());
  for (int i = 0; i < 2; ++i) test.SendBonus();
  EXPECT_TRUE(PopupUtil::FindPopup<PopupSevenDayBonus>());
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 1) << "the second message opened a second popup";
}

TEST_SCENE(TheLoginBonusChecksOffTheReceivedDays) {
  LoginBonusTest test(*this);
  test.SendBonus();
  auto* popup = PopupUtil::FindPopup<PopupSevenDayBonus>();
  ASSERT_TRUE(popup);
  auto countReceivedDays = [&] {
    int count = 0;
    popup->object.ForEachInTree<PopupSevenDayItem>(
        [&](PopupSevenDayItem& day) { count += day.object.FindDescendant("CheckSprite")->IsActive(); });
    return count;
  };
  EXPECT_EQ(countReceivedDays(), 2) << "not exactly the days before today are checked off";
  RunUntil("today's gold is checked off after its animation", [&] { return countReceivedDays() == 3; });
}

TEST_SCENE(TheLoginBonusWaitsForTheLobby) {
  LoginBonusTest test(*this);
  const auto buildScene = std::exchange(stage.buildScene, [](const std::string&, Object&) {});  // an empty scene
  stage.LoadScene("a table");
  stage.Step();
  test.SendBonus();
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSevenDayBonus>());
  stage.buildScene = buildScene;
  test.lobby.OpenLobbyInChannel();
  EXPECT_TRUE(PopupUtil::FindPopup<PopupSevenDayBonus>()) << "the popup did not open back in the lobby";
  PressBackKey(*this);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSevenDayBonus>()) << "the lobby received the back key before the popup";
}

TEST_SCENE(TheVipPanelOpensOnceForTwoReplies) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  for (int i = 0; i < 2; ++i) lobby.Push(Common::UserVipInfoReply());
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 1);
}

std::string TextOf(const char* name) { return Stage::current->Find(name)->Get<Label>()->text; }

TEST_SCENE(TheVipPanelShowsTheProgressInPercent) {
  Common::UserVipInfoReply info;
  info.set_curent_vip_point(3'000);
  info.set_remain_vip_point(2'000);
  auto& popup = *PopupUtil::ShowPopup<PopupVipInfo>();
  popup.UpdatePopupVIPInfo(info);
  EXPECT_EQ(TextOf("TxtProcess"), "60%");
  popup.UpdatePopupVIPInfo({});
  EXPECT_EQ(TextOf("TxtProcess"), "0%") << "an empty record has progress";
}

TEST_SCENE(TheVipPanelShowsWhenTheLevelEnds) {
  Common::UserVipInfoReply info;
  info.set_remain_month(1);
  info.set_remain_day(12);
  PopupUtil::ShowPopup<PopupVipInfo>()->UpdatePopupVIPInfo(info);
  EXPECT_EQ(TextOf("TxtTimeVIP"),
            Format(Translate("@Vip_TimeExpire"), "1 " + Translate("@Vip_Month") + " 12 " + Translate("@Vip_Day")));
}

TEST_SCENE(TheVipPanelShowsTheLoginBonus) {
  Common::UserVipInfoReply info;
  constexpr int64_t loginBonus = 50'000;  // always the second benefit
  for (int64_t value : {int64_t(100'000), loginBonus, int64_t(20'000), int64_t(5'000'000), int64_t(1)}) {
    info.add_vipeventlevel()->set_benefit_value(value);
  }
  PopupUtil::ShowPopup<PopupVipInfo>()->UpdatePopupVIPInfo(info);
  EXPECT_EQ(stage.Find("loginBonus").FindDescendant("value")->Get<Label>()->text, ToMoneyString(loginBonus));
}

TEST_SCENE(TheHighestVipLevelHasNoNextOne) {
  Common::UserVipInfoReply info;
  auto& popup = *PopupUtil::ShowPopup<PopupVipInfo>();
  constexpr int highestLevel = 3;
  for (auto [level, hasNext] : {std::pair{highestLevel - 1, true}, {highestLevel, false}}) {
    info.set_curent_vip_level(level);
    popup.UpdatePopupVIPInfo(info);
    EXPECT_EQ(stage.Find("ArowNextVip").IsActive(), hasNext) << level;
  }
}

TEST_SCENE(TheBackKeyReturnsFromTheVipTutorialToThePanel) {
  auto& popup = *PopupUtil::ShowPopup<PopupVipInfo>();
  popup.BtnHelp();
  EXPECT_FALSE(popup.IsActive());
  PopupUtil::FindPopup<PopupVipTutorial>()->OnReceiveEscape();
  EXPECT_TRUE(popup.IsActive());
}

}  // namespace
}  // namespace plazio
