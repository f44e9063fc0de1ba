#include "games/taixiu/lobby_widget.h"

#include "games/taixiu/testing.h"
#include "games/taixiu/win_streak.h"

namespace plazio {
namespace {

struct TaiXiuWidgetTest : SceneTest {
  TaiXiuOnline game{*this};
  Object& shown = Show(R"(<TaiXiuObject name="widget" title.text="Tài xỉu"/>)");

  TaiXiuWidgetTest() { game.Read<Overunder::GameInfoToS>(); }
  std::string Look() {  // what stands where the emblem is, and the seconds
    std::string look;
    for (auto& die : shown.FindBelow("dices")->Children()) {
      if (die->IsActive()) look += die->Get<Sprite>()->picture.substr(10);
    }
    const Object& icon = *shown.FindBelow("iconTaiXiuResult");
    if (icon.IsActive())
      look += icon.Get<Sprite>()->picture.substr(11) + icon.FindBelow("lbResultSum")->Get<Label>()->text;
    const Object& clock = *shown.FindBelow("clock");
    return look + (clock.IsActive() ? clock.FindBelow("countDownTaiXiuLabel")->Get<Label>()->text : "");
  }
  std::string GoldChange() {
    const Object& change = *shown.FindBelow("changeMoneyEffect");
    return change.IsActive() ? change.FindBelow("lbChangeMoney")->Get<Label>()->text : "";
  }
};

TEST_F(TaiXiuWidgetTest, ShowsTheRoundAndItsResult) {
  game.Phase(PopupTaiXiu::Betting, 30);
  EXPECT_EQ(Look(), "30");
  stage.Advance(12.1s);
  EXPECT_EQ(Look(), "18");
  game.Picture("widget-betting");
  game.Phase(PopupTaiXiu::Result, 10, {5, 3, 3});
  EXPECT_EQ(Look().size(), 3u) << "they roll";
  stage.Advance(3.1s);
  EXPECT_EQ(Look(), "533");
  game.Picture("widget-dice");
  game.Phase(PopupTaiXiu::Result, 7, {1, 1, 1});  // the same round: its dice have fallen
  stage.Advance(3.1s);
  EXPECT_EQ(Look(), "tai11");
  game.Picture("widget-result");
  game.Phase(PopupTaiXiu::Betting, 30);
  game.Phase(PopupTaiXiu::Result, 5, {4, 3, 3});  // who comes late sees no dice
  EXPECT_EQ(Look(), "");
  stage.Advance(1.1s);
  EXPECT_EQ(Look(), "xiu10");
}

TEST_F(TaiXiuWidgetTest, AmongAllGamesTheResultStandsWherePlayDoes) {
  Object& tile = Show("<AIOTaiXiuButton/>");
  const Object& play = *tile.FindBelow("title");
  game.Phase(PopupTaiXiu::Result, 10, {4, 3, 3});
  stage.Advance(0.2s);
  game.Picture("tile-rolls");
  stage.Advance(6.2s);
  game.Picture("tile-result");
  EXPECT_FALSE(play.IsActive());
  game.Phase(PopupTaiXiu::Betting, 30);
  stage.Advance(0.2s);
  game.Picture("tile-betting");
  EXPECT_TRUE(play.IsActive());
}

TEST_F(TaiXiuWidgetTest, IsRightAgainAfterItWasHidden) {
  game.Phase(PopupTaiXiu::Betting, 30);
  shown.SetActive(false);
  stage.Advance(20s);
  shown.SetActive(true);
  game.Read<Overunder::GameInfoToS>();
  auto now = game.Make<Overunder::GameInfoReply>();
  now.set_current_state(PopupTaiXiu::Betting);
  now.set_time_count(10);
  game.Reply(now);
  EXPECT_EQ(Look(), "10");
  stage.Advance(2.1s);
  EXPECT_EQ(Look(), "8");
}

TEST_F(TaiXiuWidgetTest, ForgetsARoundWhoseEndItHasNotSeen) {
  game.Phase(PopupTaiXiu::Betting, 30);
  game.Phase(PopupTaiXiu::Result, 10, {5, 3, 3});
  game.Result(500'000);
  stage.Advance(7s);
  EXPECT_EQ(Look() + GoldChange(), "tai11+500,000");
  ++game.round;  // its bets went by while the line was down
  game.Phase(PopupTaiXiu::Result, 9, {1, 1, 2});
  EXPECT_EQ(Look() + GoldChange(), "");
}

TEST_F(TaiXiuWidgetTest, TellsWhatThePlayerHasWon) {
  Show("<LobbyTaiXiuResults/>");
  game.Phase(PopupTaiXiu::Result, 10, {5, 3, 3});
  game.Result(500'000);
  game.Read<Overunder::ReceivedResultToS>();
  stage.Advance(4.8s);
  EXPECT_EQ(GoldChange(), "");
  stage.Advance(0.4s);
  EXPECT_EQ(GoldChange(), "+500,000");
  game.Picture("widget-gold");
  game.Phase(PopupTaiXiu::Betting, 30);
  EXPECT_EQ(GoldChange(), "");
  game.Phase(PopupTaiXiu::Result, 10, {5, 3, 3});
  game.Result(-200'000);
  game.Phase(PopupTaiXiu::Betting, 30);  // too soon
  stage.Advance(6s);
  EXPECT_EQ(GoldChange(), "");

  Overunder::WinloseToC missed;
  missed.set_total_win_lose_money(-1'500'000);
  game.Push(missed);
  game.Picture("missed");
  EXPECT_EQ(PopupUtil::FindPopup<PopupMessage>()->object.FindBelow("title")->Get<Label>()->text, "Tài xỉu");
  EXPECT_EQ(ReadNotice(finger), Format(Translate("@Popup_DisconnectMessageLose"), "1,500K"));
}

TEST_F(TaiXiuWidgetTest, EachVersionHasItsLimit) {
  Show(R"(<TaiXiuObject taixiuVersion="1"/>)");
  game.Read<Overunder::GameInfoToS>();
  for (auto version : {Overunder::OVER_UNDER, Overunder::OVER_UNDER_V2}) {
    Overunder::GameRule rule;
    rule.set_service_id(version);
    rule.set_max_bet(1000 + version);
    game.Push(rule);
  }
  EXPECT_EQ((*PopupTaiXiu::maxMoneyBetting)[Overunder::OVER_UNDER], 1000);
  EXPECT_EQ((*PopupTaiXiu::maxMoneyBetting)[Overunder::OVER_UNDER_V2], 1001);
}

TEST_F(TaiXiuWidgetTest, CountsWinsInARow) {
  game.Open(PopupTaiXiu::Result, 9);
  const auto count = [&] { return game.Text("countWinStreakText"); };
  auto now = game.Make<Overunder::WinStreakReply>();
  now.set_win_streak(4);
  game.Push(now);
  stage.Advance(0.1s);
  EXPECT_EQ(count(), "4");
  auto next = game.Make<Overunder::WinStreakToC>();
  next.set_win_streak(10);
  next.set_reward(200'000);
  next.set_ismaximum(true);
  game.Push(next);
  stage.Advance(6.2s);
  EXPECT_EQ(count(), "10");
  stage.Advance(1s);
  EXPECT_EQ(ReadNotice(finger), Format(Translate("@PopupMessage_WinStreakReward"), "200,000", 10));
  EXPECT_EQ(count(), "") << "it begins anew";
}

}  // namespace
}  // namespace plazio
