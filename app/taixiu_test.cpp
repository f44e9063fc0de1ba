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
    app->ReachLobby("lobby");
    app->ReachChannels();
    portal.SetGold(Account(), 2'000'000'000);
    LobbySceneManager::Instance()->RequestCurrencyRefresh();
    app->Wait("his gold", [] { return MyInfo::Instance().GameMoney() > 1'000'000'000; });
  }
  int64_t Account() { return portal.server.sessions.begin()->second.account; }
  int64_t Number(const std::string& question) {
    auto row = portal.server.database.Query(question + " AND account = ?", Account());
    row.executeStep();
    return row.getColumn(0);
  }
  bool HasLine() { return portal.server.sessions.begin()->second.connectionId && Util::GetUser()->IsLogind(); }

  static PopupTaiXiu* Popup() { return PopupUtil::FindPopup<PopupTaiXiu>(); }
  static std::string Text(const char* name, const char* in = nullptr) {
    Object* place = in ? Popup()->object.FindDescendant(in) : &Popup()->object;
    Object* label = place->FindDescendant(name);
    return label->IsActive() ? label->Get<Label>()->text : "-";
  }
  void Tap(const char* name) { app->finger.Tap(*Popup()->object.FindDescendant(name)); }
  void Bet() {
    app->finger.Tap(*Popup()->object.FindDescendant("bettingListButton")->Children()[chance() % 6]);
    Tap(chance() % 2 ? "tai" : "xiu");
  }

  static std::string Words(int64_t round, int64_t onTai, int64_t onXiu, const std::string& ownTai,
                           const std::string& ownXiu, int64_t gold) {
    return "#" + ToCommaString(round) + ", Tai " + ToMoneyString(onTai) + " with his " + ownTai + ", Xiu " +
           ToMoneyString(onXiu) + " with his " + ownXiu + ", gold " + ToMoneyString(gold);
  }
  static std::string Shown() {
    return Text("lbGameNo") + ", Tai " + Text("lbAllBetting", "tai") + " with his " + Text("lbFinishBetting", "tai") +
           ", Xiu " + Text("lbAllBetting", "xiu") + " with his " + Text("lbFinishBetting", "xiu") + ", gold " +
           Text("lbMyMoney");
  }
  std::string Held() {
    std::optional<Overunder::CurrentBetListDetailRes> bets;
    auto end =
        Util::GetUser()->AddListener<Overunder::CurrentBetListDetailRes>([&](auto&, auto reply) { bets = reply; });
    Util::GetUser()->Send(Overunder::CurrentBetListDetailToS());
    app->Wait("the bets", [&] { return bets.has_value(); });
    end.end();
    std::map<int, int64_t> all;
    for (auto& bet : bets->betlist()) all[bet.bet_type()] += bet.bet_money();
    auto own = [&](Overunder::BettingType side) {
      const int64_t money = Number("SELECT COALESCE(SUM(money), 0) FROM taixiu_bets WHERE paid IS NULL AND side = " +
                                   std::to_string(side));
      return money ? ToMoneyString(money) : "-";
    };
    auto last = portal.server.database.Query("SELECT MAX(number) FROM taixiu_rounds WHERE version = 0");
    last.executeStep();
    return Words(last.getColumn(0).getInt64() + 1, all[Overunder::OVER], all[Overunder::UNDER], own(Overunder::OVER),
                 own(Overunder::UNDER), portal.server.accounts.Find(Account())->gold);
  }

  std::unique_ptr<AppDriver> app = StartApp();
  std::minstd_rand chance{7};
};

TEST_F(TaiXiuAppTest, ThePopupShowsTheBetsInThePortal) {
  const int rounds = IntFromEnvironment("PLAZIO_ROUNDS", 3);
  const int64_t before = portal.server.accounts.Find(Account())->gold;
  int looks = 0;
  for (double end = RealTime() + rounds * 40, nextLook = 0; RealTime() < end;) {
    app->RunFrame();
    if (PopupMessage* notice = AppDriver::TopMessage()) {
      app->finger.Tap(*notice->object.FindDescendant("btnOK"));
      app->RunFor(0.5);
    } else if (!Popup()) {
      if (HasLine() && !AppDriver::IsBusy() && app->IsShown("btnTaiXiuVer01")) app->Tap("btnTaiXiuVer01");
    } else if (!HasLine() || AppDriver::IsBusy()) {
      continue;
    } else if (const std::string left = Text("countDownTaiXiuLabel"); left == "1") {
      if (chance() % 20 == 0) Bet();
    } else if (chance() % 300 == 0) {
      Bet();
    } else if (chance() % 1500 == 0) {
      portal.Disconnect(Account());
    } else if (chance() % 1500 == 0) {
      Tap("close");
    } else if (left != "-" && RealTime() > nextLook) {
      nextLook = RealTime() + 5;
      isClockStopped = true;
      app->RunFor(0.5);
      if (Popup() && HasLine() && !AppDriver::TopMessage() && Text("countDownTaiXiuLabel") != "-") {
        const std::string held = Held();
        // Waits until the last messages have arrived.
        for (int frame = 0; frame < 180 && Shown() != held; ++frame) app->RunFrame();
        EXPECT_EQ(Shown(), held);
        ++looks;
      }
      isClockStopped = false;
    }
  }
  EXPECT_GT(looks, rounds);
  app->Wait("the end of the round", [&] { return !Number("SELECT COUNT(*) FROM taixiu_bets WHERE paid IS NULL"); });
  EXPECT_EQ(portal.server.accounts.Find(Account())->gold,
            before + Number("SELECT SUM(paid - money) FROM taixiu_bets WHERE TRUE") +
                Number("SELECT COALESCE(SUM(reward), 0) FROM taixiu_rewards WHERE TRUE"));
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

TEST_F(TaiXiuAppTest, ABetReducesTheBalanceEvenIfThePopupCloses) {
  app->Tap("btnTaiXiuVer01");
  app->Wait("time to bet", [] { return Popup() && std::atoi(Text("countDownTaiXiuLabel").c_str()) > 15; });
  Tap("close");
  // A slow connection: later messages wait for this one.
  portal.Fail({.kind = "late", .name = "GameHistoryRes", .seconds = 3});
  app->Tap("btnTaiXiuVer01");
  app->Wait("the popup", [] { return Popup(); });
  Bet();
  Tap("close");
  app->RunFor(5);
  const int64_t held = portal.server.accounts.Find(Account())->gold;
  EXPECT_LT(held, 2'000'000'000);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), held);
}

}  // namespace
}  // namespace plazio
