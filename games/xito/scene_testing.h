// For tests: the scene of a Xi to table without a server. Tests run its procedures with any message.
#pragma once
#include "games/xito/procedures.h"
#include "games/xito/rules_bets.h"
#include "table/cards_from_text.h"
#include "table/testing.h"

namespace plazio {

struct XitoSceneTest : TableSceneTest<XitoProcedureManager> {
  XitoSceneTest() : TableSceneTest(SceneNameXito) {}

  std::string LabelText(const char* label) { return stage.SceneRoot().FindDescendant(label)->Get<Label>()->text; }
  std::vector<XitoBettingButton*> VisibleBetButtons() {
    std::vector<XitoBettingButton*> found;
    stage.ForEach<XitoBettingButton>([&](XitoBettingButton& button) {
      if (button.object.IsActive()) found.push_back(&button);
    });
    return found;
  }

  // The player has the user id 2 and sits on seat 2.
  static Xito::RoomInfoReply MakeRoomInfo(int type, int players = 5, int state = Common::ROOM_STATE_WAITING) {
    static const char* const names[] = {"Hoàng Nam", "Thu Hà", "Minh Châu", "Đức Huy", "Quốc Bảo"};
    Xito::RoomInfoReply reply;
    auto& room = *reply.mutable_room_info();
    room.set_channel_type(3);
    room.set_room_type(type);
    room.set_room_no(41);
    room.set_max_player_count(5);
    room.set_room_state(state);
    room.set_seed_money(50'000);
    room.set_boss_seat_index(1);
    room.set_current_betting_index(-1);
    reply.set_max_opencard_timer_count(10);
    reply.set_max_betting_timer_count(15);
    for (int seat = 0; seat < players; ++seat) {
      FillPlayerInfo(*reply.add_room_player_infos(), seat, names[seat], 4'842'000 + seat * 810'000);
    }
    return reply;
  }
  static Common::HandStrengthInfo MakeHandStrength(JocboType jocbo, const char* cards) {
    Common::HandStrengthInfo info;
    info.set_handstrength_code(int(jocbo));
    for (const CardData& card : Cards(cards)) info.add_handstrength_cards(card.GetServerData());
    return info;
  }
  static Xito::StartGameToC MakeStartGame(int players = 5) {
    Xito::StartGameToC start;
    start.set_boss_seat_index(1);
    start.set_seed_money(50'000);
    start.set_pot_money(50'000 * players);
    for (int seat = 0; seat < players; ++seat) {
      start.add_start_infos()->set_seat_index(seat);
      start.mutable_start_infos(seat)->set_game_money(4'792'000 + seat * 810'000);
    }
    return start;
  }
  static Xito::OpenCardToC MakeOpenCard(const char* cards) {
    Xito::OpenCardToC open;
    for (const CardData& card : Cards(cards)) open.add_cards(card.GetServerData());
    return open;
  }
  static Xito::DealCardToC MakeDealCard(int state, const char* cards) {  // cards: one for each seat
    Xito::DealCardToC deal;
    deal.set_room_state(state);
    int seat = 0;
    for (const CardData& card : Cards(cards)) {
      auto& info = *deal.add_deal_card_infos();
      info.set_seat_index(seat++);
      info.set_card_num(card.GetServerData());
    }
    return deal;
  }
  // offers: numbers of XitoBet, each with its cost in gold. Cost -1: the bet is not possible now.
  static Xito::PrepareBettingToC MakePrepareBetting(int seat, const std::vector<std::pair<int, int64_t>>& offers = {}) {
    Xito::PrepareBettingToC turn;
    turn.set_seat_index(seat);
    turn.set_boss_seat_index(1);
    for (auto [bet, cost] : offers) {
      auto& info = *turn.add_betting_infos();
      info.set_betting_type(bet);
      info.set_betting_money(cost);
    }
    return turn;
  }
  static Xito::BettingResultToC MakeBettingResult(int seat, XitoBet bet, int64_t call, int64_t raise, int64_t pot,
                                                  int64_t goldLeft) {
    Xito::BettingResultToC result;
    result.set_seat_index(seat);
    result.set_betting_type(int(bet));
    result.set_call_money(call);
    result.set_betting_money(raise);
    result.set_pot_money(pot);
    result.set_game_money(goldLeft);
    return result;
  }
  struct SeatResult {
    int seat;
    int64_t moneyChange;
    JocboType jocbo;
    const char* cards;      // the hand in the order on the table
    const char* bestCards;  // the cards of the combination first
    bool isDie = false;     // the player has folded
  };
  static Xito::GameResultToC MakeGameResult(int winner, const std::vector<SeatResult>& results) {
    Xito::GameResultToC result;
    result.set_winner_index(winner);
    result.set_pot_money(4'000'000);
    for (const SeatResult& seatResult : results) {
      auto& info = *result.add_game_result_infos();
      info.set_seat_index(seatResult.seat);
      info.set_is_die(seatResult.isDie);
      info.set_change_money(seatResult.moneyChange);
      info.set_result_money(5'000'000 + seatResult.moneyChange);
      info.set_level(12.5f);
      for (const CardData& card : Cards(seatResult.cards)) info.add_cards(card.GetServerData());
      if (seatResult.jocbo != JocboType::None)
        *info.mutable_handstrength_info() = MakeHandStrength(seatResult.jocbo, seatResult.bestCards);
    }
    return result;
  }
};

}  // namespace plazio
