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
    EXPECT_TRUE(hand.IsHaveStolenRummy());
  });
  Step("pick", [&] {
    // The next card covers the right side of each card, so the taps are left of the middle.
    for (const char* id : {"five_club", "six_club"})
      finger.Tap(hand.FindCard(id)->object.WorldPosition() - Vec2{45, 0});
    hand.FindCard("five_club")->SetRummyMark(RummyCardRummyMark::IS_IN_RUMMY);
    stage.Advance(0.3s);
    EXPECT_EQ(hand.PickedCardIds(), (CardIds{"five_club", "six_club"}));
  });
}

struct RummyHandTest : SceneTest {
  RummySeatCardsUI& hand = ShowHand(*this);
  Object& cards = *hand.object.FindDescendant("cards");

  void SetHand(const char* text) {
    hand.Reset();
    for (const RummyCard& info : ReadRummyCards(text)) hand.AddCardToLast(MakeCard(info, stage.SceneRoot()), false);
    hand.Rearrange();
    stage.Advance(0.1s);
  }
  std::string HandText() { return CardsToText(hand.GetListCardFromIDs(hand.Order())); }
  RummyCardUI& CardUI(const char* card) { return *hand.FindCard(ReadRummyCards(card)[0].GetCardId()); }
  bool IsPicked(const char* card) { return CardUI(card).IsBeingTouched(); }
  // Returns a position on the part of the card that no other card covers.
  Vec2 FreePart(const char* card) { return CardUI(card).object.WorldPosition() - Vec2{45, 0}; }
  void StealCard(const char* card, const char* partners) {
    ASSERT_TRUE(hand.CreateMeldWith(MakeCard(ReadRummyCards(card)[0], stage.SceneRoot()), ReadRummyCards(partners)));
    stage.Advance(0.5s);
  }
  std::vector<float> CardOffsets() {  // from the first card
    std::vector<float> offsets;
    for (const std::string& id : hand.Order()) offsets.push_back(hand.FindCard(id)->object.position.x);
    for (float& offset : offsets) offset -= hand.FindCard(hand.Order()[0])->object.position.x;
    return offsets;
  }
};

TEST_F(RummyHandTest, AGapSeparatesAStolenMeld) {
  SetHand("Ah 2d 9c 9d");
  EXPECT_EQ(CardOffsets(), (std::vector<float>{0, 88, 176, 264}));
  StealCard("9h", "9c 9d");
  EXPECT_EQ(HandText(), "9c 9d 9h Ah 2d");
  EXPECT_EQ(CardOffsets(), (std::vector<float>{0, 88, 176, 296, 384}));
  EXPECT_EQ(CardUI("9c").object.position.x, -CardUI("2d").object.position.x);
  EXPECT_EQ(hand.GetWidth(true), 504);
  EXPECT_EQ(hand.GetWidth(false), 444);
  EXPECT_EQ(hand.GetWidthByAnchor(), 252);
  for (bool isAllowed : {false, true}) {
    hand.SetIsInteractableWithMeldGroup(isAllowed);
    finger.Tap(FreePart("9c"));
    stage.Advance(0.2s);
    EXPECT_EQ(IsPicked("9c"), isAllowed) << "wrong reaction of a stolen meld to a tap";
  }
  EXPECT_TRUE(hand.GetAllHightLightCards().empty());
  hand.HightEditAbleMeld("nine_heart");
  EXPECT_EQ(hand.GetAllHightLightCards(), (RummyCardUIs{CardUI("9c"), CardUI("9d")}));
}

TEST_F(RummyHandTest, TheHighestUnneededCardIsDiscardedIfNoneIsPicked) {
  const std::pair<const char*, const char*> cases[] = {
      {"Kc Kd Kh 2c 5h 9c 10s", "10s"},      // the highest card that no meld needs
      {"9c 9d 9h 4s 5s 6s Jc Jd Jh", "Jh"},  // if melds need all cards, the highest of all
      {"9c 9d 9h Qh", "Qh"},
  };
  for (const auto& [cards, expected] : cases) {
    SetHand(cards);
    EXPECT_EQ(CardsToText({*hand.GetHighestCardRankInfo()}), expected) << cards;
  }
  SetHand("Kc Kd");
  StealCard("Kh", "Kc Kd");
  EXPECT_FALSE(hand.GetHighestCardRankInfo()) << "a card of a stolen meld would be discarded";
}

TEST_F(RummyHandTest, TapsOnASlidingHandHitTheIntendedCard) {
  for (const float distanceFromLeftEdge : {50.f, 80.f}) {
    for (const Seconds delay : {0.05s, 0.15s}) {
      SetHand("2d 5c 9c Qd");
      stage.Advance(1s);
      const float leftEdge = -RummyCardUI::normalSize.x / 2;  // from the middle of the card
      const Vec2 place = CardUI("9c").object.WorldPosition() + Vec2{leftEdge + distanceFromLeftEdge, 0};
      hand.AddCardToLast(MakeCard(ReadRummyCards("Kh")[0], stage.SceneRoot()), true);
      stage.Advance(delay);
      finger.TapWithoutWaiting(place, 0.15s);
      EXPECT_TRUE(IsPicked("9c") && !IsPicked("Qd"))
          << distanceFromLeftEdge << " px from its left edge, " << delay.count() << " s after the draw";
    }
  }
}

TEST_F(RummyHandTest, ATapOnTheSlidingLastCardPicksIt) {
  SetHand("2d 5c 9c Qd");
  stage.Advance(1s);
  const Vec2 place = CardUI("Qd").object.WorldPosition() + Vec2{50, 0};
  hand.AddCardToLast(MakeCard(ReadRummyCards("Kh")[0], stage.SceneRoot()), true);
  finger.TapWithoutWaiting(place, 0.15s);
  EXPECT_TRUE(IsPicked("Qd")) << "the queen is not picked, so the king would be discarded";
}

TEST_F(RummyHandTest, ATapOnAJustRemovedCardPicksNone) {
  SetHand("2d 5c 9c Qd");
  stage.Advance(1s);
  const Vec2 place = FreePart("9c");
  hand.RemoveCard(CardUI("9c"));
  stage.Advance(0.1s);
  finger.TapWithoutWaiting(place);
  for (const char* card : {"2d", "5c", "Qd"}) EXPECT_FALSE(IsPicked(card)) << card;
}

TEST_F(RummyHandTest, TwoThumbsPickTwoCards) {
  SetHand("2d 5c 9c Qd");
  stage.Advance(1s);
  TestFinger other(2, [this] { stage.Step(); });
  finger.Press(FreePart("5c"));
  other.Press(FreePart("9c"));
  finger.Release();
  other.Release();
  EXPECT_TRUE(IsPicked("5c") && IsPicked("9c"));
}

// The second tap of a double tap on the same card is ignored, so that the card stays picked.
TEST_F(RummyHandTest, DoubleTapsOnASlidingHandHitTheIntendedCard) {
  for (const Seconds pause : {0.0s, 0.15s}) {  // after the longer pause, the hand no longer moves
    SetHand("2d 5c 9c Qd");
    stage.Advance(1s);
    const Vec2 place = CardUI("9c").object.WorldPosition();
    hand.AddCardToLast(MakeCard(ReadRummyCards("Kh")[0], stage.SceneRoot()), true);
    stage.Advance(0.15s);  // the other cards have made space, and the queen has moved to this place
    finger.TapWithoutWaiting(place);
    stage.Advance(pause);
    finger.TapWithoutWaiting(place);
    EXPECT_TRUE(IsPicked("9c"));
    EXPECT_FALSE(IsPicked("Qd")) << "the queen is picked, so it would be discarded";
  }
}

// The player must be able to pick the card to discard at once. If none is picked, the discard button discards the
// highest card.
TEST_F(RummyHandTest, ACardCanBePickedWhileAnotherOneArrives) {
  SetHand("2d 5c 9c Qd");
  hand.AddCardToLast(MakeCard(ReadRummyCards("Kh")[0], stage.SceneRoot()), true);
  stage.Advance(0.3s);
  finger.Tap(FreePart("5c"));
  EXPECT_TRUE(IsPicked("5c"));
  stage.Advance(0.5s);
  EXPECT_TRUE(IsPicked("5c"));
  EXPECT_EQ(CardOffsets(), (std::vector<float>{0, 88, 176, 264, 352}));

  SetHand("2d 5c 5h Qd");
  ASSERT_TRUE(hand.CreateMeldWith(MakeCard(ReadRummyCards("5d")[0], stage.SceneRoot()), ReadRummyCards("5c 5h")));
  finger.Tap(FreePart("5c"));
  EXPECT_FALSE(IsPicked("5c")) << "a card can be picked while it moves into a stolen meld";

  for (int frame = 1; frame < 15; ++frame) {  // also while another card slides over its old position
    SetHand("2d 5c 5h Qd");
    stage.Advance(1s);
    const Vec2 place = CardUI("5h").object.WorldPosition() + Vec2{20, 0};
    ASSERT_TRUE(hand.CreateMeldWith(MakeCard(ReadRummyCards("5d")[0], stage.SceneRoot()), ReadRummyCards("5c 5h")));
    for (int i = 0; i < frame; ++i) stage.Step();
    finger.TapWithoutWaiting(place);
    EXPECT_FALSE(IsPicked("5h")) << frame;
  }
}

TEST_F(RummyHandTest, CardsOfAMeldAreSortedTogether) {
  SetHand("9c Kh 2d 9d");
  hand.AddCardToSortedList(MakeCard(ReadRummyCards("9h")[0], stage.SceneRoot()));
  EXPECT_EQ(HandText(), "9c 9d 9h 2d Kh");
  hand.SetCardList(ReadRummyCards("Kh 9h 2d 9c 9d"), false, false);
  EXPECT_EQ(HandText(), "Kh 9h 2d 9c 9d");
}

TEST_F(RummyHandTest, AShortDragPicksTheCard) {
  SetHand("2d 5c 9c Qd");
  finger.Drag({FreePart("5c"), FreePart("5c") + Vec2{17, 9}}, 0.08s);
  stage.Advance(0.5s);
  EXPECT_TRUE(IsPicked("5c"));
  EXPECT_EQ(HandText(), "2d 5c 9c Qd");
}

// Whatever happens during a drag, no card is lost, every card is in its position, and the next tap works.
TEST_F(RummyHandTest, AnInterruptedDragLosesNoCard) {
  const struct {
    const char* name;
    std::function<void()> interrupt;
    std::string expectedHand;
  } cases[] = {
      {"nothing happens", [] {}, "9c 9d 9h Kd Ah 5c Js"},
      {"the player draws", [this] { hand.AddCardToLast(MakeCard(ReadRummyCards("7s")[0], stage.SceneRoot()), true); },
       "9c 9d 9h Kd Ah 5c Js 7s"},
      {"another card is removed", [this] { hand.RemoveCard(ReadRummyCards("5c")[0])->Hide(); }, "9c 9d 9h Kd Ah Js"},
      {"the dragged card is removed", [this] { hand.RemoveCard(ReadRummyCards("Kd")[0])->Hide(); },
       "9c 9d 9h Ah 5c Js"},
      {"the hand is sorted", [this] { hand.DoNormalSortCardAnimate(true, true); }, "9c 9d 9h Kd Ah 5c Js"},
      {"the app is paused", [this] { input.CancelTouchesAndKeys(); }, "9c 9d 9h Kd Ah 5c Js"},
      {"a new hand is dealt", [this] { SetHand("2s 3s"); }, "2s 3s"},
  };
  for (const auto& [name, interrupt, expectedHand] : cases) {
    SCOPED_TRACE(name);
    SetHand("9c 9d Ah 5c Js Kd");
    StealCard("9h", "9c 9d");
    finger.Press(FreePart("Kd"));
    finger.MoveTo({-600, -183}, 0.4s);  // to the far left
    EXPECT_EQ(cards.Children().size(), 8u) << "the slot of the dragged card is not marked";
    interrupt();
    stage.Advance(0.05s);
    finger.Release();
    stage.Advance(0.8s);
    EXPECT_EQ(HandText(), expectedHand) << "wrong order (stolen melds have to stay in front)";
    EXPECT_EQ(cards.Children().size(), hand.Order().size());
    const auto offsets = CardOffsets();
    EXPECT_TRUE(std::ranges::is_sorted(offsets));
    for (size_t i = 1; i < offsets.size(); ++i) EXPECT_GE(offsets[i] - offsets[i - 1], 88);
    const std::string last = hand.Order().back();
    finger.Tap(hand.FindCard(last)->object.WorldPosition());
    EXPECT_TRUE(hand.FindCard(last)->IsBeingTouched()) << "a tap does not pick the last card";
  }
}

TEST_F(RummyHandTest, AStolenCardTakesADraggedCardIntoItsMeld) {
  SetHand("Ah 5c Js Kd Ks");
  finger.Press(FreePart("Kd"));
  finger.MoveTo({600, -183}, 0.4s);
  StealCard("Kh", "Kd Ks");
  finger.Release();
  stage.Advance(0.8s);
  EXPECT_EQ(HandText(), "Ks Kd Kh Ah 5c Js");
}

TEST_F(RummyHandTest, TwoFingersCanDragACardEach) {
  for (TestFinger* first : {&finger, &secondFinger}) {
    SetHand("9c 9d Ah 5c Js Kd");
    const auto offsets = CardOffsets();
    finger.Press(FreePart("9d"));
    finger.MoveTo(FreePart("9d") + Vec2{30, 90}, 0.2s);
    secondFinger.Press(FreePart("Js"));
    secondFinger.MoveTo(FreePart("Js") + Vec2{-30, 90}, 0.2s);
    first->Release();
    stage.Advance(0.5s);
    (first == &finger ? secondFinger : finger).Release();
    stage.Advance(0.8s);
    EXPECT_EQ(cards.Children().size(), 6u) << "a mark for a dragged card is left";
    EXPECT_EQ(CardOffsets(), offsets);
  }
}

TEST_F(RummyHandTest, OtherPlayersMeldsAreFaceUpWhenLaidDown) {
  hand.isInteractble = false;
  for (int i = 0; i < 5; ++i) hand.AddCardToLast(MakeCard(RummyCard::Hidden(), stage.SceneRoot()), false);
  StealCard("9c", "");
  RummyMeld meld{Kimbo::SET, ReadRummyCards("9c 9d 9h 9s")};  // the player has added the 9s to the stolen meld
  meld.rummyCards[0].isStolenCard = true;
  std::string cardIds;
  for (auto& card : hand.RemoveMeld(meld)) cardIds += card->info.GetCardId() + ' ';
  EXPECT_EQ(cardIds, "nine_diamond nine_heart nine_club nine_spades ");
  const auto otherCards = hand.RemoveCardList(ReadRummyCards("Kd 2s 3s"));
  ASSERT_EQ(otherCards.size(), 2u) << "wrong number of cards (the player had only two more)";
  EXPECT_EQ(otherCards[0]->info.GetCardId(), "king_diamond");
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
      {{}, {"A"}, {}},  // if no card is wanted, the removal is not listed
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
