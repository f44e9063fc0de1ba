#include "games/rummy/rules_game.h"

namespace plazio {

namespace {

constexpr int drawsPerPlayer = 4;
constexpr size_t cardsPerPlayer = 9;

// Returns the hand's own objects for these cards; empty if one is missing or named twice.
std::optional<RummyCards> FindCardsInHand(RummyCards hand, const RummyCards& named) {
  RummyCards found;
  for (const RummyCard& card : named) {
    const auto own = std::ranges::find_if(hand, [&](const RummyCard& held) { return held.IsSameRankAndSuit(card); });
    if (own == hand.end()) return {};
    found.push_back(*own);
    hand.erase(own);
  }
  return found;
}

// Replaces the cards of the melds by the hand's own. Returns false if there are no melds, if one is invalid, or if one
// has only a part of a stolen meld.
bool ValidateMelds(const RummyGame::Hand& hand, std::vector<RummyMeld>& melds) {
  RummyCards all;
  for (const RummyMeld& meld : melds) all.insert(all.end(), meld.rummyCards.begin(), meld.rummyCards.end());
  const auto found = FindCardsInHand(hand.cards, all);
  if (!found || melds.empty()) return false;
  auto next = found->begin();
  for (RummyMeld& meld : melds) {
    std::copy_n(next, meld.rummyCards.size(), meld.rummyCards.begin());
    next += static_cast<ptrdiff_t>(meld.rummyCards.size());
    meld.type = GetRummyType(meld.rummyCards);
    if (meld.type == Kimbo::NONE) return false;
    for (const RummyMeld& stolen : hand.stolenMelds) {
      const auto shared = std::ranges::count_if(stolen.rummyCards, [&](auto& card) { return meld.Contains(card); });
      if (shared && shared != std::ssize(stolen.rummyCards)) return false;
    }
  }
  return true;
}

RummyCards CardsOutsideStolenMelds(const RummyGame::Hand& hand) { return CardsOutside(hand.stolenMelds, hand.cards); }

void RemoveCards(RummyCards& from, const RummyCards& cards) {
  std::erase_if(from, [&](const RummyCard& card) { return card.GetMyIndexIn(cards) >= 0; });
}

}  // namespace

int RummyGame::NextSeat(int seat) const {
  for (int i = 1; i <= seatCount; ++i) {
    if (hands[(seat + i) % seatCount].isPlaying) return (seat + i) % seatCount;
  }
  return -1;
}

void RummyGame::Deal(std::span<const int> seats, int first, RummyCards deck) {
  const bool chainable = isChainable;
  *this = {};
  isChainable = chainable;
  for (int seat : seats) hands[seat].isPlaying = true;
  const auto take = [&](size_t count) {
    RummyCards taken(deck.end() - static_cast<ptrdiff_t>(count), deck.end());
    deck.resize(deck.size() - count);
    return taken;
  };
  for (int seat : seats) hands[seat].cards = take(seat == first ? cardsPerPlayer + 1 : cardsPerPlayer);
  drawPile = take(seats.size() * drawsPerPlayer - 1);
  turnSeat = starterSeat = first;
  step = Step::Discard;
}

// ---- taking a card ------------------------------------------------------------------------------
std::optional<RummyCard> RummyGame::Draw() {
  if (step != Step::Draw) return {};
  const RummyCard card = drawPile.back();
  drawPile.pop_back();
  CurrentHand().cards.push_back(card);
  step = Step::Discard;
  return card;
}

std::optional<RummyCard> RummyGame::Steal(const RummyCards& partners) {
  if (step != Step::Draw || lastDiscarderSeat < 0 || partners.size() != 2) return {};
  RummyCard card = hands[lastDiscarderSeat].discards.back();
  const auto own = FindCardsInHand(CardsOutsideStolenMelds(CurrentHand()), partners);
  if (!own || !IsCanMakeRummyWith(card, *own)) return {};
  hands[lastDiscarderSeat].discards.pop_back();
  card.isStolenCard = true;
  CurrentHand().cards.push_back(card);
  RummyCards meld = *own;
  meld.push_back(card);
  std::ranges::stable_sort(meld, RummyCardComparer);
  CurrentHand().stolenMelds.emplace_back(GetRummyType(meld), meld);
  step = Step::Discard;
  return card;
}

std::optional<RummyCard> RummyGame::EditMeld(const RummyCards& partners) {
  if (step == Step::Over || partners.size() != 2) return {};
  const auto own = FindCardsInHand(CardsOutsideStolenMelds(CurrentHand()), partners);
  if (!own) return {};
  for (RummyMeld& meld : CurrentHand().stolenMelds) {
    const RummyCard stolen = *meld.GetStolendCard();
    if (!IsCanMakeRummyWith(stolen, *own)) continue;
    RummyCards cards = *own;
    cards.push_back(stolen);
    std::ranges::stable_sort(cards, RummyCardComparer);
    meld = {GetRummyType(cards), cards};
    return stolen;
  }
  return {};
}

// ---- discarding, laying down and laying off -----------------------------------------------------
void RummyGame::MoveMeldsToTable(const std::vector<RummyMeld>& melds, const RummyCards& others) {
  Hand& hand = CurrentHand();
  for (const RummyMeld& meld : melds) {
    RemoveCards(hand.cards, meld.rummyCards);
    std::erase_if(hand.stolenMelds, [&](const RummyMeld& stolen) { return meld.Contains(stolen.rummyCards[0]); });
    hand.laidDown.push_back(meld);
  }
  RemoveCards(hand.cards, others);
}

bool RummyGame::CanDiscard(const RummyCard& card) const {
  return step == Step::Discard && FindCardsInHand(CardsOutsideStolenMelds(hands[turnSeat]), {card});
}

bool RummyGame::Discard(const RummyCard& card) {
  if (!CanDiscard(card)) return false;
  const auto own = FindCardsInHand(CardsOutsideStolenMelds(CurrentHand()), {card});
  RemoveCards(CurrentHand().cards, *own);
  CurrentHand().discards.push_back(own->front());
  lastDiscarderSeat = turnSeat;
  EndTurn();
  return true;
}

void RummyGame::EndTurn() {
  if (lastDiscarderSeat != turnSeat) lastDiscarderSeat = -1;
  turnsInLastRound_ += IsLastRound();
  step = turnsInLastRound_ == CountPlayers() ? Step::Over : Step::Draw;
  turnSeat = NextSeat(turnSeat);
}

bool RummyGame::LayDown(std::vector<RummyMeld>& melds) {
  if (!CanLayDown() || !ValidateMelds(CurrentHand(), melds)) return false;
  MoveMeldsToTable(melds, {});
  return true;
}

std::vector<RummyMeld> RummyGame::MeldsOnTable() const {
  std::vector<RummyMeld> melds;
  for (const Hand& hand : hands) melds.insert(melds.end(), hand.laidDown.begin(), hand.laidDown.end());
  return melds;
}

bool RummyGame::LayOff(RummyCards& cards) {
  if (!isChainable || !CanLayDown() || CurrentHand().cards.size() > maxHandSizeForLayOff || cards.empty()) return false;
  const auto own = FindCardsInHand(CardsOutsideStolenMelds(CurrentHand()), cards);
  if (!own) return false;
  std::vector<RummyMeld> table = MeldsOnTable();
  RummyCards left = *own;
  cards = ExtendMelds(table, left);
  if (!left.empty()) return false;
  RemoveCards(CurrentHand().cards, cards);
  auto next = table.begin();
  for (Hand& hand : hands) {
    for (RummyMeld& meld : hand.laidDown) meld = *next++;
  }
  return true;
}

bool RummyGame::DeclareRummy(RummyDeclaration& call) {
  if (step == Step::Over || !ValidateMelds(CurrentHand(), call.melds)) return false;
  if (!isChainable) call.layoffs.clear();
  auto left = FindCardsInHand(CardsOutside(call.melds, CurrentHand().cards), call.layoffs);
  if (!left) return false;
  call.layoffs = GetLayoffableCards(*left, call.melds);
  const size_t count = call.CountCards(isChainable);
  if (!left->empty() || count < minCardsForRummy) return false;
  MoveMeldsToTable(call.melds, call.layoffs);
  rummySeat = turnSeat;
  isPerfectRummy = count > minCardsForRummy;
  step = Step::Over;
  return true;
}

// ---- the end ------------------------------------------------------------------------------------
static int Points(const RummyGame::Hand& hand) { return RummyMeld(Kimbo::NONE, hand.cards).GetPoints(); }

// A player without a meld is burned. After a rummy, melds in the hand count too, as there may have been no turn to lay
// them down.
bool RummyGame::IsBurned(int seat) const {
  const Hand& hand = hands[seat];
  RummyCards cards = hand.cards;
  return hand.laidDown.empty() && (rummySeat < 0 || GetAllMeldsOf(cards, hand.stolenMelds).empty());
}

std::vector<int> RummyGame::RankSeats() const {
  // With equal points, the player who had the last turn earlier ranks higher.
  std::vector<int> seats{turnSeat};
  while (std::ssize(seats) < CountPlayers()) seats.push_back(NextSeat(seats.back()));
  const auto key = [&](int seat) { return std::tuple(seat != rummySeat, IsBurned(seat), Points(hands[seat])); };
  std::ranges::stable_sort(seats, {}, key);
  return seats;
}

std::vector<RummyGame::Result> RummyGame::Settle(int missionSeat, int multi) const {
  constexpr int burnedPays = 4, rummyCosts = 5;
  const auto typeOf = [this](int seat) {
    if (seat == rummySeat) return isPerfectRummy ? Kimbo::PERFECT_RUMMY : Kimbo::RUMMY;
    return IsBurned(seat) ? Kimbo::BURNED : Kimbo::POINT;
  };
  const auto priceOf = [this](Kimbo::RummyPlayerResultType type, int place) {
    if (rummySeat >= 0) return isPerfectRummy ? 2 * rummyCosts : rummyCosts;
    return type == Kimbo::BURNED ? burnedPays : place;
  };
  std::vector<Result> results;
  for (int seat : RankSeats()) results.push_back({seat, typeOf(seat)});
  if (results[0].type == Kimbo::BURNED) return results;  // nobody has a meld, and nobody pays
  for (size_t place = 1; place < results.size(); ++place) {
    Result& loser = results[place];
    loser.paidStakes = priceOf(loser.type, static_cast<int>(place));
    if (missionSeat == results[0].seat || missionSeat == loser.seat) loser.paidStakes *= multi;
  }
  return results;
}

}  // namespace plazio
