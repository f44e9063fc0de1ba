#include "core/money.h"
#include "games/tienlen/auto_player_testing.h"
#include "games/tienlen/procedures.h"
#include "portal/table_testing.h"
#include "table/cards_from_text.h"
#include "table/chat_log.h"

namespace plazio {
namespace {

struct TienlenTableTest : ClientTableTest {
  TienlenTableTest() : ClientTableTest(GameType::Tienlen) {}
  TienlenPlayerUI& OwnSeat() { return *stage.SceneRoot().FindDescendant("own")->Get<TienlenPlayerUI>(); }
  TienlenAutoPlayer player{finger, [this](double seconds) { stage.Advance(Seconds(seconds)); }};
};

TEST_F(TienlenTableTest, EmoticonsAndMessagesShowAtTheTable) {
  CreateRoomAndLoadScene(1);
  RunUntil("the table",
           [&] { return portal.server.FindSession(account) && player.Find("emote") && OwnSeat().serverIndex >= 0; });
  stage.Advance(0.5s);
  finger.Tap(*player.Find("emote"));
  stage.Advance(0.3s);
  SaveScreenshot("emoticons");
  finger.Tap(*player.Find("btnEmoticon")->Children()[2]);
  RunUntil("the emoticon", [&] { return stage.SceneRoot().GetInTree<Bubble_Emoticon>(false); });
  const auto& picture =
      stage.SceneRoot().GetInTree<Bubble_Emoticon>()->object.FindDescendant("emoticon")->Get<Sprite>()->picture;
  EXPECT_TRUE(picture.starts_with("ani_emo03_")) << picture;
  finger.Tap(*player.Find("chat"));
  TextInput::FocusedField()->InsertTypedText("Chào [b]");
  SaveScreenshot("chat");
  finger.Tap(*player.Find("send"));
  const auto isTalking = [&] { return stage.SceneRoot().GetInTree<Bubble_TalkMessage>(false) != nullptr; };
  RunUntil("the message", isTalking);
  Common::ExpressFeelingToC feeling;
  feeling.set_to_seat_index(1);
  feeling.set_feeling_type(1);
  portal.Push(account, feeling);
  stage.Advance(0.6s);
  SaveScreenshot("talk");
  stage.Advance(3s);
  EXPECT_FALSE(isTalking());
  finger.Tap(*player.Find("chat"));
  for (const char* line : {"Ván này hay quá", "Bắt đầu đi bạn ơi, tôi còn phải về sớm nữa", "Cảm ơn"}) {
    ProcedureManager::Instance()->Chatting(1, line);
  }
  stage.Advance(0.3s);
  SaveScreenshot("chat-log");
  EXPECT_TRUE(player.Find("chatMain")->GetInTree<TableChatLine>(false)) << "the last messages can't be read again";
}

TEST_F(TienlenTableTest, BombsOutrightWinsAndDrawsAreShown) {
  CreateRoomAndLoadScene(0);
  RunUntil("two players", [&] {
    return ProcedureManager::Instance() && ProcedureManager::Instance()->PlayerManagerInst->GetPlayerUI(1);
  });
  stage.Advance(0.5s);
  Tienlen::TurnResultToC turn;
  turn.set_turn_seat_index(1);
  turn.set_mission_completer(-1);
  for (const CardData& card : Cards("3h 3d 3c 3s")) turn.add_throw_cards(card.GetServerData());
  turn.mutable_bomb_info()->set_bomb_sate(int(BombState::Set));
  turn.mutable_bomb_info()->set_throw_seat_index(1);
  turn.mutable_bomb_info()->set_multi(2);
  portal.Push(account, turn);
  Object& bomb = *stage.SceneRoot().FindDescendant("bombSetEffect");
  RunUntil("the bomb", [&] { return bomb.IsActive(); });
  stage.Advance(1.5s);
  SaveScreenshot("bomb");
  turn.clear_throw_cards();
  for (const CardData& card : Cards("3h 3d")) turn.add_add_bomb_cards(card.GetServerData());
  turn.add_throw_cards(Cards("6h")[0].GetServerData());
  turn.mutable_bomb_info()->set_bomb_sate(int(BombState::Fire));
  turn.mutable_bomb_info()->set_bomb_money(1000);
  portal.Push(account, turn);
  RunUntil("the explosion", [&] { return !bomb.IsActive(); });
  stage.Advance(0.3s);
  SaveScreenshot("boom");
  Tienlen::GameResultToC result;
  auto& winner = *result.add_game_result_infos();
  winner.set_seat_index(1);
  winner.set_rank(1);
  winner.mutable_handstrength()->set_handstrength(500);
  portal.Push(account, result);
  Object& nameOfHand = *stage.SceneRoot().FindDescendant("specialEffect");
  RunUntil("the name of the hand", [&] { return nameOfHand.IsActive(); });
  stage.Advance(1s);
  SaveScreenshot("dragon");
  stage.Advance(10s);
  winner.clear_handstrength();
  result.add_game_result_infos()->set_rank(1);
  portal.Push(account, result);
  Object& draw = *stage.SceneRoot().FindDescendant("drawGameEffect");
  RunUntil("the draw", [&] { return draw.IsActive() && draw.GetInTree<Label>()->text == "Hòa"; });
  stage.Advance(10s);
}

// Plays hands in which the loser pays more than the stake, from the deal to the result. The player sits on seat 0, a
// bot on the other seat.
TEST_F(TienlenTableTest, TheClientShowsTheGoldThatTheServerHasPaid) {
  struct Case {
    const char* name;
    std::vector<const char*> hands;
    int leader, mission;             // mission: the protocol's number; -1: none
    std::vector<const char*> plays;  // the player's first plays
  };
  const char* dragon = "3h 4h 5h 6h 7h 8h 9h 10h Jh Qh Kh Ah 2h";
  const char* other = "3d 4d 5d 6d 7d 9c 10c Jc Qc Ks As Ad 3c";
  const Case cases[] = {
      {"a bomb beats a two", {"2h 3h 4h", "6h 8h 8d 8c 8s 9h 10h"}, 1, -1, {"2h"}},
      {"a bomb beats a bomb", {"2h 5h 5d 5c 5s 6h", "3h 4h 4d 4c 4s 7h 8h"}, 1, -1, {"2h", "5h 5d 5c 5s"}},
      {"the bot wins outright", {other, dragon}, 0, 0, {}},
      {"a bomb, a two and the lowest card are left", {"2h", "4h 3s 2s 8h 8d 8c 8s"}, 0, -1, {}},
      {"the winner completes the mission", {"2h", "4h 5h 2s"}, 0, 0, {}},
      {"the player completes the mission", {"3h 3d 2h", "4h 5h 2s"}, 0, 30, {}},
      {"the bot has played no card", {"2h", other}, 0, -1, {}},
      {"the player wins outright", {dragon, other}, 0, -1, {}},
  };
  int64_t goldBefore = 0;  // of both players before the hand
  std::optional<Tienlen::GameResultToC> result;
  auto startListener = User().AddListener<Tienlen::StartGameToC>([&](auto&, const auto& start) {
    goldBefore = 0;
    for (const auto& info : start.start_infos()) goldBefore += info.game_money();
  });
  auto resultListener =
      User().AddListener<Tienlen::GameResultToC>([&](auto&, const auto& message) { result = message; });
  for (auto [game, type] :
       {std::pair{GameType::TienlenVS, 3}, {GameType::Tienlen, 0}, {GameType::Tienlen, 1}, {GameType::Tienlen, 2}}) {
    for (const Case& each : cases) {
      std::vector<std::vector<int>> hands;
      for (const char* hand : each.hands) {
        auto& numbers = hands.emplace_back();
        for (const CardData& card : Cards(hand)) numbers.push_back(card.GetServerData());
      }
      portal.QueuePresetDeal(hands, each.leader, each.mission);
    }
    CreateRoomAndLoadScene(type, 2, game);
    for (const Case& each : cases) {
      SCOPED_TRACE(GetSceneName(game) + std::string(", room type ") + std::to_string(type) + ": " + each.name);
      result.reset();
      size_t turns = 0;
      auto play = [&] {
        if (player.Find("start") && player.CanPress("start")) player.Tap("start");
        if (player.HasToAct()) {
          if (turns < each.plays.size()) {
            player.PlayOrPass(Cards(each.plays[turns]));
            ++turns;
          } else {
            player.PlayOneStep();
          }
          stage.Advance(0.5s);
        }
        return result.has_value();
      };
      RunUntil("the result", play, 200);
      if (!result) return;
      std::string loss;
      RunUntil("the player's gold", [&] {
        Object* panel = player.Find("moneyParent");
        if (panel && panel->IsActive()) loss = panel->FindDescendant("lbLoserMoney")->Get<Label>()->text;
        return OwnSeat().player.gameMoney == portal.server.accounts.Find(account)->gold;
      });
      SaveScreenshot(GetSceneName(game) + std::to_string(type) + ' ' + each.name);
      int64_t sum = 0, won = 0;
      for (const auto& info : result->game_result_infos()) {
        sum += info.result_money();
        won = std::max(won, info.change_money());
      }
      EXPECT_EQ(sum, goldBefore);
      EXPECT_GT(won, 0);
      EXPECT_EQ(loss, game == GameType::TienlenVS ? ToCommaString(-won) : "");
    }
    player.Tap("leave");
    RunUntil("the lobby", [&] { return tableExitCount == 1; });
    tableExitCount = 0;
  }
  startListener.end();
  resultListener.end();
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

TEST_F(TienlenTableTest, AGuestPlaysTwoHandsAndLeaves) {
  CreateRoomAndLoadScene(0);
  int hands = 0, turns = 0;
  auto resultListener = User().AddListener<Tienlen::GameResultToC>([&](auto&, const auto&) { ++hands; });
  auto pickListener = User().AddListener<Tienlen::SelectTurnCardToC>([&](auto&, const auto&) { turns = 0; });
  int resultsSeen = 0;
  for (double end = GameTime() + 1500; hands < 2 && GameTime() < end;) {
    stage.Step();
    if (resultsSeen < hands) {
      ++resultsSeen;
      stage.Advance(4.3s);
      SaveScreenshot("result" + std::to_string(hands));
    }
    if (player.CanPress("start")) player.Tap("start");
    if (player.HasToAct()) {
      if (turns == 1) SaveScreenshot("turn" + std::to_string(hands));
      player.PlayOneStep();
      ++turns;
      stage.Advance(0.5s);
    }
  }
  resultListener.end();
  pickListener.end();
  EXPECT_EQ(hands, 2);
  EXPECT_GT(turns, 2);
  player.Tap("leave");
  RunUntil("the lobby", [&] { return tableExitCount == 1; });
  EXPECT_TRUE(portal.Errors().empty()) << portal.Errors()[0];
}

}  // namespace
}  // namespace plazio
