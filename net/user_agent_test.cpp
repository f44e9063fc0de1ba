#include "net/user_agent.h"

#include <gtest/gtest.h>

#include "net/testing.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/XitoRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {
namespace {

class UserAgentTest : public testing::Test {
 protected:
  UserAgentTest() { client.LogIn(server); }

  // Sends a reply M with each result: success, refused and error. Expects one event for each. `failedCommand` is the
  // request that the error event names. The reply has the room id "7" and the payload {R:x}, if M has these fields.
  template <class M>
  void ExpectEventForEachResult(const std::string& success, const std::string& refused,
                                const std::string& failedCommand) {
    M reply;
    if constexpr (requires { reply.set_room_id(""); }) reply.set_room_id("7");
    if constexpr (requires { reply.add_payload(); }) *reply.add_payload() = MakeEntry("R", "x");
    Base::Header header = FakeServer::MakeHeader();
    header.set_error_code(Base::ROOM_DOES_NOT_EXIST);
    for (auto result : {Base::TRUE, Base::FALSE, Base::ERROR}) {
      reply.set_result_code(result);
      server.Write(reply, header);
    }
    client.ExpectNextEvents({success, refused, "error ROOM_DOES_NOT_EXIST " + failedCommand});
  }

  FakeServer server;
  RecordingClient client;
};

}  // namespace

TEST_F(UserAgentTest, EachReplyHasItsCallback) {
  ExpectEventForEachResult<Base::CreateRoomRes>("create ok 7 {R:x}", "create failed 7 {R:x}", "CREATE_ROOM");
  ExpectEventForEachResult<Base::JoinRoomRes>("join ok 7 {R:x}", "join failed 7 {R:x}", "JOIN_ROOM");
  // A refused AutoJoinRoomReq looks like a successful one, because its event has no "ok" or "failed".
  ExpectEventForEachResult<Base::AutoJoinRoomRes>("auto join CREATE 7 {R:x}", "auto join CREATE 7 {R:x}",
                                                  "AUTOJOIN_ROOM");
  ExpectEventForEachResult<Base::NamedAutoJoinRoomRes>("named join ok 7 {R:x}", "named join failed 7 {R:x}",
                                                       "NAMED_AUTOJOIN_ROOM");
  ExpectEventForEachResult<Base::LeaveRoomRes>("leave ok 7 {R:x}", "leave failed 7 {R:x}", "LEAVE_ROOM");
  ExpectEventForEachResult<Base::MoveChannelRes>("move ok {R:x}", "move failed {R:x}", "MOVE_CHANNEL");
  ExpectEventForEachResult<Base::SnapshotRes>("snapshot ok {R:x}", "snapshot failed {R:x}", "SNAPSHOT");
  EXPECT_TRUE(client.user->IsLogind());
  ExpectEventForEachResult<Base::LogoutRes>("logout ok", "logout failed", "LOGOUT");
  EXPECT_FALSE(client.user->IsLogind());
}

TEST_F(UserAgentTest, MoveAndLeaveNoticesHaveCallbacks) {
  server.Push(Base::MoveChannelNoti());
  server.Push(Base::ForceLeaveRoomRecv());
  client.ExpectNextEvents({"move ok {}", "force leave - {}"});
}

TEST_F(UserAgentTest, MessagesForNoUserGoToTheSession) {
  Base::GetChannelListRes list;
  list.add_channel_list("a");
  list.add_channel_list("b");
  Base::GetChannelInfoRes info;
  *info.add_payload() = MakeEntry("R", "x");
  *info.add_payload() = MakeEntry("R", "y");
  server.Push(list, /*service=*/"");
  server.Push(info, "unknown service");
  client.ExpectNextEvents({"channel list ok [ab]", "channel info ok [{R:x}{R:y}]"});
}

TEST_F(UserAgentTest, OnlyTheLoginCodeDecidesAboutTheLogin) {
  Base::LoginRes reply;
  reply.set_result_code(Base::TRUE);
  reply.set_login_code(Base::LOGIN_FAIL_CONTENT);
  server.Push(reply);
  client.ExpectNextEvents({"login LOGIN_FAIL_CONTENT - - {}"});
  EXPECT_FALSE(client.user->IsLogind());

  reply.set_result_code(Base::FALSE);
  reply.set_login_code(Base::LOGIN_SUCCESS);
  reply.set_is_relogined(true);
  reply.set_rejoined_roomid("7");
  server.Push(reply);
  client.ExpectNextEvents({"relogin LOGIN_SUCCESS - - {} ok 7 {:}"});  // {:} has one packet, without name and body
  EXPECT_TRUE(client.user->IsLogind());

  // An error is not the result of a login, so its login code is ignored.
  reply.set_result_code(Base::ERROR);
  reply.set_login_code(Base::LOGIN_FAIL_CONTENT);
  server.Push(reply);
  client.ExpectNextEvents({"error UNKNOWN LOGIN"});
  EXPECT_TRUE(client.user->IsLogind());
}

TEST_F(UserAgentTest, ABatchIsDeliveredByPriorityWithItsReplyLast) {
  const int early = 1;
  const int late = 2;
  Base::MultiMessage batch;
  *batch.mutable_reply() = MakeEntry("LogoutRes");
  *batch.add_payload() = MakeEntry("MoveChannelNoti", /*data=*/"", late);
  *batch.add_payload() = MakeEntry("LeaveRoomRes", /*data=*/"", early);
  *batch.add_payload() = MakeEntry("SnapshotRes", /*data=*/"", early);
  // A batch inside a batch is not unpacked. Otherwise, each event would come twice.
  const std::string innerBatch = batch.SerializeAsString();
  *batch.add_payload() = MakeEntry("MultiMessage", innerBatch);
  client.user->Request(Base::LogoutReq());
  client.Update();
  server.Read<Base::LogoutReq>();
  server.Reply(batch);
  client.ExpectNextEvents({"leave ok - {}", "snapshot ok {}", "move ok {}", "logout ok"});
}

TEST_F(UserAgentTest, OnlyTheReplyOfABatchHasTheSequenceNumber) {
  const int seq = client.user->Request(Base::LogoutReq());
  const int otherSeq = seq + 1;
  bool isNoticeClaimed = false, isReplyClaimedByOtherRequest = true, isReplyClaimedByItsRequest = false;
  client.user->AddListener<Base::MoveChannelNoti>(
      [&](UserAgent& user, const auto&) { isNoticeClaimed = user.ClaimMessageAsReplyTo(otherSeq); });
  client.user->AddListener<Base::LogoutRes>([&](UserAgent& user, const auto&) {
    isReplyClaimedByOtherRequest = user.ClaimMessageAsReplyTo(otherSeq);
    isReplyClaimedByItsRequest = user.ClaimMessageAsReplyTo(seq);
  });
  client.Update();
  server.Read<Base::LogoutReq>();
  Base::MultiMessage batch;
  *batch.add_payload() = MakeEntry("MoveChannelNoti");
  *batch.mutable_reply() = MakeEntry("LogoutRes");
  server.Reply(batch);
  client.ExpectNextEvents({"move ok {}", "logout ok"});
  EXPECT_TRUE(isNoticeClaimed) << "a message without a sequence number can be the reply to any request";
  EXPECT_FALSE(isReplyClaimedByOtherRequest);
  EXPECT_TRUE(isReplyClaimedByItsRequest);
}

TEST_F(UserAgentTest, TheErrorOfABatchBelongsToItsReply) {
  Base::JoinRoomRes refusal;
  refusal.set_result_code(Base::ERROR);
  Base::MultiMessage batch;
  *batch.mutable_reply() = MakeEntry("JoinRoomRes", refusal.SerializeAsString());
  Base::Header header = FakeServer::MakeHeader();
  header.set_error_code(Base::ALREADY_JOINED_ROOM);
  server.Write(batch, header);
  client.ExpectNextEvents({"error ALEADY_JOINED_ROOM JOIN_ROOM"});  // misspelt like the client's enumerator
}

TEST_F(UserAgentTest, AFailingMessageDoesNotStopItsBatch) {
  const std::string unreadableBody = "\xff";
  // This listener runs after the client has recorded the event.
  client.user->onLeaveRoomListeners.Add([](auto&&...) { throw std::runtime_error("x"); });
  client.user->Request(Base::LogoutReq());
  client.Update();
  server.Read<Base::LogoutReq>();
  Base::MultiMessage batch;
  *batch.add_payload() = MakeEntry("SnapshotRes", unreadableBody);
  *batch.add_payload() = MakeEntry("LeaveRoomRes");
  *batch.add_payload() = MakeEntry("MoveChannelNoti");
  *batch.mutable_reply() = MakeEntry("LogoutRes");
  server.Reply(batch);
  client.ExpectNextEvents({"leave ok - {}", "move ok {}", "logout ok"});
}

TEST_F(UserAgentTest, ReadsCompressedBodies) {
  Base::MultiMessage batch;
  for (int i = 0; i < 100; ++i) *batch.add_payload() = MakeEntry("Ping");  // compresses well
  *batch.mutable_reply() = MakeEntry("LeaveRoomRes");
  const std::string plain = batch.SerializeAsString();
  Base::Header header = FakeServer::MakeHeader();
  header.set_msg_name("MultiMessage");
  header.set_uncompress_size(static_cast<int>(plain.size()));
  server.Write(EncodeFrame(header, Compress(plain)));
  client.ExpectNextEvents({"leave ok - {}"});
}

// Has listener methods, like the app's components. Each method records `name`. RcvLogout adds whether the user is still
// logged in: "a logged in".
struct RecordingListener {
  void RcvLogout(UserAgent& user, const Base::ForceLogoutNoti&) {
    client.RecordEvent(name, user.IsLogind() ? "logged in" : "logged out");
    if (afterLogout) afterLogout();
  }
  void RcvJoinInfo(UserAgent&, Common::JoinRoomInfo) { client.RecordEvent(name); }

  RecordingClient& client;
  const char* name;
  std::function<void()> afterLogout{};
};

// The library's callback is onForceLogoutListeners, which records "force logout".
TEST_F(UserAgentTest, ListenersRunBeforeTheLibrarysCallbacks) {
  RecordingListener a{client, "a"};
  RecordingListener b{client, "b"};
  for (RecordingListener* listener : {&a, &b, &a}) client.user->AddListener(listener, &RecordingListener::RcvLogout);
  a.afterLogout = [&] {  // a listener may remove itself; all other listeners are still called
    client.user->RemoveListener(&a, &RecordingListener::RcvLogout);
    a.afterLogout = nullptr;
  };
  server.Push(Base::ForceLogoutNoti());
  client.ExpectNextEvents({"a logged in", "b logged in", "a logged in", "force logout {}"});
  server.Push(Base::ForceLogoutNoti());
  client.ExpectNextEvents({"b logged out", "a logged out", "force logout {}"});  // the first "a" was removed
}

// Common::JoinRoomInfo and Xito::JoinRoomInfo have the same wire name.
TEST_F(UserAgentTest, AMessageNameBelongsToOneClassAtATime) {
  RecordingListener a{client, "a"};
  client.user->AddListener(&a, &RecordingListener::RcvJoinInfo);
  const auto other = [&](UserAgent&, const Xito::JoinRoomInfo&) { client.RecordEvent("other"); };
  EXPECT_THROW(client.user->AddListener<Xito::JoinRoomInfo>(other), std::logic_error);
  client.user->RemoveListener(&a, &RecordingListener::RcvJoinInfo);
  {
    const engine::ScopedSubscription subscription = client.user->AddListener<Xito::JoinRoomInfo>(other);
    server.Push(Xito::JoinRoomInfo());
    client.ExpectNextEvents({"other"});
  }
  EXPECT_NO_THROW(client.user->AddListener(&a, &RecordingListener::RcvJoinInfo));
}

TEST_F(UserAgentTest, ASubscriptionCanBeEndedTwice) {
  const Subscription subscription =
      client.user->AddListener<Base::LeaveRoomRes>([&](auto&&...) { client.RecordEvent("ended listener"); });
  subscription.end();
  subscription.end();
  server.Push(Base::LeaveRoomRes());
  client.ExpectNextEvents({"leave ok - {}"});
}

TEST_F(UserAgentTest, AFailingListenerStopsNeitherTheCallbackNorLaterMessages) {
  client.user->AddListener<Base::LeaveRoomRes>([&](UserAgent& user, const Base::LeaveRoomRes&) {
    user.AddListener<Base::LeaveRoomRes>([](auto&&...) {});  // allowed while this message is dispatched
    throw std::runtime_error("broken");
  });
  RecordingListener next{client, "next"};
  client.user->AddListener(&next, &RecordingListener::RcvLogout);
  server.Push(Base::LeaveRoomRes());
  server.Push(Base::ForceLogoutNoti());
  client.ExpectNextEvents({"leave ok - {}", "next logged in", "force logout {}"});
  EXPECT_EQ(client.warningsAndErrors, std::vector<std::string>{"A listener of LeaveRoomRes has failed: broken"});
}

TEST_F(UserAgentTest, LaterMessagesArriveAfterAFailingCallback) {
  client.user->onLeaveRoomListeners.Add([](auto&&...) { throw std::runtime_error("x"); });
  Base::Header header = FakeServer::MakeHeader();
  std::string frames(1, '\0');  // begins with an empty frame, which is ignored
  for (const char* name : {"LeaveRoomRes", "SnapshotRes", "MoveChannelNoti"}) {
    header.set_msg_name(name);
    frames += EncodeFrame(header, /*body=*/"");
  }
  server.Write(frames);
  EXPECT_THROW(client.ExpectNextEvents({"leave ok - {}"}), std::runtime_error);
  // The first event was recorded before the exception. The next Update continues with the second message.
  client.ExpectNextEvents({"leave ok - {}", "snapshot ok {}", "move ok {}"});
}

TEST_F(UserAgentTest, AnUnreadableReplyCountsAsATimeout) {
  const std::string unreadableBody = "\xff";
  Base::SnapshotRes withTwoEqualNames;  // a payload must not contain a name twice
  for (int i = 0; i < 2; ++i) *withTwoEqualNames.add_payload() = MakeEntry("R");
  for (const std::string& body : {unreadableBody, withTwoEqualNames.SerializeAsString()}) {
    client.user->Request(Base::SnapshotReq());
    client.user->Request(Base::LeaveRoomReq());  // is sent after the error
    client.Update();
    Base::Header header = server.Read().header;
    header.set_msg_name("SnapshotRes");
    server.Write(EncodeFrame(header, body));
    client.ExpectNextEvents({"error TIMEOUT SNAPSHOT"});
    client.Update();
    server.Read<Base::LeaveRoomReq>();
    server.Reply(Base::LeaveRoomRes());
    client.ExpectNextEvents({"leave ok - {}"});
  }
}

TEST_F(UserAgentTest, EachMessageIsLoggedOnceForAllItsListeners) {
  RecordingListener a{client, "a"};
  for (int i = 0; i < 2; ++i) client.user->AddListener(&a, &RecordingListener::RcvLogout);
  client.sentAndReceivedNames.clear();
  client.user->Request(Base::SnapshotReq());
  client.user->Send(Base::LeaveRoomReq());
  Base::MultiMessage batch;
  *batch.add_payload() = MakeEntry("ForceLogoutNoti");
  *batch.add_payload() = MakeEntry("Unknown");
  server.Push(batch);
  client.ExpectNextEvents({"a logged in", "a logged in", "force logout {}"});
  EXPECT_EQ(client.sentAndReceivedNames,
            (std::vector<std::string>{"> SnapshotReq", "> LeaveRoomReq", "< ForceLogoutNoti", "< Unknown"}));
}

}  // namespace plazio
