// Tests of the cards on a table, and of the digits that show a change of gold.
#include "table/card_ui.h"

#include "core/testing.h"
#include "table/cards_from_text.h"
#include "table/money_animation.h"

namespace plazio {
namespace {

struct CardTest : SceneTest {
  static constexpr Vec2 cardPosition{0, 0};
  CardTest() { Show(R"(<CardManager> <pool pref="CardUI"/> </CardManager>)"); }
  static CardUI& GetFreeCard(const char* card) {
    return CardManager::GetFreeCard(Cards(card)[0], cardPosition, /*depth=*/10);
  }
  static std::string ShownPicture(const CardUI& card) {
    return card.object.FindDescendant("face")->Get<Sprite>()->picture;
  }
};

TEST_F(CardTest, ACardShowsItsFaceFromTheMiddleOfAFlip) {
  CardUI& card = CardManager::GetFreeCard(CardData::DefaultCard, cardPosition, /*depth=*/10);
  int shownFaces = 0;
  constexpr Seconds delay = 0.5s;
  EXPECT_EQ(card.OpenFlip(Cards("Qs")[0], delay, [&](CardUI&) { ++shownFaces; }), delay + CardUI::flipTime);
  stage.RunFor(delay + CardUI::flipTime / 2 - 0.03s);  // just before the flip is half done
  EXPECT_EQ(ShownPicture(card), "card-back");
  stage.RunFor(0.06s);  // just after the flip is half done
  EXPECT_EQ(ShownPicture(card), "card-q-spade");
  EXPECT_EQ(shownFaces, 1);
  stage.RunFor(0.2s);  // the flip is over
  EXPECT_EQ(card.object.rotation, Vec3());
}

TEST_F(CardTest, AReusedCardDoesNotContinueItsOldFlip) {
  CardUI& card = GetFreeCard("Qs");
  int shownFaces = 0;
  card.OpenFlip(Cards("2h")[0], /*delay=*/0.1s, [&](CardUI&) { ++shownFaces; });
  card.EndUse();  // before the flip starts
  EXPECT_EQ(&GetFreeCard("3c"), &card);
  stage.RunFor(1s);
  EXPECT_EQ(ShownPicture(card), "card-3-club") << "the flip of the card's previous user still ran";
  EXPECT_EQ(shownFaces, 0);
}

TEST_F(CardTest, ACardShownAgainGetsItsOldObject) {
  CardUI& seven = GetFreeCard("7h");
  CardUI& queen = GetFreeCard("Qs");
  seven.EndUse();
  queen.EndUse();
  EXPECT_EQ(&GetFreeCard("Qs"), &queen)
      << "the card got another object, so a tap during a reconnect would select the wrong card";
}

TEST_F(CardTest, ACardComesBackFromItsTarget) {
  CardUI& card = GetFreeCard("Qs");
  std::string log;
  constexpr Seconds playTime = 1s, delay = 0.5s, restTime = 0.5s;
  card.PlayPingPong(
      {100, 0}, playTime, delay, restTime, [&](CardUI&) { log += "target "; }, [&](CardUI&) { log += "end"; });
  stage.RunFor(0.4s);  // during the delay
  EXPECT_EQ(card.object.position, Vec3());
  stage.RunFor(0.7s);  // the card rests at the target
  EXPECT_EQ(log, "target ");
  EXPECT_EQ(card.object.position, Vec3(100, 0));
  stage.RunFor(1s);
  EXPECT_EQ(log, "target end");
  EXPECT_EQ(card.object.position, Vec3());
}

TEST_F(CardTest, AWinningCardIsMarkedAfterItsHop) {
  CardUI& card = GetFreeCard("Qs");
  Object& mark = *card.object.FindDescendant("mark");
  EXPECT_EQ(card.ShowJocboEffect(0.3s), 0.5s);  // the delay, and 0.2 s for the hop
  stage.RunFor(0.4s);
  EXPECT_FALSE(mark.IsActive());
  stage.RunFor(0.15s);
  EXPECT_TRUE(mark.IsActive());
}

TEST_F(CardTest, TouchIsEnabledForOneTap) {
  int taps = 0;
  GetFreeCard("Qs").EnableTouch([&](CardUI&) { ++taps; });
  finger.Tap(cardPosition);
  finger.Tap(cardPosition);
  EXPECT_EQ(taps, 1);
}

TEST_F(CardTest, ACardThatMovesByItselfIgnoresTheFinger) {
  CardUI& card = GetFreeCard("Qs");
  int taps = 0, drags = 0;
  card.EnableTouch([&](CardUI&) { ++taps; });
  card.EnableDrag([&](CardUI&) { ++drags; }, {});
  finger.Press(cardPosition);
  finger.MoveTo({100, 0}, 0.2s);
  EXPECT_GT(drags, 0);
  EXPECT_NEAR(card.object.position.x, 100, 1);
  card.MoveAnimation(cardPosition, 0.1s);  // while the finger still holds the card
  const int dragsBeforeMove = drags;
  finger.MoveTo({200, 0}, 0.3s);
  finger.Release();
  finger.Tap(cardPosition);
  EXPECT_EQ(card.object.position, Vec3());
  EXPECT_EQ(taps, 0);
  EXPECT_EQ(drags, dragsBeforeMove);
}

TEST_SCENE(AGoldChangeIsShownWithDigitPictures) {
  auto& gold = *Show("<RoomMoneyAnimation/>").Get<RoomMoneyAnimation>();
  const std::pair<int64_t, const char*> cases[] = {{1250, "win_plus win_1 win_comma win_2 win_5 win_0 "},
                                                   {-300, "lose_minus lose_3 lose_0 lose_0 "},
                                                   {0, "lose_0 "}};
  for (auto& [money, expected] : cases) {
    gold.Show(money);
    std::string pictures;
    for (auto& digit : gold.object.Children()) pictures += digit->Get<Sprite>()->picture + " ";
    EXPECT_EQ(pictures, expected);
  }
  gold.EndUse();
  EXPECT_TRUE(gold.object.Children().empty());
}

TEST_SCENE(TheDigitsOfAGoldChangeJumpOneAfterTheOther) {
  auto& gold = *Show("<RoomMoneyAnimation/>").Get<RoomMoneyAnimation>();
  gold.ShowAnimation(12'345'678);
  const auto& digits = gold.object.Children();
  EXPECT_NEAR(digits.front()->position.x, -digits.back()->position.x, 8) << "the digits are not centred";
  stage.RunFor(0.13s);  // the first digit is at the top of its jump, and the last one is still waiting
  EXPECT_GT(digits[0]->position.y, 8);
  EXPECT_EQ(digits.back()->position.y, 0);
  stage.RunFor(2s);
  EXPECT_EQ(digits[0]->position.y, 0);
}

}  // namespace
}  // namespace plazio
