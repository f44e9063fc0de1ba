#include "core/sound_manager.h"
#include "core/testing.h"
#include "games/maubinh/arrange_controller.h"
#include "protocol/card_text.h"

namespace plazio {
namespace {

// The tests name cards by their slots: 0 to 4 are the bottom row, 5 to 9 the middle one, 10 to 12 the top one. If the
// cards in slots 3 and 12 change places, the full house at the bottom is lost, and the arrangement is a foul.
// slot                             0  1  2  3  4  5  6   7  8  9  10 11 12
constexpr const char* dealtCards = "Qs Qd Qc 8s 8d Ah 10h 7h 5h 3h Kc Kd 6s";
constexpr int arrangeTime = 60'000;       // milliseconds
constexpr Vec2 emptyPosition{-560, 200};  // on the open panel, without a card

// Shows only the panel and the local player's cards. The tests stand in for the rest of the table.
struct MauBinhArrangeTest : SceneTest {
  explicit MauBinhArrangeTest(const char* cards = dealtCards) {
    LocalizingStringManager::Localize();
    int slot = 0;
    for (const Card& card : ReadCards(cards)) {
      MBCardView& view = CreateFromTemplate<MBCardView>(stage.SceneRoot());
      view.StoreCard(card);
      view.ShowCard(/*doAnimate=*/false);
      mySeat.PutIntoSlot(view, slot++, KeepLocalTransform);
    }
    controller.exchangeRequested.Add([this](const MBCardArrangement& arrangement) {
      requests.push_back(CardsToText(arrangement.GetListCard()));
      if (repliesToExchanges) controller.ApplyAcceptedExchange();
    });
    controller.submitRequested.Add([this](const MBCardArrangement&) { requests.push_back("done"); });
    controller.replyTimedOut.Add([this] { requests.push_back("reconnect"); });
  }
  void OpenPanel() {
    controller.ShowPanelArrangement(arrangeTime, arrangeTime);
    WaitUntilPanelIsOpen();
  }
  void WaitUntilPanelIsOpen() { stage.RunFor(0.7s); }  // it opens in 0.5 s
  void EndHand() {                                     // the same calls as in MBGameManager::EndGameNoti
    controller.HideTimer();
    controller.OnCardSubmited();
  }
  void WaitUntilPanelIsClosed() { stage.RunFor(1s); }
  void ExchangeByTaps(int slot1, int slot2) {
    finger.Tap(PositionOfSlot(slot1));
    finger.Tap(PositionOfSlot(slot2));
  }
  void RunForCardMoveTime() { stage.RunFor(0.35s); }  // cards move for 0.3 s
  std::string CardsInSlots() {
    CardList cards;
    for (auto& card : mySeat.GetCards()) cards.push_back(card->Model);
    return CardsToText(cards);
  }
  MBCardView& CardAt(int slot) { return *mySeat.GetCard(slot); }
  Vec2 PositionOfSlot(int slot) { return TestFinger::CentreOf(mySeat.GetCardTransform(slot)); }
  bool IsInItsSlot(int slot) { return CardAt(slot).object.position.Flat().Length() < 0.01f; }
  using Slots = std::vector<int>;
  Slots SlotsOfDisplacedCards() {  // cards that are selected, dragged or still moving
    Slots slots;
    for (int slot = 0; slot < MBSeatView::cardCount; ++slot) {
      if (!IsInItsSlot(slot)) slots.push_back(slot);
    }
    return slots;
  }
  bool IsDoneEnabled() { return panel.doneBtn->GetState() == PopupButton::State::Normal; }
  // Returns the last characters of the marks' pictures: "123" if the rows are in a valid order. A row in the wrong
  // order has an 's' in place of its number.
  std::string HandOrderMarks() {
    std::string marks;
    for (const char* name : {"missetHandBotImage", "missetHandMidImage", "missetHandTopImage"}) {
      marks += stage.Find(name).Get<Sprite>()->picture.back();
    }
    return marks;
  }

  Object& manager = Show("<LocalizingStringManager/>");
  Object& table = Show(R"(
    <Object>
      <Sprite picture="table"/> <Sprite at="0 -318" picture="plain" size="2600 86" colour="3a1612"/>
      <ArrangePanel name="panel" mySeat="own"/> <OwnCards name="own" at="-186 -262"/>
      <MBArrangeCardController name="controller" view="panel"/>
    </Object>)");
  MBArrangeCardController& controller = *stage.Find("controller").Get<MBArrangeCardController>();
  MBArrangeCardView& panel = *controller.view;
  MBSeatView& mySeat = *panel.mySeat;
  // What the panel requested. Each entry is an order of the cards, "done", or "reconnect" after a missing reply.
  using Requests = std::vector<std::string>;
  Requests requests;
  bool repliesToExchanges = true;  // if false, the test replies to each exchange itself
};

TEST_F(MauBinhArrangeTest, TwoTapsExchangeTwoCards) {
  OpenPanel();
  EXPECT_EQ(HandOrderMarks(), "123");
  EXPECT_TRUE(IsDoneEnabled());
  ExchangeByTaps(12, 3);
  EXPECT_EQ(requests, Requests{"Qs Qd Qc 6s 8d Ah 10h 7h 5h 3h Kc Kd 8s"});
  EXPECT_EQ(CardsInSlots(), requests.back());
  EXPECT_EQ(HandOrderMarks(), "ss3") << "wrong marks (three of a kind at the bottom loses to the flush in the middle)";
  EXPECT_FALSE(IsDoneEnabled());
  RunForCardMoveTime();
  EXPECT_EQ(SlotsOfDisplacedCards(), Slots());
}

TEST_F(MauBinhArrangeTest, ASecondTapUnselectsTheCard) {
  OpenPanel();
  finger.Tap(PositionOfSlot(12));
  finger.Tap(PositionOfSlot(12));
  RunForCardMoveTime();
  EXPECT_EQ(requests, Requests());
  EXPECT_TRUE(IsInItsSlot(12));
}

TEST_F(MauBinhArrangeTest, ADoubleTapSelectsTheCard) {
  OpenPanel();
  finger.Tap(PositionOfSlot(12));
  finger.TapImmediately(PositionOfSlot(12));  // too early to count, so the card stays selected
  finger.Tap(PositionOfSlot(3));
  EXPECT_EQ(CardsInSlots(), "Qs Qd Qc 6s 8d Ah 10h 7h 5h 3h Kc Kd 8s");
}

TEST_F(MauBinhArrangeTest, ATapIgnoresCardsThatMovePast) {
  OpenPanel();
  for (const Seconds delay : {0.s, 0.05s, 0.1s, 0.15s}) {
    ExchangeByTaps(11, 1);  // both cards move across those between them
    stage.RunFor(delay);
    const MBCardView& cardBetween = CardAt(6);
    ExchangeByTaps(6, 9);
    EXPECT_EQ(&CardAt(9), &cardBetween) << "another card was exchanged after " << delay.count() << " s";
    RunForCardMoveTime();
  }
}

TEST_F(MauBinhArrangeTest, ATapAfterAnExchangeSelectsTheNewCard) {
  OpenPanel();
  for (const Seconds delay : {0.2s, 0.3s, 0.5s}) {
    ExchangeByTaps(12, 3);
    stage.RunFor(delay);
    const MBCardView& newCard = CardAt(12);
    finger.TapImmediately(PositionOfSlot(12));  // a player expects the new card there
    finger.Tap(PositionOfSlot(0));
    EXPECT_EQ(&CardAt(0), &newCard) << "another card was exchanged after " << delay.count() << " s";
    RunForCardMoveTime();
  }
}

TEST_F(MauBinhArrangeTest, ACardExchangedDuringItsFlipEndsFaceUp) {
  OpenPanel();
  MBCardView& last = CardAt(12);  // the last card of the deal may still turn over when the panel opens
  last.HideCard(/*doAnimate=*/false);
  last.ShowCard(/*doAnimate=*/true);
  stage.RunFor(0.2s);  // the flip takes 0.5 s
  ExchangeByTaps(12, 11);
  stage.RunFor(1s);  // longer than the flip and the exchange
  EXPECT_EQ(last.object.rotation.y, 0);
  EXPECT_EQ(last.object.FindDescendant("cardSprite")->Get<Sprite>()->picture, last.Model.GetName());
}

TEST_F(MauBinhArrangeTest, ADragExchangesWithTheCardUnderTheFinger) {
  OpenPanel();
  finger.Tap(PositionOfSlot(0));  // selects a card, which the drag has to unselect
  const Vec2 edgeOfTarget = PositionOfSlot(5) + Vec2{40, 10};
  finger.Press(PositionOfSlot(10));
  finger.MoveTo(edgeOfTarget, 0.2s);
  EXPECT_LT((TestFinger::CentreOf(CardAt(10).object) - edgeOfTarget).Length(), 2)
      << "the card does not follow the finger";
  EXPECT_TRUE(IsInItsSlot(0)) << "the selected card did not go back";
  finger.Release();
  EXPECT_EQ(CardsInSlots(), "Qs Qd Qc 8s 8d Kc 10h 7h 5h 3h Ah Kd 6s");
  EXPECT_EQ(requests.size(), 1);
  RunForCardMoveTime();
  EXPECT_EQ(SlotsOfDisplacedCards(), Slots());
}

TEST_F(MauBinhArrangeTest, ASelectedCardFollowsTheFinger) {
  OpenPanel();
  finger.Tap(PositionOfSlot(3));
  stage.RunFor(0.3s);  // until the card is raised
  finger.Press(TestFinger::CentreOf(CardAt(3).object));
  finger.MoveTo(emptyPosition, 0.2s);
  EXPECT_LT((TestFinger::CentreOf(CardAt(3).object) - emptyPosition).Length(), 2);
}

TEST_F(MauBinhArrangeTest, ADragToAnEmptyPositionExchangesNothing) {
  OpenPanel();
  finger.Drag({PositionOfSlot(7), emptyPosition}, 0.2s);
  RunForCardMoveTime();
  EXPECT_EQ(requests, Requests());
  EXPECT_TRUE(IsInItsSlot(7));
}

TEST_F(MauBinhArrangeTest, AShortDragCountsAsATap) {
  OpenPanel();
  stage.RunFor(0.3s);  // taps count for what was visible 0.25 s ago, which must be the open panel
  finger.Drag({PositionOfSlot(12), PositionOfSlot(12) + Vec2{25, 15}}, 0.1s);
  const Vec2 rightEdge = PositionOfSlot(3) + Vec2{45, 0}, nextCard = PositionOfSlot(3) + Vec2{70, 0};
  finger.Drag({rightEdge, nextCard}, 0.1s);  // counts for the card on which it began
  EXPECT_EQ(requests, Requests{"Qs Qd Qc 6s 8d Ah 10h 7h 5h 3h Kc Kd 8s"});
  RunForCardMoveTime();
  EXPECT_EQ(SlotsOfDisplacedCards(), Slots());
}

TEST_F(MauBinhArrangeTest, OnlyTheSecondOfTwoFingersDrags) {
  OpenPanel();
  finger.Press(PositionOfSlot(12));
  finger.MoveTo(PositionOfSlot(9), 0.2s);
  secondFinger.Press(PositionOfSlot(3));
  secondFinger.MoveTo(PositionOfSlot(4) + Vec2{0, 60}, 0.2s);  // this drag ends the one of the first finger
  finger.MoveTo(PositionOfSlot(1), 0.2s);
  finger.Release();
  EXPECT_EQ(requests, Requests()) << "the first finger still exchanged its card";
  secondFinger.MoveTo(PositionOfSlot(0), 0.2s);
  secondFinger.Release();
  EXPECT_EQ(CardsInSlots(), "8s Qd Qc Qs 8d Ah 10h 7h 5h 3h Kc Kd 6s");
  RunForCardMoveTime();
  EXPECT_EQ(SlotsOfDisplacedCards(), Slots());
}

TEST_F(MauBinhArrangeTest, NothingChangesUntilTheServerReplies) {
  repliesToExchanges = false;
  OpenPanel();
  finger.Drag({PositionOfSlot(7), PositionOfSlot(1)}, 0.2s);
  ExchangeByTaps(3, 4);  // this and the following requests wait for the first reply
  finger.Drag({PositionOfSlot(3), PositionOfSlot(4)}, 0.2s);
  finger.Tap(panel.doneBtn);
  EXPECT_EQ(requests.size(), 1);
  EXPECT_EQ(CardsInSlots(), dealtCards);
  controller.CancelPendingRequests();  // the server refuses the first exchange
  RunForCardMoveTime();
  EXPECT_EQ(CardsInSlots(), dealtCards) << "a refused exchange moved the cards";
  EXPECT_EQ(SlotsOfDisplacedCards(), Slots());
}

TEST_F(MauBinhArrangeTest, AMissingReplyCausesOneReconnect) {
  repliesToExchanges = false;
  OpenPanel();
  ExchangeByTaps(3, 4);
  stage.RunFor(11.9s);  // the panel waits 12 s for a reply
  EXPECT_EQ(requests.size(), 1);
  stage.RunFor(20s);  // long enough for another timeout
  EXPECT_EQ(requests.back(), "reconnect");
  EXPECT_EQ(requests.size(), 2) << "the client reconnected more than once";
}

TEST_F(MauBinhArrangeTest, TapsDuringARequestAreSentInOrder) {
  repliesToExchanges = false;
  OpenPanel();
  ExchangeByTaps(12, 3);
  ExchangeByTaps(0, 5);
  constexpr int selectedSlot = 7;
  finger.Tap(PositionOfSlot(selectedSlot));
  EXPECT_EQ(requests.size(), 1);
  controller.ApplyAcceptedExchange();
  RunForCardMoveTime();
  EXPECT_EQ(requests.size(), 2) << "the second exchange was not sent after the first reply";
  controller.ApplyAcceptedExchange();
  RunForCardMoveTime();
  EXPECT_EQ(requests.size(), 2) << "a selected card alone was sent";
  EXPECT_EQ(CardsInSlots(), "Ah Qd Qc 6s 8d Qs 10h 7h 5h 3h Kc Kd 8s");
  EXPECT_EQ(SlotsOfDisplacedCards(), Slots{selectedSlot});
}

TEST_F(MauBinhArrangeTest, DragsDuringARequestAreSentInOrder) {
  repliesToExchanges = false;
  OpenPanel();
  finger.Drag({PositionOfSlot(4), PositionOfSlot(3)}, 0.2s);
  finger.Tap(PositionOfSlot(9));  // selects a card, which the next drag has to unselect
  finger.Drag({PositionOfSlot(0), PositionOfSlot(1)}, 0.2s);
  EXPECT_EQ(requests.size(), 1);
  EXPECT_TRUE(IsInItsSlot(9)) << "a drag did not unselect the card";
  finger.Press(PositionOfSlot(3));  // the same card again, while its first exchange waits for a reply
  finger.MoveTo(PositionOfSlot(2), 0.2s);
  controller.ApplyAcceptedExchange();
  stage.RunFor(0.1s);
  EXPECT_LT((TestFinger::CentreOf(CardAt(3).object) - PositionOfSlot(2)).Length(), 2)
      << "the reply took the card away from the finger";
  finger.Release();
  finger.Tap(panel.doneBtn);
  for (const char* expectedOrder :
       {"Qd Qs Qc 8d 8s Ah 10h 7h 5h 3h Kc Kd 6s", "Qd Qs 8d Qc 8s Ah 10h 7h 5h 3h Kc Kd 6s"}) {
    EXPECT_EQ(requests.back(), expectedOrder);
    controller.ApplyAcceptedExchange();
  }
  EXPECT_EQ(requests.back(), "done");
  RunForCardMoveTime();
  EXPECT_EQ(SlotsOfDisplacedCards(), Slots());
}

TEST_F(MauBinhArrangeTest, APressedCardIsSelectedEvenIfItMovesAway) {
  repliesToExchanges = false;
  OpenPanel();
  ExchangeByTaps(12, 3);
  finger.TapImmediately(PositionOfSlot(3));  // many players tap twice; this tap is ignored
  const MBCardView& pressed = CardAt(12);
  finger.Press(PositionOfSlot(12));
  controller.ApplyAcceptedExchange();  // the pressed card moves to slot 3
  finger.Release();
  finger.Tap(PositionOfSlot(0));
  EXPECT_EQ(requests.size(), 2);
  controller.ApplyAcceptedExchange();
  EXPECT_EQ(&CardAt(0), &pressed);
}

TEST_F(MauBinhArrangeTest, DoneWaitsForAPendingExchange) {
  repliesToExchanges = false;
  OpenPanel();
  const struct {
    int slot;  // its card changes places with the one in slot 3
    bool isSubmitted;
  } cases[] = {{4, true}, {12, false}};  // the second exchange makes a foul, which cancels Done
  for (const auto& [slot, isSubmitted] : cases) {
    ExchangeByTaps(3, slot);
    finger.Tap(panel.doneBtn);
    finger.Tap(PositionOfSlot(0));  // ignored, because the cards are locked after Done
    EXPECT_NE(requests.back(), "done");
    controller.ApplyAcceptedExchange();
    EXPECT_EQ(requests.back() == "done", isSubmitted) << slot;
    controller.CancelPendingRequests();  // the server refuses the cards, so the next case can begin
    RunForCardMoveTime();
    EXPECT_TRUE(IsInItsSlot(0)) << "a card was selected after Done";
  }
}

TEST_F(MauBinhArrangeTest, DoneCanBeTappedAsSoonAsItIsEnabled) {
  OpenPanel();
  ExchangeByTaps(12, 3);
  RunForCardMoveTime();
  EXPECT_FALSE(IsDoneEnabled());
  repliesToExchanges = false;
  ExchangeByTaps(12, 3);  // exchanges them back
  stage.RunFor(0.3s);     // taps count for what was visible 0.25 s ago, when Done was disabled
  controller.ApplyAcceptedExchange();
  stage.Step();
  finger.TapImmediately(panel.doneBtn->object);
  EXPECT_EQ(requests.back(), "done");
}

TEST_F(MauBinhArrangeTest, TheEndOfTheHandEndsDragsAndPresses) {
  OpenPanel();
  finger.Press(PositionOfSlot(12));
  secondFinger.Press(PositionOfSlot(2));
  finger.MoveTo(emptyPosition, 0.2s);  // only the first finger drags its card
  EXPECT_TRUE(MainWidgetInTree(CardAt(2).object)->LooksPressedNow());
  EndHand();
  finger.MoveTo(PositionOfSlot(0), 0.1s);
  finger.Release();
  controller.ApplyAcceptedExchange();  // a late reply
  WaitUntilPanelIsClosed();
  EXPECT_EQ(SlotsOfDisplacedCards(), Slots());
  EXPECT_FALSE(MainWidgetInTree(CardAt(2).object)->LooksPressedNow())
      << "the card under the second finger still looks pressed";
}

TEST_F(MauBinhArrangeTest, TheCardsOfEachRowAreSortedAtTheEndOfTheHand) {
  OpenPanel();
  EndHand();
  WaitUntilPanelIsClosed();
  EXPECT_EQ(CardsInSlots(), "Qs Qd Qc 8s 8d Ah 10h 7h 5h 3h Kd Kc 6s");
}

TEST_F(MauBinhArrangeTest, NoCardCanBeSelectedAfterTheEndOfTheHand) {
  OpenPanel();
  EndHand();
  WaitUntilPanelIsClosed();
  EXPECT_FALSE(panel.doneBtn->object.IsActive());
  finger.Tap(PositionOfSlot(0));
  RunForCardMoveTime();
  EXPECT_TRUE(IsInItsSlot(0));
  EXPECT_EQ(requests, Requests());
}

TEST_F(MauBinhArrangeTest, ASecondMessageAboutTheTimeOnlySetsTheClock) {
  controller.ShowPanelArrangement(arrangeTime, arrangeTime);
  controller.ShowPanelArrangement(arrangeTime - 10'000, arrangeTime);  // before the panel is open
  WaitUntilPanelIsOpen();
  controller.ShowPanelArrangement(arrangeTime / 2, arrangeTime);
  EXPECT_FLOAT_EQ(stage.Find("timerFill").Get<Sprite>()->amount, 0.5f);
  finger.Tap(PositionOfSlot(2));
  RunForCardMoveTime();
  EXPECT_FALSE(IsInItsSlot(2)) << "the tap counted twice, so the card is no longer selected";
}

TEST_F(MauBinhArrangeTest, TheLastSecondsAreCounted) {
  OpenPanel();
  controller.ShowPanelArrangement(5'500, arrangeTime);
  stage.RunFor(1.6s);  // 3.9 s are left
  EXPECT_EQ(stage.Find("secondsLeft").Get<Label>()->text, "4");
}

TEST_F(MauBinhArrangeTest, NoPanelOpensAfterTheEndOfTheHand) {
  controller.ShowPanelArrangement(arrangeTime, arrangeTime);
  EndHand();  // the messages arrived in the same frame
  WaitUntilPanelIsClosed();
  EXPECT_FALSE(controller.IsArrangging());
  EXPECT_FALSE(stage.Find("backGround").IsActive());
}

TEST_F(MauBinhArrangeTest, AnOpeningPanelClosesAtTheEndOfTheHand) {
  controller.ShowPanelArrangement(arrangeTime, arrangeTime);
  stage.RunFor(0.3s);  // the panel is still opening
  EndHand();
  stage.RunFor(2s);  // the panel finishes opening and then closes
  EXPECT_FALSE(stage.Find("backGround").IsActive());
  EXPECT_FALSE(stage.Find("timer").IsActive());
}

struct HandOrderCase {
  const char* cards;
  const char* expectedMarks;         // see HandOrderMarks
  const char* expectedNatural = "";  // the shown name, or "" if there is no natural
  friend std::ostream& operator<<(std::ostream& out, const HandOrderCase& each) { return out << each.cards; }
};
struct MauBinhHandOrderTest : MauBinhArrangeTest, testing::WithParamInterface<HandOrderCase> {
  MauBinhHandOrderTest() : MauBinhArrangeTest(GetParam().cards) {}
};
TEST_P(MauBinhHandOrderTest, ThePanelShowsAWrongOrderOrANatural) {
  OpenPanel();
  EXPECT_EQ(HandOrderMarks(), GetParam().expectedMarks);
  EXPECT_EQ(IsDoneEnabled(), HandOrderMarks() == "123");
  const Object& natural = stage.Find("maubinh");
  EXPECT_EQ(natural.IsActive() ? natural.Get<Label>()->text : "", GetParam().expectedNatural);
}
INSTANTIATE_TEST_SUITE_P(, MauBinhHandOrderTest,
                         testing::Values(
                             // two equal straights, although each row has to beat the one above it
                             HandOrderCase{.cards = "9s 8h 7d 6c 5s 9h 8s 7c 6d 5h 2s 3h Kd", .expectedMarks = "ss3"},
                             // a top row that beats the middle one
                             HandOrderCase{.cards = "As Ah Ad 3c 4d Kh Ks 2d 2h 7c Qs Qh Qd", .expectedMarks = "1ss"},
                             // six pairs, which are valid in any order
                             HandOrderCase{.cards = "2s 2h 5s 5h 7s 7h 9s 9h Js Jh Ks Kh Ad",
                                           .expectedMarks = "123",
                                           .expectedNatural = "Lục phé bôn"}));

TEST_F(MauBinhArrangeTest, ACardStaysSelected) {
  OpenPanel();
  finger.Tap(PositionOfSlot(12));
  stage.RunFor(24s);  // so that the picture shows a running timer
  EXPECT_EQ(SlotsOfDisplacedCards(), Slots{12});
  SaveScreenshotIfRequested("arranging");
}

}  // namespace
}  // namespace plazio
