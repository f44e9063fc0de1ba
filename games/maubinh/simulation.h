#pragma once
#include "games/maubinh/rules_naturals.h"

namespace plazio {

// Simulates the server of a Mau binh table, for developers and tests. Passes the server's messages to the game manager.
// ./dev scene AHandCanBePlayedWithoutAServer shows an example.
class MBSimulation {
 public:
  std::vector<Common::MBRoomPlayerInfo> listPlayer;         // ten players who can join
  std::vector<std::string> playerPlaying;                   // Plazio ids of the players at the table
  MBCardArrangement currentCard;                            // dealt to the local player
  Common::MBNaturalRanking type = Common::MB_NONE_RANKING;  // the natural to deal

  MBSimulation() { InitDataTest(); }

  void InitDataTest();  // fills listPlayer; nobody is at the table yet

  // ---- players
  // Shuffles listPlayer and puts its first two players at the table. The first becomes the local player.
  void Test_Recv_RoomInfo();
  void Test_Recv_AddPlayer(int i);  // `i` is an index in listPlayer, from 2 on

  // ---- a hand
  void Test_Recv_StartGame();                      // deals random cards with the natural `type`
  void StartGame(const MBCardArrangement& cards);  // deals these cards to the local player
  void Test_Recv_RemainTime();                     // a minute is left
  void Test_Recv_SubmitCardNoti();                 // all players submit their cards
  void Test_Recv_EndGameNoti();                    // all players have the same cards and random results
  void Test_Recv_Chat(int seat, const std::string& text);

  // Returns thirteen cards of one deck, in any order, that can make this natural.
  static CardList GetSetCard(Common::MBNaturalRanking type);

 private:
  static constexpr int arrangeMilliseconds = 60'000;
  const Common::MBRoomPlayerInfo& SitDown(int i);  // assigns the next seat; the caller sends the message
};

}  // namespace plazio
