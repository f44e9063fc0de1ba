// Tests each popup without a server, with names and texts as long as they can be. Tests whose names end in Preview only
// save a screenshot, which shows whether everything fits.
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

constexpr bool atSameTable = true, notAtSameTable = false;  // for PopupPlayerInfo::SetPopupInfo
constexpr int messagesTab = 1;                              // index of PopupFriend's tab
constexpr int man = 1, woman = 2;                           // values of `sex`

// These tests have no token for the web API, so requests that need one fail and log this error.
void ExpectFailedWebApiRequests(SceneTest& test, int requests) {
  for (int i = 0; i < requests; ++i) test.ExpectError("Authorization is null");
}

// Signs a player in without a server.
void SetUpOwnPlayer(SceneTest& test) {
  test.Show(R"(<Sprite picture="painting"> <EscapeSignalSender/> <LocalizingStringManager/> </Sprite>)");
  listClassInfo = {{1, 1, "", 0, 999'999}, {2, 2, "", 1'000'000, 900'000'000'000}};
  Common::UserInfo me;
  me.set_plazio_id("an");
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
  player.statusMessage = "[ff0000]Chơi vui là chính, thua không cay, tối nào cũng có mặt ở phòng 128 nhé!";
  player.gold = 9'000'000'000'000;
  player.level = 36.2;
  player.sex = man;
  player.win = 1204;
  player.lose = 986;
  player.vipType = "3";
  player.sessionState = "3";  // in a room
  player.sessionData = "tienlen:2:1:128";
  return player;
}

TEST_SCENE(AProfileDisablesImpossibleActions) {
  SetUpOwnPlayer(*this);
  ExpectFailedWebApiRequests(*this, 2);
  auto& profile = *PopupUtil::ShowPopup<PopupPlayerInfo>();
  auto isEnabled = [&](const char* button) {
    return profile.object.FindDescendant(button)->Get<GameButton>()->GetState() == GameButton::State::Normal;
  };
  profile.SetPopupInfo(MakePlayer("an"), notAtSameTable);
  EXPECT_FALSE(isEnabled("addFriendButton") || isEnabled("likeButton") || isEnabled("reportButton"))
      << "the player can use these buttons in their own profile";
  profile.SetPopupInfo(MakePlayer("lan"), notAtSameTable);  // "lan" contains "an", the id of the player who looks at it
  EXPECT_TRUE(isEnabled("addFriendButton") && isEnabled("giftButton") && isEnabled("reportButton"))
      << "the profile was taken for the player's own, because the id contains the player's id";
  EXPECT_FALSE(profile.object.FindDescendant("kickoutButton")->IsActive())
      << "the player can kick somebody outside of a room";
  profile.SetPopupInfo(MakePlayer(), atSameTable);
  EXPECT_FALSE(isEnabled("giftButton")) << "gold can be sent at a table";
  EXPECT_TRUE(profile.object.FindDescendant("kickoutButton")->IsActive());
  Step("open the report form", [&] { finger.Tap(*profile.object.FindDescendant("reportButton")); });
  Step("choose the reason", [&] { finger.Tap(*profile.object.FindDescendant("FarmGold")); });
  EXPECT_FALSE(isEnabled("reportButton"));
  stage.Advance(0.3s);
}

struct ProfileFixture {  // opens another player's profile in a lobby
  ScriptedLobbyServer lobby;
  PopupPlayerInfo* profile;
  explicit ProfileFixture(SceneTest& test) : lobby(test) {
    lobby.ReturnFromTable({});
    ExpectFailedWebApiRequests(test, 1);
    profile = PopupUtil::ShowPopup<PopupPlayerInfo>();
    profile->SetPopupInfo(MakePlayer(), notAtSameTable);
  }
};

// Sends the reply with this result code and closes the alert. Returns its text, or an empty string without an alert.
template <class Reply> std::string ReplyAndReadAlert(ScriptedLobbyServer& lobby, Reply reply, auto code) {
  reply.set_ret_code(code);
  lobby.Reply(reply);
  Stage::current->Step();
  auto* alert = PopupUtil::FindPopup<PopupMessage>();
  if (!alert) return "";
  const std::string text = alert->object.FindDescendant("message")->Get<Label>()->text;
  alert->OnBtnOK();
  Stage::current->Advance(0.5s);
  return text;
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
    EXPECT_EQ(fixture.lobby.ExpectMessage<Common::SendMailRequest>().receiver_id(), "lan");
    EXPECT_EQ(ReplyAndReadAlert(fixture.lobby, Reply(), code), Format(Translate(textKey), PlayerText(longName)));
  }
}

TEST_SCENE(EveryReplyToAGiftHasItsText) {
  using Reply = Common::SendGoldGiftReply;
  ProfileFixture fixture(*this);
  for (int i = 0; i < 3; ++i) ExpectError("SendGoldGiftReply RetCode");
  const std::pair<Reply::eRetCode, std::string> replies[] = {
      {Reply::RET_NONE, Translate("@Lobby_CommonErrorMessage")},
      {Reply::RET_OK, Format(Translate("@Popup_SuccessSendGold"), "2,000K", PlayerText(longName))},
      {Reply::RET_FAIL, Translate("@Lobby_CommonErrorMessage")},
      {Reply::RET_NO_GOLD, Translate("@PopupSendGold_NoGold")},
      {Reply::RET_MAX_COUNT, Translate("@PopupGift_OverSendGift")},
      {Reply::RET_BLOCK_FRIEND, Translate("@PopupSendGold_Blocked")},
      {Reply::RET_ALREADY_GIFT, Translate("@Lobby_CommonErrorMessage")},
      // The level is 0, because the test has no configuration.
      {Reply::RET_LIMIT_LEVEL, Format(Translate("@Popup_SendGoldLevelLimit"), 0)}};
  constexpr int64_t gold = 2'000'000;
  constexpr int giftWithChosenAmount = 2;
  Reply reply;
  reply.set_gift_gold(gold);
  for (auto& [code, alertText] : replies) {
    MailAndGiftRequests::ReqSendGoldGift(MakePlayer(), gold);
    EXPECT_EQ(fixture.lobby.ExpectMessage<Common::SendGoldGiftRequest>().gift_type(), giftWithChosenAmount);
    EXPECT_EQ(ReplyAndReadAlert(fixture.lobby, reply, code), alertText);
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
    EXPECT_TRUE(fixture.lobby.ExpectMessage<Common::UpdateFriendLikeStateRequest>().islike());
    EXPECT_EQ(ReplyAndReadAlert(fixture.lobby, Reply(), code), alertText);
  }
  EXPECT_EQ(fixture.profile->object.FindDescendant("lbLikeCount")->Get<Label>()->text, "129")
      << "the new like is not counted";
}

TEST_SCENE(EveryReplyToAnUnblockHasItsText) {
  using Reply = Common::UpdateFriendBlockStateReply;
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  ExpectFailedWebApiRequests(*this, 1);
  ExpectError("ReceiveFriendList fail");
  auto& friends = *PopupUtil::ShowPopup<PopupFriend>()->object.Get<FriendNetworkReceiver>();
  const std::pair<Reply::eRetCode, const char*> replies[] = {{Reply::NONE, "@Lobby_CommonErrorMessage"},
                                                             {Reply::RET_OK, "@PopupFriend_NotifyUnblock"},
                                                             {Reply::RET_FAIL, "@Lobby_CommonErrorMessage"},
                                                             {Reply::RET_BLOCK_USER, "@PopupMessage_AlreadyBlock"}};
  for (auto [code, textKey] : replies) {
    friends.ReqUpdateFriendBlockState("lan", longName, /*isBlock=*/false);
    lobby.ExpectMessage<Common::UpdateFriendBlockStateRequest>();
    EXPECT_EQ(ReplyAndReadAlert(lobby, Reply(), code), Translate(textKey));
  }
}

TEST_SCENE(ATapInsideTheReportFormKeepsItOpen) {
  SetUpOwnPlayer(*this);
  ExpectFailedWebApiRequests(*this, 1);
  auto& profile = *PopupUtil::ShowPopup<PopupPlayerInfo>();
  profile.SetPopupInfo(MakePlayer(), notAtSameTable);
  Step("open the report form", [&] { finger.Tap(*profile.object.FindDescendant("reportButton")); });
  stage.Advance(0.5s);
  const Vec2 positionBelowTitle{0, 140};  // above the first button
  finger.Tap(positionBelowTitle);
  EXPECT_TRUE(profile.object.FindDescendant("reportPopup")->IsActive()) << "a tap inside the form closed it";
}

TEST_SCENE(OwnProfilePreview) {
  SetUpOwnPlayer(*this);
  PopupUtil::ShowPopup<PopupMyInfo>();
  stage.Advance(0.3s);
}

TEST_SCENE(ANewPhotoIsScaledAndAMissingFileIsReported) {
  SetUpOwnPlayer(*this);
  auto& popup = *PopupUtil::ShowPopup<PopupChangePhoto>();
  Image photo;
  popup.RegisterCallback([&](const Image& picked) { photo = picked; });
  popup.NativeFileCallback("/nowhere.png");
  EXPECT_FALSE(photo) << "a missing file counts as a photo";
  auto* alert = PopupUtil::FindPopup<PopupMessage>();
  ASSERT_TRUE(alert) << "the missing-file alert is not shown";
  alert->Hide();
  storage.files.Write("camera.png", Image(2000, 1500).EncodePng());
  popup.NativeFileCallback(storage.files.path + "/camera.png");
  constexpr int serverPhotoWidth = 300;
  EXPECT_EQ(photo.Width(), serverPhotoWidth) << "the photo was not reduced to the size that the server accepts";
  stage.Advance(0.3s);
}

TEST_SCENE(AnUploadedPhotoAppearsInEveryPopup) {
  // Returns the configuration, which contains the address of the web API, and accepts the photo.
  TestWebServer server([&](const TestRequest& request) {
    return TestWebServer::MakeResponse(request.path.starts_with("/config")
                                           ? R"({"channelList":[],"gameInfo":[],"client_setting":{"wepApiURL_VN":")" +
                                                 server.url + R"("}})"
                                           : R"({"Status":"success"})");
  });
  SetUpOwnPlayer(*this);
  Show(R"(<BrovikCoreInspector serviceId="game" targetServer="LOCAL"/>)");
  BrovikCoreInspector::Instance()->localServer.configUrl = server.url + "/config";
  auto waitUntil = [&](const std::function<bool()>& condition) {
    constexpr int maxSteps = 1000;
    for (int i = 0; i < maxSteps && !condition(); ++i) {
      Web::WaitForAnyRequest(10ms);
      stage.Step();
    }
    ASSERT_TRUE(condition());
  };
  bool isLoaded = false;
  ConfigLoader::Instance()->LoadStart([&](ConfigLoaderResult) { isLoaded = true; });
  waitUntil([&] { return isLoaded; });
  QuenvarConfigData::Instance().LoadData();
  const SignedInTavenrix sdk("token");

  auto& thuHa = *Show(R"(<Photo.ProfilePhotoComponent at="-500 200" size="120 120"/>)").Get<ProfilePhotoComponent>();
  thuHa.SetInfo(ProfilePhotoInfo{woman, ""});  // another player without a photo
  ExpectError("LobbyRewardVideos");            // belongs to a button of shop/, which this program doesn't contain
  Show("<LobbyBars/>");
  auto& options = *PopupUtil::ShowPopup<PopupOption>();
  auto& popup = *PopupUtil::ShowPopup<PopupMyInfo>();
  popup.ChangePhoto(Image(300, 300));
  popup.OnBtnSave();
  waitUntil([&] { return PopupUtil::FindPopup<PopupMessage>() != nullptr; });
  EXPECT_TRUE(options.object.GetInTree<Photo>()->image) << "the new photo is missing in the popup below";
  options.Hide();
  EXPECT_TRUE(PopupUtil::ShowPopup<PopupOption>()->object.GetInTree<Photo>()->image)
      << "the new photo is missing in a popup that opens later";
  EXPECT_EQ(thuHa.object.Get<Photo>()->picture, "avatar-woman") << "another player got the new photo";
}

TEST_SCENE(OnlyAllowedAmountsOfGoldCanBeSent) {
  SetUpOwnPlayer(*this);
  auto& popup = *PopupUtil::ShowPopup<PopupSendGold>();
  popup.SetPopupInfo(MakePlayer());
  Object& amounts = *popup.object.FindDescendant("goldButtonList");
  enum AmountIndex { oneMillion, tenMillion, typedAmount };  // the order of the buttons
  auto button = [&](AmountIndex i) { return amounts.Children()[i]->Get<PopupButton>(); };
  auto amountText = [&] { return popup.object.FindDescendant("sendGoldText")->Get<Label>()->text; };
  auto isDisabled = [&](AmountIndex i) { return button(i)->GetState() == PopupButton::State::Disable; };
  EXPECT_TRUE(isDisabled(tenMillion)) << "the player can send ten million although they have five";
  stage.Advance(0.3s);
  for (int i = 0; i < 5; ++i) finger.TapWithoutWaiting(button(oneMillion)->object);
  EXPECT_EQ(amountText(), "5,000K");
  EXPECT_TRUE(isDisabled(oneMillion)) << "the player can add more gold than they have";
  Step("type another amount", [&] { finger.Tap(button(typedAmount)->object); });
  auto* amountPopup = PopupUtil::FindPopup<PopupSendGoldInput>();
  ASSERT_TRUE(amountPopup);
  stage.Step();
  TextInput::FocusedField()->InsertTypedText("3000000");
  Step("cancel", [&] { amountPopup->OnBtnCancel(); });
  EXPECT_EQ(amountText(), "3,000K") << "the typed amount was lost after Cancel";
  popup.UpdateChangeGold(std::numeric_limits<int64_t>::max());
  EXPECT_TRUE(isDisabled(oneMillion) && isDisabled(tenMillion));
  EXPECT_FALSE(isDisabled(typedAmount)) << "the player can't type another amount";

  // With enough gold, the limit for one gift counts.
  MyInfo::Instance().GetUserInfo()->mutable_currency_info()->set_game_money(5'000'000'000);
  MyInfo::Instance().changed();
  popup.UpdateChangeGold(PopupSendGold::MAX_SEND_MONEY - 500'000);
  popup.OnBtnGold(oneMillion);
  EXPECT_EQ(amountText(), "1,000,000K") << "the amount is above the limit for one gift";
  EXPECT_TRUE(isDisabled(oneMillion) && !isDisabled(typedAmount));

  // The balance may fall while the popup is open. Then the rest is too little for another million.
  popup.UpdateChangeGold(1'000'000);
  MyInfo::Instance().GetUserInfo()->mutable_currency_info()->set_game_money(1'500'000);
  MyInfo::Instance().changed();
  EXPECT_EQ(popup.object.FindDescendant("presentGoldText")->Get<Label>()->text, "1,500K");
  EXPECT_TRUE(isDisabled(oneMillion));
  stage.Advance(0.3s);
}

TEST_SCENE(ATypedGiftAboveTheBalanceIsMarked) {
  SetUpOwnPlayer(*this);
  auto& popup = *PopupUtil::ShowPopup<PopupSendGoldInput>();
  stage.Step();
  TextInput::FocusedField()->InsertTypedText("8000000");  // the player has 5,000,000
  stage.Advance(0.3s);
  EXPECT_EQ(popup.object.FindDescendant("lbTip")->Get<Label>()->text, Translate("@PopupSafe_TipEnterGoldError"));
}

TEST_SCENE(ARequestForGoldHasADefaultText) {
  SetUpOwnPlayer(*this);
  ExpectFailedWebApiRequests(*this, 1);
  auto& profile = *PopupUtil::ShowPopup<PopupPlayerInfo>();
  profile.SetPopupInfo(MakePlayer(), notAtSameTable);
  Step("ask for gold", [&] { profile.OnBtnGiftRequest(); });
  auto& popup = *PopupUtil::FindPopup<PopupSendMessage>();
  EXPECT_EQ(popup.object.GetInTree<TextInput>()->value, Translate("@PopupSendMessage_RequestGold"));
  stage.Advance(0.3s);
}

TEST_SCENE(AMessageIsSentEvenAfterTheProfileCloses) {
  ProfileFixture fixture(*this);
  fixture.profile->OnBtnGiftRequest();
  fixture.profile->Hide();  // as when the local player's turn begins
  stage.Advance(0.5s);
  PopupUtil::FindPopup<PopupSendMessage>()->OnBtnSend();
  EXPECT_EQ(fixture.lobby.ExpectMessage<Common::SendMailRequest>().receiver_id(), "lan");
}

Common::MailInfo MakeMail(int64_t sid, Common::MailInfo::eMailCategory category, const char* text,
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
  ExpectFailedWebApiRequests(*this, 1);
  ExpectError("ReceiveFriendList fail");
  MyInfo::Instance().newMailBoxCount = 12;
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  stage.Advance(0.5s);
  SaveScreenshot("friends-news");
  EXPECT_EQ(popup.object.FindDescendant("newMessageText")->Get<Label>()->text, "12");
}

// Opens the friends popup with its messages. There is no server, so the test passes the mails to SetInfo.
PopupFriend_MessageUI& OpenMessages(SceneTest& test) {
  SetUpOwnPlayer(test);
  ExpectFailedWebApiRequests(test, 1);
  test.ExpectError("ReceiveFriendList fail");
  test.ExpectError("plazio::BrovikCoreInspector");  // the request for the mails fails
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  test.stage.Advance(0.5s);
  test.Step("open the messages",
            [&] { test.finger.Tap(*popup.object.FindDescendant("tabs")->Children()[messagesTab]); });
  return *popup.messageUI;
}

struct MessagesFixture {                            // shows the first of two pages of mails
  static constexpr int firstMailOfSecondPage = 22;  // The first page has 20 mails: 1 to 21 without the gift.
  PopupFriend_MessageUI& messages;
  PageButtonController& pages;
  Common::MailBoxReply box;
  explicit MessagesFixture(SceneTest& test)
      : messages(OpenMessages(test)), pages(*messages.object.GetInTree<PageButtonController>()) {
    constexpr bool isRead = true;
    *box.add_mail_infos() = MakeMail(1, Common::MailInfo::FRIEND_REQUEST, "");
    *box.add_mail_infos() = MakeMail(2, Common::MailInfo::SEND_MESSAGE,
                                     "[ff0000]Tối nay vào phòng 128 chơi tiếp nhé! Mình và Hoàng Nam chờ ở đó.");
    *box.add_mail_infos() = MakeMail(3, Common::MailInfo::VIP, "Máy chủ bảo trì từ 3:00 đến 5:00 sáng thứ Năm.");
    *box.add_mail_infos() = MakeMail(4, Common::MailInfo::GIFT, "vàng");  // is not listed
    *box.add_mail_infos() = MakeMail(5, Common::MailInfo::SEND_MESSAGE, "Tặng mình ít vàng được không?", isRead);
    for (int sid = 6; sid < 30; ++sid)
      *box.add_mail_infos() = MakeMail(sid, Common::MailInfo::SEND_MESSAGE, "Chào bạn!", isRead);
    messages.SetInfo(box);
    test.stage.Advance(0.3s);
  }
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
  fixture.messages.SetInfo(Common::MailBoxReply());
  EXPECT_GE(countVisibleRows(), rowsOnScreen) << "a reply without new mails removed the old ones";
}

TEST_SCENE(NewMailsDoNotMoveTheListWhileThePlayerReads) {
  MessagesFixture fixture(*this);
  fixture.pages.UpdatePage(2);
  EXPECT_EQ(fixture.Row(0).mailSid, fixture.firstMailOfSecondPage);
  *fixture.box.add_mail_infos() = MakeMail(31, Common::MailInfo::SEND_MESSAGE, "Bạn còn đó không?");
  fixture.messages.SetInfo(fixture.box);
  EXPECT_EQ(fixture.Row(0).mailSid, fixture.firstMailOfSecondPage) << "the list moved while the player was reading";
  EXPECT_FALSE(fixture.pages.pageRoot->Children()[1]->Get<GameButton>()->enabled)
      << "the button of the open page is enabled";
}

TEST_SCENE(OnlyMailsThatThePlayerOpenedCountAsRead) {
  MessagesFixture fixture(*this);
  fixture.pages.UpdatePage(2);
  constexpr int newMail = 31;
  constexpr int newMailRow = 8;  // after the mails 22 to 29
  *fixture.box.add_mail_infos() = MakeMail(newMail, Common::MailInfo::SEND_MESSAGE, "Bạn còn đó không?");
  // The server marks a mail as read as soon as it lists it, here the one with the id 2.
  fixture.box.mutable_mail_infos(1)->set_checked(true);
  fixture.messages.SetInfo(fixture.box);
  EXPECT_FALSE(fixture.Row(newMailRow).isRead);
  fixture.messages.ShowAsRead(newMail);
  EXPECT_TRUE(fixture.Row(newMailRow).isRead) << "the mail is unread again when its row comes back";
  fixture.pages.UpdatePage(1);
  EXPECT_FALSE(fixture.Row(1).isRead) << "a mail that the player did not open counts as read";
}

TEST_SCENE(AnAlertConfirmsADeletedMail) {
  MessagesFixture fixture(*this);
  fixture.messages.DeleteMessage(std::vector<int64_t>{2});
  ASSERT_TRUE(PopupUtil::FindPopup<PopupMessage>()) << "the deleted-mail alert is not shown";
  Step("OK", [&] { PopupUtil::FindPopup<PopupMessage>()->OnBtnOK(); });
  stage.Advance(0.6s);
}

TEST_SCENE(TheFirstPageOpensWhenTheCurrentOneNoLongerExists) {
  MessagesFixture fixture(*this);
  fixture.pages.UpdatePage(2);
  Common::MailBoxReply box;  // after another phone deleted all mails but a new one
  *box.add_mail_infos() = MakeMail(32, Common::MailInfo::SEND_MESSAGE, "Chào bạn!");
  fixture.messages.SetInfo(box);
  EXPECT_EQ(fixture.Row(0).mailSid, 32) << "the list stayed on a page that no longer exists";
}

TEST_SCENE(ANewMailAppearsInTheOpenTab) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  Show("<FriendRequestGiftBoxChecker/>");
  ExpectFailedWebApiRequests(*this, 1);
  ExpectError("ReceiveFriendList fail");
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  stage.Advance(0.5s);
  finger.Tap(*popup.object.FindDescendant("tabs")->Children()[messagesTab]);
  lobby.ExpectMessage<Common::MailBoxRequest>();
  lobby.Reply(Common::MailBoxReply());
  Common::NewMailAlarmToC alarm;
  alarm.set_notification_type(2);  // a message from a player
  alarm.set_sender_nickname(longName);
  lobby.Push(alarm);
  lobby.ExpectMessage<Common::MailBoxRequest>();
  Common::MailBoxReply box;
  *box.add_mail_infos() = MakeMail(1, Common::MailInfo::SEND_MESSAGE, "Chào bạn!");
  lobby.Reply(box);
  EXPECT_TRUE(popup.messageUI->object.GetInTree<PopupFriend_MessageItem>())
      << "the new mail is missing in the open tab";
  EXPECT_EQ(MyInfo::Instance().newMailBoxCount, 0);
  popup.messageUI->Reload();
  lobby.ExpectMessage<Common::MailBoxRequest>();
  Common::MailBoxReply gifts;  // a late reply to the gift box's request
  *gifts.add_mail_infos() = MakeMail(7, Common::MailInfo::GACHA, "");
  gifts.mutable_mail_infos(0)->mutable_item_info()->set_quantity(5000);
  lobby.Push(gifts);
  EXPECT_TRUE(popup.messageUI->object.GetInTree<PopupFriend_MessageItem>()) << "the gifts replaced the messages";
  lobby.Reply(Common::MailBoxReply());  // the player deleted the mail on another phone
  EXPECT_TRUE(popup.messageUI->object.FindDescendant("emptyItem")->IsActive());
  bool isRankingRequested = false;
  const auto subscription = LobbySceneManager::friendRankingReloadRequested.Add([&] { isRankingRequested = true; });
  popup.Hide();
  subscription.end();
  EXPECT_TRUE(isRankingRequested) << "the mail may have brought a new friend, but the ranking was not requested again";
}

TEST_SCENE(ATapRefusesTheRequestThatThePlayerSaw) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  ExpectFailedWebApiRequests(*this, 1);
  ExpectError("ReceiveFriendList fail");
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  stage.Advance(0.5s);
  finger.Tap(*popup.object.FindDescendant("tabs")->Children()[messagesTab]);
  lobby.ExpectMessage<Common::MailBoxRequest>();
  Common::MailBoxReply box;
  *box.add_mail_infos() = MakeMail(1, Common::MailInfo::FRIEND_REQUEST, "");
  lobby.Reply(box);
  stage.Advance(0.5s);
  auto refuseButtonOf = [&](const char* row) {
    return TestFinger::CentreOf(*popup.object.FindDescendant(row)->FindDescendant("addFriend")->Children()[0]);
  };
  const Vec2 oldPosition = refuseButtonOf("item00000");
  box.Clear();
  for (int sid : {2, 1}) *box.add_mail_infos() = MakeMail(sid, Common::MailInfo::FRIEND_REQUEST, "");
  lobby.Push(box);
  finger.TapWithoutWaiting(oldPosition);  // A new request just moved into this row, so this tap does nothing.
  finger.Tap(refuseButtonOf("item00001"));
  EXPECT_EQ(lobby.ExpectMessage<Common::DeleteMailRequest>().mail_sids(0), 1);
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
  ExpectSoon("the photo of the other mail", [&] { return bool(photo.image); });
}

TEST_SCENE(LongMessagePreview) {
  SetUpOwnPlayer(*this);
  ExpectFailedWebApiRequests(*this, 1);
  auto& profile = *PopupUtil::ShowPopup<PopupPlayerInfo>();
  MessageItemInfo message{
      .mailSid = 1,
      .messageType = Common::MailInfo::SEND_MESSAGE,
      .photoInfo = {1, ""},
      .plazioID = "lan",
      .nickname = longName,
      .message =
          "Tối nay vào phòng 128 chơi tiếp nhé! Mình và Hoàng Nam chờ ở đó, Thu Hà cũng vào. Ván vừa "
          "rồi hay quá, cảm ơn bạn đã chơi cùng mọi người."};
  PopupUtil::ShowPopup<PopupDetailMessage>()->SetPopupInfo(message, /*isSystemMessage=*/false,
                                                           *profile.object.GetInTree<ProfilePhotoComponent>());
  stage.Advance(0.3s);
}

TEST_SCENE(FindFriendPreview) {
  SetUpOwnPlayer(*this);
  PopupUtil::ShowPopup<PopupFindFriend>();
  stage.Advance(0.3s);
}

TEST_SCENE(BlockFriendPreview) {
  SetUpOwnPlayer(*this);
  auto& profile = *PopupUtil::ShowPopup<PopupPlayerInfo>();
  FriendListItemInfo info;
  info.nickname = longName;
  PopupUtil::ShowPopup<PopupBlockFriend>()->SetPopupInfo(info, *profile.object.GetInTree<ProfilePhotoComponent>());
  stage.Advance(0.3s);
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
  stage.Advance(0.3s);
}

TEST_SCENE(AGuestSeesHowToLinkTheAccount) {
  SetUpOwnPlayer(*this);
  MyInfo::Instance().isGuestLogin = true;
  auto& popup = *PopupUtil::ShowPopup<PopupOption>();
  stage.Advance(0.3s);
  EXPECT_TRUE(popup.object.FindDescendant("guest")->IsActive());
}

TEST_SCENE(OptionsAreSavedWhenAnotherSceneOpens) {  // as when the player accepts an invitation
  SimulatedTavenrix sdk("");
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  auto& popup = *PopupUtil::ShowPopup<PopupOption>();
  stage.Advance(0.5s);
  // Turns push notifications off and messages from other players on.
  for (const char* toggle : {"pushToggleButton", "messageToggleButton"}) {
    finger.Tap(*popup.object.FindDescendant(toggle));
  }
  stage.LoadScene(SceneNameLobby);
  stage.Step();
  EXPECT_FALSE(PopupUtil::FindPopup<PopupOption>());
  EXPECT_EQ(PlayerPrefs::GetInt("Option_Push", 1), 0) << "push notifications are still on";
  EXPECT_TRUE(lobby.ExpectMessage<Common::SettingUpdateToS>().setting_info().is_message_receive());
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
  finger.TapWithoutWaiting(linkButton);
  ASSERT_TRUE(TextInput::FocusedField()) << "the second tap took the focus from the text field";
  TextInput::FocusedField()->InsertTypedText("minhchau");
  stage.Advance(0.3s);
}

}  // namespace
}  // namespace plazio
