#pragma once
#include "core/my_info.h"
#include "core/room_options.h"
#include "core/testing.h"
#include "games/maubinh/game_manager.h"
#include "games/maubinh/network.h"
#include "games/maubinh/rules_settlement.h"
#include "games/maubinh/simulation.h"
#include "protocol/card_text.h"
#include "toolkit/indicator.h"

namespace plazio {

// Opens the Mau binh table without a server. The Send… functions act as the server.
struct MauBinhSceneTest : SceneTest {
  static constexpr int betweenHands = 10, arranging = 50;  // values of room_state()
  static constexpr int playing = 1, watching = 2;          // values of player_type()
  static constexpr float level = 4.9f;                     // of each player
  static constexpr int64_t stake = 20'000;

  MauBinhSceneTest() {
    Show("<LocalizingStringManager/>");
    MBGameManager::isInitScene = false;  // the help does not open by itself
    stage.LoadScene(SceneNameTuvo);
    stage.RunFor(0.1s);
    Indicator::Instance()->RemoveAllWaits();  // no server replies
  }
  MBGameManager& Game() { return *MBGameManager::Instance(); }
  MBSeatController& Seat(int seat) { return *MBSeatManager::Instance()->listSeatController.at(seat); }
  int CountCardsOnTable() {
    int count = 0;
    stage.ForEach<MBCardView>([&](MBCardView&) { ++count; });
    return count;
  }
  static std::string PlazioIdOf(int seat) {
    return seat == 0 ? MyInfo::Instance().PlazioID() : "P" + std::to_string(seat);
  }

  static Common::MBRoomPlayerInfo MakePlayer(int seat) {  // seat 0 is the local player's
    constexpr const char* names[] = {"Minh Châu", "Quốc Bảo", "Thu Hà", "Hoàng Nam"};
    Common::MBRoomPlayerInfo info;
    info.set_seat_index(seat);
    info.set_user_id(seat == 0 ? MyInfo::Instance().UserID() : std::to_string(seat));
    info.set_plazio_id(PlazioIdOf(seat));
    info.set_nickname(names[seat]);
    info.set_game_money(1'284'000 / (seat + 1));
    constexpr int man = 1, woman = 2;
    info.set_sex(seat % 2 ? man : woman);
    info.set_level(level);
    info.set_player_type(watching);  // until a hand starts
    return info;
  }
  static Common::RoomInfoReply MakeRoomWithPlayers(int playerCount, int state = betweenHands) {
    Common::RoomInfoReply reply;
    Common::MBRoomInfo& room = *reply.mutable_room_info();
    room.set_channel_type(static_cast<int>(ChannelType::Amateur));
    room.set_channel_no(1);
    room.set_room_no(77);
    room.set_seed_money(stake);
    room.set_room_state(state);
    room.set_totaltime(60'000);  // milliseconds to arrange the cards
    for (int seat = 0; seat < playerCount; ++seat) *reply.add_room_player_infos() = MakePlayer(seat);
    return reply;
  }
  void SendRoomWithPlayers(int playerCount, TuvoRoomType roomType = TuvoRoomType::Normal) {
    Common::RoomInfoReply room = MakeRoomWithPlayers(playerCount);
    room.mutable_room_info()->set_room_type(static_cast<int>(roomType));
    Game().UpdateRoomInfo(room);
  }

  void SendJoin(const Common::MBRoomPlayerInfo& player) {
    Common::AddRoomPlayerInfoToC message;
    *message.mutable_room_player_info() = player;
    Game().AddPlayerToRoom(message);
  }
  // Also announces a later exit (RESERVE) or cancels it (CANCEL).
  void SendExit(int seat, ExitType type) {
    Common::ExitRoomToC message;
    message.set_seat_index(seat);
    message.set_exit_type(static_cast<int>(type));
    MBNetWork::Instance()->ExitRoom(message);
  }

  // The players on the first seats take part. If `ownCards` is empty, the local player only watches.
  void SendHandStart(int playerCount, const std::string& ownCards) {
    MBSimulation server;
    const int firstPlayingSeat = ownCards.empty() ? 1 : 0;
    for (int seat = firstPlayingSeat; seat < playerCount; ++seat) server.playerPlaying.push_back(PlazioIdOf(seat));
    const CardList unknownCards(MBSeatView::cardCount);
    server.StartGame(MBCardArrangement(ownCards.empty() ? unknownCards : ReadCards(ownCards)));
  }
  void SendTimeToArrange() { MBSimulation().Test_Recv_RemainTime(); }  // the players have a minute
  // Starts a hand and waits until the players arrange their cards.
  void StartArranging(int playerCount, const std::string& ownCards) {
    SendHandStart(playerCount, ownCards);
    SendTimeToArrange();
    WaitUntilCardsAreDealt();
  }
  // `cards` has the cards of each seat, from the bottom row to the top. An empty string stands for a player who only
  // watches or left.
  Common::MBEndGameNoti MakeGameResult(const std::vector<std::string>& cards) {
    std::vector<MBCardArrangement> players;
    std::vector<int> seats;
    for (int seat = 0; seat < static_cast<int>(cards.size()); ++seat) {
      if (cards[seat].empty()) continue;
      players.emplace_back(ReadCards(cards[seat]));
      seats.push_back(seat);
    }
    constexpr int64_t goldBeforeHand = 1'000'000;
    Common::MBEndGameNoti end;
    const auto results = Settle(players, Game().Rules());
    for (size_t i = 0; i < results.size(); ++i) {
      Common::MBPlayerResult& result = *end.add_playerresult();
      result = results[i];
      result.set_plazioid(PlazioIdOf(seats[i]));
      result.set_level(level);
      result.set_remainstack(goldBeforeHand + result.changeamount());
    }
    return end;
  }
  void SendGameResult(const std::vector<std::string>& cards) { Game().EndGameNoti(MakeGameResult(cards)); }

  // ---- the steps of a hand
  void WaitUntilCardsAreDealt() {
    RunUntil("the last card of each player", [] { return !HasPlayerWithEmptySlot(MBSeatView::cardCount - 1); });
    stage.RunFor(1.5s);  // the last cards turn over, and the panel for arranging opens
  }
  // The rows are revealed from the bottom to the top, or all together if naturals leave no rows to compare.
  void WaitUntilRowIsRevealed(MBHandPosition row) {
    const int firstSlot = 5 * row;                                              // the lower rows have five slots each
    const auto isRevealed = [=] { return HasPlayerWithEmptySlot(firstSlot); };  // revealed cards leave their slots
    RunUntil("the revealed row", isRevealed, 10s);
    stage.RunFor(1s);  // the cards turn over
  }
  void WaitUntilResultIsShown() {
    const Object& banner = *stage.Find("rounds").Children()[MBEndGameEffect::result];
    RunUntil(
        "the result", [&] { return banner.IsActive(); }, 15s);
    stage.RunFor(1.5s);  // its texts and effects appear
  }
  void WaitUntilResultIsOver() {
    RunUntil(
        "a table without cards", [this] { return !stage.SceneRoot().GetInTree<MBCardView>(); }, 20s);
    stage.RunFor(0.3s);  // messages that came during the result take effect
  }

 private:
  static bool HasPlayerWithEmptySlot(int slot) {
    return std::ranges::any_of(MBSeatManager::Instance()->listSeatController,
                               [=](auto& seat) { return seat->IsPlaying() && !seat->view->GetCard(slot); });
  }
};

}  // namespace plazio
