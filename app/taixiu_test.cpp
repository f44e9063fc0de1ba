// A player of the dice game bets at any moment, up to the last one, loses the connection and closes the popup. The
// popup shows what the portal has, and every bet is booked once. PLAZIO_ROUNDS sets the number of rounds.
#include <gtest/gtest.h>

#include <random>

#include "app/portal_testing.h"
#include "core/money.h"
#include "games/taixiu/popup.h"
#include "lobby/lobby_scene.h"

namespace plazio {
namespace {

struct TaiXiuAppTest : testing::Test, AppWithPortal {
  TaiXiuAppTest() {
    app->SignInAsGuest("Minh Anh");
    app->WaitForLobby("lobby");
    app->ReachChannels();
    portal.SetGold(AccountId(), 2'000'000'000);
    LobbySceneManager::Instance()->RequestCurrencyRefresh();
    app->RunUntil("his gold", [] { return MyInfo::Instance().GameMoney() > 1'000'000'000; });
  }
  int64_t AccountId() { return portal.server.sessions.begin()->second.account; }
  int64_t QueryOwnNumber(const std::string& question) {
    auto row = portal.server.database.Query(question + " AND account = ?", AccountId());
    row.executeStep();
    return row.getColumn(0);
  }
  bool IsConnected() { return portal.server.sessions.begin()->second.connectionId && Util::GetUser()->IsLogind(); }

  static PopupTaiXiu* Popup() { return PopupUtil::FindPopup<PopupTaiXiu>(); }
  static std::string Text(const char* name, const char* in = nullptr) {
    Object* place = in ? Popup()->object.FindDescendant(in) : &Popup()->object;
    Object* label = place->FindDescendant(name);
    return label->IsActive() ? label->Get<Label>()->text : "-";
  }
  void Tap(const char* name) { app->finger.Tap(*Popup()->object.FindDescendant(name)); }
  void PlaceRandomBet() {
    app->finger.Tap(*Popup()->object.FindDescendant("bettingListButton")->Children()[randomEngine() % 6]);
    Tap(randomEngine() % 2 ? "tai" : "xiu");
  }

  static std::string SnapshotText(int64_t round, int64_t onTai, int64_t onXiu, const std::string& ownTai,
                                  const std::string& ownXiu, int64_t gold) {
    return "#" + ToCommaString(round) + ", Tai " + ToMoneyString(onTai) + " with his " + ownTai + ", Xiu " +
           ToMoneyString(onXiu) + " with his " + ownXiu + ", gold " + ToMoneyString(gold);
  }
  static std::string ClientSnapshot() {
    return Text("lbGameNo") + ", Tai " + Text("lbAllBetting", "tai") + " with his " + Text("lbFinishBetting", "tai") +
           ", Xiu " + Text("lbAllBetting", "xiu") + " with his " + Text("lbFinishBetting", "xiu") + ", gold " +
           Text("lbMyMoney");
  }
  std::string ServerSnapshot() {
    std::optional<Overunder::CurrentBetListDetailRes> bets;
    auto end =
        Util::GetUser()->AddListener<Overunder::CurrentBetListDetailRes>([&](auto&, auto reply) { bets = reply; });
    Util::GetUser()->Send(Overunder::CurrentBetListDetailToS());
    app->RunUntil("the bets", [&] { return bets.has_value(); });
    end.end();
    std::map<int, int64_t> all;
    for (auto& bet : bets->betlist()) all[bet.bet_type()] += bet.bet_money();
    auto own = [&](Overunder::BettingType side) {
      const int64_t money = QueryOwnNumber(
          "SELECT COALESCE(SUM(money), 0) FROM taixiu_bets WHERE paid IS NULL AND side = " + std::to_string(side));
      return money ? ToMoneyString(money) : "-";
    };
    auto last = portal.server.database.Query("SELECT MAX(number) FROM taixiu_rounds WHERE version = 0");
    last.executeStep();
    return SnapshotText(last.getColumn(0).getInt64() + 1, all[Overunder::OVER], all[Overunder::UNDER],
                        own(Overunder::OVER), own(Overunder::UNDER), portal.server.accounts.Find(AccountId())->gold);
  }

  std::unique_ptr<AppDriver> app = StartApp();
  std::minstd_rand randomEngine{7};
};

TEST_F(TaiXiuAppTest, ThePopupShowsTheBetsInThePortal) {
  const int rounds = IntFromEnvironment("PLAZIO_ROUNDS", 3);
  const int64_t before = portal.server.accounts.Find(AccountId())->gold;
  int looks = 0;
  for (double end = RealTime() + rounds * 40, nextLook = 0; RealTime() < end;) {
    app->RunFrame();
    if (PopupMessage* notice = AppDriver::TopMessage()) {
      app->finger.Tap(*notice->object.FindDescendant("btnOK"));
      app->RunFor(0.5);
    } else if (!Popup()) {
      if (IsConnected() && !AppDriver::IsBusy() && app->IsShown("btnTaiXiuVer01")) app->Tap("btnTaiXiuVer01");
    } else if (!IsConnected() || AppDriver::IsBusy()) {
      continue;
    } else if (const std::string left = Text("countDownTaiXiuLabel"); left == "1") {
      if (randomEngine() % 20 == 0) PlaceRandomBet();
    } else if (randomEngine() % 300 == 0) {
      PlaceRandomBet();
    } else if (randomEngine() % 1500 == 0) {
      portal.Disconnect(AccountId());
    } else if (randomEngine() % 1500 == 0) {
      Tap("close");
    } else if (left != "-" && RealTime() > nextLook) {
      nextLook = RealTime() + 5;
      isPortalTimeStopped = true;
      app->RunFor(0.5);
      if (Popup() && IsConnected() && !AppDriver::TopMessage() && Text("countDownTaiXiuLabel") != "-") {
        const std::string held = ServerSnapshot();
        // Waits until the last messages have arrived.
        for (int frame = 0; frame < 180 && ClientSnapshot() != held; ++frame) app->RunFrame();
        EXPECT_EQ(ClientSnapshot(), held);
        ++looks;
      }
      isPortalTimeStopped = false;
    }
  }
  EXPECT_GT(looks, rounds);
  app->RunUntil("the end of the round",
                [&] { return !QueryOwnNumber("SELECT COUNT(*) FROM taixiu_bets WHERE paid IS NULL"); });
  EXPECT_EQ(portal.server.accounts.Find(AccountId())->gold,
            before + QueryOwnNumber("SELECT SUM(paid - money) FROM taixiu_bets WHERE TRUE") +
                QueryOwnNumber("SELECT COALESCE(SUM(reward), 0) FROM taixiu_rewards WHERE TRUE"));
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

TEST_F(TaiXiuAppTest, ABetReducesTheBalanceEvenIfThePopupCloses) {
  app->Tap("btnTaiXiuVer01");
  app->RunUntil("time to bet", [] { return Popup() && std::atoi(Text("countDownTaiXiuLabel").c_str()) > 15; });
  Tap("close");
  // A slow connection: later messages wait for this one.
  portal.InjectFault({.kind = "late", .name = "GameHistoryRes", .seconds = 3});
  app->Tap("btnTaiXiuVer01");
  app->RunUntil("the bets", [] { return Popup() && !AppDriver::IsBusy(); });
  PlaceRandomBet();
  Tap("close");
  app->RunFor(5);
  const int64_t held = portal.server.accounts.Find(AccountId())->gold;
  EXPECT_LT(held, 2'000'000'000);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), held);
}

}  // namespace
}  // namespace plazio
