// One client sends anything at any time, and connections are lost. The other players' hands must follow the rules, the
// sum of gold must stay the same, and a player who returns must see what the table holds.
#include <sys/socket.h>
#include <unistd.h>

#include <set>

#include "portal/mail.h"
#include "portal/tienlen_gambler_testing.h"
#include "protocol/limits.h"

namespace plazio {
namespace {

struct RuleChecker {  // Checks that the messages which a player receives follow the rules of a hand.
  explicit RuleChecker(TienlenGambler& player) {
    player.user->AddListener<Tienlen::StartGameToC>([this, &player](auto&, auto) {
      knownCards.clear();
      for (const CardData& card : player.hand) knownCards.insert(card.GetServerData());
      silentSeconds = 0;
    });
    player.user->AddListener<Tienlen::NoticeTurnToC>([this](auto&, auto notice) {
      turnSeat = notice.turn_seat_index();
      silentSeconds = 0;
    });
    player.user->AddListener<Tienlen::TurnResultToC>([this, &player](auto&, auto result) {
      EXPECT_EQ(result.turn_seat_index(), std::exchange(turnSeat, -1));
      for (int card : result.throw_cards()) {
        EXPECT_EQ(knownCards.insert(card).second, result.turn_seat_index() != player.seat) << "card " << card;
      }
    });
    player.user->AddListener<Tienlen::GameResultToC>([this, &player](auto&, auto result) {
      ++finishedHands;
      int64_t sum = 0;
      for (auto& info : result.game_result_infos()) {
        sum += info.change_money();
        EXPECT_GE(info.result_money(), 0);
      }
      EXPECT_EQ(sum, 0);
      silentSeconds = 0;
    });
  }
  std::set<int> knownCards;  // the player's own cards, and all that were played
  int turnSeat = -1, finishedHands = 0;
  double silentSeconds = 0;  // seconds without a message
};

struct HostileClientTest : TableTest {
  int64_t tu = portal.MakeAccount("Tú");
  void JoinAndOpenTable(Gambler& player, const std::string& room) {
    player.EnterChannel();
    if (player.JoinRoom(room).starts_with("sits")) player.OpenTable();
  }

  Tienlen::ThrowCardToS RandomThrow(const TienlenGambler& player) {  // some of the player's own cards, or random ones
    Tienlen::ThrowCardToS thrown;
    if (RandomInt(0, 3)) {
      for (const CardData& card : player.hand) {
        if (!RandomInt(0, 4)) thrown.add_throw_cards(card.GetServerData());
      }
    } else {
      for (int i = RandomInt(0, 4); i > 0; --i) thrown.add_throw_cards(RandomInt(-2, 60));
    }
    thrown.set_istimeout(!RandomInt(0, 9));
    return thrown;
  }
  void SendRandomMessage(TienlenGambler& rogue, const std::string& room) {
    UserAgent& user = *rogue.user;
    switch (RandomInt(0, 16)) {
      case 0: return user.Send(Aiocommon::AIOReadyGameToS());
      case 1: return user.Send(Tienlen::StartGameToS());
      case 2: return user.Send(Tienlen::ResumedGameToS());
      case 3: return user.Send(Common::ExitRoomToS());
      case 4: return user.Send(Common::ExitChannelToS());
      case 5: return user.Send(RandomThrow(rogue));
      case 6: return void(user.Request(Tienlen::RoomInfoRequest()));
      case 7: return void(user.Request(Common::UserInfoRequest()));
      case 8: return void(user.Request(Common::EnterAppReq()));
      case 9:
        return user.JoinRoom(RandomInt(0, 2) ? room : "TIENLEN:FREE-1#" + std::to_string(RandomInt(0, 9)), Payload());
      case 10: return user.CreateRoom(Payload().Add(MakeJoinInfo(100, RandomInt(-1, 3), RandomInt(1, 5))));
      case 11: {
        Tienlen::SelectCardToS pick;
        pick.set_card_index(RandomInt(-2, 12));
        return user.Send(pick);
      }
      case 12: {
        Tienlen::TienLenTimeOutExitToS away;
        away.set_istimeoutexit(RandomInt(0, 1));
        return user.Send(away);
      }
      case 13: {
        Common::ExpressFeelingToS feeling;
        feeling.set_feeling_type(RandomInt(0, 7));
        feeling.set_to_seat_index(RandomInt(-1, 5));
        return user.Send(feeling);
      }
      case 14: {
        Common::EnterLobbyReq lobby;
        lobby.set_game_type(Common::GameType(RandomInt(0, 6)));
        return void(user.Request(lobby));
      }
      case 15: {
        Common::EnterChannelToS channel;
        channel.set_channel_id(RandomInt(0, 2) ? "TIENLEN:FREE-1" : "TIENLEN:AMA-1");
        return user.Send(channel);
      }
      default:
        if (!RandomInt(0, 9)) rogue.Reconnect();
    }
  }
};

// Runs for 1000 seconds of game time, or for PLAZIO_UNRULY seconds.
TEST_F(HostileClientTest, OneUnrulyPlayerCannotHarmTheOthers) {
  TienlenGambler one(*this, minh, "phone"), two(*this, lan, "tablet"), rogue(*this, tu, "rogue");
  one.isAutoReady = two.isAutoReady = true;
  rogue.isIdle = true;
  RuleChecker witness(one);
  one.EnterChannel();
  const std::string room = one.CreateRoom(MakeJoinInfo(100, 0)).substr(5, 16);
  one.OpenTable();
  JoinAndOpenTable(two, room);

  const char* seconds = std::getenv("PLAZIO_UNRULY");
  for (double time = seconds ? std::atof(seconds) : 1000; time > 0; time -= 0.1) {
    RunUntil([] { return false; }, 0.1);
    SendRandomMessage(rogue, room);
    rogue.events.clear();
    if (!RandomInt(0, 300)) two.Reconnect();
    if (auto seat = portal.server.rooms->FindSeat(lan); !seat) {
      JoinAndOpenTable(two, room);
    } else if (!(*seat).hasTableOpen) {
      two.OpenTable();
    }
    if (!RandomInt(0, 20)) {
      for (Gambler* player : {&one, &two}) {
        auto seat = portal.server.rooms->FindSeat(player->account);
        if (!seat) continue;
        ASSERT_TRUE(WaitUntil([&] { return player->ClientSnapshot() == player->TableSnapshot(*seat.room->table); }))
            << player->ClientSnapshot() << '\n'
            << player->TableSnapshot(*seat.room->table);
      }
    }
    witness.silentSeconds += 0.1;
    ASSERT_LT(witness.silentSeconds, 45) << "after " << witness.finishedHands << " hands";
  }
  EXPECT_GT(witness.finishedHands, 3);
  std::erase_if(portal.Errors(), [](auto& error) { return error.ends_with("is not offered here"); });
}

TEST_F(HostileClientTest, TienLenTablesGoOnThroughAllDisruptions) {
  TienlenGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
  for (int type = 0; type < 3; ++type) PlayWithDisruptions(one, two, MakeJoinInfo(100, type), 5 * (type + 1));
}

// ---- nobody makes the others wait ------------------------------------------------------------------
TEST_F(HostileClientTest, ChatMessagesSentTooFastAreDropped) {
  TienlenGambler one(*this, minh, "phone"), rogue(*this, tu, "rogue");
  one.EnterChannel();
  const std::string room = one.CreateRoom(MakeJoinInfo(100, 0)).substr(5, 16);
  one.OpenTable();
  JoinAndOpenTable(rogue, room);
  int heard = 0, told = 0;
  one.user->AddListener<Common::ChatMessageToC>([&](auto&, const auto&) { ++heard; });
  one.user->AddListener<Common::EmoticonToC>([&](auto&, const auto&) { ++heard; });
  one.user->AddListener<Common::NewMailAlarmToC>([&](auto&, const auto&) { ++heard; });
  rogue.user->AddListener<Common::BroadcastNoticeToC>([&](auto&, const auto&) { ++told; });
  auto talk = [&] {
    for (int i = 0; i < 30; ++i) {
      Common::ChatMessageToS line;
      line.set_message("!");
      rogue.user->Send(line);
      Common::EmoticonToS face;
      face.set_emoticon_type(1);
      rogue.user->Send(face);
      Common::SendMailRequest letter;
      letter.set_receiver_id("G" + std::to_string(minh));
      letter.set_mail_category(Common::MailInfo::SEND_MESSAGE);
      letter.set_mail_message("!");
      rogue.user->Send(letter);
    }
    DeliverAllMessages();
  };
  talk();
  EXPECT_EQ(heard, 5);
  EXPECT_EQ(told, 1);
  Advance(1);
  talk();
  EXPECT_EQ(heard, 6);
  EXPECT_EQ(told, 1);
}

TEST_F(HostileClientTest, AChatMessageIsAlwaysOneLine) {
  TienlenGambler one(*this, minh, "phone"), rogue(*this, tu, "rogue");
  Account talker = portal.server.accounts.Find(tu).value();
  talker.level = maxSilentLevel + 1;
  portal.server.accounts.Save(talker);
  std::vector<std::string> heard;
  const auto listen = [&](auto&, const auto& line) { heard.push_back(line.message()); };
  one.user->AddListener<Common::ChannelChatMessageToC>(listen);
  one.user->AddListener<Common::ChatMessageToC>(listen);
  const std::string pilot = "\U0001F469\u200d\u2708\ufe0f";  // one emoji made of several code points
  const auto say = [&](auto line) {
    for (const std::string& words :
         {std::string("!\n\n\n"), std::string("!\u2029!"), std::string("\u202ehniM"), pilot}) {
      line.set_message(words);
      rogue.user->Send(line);
    }
    DeliverAllMessages();
    EXPECT_EQ(std::exchange(heard, {}), std::vector{pilot});
  };
  one.EnterChannel();
  rogue.EnterChannel();
  say(Common::ChannelChatMessageToS());
  const std::string room = one.CreateRoom(MakeJoinInfo(100, 0)).substr(5, 16);
  one.OpenTable();
  rogue.JoinRoom(room);
  say(Common::ChatMessageToS());
}

TEST_F(HostileClientTest, AFloodOfMessagesDelaysOnlyItsSender) {
  TestClient one(*this, "phone"), rogue(*this, "rogue");
  one.SignIn(minh);
  rogue.SignIn(tu);
  auto heard = [&] {
    return std::ranges::count_if(portal.Trace(), [](auto& line) { return line.starts_with("> FreeGoldToS"); });
  };
  portal.server.options.hasRateLimits = true;
  for (int i = 0; i < 1000; ++i) rogue.user->Send(Common::FreeGoldToS());
  for (int i = 0; i < 20; ++i) one.Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  EXPECT_GT(heard(), 80) << "an app sends many messages when it starts";
  EXPECT_LT(heard(), 400);
  std::erase_if(portal.Errors(), [](auto&) { return true; });
}

TEST_F(HostileClientTest, RequestsForSeatsAreLimited) {
  TienlenGambler one(*this, minh, "phone"), rogue(*this, tu, "rogue");
  one.EnterChannel();
  const std::string room = one.CreateRoom(MakeJoinInfo(100, 0, 4, "9876")).substr(5, 16);
  portal.server.options.hasRateLimits = true;
  rogue.EnterChannel();
  const auto comesAndGoes = [&] {
    const bool isIn = rogue.JoinRoom(room, "9876").starts_with("sits");
    rogue.user->Send(Common::ExitRoomToS());
    return isIn;
  };
  for (int i = 0; i < 3; ++i) EXPECT_EQ(rogue.JoinRoom(room, "1234"), "stands RetPasswordWrong");
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(comesAndGoes());
  EXPECT_FALSE(comesAndGoes());
  EXPECT_EQ(rogue.CreateRoom(MakeJoinInfo(100, 0)), "stands RetFail");
  rogue.Reconnect();
  rogue.EnterChannel();
  EXPECT_FALSE(comesAndGoes()) << "a new connection does not reset the limit";
  Advance(1);
  EXPECT_TRUE(comesAndGoes());
}

struct ManyConnectionsTest : HostileClientTest {  // connections of strangers, from another address
  ~ManyConnectionsTest() override {
    for (int line : sockets) close(line);
  }
  void OpenConnection(int port) { sockets.push_back(OpenSocket(port, "127.0.0.2")); }
  static void SendPings(int line, int number, int times) {
    Base::Header ping;
    ping.set_msg_name("Ping");
    ping.set_seq(number);
    std::string bytes;
    for (int i = 0; i < times; ++i) bytes += EncodeFrame(ping, "");
    send(line, bytes.data(), bytes.size(), MSG_NOSIGNAL);
  }
  auto CountInTrace(const char* what) { return std::ranges::count(portal.Trace(), what); }
  int CountClosed() {
    char bytes[1 << 12];
    return int(
        std::ranges::count_if(sockets, [&](int line) { return !recv(line, bytes, sizeof bytes, MSG_DONTWAIT); }));
  }
  std::vector<int> sockets;
};

TEST_F(ManyConnectionsTest, ManyConnectionsOfOneAddressDelayNobodyElse) {
  for (int i = 0; i < 30; ++i) OpenConnection(portal.GamePort());
  sockets.push_back(OpenSocket(portal.GamePort()));
  ASSERT_TRUE(WaitUntil([&] { return portal.server.FindConnection(31); }));
  for (int line : sockets) SendPings(line, 1, 200);
  SendPings(sockets.back(), 2, 1);
  ASSERT_TRUE(WaitUntil([&] { return CountInTrace("> Ping 2"); }));
  EXPECT_LT(CountInTrace("> Ping 1"), 1000) << "most of the 6000 pings must still wait";
}

TEST_F(ManyConnectionsTest, OneAddressCannotUseUpAllConnections) {
  constexpr int most = 300;  // connections per address
  for (int i = 0; i < most / 2 + 10; ++i) {
    OpenConnection(portal.GamePort());
    OpenConnection(portal.HttpPort());
  }
  EXPECT_TRUE(WaitUntil([this] { return CountClosed() == 20; }));
  TestClient one(*this, "phone");
  one.SignIn(minh);
}

TEST_F(ManyConnectionsTest, AClientThatNeverReadsIsDisconnected) {
  // Some connections get more than the system buffers, but less than closes them at once.
  constexpr int count = 30, step = 250'000;
  for (int i = 0; i < count; ++i) OpenConnection(portal.GamePort());
  ASSERT_TRUE(WaitUntil([&] { return portal.server.FindConnection(count); }));
  portal.server.sockets.timeoutSeconds = 0.1;
  for (int i = 0; i < count; ++i) {
    for (int line = i + 1; line <= count; ++line) portal.server.sockets.Send(line, std::string(step, 'x'));
    for (int frame = 0; frame < 10; ++frame) RunFrame();
  }
  for (int line = 1; line <= count; ++line) portal.server.CloseConnection(line);
  for (int line : sockets) SendPings(line, 1, 1);
  EXPECT_TRUE(WaitUntil([&] {
    for (int line = 1; line <= count; ++line) {
      if (portal.server.FindConnection(line)) return false;
    }
    return true;
  }));
  EXPECT_EQ(CountInTrace("> Ping 1"), 0) << "messages from a closed connection are ignored";
}

TEST_F(HostileClientTest, AClientThatNeverAuthenticatesIsDisconnected) {
  const int socket = OpenSocket(portal.GamePort());
  ASSERT_TRUE(WaitUntil([&] { return portal.server.FindConnection(1); }));
  portal.server.FindConnection(1)->lastReceivedAt -= 20;
  Base::Header ping;
  ping.set_msg_name("Ping");
  const std::string frame = EncodeFrame(ping, "");
  send(socket, frame.data(), frame.size(), 0);
  EXPECT_TRUE(WaitUntil([&] { return !portal.server.FindConnection(1); }));
  close(socket);
}

TEST_F(HostileClientTest, CreatingManyRoomsInABurstDelaysNobodyElse) {
  TestClient one(*this, "phone");
  TienlenGambler rogue(*this, tu, "rogue");
  one.SignIn(minh);
  rogue.EnterChannel();
  Base::CreateRoomReq room;
  *room.add_payload() = ToPayloadEntry(Packet(MakeJoinInfo(100, 0)));
  for (int i = 0; i < 1000; ++i) {
    rogue.user->Send(room);
    rogue.user->Send(Common::ExitRoomToS());
  }
  one.Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  EXPECT_LT(std::ranges::count(portal.Trace(), "> CreateRoomReq 0"), 900);
}

TEST_F(HostileClientTest, CheckingManyPasswordsAtOnceDelaysNobodyElse) {
  TestClient one(*this, "phone"), rogue(*this, "rogue");
  one.SignIn(minh);
  rogue.SignIn(tu);
  Common::CreateSafeMoneyServicePasswordRequest made;
  made.set_password("123456");
  rogue.Ask<Common::CreateSafeMoneyServicePasswordReply>(made);
  int answers = 0, right = 0, wrong = 0;
  rogue.user->AddListener<Common::CheckSafeMoneyServicePasswordReply>([&](auto&, const auto& answer) {
    ++answers;
    right += answer.ret_code() == answer.SUCCESS;
    wrong += answer.ret_code() == answer.FAIL;
  });
  Common::CheckSafeMoneyServicePasswordRequest check;
  check.set_password("123456");
  for (int i = 0; i < 60; ++i) rogue.user->Send(check);
  DeliverAllMessages();
  EXPECT_LT(right, 3) << "other clients are served between the checks";
  EXPECT_GE(answers, 40) << "requests above the limit are refused at once";
  EXPECT_EQ(wrong, 0) << "a refused request must not call the password wrong";
  EXPECT_TRUE(WaitUntil([&] { return right > 0; }));
}

TEST_F(HostileClientTest, HugeListsInRequestsAreNotProcessed) {
  TestClient rogue(*this, "rogue");
  rogue.SignIn(tu);
  Common::ClaimMultiPlazioMissionBonusRequest missions;
  for (int i = 0; i < 30'000; ++i) missions.add_ids(1);
  EXPECT_LT(rogue.Ask<Common::ClaimMultiPlazioMissionBonusResponse>(missions).ids_size(), 100);
  Mailboxes(portal.server).SendMail(tu, {.gold = 5});
  Common::ReceiveMailItemRequest gifts;
  gifts.mutable_mail_sids()->Resize(30'000, 0);
  gifts.add_mail_sids(1);
  EXPECT_EQ(rogue.Ask<Common::ReceiveMailItemReply>(gifts).mail_sids_size(), 0);
  const std::string parts = [] {
    std::string all;
    while (all.size() < 1'000'000) all += "\r\n--x";
    return all;
  }();
  EXPECT_EQ(SendHttpRequest("POST", "/server/api/v3/user/ChangeAvatar", parts,
                            {{"Content-Type", "multipart/form-data; boundary=x"}})
                .status,
            200);
}

}  // namespace
}  // namespace plazio
