// The card type of Tien len and Xi to. Mau binh and rummy use the Card of protocol/.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace plazio {

// A suit. `None` means that the card is face-down.
enum class CardShape { Heart, Dia, Clover, Spade, None };

// A rank. The ace is 0, so the value of CARD_2 is 1.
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
  Max  // the number of ranks
};

// A jocbo is a poker combination, such as a flush. The list begins with the strongest. The values are the numbers that
// the server sends.
enum class JocboType {
  Rotiple,  // royal flush
  Stiple,   // straight flush
  Fourcard,
  Fullhouse,
  Flush,
  Mountain,  // straight from the ten to the ace
  Straight,
  Triple,
  Twopair,
  Onepair,
  Top,  // high card
  None  // no combination
};

// In messages, a card is the integer type × 13 + number. If it is negative, the card is face-down.
struct CardData {
  CardShape type = CardShape::None;
  CardNumber number = CardNumber::None;  // meaningless if the card is face-down

  // A face-down card. CardData() is also face-down, but not equal to DefaultCard, so call IsDefaultCard instead of
  // comparing.
  static const CardData DefaultCard;

  constexpr CardData() = default;
  constexpr CardData(CardShape type, CardNumber number) : type(type), number(number) {}
  explicit constexpr CardData(int32_t serverData)
      : type(serverData < 0 ? CardShape::None : CardShape(serverData / 13)),
        number(serverData < 0 ? CardNumber::CARD_A : CardNumber(serverData % 13)) {}

  bool IsDefaultCard() const { return type == CardShape::None; }  // whether the card is face-down
  bool IsBlack() const { return type > CardShape::Dia; }          // also true for a face-down card
  bool operator==(const CardData&) const = default;

  // Only for face-up cards. For CardData(), the result would be 51, the king of spades.
  int32_t GetServerData() const { return int32_t(type) * 13 + int32_t(number); }
  static int32_t GetServerData(const CardData* card) { return card ? card->GetServerData() : -1; }  // -1 for null

  // ---- names of the pictures on a card's face
  std::string RedRankSprite() const;  // the rank; it is red, so it has to be tinted for black suits
  std::string SuitSprite() const;     // the small suit
  std::string CentreSprite() const;   // unused; the large suit, or a court card's figure

  // Accepts any list of card numbers, also a repeated field of a message.
  template <class Numbers> static std::vector<CardData> ConvertCardList(const Numbers& serverData) {
    return std::vector<CardData>(serverData.begin(), serverData.end());
  }

  // Returns only the cards of the combination, such as two for a pair. `cards` must begin with them.
  static std::vector<CardData> GetPureJocboCardList(JocboType jocbo, std::span<const CardData> cards);
};

inline constexpr CardData CardData::DefaultCard{CardShape::None, CardNumber::CARD_A};

}  // namespace plazio
