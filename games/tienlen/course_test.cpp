// The course of a game As the table shows it, told by messages that no server has to send.
#include "core/my_info.h"
#include "core/testing.h"
#include "games/tienlen/procedures.h"
#include "table/cards_in_short.h"
#include "toolkit/indicator.h"

namespace plazio {
namespace {

struct TienlenCourse : SceneTest {
  TienlenCourse() {
    Common::UserInfo me;
    me.set_user_id("2");
    MyInfo::Instance().SetUserInfo(me);
    Show("<LocalizingStringManager/>");
    stage.LoadScene(SceneNameTienlen);
    stage.Advance(0.1s);
    Indicator::Instance()->Hide("no server will answer");
  }
  TienlenProcedureManager& Table() { return *TienlenProcedureManager::Table(); }
  TienlenPlayerUI& Seat(int index) { return *Table().Players().GetTienlenPlayerUI(index); }
  void Run(Routine procedure, Seconds time) {
    Table().AddProc(std::move(procedure));
    stage.Advance(time);
  }
  void Picture(const std::string& name) {
    if (const char* folder = std::getenv("PLAZIO_PICTURES")) screen.Save(folder + ("/" + name + ".png"));
  }

  // The player sits on seat 2, As his number says.
  static Tienlen::RoomInfoReply Room(int type, int players = 4, int state = Tienlen::ROOM_STATE_WAITING) {
    static const char* const names[] = {"Thu Hà", "Hoàng Nam", "Minh Châu", "Quốc Bảo"};
    Tienlen::RoomInfoReply reply;
    auto& room = *reply.mutable_room_info();
    room.set_room_type(type);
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
      auto& player = *reply.add_room_player_infos();
      player.set_seat_index(seat);
      player.set_user_id(std::to_string(seat));
      player.set_nickname(names[seat]);
      player.set_player_type(1);
      player.set_game_money(1'284'000 + seat * 310'000);
      player.set_sex(1 + seat % 2);
      player.set_level(12.4f);
    }
    return reply;
  }
  static Tienlen::StartGameToC Deal(const char* own) {
    Tienlen::StartGameToC start;
    start.set_seed_money(10'000);
    for (int seat = 0; seat < 4; ++seat) {
      auto& info = *start.add_start_infos();
      info.set_seat_index(seat);
      info.set_game_money(1'000'000);
      const auto cards = Cards(own);
      for (const CardData& card : cards) info.add_cards(seat == 2 ? card.GetServerData() : -1);
    }
    return start;
  }
  static Tienlen::TurnResultToC Play(int seat, const char* cards) {
    Tienlen::TurnResultToC turn;
    turn.set_turn_seat_index(seat);
    turn.set_mission_completer(-1);
    for (const CardData& card : Cards(cards)) turn.add_throw_cards(card.GetServerData());
    return turn;
  }
  struct Part {
    int seat, rank;
    int64_t money;
    const char* cards;
    int hand = 0;  // its code
  };
  static Tienlen::GameResultToC Result(std::vector<Part> parts) {
    Tienlen::GameResultToC result;
    for (const Part& part : parts) {
      auto& info = *result.add_game_result_infos();
      info.set_seat_index(part.seat);
      info.set_rank(part.rank);
      info.set_room_change_money(part.money);
      info.set_change_money(part.money);
      info.set_result_money(1'000'000 + part.money);
      info.set_level(12.5f);
      for (const CardData& card : Cards(part.cards)) info.add_hand_cards(card.GetServerData());
      if (!part.hand) continue;
      info.mutable_handstrength()->set_handstrength(part.hand);
      *info.mutable_handstrength()->mutable_handstrength_cards() = info.hand_cards();
    }
    return result;
  }
};

TEST_F(TienlenCourse, SeatsTurnUntilThePlayerSitsAtTheBottom) {
  Run(Table().Proc_SetRoomInfo(Room(0)), 0.1s);
  EXPECT_EQ(Seat(2).clientIndex, 0);
  EXPECT_EQ(Seat(3).clientIndex, 1);
  EXPECT_EQ(Seat(0).clientIndex, 2);
  EXPECT_EQ(Seat(1).clientIndex, 3);
  Run(Table().Proc_SetRoomInfo(Room(0, 2)), 0.1s);
  EXPECT_EQ(Seat(2).clientIndex, 0);
  EXPECT_EQ(Seat(1).clientIndex, 2) << "of two, the other one sits opposite";
  EXPECT_TRUE(Table().Players().IsFull());
}

TEST_F(TienlenCourse, AHand) {
  Run(Table().Proc_SetRoomInfo(Room(0)), 0.1s);
  auto start = Deal("2h 3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As");
  start.mutable_mission_info()->set_mission_type(92);
  start.mutable_mission_info()->set_multiple(3);
  Run(Table().Proc_SetGameStart(start), 1.1s);
  Picture("dealing");
  stage.Advance(2.5s);
  const auto hand = Seat(2).Cards();
  ASSERT_EQ(hand.size(), 13u);
  EXPECT_EQ(hand.front(), Cards("3s")[0]) << "the lowest card lies on the left";
  EXPECT_EQ(Seat(0).CardList().size(), 13u);
  Picture("dealt");

  Run(Table().Proc_StartTurn(1, 0), 0.2s);
  Run(Table().Proc_ResultTurn(Play(1, "5s 6h 7d")), 1s);
  EXPECT_EQ(Seat(1).CardList().size(), 10u);
  Run(Table().Proc_StartTurn(2, 8), 0.2s);
  for (int slot : {4, 5, 6}) finger.Tap(Seat(2).CardList()[slot]->object.position.Flat() - Vec2{50, 0});
  stage.Advance(0.3s);
  EXPECT_TRUE(Seat(2).ForUserUI().IsSelectedCard(*Seat(2).CardList()[5]));
  Picture("turn");
  Run(Table().Proc_ResultTurn(Play(2, "8c 9d 10h")), 1.5s);
  EXPECT_EQ(Seat(2).CardList().size(), 10u);
  EXPECT_FALSE(Seat(2).ForUserUI().IsTurn());

  // Dragged cards change places with those that they pass.
  const Ref<CardUI> first = Seat(2).CardList()[0];
  const Vec2 from = first->object.position.Flat() - Vec2{40, 0};
  finger.Press(from);
  finger.MoveTo(from + Vec2{90 * 3.5f, 0}, 0.2s);
  finger.Release();
  stage.Advance(0.2s);
  EXPECT_EQ(Seat(2).CardList()[3], first);
}

TEST_F(TienlenCourse, TheEndOfAHand) {
  struct Case {
    const char* name;
    int roomType;
    std::vector<Part> parts;
    std::function<void(Tienlen::GameResultToC&)> more = [](auto&) {};
    std::vector<Seconds> moments;  // worth a picture
  };
  const Case cases[] = {
      {"ranking",
       0,
       {{2, 1, 20'000, ""}, {0, 2, 10'000, ""}, {3, 3, -10'000, "5d 9c Qh"}, {1, 4, -20'000, "3c 6s 8d 8h Jc Kh"}},
       {},
       {3.1s}},
      {"winner",
       2,
       {{0, 1, 60'000, ""},
        {2, 2, -20'000, "5d 2c Qh 2h"},
        {3, 3, -10'000, "5s 9c"},
        {1, 4, -30'000, "3c 6s 8d 8h Jc Kh"}},
       [](auto& result) {
         auto& twos = *result.mutable_game_result_infos(1)->add_penalty_list();
         for (const CardData& card : Cards("2c 2h")) twos.add_cards(card.GetServerData());
         auto& all = *result.mutable_game_result_infos(3)->add_penalty_list();
         for (int i = 0; i < 13; ++i) all.add_cards(i);
         auto& four = *result.mutable_game_result_infos(2)->add_penalty_list();
         for (const CardData& card : Cards("7s 7c 7d 7h")) four.add_cards(card.GetServerData());
       },
       {3.6s}},
      {"points",
       1,
       {{2, 1, 50'000, ""}, {0, 2, -10'000, "As 2s"}, {3, 3, -10'000, "5d 9c Qh"}, {1, 4, -30'000, "3c 6s 8d"}},
       {},
       {3.1s}},
      {"dragon",
       0,
       {{1, 1, 90'000, "3s 4d 5h 6c 7c 8c 9d 10h Js Qd Kc As 2h", 500},
        {2, 2, -30'000, "4c 6s 2s"},
        {3, 2, -30'000, "3c"},
        {0, 2, -30'000, "3d"}},
       {},
       {3.5s, 5.5s}},
      {"draw", 0, {{2, 1, 0, "3c 3d"}, {0, 1, 0, "3s 3h"}}, {}, {2.6s}},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    Run(Table().Proc_SetRoomInfo(Room(each.roomType)), 0.1s);
    Run(Table().Proc_SetGameStart(Deal("2h 3s 4d 5h")), 2s);
    auto result = Result(each.parts);
    if (each.more) each.more(result);
    Table().AddProc(Table().Proc_ShowGameResult(SplitResult(result)));
    Seconds now = 0s;
    for (Seconds moment : each.moments) {
      stage.Advance(moment - now);
      now = moment;
      Picture(std::string("end-") + each.name + (moment == each.moments[0] ? "" : "2"));
    }
    stage.Advance(12s);
    EXPECT_TRUE(Seat(2).CardList().empty());
    EXPECT_EQ(Seat(2).player.gameMoney, 1'000'000 + std::ranges::find(each.parts, 2, &Part::seat)->money);
  }
}

TEST(TienlenResultTest, ADragonStraightWinsAlone) {
  using Parts = std::vector<TienlenCourse::Part>;
  struct Case {
    Parts parts;
    std::vector<int> winners, losers;
  };
  const Case cases[] = {
      {{{0, 2, 0, ""}, {1, 1, 0, ""}, {2, 3, 0, ""}}, {1}, {0, 2}},
      {{{0, 1, 0, ""}, {1, 1, 0, ""}, {2, 2, 0, ""}}, {0, 1}, {2}},
      {{{0, 1, 0, "", 200}, {1, 2, 0, "", 300}, {2, 3, 0, "", 200}, {3, 4, 0, ""}}, {0, 2, 1}, {3}},
      {{{0, 1, 0, "", 200}, {1, 2, 0, "", 500}}, {1}, {0}},
      {{}, {}, {}},
  };
  auto seats = [](const auto& infos) {
    std::vector<int> list;
    for (const auto& info : infos) list.push_back(info.seat_index());
    return list;
  };
  for (const Case& each : cases) {
    const TienlenResult result = SplitResult(TienlenCourse::Result(each.parts));
    EXPECT_EQ(seats(result.winners), each.winners);
    EXPECT_EQ(seats(result.losers), each.losers);
  }
}

TEST(TienlenResultTest, PenaltiesStayTogetherWhereTheyFit) {
  auto sizes = [](std::vector<size_t> sets) {
    std::vector<std::vector<CardData>> cards;
    for (size_t size : sets) cards.emplace_back(size);
    std::vector<size_t> lines;
    for (const auto& line : TienlenPlayerUIResultInfo::LinesOf(cards)) lines.push_back(line.size());
    return lines;
  };
  using Sizes = std::vector<size_t>;
  EXPECT_EQ(sizes({2, 4, 4}), (Sizes{6, 4}));
  EXPECT_EQ(sizes({4, 4, 2}), (Sizes{8, 2}));
  EXPECT_EQ(sizes({8}), (Sizes{8}));
  EXPECT_EQ(sizes({9}), (Sizes{0, 9}));
  EXPECT_EQ(sizes({12}), (Sizes{3, 9})) << "one that fits nowhere is divided";
}

TEST(TienlenPickTest, EachCardHasItsCell) {
  const int cells[] = {0, 1, 8, 9, 4, 3, 2, 7, 6, 5};  // row × 5 + column
  for (int card = 0; card < 10; ++card) EXPECT_EQ(TienlenBossDecideManager::CellOf(card), cells[card]) << card;
}

}  // namespace
}  // namespace plazio
