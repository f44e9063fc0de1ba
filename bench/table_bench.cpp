// Measures a busy Tien len table with four players, thirteen moving cards and a running timer. A frame updates the
// table and makes the list of quads, but draws nothing. It should take less than 0.3 ms.
#include "bench/frames.h"
#include "core/my_info.h"
#include "games/tienlen/procedures.h"

namespace plazio {
namespace {

struct FullTable : BenchScene {
  FullTable() {
    stage.LoadScene(SceneNameTienlen);
    stage.Step();
    Common::UserInfo me;
    me.set_user_id("0");
    MyInfo::Instance().SetUserInfo(me);
    auto& table = *ProcedureManager::Instance<TienlenProcedureManager>();
    table.AddProc(table.Proc_SetRoomInfo(MakeRoomInfo()));
    for (int i = 0; i < 60; ++i) RunFrame();  // The procedure needs several frames.
  }
  static Tienlen::RoomInfoReply MakeRoomInfo() {
    Tienlen::RoomInfoReply info;
    info.set_max_throw_timer_count(2000);  // seconds, so the timer runs during the whole benchmark
    info.mutable_room_info()->set_max_player_count(4);
    info.mutable_room_info()->set_room_state(Tienlen::ROOM_STATE_THROW_CARD);
    info.mutable_room_info()->set_current_turn_index(1);
    for (int card : {40, 41, 42}) info.mutable_room_info()->add_bottom_cards(card);
    for (int seat = 0; seat < 4; ++seat) {
      auto& player = *info.add_room_player_infos();
      player.set_seat_index(seat);
      player.set_user_id(std::to_string(seat));
      player.set_nickname("Nguyễn Hạnh");
      player.set_player_type(1);  // plays
      player.set_game_money(1'284'000);
      player.set_sex(1 + seat % 2);
      const bool isOwnSeat = seat == 0;
      constexpr int hiddenCard = -1;
      // Which 13 cards the player has does not matter.
      for (int card = 0; card < 13; ++card) player.add_hand_cards(isOwnSeat ? card * 3 : hiddenCard);
    }
    return info;
  }
};

void MovingCards(benchmark::State& state) {
  FullTable table;
  TienlenPlayerUI& own = ProcedureManager::Instance<TienlenProcedureManager>()->Players().User();
  int frame = 0;
  state.counters["cards"] = static_cast<double>(own.CardList().size());
  for (auto _ : state) {
    if (frame % 6 == 0) own.SwitchSortCard();  // moves the cards for six frames, so they never stop
    table.RunFrame();
    ++frame;
  }
}
BENCHMARK(MovingCards)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace plazio
