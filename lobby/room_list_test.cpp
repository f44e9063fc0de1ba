#include "core/popup_util.h"
#include "lobby/popup_create_room.h"
#include "lobby/room_form.h"
#include "lobby/room_row.h"
#include "lobby/testing.h"

namespace plazio {
namespace {

std::vector<int> Shown() {
  std::vector<int> numbers;
  Stage::current->Each<InfiniteListPopulator>([&](InfiniteListPopulator& list) {
    for (int i = 0; i < std::ssize(list.dataList); ++i) numbers.push_back(list.GetData<RoomItemInfo>(i).roomNo);
  });
  return numbers;
}

using Numbers = std::vector<int>;

TEST_SCENE(RoomsComeChangeAndGoUnderAFilter) {
  LobbyOnline lobby(*this);
  lobby.ComeBack({{7, 2, 1000, 1}, {3, 1, 1000, 2}, {5, 2, 5000, 2}, {9, 2, 1000, 3}});
  EXPECT_EQ(Shown(), (Numbers{3, 5, 7, 9}));
  auto update = [&](int type, const TestRoom& room) {
    Common::RoomUpdateToC message;
    message.set_type(type);
    *message.mutable_lobby_room_infos() = MakeRoom(room);
    lobby.Push(message);
  };
  update(0, {8, 0, 1000, 1});
  EXPECT_EQ(Shown(), (Numbers{3, 5, 7, 8, 9}));

  Object& filters = stage.Find("buttons");
  Step("only the lowest stake", [&] { finger.Tap(*filters.Children()[0]); });
  Step("only those where the winner takes all", [&] { finger.Tap(*filters.Children()[1]); });
  EXPECT_EQ(Shown(), (Numbers{7, 9}));
  update(0, {6, 2, 1000, 1});
  update(0, {2, 2, 5000, 1});
  EXPECT_EQ(Shown(), (Numbers{6, 7, 9}));
  update(1, {7, 2, 5000, 1});
  EXPECT_EQ(Shown(), (Numbers{6, 7, 9})) << "it stays under the finger";
  update(2, {9, 0, 0, 0});
  update(2, {3, 0, 0, 0});
  EXPECT_EQ(Shown(), (Numbers{6, 7}));

  Common::RoomListToC all;
  for (auto& room : std::vector<TestRoom>{{12, 2, 1000, 1}, {6, 2, 1000, 4}, {11, 0, 1000, 1}}) {
    *all.add_channel_room_infos() = MakeRoom(room);
  }
  lobby.Push(all);
  EXPECT_EQ(Shown(), (Numbers{6, 12}));
  for (int i = 0; i < 4; ++i) finger.Tap(*filters.Children()[0]);
  for (int i = 0; i < 3; ++i) finger.Tap(*filters.Children()[1]);
  EXPECT_EQ(Shown(), (Numbers{6, 11, 12})) << "behind the last option is none";
}

TEST_SCENE(TheRoomsOfXiTo) {
  LobbyOnline lobby(*this, GameType::Xito);
  lobby.ComeBack({{12, 3, 5000, 3, 5}, {13, 0, 2000, 5, 5, true}, {14, 1, 10'000, 1, 5}, {15, 2, 5000, 0, 5}});
  Step("who is there", [&] { finger.Tap(*stage.Find("item00001").FindBelow("players")); });
  EXPECT_TRUE(stage.Find("roomPlayers").IsActive());
  stage.Advance(0.2s);
}

TEST_SCENE(TheRoomsOfTienLenOneAgainstOne) {
  LobbyOnline lobby(*this, GameType::TienlenVS);
  lobby.ComeBack({{12, 3, 5000, 1, 2}, {13, 3, 2000, 2, 2}});
  Step("settings of quick play", [&] { finger.Tap(stage.Find("quickPlaySettings")); });
  stage.Advance(0.3s);
}

TEST_SCENE(QuickPlayAsksForWhatWasSet) {
  LobbyOnline lobby(*this, GameType::Kimbo);
  lobby.ComeBack({{12, 3, 5000, 1}});
  auto play = [&] {
    finger.Tap(stage.Find("quickPlay"));
    const auto room = *ReadPayload(lobby.Read<Base::AutoJoinRoomReq>()).Read<Common::JoinRoomInfo>();
    Base::AutoJoinRoomRes refused;
    lobby.Reply(refused);
    PopupUtil::FindPopup<PopupMessage>()->Hide();
    stage.Advance(0.5s);
    return std::pair(room.seed_money(), room.room_type());
  };
  EXPECT_EQ(play(), (std::pair<int64_t, int>(10'000, 0))) << "the channel's highest stake, at first";
  finger.Tap(stage.Find("quickPlaySettings"));
  stage.Advance(0.3s);
  auto& popup = PopupUtil::FindPopup<PopupCreateRoom>()->object;
  finger.Tap(*popup.FindBelow("seedMoneyButtons")->Children()[1]);
  finger.Tap(*popup.FindBelow("gameTypeButtons")->Children()[1]);
  Step("without missions", [&] { finger.Tap(*popup.FindBelow("option")); });
  stage.Advance(0.1s);
  Step("OK", [&] { finger.Tap(*popup.FindBelow("btnOK")); });
  stage.Advance(0.3s);
  EXPECT_EQ(play(), (std::pair<int64_t, int>(2000, 3)));
}

TEST(RoomFilter, MeansSomethingElseInEachGame) {
  struct Case {
    GameType game;
    RoomFilter filter;
    int roomType;
    size_t players;
    bool passes;
  };
  const std::vector<int64_t> stakes{1000, 5000};
  for (const Case& c : std::vector<Case>{{GameType::Xito, {0, 1, 0, 0}, 3, 0, true},  // seven cards
                                         {GameType::Xito, {0, 2, 0, 0}, 3, 0, false},
                                         {GameType::Xito, {0, 2, 0, 0}, 2, 0, true},
                                         {GameType::Xito, {0, 0, 0, 1}, 2, 0, false},  // without a discard
                                         {GameType::Xito, {0, 0, 0, 2}, 2, 0, true},
                                         {GameType::Tienlen, {0, 1, 0, 0}, 2, 0, true},
                                         {GameType::Tienlen, {0, 3, 0, 0}, 0, 0, true},
                                         {GameType::Tienlen, {0, 0, 1, 0}, 0, 2, true},  // begins with two players
                                         {GameType::Tuvo, {0, 1, 0, 0}, 0, 0, true},
                                         {GameType::Kimbo, {0, 4, 0, 0}, 3, 0, true},
                                         {GameType::Kimbo, {0, 0, 1, 0}, 0, 0, true},  // one player, or nobody yet
                                         {GameType::Kimbo, {0, 0, 2, 0}, 0, 1, false},
                                         {GameType::Tuvo, {2, 0, 0, 0}, 0, 0, false}}) {
    RoomItemInfo room;
    room.roomType = c.roomType;
    room.seedMoney = 1000;
    room.playerInfos.resize(c.players);
    EXPECT_EQ(c.filter.Passes(room, c.game, stakes), c.passes)
        << int(c.game) << ": " << c.filter.playType << c.filter.players << c.filter.discardMode << ", " << c.roomType;
  }
}

}  // namespace
}  // namespace plazio
