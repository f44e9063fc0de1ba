// The types of each game's rooms, as messages number them.
#pragma once

namespace plazio {

// Decides how much the losers pay, and how penalties count.
enum class TienlenRoomType {
  Ranking,  // depends on the order in which the players finish
  Point,    // depends on the ranks of the cards that are left
  Winner,   // one stake each
  Duel      // the two-player table: one stake for each card that is left
};

// With a discard, each player begins with an extra card and discards one.
enum XitoRoomType { fiveCardRoom, sevenCardRoom, fiveCardRoomWithDiscard, sevenCardRoomWithDiscard };

// Rooms of Mau binh. Normal pays extra for strong rows, and CardPenatly for strong rows and aces.
enum class TuvoRoomType { Tradition, Normal, CardPenatly };

// In a MISSION room, the last player who stole a card (took the previous player's discard into a meld) wins or pays a
// multiple. In a CHAIN room, players can add cards to melds on the table.
enum class RummyRoomType { MISSION_CHAIN, MISSION_UNCHAIN, UNMISSION_CHAIN, UNIMSSION_UNCHAIN };

}  // namespace plazio
