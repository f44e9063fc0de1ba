// The popup of the dice game. All players bet on the sum of three dice, which are thrown every forty seconds.
#pragma once
#include "games/taixiu/chat.h"
#include "games/taixiu/lists.h"
#include "games/taixiu/own_bet.h"
#include "games/taixiu/popup_parts.h"
#include "toolkit/popup_base.h"

namespace plazio {

// Shows the rounds, which the server runs, and sends the player's bets.
class PopupTaiXiu : public PopupBase {
 public:
  enum State { Betting = 400, Result = 300 };  // phases of a round, as numbered by the server

  static constexpr int64_t ANCHOR_MONEY = 1000;           // a bet of all gold is rounded down to whole thousands
  static constexpr int64_t MAX_GOLD_BET = 5'000'000'000;  // the limit if the server has not sent one
  // Values of the chips.
  static constexpr int64_t bettingMoneyList[] = {50'000,    100'000,    500'000,    1'000'000,
                                                 5'000'000, 10'000'000, 50'000'000, 200'000'000};

  // Largest total bet in a round for each version, as sent by the server.
  static inline PerRun<std::map<Overunder::MiniGameType, int64_t>> maxBetPerRound;

  // ---- messages from the server, passed on by TaiXiuNetworkReceiver

  void SetTaiXiuInfo(const Overunder::GameInfoReply& reply);              // the requested state of the round
  void SetGameInfo(const Overunder::GameInfoToC& info);                   // a phase has begun
  void UpdateCurrentBettingInfo(const Overunder::MyBettingReply& reply);  // the player's bet was accepted or refused
  // Restores the player's bet in this round after the popup was opened, or after a reconnect.
  void ShowMyCurrentBetInfo(const Overunder::MyCurrentBetRes& bet);
  // Shows another player's bet. It may also match a part of this player's bet, which counts from then on.
  void ShowChannelUserBettingInfo(const Overunder::OtherUserBettingToC& bet);
  // Shows what the player has won or lost, and updates their gold, in the last three seconds of the round.
  // `remainingTime`: until the next round. Also clears the amount that was selected with the chips.
  void ShowResult(const Overunder::OverUnderResult& result, Seconds remainingTime);
  // Replaces the shown results of past rounds.
  void ShowTableGameHistory(const Overunder::GameHistoryRes& history) { history_->ShowTableGameHistory(history); }
  void ShowTabBetListDetail(const Overunder::CurrentBetListDetailRes& bets);  // fills the list of all bets, if open
  void ShowTableMyHistory(const Overunder::MyHistoryBetToC& history);         // not used by the app
  // Shows the rounds in which the player has bet. `rounds` also has an entry for each win streak's reward. If it is
  // empty, the shown list stays.
  void ShowTableMyHistoryWinStreak(const std::vector<Overunder::MyHistoryBetDetail>& rounds);
  void ShowTableRanking(const Overunder::TopRankToC& ranking);  // today's top winners

  // Removes what the previous round has left, and subscribes to taps on the chips and to changes of the player's gold.
  void OnActive() override;
  void OnFirstFrame() override;                     // sets the bet limit of the opened version, and the player's gold
  void OnPause(bool paused) override;               // closes the popup when the player returns to the app
  void OnReceiveEscape() override { OnBtnBack(); }  // closes the popup

 private:
  // ---- the round
  void ShowSecondsLeft(int seconds);
  // Shows the seconds for bets or, in the result phase, the sum of the dice and then the player's new gold. `time`:
  // seconds until the phase `state` ends.
  Routine CountDown(int time, int state, int64_t gameNo);
  void ShowSumAndWinningSide();
  void AddRoundToChatAndHistory(int64_t gameNo);  // does nothing if the round was already added
  // Plays a recorded throw, after which the dice show `dice`.
  void ShowRollingDice3DNow(int recording, const std::array<int, 3>& dice);
  template <class M> void ShowTotals(const M& info);
  void ResetAllInfoBetting();  // removes all bets and results of the previous round
  // After `delay`, shows what the player has won or lost, and updates the player's gold and list of rounds.
  Routine ApplyRoundResult(Overunder::OverUnderResult result, Seconds delay);
  // Does nothing if the list of the player's rounds is closed, or if the result belongs to another player.
  void AddToOpenListOfOwnRounds(const Overunder::OverUnderResult& result);

  // ---- betting

  // Adds the value of the chip to the amount that a tap on a side will bet. If the player has less gold, selects all of
  // it. If the limit of the round is exceeded, selects nothing.
  void OnClickBetting(int64_t chip);
  void OnBettingForTai() { BetSelectedAmountOn(TaiXiuBettingType::TAI); }  // a tap on Tai bets the selected amount
  void OnBettingForXiu() { BetSelectedAmountOn(TaiXiuBettingType::XIU); }  // a tap on Xiu bets the selected amount
  void BetSelectedAmountOn(TaiXiuBettingType side);   // if no amount is selected, highlights the chips instead
  void ResetMoneyBetting() { SetSelectedAmount(0); }  // the player has tapped on "Clear" beside the chips
  void SetSelectedAmount(int64_t money);              // sets the amount that a tap on a side will bet
  void ShowMaxBetMessage() const;
  void UpdateBetHints();                 // shown on the sides where a tap would place a bet
  void SetAvailableGold(int64_t money);  // shows the gold that the player can still bet
  // Shows the gold that the server has sent. Must not be called before the dice show the result, because the gold may
  // already include the win.
  void SetAvailableGoldFromMyInfo();
  void UpdateGoldWhileBetting() {
    if (currentStateGame_ == Betting) SetAvailableGoldFromMyInfo();
  }
  void ShowMyBet();
  // Returns the amount that the limit of the round still allows. The player may have less gold.
  int64_t RemainingBetLimit() const { return maxGoldBetting_ - myBet_.ConfirmedBetAmount(); }
  // Shows a bet that moves from `from` to the pot of its side. `name`: the player's nickname; empty for the player on
  // this device.
  void AnimateBetToPot(Object& from, Overunder::BettingType side, const std::string& name, int64_t money);
  void UpdateGoldRealTime();  // requests the player's gold from the server
  // Closes the popup, requests the player's gold, and saves what ShowMyCurrentBetInfo needs to restore the bet.
  void OnBtnBack();

  // ---- the panes

  void OnBtnHistory();             // opens the table of past rounds
  void OnBtnBetListDetail();       // opens the list of all bets in this round
  void OnBtnRanking();             // opens the ranking of today's winners
  void OnBtnBettingUserHistory();  // opens the list of rounds in which the player has bet
  void OnBtnShowInfo();            // opens the tutorial of this version
  void ClosePanes();
  void ShowBettingRealTime(const UserBetting& bet);  // adds the bet to the list of bets, if that is open

  int64_t gameNo_ = 0;            // number of the running round
  int64_t diceGameNo_ = 0;        // number of the round that `dice_` belongs to
  int64_t lastGameNoInChat_ = 0;  // number of the last round whose result was added to the chat and to the past rounds
  // The popup was opened while a result was shown. The server's list of past rounds may already have this result, so
  // the client does not add it, but requests the list again.
  bool isShowingResult_ = false;
  int64_t currentBettingMoney_ = 0;  // amount that was selected with the chips and not bet yet
  TaiXiuOwnBet myBet_;
  int64_t maxGoldBetting_ = MAX_GOLD_BET;  // largest total bet in a round
  int64_t myMoney_ = 0;                    // the player's gold as shown, without the bets
  // Bets of all players in the last GameInfoReply. The client requests it when the popup opens, and after a reconnect.
  int64_t taiTotalInStateReply_ = 0, xiuTotalInStateReply_ = 0;
  std::array<int, 3> dice_{};       // of the last result
  int currentStateGame_ = Betting;  // a State
  // `countDown_`: runs CountDown, in both phases of a round. `roundResultRoutine_`: runs ApplyRoundResult.
  RunningRoutine countDown_, roundResultRoutine_;

  Ref<TaiXiuHistoryUI> history_;
  Ref<TaiXiuChatManager> myChattingUI_;  // the last chat messages of all players
  Ref<TaiXiuSideUI> tai_, xiu_;          // the two sides to bet on
  // Panes that can cover the sides to bet on. `left_`: past rounds, and all bets of this round. `right_`: the ranking,
  // and the player's own rounds.
  Ref<TaiXiuPaneUI> left_, right_;
  Ref<TaiXiuUserBettingListUI> myUserBetListUI_;  // bets of all players, not only this one's
  Ref<TaiXiuMyBetListUI> myBetListUI_;            // rounds in which the player has bet
  Ref<Panel> clock_;
  Ref<Object> resultBetting_;     // the gold that the player has won or lost in the round
  Ref<Object> betSum_;            // panel with the selected amount; the player's bet moves from here to its side
  Ref<Object> gridTableRanking_;  // the rows of the ranking
  Ref<Sprite> countDownRing_;
  Ref<Sprite> showResultBox_;  // picture of the winning side, with the sum of the dice
  // `lbBettingMoney_`: the amount that was selected with the chips. `lbShowResultMoney_`: the gold that the player has
  // won or lost. `lbSum_`: the sum of the dice. `lbRankingNoti_`: says why the ranking is empty.
  Ref<Label> countDownTaiXiuLabel_, lbGameNo_, lbMyMoney_, lbBettingMoney_, lbShowResultMoney_, lbSum_, lbRankingNoti_;
  Ref<Animator> rootAnimator_;                      // plays the recorded throws of the dice
  std::vector<Ref<GameButton>> bettingListButton_;  // the chips, in the order of bettingMoneyList
  std::vector<Ref<Object>> transformUsers_;         // positions from which other players' bets move to the pots
  TemplateRef bettingUserItem_, rankingItem_;       // templates for a bet that moves to its pot, and for a ranking row
  FIELDS(PopupTaiXiu, PopupBase, OnBettingForTai, OnBettingForXiu, ResetMoneyBetting, OnBtnBack, OnBtnHistory,
         OnBtnBetListDetail, OnBtnRanking, OnBtnBettingUserHistory, OnBtnShowInfo, history_, myChattingUI_, tai_, xiu_,
         left_, right_, myUserBetListUI_, myBetListUI_, clock_, resultBetting_, betSum_, gridTableRanking_,
         countDownRing_, showResultBox_, countDownTaiXiuLabel_, lbGameNo_, lbMyMoney_, lbBettingMoney_,
         lbShowResultMoney_, lbSum_, lbRankingNoti_, rootAnimator_, bettingListButton_, transformUsers_,
         bettingUserItem_, rankingItem_)
};

}  // namespace plazio
