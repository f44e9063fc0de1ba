#include "games/maubinh/testing.h"

namespace plazio {
namespace {

constexpr const char* ownCards = "Qs Qd Qc 8s 8d Ah 10h 7h 5h 3h Kc Kd 6s";
constexpr const char* rightCards = "9s 8s 7d 6c 5s As Ad 4c 4d Jc Qh 2c 3d";
constexpr const char* topCards = "Ks Js 9h 7s 4s 10s 10d 6d 2d 5d 9c 8h 3c";
constexpr const char* leftCards = "2s 2h 3s 5c 10c Kh Jd 9d 8c 6h Ac 7c 4h";

// The reveal at each step, for whoever wants to look at it.
TEST_F(MauBinhTableTest, PicturesOfAGame) {
  const struct {
    const char* name;
    std::vector<std::string> hands;  // of the seats; none: he watches, or has left
  } games[] = {
      {"four", {ownCards, rightCards, topCards, leftCards}},
      {"three", {ownCards, rightCards, leftCards}},
      {"two", {leftCards, rightCards}},
      {"natural", {"2s 2h 5s 5h 7s 7h 9s 9h Js Jh Ks Kh Ad", rightCards, "", leftCards}},
      {"against-natural", {ownCards, "2d 4h 6c 8c 10s 3h 5d 7c 9d Jh Ac Qd Ks", "", leftCards}},
      {"all-naturals", {"2s 2h 5s 5h 7s 7h 9s 9h Js Jh Ks Kh Ad", "2d 4h 6c 8c 10s 3h 5d 7c 9d Jc Ac Qd Kc", topCards}},
      {"watching", {"", rightCards, topCards, leftCards}},
  };
  if (!std::getenv("PLAZIO_PICTURES")) GTEST_SKIP();
  for (const auto& [name, hands] : games) {
    const int players = static_cast<int>(hands.size());
    Sit(players);
    Deal(players, hands[0]);
    Picture(name + std::string("-0"));
    End(hands, 2);
    for (int picture = 1; picture <= 5; ++picture) {
      stage.Advance(picture == 5 ? 1.8s : 2.5s);
      Picture(name + ("-" + std::to_string(picture)));
    }
    stage.Advance(10s);
    for (int seat = 1; seat < players; ++seat) MBSeatManager::Instance()->RemovePlayer(seat);
  }
}

}  // namespace
}  // namespace plazio
