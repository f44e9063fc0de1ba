#include "games/maubinh/simulation.h"

#include "games/maubinh/scene_testing.h"

namespace plazio {
namespace {

TEST_SCENE(AHandCanBePlayedWithoutAServer) {
  Show("<LocalizingStringManager/>");
  MBGameManager::isInitScene = false;  // the help does not open by itself
  stage.LoadScene(SceneNameTuvo);
  stage.RunFor(0.1s);
  Indicator::Instance()->RemoveAllWaits();  // no server will reply
  MBSimulation server;
  server.Test_Recv_RoomInfo();
  server.Test_Recv_AddPlayer(2);  // after the players 0 and 1, who are already at the table
  server.Test_Recv_Chat(1, "Chào cả nhà!");
  stage.RunFor(0.1s);
  EXPECT_EQ(MBSeatManager::Instance()->PlayerCount(), 3);
  EXPECT_TRUE(ChatManagerCanvasUI::Instance()->BubbleChat->object.GetInTree<ChatBubbleView>(/*includeInactive=*/false));
  server.Test_Recv_StartGame();
  server.Test_Recv_RemainTime();
  stage.RunFor(3s);  // the cards are dealt, and the panel opens
  EXPECT_TRUE(MBArrangeCardController::Instance()->IsArrangging());
  server.Test_Recv_SubmitCardNoti();
  server.Test_Recv_EndGameNoti();
  stage.RunFor(4s);  // the first cards are revealed
  EXPECT_FALSE(MBArrangeCardController::Instance()->IsArrangging());
}

TEST(MBSimulationTest, DealtCardsMakeTheRequestedNatural) {
  for (int type = Common::MB_NONE_RANKING; type <= Common::DRAGON_STRAIGHT; ++type) {
    for (int deal = 0; deal < 20; ++deal) {
      CardList cards = MBSimulation::GetSetCard(Common::MBNaturalRanking(type));
      std::set<std::string> names;
      for (const Card& card : cards) names.insert(card.GetName());
      EXPECT_EQ(names.size(), 13) << "a card is missing or occurs twice, natural " << type;
      EXPECT_GE(GetNaturalRanking(cards).naturalRanking, type);  // by chance, the cards can make a higher natural
    }
  }
}

}  // namespace
}  // namespace plazio
