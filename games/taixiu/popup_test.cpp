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
  game.OpenPopup(betting, /*secondsLeft=*/18);
  Common::UserCurrencyInfo rich;
  rich.set_game_money(1'000'000'000);
  MyInfo::Instance().UpdateUserCurrencyInfo(rich);
  for (auto& chip : game.popup->object.FindDescendant("bettingListButton")->Children()) {
    const std::string label = chip->FindDescendant("amount")->Get<Label>()->text;  // such as "50k" or "1m"
    finger.Tap(*chip);
    const int printedValue = std::stoi(label) * (label.back() == 'm' ? 1'000'000 : 1'000);
    EXPECT_EQ(game.VisibleText("lbBettingMoney"), ToCommaString(printedValue));
    game.Tap("clear");
  }
}

TEST_SCENE(ABetWithoutAnAmountHighlightsTheChips) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, /*secondsLeft=*/18);
  stage.RunFor(0.3s);
  game.Tap("tai");
  stage.RunFor(0.1s);
  game.SaveScreenshotIfRequested("no-stake");
  EXPECT_GT(game.Chip(50'000).scale.x, 1) << "the chips don't show where to begin";
  stage.RunFor(0.4s);
  EXPECT_EQ(game.Chip(50'000).scale.x, 1) << "the chips stay enlarged";
}

// Returns the numbers on top of the three thrown dice.
std::vector<int> TopFaces(const PopupTaiXiu& popup) {
  std::vector<int> topFaces;
  popup.object.ForEachInTree<Dice3D>([&](Dice3D& die) {
    const Quaternion pose = die.object.Get<Cube>()->pose;
    const auto& faces = die.object.Get<Cube>()->faces;
    // The directions of the six faces before the die is turned, in the order of `faces`.
    const Vec3 directions[] = {{0, 1, 0}, {0, -1, 0}, {-1, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 0, -1}};
    const Vec3* top = std::ranges::max_element(directions, {}, [&](Vec3 direction) { return (pose * direction).y; });
    topFaces.push_back(faces[top - directions]);
  });
  return topFaces;
}

TEST_SCENE(ATaiXiuRoundCanBePlayed) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, /*secondsLeft=*/18);
  stage.RunFor(0.3s);
  EXPECT_EQ(game.VisibleText("lbGameNo"), "#184,203");
  EXPECT_EQ(game.VisibleText("countDownTaiXiuLabel"), "18");
  EXPECT_EQ(game.VisibleText("lbAllBetting"), ToMoneyString(game.taiTotal));  // all bets on Tai, the first side

  Step("bet twice on Tai", [&] {
    for (int chip : {100'000, 500'000}) {
      game.TapChip(chip);
      game.Tap("tai");
      game.ReplyToBet();
    }
  });
  stage.RunFor(0.3s);
  game.SaveScreenshotIfRequested("bet-flies");
  EXPECT_EQ(game.MatchedBetText("tai"), "600,000");
  EXPECT_EQ(game.VisibleText("lbMyMoney"), "684,000");  // 1,284K minus the bets
  game.PushOtherBet("Thu Hà", UNDER, 2'000'000);
  game.PushOtherBet("Quốc Bảo", OVER, 500'000);
  stage.RunFor(0.4s);
  game.SaveScreenshotIfRequested("betting");
  EXPECT_EQ(game.VisibleText("lbAllBetting"), ToMoneyString(game.taiTotalAfterOtherBet));

  Step("the last seconds", [&] { stage.RunFor(13.5s); });
  game.SaveScreenshotIfRequested("late");
  EXPECT_EQ(game.VisibleText("countDownTaiXiuLabel"), "4");
  stage.RunFor(4s);

  game.ThrowDice({5, 4, 3});
  game.PushResult(600'000);
  stage.RunFor(0.6s);
  game.SaveScreenshotIfRequested("dice-fly");
  stage.RunFor(2.5s);
  game.SaveScreenshotIfRequested("dice-lie");
  EXPECT_EQ(TopFaces(*game.popup), (std::vector{5, 4, 3})) << "the dice don't show the result";
  stage.RunFor(2.2s);
  EXPECT_EQ(game.VisibleText("lbSum"), "12");
  EXPECT_EQ(game.VisibleText("lbShowResultMoney"), "") << "the gold appears together with the sum of the dice";
  stage.RunFor(2.5s);
  game.SaveScreenshotIfRequested("result");
  EXPECT_EQ(game.VisibleText("lbShowResultMoney"), "+600,000");
  EXPECT_EQ(game.VisibleText("lbMyMoney"), "1,884K");
  stage.RunFor(2.2s);

  game.BeginBetting();
  EXPECT_EQ(game.MatchedBetText("tai") + game.VisibleText("lbSum") + game.VisibleText("lbShowResultMoney"), "")
      << "a part of the last round is still visible";
  stage.RunFor(0.2s);
  game.SaveScreenshotIfRequested("new-round");
}

struct TaiXiuTest : SceneTest {};

constexpr Seconds untilOwnRoundIsListed = 8s;  // from the result message

const auto& ListedOwnRounds(const ScriptedTaiXiuServer& game) {
  return game.popup->object.GetInTree<TaiXiuMyBetListUI>()->object.GetInTree<InfiniteListPopulator>()->dataList;
}

// Returns the local player's bet in this round, as the server sends it to a popup that was just opened.
Overunder::MyCurrentBetRes MakeOwnBet(Overunder::BettingType side, int64_t money) {
  Overunder::MyCurrentBetRes bet;
  bet.set_choose(side);
  bet.set_total_bet_money(money);
  return bet;
}

// Closes the popup as the back key does.
void ClosePopup(ScriptedTaiXiuServer& game) {
  game.popup->OnReceiveEscape();
  game.test.stage.RunFor(0.2s);
}

std::string SumInHistory(const ScriptedTaiXiuServer& game, size_t roundsAgo = 0) {  // in the strip of past rounds
  const auto rounds = game.popup->object.FindDescendant("gridHistory")->Children();
  return rounds[rounds.size() - 1 - roundsAgo]->GetInTree<Label>()->text;
}

void SetGold(int64_t gold) { MyInfo::Instance().GetUserInfo()->mutable_currency_info()->set_game_money(gold); }

constexpr int64_t betLimit = 700'000;  // in tests that call SetBetLimit
void SetBetLimit() { (*PopupTaiXiu::maxBetPerRound)[Overunder::OVER_UNDER] = betLimit; }

TEST_F(TaiXiuTest, ThePlayerCannotBetOnBothSides) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.TapChip(100'000);
  game.Tap("tai");
  game.ReplyToBet();
  game.TapChip(50'000);
  game.Tap("xiu");
  game.TapChip(50'000);
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "100,000") << "the selected amount was bet";
}

TEST_F(TaiXiuTest, AfterTheBettingPhaseNoAmountCanBeSelected) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.ThrowDice({5, 4, 3});
  game.TapChip(50'000);
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "0");
}

TEST_F(TaiXiuTest, ARefusedBetChangesNothing) {
  SetBetLimit();
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  const std::pair<Overunder::BettingStatus, const char*> cases[] = {
      {Overunder::FAIL, "@MiniGame_BettingFail"},
      {Overunder::NOT_ENOUGHT_MONEY, "@MiniGame_BettingFail"},
      {Overunder::MAINTAINANCE, "@MiniGame_Maintance"},
      {Overunder::MAX_BET_MONEY, "@MiniGame_OverGold"}};
  for (auto& [status, alertKey] : cases) {
    game.TapChip(500'000);
    game.Tap("tai");
    game.ReplyToBet(status);
    EXPECT_EQ(CloseAlert(finger), Format(Translate(alertKey), ToMoneyString(betLimit)));
    EXPECT_EQ(game.VisibleText("lbMyMoney"), "1,284K");
    EXPECT_EQ(game.MatchedBetText("tai"), "");
  }
  game.TapChip(500'000);
  game.Tap("xiu");  // both sides are still open
  game.ReplyToBet();
  EXPECT_EQ(game.MatchedBetText("xiu"), "500,000");
}

TEST_F(TaiXiuTest, AnAmountAboveTheLimitIsNotSelected) {
  SetBetLimit();
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.TapChip(500'000);
  game.Tap("xiu");
  game.ReplyToBet();
  // With the bet of 500,000, another 200,000 reach the limit exactly.
  for (int tap = 0; tap < 2; ++tap) finger.TapImmediately(game.Chip(100'000));
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "200,000") << "the limit cannot be reached exactly";
  game.TapChip(50'000);
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@MiniGame_OverGold"), ToMoneyString(betLimit)));
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "0");
}

TEST_F(TaiXiuTest, ATapOnAPaneDoesNotBetBehindIt) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.TapChip(50'000);
  // After each pane, another chip of 50,000 is added. A tap that hits the side behind the pane would bet the amount.
  for (auto [button, pane, expectedAmount] :
       {std::tuple("btnHistory", "left", "100,000"), {"btnRanking", "right", "150,000"}}) {
    game.Tap(button);
    stage.RunFor(0.5s);
    Object& shown = *game.popup->object.FindDescendant(pane);
    finger.Tap(finger.CentreOf(shown) + Vec2{-60, 130});  // the title of the pane
    const Vec2 closeButton = finger.CentreOf(*shown.FindDescendant("close"));
    finger.Tap(closeButton);
    finger.TapImmediately(closeButton);  // a double tap must not bet on the side behind the closed pane
    EXPECT_FALSE(shown.IsActive());
    stage.RunFor(0.5s);
    game.TapChip(50'000);
    EXPECT_EQ(game.VisibleText("lbBettingMoney"), expectedAmount) << "the selected amount changed";
  }
}

TEST_F(TaiXiuTest, AReplyToABetKeepsTheNextSelectedAmount) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.TapChip(100'000);
  game.Tap("tai");
  game.TapChip(50'000);  // before the reply
  game.ReplyToBet();
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "50,000");
}

TEST_F(TaiXiuTest, AReplyToABetLimitsTheNextAmountToTheGoldThatIsLeft) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.TapChip(1'000'000);
  game.Tap("tai");
  game.TapChip(500'000);  // before the reply
  game.ReplyToBet();
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "284,000");  // 1,284,000 minus the bet
}

TEST_F(TaiXiuTest, AReconnectClearsTheAmountOfABetWithoutAReply) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.TapChip(100'000);
  game.Tap("tai");
  game.ExpectNextMessage<Overunder::MyBettingToS>();                             // without a reply
  const auto noBet = game.MakeMessageWithVersion<Overunder::MyCurrentBetRes>();  // sent after a reconnect
  game.Push(noBet);
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "0");
}

void StartReconnect(ScriptedTaiXiuServer& game) {
  // The login request names a channel from this list.
  QuenvarConfigData::Instance().channelList.emplace_back().channelID = "TIENLEN:FREE-1";
  ReconnectManager::Instance()->SetEnable(true);
  ReconnectManager::Instance()->StartRestoreConnect();
  game.ExpectNextMessage<Base::LoginReq>();
}
// Replies to the client's login and the requests that follow. Then the list of the player's rounds has one entry.
void CompleteReconnect(ScriptedTaiXiuServer& game) {
  Common::LoginResult loginResult;
  loginResult.set_ret_code(Common::LoginResult::RET_RELOGIN_LOBBY);
  game.Reply(WithPayload<Base::LoginRes>(loginResult));
  game.ExpectNextMessage<Overunder::GameInfoToS>();
  game.SendRoundStateAndReplies(betting, /*secondsLeft=*/15);
  game.ExpectNextMessage<Overunder::MyHistoryBetToS>();
  auto history = game.MakeMessageWithVersion<Overunder::MyHistoryBetToC>();
  history.add_historylist()->set_game_no(game.gameNo - 1);
  game.Reply(history);
}

TEST_F(TaiXiuTest, AfterAReconnectAnOpenListOfOwnRoundsIsUpdated) {
  Show("<ReconnectManager/>");
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.OpenOwnRounds();
  StartReconnect(game);
  CompleteReconnect(game);
  EXPECT_EQ(ListedOwnRounds(game).size(), 1u);
}

TEST_F(TaiXiuTest, ATapRightAfterAReconnectPlacesNoBet) {
  Show("<ReconnectManager/>");
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.TapChip(100'000);
  StartReconnect(game);
  finger.TapImmediately(game.Chip(500'000));  // has no effect without a connection
  CompleteReconnect(game);
  stage.RunFor(0.4s);
  finger.TapImmediately(*game.popup->object.FindDescendant("tai"));
  stage.RunFor(1s);
  game.TapChip(500'000);
  game.Tap("tai");
  EXPECT_EQ(game.ExpectNextMessage<Overunder::MyBettingToS>().bet_money(), 600'000)
      << "100,000 were bet before the player could see that the second chip did not count";
}

TEST_F(TaiXiuTest, AResultThatWasNotShownYetDoesNotAppearInTheNextRound) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, /*secondsLeft=*/2);
  game.ThrowDice({5, 4, 3});
  game.PushResult(100'000);
  constexpr int64_t goldWithWin = 1'384'000;
  SetGold(goldWithWin);
  stage.RunFor(5s);     // the result is shown after seven seconds
  game.BeginBetting();  // earlier than announced
  stage.RunFor(3s);     // past the time when the result would be shown
  EXPECT_EQ(game.VisibleText("lbShowResultMoney"), "");
  EXPECT_EQ(game.VisibleText("lbMyMoney"), ToMoneyString(goldWithWin));
}

TEST_F(TaiXiuTest, AFinishedRoundIsListedOnce) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(betting, /*secondsLeft=*/2);
  stage.RunFor(0.1s);
  EXPECT_EQ(SumInHistory(game), "12");  // the newest round of MakeHistory
  for (int secondsLeft : {10, 6}) {     // the result of the same round arrives twice
    game.PushPhase(result, secondsLeft, {5, 4, 4});
    stage.RunFor(5.5s);
    EXPECT_EQ(SumInHistory(game), "13") << "the history did not update by itself";
  }
  EXPECT_EQ(SumInHistory(game, /*roundsAgo=*/1), "12") << "the history has the round twice";
  const std::string chat = game.VisibleText("chatMessage");
  EXPECT_EQ(chat.find("RESULT"), chat.rfind("RESULT")) << "the chat has the result twice";
}

TEST_F(TaiXiuTest, ABetOfAllGoldIsRoundedDownToThousands) {
  ScriptedTaiXiuServer game(*this);
  SetGold(300'500);
  game.OpenPopup();
  game.TapChip(500'000);  // more than the player has
  EXPECT_EQ(game.VisibleText("lbBettingMoney"), "300,000");
}

// In the first version, a bet counts only as far as bets on the other side match it.
TEST_F(TaiXiuTest, ABetWaitsForBetsOnTheOtherSide) {
  for (auto version : {Overunder::OVER_UNDER, Overunder::OVER_UNDER_V2}) {
    const bool isFirstVersion = version == Overunder::OVER_UNDER;
    const std::string wholeBet = "1,000K";
    const std::string matchedAtFirst = isFirstVersion ? "0" : wholeBet;
    const std::string matchedAfterOtherBet = isFirstVersion ? "550,000" : wholeBet;
    ScriptedTaiXiuServer game(*this, version);
    game.OpenPopup();
    stage.RunFor(0.4s);
    game.TapChip(1'000'000);
    game.Tap("tai");
    game.ReplyToBet(Overunder::OK, /*isWaiting=*/true);  // 19,450K on Tai against 16,820K on Xiu
    EXPECT_EQ(game.MatchedBetText("tai"), matchedAtFirst);
    EXPECT_EQ(game.VisibleText("lbTempBetting"), isFirstVersion ? "Chờ cân cửa: 1,000K" : "");
    game.xiuTotalAfterOtherBet = 19'000'000;  // 450K less than Tai had after the player's bet
    game.PushOtherBet("Thu Hà", UNDER, 2'180'000);
    EXPECT_EQ(game.MatchedBetText("tai"), matchedAfterOtherBet);
    ClosePopup(game);

    // Opening the other version must not change what was saved for this version.
    game.version = isFirstVersion ? Overunder::OVER_UNDER_V2 : Overunder::OVER_UNDER;
    game.OpenPopup();
    ClosePopup(game);
    game.version = version;

    game.OpenPopup(betting, /*secondsLeft=*/10, MakeOwnBet(OVER, 1'000'000));  // again 16,820K on Xiu
    EXPECT_EQ(game.MatchedBetText("tai"), matchedAtFirst);
    game.PushOtherBet("Quốc Bảo", UNDER, 2'180'000);
    EXPECT_EQ(game.MatchedBetText("tai"), matchedAfterOtherBet) << "the popup lost the matched part of the bet";
    ClosePopup(game);
  }
}

TEST_F(TaiXiuTest, AReopenedPopupShowsTheStateOfTheRound) {
  ScriptedTaiXiuServer game(*this);
  PlayerPrefs::Set("MyTOTAL_BETTING", "500000");  // saved when the popup was closed after the bet
  for (auto [phase, secondsLeft] : {std::pair(betting, 3), {result, 8}, {result, 5}, {result, 1}}) {
    game.OpenPopup(phase, secondsLeft, MakeOwnBet(UNDER, 500'000), {1, 2, 3});
    stage.RunFor(0.1s);
    EXPECT_EQ(game.MatchedBetText("xiu"), "500,000") << phase << ' ' << secondsLeft;
    const bool areDiceShown = phase == result && secondsLeft > 1;
    EXPECT_EQ(stage.Find("rootAnimator").IsActive(), areDiceShown);
    const bool isSumShown = secondsLeft == 5;  // the sum appears now; a popup that opens later does not show it
    EXPECT_EQ(game.VisibleText("lbSum"), isSumShown ? "6" : "");
    EXPECT_EQ(SumInHistory(game), "12") << "the history differs from the server's list";
    ClosePopup(game);
  }
}

TEST_F(TaiXiuTest, ALatePlayerStillSeesWhatTheyWon) {
  ScriptedTaiXiuServer game(*this);
  game.netInStateReply = 500'000;
  game.OpenPopup(result, /*secondsLeft=*/2, MakeOwnBet(OVER, 500'000), {5, 4, 3});
  stage.RunFor(0.1s);
  EXPECT_EQ(game.VisibleText("lbShowResultMoney"), "+500,000");
}

TEST_F(TaiXiuTest, ARepeatedResultIsListedOnce) {
  ScriptedTaiXiuServer game(*this);
  game.netInStateReply = 500'000;
  game.OpenPopup(result, /*secondsLeft=*/4, MakeOwnBet(OVER, 500'000), {5, 4, 3});
  game.ExpectNextMessage<Overunder::GameHistoryToS>();  // the popup requests the finished round
  game.Reply(game.MakeHistory(60));
  game.OpenOwnRounds();
  stage.RunFor(1.2s);        // the popup shows the result and lists the round
  game.PushResult(500'000);  // the same result again
  stage.RunFor(untilOwnRoundIsListed);
  auto& ownRounds = ListedOwnRounds(game);
  ASSERT_EQ(ownRounds.size(), 1u);
  EXPECT_EQ(std::any_cast<MyBetListItemInfo>(ownRounds[0]).choose(), OVER);
}

TEST_F(TaiXiuTest, AnotherPlayersResultIsNotListed) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.OpenOwnRounds();
  auto otherResult = game.MakeResult(500'000);
  otherResult.set_plazio_id(otherResult.plazio_id() + "2");  // only begins like the local player's id
  game.Push(otherResult);
  stage.RunFor(untilOwnRoundIsListed);
  EXPECT_EQ(ListedOwnRounds(game).size(), 0u);
}

TEST_F(TaiXiuTest, AnOpenListOfOwnRoundsGetsTheFinishedRound) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.TapChip(100'000);
  game.Tap("xiu");
  game.ReplyToBet();
  game.OpenOwnRounds();
  game.ThrowDice({5, 4, 3});
  game.PushResult(-100'000);
  stage.RunFor(untilOwnRoundIsListed);
  EXPECT_TRUE(game.popup->object.GetInTree<TaiXiuMyBetListUI>()->IsActive())
      << "the list closed while the player read it";
  EXPECT_EQ(ListedOwnRounds(game).size(), 1u);
}

// Without the game, the chat would get no messages.
TEST_F(TaiXiuTest, TheChatClosesWithTheGame) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.Tap("myChattingUI");
  stage.RunFor(0.5s);
  ASSERT_TRUE(PopupUtil::FindPopup<PopupChatting>());
  stage.SetAppInBackground(true);
  stage.Step();
  stage.SetAppInBackground(false);  // closes the game
  stage.RunFor(0.5s);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTaiXiu>());
  EXPECT_FALSE(PopupUtil::FindPopup<PopupChatting>());
}

TEST_SCENE(TheHistoryShowsOnlyTheLastRounds) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.Tap("btnHistory");
  game.ExpectNextMessage<Overunder::GameHistoryToS>();
  game.Reply(game.MakeHistory(80));
  game.Tap("btnRanking");  // so that the screenshot shows both panes
  game.ExpectNextMessage<Overunder::TopRankToS>();
  auto ranking = game.MakeMessageWithVersion<Overunder::TopRankToC>();
  for (int i = 0; i < 10; ++i) {
    auto& winner = *ranking.add_win_user_list();
    winner.set_nickname(i % 2 ? "Nguyễn Thị Hồng Hạnh" : "[ff0000]Minh");
    winner.set_win_money(98'500'000 / (i + 1));
  }
  game.Push(ranking);
  stage.RunFor(0.3s);
  game.SaveScreenshotIfRequested("history-ranking");
  EXPECT_EQ(SumInHistory(game), "9");  // the newest of the 80 rounds
  EXPECT_EQ(stage.Find("gridHistory").Children().size(), size_t(TaiXiuHistoryUI::NUMBER_HISTOTY_SHOW));
  EXPECT_EQ(stage.Find("gridTableHistory").Children().size(), size_t(TaiXiuHistoryUI::NUMBER_TABLE_HISTORY));
}

TEST_F(TaiXiuTest, AnEmptyRankingSaysThatThereAreNoWinners) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.Tap("btnRanking");
  game.ExpectNextMessage<Overunder::TopRankToS>();
  auto ranking = game.MakeMessageWithVersion<Overunder::TopRankToC>();
  ranking.set_status(Overunder::TopRankStatus(2));  // NO_DATA, whose name is also a system macro
  game.Push(ranking);
  EXPECT_EQ(game.VisibleText("lbRankingNoti"), Translate("@MiniGame_RankingEmpty"));
}

TEST_F(TaiXiuTest, TheListOfAllBetsHasEachBetOnce) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  for (int tap = 0; tap < 2; ++tap) {  // each time, the server sends the same bets
    game.Tap("btnBetList");
    game.ExpectNextMessage<Overunder::CurrentBetListDetailToS>();
    auto bets = game.MakeMessageWithVersion<Overunder::CurrentBetListDetailRes>();
    for (const char* name : {"a", "b", "c", "d", "e"}) {
      auto& bet = *bets.add_betlist();
      bet.set_nickname(name);
      bet.set_bet_money(50'000);
      bet.set_bet_type(name[0] % 2 ? OVER : UNDER);
    }
    game.Push(bets);
  }
  game.PushOtherBet("Thu Hà", UNDER, 2'000'000);
  std::string order;
  for (auto& row :
       game.popup->object.GetInTree<TaiXiuUserBettingListUI>()->object.GetInTree<InfiniteListPopulator>()->dataList) {
    order += std::any_cast<UserBetting>(row).name + ' ';
  }
  // The list has its first four bets in their order, and all later ones above them.
  EXPECT_EQ(order, "Thu Hà e a b c d ") << "a bet is listed twice, or a later one is not on top";
  stage.RunFor(0.3s);
  game.SaveScreenshotIfRequested("bets");
}

TEST_F(TaiXiuTest, TheListOfOwnRoundsHasRewardsForWinStreaks) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.Tap("btnMyBets");
  game.ExpectNextMessage<Overunder::MyHistoryBetToS>();
  auto rounds = game.MakeMessageWithVersion<Overunder::MyHistoryBetToC>();
  constexpr int64_t newYear2026 = 1'767'225'600'000;  // milliseconds since 1970
  constexpr int rewardedRound = 184'198, refundedRound = 184'190, lostRound = 184'188;
  for (int64_t number : {184'202, rewardedRound, refundedRound, lostRound}) {
    auto& round = *rounds.add_historylist();
    round.set_game_no(number);
    round.set_choose(number % 4 ? OVER : UNDER);
    round.set_result(number == lostRound ? Overunder::LOSE : Overunder::WIN);
    round.set_total_win_lose(number == lostRound ? -2'500'000 : 500'000);
    round.set_refund_money(number == refundedRound ? 100'000 : 0);
    round.set_bet_time(newYear2026 + number);
  }
  constexpr int unlistedRound = 4;
  for (int64_t number : {rewardedRound, unlistedRound}) {
    auto& streak = *rounds.add_winstreaklist();
    streak.set_game_no(number);
    streak.set_win_streak(5);
    streak.set_reward(50'000);
  }
  game.Reply(rounds);
  stage.RunFor(0.3s);
  game.SaveScreenshotIfRequested("own-rounds");
  auto& ownRounds = ListedOwnRounds(game);
  ASSERT_EQ(ownRounds.size(), 5u) << "a round or the reward is missing, or a reward has no round";
  EXPECT_TRUE(IsWinStreakRow(std::any_cast<MyBetListItemInfo>(ownRounds[1]))) << "the reward is not above its round";
}

TEST_F(TaiXiuTest, AnOwnRoundKeepsItsColourWhileTheListScrolls) {
  auto& row = *Show("<TaiXiuMyBetListItem/>").Get<TaiXiuMyBetListItem>();
  const Sprite& background = *row.object.FindDescendant("spBG")->Get<Sprite>();
  const auto colourOf = [&](int64_t gameNo) {
    MyBetListItemInfo round;
    round.set_game_no(gameNo);
    row.Set(round);  // the list calls this each time the round scrolls into view
    return background.colour;
  };
  const Colour colour = colourOf(184'202);
  EXPECT_NE(colour, colourOf(184'203)) << "two rounds in a row look like one";
  for (int i = 0; i < 20; ++i) EXPECT_EQ(colourOf(184'202), colour);
}

TEST_F(TaiXiuTest, AnOpenListOfOwnRoundsIsNotRequestedAgain) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.OpenOwnRounds();
  game.Tap("btnMyBets");
  game.Tap("btnRanking");
  game.ExpectNextMessage<Overunder::TopRankToS>();  // the next message, so the list was not requested in between
}

TEST_F(TaiXiuTest, WinsInARowAreCountedAndRewarded) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup(result, /*secondsLeft=*/9);
  const auto count = [&] { return game.VisibleText("countWinStreakText"); };
  auto streakAtOpening = game.MakeMessageWithVersion<Overunder::WinStreakReply>();
  streakAtOpening.set_win_streak(4);
  game.Push(streakAtOpening);
  stage.RunFor(0.1s);
  EXPECT_EQ(count(), "4");
  auto rewardedStreak = game.MakeMessageWithVersion<Overunder::WinStreakToC>();
  rewardedStreak.set_win_streak(10);
  rewardedStreak.set_reward(200'000);
  rewardedStreak.set_ismaximum(true);
  game.Push(rewardedStreak);
  stage.RunFor(6.2s);  // the new count is shown after six seconds, the reward after seven
  EXPECT_EQ(count(), "10");
  stage.RunFor(1s);
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@PopupMessage_WinStreakReward"), "200,000", 10));
  EXPECT_EQ(count(), "") << "the count did not start again";
}

TEST_F(TaiXiuTest, TheInfoButtonOpensTheTutorial) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  game.Tap("info");
  stage.RunFor(0.3s);
  game.SaveScreenshotIfRequested("help");
  EXPECT_TRUE(PopupUtil::FindPopup<PopupTutorial>());
}

void PushChat(ScriptedTaiXiuServer& game, const char* nickname, const std::string& words) {
  auto chat = game.MakeMessageWithVersion<Overunder::ChatMiniMessageToC>();
  chat.set_nickname(nickname);
  chat.set_message(words);
  game.Push(chat);
}
std::string ShownMessage(const char* nickname, const std::string& words) {
  const bool isOwn = nickname == std::string("Minh Châu");  // the local player
  return (isOwn ? "[dddddd]" : "[999999]") + PlayerText(nickname).EscapedForMarkup() + " : " +
         PlayerText(words).EscapedForMarkup() + "[-]";
}
const std::string messageSeparator(5, ' ');

TEST_F(TaiXiuTest, TheChatShowsTheLastThreeMessages) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  for (const char* words : {"một", "hai", "[ff0000]ba"}) PushChat(game, "Thu Hà", words);
  PushChat(game, "Minh Châu", "bốn");
  auto otherChat = game.MakeMessageWithVersion<Overunder::ChatMiniMessageToC>();
  otherChat.set_service_id(Overunder::OVER_UNDER_V2);  // the other version, whose chat is not shown
  otherChat.set_message("năm");
  game.Push(otherChat);
  stage.RunFor(0.1s);
  game.SaveScreenshotIfRequested("chat");
  EXPECT_EQ(game.VisibleText("chatMessage"), ShownMessage("Thu Hà", "hai") + messageSeparator +
                                                 ShownMessage("Thu Hà", "[ff0000]ba") + messageSeparator +
                                                 ShownMessage("Minh Châu", "bốn"));
}

TEST_F(TaiXiuTest, ALongMessageLeavesLessSpaceForOlderOnes) {
  ScriptedTaiXiuServer game(*this);
  game.OpenPopup();
  for (const char* words : {"hai", "[ff0000]ba"}) PushChat(game, "Thu Hà", words);
  PushChat(game, "Minh Châu", "bốn");
  const char* longMessage = "Lại Tài rồi, ván này em theo Xỉu, ai theo em thì đặt nhanh kẻo hết giờ nhé!";
  PushChat(game, "Minh Châu", longMessage);
  EXPECT_EQ(game.VisibleText("chatMessage"),
            ShownMessage("Minh Châu", "bốn") + messageSeparator + ShownMessage("Minh Châu", longMessage));
}

}  // namespace
}  // namespace plazio
