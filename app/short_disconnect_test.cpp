// The connection is lost for a moment while the player keeps tapping without a pause. The server must receive the move
// that the player intended, or no move.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "games/rummy/auto_player_testing.h"
#include "games/tienlen/procedures.h"
#include "portal/rummy_table.h"
#include "portal/tienlen_table.h"

namespace plazio {
namespace {

struct ShortDisconnectTest : testing::Test, OnePlayerWithPortal {
  void TapAndWaitBriefly(Vec2 point) {
    app->finger.TapImmediately(point, /*holdTime=*/0.08s);
    app->RunFor(0.3s);  // shorter than the pause that the app requires after a tap that did nothing
  }
  // Returns when the client notices the loss. Otherwise, the load of the machine would decide which taps come before
  // the loss.
  void LoseConnectionBetweenTaps() {
    portal.Disconnect(PlayerSession().account);
    app->RunUntil("the loss of the connection",
                  [] { return !BrovikCoreInspector::Instance()->connector.IsConnected(); });
  }
  void WaitForUsableTable() {
    app->RunUntil("the table", [&] { return IsConnectedAtTable() && !AppDriver::IsBusy(); });
    app->AllowTimeForAnimations();
  }
  static Vec2 CentreOfButton(const char* name) { return TestFinger::CentreOf(*TableAutoPlayer::Find(name)); }
};

TEST_F(ShortDisconnectTest, APairIsPlayedWholeOrNotAtAll) {
  SignInAsNewPlayer(GameType::Tienlen);
  app->CreateRoom();
  const int leaderSeat = PlayerSeat().seat;
  portal.QueuePresetDeal({CardNumbers("3h 3d 7h 8h"), CardNumbers("4h 4d"), CardNumbers("5h 5d"), CardNumbers("6h 6d")},
                         leaderSeat);
  app->Tap("start");
  app->RunUntil("the player's turn", [&] { return app->autoPlayer.HasToAct(); });
  app->AllowTimeForAnimations();
  const auto ownSeat = []() -> auto& {
    return ProcedureManager::Instance<TienlenProcedureManager>()->Players().User();
  };
  const auto pointOn = [&](const char* card) {
    const Vec2 centre = ownSeat().GetCard(Cards(card).front())->object.position.Flat();
    return centre - Vec2{50, 0};  // The next card covers the centre.
  };
  const auto countPlayedCards = [&] {
    return dynamic_cast<TienlenTable&>(*PlayerSeat().room->table)
        .ToRoomInfo(PlayerSeat().seat)
        .room_info()
        .bottom_cards_size();
  };
  app->finger.Drag({pointOn("8h"), pointOn("7h")}, 0.3s);  // the player changes the order of the cards
  app->AllowTimeForAnimations();
  const auto cardsInOrder = ownSeat().Cards();
  const Vec2 firstCard = pointOn("3h"), secondCard = pointOn("3d"), playButton = CentreOfButton("throw");
  TapAndWaitBriefly(firstCard);
  LoseConnectionBetweenTaps();
  TapAndWaitBriefly(secondCard);
  TapAndWaitBriefly(playButton);
  WaitForUsableTable();
  EXPECT_EQ(countPlayedCards(), 0) << "one card of the pair was played alone";
  EXPECT_TRUE(ownSeat().Cards() == cardsInOrder) << "the player's order of cards is lost";
  app->finger.Tap(secondCard);  // the first card is still selected
  app->Tap("throw");
  app->RunUntil("the played pair", countPlayedCards);
  EXPECT_EQ(countPlayedCards(), 2);
}

TEST_F(ShortDisconnectTest, AnUnsentChatMessageStaysInItsField) {
  SignInAsNewPlayer(GameType::Tienlen);
  app->CreateRoom();
  app->Tap("chat");
  TextInput::FocusedField()->InsertTypedText("Chào");
  LoseConnection();
  WaitForUsableTable();
  ASSERT_TRUE(TextInput::FocusedField());
  EXPECT_EQ(TextInput::FocusedField()->value, "Chào");
}

// The player sits at a table of rummy and is to discard a card.
struct DiscardTest : ShortDisconnectTest {
  DiscardTest() {
    SignInAsNewPlayer(GameType::Kimbo);
    TakeSeat();
    PlayUntil("the player's discard", [&] {
      const bool isPlayersTurn = IsPlayerInHand() && PortalRummyGame().turnSeat == PlayerSeat().seat;
      return isPlayersTurn && app->autoPlayer.CanPress("discardButton");
    });
    app->AllowTimeForAnimations();
    const auto& hand = RummyTableController::Share()->GetUserSeat().Hand();
    const RummyCards discardableCards = hand.GetUnmeldCardlist();
    card = *std::ranges::min_element(discardableCards, RummyCardComparer);
    pointOnCard = RummyAutoPlayer::VisiblePartOf(*hand.FindCard(card.GetCardId()));
    discardCountBefore = OwnDiscards().size();
  }
  const RummyGame& PortalRummyGame() { return dynamic_cast<RummyTable&>(*PlayerSeat().room->table).Game(); }
  const RummyCards& OwnDiscards() { return PortalRummyGame().hands[PlayerSeat().seat].discardPile; }

  RummyCard card;  // the player's lowest card that can be discarded
  Vec2 pointOnCard;
  size_t discardCountBefore = 0;
};

TEST_F(DiscardTest, ALostTapOnACardDoesNotDiscardAnotherCard) {
  const Vec2 discardButton = CentreOfButton("discardButton");
  LoseConnectionBetweenTaps();
  TapAndWaitBriefly(pointOnCard);
  TapAndWaitBriefly(discardButton);  // without a selected card, the app itself chooses one to discard
  WaitForUsableTable();
  EXPECT_EQ(OwnDiscards().size(), discardCountBefore) << "a card was discarded that the player did not choose";
}

// The player selects the card just after a reconnect. Then the connection is lost again.
TEST_F(DiscardTest, ASelectedCardStaysSelected) {
  LoseConnection();
  app->RunUntil("the table", [&] { return IsConnectedAtTable() && !AppDriver::IsBusy(); });
  app->RunFor(0.1s);
  TapAndWaitBriefly(pointOnCard);
  LoseConnection();
  WaitForUsableTable();
  app->Tap("discardButton");
  app->RunUntil("the discarded card", [&] { return OwnDiscards().size() > discardCountBefore; });
  EXPECT_TRUE(OwnDiscards().back().IsSameRankAndSuit(card));
}

}  // namespace
}  // namespace plazio
