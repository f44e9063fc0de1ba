// For tests: the popup of the dice game, and a scripted server.
#pragma once
#include "core/popup_util.h"
#include "games/taixiu/network_receiver.h"
#include "lobby/testing.h"

namespace plazio {

struct ScriptedTaiXiuServer : ScriptedLobbyServer {
  SceneTest& test;
  Overunder::MiniGameType version;
  PopupTaiXiu* popup = nullptr;
  int64_t gameNo = 184'203;                                               // number of the current round
  static constexpr int64_t taiTotal = 18'450'000, xiuTotal = 16'820'000;  // bets on each side before the player's own
  // Totals in the message about another player's bet, whatever its amount.
  static constexpr int64_t taiTotalAfterOtherBet = 20'000'000;
  int64_t xiuTotalAfterOtherBet = 18'000'000;
  std::optional<int64_t> netInStateReply;  // gold won or lost in this round; empty before the throw

  explicit ScriptedTaiXiuServer(SceneTest& test, Overunder::MiniGameType version = Overunder::OVER_UNDER)
      : ScriptedLobbyServer(test), test(test), version(version) {
    MyInfo::Instance().SetUserInfo(TestPlayer());
    test.Show(R"(<Sprite picture="plain" size="2600 1600" colour="1a0d0b"/>)");  // background of the screenshots
  }
  template <class M> M MakeMessageWithVersion() const {
    M message;
    message.set_service_id(version);
    return message;
  }
  // `phase` is PopupTaiXiu::Betting or Result, and ends in `secondsLeft`. `bet` is the local player's bet in this
  // round.
  void OpenPopup(int phase = PopupTaiXiu::Betting, int secondsLeft = 20, Overunder::MyCurrentBetRes bet = {},
                 std::array<int, 3> dice = {}) {
    openedTaiXiuVersion = version;
    popup =
        PopupUtil::ShowPopup<PopupTaiXiu>(version == Overunder::OVER_UNDER_V2 ? "PopupTaiXiuVersion02" : "PopupTaiXiu");
    EXPECT_EQ(ExpectNextMessage<Overunder::WinStreakToS>().service_id(), version);
    ExpectNextMessage<Overunder::GameHistoryToS>();
    Reply(MakeMessageWithVersion<Overunder::GameHistoryRes>());
    SendRoundStateAndReplies(phase, secondsLeft, bet, dice);
  }
  // Also replies to the popup's requests for the local player's bet and the past rounds.
  void SendRoundStateAndReplies(int phase, int secondsLeft, Overunder::MyCurrentBetRes bet = {},
                                std::array<int, 3> dice = {}) {
    auto info = MakeMessageWithVersion<Overunder::GameInfoReply>();
    info.set_game_no(gameNo);
    info.set_current_state(phase);
    info.set_time_count(secondsLeft);
    info.set_total_over_money(taiTotal);
    info.set_total_under_money(xiuTotal);
    info.set_total_over_player(124);
    info.set_total_under_player(97);
    info.set_dice1(dice[0]);
    info.set_dice2(dice[1]);
    info.set_dice3(dice[2]);
    if (netInStateReply) *info.mutable_result() = MakeResult(*netInStateReply);
    Push(info);
    ExpectNextMessage<Overunder::MyCurrentBetToS>();
    bet.set_service_id(version);
    Reply(bet);
    ExpectNextMessage<Overunder::GameHistoryToS>();
    Reply(MakeHistory(60));  // more rounds than the popup shows
  }
  Overunder::GameHistoryRes MakeHistory(int count) const {
    auto history = MakeMessageWithVersion<Overunder::GameHistoryRes>();
    for (int i = 0; i < count; ++i) {
      auto& round = *history.add_historygame();  // neighbouring rounds have different dice
      round.set_dice1(1 + i % 6);
      round.set_dice2(1 + i * 5 / 3 % 6);
      round.set_dice3(1 + i * 7 / 2 % 6);
    }
    return history;
  }
  void BeginBetting() { PushPhase(PopupTaiXiu::Betting, /*secondsLeft=*/30); }  // in a new round
  void ThrowDice(std::array<int, 3> dice) { PushPhase(PopupTaiXiu::Result, /*secondsLeft=*/10, dice); }
  // Sends the message that begins or continues a phase. A betting phase always begins a new round.
  void PushPhase(int phase, int secondsLeft, std::array<int, 3> dice = {}) {
    if (phase == PopupTaiXiu::Betting) ++gameNo;
    auto info = MakeMessageWithVersion<Overunder::GameInfoToC>();
    info.set_game_no(gameNo);
    info.set_current_state(phase);
    info.set_time_count(secondsLeft);
    info.set_dice1(dice[0]);
    info.set_dice2(dice[1]);
    info.set_dice3(dice[2]);
    Push(info);
  }
  // Replies to the next bet. If `isWaiting`, a part of the bet waits for bets on the other side.
  void ReplyToBet(Overunder::BettingStatus status = Overunder::OK, bool isWaiting = false) {
    const auto bet = ExpectNextMessage<Overunder::MyBettingToS>();
    auto reply = MakeMessageWithVersion<Overunder::MyBettingReply>();
    reply.set_status(status);
    reply.set_bet_money(bet.bet_money());
    reply.set_choose(bet.choose());
    reply.set_waitting(isWaiting);
    reply.set_total_over_money(taiTotal + (bet.choose() == Overunder::OVER ? bet.bet_money() : 0));
    reply.set_total_under_money(xiuTotal + (bet.choose() == Overunder::UNDER ? bet.bet_money() : 0));
    Reply(reply);
  }
  void PushOtherBet(const std::string& name, Overunder::BettingType side, int64_t money) {
    Push(MakeOtherBet(name, side, money));
  }
  Overunder::OtherUserBettingToC MakeOtherBet(const std::string& name, Overunder::BettingType side,
                                              int64_t money) const {
    auto bet = MakeMessageWithVersion<Overunder::OtherUserBettingToC>();
    bet.set_nickname(name);
    bet.set_choose(side);
    bet.set_bet_money(money);
    bet.set_total_over_money(taiTotalAfterOtherBet);
    bet.set_total_under_money(xiuTotalAfterOtherBet);
    bet.set_total_over_player(125);
    bet.set_total_under_player(98);
    return bet;
  }
  // `net` is the gold won or, if negative, lost.
  void PushResult(int64_t net) { Push(MakeResult(net)); }
  Overunder::OverUnderResult MakeResult(int64_t net) const {
    auto result = MakeMessageWithVersion<Overunder::OverUnderResult>();
    result.set_game_no(gameNo);
    result.set_plazio_id(MyInfo::Instance().PlazioID());
    result.set_change_money(std::max<int64_t>(net, 0));
    result.set_total_win_lose_money(net);
    result.set_current_money(TestPlayer().currency_info().game_money() + net);
    return result;
  }

  // ---- what the player sees and does
  std::string VisibleText(const char* name) const {
    Object* label = popup->object.FindDescendant(name);
    return label && label->IsActive() ? label->Get<Label>()->text : "";
  }
  std::string MatchedBetText(const char* side) const {  // the part of the local player's bet that counts
    Object& mine = *popup->object.FindDescendant(side)->FindDescendant("mine");
    return mine.IsActive() ? mine.FindDescendant("lbFinishBetting")->Get<Label>()->text : "";
  }
  Object& Chip(int64_t value) {
    const auto index = std::ranges::find(PopupTaiXiu::bettingMoneyList, value) - PopupTaiXiu::bettingMoneyList;
    return *popup->object.FindDescendant("bettingListButton")->Children()[static_cast<size_t>(index)];
  }
  void TapChip(int64_t value) { test.finger.Tap(Chip(value)); }
  void Tap(const char* name) { test.finger.Tap(*popup->object.FindDescendant(name)); }
  void OpenOwnRounds() {  // the list of the local player's rounds, which is empty
    Tap("btnMyBets");
    ExpectNextMessage<Overunder::MyHistoryBetToS>();
    Reply(MakeMessageWithVersion<Overunder::MyHistoryBetToC>());
  }
  void SaveScreenshotIfRequested(const std::string& name) { test.SaveScreenshotIfRequested("taixiu-" + name); }
};

}  // namespace plazio
