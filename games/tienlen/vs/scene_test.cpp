// Tests of the two-player Tien len table without a server. They run its procedures with messages of their own.
#include "core/money.h"
#include "games/tienlen/scene_testing.h"
#include "games/tienlen/vs/procedures.h"

namespace plazio {
namespace {

struct TienlenVSSceneTest : TienlenSceneTest {
  static constexpr int opponent = 1;  // seat index

  TienlenVSSceneTest() : TienlenSceneTest(SceneNameTienlenVS) {}
  // Returns the text of a label in the loser's payment.
  const std::string& PaymentText(const char* label) {
    return stage.SceneRoot().FindDescendant("moneyParent")->FindDescendant(label)->Get<Label>()->text;
  }
  struct ShownPayment {
    std::string multiple, loss, reason;  // the last visible texts; `reason` says why the loser pays less
    bool hasMultiplierFlown = false;     // from the loser's cards to the payment
  };
  // Reads the loser's payment in each frame until the local player, who has won, gets the gold.
  ShownPayment WatchPayment(const std::string& screenshot) {
    ShownPayment payment;
    constexpr int framesPerSecond = 60, maxSeconds = 30, screenshotSecond = 7;
    const auto hasGold = [this] { return Seat(ownSeat).player.gameMoney != goldAtStart; };
    for (int frame = 0; frame < maxSeconds * framesPerSecond && !hasGold(); ++frame) {
      stage.Step();
      if (!IsVisible("moneyParent")) continue;
      payment.multiple = PaymentText("lbMultiple");
      payment.loss = PaymentText("lbLoserMoney");
      payment.reason = PaymentText("reason");
      stage.ForEach<TienlenVSResultMultiple>([&](auto&) { payment.hasMultiplierFlown = true; });
      if (frame == screenshotSecond * framesPerSecond) SaveScreenshotIfRequested(screenshot);
    }
    EXPECT_TRUE(hasGold()) << "the winner did not get the gold";
    return payment;
  }
};

TEST_F(TienlenVSSceneTest, TheTableHasTwoSeats) {
  EnterRoom({.playerCount = 2});
  EXPECT_EQ(Seat(ownSeat).clientIndex, 0);
  EXPECT_EQ(Seat(opponent).clientIndex, 1);
  EXPECT_TRUE(Table().Players().IsFull());
}

TEST_F(TienlenVSSceneTest, AHandRunsFromThePickToTheFirstPlay) {
  EnterRoom({.playerCount = 2});
  RunToEnd(Table().Proc_StartSelectTurnCard(MakeLeaderPick(/*cardCount=*/6, {opponent, ownSeat})));
  const Object& words = *stage.Find("mascotList").FindDescendant("words");
  EXPECT_TRUE(words.IsActive()) << "the player is not told what the cards are for";
  SaveScreenshotIfRequested("vs-pick-begins");
  Tienlen::SelectTurnCardResultToC pickResult;
  pickResult.set_boss_seat_index(ownSeat);
  for (const auto& picked :
       {MakePickedCard(opponent, /*cardIndex=*/1, "9h"), MakePickedCard(ownSeat, /*cardIndex=*/2, "2s")}) {
    QueueAndAdvance(Table().Proc_SelectTurnCard(picked), 0.7s);
    *pickResult.add_selectsuncardinfos() = picked.selectinfo();
  }
  EXPECT_FALSE(words.IsActive());
  SaveScreenshotIfRequested("vs-pick");
  RunToEnd(Table().Proc_ResultSelectTurnCard(pickResult));
  QueueAndAdvance(Table().Proc_SetGameStart(MakeStartGame(fullHand)), 1.2s);
  SaveScreenshotIfRequested("vs-deal");
  WaitUntilProceduresEnd();
  EXPECT_EQ(Seat(ownSeat).CardList().size(), fullHandSize);
  EXPECT_EQ(Seat(opponent).CardList().size(), fullHandSize);
  QueueAndAdvance(Table().Proc_StartTurn(MakeNoticeTurn(ownSeat)), 0.3s);
  TapOwnCards("3s");
  SaveScreenshotIfRequested("vs-turn");
  TapButton("throw");
  EXPECT_TRUE(TakeSentMessageNames().ends_with("ThrowCardToS"));
}

TEST_F(TienlenVSSceneTest, ABombWaitsBesideTheBeatenPlayer) {
  StartHand(fullHand, {.playerCount = 2});
  auto bomb = MakeTurnResult(opponent, "4s 4c 4d 4h");
  SetBomb(bomb, BombState::Set, opponent, ownSeat, /*multiple=*/2);
  QueueAndAdvance(Table().Proc_ResultTurn(bomb), 1s);
  SaveScreenshotIfRequested("vs-bomb");
  WaitUntilProceduresEnd();
  EXPECT_TRUE(IsVisible("bombSetEffect"));
  EXPECT_LT(stage.SceneRoot().FindDescendant("bombSetEffect")->WorldPosition().y, 0)
      << "the bomb is not at the bottom, where the beaten player sits";
}

TEST_F(TienlenVSSceneTest, ABombAfterAReconnectShowsTheBeatenCards) {
  auto room = MakeRoomInfo({.playerCount = 2, .state = Tienlen::ROOM_STATE_THROW_CARD});
  AddCards(room.mutable_room_info()->mutable_bottom_cards(), "2h");  // lies on the table
  QueueAndAdvance(Table().Proc_SetRoomInfo(room), 0.2s);
  auto bomb = MakeTurnResult(opponent, "4s 4c 4d 4h");
  AddCards(bomb.mutable_add_bomb_cards(), "2h");
  RunToEnd(Table().Proc_ResultTurn(bomb));
  int beatenCards = 0;
  stage.ForEach<SmallCard>([&](SmallCard& card) { beatenCards += card.isUsed; });
  EXPECT_EQ(beatenCards, 1);
}

TEST_F(TienlenVSSceneTest, TheMissionMarkFliesOnlyToANewHolder) {
  EnterRoom({.playerCount = 2});
  auto start = MakeStartGame("3s 4d 5h");
  SetMission(start, MissionType::PlayOneCard, /*multiple=*/2);
  RunToEnd(Table().Proc_SetGameStart(start));
  int flights = 0;
  for (int seat : {opponent, ownSeat, ownSeat}) {  // the seats that complete the mission, one after the other
    auto play = MakeTurnResult(seat, "9s");
    play.set_mission_completer(seat);
    QueueAndAdvance(Table().Proc_ResultTurn(play), 0.7s);
    const Object& mascotOnMark = *stage.SceneRoot().FindDescendant("missionRider");
    const bool isFlying = mascotOnMark.GetInTree<Animator>(/*includeInactive=*/false) != nullptr;
    if (isFlying) ++flights;
    SaveScreenshotIfRequested("vs-mission-" + std::to_string(flights));
    WaitUntilProceduresEnd();
  }
  EXPECT_EQ(flights, 2) << "the mission flies to the player who already has it";
}

TEST_F(TienlenVSSceneTest, AReconnectLeavesNothingOfInterruptedAnimations) {
  auto deal = MakeStartGame("3s 3h 3c 3d 2h");
  SetMission(deal, MissionType::PlayStraight5, /*multiple=*/3);
  auto bomb = MakeTurnResult(opponent, "4s 4c 4d 4h");
  AddCards(bomb.mutable_add_bomb_cards(), "2h");  // the beaten card
  bomb.set_mission_completer(opponent);
  SetBomb(bomb, BombState::Set, opponent, ownSeat, /*multiple=*/2);
  auto explosion = MakeTurnResult(ownSeat, "3s");
  SetBomb(explosion, BombState::Fire, opponent, ownSeat, /*multiple=*/2);
  auto result = MakeGameResult({{.seat = opponent, .place = 1, .moneyChange = 90'000},
                                {.seat = ownSeat, .place = 2, .moneyChange = -90'000, .cardsLeft = "3c 3d"}});
  result.set_boss_seat_index(opponent);
  const std::vector<std::function<Routine()>> procedures{
      [&] { return Table().Proc_SetGameStart(deal); },
      [&] { return Table().Proc_ResultTurn(MakeTurnResult(ownSeat, "2h")); },
      [&] { return Table().Proc_ResultTurn(bomb); },
      [&] { return Table().Proc_ResultTurn(explosion); },
      [&] { return Table().Proc_ShowGameResult(result); },
  };
  auto roomAfterReconnect = MakeRoomInfo({.playerCount = 2, .state = Tienlen::ROOM_STATE_THROW_CARD});
  SetMission(*roomAfterReconnect.mutable_room_info(), MissionType::PlayStraight5, /*multiple=*/3);
  roomAfterReconnect.mutable_room_info()->set_mission_seat_index(opponent);
  ExpectCleanReconnects(procedures, roomAfterReconnect, /*duration=*/35s);
}

TEST_F(TienlenVSSceneTest, PenaltiesMultiplyWhatTheLoserPays) {
  struct Case {
    const char* name;
    const char* cardsLeft;  // of the loser
    // The penalties in the message: their cards and factors.
    std::vector<std::pair<const char*, int>> givenPenaltyFactors = {};
    int stakesOwed;                        // cards left times all penalties; at most INT32_MAX
    int64_t winnerGoldBefore = INT64_MAX;  // the loser never pays more than this
  };
  const char* costlyHand = "3s 4d 5h 6s 6c 6d 6h 9d 10h Js Qd 2c 2h";
  constexpr int hugeMultiple = 2'000'000'000, maxMultiple = INT32_MAX;
  const Case cases[] = {
      {.name = "cards left", .cardsLeft = "5d 9c Qh", .stakesOwed = 3},
      {.name = "more than the winner had", .cardsLeft = "5d 9c Qh", .stakesOwed = 3, .winnerGoldBefore = 12'345},
      {.name = "a two is left", .cardsLeft = "5d 2c", .givenPenaltyFactors = {{"2c", 3}}, .stakesOwed = 6},
      {.name = "the three of spades is left",
       .cardsLeft = "3s 9c Qh Kd",
       .givenPenaltyFactors = {{"3s", 2}},
       .stakesOwed = 8},
      {.name = "no card was played",
       .cardsLeft = dragonStraight,
       .givenPenaltyFactors = {{dragonStraight, 2}},
       .stakesOwed = 26},
      {.name = "no card was played, with twos, a bomb and the three of spades",
       .cardsLeft = costlyHand,
       .givenPenaltyFactors = {{costlyHand, 2}, {"6s 6c 6d 6h", 5}, {"2c 2h", 4}, {"3s", 2}},
       .stakesOwed = 1040},
      {.name = "several penalties",
       .cardsLeft = "2c 2h",
       .givenPenaltyFactors = {{"2c", 8}, {"2h", 10}},
       .stakesOwed = 160},
      {.name = "a whole hand with a total multiplier that exceeds an int",
       .cardsLeft = dragonStraight,
       .givenPenaltyFactors = {{dragonStraight, hugeMultiple}},
       .stakesOwed = maxMultiple},
      {.name = "two penalties with a total multiplier that exceeds an int",
       .cardsLeft = "2c 2h",
       .givenPenaltyFactors = {{"2c", hugeMultiple}, {"2h", hugeMultiple}},
       .stakesOwed = maxMultiple},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    const int64_t gold = std::min(stake * each.stakesOwed, each.winnerGoldBefore);
    StartHand("Ac", {.playerCount = 2});
    auto result = MakeGameResult({{.seat = ownSeat, .place = 1, .moneyChange = gold},
                                  {.seat = opponent, .place = 2, .moneyChange = -gold, .cardsLeft = each.cardsLeft}});
    Tienlen::GameResultInfo& loser = *result.mutable_game_result_infos(1);
    for (auto [cards, penaltyMultiple] : each.givenPenaltyFactors) {
      auto& penalty = *loser.add_penalty_list();
      penalty.set_penalty_score(penaltyMultiple);
      if (std::string_view(cards) == "3s") penalty.set_handstrength(PenaltyCode::threeOfSpades);
      AddCards(penalty.mutable_cards(), cards);
    }
    result.set_boss_seat_index(ownSeat);
    Table().AddProc(Table().Proc_ShowGameResult(result));
    const ShownPayment payment = WatchPayment(std::string("vs-end-") + each.name);
    SaveScreenshotIfRequested(std::string("vs-reaction-") + each.name);
    EXPECT_EQ(payment.multiple, std::to_string(each.stakesOwed));
    EXPECT_EQ(payment.loss, ToCommaString(-gold));
    const bool isLimited = gold < stake * each.stakesOwed;
    EXPECT_EQ(payment.reason, isLimited ? Translate("@Table_WinnerHadNoMore") : "");
    EXPECT_TRUE(payment.hasMultiplierFlown) << "no multiplier flew to the payment";
    WaitUntilResultIsOver();
    EXPECT_FALSE(IsVisible("moneyParent"));
  }
}

TEST(TienlenVSMascotTest, TheMascotsReactMoreStronglyToLargePayments) {
  const std::pair<int, int> strengthsByMultiple[] = {{1, 1},   {2, 2},   {10, 2},       {11, 3},
                                                     {100, 3}, {101, 4}, {INT32_MAX, 4}};
  for (auto [multiple, strength] : strengthsByMultiple) {
    EXPECT_EQ(TienlenVSPenaltyManager::MascotReactionStrength(multiple), strength) << multiple;
  }
}

TEST_F(TienlenVSSceneTest, TheLosersCardsAreCountedAndThePaymentIsOnTheirSide) {
  StartHand("5d 9c Qh", {.playerCount = 2});
  auto result = MakeGameResult({{.seat = opponent, .place = 1, .moneyChange = 30'000},
                                {.seat = ownSeat, .place = 2, .moneyChange = -30'000, .cardsLeft = "5d 9c Qh"}});
  result.set_boss_seat_index(opponent);
  QueueAndAdvance(Table().Proc_ShowGameResult(result), 3s);
  SaveScreenshotIfRequested("vs-lost");
  const Object& countBadge = *Seat(ownSeat).object.FindDescendant("countBadge");
  EXPECT_EQ(countBadge.GetInTree<Label>(/*includeInactive=*/false)->text, "3")
      << "the local player's cards are not counted";
  for (const char* part : {"moneyParent", "ownProfile"}) {  // the payment, and the badge that says "lost"
    EXPECT_LT(stage.SceneRoot().FindDescendant(part)->WorldPosition().x, 0)
        << part << " is not on the left, the local player's side";
  }
}

TEST_F(TienlenVSSceneTest, ADrawCostsNobodyAnything) {
  StartHand("3s 3h", {.playerCount = 2});
  auto result = MakeGameResult(
      {{.seat = ownSeat, .place = 1, .cardsLeft = "3s 3h"}, {.seat = opponent, .place = 1, .cardsLeft = "3c 3d"}});
  result.set_boss_seat_index(opponent);
  QueueAndAdvance(Table().Proc_ShowGameResult(result), 3s);
  EXPECT_TRUE(IsVisible("drawGameEffect"));
  EXPECT_FALSE(IsVisible("moneyParent")) << "a payment is shown";
  WaitUntilResultIsOver();
  EXPECT_FALSE(IsVisible("moneyParent"));
  for (int seat : {ownSeat, opponent}) EXPECT_EQ(Seat(seat).player.gameMoney, goldAtStart) << seat;
  EXPECT_TRUE(TakeSentMessageNames().ends_with("AIOReadyGameToS")) << "the client isn't ready for the next hand";
}

// ---- the mascot ---------------------------------------------------------------------------------
struct MascotReactionTest : TienlenVSSceneTest {
  MascotReactionTest() { MascotManager::AllHide(); }
  int CountVisibleReactions() {
    int count = 0;
    stage.ForEach<MascotAnimation>([&](MascotAnimation& mascot) { count += mascot.IsPlaying(); });
    return count;
  }
};

TEST_F(MascotReactionTest, AReactionThatStartsAgainIsShownToItsEnd) {
  const Seconds length = MascotManager::Play(MascotType::MissionStart);
  EXPECT_EQ(length, Animator::ClipDuration("MascotOffer"));
  stage.RunFor(length / 2);
  MascotManager::Play(MascotType::MissionStart);
  stage.RunFor(length * 0.7);  // the first clip would have ended by now
  EXPECT_EQ(CountVisibleReactions(), 1);
  stage.RunFor(length * 0.5);
  EXPECT_EQ(CountVisibleReactions(), 0);
}

TEST_F(MascotReactionTest, AReactionWithALoopingClipEndsWhenItIsHidden) {
  MascotManager::PlayBesideSeat(MascotType::ResultStartWin, /*playerClientPos=*/1);
  stage.RunFor(20s);  // longer than the clip
  EXPECT_EQ(CountVisibleReactions(), 1);
  MascotManager::Hide(MascotType::ResultStartWin);
  EXPECT_EQ(CountVisibleReactions(), 0);
}

TEST_F(MascotReactionTest, AReactionWithoutItsClipDisappearsImmediately) {
  auto& reaction = *Show(R"(<MascotAnimation clip="NoSuchClip" face="01"/>)").Get<MascotAnimation>();
  ExpectError("no clip NoSuchClip.xml");
  EXPECT_EQ(reaction.ShowAnimation(), 0s);
  stage.RunFor(0.1s);
  EXPECT_FALSE(reaction.object.GetInTree<Animator>(/*includeInactive=*/false));
}

}  // namespace
}  // namespace plazio
