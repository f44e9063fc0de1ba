#include "core/money.h"
#include "games/tienlen/scene_testing.h"
#include "portal/table_testing.h"
#include "table/chat_log.h"

namespace plazio {
namespace {

// The client plays against the server's bots. One of them sits on botSeat.
struct TienlenTableTest : ClientTableTest {
  static constexpr int ownSeat = 0, botSeat = 1;  // seat indexes

  TienlenTableTest() : ClientTableTest(GameType::Tienlen) {}
  void CreateRoom() { OpenNewTable(static_cast<int>(TienlenRoomType::Ranking)); }
  void CreateRoomWithBot() {
    CreateRoom();
    RunUntil("two players", [&] {
      return ProcedureManager::Instance() && ProcedureManager::Instance()->PlayerManagerInst->GetPlayerUI(botSeat);
    });
    stage.RunFor(0.5s);
  }
  void WaitUntilResultIsOver() {
    RunUntil("the end of the result", [] { return ProcedureManager::Instance()->IsRoomStartable(); });
  }
  void LeaveTable() {
    const int exitCountBefore = tableExitCount;
    player.Tap("leave");
    RunUntil("the lobby", [&] { return tableExitCount == exitCountBefore + 1; });
  }
  struct PlayedHand {
    int64_t totalGoldBefore = 0;  // of all players together
    int moveCount = 0;            // of the local player, including the card of the leader pick
    Tienlen::GameResultToC result;
  };
  // Starts the hand and plays until the server sends the result. The local player's first plays are `ownFirstPlays`.
  // After them, the player plays like a bot. `ownFirstPlays` needs a preset deal. Other hands can begin with a leader
  // pick, which would count as the first move.
  PlayedHand PlayHand(const std::vector<const char*>& ownFirstPlays = {}) {
    PlayedHand hand;
    bool hasResult = false;
    const ScopedSubscription startListener = User().AddListener<Tienlen::StartGameToC>([&](auto&, const auto& start) {
      for (const auto& info : start.start_infos()) hand.totalGoldBefore += info.game_money();
    });
    const ScopedSubscription resultListener =
        User().AddListener<Tienlen::GameResultToC>([&](auto&, const auto& message) {
          hand.result = message;
          hasResult = true;
        });
    const auto playAndCheckForResult = [&] {  // is called before each frame
      if (player.Find("start") && player.CanPress("start")) player.Tap("start");
      if (player.HasToAct()) {
        if (hand.moveCount == 1) SaveScreenshotIfRequested("second-move");
        if (hand.moveCount < static_cast<int>(ownFirstPlays.size())) {
          player.PlayOrPass(Cards(ownFirstPlays[hand.moveCount]));
        } else {
          player.PlayOneStep();
        }
        ++hand.moveCount;
        stage.RunFor(0.5s);
      }
      return hasResult;
    };
    RunUntil("the result", playAndCheckForResult, /*maxGameTime=*/700s);
    return hand;
  }
  TienlenPlayerUI& OwnSeat() { return *stage.SceneRoot().FindDescendant("own")->Get<TienlenPlayerUI>(); }
  TienlenAutoPlayer player{finger, [this](Seconds seconds) { stage.RunFor(seconds); }};
};

TEST_F(TienlenTableTest, AnEmoticonAppearsAtTheTable) {
  CreateRoomWithBot();
  finger.Tap(*player.Find("emote"));
  stage.RunFor(0.3s);
  SaveScreenshotIfRequested("emoticons");
  finger.Tap(*player.Find("btnEmoticon")->Children()[2]);  // the third emoticon
  RunUntil("the emoticon", [&] { return stage.SceneRoot().GetInTree<Bubble_Emoticon>(/*includeInactive=*/false); });
  const auto& picture =
      stage.SceneRoot().GetInTree<Bubble_Emoticon>()->object.FindDescendant("emoticon")->Get<Sprite>()->picture;
  EXPECT_TRUE(picture.starts_with("ani_emo03_")) << picture;
}

TEST_F(TienlenTableTest, AChatMessageAppearsForAShortTime) {
  CreateRoomWithBot();
  finger.Tap(*player.Find("chat"));
  const char* message = "Chào [ff0000]";  // looks like markup, but is shown as typed
  TextInput::FocusedField()->InsertTypedText(message);
  SaveScreenshotIfRequested("chat");
  finger.Tap(*player.Find("send"));
  const auto findBubble = [&] { return stage.SceneRoot().GetInTree<Bubble_TalkMessage>(/*includeInactive=*/false); };
  RunUntil("the message", [&] { return findBubble() != nullptr; });
  EXPECT_EQ(findBubble()->object.GetInTree<Label>()->text, PlayerText(message).EscapedForMarkup());
  stage.RunFor(0.6s);
  SaveScreenshotIfRequested("talk");
  stage.RunFor(3s);  // how long a message is visible
  EXPECT_FALSE(findBubble());
}

TEST_F(TienlenTableTest, AHeartFliesFromPlayerToPlayer) {
  CreateRoomWithBot();
  constexpr int heart = 1;
  Common::ExpressFeelingToC feeling;
  feeling.set_from_seat_index(ownSeat);
  feeling.set_to_seat_index(botSeat);
  feeling.set_feeling_type(heart);
  portal.Push(account, feeling);
  const auto findHeart = [&] {
    const Sprite* found = nullptr;
    stage.ForEach<Sprite>([&](const Sprite& sprite) {
      if (sprite.picture.starts_with("ani_mo01_")) found = &sprite;
    });
    return found;
  };
  const auto distanceTo = [&](int seat) {  // from the heart
    const Vec2 avatar = ProcedureManager::Instance()->PlayerManagerInst->GetPlayerUI(seat)->AvatarPositionOnTable();
    return (findHeart()->object.position.Flat() - avatar).Length();
  };
  RunUntil("the heart", [&] { return findHeart() != nullptr; });
  EXPECT_LT(distanceTo(ownSeat), distanceTo(botSeat));
  stage.RunFor(0.6s);  // the flight takes 0.5 s
  ASSERT_TRUE(findHeart());
  EXPECT_LT(distanceTo(botSeat), distanceTo(ownSeat));
  SaveScreenshotIfRequested("heart");
  RunUntil("the end of the heart", [&] { return !findHeart(); });
}

TEST_F(TienlenTableTest, TheLastChatMessagesCanBeReadAgain) {
  CreateRoomWithBot();
  finger.Tap(*player.Find("chat"));
  ProcedureManager::Instance()->Chatting(ownSeat, "Chào");  // only for the screenshot
  const char* const messages[] = {"Ván này hay quá", "Bắt đầu đi bạn ơi, tôi còn phải về sớm nữa", "Cảm ơn"};
  for (const char* message : messages) ProcedureManager::Instance()->Chatting(botSeat, message);
  stage.RunFor(0.3s);
  SaveScreenshotIfRequested("chat-log");
  std::string log;
  const auto addToLog = [&](TableChatLine& line) { log += line.object.Get<Label>()->text + '\n'; };
  player.Find("chatMain")->ForEachInTree<TableChatLine>(addToLog, /*includeInactive=*/false);
  for (const char* message : messages) EXPECT_NE(log.find(message), std::string::npos) << log;
}

TEST_F(TienlenTableTest, ABombStaysVisibleUntilItExplodes) {
  CreateRoomWithBot();
  auto turn = TienlenSceneTest::MakeTurnResult(botSeat, "3h 3d 3c 3s");
  TienlenSceneTest::SetBomb(turn, BombState::Set, botSeat, ownSeat, /*multiple=*/2);
  portal.Push(account, turn);
  Object& bomb = *stage.SceneRoot().FindDescendant("bombSetEffect");
  RunUntil("the bomb", [&] { return bomb.IsActive(); });
  stage.RunFor(1.5s);  // longer than the bomb flies
  EXPECT_TRUE(bomb.IsActive());
  SaveScreenshotIfRequested("bomb");

  // The bomb explodes. The beaten cards are only for the screenshot.
  turn = TienlenSceneTest::MakeTurnResult(botSeat, "6h");
  TienlenSceneTest::AddCards(turn.mutable_add_bomb_cards(), "3h 3d");
  TienlenSceneTest::SetBomb(turn, BombState::Fire, botSeat, ownSeat, /*multiple=*/2);
  turn.mutable_bomb_info()->set_bomb_money(1000);
  portal.Push(account, turn);
  RunUntil("the explosion", [&] { return !bomb.IsActive(); });
  stage.RunFor(0.3s);
  SaveScreenshotIfRequested("boom");
}

TEST_F(TienlenTableTest, AnOutrightWinShowsTheNameOfItsCombination) {
  CreateRoomWithBot();
  Tienlen::GameResultToC result;
  auto& bot = *result.add_game_result_infos();
  bot.set_seat_index(botSeat);
  bot.set_rank(1);
  bot.mutable_handstrength()->set_handstrength(OutrightWinCode::dragonStraight);
  portal.Push(account, result);
  Object& nameOfCombination = *stage.SceneRoot().FindDescendant("specialEffect");
  RunUntil("the name of the combination", [&] { return nameOfCombination.IsActive(); });
  EXPECT_EQ(nameOfCombination.GetInTree<Label>()->text, Translate(OutrightWinNameKey(TienlenJocbo::DragonStraight)));
  stage.RunFor(1s);
  SaveScreenshotIfRequested("dragon");
  WaitUntilResultIsOver();  // the rest of the result must not log an error
}

TEST_F(TienlenTableTest, ADrawIsAnnounced) {
  CreateRoomWithBot();
  Tienlen::GameResultToC result;
  for (int seat : {botSeat, ownSeat}) {
    auto& info = *result.add_game_result_infos();
    info.set_seat_index(seat);
    info.set_rank(1);
  }
  portal.Push(account, result);
  Object& draw = *stage.SceneRoot().FindDescendant("drawGameEffect");
  RunUntil("the draw", [&] { return draw.IsActive() && draw.GetInTree<Label>()->text == "Hòa"; });
  WaitUntilResultIsOver();  // the rest of the result must not log an error
}

// The local player and a bot play hands in which the loser pays more than the stake.
struct TienlenPaymentTest : TienlenTableTest {
  struct HandWithExtraPayment {
    const char* name;
    const char *ownHand, *botHand;
    int leader = ownSeat;  // the seat that plays first
    MissionType mission = MissionType::None;
    std::vector<const char*> ownFirstPlays = {};  // the local player's first plays; see PlayHand
  };
  static constexpr const char* dragon = "3h 4h 5h 6h 7h 8h 9h 10h Jh Qh Kh Ah 2h";
  static constexpr const char* weakHand = "3d 4d 5d 6d 7d 9c 10c Jc Qc Ks As Ad 3c";
  const std::vector<HandWithExtraPayment> handsWithExtraPayment{
      {.name = "a bomb beats a two",
       .ownHand = "2h 3h 4h",
       .botHand = "6h 8h 8d 8c 8s 9h 10h",
       .leader = botSeat,
       .ownFirstPlays = {"2h"}},
      {.name = "a bomb beats a bomb",
       .ownHand = "2h 5h 5d 5c 5s 6h",
       .botHand = "3h 4h 4d 4c 4s 7h 8h",
       .leader = botSeat,
       .ownFirstPlays = {"2h", "5h 5d 5c 5s"}},
      {.name = "the bot wins outright and completes the mission",
       .ownHand = weakHand,
       .botHand = dragon,
       .mission = MissionType::Win},
      {.name = "a bomb, a two and the three of spades are left", .ownHand = "2h", .botHand = "4h 3s 2s 8h 8d 8c 8s"},
      {.name = "the mission is to win", .ownHand = "2h", .botHand = "4h 5h 2s", .mission = MissionType::Win},
      {.name = "the mission is to play a pair",
       .ownHand = "3h 3d 2h",
       .botHand = "4h 5h 2s",
       .mission = MissionType::PlayPair},
      {.name = "the bot has played no card", .ownHand = "2h", .botHand = weakHand},
      {.name = "the player wins outright", .ownHand = dragon, .botHand = weakHand},
  };

  // Plays all these hands at a new table. After each hand, expects that the client shows the gold that the server has
  // paid. Then calls `checkResult` with the winner's gain, while the table still shows the result.
  void ExpectCorrectGold(TienlenRoomType roomType, const std::function<void(int64_t won)>& checkResult = {}) {
    const GameType game = roomType == TienlenRoomType::Duel ? GameType::TienlenVS : GameType::Tienlen;
    const int type = static_cast<int>(roomType);  // protocol value
    for (const HandWithExtraPayment& each : handsWithExtraPayment) {
      portal.QueuePresetDeal({CardNumbers(each.ownHand), CardNumbers(each.botHand)}, each.leader,
                             ParseToInt(each.mission));
    }
    OpenNewTable(type, /*maxPlayers=*/2, game);
    for (const HandWithExtraPayment& each : handsWithExtraPayment) {
      SCOPED_TRACE(GetSceneName(game) + std::string(", room type ") + std::to_string(type) + ": " + each.name);
      const PlayedHand hand = PlayHand(each.ownFirstPlays);
      RunUntil("the player's gold", [&] { return OwnSeat().player.gameMoney == portal.GoldOf(account); });
      SaveScreenshotIfRequested(GetSceneName(game) + std::to_string(type) + ' ' + each.name);
      int64_t totalGoldAfter = 0, won = 0;
      for (const auto& info : hand.result.game_result_infos()) {
        totalGoldAfter += info.result_money();
        won = std::max(won, info.change_money());
      }
      EXPECT_EQ(totalGoldAfter, hand.totalGoldBefore) << "gold appeared or was lost";
      EXPECT_GT(won, 0);
      if (checkResult) checkResult(won);
    }
    LeaveTable();
    EXPECT_EQ(portal.Errors(), std::vector<std::string>());
  }
};

TEST_F(TienlenPaymentTest, TheClientShowsTheGoldThatTheServerHasPaid) {
  using enum TienlenRoomType;
  for (const TienlenRoomType roomType : {Ranking, Point, Winner}) ExpectCorrectGold(roomType);
}

TEST_F(TienlenPaymentTest, TwoPlayerTienlenAlsoShowsTheLosersPayment) {
  ExpectCorrectGold(TienlenRoomType::Duel, [this](int64_t won) {
    const Object& payment = *player.Find("moneyParent");
    EXPECT_TRUE(payment.IsActive());
    EXPECT_EQ(payment.FindDescendant("lbLoserMoney")->Get<Label>()->text, ToCommaString(-won));
  });
}

TEST_F(TienlenTableTest, AGuestPlaysTwoHandsAndLeaves) {
  CreateRoom();
  int moveCount = 0;
  for (const char* screenshot : {"result1", "result2"}) {
    moveCount += PlayHand().moveCount;
    RunUntil("the player's gold", [&] { return OwnSeat().player.gameMoney == portal.GoldOf(account); });
    stage.RunFor(0.5s);  // until all digits are visible
    SaveScreenshotIfRequested(screenshot);
  }
  EXPECT_GT(moveCount, 2);  // at most two moves are leader picks, so the others are plays
  LeaveTable();
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

}  // namespace
}  // namespace plazio
