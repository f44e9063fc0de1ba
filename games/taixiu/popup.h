#pragma once
#include "games/taixiu/chat.h"
#include "games/taixiu/lists.h"
#include "games/taixiu/own_bet.h"
#include "games/taixiu/popup_parts.h"
#include "toolkit/popup_base.h"

namespace plazio {

// The popup of the dice game. All players bet on the sum of three dice, which the server throws every forty seconds.
class PopupTaiXiu : public PopupBase {
 public:
  enum State { Betting = 400, Result = 300 };  // phases of a round, as protocol values

  static constexpr int64_t ANCHOR_MONEY = 1000;           // a bet of all gold is rounded down to whole thousands
  static constexpr int64_t MAX_GOLD_BET = 5'000'000'000;  // the limit for a round until the server sends one
  // Values of the chips.
  static constexpr int64_t bettingMoneyList[] = {50'000,    100'000,    500'000,    1'000'000,
                                                 5'000'000, 10'000'000, 50'000'000, 200'000'000};

  // The server's limit for one player's bets in a round, for each version of this game.
  static inline PerRun<std::map<Overunder::MiniGameType, int64_t>> maxBetPerRound;

  // ---- messages from the server, passed on by TaiXiuNetworkReceiver

  void SetTaiXiuInfo(const Overunder::GameInfoReply& reply);              // the requested state of the round
  void SetGameInfo(const Overunder::GameInfoToC& info);                   // when a phase begins
  void UpdateCurrentBettingInfo(const Overunder::MyBettingReply& reply);  // the reply to a bet
  // Restores the local player's bet when the popup opens, and after a reconnect.
  void ShowMyCurrentBetInfo(const Overunder::MyCurrentBetRes& bet);
  // Shows another player's bet, which may match a part of the local player's bet (see TaiXiuOwnBet).
  void ShowChannelUserBettingInfo(const Overunder::OtherUserBettingToC& bet);
  // In the last three seconds of the round, shows the gold won or lost and updates the balance. Clears the selected
  // amount immediately. `remainingTime` is the time until the next round.
  void ShowResult(const Overunder::OverUnderResult& result, Seconds remainingTime);
  void ShowTableGameHistory(const Overunder::GameHistoryRes& history) { history_->ShowTableGameHistory(history); }
  void ShowTabBetListDetail(const Overunder::CurrentBetListDetailRes& bets);  // fills the list of all bets, if open
  void ShowTableMyHistory(const Overunder::MyHistoryBetToC& history);         // unused
  // Shows the rounds in which the local player bet, and the rewards for win streaks. If `rounds` is empty, the old list
  // stays.
  void ShowTableMyHistoryWinStreak(const std::vector<Overunder::MyHistoryBetDetail>& rounds);
  void ShowTableRanking(const Overunder::TopRankToC& ranking);

  void OnActive() override;
  void OnFirstFrame() override;
  void OnPause(bool paused) override;  // closes the popup when the app returns from the background
  void OnReceiveEscape() override { OnBtnBack(); }

 private:
  // ---- the round
  void ShowSecondsLeftToBet(int seconds);
  // Shows the seconds left for bets. In the result phase, closes betting, shows the sum of the dice and then updates
  // the gold. The phase `state` ends in `time` seconds.
  Routine CountDown(int time, int state, int64_t gameNo);
  void ShowSumAndWinningSide();
  void AddResultToChatAndHistory(int64_t gameNo);  // does nothing if called again for the same round
  // Plays a recorded throw, after which the dice show `dice`.
  void ShowRollingDice3DNow(int recording, const std::array<int, 3>& dice);
  template <class M> void ShowTotals(const M& info);
  void ResetAllInfoBetting();  // clears the selected amount, and all bets and results of the previous round
  // Begins after `delay`. Also adds the round to the list of the local player's rounds.
  Routine ShowAndApplyGoldChange(Overunder::OverUnderResult result, Seconds delay);
  // Adds the round to the list of the local player's rounds, if open. Ignores results of other players.
  void AddOwnRound(const Overunder::OverUnderResult& result);

  // ---- betting

  // Adds the chip to the selected amount, which a tap on a side will bet. If the player has less gold, selects all
  // their gold. If the amount exceeds the limit of the round, selects nothing.
  void OnClickBetting(int64_t chip);
  void OnBettingForTai() { BetSelectedAmount(TaiXiuBettingType::TAI); }
  void OnBettingForXiu() { BetSelectedAmount(TaiXiuBettingType::XIU); }
  void BetSelectedAmount(TaiXiuBettingType side);     // highlights the chips if the amount is 0
  void ResetMoneyBetting() { SetSelectedAmount(0); }  // the button "Clear" beside the chips
  void SetSelectedAmount(int64_t money);
  void ShowMaxBetMessage() const;
  void UpdateBetHints();                 // shows a hint on each side where a tap would place a bet
  void SetAvailableGold(int64_t money);  // the gold that the player can still bet
  // Reads the gold from MyInfo. Don't call this while the dice are thrown, because MyInfo may already include the win.
  void RefreshAvailableGold();
  void OnMyInfoChanged() {
    if (currentStateGame_ == Betting) RefreshAvailableGold();
  }
  void ShowMyBet();
  // Returns the amount that the limit of the round still allows. The player may have less gold.
  int64_t CurrentMoneyCanBetLeft() const { return maxGoldBetting_ - myBet_.ConfirmedBetAmount(); }
  // Shows a bet that moves from `from` to the pot of its side. For the local player's bet, the name is empty.
  void AnimateBetToPot(Object& from, Overunder::BettingType side, const std::string& otherPlayerName, int64_t money);
  void UpdateGoldRealTime();  // requests the balance from the server
  void OnBtnBack();           // closes the popup and saves what ShowMyCurrentBetInfo needs to restore the bet

  // ---- the panes

  void OnBtnHistory();             // opens the table of past rounds
  void OnBtnBetListDetail();       // opens the list of all bets in this round
  void OnBtnRanking();             // opens the ranking of today's winners
  void OnBtnBettingUserHistory();  // opens the list of the local player's rounds
  void OnBtnShowInfo();            // opens the tutorial of this version of the game
  void ClosePanes();
  void ShowBettingRealTime(const UserBetting& bet);  // adds the bet to the list of all bets, if open

  int64_t gameNo_ = 0;
  int64_t gameNoOfDice_ = 0;              // number of the round that `dice_` belongs to
  int64_t lastGameNoAddedToHistory_ = 0;  // see AddResultToChatAndHistory
  // True only if the popup opened, or the client reconnected, in this result phase. The client then requests the list
  // of past rounds instead of adding this round, because the server's list may already contain it.
  bool isShowingResult_ = false;
  int64_t currentBettingMoney_ = 0;  // the selected amount
  TaiXiuOwnBet myBet_;
  int64_t maxGoldBetting_ = MAX_GOLD_BET;  // the most that the player can bet in a round
  int64_t myMoney_ = 0;                    // the gold that the player can still bet
  // Bets of all players in the last GameInfoReply, which arrives when the popup opens and after a reconnect.
  int64_t taiTotalInStateReply_ = 0, xiuTotalInStateReply_ = 0;
  std::array<int, 3> dice_{};       // the last result
  int currentStateGame_ = Betting;  // a State
  RunningRoutine countDown_;
  RunningRoutine goldChangeRoutine_;

  Ref<TaiXiuHistoryUI> history_;
  Ref<TaiXiuChatManager> myChattingUI_;
  Ref<TaiXiuSideUI> tai_, xiu_;
  Ref<TaiXiuPaneUI> left_;                        // past rounds, and all bets of this round; covers Tai
  Ref<TaiXiuPaneUI> right_;                       // the ranking, and the local player's rounds; covers Xiu
  Ref<TaiXiuUserBettingListUI> myUserBetListUI_;  // bets of all players
  Ref<TaiXiuMyBetListUI> myBetListUI_;            // rounds in which the local player bet
  Ref<Panel> clock_;
  Ref<Object> resultBetting_;  // panel with lbShowResultMoney_
  Ref<Object> betSum_;         // panel with the selected amount, from which a bet moves to its side
  Ref<Object> gridTableRanking_;
  Ref<Sprite> countDownRing_;
  Ref<Sprite> showResultBox_;  // picture of the winning side, with the sum of the dice
  Ref<Label> countDownTaiXiuLabel_, lbGameNo_, lbMyMoney_;
  Ref<Label> lbBettingMoney_;     // the selected amount
  Ref<Label> lbShowResultMoney_;  // the gold won or lost in the round
  Ref<Label> lbSum_;
  Ref<Label> lbRankingNoti_;                        // says why the ranking is empty
  Ref<Animator> rootAnimator_;                      // plays the recorded throws of the dice
  std::vector<Ref<GameButton>> bettingListButton_;  // the chips, in the order of bettingMoneyList
  std::vector<Ref<Object>> transformUsers_;         // positions from which other players' bets move to the pots
  TemplateRef bettingUserItem_;                     // a bet that moves to its pot
  TemplateRef rankingItem_;
  FIELDS(PopupTaiXiu, PopupBase, OnBettingForTai, OnBettingForXiu, ResetMoneyBetting, OnBtnBack, OnBtnHistory,
         OnBtnBetListDetail, OnBtnRanking, OnBtnBettingUserHistory, OnBtnShowInfo, history_, myChattingUI_, tai_, xiu_,
         left_, right_, myUserBetListUI_, myBetListUI_, clock_, resultBetting_, betSum_, gridTableRanking_,
         countDownRing_, showResultBox_, countDownTaiXiuLabel_, lbGameNo_, lbMyMoney_, lbBettingMoney_,
         lbShowResultMoney_, lbSum_, lbRankingNoti_, rootAnimator_, bettingListButton_, transformUsers_,
         bettingUserItem_, rankingItem_)
};

}  // namespace plazio
