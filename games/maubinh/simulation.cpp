#include "games/maubinh/simulation.h"

#include <numeric>

#include "core/my_info.h"
#include "games/maubinh/game_manager.h"
#include "table/poker_hands.h"
#include "toolkit/random.h"

namespace plazio {

static MBGameManager& Game() { return *MBGameManager::Instance(); }

void MBSimulation::InitDataTest() {
  listPlayer.clear();
  playerPlaying.clear();
  for (int i = 0; i < 10; ++i) {
    Common::MBRoomPlayerInfo& info = listPlayer.emplace_back();
    const std::string number = std::to_string(i);
    info.set_user_id("UserID" + number);
    info.set_plazio_id("PlazioID" + number);
    info.set_nickname("kaka" + number);
    info.set_level(static_cast<float>(RandomBetween(1, 19)));
    info.set_game_money(RandomBetween(1000, 9999));
    info.set_sex(1);  // a man
  }
}

void MBSimulation::Test_Recv_RoomInfo() {
  playerPlaying.clear();
  Common::RoomInfoReply reply;
  reply.mutable_room_info()->set_totaltime(arrangeMilliseconds);
  reply.mutable_room_info()->set_seed_money(1);
  Shuffle(listPlayer);
  for (int i : {0, 1}) *reply.add_room_player_infos() = SitDown(i);
  Common::UserInfo me;
  me.set_user_id(listPlayer[0].user_id());
  me.set_plazio_id(listPlayer[0].plazio_id());
  MyInfo::Instance().SetUserInfo(me);
  Game().UpdateRoomInfo(reply);
}

void MBSimulation::Test_Recv_AddPlayer(int i) {
  Common::AddRoomPlayerInfoToC added;
  *added.mutable_room_player_info() = SitDown(i);
  Game().AddPlayerToRoom(added);
}

void MBSimulation::Test_Recv_StartGame() { StartGame(MBCardArrangement(GetSetCard(type))); }

void MBSimulation::StartGame(const MBCardArrangement& cards) {
  currentCard = cards;
  Common::StartGameToC start;
  start.mutable_playingplayers()->Add(playerPlaying.begin(), playerPlaying.end());
  start.set_totaltime(arrangeMilliseconds);
  *start.mutable_playercards() = cards;
  Game().StartGame(start);
}

void MBSimulation::Test_Recv_RemainTime() {
  Common::MBRemainTimeNoti notice;
  notice.set_remaintime(arrangeMilliseconds);
  Game().ReMainTimeNoti(notice);
}

void MBSimulation::Test_Recv_SubmitCardNoti() {
  for (const std::string& id : playerPlaying) {
    Common::MBSubmitCardUpdateNoti notice;
    notice.set_plazioid(id);
    Game().SubmitCardUpdateNoti(notice);
  }
}

void MBSimulation::Test_Recv_EndGameNoti() {
  Common::MBCardArrangement cards = currentCard;
  for (auto* hand : {cards.mutable_bottomhand(), cards.mutable_middlehand(), cards.mutable_tophand()}) {
    hand->set_handranking(GetCardRank(CardList(hand->cards().begin(), hand->cards().end())).handRanking);
  }
  Common::MBEndGameNoti end;
  for (const std::string& id : playerPlaying) {
    Common::MBPlayerResult& result = *end.add_playerresult();
    const int won[] = {RandomBetween(-9, 8), RandomBetween(-9, 8), RandomBetween(-9, 8)};
    const int aces = RandomBetween(-9, 8);
    result.set_plazioid(id);
    *result.mutable_cardarrangement() = cards;
    result.set_bottomhand(won[0]);
    result.set_middlehand(won[1]);
    result.set_tophand(won[2]);
    result.set_acehand(aces);
    result.set_changeamount(won[0] + won[1] + won[2] + aces);
    const auto [worst, best] = std::ranges::minmax(won);
    result.set_domination(Common::NORMAL);
    if (worst > 0) result.set_domination(Common::WIN);
    if (best < 0) result.set_domination(Common::LOSE);
    result.set_naturalranking(GetNaturalRanking(currentCard).naturalRanking);
  }
  Game().EndGameNoti(end);
}

void MBSimulation::Test_Recv_Chat(int seat, const std::string& text) { Game().Chatting(seat, text); }

CardList MBSimulation::GetSetCard(Common::MBNaturalRanking type) {
  CardList deck, cards;
  for (int card = 0; card < 52; ++card) deck.push_back(CardFromSuitEnumOrder(card));
  Shuffle(deck);
  constexpr int any = 0;
  const auto draw = [&](int count, int rank, int suit = any) {
    for (; count; --count) {
      const auto card = std::ranges::find_if(deck, [&](const Card& candidate) {
        return (rank == any || candidate.cardRank == rank) && (suit == any || candidate.cardSuit == suit);
      });
      if (card == deck.end()) return;
      cards.push_back(*card);
      deck.erase(card);
    }
  };
  std::vector<int> ranks(13);
  std::iota(ranks.begin(), ranks.end(), 1);
  switch (type) {
    case Common::MB_NONE_RANKING: draw(13, any); break;
    case Common::THREE_STRAIGHTS:
      for (int length : {5, 5, 3}) {
        const int lowestRank = RandomBetween(1, 8);
        for (int i = 0; i < length; ++i) draw(1, lowestRank + i);
      }
      break;
    case Common::THREE_FLUSHES:
      for (int length : {5, 5, 3}) draw(length, any, /*suit=*/RandomBetween(1, 4));
      break;
    case Common::SIX_PAIRS:
      Shuffle(ranks);
      for (int i = 0; i < 6; ++i) draw(2, ranks[i]);
      draw(1, any);
      break;
    case Common::DRAGON_STRAIGHT:
      for (int rank : ranks) draw(1, rank);
      break;
    default: break;
  }
  Shuffle(cards);
  return cards;
}

const Common::MBRoomPlayerInfo& MBSimulation::SitDown(int i) {
  Common::MBRoomPlayerInfo& info = listPlayer.at(static_cast<size_t>(i));
  info.set_seat_index(static_cast<int>(playerPlaying.size()));
  playerPlaying.push_back(info.plazio_id());
  return info;
}

}  // namespace plazio
