// The Mau binh table without a server, for developers and tests: what one would tell is made up here and handed to the
// game manager. ./dev scene AGameWithoutAServer shows it.
#pragma once
#include "games/maubinh/rules_naturals.h"

namespace plazio {

class MBSimulation {
 public:
  std::vector<Common::MBRoomPlayerInfo> listPlayer;         // ten who might sit down
  std::vector<std::string> playerPlaying;                   // the portal ids of those who do
  MBCardArrangement currentCard;                            // the player's own, as they were dealt
  Common::MBNaturalRanking type = Common::MB_NONE_RANKING;  // which cards he gets

  MBSimulation() { InitDataTest(); }

  void InitDataTest();

  // ---- who is there
  void Test_Recv_RoomInfo();  // two of them, and the first is the player himself
  void Test_Recv_AddPlayer(int i);

  // ---- a game
  void Test_Recv_StartGame();
  void StartGame(const MBCardArrangement& cards);
  void Test_Recv_RemainTime();
  void Test_Recv_SubmitCardNoti();
  void Test_Recv_EndGameNoti();  // all have the same cards, and luck decides
  void Test_Recv_Chat(int seat, const std::string& text);

  // Thirteen cards of one deck that can be laid out as this natural, anyhow.
  static CardList GetSetCard(Common::MBNaturalRanking type);

 private:
  static constexpr int arrangeMilliseconds = 60'000;  // milliseconds
  const Common::MBRoomPlayerInfo& SitDown(int i);
};

}  // namespace plazio
