#include "games/rummy/hand.h"

#include "games/rummy/testing.h"

namespace plazio {
namespace {

struct HandTest : SceneTest {
  HandTest() {
    Show(R"(<Object> <Sprite picture="plain" size="2600 1600" colour="1a0d0b"/> <Sprite picture="table"/> </Object>)");
  }
  RummySeatCardsUI& Hand(const char* cards, const std::string& fields = "") {
    Object& shown = Show(
        "<RummySeatCardsUI name=\"hand\" at=\"0 -183\" anchorType=\"CENTER\" groupType=\"MELD\" "
        "isInteractble=\"true\" " +
        fields + "> <Object name=\"cards\"/> </RummySeatCardsUI>");
    RummySeatCardsUI& hand = *shown.Get<RummySeatCardsUI>();
    for (const RummyCard& info : RummyHand(cards)) hand.AddCardToLast(MakeCard(info, stage.Scene()), false);
    hand.Rearrange();
    return hand;
  }
  std::string Shown(const RummySeatCardsUI& hand) { return InShort(hand.GetListCardFromIDs(hand.Order())); }
  static Vec2 Edge(const RummySeatCardsUI& hand, const char* card) {  // its left side, which no other card covers
    return hand.Find(RummyHand(card)[0].GetCardId())->object.WorldPosition() - Vec2{45, 0};
  }
};

struct HandScene : HandTest {
  void Play();
};

TEST_SCENE(RummyHandWithMelds) {
  Show(R"(<Object> <Sprite picture="plain" size="2600 1600" colour="1a0d0b"/> <Sprite picture="table"/> </Object>)");
  Object& shown = Show(
      R"(<RummySeatCardsUI name="hand" at="0 -183" anchorType="CENTER" groupType="MELD" isInteractble="true"> <Object name="cards"/> </RummySeatCardsUI>)");
  RummySeatCardsUI& hand = *shown.Get<RummySeatCardsUI>();
  for (const RummyCard& info : RummyHand("Ah 2d 5c 6c 9c 9d Jd Jh Js"))
    hand.AddCardToLast(MakeCard(info, stage.Scene()), false);
  hand.Rearrange();
  Step("steal", [&] {
    hand.CreateMeldWith(MakeCard(RummyHand("9h")[0], stage.Scene()), RummyHand("9c 9d"), {});
    stage.Advance(1s);
  });
  Step("pick", [&] {
    for (const char* id : {"five_club", "six_club"}) finger.Tap(hand.Find(id)->object.WorldPosition() - Vec2{45, 0});
    hand.Find("five_club")->SetRummyMark(RummyCardRummyMark::IS_IN_RUMMY);
    stage.Advance(0.3s);
  });
}

}  // namespace
}  // namespace plazio
