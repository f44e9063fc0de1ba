// The connection is lost for a moment while the player goes on tapping, more than twice a second. The table may only
// receive what the player has meant, or nothing.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "games/rummy/auto_player_testing.h"
#include "games/tienlen/procedures.h"
#include "portal/rummy_table.h"
#include "portal/tienlen_table.h"

namespace plazio {
namespace {

struct ShortDisconnectTest : testing::Test, OnePlayerWithPortal {
  void TapAtOnce(Vec2 place) {  // without waiting for the result
    app->finger.TapWithoutWaiting(place, 0.08s);
    app->RunFor(0.3);
  }
  void WaitUntilBackAtTable() {
    app->RunUntil("the table", [&] { return IsBackAtTable() && !AppDriver::IsBusy(); });
    app->RunFor(1);
  }
  static Vec2 MiddleOfButton(const char* name) { return TestFinger::MiddleOf(*TableAutoPlayer::Find(name)); }
};

TEST_F(ShortDisconnectTest, PlaysNoCardWithoutItsPartner) {
  SignInAsNewPlayer(GameType::Tienlen);
  app->CreateRoom();
  portal.AddPresetDeal({{2, 15, 6, 7}, {3, 16}, {4, 17}, {5, 18}}, 0);
  app->Tap("start");
  app->RunUntil("his turn", [&] { return app->autoPlayer.HasToAct(); });
  app->RunFor(1);
  const auto own = []() -> auto& { return ProcedureManager::Instance<TienlenProcedureManager>()->Players().User(); };
  const auto placeOf = [&](int card) { return own().GetCard(CardData(card))->object.position.Flat() - Vec2{50, 0}; };
  const auto played = [&] {
    return dynamic_cast<TienlenTable&>(*PlayerSeat().room->table)
        .ToRoomInfo(PlayerSeat().seat)
        .room_info()
        .bottom_cards_size();
  };
  app->finger.Drag({placeOf(7), placeOf(6)}, 0.3s);
  app->RunFor(0.5);
  const auto hand = own().Cards();
  const Vec2 first = placeOf(2), partner = placeOf(15), play = MiddleOfButton("throw");
  TapAtOnce(first);
  portal.Disconnect(PlayerSession().account);
  TapAtOnce(partner);
  TapAtOnce(play);
  WaitUntilBackAtTable();
  EXPECT_EQ(played(), 0) << "one card was played without its partner";
  EXPECT_TRUE(own().Cards() == hand) << "the player's order of cards is lost";
  app->finger.Tap(partner);  // the first card is still chosen
  app->Tap("throw");
  app->RunUntil("his play", played);
  EXPECT_EQ(played(), 2);
}

TEST_F(ShortDisconnectTest, KeepsAnUnsentMessage) {
  SignInAsNewPlayer(GameType::Tienlen);
  app->CreateRoom();
  app->Tap("chat");
  TextInput::Focused()->InsertTypedText("Chào");
  LoseConnection();
  WaitUntilBackAtTable();
  ASSERT_TRUE(TextInput::Focused());
  EXPECT_EQ(TextInput::Focused()->value, "Chào");
}

TEST_F(ShortDisconnectTest, DiscardsNoWrongCard) {
  SignInAsNewPlayer(GameType::Kimbo);
  app->EnterChannel();
  const auto game = [&]() -> auto& { return dynamic_cast<RummyTable&>(*PlayerSeat().room->table).Game(); };
  const auto mayDiscard = [&] {
    const bool isOnTurn = PlayerSeat().room->table->IsInHand(PlayerSeat().seat) && game().turnSeat == PlayerSeat().seat;
    if (isOnTurn && app->autoPlayer.CanPress("discardButton")) return true;
    app->autoPlayer.StartHandOrPlayTurn();
    app->RunFor(0.3);
    return false;
  };
  app->RunUntil("his turn", mayDiscard);
  app->RunFor(1);
  const auto& hand = RummyTableController::Share()->GetUserSeat().Hand();
  const RummyCards free = hand.GetUnmeldCardlist();
  const RummyCard lowest = *std::ranges::min_element(free, RummyCardComparer);
  const Vec2 place = TestFinger::MiddleOf(hand.FindCard(lowest.GetCardId())->object) - Vec2{45, 0};
  const auto discards = [&]() -> auto& { return game().hands[PlayerSeat().seat].discards; };
  const size_t before = discards().size();
  const Vec2 discard = MiddleOfButton("discardButton");
  portal.Disconnect(PlayerSession().account);
  TapAtOnce(place);
  TapAtOnce(discard);
  WaitUntilBackAtTable();
  EXPECT_EQ(discards().size(), before) << "a card was discarded although none was chosen";
  LoseConnection();
  app->RunUntil("the table", [&] { return IsBackAtTable() && !AppDriver::IsBusy(); });
  app->RunFor(0.1);
  TapAtOnce(place);  // at once, because the player knows where the card is
  LoseConnection();
  WaitUntilBackAtTable();
  app->Tap("discardButton");
  app->RunUntil("his discard", [&] { return discards().size() > before; });
  EXPECT_TRUE(discards().back().IsSameRankAndSuit(lowest));
}

}  // namespace
}  // namespace plazio
