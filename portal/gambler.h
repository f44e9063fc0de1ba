// For tests: a player of Tien len who goes by nothing but what the portal tells him, and plays like a bot.
#pragma once
#include "games/tienlen/rules_bot.h"
#include "portal/testing.h"
#include "protocol/RoomCommonProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"

namespace plazio {

inline Common::JoinRoomInfo Wish(int64_t stake, int type, int size = 4, const std::string& password = "") {
  Common::JoinRoomInfo wish;
  wish.set_seed_money(stake);
  wish.set_room_type(type);
  wish.set_max_user(size);
  wish.set_password(password);
  return wish;
}

class Gambler : public Player {
 public:
  Gambler(PortalTest& test, int64_t account, const std::string& run) : Player(test, run), account(account) {
    user->onCreateRoomListeners.Add([this](auto&, bool ok, const std::string& room, const Payload& payload) {
      Seated<Common::CreateRoomResult>(ok, room, payload);
    });
    user->onJoinRoomListeners.Add([this](auto&, bool ok, const std::string& room, const Payload& payload) {
      Seated<Common::JoinRoomResult>(ok, room, payload);
    });
    user->AddListener<Tienlen::RoomInfoReply>([this](auto&, Tienlen::RoomInfoReply info) {
      for (auto& player : info.room_player_infos()) {
        if (player.user_id() != std::to_string(this->account)) continue;
        seat = player.seat_index();
        hand = CardData::ConvertCardList(player.hand_cards());
      }
      table = CardData::ConvertCardList(info.room_info().bottom_cards());
      turn = info.room_info().current_turn_index();
    });
    user->AddListener<Tienlen::StartGameToC>([this](auto&, Tienlen::StartGameToC start) {
      table.clear();
      for (auto& info : start.start_infos()) {
        if (info.seat_index() == seat) hand = CardData::ConvertCardList(info.cards());
      }
    });
    user->AddListener<Tienlen::NoticeTurnToC>([this](auto&, Tienlen::NoticeTurnToC notice) {
      turn = notice.turn_seat_index();
      if (turn != seat || isIdle) return;
      Tienlen::ThrowCardToS thrown;
      for (auto& card : ChoosePlay(hand, table)) thrown.add_throw_cards(card.GetServerData());
      user->Send(thrown);
    });
    user->AddListener<Tienlen::TurnResultToC>([this](auto&, Tienlen::TurnResultToC result) {
      turn = -1;
      const auto cards = CardData::ConvertCardList(result.throw_cards());
      if (!cards.empty()) table = cards;
      if (result.isroundend()) table.clear();
      if (result.turn_seat_index() == seat) {
        for (auto& card : cards) std::erase(hand, card);
      }
    });
    user->AddListener<Tienlen::GameResultToC>([this](auto&, Tienlen::GameResultToC result) {
      hand.clear();
      table.clear();
      results.push_back(result);
    });
    user->AddListener<Common::ExitRoomToC>(
        [this](auto&, Common::ExitRoomToC exit) { exits.push_back(exit.exit_type() * 10 + exit.seat_index()); });
    SignIn(account);
  }
  Common::EnterChannelToC Enter(const std::string& channel = "TIENLEN:FREE-1") {
    Common::EnterChannelToS request;
    request.set_channel_id(channel);
    return Ask<Common::EnterChannelToC>(request);
  }
  std::string Create(const Common::JoinRoomInfo& wish) {
    user->CreateRoom(Payload().Add(wish));
    return Next();
  }
  std::string Join(const std::string& id, const std::string& password = "") {
    user->JoinRoom(id, Payload().Add(Wish(0, 0, 0, password)));
    return Next();
  }
  void OpenTable() {
    Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());
    user->Send(Aiocommon::AIOReadyGameToS());
  }
  void Throw(std::initializer_list<int> cards) {
    Tienlen::ThrowCardToS thrown;
    thrown.mutable_throw_cards()->Add(cards.begin(), cards.end());
    user->Send(thrown);
  }
  int64_t account;
  int seat = -1, turn = -1;
  bool isIdle = false;
  std::vector<CardData> hand, table;
  std::vector<Tienlen::GameResultToC> results;
  std::vector<int> exits;

 private:
  template <class R> void Seated(bool ok, const std::string& room, const Payload& payload) {
    events.push_back((ok ? "sits " + room : "stands") + ' ' + MemberName(payload.Read<R>().value_or(R()).ret_code()));
  }
};

struct TableTest : PortalTest {
  int64_t minh = portal.MakeAccount("Minh"), lan = portal.MakeAccount("Lan");
  // Time passes in steps of a tenth of a second. The sockets get a moment of real time for each, or answers would seem
  // to take minutes.
  bool Play(const std::function<bool()>& holds, double most = 2000) {
    for (double time = 0; time < most && !holds(); time += 0.1) {
      const auto arrived = std::chrono::steady_clock::now() + std::chrono::microseconds(300);
      while (std::chrono::steady_clock::now() < arrived) Frame();
      Advance(0.1);
    }
    return holds();
  }
};

}  // namespace plazio
