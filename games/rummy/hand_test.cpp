#include "games/rummy/hand.h"

#include "games/rummy/card_text_testing.h"

namespace plazio {
namespace {

RummySeatCardsUI& ShowHand(SceneTest& scene) {
  Object& shown =
      scene.Show(R"(<Object> <Sprite picture="plain" size="2600 1600" colour="1a0d0b"/> <Sprite picture="table"/>
    <RummySeatCardsUI name="hand" at="0 -183" anchorType="CENTER" groupType="MELD" isInteractble="true"> <Object name="cards"/> </RummySeatCardsUI>
  </Object>)");
  return *shown.FindDescendant("hand")->Get<RummySeatCardsUI>();
}

TEST_SCENE(RummyHandWithMelds) {
  RummySeatCardsUI& hand = ShowHand(*this);
  for (const RummyCard& info : ReadRummyCards("Ah 2d 5c 6c 9c 9d Jd Jh Js")) {
    hand.AddCardToLast(MakeCard(info, stage.SceneRoot()), false);
  }
  hand.Rearrange();
  Step("steal", [&] {
    hand.CreateMeldWith(MakeCard(ReadRummyCards("9h")[0], stage.SceneRoot()), ReadRummyCards("9c 9d"));
    stage.Advance(1s);
  });
  Step("pick", [&] {
    for (const char* id : {"five_club", "six_club"})
      finger.Tap(hand.FindCard(id)->object.WorldPosition() - Vec2{45, 0});
    hand.FindCard("five_club")->SetRummyMark(RummyCardRummyMark::IS_IN_RUMMY);
    stage.Advance(0.3s);
  });
}

struct RummyHandTest : SceneTest {
  RummySeatCardsUI& hand = ShowHand(*this);
  Object& cards = *hand.object.FindDescendant("cards");

  void Fill(const char* text) {
    hand.Reset();
    for (const RummyCard& info : ReadRummyCards(text)) hand.AddCardToLast(MakeCard(info, stage.SceneRoot()), false);
    hand.Rearrange();
    stage.Advance(0.1s);
  }
  std::string Order() { return CardsToText(hand.GetListCardFromIDs(hand.Order())); }
  RummyCardUI& Card(const char* card) { return *hand.FindCard(ReadRummyCards(card)[0].GetCardId()); }
  // Returns a place on the part that no other card covers.
  Vec2 Edge(const char* card) { return Card(card).object.WorldPosition() - Vec2{45, 0}; }
  void Take(const char* card, const char* partners) {
    ASSERT_TRUE(hand.CreateMeldWith(MakeCard(ReadRummyCards(card)[0], stage.SceneRoot()), ReadRummyCards(partners)));
    stage.Advance(0.5s);
  }
  std::vector<float> Places() {  // relative to the first card
    std::vector<float> places;
    for (const std::string& id : hand.Order()) places.push_back(hand.FindCard(id)->object.position.x);
    for (float& place : places) place -= hand.FindCard(hand.Order()[0])->object.position.x;
    return places;
  }
};

TEST_F(RummyHandTest, CardsOfAHeldMeldStandApart) {
  Fill("Ah 2d 9c 9d");
  EXPECT_EQ(Places(), (std::vector<float>{0, 88, 176, 264}));
  Take("9h", "9c 9d");
  EXPECT_EQ(Order(), "9c 9d 9h Ah 2d");
  EXPECT_EQ(Places(), (std::vector<float>{0, 88, 176, 296, 384}));
  EXPECT_EQ(Card("9c").object.position.x, -Card("2d").object.position.x);
  EXPECT_EQ(hand.GetWidth(true), 504);
  EXPECT_EQ(hand.GetWidth(false), 444);
  EXPECT_EQ(hand.GetWidthByAnchor(), 252);
  for (bool isAllowed : {false, true}) {
    hand.SetIsInteractableWithMeldGroup(isAllowed);
    finger.Tap(Edge("9c"));
    stage.Advance(0.2s);
    EXPECT_EQ(Card("9c").IsBeingTouched(), isAllowed) << "wrong reaction of a held meld to a tap";
  }
  EXPECT_TRUE(hand.GetAllHightLightCards().empty());
  hand.HightEditAbleMeld("nine_heart");
  EXPECT_EQ(hand.GetAllHightLightCards(), (RummyCardUIs{Card("9c"), Card("9d")}));
}

TEST_F(RummyHandTest, TheHighestUnneededCardGoesIfNoneIsChosen) {
  const std::pair<const char*, const char*> cases[] = {
      {"Kc Kd Kh 2c 5h 9c 10s", "10s"},      // the highest card that no meld needs
      {"9c 9d 9h 4s 5s 6s Jc Jd Jh", "Jh"},  // if melds need all cards, the highest of all
      {"9c 9d 9h Qh", "Qh"},
  };
  for (const auto& [cards, expected] : cases) {
    Fill(cards);
    EXPECT_EQ(CardsToText({*hand.GetHighestCardRankInfo()}), expected) << cards;
  }
  Fill("Kc Kd");
  Take("Kh", "Kc Kd");
  EXPECT_FALSE(hand.GetHighestCardRankInfo()) << "a card of a meld with a taken card would be discarded";
}

TEST_F(RummyHandTest, TapsOnASlidingHandHitTheIntendedCard) {
  for (const float into : {50.f, 80.f}) {
    for (const Seconds after : {0.05s, 0.15s}) {
      Fill("2d 5c 9c Qd");
      stage.Advance(1s);
      const Vec2 place = Card("9c").object.WorldPosition() + Vec2{into - 60, 0};
      hand.AddCardToLast(MakeCard(ReadRummyCards("Kh")[0], stage.SceneRoot()), true);
      stage.Advance(after);
      finger.TapWithoutWaiting(place, 0.15s);
      EXPECT_TRUE(Card("9c").IsBeingTouched() && !Card("Qd").IsBeingTouched())
          << into << " px into it, " << after.count() << " s after the draw";
    }
  }
}

TEST_F(RummyHandTest, ATapOnTheSlidingLastCardChoosesIt) {
  Fill("2d 5c 9c Qd");
  stage.Advance(1s);
  const Vec2 place = Card("Qd").object.WorldPosition() + Vec2{50, 0};
  hand.AddCardToLast(MakeCard(ReadRummyCards("Kh")[0], stage.SceneRoot()), true);
  finger.TapWithoutWaiting(place, 0.15s);
  EXPECT_TRUE(Card("Qd").IsBeingTouched()) << "the queen is not chosen, so \"Đánh\" would throw the king";
}

TEST_F(RummyHandTest, ATapOnAJustRemovedCardChoosesNone) {
  Fill("2d 5c 9c Qd");
  stage.Advance(1s);
  const Vec2 place = Edge("9c");
  hand.RemoveCard(Card("9c"));
  stage.Advance(0.1s);
  finger.TapWithoutWaiting(place);
  for (const char* card : {"2d", "5c", "Qd"}) EXPECT_FALSE(Card(card).IsBeingTouched()) << card;
}

TEST_F(RummyHandTest, TwoThumbsChooseTwoCards) {
  Fill("2d 5c 9c Qd");
  stage.Advance(1s);
  TestFinger other(2, [this] { stage.Step(); });
  finger.Press(Edge("5c"));
  other.Press(Edge("9c"));
  finger.Release();
  other.Release();
  EXPECT_TRUE(Card("5c").IsBeingTouched() && Card("9c").IsBeingTouched());
}

TEST_F(RummyHandTest, DoubleTapsOnASlidingHandHitTheIntendedCard) {
  for (const Seconds pause : {0.0s, 0.15s}) {  // after the longer pause, the hand no longer moves
    Fill("2d 5c 9c Qd");
    stage.Advance(1s);
    const Vec2 place = Card("9c").object.WorldPosition();
    hand.AddCardToLast(MakeCard(ReadRummyCards("Kh")[0], stage.SceneRoot()), true);
    stage.Advance(0.15s);  // the other cards have made room, and the queen has moved to this place
    finger.TapWithoutWaiting(place);
    stage.Advance(pause);
    finger.TapWithoutWaiting(place);
    EXPECT_TRUE(Card("9c").IsBeingTouched());
    EXPECT_FALSE(Card("Qd").IsBeingTouched()) << "the queen is chosen, so \"Đánh\" would throw it";
  }
}

TEST_F(RummyHandTest, ACardCanBeChosenWhileAnotherOneArrives) {  // otherwise "Đánh" would throw the highest card
  Fill("2d 5c 9c Qd");
  hand.AddCardToLast(MakeCard(ReadRummyCards("Kh")[0], stage.SceneRoot()), true);
  stage.Advance(0.3s);
  finger.Tap(Edge("5c"));
  EXPECT_TRUE(Card("5c").IsBeingTouched());
  stage.Advance(0.5s);
  EXPECT_TRUE(Card("5c").IsBeingTouched());
  EXPECT_EQ(Places(), (std::vector<float>{0, 88, 176, 264, 352}));

  Fill("2d 5c 5h Qd");
  ASSERT_TRUE(hand.CreateMeldWith(MakeCard(ReadRummyCards("5d")[0], stage.SceneRoot()), ReadRummyCards("5c 5h")));
  finger.Tap(Edge("5c"));
  EXPECT_FALSE(Card("5c").IsBeingTouched()) << "a card on its way into a held meld can be chosen";

  for (int frame = 1; frame < 15; ++frame) {  // also while another card slides over its old place
    Fill("2d 5c 5h Qd");
    stage.Advance(1s);
    const Vec2 place = Card("5h").object.WorldPosition() + Vec2{20, 0};
    ASSERT_TRUE(hand.CreateMeldWith(MakeCard(ReadRummyCards("5d")[0], stage.SceneRoot()), ReadRummyCards("5c 5h")));
    for (int i = 0; i < frame; ++i) stage.Step();
    finger.TapWithoutWaiting(place);
    EXPECT_FALSE(Card("5h").IsBeingTouched()) << frame;
  }
}

TEST_F(RummyHandTest, CardsOfAMeldAreSortedTogether) {
  Fill("9c Kh 2d 9d");
  hand.AddCardToSortedList(MakeCard(ReadRummyCards("9h")[0], stage.SceneRoot()));
  EXPECT_EQ(Order(), "9c 9d 9h 2d Kh");
  hand.SetCardList(ReadRummyCards("Kh 9h 2d 9c 9d"), false, false);
  EXPECT_EQ(Order(), "Kh 9h 2d 9c 9d");
}

TEST_F(RummyHandTest, AShortDragChoosesTheCard) {  // otherwise "Đánh" would throw the highest card
  Fill("2d 5c 9c Qd");
  finger.Drag({Edge("5c"), Edge("5c") + Vec2{17, 9}}, 0.08s);
  stage.Advance(0.5s);
  EXPECT_TRUE(Card("5c").IsBeingTouched());
  EXPECT_EQ(Order(), "2d 5c 9c Qd");
}

// Whatever happens during a drag, no card is lost, every card is in its place, and the next tap works.
TEST_F(RummyHandTest, AnInterruptedDragLosesNoCard) {
  const struct {
    const char* what;
    std::function<void()> meanwhile;
    std::string order;
  } cases[] = {
      {"nothing", [] {}, "9c 9d 9h Kd Ah 5c Js"},
      {"he draws", [this] { hand.AddCardToLast(MakeCard(ReadRummyCards("7s")[0], stage.SceneRoot()), true); },
       "9c 9d 9h Kd Ah 5c Js 7s"},
      {"another card goes", [this] { hand.RemoveCard(ReadRummyCards("5c")[0])->Hide(); }, "9c 9d 9h Kd Ah Js"},
      {"the card itself goes", [this] { hand.RemoveCard(ReadRummyCards("Kd")[0])->Hide(); }, "9c 9d 9h Ah 5c Js"},
      {"the hand is sorted", [this] { hand.DoNormalSortCardAnimate(true, true); }, "9c 9d 9h Kd Ah 5c Js"},
      {"the app goes to sleep", [this] { input.Cancel(); }, "9c 9d 9h Kd Ah 5c Js"},
      {"a new hand comes", [this] { Fill("2s 3s"); }, "2s 3s"},
  };
  for (const auto& [what, meanwhile, order] : cases) {
    SCOPED_TRACE(what);
    Fill("9c 9d Ah 5c Js Kd");
    Take("9h", "9c 9d");
    finger.Press(Edge("Kd"));
    finger.MoveTo({-600, -183}, 0.4s);  // to the far left
    EXPECT_EQ(cards.Children().size(), 8u) << "the place of the dragged card is not marked";
    meanwhile();
    stage.Advance(0.05s);
    finger.Release();
    stage.Advance(0.8s);
    EXPECT_EQ(Order(), order) << "wrong order (held melds have to stay in front)";
    EXPECT_EQ(cards.Children().size(), hand.Order().size());
    const auto places = Places();
    EXPECT_TRUE(std::ranges::is_sorted(places));
    for (size_t i = 1; i < places.size(); ++i) EXPECT_GE(places[i] - places[i - 1], 88);
    const std::string last = hand.Order().back();
    finger.Tap(hand.FindCard(last)->object.WorldPosition());
    EXPECT_TRUE(hand.FindCard(last)->IsBeingTouched());
  }
}

TEST_F(RummyHandTest, ADraggedCardJoinsTheMeldItCompletes) {
  Fill("Ah 5c Js Kd Ks");
  finger.Press(Edge("Kd"));
  finger.MoveTo({600, -183}, 0.4s);
  Take("Kh", "Kd Ks");
  finger.Release();
  stage.Advance(0.8s);
  EXPECT_EQ(Order(), "Ks Kd Kh Ah 5c Js");
}

TEST_F(RummyHandTest, TwoFingersCanDragACardEach) {
  for (TestFinger* first : {&finger, &secondFinger}) {
    Fill("9c 9d Ah 5c Js Kd");
    const auto places = Places();
    finger.Press(Edge("9d"));
    finger.MoveTo(Edge("9d") + Vec2{30, 90}, 0.2s);
    secondFinger.Press(Edge("Js"));
    secondFinger.MoveTo(Edge("Js") + Vec2{-30, 90}, 0.2s);
    first->Release();
    stage.Advance(0.5s);
    (first == &finger ? secondFinger : finger).Release();
    stage.Advance(0.8s);
    EXPECT_EQ(cards.Children().size(), 6u) << "a mark for a dragged card is left";
    EXPECT_EQ(Places(), places);
  }
}

TEST_F(RummyHandTest, OtherPlayersMeldsAreFaceUpWhenLaidDown) {
  hand.isInteractble = false;
  for (int i = 0; i < 5; ++i) hand.AddCardToLast(MakeCard(RummyCard::Hidden(), stage.SceneRoot()), false);
  Take("9c", "");
  RummyMeld meld{Kimbo::SET, ReadRummyCards("9c 9d 9h 9s")};  // the meld has grown since the player took its first card
  meld.rummyCards[0].isStolenCard = true;
  std::string shown;
  for (auto& card : hand.RemoveMeld(meld)) shown += card->info.GetCardId() + ' ';
  EXPECT_EQ(shown, "nine_diamond nine_heart nine_club nine_spades ");
  const auto other = hand.RemoveCardList(ReadRummyCards("Kd 2s 3s"));
  ASSERT_EQ(other.size(), 2u) << "wrong number of cards (the player has only two left)";
  EXPECT_EQ(other[0]->info.GetCardId(), "king_diamond");
  EXPECT_TRUE(hand.Order().empty());
}

TEST(RummyCardChanges, LeadFromOneOrderToAnother) {
  using enum CardChangeType;
  const struct {
    CardIds wanted, present;
    std::vector<std::tuple<CardChangeType, std::string, int, int>> changes;
  } cases[] = {
      {{"C", "A", "B"}, {"A", "B", "C"}, {{CHANGED_POSITION, "C", 2, 0}}},
      {{"A", "C"}, {"A", "B", "C"}, {{DISCARD_A_CARD, "B", 1, -1}}},
      {{"D", "A"}, {"A"}, {{ADDED_NEW_CARD, "D", -1, 0}}},
      {{"A", "B"}, {"A", "B"}, {}},
      {{}, {"A"}, {}},
  };
  for (const auto& [wanted, present, changes] : cases) {
    const auto found = GetCardChangeList(wanted, present);
    ASSERT_EQ(found.size(), changes.size());
    for (size_t i = 0; i < found.size(); ++i) {
      EXPECT_EQ(std::tuple(found[i].type, found[i].cardID, found[i].dirIndex, found[i].desIndex), changes[i]);
    }
  }
}

}  // namespace
}  // namespace plazio
