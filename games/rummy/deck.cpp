#include "games/rummy/deck.h"

#include "core/sound_manager.h"
#include "games/rummy/constants.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/table.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(RummyDeckController)

RummyCardUI& RummyDeckController::CreateCardUI(const RummyCard& info, bool isFaceDown) {
  RummyCardUI& card = CreateFromTemplate<RummyCardUI>(*cardHolder_);
  card.SetInfo(info);
  if (isFaceDown) {
    card.FaceDown(/*isImmediately=*/true);
  } else {
    card.FaceUp(/*isImmediately=*/true);
  }
  return card;
}

static Routine CallAfterCardMove(std::function<void()> callback) {
  co_await RummyConstant::TIME_CARD_MOVE;
  callback();
}

bool RummyDeckController::DealCardToSeat(const RummyCard& card, RummySeatController* seat,
                                         std::function<void()> callback) {
  if (!seat) {
    Logger::Info("[Deck] : ERROR can not deal card to this seat cause its null");
    return false;
  }
  seat->AddCard(CreateCardUI(card));
  if (callback) Start(CallAfterCardMove(std::move(callback)));
  return true;
}

void RummyDeckController::UpdateRemainCards(int count) {
  if (pile_) pile_->SetActive(count > 0);
  remainCardsText_->text.clear();
  const std::string digits = (count < 10 ? "0" : "") + std::to_string(std::max(count, 0));  // at least two
  for (char digit : digits) {
    remainCardsText_->text += std::string("<sprite name=deck_") + digit + ">";
  }
}

void RummyDeckController::SetGlowEffect(bool isOn) {
  glowEffect_->StopObjectTweens();
  glowEffect_->object.SetActive(isOn);
  if (isOn) glowEffect_->FadeTo(0.15f, 1s).With(SmoothCurve({{0, 0}, {0.5f, 1}, {1, 0}})).Loop();
}

Routine RummyDeckController::DealCardsWhenStartGame(Kimbo::RummyGameStartedNoti data, std::vector<int> playingSeatPos) {
  RummyTableController& table = *RummyTableController::Share();
  RummySeatController& ownSeat = table.GetUserSeat();
  const bool isUserStarter = RummyGameManager::Instance()->IsUser(data.starterid());
  const int ownCardCount = data.mycards_size();
  SoundManager::PlaySound("e_CardShuffle");
  std::erase(playingSeatPos, table.GetUserSeatPosition());
  ownSeat.Hand().ReserveCardSlots(ownCardCount);
  // Plans time for one card more than the player gets, so the deal takes a little less than the constant says.
  const double secondsPerRound = Seconds(RummyConstant::TIME_DEAL_CARD_WHEN_START_GAME).count() / (ownCardCount + 1);
  double nextRoundAt = GameTime();
  // The starter gets one more card after the last round.
  const int roundCount = isUserStarter ? ownCardCount - 1 : ownCardCount;
  for (int i = 0; i < roundCount; ++i) {
    DealCardToSeat(data.mycards(i), &ownSeat);
    for (int seat : playingSeatPos) DealCardToSeat(RummyCard::Hidden(), &table.GetSeatOnTable(seat));
    nextRoundAt += secondsPerRound;
    // Waits only for the rest of the round, so that the deal takes no longer on a slow device.
    if (GameTime() < nextRoundAt) co_await Seconds(nextRoundAt - GameTime());
  }
  if (isUserStarter) {
    DealCardToSeat(data.mycards(ownCardCount - 1), &ownSeat);
  } else {
    DealCardToSeat(RummyCard::Hidden(), table.GetSeatOnTable(data.starterid()));
  }
  co_await RummyConstant::TIME_CARD_MOVE;
  co_await ownSeat.Hand().FaceUpAllCards();
  ownSeat.Hand().ReserveCardSlots(0);
  ownSeat.DoNormalSort(/*isSortDependOnRank=*/true);
  SoundManager::PlaySound("e_sort");
}

}  // namespace plazio
