// The line is lost for a moment while somebody plays on, at more than two taps a second: what his table is told then is
// what he has meant, or nothing.
#include <gtest/gtest.h>

#include "app/online_testing.h"
#include "games/rummy/finger_testing.h"
#include "games/tienlen/procedures.h"
#include "portal/rummy_table.h"
#include "portal/tienlen_table.h"

namespace plazio {
namespace {

struct ShortDrop : testing::Test, OnePlayerOnline {
  void Begin(GameType game) {
    Start(game);
    app->SignInAsGuest("Minh Anh");
    app->ReachLobby("lobby");
  }
  void TapOn(const std::vector<Vec2>& places, double dropAt) {  // without a look at what becomes of it
    const double start = RealTime();
    bool hasDropped = false;
    for (size_t next = 0; next < places.size(); app->Frame()) {
      const double gone = RealTime() - start;
      if (!hasDropped && gone >= dropAt) portal.DropLine(Player().account), hasDropped = true;
      if (gone >= 0.4 * static_cast<double>(next)) app->finger.TapInHaste(places[next++], 0.08s);
    }
    ComeBack();
  }
  void ComeBack() {
    app->Wait("the table", [&] { return IsBack() && !AppDriver::IsBusy(); });
    app->Rest(1);
  }
  static Vec2 Button(const char* name) { return TestFinger::MiddleOf(*TableFinger::Find(name)); }
};

TEST_F(ShortDrop, PlaysNoCardWithoutItsPartner) {
  Begin(GameType::Tienlen);
  app->MakeRoom();
  portal.DealCards({{2, 15, 6, 7}, {3, 16}, {4, 17}, {5, 18}}, 0);
  app->Tap("start");
  app->Wait("his turn", [&] { return app->player.IsOnTurn(); });
  app->Rest(1);
  const auto own = []() -> auto& { return ProcedureManager::Instance<TienlenProcedureManager>()->Players().User(); };
  const auto placeOf = [&](int card) { return own().GetCard(CardData(card))->object.position.Flat() - Vec2{50, 0}; };
  const auto played = [&] {
    return dynamic_cast<TienlenTable&>(*Seat().room->table).Describe(Seat().seat).room_info().bottom_cards_size();
  };
  app->finger.Drag({placeOf(7), placeOf(6)}, 0.3s);
  app->Rest(0.5);
  const auto hand = own().Cards();
  const std::vector<Vec2> taps{placeOf(2), placeOf(15), Button("throw")};
  TapOn(taps, 0.3);
  EXPECT_EQ(played(), 0) << "the second card has found no line";
  EXPECT_TRUE(own().Cards() == hand) << "in his order";
  app->finger.Tap(taps[1]);  // the first one is still chosen
  app->Tap("throw");
  app->Wait("his play", played);
  EXPECT_EQ(played(), 2);
}

TEST_F(ShortDrop, LetsHimFinishWhatHeSays) {
  Begin(GameType::Tienlen);
  app->MakeRoom();
  app->Tap("chat");
  TextInput::Focused()->Type("Chào");
  LoseLine();
  ComeBack();
  ASSERT_TRUE(TextInput::Focused());
  TextInput::Focused()->Type(" bạn");
  app->Tap("send");
  app->Wait("his words", [&] {
    return std::ranges::any_of(portal.Trace(), [](auto& line) { return line.starts_with("> ChatMessageToS"); });
  });
}

TEST_F(ShortDrop, DiscardsNoOtherCard) {
  Begin(GameType::Kimbo);
  app->EnterChannel();
  const auto game = [&]() -> auto& { return dynamic_cast<RummyTable&>(*Seat().room->table).Game(); };
  const auto mayDiscard = [&] {
    const bool isOnTurn = Seat().room->table->IsInHand(Seat().seat) && game().turn == Seat().seat;
    if (isOnTurn && app->player.CanPress("discardButton")) return true;
    app->player.PlayOn();
    app->Rest(0.3);
    return false;
  };
  app->Wait("his turn", mayDiscard);
  app->Rest(1);
  const auto& hand = RummyTableController::Share()->GetUserSeat().Hand();
  const RummyCards free = hand.GetUnmeldCardlist();
  const RummyCard lowest = *std::ranges::min_element(free, RummyCardComparer);
  const Vec2 place = TestFinger::MiddleOf(hand.Find(lowest.GetCardId())->object) - Vec2{45, 0};
  const auto discards = [&]() -> auto& { return game().hands[Seat().seat].discards; };
  const size_t before = discards().size();
  TapOn({place, Button("discardButton")}, 0);
  EXPECT_EQ(discards().size(), before) << "he has picked none";
  TapOn({place}, 0.1);
  app->Tap("discardButton");
  app->Wait("his discard", [&] { return discards().size() > before; });
  EXPECT_TRUE(discards().back().IsSameRankAndSuit(lowest));
}

}  // namespace
}  // namespace plazio
