#include "core/testing.h"
#include "devtools/tables/test_mau_binh.h"
#include "devtools/tables/test_poker.h"
#include "devtools/tables/texas_card_view.h"
#include "games/rummy/hand.h"
#include "protocol/card_text.h"

namespace plazio {
namespace {

TEST(CasinoDeck, HasARangeOfRanksAndIsEmptyUntilItIsShuffled) {
  EXPECT_EQ(CardsToText(Casino::Deck(Common::QUEEN, Common::KING).cards), "Qs Ks Qc Kc Qd Kd Qh Kh");
  EXPECT_EQ(CardsToText(Casino::Deck(Common::FIVE, Common::THREE).cards), "") << "an empty range of ranks has cards";
  Casino::Deck deck(Common::NONE_CARDRANK, Common::KING);
  EXPECT_EQ(deck.cards, Casino::Deck(Common::ACE, Common::KING).cards) << "the ace is not the lowest rank";
  EXPECT_FALSE(deck.GetLastCard()) << "a card was drawn before the first shuffle";
  deck.Shuffle();
  std::set<std::string> drawn;
  while (auto card = deck.GetLastCard()) drawn.insert(card->GetName());
  EXPECT_EQ(drawn.size(), 52u);
}

// A turn takes 0.5 seconds, and the picture changes after half of this time.
TEST_SCENE(ACasinoCardTurns) {
  auto& card = *Show(R"(<TexasCardView> <Sprite name="cardSprite"/> </TexasCardView>)").Get<TexasCardView>();
  const Sprite& picture = *card.object.GetInTree<Sprite>();
  EXPECT_EQ(picture.picture, "folded_card");
  card.CardID = "ace_spades";
  card.ShowCard(true);
  stage.Advance(0.2s);
  EXPECT_EQ(picture.picture, "folded_card");
  stage.Advance(0.1s);
  EXPECT_EQ(picture.picture, "ace_spades");
  card.HideCard(false);
  EXPECT_EQ(picture.picture, "ace_spades") << "the face was hidden without animation";
  stage.Advance(0.3s);  // until the card lies face up
  card.HideCard(true);
  stage.Advance(0.6s);
  card.ShowCard(false);
  EXPECT_FALSE(picture.IsEnabled()) << "the picture was enabled again";
}

struct TestTablesTest : SceneTest {
  void OpenScene(const char* scene) {
    stage.LoadScene(scene);
    stage.Advance(0.1s);
  }
  static std::string CardsTextOf(const Object& holder) {
    CardList cards;
    holder.ForEachInTree<CardView>([&](CardView& view) { cards.push_back(*view.Model); });
    return CardsToText(cards);
  }
  // Returns the cards that are left in the deck, the next one first.
  CardList RemainingCards() { return ReadCards(CardsTextOf(stage.Find("cardHolder"))); }
  // Taps the first visible button in `ancestor` that calls this method.
  void TapButton(const Object& ancestor, std::string_view method) {
    Ref<Button> found;
    ancestor.ForEachInTree<Button>(
        [&](Button& button) {
          if (!found && button.calls == method) found = button;
        },
        false);
    ASSERT_TRUE(found) << method;
    finger.Tap(found);
  }
  // Opens the picker for each card with the button that calls `openMethod`, and taps the card there.
  void PickCards(const Object& seat, std::string_view openMethod, const std::string& cards) {
    for (const Card& card : ReadCards(cards)) {
      TapButton(seat, openMethod);
      Ref<CardView> found;
      stage.Find("deck").ForEachInTree<CardView>([&](CardView& view) {
        if (view.Model == card) found = view;
      });
      finger.Tap(found);
      finger.Tap(stage.Find("closeButton"));
    }
  }
  void PutFirstCardBack(const TestSeat& seat) {  // taps the seat's first card
    finger.Tap(*seat.object.FindDescendant("cardHolderTransform")->GetInTree<CardView>());
  }
};

struct PokerTableTest : TestTablesTest {
  ~PokerTableTest() override { subscription.end(); }

  std::vector<LiveHands> published;  // all lists that the table passed to its listeners
  Subscription subscription = TestPoker::TestTableController::OnChangePlayerCardList.Add(
      [this](const LiveHands& hands) { published.push_back(hands); });
};

TEST_F(PokerTableTest, ARandomDealGivesEachSeatTwoCards) {
  OpenScene("PokerTestScene");
  auto& table = *TestPoker::TestTableController::Share();
  EXPECT_TRUE(published.size() == 1 && published[0]->empty()) << "the new table did not publish an empty list";
  EXPECT_EQ(CardsTextOf(stage.Find("heartDeckTransform")), "Ah 2h 3h 4h 5h 6h 7h 8h 9h 10h Jh Qh Kh");
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  ASSERT_EQ(table.seats.size(), 2u);
  const CardList deck = RemainingCards();
  ASSERT_EQ(deck.size(), 52u);

  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");  // two cards for each seat
  EXPECT_EQ(*table.seats[0]->currentCardList, (CardList{deck[0], deck[1]}));
  EXPECT_EQ(*table.seats[1]->currentCardList, (CardList{deck[2], deck[3]}));
  EXPECT_EQ(RemainingCards().size(), deck.size() - 4);
  ASSERT_EQ(published.size(), 2u);
  EXPECT_EQ(published[1]->at(0), table.seats[0]->currentCardList) << "the listeners do not share the seat's list";

  TapButton(stage.SceneRoot(), "ResetTable");
  EXPECT_TRUE(published[1]->empty()) << "the reset did not empty the listeners' list";
}

TEST_F(TestTablesTest, SeatsAreRankedByTheirBestCombination) {
  OpenScene("PokerTestScene");
  auto& table = *TestPoker::TestTableController::Share();
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  PickCards(table.seats[0]->object, "OpenDeck", "Ah 9h");
  PickCards(table.seats[1]->object, "OpenDeck", "5s 5c 2d");
  auto shownRanking = [&](int seat) {
    return table.seats[seat]->object.FindDescendant("handrankingText")->Get<Label>()->text;
  };
  EXPECT_EQ(shownRanking(0), "HighCard");
  EXPECT_EQ(shownRanking(1), "Pair");
  EXPECT_EQ(CardsTextOf(*table.seats[1]->object.FindDescendant("bestCardHodlerTransform")), "5s 5c");
  TapButton(stage.SceneRoot(), "CalculateSeatRanking");
  const auto& seatColours = stage.Find("rankingTransform").Children();
  ASSERT_EQ(seatColours.size(), 2u);
  EXPECT_EQ(seatColours[0]->Get<Sprite>()->colour, table.seats[1]->GetColor()) << "the best seat is not first";
  stage.Advance(1s);
  SaveScreenshot("test-poker");
}

TEST_F(TestTablesTest, AReturnedCardIsDrawnNext) {
  OpenScene("PokerTestScene");
  auto& table = *TestPoker::TestTableController::Share();
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  PickCards(table.seats[0]->object, "OpenDeck", "Ah 9h");
  PutFirstCardBack(*table.seats[0]);
  EXPECT_EQ(CardsToText(*table.seats[0]->currentCardList), "9h");
  EXPECT_EQ(CardsToText({RemainingCards().front()}), "Ah");
}

TEST_F(PokerTableTest, ClosingTheTablePublishesTheCardsAgain) {
  OpenScene("PokerTestScene");
  auto& table = *TestPoker::TestTableController::Share();
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");
  const LiveHands lastPublished = published.back();
  published.clear();
  table.Hide({}, /*animated=*/false);
  stage.Advance(1s);
  EXPECT_EQ(published, std::vector{lastPublished});
}

TEST_F(TestTablesTest, RummyShowsTheCardsOfTheFirstSeat) {
  OpenScene("RummyTestScene");
  auto& table = *TestPoker::TestTableController::Share();
  const RummySeatCardsUI& hand = *stage.SceneRoot().GetInTree<RummySeatCardsUI>();
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  PickCards(table.seats[0]->object, "OpenDeck", "9h 2s 7h 2d 8h Kc 2c");
  TapButton(stage.SceneRoot(), "OnTouchHide");  // closes the table, which covers the hand
  stage.Advance(1s);
  EXPECT_EQ(hand.GetNumberOfCardsInHand(), 7);
  SaveScreenshot("test-rummy");
  TapButton(stage.SceneRoot(), "OnBtnTable");  // opens the table again
  stage.Advance(1s);
  PutFirstCardBack(*table.seats[0]);
  EXPECT_EQ(hand.GetNumberOfCardsInHand(), 6);
  TapButton(stage.SceneRoot(), "ResetTable");
  TapButton(stage.SceneRoot(), "OnTouchHide");
  stage.Advance(1s);
  EXPECT_EQ(hand.GetNumberOfCardsInHand(), 0);
}

TEST_F(TestTablesTest, TwoTappedCardsOfTheDeckChangePlaces) {
  OpenScene("PokerTestScene");
  const CardList before = RemainingCards();
  finger.Tap(*stage.Find("cardHolder").Children()[0]);
  finger.Tap(*stage.Find("cardHolder").Children()[2]);
  const CardList after = RemainingCards();
  EXPECT_TRUE(after[0] == before[2] && after[2] == before[0] && after[1] == before[1]);
}

TEST_F(TestTablesTest, TheRangeOfRanksCanBeChangedBeforeADeal) {
  OpenScene("PokerTestScene");
  auto& table = *TestPoker::TestTableController::Share();
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  TapButton(stage.SceneRoot(), "OpenDeck");
  SaveScreenshot("test-deck");
  constexpr size_t cardsFromTwo = 12 * 4, cardsFromJack = 3 * 4;  // up to the kings, in four suits
  auto& lowestRank = *stage.Find("fromCardRankDropdown").Get<DropDown>();
  finger.Tap(lowestRank);
  stage.Step();
  Scroll& choices = *lowestRank.object.GetInTree<Scroll>();
  choices.SetPosition(choices.MeasureMaxPosition());
  stage.Step();
  finger.Tap(*choices.content->object.Children()[Common::JACK]);
  finger.Tap(stage.Find("closeButton"));
  EXPECT_EQ(table.Deck().cards.size(), cardsFromJack);
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  table.firstDealCardNumbers = cardsFromJack - 1;
  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");
  EXPECT_EQ(table.seats[0]->currentCardList->size(), cardsFromJack - 1);
  EXPECT_TRUE(table.seats[1]->currentCardList->empty()) << "the deck's last card was dealt";
  lowestRank.Select(Common::TWO);
  EXPECT_EQ(table.Deck().cards.size(), cardsFromJack) << "the range changed after a deal";

  Object& seatWithCards = table.seats[0]->object;
  finger.Tap(*seatWithCards.FindDescendant("minusButton"));
  finger.Tap(*seatWithCards.FindDescendant("confirmButton"));
  EXPECT_EQ(table.seats.size(), 1u);
  EXPECT_EQ(RemainingCards().size(), 1u) << "the cards of the removed seat returned to the deck";
  lowestRank.Select(Common::TWO);
  EXPECT_EQ(table.Deck().cards.size(), cardsFromJack) << "the range changed after the seat with cards was removed";
  TapButton(stage.SceneRoot(), "ResetTable");
  lowestRank.Select(Common::TWO);
  EXPECT_EQ(table.Deck().cards.size(), cardsFromTwo);
}

TEST_F(TestTablesTest, MauBinhRowsShowTheirCombinationsAndTheNatural) {
  OpenScene("MauBinhTestScene");
  auto& table = *TestMauBinh::TestTableController::Share();
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  Object& seat = table.seats[0]->object;
  Object& top = *seat.FindDescendant("top");
  Object& middle = *seat.FindDescendant("middle");
  Object& bottom = *seat.FindDescendant("bottom");
  auto shownRanking = [](const Object& row) { return row.FindDescendant("cardRanking")->Get<Label>()->text; };
  const std::string& shownNatural = seat.FindDescendant("textNatural")->Get<Label>()->text;
  PickCards(bottom, "OnTouchOpenDeck", "2h 5h 7h 9h Jh 3h");  // one card more than in a real game
  EXPECT_EQ(shownRanking(bottom), "Flush");
  EXPECT_EQ(shownRanking(top), "Empty");
  finger.Tap(*bottom.FindDescendant("cards")->Children().back());  // puts the sixth card back
  PickCards(middle, "OnTouchOpenDeck", "3s 5s 8s 10s Ks");
  EXPECT_EQ(shownNatural, "MbNoneRanking");
  PickCards(top, "OnTouchOpenDeck", "Ac 4c 9c");
  EXPECT_EQ(shownNatural, "ThreeFlushes");
  EXPECT_EQ(CardsTextOf(*seat.FindDescendant("resultTop")), "Ac 9c 4c");
  stage.Advance(1s);
  SaveScreenshot("test-maubinh");
  PickCards(top, "OnTouchOpenDeck", "6c 7c");
  EXPECT_NE(shownNatural, "ThreeFlushes") << "a top row of five cards counted for three flushes";

  TapButton(stage.SceneRoot(), "ResetTable");
  EXPECT_EQ(shownRanking(bottom), "Empty");
}

TEST_F(TestTablesTest, AMauBinhDealFillsAllThreeRows) {
  OpenScene("MauBinhTestScene");
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");  // thirteen cards
  const Object& top = *TestMauBinh::TestTableController::Share()->seats.at(0)->object.FindDescendant("top");
  EXPECT_EQ(top.FindDescendant("cards")->Children().size(), 3u);
  stage.Advance(1s);
}

}  // namespace
}  // namespace plazio
