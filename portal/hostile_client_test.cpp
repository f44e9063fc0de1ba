// Tests that a hostile client can neither harm nor delay other players.
#include <sys/socket.h>
#include <unistd.h>

#include <set>

#include "engine/run/environment.h"
#include "portal/mail.h"
#include "portal/tienlen_gambler_testing.h"
#include "protocol/limits.h"

namespace plazio {
namespace {

constexpr int64_t stake = 100;

// Checks that the messages that a player receives follow the rules of a hand.
struct RuleChecker {
  explicit RuleChecker(TienlenGambler& player) {
    player.user->AddListener<Tienlen::StartGameToC>([this, &player](auto&, auto) {
      ownAndPlayedCards.clear();
      for (const CardData& card : player.hand) ownAndPlayedCards.insert(card.GetServerData());
      secondsWithoutProgress = 0;
    });
    player.user->AddListener<Tienlen::NoticeTurnToC>([this](auto&, auto notice) {
      turnSeat = notice.turn_seat_index();
      secondsWithoutProgress = 0;
    });
    player.user->AddListener<Tienlen::TurnResultToC>([this, &player](auto&, auto result) {
      EXPECT_EQ(result.turn_seat_index(), turnSeat);
      turnSeat = -1;
      for (int card : result.throw_cards()) {
        // The set has this player's cards and all played cards. So only cards that others play are new.
        const bool isNew = ownAndPlayedCards.insert(card).second;
        EXPECT_EQ(isNew, result.turn_seat_index() != player.seat) << "card " << card;
      }
    });
    player.user->AddListener<Tienlen::GameResultToC>([this](auto&, auto result) {
      ++finishedHands;
      int64_t sum = 0;
      for (auto& info : result.game_result_infos()) {
        sum += info.change_money();
        EXPECT_GE(info.result_money(), 0);
      }
      EXPECT_EQ(sum, 0);
      secondsWithoutProgress = 0;
    });
  }
  std::set<int> ownAndPlayedCards;  // of this hand; card numbers of the protocol
  int turnSeat = -1, finishedHands = 0;
  double secondsWithoutProgress = 0;  // since a hand or a turn last started, or a hand ended
};

struct HostileClientTest : TableTest {
  int64_t tu = portal.MakeAccount("Tú");
  // Returns the id of the room.
  std::string OpenNewTable(Gambler& player) {
    player.EnterChannel();
    player.CreateRoom(MakeJoinInfo(stake, TienlenRoomType::Ranking));
    player.SendTableOpened();
    return player.RoomId();
  }
  void TryJoinTable(Gambler& player, const std::string& room) {
    player.EnterChannel();
    if (player.JoinRoom(room).starts_with("sits")) player.SendTableOpened();
  }
  void ReturnToRoom(Gambler& player, const std::string& room) {
    const Rooms::RoomSeat seat = portal.server.rooms->FindSeat(player.account);
    if (!seat) {
      TryJoinTable(player, room);
    } else if (!seat->hasTableOpen) {
      player.SendTableOpened();
    }
  }

  // Makes a message that throws some of the player's own cards, or random card numbers.
  Tienlen::ThrowCardToS RandomThrow(const TienlenGambler& player) {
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
  // Sends a message with random values, some of which are out of range. Rarely reconnects instead.
  void SendRandomMessage(TienlenGambler& hostile, const std::string& room) {
    UserAgent& user = *hostile.user;
    switch (RandomInt(0, 16)) {
      case 0: return user.Send(Aiocommon::AIOReadyGameToS());
      case 1: return user.Send(Tienlen::StartGameToS());
      case 2: return user.Send(Tienlen::ResumedGameToS());
      case 3: return user.Send(Common::ExitRoomToS());
      case 4: return user.Send(Common::ExitChannelToS());
      case 5: return user.Send(RandomThrow(hostile));
      case 6: user.Request(Tienlen::RoomInfoRequest()); return;
      case 7: user.Request(Common::UserInfoRequest()); return;
      case 8: user.Request(Common::EnterAppReq()); return;
      case 9:
        return user.JoinRoom(RandomInt(0, 2) ? room : "TIENLEN:FREE-1#" + std::to_string(RandomInt(0, 9)), Payload());
      case 10: return user.CreateRoom(Payload().Add(MakeJoinInfo(stake, RandomInt(-1, 3), RandomInt(1, 5))));
      case 11: {
        Tienlen::SelectCardToS pick;
        pick.set_card_index(RandomInt(-2, 12));
        return user.Send(pick);
      }
      case 12: {
        Tienlen::TienLenTimeOutExitToS afk;
        afk.set_istimeoutexit(RandomInt(0, 1));
        return user.Send(afk);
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
        user.Request(lobby);
        return;
      }
      case 15: {
        Common::EnterChannelToS channel;
        channel.set_channel_id(RandomInt(0, 2) ? "TIENLEN:FREE-1" : "TIENLEN:AMA-1");
        return user.Send(channel);
      }
      default:
        if (!RandomInt(0, 9)) hostile.Reconnect();
    }
  }
};

// Runs for 1000 seconds of game time, or for PLAZIO_TEST_SECONDS.
TEST_F(HostileClientTest, RandomMessagesDoNotHarmOtherPlayers) {
  TienlenGambler one(*this, minh, "phone"), two(*this, lan, "tablet"), hostile(*this, tu, "hostile");
  one.getsReadyAndStartsHands = true;
  two.getsReadyAndStartsHands = true;
  hostile.isPlayedByTest = true;
  RuleChecker checker(one);
  const std::string room = OpenNewTable(one);
  TryJoinTable(two, room);

  constexpr double stepSeconds = 0.1;
  const double testSeconds = engine::IntFromEnvironment("PLAZIO_TEST_SECONDS", 1000);
  for (double remaining = testSeconds; remaining > 0; remaining -= stepSeconds) {
    RunFor(Seconds(stepSeconds));
    SendRandomMessage(hostile, room);
    if (!RandomInt(0, 300)) two.Reconnect();
    ReturnToRoom(two, room);
    if (!RandomInt(0, 20)) {
      WaitForSameHandState(one);
      WaitForSameHandState(two);
      if (HasFatalFailure()) return;
    }
    checker.secondsWithoutProgress += stepSeconds;
    constexpr double maxSecondsWithoutProgress = 45;  // longer than any turn
    ASSERT_LT(checker.secondsWithoutProgress, maxSecondsWithoutProgress)
        << "after " << checker.finishedHands << " hands";
  }
  EXPECT_GT(checker.finishedHands, 3);
  // The portal logs this error for messages on a connection that is not logged in.
  std::erase_if(portal.Errors(), [](auto& error) { return error.ends_with("is not offered here"); });
}

struct FastChatTest : HostileClientTest {
  FastChatTest() {
    TryJoinTable(hostile, OpenNewTable(one));
    one.user->AddListener<Common::ChatMessageToC>([this](auto&, const auto&) { ++received; });
    one.user->AddListener<Common::EmoticonToC>([this](auto&, const auto&) { ++received; });
    one.user->AddListener<Common::NewMailAlarmToC>([this](auto&, const auto&) { ++received; });
    hostile.user->AddListener<Common::BroadcastNoticeToC>([this](auto&, const auto&) { ++warnings; });
  }
  void SendManyMessages() {
    Common::ChatMessageToS line;
    line.set_message("!");
    Common::EmoticonToS emoticon;
    emoticon.set_emoticon_type(1);
    Common::SendMailRequest mail;
    mail.set_receiver_id(PlazioIdOf(minh));
    mail.set_mail_category(Common::MailInfo::SEND_MESSAGE);
    mail.set_mail_message("!");
    for (int i = 0; i < 30; ++i) {
      hostile.user->Send(line);
      hostile.user->Send(emoticon);
      hostile.user->Send(mail);
    }
    DeliverAllMessages();
  }
  TienlenGambler one{*this, minh, "phone"}, hostile{*this, tu, "hostile"};
  int received = 0;  // by the other player
  int warnings = 0;  // to the sender
};

// A player can send five messages at once, and then one per second.
TEST_F(FastChatTest, ChatMessagesSentTooFastAreDropped) {
  SendManyMessages();
  EXPECT_EQ(received, 5);
  AdvanceClock(1s);
  SendManyMessages();
  EXPECT_EQ(received, 5 + 1);
}

TEST_F(FastChatTest, APlayerIsWarnedOnceUntilTheySlowDown) {
  SendManyMessages();
  EXPECT_EQ(warnings, 1);
  AdvanceClock(1s);  // the player may send one more message
  SendManyMessages();
  EXPECT_EQ(warnings, 1);
  AdvanceClock(6s);  // long enough to send five messages at once again
  SendManyMessages();
  EXPECT_EQ(warnings, 2);
}

TEST_F(HostileClientTest, AChatMessageWithControlCharactersIsDropped) {
  TienlenGambler one(*this, minh, "phone"), hostile(*this, tu, "hostile");
  ChangeAccountExceptBalances(tu, [](Account& player) { player.level = maxLevelMutedInChannels + 1; });
  std::vector<std::string> received;
  const auto listen = [&](auto&, const auto& line) { received.push_back(line.message()); };
  one.user->AddListener<Common::ChannelChatMessageToC>(listen);
  one.user->AddListener<Common::ChatMessageToC>(listen);
  const std::string pilot = "\U0001F469\u200d\u2708\ufe0f";  // one emoji made of several code points
  const std::string lineBreaks = "!\n\n\n", paragraphBreak = "!\u2029!", rightToLeft = "\u202ehniM";
  // Sends all texts. Only the emoji may arrive.
  const auto sendTexts = [&](auto message) {
    for (const std::string& text : {lineBreaks, paragraphBreak, rightToLeft, pilot}) {
      message.set_message(text);
      hostile.user->Send(message);
    }
    DeliverAllMessages();
    EXPECT_EQ(std::exchange(received, {}), std::vector{pilot});
  };
  one.EnterChannel();
  hostile.EnterChannel();
  sendTexts(Common::ChannelChatMessageToS());
  hostile.JoinRoom(OpenNewTable(one));
  sendTexts(Common::ChatMessageToS());
}

TEST_F(HostileClientTest, AFloodOfMessagesDelaysOnlyItsSender) {
  TestClient one(*this, "phone"), hostile(*this, "hostile");
  one.ConnectAndLogin(minh);
  hostile.ConnectAndLogin(tu);
  auto handledMessages = [&] {
    return std::ranges::count_if(portal.Trace(), [](auto& line) { return line.starts_with("> FreeGoldToS"); });
  };
  portal.server.options.limitsRequestRate = true;
  for (int i = 0; i < 1000; ++i) hostile.user->Send(Common::FreeGoldToS());
  for (int i = 0; i < 20; ++i) one.Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  // The first 100 messages are handled immediately. Of the rest, the server handles 50 per second.
  EXPECT_GT(handledMessages(), 80) << "the limit would delay an app that sends many messages when it starts";
  EXPECT_LT(handledMessages(), 400) << "the flood was not slowed down";
}

TEST_F(HostileClientTest, RequestsForSeatsAreLimited) {
  TienlenGambler one(*this, minh, "phone"), hostile(*this, tu, "hostile");
  one.EnterChannel();
  one.CreateRoom(MakeJoinInfo(stake, TienlenRoomType::Ranking, /*maxPlayers=*/4, "9876"));
  const std::string room = one.RoomId();
  portal.server.options.limitsRequestRate = true;
  hostile.EnterChannel();
  const auto joinAndLeave = [&] {
    const bool hasJoined = hostile.JoinRoom(room, "9876").starts_with("sits");
    hostile.user->Send(Common::ExitRoomToS());
    return hasJoined;
  };
  // Five requests for seats are allowed together, and then one per second. A wrong password also counts.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(hostile.JoinRoom(room, "1234"), "noSeat RetPasswordWrong");
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(joinAndLeave());
  EXPECT_FALSE(joinAndLeave());
  EXPECT_EQ(hostile.CreateRoom(MakeJoinInfo(stake, TienlenRoomType::Ranking)), "noSeat RetFail");
  hostile.Reconnect();
  hostile.EnterChannel();
  EXPECT_FALSE(joinAndLeave()) << "a new connection reset the limit";
  AdvanceClock(1s);
  EXPECT_TRUE(joinAndLeave());
}

// Opens many connections from another IP address. The portal numbers connections to its game port from 1 on.
struct ManyConnectionsTest : HostileClientTest {
  ~ManyConnectionsTest() override {
    for (int socket : sockets) close(socket);
  }
  void OpenHostileConnection(int port) { sockets.push_back(OpenConnectedSocket(port, "127.0.0.2")); }
  // Sends the same ping `count` times. When the portal handles a ping, its trace gets the line "> Ping `seq`".
  static void SendIdenticalPings(int socket, int seq, int count) {
    Base::Header ping;
    ping.set_msg_name("Ping");
    ping.set_seq(seq);
    std::string bytes;
    for (int i = 0; i < count; ++i) bytes += EncodeFrame(ping, "");
    send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
  }
  auto CountInTrace(const char* line) { return std::ranges::count(portal.Trace(), line); }
  int CountClosed() {
    char bytes[1 << 12];
    const auto isClosed = [&](int socket) { return recv(socket, bytes, sizeof bytes, MSG_DONTWAIT) == 0; };
    return int(std::ranges::count_if(sockets, isClosed));
  }
  std::vector<int> sockets;
};

TEST_F(ManyConnectionsTest, ManyConnectionsOfOneAddressDelayNoOtherClient) {
  constexpr int hostileConnections = 30;
  for (int i = 0; i < hostileConnections; ++i) OpenHostileConnection(portal.GamePort());
  sockets.push_back(OpenConnectedSocket(portal.GamePort()));  // the other client, with an address of its own
  ASSERT_TRUE(WaitUntil([&] { return portal.server.FindConnection(hostileConnections + 1); }));
  for (int socket : sockets) SendIdenticalPings(socket, /*seq=*/1, /*count=*/200);
  SendIdenticalPings(sockets.back(), /*seq=*/2, /*count=*/1);  // the other client's last ping
  ASSERT_TRUE(WaitUntil([&] { return CountInTrace("> Ping 2"); }));
  EXPECT_LT(CountInTrace("> Ping 1"), 1000) << "the other client had to wait for most of the 6000 pings";
}

TEST_F(ManyConnectionsTest, OneAddressCannotUseUpAllConnections) {
  constexpr int maxConnectionsPerAddress = 300, extraConnections = 20;
  for (int i = 0; i < (maxConnectionsPerAddress + extraConnections) / 2; ++i) {
    OpenHostileConnection(portal.GamePort());
    OpenHostileConnection(portal.HttpPort());
  }
  EXPECT_TRUE(WaitUntil([this] { return CountClosed() == extraConnections; }));
  TestClient one(*this, "phone");
  one.ConnectAndLogin(minh);
}

TEST_F(ManyConnectionsTest, AConnectionClosesEvenIfTheClientNeverReads) {
  // Connection number n gets n messages. So some connections get more data than the system can buffer, but not so much
  // that the server closes them immediately.
  constexpr int connectionCount = 30, bytesPerMessage = 250'000;
  for (int i = 0; i < connectionCount; ++i) OpenHostileConnection(portal.GamePort());
  ASSERT_TRUE(WaitUntil([&] { return portal.server.FindConnection(connectionCount); }));
  portal.server.sockets.maxTransferSeconds = 0.1;
  for (int i = 0; i < connectionCount; ++i) {
    for (int id = i + 1; id <= connectionCount; ++id) portal.server.sockets.Send(id, std::string(bytesPerMessage, 'x'));
    for (int frame = 0; frame < 10; ++frame) RunFrame();  // the server passes the messages to the system
  }
  for (int id = 1; id <= connectionCount; ++id) portal.server.CloseAfterSending(id);
  for (int socket : sockets) SendIdenticalPings(socket, /*seq=*/1, /*count=*/1);
  EXPECT_TRUE(WaitUntil([&] {
    for (int id = 1; id <= connectionCount; ++id) {
      if (portal.server.FindConnection(id)) return false;
    }
    return true;
  }));
  EXPECT_EQ(CountInTrace("> Ping 1"), 0) << "the portal handled a message from a closed connection";
}

TEST_F(ManyConnectionsTest, OtherMessagesInThePacketAreDroppedAfterTheConnectionIsClosed) {
  bool isClosedByTimer = false;
  portal.server.AddHandler<Base::Ping>(Needs::Nothing, [&](Call& call, const Base::Ping&) {
    const auto close = [&server = call.server, id = call.connection.id] { server.CloseAfterSending(id); };
    if (isClosedByTimer) {
      call.server.RunAfter(0, close);  // due timers run before the next message is handled
    } else {
      close();
    }
  });
  for (const int connection : {1, 2}) {
    isClosedByTimer = connection == 2;
    OpenHostileConnection(portal.GamePort());
    ASSERT_TRUE(WaitUntil([&] { return portal.server.FindConnection(connection); }));
    SendIdenticalPings(sockets.back(), /*seq=*/connection, /*count=*/3);
    EXPECT_TRUE(WaitUntil([&] { return !portal.server.FindConnection(connection); }));
  }
  EXPECT_EQ(CountInTrace("> Ping 1"), 1) << "a message was handled after a handler had closed the connection";
  EXPECT_EQ(CountInTrace("> Ping 2"), 1) << "a message was handled after a timer had closed the connection";
}

TEST_F(HostileClientTest, AClientThatNeverAuthenticatesIsDisconnected) {
  const int socket = OpenConnectedSocket(portal.GamePort());
  constexpr int firstConnection = 1;
  constexpr double longerThanTimeoutSeconds = 20;
  ASSERT_TRUE(WaitUntil([&] { return portal.server.FindConnection(firstConnection); }));
  portal.server.FindConnection(firstConnection)->lastReceivedAt -= longerThanTimeoutSeconds;
  // A ping does not extend the time that the client has for authenticating.
  Base::Header ping;
  ping.set_msg_name("Ping");
  const std::string frame = EncodeFrame(ping, "");
  send(socket, frame.data(), frame.size(), 0);
  EXPECT_TRUE(WaitUntil([&] { return !portal.server.FindConnection(firstConnection); }));
  close(socket);
}

TEST_F(HostileClientTest, CreatingManyRoomsDelaysNoOtherClient) {
  TestClient one(*this, "phone");
  TienlenGambler hostile(*this, tu, "hostile");
  one.ConnectAndLogin(minh);
  hostile.EnterChannel();
  Base::CreateRoomReq room;
  *room.add_payload() = ToPayloadEntry(Packet(MakeJoinInfo(stake, TienlenRoomType::Ranking)));
  for (int i = 0; i < 1000; ++i) {
    hostile.user->Send(room);
    hostile.user->Send(Common::ExitRoomToS());
  }
  one.Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  // The 0 stands for the sequence number, which these requests do not have.
  EXPECT_LT(std::ranges::count(portal.Trace(), "> CreateRoomReq 0"), 900)
      << "the other client had to wait for almost all requests";
}

TEST_F(HostileClientTest, CheckingManyPasswordsDelaysNoOtherClient) {
  TestClient one(*this, "phone"), hostile(*this, "hostile");
  one.ConnectAndLogin(minh);
  hostile.ConnectAndLogin(tu);
  Common::CreateSafeMoneyServicePasswordRequest creation;
  creation.set_password("123456");
  hostile.Ask<Common::CreateSafeMoneyServicePasswordReply>(creation);
  int replies = 0, right = 0, wrong = 0;
  hostile.user->AddListener<Common::CheckSafeMoneyServicePasswordReply>([&](auto&, const auto& reply) {
    ++replies;
    right += reply.ret_code() == reply.SUCCESS;
    wrong += reply.ret_code() == reply.FAIL;
  });
  Common::CheckSafeMoneyServicePasswordRequest check;
  check.set_password("123456");
  for (int i = 0; i < 60; ++i) hostile.user->Send(check);
  DeliverAllMessages();  // waits for a reply to each client, but not for background work
  EXPECT_LT(right, 3) << "the server did not check the passwords in the background";
  EXPECT_GE(replies, 40) << "requests above the limit were not refused immediately";
  EXPECT_EQ(wrong, 0) << "a refused request was reported as a wrong password";
  EXPECT_TRUE(WaitUntil([&] { return right > 0; })) << "the server checked no password";
}

TEST_F(HostileClientTest, HugeListsInRequestsAreNotProcessed) {
  TestClient hostile(*this, "hostile");
  hostile.ConnectAndLogin(tu);
  Common::ClaimMultiPlazioMissionBonusRequest missions;
  for (int i = 0; i < 30'000; ++i) missions.add_ids(1);
  EXPECT_LT(hostile.Ask<Common::ClaimMultiPlazioMissionBonusResponse>(missions).ids_size(), 100);
  Mailboxes(portal.server).SendMail(tu, {.gold = 5});
  Common::ReceiveMailItemRequest gifts;
  gifts.mutable_mail_sids()->Resize(30'000, 0);
  gifts.add_mail_sids(1);
  EXPECT_EQ(hostile.Ask<Common::ReceiveMailItemReply>(gifts).mail_sids_size(), 0)
      << "the server read the whole list, up to the gift at its end";
  std::string formWithManyParts;
  while (formWithManyParts.size() < 1'000'000) formWithManyParts += "\r\n--x";
  EXPECT_EQ(SendHttpRequest("POST", "/server/api/v3/user/ChangeAvatar", formWithManyParts,
                            {{"Content-Type", "multipart/form-data; boundary=x"}})
                .status,
            200)
      << "no response, because the server was busy with the parts of the form";
}

}  // namespace
}  // namespace plazio
