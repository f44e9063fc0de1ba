// Splits a player's cards into melds. Searches for melds of three in eight different orders and uses the result that
// leaves the fewest cards. The cards are in a grid with a column for each rank and a row for each suit.
#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <span>

#include "games/rummy/rules.h"

namespace plazio {
namespace {

constexpr int columnCount = 14;  // ranks 1 to 13; column 0 stays empty
constexpr int rowCount = 5;      // suits 1 to 4; row 0 stays empty
constexpr size_t searchedMeldSize = 3;

struct GridCell {  // a card's place in the grid
  int rank, suit;
  auto operator<=>(const GridCell&) const = default;
};
using GridCells = std::vector<GridCell>;
using Grid = std::array<std::array<bool, rowCount>, columnCount>;

std::optional<GridCell> CellOf(const Card& card) {
  const GridCell cell{card.cardRank, card.cardSuit};
  if (cell.rank < 1 || cell.rank >= columnCount || cell.suit < 1 || cell.suit >= rowCount) return {};
  return cell;
}

struct GridMeld {
  GridCells cardCoors;            // the cards of the meld
  GridCells layoffableCardCoors;  // other cards that extend the meld

  bool IsSet() const { return cardCoors.size() > 1 && cardCoors[0].rank == cardCoors[1].rank; }
  bool IsExtendedBy(const GridCell& card) const {
    if (cardCoors.empty()) return false;
    if (IsSet()) return card.rank == cardCoors[0].rank;
    int lowest = cardCoors[0].rank, highest = lowest;
    for (const GridCells* cells : {&cardCoors, &layoffableCardCoors}) {
      for (const GridCell& cell : *cells) {
        lowest = std::min(lowest, cell.rank);
        highest = std::max(highest, cell.rank);
      }
    }
    return card.suit == cardCoors[0].suit && (card.rank == lowest - 1 || card.rank == highest + 1);
  }
};

// Moves the cards from the grid into a new meld.
void TakeMeld(std::vector<GridMeld>& melds, Grid& grid, const GridCells& cards) {
  for (const GridCell& card : cards) grid[card.rank][card.suit] = false;
  melds.push_back({cards, {}});
}

int IndexFromEitherEnd(int n, int count, bool isFromStart) { return isFromStart ? n : count - 1 - n; }

// Moves all sets of three cards from the grid to `melds`. Begins with the lowest rank if `isToRight`, and with the
// lowest suit if `isToBottom`. The suit matters if there are four cards of a rank.
void TakeSetsOfThree(std::vector<GridMeld>& melds, Grid& grid, bool isToRight, bool isToBottom) {
  for (int column = 0; column < columnCount; ++column) {
    const int rank = IndexFromEitherEnd(column, columnCount, isToRight);
    GridCells set;
    for (int row = 0; row < rowCount && set.size() < searchedMeldSize; ++row) {
      const int suit = IndexFromEitherEnd(row, rowCount, isToBottom);
      if (grid[rank][suit]) set.push_back({rank, suit});
    }
    if (set.size() == searchedMeldSize) TakeMeld(melds, grid, set);
  }
}

// Moves runs of three cards from the grid to `melds`. Begins with the lowest suit if `isToBottom`. From a run of four
// or five cards, takes the lowest three if `isToRight`, otherwise the highest.
void TakeRunsOfThree(std::vector<GridMeld>& melds, Grid& grid, bool isToRight, bool isToBottom) {
  for (int row = 0; row < rowCount; ++row) {
    const int suit = IndexFromEitherEnd(row, rowCount, isToBottom);
    GridCells run;
    for (int column = 0; column < columnCount; ++column) {
      const int rank = IndexFromEitherEnd(column, columnCount, isToRight);
      if (!grid[rank][suit]) {
        run.clear();
        continue;
      }
      run.push_back({rank, suit});
      if (run.size() < searchedMeldSize) continue;
      TakeMeld(melds, grid, run);
      run.clear();
    }
  }
}

// Adds one card that is in no meld to the first meld that it extends. Returns false if no card extends a meld.
bool ExtendOneMeld(std::vector<GridMeld>& melds, Grid& grid) {
  for (int rank = 0; rank < columnCount; ++rank) {
    for (int suit = 0; suit < rowCount; ++suit) {
      if (!grid[rank][suit]) continue;
      const GridCell card{rank, suit};
      const auto meld = std::ranges::find_if(melds, [&](const GridMeld& item) { return item.IsExtendedBy(card); });
      if (meld == melds.end()) continue;
      meld->layoffableCardCoors.push_back(card);
      grid[rank][suit] = false;
      return true;
    }
  }
  return false;
}

struct HandSplit {
  std::vector<GridMeld> melds;  // stolen melds, then sets, then runs
  int remainCardCount = 0;      // cards in no meld
};

// Searches in one of the eight orders. `blockedMelds` are the stolen melds, which must not be split.
HandSplit GetCoordinatedMeldList(bool isSetMeldFirst, bool isToRight, bool isToBottom, Grid grid,
                                 const std::vector<GridMeld>& blockedMelds) {
  HandSplit split;
  for (const GridMeld& meld : blockedMelds) TakeMeld(split.melds, grid, meld.cardCoors);
  std::vector<GridMeld> runs;
  if (!isSetMeldFirst) TakeRunsOfThree(runs, grid, isToRight, isToBottom);
  TakeSetsOfThree(split.melds, grid, isToRight, isToBottom);
  if (isSetMeldFirst) TakeRunsOfThree(runs, grid, isToRight, isToBottom);
  split.melds.insert(split.melds.end(), runs.begin(), runs.end());
  while (ExtendOneMeld(split.melds, grid)) {
  }
  for (const auto& column : grid) split.remainCardCount += int(std::ranges::count(column, true));
  return split;
}

// The order of equally good splits decides which of them a player gets. Players are used to this order. std::sort and
// std::stable_sort would change it.
void SortByRemainCardCount(std::span<HandSplit> splits) {
  const int last = int(splits.size()) - 1;
  if (last < 1) return;
  const int pivot = splits[last / 2].remainCardCount;
  int i = 0, j = last;
  while (true) {
    while (i < last && splits[i].remainCardCount < pivot) ++i;
    while (j > 0 && pivot < splits[j].remainCardCount) --j;
    if (i > j) break;
    std::swap(splits[i], splits[j]);
    ++i;
    --j;
  }
  SortByRemainCardCount(splits.first(j + 1));
  SortByRemainCardCount(splits.subspan(i));
}

}  // namespace

std::vector<RummyThreeCardsMeld> GetAllMeldsOf(RummyCards& cards, const std::vector<RummyMeld>& blockedMelds) {
  Grid grid{};
  std::map<GridCell, RummyCard> cardAt;
  const auto addToGrid = [&](const RummyCard& card) {
    const std::optional<GridCell> cell = CellOf(card.card);
    if (cell) {
      grid[cell->rank][cell->suit] = true;
      cardAt[*cell] = card;
    }
    return cell;
  };
  std::vector<GridMeld> blocked;
  for (const RummyMeld& meld : blockedMelds) {
    GridMeld& item = blocked.emplace_back();
    for (const RummyCard& card : meld.rummyCards) {
      if (const auto cell = addToGrid(card)) item.cardCoors.push_back(*cell);
    }
  }
  for (const RummyCard& card : cards) addToGrid(card);

  std::vector<HandSplit> splits;
  for (const bool isToRight : {true, false}) {
    for (const bool isToBottom : {true, false}) {
      for (const bool isSetMeldFirst : {true, false}) {
        splits.push_back(GetCoordinatedMeldList(isSetMeldFirst, isToRight, isToBottom, grid, blocked));
      }
    }
  }
  SortByRemainCardCount(splits);

  const auto removeCards = [&](const GridCells& cells) {
    RummyCards removed;
    for (const GridCell& cell : cells) {
      removed.push_back(cardAt[cell]);
      const auto found = std::ranges::find(cards, removed.back());
      if (found != cards.end()) cards.erase(found);  // `cards` may lack the stolen melds
    }
    return removed;
  };
  std::vector<RummyThreeCardsMeld> melds;
  for (const GridMeld& item : splits[0].melds) {
    const RummyMeld meld{item.IsSet() ? Kimbo::SET : Kimbo::RUN, removeCards(item.cardCoors)};
    melds.push_back({meld, removeCards(item.layoffableCardCoors)});
  }
  return melds;
}

}  // namespace plazio
