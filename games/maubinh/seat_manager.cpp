#include "games/maubinh/seat_manager.h"

#include <limits>

#include "core/my_info.h"
#include "core/sound_manager.h"
#include "games/maubinh/constants.h"
#include "games/maubinh/deck.h"
#include "games/maubinh/game_manager.h"
#include "table/action_queue.h"
#include "table/chat_manager.h"
#include "table/money_animation.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(MBSeatManager)

void MBSeatManager::OnFirstFrame() { ChatManagerCanvasUI::Instance()->BubbleChat->ChatSeat = *this; }

void MBSeatManager::UpdateSeatIndex(int mySeat) {
  listSeatController.clear();
  for (int seat = 0; seat < seatCount; ++seat) {
    // The last child is the local player's seat.
    const auto child = static_cast<size_t>((seat + seatCount - 1 - mySeat) % seatCount);
    listSeatController.push_back(seatsParent_->Children()[child]->Get<MBSeatController>());
  }
}

// ---- players and seats --------------------------------------------------------------------------
bool MBSeatManager::UpdateListPLayer(const google::protobuf::RepeatedPtrField<Common::MBRoomPlayerInfo>& players) {
  const auto own = std::ranges::find(players, MyInfo::Instance().UserID(), &Common::MBRoomPlayerInfo::user_id);
  if (own == players.end() || own->seat_index() < 0 || own->seat_index() >= seatCount) return false;
  UpdateSeatIndex(own->seat_index());
  AddPlayerToRoom(*own);  // first, so that no other player can be put on this seat
  for (const auto& info : players) {
    AddPlayerToRoom(info);
    MBSeatController* seat = GetSeatBySeatIndex(info.seat_index());
    if (seat && info.is_submit()) seat->CardIsSubmited();
  }
  return true;
}

void MBSeatManager::AddPlayerToRoom(const Common::MBRoomPlayerInfo& info) {
  MBSeatController* seat = GetSeatBySeatIndex(info.seat_index());
  const bool isOwnSeatTaken = seat && seat->IsMySeat() && info.user_id() != MyInfo::Instance().UserID();
  if (isOwnSeatTaken) return Logger::Warning("the server has put another player on the player's own seat");
  if (seat) seat->UpdatePlayerToSeat(info);
}

void MBSeatManager::RemovePlayer(int seatIndex) {
  if (MBSeatController* seat = GetSeatBySeatIndex(seatIndex)) seat->RemovePlayer();
}

void MBSeatManager::SetHostIndex(int seatIndex) {
  for (auto& seat : listSeatController) {
    seat->playerUI->SetPlayerIsHost(seat->PlayerInfo && seat->PlayerInfo->seat_index() == seatIndex);
  }
}

void MBSeatManager::SetBossIndex(int seatIndex) {
  for (auto& seat : listSeatController) {
    seat->playerUI->SetPlayerIsBoss(seat->PlayerInfo && seat->PlayerInfo->seat_index() == seatIndex);
  }
}

MBSeatController* MBSeatManager::GetSeatBySeatIndex(int seatIndex) const {
  return seatIndex >= 0 && seatIndex < seatCount ? listSeatController[static_cast<size_t>(seatIndex)].Get() : nullptr;
}

MBSeatController* MBSeatManager::GetSeatByID(const std::string& plazioId) const {
  for (auto& seat : listSeatController) {
    if (seat->PlayerInfo && seat->PlayerInfo->plazio_id() == plazioId) return seat.Get();
  }
  Logger::Warning("wrong playerID " + plazioId);
  return nullptr;
}

MBSeatController* MBSeatManager::GetMySeat() const {
  const int index = GetMySeatIndex();
  return index < 0 ? nullptr : listSeatController[static_cast<size_t>(index)].Get();
}

int MBSeatManager::GetMySeatIndex() const {
  const auto own = std::ranges::find_if(listSeatController, [](auto& seat) { return seat->IsMySeat(); });
  return own == listSeatController.end() ? -1 : static_cast<int>(own - listSeatController.begin());
}

int MBSeatManager::PlayerCount() const {
  return static_cast<int>(std::ranges::count_if(listSeatController, [](auto& seat) { return !!seat->PlayerInfo; }));
}

Vec2 MBSeatManager::GetPosAvatarBySeatIndex(int seatIndex) {
  MBSeatController* seat = GetSeatBySeatIndex(seatIndex);
  return seat ? seat->playerUI->object.WorldPosition() : Vec2{};
}

// ---- player state -------------------------------------------------------------------------------
void MBSeatManager::ExitReservePlayer(int seatIndex, bool isReserve) {
  if (MBSeatController* seat = GetSeatBySeatIndex(seatIndex)) seat->ExitReservePlayer(isReserve);
}

void MBSeatManager::UpdatePlayerState(const Common::StartGameToC& start) {
  for (auto& seat : listSeatController) {
    if (!seat->PlayerInfo) continue;
    seat->UpdatePlayerState(std::ranges::count(start.playingplayers(), seat->PlayerInfo->plazio_id()));
  }
}

void MBSeatManager::SubmitCardNoti(const std::string& plazioId) {
  if (MBSeatController* seat = GetSeatByID(plazioId)) return seat->CardIsSubmited();
  MBGameManager::Instance()->ReloadGame();
}

void MBSeatManager::Disconnect(int seatIndex, bool isDisconnect) {
  if (MBSeatController* seat = GetSeatBySeatIndex(seatIndex)) seat->playerUI->ShowDisconnect(isDisconnect);
}

// ---- the end of a hand --------------------------------------------------------------------------
void MBSeatManager::ShowEndGame(const Common::MBEndGameNoti& message) {
  ActionQueue::AddAction(*this, AnimationEndGame(message));
}

// Skips seats that have since been destroyed.
template <class Act> static void ForEachSeat(const std::vector<Ref<MBSeatController>>& seats, Act act) {
  for (auto& seat : seats) {
    if (seat) act(*seat);
  }
}

static bool HasNatural(const Common::MBPlayerResult& result) {
  return result.naturalranking() != Common::MB_NONE_RANKING;
}

// Returns why this player wins or loses less than the cards are worth, or an empty string if the full amount is paid.
static std::string WhyResultIsReduced(int playerIndex, const Common::MBEndGameNoti& message, const MBRoomRules& rules) {
  const auto& results = message.playerresult();
  const Common::MBPlayerResult& own = results[playerIndex];
  int64_t worth = 0;  // gold that the player would win if everybody could pay
  const bool hasWon = own.changeamount() > 0;
  // The balance of the loser: this player, or the poorest opponent who had to pay.
  int64_t loserGoldLeft = hasWon ? std::numeric_limits<int64_t>::max() : own.remainstack();
  for (const auto& other : results) {
    if (&other == &own) continue;
    const int64_t won = Settle({own.cardarrangement(), other.cardarrangement()}, rules)[0].changeamount();
    worth += won;
    if (hasWon && won > 0) loserGoldLeft = std::min(loserGoldLeft, other.remainstack());
  }
  // A gain can become a loss because an opponent could not pay, or the other way round. No explanation fits that.
  if (hasWon != (worth > 0)) return "";
  return WhyPaidLess(std::abs(own.changeamount()), std::abs(worth), loserGoldLeft);
}

// Also sets the players' new balances.
static void ShowTotalsAndSetBalances(const std::vector<Ref<MBSeatController>>& seats,
                                     const Common::MBEndGameNoti& message) {
  MBEndGameEffect::Instance()->ShowBanner(MBEndGameEffect::result);
  SoundManager::PlaySound("e_Result_Turn");
  const MBRoomRules rules = MBGameManager::Instance()->Rules();
  for (int i = 0; i < message.playerresult_size(); ++i) {
    if (seats[i]) seats[i]->ShowTotalRound(rules.seedMoney, WhyResultIsReduced(i, message, rules));
  }
}

Routine MBSeatManager::AnimationEndGame(Common::MBEndGameNoti message) {
  const auto& results = message.playerresult();
  std::vector<Ref<MBSeatController>> seats;
  for (const auto& result : results) {
    MBSeatController* seat = GetSeatByID(result.plazioid());
    if (!seat) {
      MBGameManager::Instance()->ReloadGame();
      co_return;
    }
    seat->SetEndgameResultData(result);
    seats.push_back(seat);
  }
  co_await 1s;

  ChatManagerCanvasUI::Instance()->CloseChatPanels();  // the chat would cover the cards
  ForEachSeat(seats, [](auto& seat) {
    seat.SetModelCardView();
    seat.UpdateLevel();
    seat.ShowEndGamePannel(true);  // enlarges the cards
  });
  const auto own = std::ranges::find(results, MyInfo::Instance().PlazioID(), &Common::MBPlayerResult::plazioid);
  const bool isWatching = own == results.end();
  const auto comparedPlayers = results.size() - std::ranges::count_if(results, HasNatural);
  if (comparedPlayers >= 2) {
    const bool isOutcomeHidden = isWatching || HasNatural(*own);
    co_await RevealRowByRow(seats, isOutcomeHidden);
  } else {
    co_await RevealAllRows(seats);
  }
  ForEachSeat(seats, [](auto& seat) { seat.HideMaubinh(); });

  ShowTotalsAndSetBalances(seats, message);
  co_await 1s;

  const MBSeatController* ownSeat = GetMySeat();
  if (ownSeat && !isWatching && own->changeamount() > 0) {
    const Vec2 ownPosition = ownSeat->playerUI->object.WorldPosition();
    ForEachSeat(seats, [=](auto& seat) { seat.ShowChipAnimation(ownPosition); });
  }
  co_await MBConstant::timeWaitNextPot;
  MBDeckController::Instance()->ClearTable();
  MBGameManager::Instance()->UpdateWaitingText();
}

Routine MBSeatManager::RevealRowByRow(std::vector<Ref<MBSeatController>> seats, bool isOutcomeHidden) {
  for (const MBHandPosition row : {BottomHand, MiddleHand, TopHand}) {
    MBEndGameEffect::Instance()->ShowBanner(row);
    SoundManager::PlaySound("e_Result_Turn");
    // Naturals appear together with the first row, and stay.
    if (row == BottomHand) ForEachSeat(seats, [](auto& seat) { seat.CheckAndShowMaubinh(); });
    ForEachSeat(seats, [=](auto& seat) { seat.RevealRow(row, isOutcomeHidden); });
    co_await 2.5s;
    ForEachSeat(seats, [=](auto& seat) { seat.PutRowBack(row); });
  }
}

Routine MBSeatManager::RevealAllRows(std::vector<Ref<MBSeatController>> seats) {
  ForEachSeat(seats, [](auto& seat) {
    seat.CheckAndShowMaubinh();
    seat.ShowAllChi();
  });
  co_await 3.5s;
  ForEachSeat(seats, [](auto& seat) { seat.HideAllChi(); });
}

}  // namespace plazio
