#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/popup_create_room.h"
#include "lobby/popup_join_room_password.h"
#include "lobby/testing.h"
#include "widgets/combo_box.h"

namespace plazio {
namespace {

using JoinResult = Common::JoinRoomResult;

const std::vector<TestRoom> someRooms{
    {.number = 131, .type = rankingRoom, .stake = 2000, .players = 1},
    {.number = 126, .type = winnerRoom, .stake = 5000, .players = 3},
    {.number = 127, .type = pointRoom, .stake = 10'000, .players = 2, .isLocked = true},
    {.number = 128, .type = winnerRoom, .stake = 10'000, .players = 4},
    {.number = 134, .type = winnerRoom, .stake = 5000, .players = 3, .isLocked = true},
    {.number = 140, .type = pointRoom, .stake = 1000, .players = 2},
};

// ---- channels --------------------------------------------------------------------------------------
struct TienlenLobby : ScriptedLobbyServer {  // the player has chosen four-player Tien len and sees its channels
  explicit TienlenLobby(SceneTest& test) : ScriptedLobbyServer(test) {
    OpenModeSelection();
    RunUntil([] { return !IsBusy(); });
    test.finger.Tap(*test.stage.Find("tienlen").FindDescendant("play"));
    WaitForChannelList();
  }
};

TEST_SCENE(ATapOnAChannelEntersIt) {
  TienlenLobby lobby(*this);
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby);
  finger.Tap(*lobby.FindChannelRow("tienlen:AMA-1"));
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterChannelToS>().channel_id(), "tienlen:AMA-1");
  lobby.Push(MakeEnterChannelReply(someRooms));
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);
}

// The client then requests any room in this channel.
void EnterAnotherChannel(ScriptedLobbyServer& lobby) {
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:PRO-1");
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterChannelToS>().channel_id(), "tienlen:PRO-1");
  lobby.Push(MakeEnterChannelReply(someRooms));
}

TEST_SCENE(EnteringAChannelRequestsARoomWithTheLowestStake) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  EnterAnotherChannel(lobby);
  const Common::JoinRoomInfo room = lobby.ExpectRoomRequest<Base::AutoJoinRoomReq>();
  constexpr int typeForEveryGame = 3;  // see GameLobbySceneManager::JoinAnyRoom()
  EXPECT_EQ(room.seed_money(), 1000);
  EXPECT_EQ(room.room_type(), typeForEveryGame);
}

TEST_SCENE(TheFormForANewRoomOpensIfNoRoomFits) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  EnterAnotherChannel(lobby);
  lobby.ExpectNextMessage<Base::AutoJoinRoomReq>();
  lobby.Reply(lobby.NoRoomFoundReply());
  stage.RunFor(popupTime);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupCreateRoom>());
}

TEST_SCENE(ALateReplyToTheTableKeepsThePlayerInTheChannel) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  lobby.Push(Common::ExitChannelToC());  // the reply to a request that the table sent
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);
}

TEST_SCENE(ADoubleTapOnBackDoesNotAskToQuit) {
  TienlenLobby lobby(*this);
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:AMA-1", RequestNoRoom);
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.Push(MakeEnterChannelReply(someRooms));
  finger.Tap(stage.Find("backButton"));
  lobby.ExpectNextMessage<Common::ExitChannelToS>();
  lobby.Push(Common::ExitChannelToC());
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby);
  finger.TapImmediately(stage.Find("backButton"));
  EXPECT_TRUE(PopupManager::Instance()->Showing().empty());
}

TEST_SCENE(AnotherModeOfTienLenDoesNotListTheOldChannels) {
  TienlenLobby lobby(*this);
  Step("change the mode", [&] { finger.Tap(stage.Find("changeMode")); });
  lobby.RunUntil([] { return !IsBusy(); });
  Step("choose two-player Tien len", [&] { finger.Tap(*stage.Find("tienlen1vs1").FindDescendant("play")); });
  EXPECT_FALSE(stage.Find("channelListUI").GetInTree<LobbyChannelItem>());
}

TEST_SCENE(EachModeOfTienLenShowsItsNumberOfPlayers) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenModeSelection();
  const auto playersIn = [&](const char* mode) {
    return stage.Find(mode).FindDescendant("players")->Get<Label>()->text;
  };
  const auto countText = [](int playerCount) { return Format(Translate("@Ui_PlayerCount"), playerCount); };
  lobby.RunUntil([&] { return playersIn("tienlen") != countText(0); });
  int playerCount = 0;  // all channels in the configuration belong to the four-player mode
  for (auto& channel : lobby.testChannels) playerCount += channel.userCount;
  EXPECT_EQ(playersIn("tienlen"), countText(playerCount));
  EXPECT_EQ(playersIn("tienlen1vs1"), countText(0));
  stage.RunFor(0.3s);  // for the preview, which shows the scene as the test leaves it
}

TEST_SCENE(AChannelThatRefusesThePlayerSaysWhy) {
  using Reply = Common::EnterChannelToC;
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  lobby.WaitForChannelList();
  auto expectRefusal = [&](int code, const std::string& channel, const std::string& text) {
    LobbySceneManager::Instance()->ReqEnterChannel(channel);
    EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterChannelToS>().channel_id(), channel)
        << "the client left the current channel first";
    lobby.RefuseChannel(code);
    EXPECT_FALSE(IsBusy());
    EXPECT_EQ(CloseAlert(finger), text);
  };
  const std::string defaultText = Translate("@Popup_ChannelRetFail");
  constexpr int unknownCode = 9;
  // The limits come from the configuration in lobby/testing.h.
  expectRefusal(Reply::RET_NO_MONEY, "tienlen:PRO-1", Format(Translate("@Popup_JoinChannelMinMoney"), "1,000K"));
  expectRefusal(Reply::RET_EXCEED_MONEY, "tienlen:AMA-1", Format(Translate("@Popup_JoinChannelMaxMoney"), "9,000M"));
  expectRefusal(Reply::RET_NO_MONEY, "tienlen:NEW-1", defaultText);  // this channel is missing in the configuration
  expectRefusal(unknownCode, "tienlen:AMA-1", defaultText);
  ExpectError("EnterChannelToC RetCode = RetChannelClosed");
  expectRefusal(Reply::RET_CHANNEL_CLOSED, "tienlen:AMA-1", defaultText);
  GameModeManager::Instance()->SetGameType(GameType::AIO);  // has no table scene, so the alert says that
  expectRefusal(Reply::RET_CHANNEL_CLOSED, "kimbo:AMA-1", Translate("@Lobby_NoTable"));
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);
}

TEST_SCENE(AReturningPlayerIsToldHowMuchGoldTheirChannelNeeds) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  lobby.WaitForChannelList();
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:AMA-1", RequestNoRoom);
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.Push(MakeEnterChannelReply(someRooms));
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:PRO-1");  // this channel refuses the player
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.RefuseChannel(Common::EnterChannelToC::RET_NO_MONEY);
  CloseAlert(finger);
  stage.LoadScene(SceneNameLobby);  // the player returns from a table
  stage.Step();
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.RefuseChannel(Common::EnterChannelToC::RET_NO_MONEY);
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@Popup_JoinChannelMinMoney"), "50,000"))
      << "the alert did not name the limit of the channel that the player was in";
}

TEST_SCENE(AReturningPlayerIsToldTheNeededGoldEvenAfterARestart) {
  LastChannelId.Set("tienlen:AMA-1");  // stored before the restart
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  lobby.WaitForChannelList();
  LobbySceneManager::Instance()->ReqEnterChannel("");  // returns to the last channel
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.RefuseChannel(Common::EnterChannelToC::RET_NO_MONEY);
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@Popup_JoinChannelMinMoney"), "50,000"));
}

struct QuickPlayTest {
  ScriptedLobbyServer lobby;
  SceneTest& test;
  explicit QuickPlayTest(SceneTest& test) : lobby(test, GameType::Tuvo), test(test) {
    Common::UserInfo player = lobby.TestPlayer();
    player.mutable_currency_info()->set_game_money(6'000'000);  // so the list begins with the highest stakes
    lobby.OpenChannelList(player);
  }
  std::string QuickPlayChannelFor(int64_t gold) {  // returns the id of the requested channel
    lobby.PushGold(gold);                          // does not sort the list again
    test.finger.Tap(test.stage.Find("quickPlay"));
    return lobby.ExpectNextMessage<Common::EnterChannelToS>().channel_id();
  }
};

TEST_SCENE(QuickPlayEntersTheFirstChannelThatThePlayersGoldAllows) {
  QuickPlayTest test(*this);
  EXPECT_EQ(test.QuickPlayChannelFor(60'000), "tuvo:AMA-1");
  test.lobby.Push(MakeEnterChannelReply());
  EXPECT_EQ(test.lobby.ExpectRoomRequest<Base::AutoJoinRoomReq>().room_type(), int(TuvoRoomType::CardPenatly))
      << "this is not the room type for quick play";
}

TEST_SCENE(QuickPlayWithTooLittleGoldSaysHowMuchIsNeeded) {
  QuickPlayTest test(*this);
  EXPECT_EQ(test.QuickPlayChannelFor(300), "tuvo:STREET-1") << "this is not the channel that needs the least gold";
  test.lobby.RefuseChannel(Common::EnterChannelToC::RET_NO_MONEY);
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@Popup_JoinChannelMinMoney"), "500"));
}

TEST_SCENE(TheBackKeyLeavesTheChannelThenAsksToQuit) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  PressBackKey(*this);
  lobby.ExpectNextMessage<Common::ExitChannelToS>();
  lobby.Push(Common::ExitChannelToC());
  lobby.ExpectNextMessage<Common::EnterAppReq>();  // not sent before, because the scene opened in a channel
  lobby.Reply(Common::EnterAppRes());
  stage.RunFor(0.3s);  // a second press too soon after the first one is ignored
  PressBackKey(*this);
  EXPECT_EQ(CloseAlert(finger), Translate("@Popup_ApplicationQuit"));
  stage.RunFor(popupTime);
  EXPECT_TRUE(stage.hasQuit);
}

// ---- rooms -----------------------------------------------------------------------------------------
TEST_SCENE(ThePlayerReturnsFromATableToTheRoomList) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);  // as after a game
  EXPECT_TRUE(stage.Find("channelRoot").IsActive());
  stage.RunFor(0.3s);  // for the preview, which shows the scene as the test leaves it
}

TEST_SCENE(TheFormForANewRoomOpensWithOneTap) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  Step("open the form", [&] { finger.Tap(stage.Find("createRoom")); });
  stage.RunFor(popupTime);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupCreateRoom>());
}

TEST_SCENE(ANewRoomOfXiToHasTheChosenSettings) {
  ScriptedLobbyServer lobby(*this, GameType::Xito);
  lobby.OpenLobbyInChannel();
  // Opens the list of the possible numbers of seats and chooses this row. Returns how many rows there are.
  auto chooseSeats = [&](size_t row) {
    finger.Tap(stage.Find("maxUser"));
    stage.RunFor(popupTime);
    auto& list = PopupUtil::FindPopup<PopupComboBox>()->object.GetInTree<RidioButtonController>()->buttonList;
    const size_t rowCount = list.size();
    finger.Tap(*list.at(row));
    stage.RunFor(popupTime);
    return rowCount;
  };
  Step("open the form", [&] { finger.Tap(stage.Find("createRoom")); });
  stage.RunFor(popupTime);
  EXPECT_EQ(chooseSeats(3), 4u) << "the choice was not 5, 4, 3 or 2 seats";
  auto& seats = stage.Find("maxUserText").Get<Label>()->text;
  EXPECT_EQ(seats, "2");
  Step("five cards", [&] { finger.Tap(*stage.Find("gameTypeButtons").Children()[1]); });
  EXPECT_EQ(seats, "5") << "two seats stayed selected, but that is too few for five cards";
  EXPECT_EQ(chooseSeats(1), 3u) << "the choice was not 5, 4 or 3 seats";
  TextInput& password = *stage.Find("input").Get<TextInput>();
  password.value = "1234";
  Step("create", [&] { finger.Tap(stage.Find("btnOK")); });
  const Common::JoinRoomInfo room = lobby.ExpectRoomRequest<Base::CreateRoomReq>();
  EXPECT_EQ(room.room_type(), fiveCardRoomWithDiscard);  // playing with a discard is the default
  EXPECT_EQ(room.betting_rule(), int(BettingRule::Auto));
  EXPECT_EQ(room.max_user(), 4);
  EXPECT_EQ(room.password(), "1234");
}

TEST_SCENE(ALockedRoomAsksForItsPassword) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel({{.number = 127, .type = pointRoom, .stake = 10'000, .players = 2, .isLocked = true}});
  auto enterPassword = [&](const char* password) {
    Step("join", [&] { finger.Tap(stage.Find("join")); });
    stage.RunFor(popupTime);
    auto* popup = PopupUtil::FindPopup<PopupJoinRoomPassword>();
    popup->object.GetInTree<TextInput>()->value = password;
    Step("OK", [&] { finger.Tap(*popup->object.FindDescendant("btnOK")); });
  };
  enterPassword("");
  auto* alert = PopupUtil::FindPopup<PopupMessage>();
  ASSERT_TRUE(alert) << "no alert appeared for the empty password";
  alert->Hide();
  stage.RunFor(popupTime);
  enterPassword(" 1234");  // the space is part of the password
  const auto request = lobby.ExpectNextMessage<Base::JoinRoomReq>();
  EXPECT_EQ(request.room_id(), "TIENLEN:AMA-1#127");
  EXPECT_EQ(ToPayload(request.payload()).Read<Common::JoinRoomInfo>()->password(), " 1234");
}

TEST_SCENE(EachRefusalToJoinHasItsOwnText) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  auto expectRefusal = [&](const JoinResult& refusal, const std::string& text) {
    LobbySceneManager::Instance()->ReqJoinRoom("TIENLEN:AMA-1#126", /*password=*/"");
    EXPECT_EQ(lobby.ExpectNextMessage<Base::JoinRoomReq>().payload_size(), 0) << "the request contained a password";
    lobby.Reply(WithPayload<Base::JoinRoomRes>(refusal));
    EXPECT_FALSE(IsBusy()) << "the busy overlay stayed after the refusal";
    EXPECT_EQ(CloseAlert(finger), text);
  };
  expectRefusal(MakeRefusal<JoinResult>(JoinResult::RET_INVALID_ROOM), Translate("@Lobby_RoomJoinFail"));
  const int64_t ownGold = MyInfo::Instance().GameMoney();
  // A player who has exactly the minimum is told that it is too little.
  expectRefusal(MakeRefusal<JoinResult>(JoinResult::RET_LIMIT_MONEY, /*minGold=*/ownGold),
                Format(Translate("@Lobby_JoinRoomNotEnoughMoney"), "1,284K"));
  expectRefusal(MakeRefusal<JoinResult>(JoinResult::RET_LIMIT_MONEY, /*minGold=*/0, /*maxGold=*/1'000'000),
                Format(Translate("@Lobby_JoinRoomOverMaximumMoney"), "1,000K"));
  expectRefusal(MakeRefusal<JoinResult>(JoinResult::RET_PASSWORD_WRONG),
                Translate("@PopupJoinRoomPassword_FailPassword"));
  expectRefusal(MakeRefusal<JoinResult>(JoinResult::RET_ROOM_FULL), Translate("@Lobby_RoomJoinRoomIsFull"));
  constexpr int unknownCode = 9;
  ExpectError("JoinRoomRes RetCode = 9");
  expectRefusal(MakeRefusal<JoinResult>(unknownCode), Translate("@Lobby_CommonErrorMessage"));
}

void RequestNewRoom() {
  constexpr int stake = 5000, bettingRule = 0, seats = 4;
  LobbySceneManager::Instance()->ReqCreateRoom(stake, winnerRoom, bettingRule, seats, /*password=*/"1234");
}

TEST_SCENE(ARefusalToCreateARoomShowsAnAlert) {
  using Result = Common::CreateRoomResult;
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  auto expectRefusal = [&](const Base::CreateRoomRes& reply, const std::string& text) {
    RequestNewRoom();
    EXPECT_EQ(lobby.ExpectRoomRequest<Base::CreateRoomReq>().password(), "1234");
    lobby.Reply(reply);
    EXPECT_FALSE(IsBusy()) << "the busy overlay stayed after the refusal";
    EXPECT_EQ(CloseAlert(finger), text);
  };
  ExpectError("CreateRoomRes RetCode = RetNotEnoughGold");
  expectRefusal(WithPayload<Base::CreateRoomRes>(MakeRefusal<Result>(Result::RET_NOT_ENOUGH_GOLD)),
                Translate("@Lobby_CommonErrorMessage"));
  const Base::CreateRoomRes replyWithoutResult;
  expectRefusal(replyWithoutResult, Translate("@Lobby_CreateRoomFail"));
}

TEST_SCENE(ThePlayerLeavesARoomThatThisAppCannotShow) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  GameModeManager::Instance()->SetGameType(GameType::AIO);  // has no table scene
  RequestNewRoom();
  lobby.ExpectNextMessage<Base::CreateRoomReq>();
  Common::CreateRoomResult created;
  created.set_ret_code(Common::CreateRoomResult::RET_OK);
  lobby.Reply(WithPayload<Base::CreateRoomRes>(created));
  EXPECT_FALSE(IsBusy()) << "the busy overlay stayed";
  EXPECT_EQ(CloseAlert(finger), Translate("@Lobby_NoTable"));
  lobby.ExpectNextMessage<Common::ExitRoomToS>();
  EXPECT_EQ(stage.SceneName(), SceneNameLobby);
}

TEST_SCENE(APlayerWhoseRoomIsGoneStaysInTheChannel) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  for (const char* room : {"TIENLEN:AMA-1#126", "TIENLEN:AMA-1#128"}) {  // after a failure, another room can be tried
    LobbySceneManager::Instance()->ReqJoinRoom(room, /*password=*/"");
    EXPECT_EQ(lobby.ExpectNextMessage<Base::JoinRoomReq>().room_id(), room);
    Util::GetUser()->FlushQueue();  // the request gets no reply
    ReconnectManager::roomRequestFailed(Translate("@Lobby_ROOM_DOES_NOT_EXIST"));
    EXPECT_EQ(CloseAlert(finger), Translate("@Lobby_ROOM_DOES_NOT_EXIST"));
    stage.RunFor(popupTime);
  }
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);
}

// ---- lost connections ------------------------------------------------------------------------------
// Starts a login on the existing connection, as after the app was in the background for a moment.
void StartLogin(ScriptedLobbyServer& lobby) {
  // The login request names a channel of this list, which is still loading.
  lobby.RunUntil([] { return !QuenvarConfigData::Instance().channelList.empty(); });
  ReconnectManager::Instance()->StartRestoreConnect();
  lobby.ExpectNextMessage<Base::LoginReq>();
}
void ReplyLogin(ScriptedLobbyServer& lobby, Common::LoginResult::eRetCode code) {
  Common::LoginResult result;
  result.set_ret_code(code);
  lobby.Reply(WithPayload<Base::LoginRes>(result));
}

TEST_SCENE(AfterAReconnectThePlayerIsInTheSameChannel) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel(someRooms);
  StartLogin(lobby);
  ReplyLogin(lobby, Common::LoginResult::RET_RELOGIN_LOBBY);
  lobby.LetReturnToChannel(someRooms);
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);
}

TEST_SCENE(AReconnectCallsOnlyTheLastReservedAction) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel(someRooms);
  std::string calledActions;
  for (const char* name : {"first", "second"}) {
    LobbySceneManager::Instance()->SetReserveReconnectAction([&calledActions, name] { calledActions += name; });
  }
  StartLogin(lobby);
  LobbySceneManager::Instance()->RefreshBalances();  // must not send a request now, nor replace the action
  ReplyLogin(lobby, Common::LoginResult::RET_RELOGIN_LOBBY);
  lobby.LetReturnToChannel(someRooms);
  EXPECT_EQ(calledActions, "second");
}

TEST_SCENE(APlayerWhoseChannelIsFullReturnsToTheLobby) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel(someRooms);
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::OK);
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.ReplyUserInfo();
  lobby.RefuseChannel(Common::EnterChannelToC::RET_CHANNEL_FULL);
  EXPECT_EQ(CloseAlert(finger), Translate("@Popup_ChannelFull"));
  lobby.ExpectNextMessage<Common::ExitChannelToS>();
  lobby.Push(Common::ExitChannelToC());
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby);
  lobby.ExpectNextMessage<Common::EnterAppReq>();
  lobby.Reply(lobby.AlreadyEnteredReply());
  EXPECT_EQ(CloseAlert(finger), "") << "an error appeared, although the player is in the lobby already";
}

TEST_SCENE(AFailedReconnectOpensTheLoginScene) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel(someRooms);
  stage.buildScene = [](const std::string&, Object&) {};  // the login scene stays empty
  bool wasActionCalled = false;
  LobbySceneManager::Instance()->SetReserveReconnectAction([&] { wasActionCalled = true; });
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::Fail_Auth);
  stage.Step();
  EXPECT_EQ(stage.SceneName(), SceneNameLogin);
  EXPECT_FALSE(wasActionCalled) << "the reserved action ran after a failed reconnect";
}

// All pending requests are lost, and the player returns to the channel.
void LoseConnectionAndReconnect(ScriptedLobbyServer& lobby) {
  Util::GetUser()->FlushQueue();
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::ReconnectLobby);
  lobby.LetReturnToChannel(someRooms);
}

TEST_SCENE(APendingRoomRequestIsRepeatedAfterAReconnect) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel(someRooms);
  const std::string room = "TIENLEN:AMA-1#126";
  LobbySceneManager::Instance()->ReqJoinRoom(room, /*password=*/"");
  EXPECT_EQ(lobby.ExpectNextMessage<Base::JoinRoomReq>().room_id(), room);
  for (int lossCount : {1, 2}) {
    LoseConnectionAndReconnect(lobby);
    EXPECT_EQ(lobby.ExpectNextMessage<Base::JoinRoomReq>().room_id(), room) << lossCount;
  }
}

TEST_SCENE(ARefusedRoomRequestIsNotRepeatedAfterAReconnect) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel(someRooms);
  LobbySceneManager::Instance()->ReqJoinRoom("TIENLEN:AMA-1#126", /*password=*/"");
  lobby.ExpectNextMessage<Base::JoinRoomReq>();
  lobby.Reply(WithPayload<Base::JoinRoomRes>(MakeRefusal<JoinResult>(JoinResult::RET_ROOM_FULL)));
  CloseAlert(finger);
  LoseConnectionAndReconnect(lobby);
  LobbySceneManager::Instance()->ReqJoinRoom("TIENLEN:AMA-1#128", /*password=*/"");
  EXPECT_EQ(lobby.ExpectNextMessage<Base::JoinRoomReq>().room_id(), "TIENLEN:AMA-1#128")
      << "the refused request was repeated";
}

TEST_SCENE(AReconnectWhileEnteringAChannelRequestsOneRoom) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel(someRooms);
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:PRO-1");
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::OK);
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.ExpectNextMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  lobby.Push(MakeEnterChannelReply(someRooms));
  lobby.ExpectNextMessage<Base::AutoJoinRoomReq>();
  lobby.Push(MakeEnterChannelReply(someRooms));  // the connection was not lost, so both requests get a reply
  lobby.Reply(lobby.NoRoomFoundReply());
  stage.RunFor(0.1s);  // a second room would be requested in this time
  LobbySceneManager::Instance()->ReqExitChannel();
  lobby.ExpectNextMessage<Common::ExitChannelToS>();  // the next message, so no second room was requested
}

// Cancels the wait for a reply, after which the client loads the lobby again. `result` says where the server has the
// player.
void CancelWaitAndReloadLobby(SceneTest& test, ScriptedLobbyServer& lobby, ConnectResult result) {
  lobby.CancelWaitAndReconnect(result);
  ReconnectManager::lobbyEntryNeeded();  // must have no effect, because the new scene enters the lobby itself
  if (result == ConnectResult::ReconnectRoom) lobby.ExpectNextMessage<Common::ExitRoomToS>();
  lobby.ExpectNextMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  test.stage.Step();
}

TEST_SCENE(CancellingTheWaitForARoomKeepsThePlayerInTheChannel) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel(someRooms);
  LobbySceneManager::Instance()->ReqJoinRoom("TIENLEN:AMA-1#126", /*password=*/"");
  lobby.ExpectNextMessage<Base::JoinRoomReq>();
  CancelWaitAndReloadLobby(*this, lobby, ConnectResult::ReconnectRoom);
  lobby.LetReturnToChannel(someRooms);
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);
  EXPECT_FALSE(IsBusy());
}

TEST_SCENE(CancellingAChangeOfChannelLeadsToTheLobby) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel(someRooms);
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:PRO-1");
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  CancelWaitAndReloadLobby(*this, lobby, ConnectResult::ReconnectLobby);
  lobby.ExpectNextMessage<Common::EnterLobbyReq>();  // this takes the player out of the channel
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby);
  EXPECT_FALSE(IsBusy());
}

TEST_SCENE(AChannelReplyDuringTheLoginIsIgnored) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel(someRooms);
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:PRO-1");
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  StartLogin(lobby);
  lobby.Push(MakeEnterChannelReply(someRooms));
  ReplyLogin(lobby, Common::LoginResult::RET_DUPLICATED);
  CloseAlert(finger);  // the busy overlay must not cover this alert, although the player still waits
  lobby.ExpectNextMessage<Base::LoginReq>();
  // The server has the player in no lobby. A channel can be entered nevertheless.
  ReplyLogin(lobby, Common::LoginResult::RET_RELOGIN_SPACE);
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterChannelToS>().channel_id(), "tienlen:PRO-1");
  lobby.ReplyUserInfo();
  lobby.Push(MakeEnterChannelReply(someRooms));
  lobby.ExpectNextMessage<Base::AutoJoinRoomReq>();
}

TEST_SCENE(ALostPlayerRecordIsRequestedAgain) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  MyInfo::Instance().SetUserInfo(lobby.TestPlayer());  // the client still has an old record
  LobbySceneManager::SetState(eLobbyState::InChannel, /*whereCall=*/"test");
  stage.LoadScene(SceneNameLobby);
  stage.Step();
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.ExpectNextMessage<Common::UserInfoRequest>();
  Util::GetUser()->FlushQueue();  // the connection is lost before the record arrives
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::ReconnectLobby);
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.ExpectNextMessage<Common::UserInfoRequest>();
}

TEST_SCENE(SigningInElsewhereEndsThisSession) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel(someRooms);
  auto reconnect = ReconnectManager::Instance();
  EXPECT_TRUE(reconnect->IsEnabled());
  stage.buildScene = [](const std::string&, Object&) {};  // the login scene stays empty
  lobby.Push(Base::ForceLogoutNoti());
  stage.Step();
  EXPECT_EQ(stage.SceneName(), SceneNameLogin);
  EXPECT_FALSE(reconnect->IsEnabled()) << "this device would sign in again and sign the other one out";
}

// ---- the player's own data -------------------------------------------------------------------------
TEST_SCENE(TheLobbyShowsWhyThePlayerLeftTheTable) {
  ScriptedLobbyServer lobby(*this);
  LobbySceneManager::AddReserveMessagePopup("Bạn vắng mặt hơi lâu.");
  lobby.OpenLobbyInChannel(someRooms);
  EXPECT_EQ(CloseAlert(finger), "Bạn vắng mặt hơi lâu.");
}

TEST_SCENE(AnAfkPlayerSeesOnlyTheAfkAlert) {
  ScriptedLobbyServer lobby(*this);
  LobbySceneManager::AddReserveMessagePopup(Translate("@PopupMessage_afk_30s"));
  LobbySceneManager::SetState(eLobbyState::InChannel, /*whereCall=*/"test");
  stage.LoadScene(SceneNameLobby);
  stage.Step();
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.RefuseChannel(Common::EnterChannelToC::RET_NO_MONEY);
  lobby.ExpectNextMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  lobby.ExpectNextMessage<Common::ExitChannelToS>();
  lobby.Push(Common::ExitChannelToC());
  lobby.ExpectNextMessage<Common::EnterAppReq>();
  lobby.Reply(Common::EnterAppRes());
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupMessage_afk_30s"));
  EXPECT_EQ(CloseAlert(finger), "") << "a second alert said that the channel refused the player";
}

TEST_SCENE(ANewBalanceIsShown) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  auto& gold = stage.Find("goldText").Get<Label>()->text;
  lobby.Push(Common::UserCurrencyInfoReply());
  EXPECT_EQ(gold, "1,284K") << "an empty message changed the balance";
  lobby.PushGold(842'500);
  EXPECT_EQ(gold, "842,500");
}

TEST_SCENE(AMissedHandIsReportedIfItChangedTheGold) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  Common::DisconnectInfoReply missedHand;
  lobby.Push(missedHand);
  EXPECT_EQ(CloseAlert(finger), "") << "an alert appeared, although no gold was won or lost";
  missedHand.set_change_money(-5000);
  lobby.Push(missedHand);
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@Popup_DisconnectMessageLose"), "5,000"));
}

TEST_SCENE(AVipLevelThatFellToZeroHasNoIcon) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  EXPECT_TRUE(stage.Find("vipIcon").IsActive());
  lobby.Push(Common::DownGradeVipReply());  // the new level is 0
  EXPECT_EQ(CloseAlert(finger), Translate("@Vip_NotifiVIp0"));
  lobby.ExpectNextMessage<Common::VipTypeInfoRequest>();
  lobby.Reply(Common::VipTypeInfoReply());
  EXPECT_FALSE(stage.Find("vipIcon").IsActive());
}

TEST_SCENE(AnEmptyMessageChangesNoSettings) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  Common::SettingInfoReply storedSettings;
  storedSettings.mutable_setting_info()->set_is_game_invite(true);
  lobby.Push(storedSettings);
  lobby.Push(Common::SettingInfoReply());
  EXPECT_TRUE(MyInfo::Instance().settingInfo.is_game_invite());
}

TEST_SCENE(ChangedSettingsApplyEvenIfTheServerRefusesThem) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  const auto& settings = MyInfo::Instance().settingInfo;
  Common::SettingInfoReply oldSettings;
  oldSettings.mutable_setting_info()->set_is_game_invite(true);
  lobby.Push(oldSettings);
  Common::SettingInfo newSettings;
  newSettings.set_is_friend_request(true);
  LobbySceneManager::Instance()->ReqSettingUpdate(newSettings);
  EXPECT_TRUE(settings.is_friend_request()) << "the client waited for the reply";
  EXPECT_TRUE(lobby.ExpectNextMessage<Common::SettingUpdateToS>().setting_info().is_friend_request());
  Common::SettingUpdateToC refused;
  refused.set_ret_code(1);
  lobby.Push(refused);
  EXPECT_TRUE(settings.is_friend_request()) << "the refusal restored the old settings";
  EXPECT_FALSE(settings.is_game_invite()) << "the refusal restored the old settings";
  EXPECT_EQ(stage.SceneRoot().FindDescendant("inviteButton")->Get<Sprite>()->picture, "Btn_Invite_Off");
}

TEST_SCENE(AChangedCommentAppliesImmediately) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(someRooms);
  LobbySceneManager::Instance()->ReqCommentUpdate("Chào bạn!");
  EXPECT_EQ(MyInfo::Instance().Comment(), "Chào bạn!");
  EXPECT_EQ(lobby.ExpectNextMessage<Common::CommentUpdateToS>().comment(), "Chào bạn!");
}

}  // namespace
}  // namespace plazio
