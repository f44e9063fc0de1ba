// A player of Tai xiu, the dice game, bets at any moment, loses the connection and closes the popup. The popup shows
// the portal's state, and each bet is charged once. PLAZIO_ROUNDS sets the number of rounds.
#include <gtest/gtest.h>

#include <random>

#include "app/portal_testing.h"
#include "core/money.h"
#include "games/taixiu/popup.h"
#include "lobby/lobby_scene.h"

namespace plazio {
namespace {

// The player is in the list of channels, which has the button for Tai xiu.
struct TaiXiuAppTest : testing::Test, OnePlayerWithPortal {
  TaiXiuAppTest() {
    SignInAsNewPlayer(GameType::Tienlen);
    app->OpenChannelList();
    portal.SetGoldSilently(OwnAccount(), initialGold);  // enough for all bets of a test
    LobbySceneManager::Instance()->RefreshBalances();
    app->RunUntil("the player's new gold", [] { return MyInfo::Instance().GameMoney() == initialGold; });
  }
  int64_t OwnAccount() { return PlayerSession().account; }
  // Returns one number from the player's rows. `condition` is SQL, as in "paid IS NULL".
  int64_t QueryOwnRows(const std::string& expression, const std::string& table, const std::string& condition = "TRUE") {
    auto query = portal.server.database.Query(
        "SELECT " + expression + " FROM " + table + " WHERE " + condition + " AND account = ?", OwnAccount());
    query.executeStep();
    return query.getColumn(0);
  }
  bool IsLoggedIn() { return PlayerSession().connectionId && Util::GetUser()->IsLogind(); }

  static PopupTaiXiu* Popup() { return PopupUtil::FindPopup<PopupTaiXiu>(); }
  // Returns the label's text, or "-" while it is hidden. `ancestor` is needed if several labels have this name.
  static std::string Text(const char* name, const char* ancestor = nullptr) {
    Object* root = ancestor ? Popup()->object.FindDescendant(ancestor) : &Popup()->object;
    Object* label = root->FindDescendant(name);
    return label->IsActive() ? label->Get<Label>()->text : "-";
  }
  void TapInPopup(const char* name) { app->finger.Tap(*Popup()->object.FindDescendant(name)); }
  void PlaceRandomBet() {  // selects one of the six smallest chips, then taps one of the two sides
    app->finger.Tap(*Popup()->object.FindDescendant("bettingListButton")->Children()[randomEngine() % 6]);
    TapInPopup(randomEngine() % 2 ? "tai" : "xiu");
  }

  // For each side: the sum of all bets, then the sum of the player's own bets, or "-" if there are none.
  static constexpr const char* snapshotFormat = "round {0}, Tai {1} with own {2}, Xiu {3} with own {4}, gold {5}";
  static std::string PopupSnapshot() {
    return Format(snapshotFormat, Text("lbGameNo"), Text("lbAllBetting", "tai"), Text("lbFinishBetting", "tai"),
                  Text("lbAllBetting", "xiu"), Text("lbFinishBetting", "xiu"), Text("lbMyMoney"));
  }
  std::string PortalSnapshot() {  // also runs frames, until the portal replies with the bets
    std::optional<Overunder::CurrentBetListDetailRes> bets;
    const ScopedSubscription subscription =
        Util::GetUser()->AddListener<Overunder::CurrentBetListDetailRes>([&](auto&, auto reply) { bets = reply; });
    Util::GetUser()->Send(Overunder::CurrentBetListDetailToS());
    app->RunUntil("the bets", [&] { return bets.has_value(); });
    std::map<int, int64_t> totals;  // the bets of all players, by side
    for (auto& bet : bets->betlist()) totals[bet.bet_type()] += bet.bet_money();
    auto ownBetText = [&](Overunder::BettingType side) {
      const int64_t money =
          QueryOwnRows("COALESCE(SUM(money), 0)", "taixiu_bets", "paid IS NULL AND side = " + std::to_string(side));
      return money ? ToMoneyString(money) : "-";
    };
    // The current round follows the last finished round. The dice game has two versions; the popup shows version 0.
    auto lastRound = portal.server.database.Query("SELECT MAX(number) FROM taixiu_rounds WHERE version = 0");
    lastRound.executeStep();
    const int64_t currentRound = lastRound.getColumn(0).getInt64() + 1;
    return Format(snapshotFormat, "#" + ToCommaString(currentRound), ToMoneyString(totals[Overunder::OVER]),
                  ownBetText(Overunder::OVER), ToMoneyString(totals[Overunder::UNDER]), ownBetText(Overunder::UNDER),
                  ToMoneyString(PortalGold()));
  }
  // Returns false if there is nothing to compare, for example because no round is open for bets.
  bool TryComparePopupWithPortal() {
    isPortalTimeStopped = true;
    app->RunFor(0.5s);  // messages that are on their way arrive
    const bool showsRound = Popup() && IsLoggedIn() && !AppDriver::TopAlert() && Text("countDownTaiXiuLabel") != "-";
    if (showsRound) {
      const std::string portalSnapshot = PortalSnapshot();
      app->TryRunUntil([&] { return PopupSnapshot() == portalSnapshot; }, 3s);  // the last messages arrive
      EXPECT_EQ(PopupSnapshot(), portalSnapshot);
    }
    isPortalTimeStopped = false;
    return showsRound;
  }

  static constexpr int64_t initialGold = 2'000'000'000;
  std::minstd_rand randomEngine{7};
};

TEST_F(TaiXiuAppTest, BetsAreShownAndPaidCorrectly) {
  const int rounds = IntFromEnvironment("PLAZIO_ROUNDS", 3);
  const int64_t goldBefore = PortalGold();
  int comparisons = 0;
  constexpr int secondsPerRound = 40;
  const double end = RealTime() + rounds * secondsPerRound;
  double nextComparisonAt = 0;
  while (RealTime() < end) {
    app->RunFrame();
    if (AppDriver::TopAlert()) {
      app->TapAlertOK();
      app->RunFor(0.5s);  // the alert closes
      continue;
    }
    if (!IsLoggedIn() || AppDriver::IsBusy()) continue;
    if (!Popup()) {
      if (app->IsObjectActive("btnTaiXiuVer01")) app->Tap("btnTaiXiuVer01");
      continue;
    }
    const std::string secondsLeft = Text("countDownTaiXiuLabel");  // "-" while no round is open for bets
    if (secondsLeft == "1") {
      // Bets in the last second may reach the portal too late. The test makes more of them, so that this happens.
      if (randomEngine() % 20 == 0) PlaceRandomBet();
    } else if (randomEngine() % 300 == 0) {  // every five seconds on average
      PlaceRandomBet();
    } else if (randomEngine() % 1500 == 0) {
      portal.Disconnect(OwnAccount());
    } else if (randomEngine() % 1500 == 0) {
      TapInPopup("close");
    } else if (secondsLeft != "-" && RealTime() > nextComparisonAt) {
      nextComparisonAt = RealTime() + 5;
      if (TryComparePopupWithPortal()) ++comparisons;
    }
  }
  EXPECT_GT(comparisons, rounds);
  app->RunUntil("the end of the round", [&] { return !QueryOwnRows("COUNT(*)", "taixiu_bets", "paid IS NULL"); });
  EXPECT_EQ(PortalGold(), goldBefore + QueryOwnRows("SUM(paid - money)", "taixiu_bets") +
                              QueryOwnRows("COALESCE(SUM(reward), 0)", "taixiu_rewards"));
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

TEST_F(TaiXiuAppTest, ABetReducesTheBalanceEvenIfThePopupCloses) {
  app->Tap("btnTaiXiuVer01");
  app->RunUntil("time to bet",
                [] { return Popup() && !AppDriver::IsBusy() && std::atoi(Text("countDownTaiXiuLabel").c_str()) > 15; });
  portal.DelayNextMessage("MyBettingReply", 3s);  // arrives after the popup closes
  PlaceRandomBet();
  TapInPopup("close");
  app->RunFor(5s);  // the reply arrives, and the client requests the new balance
  const int64_t portalGold = PortalGold();
  EXPECT_LT(portalGold, initialGold) << "the portal did not accept the bet";
  EXPECT_EQ(MyInfo::Instance().GameMoney(), portalGold);
}

}  // namespace
}  // namespace plazio
