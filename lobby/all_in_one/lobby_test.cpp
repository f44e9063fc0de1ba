// The lobby of the all-in-one app, with a server whose replies the tests choose.
#include "lobby/all_in_one/testing.h"
#include "lobby/popup_invite_game.h"

namespace plazio {
namespace {

using CreateResult = Common::CreateRoomResult;
using JoinResult = Common::JoinRoomResult;

struct LobbyTestServer : ScriptedAllInOneServer {
  using ScriptedAllInOneServer::ScriptedAllInOneServer;
  void RequestAndEnterChannel(const char* channel, ChannelType type) {
    LobbySceneManager::Instance()->ReqEnterChannel(channel);
    EXPECT_EQ(ExpectNextMessage<Common::EnterChannelToS>().channel_id(), channel);
    ReplyEnterChannel(type);
    EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);
  }
  // Waits for the request to leave, then replies that the player left `channel`.
  void ConfirmLeave(const char* channel) {
    ExpectNextMessage<Common::ExitChannelToS>();
    Common::ExitChannelToC reply;
    reply.set_channel_id(channel);
    Push(reply);
    EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby);
  }
  // Refuses the request for this game's lobby and closes the alert.
  void RefuseLobby(Common::GameType game) {
    EXPECT_EQ(ExpectNextMessage<Common::EnterLobbyReq>().game_type(), game);
    ReplyLobbyIsFull();
    test_.stage.RunFor(popupTime);
    // The busy overlay takes the alert's taps until the list of channels has loaded.
    RunUntil([] { return !IsBusy(); });
    EXPECT_EQ(CloseAlert(test_.finger), Translate("@Lobby_Full"));
    test_.stage.RunFor(popupTime);
  }
};

TEST_SCENE(EnteringAChannelRequestsAnyRoomOfTheChosenMode) {
  LobbyTestServer lobby(*this, GameType::Tienlen);
  lobby.RequestAndEnterChannel("TIENLEN:2", ChannelType::Amateur);
  const auto request = lobby.ExpectNextMessage<Base::AutoJoinRoomReq>();
  EXPECT_TRUE(request.create()) << "the server would not create a room if none fits";
  EXPECT_EQ(request.game_id(), "TienLen");
  const auto room = ToPayload(request.payload()).Read<Common::JoinRoomInfo>();
  EXPECT_EQ(room->game_type(), Common::TIENLEN);
  EXPECT_EQ(room->room_type(), winnerRoom);  // the mode that is selected at first
  EXPECT_EQ(room->seed_money(), 10'000);
  EXPECT_EQ(room->max_user(), 4);
}

TEST_SCENE(ThePlayerIsToldWhyNoRoomCouldBeJoined) {
  LobbyTestServer lobby(*this, GameType::Tienlen);
  const auto refuseToJoin = [](int code, int64_t minGold = 0) {
    return WithPayload<Base::AutoJoinRoomRes>(MakeRefusal<JoinResult>(code, minGold));
  };
  const auto refuseToCreate = [](int code, int64_t minGold = 0) {
    return WithPayload<Base::AutoJoinRoomRes>(MakeRefusal<CreateResult>(code, minGold));
  };
  const Base::AutoJoinRoomRes replyWithoutResult;
  const struct {
    Base::AutoJoinRoomRes reply;
    std::string text;
  } refusals[] = {{refuseToJoin(JoinResult::RET_INVALID_ROOM), Translate("@Lobby_RoomJoinFail")},
                  {refuseToJoin(JoinResult::RET_LIMIT_MONEY, 1'284'000),
                   Format(Translate("@Lobby_JoinRoomNotEnoughMoney"), "1,284K")},
                  {refuseToJoin(JoinResult::RET_ROOM_FULL), Translate("@Lobby_RoomJoinRoomIsFull")},
                  {refuseToJoin(JoinResult::RET_SAME_IP), Translate("@Lobby_RoomJoinSameIP")},
                  {refuseToCreate(CreateResult::RET_NOT_ENOUGH_GOLD, 5000),
                   Format(Translate("@PopupCreateRoom_RetNotEnoughGold"), "5,000")},
                  {refuseToCreate(CreateResult::RET_FAIL), Translate("@Lobby_CreateRoomFail")},
                  {replyWithoutResult, Translate("@Lobby_CreateRoomFail")},
                  {lobby.NoRoomFoundReply(), Translate("@Popup_NoEmptyRoom")}};
  for (const auto& [reply, text] : refusals) {
    SCOPED_TRACE(text);
    lobby.RequestAndEnterChannel("TIENLEN:2", ChannelType::Amateur);
    lobby.ExpectNextMessage<Base::AutoJoinRoomReq>();
    lobby.Reply(reply);
    lobby.ConfirmLeave("TIENLEN:2");
    EXPECT_EQ(CloseAlert(finger), text);
    stage.RunFor(popupTime);
  }
}

TEST_SCENE(ThePlayerCanLeaveAgainIfTheFirstReplyWasLost) {
  LobbyTestServer lobby(*this, GameType::Tienlen);
  lobby.RequestAndEnterChannel("TIENLEN:2", ChannelType::Amateur);
  lobby.ExpectNextMessage<Base::AutoJoinRoomReq>();
  lobby.Reply(lobby.NoRoomFoundReply());
  // The server already handled an earlier request to leave, but its reply was lost. This reply has the lobby's id.
  lobby.ConfirmLeave("TIENLEN:LOBBY");
}

TEST_SCENE(LeavingAChannelLeadsToTheLobbyAfterTheSceneWasLoadedAgain) {
  LobbyTestServer lobby(*this, GameType::Tienlen);
  // Load the scene again, as the client does after a cancelled wait.
  LobbySceneManager::SetState(eLobbyState::InLobby, /*whereCall=*/"test");
  stage.LoadScene(SceneNameAIOLobby);
  stage.Step();
  lobby.ExpectNextMessage<Common::EnterLobbyReq>();
  lobby.ReplyEnterLobby(GameType::Tienlen);
  for (int visit = 1; visit <= 2; ++visit) {  // the client must send no other request between the two visits
    lobby.RequestAndEnterChannel("TIENLEN:2", ChannelType::Amateur);
    lobby.ExpectNextMessage<Base::AutoJoinRoomReq>();
    lobby.Reply(lobby.NoRoomFoundReply());
    lobby.ConfirmLeave("TIENLEN:2");
    CloseAlert(finger);
    stage.RunFor(popupTime);
  }
}

TEST_SCENE(TheNewsPanelShowsTheTimeUntilTheNextFreeGold) {
  LobbyTestServer lobby(*this, GameType::Tienlen);
  Common::FreeGoldInfoReply freeGold;
  freeGold.set_remain_count(2);
  constexpr int64_t halfAnHour = 30 * 60'000;  // milliseconds
  freeGold.set_next_time(halfAnHour);
  lobby.Push(freeGold);
  Step("open the news panel", [&] { finger.Tap(stage.Find("home")); });
  EXPECT_TRUE(stage.Find("remainTimeText").IsActive());
  const std::string& time = stage.Find("remainTimeText").Get<Label>()->text;
  EXPECT_TRUE(time == "30:00" || time == "29:59") << time;
}

TEST_SCENE(TheFirstLaunchBeginsWithTheLoadingPage) {
  LobbyTestServer lobby(*this, GameType::AIO);
  // As if nothing had been downloaded yet.
  lobby.bundles->SetCurrentLocalVersion(GameType::AIO, AllinOneAssetBundleManager::defaultAssetBundleVersion);
  LobbySceneManager::SetState(eLobbyState::Space, /*whereCall=*/"test");
  stage.LoadScene(SceneNameAIOLobby);
  stage.Step();
  lobby.ExpectNextMessage<Common::EnterAppReq>();
  EXPECT_TRUE(stage.Find("loadingPage").IsActive());
}

TEST_SCENE(APlayerStaysInTheirLobbyIfAnotherIsFull) {
  LobbyTestServer lobby(*this, GameType::Xito);
  LobbySceneManager::Instance()->ReqEnterLobby(GameType::Tuvo);
  lobby.RefuseLobby(Common::TUVO);
  EXPECT_TRUE(stage.Find("channelListUI").IsActive());
}

TEST_SCENE(ClosingTheAlertRequestsAFullLobbyAgain) {
  LobbyTestServer lobby(*this, GameType::Xito);
  Step("go back to the games", [&] { finger.Tap(stage.Find("backButton")); });
  lobby.ExpectNextMessage<Common::EnterAppReq>();
  lobby.Reply(lobby.AlreadyEnteredReply());
  lobby.ExpectNextMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  // The lobby in which the player chooses a game refuses the player twice.
  lobby.RefuseLobby(Common::NO_GAME);
  lobby.RefuseLobby(Common::NO_GAME);
  lobby.ExpectNextMessage<Common::EnterLobbyReq>();
  lobby.ReplyEnterLobby(GameType::AIO);
  EXPECT_TRUE(stage.Find("gameModeSelectUI").IsActive());
}

TEST_SCENE(IfBothLobbiesOfTienLenAreFullThePlayerChoosesAGame) {
  LobbyTestServer lobby(*this, GameType::Tienlen);
  LobbySceneManager::Instance()->ReqChangeTienlenGameType();
  lobby.ExpectNextMessage<Common::ExitLobbyReq>();
  lobby.Reply(Common::ExitLobbyRes());
  lobby.RefuseLobby(Common::TIENLEN_1_1);
  lobby.RefuseLobby(Common::TIENLEN);
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterLobbyReq>().game_type(), Common::NO_GAME)
      << "the client requested a lobby that had refused the player";
}

TEST_SCENE(AFailedInvitationDoesNotAffectTheNextRoom) {
  LobbyTestServer lobby(*this, GameType::Tuvo);
  Common::PlayerInviteToC invitation;
  invitation.set_room_id("TUVO:FRIEND#4");
  invitation.set_password("7788");
  invitation.set_channel_id("TUVO:FRIEND");
  lobby.Push(invitation);
  stage.RunFor(popupTime);
  PopupUtil::FindPopup<PopupInviteGame>()->OnBtnOK();
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterChannelToS>().channel_id(), "TUVO:FRIEND");
  lobby.ReplyEnterChannel(ChannelType::Friend);
  const auto request = lobby.ExpectNextMessage<Base::JoinRoomReq>();
  EXPECT_EQ(request.room_id(), "TUVO:FRIEND#4");
  EXPECT_EQ(ToPayload(request.payload()).Read<Common::JoinRoomInfo>()->password(), "7788");
  lobby.Reply(WithPayload<Base::JoinRoomRes>(MakeRefusal<JoinResult>(JoinResult::RET_PASSWORD_WRONG)));
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupJoinRoomPassword_FailPassword"));
  lobby.ConfirmLeave("TUVO:FRIEND");
  stage.RunFor(popupTime);

  // Without an invitation, the client has no room to join in the channel for friends.
  lobby.RequestAndEnterChannel("TUVO:FRIEND", ChannelType::Friend);
  EXPECT_EQ(CloseAlert(finger), Translate("@Lobby_CreateRoomFail"))
      << "the client requested a room again after the failed invitation";
  lobby.ConfirmLeave("TUVO:FRIEND");
}

// In the lobby of another game, the player follows an invitation to Xi to, and waits for the room.
void FollowInvitationToXito(LobbyTestServer& lobby) {
  Common::PlayerInviteToC invitation;
  invitation.set_room_id("XITO:FRIEND#4");
  invitation.set_channel_id("XITO:FRIEND");
  LobbySceneManager::Instance()->AcceptInvitation(invitation);
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.ReplyEnterChannel(ChannelType::Friend);
  EXPECT_EQ(GameModeManager::GetCurrentGameMode(), GameType::Xito);
  lobby.ExpectNextMessage<Base::JoinRoomReq>();
}

TEST_SCENE(ARefusedInvitationToAnotherGameLeadsBack) {
  LobbyTestServer lobby(*this, GameType::Tuvo);
  FollowInvitationToXito(lobby);
  lobby.Reply(WithPayload<Base::JoinRoomRes>(MakeRefusal<JoinResult>(JoinResult::RET_ROOM_FULL)));
  CloseAlert(finger);
  lobby.ConfirmLeave("XITO:FRIEND");
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterLobbyReq>().game_type(), Common::TUVO);
}

TEST_SCENE(ACancelledInvitationToAnotherGameLeadsBack) {
  Show("<ReconnectManager/>");
  LobbyTestServer lobby(*this, GameType::Tuvo);
  FollowInvitationToXito(lobby);
  lobby.CancelWaitAndReconnect(ConnectResult::ReconnectLobby);
  EXPECT_EQ(GameModeManager::GetCurrentGameMode(), GameType::Tuvo);
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby) << "the player is still in the other game's channel";
}

constexpr auto goldCheckDelay = 0.6s;  // the client checks the gold half a second after each change

TEST_SCENE(APlayerWithLittleGoldIsSentToTheShop) {
  LobbyTestServer lobby(*this, GameType::Xito);
  MyInfo& me = MyInfo::Instance();
  stage.RunFor(goldCheckDelay);  // until the check after entering the lobby is over
  lobby.PushGold(4000, /*goldInSafe=*/1000);
  stage.RunFor(goldCheckDelay);
  EXPECT_EQ(CloseAlert(finger), "") << "the shop was offered to a player with 5,000 gold";
  lobby.PushGold(4000, /*goldInSafe=*/999);
  stage.RunFor(goldCheckDelay / 2);
  me.freeGoldCount = 1;  // the server sends this shortly after the balances
  stage.RunFor(goldCheckDelay / 2);
  EXPECT_EQ(CloseAlert(finger), "") << "the shop was offered although the player can claim free gold";
  me.freeGoldCount = 0;
  lobby.PushGold(4000, /*goldInSafe=*/999);
  stage.RunFor(goldCheckDelay);
  EXPECT_EQ(CloseAlert(finger), "") << "the shop was offered although the gold did not change";
  lobby.PushGold(4000, /*goldInSafe=*/998);
  stage.RunFor(goldCheckDelay + popupTime);
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupGetFreeGold_GotoShop"));
  stage.RunFor(popupTime);
  EXPECT_EQ(CloseAlert(finger), Translate("@Shop_Update_Mess")) << "the shop-unavailable alert did not follow";
}

TEST_SCENE(TheOutOfGoldAlertComesBeforeTheShopOffer) {
  LobbyTestServer lobby(*this, GameType::Xito);
  PopupUtil::ShowAlert(Translate("@PopupMessage_OutOfGold"));
  lobby.PushGold(0);
  stage.RunFor(3 * goldCheckDelay);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 1u);
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupMessage_OutOfGold"));
  stage.RunFor(goldCheckDelay + popupTime);
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupGetFreeGold_GotoShop"));
}

TEST_SCENE(AnAlertSaysWhyThereIsNoFreeGold) {
  LobbyTestServer lobby(*this, GameType::Xito);
  auto claimError = [&](int code) {
    LobbySceneManager::Instance()->ReqFreeGold();
    lobby.ExpectNextMessage<Common::FreeGoldToS>();
    Common::FreeGoldToC refusal;
    refusal.set_ret_code(code);
    lobby.Push(refusal);
    stage.RunFor(popupTime);
    return CloseAlert(finger);
  };
  constexpr int tooEarly = 2, hasOpenDiceBet = 6, unknownCode = 7;
  EXPECT_EQ(claimError(tooEarly), Translate("@Popup_WaitFreeGold"));
  EXPECT_EQ(claimError(hasOpenDiceBet), Translate("@Popup_TaiXiuFreeGold"));
  ExpectError("FreeGoldToC RetCode = 7");
  EXPECT_EQ(claimError(unknownCode), Translate("@Popup_ErrorFreeGold"));
}

TEST_SCENE(OnlyGuestsAreAskedToLinkAnAccount) {
  MyInfo::Instance().isGuestLogin = true;
  LobbyTestServer lobby(*this, GameType::Kimbo);
  EXPECT_TRUE(stage.Find("linkGuest").IsActive());
  MyInfo::Instance().isGuestLogin = false;
  MyInfo::Instance().changed();
  EXPECT_FALSE(stage.Find("linkGuest").IsActive()) << "a player with an account was asked to link one";
}

TEST_SCENE(TheShopButtonShowsTheBonusFromTheConfiguration) {
  LobbyTestServer lobby(*this, GameType::Kimbo);
  EXPECT_EQ(stage.Find("shopBonusGold").Get<Label>()->text, "+50%");
}

TEST_SCENE(ABadgeShowsTheNumberOfNewGifts) {
  LobbyTestServer lobby(*this, GameType::Kimbo);
  MyInfo::Instance().newGiftBoxCount = 3;
  MyInfo::Instance().changed();
  EXPECT_EQ(stage.Find("giftsBadge").GetInTree<Label>()->text, "3");
}

TEST_SCENE(TheBackButtonClosesTheNewsPanel) {
  LobbyTestServer lobby(*this, GameType::Kimbo);
  const Object& newsPanel = stage.Find("lobbyRoot");
  finger.Tap(stage.Find("home"));
  EXPECT_TRUE(newsPanel.IsActive());
  finger.Tap(stage.Find("backButton"));
  EXPECT_FALSE(newsPanel.IsActive());
}

TEST_SCENE(TheNewsPanelShowsEarlierChat) {
  LobbyTestServer lobby(*this, GameType::Kimbo);
  Common::ChannelChatMessageToC chat;
  chat.set_nickname("Lan");
  chat.set_message("Chào cả nhà!");
  lobby.Push(chat);
  Step("open the panel", [&] { finger.Tap(stage.Find("home")); });
  stage.RunFor(0.3s);  // for the screenshot
  SaveScreenshotIfRequested("aio-home");
  EXPECT_NE(stage.Find("chatMessage").Get<Label>()->text.find("Chào cả nhà!"), std::string::npos);
}

}  // namespace
}  // namespace plazio
