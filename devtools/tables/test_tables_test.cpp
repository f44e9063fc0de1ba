#include "core/testing.h"
#include "devtools/tables/test_mau_binh.h"
#include "devtools/tables/test_poker.h"
#include "devtools/tables/texas_card_view.h"
#include "games/rummy/hand.h"
#include "protocol/card_text.h"

namespace plazio {
namespace {

TEST(CasinoDeck, HasARangeOfRanks) {
  EXPECT_EQ(CardsToText(Casino::Deck(Common::QUEEN, Common::KING).cards), "Qs Ks Qc Kc Qd Kd Qh Kh");
  EXPECT_EQ(CardsToText(Casino::Deck(Common::FIVE, Common::THREE).cards), "") << "an empty range of ranks has cards";
  EXPECT_EQ(Casino::Deck(Common::NONE_CARDRANK, Common::KING).cards, Casino::Deck(Common::ACE, Common::KING).cards)
      << "the ace is not the lowest rank";
}

TEST(CasinoDeck, HasNoCardsToDrawUntilItIsShuffled) {
  Casino::Deck deck(Common::ACE, Common::KING);
  EXPECT_FALSE(deck.GetLastCard()) << "a card was drawn before the first shuffle";
  deck.Shuffle();
  std::set<std::string> drawn;
  while (auto card = deck.GetLastCard()) drawn.insert(card->GetName());
  EXPECT_EQ(drawn.size(), 52u);
}

// A turn takes 0.5 seconds, and the picture changes after half of this time.
TEST_SCENE(ACasinoCardTurnsFaceUpAndDisappears) {
  auto& card = *Show(R"(<TexasCardView> <Sprite name="cardSprite"/> </TexasCardView>)").Get<TexasCardView>();
  const Sprite& picture = *card.object.GetInTree<Sprite>();
  EXPECT_EQ(picture.picture, "folded_card");
  card.CardID = "ace_spades";
  card.ShowCard(/*doAnimate=*/true);
  stage.RunFor(0.2s);
  EXPECT_EQ(picture.picture, "folded_card");
  stage.RunFor(0.1s);
  EXPECT_EQ(picture.picture, "ace_spades");
  card.HideCard(/*doAnimate=*/false);  // in spite of its name, shows the face
  EXPECT_EQ(picture.picture, "ace_spades") << "the face was hidden without animation";
  stage.RunFor(0.3s);  // until the card lies face up
  card.HideCard(/*doAnimate=*/true);
  stage.RunFor(0.6s);
  card.ShowCard(/*doAnimate=*/false);
  EXPECT_FALSE(picture.IsEnabled()) << "the picture was enabled again";
}

constexpr auto afterAnimations = 1s;  // longer than the fade of a table and the turn of a card

struct TestTablesTest : SceneTest {
  void OpenScene(const char* scene) {
    stage.LoadScene(scene);
    stage.RunFor(0.1s);
  }
  TestPoker::TestTableController& OpenPokerTable() {
    OpenScene("PokerTestScene");
    return *TestPoker::TestTableController::Share();
  }
  void AddSeat() { TapButton(stage.SceneRoot(), "OnTouchAddSeat"); }
  void SelectLowestRank(Common::CardRank rank) {
    stage.Find("fromCardRankDropdown").Get<DropDown>()->Select(rank);  // each option's index is its rank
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
        /*includeInactive=*/false);
    ASSERT_TRUE(found) << method;
    finger.Tap(found);
  }
  // For each card: opens the picker with the button that calls `openMethod`, taps the card, and closes the picker.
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
  void PutFirstCardBack(const TestSeat& seat) {
    finger.Tap(*seat.object.FindDescendant("cardHolderTransform")->GetInTree<CardView>());
  }
};

struct PublishedCardsTest : TestTablesTest {
  std::vector<LiveHands> published;  // all lists that the table passed to its listeners
  ScopedSubscription subscription = TestPoker::TestTableController::OnChangePlayerCardList.Add(
      [this](const LiveHands& hands) { published.push_back(hands); });
};

TEST_F(TestTablesTest, ARandomDealGivesEachSeatTwoCards) {
  auto& table = OpenPokerTable();
  AddSeat();
  AddSeat();
  ASSERT_EQ(table.seats.size(), 2u);
  const CardList deck = RemainingCards();
  ASSERT_EQ(deck.size(), 52u);

  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");
  EXPECT_EQ(*table.seats[0]->currentCardList, (CardList{deck[0], deck[1]}));
  EXPECT_EQ(*table.seats[1]->currentCardList, (CardList{deck[2], deck[3]}));
  EXPECT_EQ(RemainingCards().size(), deck.size() - 4);
}

TEST_F(PublishedCardsTest, ListenersShareTheCardsOfTheSeats) {
  auto& table = OpenPokerTable();
  ASSERT_EQ(published.size(), 1u);
  EXPECT_TRUE(published[0]->empty()) << "the list of a new table has seats";
  AddSeat();
  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");
  ASSERT_EQ(published.size(), 2u);
  EXPECT_EQ(published[1]->at(0), table.seats[0]->currentCardList) << "the listeners do not share the seat's list";
  TapButton(stage.SceneRoot(), "ResetTable");
  EXPECT_TRUE(published[1]->empty()) << "the reset did not empty the listeners' list";
}

TEST_F(TestTablesTest, SeatsAreRankedByTheirBestCombination) {
  auto& table = OpenPokerTable();
  AddSeat();
  AddSeat();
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
  stage.RunFor(afterAnimations);
  SaveScreenshotIfRequested("test-poker");
}

TEST_F(TestTablesTest, AReturnedCardIsDrawnNext) {
  auto& table = OpenPokerTable();
  AddSeat();
  PickCards(table.seats[0]->object, "OpenDeck", "Ah 9h");
  PutFirstCardBack(*table.seats[0]);
  EXPECT_EQ(CardsToText(*table.seats[0]->currentCardList), "9h");
  EXPECT_EQ(CardsToText({RemainingCards().front()}), "Ah");
}

TEST_F(PublishedCardsTest, ClosingTheTablePublishesTheCardsAgain) {
  auto& table = OpenPokerTable();
  AddSeat();
  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");
  const LiveHands lastPublished = published.back();
  published.clear();
  table.Hide({}, /*animated=*/true);
  stage.RunFor(afterAnimations);
  EXPECT_EQ(published, std::vector{lastPublished});
}

TEST_F(TestTablesTest, RummyShowsTheCardsOfTheFirstSeat) {
  OpenScene("RummyTestScene");
  auto& table = *TestPoker::TestTableController::Share();
  const RummySeatCardsUI& hand = *stage.SceneRoot().GetInTree<RummySeatCardsUI>();
  AddSeat();
  PickCards(table.seats[0]->object, "OpenDeck", "9h 2s 7h 2d 8h Kc 2c");
  TapButton(stage.SceneRoot(), "OnTouchHide");  // closes the table, which covers the hand
  stage.RunFor(afterAnimations);
  EXPECT_EQ(hand.GetNumberOfCardsInHand(), 7);
  SaveScreenshotIfRequested("test-rummy");
  TapButton(stage.SceneRoot(), "OnBtnTable");  // opens the table again
  stage.RunFor(afterAnimations);
  PutFirstCardBack(*table.seats[0]);
  EXPECT_EQ(hand.GetNumberOfCardsInHand(), 6);
  TapButton(stage.SceneRoot(), "ResetTable");
  TapButton(stage.SceneRoot(), "OnTouchHide");
  stage.RunFor(afterAnimations);
  EXPECT_EQ(hand.GetNumberOfCardsInHand(), 0);
}

TEST_F(TestTablesTest, TwoTappedCardsOfTheDeckChangePlaces) {
  OpenScene("PokerTestScene");
  CardList expected = RemainingCards();
  std::swap(expected[0], expected[2]);
  finger.Tap(*stage.Find("cardHolder").Children()[0]);
  finger.Tap(*stage.Find("cardHolder").Children()[2]);
  EXPECT_EQ(CardsToText(RemainingCards()), CardsToText(expected));
}

constexpr size_t cardsFromTwo = 12 * 4, cardsFromJack = 3 * 4;  // up to the kings, in four suits

TEST_F(TestTablesTest, TheLowestRankCanBeChosenFromAList) {
  auto& table = OpenPokerTable();
  AddSeat();
  TapButton(stage.SceneRoot(), "OpenDeck");
  EXPECT_EQ(CardsTextOf(stage.Find("heartDeckTransform")), "Ah 2h 3h 4h 5h 6h 7h 8h 9h 10h Jh Qh Kh");
  SaveScreenshotIfRequested("test-deck");
  auto& lowestRank = *stage.Find("fromCardRankDropdown").Get<DropDown>();
  finger.Tap(lowestRank);
  stage.Step();
  Scroll& choices = *lowestRank.object.GetInTree<Scroll>();
  choices.SetPosition(choices.MeasureMaxPosition());
  stage.Step();
  finger.Tap(*choices.content->object.Children()[Common::JACK]);
  finger.Tap(stage.Find("closeButton"));
  EXPECT_EQ(table.Deck().cards.size(), cardsFromJack);
}

TEST_F(TestTablesTest, ADealLeavesTheLastCardInTheDeck) {
  auto& table = OpenPokerTable();
  AddSeat();
  AddSeat();
  SelectLowestRank(Common::JACK);
  table.firstDealCardNumbers = cardsFromJack - 1;  // for each seat
  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");
  EXPECT_EQ(table.seats[0]->currentCardList->size(), cardsFromJack - 1);
  EXPECT_TRUE(table.seats[1]->currentCardList->empty()) << "the deck's last card was dealt";
}

TEST_F(TestTablesTest, AfterADealTheDeckStaysTheSameUntilAReset) {
  auto& table = OpenPokerTable();
  AddSeat();
  AddSeat();
  SelectLowestRank(Common::JACK);
  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");
  const size_t remainingCards = RemainingCards().size();
  SelectLowestRank(Common::TWO);
  EXPECT_EQ(table.Deck().cards.size(), cardsFromJack) << "the range of ranks changed after a deal";

  const Object& seatWithCards = table.seats[0]->object;
  finger.Tap(*seatWithCards.FindDescendant("minusButton"));
  finger.Tap(*seatWithCards.FindDescendant("confirmButton"));
  EXPECT_EQ(table.seats.size(), 1u);
  EXPECT_EQ(RemainingCards().size(), remainingCards) << "the cards of the removed seat returned to the deck";
  SelectLowestRank(Common::TWO);
  EXPECT_EQ(table.Deck().cards.size(), cardsFromJack) << "the range changed after a seat with cards was removed";

  TapButton(stage.SceneRoot(), "ResetTable");
  SelectLowestRank(Common::TWO);
  EXPECT_EQ(table.Deck().cards.size(), cardsFromTwo);
}

struct MauBinhTableTest : TestTablesTest {
  MauBinhTableTest() {
    OpenScene("MauBinhTestScene");
    AddSeat();
    seat = TestMauBinh::TestTableController::Share()->seats.at(0)->object;
  }
  Object& Row(const char* name) { return *seat->FindDescendant(name); }  // "top", "middle" or "bottom"
  std::string ShownRanking(const char* row) { return Row(row).FindDescendant("cardRanking")->Get<Label>()->text; }
  std::string ShownCards(const char* row) { return CardsTextOf(*Row(row).FindDescendant("cards")); }
  Ref<Object> seat;
};

TEST_F(MauBinhTableTest, EachRowShowsItsCombination) {
  PickCards(Row("bottom"), "OnTouchOpenDeck", "2h 5h 7h 9h Jh 3h");  // one card more than in a real game
  EXPECT_EQ(ShownRanking("bottom"), "Flush");
  EXPECT_EQ(ShownRanking("top"), "Empty");
  finger.Tap(*Row("bottom").FindDescendant("cards")->Children().back());  // puts the sixth card back
  EXPECT_EQ(ShownCards("bottom"), "2h 5h 7h 9h Jh");
  TapButton(stage.SceneRoot(), "ResetTable");
  EXPECT_EQ(ShownRanking("bottom"), "Empty");
}

TEST_F(MauBinhTableTest, TheSeatShowsItsNatural) {
  const std::string& shownNatural = seat->FindDescendant("textNatural")->Get<Label>()->text;
  PickCards(Row("bottom"), "OnTouchOpenDeck", "2h 5h 7h 9h Jh");
  PickCards(Row("middle"), "OnTouchOpenDeck", "3s 5s 8s 10s Ks");
  EXPECT_EQ(shownNatural, "MbNoneRanking");
  PickCards(Row("top"), "OnTouchOpenDeck", "Ac 4c 9c");
  EXPECT_EQ(shownNatural, "ThreeFlushes");
  EXPECT_EQ(CardsTextOf(*seat->FindDescendant("resultTop")), "Ac 9c 4c");
  stage.RunFor(afterAnimations);
  SaveScreenshotIfRequested("test-maubinh");
  PickCards(Row("top"), "OnTouchOpenDeck", "6c 7c");
  EXPECT_NE(shownNatural, "ThreeFlushes") << "three flushes of five cards counted as a natural";
}

TEST_F(MauBinhTableTest, ADealFillsAllThreeRows) {
  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");  // thirteen cards
  EXPECT_EQ(ReadCards(ShownCards("top")).size(), 3u);
  EXPECT_EQ(ReadCards(ShownCards("middle")).size(), 5u);
  EXPECT_EQ(ReadCards(ShownCards("bottom")).size(), 5u);
}

}  // namespace
}  // namespace plazio
