#include "protocol/card.h"

#include <gmock/gmock.h>

namespace plazio {
namespace {

using namespace Common;  // ranks and suits
using plazio::Card;

std::vector<std::string> Names(const std::vector<Card>& cards) {
  std::vector<std::string> names;
  for (const Card& card : cards) names.push_back(card.GetName());
  return names;
}

TEST(Card, HasTheNameOfItsPicture) {
  const std::pair<Card, const char*> cases[] = {
      {{ACE, SPADES}, "ace_spades"},
      {{TEN, HEART}, "ten_heart"},
      {{KING, DIAMOND, /*faceDown=*/true}, "folded_card"},
      // These names have no picture.
      {{}, "nonecardrank_nonecardsuit"},
      {{static_cast<CardRank>(14), SPADES}, "14_spades"},
  };
  for (const auto& [card, name] : cases) EXPECT_EQ(card.GetName(), name);
}

TEST(Card, CanBeSentAsAMessage) {
  const Card card(QUEEN, CLUB, /*faceDown=*/true);
  const Common::Card message = card;
  EXPECT_EQ(message.cardrank(), QUEEN);
  EXPECT_EQ(Card(message), card);
  EXPECT_NE(Card(message), Card(QUEEN, CLUB));

  Common::Card unknownCard;  // a server may send unknown ranks and suits
  unknownCard.set_cardrank(CardRank(INT32_MAX));
  unknownCard.set_cardsuit(CardSuit(-1));
  EXPECT_EQ(Card(unknownCard), Card());
}

TEST(Card, CanBeSortedByRankOrSuit) {
  std::vector<Card> cards = {{ACE, SPADES}, {KING, CLUB}, {TWO, HEART}, {ACE, HEART}, {TWO, DIAMOND}, {ACE, CLUB}};
  std::ranges::sort(cards, pokerCardComparer);
  EXPECT_THAT(Names(cards),
              testing::ElementsAre("two_diamond", "two_heart", "king_club", "ace_club", "ace_heart", "ace_spades"));
  std::ranges::sort(cards, basicCardComparer);
  EXPECT_THAT(Names(cards),
              testing::ElementsAre("ace_club", "ace_heart", "ace_spades", "two_diamond", "two_heart", "king_club"));
  std::ranges::sort(cards, cardShapeComparer);
  EXPECT_THAT(Names(cards),
              testing::ElementsAre("ace_club", "king_club", "two_diamond", "ace_heart", "two_heart", "ace_spades"));
}

TEST(Card, HasAPositionInEachOrderAndInTheDeck) {
  const struct {
    Card card;
    int rankPositionAceLow, rankPositionAceHigh, suitPosition, indexInDeck;
  } cases[] = {
      {{ACE, CLUB}, 0, 12, 0, 0},
      {{KING, CLUB}, 12, 11, 0, 12},
      {{ACE, DIAMOND}, 0, 12, 1, 13},
      {{TWO, HEART}, 1, 0, 2, 27},
      {{ACE, SPADES}, 0, 12, 3, 39},
      {{KING, SPADES}, 12, 11, 3, 51},
      // The index is 13 * suit + rank, also if one of them is unknown and counts as -1.
      {{KING, NONE_CARDSUIT}, 12, 11, -1, -1},
      {{}, -1, -1, -1, -14},  // a hidden card
  };
  for (const auto& [card, rankPositionAceLow, rankPositionAceHigh, suitPosition, indexInDeck] : cases) {
    SCOPED_TRACE(card.GetName());
    EXPECT_EQ(basicCardComparer.GetCardRankOrder(card), rankPositionAceLow);
    EXPECT_EQ(pokerCardComparer.GetCardRankOrder(card), rankPositionAceHigh);
    EXPECT_EQ(pokerCardComparer.GetCardSuitOrder(card), suitPosition);
    EXPECT_EQ(card.GetCardIndexInDeck(), indexInDeck);
  }
}

TEST(Card, IsComparedByRankBeforeSuit) {
  EXPECT_EQ(pokerCardComparer.Compare({ACE, CLUB}, {KING, SPADES}), 1);
  EXPECT_EQ(pokerCardComparer.Compare({ACE, HEART}, {ACE, SPADES}), -1);
}

}  // namespace
}  // namespace plazio
