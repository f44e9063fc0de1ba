#include "core/testing.h"
#include "devtools/tables/test_mau_binh.h"
#include "devtools/tables/test_poker.h"
#include "devtools/tables/texas_card_view.h"
#include "games/rummy/hand.h"
#include "protocol/card_text.h"

namespace plazio {
namespace {

TEST(CasinoDeck, HasARangeOfRanksAndIsEmptyUntilItIsShuffled) {
  const std::tuple<int, int, const char*> cases[] = {{12, 13, "Qs Ks Qc Kc Qd Kd Qh Kh"}, {5, 3, ""}};
  for (auto& [from, to, cards] : cases) {
    EXPECT_EQ(CardsToText(Casino::Deck(Common::CardRank(from), Common::CardRank(to)).cards), cards);
  }
  Casino::Deck deck(Common::NONE_CARDRANK, Common::KING);
  EXPECT_EQ(deck.cards, Casino::Deck(Common::ACE, Common::KING).cards);
  EXPECT_FALSE(deck.GetLastCard()) << "it has to be shuffled first";
  deck.Shuffle();
  std::set<std::string> drawn;
  while (auto card = deck.GetLastCard()) drawn.insert(card->GetName());
  EXPECT_EQ(drawn.size(), 52u);
}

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
  EXPECT_EQ(picture.picture, "ace_spades");
  stage.Advance(0.3s);
  card.HideCard(true);
  stage.Advance(0.6s);
  card.ShowCard(false);
  EXPECT_FALSE(picture.IsEnabled()) << "nothing enables the picture again";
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
  std::string NextCards(size_t count) { return CardsTextOf(stage.Find("cardHolder")).substr(0, count * 3); }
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
  // For each card: opens the picker with the button that calls `openMethod`, and taps the card there.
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
};

TEST_F(TestTablesTest, PokerHandsAreDealtAndRanked) {
  std::vector<LiveHands> published;
  Subscription subscription = TestPoker::TestTableController::OnChangePlayerCardList.Add(
      [&](const LiveHands& hands) { published.push_back(hands); });
  OpenScene("PokerTestScene");
  auto& table = *TestPoker::TestTableController::Share();
  EXPECT_TRUE(published.size() == 1 && published[0]->empty());
  EXPECT_EQ(CardsTextOf(stage.Find("heartDeckTransform")), "Ah 2h 3h 4h 5h 6h 7h 8h 9h 10h Jh Qh Kh");
  for (int i = 0; i < 2; ++i) TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  ASSERT_EQ(table.seats.size(), 2u);
  const CardList order = ReadCards(CardsTextOf(stage.Find("cardHolder")));
  ASSERT_EQ(order.size(), 52u);

  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");
  EXPECT_EQ(*table.seats[0]->currentCardList, CardList(order.begin(), order.begin() + 2));
  EXPECT_EQ(*table.seats[1]->currentCardList, CardList(order.begin() + 2, order.begin() + 4));
  EXPECT_EQ(table.Deck().remainCards.size(), 48u);
  ASSERT_EQ(published.size(), 2u);
  EXPECT_EQ(published[1]->at(0), table.seats[0]->currentCardList) << "listeners share the seat's own list";

  TapButton(stage.SceneRoot(), "ResetTable");
  EXPECT_TRUE(published[1]->empty()) << "the list that the listeners have must be empty now";
  PickCards(table.seats[0]->object, "OpenDeck", "Ah 9h");
  PickCards(table.seats[1]->object, "OpenDeck", "5s 5c 2d");
  auto label = [&](int seat) {
    return table.seats[seat]->object.FindDescendant("handrankingText")->Get<Label>()->text;
  };
  EXPECT_EQ(label(0) + " " + label(1), "HighCard Pair");
  EXPECT_EQ(CardsTextOf(*table.seats[1]->object.FindDescendant("bestCardHodlerTransform")), "5s 5c");
  TapButton(stage.SceneRoot(), "CalculateSeatRanking");
  const auto& colours = stage.Find("rankingTransform").Children();
  ASSERT_EQ(colours.size(), 2u);
  EXPECT_EQ(colours[0]->Get<Sprite>()->colour, table.seats[1]->GetColor());
  stage.Advance(1s);
  SaveScreenshot("test-poker");

  finger.Tap(*table.seats[0]->object.FindDescendant("cardHolderTransform")->GetInTree<CardView>());
  EXPECT_EQ(CardsToText(*table.seats[0]->currentCardList), "9h");
  EXPECT_EQ(NextCards(1), "Ah ") << "a returned card is drawn next";
  const size_t countBefore = published.size();
  table.Hide({}, false);
  stage.Advance(1s);
  EXPECT_TRUE(published.size() == countBefore + 1 && published.back() == published[countBefore - 1])
      << "the hands are published once more when the table closes";
  subscription.end();
}

TEST_F(TestTablesTest, RummyShowsTheCardsOfTheFirstSeat) {
  OpenScene("RummyTestScene");
  auto& table = *TestPoker::TestTableController::Share();
  const RummySeatCardsUI& hand = *stage.SceneRoot().GetInTree<RummySeatCardsUI>();
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  PickCards(table.seats[0]->object, "OpenDeck", "9h 2s 7h 2d 8h Kc 2c");
  TapButton(stage.SceneRoot(), "OnTouchHide");
  stage.Advance(1s);
  EXPECT_EQ(hand.GetNumberOfCardsInHand(), 7);
  SaveScreenshot("test-rummy");
  TapButton(stage.SceneRoot(), "OnBtnTable");
  stage.Advance(1s);
  finger.Tap(*table.seats[0]->object.FindDescendant("cardHolderTransform")->GetInTree<CardView>());
  EXPECT_EQ(hand.GetNumberOfCardsInHand(), 6);
  TapButton(stage.SceneRoot(), "ResetTable");
  TapButton(stage.SceneRoot(), "OnTouchHide");
  stage.Advance(1s);
  EXPECT_EQ(hand.GetNumberOfCardsInHand(), 0);
}

TEST_F(TestTablesTest, TheDecksOrderAndRangeOfRanksCanBeChanged) {
  OpenScene("PokerTestScene");
  auto& table = *TestPoker::TestTableController::Share();
  const CardList before = ReadCards(CardsTextOf(stage.Find("cardHolder")));
  finger.Tap(*stage.Find("cardHolder").Children()[0]);
  finger.Tap(*stage.Find("cardHolder").Children()[2]);
  const CardList after = ReadCards(CardsTextOf(stage.Find("cardHolder")));
  EXPECT_TRUE(after[0] == before[2] && after[2] == before[0] && after[1] == before[1]);

  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  TapButton(stage.SceneRoot(), "OpenDeck");
  SaveScreenshot("test-deck");
  auto& from = *stage.Find("fromCardRankDropdown").Get<DropDown>();
  finger.Tap(from);
  stage.Step();
  Scroll& choices = *from.object.GetInTree<Scroll>();
  choices.SetPosition(choices.MeasureMaxPosition());
  stage.Step();
  finger.Tap(*choices.content->object.Children()[Common::JACK]);
  finger.Tap(stage.Find("closeButton"));
  EXPECT_EQ(table.Deck().cards.size(), 12u);
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  table.firstDealCardNumbers = 11;
  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");
  EXPECT_EQ(table.seats[0]->currentCardList->size(), 11u);
  EXPECT_TRUE(table.seats[1]->currentCardList->empty()) << "the last card stays in the deck";
  from.Select(Common::TWO);
  EXPECT_EQ(table.Deck().cards.size(), 12u) << "the range cannot change once cards have been dealt";

  Object& seat = table.seats[0]->object;
  finger.Tap(*seat.FindDescendant("minusButton"));
  finger.Tap(*seat.FindDescendant("confirmButton"));
  EXPECT_EQ(table.seats.size(), 1u);
  EXPECT_EQ(table.Deck().remainCards.size(), 1u) << "its cards are gone until the next reset";
  from.Select(Common::TWO);
  EXPECT_EQ(table.Deck().cards.size(), 12u);
  TapButton(stage.SceneRoot(), "ResetTable");
  from.Select(Common::TWO);
  EXPECT_EQ(table.Deck().cards.size(), 48u);
}

TEST_F(TestTablesTest, MauBinhRowsShowTheirHandsAndTheNatural) {
  OpenScene("MauBinhTestScene");
  auto& table = *TestMauBinh::TestTableController::Share();
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  Object& seat = table.seats[0]->object;
  auto text = [&](const char* part, const char* label) {
    return seat.FindDescendant(part)->FindDescendant(label)->Get<Label>()->text;
  };
  PickCards(*seat.FindDescendant("bottom"), "OnTouchOpenDeck", "2h 5h 7h 9h Jh 3h");
  EXPECT_EQ(text("bottom", "cardRanking") + text("top", "cardRanking"), "FlushEmpty");
  finger.Tap(*seat.FindDescendant("bottom")->FindDescendant("cards")->Children().back());
  PickCards(*seat.FindDescendant("middle"), "OnTouchOpenDeck", "3s 5s 8s 10s Ks");
  EXPECT_EQ(seat.FindDescendant("textNatural")->Get<Label>()->text, "MbNoneRanking");
  PickCards(*seat.FindDescendant("top"), "OnTouchOpenDeck", "Ac 4c 9c");
  EXPECT_EQ(seat.FindDescendant("textNatural")->Get<Label>()->text, "ThreeFlushes");
  EXPECT_EQ(CardsTextOf(*seat.FindDescendant("resultTop")), "Ac 9c 4c");
  stage.Advance(1s);
  SaveScreenshot("test-maubinh");
  PickCards(*seat.FindDescendant("top"), "OnTouchOpenDeck", "6c 7c");
  EXPECT_NE(seat.FindDescendant("textNatural")->Get<Label>()->text, "ThreeFlushes")
      << "three flushes need a top row of three cards";

  TapButton(stage.SceneRoot(), "ResetTable");
  EXPECT_EQ(text("bottom", "cardRanking"), "Empty");
  TapButton(stage.SceneRoot(), "OnTouchAddSeat");
  TapButton(stage.SceneRoot(), "DealRandomCardToAllSeats");
  EXPECT_EQ(seat.FindDescendant("top")->FindDescendant("cards")->Children().size(), 3u);
  stage.Advance(1s);
}

}  // namespace
}  // namespace plazio
