// For tests: a Xi to table without a server. Tests run its procedures with messages of their own.
#pragma once
#include "games/xito/procedures.h"
#include "games/xito/rules_bets.h"
#include "table/cards_from_text.h"
#include "table/testing.h"

namespace plazio {

struct XitoTestRoom {
  int type = fiveCardRoom;  // a XitoRoomType
  int playerCount = 5;
  int state = Common::ROOM_STATE_WAITING;
};

struct XitoSceneTest : TableSceneTest<XitoProcedureManager> {
  using enum XitoBet;
  using BetCosts = std::vector<std::pair<XitoBet, int64_t>>;  // in gold; -1 if the bet is not possible now

  // All seats here are the server's seat indexes, not positions on the screen.
  static constexpr int ownSeat = 2;
  static constexpr int bossSeat = 1;  // the boss in the messages below, who is not the local player
  static constexpr int64_t stake = 50'000;
  static constexpr int64_t goldBeforeResult = 5'000'000;  // each player's gold, in MakeGameResult

  XitoSceneTest() : TableSceneTest(SceneNameXito) {}
  static int64_t GoldBeforeHand(int seat) { return 4'842'000 + seat * 810'000; }

  // ---- what the screen shows
  std::string LabelText(const char* label) { return stage.SceneRoot().FindDescendant(label)->Get<Label>()->text; }
  std::string StatusText() { return LabelText("words"); }    // says what the table waits for
  std::string CardCountText() { return LabelText("turn"); }  // such as "2nd" if each player has two cards
  std::string LabelTextAtSeat(int seat, const char* label) {
    return Seat(seat).object.FindDescendant(label)->Get<Label>()->text;
  }
  std::vector<XitoBettingButton*> VisibleBetButtons() {
    std::vector<XitoBettingButton*> found;
    stage.ForEach<XitoBettingButton>([&](XitoBettingButton& button) {
      if (button.object.IsActive()) found.push_back(&button);
    });
    return found;
  }

  // ---- messages from the server, each with the time that its animation takes
  void ReceiveRoomInfo(const Xito::RoomInfoReply& room) { QueueAndAdvance(Table().Proc_SetRoomInfo(room), 0.3s); }
  void DealFirstCards(int playerCount = 5) {
    QueueAndAdvance(Table().Proc_SetGameStart(MakeStartGame(playerCount)), 2s);
  }
  // Opens the popup in which the local player selects from these cards.
  void StartCardSelection(const char* cards) {
    QueueAndAdvance(Table().Proc_StartOpenCard(MakeSelectionStart(cards)), 0.5s);
  }
  void StartTurn(int seat, const BetCosts& offers) {
    QueueAndAdvance(Table().Proc_BettingStart(MakePrepareBetting(seat, offers)), 0.3s);
  }
  void IgnoreEarlierMessages() { TakeSentMessageNames(); }

  // ---- contents of messages
  static int ToServerNumber(const std::string& card) { return Cards(card)[0].GetServerData(); }
  static Xito::RoomInfoReply MakeRoomInfo(const XitoTestRoom& options) {
    static const char* const names[] = {"Hoàng Nam", "Thu Hà", "Minh Châu", "Đức Huy", "Quốc Bảo"};
    Xito::RoomInfoReply reply;
    auto& room = *reply.mutable_room_info();
    room.set_channel_type(static_cast<int>(ChannelType::Pro));
    room.set_room_type(options.type);
    room.set_room_no(41);
    room.set_max_player_count(5);
    room.set_room_state(options.state);
    room.set_seed_money(stake);
    room.set_boss_seat_index(bossSeat);
    room.set_current_betting_index(-1);
    reply.set_max_opencard_timer_count(10);  // seconds; players see 2 s less
    reply.set_max_betting_timer_count(15);   // seconds; players see 3 s less
    for (int seat = 0; seat < options.playerCount; ++seat) {
      FillPlayerInfo(*reply.add_room_player_infos(), seat, names[seat], GoldBeforeHand(seat));
    }
    return reply;
  }
  static void AddHandCards(Common::RoomPlayerInfo& player, const char* cards) {
    for (const CardData& card : Cards(cards)) player.add_hand_cards(card.GetServerData());
  }
  static Common::HandStrengthInfo MakeHandStrength(JocboType jocbo, const char* cards) {
    Common::HandStrengthInfo info;
    info.set_handstrength_code(int(jocbo));
    for (const CardData& card : Cards(cards)) info.add_handstrength_cards(card.GetServerData());
    return info;
  }
  static Xito::StartGameToC MakeStartGame(int playerCount = 5) {
    Xito::StartGameToC start;
    start.set_boss_seat_index(bossSeat);
    start.set_seed_money(stake);
    start.set_pot_money(stake * playerCount);
    for (int seat = 0; seat < playerCount; ++seat) {
      start.add_start_infos()->set_seat_index(seat);
      start.mutable_start_infos(seat)->set_game_money(GoldBeforeHand(seat) - stake);
    }
    return start;
  }
  static Xito::OpenCardToC MakeSelectionStart(const char* cards) {
    Xito::OpenCardToC open;
    for (const CardData& card : Cards(cards)) open.add_cards(card.GetServerData());
    return open;
  }
  // Says that the player on this seat selected a card, but not which one.
  static Xito::SelectCardToC MakeSelectionNotice(int seat) {
    Xito::SelectCardToC selection;
    selection.set_seat_index(seat);
    return selection;
  }
  static Xito::RegisterDiscardCardToC MakeDiscardReply(const char* card) {
    Xito::RegisterDiscardCardToC reply;
    reply.set_current_register_card_number(ToServerNumber(card));
    return reply;
  }
  // The result of the selection, but only for the local player. `discarded` is empty in rooms without a discard.
  static Xito::OpenCardResultToC MakeOwnOpenCardResult(const std::string& shown, const std::string& discarded) {
    Xito::OpenCardResultToC result;
    auto& own = *result.add_open_card_infos();
    own.set_seat_index(ownSeat);
    own.set_card_num(ToServerNumber(shown));
    if (!discarded.empty()) result.set_discarded_card(ToServerNumber(discarded));
    return result;
  }
  static Xito::DealCardToC MakeDealCard(int state, const char* cardPerSeat) {
    Xito::DealCardToC deal;
    deal.set_room_state(state);
    int seat = 0;
    for (const CardData& card : Cards(cardPerSeat)) {
      auto& info = *deal.add_deal_card_infos();
      info.set_seat_index(seat++);
      info.set_card_num(card.GetServerData());
    }
    return deal;
  }
  static Xito::PrepareBettingToC MakePrepareBetting(int seat, const BetCosts& offers = {}) {
    Xito::PrepareBettingToC turn;
    turn.set_seat_index(seat);
    turn.set_boss_seat_index(bossSeat);
    for (auto [bet, cost] : offers) {
      auto& info = *turn.add_betting_infos();
      info.set_betting_type(int(bet));
      info.set_betting_money(cost);
    }
    return turn;
  }
  struct PlacedBet {
    int seat = 0;
    XitoBet bet = Die;
    int64_t call = 0, raise = 0;    // paid for this bet
    int64_t pot = 0, goldLeft = 0;  // after the bet
  };
  static Xito::BettingResultToC MakeBettingResult(const PlacedBet& placed) {
    Xito::BettingResultToC result;
    result.set_seat_index(placed.seat);
    result.set_betting_type(int(placed.bet));
    result.set_call_money(placed.call);
    result.set_betting_money(placed.raise);
    result.set_pot_money(placed.pot);
    result.set_game_money(placed.goldLeft);
    return result;
  }
  struct SeatResult {
    int seat = 0;
    int64_t moneyChange = 0;
    JocboType jocbo = JocboType::None;
    const char* cards = "";      // all cards of the player, in the order on the table
    const char* bestCards = "";  // the cards of the combination first
    bool hasFolded = false;
  };
  static Xito::GameResultToC MakeGameResult(int winner, const std::vector<SeatResult>& results) {
    Xito::GameResultToC result;
    result.set_winner_index(winner);
    result.set_pot_money(4'000'000);
    for (const SeatResult& seatResult : results) {
      auto& info = *result.add_game_result_infos();
      info.set_seat_index(seatResult.seat);
      info.set_is_die(seatResult.hasFolded);
      info.set_change_money(seatResult.moneyChange);
      info.set_result_money(goldBeforeResult + seatResult.moneyChange);
      info.set_level(12.5f);
      for (const CardData& card : Cards(seatResult.cards)) info.add_cards(card.GetServerData());
      if (seatResult.jocbo != JocboType::None)
        *info.mutable_handstrength_info() = MakeHandStrength(seatResult.jocbo, seatResult.bestCards);
    }
    return result;
  }
};

}  // namespace plazio
