#include "games/taixiu/popup.h"

#include "core/money.h"
#include "core/remote_config.h"
#include "games/taixiu/testing.h"
#include "widgets/dice.h"
#include "widgets/popup_tutorial.h"

namespace plazio {
namespace {

using Overunder::OVER, Overunder::UNDER;
constexpr int betting = PopupTaiXiu::Betting, result = PopupTaiXiu::Result;

TEST_SCENE(EachChipAddsItsPrintedValue) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 18);
  Common::UserCurrencyInfo rich;
  rich.set_game_money(1'000'000'000);
  MyInfo::Instance().UpdateUserCurrencyInfo(rich);
  for (auto& chip : game.popup->object.FindDescendant("bettingListButton")->Children()) {
    const std::string label = chip->FindDescendant("amount")->Get<Label>()->text;
    finger.Tap(*chip);
    EXPECT_EQ(game.VisibleText("lbBettingMoney"),
              ToCommaString(std::stoi(label) * (label.back() == 'm' ? 1'000'000 : 1'000)));
    game.Tap("clear");
  }
}

TEST_SCENE(ATaiXiuRoundCanBePlayed) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 18);
  stage.Advance(0.3s);
  EXPECT_EQ(game.VisibleText("lbGameNo"), "#184,203");
  EXPECT_EQ(game.VisibleText("countDownTaiXiuLabel"), "18");
  EXPECT_EQ(game.VisibleText("lbAllBetting"), "18,450K");

  game.Tap("tai");
  stage.Advance(0.1s);
  game.SaveScreenshot("no-stake");
  EXPECT_GT(game.Chip(0).scale.x, 1) << "without a selected amount, the chips don't show where to begin";
  stage.Advance(0.4s);
  EXPECT_EQ(game.Chip(0).scale.x, 1);
  Step("bet twice on Tai", [&] {
    for (int chip : {1, 2}) {
      game.TapChip(chip);
      game.Tap("tai");
      game.ReplyToBet();
    }
  });
  stage.Advance(0.3s);
  game.SaveScreenshot("bet-flies");
  EXPECT_EQ(game.OwnBetText("tai"), "600,000");
  EXPECT_EQ(game.VisibleText("lbMyMoney"), "684,000");
  game.TapChip(0);
  game.Tap("xiu");
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "50,000") << "the player was able to bet on the other side";
  game.PushOtherBet("Thu Hà", UNDER, 2'000'000);
  game.PushOtherBet("Quốc Bảo", OVER, 500'000);
  stage.Advance(0.4s);
  game.SaveScreenshot("betting");
  EXPECT_EQ(game.VisibleText("lbAllBetting"), "20,000K");

  Step("the last seconds", [&] { stage.Advance(13s); });
  game.SaveScreenshot("late");
  EXPECT_EQ(game.VisibleText("countDownTaiXiuLabel"), "4");
  stage.Advance(4s);

  game.PushPhase(result, 10, {5, 4, 3});
  game.PushResult(600'000);
  stage.Advance(0.6s);
  game.SaveScreenshot("dice-fly");
  game.TapChip(0);
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "0") << "an amount could be selected after the betting phase";
  stage.Advance(2.5s);
  game.SaveScreenshot("dice-lie");
  std::vector<int> topFaces;
  game.popup->object.ForEachInTree<Dice3D>([&](Dice3D& die) {
    const Quaternion pose = die.object.Get<Cube>()->pose;
    const auto& faces = die.object.Get<Cube>()->faces;
    const Vec3 sides[] = {{0, 1, 0}, {0, -1, 0}, {-1, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 0, -1}};
    const Vec3* top = std::ranges::max_element(sides, {}, [&](Vec3 side) { return (pose * side).y; });
    topFaces.push_back(faces[top - sides]);
  });
  EXPECT_EQ(topFaces, (std::vector{5, 4, 3})) << "the dice show the recorded throw instead of the result";
  stage.Advance(2.2s);
  EXPECT_EQ(game.VisibleText("lbSum"), "12");
  EXPECT_EQ(game.VisibleText("lbShowResultMoney"), "") << "the gold shows before the sum of the dice";
  stage.Advance(2.5s);
  game.SaveScreenshot("result");
  EXPECT_EQ(game.VisibleText("lbShowResultMoney"), "+600,000");
  EXPECT_EQ(game.VisibleText("lbMyMoney"), "1,884K");
  stage.Advance(2.2s);

  game.PushPhase(betting, 30);
  EXPECT_EQ(game.OwnBetText("tai") + game.VisibleText("lbSum") + game.VisibleText("lbShowResultMoney"), "")
      << "something of the last round is left";
  stage.Advance(0.2s);
  game.SaveScreenshot("new-round");
}

struct TaiXiuTest : SceneTest {};

TEST_F(TaiXiuTest, ARefusedBetChangesNothing) {
  (*PopupTaiXiu::maxBetPerRound)[Overunder::OVER_UNDER] = 700'000;
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 20);
  struct {
    Overunder::BettingStatus status;
    const char* text;
  } cases[] = {{Overunder::FAIL, "@MiniGame_BettingFail"},
               {Overunder::NOT_ENOUGHT_MONEY, "@MiniGame_BettingFail"},
               {Overunder::MAINTAINANCE, "@MiniGame_Maintance"},
               {Overunder::MAX_BET_MONEY, "@MiniGame_OverGold"}};
  for (auto& [status, text] : cases) {
    game.TapChip(2);
    game.Tap("tai");
    game.ReplyToBet(status);
    EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate(text), "700,000"));
    EXPECT_EQ(game.VisibleText("lbMyMoney") + game.OwnBetText("tai"), "1,284K");
  }
  game.TapChip(2);
  game.Tap("xiu");  // the player can still choose either side
  game.ReplyToBet();
  EXPECT_EQ(game.OwnBetText("xiu"), "500,000");
  for (int i = 0; i < 2; ++i) finger.TapWithoutWaiting(game.Chip(1));
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "200,000") << "the selected amount did not stop at the limit";
  game.TapChip(0);
  EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate("@MiniGame_OverGold"), "700,000"));
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "0");
}

TEST_F(TaiXiuTest, ATapOnAPaneDoesNotBetBehindIt) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 20);
  game.TapChip(0);
  for (auto [button, pane, amount] :
       {std::tuple("btnHistory", "left", "100,000"), {"btnRanking", "right", "150,000"}}) {
    game.Tap(button);
    stage.Advance(0.5s);
    Object& shown = *game.popup->object.FindDescendant(pane);
    finger.Tap(finger.MiddleOf(shown) + Vec2{-60, 130});  // the title of the pane
    const Vec2 cross = finger.MiddleOf(*shown.FindDescendant("close"));
    finger.Tap(cross);
    finger.TapWithoutWaiting(cross);
    EXPECT_FALSE(shown.IsActive());
    stage.Advance(0.5s);
    game.TapChip(0);
    EXPECT_EQ(game.VisibleText("lbBettingMoney"), amount) << "the selected amount changed";
  }
}

TEST_F(TaiXiuTest, AReplyToABetKeepsTheNextSelectedAmount) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 20);
  game.TapChip(1);
  game.Tap("tai");
  game.TapChip(0);
  game.ReplyToBet();
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "50,000");

  game.TapChip(3);
  game.Tap("tai");
  game.TapChip(2);
  game.ReplyToBet();
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "134,000") << "the selected amount is not limited to the player's gold";
}

TEST_F(TaiXiuTest, ABetLostWithTheConnectionClearsTheSelectedAmount) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 20);
  game.TapChip(1);
  game.Tap("tai");
  game.ExpectMessage<Overunder::MyBettingToS>();  // without a reply
  game.Push(game.MakeMessageForVersion<Overunder::MyCurrentBetRes>());
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "0");
}

TEST_F(TaiXiuTest, ATapRightAfterAReconnectPlacesNoBet) {
  Show("<ReconnectManager/>");
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 20);
  game.TapChip(1);
  game.Tap("btnMyBets");
  game.ExpectMessage<Overunder::MyHistoryBetToS>();
  game.Reply(game.MakeMessageForVersion<Overunder::MyHistoryBetToC>());
  QuenvarConfigData::Instance().channelList.emplace_back().channelID = "TIENLEN:FREE-1";
  ReconnectManager::Instance()->SetEnable(true);
  ReconnectManager::Instance()->StartRestoreConnect();
  game.ExpectMessage<Base::LoginReq>();
  finger.TapWithoutWaiting(game.Chip(2));  // has no effect without a connection
  Common::LoginResult back;
  back.set_ret_code(Common::LoginResult::RET_RELOGIN_LOBBY);
  game.Reply(WithPayload<Base::LoginRes>(back));
  game.ExpectMessage<Overunder::GameInfoToS>();
  game.SendStateBetAndHistory(betting, 15);
  game.ExpectMessage<Overunder::MyHistoryBetToS>();
  auto history = game.MakeMessageForVersion<Overunder::MyHistoryBetToC>();
  history.add_historylist()->set_game_no(game.gameNo - 1);
  game.Reply(history);
  EXPECT_EQ(
      game.popup->object.GetInTree<TaiXiuMyBetListUI>()->object.GetInTree<InfiniteListPopulator>()->dataList.size(), 1u)
      << "the round that ended in the meantime is missing";
  stage.Advance(0.4s);
  finger.TapWithoutWaiting(*game.popup->object.FindDescendant("tai"));
  stage.Advance(1s);
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "100,000")
      << "the amount was bet before the player could see that a chip is missing";
  game.TapChip(2);
  game.Tap("tai");
  EXPECT_EQ(game.ExpectMessage<Overunder::MyBettingToS>().bet_money(), 600'000);
}

TEST_F(TaiXiuTest, ALateResultDoesNotShowInTheNextRound) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 2);
  game.PushPhase(result, 10, {5, 4, 3});
  game.PushResult(100'000);
  MyInfo::Instance().GetUserInfo()->mutable_currency_info()->set_game_money(1'384'000);
  stage.Advance(5s);
  game.PushPhase(betting, 30);
  stage.Advance(3s);
  EXPECT_EQ(game.VisibleText("lbShowResultMoney") + game.VisibleText("lbMyMoney"), "1,384K");
}

TEST_F(TaiXiuTest, AFinishedRoundIsListedOnce) {
  ScriptedTaiXiuServer game(*this);
  const auto newestSum = [&] { return stage.Find("gridHistory").Children().back()->GetInTree<Label>()->text; };
  game.OpenPopup(betting, 2);
  stage.Advance(0.1s);
  EXPECT_EQ(newestSum(), "12");
  for (int left : {10, 6}) {  // the result arrives twice
    game.PushPhase(result, left, {5, 4, 4});
    stage.Advance(5.5s);
    EXPECT_EQ(newestSum(), "13") << "the history did not update by itself";
  }
  const std::string chat = game.VisibleText("chatMessage");
  EXPECT_EQ(chat.find("RESULT"), chat.rfind("RESULT")) << "the chat has the result twice";
}

TEST_F(TaiXiuTest, ABetOfAllGoldIsRoundedDownToThousands) {
  ScriptedTaiXiuServer game(*this);
  MyInfo::Instance().GetUserInfo()->mutable_currency_info()->set_game_money(300'500);
  game.OpenPopup(betting, 20);
  game.TapChip(2);
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "300,000");
}

// In the first version, a bet counts only as far as bets on the other side match it.
TEST_F(TaiXiuTest, ABetWaitsForBetsOnTheOtherSide) {
  for (auto version : {Overunder::OVER_UNDER, Overunder::OVER_UNDER_V2}) {
    ScriptedTaiXiuServer game(*this, version);
    game.OpenPopup(betting, 20);
    stage.Advance(0.4s);
    game.TapChip(3);
    game.Tap("tai");
    game.ReplyToBet(Overunder::OK, true);  // 19,450K against 16,820K
    EXPECT_EQ(game.OwnBetText("tai"), version == Overunder::OVER_UNDER ? "0" : "1,000K");
    EXPECT_EQ(game.VisibleText("lbTempBetting"), version == Overunder::OVER_UNDER ? "Chờ cân cửa: 1,000K" : "");
    game.xiuTotalAfterOtherBet = 19'000'000;
    game.PushOtherBet("Thu Hà", UNDER, 2'180'000);
    EXPECT_EQ(game.OwnBetText("tai"), version == Overunder::OVER_UNDER ? "550,000" : "1,000K");
    game.popup->OnReceiveEscape();
    stage.Advance(0.2s);
    game.version = version == Overunder::OVER_UNDER ? Overunder::OVER_UNDER_V2 : Overunder::OVER_UNDER;
    game.OpenPopup(betting, 12);  // the player opens the other version, too
    game.popup->OnReceiveEscape();
    stage.Advance(0.2s);
    game.version = version;

    Overunder::MyCurrentBetRes bet;
    bet.set_choose(OVER);
    bet.set_total_bet_money(1'000'000);
    game.OpenPopup(betting, 10, bet);
    EXPECT_EQ(game.OwnBetText("tai"), version == Overunder::OVER_UNDER ? "0" : "1,000K");
    game.PushOtherBet("Quốc Bảo", UNDER, 2'180'000);
    EXPECT_EQ(game.OwnBetText("tai"), version == Overunder::OVER_UNDER ? "550,000" : "1,000K")
        << "the bet is wrong after the player comes back";
    game.popup->OnReceiveEscape();
    stage.Advance(0.2s);
  }
}

TEST_F(TaiXiuTest, AReopenedPopupShowsTheBetInEveryPhase) {
  ScriptedTaiXiuServer game(*this);
  Overunder::MyCurrentBetRes bet;
  bet.set_choose(UNDER);
  bet.set_total_bet_money(500'000);
  PlayerPrefs::Set("MyTOTAL_BETTING", "500000");
  for (auto [state, left] : {std::pair(betting, 3), {result, 8}, {result, 5}, {result, 1}}) {
    game.OpenPopup(state, left, bet, {1, 2, 3});
    stage.Advance(0.1s);
    EXPECT_EQ(game.OwnBetText("xiu"), "500,000") << state << ' ' << left;
    EXPECT_EQ(stage.Find("rootAnimator").IsActive(), state == result && left > 1);
    EXPECT_EQ(game.VisibleText("lbSum"), left == 5 ? "6" : "");
    EXPECT_EQ(stage.Find("gridHistory").Children().back()->GetInTree<Label>()->text, "12")
        << "the history differs from the server's list";
    game.popup->OnReceiveEscape();
    stage.Advance(0.2s);
  }
}

TEST_F(TaiXiuTest, ALatePlayerStillSeesWhatTheyWon) {
  ScriptedTaiXiuServer game(*this);
  game.goldChangeAtOpening = 500'000;
  Overunder::MyCurrentBetRes bet;
  bet.set_choose(OVER);
  bet.set_total_bet_money(500'000);
  game.OpenPopup(result, 2, bet, {5, 4, 3});
  stage.Advance(0.1s);
  EXPECT_EQ(game.VisibleText("lbShowResultMoney"), "+500,000");
  game.popup->OnReceiveEscape();
  stage.Advance(0.2s);

  game.OpenPopup(result, 4, bet, {5, 4, 3});
  game.ExpectMessage<Overunder::GameHistoryToS>();
  game.Reply(game.MakeHistory(60));
  game.Tap("btnMyBets");
  game.ExpectMessage<Overunder::MyHistoryBetToS>();
  game.Reply(game.MakeMessageForVersion<Overunder::MyHistoryBetToC>());
  stage.Advance(1.2s);
  game.PushResult(500'000);  // the same result again
  stage.Advance(8s);
  auto& own = game.popup->object.GetInTree<TaiXiuMyBetListUI>()->object.GetInTree<InfiniteListPopulator>()->dataList;
  ASSERT_EQ(own.size(), 1u);
  EXPECT_EQ(std::any_cast<MyBetListItemInfo>(own[0]).choose(), OVER);

  auto otherResult = game.MakeResult(500'000);
  otherResult.set_game_no(game.gameNo + 1);
  otherResult.set_plazio_id(otherResult.plazio_id() + "2");
  game.Push(otherResult);
  stage.Advance(8s);
  EXPECT_EQ(own.size(), 1u) << "a result of another player, whose id begins like the player's, was listed";
}

TEST_F(TaiXiuTest, AnOpenListOfBetsGetsTheFinishedRound) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 20);
  game.TapChip(1);
  game.Tap("xiu");
  game.ReplyToBet();
  game.Tap("btnMyBets");
  game.ExpectMessage<Overunder::MyHistoryBetToS>();
  game.Reply(game.MakeMessageForVersion<Overunder::MyHistoryBetToC>());
  game.PushPhase(result, 10, {5, 4, 3});
  game.PushResult(-100'000);
  stage.Advance(8s);
  auto* own = game.popup->object.GetInTree<TaiXiuMyBetListUI>();
  EXPECT_TRUE(own->IsActive()) << "the list closed while the player read it";
  EXPECT_EQ(own->object.GetInTree<InfiniteListPopulator>()->dataList.size(), 1u);
}

TEST_F(TaiXiuTest, TheChatClosesWithTheGame) {  // without the game, the chat would get no messages
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 20);
  game.Tap("myChattingUI");
  stage.Advance(0.5s);
  ASSERT_TRUE(PopupUtil::FindPopup<PopupChatting>());
  stage.SetAppInBackground(true);
  stage.Step();
  stage.SetAppInBackground(false);
  stage.Advance(0.5s);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTaiXiu>());
  EXPECT_FALSE(PopupUtil::FindPopup<PopupChatting>());
}

TEST_SCENE(ThePanesShowWhatTheServerSends) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 20);
  game.Tap("btnHistory");
  game.ExpectMessage<Overunder::GameHistoryToS>();
  game.Reply(game.MakeHistory(80));
  game.Tap("btnRanking");
  game.ExpectMessage<Overunder::TopRankToS>();
  auto ranking = game.MakeMessageForVersion<Overunder::TopRankToC>();
  for (int i = 0; i < 10; ++i) {
    auto& winner = *ranking.add_win_user_list();
    winner.set_nickname(i % 2 ? "Nguyễn Thị Hồng Hạnh" : "[ff0000]Minh");
    winner.set_win_money(98'500'000 / (i + 1));
  }
  game.Push(ranking);
  stage.Advance(0.3s);
  game.SaveScreenshot("history-ranking");
  EXPECT_EQ(stage.Find("gridHistory").Children().size(), 11u);
  EXPECT_EQ(stage.Find("gridTableHistory").Children().size(), 50u);

  ranking.clear_win_user_list();
  ranking.set_status(Overunder::TopRankStatus(2));  // NO_DATA is also a macro of the system
  game.Push(ranking);
  EXPECT_EQ(game.VisibleText("lbRankingNoti"), Translate("@MiniGame_RankingEmpty"));

  game.Tap("btnBetList");
  for (int times = 0; times < 2; ++times) {  // the same round again: no bet may be listed twice
    game.ExpectMessage<Overunder::CurrentBetListDetailToS>();
    auto bets = game.MakeMessageForVersion<Overunder::CurrentBetListDetailRes>();
    for (const char* name : {"a", "b", "c", "d", "e"}) {
      auto& bet = *bets.add_betlist();
      bet.set_nickname(name);
      bet.set_bet_money(50'000);
      bet.set_bet_type(name[0] % 2 ? OVER : UNDER);
    }
    game.Push(bets);
    if (!times) game.Tap("btnBetList");
  }
  game.PushOtherBet("Thu Hà", UNDER, 2'000'000);
  std::string order;
  for (auto& row :
       game.popup->object.GetInTree<TaiXiuUserBettingListUI>()->object.GetInTree<InfiniteListPopulator>()->dataList) {
    order += std::any_cast<UserBetting>(row).name + ' ';
  }
  EXPECT_EQ(order, "Thu Hà e a b c d ") << "wrong order (the first four as they came, later ones on top)";

  game.Tap("btnMyBets");
  game.ExpectMessage<Overunder::MyHistoryBetToS>();
  auto rounds = game.MakeMessageForVersion<Overunder::MyHistoryBetToC>();
  for (int64_t number : {184'202, 184'198, 184'190, 184'188}) {
    auto& round = *rounds.add_historylist();
    round.set_game_no(number);
    round.set_choose(number % 4 ? OVER : UNDER);
    round.set_result(number == 184'198 ? Overunder::LOSE : Overunder::WIN);
    round.set_total_win_lose(number == 184'198 ? -2'500'000 : 500'000);
    round.set_refund_money(number == 184'190 ? 100'000 : 0);
    round.set_bet_time(1'767'225'600'000 + number);
  }
  for (int64_t number : {184'198, 4}) {  // the list has no round 4
    auto& streak = *rounds.add_winstreaklist();
    streak.set_game_no(number);
    streak.set_win_streak(5);
    streak.set_reward(50'000);
  }
  game.Reply(rounds);
  stage.Advance(0.3s);
  game.SaveScreenshot("bets");
  auto& own = game.popup->object.GetInTree<TaiXiuMyBetListUI>()->object.GetInTree<InfiniteListPopulator>()->dataList;
  ASSERT_EQ(own.size(), 5u);
  EXPECT_TRUE(IsWinStreakRow(std::any_cast<MyBetListItemInfo>(own[1])));
  game.Tap("btnMyBets");  // the list is there already, so nothing is requested

  game.Tap("info");
  stage.Advance(0.3s);
  game.SaveScreenshot("help");
  EXPECT_TRUE(PopupUtil::FindPopup<PopupTutorial>());
}

TEST_F(TaiXiuTest, TheChatShowsTheNewestMessages) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, 20);
  auto chat = game.MakeMessageForVersion<Overunder::ChatMiniMessageToC>();
  for (const char* words : {"một", "hai", "[ff0000]ba", "bốn"}) {
    chat.set_nickname(*words == 'b' ? "Minh Châu" : "Thu Hà");
    chat.set_message(words);
    game.Push(chat);
  }
  chat.set_service_id(Overunder::OVER_UNDER_V2);
  game.Push(chat);
  stage.Advance(0.1s);
  game.SaveScreenshot("chat");
  auto shown = [](const char* colour, const char* name, const char* words) {
    return colour + PlayerText(name).EscapedForMarkup() + " : " + PlayerText(words).EscapedForMarkup() + "[-]";
  };
  const std::string separator(5, ' ');
  EXPECT_EQ(game.VisibleText("chatMessage"), shown("[999999]", "Thu Hà", "hai") + separator +
                                                 shown("[999999]", "Thu Hà", "[ff0000]ba") + separator +
                                                 shown("[dddddd]", "Minh Châu", "bốn"));

  chat.set_service_id(Overunder::OVER_UNDER);
  const std::string longMessage = "Lại Tài rồi, ván này em theo Xỉu, ai theo em thì đặt nhanh kẻo hết giờ nhé!";
  chat.set_message(longMessage);
  game.Push(chat);
  EXPECT_EQ(game.VisibleText("chatMessage"),
            shown("[dddddd]", "Minh Châu", "bốn") + separator + shown("[dddddd]", "Minh Châu", longMessage.c_str()))
      << "the newest line can't be read";
}

}  // namespace
}  // namespace plazio
