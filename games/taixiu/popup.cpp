// The rounds and the local player's bets. The panes are in popup_panes.cpp.
#include "games/taixiu/popup.h"

#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "games/taixiu/network_receiver.h"
#include "lobby/lobby_scene.h"
#include "session/tracking.h"
#include "toolkit/indicator.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"
#include "toolkit/random.h"
#include "widgets/dice.h"

namespace plazio {

COMPONENT(PopupTaiXiu)

namespace {

// Length of the two phases of a round. When the server's message has exactly this time, the phase has just begun.
constexpr int bettingSeconds = 30, resultPhaseSeconds = 10;
constexpr int warningSeconds = 5;  // the last seconds for bets, shown in red
// Steps of the result phase.
constexpr int lastBetReplyAtSecondsLeft = 7, showSumAtSecondsLeft = 5, requestHistoryAtSecondsLeft = 4,
              updateGoldAtSecondsLeft = 3;

// The top faces of the three dice at the end of each recorded throw, in the clips Throw0 to Throw14.
constexpr std::array<int, 3> listSide[] = {{1, 5, 3}, {4, 2, 4}, {6, 2, 1}, {4, 1, 3}, {6, 3, 4},
                                           {1, 6, 1}, {3, 2, 2}, {4, 2, 3}, {6, 2, 1}, {3, 6, 6},
                                           {5, 2, 4}, {3, 6, 1}, {1, 3, 2}, {2, 5, 3}, {5, 4, 1}};
constexpr int shortThrowIndex = 0;  // for a popup that opens while the dice are thrown

}  // namespace

void PopupTaiXiu::OnActive() {
  ResetAllInfoBetting();
  ListenUntilInactive(MyInfo::Instance().changed, &PopupTaiXiu::OnMyInfoChanged);
  for (size_t i = 0; i < bettingListButton_.size(); ++i) {
    ListenUntilInactive(bettingListButton_[i]->clicked.Add([this, i] { OnClickBetting(bettingMoneyList[i]); }));
  }
}

void PopupTaiXiu::OnFirstFrame() {
  if (auto limit = maxBetPerRound->find(openedTaiXiuVersion); limit != maxBetPerRound->end() && limit->second > 0) {
    maxGoldBetting_ = limit->second;
  }
  SetAvailableGold(MyInfo::Instance().GameMoney());
  FacebookTrackingManager::LogPlazioEvent("Open TaiXiu", MyInfo::Instance().PlazioID(), myMoney_);
}

void PopupTaiXiu::OnPause(bool paused) {
  if (!paused) OnBtnBack();  // the popup may have missed messages about the rounds
}

void PopupTaiXiu::OnBtnBack() {
  UpdateGoldRealTime();
  // The second version of the game must not overwrite the first one's values. ACCEPT_BETTING is never read.
  if (myBet_.NeedsMatchingBets()) {
    PlayerPrefs::Set("ACCEPT_BETTING", std::to_string(myBet_.MatchedAmount()));
    PlayerPrefs::Set("MyTOTAL_BETTING", std::to_string(myBet_.TotalNeededOnOtherSide()));
  }
  Hide();
}

void PopupTaiXiu::UpdateGoldRealTime() { RefreshBalancesInLobby(); }

// ---- the round ------------------------------------------------------------------------------------
void PopupTaiXiu::SetTaiXiuInfo(const Overunder::GameInfoReply& reply) {
  Indicator::Instance()->Hide("SetTaiXiuInfo");
  isShowingResult_ = reply.current_state() == Result;
  if (isShowingResult_) myBet_.betType = TaiXiuBettingType::NONE;
  taiTotalInStateReply_ = reply.total_over_money();
  xiuTotalInStateReply_ = reply.total_under_money();
  SetGameInfo(ToGameInfoWithoutBets(reply));
  // SetGameInfo throws the dice only at the beginning of the phase. Later, a short throw shows them, unless the next
  // round is about to begin.
  const int secondsLeft = reply.time_count();
  if (isShowingResult_ && secondsLeft > 1 && secondsLeft < resultPhaseSeconds) {
    ShowRollingDice3DNow(shortThrowIndex, DiceOf(reply));
  }
  ShowTotals(reply);
  if (reply.has_result()) ShowResult(reply.result(), Seconds(secondsLeft));
}

void PopupTaiXiu::SetGameInfo(const Overunder::GameInfoToC& info) {
  const bool isNewRound = info.game_no() != gameNo_;
  const bool hasFullBettingTime = info.time_count() == bettingSeconds;
  const bool wasBettingClosed = myBet_.AreBetRepliesOver();
  const bool isBettingOpening =
      info.current_state() == Betting && (isNewRound || hasFullBettingTime || wasBettingClosed);
  gameNo_ = info.game_no();
  lbGameNo_->text = "#" + ToCommaString(gameNo_);
  currentStateGame_ = info.current_state();
  countDown_.Stop();
  if (isNewRound || isBettingOpening) ResetAllInfoBetting();
  if (info.current_state() == Result) {
    clock_->object.SetActive(false);
    if (info.time_count() == resultPhaseSeconds) {
      ShowRollingDice3DNow(RandomBetween(shortThrowIndex + 1, int(std::size(listSide)) - 1), DiceOf(info));
    }
    if (gameNoOfDice_ != gameNo_) dice_ = DiceOf(info);  // later messages of the same round don't change the dice
    gameNoOfDice_ = gameNo_;
  } else if (info.current_state() == Betting) {
    isShowingResult_ = false;
    if (isNewRound) RefreshAvailableGold();  // the gold is not updated while the dice are thrown
    clock_->object.SetActive(true);
    if (isBettingOpening) myBet_.betType = TaiXiuBettingType::ISBETTING;
  } else {
    return Logger::Warning("GameInfoToC is wrong-->" + ToLogText(info));
  }
  UpdateBetHints();
  countDown_ = Start(CountDown(info.time_count(), info.current_state(), info.game_no()));
}

Routine PopupTaiXiu::CountDown(int time, int state, int64_t gameNo) {
  if (time < 0) Logger::Warning("Server send TimeCountDown Wrong!" + std::to_string(time));
  for (int secondsLeft = time; secondsLeft > 0; --secondsLeft) {
    if (state == Betting) {
      ShowSecondsLeftToBet(secondsLeft);
    } else {
      if (secondsLeft <= updateGoldAtSecondsLeft) RefreshAvailableGold();
      if (secondsLeft <= lastBetReplyAtSecondsLeft) myBet_.betType = TaiXiuBettingType::NONE;
      if (secondsLeft == showSumAtSecondsLeft) {
        ShowSumAndWinningSide();
        AddResultToChatAndHistory(gameNo);
      }
      if (secondsLeft == requestHistoryAtSecondsLeft && isShowingResult_) {
        TaiXiuNetworkReceiver::Instance()->ReqGameHistoryToS();
      }
    }
    co_await 1s;
  }
}

void PopupTaiXiu::ShowSecondsLeftToBet(int seconds) {
  const bool isWarning = seconds <= warningSeconds;
  countDownTaiXiuLabel_->text = std::to_string(seconds);
  countDownTaiXiuLabel_->colour = isWarning ? Colour{240, 84, 63} : Colour{247, 236, 214};
  countDownRing_->picture = isWarning ? "round-ring-late" : "round-ring";
  countDownRing_->amount = static_cast<float>(seconds) / bettingSeconds;
  countDownRing_->FillTo(static_cast<float>(seconds - 1) / bettingSeconds, 1s).With(Linear);
  if (isWarning) clock_->PunchScale({0.12f, 0.12f}, 0.3s);
}

void PopupTaiXiu::ShowSumAndWinningSide() {
  const int sum = dice_[0] + dice_[1] + dice_[2];
  showResultBox_->object.SetActive(true);
  showResultBox_->picture = SidePicture(IsTai(sum), "effect_");
  lbSum_->text = std::to_string(sum);
  lbSum_->colour = TextColourOn(IsTai(sum));
  // Three ones are also a win for Xiu, but without this effect.
  if (sum > 3) (IsTai(sum) ? tai_ : xiu_)->ShowWin(true);
}

void PopupTaiXiu::AddResultToChatAndHistory(int64_t gameNo) {
  const int sum = dice_[0] + dice_[1] + dice_[2];
  const bool areDiceKnown = sum >= 3;
  if (!areDiceKnown || gameNo == lastGameNoAddedToHistory_) return;
  lastGameNoAddedToHistory_ = gameNo;
  myChattingUI_->AddMessageResult(sum, gameNo);
  // If the popup opened, or the client reconnected, in this phase, CountDown requests the whole list instead.
  if (!isShowingResult_) history_->ResetHistoryUI(dice_);
}

void PopupTaiXiu::ShowRollingDice3DNow(int recording, const std::array<int, 3>& dice) {
  rootAnimator_->object.SetActive(true);
  size_t i = 0;
  rootAnimator_->object.ForEachInTree<Dice3D>([&](Dice3D& die) {
    die.SetDiceMaterial(listSide[recording][i], dice[i]);
    ++i;
  });
  rootAnimator_->Play("Throw" + std::to_string(recording));
}

template <class M> void PopupTaiXiu::ShowTotals(const M& info) {
  tai_->ShowTotals(info.total_over_money(), info.total_over_player());
  xiu_->ShowTotals(info.total_under_money(), info.total_under_player());
}

void PopupTaiXiu::ResetAllInfoBetting() {
  rootAnimator_->object.SetActive(false);
  showResultBox_->object.SetActive(false);
  goldChangeRoutine_.Stop();  // may still be waiting to show the last round's result
  resultBetting_->SetActive(false);
  for (TaiXiuSideUI* side : {tai_.Get(), xiu_.Get()}) {
    side->ShowWin(false);
    side->ShowTotals(/*money=*/0, /*playerCount=*/0);
    side->ShowOwnBet(/*matched=*/0, /*unmatched=*/0);
  }
  myBet_.ClearAmounts();
  SetSelectedAmount(0);
  myUserBetListUI_->ClearBetList();
}

void PopupTaiXiu::ShowResult(const Overunder::OverUnderResult& result, Seconds remainingTime) {
  constexpr Seconds resultTime = 3s;  // how long the amount is visible
  SetSelectedAmount(0);
  goldChangeRoutine_.Stop();  // started by an earlier message
  goldChangeRoutine_ = Start(ShowAndApplyGoldChange(result, remainingTime - resultTime));
}

Routine PopupTaiXiu::ShowAndApplyGoldChange(Overunder::OverUnderResult result, Seconds delay) {
  if (delay > 0s) co_await delay;
  const int64_t won = result.change_money(), net = result.total_win_lose_money();  // after a loss, `won` is 0
  resultBetting_->SetActive(true);
  lbShowResultMoney_->text = won > 0 ? "+" + ToMoneyString(won) : ToMoneyString(net);
  lbShowResultMoney_->colour = {};
  if (net < 0) lbShowResultMoney_->colour = lossColour;
  if (won > 0) lbShowResultMoney_->colour = gainColour;
  ShowMoneyAnimation(*lbShowResultMoney_);
  const bool hasGoldChanged = won > 0 || result.refund_money() > 0 || net;
  if (hasGoldChanged) SetAvailableGold(result.current_money());
  UpdateGoldRealTime();
  AddOwnRound(result);
}

void PopupTaiXiu::AddOwnRound(const Overunder::OverUnderResult& result) {
  const std::string ownId = MyInfo::Instance().PlazioID();
  if (ownId.empty() || result.plazio_id() != ownId || !myBetListUI_->IsActive()) return;
  const int64_t net = result.total_win_lose_money();
  Overunder::MyHistoryBetDetail round;
  round.set_choose(tai_->HasOwnBet() ? Overunder::OVER : Overunder::UNDER);
  round.set_change_money(net);
  round.set_total_win_lose(net);
  round.set_refund_money(result.refund_money());
  round.set_result(Overunder::REFUND);
  if (net > 0) round.set_result(Overunder::WIN);
  if (net < 0) round.set_result(Overunder::LOSE);
  round.set_game_no(result.game_no());
  round.set_bet_time(UnixTimeInMilliseconds());
  myBetListUI_->AddItemToList(round);
}

// ---- betting --------------------------------------------------------------------------------------
void PopupTaiXiu::OnClickBetting(int64_t chip) {
  Logger::Info(Format("Click Betting[{0}]---->{1}", std::ranges::find(bettingMoneyList, chip) - bettingMoneyList,
                      ToMoneyString(chip)));
  if (currentStateGame_ == Result) return;
  ClosePanes();  // they cover the two sides to bet on
  const int64_t newAmount = currentBettingMoney_ + chip;
  if (newAmount > CurrentMoneyCanBetLeft()) {
    SetSelectedAmount(0);
    ShowMaxBetMessage();
  } else if (myMoney_ < ANCHOR_MONEY) {
    PopupUtil::ShowAlert(Translate("@MiniGame_NoGold"));
  } else if (newAmount > myMoney_) {
    SetSelectedAmount(myMoney_ / ANCHOR_MONEY * ANCHOR_MONEY);
    FacebookTrackingManager::LogPlazioEvent("All-in_TaiXiu", MyInfo::Instance().PlazioID(), currentBettingMoney_);
  } else {
    SetSelectedAmount(newAmount);
  }
}

void PopupTaiXiu::ShowMaxBetMessage() const {
  PopupUtil::ShowAlert(Format(Translate("@MiniGame_OverGold"), ToMoneyString(maxGoldBetting_)));
}

void PopupTaiXiu::SetSelectedAmount(int64_t money) {
  currentBettingMoney_ = money;
  lbBettingMoney_->text = ToCommaString(money);
  ShowMoneyAnimation(*lbBettingMoney_);
  UpdateBetHints();
}

void PopupTaiXiu::UpdateBetHints() {
  const bool isOpen = currentBettingMoney_ > 0 && currentStateGame_ == Betting;
  tai_->ShowBetHint(isOpen && myBet_.CanBetOn(TaiXiuBettingType::TAI));
  xiu_->ShowBetHint(isOpen && myBet_.CanBetOn(TaiXiuBettingType::XIU));
}

void PopupTaiXiu::RefreshAvailableGold() {
  const int64_t money = MyInfo::Instance().GameMoney();
  if (money != myMoney_) SetAvailableGold(money);
}

void PopupTaiXiu::SetAvailableGold(int64_t money) {
  myMoney_ = money;
  lbMyMoney_->text = ToMoneyString(money);
  ShowMoneyAnimation(*lbMyMoney_);
}

void PopupTaiXiu::BetSelectedAmount(TaiXiuBettingType side) {
  const bool isBettingClosed = myBet_.AreBetRepliesOver() || currentStateGame_ == Result;
  if (isBettingClosed) return Logger::Info("Is Show Result. Can not Betting now");
  if (!myBet_.CanBetOn(side)) return;
  if (!currentBettingMoney_) {
    for (const auto& chip : bettingListButton_) {  // shows where a bet starts
      chip->ScaleTo(1.2f, 0.12s).Then([&chip] { chip->ScaleTo(1, 0.12s); });
    }
    return;
  }
  // The label shows the amount until the server replies.
  const int64_t amount = std::exchange(currentBettingMoney_, 0);
  TaiXiuNetworkReceiver::Instance()->ReqMyBettingToS(
      side == TaiXiuBettingType::TAI ? Overunder::OVER : Overunder::UNDER, amount);
  myBet_.betType = side;
}

void PopupTaiXiu::UpdateCurrentBettingInfo(const Overunder::MyBettingReply& reply) {
  if (reply.status() == Overunder::OK) {
    Logger::Log("RcvMyBettingReply-->" + std::to_string(myBet_.MatchedAmount()));
    myBet_.AddConfirmedBet(reply);
    SetAvailableGold(myMoney_ - reply.bet_money());
  } else {
    const bool isFirstBet = !myBet_.ConfirmedBetAmount();
    Logger::Log(Format("RcvTaiXiuGameInfo---->BettingStatus.Fail-{0}--{1}", myMoney_, ToString(isFirstBet)));
    myBet_.HandleRefusedBet();
  }
  // If the player has already selected another amount, it must not exceed what they can bet now.
  const int64_t maxAmount = std::min(CurrentMoneyCanBetLeft(), myMoney_ / ANCHOR_MONEY * ANCHOR_MONEY);
  SetSelectedAmount(std::min(currentBettingMoney_, maxAmount));
  if (reply.status() == Overunder::MAX_BET_MONEY) return ShowMaxBetMessage();
  if (reply.status() != Overunder::OK) {
    const bool isClosed = reply.status() == Overunder::MAINTAINANCE;
    return PopupUtil::ShowAlert(Translate(isClosed ? "@MiniGame_Maintance" : "@MiniGame_BettingFail"));
  }
  AnimateBetToPot(*betSum_, reply.choose(), /*otherPlayerName=*/"", reply.bet_money());
  tai_->ShowMoney(reply.total_over_money());
  xiu_->ShowMoney(reply.total_under_money());
  ShowMyBet();
}

void PopupTaiXiu::ShowMyBet() {
  const int64_t matched = myBet_.MatchedAmount(), unmatched = myBet_.UnmatchedAmount();
  if (myBet_.betType == TaiXiuBettingType::TAI) tai_->ShowOwnBet(matched, unmatched);
  if (myBet_.betType == TaiXiuBettingType::XIU) xiu_->ShowOwnBet(matched, unmatched);
}

void PopupTaiXiu::ShowMyCurrentBetInfo(const Overunder::MyCurrentBetRes& bet) {
  // OnBtnBack saved this value.
  const int64_t savedTotalNeeded = std::atoll(PlayerPrefs::GetString("MyTOTAL_BETTING").c_str());
  if (myBet_.NeedsMatchingBets()) {
    PlayerPrefs::DeleteKey("ACCEPT_BETTING");
    PlayerPrefs::DeleteKey("MyTOTAL_BETTING");
  }
  myBet_.Restore(bet, taiTotalInStateReply_, xiuTotalInStateReply_, savedTotalNeeded);
  ShowMyBet();
  // Updates the label, which may still show an amount whose bet was lost with the connection.
  SetSelectedAmount(currentBettingMoney_);
}

void PopupTaiXiu::ShowChannelUserBettingInfo(const Overunder::OtherUserBettingToC& bet) {
  AnimateBetToPot(*transformUsers_[RandomBetween<size_t>(0, transformUsers_.size() - 1)], bet.choose(), bet.nickname(),
                  bet.bet_money());
  ShowBettingRealTime({bet.nickname(), bet.choose(), bet.bet_money(), UnixTimeInMilliseconds()});
  ShowTotals(bet);
  if (!myBet_.WaitingMode()) return;
  myBet_.ReturnAcceptMoney(bet.total_over_money(), bet.total_under_money());  // more of the bet may count now
  ShowMyBet();
}

void PopupTaiXiu::AnimateBetToPot(Object& from, Overunder::BettingType side, const std::string& otherPlayerName,
                                  int64_t money) {
  Clone(*bettingUserItem_.prototype, &from).Get<TaiXiuBettingItem>()->ShowBettingUser(side, otherPlayerName, money);
}

}  // namespace plazio
