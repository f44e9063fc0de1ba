// Tests of the Tien len table for two players without a server: the tests run the procedures with the messages.
#include "core/money.h"
#include "games/tienlen/scene_testing.h"
#include "games/tienlen/vs/procedures.h"

namespace plazio {
namespace {

struct TienlenVSSceneTest : TienlenSceneTest {  // the opponent sits on seat 1
  TienlenVSSceneTest() : TienlenSceneTest(SceneNameTienlenVS) {}
  const std::string& PaymentText(const char* label) {
    return stage.SceneRoot().FindDescendant("moneyParent")->FindDescendant(label)->Get<Label>()->text;
  }
  void DealHandInNewRoom(const char* ownCards) {
    Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0, 2)), 0.2s);
    Run(Table().Proc_SetGameStart(MakeStartGame(ownCards)), 5s);
  }
};

TEST_F(TienlenVSSceneTest, AHandRunsFromThePickToTheFirstPlay) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0, 2)), 0.2s);
  EXPECT_EQ(Seat(2).clientIndex, 0);
  EXPECT_EQ(Seat(1).clientIndex, 1);
  EXPECT_TRUE(Table().Players().IsFull());
  Tienlen::SelectTurnCardToC pick = MakeLeaderPick();
  while (pick.suncardinfos_size() > 6) pick.mutable_suncardinfos()->RemoveLast();
  pick.clear_seat_indexes();
  for (int seat : {1, 2}) pick.add_seat_indexes(seat);
  Run(Table().Proc_StartSelectTurnCard(pick), 2s);
  const Object& words = *stage.Find("mascotList").FindDescendant("words");
  EXPECT_TRUE(words.IsActive()) << "the player is not told what the cards are for";
  SaveScreenshot("vs-pick-begins");
  Tienlen::SelectTurnCardResultToC first;
  first.set_boss_seat_index(2);
  for (int seat : {1, 2}) {
    Tienlen::SelectCardToC picked;
    picked.mutable_selectinfo()->set_select_seat_index(seat);
    picked.mutable_selectinfo()->set_card_index(seat);
    picked.mutable_selectinfo()->set_card(Cards(seat == 1 ? "9h" : "2s")[0].GetServerData());
    Run(Table().Proc_SelectTurnCard(picked), 0.7s);
    *first.add_selectsuncardinfos() = picked.selectinfo();
  }
  EXPECT_FALSE(words.IsActive());
  SaveScreenshot("vs-pick");
  Run(Table().Proc_ResultSelectTurnCard(first), 5s);
  Run(Table().Proc_SetGameStart(MakeStartGame("2h 3s 4d 5h 6c 8c 9d 10h Js Jh Qd Kc As")), 1.2s);
  SaveScreenshot("vs-deal");
  stage.Advance(5s);
  EXPECT_EQ(Seat(2).CardList().size(), 13u);
  EXPECT_EQ(Seat(1).CardList().size(), 13u);
  Run(Table().Proc_StartTurn(MakeNoticeTurn(2)), 0.3s);
  TapOwnCards("3s");
  SaveScreenshot("vs-turn");
  finger.Tap(*stage.SceneRoot().FindDescendant("throw"));
  EXPECT_TRUE(TakeSentMessageNames().ends_with("ThrowCardToS"));
  auto bomb = MakeTurnResult(1, "4s 4c 4d 4h");
  bomb.mutable_bomb_info()->set_bomb_sate(int(BombState::Set));
  bomb.mutable_bomb_info()->set_throw_seat_index(1);
  bomb.mutable_bomb_info()->set_bomb_seat_index(2);
  bomb.mutable_bomb_info()->set_multi(2);
  bomb.set_mission_completer(1);
  Run(Table().Proc_ResultTurn(bomb), 1s);
  SaveScreenshot("vs-bomb");
}

TEST_F(TienlenVSSceneTest, ABombAfterAReconnectShowsTheBeatenCards) {
  auto room = MakeRoomInfo(0, 2, Tienlen::ROOM_STATE_THROW_CARD);
  room.mutable_room_info()->add_bottom_cards(Cards("2h")[0].GetServerData());
  Run(Table().Proc_SetRoomInfo(room), 0.2s);
  auto bomb = MakeTurnResult(1, "4s 4c 4d 4h");
  *bomb.mutable_add_bomb_cards() = room.room_info().bottom_cards();
  Run(Table().Proc_ResultTurn(bomb), 2s);
  int beatenCards = 0;
  stage.ForEach<SmallCard>([&](SmallCard& card) { beatenCards += card.isUsed; });
  EXPECT_EQ(beatenCards, 1);
}

TEST_F(TienlenVSSceneTest, TheMissionFliesFromHolderToHolder) {
  Run(Table().Proc_SetRoomInfo(MakeRoomInfo(0, 2)), 0.2s);
  auto start = MakeStartGame("3s 4d 5h");
  start.mutable_mission_info()->set_mission_type(ParseToInt(MissionType::OneCard));
  start.mutable_mission_info()->set_multiple(2);
  Run(Table().Proc_SetGameStart(start), 9s);
  int flights = 0;
  for (int seat : {1, 2, 2}) {
    auto play = MakeTurnResult(seat, "9s");
    play.set_mission_completer(seat);
    Run(Table().Proc_ResultTurn(play), 0.7s);
    flights += stage.SceneRoot().FindDescendant("missionRider")->GetInTree<Animator>(false) != nullptr;
    SaveScreenshot("vs-mission-" + std::to_string(flights));
    stage.Advance(2s);
  }
  EXPECT_EQ(flights, 2) << "the mission flies to the player who already has it";
}

TEST_F(TienlenVSSceneTest, AReconnectLeavesNothingOfInterruptedAnimations) {
  auto deal = MakeStartGame("3s 3h 3c 3d 9h");
  deal.mutable_mission_info()->set_mission_type(ParseToInt(MissionType::Straight5));
  auto bomb = MakeTurnResult(1, "4s 4c 4d 4h");
  bomb.add_add_bomb_cards(1);
  bomb.set_mission_completer(1);
  bomb.mutable_bomb_info()->set_bomb_sate(int(BombState::Set));
  bomb.mutable_bomb_info()->set_throw_seat_index(1);
  bomb.mutable_bomb_info()->set_bomb_seat_index(2);
  bomb.mutable_bomb_info()->set_multi(2);
  auto explosion = MakeTurnResult(2, "3s");
  *explosion.mutable_bomb_info() = bomb.bomb_info();
  explosion.mutable_bomb_info()->set_bomb_sate(int(BombState::Fire));
  auto result = MakeGameResult({{1, 1, 90'000, ""}, {2, 2, -90'000, "3c 3d"}});
  result.set_boss_seat_index(1);
  const std::vector<std::function<Routine()>> procedures{
      [&] { return Table().Proc_SetGameStart(deal); }, [&] { return Table().Proc_ResultTurn(MakeTurnResult(2, "9h")); },
      [&] { return Table().Proc_ResultTurn(bomb); }, [&] { return Table().Proc_ResultTurn(explosion); },
      [&] { return Table().Proc_ShowGameResult(result); }};
  auto roomAfterReconnect = MakeRoomInfo(0, 2, Tienlen::ROOM_STATE_THROW_CARD);
  roomAfterReconnect.mutable_room_info()->mutable_mission_info()->set_mission_type(ParseToInt(MissionType::Straight5));
  roomAfterReconnect.mutable_room_info()->set_mission_seat_index(1);
  ExpectCleanReconnectAtAnyTime(procedures, roomAfterReconnect, 35s);
}

TEST_F(TienlenVSSceneTest, PenaltiesMultiplyWhatTheLoserPays) {
  struct Case {
    const char *name, *cardsLeft;                        // in the loser's hand
    std::vector<std::pair<const char*, int>> penalties;  // cards and multiplier
    int multiple, reactionStrength;                      // expected
    int64_t maxPayment = INT64_MAX;                      // the winner's gold before the hand; the loser never pays more
  };
  const Case cases[] = {
      {"cards left", "5d 9c Qh", {}, 3, 2},
      {"more than the winner had", "5d 9c Qh", {}, 3, 2, 12'345},
      {"a two is left", "5d 2c", {{"2c", 3}}, 6, 2},
      {"the three of spades is left", "3s 9c Qh Kd", {{"3s", 2}}, 8, 2},
      {"no card was played",
       "3s 4d 5h 6c 7c 8c 9d 10h Js Qd Kc As 2h",
       {{"3s 4d 5h 6c 7c 8c 9d 10h Js Qd Kc As 2h", 2}},
       26,
       3},
      {"no card was played, with twos, a bomb and the three of spades",
       "3s 4d 5h 6s 6c 6d 6h 9d 10h Js Qd 2c 2h",
       {{"3s 4d 5h 6s 6c 6d 6h 9d 10h Js Qd 2c 2h", 2}, {"6s 6c 6d 6h", 5}, {"2c 2h", 4}, {"3s", 2}},
       1040,
       4},
      {"several penalties", "2c 2h", {{"2c", 8}, {"2h", 10}}, 160, 4},
      {"a whole hand with a total multiplier that exceeds an int",
       "3s 4d 5h 6c 7c 8c 9d 10h Js Qd Kc As 2h",
       {{"3s 4d 5h 6c 7c 8c 9d 10h Js Qd Kc As 2h", 2'000'000'000}},
       2'147'483'647,
       4},
      {"two penalties with a total multiplier that exceeds an int",
       "2c 2h",
       {{"2c", 2'000'000'000}, {"2h", 2'000'000'000}},
       2'147'483'647,
       4},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    const int64_t money = std::min(int64_t(10'000) * each.multiple, each.maxPayment);
    DealHandInNewRoom("Ac");
    auto result = MakeGameResult({{2, 1, money, ""}, {1, 2, -money, each.cardsLeft}});
    for (auto [cards, score] : each.penalties) {
      auto& penalty = *result.mutable_game_result_infos(1)->add_penalty_list();
      penalty.set_penalty_score(score);
      penalty.set_handstrength(std::string_view(cards) == "3s" ? 3 : 0);
      for (const CardData& card : Cards(cards)) penalty.add_cards(card.GetServerData());
    }
    result.set_boss_seat_index(2);
    Table().AddProc(Table().Proc_ShowGameResult(result));
    std::string multiple, loss, reason;
    bool hasMultiplierFlown = false;
    // Until the player gets the gold, but at most 30 seconds.
    for (int frame = 0; frame < 60 * 30 && Table().Players().User().player.gameMoney == 1'000'000; ++frame) {
      stage.Step();
      if (!IsVisible("moneyParent")) continue;
      multiple = PaymentText("lbMultiple");
      loss = PaymentText("lbLoserMoney");
      reason = PaymentText("reason");
      stage.ForEach<TienlenVSResultMultiple>([&](auto&) { hasMultiplierFlown = true; });
      if (frame == 60 * 7) SaveScreenshot(std::string("vs-end-") + std::to_string(each.multiple));
    }
    SaveScreenshot(std::string("vs-strength-") + std::to_string(each.reactionStrength));
    EXPECT_EQ(multiple, std::to_string(each.multiple));
    EXPECT_EQ(loss, ToCommaString(-money));
    EXPECT_EQ(reason, each.maxPayment == INT64_MAX ? "" : Translate("@Table_WinnerHadNoMore"));
    EXPECT_TRUE(hasMultiplierFlown) << "no penalty flew to the payment";
    EXPECT_EQ(TienlenVSPenaltyManager::MascotReactionStrength(each.multiple), each.reactionStrength);
    stage.Advance(8s);
    EXPECT_FALSE(IsVisible("moneyParent"));
    EXPECT_TRUE(Seat(2).CardList().empty());
  }
}

TEST_F(TienlenVSSceneTest, TheLosersPaymentShowsOnTheirOwnSide) {
  // The player loses and is on the left. The winner's mascot is on the right.
  DealHandInNewRoom("5d 9c Qh");
  auto result = MakeGameResult({{1, 1, 30'000, ""}, {2, 2, -30'000, "5d 9c Qh"}});
  result.set_boss_seat_index(1);
  Run(Table().Proc_ShowGameResult(result), 3s);
  SaveScreenshot("vs-lost");
  EXPECT_EQ(Seat(2).object.FindDescendant("countBadge")->GetInTree<Label>(false)->text, "3")
      << "the player's cards are not counted";
  for (const char* part : {"moneyParent", "ownProfile"}) {
    EXPECT_LT(stage.SceneRoot().FindDescendant(part)->WorldPosition().x, 0) << part;
  }
}

TEST_F(TienlenVSSceneTest, ADrawCostsNobodyAnything) {
  DealHandInNewRoom("3s 3h");
  auto result = MakeGameResult({{2, 1, 0, "3s 3h"}, {1, 1, 0, "3c 3d"}});
  result.set_boss_seat_index(1);
  Run(Table().Proc_ShowGameResult(result), 3s);
  EXPECT_TRUE(IsVisible("drawGameEffect"));
  stage.Advance(8s);
  EXPECT_FALSE(IsVisible("moneyParent"));
  EXPECT_TRUE(TakeSentMessageNames().ends_with("AIOReadyGameToS"));
}

TEST_F(TienlenVSSceneTest, AReactionEndsWithItsClipOrWhenItIsHidden) {
  auto shown = [this] {
    int count = 0;
    stage.ForEach<MascotAnimation>([&](MascotAnimation& mascot) { count += mascot.IsPlaying(); });
    return count;
  };
  MascotManager::AllHide();
  const Seconds length = MascotManager::Play(MascotType::MissionStart);
  EXPECT_EQ(length, Animator::ClipDuration("MascotOffer"));
  stage.Advance(length / 2);
  MascotManager::Play(MascotType::MissionStart);  // starts again
  stage.Advance(length * 0.7);
  EXPECT_EQ(shown(), 1);
  stage.Advance(length * 0.5);
  EXPECT_EQ(shown(), 0);
  MascotManager::PlayBesideSeat(MascotType::ResultStartWin, 1);
  stage.Advance(20s);
  EXPECT_EQ(shown(), 1) << "the reaction ended before it was hidden";
  MascotManager::Hide(MascotType::ResultStartWin);
  EXPECT_EQ(shown(), 0);
}

}  // namespace
}  // namespace plazio
