// Mail, friends, gifts, likes and blocks between two players, and each player's photo and sign-in.
#include <gmock/gmock.h>
#include <png.h>
#include <sys/socket.h>
#include <unistd.h>

#include "portal/digest.h"
#include "portal/gold.h"
#include "portal/mail.h"
#include "portal/player_text.h"
#include "portal/relationships.h"
#include "portal/rooms.h"
#include "portal/testing.h"
#include "protocol/PlazioUnifiedProto.pb.h"
#include "protocol/limits.h"

namespace plazio {
namespace {

using Common::MailInfo;

std::string MakePng(unsigned width, unsigned height) {
  png_image image{.version = PNG_IMAGE_VERSION, .width = width, .height = height, .format = PNG_FORMAT_RGB};
  const std::vector<char> pixels(PNG_IMAGE_SIZE(image));
  png_alloc_size_t size = 0;
  png_image_write_to_memory(&image, nullptr, &size, 0, pixels.data(), 0, nullptr);
  std::string bytes(size, '\0');
  png_image_write_to_memory(&image, bytes.data(), &size, 0, pixels.data(), 0, nullptr);
  return bytes;
}

struct PlayersTest : PortalTest {
  PlayersTest() {
    constexpr int highEnoughForGifts = 12;
    for (int64_t account : {lan, minh}) {
      ChangeAccount(account, [](Account& player) { player.level = highEnoughForGifts; });
    }
    portal.SetGoldSilently(lan, goldOfLan);
    lanApp.SignIn(lan);
    minhApp.SignIn(minh);
  }
  void ChangeAccount(int64_t id, const std::function<void(Account&)>& change) {
    Account account = portal.server.accounts.Find(id).value();
    change(account);
    portal.server.accounts.SaveExceptBalances(account);
  }
  std::string PlazioIdOf(int64_t account) { return portal.server.accounts.Find(account)->plazioId; }

  // These functions send a request and return the reply, or the name of its result code.
  std::string SendMail(TestClient& sender, int64_t to, MailInfo::eMailCategory category, const std::string& text = "") {
    Common::SendMailRequest request;
    request.set_receiver_id(PlazioIdOf(to));
    request.set_mail_category(category);
    request.set_mail_message(text);
    return PascalCaseEnumName(sender.Ask<Common::SendMailReply>(request).ret_code());
  }
  Common::MailBoxReply OpenBox(TestClient& player, Mailboxes::Box box) {
    Common::MailBoxRequest request;
    request.set_mail_box_type(box);
    return player.Ask<Common::MailBoxReply>(request);
  }
  std::string AcceptFriendRequest(TestClient& player, int64_t mailId) {
    Common::AddGameFriendRequest request;
    request.set_mail_sid(mailId);
    return PascalCaseEnumName(player.Ask<Common::AddGameFriendReply>(request).ret_code());
  }
  std::string SetBlocked(TestClient& player, int64_t other, bool isBlocked = true) {
    Common::UpdateFriendBlockStateRequest request;
    request.set_friend_plazio_id(PlazioIdOf(other));
    request.set_isblock(isBlocked);
    return PascalCaseEnumName(player.Ask<Common::UpdateFriendBlockStateReply>(request).ret_code());
  }
  static constexpr int64_t goldOfLan = 10'000'000, minLargeGift = 1'000'000;
  static constexpr int dailyGift = 1, largeGift = 2;                                 // protocol values
  enum Notification { FriendRequestNotice = 1, MessageNotice = 2, LikeNotice = 4 };  // protocol values
  Common::SendGoldGiftReply SendGift(TestClient& player, int64_t to, int type, int64_t gold = 0) {
    Common::SendGoldGiftRequest request;
    request.set_gift_type(type);
    request.set_receiver_id(PlazioIdOf(to));
    request.set_gift_gold(gold);
    return player.Ask<Common::SendGoldGiftReply>(request);
  }
  Common::ReceiveMailItemReply TakeGift(TestClient& player, int64_t gift) {
    Common::ReceiveMailItemRequest request;
    request.add_mail_sids(gift);
    return player.Ask<Common::ReceiveMailItemReply>(request);
  }

  int64_t lan = portal.MakeAccount("Lan"), minh = portal.MakeAccount("Minh");
  TestClient lanApp{*this, "lan"}, minhApp{*this, "minh"};
};

TEST_F(PlayersTest, ABotAcceptsLikesButNoFriendRequests) {
  Rooms& rooms = *portal.server.rooms;
  Room& room = rooms.CreateRoom(*FindChannel("TIENLEN:FRIEND-1"), 0, 100, 4, "");
  rooms.AddBot(room);
  Common::SendMailRequest request;
  request.set_receiver_id(room.seats[0]->player.plazioId);
  request.set_mail_category(MailInfo::FRIEND_REQUEST);
  EXPECT_EQ(minhApp.Ask<Common::SendMailReply>(request).ret_code(), Common::SendMailReply::RET_MESSAGE_BLOCK_USER);
  Common::UpdateFriendLikeStateRequest like;
  like.set_friend_plazio_id(request.receiver_id());
  like.set_islike(true);
  const auto sendLike = [&] { return minhApp.Ask<Common::UpdateFriendLikeStateReply>(like).ret_code(); };
  EXPECT_EQ(sendLike(), Common::UpdateFriendLikeStateReply::RET_OK);
  EXPECT_EQ(sendLike(), Common::UpdateFriendLikeStateReply::RET_ALREADY_LIKE);
}

TEST_F(PlayersTest, AnAcceptedRequestMakesBothPlayersFriends) {
  std::vector<std::pair<std::string, int>> alarms;  // sender and notification
  auto subscription = minhApp.user->AddListener<Common::NewMailAlarmToC>([&](UserAgent&, auto alarm) {
    alarms.push_back({alarm.sender_nickname(), alarm.notification_type()});
  });
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetOk");
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetAlreadyRequest")
      << "the same friend request was sent twice";
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::SEND_MESSAGE, "[b]Chào"), "RetOk");
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::SEND_MESSAGE, ""), "RetFail");
  EXPECT_EQ(SendMail(lanApp, lan, MailInfo::SEND_MESSAGE, "to myself"), "RetFail");
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::GIFT, "gold"), "RetFail");

  const auto box = OpenBox(minhApp, Mailboxes::Messages);
  EXPECT_EQ(alarms, (std::vector<std::pair<std::string, int>>{{"Lan", FriendRequestNotice}, {"Lan", MessageNotice}}));
  ASSERT_EQ(box.mail_infos_size(), 2);
  EXPECT_EQ(box.mail_infos(0).mail_title(), "[b]Chào") << "the newest message is not first, or its text was changed";
  const int64_t request = box.mail_infos(1).mail_sid();
  EXPECT_EQ(AcceptFriendRequest(lanApp, request), "RetFail") << "the sender accepted their own request";
  EXPECT_EQ(AcceptFriendRequest(minhApp, request), "RetOk");
  EXPECT_EQ(AcceptFriendRequest(minhApp, request), "RetFail");
  EXPECT_EQ(SendMail(minhApp, lan, MailInfo::FRIEND_REQUEST), "RetAlreadyRequest");
  EXPECT_EQ(OpenBox(minhApp, Mailboxes::Messages).mail_infos_size(), 1);
  subscription.end();
}

TEST_F(PlayersTest, RepeatedMailsAndLikesOfAStrangerShowOneNotice) {
  std::vector<int> alarms;
  minhApp.user->AddListener<Common::NewMailAlarmToC>(
      [&](auto&, const auto& alarm) { alarms.push_back(alarm.notification_type()); });
  for (int i = 0; i < 2; ++i) EXPECT_EQ(SendMail(lanApp, minh, MailInfo::SEND_MESSAGE, "Chào"), "RetOk");
  Common::UpdateFriendLikeStateRequest like;
  like.set_friend_plazio_id(PlazioIdOf(minh));
  for (bool isLiked : {true, false, true}) {
    like.set_islike(isLiked);
    lanApp.Ask<Common::UpdateFriendLikeStateReply>(like);
  }
  OpenBox(minhApp, Mailboxes::Messages);
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::SEND_MESSAGE, "Chào"), "RetOk");
  DeliverAllMessages();
  EXPECT_EQ(alarms, (std::vector<int>{MessageNotice, LikeNotice, MessageNotice}))
      << "a repeated message or like caused a notice, or the first one after reading the others caused none";
}

TEST_F(PlayersTest, ABlockedPlayersLikeCountsButShowsNoNotice) {
  SetBlocked(minhApp, lan);
  minhApp.user->AddListener<Common::NewMailAlarmToC>([](auto&, const auto&) { ADD_FAILURE(); });
  Common::UpdateFriendLikeStateRequest like;
  like.set_friend_plazio_id(PlazioIdOf(minh));
  like.set_islike(true);
  EXPECT_EQ(lanApp.Ask<Common::UpdateFriendLikeStateReply>(like).ret_code(),
            Common::UpdateFriendLikeStateReply::RET_OK);
  EXPECT_EQ(Relationships(portal.server).CountReceivedLikes(minh), 1);
  DeliverAllMessages();
}

TEST_F(PlayersTest, FriendRequestsInBothDirectionsCountAsOneNewFriend) {
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetOk");
  EXPECT_EQ(SendMail(minhApp, lan, MailInfo::FRIEND_REQUEST), "RetOk");
  for (TestClient* player : {&lanApp, &minhApp}) {
    EXPECT_EQ(AcceptFriendRequest(*player, OpenBox(*player, Mailboxes::Messages).mail_infos().rbegin()->mail_sid()),
              "RetOk");
  }
  const std::string count = "SELECT times FROM deeds WHERE day = 0 AND deed = ? AND account = ?";
  for (int64_t player : {lan, minh})
    EXPECT_EQ(portal.server.database.QueryNumberOrZero(count, MissionGoal::MakeFriend, player), 1);
}

TEST_F(PlayersTest, MailsOfStrangersNeverReplaceMailsOfFriends) {
  Mailboxes mail(portal.server);
  const int64_t stranger = portal.MakeAccount("Tú");
  // Returns whether the last message was stored.
  const auto sendMessages = [&](int64_t sender, const std::string& text, int count = 1) {
    bool isStored = true;
    for (int i = 1; i <= count; ++i) {
      isStored = mail.SendMail(minh, {.category = MailInfo::SEND_MESSAGE, .text = text, .sender = sender});
      if (i % 20 == 0) DeliverAllMessages();  // Otherwise the connection may time out on a slow machine.
    }
    return isStored;
  };
  Relationships(portal.server).AddOneWay(minh, Relationships::Friend, lan);
  sendMessages(lan, "read");
  sendMessages(stranger, "read");
  OpenBox(minhApp, Mailboxes::Messages);
  sendMessages(lan, "new");
  mail.SendMail(minh, {.category = MailInfo::FRIEND_REQUEST, .sender = stranger});
  EXPECT_TRUE(sendMessages(stranger, "again", Mailboxes::maxShownMailsPerBox));
  const auto box = OpenBox(minhApp, Mailboxes::Messages);
  std::vector<std::string> oldestTexts;
  for (int i = 0; i < 4; ++i) {
    oldestTexts.push_back(box.mail_infos(Mailboxes::maxShownMailsPerBox - 1 - i).mail_title());
  }
  const std::string friendRequest = "";  // has no text
  EXPECT_EQ(oldestTexts, (std::vector<std::string>{"read", "new", friendRequest, "again"}))
      << "a stranger's message replaced a friend's message or the friend request";
  sendMessages(lan, "more", Mailboxes::maxShownMailsPerBox);
  EXPECT_FALSE(sendMessages(stranger, "once more"));
  EXPECT_EQ(OpenBox(minhApp, Mailboxes::Messages).mail_infos(Mailboxes::maxShownMailsPerBox - 1).mail_title(), "more")
      << "a stranger's message replaced a friend's message";
}

TEST_F(PlayersTest, ABlockedOrUnwantedSenderGetsTheReason) {
  ChangeAccount(minh, [](Account& player) { player.allowsMessages = false; });
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::SEND_MESSAGE, "hi"), "RetMessageBlockUser");
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetOk");
  EXPECT_EQ(SetBlocked(minhApp, lan), "RetOk");
  EXPECT_EQ(SetBlocked(minhApp, lan), "RetBlockUser") << "the same player was blocked twice";
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetBlock");
  EXPECT_EQ(SendGift(lanApp, minh, largeGift, minLargeGift).ret_code(), Common::SendGoldGiftReply::RET_BLOCK_FRIEND);
  EXPECT_EQ(SendGift(minhApp, lan, largeGift, minLargeGift).ret_code(), Common::SendGoldGiftReply::RET_BLOCK_FRIEND)
      << "a player sent a gift to somebody whom they blocked";
  EXPECT_EQ(SetBlocked(minhApp, lan, false), "RetOk");
  EXPECT_EQ(SendGift(lanApp, minh, largeGift, minLargeGift).ret_code(), Common::SendGoldGiftReply::RET_OK);
}

TEST_F(PlayersTest, AGiftOfGoldIsPaidOnceAndReceivedOnce) {
  using Reply = Common::SendGoldGiftReply;
  EXPECT_EQ(SendGift(lanApp, minh, largeGift, minLargeGift - 1).ret_code(), Reply::RET_FAIL);
  EXPECT_EQ(SendGift(lanApp, minh, largeGift, goldOfLan + 1).ret_code(), Reply::RET_NO_GOLD);
  EXPECT_EQ(SendGift(lanApp, minh, dailyGift).ret_code(), Reply::RET_FAIL)
      << "a player who is not a friend got the daily gift";
  constexpr int64_t sentGold = 2'000'000, receivedGold = 1'960'000;  // minus the fee of 2 %
  const auto reply = SendGift(lanApp, minh, largeGift, sentGold);
  EXPECT_EQ(reply.ret_code(), Reply::RET_OK);
  EXPECT_EQ(reply.currency_info().game_money(), goldOfLan - sentGold);
  EXPECT_EQ(reply.today_send_count(), 1);

  const auto box = OpenBox(minhApp, Mailboxes::Gifts);
  ASSERT_EQ(box.mail_infos_size(), 1);
  EXPECT_EQ(box.mail_infos(0).item_info().quantity(), receivedGold);
  const int64_t gift = box.mail_infos(0).mail_sid(), before = portal.GoldOf(minh);
  EXPECT_EQ(TakeGift(lanApp, gift).mail_sids_size(), 0) << "the sender took the gift back";
  EXPECT_EQ(TakeGift(minhApp, gift).currency_info().game_money(), before + receivedGold);
  EXPECT_EQ(TakeGift(minhApp, gift).mail_sids_size(), 0);
  EXPECT_EQ(portal.GoldOf(minh), before + receivedGold);

  constexpr int maxLargeGiftsPerDay = 5;
  for (int sent = 1; sent < maxLargeGiftsPerDay; ++sent)
    EXPECT_EQ(SendGift(lanApp, minh, largeGift, minLargeGift).ret_code(), Reply::RET_OK);
  EXPECT_EQ(SendGift(lanApp, minh, largeGift, minLargeGift).ret_code(), Reply::RET_MAX_COUNT);
  AdvanceClock(24h);
  lanApp.SignIn(lan);
  EXPECT_EQ(SendGift(lanApp, minh, largeGift, minLargeGift).ret_code(), Reply::RET_OK)
      << "yesterday's gifts counted towards today's limit";
  constexpr int tooLowForGifts = 4;
  ChangeAccount(lan, [](Account& player) { player.level = tooLowForGifts; });
  EXPECT_EQ(SendGift(lanApp, minh, largeGift, minLargeGift).ret_code(), Reply::RET_LIMIT_LEVEL);
}

TEST_F(PlayersTest, AGiftThatCannotBePaidStaysInTheBox) {
  constexpr int64_t maxGold = 9'000'000'000'000'000'000;  // the highest balance of an account
  EXPECT_EQ(SendGift(lanApp, minh, largeGift, minLargeGift).ret_code(), Common::SendGoldGiftReply::RET_OK);
  portal.SetGoldSilently(minh, maxGold);
  const int64_t gift = OpenBox(minhApp, Mailboxes::Gifts).mail_infos(0).mail_sid();
  EXPECT_EQ(TakeGift(minhApp, gift).mail_sids_size(), 0);
  EXPECT_EQ(OpenBox(minhApp, Mailboxes::Gifts).mail_infos_size(), 1);
  expectedErrors = {"gift box: the transfer was refused"};
}

// Lan uses the web API with a token.
struct PlayersWebTest : PlayersTest {
  using Headers = std::vector<std::pair<std::string, std::string>>;
  std::string Get(const std::string& path, Headers headers = {}) {
    headers.push_back(authorization);
    return SendHttpRequest("GET", path, "", headers).body;
  }
  std::string AddPassword(const std::string& form) {
    return SendHttpRequest("POST", "/server/api/v3/user/ExternalLogin", form, {authorization}).body;
  }
  std::string AddFacebook(const std::string& facebookToken) {
    return SendHttpRequest("POST", "/server/api/v3/user/ExternalLoginFacebook", "access_token=" + facebookToken,
                           {authorization})
        .body;
  }
  void DisconnectLan() {
    portal.Disconnect(lan);
    lanApp.ExpectNextEvent("lost");
  }
  static auto HasError(int code) { return testing::HasSubstr("\"ErrorCode\":" + std::to_string(code)); }

  const std::string token = portal.server.accounts.IssueToken(lan, Accounts::TokenKind::WebApi);
  const std::pair<std::string, std::string> authorization{"Authorization", "Bearer " + token};
};

TEST_F(PlayersWebTest, PlayersSeeOnlyTheirOwnFriends) {
  SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST);
  AcceptFriendRequest(minhApp, OpenBox(minhApp, Mailboxes::Messages).mail_infos(0).mail_sid());
  using testing::HasSubstr;
  EXPECT_THAT(Get("/api/v3.0/user/friends", {{"plazioId", PlazioIdOf(minh)}}),
              AllOf(HasSubstr(R"("totalFriendCount":1)"), HasSubstr(R"("nickName":"Minh")"),
                    HasSubstr(R"("sessionState":"1","sessionData":"tienlen")")));
  EXPECT_THAT(SendHttpRequest("GET", "/api/v3.0/user/friends").body, HasSubstr("fail"));
  EXPECT_THAT(Get("/api/v3.0/aio/user/CheckUserFriend", {{"FriendID", PlazioIdOf(minh)}}),
              HasSubstr(R"("Status":"success")"));
  SetBlocked(lanApp, minh);
  EXPECT_THAT(Get("/api/v3.0/user/friends"), HasSubstr(R"("totalFriendCount":0)"));
  EXPECT_THAT(Get("/api/v3.0/user/block-friends"), HasSubstr(R"("nickName":"Minh")"));
}

TEST_F(PlayersWebTest, PlayersFindOthersByNickname) {
  using testing::HasSubstr;
  EXPECT_THAT(Get("/api/v3.0/user/find-friend", {{"friendNickName", "MINH"}}), HasSubstr(PlazioIdOf(minh)));
  EXPECT_THAT(Get("/api/v3.0/user/find-friend", {{"friendNickName", "Hoa"}}), HasSubstr("fail"));
  // Earlier builds allowed names such as the second one, so it may exist in a database.
  const int64_t anna = portal.MakeAccount("Anna"), wide = portal.MakeAccount("\uff21nna");
  EXPECT_THAT(Get("/api/v3.0/user/find-friend", {{"friendNickName", "anna"}}), HasSubstr(PlazioIdOf(anna)));
  EXPECT_THAT(Get("/api/v3.0/user/find-friend", {{"friendNickName", "\uff21nna"}}), HasSubstr(PlazioIdOf(wide)));
}

TEST_F(PlayersTest, APlayerIsReportedOncePerDay) {
  using testing::HasSubstr;
  const std::string check =
      "/api/v3.0/user/checkReportUser?reporterId=" + PlazioIdOf(lan) + "&targetId=" + PlazioIdOf(minh);
  EXPECT_THAT(SendHttpRequest("GET", check).body, HasSubstr("fail"));
  Common::ReportUserRequest report;
  report.set_target_id(PlazioIdOf(minh));
  for (int i = 0; i < 2; ++i) lanApp.Ask<Common::ReportUserReply>(report);
  EXPECT_EQ(portal.server.database.QueryNumberOrZero("SELECT COUNT(*) FROM reports"), 1)
      << "a second report on the same day was stored";
  EXPECT_THAT(SendHttpRequest("GET", check).body, HasSubstr(R"("Status":"success")"));
}

TEST_F(PlayersTest, FriendsWhoAreOnlineComeFirst) {
  Relationships friends(portal.server);
  for (const char* name : {"Tú", "Đức", "An"}) friends.AddOneWay(lan, Relationships::Friend, portal.MakeAccount(name));
  friends.AddOneWay(lan, Relationships::Friend, minh);
  std::string names;
  for (const Account& player : friends.ListPage(lan, Relationships::Friend).players) names += player.nickname + ' ';
  EXPECT_EQ(names, "Minh An Đức Tú ");
}

// The errors of linking an account, besides CredentialsError.
constexpr int accountNotFound = 404, signInTaken = 409, alreadyLinked = 434;

TEST_F(PlayersWebTest, ATokenAddsNoPasswordWhileThePlayerIsOffline) {
  DisconnectLan();
  AdvanceClock(301s);  // The session ends after 300 s.
  RunFrame();
  EXPECT_THAT(AddPassword("UserName=lanlan&Password=sen123"), HasError(accountNotFound))
      << "a copied token was enough to add a password while the player was offline";
}

TEST_F(PlayersWebTest, AGuestKeepsTheirAccountWhenAddingAPassword) {
  using testing::HasSubstr;
  DisconnectLan();  // only for a moment
  EXPECT_THAT(AddPassword("UserName=&Password=sen123"), HasError(NoName));
  EXPECT_THAT(AddPassword("UserName=la&Password=sen123"), HasError(NameLength));
  EXPECT_THAT(AddPassword("UserName=lan+lan&Password=sen123"), HasError(NameCharacters));
  EXPECT_THAT(AddPassword("UserName=lanlan&Password=sen"), HasError(PasswordLength));
  portal.server.accounts.SignUp("taken", "sen123");
  EXPECT_THAT(AddPassword("UserName=Taken&Password=sen123"), HasError(signInTaken));
  EXPECT_THAT(AddPassword("UserName=lanlan&Password=sen123"), HasSubstr("success"));
  EXPECT_THAT(AddPassword("UserName=lanlan&Password=sen123"), HasSubstr("success"))
      << "the client could not repeat its request";
  constexpr int attemptsBeforePause = 5;
  for (int i = 0; i < attemptsBeforePause; ++i) {
    EXPECT_THAT(AddPassword("UserName=lanlan&Password=wrong123"), HasError(alreadyLinked));
  }
  EXPECT_THAT(AddPassword("UserName=lanlan&Password=sen123"), HasError(alreadyLinked))
      << "the number of wrong passwords is not limited";
  EXPECT_THAT(AddFacebook("fb:Lan"), HasError(alreadyLinked)) << "a second sign-in was added to the account";
  const auto credentials = portal.server.accounts.FindCredentials("lanlan");
  EXPECT_EQ(credentials->account, lan);
  EXPECT_TRUE(CheckPassword("sen123", credentials->passwordHash));
}

TEST_F(PlayersTest, ARepeatedLinkRequestSucceedsWhileTheFirstIsRunning) {
  const std::string bearer = "Bearer " + portal.server.accounts.IssueToken(lan, Accounts::TokenKind::WebApi),
                    path = "/server/api/v3/user/ExternalLogin", form = "UserName=lanlan&Password=sen123",
                    first = "POST " + path + " HTTP/1.1\r\nHost: portal\r\nAuthorization: " + bearer +
                            "\r\nContent-Length: " + std::to_string(form.size()) + "\r\n\r\n" + form;
  // The first request is sent without waiting for its response.
  const int fd = OpenConnectedSocket(portal.HttpPort());
  EXPECT_EQ(send(fd, first.data(), first.size(), 0), ssize_t(first.size()));
  EXPECT_THAT(SendHttpRequest("POST", path, form, {{"Authorization", bearer}}).body, testing::HasSubstr("success"));
  close(fd);
}

TEST_F(PlayersWebTest, LinkingTheSameFacebookAccountAgainSucceeds) {
  for (int i = 0; i < 2; ++i) EXPECT_THAT(AddFacebook("fb:Lan"), testing::HasSubstr("success"));
  EXPECT_THAT(AddFacebook("fb:Minh"), testing::HasSubstr("434")) << "a second Facebook account was linked";
}

TEST_F(PlayersTest, AnUploadedPhotoIsCheckedAndStrippedOfExtraData) {
  const std::string token = portal.server.accounts.IssueToken(lan, Accounts::TokenKind::WebApi), id = PlazioIdOf(lan);
  const auto upload = [&](const std::string& photo, const std::string& signature) {
    std::string body;
    const std::pair<const char*, std::string> parts[] = {
        {"UserID", id}, {"TokenID", token}, {"ClientID", "korvex"}, {"Signature", signature}, {"PhotoAvatar", photo}};
    for (auto& [name, value] : parts) {
      body += std::string("--x\r\nContent-Disposition: form-data; name=\"") + name + "\"\r\n\r\n" + value + "\r\n";
    }
    return SendHttpRequest("POST", "/server/api/v3/user/ChangeAvatar", body + "--x--\r\n",
                           {{"Content-Type", "multipart/form-data; boundary=x"}, {"Authorization", "Bearer " + token}})
        .body;
  };
  constexpr int maxSide = maxPhotoSidePixels;
  const std::string png = MakePng(maxSide, 3), signature = HexDigest(EVP_sha1(), "korvexportal" + id);
  EXPECT_THAT(upload(png, "forged"), testing::HasSubstr("fail"));
  constexpr size_t headerSize = 33;  // bytes up to the end of the IHDR chunk; the colour space follows
  const auto fromPixelsOn = [](const std::string& photo) { return photo.substr(photo.find("IDAT") - 4); };
  const std::string cutOff = png.substr(0, png.size() / 2), onlySignature = "\x89PNG\r\n";
  const std::string moreRowsThanHeaderSays = png.substr(0, headerSize) + fromPixelsOn(MakePng(maxSide, 3000));
  for (const std::string& bad :
       {MakePng(maxSide + 1, 1), MakePng(1, maxSide + 1), cutOff, onlySignature, moreRowsThanHeaderSays}) {
    EXPECT_THAT(upload(bad, signature), testing::HasSubstr("fail"))
        << "a photo was accepted that other players' apps can't show";
  }
  const std::string textChunk("\0\0\0\5zTXthello0000", 17);
  const std::string response = upload(png.substr(0, headerSize) + textChunk + png.substr(headerSize), signature);
  ASSERT_THAT(response, testing::HasSubstr("success"));
  const size_t urlStart = response.find("/photo?");
  EXPECT_EQ(SendHttpRequest("GET", response.substr(urlStart, response.find('"', urlStart) - urlStart)).body,
            png.substr(0, headerSize) + fromPixelsOn(png))
      << "the photo has extra data, or lost some of its own";
}

}  // namespace
}  // namespace plazio
