// Shows the result of a hand of Xi to.
#include "core/localizing.h"
#include "games/xito/procedures.h"
#include "toolkit/logger.h"

namespace plazio {

Routine XitoProcedureManager::Proc_ShowGameResult(Xito::GameResultToC result) {
  if (Players().User().IsPlaying()) co_await Players().User().LastCardOpen(/*isShowJocboStr=*/false);
  SetGameResult(result.winner_index());
  TopBar().SetRoomTotalMoney(result.pot_money());
  ChipManager::Instance()->RefreshChip(/*isShowAnimation=*/true);
  co_await RevealCardsUnlessAllFolded(result);

  const auto& playerResults = result.game_result_infos();
  const auto winner = std::ranges::find(playerResults, result.winner_index(), &Common::GameResultInfo::seat_index);
  if (winner != playerResults.end()) co_await ShowWinner(*winner, result.is_give_up());
  for (const auto& info : playerResults) {
    if (info.seat_index() == Players().User().serverIndex) {
      const bool isWin = info.seat_index() == result.winner_index();
      const bool hasLostAllGold = info.result_money() == 0;
      UserAddUI::PlayResultSound(isWin, hasLostAllGold);
    }
  }
  co_await 0.5s;
  for (const auto& info : playerResults) {
    if (info.seat_index() != result.winner_index()) ShowLoser(info, result.is_give_up());
  }
  co_await 1s;
  if (const XitoPlayerUI* seat = Seat(result.winner_index())) {
    ChipManager::Instance()->AllChipToPlayer(seat->clientIndex);
  }
  co_await 1s;
  for (const auto& info : playerResults) {
    if (XitoPlayerUI* seat = Seat(info.seat_index())) seat->SetGameMoney(info.result_money());
  }
  Effects().HideWinEffect();
  co_await RefreshLevels(playerResults);
  co_await EndGame();
}

void XitoProcedureManager::SendReadyForNextHand() {
  // The next hand waits for this message, so a long delay is an error.
  const int seconds = static_cast<int>(GameTime() - resultReceiveTime);
  if (resultReceiveTime > 0 && seconds >= 8)
    Logger::Error("Time result To ready over 8sec / time : " + std::to_string(seconds));
  GameProcedureManager::SendReadyForNextHand();
}

Routine XitoProcedureManager::RevealCardsUnlessAllFolded(Xito::GameResultToC result) {
  if (result.is_give_up()) {  // all losers have folded, so no hand is revealed, and all cards are dimmed
    for (const auto& info : result.game_result_infos()) {
      XitoPlayerUI* seat = Seat(info.seat_index());
      if (!seat) continue;
      if (!seat->IsUser()) {
        seat->SetCardAll(/*isDim=*/true, /*isSetDefault=*/true, /*isDiePos=*/true, /*isShowAnimation=*/true);
      } else if (!info.is_die()) {  // the local player has won
        seat->SetCardAll(/*isDim=*/true, /*isSetDefault=*/false, /*isDiePos=*/false, /*isShowAnimation=*/false);
      }
    }
    co_await 0.2s;
    co_return;
  }
  for (bool isWinnersStep : {true, false}) {  // first the winner's cards, then those of the others
    for (const auto& info : result.game_result_infos()) {
      const bool isWinner = info.seat_index() == result.winner_index();
      if (info.is_die() || isWinner != isWinnersStep) continue;
      if (XitoPlayerUI* seat = Seat(info.seat_index())) seat->SetResultCard(CardData::ConvertCardList(info.cards()));
    }
    co_await (isWinnersStep ? 0.2s : 0.5s);
  }
}

Routine XitoProcedureManager::ShowWinner(Common::GameResultInfo winner, bool haveLosersFolded) {
  XitoPlayerUI* seat = Seat(winner.seat_index());
  if (!seat) co_return;
  const Jocbo jocbo = haveLosersFolded ? Jocbo() : Jocbo::Of(winner);
  seat->ShowJocboCardEffect(jocbo.cardList, /*isShowPingpong=*/true);
  if (Effects().ShowJocboEffect(jocbo.jocbo, jocbo.cardList) > 0s) co_await 1.5s;
  // Shows the ranks, then the name in another colour.
  seat->Result().ShowJocbo(haveLosersFolded ? Translate("@Xito_Win") : jocbo.Text("{0} [ffe465]{1}[-]"));
  seat->Result().ShowMoney(winner.change_money());
  seat->PlayJocboSound(jocbo.jocbo);
  Effects().ShowWinEffect(*seat);
}

void XitoProcedureManager::ShowLoser(const Common::GameResultInfo& loser, bool haveLosersFolded) {
  XitoPlayerUI* seat = Seat(loser.seat_index());
  if (!seat) return;
  seat->Result().ShowMoney(loser.change_money());
  if (haveLosersFolded || loser.is_die()) return seat->Result().ShowJocbo(Translate("@Xito_Bett_Die"));
  const Jocbo jocbo = Jocbo::Of(loser);
  seat->ShowJocboCardEffect(jocbo.cardList, /*isShowPingpong=*/false);
  seat->Result().ShowJocbo(jocbo.Text("{0} [69cfff]{1}[-]"));
}

}  // namespace plazio
