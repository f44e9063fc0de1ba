// For tests: the scene of a Tien len table without a server. Tests run its procedures with any message.
#pragma once
#include "games/tienlen/procedures.h"
#include "table/cards_from_text.h"
#include "table/testing.h"

namespace plazio {

struct TienlenSceneTest : TableSceneTest<TienlenProcedureManager> {
  explicit TienlenSceneTest(const char* scene = SceneNameTienlen) : TableSceneTest(scene) {}

  bool CanPress(const char* button) {  // one of the player's buttons, such as "throw"
    Object& found = *stage.SceneRoot().FindDescendant("actions")->FindDescendant(button);
    return found.IsActive() && found.Get<PopupButton>()->GetState() == PopupButton::State::Normal;
  }
  void TapOwnCards(const char* cards) {
    for (const CardData& card : Cards(cards)) {
      const auto shown = std::ranges::find(Seat(2).CardList(), card, [](auto& cardUI) { return cardUI->Get(); });
      finger.Tap((*shown)->object.position.Flat() - Vec2{50, 0});  // the next card covers its right side
      stage.Advance(0.2s);
    }
  }

  // Runs the procedures again and again, and interrupts them with a reconnect, each time a little later, until
  // `duration` is reached. After each reconnect, the table has to show the room's new information and nothing else.
  void ExpectCleanReconnectAtAnyTime(const std::vector<std::function<Routine()>>& procedures,
                                     const Tienlen::RoomInfoReply& roomAfterReconnect, Seconds duration) {
    Run(Table().Proc_SetRoomInfo(roomAfterReconnect), 1s);
    const std::string expected = VisibleWidgetsAsText();
    for (Seconds moment = 0.4s; moment < duration; moment += 0.9s) {
      SCOPED_TRACE(moment.count());
      for (auto& procedure : procedures) Table().AddProc(procedure());
      stage.Advance(moment);
      Table().StopProcedure(true);
      Run(Table().Proc_SetRoomInfo(roomAfterReconnect), 0.1s);
      EXPECT_EQ(VisibleWidgetsAsText(), expected);
      stage.Advance(2s);
      EXPECT_EQ(VisibleWidgetsAsText(), expected) << "something changed later";
    }
  }
  std::string VisibleWidgetsAsText() {  // all visible widgets with their positions
    std::string text;
    stage.ForEach<Widget>([&](Widget& widget) {
      if (dynamic_cast<Panel*>(&widget)) return;  // a panel itself shows nothing
      const Object& object = widget.object;
      const Vec2 position = object.WorldPosition();
      text += object.Parent()->name + '/' + widget.DebugName();
      for (float number : {position.x, position.y, object.scale.x, object.rotation.z, widget.alpha}) {
        text += ' ' + std::to_string(std::lround(number * 100));
      }
      text += '\n';
    });
    return text;
  }

  // The player has the user id 2 and sits on seat 2. roomType: 0: ranking, 1: points, 2: winner.
  static Tienlen::RoomInfoReply MakeRoomInfo(int roomType, int players = 4, int state = Tienlen::ROOM_STATE_WAITING) {
    static const char* const names[] = {"Thu Hà", "Hoàng Nam", "Minh Châu", "Quốc Bảo"};
    Tienlen::RoomInfoReply reply;
    auto& room = *reply.mutable_room_info();
    room.set_room_type(roomType);
    room.set_room_no(128);
    room.set_max_player_count(players);
    room.set_room_state(state);
    room.set_seed_money(10'000);
    room.set_boss_seat_index(1);
    room.set_bomb_seat_index(-1);
    room.set_mission_seat_index(-1);
    room.set_current_turn_index(-1);
    reply.set_max_throw_timer_count(20);
    for (int seat = players == 2 ? 1 : 0; seat < (players == 2 ? 3 : players); ++seat) {
      FillPlayerInfo(*reply.add_room_player_infos(), seat, names[seat], 1'284'000 + seat * 310'000);
    }
    return reply;
  }
  static Tienlen::SelectTurnCardToC MakeLeaderPick() {
    Tienlen::SelectTurnCardToC pick;
    for (int i = 0; i < 10; ++i) {
      auto& card = *pick.add_suncardinfos();
      card.set_card_index(i);
      card.set_card(-1);
      card.set_select_seat_index(-1);
    }
    for (int seat = 0; seat < 4; ++seat) pick.add_seat_indexes(seat);
    pick.set_max_select_timer_count(10);
    return pick;
  }
  // The other players get as many cards as the player, face-down.
  static Tienlen::StartGameToC MakeStartGame(const char* ownCards) {
    Tienlen::StartGameToC start;
    start.set_seed_money(10'000);
    start.set_boss_seat_index(1);
    for (int seat = 0; seat < 4; ++seat) {
      auto& info = *start.add_start_infos();
      info.set_seat_index(seat);
      info.set_game_money(1'000'000);
      const auto cards = Cards(ownCards);
      for (const CardData& card : cards) info.add_cards(seat == 2 ? card.GetServerData() : -1);
    }
    return start;
  }
  static Tienlen::NoticeTurnToC MakeNoticeTurn(int seat, int passedSeconds = 0) {
    Tienlen::NoticeTurnToC turn;
    turn.set_turn_seat_index(seat);
    turn.set_timer_count(passedSeconds);
    return turn;
  }
  static Tienlen::TurnResultToC MakeTurnResult(int seat, const char* cards) {
    Tienlen::TurnResultToC turn;
    turn.set_turn_seat_index(seat);
    turn.set_mission_completer(-1);
    for (const CardData& card : Cards(cards)) turn.add_throw_cards(card.GetServerData());
    return turn;
  }
  struct SeatResult {  // how a hand has ended for one player
    int seat, rank;    // rank: 1 for the winner
    int64_t moneyChange;
    const char* cardsLeft;
    int outrightWinCode = 0;  // the server's code of a hand that wins outright; 0: none
  };
  static Tienlen::GameResultToC MakeGameResult(std::vector<SeatResult> results) {
    Tienlen::GameResultToC result;
    for (const SeatResult& seatResult : results) {
      auto& info = *result.add_game_result_infos();
      info.set_seat_index(seatResult.seat);
      info.set_rank(seatResult.rank);
      info.set_room_change_money(seatResult.moneyChange);
      info.set_change_money(seatResult.moneyChange);
      info.set_result_money(1'000'000 + seatResult.moneyChange);
      info.set_level(12.5f);
      for (const CardData& card : Cards(seatResult.cardsLeft)) info.add_hand_cards(card.GetServerData());
      if (!seatResult.outrightWinCode) continue;
      info.mutable_handstrength()->set_handstrength(seatResult.outrightWinCode);
      *info.mutable_handstrength()->mutable_handstrength_cards() = info.hand_cards();
    }
    return result;
  }
};

}  // namespace plazio
