// For tests: the scene of a Tien len table without a server. Tests run its procedures with any message.
#pragma once
#include "games/tienlen/auto_player_testing.h"
#include "games/tienlen/procedures.h"
#include "table/cards_from_text.h"
#include "table/testing.h"

namespace plazio {

// The room that the server describes when a test enters it.
struct TienlenTestRoom {
  int playerCount = 4;  // 2 to 4; all seats are taken
  Tienlen::eTienLenRoomState state = Tienlen::ROOM_STATE_WAITING;
  TienlenRoomType type = TienlenRoomType::Ranking;
};

struct TienlenSceneTest : TableSceneTest<TienlenProcedureManager> {
  static constexpr int ownSeat = 2;    // seat index of the local player
  static constexpr int nobody = -1;    // instead of a seat, in messages
  static constexpr int faceDown = -1;  // instead of a card, in messages
  static constexpr int64_t stake = 10'000;
  static constexpr int64_t goldAtStart = 1'000'000;  // of each player, when the cards are dealt
  static constexpr const char* fullHand = "2h 3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As";
  static constexpr const char* dragonStraight = "3s 4d 5h 6c 7c 8c 9d 10h Js Qd Kc As 2h";  // one card of each rank
  // Four consecutive pairs. With them, a player can return to the round after a pass.
  static constexpr const char* fourPairs = "3s 3h 4c 4d 5c 5d 6s 6h";

  explicit TienlenSceneTest(const char* scene = SceneNameTienlen) : TableSceneTest(scene) {}

  bool CanPress(const char* button) {  // one of the local player's buttons, such as "throw"
    Object& found = *stage.SceneRoot().FindDescendant("actions")->FindDescendant(button);
    return found.IsActive() && found.Get<PopupButton>()->GetState() == PopupButton::State::Normal;
  }
  void TapButton(const char* button) { finger.Tap(*stage.SceneRoot().FindDescendant(button)); }
  void TapOwnCards(const std::string& cards) {
    for (const CardData& card : Cards(cards)) {
      finger.Tap(VisiblePartOf(*Seat(ownSeat).GetCard(card)));
      stage.RunFor(0.2s);
    }
  }
  bool IsSelected(const CardUI& card) { return Seat(ownSeat).ForUserUI().IsSelectedCard(card); }

  void EnterRoom(TienlenTestRoom room = {}) { QueueAndAdvance(Table().Proc_SetRoomInfo(MakeRoomInfo(room)), 0.2s); }
  // Enters the room, and waits until the local player has these cards.
  void StartHand(const char* ownCards, TienlenTestRoom room = {}) {
    EnterRoom(room);
    RunToEnd(Table().Proc_SetGameStart(MakeStartGame(ownCards)));
  }

  // Adds the procedure to the table's queue, and waits until it has ended with all its animations.
  void RunToEnd(Routine procedure) {
    Table().AddProc(std::move(procedure));
    WaitUntilProceduresEnd();
  }
  void WaitUntilProceduresEnd() {
    haveProceduresEnded_ = false;
    Table().AddProc(SetProceduresEndedFlag());  // the queue runs it last
    RunUntil(
        "the end of all procedures", [this] { return haveProceduresEnded_; }, /*timeout=*/30s);
    stage.RunFor(0.5s);  // cards may still move to their places
  }
  // During the deal, waits until the local player has this many cards and can touch the first one.
  void WaitUntilFirstCardIsOpen(size_t minCardCount) {
    RunUntil("the first card is open", [this, minCardCount] {
      const auto& cards = Seat(ownSeat).CardList();
      return cards.size() >= minCardCount && cards[0]->CanBeTapped();
    });
  }
  void WaitUntilMoneyIsShown() {  // by Proc_ShowGameResult
    RunUntil(
        "the gold that was won and lost",
        [this] { return stage.SceneRoot().GetInTree<RoomMoneyAnimation>(/*includeInactive=*/false) != nullptr; },
        /*timeout=*/30s);
    stage.RunFor(0.5s);  // until all digits are visible
  }
  void WaitUntilResultIsOver() {
    RunUntil(
        "the table is cleared for the next hand", [this] { return Table().IsRoomStartable(); }, /*timeout=*/30s);
    Table().Players().ForEachPlayer([](const TienlenPlayerUI& seat) {
      EXPECT_TRUE(seat.CardList().empty()) << "cards are left at seat " << seat.serverIndex;
    });
  }

  // Interrupts the procedures with a reconnect again and again, each time a little later, until `duration` is reached.
  // After each reconnect, the table has to show the room's new information and nothing else.
  void ExpectCleanReconnects(const std::vector<std::function<Routine()>>& procedures,
                             const Tienlen::RoomInfoReply& roomAfterReconnect, Seconds duration) {
    QueueAndAdvance(Table().Proc_SetRoomInfo(roomAfterReconnect), 1s);
    const std::string expected = LayoutSnapshot();
    for (Seconds moment = 0.4s; moment < duration; moment += 0.9s) {
      SCOPED_TRACE(moment.count());
      for (auto& procedure : procedures) Table().AddProc(procedure());
      stage.RunFor(moment);
      Table().StopProcedure(/*isClear=*/true);
      QueueAndAdvance(Table().Proc_SetRoomInfo(roomAfterReconnect), 0.1s);
      EXPECT_EQ(LayoutSnapshot(), expected);
      stage.RunFor(2s);
      EXPECT_EQ(LayoutSnapshot(), expected) << "something changed later";
    }
  }
  std::string LayoutSnapshot() {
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

  // ---- messages

  template <class Field> static void AddCards(Field* field, const char* cards) {
    for (const CardData& card : Cards(cards)) field->Add(card.GetServerData());
  }
  // In a room for two, the opponent sits on seat 1. Otherwise the players have the seats from 0 on.
  static Tienlen::RoomInfoReply MakeRoomInfo(TienlenTestRoom options = {}) {
    static const char* const names[] = {"Thu Hà", "Hoàng Nam", "Minh Châu", "Quốc Bảo"};
    Tienlen::RoomInfoReply reply;
    auto& room = *reply.mutable_room_info();
    room.set_room_type(static_cast<int>(options.type));
    room.set_room_no(128);
    room.set_max_player_count(options.playerCount);
    room.set_room_state(options.state);
    room.set_seed_money(stake);
    room.set_boss_seat_index(1);
    room.set_bomb_seat_index(nobody);
    room.set_mission_seat_index(nobody);
    room.set_current_turn_index(nobody);
    reply.set_max_throw_timer_count(20);  // seconds; players see 5 fewer
    const int firstSeat = options.playerCount == 2 ? 1 : 0;
    for (int seat = firstSeat; seat < firstSeat + options.playerCount; ++seat) {
      FillPlayerInfo(*reply.add_room_player_infos(), seat, names[seat], /*gold=*/1'284'000 + seat * 310'000);
    }
    return reply;
  }
  // The message that asks these players to pick a card, to decide who plays first.
  static Tienlen::SelectTurnCardToC MakeLeaderPick(int cardCount = 10, const std::vector<int>& seats = {0, 1, 2, 3}) {
    Tienlen::SelectTurnCardToC pick;
    for (int i = 0; i < cardCount; ++i) {
      auto& card = *pick.add_suncardinfos();
      card.set_card_index(i);
      card.set_card(faceDown);
      card.set_select_seat_index(nobody);
    }
    for (int seat : seats) pick.add_seat_indexes(seat);
    pick.set_max_select_timer_count(10);  // seconds; players see 3 fewer
    return pick;
  }
  // `cardIndex` is the position of the picked card in the message of MakeLeaderPick.
  static Tienlen::SelectCardToC MakePickedCard(int seat, int cardIndex, const char* card) {
    Tienlen::SelectCardToC picked;
    picked.mutable_selectinfo()->set_select_seat_index(seat);
    picked.mutable_selectinfo()->set_card_index(cardIndex);
    picked.mutable_selectinfo()->set_card(Cards(card)[0].GetServerData());
    return picked;
  }
  // The other players get as many cards as the local player, face-down.
  static Tienlen::StartGameToC MakeStartGame(const char* ownCards) {
    Tienlen::StartGameToC start;
    start.set_seed_money(stake);
    start.set_boss_seat_index(1);
    for (int seat = 0; seat < 4; ++seat) {
      auto& info = *start.add_start_infos();
      info.set_seat_index(seat);
      info.set_game_money(goldAtStart);
      const auto cards = Cards(ownCards);
      for (const CardData& card : cards) info.add_cards(seat == ownSeat ? card.GetServerData() : faceDown);
    }
    return start;
  }
  static Tienlen::NoticeTurnToC MakeNoticeTurn(int seat, int passedSeconds = 0) {
    Tienlen::NoticeTurnToC turn;
    turn.set_turn_seat_index(seat);
    turn.set_timer_count(passedSeconds);
    return turn;
  }
  static Tienlen::TurnResultToC MakeTurnResult(int seat, const char* cards) {  // no cards: the player passes
    Tienlen::TurnResultToC turn;
    turn.set_turn_seat_index(seat);
    turn.set_mission_completer(nobody);
    AddCards(turn.mutable_throw_cards(), cards);
    return turn;
  }
  // The server's reply if the local player asks to return to the round after a pass.
  static Tienlen::ResumedGameToC MakeReturnToRoundReply(bool isAllowed) {
    Tienlen::ResumedGameToC reply;
    reply.set_seat_index(ownSeat);
    reply.set_ret_code(isAllowed ? Tienlen::ResumedGameToC::RET_OK : Tienlen::ResumedGameToC::RET_FAIL);
    return reply;
  }
  // `message` is a room or the start of a hand. The completed mission multiplies the payment by `multiple`.
  static void SetMission(auto& message, MissionType mission, int multiple) {
    message.mutable_mission_info()->set_mission_type(ParseToInt(mission));
    message.mutable_mission_info()->set_multiple(multiple);
  }
  // `from` beat cards of `to` with a bomb that costs `multiple` stakes.
  static void SetBomb(Tienlen::TurnResultToC& turn, BombState state, int from, int to, int multiple) {
    auto& bomb = *turn.mutable_bomb_info();
    bomb.set_bomb_sate(static_cast<int>(state));
    bomb.set_throw_seat_index(from);
    bomb.set_bomb_seat_index(to);
    bomb.set_multi(multiple);
  }
  struct SeatResult {
    int seat;
    int place;  // 1 for the winner
    int64_t moneyChange = 0;
    const char* cardsLeft = "";
    int outrightWinCode = 0;  // one of OutrightWinCode, or 0
  };
  static Tienlen::GameResultToC MakeGameResult(std::vector<SeatResult> results) {
    Tienlen::GameResultToC result;
    for (const SeatResult& seatResult : results) {
      auto& info = *result.add_game_result_infos();
      info.set_seat_index(seatResult.seat);
      info.set_rank(seatResult.place);
      info.set_room_change_money(seatResult.moneyChange);
      info.set_change_money(seatResult.moneyChange);
      info.set_result_money(goldAtStart + seatResult.moneyChange);
      info.set_level(12.5f);
      AddCards(info.mutable_hand_cards(), seatResult.cardsLeft);
      if (!seatResult.outrightWinCode) continue;
      info.mutable_handstrength()->set_handstrength(seatResult.outrightWinCode);
      *info.mutable_handstrength()->mutable_handstrength_cards() = info.hand_cards();
    }
    return result;
  }

 private:
  Routine SetProceduresEndedFlag() {
    haveProceduresEnded_ = true;
    co_return;
  }
  bool haveProceduresEnded_ = false;
};

}  // namespace plazio
