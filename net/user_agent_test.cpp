#include "net/user_agent.h"

#include <gtest/gtest.h>
#include <lz4.h>

#include "net/testing.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/XitoRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {
namespace {

Base::Payload MakeEntry(const std::string& command, const std::string& data, int priority = 0) {
  Base::Payload entry;
  entry.set_command(command);
  entry.set_data(data);
  entry.set_priority(priority);
  return entry;
}

class UserAgentTest : public testing::Test {
 protected:
  UserAgentTest() { client.SignIn(server); }

  // Sends this reply with each result: success, refused and error. Expects one event for each. `failedCommand` is the
  // request that the error event names.
  template <class M>
  void ExpectEventForEachResult(const std::string& success, const std::string& refused,
                                const std::string& failedCommand) {
    M reply;
    if constexpr (requires { reply.set_room_id(""); }) reply.set_room_id("7");
    if constexpr (requires { reply.add_payload(); }) *reply.add_payload() = MakeEntry("R", "x");
    Base::Header header;
    header.set_service("serv");
    header.set_subid("id");
    header.set_error_code(Base::ROOM_DOES_NOT_EXIST);
    for (auto result : {Base::TRUE, Base::FALSE, Base::ERROR}) {
      reply.set_result_code(result);
      server.Write(reply, header);
    }
    client.ExpectEvents({success, refused, "error ROOM_DOES_NOT_EXIST " + failedCommand});
  }

  FakeServer server;
  RecordingClient client;
};

}  // namespace

TEST_F(UserAgentTest, EachReplyHasItsCallback) {
  ExpectEventForEachResult<Base::CreateRoomRes>("create 1 7 {R:x}", "create 0 7 {R:x}", "CREATE_ROOM");
  ExpectEventForEachResult<Base::JoinRoomRes>("join 1 7 {R:x}", "join 0 7 {R:x}", "JOIN_ROOM");
  ExpectEventForEachResult<Base::AutoJoinRoomRes>("auto join CREATE 7 {R:x}", "auto join CREATE 7 {R:x}",
                                                  "AUTOJOIN_ROOM");
  ExpectEventForEachResult<Base::NamedAutoJoinRoomRes>("named join 1 7 {R:x}", "named join 0 7 {R:x}",
                                                       "NAMED_AUTOJOIN_ROOM");
  ExpectEventForEachResult<Base::LeaveRoomRes>("leave 1 7 {R:x}", "leave 0 7 {R:x}", "LEAVE_ROOM");
  ExpectEventForEachResult<Base::MoveChannelRes>("move 1 {R:x}", "move 0 {R:x}", "MOVE_CHANNEL");
  ExpectEventForEachResult<Base::SnapshotRes>("snapshot 1 {R:x}", "snapshot 0 {R:x}", "SNAPSHOT");
  EXPECT_TRUE(client.user->IsLogind());
  ExpectEventForEachResult<Base::LogoutRes>("logout 1", "logout 0", "LOGOUT");
  EXPECT_FALSE(client.user->IsLogind());
  server.Push(Base::MoveChannelNoti());
  server.Push(Base::ForceLeaveRoomRecv());
  client.ExpectEvents({"move 1 {}", "force leave  {}"});

  Base::GetChannelListRes list;
  list.add_channel_list("a");
  list.add_channel_list("b");
  Base::GetChannelInfoRes info;
  *info.add_payload() = MakeEntry("R", "x");
  *info.add_payload() = MakeEntry("R", "y");
  server.Push(list, "");  // without an agent's name, so they go to the session
  server.Push(info, "nobody");
  client.ExpectEvents({"channel list 1 [ab]", "channel info 1 [{R:x}{R:y}]"});
}

TEST_F(UserAgentTest, OnlyTheLoginCodeDecidesAboutTheLogin) {
  Base::LoginRes reply;
  reply.set_result_code(Base::TRUE);
  reply.set_login_code(Base::LOGIN_FAIL_CONTENT);
  server.Push(reply);
  client.ExpectEvents({"login LOGIN_FAIL_CONTENT   {}"});
  EXPECT_FALSE(client.user->IsLogind());

  reply.set_result_code(Base::FALSE);
  reply.set_login_code(Base::LOGIN_SUCCESS);
  reply.set_is_relogined(true);
  reply.set_rejoined_roomid("7");
  server.Push(reply);
  client.ExpectEvents({"relogin LOGIN_SUCCESS   {} 1 7 {:}"});
  EXPECT_TRUE(client.user->IsLogind());

  reply.set_result_code(Base::ERROR);
  reply.set_login_code(Base::LOGIN_FAIL_CONTENT);
  server.Push(reply);
  client.ExpectEvents({"error UNKNOWN LOGIN"});
  EXPECT_TRUE(client.user->IsLogind());
}

TEST_F(UserAgentTest, ABatchIsDeliveredByPriorityWithItsReplyLast) {
  Base::MultiMessage batch;
  *batch.mutable_reply() = MakeEntry("LogoutRes", "");
  *batch.add_payload() = MakeEntry("MoveChannelNoti", "", 2);
  *batch.add_payload() = MakeEntry("LeaveRoomRes", "", 1);
  *batch.add_payload() = MakeEntry("SnapshotRes", "", 1);
  *batch.add_payload() =
      MakeEntry("MultiMessage", batch.SerializeAsString());  // a batch inside a batch is not unpacked
  client.user->Request(Base::LogoutReq());
  client.Update();
  server.Read<Base::LogoutReq>();
  server.Reply(batch);
  client.ExpectEvents({"leave 1  {}", "snapshot 1 {}", "move 1 {}", "logout 1"});
}

TEST_F(UserAgentTest, OnlyTheReplyOfABatchHasTheSequenceNumber) {
  const int seq = client.user->Request(Base::LogoutReq());
  client.user->AddListener<Base::MoveChannelNoti>(
      [&](UserAgent& user, const auto&) { client.RecordEvent("push claimed", user.ClaimReply(0)); });
  client.user->AddListener<Base::LogoutRes>([&](UserAgent& user, const auto&) {
    const bool isClaimedWithoutSeq = user.ClaimReply(0);
    client.RecordEvent("reply claimed", isClaimedWithoutSeq, user.ClaimReply(seq));
  });
  client.Update();
  server.Read<Base::LogoutReq>();
  Base::MultiMessage batch;
  *batch.add_payload() = MakeEntry("MoveChannelNoti", "");
  *batch.mutable_reply() = MakeEntry("LogoutRes", "");
  server.Reply(batch);
  client.ExpectEvents({"push claimed 1", "move 1 {}", "reply claimed 0 1", "logout 1"});
}

TEST_F(UserAgentTest, TheErrorOfABatchBelongsToItsReply) {
  Base::JoinRoomRes refusal;
  refusal.set_result_code(Base::ERROR);
  Base::MultiMessage batch;
  *batch.mutable_reply() = MakeEntry("JoinRoomRes", refusal.SerializeAsString());
  Base::Header header;
  header.set_service("serv");
  header.set_subid("id");
  header.set_error_code(Base::ALREADY_JOINED_ROOM);
  server.Write(batch, header);
  client.ExpectEvents({"error ALEADY_JOINED_ROOM JOIN_ROOM"});
}

TEST_F(UserAgentTest, ReadsCompressedBodies) {
  Base::MultiMessage batch;
  for (int i = 0; i < 100; ++i) *batch.add_payload() = MakeEntry("Ping", "");
  *batch.mutable_reply() = MakeEntry("LeaveRoomRes", "");
  const std::string plain = batch.SerializeAsString();
  std::string block(LZ4_compressBound(static_cast<int>(plain.size())), '\0');
  block.resize(
      LZ4_compress_default(plain.data(), block.data(), static_cast<int>(plain.size()), static_cast<int>(block.size())));
  Base::Header header;
  header.set_msg_name("MultiMessage");
  header.set_service("serv");
  header.set_subid("id");
  header.set_uncompress_size(static_cast<int>(plain.size()));
  server.Write(EncodeFrame(header, block));
  client.ExpectEvents({"leave 1  {}"});
}

// Has listener methods, like the components of the app. RcvLogout records a text such as "a 1 0": this listener's name,
// whether the user is still logged in, and the value of connection_close.
struct RecordingListener {
  void RcvLogout(UserAgent& user, const Base::ForceLogoutNoti& push) {
    client.RecordEvent(name, user.IsLogind(), push.connection_close());
    if (afterLogout) afterLogout();
  }
  void RcvJoinInfo(UserAgent&, Common::JoinRoomInfo) { client.RecordEvent(name); }

  RecordingClient& client;
  const char* name;
  std::function<void()> afterLogout{};
};

TEST_F(UserAgentTest, ListenersRunBeforeTheLibrarysCallbacks) {
  RecordingListener a{client, "a"};
  RecordingListener b{client, "b"};
  for (RecordingListener* listener : {&a, &b, &a}) client.user->AddListener(listener, &RecordingListener::RcvLogout);
  a.afterLogout = [&] {  // takes effect with the next message
    client.user->RemoveListener(&a, &RecordingListener::RcvLogout);
    a.afterLogout = nullptr;
  };
  server.Push(Base::ForceLogoutNoti());
  client.ExpectEvents({"a 1 0", "b 1 0", "a 1 0", "force logout {}"});
  server.Push(Base::ForceLogoutNoti());
  client.ExpectEvents({"b 0 0", "a 0 0", "force logout {}"});  // the first of the two was removed
}

TEST_F(UserAgentTest, AMessageNameBelongsToOneClassAtATime) {
  RecordingListener a{client, "a"};
  client.user->AddListener(&a, &RecordingListener::RcvJoinInfo);
  const auto other = [&](UserAgent&, const Xito::JoinRoomInfo&) { client.RecordEvent("other"); };
  EXPECT_THROW(client.user->AddListener<Xito::JoinRoomInfo>(other), std::logic_error);
  client.user->RemoveListener(&a, &RecordingListener::RcvJoinInfo);
  const Subscription subscription = client.user->AddListener<Xito::JoinRoomInfo>(other);
  server.Push(Common::JoinRoomInfo());
  client.ExpectEvents({"other"});
  subscription.end();
  subscription.end();
  EXPECT_NO_THROW(client.user->AddListener(&a, &RecordingListener::RcvJoinInfo));
}

TEST_F(UserAgentTest, AFailingListenerDoesNotStopTheOthers) {
  client.user->AddListener<Base::LeaveRoomRes>([&](UserAgent& user, const Base::LeaveRoomRes&) {
    for (int i = 0; i < 100; ++i) user.AddListener<Packet>([](UserAgent&, const Packet&) {});
    throw std::runtime_error("broken");
  });
  RecordingListener next{client, "next"};
  client.user->AddListener(&next, &RecordingListener::RcvLogout);
  server.Push(Base::LeaveRoomRes());
  server.Push(Base::ForceLogoutNoti());
  client.ExpectEvents({"leave 1  {}", "next 1 0", "force logout {}"});
  EXPECT_EQ(client.logTexts, std::vector<std::string>{"A listener of LeaveRoomRes has failed: broken"});
}

TEST_F(UserAgentTest, AFailingCallbackLosesOnlyItsOwnMessage) {
  client.user->onLeaveRoomListeners.Add([](auto&&...) { throw std::runtime_error("x"); });
  server.Write(std::string(1, '\0'));  // an empty frame, received together with those that follow
  Base::Header header;
  header.set_service("serv");
  header.set_subid("id");
  std::string frames;
  for (const char* name : {"LeaveRoomRes", "SnapshotRes", "MoveChannelNoti"}) {
    header.set_msg_name(name);
    frames += EncodeFrame(header, "");
  }
  server.Write(frames);
  EXPECT_THROW(client.ExpectEvents({"leave 1  {}", "snapshot 1 {}"}), std::runtime_error);
  client.ExpectEvents({"leave 1  {}", "snapshot 1 {}", "move 1 {}"});
}

TEST_F(UserAgentTest, AnUnreadableReplyCountsAsAnError) {
  Base::SnapshotRes withTwoEqualNames;
  for (int i = 0; i < 2; ++i) *withTwoEqualNames.add_payload() = MakeEntry("R", "");
  for (const std::string& body : {std::string("\xff"), withTwoEqualNames.SerializeAsString()}) {
    client.user->Request(Base::SnapshotReq());
    client.user->Request(Base::LeaveRoomReq());  // must not wait forever
    client.Update();
    Base::Header header = server.Read().header;
    header.set_msg_name("SnapshotRes");
    server.Write(EncodeFrame(header, body));
    client.ExpectEvents({"error TIMEOUT SNAPSHOT"});
    client.Update();
    server.Read<Base::LeaveRoomReq>();
    server.Reply(Base::LeaveRoomRes());
    client.ExpectEvents({"leave 1  {}"});
  }
}

TEST_F(UserAgentTest, EachMessageIsLoggedOnceForAllItsListeners) {
  RecordingListener a{client, "a"};
  for (int i = 0; i < 2; ++i) client.user->AddListener(&a, &RecordingListener::RcvLogout);
  client.messageLog.clear();
  client.user->Request(Base::SnapshotReq());
  client.user->Send(Base::LeaveRoomReq());
  Base::MultiMessage batch;
  *batch.add_payload() = MakeEntry("ForceLogoutNoti", "");
  *batch.add_payload() = MakeEntry("Unknown", "");
  server.Push(batch);
  client.ExpectEvents({"a 1 0", "a 1 0", "force logout {}"});
  EXPECT_EQ(client.messageLog,
            (std::vector<std::string>{"> SnapshotReq", "> LeaveRoomReq", "< ForceLogoutNoti", "< Unknown"}));
}

}  // namespace plazio
