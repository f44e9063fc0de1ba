#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/popup_create_room.h"
#include "lobby/popup_join_room_password.h"
#include "lobby/testing.h"
#include "platform/simulated/tavenrix.h"
#include "toolkit/config_loader.h"
#include "toolkit/indicator.h"
#include "widgets/combo_box.h"

namespace plazio {
namespace {

constexpr auto popupTime = 0.3s;  // how long a popup takes to open or close

const std::vector<TestRoom> someRooms{
    {.number = 131, .type = 0, .stake = 2000, .players = 1},
    {.number = 126, .type = 2, .stake = 5000, .players = 3},
    {.number = 127, .type = 1, .stake = 10'000, .players = 2, .isLocked = true},
    {.number = 128, .type = 2, .stake = 10'000, .players = 4},
    {.number = 134, .type = 2, .stake = 5000, .players = 3, .isLocked = true},
    {.number = 140, .type = 1, .stake = 1000, .players = 2},
};

TEST_SCENE(APlayerEntersAChannelAndComesBack) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobby(ScriptedLobbyServer::TestPlayer());
  lobby.RunUntil([] { return !IsBusy(); });
  Step("choose Tien len", [&] { finger.Tap(*stage.Find("tienlen").FindDescendant("play")); });
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby);
  LobbyChannelItem* channel = nullptr;
  lobby.RunUntil([&] {
    stage.ForEach<LobbyChannelItem>([&](auto& row) {
      if (row.Channel().channelID == "tienlen:AMA-1") channel = &row;
    });
    return channel;
  });
  stage.Advance(0.2s);
  Step("choose a channel", [&] { finger.Tap(*channel); });
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), "tienlen:AMA-1");
  lobby.Push(MakeEnterChannelReply(someRooms));
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);

  const auto request = lobby.ExpectMessage<Base::AutoJoinRoomReq>();
  const auto room = ToPayload(request.payload()).Read<Common::JoinRoomInfo>();
  EXPECT_EQ(room->seed_money(), 1000) << "the request was not for the channel's lowest stake";
  // GameLobbySceneManager::JoinAnyRoom() requests this type for every game.
  EXPECT_EQ(room->room_type(), 3) << "quick play requested another type of room";
  Base::AutoJoinRoomRes noRoomFound;
  noRoomFound.set_resulttype(Base::NOT_FOUND);
  lobby.Reply(noRoomFound);
  stage.Advance(popupTime);
  auto* popup = PopupUtil::FindPopup<PopupCreateRoom>();
  ASSERT_TRUE(popup) << "the form for a new room did not open, although no room fits";
  popup->Hide();
  stage.Advance(popupTime);

  Common::ExitChannelToC left;
  lobby.Push(left);
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel)
      << "the late reply to a request of the table took the player out of the channel";
  Step("back", [&] { finger.Tap(stage.Find("backButton")); });
  lobby.ExpectMessage<Common::ExitChannelToS>();
  lobby.Push(left);
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby);
  finger.TapWithoutWaiting(stage.Find("backButton"));
  EXPECT_TRUE(PopupManager::Instance()->Showing().empty()) << "a double tap asked whether to quit";
  stage.Advance(0.3s);
  Step("change the game", [&] { finger.Tap(stage.Find("changeMode")); });
  lobby.RunUntil([] { return !IsBusy(); });
  Step("choose two-player Tien len", [&] { finger.Tap(*stage.Find("tienlen1vs1").FindDescendant("play")); });
  EXPECT_FALSE(stage.Find("channelListUI").GetInTree<LobbyChannelItem>())
      << "the channels of the game for four are still listed";
}

TEST_SCENE(BothModesOfTienLenShowTheirNumberOfPlayers) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobby(ScriptedLobbyServer::TestPlayer());
  lobby.RunUntil([&] { return stage.Find("tienlen").FindDescendant("players")->Get<Label>()->text != "0 người"; });
  stage.Advance(0.3s);  // for the preview, which shows the scene as the test leaves it
}

TEST_SCENE(ThePlayerReturnsFromATableToTheRoomList) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable(someRooms);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupCreateRoom>());
  stage.Advance(0.3s);  // for the preview, which shows the scene as the test leaves it
}

TEST_SCENE(TheFormForANewRoomOpensWithOneTap) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable(someRooms);
  Step("open the form", [&] { finger.Tap(stage.Find("createRoom")); });
  stage.Advance(popupTime);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupCreateRoom>());
}

TEST_SCENE(ANewRoomOfXiToHasTheChosenSettings) {
  ScriptedLobbyServer lobby(*this, GameType::Xito);
  lobby.ReturnFromTable({{.number = 12, .type = 3, .stake = 5000, .players = 3, .seats = 5},
                         {.number = 13, .type = 0, .stake = 2000, .players = 5, .seats = 5, .isLocked = true}});
  // Opens the list of the possible numbers of seats and chooses this row. Returns how many rows there are.
  auto chooseSeats = [&](size_t row) {
    finger.Tap(stage.Find("maxUser"));
    stage.Advance(popupTime);
    auto& list = PopupUtil::FindPopup<PopupComboBox>()->object.GetInTree<RidioButtonController>()->buttonList;
    const size_t rowCount = list.size();
    finger.Tap(*list.at(row));
    stage.Advance(popupTime);
    return rowCount;
  };
  Step("open the form", [&] { finger.Tap(stage.Find("createRoom")); });
  stage.Advance(popupTime);
  EXPECT_EQ(chooseSeats(3), 4u) << "the choice was not 5, 4, 3 or 2 seats";
  auto& seats = stage.Find("maxUserText").Get<Label>()->text;
  EXPECT_EQ(seats, "2");
  Step("five cards", [&] { finger.Tap(*stage.Find("gameTypeButtons").Children()[1]); });
  EXPECT_EQ(seats, "5") << "two seats stayed selected, but that is too few for five cards";
  EXPECT_EQ(chooseSeats(1), 3u) << "the choice was not 5, 4 or 3 seats";
  stage.Find("input").Get<TextInput>()->value = "1234";
  Step("create", [&] { finger.Tap(stage.Find("btnOK")); });
  const auto room = *ToPayload(lobby.ExpectMessage<Base::CreateRoomReq>().payload()).Read<Common::JoinRoomInfo>();
  EXPECT_EQ(room.room_type(), 2) << "the room was not for five cards with a discard";
  EXPECT_EQ(room.betting_rule(), int(BettingRule::Auto));
  EXPECT_EQ(room.max_user(), 4);
  EXPECT_EQ(room.password(), "1234");
}

TEST_SCENE(ALockedRoomAsksForItsPassword) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({{.number = 127, .type = 1, .stake = 10'000, .players = 2, .isLocked = true}});
  auto enterPassword = [&](const char* password) {
    Step("join", [&] { finger.Tap(stage.Find("join")); });
    stage.Advance(popupTime);
    auto* popup = PopupUtil::FindPopup<PopupJoinRoomPassword>();
    popup->object.GetInTree<TextInput>()->value = password;
    Step("OK", [&] { finger.Tap(*popup->object.FindDescendant("btnOK")); });
  };
  enterPassword("");
  auto* alert = PopupUtil::FindPopup<PopupMessage>();
  ASSERT_TRUE(alert) << "no alert appeared for the empty password";
  alert->Hide();
  stage.Advance(popupTime);
  enterPassword(" 1234");
  const auto request = lobby.ExpectMessage<Base::JoinRoomReq>();
  EXPECT_EQ(request.room_id(), "TIENLEN:AMA-1#127");
  EXPECT_EQ(ToPayload(request.payload()).Read<Common::JoinRoomInfo>()->password(), " 1234");
}

TEST_SCENE(EachRefusalToJoinHasItsOwnText) {
  using Result = Common::JoinRoomResult;
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable(someRooms);
  auto expectRefusal = [&](int code, int64_t minGold, int64_t maxGold, const std::string& text) {
    LobbySceneManager::Instance()->ReqJoinRoom("TIENLEN:AMA-1#126", "");
    EXPECT_EQ(lobby.ExpectMessage<Base::JoinRoomReq>().payload_size(), 0) << "the request contained a password";
    Result result;
    result.set_ret_code(Result::eRetCode(code));
    result.set_min_money(minGold);
    result.set_max_money(maxGold);
    lobby.Reply(WithPayload<Base::JoinRoomRes>(result));
    EXPECT_FALSE(IsBusy()) << "the busy overlay stayed after the refusal";
    EXPECT_EQ(ReadAndCloseMessage(finger), text);
  };
  expectRefusal(Result::RET_INVALID_ROOM, 0, 0, Translate("@Lobby_RoomJoinFail"));
  const int64_t ownGold = MyInfo::Instance().GameMoney();
  expectRefusal(Result::RET_LIMIT_MONEY, ownGold, 0, Format(Translate("@Lobby_JoinRoomNotEnoughMoney"), "1,284K"));
  expectRefusal(Result::RET_LIMIT_MONEY, 0, 1'000'000, Format(Translate("@Lobby_JoinRoomOverMaximumMoney"), "1,000K"));
  expectRefusal(Result::RET_PASSWORD_WRONG, 0, 0, Translate("@PopupJoinRoomPassword_FailPassword"));
  expectRefusal(Result::RET_ROOM_FULL, 0, 0, Translate("@Lobby_RoomJoinRoomIsFull"));
  constexpr int unknownCode = 9;
  ExpectError("JoinRoomRes RetCode = 9");
  expectRefusal(unknownCode, 0, 0, Translate("@Lobby_CommonErrorMessage"));
}

TEST_SCENE(EachRefusalToCreateARoomHasItsOwnText) {
  using Result = Common::CreateRoomResult;
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable(someRooms);
  auto expectRefusal = [&](const Base::CreateRoomRes& reply, const std::string& text) {
    constexpr int stake = 5000, roomType = 2, bettingRule = 0, seats = 4;
    LobbySceneManager::Instance()->ReqCreateRoom(stake, roomType, bettingRule, seats, "1234");
    const auto request = ToPayload(lobby.ExpectMessage<Base::CreateRoomReq>().payload()).Read<Common::JoinRoomInfo>();
    EXPECT_EQ(request->password(), "1234");
    lobby.Reply(reply);
    EXPECT_FALSE(IsBusy()) << "the busy overlay stayed after the refusal";
    EXPECT_EQ(ReadAndCloseMessage(finger), text);
  };
  Result result;
  result.set_ret_code(Result::RET_NOT_ENOUGH_GOLD);
  ExpectError("CreateRoomRes RetCode = RetNotEnoughGold");
  expectRefusal(WithPayload<Base::CreateRoomRes>(result), Translate("@Lobby_CommonErrorMessage"));
  const Base::CreateRoomRes replyWithoutResult;
  expectRefusal(replyWithoutResult, Translate("@Lobby_CreateRoomFail"));
  result.set_ret_code(Result::RET_OK);
  GameModeManager::Instance()->SetGameType(GameType::AIO);  // has no table scene
  expectRefusal(WithPayload<Base::CreateRoomRes>(result), Translate("@Lobby_NoTable"));
  lobby.ExpectMessage<Common::ExitRoomToS>();  // the player leaves the room that this app cannot show
  EXPECT_EQ(stage.SceneName(), SceneNameLobby);
}

TEST_SCENE(APlayerWhoseRoomIsGoneStaysInTheChannel) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable(someRooms);
  for (const char* room : {"TIENLEN:AMA-1#126", "TIENLEN:AMA-1#128"}) {
    LobbySceneManager::Instance()->ReqJoinRoom(room, "");
    EXPECT_EQ(lobby.ExpectMessage<Base::JoinRoomReq>().room_id(), room);
    Util::GetUser()->FlushQueue();  // the request gets no reply
    ReconnectManager::roomRequestFailed(Translate("@Lobby_ROOM_DOES_NOT_EXIST"));
    EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@Lobby_ROOM_DOES_NOT_EXIST"));
    stage.Advance(popupTime);
  }
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);
}

TEST_SCENE(AChannelThatRefusesThePlayerSaysWhy) {
  using Reply = Common::EnterChannelToC;
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable(someRooms);
  lobby.WaitForChannelList();
  auto refuse = [&](int code, const std::string& channel, const std::string& text) {
    LobbySceneManager::Instance()->ReqEnterChannel(channel);
    EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), channel)
        << "the client left the current channel first";
    Reply refusal;
    refusal.set_ret_code(Reply::eRetCode(code));
    lobby.Push(refusal);
    EXPECT_FALSE(IsBusy());
    EXPECT_EQ(ReadAndCloseMessage(finger), text);
  };
  const std::string defaultText = Translate("@Popup_ChannelRetFail");
  constexpr int unknownCode = 9;
  // The limits come from the configuration in lobby/testing.h.
  refuse(Reply::RET_NO_MONEY, "tienlen:PRO-1", Format(Translate("@Popup_JoinChannelMinMoney"), "1,000K"));
  refuse(Reply::RET_EXCEED_MONEY, "tienlen:AMA-1", Format(Translate("@Popup_JoinChannelMaxMoney"), "9,000M"));
  refuse(Reply::RET_NO_MONEY, "tienlen:NEW-1", defaultText);  // this channel is missing in the configuration
  refuse(unknownCode, "tienlen:AMA-1", defaultText);
  ExpectError("EnterChannelToC RetCode = RetChannelClosed");
  refuse(Reply::RET_CHANNEL_CLOSED, "tienlen:AMA-1", defaultText);
  GameModeManager::Instance()->SetGameType(GameType::AIO);  // has no table scene
  refuse(Reply::RET_CHANNEL_CLOSED, "kimbo:AMA-1", Translate("@Lobby_NoTable"));
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);
}

TEST_SCENE(AReturningPlayerIsToldHowMuchGoldTheirChannelNeeds) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable(someRooms);
  lobby.WaitForChannelList();
  Common::EnterChannelToC refused;
  refused.set_ret_code(Common::EnterChannelToC::RET_NO_MONEY);
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:AMA-1", [](auto&) {});
  lobby.ExpectMessage<Common::EnterChannelToS>();
  lobby.Push(MakeEnterChannelReply(someRooms));
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:PRO-1");  // this channel refuses the player
  lobby.ExpectMessage<Common::EnterChannelToS>();
  lobby.Push(refused);
  ReadAndCloseMessage(finger);
  stage.LoadScene(SceneNameLobby);  // the player returns from a table
  stage.Step();
  lobby.ExpectMessage<Common::EnterChannelToS>();
  lobby.Push(refused);
  EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate("@Popup_JoinChannelMinMoney"), "50,000"))
      << "the alert did not name the limit of the channel that the player was in";
}

TEST_SCENE(TheNeededGoldIsAlsoShownAfterARestart) {
  LastChannelId.Set("tienlen:AMA-1");  // stored before the restart
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable(someRooms);
  lobby.WaitForChannelList();
  Common::EnterChannelToC refused;
  refused.set_ret_code(Common::EnterChannelToC::RET_NO_MONEY);
  LobbySceneManager::Instance()->ReqEnterChannel("");
  lobby.ExpectMessage<Common::EnterChannelToS>();
  lobby.Push(refused);
  EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate("@Popup_JoinChannelMinMoney"), "50,000"));
}

TEST_SCENE(AfterAReconnectThePlayerIsInTheSameChannel) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.ReturnFromTable(someRooms);
  std::string calledActions;
  auto reserveAction = [&](const char* name) {
    LobbySceneManager::Instance()->SetReserveReconnectAction([&calledActions, name] { calledActions += name; });
  };
  reserveAction("first");
  reserveAction("second");
  // The login request names one of these channels.
  lobby.RunUntil([] { return !QuenvarConfigData::Instance().channelList.empty(); });
  ReconnectManager::Instance()->StartRestoreConnect();
  lobby.ExpectMessage<Base::LoginReq>();
  LobbySceneManager::Instance()->RequestCurrencyRefresh();  // must neither send a request nor replace the action
  Common::LoginResult loginResult;
  loginResult.set_ret_code(Common::LoginResult::RET_RELOGIN_LOBBY);
  lobby.Reply(WithPayload<Base::LoginRes>(loginResult));
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), "");
  lobby.ExpectMessage<Common::UserInfoRequest>();  // the reply to a purchase may have been lost
  Common::UserInfoReply record;
  *record.mutable_user_info() = lobby.TestPlayer();
  lobby.Reply(record);
  lobby.Push(MakeEnterChannelReply(someRooms));
  EXPECT_EQ(calledActions, "second") << "not only the last reserved action was called";
}

TEST_SCENE(APlayerWhoseChannelIsFullReturnsToTheLobby) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.ReturnFromTable(someRooms);
  ReconnectManager::Instance()->onConnectResult(ConnectResult::OK);
  lobby.ExpectMessage<Common::EnterChannelToS>();
  lobby.ExpectMessage<Common::UserInfoRequest>();
  Common::UserInfoReply record;
  *record.mutable_user_info() = lobby.TestPlayer();
  lobby.Reply(record);
  Common::EnterChannelToC refused;
  refused.set_ret_code(Common::EnterChannelToC::RET_CHANNEL_FULL);
  lobby.Push(refused);
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@Popup_ChannelFull"));
  lobby.ExpectMessage<Common::ExitChannelToS>();
  lobby.Push(Common::ExitChannelToC());
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby);
  lobby.ExpectMessage<Common::EnterAppReq>();
  lobby.Reply(lobby.AlreadyEnteredReply());
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "an error appeared, although the player is in the lobby already";
}

TEST_SCENE(AFailedReconnectOpensTheLoginScene) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.ReturnFromTable(someRooms);
  stage.buildScene = [](const std::string&, Object&) {};  // the login scene stays empty
  bool wasActionCalled = false;
  LobbySceneManager::Instance()->SetReserveReconnectAction([&] { wasActionCalled = true; });
  ReconnectManager::Instance()->onConnectResult(ConnectResult::Fail_Auth);
  stage.Step();
  EXPECT_EQ(stage.SceneName(), SceneNameLogin);
  EXPECT_FALSE(wasActionCalled);
}

TEST_SCENE(APendingRoomRequestIsRepeatedAfterAReconnect) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.ReturnFromTable(someRooms);
  auto reconnectInChannel = [&] {
    Util::GetUser()->FlushQueue();  // all pending requests are lost
    ReconnectManager::Instance()->onConnectResult(ConnectResult::ReconnectLobby);
    EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), "");
    lobby.ExpectMessage<Common::UserInfoRequest>();
    Common::UserInfoReply record;
    *record.mutable_user_info() = lobby.TestPlayer();
    lobby.Reply(record);
    lobby.Push(MakeEnterChannelReply(someRooms));
  };
  auto requestedRoom = [&] { return lobby.ExpectMessage<Base::JoinRoomReq>().room_id(); };
  const std::string room = "TIENLEN:AMA-1#126";
  LobbySceneManager::Instance()->ReqJoinRoom(room, "");
  EXPECT_EQ(requestedRoom(), room);
  for (int lossCount : {1, 2}) {
    reconnectInChannel();
    EXPECT_EQ(requestedRoom(), room) << lossCount;
  }
  Common::JoinRoomResult full;
  full.set_ret_code(Common::JoinRoomResult::RET_ROOM_FULL);
  lobby.Reply(WithPayload<Base::JoinRoomRes>(full));
  ReadAndCloseMessage(finger);
  reconnectInChannel();

  LobbySceneManager::Instance()->ReqJoinRoom(room, "");
  EXPECT_EQ(requestedRoom(), room) << "the refused request was repeated";
}

TEST_SCENE(AReconnectWhileEnteringAChannelRequestsOneRoom) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.ReturnFromTable(someRooms);
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:PRO-1");
  lobby.ExpectMessage<Common::EnterChannelToS>();
  ReconnectManager::Instance()->onConnectResult(ConnectResult::OK);
  lobby.ExpectMessage<Common::EnterChannelToS>();
  lobby.ExpectMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  lobby.Push(MakeEnterChannelReply(someRooms));
  lobby.ExpectMessage<Base::AutoJoinRoomReq>();
  lobby.Push(MakeEnterChannelReply(someRooms));  // the connection was not lost, so both requests get a reply
  Base::AutoJoinRoomRes noRoomFound;
  noRoomFound.set_resulttype(Base::NOT_FOUND);
  lobby.Reply(noRoomFound);
  stage.Advance(0.1s);
  LobbySceneManager::Instance()->ReqExitChannel();
  lobby.ExpectMessage<Common::ExitChannelToS>();  // the next message, so no second room was requested
}

TEST_SCENE(CancellingAWaitKeepsThePlayerInPlace) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.ReturnFromTable(someRooms);
  auto cancelWait = [&](ConnectResult result) {      // `result` says where the player is after the reconnect
    ReconnectManager::Instance()->SetEnable(false);  // the test restores the connection itself
    ExpectError("CLOSE_SOCKET: GIVEN_UP");
    CancelBusyOverlay(*this);
    EXPECT_FALSE(Util::GetUser()->IsLogind()) << "the client is still logged in, so a late reply could move the player";
    lobby.LogIn();
    ReconnectManager::Instance()->onConnectResult(result);
    ReconnectManager::lobbyEntryNeeded();  // must not be followed, because the new scene enters the lobby itself
    if (result == ConnectResult::ReconnectRoom) lobby.ExpectMessage<Common::ExitRoomToS>();
    lobby.ExpectMessage<Common::UserInfoRequest>();
    lobby.Reply(Common::UserInfoReply());
    stage.Step();  // the lobby is loaded again
  };
  LobbySceneManager::Instance()->ReqJoinRoom("TIENLEN:AMA-1#126", "");
  lobby.ExpectMessage<Base::JoinRoomReq>();
  cancelWait(ConnectResult::ReconnectRoom);
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), "");
  lobby.ExpectMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  lobby.Push(MakeEnterChannelReply(someRooms));
  EXPECT_FALSE(IsBusy());

  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:PRO-1");
  lobby.ExpectMessage<Common::EnterChannelToS>();
  cancelWait(ConnectResult::ReconnectLobby);  // the player was changing the channel, so the new scene shows the lobby
  lobby.ExpectMessage<Common::EnterLobbyReq>();  // this takes the player out of the channel
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby);
  EXPECT_FALSE(IsBusy());
}

TEST_SCENE(AnAfkPlayerSeesOnlyTheAfkAlert) {
  ScriptedLobbyServer lobby(*this);
  LobbySceneManager::AddReserveMessagePopup(Translate("@PopupMessage_afk_30s"));
  LobbySceneManager::SetState(eLobbyState::InChannel, "test");
  stage.LoadScene(SceneNameLobby);
  stage.Step();
  lobby.ExpectMessage<Common::EnterChannelToS>();
  Common::EnterChannelToC refused;
  refused.set_ret_code(Common::EnterChannelToC::RET_NO_MONEY);
  lobby.Push(refused);
  lobby.ExpectMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  lobby.ExpectMessage<Common::ExitChannelToS>();
  lobby.Push(Common::ExitChannelToC());
  lobby.ExpectMessage<Common::EnterAppReq>();
  lobby.Reply(Common::EnterAppRes());
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupMessage_afk_30s"));
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "a second alert said that the channel refused the player";
}

TEST_SCENE(AChannelReplyDuringTheLoginRequestsOneRoom) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.ReturnFromTable(someRooms);
  // The login request names one of these channels.
  lobby.RunUntil([] { return !QuenvarConfigData::Instance().channelList.empty(); });
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:PRO-1");
  lobby.ExpectMessage<Common::EnterChannelToS>();
  ReconnectManager::Instance()->StartRestoreConnect();  // the app was in the background for a moment
  lobby.ExpectMessage<Base::LoginReq>();
  lobby.Push(MakeEnterChannelReply(someRooms));
  Common::LoginResult loginResult;
  loginResult.set_ret_code(Common::LoginResult::RET_DUPLICATED);
  lobby.Reply(WithPayload<Base::LoginRes>(loginResult));
  ReadAndCloseMessage(finger);  // the busy overlay must not cover this alert, although the player still waits
  lobby.ExpectMessage<Base::LoginReq>();
  // The server has the player in no lobby. A channel can be entered nevertheless.
  loginResult.set_ret_code(Common::LoginResult::RET_RELOGIN_SPACE);
  lobby.Reply(WithPayload<Base::LoginRes>(loginResult));
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), "tienlen:PRO-1");
  lobby.ExpectMessage<Common::UserInfoRequest>();
  Common::UserInfoReply record;
  *record.mutable_user_info() = lobby.TestPlayer();
  lobby.Reply(record);
  lobby.Push(MakeEnterChannelReply(someRooms));
  lobby.ExpectMessage<Base::AutoJoinRoomReq>();
}

TEST_SCENE(ALostPlayerRecordIsRequestedAgain) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  MyInfo::Instance().SetUserInfo(lobby.TestPlayer());  // the record from before the table
  LobbySceneManager::SetState(eLobbyState::InChannel, "test");
  stage.LoadScene(SceneNameLobby);
  stage.Step();
  lobby.ExpectMessage<Common::EnterChannelToS>();
  lobby.ExpectMessage<Common::UserInfoRequest>();
  Util::GetUser()->FlushQueue();  // the connection is lost before the record arrives
  ReconnectManager::Instance()->onConnectResult(ConnectResult::ReconnectLobby);
  lobby.ExpectMessage<Common::EnterChannelToS>();
  lobby.ExpectMessage<Common::UserInfoRequest>();
}

TEST_SCENE(SigningInElsewhereEndsThisSession) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.ReturnFromTable(someRooms);
  auto reconnect = ReconnectManager::Instance();
  EXPECT_TRUE(reconnect->IsEnabled());
  stage.buildScene = [](const std::string&, Object&) {};  // the login scene stays empty
  lobby.Push(Base::ForceLogoutNoti());
  stage.Step();
  EXPECT_EQ(stage.SceneName(), SceneNameLogin);
  EXPECT_FALSE(reconnect->IsEnabled()) << "this device would sign in again and sign the other one out";
}

TEST_SCENE(ThePlayerSeesChangesOfGoldAndVipLevel) {
  ScriptedLobbyServer lobby(*this);
  LobbySceneManager::AddReserveMessagePopup("Bạn vắng mặt hơi lâu.");
  lobby.ReturnFromTable(someRooms);
  EXPECT_EQ(ReadAndCloseMessage(finger), "Bạn vắng mặt hơi lâu.") << "the lobby did not show the table's last alert";
  auto& gold = stage.Find("goldText").Get<Label>()->text;
  Common::UserCurrencyInfoReply balance;
  lobby.Push(balance);
  EXPECT_EQ(gold, "1,284K") << "an empty message changed the balance";
  balance.mutable_user_currency_info()->set_game_money(842'500);
  lobby.Push(balance);
  EXPECT_EQ(gold, "842,500");

  Common::DisconnectInfoReply missedHand;
  lobby.Push(missedHand);
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "an alert appeared, although no gold was won or lost";
  missedHand.set_change_money(-5000);
  lobby.Push(missedHand);
  EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate("@Popup_DisconnectMessageLose"), "5,000"));

  lobby.Push(Common::DownGradeVipReply());  // the new level is 0
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@Vip_NotifiVIp0"));
  lobby.ExpectMessage<Common::VipTypeInfoRequest>();
  lobby.Reply(Common::VipTypeInfoReply());
  EXPECT_FALSE(stage.Find("vipIcon").IsActive()) << "an icon is visible at level 0";
}

TEST_SCENE(ChangedSettingsApplyImmediately) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable(someRooms);
  const auto& settings = MyInfo::Instance().settingInfo;
  Common::SettingInfoReply storedSettings;
  storedSettings.mutable_setting_info()->set_is_game_invite(true);
  lobby.Push(storedSettings);
  lobby.Push(Common::SettingInfoReply());
  EXPECT_TRUE(settings.is_game_invite()) << "an empty message changed the settings";

  Common::SettingInfo newSettings;
  newSettings.set_is_friend_request(true);
  LobbySceneManager::Instance()->ReqSettingUpdate(newSettings);
  EXPECT_TRUE(lobby.ExpectMessage<Common::SettingUpdateToS>().setting_info().is_friend_request());
  Common::SettingUpdateToC refused;
  refused.set_ret_code(1);
  lobby.Push(refused);
  EXPECT_TRUE(settings.is_friend_request() && !settings.is_game_invite()) << "the client dropped the new settings";
  EXPECT_EQ(stage.SceneRoot().FindDescendant("inviteButton")->Get<Sprite>()->picture, "Btn_Invite_Off");

  LobbySceneManager::Instance()->ReqCommentUpdate("Chào bạn!");
  EXPECT_EQ(lobby.ExpectMessage<Common::CommentUpdateToS>().comment(), "Chào bạn!");
  EXPECT_EQ(MyInfo::Instance().Comment(), "Chào bạn!");
}

TEST_SCENE(TheBackKeyLeavesTheChannelThenAsksToQuit) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable(someRooms);
  auto pressBack = [&] {
    stage.Advance(popupTime);
    input.KeyDown(SDLK_ESCAPE);
    stage.Step();
    input.KeyUp(SDLK_ESCAPE);
    stage.Step();
  };
  pressBack();
  lobby.ExpectMessage<Common::ExitChannelToS>();
  lobby.Push(Common::ExitChannelToC());
  lobby.ExpectMessage<Common::EnterAppReq>();  // not sent before, because the scene opened in a channel
  lobby.Reply(Common::EnterAppRes());
  pressBack();
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@Popup_ApplicationQuit"));
  stage.Advance(popupTime);
  EXPECT_TRUE(stage.hasQuit);
}

TEST_SCENE(QuickPlayEntersTheFirstChannelThatThePlayersGoldAllows) {
  ScriptedLobbyServer lobby(*this, GameType::Tuvo);
  stage.LoadScene(SceneNameLobby);
  stage.Step();
  const auto request = lobby.ExpectMessage<Common::EnterLobbyReq>();
  EXPECT_EQ(request.game_type(), Common::TUVO);
  EXPECT_TRUE(request.is_private_game());
  lobby.Reply(Common::EnterLobbyRes());
  Common::UserInfoReply record;
  *record.mutable_user_info() = ScriptedLobbyServer::TestPlayer();
  // With this much gold, the list begins with the highest stakes.
  record.mutable_user_info()->mutable_currency_info()->set_game_money(6'000'000);
  lobby.Push(record);
  lobby.WaitForChannelList();
  Common::UserCurrencyInfoReply balances;
  balances.mutable_user_currency_info()->set_game_money(300);  // the rest is in the safe
  lobby.Push(balances);
  Step("quick play with too little gold", [&] { finger.Tap(stage.Find("quickPlay")); });
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), "tuvo:STREET-1")
      << "quick play did not choose the channel that needs the least gold";
  Common::EnterChannelToC refused;
  refused.set_ret_code(Common::EnterChannelToC::RET_NO_MONEY);
  lobby.Push(refused);
  EXPECT_EQ(ReadAndCloseMessage(finger), Format(Translate("@Popup_JoinChannelMinMoney"), "500"));
  balances.mutable_user_currency_info()->set_game_money(60'000);
  lobby.Push(balances);
  stage.Advance(popupTime);
  Step("quick play with enough gold", [&] { finger.Tap(stage.Find("quickPlay")); });
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), "tuvo:AMA-1")
      << "quick play did not choose the first channel that accepts this balance";
  lobby.Push(MakeEnterChannelReply({}));
  const auto room = ToPayload(lobby.ExpectMessage<Base::AutoJoinRoomReq>().payload()).Read<Common::JoinRoomInfo>();
  EXPECT_EQ(room->room_type(), 2) << "this is not the room type for quick play";
}

TEST_SCENE(NewsAndEventPagesOpenInTheBrowser) {
  SimulatedTavenrix sdk("http://127.0.0.1:1");  // no web server answers there
  std::string openedUrl;
  Device::openUrlOverride = [&](const std::string& address) { openedUrl = address; };
  ScriptedLobbyServer lobby(*this);
  bool isLoaded = false;
  ConfigLoader::Instance()->LoadStart([&](ConfigLoaderResult) { isLoaded = true; });
  lobby.RunUntil([&] { return isLoaded; });
  QuenvarConfigData::Instance().LoadData();
  lobby.ReturnFromTable({});
  Step("open the news, whose URL contains no token", [&] { finger.Tap(stage.Find("news")); });
  EXPECT_EQ(openedUrl, "http://portal/news");
  Step("open the events", [&] { finger.Tap(stage.Find("event")); });
  EXPECT_EQ(openedUrl, "https://portal/event?t=&l=vn&s=TIENLEN&u=a%26b&o=IOS");
  stage.windowFocusGained();
  stage.Advance(0.2s);
  lobby.ExpectMessage<Common::UserInfoRefreshRequest>();  // the player may have received gold on that page
}

}  // namespace
}  // namespace plazio
