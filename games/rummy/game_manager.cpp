#include "games/rummy/game_manager.h"

#include "core/my_info.h"
#include "core/sound_manager.h"
#include "games/rummy/action_buttons.h"
#include "games/rummy/client_utils.h"
#include "games/rummy/constants.h"
#include "games/rummy/deck.h"
#include "games/rummy/instances.h"
#include "games/rummy/network.h"
#include "games/rummy/table.h"
#include "table/action_queue.h"
#include "toolkit/logger.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(RummyGameManager)

static RummyDeckController& Deck() { return *RummyDeckController::Share(); }

std::string RummyGameManager::GetPlazioID() { return MyInfo::Instance().PlazioID(); }

bool RummyGameManager::IsAbleToStartGame() const {
  return isAbleToStart_ && IsUserStarter() && Table().IsHaveEnoughtPlayer();
}

float RummyGameManager::GetCurrentRemainTurnTime() const {
  const RummySeatController* seat = Table().GetCurrentTurnSeat();
  return seat ? seat->GetRemainingTimer() : 0;
}

int RummyGameManager::GetTurnDuration(Kimbo::RummyPlayerState state) const {
  if (state == Kimbo::DRAW_CARD) return drawTurnDuration_;
  if (state == Kimbo::DISCARD) return discardTurnDuration_;
  return 0;
}

// ---- the queue ----------------------------------------------------------------------------------
bool RummyGameManager::IsTableSceneOpen() {
  return Stage::current->SceneName() == SceneNameRummy && RummyTableController::Share();
}

void RummyGameManager::AddProc(Routine step) {
  if (!routinesAwaitingTable_.empty() || !IsTableSceneOpen()) return routinesAwaitingTable_.push_back(std::move(step));
  ActionQueue::AddAction(*this, std::move(step));
}

void RummyGameManager::OnFrame() {
  if (routinesAwaitingTable_.empty() || !IsTableSceneOpen()) return;
  for (Routine& step : std::exchange(routinesAwaitingTable_, {})) AddProc(std::move(step));
}

void RummyGameManager::StopProcedure(bool) {
  routinesAwaitingTable_.clear();
  ActionQueue::Abort();
}

// ---- requests to the server ---------------------------------------------------------------------
void RummyGameManager::StartWaitingForReply() {
  stateBeforeRequest_ = userState_;
  userState_ = Kimbo::PLAY_GAME;  // as in another player's turn, so Refresh disables the buttons
  Refresh();
}

void RummyGameManager::StopWaitingForReply() {
  const bool isWaitingForReply = userState_ == Kimbo::PLAY_GAME && IsUserTurn();
  if (!isWaitingForReply) return Refresh();
  userState_ = stateBeforeRequest_;
  RefreshButtonsAndAcceptTaps();
}

void RummyGameManager::RefreshButtonsAndAcceptTaps() {
  AcceptTapsOnLastTapResult();
  Refresh();
}

static void SetRepeated(auto& field, const auto& values) { field = {values.begin(), values.end()}; }

void RummyGameManager::RequestStartGame() { BrovikNetworkSender::Send(Kimbo::RummyStartGameReq()); }

void RummyGameManager::RequestDrawCard() {
  StartWaitingForReply();
  BrovikNetworkSender::Send(Kimbo::RummyUserDrawCardReq());
}

void RummyGameManager::RequestDiscardCard(RummyCard card) {
  StartWaitingForReply();
  Kimbo::RummyUserDiscardReq request;
  *request.mutable_card() = card;
  BrovikNetworkSender::Send(request);
}

void RummyGameManager::RequestStealCard(RummyCards cards) {
  StartWaitingForReply();
  stealCards_ = cards;
  Kimbo::RummyUserStealCardReq request;
  SetRepeated(*request.mutable_listcardtobemeld(), cards);
  BrovikNetworkSender::Send(request);
}

void RummyGameManager::RequestLayDown(std::vector<RummyMeld> melds) {
  StartWaitingForReply();
  Kimbo::RummyUserLayDownReq request;
  SetRepeated(*request.mutable_melds(), melds);
  BrovikNetworkSender::Send(request);
}

void RummyGameManager::RequestLayOff(RummyCards cards) {
  StartWaitingForReply();
  Kimbo::RummyUserLayOffReq request;
  SetRepeated(*request.mutable_cards(), cards);
  BrovikNetworkSender::Send(request);
}

void RummyGameManager::RequestRummy(const RummyDeclaration& declaration) {
  Kimbo::RummyUserRummyReq request;
  SetRepeated(*request.mutable_rummycheck(), declaration.melds);
  SetRepeated(*request.mutable_cardslayoff(), declaration.layoffs);
  BrovikNetworkSender::Send(request);
}

void RummyGameManager::RequestEditRummy(const RummyCards& cards) {
  pendingEditPartners_ = cards;
  Kimbo::RummyEditMeldReq request;
  SetRepeated(*request.mutable_cards(), cards);
  BrovikNetworkSender::Send(request);
}

// ---- the deal -----------------------------------------------------------------------------------
void RummyGameManager::StartGame(const Kimbo::RummyGameStartedNoti& data) {
  userState_ = Kimbo::PLAY_GAME;
  missionMulti_ = data.missionmulti();
  AddProc(DoStartGame(data));
}

Routine RummyGameManager::DoStartGame(Kimbo::RummyGameStartedNoti data) {
  constexpr double maxWaitSeconds = 10;  // for the messages about the other players
  const double waitEndsAt = GameTime() + maxWaitSeconds;
  while (!Table().IsHaveEnoughtPlayer()) {
    if (GameTime() >= waitEndsAt) {
      RummyNetwork::RequestRoomState();
      co_return;
    }
    co_await 0.5s;
  }
  if (data.mycards().empty()) {  // the room's state has the local player's cards
    RummyNetwork::RequestRoomState();
    co_return;
  }
  constexpr int maxRound = 4;  // draws per player, including the starter's tenth card
  ResetGame();
  isAbleToStart_ = false;
  numberOfPlayingUser_ = Table().GetNumberOfPlayingUsers();
  remainDeckCards_ = numberOfPlayingUser_ * maxRound - 1;
  starterID_ = data.starterid();
  missionID_.clear();  // nobody has stolen a card yet
  Table().GameStart(data);
  Deck().UpdateRemainCards(remainDeckCards_);
  Refresh();
  SoundManager::PlaySound("e_start");
  co_await Deck().DealCardsWhenStartGame(data, Table().GetPlayingSeatPosList());
}

// ---- turns --------------------------------------------------------------------------------------
Routine RummyGameManager::DoNextTurn(Kimbo::RummyPlayerNextTurnNoti data, double receivedAt) {
  Logger::Info("Current turn ID: " + data.playerid());
  // Even after a long wait in the queue, the timer starts with at least this time. If the turn is already over, the
  // next message stops the timer.
  constexpr int minShownMilliseconds = 2000;
  const bool wasOwnTurn = IsUserTurn();
  currentTurnPlayerID_ = data.playerid();
  starterID_ = data.starterid();
  Table().UpdateStarterMark(starterID_);
  const bool isOwnTurn = IsUserTurn(), isDraw = data.playerstate() == Kimbo::DRAW_CARD;
  // The player's own request changes `userState_`. If the time ran out and the server drew, it is still DRAW_CARD.
  const bool isAfterOwnMove = isOwnTurn && wasOwnTurn && userState_ != Kimbo::DRAW_CARD;
  userState_ = isOwnTurn ? data.playerstate() : Kimbo::PLAY_GAME;
  Deck().SetGlowEffect(isOwnTurn && isDraw);
  if (isOwnTurn && !wasOwnTurn) SoundManager::PlaySound("1016");  // it is your turn
  const bool mustFindLastDiscard = std::exchange(mustFindLastDiscard_, false);
  if (isDraw) UpdateStealableDiscard(data.playerid(), mustFindLastDiscard);
  Table().UpdateSeatTurnMark(data.playerid());
  const int waitedMilliseconds = static_cast<int>((GameTime() - receivedAt) * 1000);
  const int sentMilliseconds = std::max(data.remainturnduration(), 0);
  const int shownMilliseconds =
      std::max(sentMilliseconds - waitedMilliseconds, std::min(sentMilliseconds, minShownMilliseconds));
  Table().UpdateRemainTime(data.playerid(), shownMilliseconds, GetTurnDuration(data.playerstate()));
  Logger::Info("Current user State: " + PascalCaseEnumName(userState_));
  if (isAfterOwnMove) {
    RefreshButtonsAndAcceptTaps();
  } else {
    Refresh();
  }
  co_return;
}

void RummyGameManager::UpdateStealableDiscard(const std::string& turnPlayerId, bool mustFindLastDiscard) {
  const RummySeatController* previous = Table().GetPreviousTurnSeat(turnPlayerId);
  if (mustFindLastDiscard) {
    currentDiscardCard_ = previous ? previous->DiscardZone().GetLastCard() : nullptr;
    if (!currentDiscardCard_) {
      return Logger::Info("ERROR: can not set last discard card when join or rejoin this room: nothing lies there");
    }
    currentDiscardCard_->SetCardState(RummyCardState::STEAL_ME);
    Logger::Info("RummySeatController-----" + currentDiscardCard_->info.GetCardId());
  } else if (currentDiscardCard_) {
    // An older discard remains if the previous player had no card left to discard.
    const bool isFromPreviousPlayer = previous && previous->DiscardZone().ContainsCard(*currentDiscardCard_);
    if (!isFromPreviousPlayer) ClearStealableDiscard();
  }
}

void RummyGameManager::ClearStealableDiscard() {
  if (currentDiscardCard_ && currentDiscardCard_->State() == RummyCardState::STEAL_ME) {
    currentDiscardCard_->SetCardState(RummyCardState::DISCARDED);
  }
  currentDiscardCard_ = nullptr;
}

Routine RummyGameManager::DoPlayerDrawcard(Kimbo::RummyPlayerDrawCardNoti data) {
  --remainDeckCards_;
  Deck().UpdateRemainCards(remainDeckCards_);
  Deck().SetGlowEffect(false);
  ClearStealableDiscard();  // the player drew instead of stealing the last discard
  if (RummySeatController* seat = Table().GetSeatOnTable(data.playerid())) {
    if (seat->IsUser()) {
      // In this state, the player has not asked for a card: the time ran out, and the server drew.
      if (userState_ == Kimbo::DRAW_CARD) seat->Hand().UnpickIfSeveral();
      RummyCardUI& card = Deck().CreateCardUI(data.newcarddraw());
      seat->AddCard(card);
      card.FaceUp(/*isImmediately=*/false);
    } else {
      seat->AddCard(Deck().CreateEmptyCardUI());
    }
  }
  Table().UpdateRemainTime(data.playerid(), /*time=*/discardTurnDuration_, /*totalTime=*/discardTurnDuration_);
  SoundManager::PlaySound("e_card");
  SoundManager::PlaySound("e_Chat");                // a drawn card has the sound of a chat message, too
  co_await (RummyConstant::TIME_CARD_MOVE + 0.1s);  // the next message follows a moment after the card's arrival
}

Routine RummyGameManager::DoPlayerDiscardCard(Kimbo::RummyPlayerDiscardNoti data) {
  Logger::Info("[RummyGameManager] Player discard card: " + RummyCard(data.discardedcard()).GetCardId());
  ClearStealableDiscard();
  RummySeatController* seat = Table().GetSeatOnTable(data.playerdiscardid());
  currentDiscardCard_ = seat ? seat->MoveCardToDiscardZone(data.discardedcard()) : nullptr;
  PlayRandomVoice(data.playerdiscardid(), {"021", "022", "031", "032"});  // "I throw this one"
  co_return;
}

// ---- stealing the last discard ------------------------------------------------------------------
void RummyGameManager::UserStealCard(const Kimbo::RummyUserStealCardRes& data) {
  if (data.result() == Kimbo::RummyUserStealCardRes::SUCCESS) {
    userState_ = Kimbo::DISCARD;
    return;
  }
  stealCards_.clear();
  StopWaitingForReply();
}

Routine RummyGameManager::DoPlayerStealCard(Kimbo::RummyPlayerStealCardNoti data) {
  RummyCard stolen = data.stolencard();
  stolen.isStolenCard = false;  // so that it equals the card in the row of discards
  if (!currentDiscardCard_ || !currentDiscardCard_->info.IsSameRankAndSuit(stolen)) {
    Logger::Info(
        "[RummyGameManager] : ERROR current discard card difference to card fired back from server, have to find "
        "discard card again");
    currentDiscardCard_ = Table().GetDiscardCardByInfo(stolen);
  }
  if (!currentDiscardCard_) {
    Logger::Warning("[RummyGameManager] : ERROR this card does not in the table");
    RummyNetwork::RequestRoomState();
    co_return;
  }
  currentDiscardCard_->SetCardState(RummyCardState::NORMAL);
  currentDiscardCard_ = nullptr;
  Deck().SetGlowEffect(false);
  const bool isOwnSteal = IsUser(data.thiefid());
  if (isOwnSteal) {
    stolenCards_.push_back(stolen);
  } else {
    stealCards_.clear();  // an empty list stands for two hidden cards
  }
  missionID_ = data.thiefid();
  starterID_ = data.starterid();
  Table().UpdateRemainTime(data.thiefid(), /*time=*/discardTurnDuration_, /*totalTime=*/discardTurnDuration_);
  Table().UpdateMissionMark(Table().GetServerSeatPos(data.thiefid()), missionMulti_);
  if (!Table().MoveStolenCardToThief(data.stolencardownerid(), data.thiefid(), stolen, stealCards_)) {
    RummyNetwork::RequestRoomState();  // one of the two players has left
    co_return;
  }
  if (data.has_cardtobemove()) Table().MoveDiscardCardAfterHaveSteal(data.cardtobemove(), data.stolencardownerid());
  Table().UpdateStarterMark(starterID_);
  if (isOwnSteal) {
    RefreshButtonsAndAcceptTaps();
  } else {
    Refresh();
  }
  SoundManager::PlaySound("e_card");
  PlayRandomVoice(data.thiefid(), {"041", "042", "061", "062"});  // "I take that one"
  co_await RummyConstant::TIME_CARD_MOVE;
}

void RummyGameManager::EditRummy(const Kimbo::RummyEditMeldRes& data) {
  const RummyCards cards = std::exchange(pendingEditPartners_, {});
  const bool isDone = data.result() == Kimbo::RummyEditMeldRes::SUCCESS && data.has_cardchange();
  if (isDone && !cards.empty()) AddProc(ReplacePartnersOfStolenCard(data.cardchange(), cards));
}

Routine RummyGameManager::ReplacePartnersOfStolenCard(RummyCard stolenCard, RummyCards newPartners) {
  Table().GetUserSeat().Hand().EditMeld(stolenCard, newPartners);
  co_await RummyConstant::TIME_CARD_MOVE;
}

// ---- melds on the table -------------------------------------------------------------------------
Routine RummyGameManager::DoPlayerLaydownCard(Kimbo::RummyPlayerLayDownNoti data) {
  const std::vector<RummyMeld> melds(data.rummymelds().begin(), data.rummymelds().end());
  laydownedMelds_.insert(laydownedMelds_.end(), melds.begin(), melds.end());
  Table().AddCardsToLaydownZone(data.playerlaydownid(), melds);
  Table().UpdateHandcardState(data.playerlaydownid(), RummyPlayerHandCardState::LAYDOWNED);
  SoundManager::PlaySound("1022");  // melds are laid down
  StopWaitingForReply();
  co_return;
}

// The message doesn't say who lays off the cards. It is always the current player.
Routine RummyGameManager::DoPlayerLayOffCard(Kimbo::RummyPlayerLayOffNoti data) {
  const RummyCards cards(data.cards().begin(), data.cards().end());
  UpdateLaydowedMelds(cards);
  Table().AddCardsToLaydownZone(currentTurnPlayerID_, cards);
  StopWaitingForReply();
  co_return;
}

void RummyGameManager::UpdateLaydowedMelds(RummyCards layoffCards) {
  ExtendMelds(laydownedMelds_, layoffCards);
  if (!layoffCards.empty()) Logger::Warning("GameManager: ERROR is still have invalid meld for layoff cards");
}

Routine RummyGameManager::DoPlayerRummy(Kimbo::RummyPlayerRummyNoti data) {
  const std::vector<RummyMeld> melds(data.rummymelds().begin(), data.rummymelds().end());
  laydownedMelds_.insert(laydownedMelds_.end(), melds.begin(), melds.end());
  Table().AddCardsToLaydownZone(data.playerid(), melds);
  SoundManager::PlaySound("1022");  // melds are laid down
  Table().AddCardsToLaydownZone(data.playerid(), RummyCards(data.cardslayoff().begin(), data.cardslayoff().end()));
  Refresh();
  co_return;
}

std::string RummyGameManager::RandomVoice(const std::string& playerId, const std::vector<std::string>& names) {
  const Kimbo::RummyPlayerInfo* player = Table().GetPlayerInfo(playerId);
  const std::string& name = names[RandomBetween<size_t>(0, names.size() - 1)];
  return GetSoundNameByGender(player ? player->sex() : 0, name);
}

void RummyGameManager::PlayRandomVoice(const std::string& playerId, const std::vector<std::string>& names) {
  // Queued, so that the voice about the end of the hand starts after this one.
  SoundManager::QueueSimultaneousSounds({RandomVoice(playerId, names)});
}

}  // namespace plazio
