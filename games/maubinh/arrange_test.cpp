#include "core/sound_manager.h"
#include "core/testing.h"
#include "games/maubinh/arrange_controller.h"
#include "protocol/card_text.h"

namespace plazio {
namespace {

struct MauBinhArrangeTest : SceneTest {
  explicit MauBinhArrangeTest(const char* cards = "Qs Qd Qc 8s 8d  Ah 10h 7h 5h 3h  Kc Kd 6s") {
    LocalizingStringManager::Localize();
    int slot = 0;
    for (const Card& card : ReadCards(cards)) {
      MBCardView& view = CreateFromTemplate<MBCardView>(stage.SceneRoot());
      view.SetModelWithoutShowing(card);
      view.ShowCard(false);
      own.PutIntoSlot(view, slot++, KeepLocalTransform);
    }
    subscriptions.push_back(controller.exchangeRequested.Add([this](const MBCardArrangement& cards) {
      requests.push_back(CardsToText(cards.GetListCard()));
      if (repliesAtOnce) controller.HandleExchangeReply(true);
    }));
    subscriptions.push_back(
        controller.submitRequested.Add([this](const MBCardArrangement&) { requests.push_back("done"); }));
    subscriptions.push_back(controller.replyTimedOut.Add([this] { requests.push_back("?"); }));
  }
  ~MauBinhArrangeTest() override {
    for (auto& subscription : subscriptions) subscription.end();
  }
  void OpenPanel() {
    controller.ShowPanelArrangement(60000, 60000);
    stage.Advance(0.7s);
  }
  std::string CardsInSlots() {
    CardList cards;
    for (auto& card : own.GetCardsIfComplete()) cards.push_back(card->Model);
    return CardsToText(cards);
  }
  MBCardView& CardAt(int slot) { return *own.GetCard(slot); }
  Vec2 PositionOfSlot(int slot) { return TestFinger::MiddleOf(own.GetCardTransform(slot)); }
  bool IsInItsSlot(int slot) { return CardAt(slot).object.position.Flat().Length() < 0.01f; }
  bool IsDoneEnabled() { return panel.doneBtn->GetState() == PopupButton::State::Normal; }
  // Returns "123" if the hands are in a valid order. Each hand in a wrong order has an 's' in place of its number.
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
  MBSeatView& own = *panel.mySeat;
  std::vector<Subscription> subscriptions;
  std::vector<std::string> requests;  // the requested order of the cards; "done"; "?": reconnects after a missing reply
  bool repliesAtOnce = true;
};

constexpr const char* dealtCards = "Qs Qd Qc 8s 8d Ah 10h 7h 5h 3h Kc Kd 6s";

TEST_F(MauBinhArrangeTest, TwoTapsExchangeTwoCards) {
  OpenPanel();
  EXPECT_EQ(HandOrderMarks(), "123");
  EXPECT_TRUE(IsDoneEnabled());
  finger.Tap(PositionOfSlot(12));
  finger.Tap(PositionOfSlot(12));
  stage.Advance(0.2s);
  EXPECT_TRUE(requests.empty() && IsInItsSlot(12)) << "the second tap on a card did not unselect it";
  finger.Tap(PositionOfSlot(12));
  finger.Tap(PositionOfSlot(3));
  EXPECT_EQ(requests, std::vector<std::string>{"Qs Qd Qc 6s 8d Ah 10h 7h 5h 3h Kc Kd 8s"});
  EXPECT_EQ(CardsInSlots(), requests.back());
  EXPECT_EQ(HandOrderMarks(), "ss3") << "wrong marks (three of a kind at the bottom loses to the flush in the middle)";
  EXPECT_FALSE(IsDoneEnabled());
  stage.Advance(0.35s);
  EXPECT_TRUE(IsInItsSlot(3) && IsInItsSlot(12));
}

TEST_F(MauBinhArrangeTest, ADoubleTapSelectsTheCard) {
  OpenPanel();
  finger.Tap(PositionOfSlot(12));
  finger.TapWithoutWaiting(PositionOfSlot(12));
  finger.Tap(PositionOfSlot(3));
  EXPECT_EQ(CardsInSlots(), "Qs Qd Qc 6s 8d Ah 10h 7h 5h 3h Kc Kd 8s");
}

TEST_F(MauBinhArrangeTest, ATapIgnoresCardsThatMovePast) {
  OpenPanel();
  for (const Seconds later : {0.s, 0.05s, 0.1s, 0.15s}) {
    finger.Tap(PositionOfSlot(11));
    finger.Tap(PositionOfSlot(1));  // both cards move across those between them
    stage.Advance(later);
    const MBCardView& between = CardAt(6);
    finger.Tap(PositionOfSlot(6));
    finger.Tap(PositionOfSlot(9));
    EXPECT_EQ(&CardAt(9), &between) << later.count();
    stage.Advance(1s);
  }
}

TEST_F(MauBinhArrangeTest, ATapAfterAnExchangeSelectsTheNewCard) {
  OpenPanel();
  for (const Seconds later : {0.2s, 0.3s, 0.5s}) {  // less than a player needs to react
    finger.Tap(PositionOfSlot(12));
    finger.Tap(PositionOfSlot(3));
    stage.Advance(later);
    const MBCardView& newCard = CardAt(12);
    finger.TapWithoutWaiting(PositionOfSlot(12));
    finger.Tap(PositionOfSlot(0));
    EXPECT_EQ(&CardAt(0), &newCard) << later.count();
    stage.Advance(1s);
  }
}

TEST_F(MauBinhArrangeTest, ACardExchangedDuringItsFlipEndsFaceUp) {
  OpenPanel();
  MBCardView& last = CardAt(12);  // the last card of the deal
  last.HideCard(false);
  last.ShowCard(true);
  stage.Advance(0.2s);
  finger.Tap(PositionOfSlot(12));
  finger.Tap(PositionOfSlot(11));
  stage.Advance(1s);
  EXPECT_EQ(last.object.rotation.y, 0);
  EXPECT_EQ(last.object.FindDescendant("cardSprite")->Get<Sprite>()->picture, last.Model.GetName());
}

TEST_F(MauBinhArrangeTest, ADragExchangesWithTheCardUnderTheFinger) {
  OpenPanel();
  finger.Tap(PositionOfSlot(0));
  const Vec2 from = PositionOfSlot(10), to = PositionOfSlot(5);
  finger.Press(from);
  finger.MoveTo(to + Vec2{40, 10}, 0.2s);
  EXPECT_LT((TestFinger::MiddleOf(CardAt(10).object) - to - Vec2{40, 10}).Length(), 2)
      << "the card does not follow the finger";
  EXPECT_TRUE(IsInItsSlot(0)) << "the selected card did not go back";
  finger.Release();
  EXPECT_EQ(CardsInSlots(), "Qs Qd Qc 8s 8d Kc 10h 7h 5h 3h Ah Kd 6s");
  EXPECT_EQ(requests.size(), 1);
  stage.Advance(0.35s);
  finger.Drag({PositionOfSlot(7), {-560, 200}}, 0.2s);
  EXPECT_EQ(requests.size(), 1) << "a drag to a place without a card exchanged something";
  stage.Advance(0.35s);
  EXPECT_TRUE(IsInItsSlot(5) && IsInItsSlot(7) && IsInItsSlot(10));
}

TEST_F(MauBinhArrangeTest, AShortDragCountsAsATap) {
  OpenPanel();
  stage.Advance(0.3s);
  finger.Drag({PositionOfSlot(12), PositionOfSlot(12) + Vec2{25, 15}}, 0.1s);
  finger.Drag({PositionOfSlot(3) + Vec2{45, 0}, PositionOfSlot(3) + Vec2{70, 0}}, 0.1s);  // ends on the next card
  EXPECT_EQ(requests, std::vector<std::string>{"Qs Qd Qc 6s 8d Ah 10h 7h 5h 3h Kc Kd 8s"});
  stage.Advance(0.35s);
  EXPECT_TRUE(IsInItsSlot(3) && IsInItsSlot(12));
}

TEST_F(MauBinhArrangeTest, OnlyTheSecondOfTwoFingersDrags) {
  OpenPanel();
  finger.Press(PositionOfSlot(12));
  finger.MoveTo(PositionOfSlot(9), 0.2s);
  secondFinger.Press(PositionOfSlot(3));
  secondFinger.MoveTo(PositionOfSlot(4) + Vec2{0, 60}, 0.2s);
  finger.MoveTo(PositionOfSlot(1), 0.2s);
  finger.Release();
  EXPECT_TRUE(requests.empty());
  secondFinger.MoveTo(PositionOfSlot(0), 0.2s);
  secondFinger.Release();
  EXPECT_EQ(CardsInSlots(), "8s Qd Qc Qs 8d Ah 10h 7h 5h 3h Kc Kd 6s");
  stage.Advance(0.5s);
  for (int slot = 0; slot < 13; ++slot) EXPECT_TRUE(IsInItsSlot(slot)) << slot;
}

TEST_F(MauBinhArrangeTest, NothingChangesUntilTheServerReplies) {
  repliesAtOnce = false;
  OpenPanel();
  finger.Drag({PositionOfSlot(7), PositionOfSlot(1)}, 0.2s);
  finger.Tap(PositionOfSlot(3));
  finger.Tap(PositionOfSlot(4));
  finger.Drag({PositionOfSlot(3), PositionOfSlot(4)}, 0.2s);
  finger.Tap(panel.doneBtn);
  EXPECT_EQ(requests.size(), 1);
  EXPECT_EQ(CardsInSlots(), dealtCards);
  controller.HandleExchangeReply(false);
  stage.Advance(0.35s);
  EXPECT_EQ(CardsInSlots(), dealtCards) << "a refused exchange moved the cards";
  EXPECT_TRUE(IsInItsSlot(7) && IsInItsSlot(1));

  finger.Tap(PositionOfSlot(3));
  finger.Tap(PositionOfSlot(4));
  stage.Advance(11.9s);
  EXPECT_EQ(requests.size(), 2);
  stage.Advance(20s);
  EXPECT_EQ(requests.back(), "?");
  EXPECT_EQ(requests.size(), 3) << "the connection is restored more than once";
}

TEST_F(MauBinhArrangeTest, TapsDuringARequestAreSentInOrder) {
  repliesAtOnce = false;
  OpenPanel();
  for (int slot : {12, 3, 0, 5, 7}) finger.Tap(PositionOfSlot(slot));
  EXPECT_EQ(requests.size(), 1);
  for (int reply : {1, 2}) {
    controller.HandleExchangeReply(true);
    stage.Advance(0.35s);
    EXPECT_EQ(requests.size(), 2) << reply;
  }
  EXPECT_EQ(CardsInSlots(), "Ah Qd Qc 6s 8d Qs 10h 7h 5h 3h Kc Kd 8s");
  for (int slot = 0; slot < 13; ++slot) EXPECT_EQ(IsInItsSlot(slot), slot != 7) << slot;
}

TEST_F(MauBinhArrangeTest, DragsDuringARequestAreSentInOrder) {
  repliesAtOnce = false;
  OpenPanel();
  finger.Drag({PositionOfSlot(4), PositionOfSlot(3)}, 0.2s);
  finger.Tap(PositionOfSlot(9));
  finger.Drag({PositionOfSlot(0), PositionOfSlot(1)}, 0.2s);
  EXPECT_EQ(requests.size(), 1);
  EXPECT_TRUE(IsInItsSlot(9)) << "a drag did not unselect the card";
  finger.Press(PositionOfSlot(3));  // the same card again, while its first exchange waits for a reply
  finger.MoveTo(PositionOfSlot(2), 0.2s);
  controller.HandleExchangeReply(true);
  stage.Advance(0.1s);
  EXPECT_LT((TestFinger::MiddleOf(CardAt(3).object) - PositionOfSlot(2)).Length(), 2)
      << "the reply took the card away from the finger";
  finger.Release();
  finger.Tap(panel.doneBtn);
  for (const char* expectedRequest :
       {"Qd Qs Qc 8d 8s Ah 10h 7h 5h 3h Kc Kd 6s", "Qd Qs 8d Qc 8s Ah 10h 7h 5h 3h Kc Kd 6s", "done"}) {
    EXPECT_EQ(requests.back(), expectedRequest);
    controller.HandleExchangeReply(true);
  }
  stage.Advance(0.35s);
  for (int slot = 0; slot < 13; ++slot) EXPECT_TRUE(IsInItsSlot(slot)) << slot;
}

TEST_F(MauBinhArrangeTest, APressedCardIsSelectedEvenIfItMovesAway) {
  repliesAtOnce = false;
  OpenPanel();
  finger.Tap(PositionOfSlot(12));
  finger.Tap(PositionOfSlot(3));
  finger.TapWithoutWaiting(PositionOfSlot(3));  // a double tap, as some players do everywhere
  const MBCardView& pressed = CardAt(12);
  finger.Press(PositionOfSlot(12));
  controller.HandleExchangeReply(true);
  finger.Release();
  finger.Tap(PositionOfSlot(0));
  EXPECT_EQ(requests.size(), 2);
  controller.HandleExchangeReply(true);
  EXPECT_EQ(&CardAt(0), &pressed);
}

TEST_F(MauBinhArrangeTest, DoneWaitsForAPendingExchange) {
  repliesAtOnce = false;
  OpenPanel();
  for (auto [slot, expectedRequest] : {std::pair{4, "done"}, {12, "Qs Qd Qc 6s 8s Ah 10h 7h 5h 3h Kc Kd 8d"}}) {
    finger.Tap(PositionOfSlot(3));
    finger.Tap(PositionOfSlot(slot));
    finger.Tap(panel.doneBtn);
    finger.Tap(PositionOfSlot(0));
    EXPECT_NE(requests.back(), "done");
    controller.HandleExchangeReply(true);
    EXPECT_EQ(requests.back(), expectedRequest);
    controller.ClearRequestsAndSelection();
    stage.Advance(1s);
    EXPECT_TRUE(IsInItsSlot(0));
  }
}

TEST_F(MauBinhArrangeTest, DoneCanBeTappedAsSoonAsItIsEnabled) {
  const auto exchange = [&] {
    finger.Tap(PositionOfSlot(12));
    finger.Tap(PositionOfSlot(3));
    stage.Advance(0.3s);
  };
  OpenPanel();
  exchange();
  EXPECT_FALSE(IsDoneEnabled());
  repliesAtOnce = false;
  exchange();  // exchanges them back
  controller.HandleExchangeReply(true);
  stage.Step();
  finger.TapWithoutWaiting(panel.doneBtn->object);
  EXPECT_EQ(requests.back(), "done");
}

TEST_F(MauBinhArrangeTest, TheEndOfTheGameEndsEveryDrag) {
  OpenPanel();
  finger.Press(PositionOfSlot(12));
  secondFinger.Press(PositionOfSlot(2));
  finger.MoveTo({-500, 100}, 0.2s);
  EXPECT_TRUE(MainWidgetInTree(CardAt(2).object)->LooksPressedItself());
  controller.OnCardSubmited();
  finger.MoveTo(PositionOfSlot(0), 0.1s);
  finger.Release();
  controller.HandleExchangeReply(true);  // a late reply
  stage.Advance(1s);
  EXPECT_EQ(CardsInSlots(), "Qs Qd Qc 8s 8d Ah 10h 7h 5h 3h Kd Kc 6s") << "a hand is not sorted by its ranking";
  for (int slot = 0; slot < 13; ++slot) EXPECT_TRUE(IsInItsSlot(slot)) << slot;
  EXPECT_FALSE(MainWidgetInTree(CardAt(2).object)->LooksPressedItself())
      << "the card under the second finger still looks pressed";
  EXPECT_FALSE(panel.doneBtn->object.IsActive());
  finger.Tap(PositionOfSlot(0));
  stage.Advance(0.2s);
  EXPECT_TRUE(IsInItsSlot(0) && requests.empty());
}

TEST_F(MauBinhArrangeTest, ASecondMessageAboutTheTimeOnlySetsTheClock) {
  controller.ShowPanelArrangement(60000, 60000);
  controller.ShowPanelArrangement(50000, 60000);
  stage.Advance(0.7s);
  controller.ShowPanelArrangement(30000, 60000);
  EXPECT_FLOAT_EQ(stage.Find("timerFill").Get<Sprite>()->amount, 0.5f);
  finger.Tap(PositionOfSlot(2));
  stage.Advance(0.2s);
  EXPECT_FALSE(IsInItsSlot(2)) << "the tap counted twice, so the card is no longer selected";
  controller.ShowPanelArrangement(5500, 60000);
  stage.Advance(1.6s);
  EXPECT_EQ(stage.Find("secondsLeft").Get<Label>()->text, "4") << "the last seconds are not counted";
}

TEST_F(MauBinhArrangeTest, NoPanelOpensAfterTheEndOfTheGame) {
  controller.ShowPanelArrangement(60000, 60000);
  controller.OnCardSubmited();  // the messages arrived in the same frame
  stage.Advance(1s);
  EXPECT_FALSE(controller.IsArrangging() || stage.Find("backGround").IsActive());
  controller.ShowPanelArrangement(60000, 60000);
  stage.Advance(0.3s);
  controller.HideTimer();  // while the panel opens
  controller.OnCardSubmited();
  stage.Advance(2s);
  EXPECT_FALSE(stage.Find("backGround").IsActive() || stage.Find("timer").IsActive());
}

struct MauBinhHandOrderTest : MauBinhArrangeTest, testing::WithParamInterface<std::array<const char*, 3>> {
  MauBinhHandOrderTest() : MauBinhArrangeTest(GetParam()[0]) {}
};
TEST_P(MauBinhHandOrderTest, MarksShowWrongOrder) {
  OpenPanel();
  EXPECT_EQ(HandOrderMarks(), GetParam()[1]);
  EXPECT_EQ(IsDoneEnabled(), HandOrderMarks() == "123");
  EXPECT_EQ(stage.Find("maubinh").IsActive() ? stage.Find("maubinh").Get<Label>()->text : "", GetParam()[2]);
}
INSTANTIATE_TEST_SUITE_P(, MauBinhHandOrderTest,
                         testing::Values(std::array{"9s 8h 7d 6c 5s 9h 8s 7c 6d 5h 2s 3h Kd", "ss3", ""},  // equal
                                         std::array{"As Ah Ad 3c 4d Kh Ks 2d 2h 7c Qs Qh Qd", "1ss", ""},
                                         std::array{"2s 2h 5s 5h 7s 7h 9s 9h Js Jh Ks Kh Ad", "123", "Lục phé bôn"}));

struct ArrangingThirteenCardsScene : MauBinhArrangeTest {};
TEST_F(ArrangingThirteenCardsScene, Plays) {
  OpenPanel();
  finger.Tap(PositionOfSlot(12));
  stage.Advance(24s);
  EXPECT_FALSE(IsInItsSlot(12)) << "the card is no longer selected";
  SavePreviewPictureOrStayOpen();
}

}  // namespace
}  // namespace plazio
