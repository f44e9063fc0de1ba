#include "games/maubinh/deck.h"

#include "games/maubinh/constants.h"
#include "games/maubinh/seat_manager.h"

namespace plazio {

COMPONENT(MBDeckController)

static constexpr double timeDealCard = 0.025;  // seconds between two cards

MBCardView& MBDeckController::CreateCard(MBSeatController& seat, const CardList& myCards, int slot) {
  constexpr float ownScale = 1, opponentScale = 0.4f;
  const bool isMine = seat.IsMySeat();
  MBCardView& card = CreateFromTemplate<MBCardView>(seat.view->GetCardTransform(slot));
  seat.view->PutIntoSlot(card, slot, KeepLocalTransform);
  card.SetCardSize(isMine ? ownScale : opponentScale);
  if (isMine) card.StoreCard(myCards.at(static_cast<size_t>(slot)));
  return card;
}

static std::vector<Ref<MBSeatController>> PlayingSeats() {
  std::vector<Ref<MBSeatController>> seats = MBSeatManager::Instance()->listSeatController;
  std::erase_if(seats, [](auto& seat) { return !seat->IsPlaying(); });
  return seats;
}

void MBDeckController::DealCardToSeat(CardList cards, std::function<void()> finish) {
  Start(Deal(std::move(cards), std::move(finish)));
}

Routine MBDeckController::Deal(CardList cards, std::function<void()> finish) {
  const int cardsPerSeat = std::min(static_cast<int>(cards.size()), MBSeatView::cardCount);
  double nextCardAt = GameTime();
  for (int slot = 0; slot < cardsPerSeat; ++slot) {
    for (auto& seat : PlayingSeats()) {
      MBCardView& card = CreateCard(*seat, cards, slot);
      const Vec2 deckPosition = cardStartTransform_->WorldPosition();
      const float distance = (card.object.WorldPosition() - deckPosition).Length();
      card.object.SetWorldPosition(deckPosition);
      const bool isMine = seat->IsMySeat();
      card.MoveTo({}, MBConstant::timeMoveCard + Seconds(distance / MBConstant::speedMoveCard)).Then([&card, isMine] {
        if (isMine) card.ShowCard(/*doAnimate=*/true);
      });
      nextCardAt += timeDealCard;
      // At a low frame rate, several cards are dealt in one frame, so that the deal takes the same time.
      if (GameTime() < nextCardAt) co_await Seconds(nextCardAt - GameTime());
    }
  }
  finish();
}

void MBDeckController::DealCardToPlayingPlayer(const CardList* myCards) {
  int count = MBSeatView::cardCount;
  if (myCards) count = std::min(static_cast<int>(myCards->size()), count);
  for (auto& seat : PlayingSeats()) {
    if (seat->IsMySeat() && !myCards) continue;
    for (int slot = 0; slot < count; ++slot) {
      MBCardView& card = CreateCard(*seat, myCards ? *myCards : CardList(), slot);
      if (seat->IsMySeat()) card.ShowCard(/*doAnimate=*/false);
    }
  }
}

void MBDeckController::ClearTable() {
  for (auto& seat : MBSeatManager::Instance()->listSeatController) seat->ClearCards();
}

}  // namespace plazio
