#include "devtools/tables/test_table.h"

#include "protocol/message.h"
#include "toolkit/packet_log.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(TestDeckController)
COMPONENT(TestDeckView)
COMPONENT(TestRemainCardsController)
COMPONENT(TestRemainCardsView)
COMPONENT(TestTableView)

namespace {

// The Ref throws if the part is outside a table.
TestTable& TableOf(const Component& part) { return *Ref(part.object.GetInSelfOrAncestors<TestTable>()); }

void LogText(std::string_view text) { Print(LogType::Log, text); }

std::vector<std::string> RankNamesUpToKing(Common::CardRank lowest) {
  std::vector<std::string> names;
  for (int rank = lowest; rank <= Common::KING; ++rank) names.push_back(PascalCaseEnumName(Common::CardRank(rank)));
  return names;
}

}  // namespace

// ---- a seat ---------------------------------------------------------------------------------------
void TestSeatViewBase::OnTouchReadyToBeRemoved() {
  if (minusButton_ && confirmButton_) confirmButton_->SetActive(!confirmButton_->IsActiveSelf());
}
void TestSeatViewBase::OnTouchBeRemoved() { TableOf(*this).RemoveSeat(*object.Get<TestSeat>()); }

void TestSeat::AwakeEx() {
  auto randomByte = [] { return Colour::ClampToByte(RandomBetween(0.f, 255.f)); };
  currentColor_ = {randomByte(), randomByte(), randomByte()};
  SeatView().SetBackGroundColor(currentColor_);
}

void TestSeat::AddNewCard(const Card& card) {
  if (std::ranges::count(*currentCardList, card)) return LogText("Error already have this card");
  currentCardList->push_back(card);
  SeatView().AddNewCard(card);
  UpdateRanking();
}

void TestSeat::RemoveCard(Card card) {
  if (!std::erase(*currentCardList, card)) return;
  SeatView().RemoveCard(card);
  UpdateRanking();
  TableOf(*this).AddBackCardToDeck(card);
}

void TestSeat::OpenDeck() { TableOf(*this).Picker().OpenDeckFromSeat(*this); }

void TestSeat::Reset() {
  currentCardList->clear();
  SeatView().Reset();
}

// ---- the picker -----------------------------------------------------------------------------------
void TestDeckController::UpdateDeck(const SharedDeck& deck) { View<TestDeckView>()->CreateDeck(*deck); }

void TestDeckController::OpenDeckFromSeat(TestSeat& seat) {
  currentActiveDeckSeat_ = seat;
  View<TestDeckView>()->SetCloseButtonColor(seat.GetColor());
  Show({}, /*animated=*/false);
}

void TestDeckController::SelectCard(Card card) {
  if (!currentActiveDeckSeat_) return LogText("Can not add card to seat cause current active seat is null");
  LogText("Added card to seat :" + ToLogText(Common::Card(card)));
  TableOf(*this).DealCardToSeats(card, *currentActiveDeckSeat_);
}

void TestDeckController::RequestRecreateDeck(Common::CardRank from, Common::CardRank to) {
  LogText(Format("Request recreate deck from CardRank : {0} To CardRank : {1}", PascalCaseEnumName(from),
                 PascalCaseEnumName(to)));
  auto deck = std::make_shared<Casino::Deck>(from, to);
  deck->Shuffle();
  TableOf(*this).UpdateDeckRange(deck);
}

void TestDeckView::OnActive() {
  for (auto& column : {SpadeDeckTransform, heartDeckTransform, diamondDeckTransform, clubDeckTransform}) {
    ListenUntilInactive(column->touched, &TestDeckView::OnTouchCard);
  }
  ListenUntilInactive(fromCardRankDropdown_->chosen, &TestDeckView::OnPickFromCardRank);
  ListenUntilInactive(toCardRankDropdown_->chosen, &TestDeckView::OnPickToCardRank);
}

void TestDeckView::OnFirstFrame() {
  fromCardRankDropdown_->SetOptions(RankNamesUpToKing(Common::NONE_CARDRANK));  // each option's index is its rank
  fromCardRankDropdown_->Select(Common::ACE);
  toCardRankDropdown_->Select(Common::KING - Common::ACE);  // this list now begins with the ace
}

void TestDeckView::OnPickFromCardRank(int index) {
  Log(this, "On change from card rank: " + std::to_string(index));
  fromCardRank_ = Common::CardRank(index);
  Controller<TestDeckController>()->RequestRecreateDeck(fromCardRank_, toCardRank_);
  toCardRankDropdown_->SetOptions(RankNamesUpToKing(fromCardRank_));
}

void TestDeckView::OnPickToCardRank(int index) {
  Log(this, "On change to card rank : " + std::to_string(index));
  toCardRank_ = Common::CardRank(fromCardRank_ + index);
  Controller<TestDeckController>()->RequestRecreateDeck(fromCardRank_, toCardRank_);
}

void TestDeckView::CreateDeck(const Casino::Deck& deck) {
  cardViews_.clear();
  const std::map<Common::CardSuit, Ref<TestCards>> columns{{Common::SPADES, SpadeDeckTransform},
                                                           {Common::CLUB, clubDeckTransform},
                                                           {Common::DIAMOND, diamondDeckTransform},
                                                           {Common::HEART, heartDeckTransform}};
  for (auto& [suit, column] : columns) column->Clear();
  for (const Card& card : deck.cards) {
    if (deck.CanBeDrawn(card)) cardViews_.push_back(columns.at(card.cardSuit)->Add(card));
  }
}

void TestDeckView::OnTouchCard(CardView& cardView) {
  Log(this, "On touch card");
  auto& picker = *Controller<TestDeckController>();
  const auto found = std::ranges::find(cardViews_, Ref(cardView));
  const bool isListed = found != cardViews_.end();
  // Without a seat, SelectCard logs the error.
  if (!isListed && picker.IsAbleToAddCard()) return Log(this, "ERROR can not select this card");
  cardView.object.SetActive(false);  // if no seat gets the card, the next UpdateDeck shows it again
  if (isListed) cardViews_.erase(found);
  picker.SelectCard(*cardView.Model);
}

void TestDeckView::OnTouchBackground() { Controller<TestDeckController>()->Hide({}, /*animated=*/false); }

void TestDeckView::DoShow(bool) {
  gameObjectView->SetActive(true);
  for (auto& card : cardViews_) card->ShowCard(/*doAnimate=*/false);
}
void TestDeckView::DoHide(bool) { gameObjectView->SetActive(false); }

// ---- the row of remaining cards -------------------------------------------------------------------
void TestRemainCardsController::UpdateDeck(const SharedDeck& deck) {
  remainCardsDeck_ = deck;
  object.Get<TestRemainCardsView>()->UpdateDeck(*deck);
}

void TestRemainCardsController::SwapTwoCard(Card first, Card second) {
  remainCardsDeck_->Swap(first, second);
  TableOf(*this).UpdateDeck(remainCardsDeck_);
}

void TestRemainCardsView::UpdateDeck(const Casino::Deck& deck) {
  cardHolder_->Clear();
  for (size_t i = deck.remainCards.size(); i-- > 0;) cardHolder_->Add(deck.cards[deck.remainCards[i]]);
}

void TestRemainCardsView::OnTouchCard(CardView& cardView) {
  const Ref<CardView> selected = std::exchange(activateCardView_, nullptr);
  if (selected) selected->ResetNormalEffect();
  if (selected == &cardView) return;  // a second tap only deselects the card
  if (selected) return object.Get<TestRemainCardsController>()->SwapTwoCard(*selected->Model, *cardView.Model);
  activateCardView_ = cardView;
  cardView.DoHightLightEffect();
}

// ---- the table ------------------------------------------------------------------------------------
void TestTable::OnFirstFrame() {
  NotifyHandListeners(publishedHands_);
  ResetTable();
}

// Listeners that wait for the table to close need these events.
void TestTable::OnFinishedHide() {
  NotifyDeckListeners(deck_);
  NotifyHandListeners(publishedHands_);
}

void TestTable::AddSeat() {
  seats.push_back(View<TestTableView>()->CreateNewSeat());
  UpdateSeatCountText();
}

void TestTable::AddNumberOfSeats(int count) {
  for (int i = 0; i < count; ++i) AddSeat();
}

void TestTable::RemoveSeat(TestSeat& seat) {
  std::erase(seats, Ref(seat));
  seat.object.DestroyNow();
  UpdateCardList();
  UpdateSeatCountText();
}

void TestTable::UpdateSeatCountText() { View<TestTableView>()->SetSeatsNumber(static_cast<int>(seats.size())); }

void TestTable::ResetTable() {
  for (auto& seat : seats) seat->Reset();
  publishedHands_->clear();
  ResetDeck();
}

void TestTable::ResetDeck() {
  auto deck = std::make_shared<Casino::Deck>(Common::ACE, Common::KING);
  deck->Shuffle();
  UpdateDeck(deck);
}

void TestTable::UpdateDeck(SharedDeck deck) {
  deck_ = std::move(deck);
  NotifyDeckListeners(deck_);
  deckPicker_->UpdateDeck(deck_);
  remainCards_->UpdateDeck(deck_);
}

void TestTable::UpdateDeck() {
  LogText("Updated deck");
  UpdateDeck(deck_);
}

void TestTable::UpdateDeckRange(SharedDeck deck) {
  const bool isTableReset = publishedHands_->empty();
  if (isTableReset) UpdateDeck(std::move(deck));
}

void TestTable::UpdateCardList() {
  LogText("Updated card list");
  publishedHands_->clear();  // Empties the list that listeners still have.
  publishedHands_ = std::make_shared<std::vector<LiveCards>>();
  for (auto& seat : seats) publishedHands_->push_back(seat->currentCardList);
  NotifyHandListeners(publishedHands_);
}

void TestTable::DealCardToSeats(const Card& card, TestSeat& seat) {
  if (!deck_->CanBeDrawn(card)) return LogText("ERROR can not deal card cause this card is not avaiable in the deck");
  seat.AddNewCard(card);
  deck_->RemoveCard(card);
  UpdateDeck();
  UpdateCardList();
}

void TestTable::DealRandomCardToAllSeats() {
  constexpr size_t undealtCards = 1;
  for (auto& seat : seats) {
    for (int i = 0; i < firstDealCardNumbers && deck_->remainCards.size() > undealtCards; ++i) {
      seat->AddNewCard(*deck_->GetLastCard());
    }
  }
  UpdateDeck();
  UpdateCardList();
}

void TestTable::AddBackCardToDeck(const Card& card) {
  deck_->PutBackOnTop(card);
  UpdateDeck();
  UpdateCardList();
}

std::vector<TestSeat*> TestTable::CompareHandRankingAllSeats() const {
  std::vector<TestSeat*> unsorted, sorted;
  for (auto& seat : seats) unsorted.push_back(seat.Get());
  // Not std::sort, because comparing seats with many cards may not give a consistent order.
  while (!unsorted.empty()) {
    auto best = unsorted.begin();
    for (auto seat = best; seat != unsorted.end(); ++seat) {
      if (CompareXiToCardRanking((*seat)->GetCurrentCardranking(), (*best)->GetCurrentCardranking()) > 0) best = seat;
    }
    sorted.push_back(*best);
    unsorted.erase(best);
  }
  return sorted;
}

TestSeat& TestTableView::CreateNewSeat() {
  Object& seat = CopyTree(*seatPrefab_.prototype, *seatTransform_);
  seat.SetSiblingIndex(addSeatButton_->SiblingIndex());
  return *seat.Get<TestSeat>();
}

void TestTableView::SetSeatsNumber(int count) {
  if (seatsNumberText_) seatsNumberText_->text = std::to_string(count);
}

void TestTableView::OnTouchAddSeat() { TableOf(*this).AddSeat(); }
void TestTableView::OnTouchHide() { TableOf(*this).Hide({}, /*animated=*/false); }

}  // namespace plazio
