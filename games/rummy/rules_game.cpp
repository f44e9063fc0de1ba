#include "games/rummy/rules_game.h"

namespace plazio {

namespace {

constexpr int drawsPerPlayer = 4;  // including the starter's tenth card
constexpr size_t cardsPerPlayer = 9;

// Returns the player's own cards with the requested ranks and suits, or nothing if one is missing or requested twice.
std::optional<RummyCards> FindCardsInHand(RummyCards hand, const RummyCards& requested) {
  RummyCards found;
  for (const RummyCard& card : requested) {
    const auto own = std::ranges::find_if(hand, [&](const RummyCard& other) { return other.IsSameRankAndSuit(card); });
    if (own == hand.end()) return {};
    found.push_back(*own);
    hand.erase(own);
  }
  return found;
}

// Replaces the cards in `melds` by the player's own. Returns false if there are no melds, if one is invalid, or if one
// has only a part of a stolen meld.
bool MatchMeldsToHand(const RummyGame::Hand& hand, std::vector<RummyMeld>& melds) {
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
    for (const RummyMeld& stolenMeld : hand.stolenMelds) {
      const auto sharedCount =
          std::ranges::count_if(stolenMeld.rummyCards, [&](auto& card) { return meld.Contains(card); });
      if (sharedCount && sharedCount != std::ssize(stolenMeld.rummyCards)) return false;
    }
  }
  return true;
}

RummyCards CardsOutsideStolenMelds(const RummyGame::Hand& hand) { return CardsOutside(hand.stolenMelds, hand.cards); }

void RemoveCards(RummyCards& from, const RummyCards& cards) {
  std::erase_if(from, [&](const RummyCard& card) { return card.GetMyIndexIn(cards) >= 0; });
}

}  // namespace

int RummyGame::NextPlayingSeat(int seat) const {
  for (int i = 1; i <= seatCount; ++i) {
    if (hands[(seat + i) % seatCount].isPlaying) return (seat + i) % seatCount;
  }
  return -1;
}

void RummyGame::Deal(std::span<const int> seats, int starter, RummyCards deck) {
  const bool roomAllowsLayoffs = allowsLayoffs;
  *this = {};
  allowsLayoffs = roomAllowsLayoffs;
  for (int seat : seats) hands[seat].isPlaying = true;
  const auto take = [&](size_t count) {
    RummyCards taken(deck.end() - static_cast<ptrdiff_t>(count), deck.end());
    deck.resize(deck.size() - count);
    return taken;
  };
  for (int seat : seats) hands[seat].cards = take(seat == starter ? cardsPerPlayer + 1 : cardsPerPlayer);
  drawPile = take(seats.size() * drawsPerPlayer - 1);
  turnSeat = starterSeat = starter;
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
  if (step != Step::Draw || lastTurnDiscardSeat < 0 || partners.size() != 2) return {};
  RummyCard card = hands[lastTurnDiscardSeat].discardPile.back();
  const auto own = FindCardsInHand(CardsOutsideStolenMelds(CurrentHand()), partners);
  if (!own || !IsCanMakeRummyWith(card, *own)) return {};
  hands[lastTurnDiscardSeat].discardPile.pop_back();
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
void RummyGame::MoveMeldsToTable(const std::vector<RummyMeld>& melds) {
  Hand& hand = CurrentHand();
  for (const RummyMeld& meld : melds) {
    RemoveCards(hand.cards, meld.rummyCards);
    // One card is enough to check, because MatchMeldsToHand refuses parts of stolen melds.
    std::erase_if(hand.stolenMelds, [&](const RummyMeld& stolen) { return meld.Contains(stolen.rummyCards[0]); });
    hand.laidDown.push_back(meld);
  }
}

bool RummyGame::CanDiscard(const RummyCard& card) const {
  return step == Step::Discard && FindCardsInHand(CardsOutsideStolenMelds(hands[turnSeat]), {card});
}

bool RummyGame::Discard(const RummyCard& card) {
  if (!CanDiscard(card)) return false;
  const auto own = FindCardsInHand(CardsOutsideStolenMelds(CurrentHand()), {card});
  RemoveCards(CurrentHand().cards, *own);
  CurrentHand().discardPile.push_back(own->front());
  lastTurnDiscardSeat = turnSeat;
  EndTurn();
  return true;
}

void RummyGame::EndTurn() {
  if (lastTurnDiscardSeat != turnSeat) lastTurnDiscardSeat = -1;  // the player had no card left to discard
  if (IsLastRound()) ++lastRoundTurnsPlayed_;
  step = lastRoundTurnsPlayed_ == CountPlayers() ? Step::Over : Step::Draw;
  turnSeat = NextPlayingSeat(turnSeat);
}

bool RummyGame::LayDown(std::vector<RummyMeld>& melds) {
  if (!CanLayDown() || !MatchMeldsToHand(CurrentHand(), melds)) return false;
  MoveMeldsToTable(melds);
  return true;
}

std::vector<RummyMeld> RummyGame::MeldsOnTable() const {
  std::vector<RummyMeld> melds;
  for (const Hand& hand : hands) melds.insert(melds.end(), hand.laidDown.begin(), hand.laidDown.end());
  return melds;
}

bool RummyGame::LayOff(RummyCards& cards) {
  if (!allowsLayoffs || !CanLayDown() || cards.empty()) return false;
  if (CurrentHand().cards.size() > maxHandSizeForLayOff) return false;  // the player has laid down no meld yet
  const auto own = FindCardsInHand(CardsOutsideStolenMelds(CurrentHand()), cards);
  if (!own) return false;
  std::vector<RummyMeld> extendedMelds = MeldsOnTable();
  RummyCards remaining = *own;
  cards = ExtendMelds(extendedMelds, remaining);
  if (!remaining.empty()) return false;
  RemoveCards(CurrentHand().cards, cards);
  auto extendedMeld = extendedMelds.begin();  // in the order of MeldsOnTable
  for (Hand& hand : hands) {
    for (RummyMeld& meld : hand.laidDown) {
      meld = *extendedMeld;
      ++extendedMeld;
    }
  }
  return true;
}

bool RummyGame::DeclareRummy(RummyDeclaration& declaration) {
  if (step == Step::Over || !MatchMeldsToHand(CurrentHand(), declaration.melds)) return false;
  if (!allowsLayoffs) declaration.layoffs.clear();
  auto layoffs = FindCardsInHand(CardsOutside(declaration.melds, CurrentHand().cards), declaration.layoffs);
  if (!layoffs) return false;
  declaration.layoffs = GetLayoffableCards(*layoffs, declaration.melds);  // `layoffs` keeps those that fit no meld
  const size_t count = declaration.CountCards(allowsLayoffs);
  if (!layoffs->empty() || count < minMeldedCardsForRummy) return false;
  MoveMeldsToTable(declaration.melds);
  RemoveCards(CurrentHand().cards, declaration.layoffs);
  rummySeat = turnSeat;
  isPerfectRummy = count > minMeldedCardsForRummy;
  step = Step::Over;
  return true;
}

// ---- the end ------------------------------------------------------------------------------------
bool RummyGame::HasMeld(int seat) const {
  const Hand& hand = hands[seat];
  RummyCards cards = hand.cards;
  return !hand.laidDown.empty() || (rummySeat >= 0 && !GetAllMeldsOf(cards, hand.stolenMelds).empty());
}

std::vector<int> RummyGame::RankSeats() const {
  // Of players with equal points, the one whose last turn was earlier ranks higher. The seats from `turnSeat` on are in
  // this order, and the stable sort keeps it.
  std::vector<int> seats{turnSeat};
  while (std::ssize(seats) < CountPlayers()) seats.push_back(NextPlayingSeat(seats.back()));
  const auto key = [&](int seat) {
    return std::tuple(seat != rummySeat, !HasMeld(seat), CountPoints(hands[seat].cards));
  };
  std::ranges::stable_sort(seats, {}, key);
  return seats;
}

std::vector<RummyGame::Result> RummyGame::CalculateResults(int lastThiefSeat, int thiefMultiplier) const {
  constexpr int burnedStakes = 4, rummyStakes = 5;  // paid by a player without a meld, and by each player after a rummy
  const auto typeOf = [this](int seat) {
    if (seat == rummySeat) return isPerfectRummy ? Kimbo::PERFECT_RUMMY : Kimbo::RUMMY;
    return HasMeld(seat) ? Kimbo::POINT : Kimbo::BURNED;
  };
  const auto stakesOf = [this](Kimbo::RummyPlayerResultType type, int rank) {
    if (rummySeat >= 0) return isPerfectRummy ? 2 * rummyStakes : rummyStakes;
    return type == Kimbo::BURNED ? burnedStakes : rank;
  };
  std::vector<Result> results;
  for (int seat : RankSeats()) results.push_back({seat, typeOf(seat)});
  if (results[0].type == Kimbo::BURNED) return results;   // nobody has a meld, and nobody pays
  for (size_t rank = 1; rank < results.size(); ++rank) {  // the winner has rank 0
    Result& loser = results[rank];
    loser.stakesPaidToWinner = stakesOf(loser.type, static_cast<int>(rank));
    if (lastThiefSeat == results[0].seat || lastThiefSeat == loser.seat) loser.stakesPaidToWinner *= thiefMultiplier;
  }
  return results;
}

}  // namespace plazio
