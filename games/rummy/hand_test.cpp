#include "games/rummy/hand.h"

#include "core/testing.h"
#include "games/rummy/auto_player_testing.h"
#include "games/rummy/card_text_testing.h"
#include "games/rummy/constants.h"

namespace plazio {
namespace {

RummyCardUI& MakeCard(const RummyCard& info, Object& parent) {
  RummyCardUI& card = CreateFromTemplate<RummyCardUI>(parent);
  card.SetInfo(info);
  card.FaceUp(/*isImmediately=*/true);
  return card;
}

RummySeatCardsUI& ShowEmptyHand(SceneTest& scene) {
  Object& shown =
      scene.Show(R"(<Object> <Sprite picture="plain" size="2600 1600" colour="1a0d0b"/> <Sprite picture="table"/>
    <RummySeatCardsUI name="hand" at="0 -183" anchorType="CENTER" groupType="MELD" isInteractble="true">
      <Object name="cards"/>
    </RummySeatCardsUI>
  </Object>)");
  return *shown.FindDescendant("hand")->Get<RummySeatCardsUI>();
}

TEST_SCENE(CardsCanBePickedBesideAStolenMeld) {
  RummySeatCardsUI& hand = ShowEmptyHand(*this);
  for (const RummyCard& info : ReadRummyCards("Ah 2d 5c 6c 9c 9d Jd Jh Js")) {
    hand.AddCardToLast(MakeCard(info, stage.SceneRoot()), /*isHaveAnimate=*/false);
  }
  hand.Rearrange();
  Step("steal", [&] {
    hand.CreateMeldWith(MakeCard(ReadRummyCards("9h")[0], stage.SceneRoot()), ReadRummyCards("9c 9d"));
    stage.RunFor(1s);  // the cards move into the meld
    EXPECT_TRUE(hand.IsHaveStolenRummy());
  });
  Step("pick", [&] {
    for (const char* id : {"five_club", "six_club"}) finger.Tap(RummyAutoPlayer::VisiblePartOf(*hand.FindCard(id)));
    stage.RunFor(0.3s);  // the picked cards rise
    EXPECT_EQ(hand.PickedCardIds(), (CardIds{"five_club", "six_club"}));
  });
}

struct RummyHandTest : SceneTest {
  static constexpr float cardSpacing = 88;  // from one card to the next, which covers a part of it
  static constexpr float cardWidth = RummyCardUI::normalSize.x;
  static constexpr Vec2 leftOfHand{-600, -183}, rightOfHand{600, -183};  // to drag a card to the first or last slot
  RummySeatCardsUI& hand = ShowEmptyHand(*this);
  Object& cards = *hand.object.FindDescendant("cards");

  void RunForCardMoveTime() { stage.RunFor(RummyConstant::TIME_CARD_MOVE + 0.1s); }
  void SetHand(const char* text) {
    hand.Reset();
    for (const RummyCard& info : ReadRummyCards(text)) {
      hand.AddCardToLast(MakeCard(info, stage.SceneRoot()), /*isHaveAnimate=*/false);
    }
    hand.Rearrange();
    stage.RunFor(0.1s);
  }
  // Also waits for a second, because a tap goes to the card that was there a moment earlier.
  void SetHandAndWaitUntilTappable(const char* text) {
    SetHand(text);
    stage.RunFor(1s);
  }
  RummyCardUI& NewCard(const char* card) { return MakeCard(ReadRummyCards(card)[0], stage.SceneRoot()); }
  // The new card moves to the right end of the row, and the others make space for it.
  void DrawCard(const char* card) { hand.AddCardToLast(NewCard(card), /*isHaveAnimate=*/true); }
  std::string HandText() { return CardsToText(hand.GetListCardFromIDs(hand.Order())); }
  RummyCardUI& CardUI(const char* card) { return *hand.FindCard(ReadRummyCards(card)[0].GetCardId()); }
  bool IsPicked(const char* card) { return CardUI(card).IsBeingTouched(); }
  Vec2 VisiblePartOf(const char* card) { return RummyAutoPlayer::VisiblePartOf(CardUI(card)); }
  void StealCard(const char* card, const char* partners) {
    ASSERT_TRUE(hand.CreateMeldWith(NewCard(card), ReadRummyCards(partners)));
    RunForCardMoveTime();
  }
  void SetHandWithStolenNine() {
    SetHand("Ah 2d 9c 9d");
    StealCard("9h", "9c 9d");
  }
  std::vector<float> OffsetsFromFirstCard() {
    const float firstX = hand.FindCard(hand.Order()[0])->object.position.x;
    std::vector<float> offsets;
    for (const std::string& id : hand.Order()) offsets.push_back(hand.FindCard(id)->object.position.x - firstX);
    return offsets;
  }
};

TEST_F(RummyHandTest, AGapSeparatesAStolenMeld) {
  SetHand("Ah 2d 9c 9d");
  EXPECT_EQ(OffsetsFromFirstCard(), (std::vector<float>{0, cardSpacing, 2 * cardSpacing, 3 * cardSpacing}));
  StealCard("9h", "9c 9d");
  EXPECT_EQ(HandText(), "9c 9d 9h Ah 2d");
  const float aceOffset = 2 * cardSpacing + cardWidth;  // the first card after the meld covers no part of it
  const float lastOffset = aceOffset + cardSpacing;
  EXPECT_EQ(OffsetsFromFirstCard(), (std::vector<float>{0, cardSpacing, 2 * cardSpacing, aceOffset, lastOffset}));
}

TEST_F(RummyHandTest, AHandWithAStolenMeldIsCentred) {
  SetHandWithStolenNine();
  EXPECT_EQ(CardUI("9c").object.position.x, -CardUI("2d").object.position.x);
}

TEST_F(RummyHandTest, TheWidthIncludesTheGapAfterAStolenMeld) {
  SetHandWithStolenNine();
  const float lastOffset = 3 * cardSpacing + cardWidth;
  EXPECT_EQ(hand.GetWidth(/*isIncludeLastCard=*/true), lastOffset + cardWidth);
  EXPECT_EQ(hand.GetWidth(/*isIncludeLastCard=*/false), lastOffset + cardWidth / 2);
  EXPECT_EQ(hand.GetWidthByAnchor(), (lastOffset + cardWidth) / 2);
}

TEST_F(RummyHandTest, CardsOfAStolenMeldCanBePickedOnlyIfAllowed) {
  SetHandWithStolenNine();
  for (bool isAllowed : {false, true}) {
    hand.SetIsInteractableWithMeldGroup(isAllowed);
    finger.Tap(VisiblePartOf("9c"));
    stage.RunFor(0.2s);
    EXPECT_EQ(IsPicked("9c"), isAllowed);
  }
}

TEST_F(RummyHandTest, CardsThatCanBeReplacedInAStolenMeldAreMarked) {
  SetHandWithStolenNine();
  EXPECT_TRUE(hand.GetAllHightLightCards().empty());
  hand.HightEditAbleMeld("nine_heart");
  EXPECT_EQ(hand.GetAllHightLightCards(), (RummyCardUIs{CardUI("9c"), CardUI("9d")}));
}

TEST_F(RummyHandTest, TheHighestUnneededCardIsDiscardedIfNoneIsPicked) {
  const std::pair<const char*, const char*> cases[] = {
      {"Kc Kd Kh 2c 5h 9c 10s", "10s"},  // the highest card that no meld needs
      {"9c 9d 9h Qh", "Qh"},
      {"9c 9d 9h 4s 5s 6s Jc Jd Jh", "Jh"},  // if melds need all cards, the highest of all
  };
  for (const auto& [cards, expected] : cases) {
    SetHand(cards);
    EXPECT_EQ(CardsToText({*hand.GetHighestCardRankInfo()}), expected) << cards;
  }
}

TEST_F(RummyHandTest, StolenMeldsAreNotDiscardedAutomatically) {
  SetHand("Kc Kd");
  StealCard("Kh", "Kc Kd");
  EXPECT_FALSE(hand.GetHighestCardRankInfo());
}

TEST_F(RummyHandTest, TapsOnASlidingHandHitTheIntendedCard) {
  const Seconds touchTime = 0.15s;
  for (const float distanceFromLeftEdge : {50.f, 80.f}) {
    for (const Seconds delay : {0.05s, 0.15s}) {
      SetHandAndWaitUntilTappable("2d 5c 9c Qd");
      const float leftEdge = -RummyCardUI::normalSize.x / 2;  // from the middle of the card
      const Vec2 point = CardUI("9c").object.WorldPosition() + Vec2{leftEdge + distanceFromLeftEdge, 0};
      DrawCard("Kh");
      stage.RunFor(delay);
      finger.TapImmediately(point, touchTime);
      SCOPED_TRACE(testing::Message() << distanceFromLeftEdge << " px from the left edge of the card, " << delay.count()
                                      << " s after the draw");
      EXPECT_TRUE(IsPicked("9c"));
      EXPECT_FALSE(IsPicked("Qd"));
    }
  }
}

TEST_F(RummyHandTest, ATapOnTheSlidingLastCardPicksIt) {
  SetHandAndWaitUntilTappable("2d 5c 9c Qd");
  const Vec2 nearRightEdge = CardUI("Qd").object.WorldPosition() + Vec2{50, 0};
  DrawCard("Kh");
  const Seconds touchTime = 0.15s;  // meanwhile, the queen moves to the left
  finger.TapImmediately(nearRightEdge, touchTime);
  EXPECT_TRUE(IsPicked("Qd")) << "the tap missed the queen";
}

TEST_F(RummyHandTest, ATapOnAJustRemovedCardPicksNone) {
  SetHandAndWaitUntilTappable("2d 5c 9c Qd");
  const Vec2 point = VisiblePartOf("9c");
  hand.RemoveCard(CardUI("9c"));
  stage.RunFor(0.1s);
  finger.TapImmediately(point);
  for (const char* card : {"2d", "5c", "Qd"}) EXPECT_FALSE(IsPicked(card)) << card;
}

TEST_F(RummyHandTest, TwoThumbsPickTwoCards) {
  SetHandAndWaitUntilTappable("2d 5c 9c Qd");
  finger.Press(VisiblePartOf("5c"));
  secondFinger.Press(VisiblePartOf("9c"));
  finger.Release();
  secondFinger.Release();
  EXPECT_TRUE(IsPicked("5c"));
  EXPECT_TRUE(IsPicked("9c"));
}

// The second tap of a double tap on the same card is ignored, so that the card stays picked.
TEST_F(RummyHandTest, DoubleTapsOnASlidingHandHitTheIntendedCard) {
  for (const Seconds pause : {0.0s, 0.15s}) {  // after the longer pause, the hand no longer moves
    SetHandAndWaitUntilTappable("2d 5c 9c Qd");
    const Vec2 point = CardUI("9c").object.WorldPosition();
    DrawCard("Kh");
    stage.RunFor(0.15s);  // the other cards made space, and the queen moved to this position
    finger.TapImmediately(point);
    stage.RunFor(pause);
    finger.TapImmediately(point);
    EXPECT_TRUE(IsPicked("9c"));
    EXPECT_FALSE(IsPicked("Qd")) << "a tap hit the queen";
  }
}

// After drawing, players immediately pick the card that they want to discard. If none is picked, the discard button
// discards the highest card.
TEST_F(RummyHandTest, ACardCanBePickedWhileAnotherOneArrives) {
  SetHand("2d 5c 9c Qd");
  DrawCard("Kh");
  stage.RunFor(0.3s);  // the king is still moving
  finger.Tap(VisiblePartOf("5c"));
  EXPECT_TRUE(IsPicked("5c"));
  RunForCardMoveTime();
  EXPECT_TRUE(IsPicked("5c"));
  EXPECT_EQ(OffsetsFromFirstCard(),
            (std::vector<float>{0, cardSpacing, 2 * cardSpacing, 3 * cardSpacing, 4 * cardSpacing}));
}

TEST_F(RummyHandTest, ACardThatMovesIntoAStolenMeldCannotBePicked) {
  SetHand("2d 5c 5h Qd");
  ASSERT_TRUE(hand.CreateMeldWith(NewCard("5d"), ReadRummyCards("5c 5h")));
  finger.Tap(VisiblePartOf("5c"));
  EXPECT_FALSE(IsPicked("5c"));
}

TEST_F(RummyHandTest, ACardMovedIntoAStolenMeldIsNotPickedAtItsOldPosition) {
  for (int framesBeforeTap = 1; framesBeforeTap < 15; ++framesBeforeTap) {
    SetHandAndWaitUntilTappable("2d 5c 5h Qd");
    // After the steal, another card slides over this point of the 5h.
    const Vec2 oldPosition = CardUI("5h").object.WorldPosition() + Vec2{20, 0};
    ASSERT_TRUE(hand.CreateMeldWith(NewCard("5d"), ReadRummyCards("5c 5h")));
    for (int i = 0; i < framesBeforeTap; ++i) stage.Step();
    finger.TapImmediately(oldPosition);
    EXPECT_FALSE(IsPicked("5h")) << framesBeforeTap;
  }
}

TEST_F(RummyHandTest, CardsOfAMeldAreSortedTogether) {
  SetHand("9c Kh 2d 9d");
  hand.AddCardToSortedList(NewCard("9h"));
  EXPECT_EQ(HandText(), "9c 9d 9h 2d Kh");
}

TEST_F(RummyHandTest, CardsCanKeepTheOrderOfTheList) {
  SetHand("9c 9d 9h 2d Kh");
  hand.SetCardList(ReadRummyCards("Kh 9h 2d 9c 9d"), /*isHaveAnimate=*/false, /*isSort=*/false);
  EXPECT_EQ(HandText(), "Kh 9h 2d 9c 9d");
}

TEST_F(RummyHandTest, AShortDragPicksTheCard) {
  SetHand("2d 5c 9c Qd");
  const Vec2 shortWay{17, 9};
  finger.Drag({VisiblePartOf("5c"), VisiblePartOf("5c") + shortWay}, 0.08s);
  RunForCardMoveTime();
  EXPECT_TRUE(IsPicked("5c"));
  EXPECT_EQ(HandText(), "2d 5c 9c Qd");
}

// Whatever happens during a drag, no card is lost, every card is in its position, and the next tap works.
TEST_F(RummyHandTest, AnInterruptedDragLosesNoCard) {
  const struct {
    const char* name;
    std::function<void()> duringDrag;
    std::string expectedHand;
  } cases[] = {
      {"nothing happens", [] {}, "9c 9d 9h Kd Ah 5c Js"},
      {"the player draws", [this] { DrawCard("7s"); }, "9c 9d 9h Kd Ah 5c Js 7s"},
      {"another card is removed", [this] { hand.RemoveCard(ReadRummyCards("5c")[0])->Hide(); }, "9c 9d 9h Kd Ah Js"},
      {"the dragged card is removed", [this] { hand.RemoveCard(ReadRummyCards("Kd")[0])->Hide(); },
       "9c 9d 9h Ah 5c Js"},
      {"the cards are sorted",
       [this] { hand.DoNormalSortCardAnimate(/*isResortUnmeldsList=*/true, /*isSortDependOnRank=*/true); },
       "9c 9d 9h Kd Ah 5c Js"},
      {"the app is paused", [this] { input.CancelAll(); }, "9c 9d 9h Kd Ah 5c Js"},
      {"a new hand is dealt", [this] { SetHand("2s 3s"); }, "2s 3s"},
  };
  for (const auto& [name, duringDrag, expectedHand] : cases) {
    SCOPED_TRACE(name);
    SetHand("9c 9d Ah 5c Js Kd");
    StealCard("9h", "9c 9d");
    finger.Press(VisiblePartOf("Kd"));
    finger.MoveTo(leftOfHand, 0.4s);
    EXPECT_EQ(cards.Children().size(), hand.Order().size() + 1) << "no ghost marks the slot of the dragged card";
    duringDrag();
    stage.RunFor(0.05s);
    finger.Release();
    RunForCardMoveTime();
    EXPECT_EQ(HandText(), expectedHand) << "the order is wrong, or the stolen meld is not in front";
    EXPECT_EQ(cards.Children().size(), hand.Order().size());
    const auto offsets = OffsetsFromFirstCard();
    EXPECT_TRUE(std::ranges::is_sorted(offsets));
    for (size_t i = 1; i < offsets.size(); ++i) EXPECT_GE(offsets[i] - offsets[i - 1], cardSpacing);
    const std::string last = hand.Order().back();
    finger.Tap(hand.FindCard(last)->object.WorldPosition());
    EXPECT_TRUE(hand.FindCard(last)->IsBeingTouched()) << "a tap does not pick the last card";
  }
}

TEST_F(RummyHandTest, ADraggedCardCanMoveIntoAStolenMeld) {
  SetHand("Ah 5c Js Kd Ks");
  finger.Press(VisiblePartOf("Kd"));
  finger.MoveTo(rightOfHand, 0.4s);
  StealCard("Kh", "Kd Ks");  // while the finger still holds the Kd
  finger.Release();
  RunForCardMoveTime();
  EXPECT_EQ(HandText(), "Ks Kd Kh Ah 5c Js");
}

TEST_F(RummyHandTest, TwoDragsAtOnceLeaveNoGapAndNoGhost) {
  for (TestFinger* liftedFirst : {&finger, &secondFinger}) {
    TestFinger& liftedLast = liftedFirst == &finger ? secondFinger : finger;
    SetHand("9c 9d Ah 5c Js Kd");
    const auto offsetsBefore = OffsetsFromFirstCard();
    finger.Press(VisiblePartOf("9d"));
    finger.MoveTo(VisiblePartOf("9d") + Vec2{30, 90}, 0.2s);
    secondFinger.Press(VisiblePartOf("Js"));
    secondFinger.MoveTo(VisiblePartOf("Js") + Vec2{-30, 90}, 0.2s);
    liftedFirst->Release();
    RunForCardMoveTime();
    liftedLast.Release();
    RunForCardMoveTime();
    EXPECT_EQ(cards.Children().size(), hand.Order().size()) << "the ghost of a dragged card was not removed";
    EXPECT_EQ(OffsetsFromFirstCard(), offsetsBefore);
  }
}

TEST_F(RummyHandTest, HiddenCardsBecomeTheCardsThatAreLaidDown) {
  hand.isInteractble = false;  // these are another player's cards
  const int hiddenCardCount = 5;
  for (int i = 0; i < hiddenCardCount; ++i) {
    hand.AddCardToLast(MakeCard(RummyCard::Hidden(), stage.SceneRoot()), /*isHaveAnimate=*/false);
  }
  StealCard("9c", "");                                        // forms a meld with two hidden cards
  RummyMeld meld{Kimbo::SET, ReadRummyCards("9c 9d 9h 9s")};  // the player added the 9s to the stolen meld
  meld.rummyCards[0].isStolenCard = true;
  std::string cardIds;
  for (auto& card : hand.RemoveMeld(meld)) cardIds += card->info.GetCardId() + ' ';
  EXPECT_EQ(cardIds, "nine_diamond nine_heart nine_club nine_spades ");
  // Three of the five hidden cards became the 9d, 9h and 9s. Only two are left for these three cards.
  const auto otherCards = hand.RemoveCardList(ReadRummyCards("Kd 2s 3s"));
  ASSERT_EQ(otherCards.size(), 2u);
  EXPECT_EQ(otherCards[0]->info.GetCardId(), "king_diamond");
  EXPECT_TRUE(hand.Order().empty());
}

TEST(RummyCardChanges, LeadFromOneOrderToAnother) {
  using enum CardChangeType;
  const struct {
    CardIds wanted, current;
    std::vector<std::tuple<CardChangeType, std::string, int, int>> changes;  // with the card's old and new index
  } cases[] = {
      {{"C", "A", "B"}, {"A", "B", "C"}, {{CHANGED_POSITION, "C", 2, 0}}},
      {{"A", "C"}, {"A", "B", "C"}, {{DISCARD_A_CARD, "B", 1, -1}}},
      {{"D", "A"}, {"A"}, {{ADDED_NEW_CARD, "D", -1, 0}}},
      {{"A", "B"}, {"A", "B"}, {}},
      {{}, {"A"}, {}},  // if no card is wanted, the removal is not listed
  };
  for (const auto& [wanted, current, changes] : cases) {
    const auto found = GetCardChangeList(wanted, current);
    ASSERT_EQ(found.size(), changes.size());
    for (size_t i = 0; i < found.size(); ++i) {
      EXPECT_EQ(std::tuple(found[i].type, found[i].cardID, found[i].dirIndex, found[i].desIndex), changes[i]);
    }
  }
}

}  // namespace
}  // namespace plazio
