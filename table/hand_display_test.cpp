#include "table/hand_display.h"

#include "core/testing.h"
#include "table/cards_from_text.h"

namespace plazio {
namespace {

TEST_SCENE(StrongHandsAreAnnounced) {
  Show(R"(<Sprite picture="table"> <LocalizingStringManager/> </Sprite>)");
  auto& announcement =
      *Show(R"(<SpecialJocbo containJocbo="Rotiple Stiple Fourcard Fullhouse Flush Mountain Straight Triple"/>)")
           .Get<SpecialJocbo>();
  auto shown = [&] {
    std::vector<CardData> cards;
    for (auto& card : announcement.object.FindDescendant("cardList")->Children()) {
      if (card->IsActive()) cards.push_back(card->Get<CardUI>()->Get());
    }
    return cards;
  };
  EXPECT_EQ(announcement.Show(JocboType::Twopair, Cards("9h 9s 3c 3d As")), 0s);
  EXPECT_GT(announcement.object.position.x, 2000) << "a weak combination is announced";  // 2000 is outside the screen
  EXPECT_EQ(announcement.Show(JocboType::Straight, Cards("7d 6c 5h 4c 3s Kd Qd")), 4s);
  stage.RunFor(1s);  // the cards have spread out
  EXPECT_EQ(shown(), Cards("7d 6c 5h 4c 3s"));
  stage.RunFor(3s);  // the announcement is over
  EXPECT_EQ(announcement.Show(JocboType::Fourcard, Cards("7c 7h 7d 7s 3s Kd Qd")), 4s);
  EXPECT_EQ(announcement.object.position.x, 0);
  stage.RunFor(1s);
  EXPECT_EQ(shown(), Cards("7c 7h 7d 7s"));
}

JocboRankUI& ShowListOfHands(SceneTest& test) {
  test.Show(R"(<Sprite picture="table"> <LocalizingStringManager/> </Sprite>)");
  auto& list = *test.Show(R"(<JocboRankUI rowSpace="222 25.2" firstRow="-130 60"/>)").Get<JocboRankUI>();
  std::vector<JocboType> hands;
  for (int hand = 0; hand < int(JocboType::None); ++hand) hands.push_back(JocboType(hand));
  list.SetJocboList(hands);
  list.SetJocboList(hands);  // again, as after a reconnect
  return list;
}

TEST_SCENE(TheListOfHandsHasTwoColumns) {
  const auto rows = ShowListOfHands(*this).object.Children();
  ASSERT_EQ(rows.size(), 11);
  EXPECT_EQ(rows[5]->position, Vec3(-130, 60 - 5 * 25.2f));  // the last row of the first column
  EXPECT_EQ(rows[6]->position, Vec3(-130 + 222, 60));        // the first row of the second column
}

TEST_SCENE(TheListOfHandsHighlightsThePlayersHand) {
  JocboRankUI& list = ShowListOfHands(*this);
  const auto rows = list.object.Children();
  auto highlightedNumbers = [&] {
    std::string numbers;
    for (auto& row : rows) {
      if (row->FindDescendant("jocboText")->Get<Label>()->colour == row->Get<JocboRankUI_child>()->SelectColor) {
        numbers += row->FindDescendant("jocboNum")->Get<Label>()->text;
      }
    }
    return numbers;
  };
  auto highlight = [&](JocboType combination) { return list.SetJocbo(combination, /*isShowAnimation=*/true); };
  EXPECT_FALSE(highlight(JocboType::None)) << "a combination that is not in the list was highlighted";
  EXPECT_TRUE(highlight(JocboType::Fullhouse));
  EXPECT_FALSE(highlight(JocboType::Fullhouse)) << "the same combination was highlighted again";
  EXPECT_TRUE(highlight(JocboType::Flush));
  stage.RunFor(0.5s);
  EXPECT_EQ(highlightedNumbers(), "5.");  // the flush
  const Object& fullHouseRow = *rows[3];
  const Object& flushRow = *rows[4];
  EXPECT_EQ(fullHouseRow.scale, Vec3(1, 1, 1));
  EXPECT_NEAR(flushRow.scale.x, 1.1f, 0.001f);
  EXPECT_FALSE(list.SetJocbo(JocboType::None, /*isShowAnimation=*/false));
  EXPECT_EQ(highlightedNumbers(), "");
}

}  // namespace
}  // namespace plazio
