#include "games/rummy/deck.h"

#include "core/sound_manager.h"
#include "games/rummy/client_utils.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/table.h"

namespace plazio {

COMPONENT(RummyDeckController)

RummyCardUI& RummyDeckController::CreateCardUI(const RummyCard& info) {
  RummyCardUI& card = Create<RummyCardUI>(*cardHolder_);
  card.SetInfo(info);
  card.FaceDown(true);
  return card;
}

void RummyDeckController::UpdateRemainCards(int count) {
  remainCardsText_->text.clear();
  for (char figure : (count < 10 ? "0" : "") + std::to_string(std::max(count, 0))) {
    remainCardsText_->text += std::string("<sprite name=deck_") + figure + ">";
  }
}

Routine RummyDeckController::DealCardsWhenStartGame(Kimbo::RummyGameStartedNoti data, std::vector<int> playingSeatPos) {
  RummyTableController& table = *RummyTableController::Share();
  RummySeatController& own = table.GetUserSeat();
  const bool isStarter = RummyGameManager::Instance()->IsUser(data.starterid());
  const int count = data.mycards_size();
  SoundManager::PlaySound("e_CardShuffle");
  std::erase(playingSeatPos, table.GetUserSeatPosition());
  own.Hand().ExpectCards(count);
  for (int i = 0; i < count - isStarter; ++i) {
    own.AddCard(CreateCardUI(data.mycards(i)));
    for (int seat : playingSeatPos) table.GetSeatOnTable(seat).AddCard(CreateEmptyCardUI());
    co_await (Seconds(RummyConstant::TIME_DEAL_CARD_WHEN_START_GAME) / (count + 1));
  }
  if (isStarter) {
    own.AddCard(CreateCardUI(data.mycards(count - 1)));
  } else if (RummySeatController* starter = table.GetSeatOnTable(data.starterid())) {
    starter->AddCard(CreateEmptyCardUI());
  }
  co_await RummyConstant::TIME_CARD_MOVE;
  co_await own.Hand().FaceUpAllCards();
  own.Hand().ExpectCards(0);
  own.DoNormalSort(true);
  SoundManager::PlaySound("e_sort");
}

}  // namespace plazio
