#include "core/money.h"
#include "games/tienlen/auto_player_testing.h"
#include "games/tienlen/procedures.h"
#include "portal/table_testing.h"
#include "table/cards_from_text.h"
#include "table/chat_log.h"

namespace plazio {
namespace {

// The client plays against the server's bots. One of them has botSeat.
struct TienlenTableTest : ClientTableTest {
  static constexpr int ownSeat = 0, botSeat = 1;  // seat indexes

  TienlenTableTest() : ClientTableTest(GameType::Tienlen) {}
  void CreateRoom() { OpenNewTable(static_cast<int>(TienlenRoomType::Ranking)); }
  void CreateRoomWithBot() {
    CreateRoom();
    RunUntil("two players", [&] {
      return ProcedureManager::Instance() && ProcedureManager::Instance()->PlayerManagerInst->GetPlayerUI(botSeat);
    });
    stage.Advance(0.5s);
  }
  void WaitUntilTableIsCleared() {  // after a result, for the next hand
    RunUntil("the end of the result", [] { return ProcedureManager::Instance()->IsRoomStartable(); });
  }
  void LeaveTable() {
    const int exitCountBefore = tableExitCount;
    player.Tap("leave");
    RunUntil("the lobby", [&] { return tableExitCount == exitCountBefore + 1; });
  }
  struct PlayedHand {
    int64_t goldBefore = 0;                        // of all players together
    int moves = 0;                                 // of the local player, who may also pick a card to decide who leads
    std::optional<Tienlen::GameResultToC> result;  // empty if the hand did not end in time
  };
  // Starts the hand and plays until the server sends the result. The local player's first plays are `firstPlays`. The
  // next ones are chosen as a bot does.
  PlayedHand PlayHand(const std::vector<const char*>& firstPlays = {}) {
    PlayedHand hand;
    auto startListener = User().AddListener<Tienlen::StartGameToC>([&](auto&, const auto& start) {
      for (const auto& info : start.start_infos()) hand.goldBefore += info.game_money();
    });
    auto resultListener =
        User().AddListener<Tienlen::GameResultToC>([&](auto&, const auto& message) { hand.result = message; });
    const auto playUntilResult = [&] {  // is called before each frame
      if (player.Find("start") && player.CanPress("start")) player.Tap("start");
      if (player.HasToAct()) {
        if (hand.moves == 1) SaveScreenshot("second-move");
        if (hand.moves < static_cast<int>(firstPlays.size())) {
          player.PlayOrPass(Cards(firstPlays[hand.moves]));
        } else {
          player.PlayOneStep();
        }
        ++hand.moves;
        stage.Advance(0.5s);
      }
      return hand.result.has_value();
    };
    RunUntil("the result", playUntilResult, /*maxGameTime=*/700s);
    startListener.end();
    resultListener.end();
    return hand;
  }
  TienlenPlayerUI& OwnSeat() { return *stage.SceneRoot().FindDescendant("own")->Get<TienlenPlayerUI>(); }
  TienlenAutoPlayer player{finger, [this](Seconds seconds) { stage.Advance(seconds); }};
};

TEST_F(TienlenTableTest, AnEmoticonAppearsAtTheTable) {
  CreateRoomWithBot();
  finger.Tap(*player.Find("emote"));
  stage.Advance(0.3s);
  SaveScreenshot("emoticons");
  finger.Tap(*player.Find("btnEmoticon")->Children()[2]);  // the third emoticon
  RunUntil("the emoticon", [&] { return stage.SceneRoot().GetInTree<Bubble_Emoticon>(false); });
  const auto& picture =
      stage.SceneRoot().GetInTree<Bubble_Emoticon>()->object.FindDescendant("emoticon")->Get<Sprite>()->picture;
  EXPECT_TRUE(picture.starts_with("ani_emo03_")) << picture;
}

TEST_F(TienlenTableTest, AChatMessageAppearsForAShortTime) {
  CreateRoomWithBot();
  finger.Tap(*player.Find("chat"));
  TextInput::FocusedField()->InsertTypedText("Chào [b]");
  SaveScreenshot("chat");
  finger.Tap(*player.Find("send"));
  const auto isTalking = [&] { return stage.SceneRoot().GetInTree<Bubble_TalkMessage>(false) != nullptr; };
  RunUntil("the message", isTalking);
  constexpr int heart = 1;
  Common::ExpressFeelingToC feeling;
  feeling.set_to_seat_index(botSeat);
  feeling.set_feeling_type(heart);
  portal.Push(account, feeling);
  stage.Advance(0.6s);
  SaveScreenshot("talk");
  stage.Advance(3s);
  EXPECT_FALSE(isTalking());
}

TEST_F(TienlenTableTest, TheLastChatMessagesCanBeReadAgain) {
  CreateRoomWithBot();
  finger.Tap(*player.Find("chat"));
  ProcedureManager::Instance()->Chatting(ownSeat, "Chào [b]");
  for (const char* line : {"Ván này hay quá", "Bắt đầu đi bạn ơi, tôi còn phải về sớm nữa", "Cảm ơn"}) {
    ProcedureManager::Instance()->Chatting(botSeat, line);
  }
  stage.Advance(0.3s);
  SaveScreenshot("chat-log");
  EXPECT_TRUE(player.Find("chatMain")->GetInTree<TableChatLine>(false)) << "the last messages can't be read again";
}

TEST_F(TienlenTableTest, ABombStaysVisibleUntilItExplodes) {
  CreateRoomWithBot();
  Tienlen::TurnResultToC turn;
  turn.set_turn_seat_index(botSeat);
  turn.set_mission_completer(-1);  // nobody
  for (const CardData& card : Cards("3h 3d 3c 3s")) turn.add_throw_cards(card.GetServerData());
  turn.mutable_bomb_info()->set_bomb_sate(static_cast<int>(BombState::Set));
  turn.mutable_bomb_info()->set_throw_seat_index(botSeat);
  turn.mutable_bomb_info()->set_multi(2);
  portal.Push(account, turn);
  Object& bomb = *stage.SceneRoot().FindDescendant("bombSetEffect");
  RunUntil("the bomb", [&] { return bomb.IsActive(); });
  stage.Advance(1.5s);
  SaveScreenshot("bomb");

  // The bomb explodes. The message also has beaten cards, so the last play moves to the side.
  turn.clear_throw_cards();
  for (const CardData& card : Cards("3h 3d")) turn.add_add_bomb_cards(card.GetServerData());
  turn.add_throw_cards(Cards("6h")[0].GetServerData());
  turn.mutable_bomb_info()->set_bomb_sate(static_cast<int>(BombState::Fire));
  turn.mutable_bomb_info()->set_bomb_money(1000);
  portal.Push(account, turn);
  RunUntil("the explosion", [&] { return !bomb.IsActive(); });
  stage.Advance(0.3s);
  SaveScreenshot("boom");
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
  stage.Advance(1s);
  SaveScreenshot("dragon");
  WaitUntilTableIsCleared();  // the rest of the result must not log an error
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
  WaitUntilTableIsCleared();  // the rest of the result must not log an error
}

// Plays hands in which the loser pays more than the stake, from the deal to the result, in a room for two.
TEST_F(TienlenTableTest, TheClientShowsTheGoldThatTheServerHasPaid) {
  struct Case {
    const char* name;
    std::vector<const char*> hands;  // the cards of the local player and of the bot
    int leader;                      // the seat that plays first
    MissionType mission;
    std::vector<const char*> plays;  // the local player's first plays; the next ones are chosen as a bot does
  };
  const char* dragon = "3h 4h 5h 6h 7h 8h 9h 10h Jh Qh Kh Ah 2h";
  const char* weakHand = "3d 4d 5d 6d 7d 9c 10c Jc Qc Ks As Ad 3c";
  const Case cases[] = {
      {"a bomb beats a two", {"2h 3h 4h", "6h 8h 8d 8c 8s 9h 10h"}, botSeat, MissionType::None, {"2h"}},
      {"a bomb beats a bomb",
       {"2h 5h 5d 5c 5s 6h", "3h 4h 4d 4c 4s 7h 8h"},
       botSeat,
       MissionType::None,
       {"2h", "5h 5d 5c 5s"}},
      {"the bot wins outright", {weakHand, dragon}, ownSeat, MissionType::Win, {}},
      {"a bomb, a two and the lowest card are left", {"2h", "4h 3s 2s 8h 8d 8c 8s"}, ownSeat, MissionType::None, {}},
      {"the winner completes the mission", {"2h", "4h 5h 2s"}, ownSeat, MissionType::Win, {}},
      {"the player completes the mission", {"3h 3d 2h", "4h 5h 2s"}, ownSeat, MissionType::OnePair, {}},
      {"the bot has played no card", {"2h", weakHand}, ownSeat, MissionType::None, {}},
      {"the player wins outright", {dragon, weakHand}, ownSeat, MissionType::None, {}},
  };
  using enum TienlenRoomType;
  for (const TienlenRoomType roomType : {Duel, Ranking, Point, Winner}) {
    const GameType game = roomType == Duel ? GameType::TienlenVS : GameType::Tienlen;
    const int type = static_cast<int>(roomType);  // protocol value
    for (const Case& each : cases) {
      std::vector<std::vector<int>> hands;
      for (const char* hand : each.hands) hands.push_back(CardNumbers(hand));
      portal.QueuePresetDeal(hands, each.leader, ParseToInt(each.mission));
    }
    OpenNewTable(type, 2, game);
    for (const Case& each : cases) {
      SCOPED_TRACE(GetSceneName(game) + std::string(", room type ") + std::to_string(type) + ": " + each.name);
      const PlayedHand hand = PlayHand(each.plays);
      if (!hand.result) return;
      std::string loss;  // the loser's payment, which only the table for two shows in this panel
      RunUntil("the player's gold", [&] {
        Object* panel = player.Find("moneyParent");
        if (panel && panel->IsActive()) loss = panel->FindDescendant("lbLoserMoney")->Get<Label>()->text;
        return OwnSeat().player.gameMoney == portal.GoldOf(account);
      });
      SaveScreenshot(GetSceneName(game) + std::to_string(type) + ' ' + each.name);
      int64_t goldAfter = 0, won = 0;
      for (const auto& info : hand.result->game_result_infos()) {
        goldAfter += info.result_money();
        won = std::max(won, info.change_money());
      }
      EXPECT_EQ(goldAfter, hand.goldBefore) << "gold appeared or was lost";
      EXPECT_GT(won, 0);
      EXPECT_EQ(loss, game == GameType::TienlenVS ? ToCommaString(-won) : "");
    }
    LeaveTable();
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

TEST_F(TienlenTableTest, AGuestPlaysTwoHandsAndLeaves) {
  CreateRoom();
  int moves = 0;
  for (const char* screenshot : {"result1", "result2"}) {
    const PlayedHand hand = PlayHand();
    if (!hand.result) return;
    moves += hand.moves;
    RunUntil("the player's gold", [&] { return OwnSeat().player.gameMoney == portal.GoldOf(account); });
    stage.Advance(0.5s);  // until all digits are visible
    SaveScreenshot(screenshot);
  }
  EXPECT_GT(moves, 2);
  LeaveTable();
  EXPECT_TRUE(portal.Errors().empty()) << portal.Errors()[0];
}

}  // namespace
}  // namespace plazio
