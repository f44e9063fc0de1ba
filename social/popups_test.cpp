// Tests the popups without a real server, with names and texts as long as they can be. Tests whose names end in Preview
// only open a popup, so that ./dev scene can show whether everything fits. Where a test ends with stage.RunFor, the
// popup opens completely for this preview.
#include "core/grades.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "engine/run/test_web_server.h"
#include "lobby/testing.h"
#include "social/friend_popups.h"
#include "social/popup_invite_facebook.h"
#include "social/popup_my_info.h"
#include "social/popup_option.h"
#include "social/popup_player_info.h"
#include "social/popup_send.h"
#include "toolkit/config_loader.h"

namespace plazio {
namespace {

constexpr const char* longName = "Nguyễn Phượng";
constexpr const char* ownId = "an";

constexpr bool atSameTable = true, notAtSameTable = false;  // for PopupPlayerInfo::SetPopupInfo
constexpr int messagesTab = 1;                              // index of PopupFriend's tab
constexpr int man = 1, woman = 2;                           // values of `sex`

// These tests have no token for the web API, so a request that needs one fails and logs this error.
void ExpectMissingTokenInLog(SceneTest& test) { test.ExpectError("Authorization is null"); }

// The friends popup first requests the friends, which also needs a token.
void ExpectFriendListErrors(SceneTest& test) {
  ExpectMissingTokenInLog(test);
  test.ExpectError("ReceiveFriendList fail");
}

// Signs a player in without a server.
void SetUpOwnPlayer(SceneTest& test) {
  test.Show(R"(<Sprite picture="painting"> <EscapeSignalSender/> <LocalizingStringManager/> </Sprite>)");
  listClassInfo = {{.classNumber = 1, .minGold = 0, .maxGold = 999'999},
                   {.classNumber = 2, .minGold = 1'000'000, .maxGold = 900'000'000'000}};
  Common::UserInfo me;
  me.set_plazio_id(ownId);
  me.set_nickname("Minh Châu");
  me.set_sex(woman);
  me.set_level(12.74f);
  me.set_curent_vip_level(3);
  me.set_comment("Tối nào cũng có mặt ở phòng 128");
  me.set_win_count(318);
  me.set_defeat_count(274);
  me.set_like_count(56);
  me.mutable_currency_info()->set_game_money(5'000'000);
  MyInfo::Instance().SetUserInfo(me);
}

UserDetailInfo MakePlayer(const std::string& id = "lan") {
  UserDetailInfo player;
  player.plazioId = id;
  player.nickName = longName;
  player.likeCount = 128;
  // The label must show the markup at the beginning as text.
  player.statusMessage = "[ff0000]Chơi vui là chính, thua không cay, tối nào cũng có mặt ở phòng 128 nhé!";
  player.gold = 9'000'000'000'000;
  player.level = 36.2;
  player.sex = man;
  player.win = 1204;
  player.lose = 986;
  player.vipType = "3";
  player.sessionState = inRoomState;
  player.sessionData = "tienlen:2:1:128";  // in room 128
  return player;
}

// ---- profiles --------------------------------------------------------------------------------------
// Opens a player's profile without a lobby.
PopupPlayerInfo& OpenProfile(SceneTest& test, const UserDetailInfo& player = MakePlayer(),
                             bool isAtSameTable = notAtSameTable) {
  SetUpOwnPlayer(test);
  if (player.plazioId != ownId) ExpectMissingTokenInLog(test);  // the player's own profile needs no token
  auto& profile = *PopupUtil::ShowPopup<PopupPlayerInfo>();
  profile.SetPopupInfo(player, isAtSameTable);
  return profile;
}

bool IsEnabled(PopupPlayerInfo& profile, const char* button) {
  return profile.object.FindDescendant(button)->Get<GameButton>()->GetState() == GameButton::State::Normal;
}

TEST_SCENE(PlayersCannotBefriendLikeOrReportThemselves) {
  auto& profile = OpenProfile(*this, MakePlayer(ownId));
  for (const char* button : {"addFriendButton", "likeButton", "reportButton"}) {
    EXPECT_FALSE(IsEnabled(profile, button)) << button;
  }
}

TEST_SCENE(AnotherPlayersProfileAllowsActions) {
  auto& profile = OpenProfile(*this, MakePlayer("lan"));  // another player, although "lan" contains ownId
  for (const char* button : {"addFriendButton", "giftButton", "reportButton"}) {
    EXPECT_TRUE(IsEnabled(profile, button)) << button;
  }
}

TEST_SCENE(OnlyPlayersAtTheSameTableCanBeKicked) {
  auto& profile = OpenProfile(*this, MakePlayer(), notAtSameTable);
  const Object& kickButton = *profile.object.FindDescendant("kickoutButton");
  EXPECT_FALSE(kickButton.IsActive());
  ExpectMissingTokenInLog(*this);
  profile.SetPopupInfo(MakePlayer(), atSameTable);
  EXPECT_TRUE(kickButton.IsActive());
}

TEST_SCENE(APlayerAtATableCanBeKickedOrReportedAfterTheDetailsArrive) {
  SetUpOwnPlayer(*this);
  ExpectMissingTokenInLog(*this);
  auto& profile = *PopupUtil::ShowPopup<PopupPlayerInfo>();
  const UserDetailInfo player = MakePlayer();
  constexpr int seat = 2;
  profile.SetRoomPlayerInfo(/*level=*/36, player.nickName, player.gold, player.sex, /*profilePhoto=*/nullptr, seat);
  for (const char* button : {"kickoutButton", "reportButton"}) {
    EXPECT_FALSE(IsEnabled(profile, button)) << button << " can be tapped, but would do nothing";
  }
  profile.SetPopupInfo(player, atSameTable);
  for (const char* button : {"kickoutButton", "reportButton"}) EXPECT_TRUE(IsEnabled(profile, button)) << button;
}

TEST_SCENE(GoldCannotBeSentAtATable) {
  auto& profile = OpenProfile(*this, MakePlayer(), atSameTable);
  EXPECT_FALSE(IsEnabled(profile, "giftButton"));
}

TEST_SCENE(APlayerCanBeReportedOnlyOnce) {
  auto& profile = OpenProfile(*this);
  Step("open the report form", [&] { finger.Tap(*profile.object.FindDescendant("reportButton")); });
  Step("choose the reason", [&] { finger.Tap(*profile.object.FindDescendant("FarmGold")); });
  EXPECT_FALSE(IsEnabled(profile, "reportButton"));
  stage.RunFor(popupTime);
}

TEST_SCENE(ATapInsideTheReportFormKeepsItOpen) {
  auto& profile = OpenProfile(*this);
  Step("open the report form", [&] { finger.Tap(*profile.object.FindDescendant("reportButton")); });
  stage.RunFor(playerReactionTime);
  const Vec2 positionBelowTitle{0, 140};  // above the first button
  finger.Tap(positionBelowTitle);
  EXPECT_TRUE(profile.object.FindDescendant("reportPopup")->IsActive()) << "a tap inside the form closed it";
}

struct ProfileFixture {  // opens another player's profile in a lobby
  ScriptedLobbyServer lobby;
  PopupPlayerInfo* profile;
  explicit ProfileFixture(SceneTest& test) : lobby(test) {
    lobby.OpenLobbyInChannel();
    ExpectMissingTokenInLog(test);
    profile = PopupUtil::ShowPopup<PopupPlayerInfo>();
    profile->SetPopupInfo(MakePlayer(), notAtSameTable);
  }
};

// Sends the reply with this result code and closes the alert. Returns the alert's text; empty if there is none.
std::string ReplyAndCloseAlert(ScriptedLobbyServer& lobby, TestFinger& finger, auto reply, auto code) {
  reply.set_ret_code(code);
  lobby.Reply(reply);
  Stage::current->Step();
  return CloseAlert(finger);
}

TEST_SCENE(EveryReplyToAMailHasItsText) {
  using Reply = Common::SendMailReply;
  using Common::MailInfo;
  ProfileFixture fixture(*this);
  const std::tuple<Reply::eRetCode, MailInfo::eMailCategory, const char*> replies[] = {
      {Reply::RET_OK, MailInfo::FRIEND_REQUEST, "@PopupPlayerInfo_SuccessAddFriend"},
      {Reply::RET_OK, MailInfo::SEND_MESSAGE, "@PopupSendMessage_SuccessSend"},
      {Reply::RET_FAIL, MailInfo::SEND_MESSAGE, "@Lobby_CommonErrorMessage"},
      {Reply::RET_ALREADY_REQUEST, MailInfo::FRIEND_REQUEST, "@PopupSendMessage_AlreadyFriendRequest"},
      {Reply::RET_MESSAGE_BLOCK_USER, MailInfo::FRIEND_REQUEST, "@PopupPlayerInfo_FailAddFriend"},
      {Reply::RET_MESSAGE_BLOCK_USER, MailInfo::SEND_MESSAGE, "@PopupSendMessage_FailSend"},
      {Reply::RET_BLOCK, MailInfo::SEND_MESSAGE, "@PopupSendMessage_BlockMe"}};
  for (auto [code, category, textKey] : replies) {
    MailAndGiftRequests::ReqSendMail(MakePlayer(), category, "Chào!");
    EXPECT_EQ(fixture.lobby.ExpectNextMessage<Common::SendMailRequest>().receiver_id(), "lan");
    EXPECT_EQ(ReplyAndCloseAlert(fixture.lobby, finger, Reply(), code),
              Format(Translate(textKey), PlayerText(longName)));
  }
}

TEST_SCENE(EveryReplyToAGiftHasItsText) {
  using Reply = Common::SendGoldGiftReply;
  ProfileFixture fixture(*this);
  for (int i = 0; i < 3; ++i) ExpectError("SendGoldGiftReply RetCode");  // for RET_NONE, RET_FAIL and RET_ALREADY_GIFT
  const std::pair<Reply::eRetCode, std::string> replies[] = {
      {Reply::RET_NONE, Translate("@Lobby_CommonErrorMessage")},
      {Reply::RET_OK, Format(Translate("@Popup_SuccessSendGold"), "2,000K", PlayerText(longName))},
      {Reply::RET_FAIL, Translate("@Lobby_CommonErrorMessage")},
      {Reply::RET_NO_GOLD, Translate("@PopupSendGold_NoGold")},
      {Reply::RET_MAX_COUNT, Translate("@PopupGift_OverSendGift")},
      {Reply::RET_BLOCK_FRIEND, Translate("@PopupSendGold_Blocked")},
      {Reply::RET_ALREADY_GIFT, Translate("@Lobby_CommonErrorMessage")},
      // The required level is 0, because the test has no configuration.
      {Reply::RET_LIMIT_LEVEL, Format(Translate("@Popup_SendGoldLevelLimit"), 0)}};
  constexpr int64_t gold = 2'000'000;
  constexpr int giftWithChosenAmount = 2;
  Reply reply;
  reply.set_gift_gold(gold);
  for (auto& [code, alertText] : replies) {
    MailAndGiftRequests::ReqSendGoldGift(MakePlayer(), gold);
    EXPECT_EQ(fixture.lobby.ExpectNextMessage<Common::SendGoldGiftRequest>().gift_type(), giftWithChosenAmount);
    EXPECT_EQ(ReplyAndCloseAlert(fixture.lobby, finger, reply, code), alertText);
  }
}

TEST_SCENE(EveryReplyToALikeHasItsText) {
  using Reply = Common::UpdateFriendLikeStateReply;
  ProfileFixture fixture(*this);
  const std::pair<Reply::eRetCode, std::string> replies[] = {
      {Reply::NONE, Translate("@Lobby_CommonErrorMessage")},
      {Reply::RET_FAIL, Translate("@Lobby_CommonErrorMessage")},
      {Reply::RET_ALREADY_LIKE, Translate("@PopupPlayerInfo_FailUpdateLikeCount")},
      {Reply::RET_OK, ""}};
  for (auto& [code, alertText] : replies) {
    fixture.profile->OnBtnUpdateUserLike();
    EXPECT_TRUE(fixture.lobby.ExpectNextMessage<Common::UpdateFriendLikeStateRequest>().islike());
    EXPECT_EQ(ReplyAndCloseAlert(fixture.lobby, finger, Reply(), code), alertText);
  }
  EXPECT_EQ(fixture.profile->object.FindDescendant("lbLikeCount")->Get<Label>()->text, "129")
      << "the new like is not counted";
}

TEST_SCENE(EveryReplyToAnUnblockHasItsText) {
  using Reply = Common::UpdateFriendBlockStateReply;
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  ExpectFriendListErrors(*this);
  auto& friends = *PopupUtil::ShowPopup<PopupFriend>()->object.Get<FriendNetworkReceiver>();
  const std::pair<Reply::eRetCode, const char*> replies[] = {{Reply::NONE, "@Lobby_CommonErrorMessage"},
                                                             {Reply::RET_OK, "@PopupFriend_NotifyUnblock"},
                                                             {Reply::RET_FAIL, "@Lobby_CommonErrorMessage"},
                                                             {Reply::RET_BLOCK_USER, "@PopupMessage_AlreadyBlock"}};
  for (auto [code, textKey] : replies) {
    friends.ReqUpdateFriendBlockState("lan", longName, /*isBlock=*/false);
    lobby.ExpectNextMessage<Common::UpdateFriendBlockStateRequest>();
    EXPECT_EQ(ReplyAndCloseAlert(lobby, finger, Reply(), code), Translate(textKey));
  }
}

// ---- the player's own profile ----------------------------------------------------------------------
TEST_SCENE(OwnProfilePreview) {
  SetUpOwnPlayer(*this);
  PopupUtil::ShowPopup<PopupMyInfo>();
  stage.RunFor(popupTime);
}

TEST_SCENE(ANewPhotoIsScaledForTheServer) {
  SetUpOwnPlayer(*this);
  auto& popup = *PopupUtil::ShowPopup<PopupChangePhoto>();
  Image photo;
  popup.RegisterCallback([&](const Image& picked) { photo = picked; });
  storage.files.Write("camera.png", Image(2000, 1500).EncodePng());
  popup.NativeFileCallback(storage.files.path + "/camera.png");
  constexpr int serverPhotoWidth = 300;
  EXPECT_EQ(photo.Width(), serverPhotoWidth);
  stage.RunFor(popupTime);
}

TEST_SCENE(AMissingPhotoFileIsReported) {
  SetUpOwnPlayer(*this);
  auto& popup = *PopupUtil::ShowPopup<PopupChangePhoto>();
  bool hasPhoto = false;
  popup.RegisterCallback([&](const Image&) { hasPhoto = true; });
  popup.NativeFileCallback("/nowhere.png");
  EXPECT_FALSE(hasPhoto);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupMessage>()) << "the missing-file alert is not shown";
}

struct PhotoUploadFixture {  // a web server that accepts each photo
  explicit PhotoUploadFixture(SceneTest& test) {
    SetUpOwnPlayer(test);
    test.Show(R"(<BrovikCoreInspector serviceId="game" targetServer="LOCAL"/>)");
    BrovikCoreInspector::Instance()->localServer.configUrl = uploadServer.url + "/config";
    LoadConfig(test);
  }
  std::string Respond(const TestRequest& request) const {
    if (!request.path.starts_with("/config")) return TestWebServer::MakeResponse(R"({"Status":"success"})");
    return TestWebServer::MakeResponse(R"({"channelList":[],"gameInfo":[],"client_setting":{"wepApiURL_VN":")" +
                                       uploadServer.url + R"("}})");
  }
  TestWebServer uploadServer{[this](const TestRequest& request) { return Respond(request); }};
};

TEST_SCENE(AnUploadedPhotoAppearsInEveryPopup) {
  const PhotoUploadFixture fixture(*this);
  const SignedInTavenrix sdk("token");
  auto& other = *Show(R"(<Photo.ProfilePhotoComponent at="-500 200" size="120 120"/>)").Get<ProfilePhotoComponent>();
  other.SetInfo(ProfilePhotoInfo{woman, ""});  // another player without a photo
  ExpectError("LobbyRewardVideos");            // belongs to a button of shop/, which this program doesn't contain
  Show("<LobbyBars/>");                        // has the player's photo, which popups copy
  auto& options = *PopupUtil::ShowPopup<PopupOption>();
  auto& popup = *PopupUtil::ShowPopup<PopupMyInfo>();
  popup.ChangePhoto(Image(300, 300));
  popup.OnBtnSave();
  RunUntil([] { return PopupUtil::FindPopup<PopupMessage>() != nullptr; });
  EXPECT_TRUE(options.object.GetInTree<Photo>()->image) << "the new photo is missing in the popup below";
  options.Hide();
  EXPECT_TRUE(PopupUtil::ShowPopup<PopupOption>()->object.GetInTree<Photo>()->image)
      << "the new photo is missing in a popup that opens later";
  EXPECT_EQ(other.object.Get<Photo>()->picture, "avatar-woman") << "another player got the new photo";
}

// ---- gold and messages to others -------------------------------------------------------------------
struct SendGoldFixture {  // opens the popup for a gift; the player has 5,000,000 gold
  PopupSendGold* popup;
  explicit SendGoldFixture(SceneTest& test) {
    SetUpOwnPlayer(test);
    popup = PopupUtil::ShowPopup<PopupSendGold>();
    popup->SetPopupInfo(MakePlayer());
    test.stage.RunFor(popupTime);
  }
  enum AmountIndex { oneMillion, tenMillion, typedAmount };  // the order of the buttons
  PopupButton& Button(AmountIndex index) {
    return *popup->object.FindDescendant("goldButtonList")->Children()[index]->Get<PopupButton>();
  }
  bool IsDisabled(AmountIndex index) { return Button(index).GetState() == PopupButton::State::Disable; }
  std::string LabelText(const char* name) { return popup->object.FindDescendant(name)->Get<Label>()->text; }
  void SetOwnGold(int64_t gold) {
    MyInfo::Instance().GetUserInfo()->mutable_currency_info()->set_game_money(gold);
    MyInfo::Instance().changed();
  }
};

TEST_SCENE(AGiftCannotBeMoreThanTheBalance) {
  SendGoldFixture fixture(*this);
  EXPECT_TRUE(fixture.IsDisabled(fixture.tenMillion));
  for (int i = 0; i < 5; ++i) finger.TapImmediately(fixture.Button(fixture.oneMillion).object);
  EXPECT_EQ(fixture.LabelText("sendGoldText"), "5,000K");
  EXPECT_TRUE(fixture.IsDisabled(fixture.oneMillion));
}

TEST_SCENE(AGiftCannotBeMoreThanTheLimit) {
  SendGoldFixture fixture(*this);
  fixture.SetOwnGold(5'000'000'000);
  fixture.popup->UpdateChangeGold(PopupSendGold::MAX_SEND_MONEY - 500'000);
  fixture.popup->OnBtnGold(fixture.oneMillion);
  EXPECT_EQ(fixture.LabelText("sendGoldText"), "1,000,000K");
  EXPECT_TRUE(fixture.IsDisabled(fixture.oneMillion));
}

TEST_SCENE(AGiftCanAlwaysBeReplacedByATypedAmount) {
  SendGoldFixture fixture(*this);
  fixture.popup->UpdateChangeGold(std::numeric_limits<int64_t>::max());
  EXPECT_TRUE(fixture.IsDisabled(fixture.oneMillion));
  EXPECT_TRUE(fixture.IsDisabled(fixture.tenMillion));
  EXPECT_FALSE(fixture.IsDisabled(fixture.typedAmount));
}

TEST_SCENE(CancelAlsoAppliesTheTypedAmount) {
  SendGoldFixture fixture(*this);
  Step("type another amount", [&] { finger.Tap(fixture.Button(fixture.typedAmount)); });
  auto* amountPopup = PopupUtil::FindPopup<PopupSendGoldInput>();
  ASSERT_TRUE(amountPopup);
  stage.Step();
  TextInput::FocusedField()->InsertTypedText("3000000");
  Step("cancel", [&] { amountPopup->OnBtnCancel(); });
  EXPECT_EQ(fixture.LabelText("sendGoldText"), "3,000K");
}

TEST_SCENE(AnOpenGiftPopupShowsTheNewBalance) {
  SendGoldFixture fixture(*this);
  fixture.popup->UpdateChangeGold(1'000'000);
  fixture.SetOwnGold(1'500'000);
  EXPECT_EQ(fixture.LabelText("presentGoldText"), "1,500K");
  EXPECT_TRUE(fixture.IsDisabled(fixture.oneMillion)) << "the player can add a million, but has only half of it left";
}

TEST_SCENE(ATypedGiftAboveTheBalanceIsMarked) {
  SetUpOwnPlayer(*this);
  auto& popup = *PopupUtil::ShowPopup<PopupSendGoldInput>();
  stage.Step();
  TextInput::FocusedField()->InsertTypedText("8000000");  // the player has 5,000,000
  stage.RunFor(popupTime);
  EXPECT_EQ(popup.object.FindDescendant("lbTip")->Get<Label>()->text, Translate("@PopupSafe_TipEnterGoldError"));
}

TEST_SCENE(ARequestForGoldHasADefaultText) {
  auto& profile = OpenProfile(*this);
  Step("ask for gold", [&] { profile.OnBtnGiftRequest(); });
  auto& popup = *PopupUtil::FindPopup<PopupSendMessage>();
  EXPECT_EQ(popup.object.GetInTree<TextInput>()->value, Translate("@PopupSendMessage_RequestGold"));
  stage.RunFor(popupTime);
}

TEST_SCENE(AMessageIsSentEvenAfterTheProfileCloses) {
  ProfileFixture fixture(*this);
  fixture.profile->OnBtnGiftRequest();  // opens a message that already has a text
  fixture.profile->Hide();              // as when the local player's turn begins
  stage.RunFor(popupTime);
  PopupUtil::FindPopup<PopupSendMessage>()->OnBtnSend();
  EXPECT_EQ(fixture.lobby.ExpectNextMessage<Common::SendMailRequest>().receiver_id(), "lan");
}

// ---- the messages ----------------------------------------------------------------------------------
Common::MailInfo MakeMail(int64_t sid, Common::MailInfo::eMailCategory category, const char* text = "",
                          bool isRead = false) {
  Common::MailInfo mail;
  mail.set_mail_sid(sid);
  mail.set_mail_category(category);
  mail.set_mail_title(text);
  mail.set_register_date(1'590'000'000'000);  // milliseconds since 1970: in May 2020
  mail.set_checked(isRead);
  mail.mutable_sender()->set_nickname(longName);
  mail.mutable_sender()->set_plazio_id("lan");
  mail.mutable_sender()->set_sex(man);
  return mail;
}

TEST_SCENE(TheMessagesTabHasTheNumberOfNewMails) {
  SetUpOwnPlayer(*this);
  ExpectFriendListErrors(*this);
  MyInfo::Instance().newMailBoxCount = 12;
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  stage.RunFor(popupTime);
  SaveScreenshotIfRequested("friends-news");
  EXPECT_EQ(popup.object.FindDescendant("newMessageText")->Get<Label>()->text, "12");
}

// Opens the friends popup with its messages. There is no server, so the test passes the mails to SetInfo.
PopupFriend_MessageUI& OpenMessages(SceneTest& test) {
  SetUpOwnPlayer(test);
  ExpectFriendListErrors(test);
  test.ExpectError("plazio::BrovikCoreInspector");  // the request for the mails fails
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  test.stage.RunFor(popupTime);
  test.Step("open the messages",
            [&] { test.finger.Tap(*popup.object.FindDescendant("tabs")->Children()[messagesTab]); });
  return *popup.messageUI;
}

struct MessagesFixture {                              // shows the first of two pages of mails
  static constexpr int firstMailIdOfSecondPage = 22;  // The first page has 20 mails: 1 to 21 without the gift.
  PopupFriend_MessageUI& messages;
  PageButtonController& pages;
  Common::MailBoxReply mailboxReply;
  explicit MessagesFixture(SceneTest& test)
      : messages(OpenMessages(test)), pages(*messages.object.GetInTree<PageButtonController>()) {
    constexpr bool isRead = true;
    *mailboxReply.add_mail_infos() = MakeMail(1, Common::MailInfo::FRIEND_REQUEST);
    *mailboxReply.add_mail_infos() = MakeMail(
        2, Common::MailInfo::SEND_MESSAGE, "[ff0000]Tối nay vào phòng 128 chơi tiếp nhé! Mình và Hoàng Nam chờ ở đó.");
    *mailboxReply.add_mail_infos() =
        MakeMail(3, Common::MailInfo::VIP, "Máy chủ bảo trì từ 3:00 đến 5:00 sáng thứ Năm.");
    *mailboxReply.add_mail_infos() = MakeMail(4, Common::MailInfo::GIFT, "vàng");  // is not listed
    *mailboxReply.add_mail_infos() =
        MakeMail(5, Common::MailInfo::SEND_MESSAGE, "Tặng mình ít vàng được không?", isRead);
    for (int sid = 6; sid < 30; ++sid)
      *mailboxReply.add_mail_infos() = MakeMail(sid, Common::MailInfo::SEND_MESSAGE, "Chào bạn!", isRead);
    messages.SetInfo(mailboxReply);
    test.stage.RunFor(popupTime);
  }
  // Returns the data of a row on the open page.
  MessageItemInfo Row(int i) { return messages.object.GetInTree<InfiniteListPopulator>()->GetData<MessageItemInfo>(i); }
};

TEST_SCENE(AReplyWithoutNewMailsKeepsTheOldOnes) {
  MessagesFixture fixture(*this);
  auto countVisibleRows = [&] {
    int count = 0;
    fixture.messages.object.ForEachInTree<PopupFriend_MessageItem>([&](auto&) { ++count; }, /*includeInactive=*/false);
    return count;
  };
  constexpr int rowsOnScreen = 5;
  EXPECT_GE(countVisibleRows(), rowsOnScreen);
  fixture.messages.SetInfo(Common::MailBoxReply());  // an empty reply may be for the gift box
  EXPECT_GE(countVisibleRows(), rowsOnScreen) << "a reply without new mails removed the old ones";
}

TEST_SCENE(ANewMailKeepsTheOpenPage) {
  MessagesFixture fixture(*this);
  fixture.pages.UpdatePage(2);
  EXPECT_EQ(fixture.Row(0).mailSid, fixture.firstMailIdOfSecondPage);
  *fixture.mailboxReply.add_mail_infos() = MakeMail(31, Common::MailInfo::SEND_MESSAGE, "Bạn còn đó không?");
  fixture.messages.SetInfo(fixture.mailboxReply);
  EXPECT_EQ(fixture.Row(0).mailSid, fixture.firstMailIdOfSecondPage) << "the list left page 2";
  EXPECT_FALSE(fixture.pages.pageRoot->Children()[1]->Get<GameButton>()->enabled)
      << "page 2 is no longer marked as the open one";
}

TEST_SCENE(AListedMailStaysUnreadUntilThePlayerOpensIt) {
  MessagesFixture fixture(*this);
  fixture.pages.UpdatePage(2);
  constexpr int newMail = 31;
  constexpr int newMailRow = 8;  // after the mails 22 to 29
  *fixture.mailboxReply.add_mail_infos() = MakeMail(newMail, Common::MailInfo::SEND_MESSAGE, "Bạn còn đó không?");
  // The server marks listed mails as read, here the mail with the id 2.
  fixture.mailboxReply.mutable_mail_infos(1)->set_checked(true);
  fixture.messages.SetInfo(fixture.mailboxReply);
  EXPECT_FALSE(fixture.Row(newMailRow).isRead);
  fixture.messages.ShowAsRead(newMail);
  EXPECT_TRUE(fixture.Row(newMailRow).isRead) << "the opened mail is still unread";
  fixture.pages.UpdatePage(1);
  EXPECT_FALSE(fixture.Row(1).isRead) << "a mail that the player did not open counts as read";
}

TEST_SCENE(AnAlertConfirmsADeletedMail) {
  MessagesFixture fixture(*this);
  fixture.messages.DeleteMessage(std::vector<int64_t>{2});
  ASSERT_TRUE(PopupUtil::FindPopup<PopupMessage>()) << "the deleted-mail alert is not shown";
  Step("OK", [&] { PopupUtil::FindPopup<PopupMessage>()->OnBtnOK(); });
  stage.RunFor(popupTime);
}

TEST_SCENE(TheFirstPageOpensWhenTheCurrentOneNoLongerExists) {
  MessagesFixture fixture(*this);
  fixture.pages.UpdatePage(2);
  Common::MailBoxReply box;  // after another phone deleted all mails but a new one
  *box.add_mail_infos() = MakeMail(32, Common::MailInfo::SEND_MESSAGE, "Chào bạn!");
  fixture.messages.SetInfo(box);
  EXPECT_EQ(fixture.Row(0).mailSid, 32) << "the list stayed on a page that no longer exists";
}

struct MessagesRequestFixture {  // opens the messages, and the server gets the request for them
  ScriptedLobbyServer lobby;
  PopupFriend* popup;
  explicit MessagesRequestFixture(SceneTest& test) : lobby(test) {
    lobby.OpenLobbyInChannel();
    ExpectFriendListErrors(test);
    popup = PopupUtil::ShowPopup<PopupFriend>();
    test.stage.RunFor(popupTime);
    test.finger.Tap(*popup->object.FindDescendant("tabs")->Children()[messagesTab]);
    lobby.ExpectNextMessage<Common::MailBoxRequest>();
  }
  bool HasVisibleMessage() {
    return popup->messageUI->object.GetInTree<PopupFriend_MessageItem>(/*includeInactive=*/false) != nullptr;
  }
  void ReplyWithOneMail() {
    Common::MailBoxReply box;
    *box.add_mail_infos() = MakeMail(1, Common::MailInfo::SEND_MESSAGE, "Chào bạn!");
    lobby.Reply(box);
  }
  void PushNewMailAlarm() {
    Common::NewMailAlarmToC alarm;
    alarm.set_notification_type(2);  // a message from a player
    alarm.set_sender_nickname(longName);
    lobby.Push(alarm);
  }
};

TEST_SCENE(ANewMailAppearsInTheOpenTab) {
  MessagesRequestFixture fixture(*this);
  Show("<FriendRequestGiftBoxChecker/>");  // stores the numbers of new mails in MyInfo
  fixture.lobby.Reply(Common::MailBoxReply());
  EXPECT_FALSE(fixture.HasVisibleMessage());
  fixture.PushNewMailAlarm();
  fixture.lobby.ExpectNextMessage<Common::MailBoxRequest>();
  fixture.ReplyWithOneMail();
  EXPECT_TRUE(fixture.HasVisibleMessage());
  EXPECT_EQ(MyInfo::Instance().newMailBoxCount, 0) << "a mail that is already visible counts as new";
}

TEST_SCENE(ALateReplyWithGiftsDoesNotReplaceTheMessages) {
  MessagesRequestFixture fixture(*this);
  fixture.ReplyWithOneMail();
  fixture.popup->messageUI->Reload();
  fixture.lobby.ExpectNextMessage<Common::MailBoxRequest>();
  Common::MailBoxReply gifts;  // for the gift box
  *gifts.add_mail_infos() = MakeMail(7, Common::MailInfo::GACHA);
  gifts.mutable_mail_infos(0)->mutable_item_info()->set_quantity(5000);
  fixture.lobby.Push(gifts);
  EXPECT_TRUE(fixture.HasVisibleMessage());
}

TEST_SCENE(AMailDeletedOnAnotherPhoneDisappears) {
  MessagesRequestFixture fixture(*this);
  fixture.ReplyWithOneMail();
  fixture.popup->messageUI->Reload();  // without Reload, an empty reply would keep the mail
  fixture.lobby.ExpectNextMessage<Common::MailBoxRequest>();
  fixture.lobby.Reply(Common::MailBoxReply());
  EXPECT_FALSE(fixture.HasVisibleMessage());
  EXPECT_TRUE(fixture.popup->messageUI->object.FindDescendant("emptyItem")->IsActive());
}

TEST_SCENE(AReloadKeepsMailsUnread) {
  MessagesRequestFixture fixture(*this);
  fixture.ReplyWithOneMail();
  fixture.popup->messageUI->Reload();  // as after a failed deletion
  fixture.lobby.ExpectNextMessage<Common::MailBoxRequest>();
  Common::MailBoxReply box;
  const bool isRead = true;  // because the server has listed the mail before
  *box.add_mail_infos() = MakeMail(1, Common::MailInfo::SEND_MESSAGE, "Chào bạn!", isRead);
  fixture.lobby.Reply(box);
  fixture.popup->messageUI->UpdatePage(1);  // as when the player returns to this page
  const auto& rows = *fixture.popup->messageUI->object.GetInTree<InfiniteListPopulator>();
  EXPECT_FALSE(rows.GetData<MessageItemInfo>(0).isRead) << "a mail that the player did not open counts as read";
}

// The mail may say that the player has a new friend.
TEST_SCENE(TheFriendRankingIsReloadedAfterANewMail) {
  MessagesRequestFixture fixture(*this);
  fixture.ReplyWithOneMail();
  fixture.PushNewMailAlarm();
  bool isRankingRequested = false;
  const ScopedSubscription subscription =
      LobbySceneManager::friendRankingReloadRequested.Add([&] { isRankingRequested = true; });
  fixture.popup->Hide();
  EXPECT_TRUE(isRankingRequested);
}

TEST_SCENE(ATapRefusesTheRequestThatThePlayerSaw) {
  MessagesRequestFixture fixture(*this);
  auto& lobby = fixture.lobby;
  Common::MailBoxReply box;
  *box.add_mail_infos() = MakeMail(1, Common::MailInfo::FRIEND_REQUEST);
  lobby.Reply(box);
  stage.RunFor(playerReactionTime);
  auto refuseButtonOf = [&](const char* row) {
    return TestFinger::CentreOf(*fixture.popup->object.FindDescendant(row)->FindDescendant("addFriend")->Children()[0]);
  };
  const Vec2 oldPosition = refuseButtonOf("item00000");
  box.Clear();
  for (int sid : {2, 1}) *box.add_mail_infos() = MakeMail(sid, Common::MailInfo::FRIEND_REQUEST);
  lobby.Push(box);
  finger.TapImmediately(oldPosition);  // A new request just moved into this row, so this tap does nothing.
  finger.Tap(refuseButtonOf("item00001"));
  EXPECT_EQ(lobby.ExpectNextMessage<Common::DeleteMailRequest>().mail_sids(0), 1);
}

TEST_SCENE(MailsKeepTheirPhotosWhenOneIsDeleted) {
  TestWebServer server([](const TestRequest&) { return TestWebServer::MakeResponse(Image(30, 30).EncodePng()); });
  auto& messages = OpenMessages(*this);
  Common::MailBoxReply box;
  for (int sid : {1, 2}) {
    *box.add_mail_infos() = MakeMail(sid, Common::MailInfo::SEND_MESSAGE, "Chào bạn!");
    box.mutable_mail_infos()->rbegin()->mutable_sender()->set_photo_path(server.url + "/photo.png");
  }
  messages.SetInfo(box);
  messages.DeleteMessage(int64_t{2});  // while the photos are loading
  const Photo& photo = *messages.object.GetInTree<PopupFriend_MessageItem>()->object.GetInTree<Photo>();
  RunUntil("the photo of the other mail", [&] { return bool(photo.image); });
}

TEST_SCENE(LongMessagePreview) {
  SetUpOwnPlayer(*this);
  ExpectMissingTokenInLog(*this);
  auto& profile = *PopupUtil::ShowPopup<PopupPlayerInfo>();
  MessageItemInfo message{
      .mailSid = 1,
      .messageType = Common::MailInfo::SEND_MESSAGE,
      .photoInfo = {man, ""},
      .plazioID = "lan",
      .nickname = longName,
      .message =
          "Tối nay vào phòng 128 chơi tiếp nhé! Mình và Hoàng Nam chờ ở đó, Thu Hà cũng vào. Ván vừa "
          "rồi hay quá, cảm ơn bạn đã chơi cùng mọi người."};
  PopupUtil::ShowPopup<PopupDetailMessage>()->SetPopupInfo(message, /*isSystemMessage=*/false,
                                                           *profile.object.GetInTree<ProfilePhotoComponent>());
  stage.RunFor(popupTime);
}

TEST_SCENE(FindFriendPreview) {
  SetUpOwnPlayer(*this);
  PopupUtil::ShowPopup<PopupFindFriend>();
  stage.RunFor(popupTime);
}

TEST_SCENE(BlockFriendPreview) {
  SetUpOwnPlayer(*this);
  auto& profile = *PopupUtil::ShowPopup<PopupPlayerInfo>();
  FriendListItemInfo info;
  info.nickname = longName;
  PopupUtil::ShowPopup<PopupBlockFriend>()->SetPopupInfo(info, *profile.object.GetInTree<ProfilePhotoComponent>());
  stage.RunFor(popupTime);
}

TEST_SCENE(OnlyReachedInvitationRewardsCanBeCollected) {
  SetUpOwnPlayer(*this);
  Common::FacebookFriendInvitationStateInfo info;
  info.set_daily_max_gold_reward(65'000);
  for (int count : {5, 10, 20, 30, 50}) {
    auto& step = *info.add_state();
    step.set_invitation_count(count);
    step.set_gold_reward(count * 1000);
    step.set_is_reward_complete(count == 5);  // the first reward was collected before
  }
  auto& popup = *PopupUtil::ShowPopup<PopupInviteFacebookFriends>();
  constexpr int invitedToday = 10;
  popup.SetPopupInfo(info, invitedToday);
  auto canCollect = [&](int invitationCount) {
    bool isEnabled = false;
    popup.object.ForEachInTree<InviteFacebookItem>([&](InviteFacebookItem& step) {
      if (step.GetCount() != invitationCount) return;
      isEnabled = step.object.GetInTree<GameButton>()->GetState() == GameButton::State::Normal;
    });
    return isEnabled;
  };
  EXPECT_FALSE(canCollect(5)) << "a reward can be collected twice";
  EXPECT_TRUE(canCollect(10));
  EXPECT_FALSE(canCollect(20));
  popup.InvitationComplete(20);
  EXPECT_FALSE(canCollect(5)) << "a reward can be collected twice after an invitation";
  EXPECT_TRUE(canCollect(20));
  stage.RunFor(popupTime);
}

TEST_SCENE(AGuestSeesHowToLinkTheAccount) {
  SetUpOwnPlayer(*this);
  MyInfo::Instance().isGuestLogin = true;
  auto& popup = *PopupUtil::ShowPopup<PopupOption>();
  stage.RunFor(popupTime);
  EXPECT_TRUE(popup.object.FindDescendant("guest")->IsActive());
  EXPECT_EQ(popup.object.FindDescendant("accountHint")->Get<Label>()->text, Translate("@Ui_GuestHint"));
}

// For example, a table opens when the player accepts an invitation.
TEST_SCENE(OptionsAreSavedWhenAnotherSceneOpens) {
  SimulatedTavenrix sdk(/*portalUrl=*/"");
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  auto& popup = *PopupUtil::ShowPopup<PopupOption>();
  stage.RunFor(popupTime);
  // Turns push notifications off and messages from other players on.
  for (const char* toggle : {"pushToggleButton", "messageToggleButton"}) {
    finger.Tap(*popup.object.FindDescendant(toggle));
  }
  stage.LoadScene(SceneNameLobby);
  stage.Step();
  EXPECT_FALSE(PopupUtil::FindPopup<PopupOption>());
  EXPECT_EQ(PlayerPrefs::GetInt("Option_Push", /*defaultValue=*/1), 0) << "push notifications are still on";
  EXPECT_TRUE(lobby.ExpectNextMessage<Common::SettingUpdateToS>().setting_info().is_message_receive());
}

TEST_SCENE(TheSettingsOpenTheTutorial) {
  SetUpOwnPlayer(*this);
  PopupUtil::ShowPopup<PopupOption>()->OnBtnTutorial();
  EXPECT_EQ(stage.Find("currentPageView").Get<Label>()->text, "1/20");
  EXPECT_FALSE(stage.Find("imageTutorial").Children().empty());
}

TEST_SCENE(ASecondTapKeepsTheFocusInTheUserName) {
  SetUpOwnPlayer(*this);
  MyInfo::Instance().isGuestLogin = true;
  auto& popup = *PopupUtil::ShowPopup<PopupOption>();
  Object& linkButton = *popup.object.FindDescendant("guest")->Children()[0];
  Step("open the form", [&] { finger.Tap(linkButton); });
  finger.TapImmediately(linkButton);
  ASSERT_TRUE(TextInput::FocusedField()) << "the second tap took the focus from the text field";
  TextInput::FocusedField()->InsertTypedText("minhchau");
  EXPECT_EQ(popup.object.FindDescendant("idInput")->GetInTree<TextInput>()->value, "minhchau");
  stage.RunFor(popupTime);
}

}  // namespace
}  // namespace plazio
