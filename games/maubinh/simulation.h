// Simulates the server of a Mau binh table, for developers and tests. Creates the server's messages and passes them to
// the game manager. ./dev scene AGameRunsWithoutAServer shows it.
#pragma once
#include "games/maubinh/rules_naturals.h"

namespace plazio {

class MBSimulation {
 public:
  std::vector<Common::MBRoomPlayerInfo> listPlayer;         // ten players who can join
  std::vector<std::string> playerPlaying;                   // Plazio ids of those at the table
  MBCardArrangement currentCard;                            // the player's own cards, as dealt
  Common::MBNaturalRanking type = Common::MB_NONE_RANKING;  // the natural that the player is dealt

  MBSimulation() { InitDataTest(); }

  void InitDataTest();  // creates the players of listPlayer

  // ---- players
  // Puts two random players at the table. The first one becomes the user who is signed in on this device.
  void Test_Recv_RoomInfo();
  void Test_Recv_AddPlayer(int i);  // `i`: index in listPlayer

  // ---- a game
  void Test_Recv_StartGame();                      // deals random cards with the natural `type`
  void StartGame(const MBCardArrangement& cards);  // deals these cards to the player on this device
  void Test_Recv_RemainTime();                     // the time to arrange begins
  void Test_Recv_SubmitCardNoti();                 // all players have finished arranging
  void Test_Recv_EndGameNoti();                    // all players have the same cards, and win or lose random amounts
  void Test_Recv_Chat(int seat, const std::string& text);

  // Returns thirteen cards of one deck, in any order, that can make this natural.
  static CardList GetSetCard(Common::MBNaturalRanking type);

 private:
  static constexpr int arrangeMilliseconds = 60'000;
  const Common::MBRoomPlayerInfo& SitDown(int i);  // `i`: index in listPlayer
};

}  // namespace plazio
