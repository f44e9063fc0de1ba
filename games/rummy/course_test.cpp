#include "games/rummy/course_testing.h"

#include "games/rummy/results.h"

namespace plazio {
namespace {

using namespace Kimbo;

TEST_F(RummyCourse, AWholeGameAsItIsSeen) {
  Enter(Room());
  Picture("room");
  Deal("9c 2d 5c 6c 9d Ah Jd Kh Ks 10h");
  Picture("dealt");
  EXPECT_EQ(Hand(2), "Ah 2d 5c 6c 9c 9d 10h Jd Ks Kh");
  EXPECT_EQ(Game().remainDeckCards, 15);
  EXPECT_FALSE(CanPress("discardButton"));
  Turn("2", DISCARD);
  EXPECT_TRUE(CanPress("discardButton"));
  Discard("2", "10h");
  Turn("3", DRAW_CARD);
  Draw("3");
  Turn("3", DISCARD);
  Discard("3", "Kd");
  Steal("0", "3", "Kd");
  Discard("0", "8h");
  Draw("1");
  Discard("1", "9h");
  Turn("2", DRAW_CARD);
  EXPECT_TRUE(CanPress("drawCardButton"));
  EXPECT_FALSE(CanPress("createRummyButton"));
  Pick("9c 9d");
  EXPECT_TRUE(CanPress("createRummyButton"));
  Picture("steal");
  finger.Tap(stage.Find("createRummyButton"));
  EXPECT_FALSE(CanPress("drawCardButton"));
  Steal("2", "1", "9h");
  Turn("2", DISCARD);
  EXPECT_EQ(Hand(2), "9c 9d 9h Ah 2d 5c 6c Jd Ks Kh");
  Picture("stolen");
  Discard("2", "Jd");
  for (const char* player : {"3", "0", "1", "2", "3", "0", "1", "2"}) {
    Draw(player, *player == '2' ? "4h" : nullptr);
    Discard(player, *player == '2' ? "4h" : *player == '3' ? "7s" : *player == '0' ? "Ac" : "Js");
  }
  for (int left = 0; Game().remainDeckCards > 3; ++left) Draw("3"), Discard("3", left % 2 ? "8d" : "8s");
  EXPECT_TRUE(Game().IsAbleToLaydown());
  LayDown("0", {Meld("Ks Kc Kd", "Kd"), Meld("3s 4s 5s")});
  LayDown("3", {Meld("6d 7d 8d")});
  Turn("2", DISCARD);
  EXPECT_TRUE(CanPress("laydownButton"));
  Picture("last-round");
  LayDown("2", {Meld("9c 9d 9h", "9h")}, 2s);
  EXPECT_EQ(Hand(2), "Ah 2d 5c 6c Ks Kh");
  Picture("fullest");
  Game().GameEnd(Result({"0", "2", "3", "1"}, POINT));
  stage.Advance(1.2s);
  Picture("result");
  EXPECT_TRUE(RummyGameResultController::Share()->IsShowing());
  stage.Advance(5s);
  EXPECT_EQ(Hand(2), "");
  EXPECT_FALSE(RummyGameResultController::Share()->IsShowing());
  Picture("next");
}

}  // namespace
}  // namespace plazio
