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
using testing::HasSubstr;

std::string MakePng(unsigned width, unsigned height) {
  png_image image{.version = PNG_IMAGE_VERSION, .width = width, .height = height, .format = PNG_FORMAT_RGB};
  const std::vector<char> pixels(PNG_IMAGE_SIZE(image));
  png_alloc_size_t size = 0;
  png_image_write_to_memory(&image, nullptr, &size, 0, pixels.data(), 0, nullptr);  // only sets `size`
  std::string bytes(size, '\0');
  png_image_write_to_memory(&image, bytes.data(), &size, 0, pixels.data(), 0, nullptr);
  return bytes;
}

using ResultCodeName = std::string;  // such as "RetOk"

struct PlayersTest : PortalTest {
  PlayersTest() {
    constexpr int highEnoughForGifts = 12;
    for (int64_t account : {lan, minh}) {
      ChangeAccountExceptBalances(account, [](Account& player) { player.level = highEnoughForGifts; });
    }
    portal.SetGoldSilently(lan, goldOfLan);
    lanApp.ConnectAndLogin(lan);
    minhApp.ConnectAndLogin(minh);
  }

  // ---- requests
  ResultCodeName SendMail(TestClient& sender, int64_t to, MailInfo::eMailCategory category,
                          const std::string& text = "") {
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
  ResultCodeName AcceptFriendRequest(TestClient& player, int64_t mailId) {
    Common::AddGameFriendRequest request;
    request.set_mail_sid(mailId);
    return PascalCaseEnumName(player.Ask<Common::AddGameFriendReply>(request).ret_code());
  }
  ResultCodeName SetBlocked(TestClient& player, int64_t other, bool isBlocked = true) {
    Common::UpdateFriendBlockStateRequest request;
    request.set_friend_plazio_id(PlazioIdOf(other));
    request.set_isblock(isBlocked);
    return PascalCaseEnumName(player.Ask<Common::UpdateFriendBlockStateReply>(request).ret_code());
  }
  ResultCodeName SetLiked(TestClient& player, const std::string& plazioId, bool isLiked = true) {
    Common::UpdateFriendLikeStateRequest request;
    request.set_friend_plazio_id(plazioId);
    request.set_islike(isLiked);
    return PascalCaseEnumName(player.Ask<Common::UpdateFriendLikeStateReply>(request).ret_code());
  }
  static constexpr int64_t goldOfLan = 10'000'000, minLargeGift = 1'000'000;
  static constexpr int dailyGiftType = 1, largeGiftType = 2;  // protocol values
  Common::SendGoldGiftReply SendGift(TestClient& player, int64_t to, int type, int64_t gold = 0) {
    Common::SendGoldGiftRequest request;
    request.set_gift_type(type);
    request.set_receiver_id(PlazioIdOf(to));
    request.set_gift_gold(gold);
    return player.Ask<Common::SendGoldGiftReply>(request);
  }
  ResultCodeName SendLargeGift(TestClient& player, int64_t to, int64_t gold = minLargeGift) {
    return PascalCaseEnumName(SendGift(player, to, largeGiftType, gold).ret_code());
  }
  Common::ReceiveMailItemReply TakeGift(TestClient& player, int64_t gift) {
    Common::ReceiveMailItemRequest request;
    request.add_mail_sids(gift);
    return player.Ask<Common::ReceiveMailItemReply>(request);
  }

  enum Notice { FriendRequestNotice = 1, MessageNotice, GoldNotice, LikeNotice };  // protocol values
  // Records the notices about mails and likes.
  void RecordNoticesToMinh() {
    minhApp.user->AddListener<Common::NewMailAlarmToC>([this](auto&, const auto& alarm) {
      EXPECT_EQ(alarm.sender_nickname(), "Lan");
      notices.push_back(alarm.notification_type());
    });
  }
  std::vector<int> notices;

  int64_t lan = portal.MakeAccount("Lan"), minh = portal.MakeAccount("Minh");
  TestClient lanApp{*this, "lan"}, minhApp{*this, "minh"};
};

TEST_F(PlayersTest, ABotAcceptsLikesButNoFriendRequests) {
  Rooms& rooms = *portal.server.rooms;
  Room& room =
      rooms.CreateRoom(*FindChannel("TIENLEN:FRIEND-1"), /*roomType=*/0, /*stake=*/100, /*size=*/4, /*password=*/"");
  rooms.AddBot(room);
  const std::string bot = room.seats[0]->player.plazioId;
  Common::SendMailRequest request;
  request.set_receiver_id(bot);
  request.set_mail_category(MailInfo::FRIEND_REQUEST);
  EXPECT_EQ(minhApp.Ask<Common::SendMailReply>(request).ret_code(), Common::SendMailReply::RET_MESSAGE_BLOCK_USER);
  EXPECT_EQ(SetLiked(minhApp, bot), "RetOk");
  EXPECT_EQ(SetLiked(minhApp, bot), "RetAlreadyLike");
}

TEST_F(PlayersTest, AnAcceptedRequestMakesBothPlayersFriends) {
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetOk");
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetAlreadyRequest");
  const auto box = OpenBox(minhApp, Mailboxes::Messages);
  ASSERT_EQ(box.mail_infos_size(), 1);
  const int64_t request = box.mail_infos(0).mail_sid();
  EXPECT_EQ(AcceptFriendRequest(lanApp, request), "RetFail") << "the sender accepted their own request";
  EXPECT_EQ(AcceptFriendRequest(minhApp, request), "RetOk");
  EXPECT_EQ(AcceptFriendRequest(minhApp, request), "RetFail");
  EXPECT_EQ(OpenBox(minhApp, Mailboxes::Messages).mail_infos_size(), 0) << "the accepted request is still in the box";
  Relationships friends(portal.server);
  EXPECT_TRUE(friends.Has(lan, Relationships::Friend, minh));
  EXPECT_TRUE(friends.Has(minh, Relationships::Friend, lan));
  EXPECT_EQ(SendMail(minhApp, lan, MailInfo::FRIEND_REQUEST), "RetAlreadyRequest");
}

TEST_F(PlayersTest, MessagesArriveUnchangedAndNewestFirst) {
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetOk");
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::SEND_MESSAGE, "[b]Chào"), "RetOk");
  const auto box = OpenBox(minhApp, Mailboxes::Messages);
  ASSERT_EQ(box.mail_infos_size(), 2);
  EXPECT_EQ(box.mail_infos(0).mail_title(), "[b]Chào") << "the text was changed";
  EXPECT_EQ(box.mail_infos(1).mail_category(), MailInfo::FRIEND_REQUEST);
}

TEST_F(PlayersTest, AMailShowsANotice) {
  RecordNoticesToMinh();
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetOk");
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::SEND_MESSAGE, "Chào"), "RetOk");
  DeliverAllMessages();
  EXPECT_EQ(notices, (std::vector<int>{FriendRequestNotice, MessageNotice}));
}

TEST_F(PlayersTest, InvalidMailsAreRefused) {
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::SEND_MESSAGE, ""), "RetFail");
  EXPECT_EQ(SendMail(lanApp, lan, MailInfo::SEND_MESSAGE, "to myself"), "RetFail");
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::GIFT, "gold"), "RetFail");
}

TEST_F(PlayersTest, RepeatedMessagesOfAStrangerShowOneNotice) {
  RecordNoticesToMinh();
  for (int i = 0; i < 2; ++i) EXPECT_EQ(SendMail(lanApp, minh, MailInfo::SEND_MESSAGE, "Chào"), "RetOk");
  OpenBox(minhApp, Mailboxes::Messages);
  EXPECT_EQ(notices, std::vector<int>{MessageNotice});
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::SEND_MESSAGE, "Chào"), "RetOk");
  DeliverAllMessages();
  EXPECT_EQ(notices, (std::vector<int>{MessageNotice, MessageNotice}))
      << "the first message after reading the others caused no notice";
}

TEST_F(PlayersTest, ARepeatedLikeShowsOneNotice) {
  RecordNoticesToMinh();
  for (bool isLiked : {true, false, true}) EXPECT_EQ(SetLiked(lanApp, PlazioIdOf(minh), isLiked), "RetOk");
  DeliverAllMessages();
  EXPECT_EQ(notices, std::vector<int>{LikeNotice});
}

TEST_F(PlayersTest, ABlockedPlayersLikeCountsButShowsNoNotice) {
  RecordNoticesToMinh();
  SetBlocked(minhApp, lan);
  EXPECT_EQ(SetLiked(lanApp, PlazioIdOf(minh)), "RetOk");
  EXPECT_EQ(Relationships(portal.server).CountReceivedLikes(minh), 1);
  DeliverAllMessages();
  EXPECT_THAT(notices, testing::IsEmpty());
}

TEST_F(PlayersTest, FriendRequestsInBothDirectionsCountAsOneNewFriend) {
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetOk");
  EXPECT_EQ(SendMail(minhApp, lan, MailInfo::FRIEND_REQUEST), "RetOk");
  for (TestClient* player : {&lanApp, &minhApp}) {
    // The request is the oldest mail. Minh also has a newer one, which says that Lan accepted.
    const int64_t request = OpenBox(*player, Mailboxes::Messages).mail_infos().rbegin()->mail_sid();
    EXPECT_EQ(AcceptFriendRequest(*player, request), "RetOk");
  }
  const std::string totalProgress = "SELECT times FROM deeds WHERE day = 0 AND deed = ? AND account = ?";
  for (int64_t player : {lan, minh})
    EXPECT_EQ(portal.server.database.QueryNumberOrZero(totalProgress, MissionGoal::MakeFriend, player), 1);
}

// The tests fill Minh's mailbox. Lan is Minh's friend, `stranger` is not.
struct FullMailboxTest : PlayersTest {
  FullMailboxTest() { Relationships(portal.server).AddOneWay(minh, Relationships::Friend, lan); }
  // Sends Minh messages with this text. Returns whether all were stored.
  bool SendMessages(int64_t sender, const std::string& text, int count = 1) {
    bool areAllStored = true;
    for (int i = 1; i <= count; ++i) {
      areAllStored &=
          Mailboxes(portal.server).SendMail(minh, {.category = MailInfo::SEND_MESSAGE, .text = text, .sender = sender});
      if (i % 20 == 0) DeliverAllMessages();  // Otherwise the connection may time out on a slow machine.
    }
    return areAllStored;
  }
  int64_t stranger = portal.MakeAccount("Tú");
};

TEST_F(FullMailboxTest, AStrangersMessageReplacesNoImportantMail) {
  SendMessages(lan, "read, from a friend");
  SendMessages(stranger, "read, from a stranger");
  OpenBox(minhApp, Mailboxes::Messages);
  SendMessages(lan, "new, from a friend");
  Mailboxes(portal.server).SendMail(minh, {.category = MailInfo::FRIEND_REQUEST, .sender = stranger});
  EXPECT_TRUE(SendMessages(stranger, "again", Mailboxes::maxMessages));
  const auto box = OpenBox(minhApp, Mailboxes::Messages);
  ASSERT_EQ(box.mail_infos_size(), Mailboxes::maxMessages);
  std::vector<std::string> oldestTexts;
  for (int i = 0; i < 4; ++i) {
    oldestTexts.push_back(box.mail_infos(Mailboxes::maxMessages - 1 - i).mail_title());
  }
  const std::string friendRequest = "";  // has no text
  EXPECT_EQ(oldestTexts,
            (std::vector<std::string>{"read, from a friend", "new, from a friend", friendRequest, "again"}));
}

TEST_F(FullMailboxTest, AStrangersMessageIsRefusedWhenFriendsFillTheBox) {
  SendMessages(lan, "more", Mailboxes::maxMessages);
  EXPECT_FALSE(SendMessages(stranger, "once more"));
  const auto box = OpenBox(minhApp, Mailboxes::Messages);
  EXPECT_EQ(box.mail_infos_size(), Mailboxes::maxMessages);
  for (auto& mail : box.mail_infos()) EXPECT_EQ(mail.mail_title(), "more");
}

TEST_F(PlayersTest, APlayerCanRefuseMessagesButAllowFriendRequests) {
  ChangeAccountExceptBalances(minh, [](Account& player) { player.allowsMessages = false; });
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::SEND_MESSAGE, "hi"), "RetMessageBlockUser");
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetOk");
}

TEST_F(PlayersTest, ABlockStopsMailsAndGifts) {
  EXPECT_EQ(SetBlocked(minhApp, lan), "RetOk");
  EXPECT_EQ(SetBlocked(minhApp, lan), "RetBlockUser") << "the same player was blocked twice";
  EXPECT_EQ(SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST), "RetBlock");
  EXPECT_EQ(SendLargeGift(lanApp, minh), "RetBlockFriend");
  EXPECT_EQ(SendLargeGift(minhApp, lan), "RetBlockFriend") << "a player sent a gift to somebody whom they blocked";
  EXPECT_EQ(SetBlocked(minhApp, lan, /*isBlocked=*/false), "RetOk");
  EXPECT_EQ(SendLargeGift(lanApp, minh), "RetOk");
}

// ---- gifts -------------------------------------------------------------------------------------------
TEST_F(PlayersTest, ALargeGiftIsReceivedOnceMinusTheFee) {
  constexpr int64_t sentGold = 2'000'000, receivedGold = 1'960'000;  // minus 2 %
  const auto reply = SendGift(lanApp, minh, largeGiftType, sentGold);
  EXPECT_EQ(reply.ret_code(), Common::SendGoldGiftReply::RET_OK);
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
}

TEST_F(PlayersTest, AGiftStaysInTheBoxWhileTheBalanceIsFull) {
  constexpr int64_t maxGold = 9'000'000'000'000'000'000;  // the highest balance of an account
  EXPECT_EQ(SendLargeGift(lanApp, minh), "RetOk");
  portal.SetGoldSilently(minh, maxGold);
  const int64_t gift = OpenBox(minhApp, Mailboxes::Gifts).mail_infos(0).mail_sid();
  EXPECT_EQ(TakeGift(minhApp, gift).mail_sids_size(), 0);
  EXPECT_EQ(OpenBox(minhApp, Mailboxes::Gifts).mail_infos_size(), 1);
  expectedErrors = {"gift box: the transfer was refused"};
}

TEST_F(PlayersTest, ATooSmallOrUnaffordableGiftIsRefused) {
  EXPECT_EQ(SendLargeGift(lanApp, minh, minLargeGift - 1), "RetFail");
  EXPECT_EQ(SendLargeGift(lanApp, minh, goldOfLan + 1), "RetNoGold");
}

TEST_F(PlayersTest, APlayerSendsAtMostFiveLargeGiftsPerDay) {
  for (int i = 0; i < 5; ++i) EXPECT_EQ(SendLargeGift(lanApp, minh), "RetOk");
  EXPECT_EQ(SendLargeGift(lanApp, minh), "RetMaxCount");
  AdvanceClock(24h);
  EXPECT_EQ(SendLargeGift(lanApp, minh), "RetOk") << "yesterday's gifts counted towards today's limit";
}

TEST_F(PlayersTest, APlayerWithALowLevelCannotSendGifts) {
  constexpr int tooLowForGifts = 4;
  ChangeAccountExceptBalances(lan, [](Account& player) { player.level = tooLowForGifts; });
  EXPECT_EQ(SendLargeGift(lanApp, minh), "RetLimitLevel");
}

TEST_F(PlayersTest, OnlyAFriendGetsTheDailyGift) {
  using Reply = Common::SendGoldGiftReply;
  EXPECT_EQ(SendGift(lanApp, minh, dailyGiftType).ret_code(), Reply::RET_FAIL);
  Relationships(portal.server).AddOneWay(lan, Relationships::Friend, minh);
  EXPECT_EQ(SendGift(lanApp, minh, dailyGiftType).ret_code(), Reply::RET_OK);
  EXPECT_EQ(SendGift(lanApp, minh, dailyGiftType).ret_code(), Reply::RET_ALREADY_GIFT)
      << "a friend got two gifts on one day";
}

// ---- the web API -------------------------------------------------------------------------------------
// Lan uses the web API with a token.
struct PlayersWebTest : PlayersTest {
  using Headers = std::vector<std::pair<std::string, std::string>>;
  std::string Get(const std::string& path, Headers headers = {}) {
    headers.push_back(authorization);
    return SendHttpRequest("GET", path, "", headers).body;
  }
  static constexpr const char* addPasswordPath = "/server/api/v3/user/ExternalLogin";
  std::string AddPassword(const std::string& form) {
    return SendHttpRequest("POST", addPasswordPath, form, {authorization}).body;
  }
  std::string AddFacebook(const std::string& facebookToken) {
    return SendHttpRequest("POST", "/server/api/v3/user/ExternalLoginFacebook", "access_token=" + facebookToken,
                           {authorization})
        .body;
  }
  void MakeFriends() {
    SendMail(lanApp, minh, MailInfo::FRIEND_REQUEST);
    AcceptFriendRequest(minhApp, OpenBox(minhApp, Mailboxes::Messages).mail_infos(0).mail_sid());
  }
  void DisconnectLan() {
    portal.Disconnect(lan);
    lanApp.ExpectNextEvent("lost");
  }
  static auto HasError(int code) { return HasSubstr("\"ErrorCode\":" + std::to_string(code)); }

  const std::string token = portal.server.accounts.IssueToken(lan, Accounts::TokenKind::WebApi);
  const std::pair<std::string, std::string> authorization{"Authorization", "Bearer " + token};
};

TEST_F(PlayersWebTest, PlayersSeeOnlyTheirOwnFriends) {
  MakeFriends();
  const auto isOnlineInTienlen = HasSubstr(R"("sessionState":"1","sessionData":"tienlen")");
  // Lan sends Minh's id, but gets Lan's own friends.
  EXPECT_THAT(Get("/api/v3.0/user/friends", {{"plazioId", PlazioIdOf(minh)}}),
              AllOf(HasSubstr(R"("totalFriendCount":1)"), HasSubstr(R"("nickName":"Minh")"), isOnlineInTienlen));
  EXPECT_THAT(SendHttpRequest("GET", "/api/v3.0/user/friends").body, HasSubstr("fail"))
      << "the list was sent without a token";
}

TEST_F(PlayersWebTest, TheAppCanAskWhetherAPlayerIsAFriend) {
  const auto checkFriend = [&] { return Get("/api/v3.0/aio/user/CheckUserFriend", {{"FriendID", PlazioIdOf(minh)}}); };
  EXPECT_THAT(checkFriend(), HasSubstr(R"("Status":"fail")"));
  MakeFriends();
  EXPECT_THAT(checkFriend(), HasSubstr(R"("Status":"success")"));
}

TEST_F(PlayersWebTest, ABlockedFriendIsListedOnlyAsBlocked) {
  MakeFriends();
  SetBlocked(lanApp, minh);
  EXPECT_THAT(Get("/api/v3.0/user/friends"), HasSubstr(R"("totalFriendCount":0)"));
  EXPECT_THAT(Get("/api/v3.0/user/block-friends"), HasSubstr(R"("nickName":"Minh")"));
}

TEST_F(PlayersWebTest, PlayersFindOthersByNickname) {
  EXPECT_THAT(Get("/api/v3.0/user/find-friend", {{"friendNickName", "MINH"}}), HasSubstr(PlazioIdOf(minh)));
  EXPECT_THAT(Get("/api/v3.0/user/find-friend", {{"friendNickName", "Hoa"}}), HasSubstr("fail"));
}

TEST_F(PlayersWebTest, ANicknameFindsTheExactMatchFirst) {
  // \uff21 is a wide A. Earlier builds allowed names with such letters, so they may exist in a database.
  const int64_t anna = portal.MakeAccount("Anna"), wide = portal.MakeAccount("\uff21nna");
  EXPECT_THAT(Get("/api/v3.0/user/find-friend", {{"friendNickName", "anna"}}), HasSubstr(PlazioIdOf(anna)));
  EXPECT_THAT(Get("/api/v3.0/user/find-friend", {{"friendNickName", "\uff21nna"}}), HasSubstr(PlazioIdOf(wide)));
}

TEST_F(PlayersTest, APlayerIsReportedOncePerDay) {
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
constexpr int notSignedIn = 404, signInTaken = 409, alreadyLinked = 434;

TEST_F(PlayersWebTest, ATokenAddsNoPasswordWhileThePlayerIsOffline) {
  DisconnectLan();
  AdvanceClock(301s);  // The session ends after 300 s.
  RunFrame();
  EXPECT_THAT(AddPassword("UserName=lanlan&Password=sen123"), HasError(notSignedIn))
      << "a copied token was enough to add a password while the player was offline";
}

TEST_F(PlayersWebTest, AGuestKeepsTheirAccountWhenAddingAPassword) {
  DisconnectLan();  // only for a moment
  EXPECT_THAT(AddPassword("UserName=lanlan&Password=sen123"), HasSubstr("success"));
  EXPECT_THAT(AddPassword("UserName=lanlan&Password=sen123"), HasSubstr("success"))
      << "the client could not repeat its request";
  const auto credentials = portal.server.accounts.FindCredentials("lanlan");
  EXPECT_EQ(credentials->account, lan);
  EXPECT_TRUE(CheckPassword("sen123", credentials->passwordHash));
  EXPECT_THAT(AddFacebook("fb:Lan"), HasError(alreadyLinked)) << "a second sign-in was added to the account";
}

TEST_F(PlayersWebTest, AGuestNeedsValidCredentialsAndAFreeUserName) {
  EXPECT_THAT(AddPassword("UserName=&Password=sen123"), HasError(NoName));
  EXPECT_THAT(AddPassword("UserName=la&Password=sen123"), HasError(NameLength));
  EXPECT_THAT(AddPassword("UserName=lan+lan&Password=sen123"), HasError(NameCharacters));
  EXPECT_THAT(AddPassword("UserName=lanlan&Password=sen"), HasError(PasswordLength));
  portal.server.accounts.SignUp("taken", /*passwordHash=*/"");
  EXPECT_THAT(AddPassword("UserName=Taken&Password=sen123"), HasError(signInTaken));
}

TEST_F(PlayersWebTest, EachVietnameseLetterOfAPasswordCountsAsOneCharacter) {
  const auto addPassword = [&](int letterCount) {
    std::string form = "UserName=lanlan&Password=";
    for (int i = 0; i < letterCount; ++i) form += "%E1%BA%A5";  // ấ
    return AddPassword(form);
  };
  EXPECT_THAT(addPassword(5), HasError(PasswordLength));
  EXPECT_THAT(addPassword(33), HasError(PasswordLength));
  EXPECT_THAT(addPassword(32), HasSubstr("success"));
}

TEST(PlayerTextTest, AHugeTextIsCheckedQuickly) {
  std::string marks;
  for (int i = 0; i < 100'000; ++i) marks += "\u0301\u0323";
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(FindPasswordError(marks), PasswordLength);
  EXPECT_LT(std::chrono::steady_clock::now() - start, 2s);
}

// A repeated request succeeds only with the right password, so it could be used to guess the password.
TEST_F(PlayersWebTest, WrongPasswordsInRepeatedLinkRequestsAreLimited) {
  AddPassword("UserName=lanlan&Password=sen123");
  constexpr int attemptsBeforePause = 5;
  for (int i = 0; i < attemptsBeforePause; ++i) {
    EXPECT_THAT(AddPassword("UserName=lanlan&Password=wrong123"), HasError(alreadyLinked));
  }
  EXPECT_THAT(AddPassword("UserName=lanlan&Password=sen123"), HasError(alreadyLinked))
      << "the right password was accepted too soon after the wrong ones";
}

TEST_F(PlayersWebTest, ARepeatedLinkRequestSucceedsWhileTheFirstIsRunning) {
  const std::string form = "UserName=lanlan&Password=sen123",
                    first = std::string("POST ") + addPasswordPath +
                            " HTTP/1.1\r\nHost: portal\r\nAuthorization: " + authorization.second +
                            "\r\nContent-Length: " + std::to_string(form.size()) + "\r\n\r\n" + form;
  // The first request is sent without waiting for its response.
  const int fd = OpenConnectedSocket(portal.HttpPort());
  EXPECT_EQ(send(fd, first.data(), first.size(), 0), std::ssize(first));
  EXPECT_THAT(AddPassword(form), HasSubstr("success"));
  close(fd);
}

TEST_F(PlayersWebTest, LinkingTheSameFacebookAccountAgainSucceeds) {
  for (int i = 0; i < 2; ++i) EXPECT_THAT(AddFacebook("fb:Lan"), HasSubstr("success"));
  EXPECT_THAT(AddFacebook("fb:Minh"), HasError(alreadyLinked)) << "a second Facebook account was linked";
}

// ---- photos ------------------------------------------------------------------------------------------
struct PhotoTest : PlayersWebTest {
  static constexpr int maxSide = maxPhotoSidePixels;
  static constexpr size_t headerChunkEnd = 33;  // bytes; the next chunk has the colour space
  static std::string SkipToPixels(const std::string& png) {
    constexpr size_t lengthSize = 4;  // bytes; a chunk's length comes before its name
    return png.substr(png.find("IDAT") - lengthSize);
  }
  std::string Upload(const std::string& photo, const std::string& photoSignature) {
    std::string body;
    const std::pair<const char*, std::string> parts[] = {{"UserID", PlazioIdOf(lan)},
                                                         {"TokenID", token},
                                                         {"ClientID", "korvex"},
                                                         {"Signature", photoSignature},
                                                         {"PhotoAvatar", photo}};
    for (auto& [name, value] : parts) {
      body += std::string("--x\r\nContent-Disposition: form-data; name=\"") + name + "\"\r\n\r\n" + value + "\r\n";
    }
    return SendHttpRequest("POST", "/server/api/v3/user/ChangeAvatar", body + "--x--\r\n",
                           {{"Content-Type", "multipart/form-data; boundary=x"}, authorization})
        .body;
  }
  // Signs the client's id "korvex", the secret "portal" and the player's id.
  const std::string signature = HexDigest(EVP_sha1(), "korvexportal" + PlazioIdOf(lan));
};

TEST_F(PhotoTest, APhotoNeedsAValidSignature) { EXPECT_THAT(Upload(MakePng(maxSide, 3), "forged"), HasSubstr("fail")); }

TEST_F(PhotoTest, APhotoThatOtherPlayersAppsCannotShowIsRefused) {
  const std::string png = MakePng(maxSide, 3), cutOff = png.substr(0, png.size() / 2), onlyFileType = "\x89PNG\r\n",
                    moreRowsThanHeaderSays = png.substr(0, headerChunkEnd) + SkipToPixels(MakePng(maxSide, 3000));
  for (const std::string& bad :
       {MakePng(maxSide + 1, 1), MakePng(1, maxSide + 1), cutOff, onlyFileType, moreRowsThanHeaderSays}) {
    EXPECT_THAT(Upload(bad, signature), HasSubstr("fail"));
  }
}

TEST_F(PhotoTest, AnUploadedPhotoLosesItsExtraData) {
  using namespace std::string_literals;
  // A chunk has its length, its name, its data and a checksum.
  const std::string textChunk =
      "\0\0\0\5"
      "zTXt"
      "hello"
      "0000"s;  // without the suffix, the text would end at the first \0
  const std::string png = MakePng(maxSide, 3);
  const std::string response =
      Upload(png.substr(0, headerChunkEnd) + textChunk + png.substr(headerChunkEnd), signature);
  ASSERT_THAT(response, HasSubstr("success"));
  const size_t urlStart = response.find("/photo?");
  EXPECT_EQ(SendHttpRequest("GET", response.substr(urlStart, response.find('"', urlStart) - urlStart)).body,
            png.substr(0, headerChunkEnd) + SkipToPixels(png))
      << "the photo kept extra data, or lost more than that";
}

TEST_F(PhotoTest, ANewPhotoHasANewUrl) {
  const std::string first = Upload(MakePng(1, 1), signature), second = Upload(MakePng(2, 2), signature);
  ASSERT_THAT(second, HasSubstr("success"));
  EXPECT_NE(first, second) << "other players' apps keep showing the first photo";
}

}  // namespace
}  // namespace plazio
