#include "games/rummy/table.h"

#include "core/sound_manager.h"
#include "games/rummy/constants.h"
#include "games/rummy/game_manager.h"

namespace plazio {

COMPONENT(RummyMultiMark)
COMPONENT(RummyTableController)

static constexpr int noMultiplier = -1;  // for SetMultiText, which then hides the mark

void RummyTableController::OnFirstFrame() {
  if (auto chat = ChatManagerCanvasUI::Instance()) chat->BubbleChat->ChatSeat = this;
}

// ---- lookups ------------------------------------------------------------------------------------
int RummyTableController::GetSeatPosOnTable(int seatPos) const {
  return userSeatPosition_ < 0 ? seatPos : (seatPos + maxSeats - userSeatPosition_) % maxSeats;
}

int RummyTableController::GetSeatPosOnTable(const std::string& playerId) const {
  const int seat = GetServerSeatPos(playerId);
  return seat < 0 ? -1 : GetSeatPosOnTable(seat);
}

std::string RummyTableController::GetPlayerID(int serverSeatPos) const {
  const auto found = players_.find(serverSeatPos);
  return found == players_.end() ? "" : found->second.playerid();
}

RummySeatController* RummyTableController::GetCurrentTurnSeat() const {
  const auto found = std::ranges::find_if(seatList_, [](auto& seat) { return seat->isTurn; });
  return found == seatList_.end() ? nullptr : found->Get();
}

RummySeatController& RummyTableController::GetSeatOnTable(int seatPos) const {
  return *seatList_.at(GetSeatPosOnTable(seatPos));
}

int RummyTableController::GetServerSeatPos(const std::string& playerId) const {
  for (auto& [seat, player] : players_) {
    if (player.playerid() == playerId) return seat;
  }
  return -1;
}

RummySeatController* RummyTableController::GetSeatOnTable(const std::string& playerId) const {
  const int seat = GetServerSeatPos(playerId);
  return seat < 0 ? nullptr : &GetSeatOnTable(seat);
}

Kimbo::RummyPlayerInfo* RummyTableController::GetPlayerInfo(int seatPos) {
  const auto found = players_.find(seatPos);
  return found == players_.end() ? nullptr : &found->second;
}
Kimbo::RummyPlayerInfo* RummyTableController::GetPlayerInfo(const std::string& playerId) {
  return GetPlayerInfo(GetServerSeatPos(playerId));
}

RummySeatController* RummyTableController::GetPreviousTurnSeat(const std::string& playerId) const {
  std::vector<int> playing;  // ascending, which is the order of turns
  for (auto& [seat, player] : players_) {
    if (player.playerstate() != Kimbo::WAIT) playing.push_back(seat);
  }
  const auto found = std::ranges::find(playing, GetServerSeatPos(playerId));
  if (found == playing.end()) return nullptr;
  return &GetSeatOnTable(found == playing.begin() ? playing.back() : *(found - 1));
}

std::vector<int> RummyTableController::GetPlayingSeatPosList() const {
  std::vector<int> seats;
  for (auto& [seat, player] : players_) seats.push_back(seat);
  return seats;
}

// ---- players ------------------------------------------------------------------------------------
void RummyTableController::UpdateRoomState(const Kimbo::RummyRoomStateInfo& info) {
  players_.clear();
  for (auto& seat : seatList_) {
    seat->UpdateSeatByPlayerInfo(/*info=*/nullptr);
    seat->SetIsTurn(false);
  }
  laydownZoneUI_->Reset();
  // First finds the local player's seat, because the positions of all seats on the screen depend on it.
  for (auto& player : info.rummyplayerinfo()) {
    const bool isValidSeat = player.seatposition() >= 0 && player.seatposition() < maxSeats;
    if (isValidSeat && player.playerid() == RummyGameManager::GetPlazioID()) userSeatPosition_ = player.seatposition();
  }
  RummyCards laidDown;
  for (auto& player : info.rummyplayerinfo()) {
    UpdateSeatByInfo(player.seatposition(), &player);
    for (auto& meld : player.laiddownmeld()) {
      laidDown.insert(laidDown.end(), meld.rummycards().begin(), meld.rummycards().end());
    }
  }
  UpdateMissionMark(info.missionseat(), info.missionmulti());
  laydownZoneUI_->SetCards(laidDown);
  UpdateHostMark(info.ownerindex());
}

void RummyTableController::UpdateSeatByInfo(int seatPos, const Kimbo::RummyPlayerInfo* info) {
  if (seatPos < 0 || seatPos >= maxSeats) return;
  GetSeatOnTable(seatPos).UpdateSeatByPlayerInfo(info);
  if (info) {
    players_[seatPos] = *info;
    // UpdateSeatByPlayerInfo hides the mark of the room's owner.
    if (seatPos == hostPosition_) GetSeatOnTable(seatPos).GetPlayerUI().SetPlayerIsHost(true);
  } else {
    players_.erase(seatPos);
  }
}

void RummyTableController::ClearTable() {
  for (auto& seat : seatList_) {
    seat->ClearAllCards();
    seat->GetPlayerUI().StopTimer();
    seat->GetPlayerUI().SetHandcardState(RummyPlayerHandCardState::NONE);
    seat->SetIsTurn(false);
  }
  laydownZoneUI_->Reset();
  multiMark_->SetMultiText(noMultiplier);
}

void RummyTableController::GameStart(const Kimbo::RummyGameStartedNoti& data) {
  UpdateMissionMark(/*missionSeat=*/-1, data.missionmulti());
  UpdateStarterMark(data.starterid());
  for (auto& [seat, player] : players_) player.set_playerstate(Kimbo::PLAY_GAME);
  for (auto& seat : seatList_) seat->GetPlayerUI().ShowWait(false);
}

// ---- marks --------------------------------------------------------------------------------------
void RummyMultiMark::SetMultiText(int multiNumber) {
  object.SetActive(multiNumber > 1);
  multiText_->text = "x" + std::to_string(multiNumber);
}

void RummyMultiMark::Show(std::function<void()> callback) {
  object.position = {};
  object.scale = {BEGIN_SIZE, BEGIN_SIZE, 1};
  ScaleTo(1, SHOW_TIME).With(OutQuad).Then(std::move(callback));
}

void RummyTableController::UpdateMissionMark(int missionSeat, int missionMulti) {
  // UNMISSION_CHAIN rooms have no missions either. For them the server sends a multiplier of 1.
  const bool isShown = RummyGameManager::Instance()->RoomType() != RummyRoomType::UNIMSSION_UNCHAIN && missionMulti > 1;
  multiMark_->SetMultiText(isShown ? missionMulti : noMultiplier);
  if (!isShown) return;
  if (missionSeat >= 0) return MoveMultiMarkToSeatPos(missionSeat);
  multiMark_->object.SetParent(object);
  multiMark_->Show([this] { MoveMultiMarkToSeatPos(/*seatPos=*/-1); });
}

void RummyTableController::MoveMultiMarkToSeatPos(int seatPos) {
  SoundManager::PlaySound("PhomNew");
  RummySeatController* seat = players_.contains(seatPos) ? &GetSeatOnTable(seatPos) : nullptr;
  multiMark_->object.SetParent(seat ? seat->object : object, KeepWorldTransform);  // the mark then moves with the seat
  multiMark_->MoveToWorld(seat ? seat->GetMultiMarkPosition() : defaultMultiMarkTransform_->WorldPosition(),
                          RummyConstant::TIME_MULTI_MARK_MOVE);
}

void RummyTableController::UpdateStarterMark(const std::string& starterId) {
  const RummySeatController* starter = GetSeatOnTable(starterId);
  for (auto& seat : seatList_) seat->GetPlayerUI().SetStarter(seat == starter);
}

void RummyTableController::UpdateHostMark(int hostIndex) {
  hostPosition_ = hostIndex;
  const RummySeatController* host = players_.contains(hostIndex) ? &GetSeatOnTable(hostIndex) : nullptr;
  for (auto& seat : seatList_) seat->GetPlayerUI().SetPlayerIsHost(seat == host);
}

void RummyTableController::UpdateSeatTurnMark(const std::string& playerId) {
  const RummySeatController* currentSeat = GetSeatOnTable(playerId);
  for (auto& seat : seatList_) seat->SetIsTurn(seat == currentSeat);
}

void RummyTableController::UpdateRemainTime(const std::string& playerId, int time, int totalTime) {
  const RummySeatController* seat = GetSeatOnTable(playerId);
  if (!seat) return;
  if (time <= 0) return ResetAllTimer();
  for (auto& other : seatList_) {
    if (other != seat) other->GetPlayerUI().StopTimer();
  }
  // In the first turn, `time` can be more than `totalTime`, because the server adds the time for dealing the cards.
  const int total = std::max(time, totalTime);
  seat->GetPlayerUI().StartTimer(total / 1000.f, (total - time) / 1000.f);
}

void RummyTableController::ResetAllTimer() {
  for (auto& seat : seatList_) seat->GetPlayerUI().StopTimer();
}

void RummyTableController::UpdateHandcardState(const std::string& playerId, RummyPlayerHandCardState state) {
  if (const RummySeatController* seat = GetSeatOnTable(playerId)) seat->GetPlayerUI().SetHandcardState(state);
}

void RummyTableController::UpdateRequestToLeaveMark(int seatPos, bool isRequested) {
  Kimbo::RummyPlayerInfo* player = GetPlayerInfo(seatPos);
  if (!player) return;
  player->set_isenableseatout(isRequested);
  GetSeatOnTable(seatPos).GetPlayerUI().ExitReservePlayer(isRequested);
  SoundManager::PlaySound(isRequested ? "e_OutVol" : "e_OutCan");
}

void RummyTableController::UpdateDisconnectMark(int seatPos, bool isDisconnected) {
  if (GetPlayerInfo(seatPos)) GetSeatOnTable(seatPos).GetPlayerUI().ShowDisconnect(isDisconnected);
}

// ---- moving cards -------------------------------------------------------------------------------
Seconds RummyTableController::AddCardsToLaydownZone(const std::string& playerId, const std::vector<RummyMeld>& melds) {
  RummySeatController* seat = GetSeatOnTable(playerId);
  if (!seat) return 0s;
  RummyCardUIs cards;
  for (const RummyMeld& meld : melds) std::ranges::copy(seat->RemoveMeld(meld), std::back_inserter(cards));
  return laydownZoneUI_->AddCards(cards, melds, /*isAnimate=*/true);
}

Seconds RummyTableController::AddCardsToLaydownZone(const std::string& playerId, const RummyCards& cards) {
  RummySeatController* seat = GetSeatOnTable(playerId);
  return seat ? laydownZoneUI_->AddCards(seat->RemoveCardList(cards), /*melds=*/{}, /*isAnimate=*/true) : 0s;
}

bool RummyTableController::MoveStolenCardToThief(const std::string& discarderId, const std::string& thiefId,
                                                 const RummyCard& info, const RummyCards& cardsToBeMelds) {
  const RummySeatController *from = GetSeatOnTable(discarderId), *to = GetSeatOnTable(thiefId);
  RummyCardUI* card = from && to ? from->DiscardZone().RemoveCardUI(info) : nullptr;
  return card && to->Hand().CreateMeldWith(*card, cardsToBeMelds);
}

void RummyTableController::MoveDiscardCardAfterHaveSteal(const RummyCard& info, const std::string& discarderId) {
  RummySeatController* to = GetSeatOnTable(discarderId);
  const bool isMissing = info.card.cardRank == Common::NONE_CARDRANK;
  if (isMissing || !to) return;
  for (auto& seat : seatList_) {
    if (RummyCardUI* card = seat->DiscardZone().RemoveCardUI(info)) return to->AddDiscard(*card);
  }
}

RummyCardUI* RummyTableController::GetDiscardCardByInfo(const RummyCard& info) const {
  for (auto& seat : seatList_) {
    if (RummyCardUI* card = seat->DiscardZone().GetCard(info)) return card;
  }
  return nullptr;
}

void RummyTableController::ShowAllCards(const Kimbo::RummyGameEndNoti& data) {
  for (auto& result : data.playerresults()) {
    RummySeatController* seat = GetSeatOnTable(result.playerid());
    if (seat && !seat->IsUser()) seat->SetCards({result.remaincard().begin(), result.remaincard().end()}, /*melds=*/{});
  }
}

}  // namespace plazio
