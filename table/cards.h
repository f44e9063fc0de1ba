// The table card: what Tien len and Xi to hold, show and send. Mau binh and rummy have the protocol's card.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace plazio {

enum class CardShape { Heart, Dia, Clover, Spade, None };

enum class CardNumber {
  None = -1,
  CARD_A,
  CARD_2,
  CARD_3,
  CARD_4,
  CARD_5,
  CARD_6,
  CARD_7,
  CARD_8,
  CARD_9,
  CARD_10,
  CARD_J,
  CARD_Q,
  CARD_K,
  Max
};

// Poker hands, strongest first, with the values that the server sends.
enum class JocboType {
  Rotiple,
  Stiple,
  Fourcard,
  Fullhouse,
  Flush,
  Mountain,
  Straight,
  Triple,
  Twopair,
  Onepair,
  Top,
  None
};

// On the wire a card is one whole number, shape × 13 + number; a negative one is a card that we may not see.
struct CardData {
  CardShape type = CardShape::None;
  CardNumber number = CardNumber::None;

  static const CardData DefaultCard;  // face down; what a negative number becomes

  constexpr CardData() = default;
  constexpr CardData(CardShape type, CardNumber number) : type(type), number(number) {}
  explicit constexpr CardData(int32_t serverData)
      : type(serverData < 0 ? CardShape::None : CardShape(serverData / 13)),
        number(serverData < 0 ? CardNumber::CARD_A : CardNumber(serverData % 13)) {}

  bool IsDefaultCard() const { return type == CardShape::None; }
  bool IsBlack() const { return type > CardShape::Dia; }
  bool operator==(const CardData&) const = default;

  // Only for cards that are face up: a face-down one would arrive as some other card, even as the king of spades.
  int32_t GetServerData() const { return int32_t(type) * 13 + int32_t(number); }
  static int32_t GetServerData(const CardData* card) { return card ? card->GetServerData() : -1; }

  // The pictures of a face: its rank (drawn red, tinted black for black cards), its small suit, and its middle.
  std::string RankSprite() const;
  std::string SuitSprite() const;
  std::string CentreSprite() const;

  // Of any list of wire numbers, also a message's field.
  template <class Numbers> static std::vector<CardData> ConvertCardList(const Numbers& serverData) {
    return std::vector<CardData>(serverData.begin(), serverData.end());
  }

  // The cards that make the hand, of a list that begins with them: two of a pair, four of two pairs.
  static std::vector<CardData> GetPureJocboCardList(JocboType jocbo, std::span<const CardData> cards);
};

inline constexpr CardData CardData::DefaultCard{CardShape::None, CardNumber::CARD_A};

}  // namespace plazio
