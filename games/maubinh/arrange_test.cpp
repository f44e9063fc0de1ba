#include "core/sound_manager.h"
#include "core/testing.h"
#include "games/maubinh/arrange_controller.h"
#include "protocol/card_text.h"

namespace plazio {
namespace {

struct Arranging : SceneTest {
  explicit Arranging(const char* cards = "Qs Qd Qc 8s 8d  Ah 10h 7h 5h 3h  Kc Kd 6s") {
    LocalizingStringManager::Localize();
    int slot = 0;
    for (const Card& card : ReadCards(cards)) {
      MBCardView& view = Create<MBCardView>(stage.SceneRoot());
      view.SetModel(card);
      view.ShowCard(false);
      own.PutIntoSlot(view, slot++, KeepLocalPosition);
    }
    asked.push_back(controller.exchangeRequested.Add([this](const MBCardArrangement& cards) {
      sent.push_back(CardsToText(cards.GetListCard()));
      if (answers) controller.HandleReply(true);
    }));
    asked.push_back(controller.submitRequested.Add([this](const MBCardArrangement&) { sent.push_back("done"); }));
    asked.push_back(controller.replyTimedOut.Add([this] { sent.push_back("?"); }));
  }
  ~Arranging() override {
    for (auto& one : asked) one.end();
  }
  void Open() {
    controller.ShowPanelArrangement(60000, 60000);
    stage.Advance(0.7s);
  }
  std::string Slots() {
    CardList cards;
    for (auto& card : own.GetCards()) cards.push_back(card->Model);
    return CardsToText(cards);
  }
  MBCardView& At(int slot) { return *own.GetCard(slot); }
  Vec2 PlaceOf(int slot) { return TestFinger::MiddleOf(own.GetCardTransform(slot)); }
  bool Lies(int slot) { return At(slot).object.position.Flat().Length() < 0.01f; }
  bool IsDoneEnabled() { return panel.doneBtn->GetState() == PopupButton::State::Normal; }
  std::string Marks() {
    std::string marks;
    for (const char* name : {"missetHandBotImage", "missetHandMidImage", "missetHandTopImage"}) {
      marks += stage.Find(name).Get<Sprite>()->picture.back();
    }
    return marks;  // "123", with an 's' in place of each hand that breaks the order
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
  std::vector<Subscription> asked;
  std::vector<std::string> sent;
  bool answers = true;
};

constexpr const char* dealt = "Qs Qd Qc 8s 8d Ah 10h 7h 5h 3h Kc Kd 6s";

TEST_F(Arranging, TwoTapsExchangeTwoCards) {
  Open();
  EXPECT_EQ(Marks(), "123");
  EXPECT_TRUE(IsDoneEnabled());
  finger.Tap(PlaceOf(12));
  finger.Tap(PlaceOf(12));
  stage.Advance(0.2s);
  EXPECT_TRUE(sent.empty() && Lies(12)) << "two taps on a card did not lift and lower it";
  finger.Tap(PlaceOf(12));
  finger.Tap(PlaceOf(3));
  EXPECT_EQ(sent, std::vector<std::string>{"Qs Qd Qc 6s 8d Ah 10h 7h 5h 3h Kc Kd 8s"});
  EXPECT_EQ(Slots(), sent.back());
  EXPECT_EQ(Marks(), "ss3") << "wrong marks (three of a kind at the bottom loses to the flush in the middle)";
  EXPECT_FALSE(IsDoneEnabled());
  stage.Advance(0.35s);
  EXPECT_TRUE(Lies(3) && Lies(12));
}

TEST_F(Arranging, ADoubleTapChoosesTheCard) {
  Open();
  finger.Tap(PlaceOf(12));
  finger.TapWithoutWaiting(PlaceOf(12));
  finger.Tap(PlaceOf(3));
  EXPECT_EQ(Slots(), "Qs Qd Qc 6s 8d Ah 10h 7h 5h 3h Kc Kd 8s");
}

TEST_F(Arranging, ATapIgnoresCardsThatFlyPast) {
  Open();
  for (const Seconds later : {0.s, 0.05s, 0.1s, 0.15s}) {
    finger.Tap(PlaceOf(11));
    finger.Tap(PlaceOf(1));  // both cards fly across those between them
    stage.Advance(later);
    const MBCardView& between = At(6);
    finger.Tap(PlaceOf(6));
    finger.Tap(PlaceOf(9));
    EXPECT_EQ(&At(9), &between) << later.count();
    stage.Advance(1s);
  }
}

TEST_F(Arranging, ATapAfterAnExchangeChoosesTheNewCard) {
  Open();
  for (const Seconds later : {0.2s, 0.3s, 0.5s}) {  // the player aimed before the cards had changed places
    finger.Tap(PlaceOf(12));
    finger.Tap(PlaceOf(3));
    stage.Advance(later);
    const MBCardView& come = At(12);
    finger.TapWithoutWaiting(PlaceOf(12));
    finger.Tap(PlaceOf(0));
    EXPECT_EQ(&At(0), &come) << later.count();
    stage.Advance(1s);
  }
}

TEST_F(Arranging, ACardExchangedDuringItsFlipEndsFaceUp) {
  Open();
  MBCardView& last = At(12);  // the last card of the deal
  last.HideCard(false);
  last.ShowCard(true);
  stage.Advance(0.2s);
  finger.Tap(PlaceOf(12));
  finger.Tap(PlaceOf(11));
  stage.Advance(1s);
  EXPECT_EQ(last.object.rotation.y, 0);
  EXPECT_EQ(last.object.FindDescendant("cardSprite")->Get<Sprite>()->picture, last.Model.GetName());
}

TEST_F(Arranging, ADragExchangesWithTheCardUnderTheFinger) {
  Open();
  finger.Tap(PlaceOf(0));
  const Vec2 from = PlaceOf(10), to = PlaceOf(5);
  finger.Press(from);
  finger.MoveTo(to + Vec2{40, 10}, 0.2s);
  EXPECT_LT((TestFinger::MiddleOf(At(10).object) - to - Vec2{40, 10}).Length(), 2)
      << "the card does not follow the finger";
  EXPECT_TRUE(Lies(0)) << "the lifted card did not go back";
  finger.Release();
  EXPECT_EQ(Slots(), "Qs Qd Qc 8s 8d Kc 10h 7h 5h 3h Ah Kd 6s");
  EXPECT_EQ(sent.size(), 1);
  stage.Advance(0.35s);
  finger.Drag({PlaceOf(7), {-560, 200}}, 0.2s);
  EXPECT_EQ(sent.size(), 1) << "a drag to a place without a card exchanged something";
  stage.Advance(0.35s);
  EXPECT_TRUE(Lies(5) && Lies(7) && Lies(10));
}

TEST_F(Arranging, AShortDragCountsAsATap) {
  Open();
  stage.Advance(0.3s);
  finger.Drag({PlaceOf(12), PlaceOf(12) + Vec2{25, 15}}, 0.1s);
  finger.Drag({PlaceOf(3) + Vec2{45, 0}, PlaceOf(3) + Vec2{70, 0}}, 0.1s);  // ends on the next card
  EXPECT_EQ(sent, std::vector<std::string>{"Qs Qd Qc 6s 8d Ah 10h 7h 5h 3h Kc Kd 8s"});
  stage.Advance(0.35s);
  EXPECT_TRUE(Lies(3) && Lies(12));
}

TEST_F(Arranging, OnlyTheSecondOfTwoFingersDrags) {
  Open();
  finger.Press(PlaceOf(12));
  finger.MoveTo(PlaceOf(9), 0.2s);
  secondFinger.Press(PlaceOf(3));
  secondFinger.MoveTo(PlaceOf(4) + Vec2{0, 60}, 0.2s);
  finger.MoveTo(PlaceOf(1), 0.2s);
  finger.Release();
  EXPECT_TRUE(sent.empty());
  secondFinger.MoveTo(PlaceOf(0), 0.2s);
  secondFinger.Release();
  EXPECT_EQ(Slots(), "8s Qd Qc Qs 8d Ah 10h 7h 5h 3h Kc Kd 6s");
  stage.Advance(0.5s);
  for (int slot = 0; slot < 13; ++slot) EXPECT_TRUE(Lies(slot)) << slot;
}

TEST_F(Arranging, NothingChangesUntilTheServerReplies) {
  answers = false;
  Open();
  finger.Drag({PlaceOf(7), PlaceOf(1)}, 0.2s);
  finger.Tap(PlaceOf(3));
  finger.Tap(PlaceOf(4));
  finger.Drag({PlaceOf(3), PlaceOf(4)}, 0.2s);
  finger.Tap(panel.doneBtn);
  EXPECT_EQ(sent.size(), 1);
  EXPECT_EQ(Slots(), dealt);
  controller.HandleReply(false);
  stage.Advance(0.35s);
  EXPECT_EQ(Slots(), dealt) << "a refused exchange moved the cards";
  EXPECT_TRUE(Lies(7) && Lies(1));

  finger.Tap(PlaceOf(3));
  finger.Tap(PlaceOf(4));
  stage.Advance(11.9s);
  EXPECT_EQ(sent.size(), 2);
  stage.Advance(20s);
  EXPECT_EQ(sent.back(), "?");
  EXPECT_EQ(sent.size(), 3) << "the connection is restored more than once";
}

TEST_F(Arranging, TapsDuringARequestAreSentInOrder) {
  answers = false;
  Open();
  for (int slot : {12, 3, 0, 5, 7}) finger.Tap(PlaceOf(slot));
  EXPECT_EQ(sent.size(), 1);
  for (int answer : {1, 2}) {
    controller.HandleReply(true);
    stage.Advance(0.35s);
    EXPECT_EQ(sent.size(), 2) << answer;
  }
  EXPECT_EQ(Slots(), "Ah Qd Qc 6s 8d Qs 10h 7h 5h 3h Kc Kd 8s");
  for (int slot = 0; slot < 13; ++slot) EXPECT_EQ(Lies(slot), slot != 7) << slot;
}

TEST_F(Arranging, DragsDuringARequestAreSentInOrder) {
  answers = false;
  Open();
  finger.Drag({PlaceOf(4), PlaceOf(3)}, 0.2s);
  finger.Tap(PlaceOf(9));
  finger.Drag({PlaceOf(0), PlaceOf(1)}, 0.2s);
  EXPECT_EQ(sent.size(), 1);
  EXPECT_TRUE(Lies(9)) << "a drag did not lower the lifted card";
  finger.Press(PlaceOf(3));  // the card whose exchange waits for a reply, once more
  finger.MoveTo(PlaceOf(2), 0.2s);
  controller.HandleReply(true);
  stage.Advance(0.1s);
  EXPECT_LT((TestFinger::MiddleOf(At(3).object) - PlaceOf(2)).Length(), 2)
      << "the reply took the card away from the finger";
  finger.Release();
  finger.Tap(panel.doneBtn);
  for (const char* follows :
       {"Qd Qs Qc 8d 8s Ah 10h 7h 5h 3h Kc Kd 6s", "Qd Qs 8d Qc 8s Ah 10h 7h 5h 3h Kc Kd 6s", "done"}) {
    EXPECT_EQ(sent.back(), follows);
    controller.HandleReply(true);
  }
  stage.Advance(0.35s);
  for (int slot = 0; slot < 13; ++slot) EXPECT_TRUE(Lies(slot)) << slot;
}

TEST_F(Arranging, APressedCardIsChosenEvenIfItMovesAway) {
  answers = false;
  Open();
  finger.Tap(PlaceOf(12));
  finger.Tap(PlaceOf(3));
  finger.TapWithoutWaiting(PlaceOf(3));  // a double tap, as some players do everywhere
  const MBCardView& pressed = At(12);
  finger.Press(PlaceOf(12));
  controller.HandleReply(true);
  finger.Release();
  finger.Tap(PlaceOf(0));
  EXPECT_EQ(sent.size(), 2);
  controller.HandleReply(true);
  EXPECT_EQ(&At(0), &pressed);
}

TEST_F(Arranging, DoneWaitsForAPendingExchange) {
  answers = false;
  Open();
  for (auto [slot, follows] : {std::pair{4, "done"}, {12, "Qs Qd Qc 6s 8s Ah 10h 7h 5h 3h Kc Kd 8d"}}) {
    finger.Tap(PlaceOf(3));
    finger.Tap(PlaceOf(slot));
    finger.Tap(panel.doneBtn);
    finger.Tap(PlaceOf(0));
    EXPECT_NE(sent.back(), "done");
    controller.HandleReply(true);
    EXPECT_EQ(sent.back(), follows);
    controller.HandleReply();
    stage.Advance(1s);
    EXPECT_TRUE(Lies(0));
  }
}

TEST_F(Arranging, DoneTakesATapAsSoonAsItIsEnabled) {
  const auto exchange = [&] {
    finger.Tap(PlaceOf(12));
    finger.Tap(PlaceOf(3));
    stage.Advance(0.3s);
  };
  Open();
  exchange();
  EXPECT_FALSE(IsDoneEnabled());
  answers = false;
  exchange();  // exchanges them back
  controller.HandleReply(true);
  stage.Step();
  finger.TapWithoutWaiting(panel.doneBtn->object);
  EXPECT_EQ(sent.back(), "done");
}

TEST_F(Arranging, TheEndOfTheGameEndsEveryDrag) {
  Open();
  finger.Press(PlaceOf(12));
  secondFinger.Press(PlaceOf(2));
  finger.MoveTo({-500, 100}, 0.2s);
  EXPECT_TRUE(MainWidgetOf(At(2).object)->LooksPressed());
  controller.OnCardSubmited();
  finger.MoveTo(PlaceOf(0), 0.1s);
  finger.Release();
  controller.HandleReply(true);  // a late reply to an earlier request
  stage.Advance(1s);
  EXPECT_EQ(Slots(), "Qs Qd Qc 8s 8d Ah 10h 7h 5h 3h Kd Kc 6s") << "the pair does not come first";
  for (int slot = 0; slot < 13; ++slot) EXPECT_TRUE(Lies(slot)) << slot;
  EXPECT_FALSE(MainWidgetOf(At(2).object)->LooksPressed()) << "a finger that stays on a card darkens it";
  EXPECT_FALSE(panel.doneBtn->object.IsActive());
  finger.Tap(PlaceOf(0));
  stage.Advance(0.2s);
  EXPECT_TRUE(Lies(0) && sent.empty());
}

TEST_F(Arranging, ASecondTimeMessageOnlySetsTheClock) {
  controller.ShowPanelArrangement(60000, 60000);
  controller.ShowPanelArrangement(50000, 60000);
  stage.Advance(0.7s);
  controller.ShowPanelArrangement(30000, 60000);
  EXPECT_FLOAT_EQ(stage.Find("timerFill").Get<Sprite>()->amount, 0.5f);
  finger.Tap(PlaceOf(2));
  stage.Advance(0.2s);
  EXPECT_FALSE(Lies(2)) << "the tap counted twice and lowered the card again";
  controller.ShowPanelArrangement(5500, 60000);
  stage.Advance(1.6s);
  EXPECT_EQ(stage.Find("secondsLeft").Get<Label>()->text, "4") << "the last seconds are not counted";
}

TEST_F(Arranging, NoPanelOpensAfterTheEndOfTheGame) {
  controller.ShowPanelArrangement(60000, 60000);
  controller.OnCardSubmited();  // all messages came at once
  stage.Advance(1s);
  EXPECT_FALSE(controller.IsArrangging() || stage.Find("backGround").IsActive());
  controller.ShowPanelArrangement(60000, 60000);
  stage.Advance(0.3s);
  controller.HideTimer();  // while the panel opens
  controller.OnCardSubmited();
  stage.Advance(2s);
  EXPECT_FALSE(stage.Find("backGround").IsActive() || stage.Find("timer").IsActive());
}

struct OrderOfHands : Arranging, testing::WithParamInterface<std::array<const char*, 3>> {
  OrderOfHands() : Arranging(GetParam()[0]) {}
};
TEST_P(OrderOfHands, IsMarked) {
  Open();
  EXPECT_EQ(Marks(), GetParam()[1]);
  EXPECT_EQ(IsDoneEnabled(), Marks() == "123");
  EXPECT_EQ(stage.Find("maubinh").IsActive() ? stage.Find("maubinh").Get<Label>()->text : "", GetParam()[2]);
}
INSTANTIATE_TEST_SUITE_P(, OrderOfHands,
                         testing::Values(std::array{"9s 8h 7d 6c 5s 9h 8s 7c 6d 5h 2s 3h Kd", "ss3", ""},  // equal
                                         std::array{"As Ah Ad 3c 4d Kh Ks 2d 2h 7c Qs Qh Qd", "1ss", ""},
                                         std::array{"2s 2h 5s 5h 7s 7h 9s 9h Js Jh Ks Kh Ad", "123", "Lục phé bôn"}));

struct ArrangingThirteenCardsScene : Arranging {};
TEST_F(ArrangingThirteenCardsScene, Plays) {
  Open();
  finger.Tap(PlaceOf(12));
  stage.Advance(24s);
  EndScene();
}

}  // namespace
}  // namespace plazio
