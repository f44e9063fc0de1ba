#include "games/taixiu/lobby_widget.h"

#include "games/taixiu/testing.h"

namespace plazio {
namespace {

struct TaiXiuWidgetTest : SceneTest {
  ScriptedTaiXiuServer game{*this};
  Object& widget = Show(R"(<TaiXiuObject name="widget" title.text="Tài xỉu"/>)");

  TaiXiuWidgetTest() { game.ExpectNextMessage<Overunder::GameInfoToS>(); }
  // Returns the visible dice, or the winning side and the sum. During bets, returns the seconds left.
  std::string ShownState() {
    constexpr size_t dicePrefix = std::string_view("icon_dice_").size();
    constexpr size_t sidePrefix = std::string_view("icon_lobby_").size();
    std::string text;
    for (auto& die : widget.FindDescendant("dices")->Children()) {
      if (die->IsActive()) text += die->Get<Sprite>()->picture.substr(dicePrefix);
    }
    const Object& icon = *widget.FindDescendant("iconTaiXiuResult");
    if (icon.IsActive()) {
      text += icon.Get<Sprite>()->picture.substr(sidePrefix);
      text += icon.FindDescendant("lbResultSum")->Get<Label>()->text;
    }
    const Object& clock = *widget.FindDescendant("clock");
    return text + (clock.IsActive() ? clock.FindDescendant("countDownTaiXiuLabel")->Get<Label>()->text : "");
  }
  std::string GoldChange() {
    const Object& change = *widget.FindDescendant("changeMoneyEffect");
    return change.IsActive() ? change.FindDescendant("lbChangeMoney")->Get<Label>()->text : "";
  }
};

// Times from ThrowDice until the dice stop, and until their sum replaces them.
constexpr Seconds untilDiceStop = 3.1s, untilSum = 6.2s;

TEST_F(TaiXiuWidgetTest, ShowsTheSecondsLeftForBets) {
  game.BeginBetting();
  EXPECT_EQ(ShownState(), "30");
  stage.RunFor(12.1s);
  EXPECT_EQ(ShownState(), "18");
  game.SaveScreenshotIfRequested("widget-betting");
}

TEST_F(TaiXiuWidgetTest, ShowsTheDiceBeforeTheirSum) {
  game.ThrowDice({5, 3, 3});
  EXPECT_EQ(ShownState().size(), 3u) << "the rolling dice are not shown";
  stage.RunFor(untilDiceStop);
  EXPECT_EQ(ShownState(), "533");
  game.SaveScreenshotIfRequested("widget-dice");
  stage.RunFor(untilSum - untilDiceStop);
  EXPECT_EQ(ShownState(), "tai11");
  game.SaveScreenshotIfRequested("widget-result");
}

TEST_F(TaiXiuWidgetTest, KeepsTheFirstDiceOfARound) {
  game.ThrowDice({5, 3, 3});
  stage.RunFor(untilDiceStop);
  game.PushPhase(PopupTaiXiu::Result, /*secondsLeft=*/7, {1, 1, 1});
  stage.RunFor(untilSum - untilDiceStop);
  EXPECT_EQ(ShownState(), "tai11");
}

TEST_F(TaiXiuWidgetTest, ShowsOnlyTheSumIfTheResultIsLate) {
  game.PushPhase(PopupTaiXiu::Result, /*secondsLeft=*/5, {4, 3, 3});
  EXPECT_EQ(ShownState(), "");
  stage.RunFor(1.1s);  // the sum appears when four seconds are left
  EXPECT_EQ(ShownState(), "xiu10");
}

TEST_F(TaiXiuWidgetTest, TheResultReplacesTheTitleOnTheTile) {
  Object& tile = Show("<AIOTaiXiuButton/>");
  const Object& title = *tile.FindDescendant("title");
  game.ThrowDice({4, 3, 3});
  stage.RunFor(0.2s);
  game.SaveScreenshotIfRequested("tile-rolls");
  stage.RunFor(untilSum);
  game.SaveScreenshotIfRequested("tile-result");
  EXPECT_FALSE(title.IsActive());
  game.BeginBetting();
  stage.RunFor(0.2s);
  game.SaveScreenshotIfRequested("tile-betting");
  EXPECT_TRUE(title.IsActive());
}

TEST_F(TaiXiuWidgetTest, ShowsTheRightTimeAfterBeingHidden) {
  game.BeginBetting();
  widget.SetActive(false);
  stage.RunFor(20s);
  widget.SetActive(true);
  game.ExpectNextMessage<Overunder::GameInfoToS>();
  auto roundState = game.MakeMessageWithVersion<Overunder::GameInfoReply>();
  roundState.set_current_state(PopupTaiXiu::Betting);
  roundState.set_time_count(10);
  game.Reply(roundState);
  EXPECT_EQ(ShownState(), "10");
  stage.RunFor(2.1s);
  EXPECT_EQ(ShownState(), "8");
}

TEST_F(TaiXiuWidgetTest, ClearsTheLastResultWhenANewRoundAppears) {
  game.BeginBetting();
  game.ThrowDice({5, 3, 3});
  game.PushResult(500'000);
  stage.RunFor(untilSum);
  EXPECT_EQ(ShownState(), "tai11");
  EXPECT_EQ(GoldChange(), "+500,000");
  ++game.gameNo;  // a new round, whose betting phase passed while the connection was lost
  game.PushPhase(PopupTaiXiu::Result, /*secondsLeft=*/9, {1, 1, 2});
  EXPECT_EQ(ShownState(), "");
  EXPECT_EQ(GoldChange(), "");
}

TEST_F(TaiXiuWidgetTest, TheLobbyConfirmsAResult) {
  Show("<LobbyTaiXiuResults/>");
  game.PushResult(500'000);
  game.ExpectNextMessage<Overunder::ReceivedResultToS>();
}

TEST_F(TaiXiuWidgetTest, ShowsTheGoldWonOrLost) {
  game.ThrowDice({5, 3, 3});
  game.PushResult(500'000);
  stage.RunFor(4.8s);  // the gold change appears after five seconds
  EXPECT_EQ(GoldChange(), "");
  stage.RunFor(0.4s);
  EXPECT_EQ(GoldChange(), "+500,000");
  game.SaveScreenshotIfRequested("widget-gold");
  game.BeginBetting();
  EXPECT_EQ(GoldChange(), "");
  game.ThrowDice({5, 3, 3});
  game.PushResult(-200'000);
  stage.RunFor(5.2s);
  EXPECT_EQ(GoldChange(), "-200,000");
}

TEST_F(TaiXiuWidgetTest, ShowsTheGoldChangeEvenIfTheResultPhaseIsSentAgain) {
  game.ThrowDice({5, 3, 3});
  game.PushResult(500'000);
  stage.RunFor(2s);
  game.PushPhase(PopupTaiXiu::Result, /*secondsLeft=*/8, {5, 3, 3});  // opening the popup has the same effect
  stage.RunFor(3.2s);
  EXPECT_EQ(GoldChange(), "+500,000");
}

TEST_F(TaiXiuWidgetTest, DoesNotShowALossInTheNextRound) {
  game.ThrowDice({5, 3, 3});
  game.PushResult(-200'000);
  game.BeginBetting();  // before the loss was shown
  stage.RunFor(6s);
  EXPECT_EQ(GoldChange(), "");
}

TEST_F(TaiXiuWidgetTest, AnAlertShowsTheGoldLostWhileDisconnected) {
  Overunder::WinloseToC missedResult;
  missedResult.set_total_win_lose_money(-1'500'000);
  game.Push(missedResult);
  game.SaveScreenshotIfRequested("missed");
  EXPECT_EQ(AlertTitle(), "Tài xỉu");
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@Popup_DisconnectMessageLose"), "1,500K"));
}

TEST_F(TaiXiuWidgetTest, EachVersionHasItsOwnBetLimit) {
  Show(R"(<TaiXiuObject taixiuVersion="1"/>)");  // the second version, beside the fixture's first one
  game.ExpectNextMessage<Overunder::GameInfoToS>();
  const std::map<Overunder::MiniGameType, int64_t> limits{{Overunder::OVER_UNDER, 1000},
                                                          {Overunder::OVER_UNDER_V2, 2000}};
  for (auto [version, maxBet] : limits) {
    Overunder::GameRule rule;
    rule.set_service_id(version);
    rule.set_max_bet(maxBet);
    game.Push(rule);
  }
  EXPECT_EQ(*PopupTaiXiu::maxBetPerRound, limits);
}

}  // namespace
}  // namespace plazio
