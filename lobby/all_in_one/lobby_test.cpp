// The replies of the server to the lobby of the all-in-one app, and the texts that the player then sees.
#include "lobby/all_in_one/testing.h"
#include "lobby/gold_ranking.h"
#include "lobby/popup_invite_game.h"

namespace plazio {
namespace {

using CreateResult = Common::CreateRoomResult;
using JoinResult = Common::JoinRoomResult;

template <class Result> Result MakeRefusal(int code, int64_t minGold = 0, int64_t maxGold = 0) {
  Result result;
  result.set_ret_code(typename Result::eRetCode(code));
  result.set_min_money(minGold);
  result.set_max_money(maxGold);
  return result;
}

struct ChannelTestServer : ScriptedAllInOneServer {
  using ScriptedAllInOneServer::ScriptedAllInOneServer;
  void EnterChannel(const char* channel, ChannelType type) {
    LobbySceneManager::Instance()->ReqEnterChannel(channel);
    EXPECT_EQ(ExpectMessage<Common::EnterChannelToS>().channel_id(), channel);
    ReplyEnterChannel(type);
    EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);
  }
  // Waits for the request to leave, then replies that the player left `channel`.
  void ConfirmLeave(const char* channel) {
    ExpectMessage<Common::ExitChannelToS>();
    Common::ExitChannelToC reply;
    reply.set_channel_id(channel);
    Push(reply);
    EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby);
  }
};

TEST_SCENE(ThePlayerIsToldWhyNoRoomCouldBeJoined) {
  ChannelTestServer lobby(*this, GameType::Tienlen);
  Base::AutoJoinRoomRes noRoomFound;
  noRoomFound.set_resulttype(Base::NOT_FOUND);
  const struct {
    Base::AutoJoinRoomRes reply;
    std::string text;
  } refusals[] = {
      {WithPayload<Base::AutoJoinRoomRes>(MakeRefusal<JoinResult>(JoinResult::RET_INVALID_ROOM)),
       Translate("@Lobby_RoomJoinFail")},
      {WithPayload<Base::AutoJoinRoomRes>(MakeRefusal<JoinResult>(JoinResult::RET_LIMIT_MONEY, 1'284'000)),
       Format(Translate("@Lobby_JoinRoomNotEnoughMoney"), "1,284K")},
      {WithPayload<Base::AutoJoinRoomRes>(MakeRefusal<JoinResult>(JoinResult::RET_ROOM_FULL)),
       Translate("@Lobby_RoomJoinRoomIsFull")},
      {WithPayload<Base::AutoJoinRoomRes>(MakeRefusal<JoinResult>(JoinResult::RET_SAME_IP)),
       Translate("@Lobby_RoomJoinSameIP")},
      {WithPayload<Base::AutoJoinRoomRes>(MakeRefusal<CreateResult>(CreateResult::RET_NOT_ENOUGH_GOLD, 5000)),
       Format(Translate("@PopupCreateRoom_RetNotEnoughGold"), "5,000")},
      {WithPayload<Base::AutoJoinRoomRes>(MakeRefusal<CreateResult>(CreateResult::RET_FAIL)),
       Translate("@Lobby_CreateRoomFail")},
      {{}, Translate("@Lobby_CreateRoomFail")},  // a reply without any result
      {noRoomFound, Translate("@Popup_NoEmptyRoom")}};
  for (const auto& [reply, text] : refusals) {
    SCOPED_TRACE(text);
    lobby.EnterChannel("TIENLEN:2", ChannelType::Amateur);
    const auto request = lobby.ExpectMessage<Base::AutoJoinRoomReq>();
    const auto room = ToPayload(request.payload()).Read<Common::JoinRoomInfo>();
    EXPECT_TRUE(request.create());
    EXPECT_EQ(std::tuple(request.game_id(), room->seed_money(), room->room_type(), room->max_user(), room->game_type()),
              std::tuple("TienLen", 10'000, tienlenWinnerTakesAll, 4, Common::TIENLEN));
    lobby.Reply(reply);
    lobby.ConfirmLeave("TIENLEN:2");
    EXPECT_EQ(ReadAndCloseMessage(finger), text);
    stage.Advance(0.3s);
  }
  lobby.EnterChannel("TIENLEN:2", ChannelType::Amateur);
  lobby.ExpectMessage<Base::AutoJoinRoomReq>();
  lobby.Reply(noRoomFound);
  // The server names the lobby if the player had left the channel before, but the reply was lost.
  lobby.ConfirmLeave("TIENLEN:LOBBY");
}

TEST_SCENE(LeavingAChannelLeadsBackToTheLobby) {
  ChannelTestServer lobby(*this, GameType::Tienlen);
  // Load the scene again, as the client does after a cancelled wait.
  LobbySceneManager::SetState(eLobbyState::InLobby, "test");
  stage.LoadScene(SceneNameAIOLobby);
  stage.Step();
  lobby.ExpectMessage<Common::EnterLobbyReq>();
  lobby.ReplyEnterLobby(GameType::Tienlen);
  Base::AutoJoinRoomRes noRoomFound;
  noRoomFound.set_resulttype(Base::NOT_FOUND);
  for (int visit = 1; visit <= 2; ++visit) {  // the client sends no other request between the two visits
    lobby.EnterChannel("TIENLEN:2", ChannelType::Amateur);
    lobby.ExpectMessage<Base::AutoJoinRoomReq>();
    lobby.Reply(noRoomFound);
    lobby.ConfirmLeave("TIENLEN:2");
    ReadAndCloseMessage(finger);
    stage.Advance(0.3s);
  }
}

TEST_SCENE(TheNewsPanelShowsTheTimeUntilTheNextFreeGold) {
  ChannelTestServer lobby(*this, GameType::Tienlen);
  Common::FreeGoldInfoReply freeGold;
  freeGold.set_remain_count(2);
  constexpr int64_t halfAnHour = 30 * 60'000;  // milliseconds
  freeGold.set_next_time(halfAnHour);
  lobby.Push(freeGold);
  Step("open the news panel", [&] { finger.Tap(stage.Find("home")); });
  EXPECT_TRUE(stage.Find("remainTimeText").IsActive());
}

TEST_SCENE(TheFirstLaunchBeginsWithTheLoadingPage) {
  ChannelTestServer lobby(*this, GameType::AIO);
  lobby.bundles->SetCurrentLocalVersion(GameType::AIO, AllinOneAssetBundleManager::defaultAssetBundleVersion);
  LobbySceneManager::SetState(eLobbyState::Space, "test");
  stage.LoadScene(SceneNameAIOLobby);
  stage.Step();
  lobby.ExpectMessage<Common::EnterAppReq>();
  EXPECT_TRUE(stage.Find("loadingPage").IsActive());
}

TEST_SCENE(APlayerCanTryAgainWhenALobbyIsFull) {
  ChannelTestServer lobby(*this, GameType::Xito);
  auto refuse = [&](Common::GameType game) {
    EXPECT_EQ(lobby.ExpectMessage<Common::EnterLobbyReq>().game_type(), game);
    Common::EnterLobbyRes full;
    full.set_result(Common::EnterLobbyRes::LOBBY_IS_FULL);
    ExpectError("EnterLobbyRes result = LobbyIsFull");
    lobby.Reply(full);
    stage.Advance(0.3s);
    // The busy overlay takes the alert's taps until the list of channels has loaded.
    lobby.RunUntil([] { return !IsBusy(); });
    EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@Lobby_Full"));
    stage.Advance(0.3s);
  };
  LobbySceneManager::Instance()->ReqEnterLobby(GameType::Tuvo);
  refuse(Common::TUVO);
  EXPECT_TRUE(stage.Find("channelListUI").IsActive()) << "the previous lobby disappeared after the refusal";

  Step("go back to the games", [&] { finger.Tap(stage.Find("backButton")); });
  lobby.ExpectMessage<Common::EnterAppReq>();
  lobby.Reply(lobby.AlreadyEnteredReply());
  lobby.ExpectMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  refuse(Common::NO_GAME);  // the lobby in which the player chooses a game
  refuse(Common::NO_GAME);  // closing the alert requested it again
  lobby.ExpectMessage<Common::EnterLobbyReq>();
  lobby.ReplyEnterLobby(GameType::AIO);
  EXPECT_TRUE(stage.Find("gameModeSelectUI").IsActive());

  // The player changes from one lobby of Tien len to the other. Then both refuse the player.
  LobbySceneManager::Instance()->ReqEnterLobby(GameType::Tienlen);
  lobby.ExpectMessage<Common::EnterLobbyReq>();
  lobby.ReplyEnterLobby(GameType::Tienlen);
  LobbySceneManager::Instance()->ReqChangeTienlenGameType();
  lobby.ExpectMessage<Common::ExitLobbyReq>();
  lobby.Reply(Common::ExitLobbyRes());
  refuse(Common::TIENLEN_1_1);
  refuse(Common::TIENLEN);
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterLobbyReq>().game_type(), Common::NO_GAME)
      << "the client requested a lobby that had refused the player";
}

TEST_SCENE(AFailedInvitationDoesNotAffectTheNextRoom) {
  ChannelTestServer lobby(*this, GameType::Tuvo);
  Common::PlayerInviteToC invitation;
  invitation.set_room_id("TUVO:FRIEND#4");
  invitation.set_password("7788");
  invitation.set_channel_id("TUVO:FRIEND");
  lobby.Push(invitation);
  stage.Advance(0.3s);
  PopupUtil::FindPopup<PopupInviteGame>()->OnBtnOK();
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), "TUVO:FRIEND");
  lobby.ReplyEnterChannel(ChannelType::Friend);
  const auto request = lobby.ExpectMessage<Base::JoinRoomReq>();
  EXPECT_EQ(request.room_id(), "TUVO:FRIEND#4");
  EXPECT_EQ(ToPayload(request.payload()).Read<Common::JoinRoomInfo>()->password(), "7788");
  lobby.Reply(WithPayload<Base::JoinRoomRes>(MakeRefusal<JoinResult>(JoinResult::RET_PASSWORD_WRONG)));
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupJoinRoomPassword_FailPassword"));
  lobby.ConfirmLeave("TUVO:FRIEND");
  stage.Advance(0.3s);

  lobby.EnterChannel("TUVO:FRIEND", ChannelType::Friend);
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@Lobby_CreateRoomFail"))
      << "the client requested a room again after the failed invitation";
  lobby.ConfirmLeave("TUVO:FRIEND");
}

TEST_SCENE(AFailedInvitationToAnotherGameLeadsBack) {
  Show("<ReconnectManager/>");
  ChannelTestServer lobby(*this, GameType::Tuvo);
  const auto acceptInvitation = [&] {
    Common::PlayerInviteToC invitation;
    invitation.set_room_id("XITO:FRIEND#4");
    invitation.set_channel_id("XITO:FRIEND");
    LobbySceneManager::Instance()->AcceptInvitation(invitation);
    lobby.ExpectMessage<Common::EnterChannelToS>();
    lobby.ReplyEnterChannel(ChannelType::Friend);
    EXPECT_EQ(GameModeManager::GetCurrentGameMode(), GameType::Xito);
    lobby.ExpectMessage<Base::JoinRoomReq>();
  };
  acceptInvitation();
  lobby.Reply(WithPayload<Base::JoinRoomRes>(MakeRefusal<JoinResult>(JoinResult::RET_ROOM_FULL)));
  ReadAndCloseMessage(finger);
  lobby.ConfirmLeave("XITO:FRIEND");
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterLobbyReq>().game_type(), Common::TUVO);
  lobby.ReplyEnterLobby(GameType::Tuvo);

  // The player accepts again and cancels waiting for the room. The client then closes the connection.
  acceptInvitation();
  ReconnectManager::Instance()->SetEnable(false);  // the test restores the connection itself
  ExpectError("CLOSE_SOCKET: GIVEN_UP");
  CancelBusyOverlay(*this);
  lobby.LogIn();
  ReconnectManager::Instance()->onConnectResult(ConnectResult::ReconnectLobby);
  EXPECT_EQ(GameModeManager::GetCurrentGameMode(), GameType::Tuvo);
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby) << "the player is still in the other game's channel";
}

TEST_SCENE(APlayerWithLittleGoldIsSentToTheShop) {
  ChannelTestServer lobby(*this, GameType::Xito);
  MyInfo& me = MyInfo::Instance();
  auto setGold = [&](int64_t gold, int64_t goldInSafe) {
    Common::UserCurrencyInfoReply balances;
    balances.mutable_user_currency_info()->set_game_money(gold);
    balances.mutable_user_currency_info()->set_safe_money(goldInSafe);
    lobby.Push(balances);
    stage.Advance(0.3s);
  };
  stage.Advance(0.6s);  // the client checks the gold half a second after each change
  setGold(4000, 1000);
  stage.Advance(0.3s);
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "the shop was offered to a player with 5,000 gold";
  setGold(4000, 999);
  me.freeGoldCount = 1;  // the server sends this shortly after the balances
  stage.Advance(0.3s);
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "the shop was offered although the player can claim free gold";
  me.freeGoldCount = 0;
  setGold(4000, 999);
  stage.Advance(0.3s);
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "the shop was offered although the gold did not change";
  setGold(4000, 998);
  stage.Advance(0.6s);
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupGetFreeGold_GotoShop"));
  stage.Advance(0.3s);
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@Shop_Update_Mess")) << "the shop-unavailable alert did not follow";
}

TEST_SCENE(TheOutOfGoldAlertComesBeforeTheShopOffer) {
  ChannelTestServer lobby(*this, GameType::Xito);
  PopupUtil::ShowAlert(Translate("@PopupMessage_OutOfGold"));
  Common::UserCurrencyInfoReply balances;
  balances.mutable_user_currency_info()->set_game_money(0);
  lobby.Push(balances);
  stage.Advance(2s);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 1u);
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupMessage_OutOfGold"));
  stage.Advance(1s);
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupGetFreeGold_GotoShop"));
}

TEST_SCENE(AnAlertSaysWhyThereIsNoFreeGold) {
  ChannelTestServer lobby(*this, GameType::Xito);
  auto claimError = [&](int code) {
    LobbySceneManager::Instance()->ReqFreeGold();
    lobby.ExpectMessage<Common::FreeGoldToS>();
    Common::FreeGoldToC refusal;
    refusal.set_ret_code(code);
    lobby.Push(refusal);
    stage.Advance(0.3s);
    return ReadAndCloseMessage(finger);
  };
  constexpr int tooEarly = 2, hasOpenDiceBet = 6, unknownCode = 7;
  EXPECT_EQ(claimError(tooEarly), Translate("@Popup_WaitFreeGold"));
  EXPECT_EQ(claimError(hasOpenDiceBet), Translate("@Popup_TaiXiuFreeGold"));
  ExpectError("FreeGoldToC RetCode = 7");
  EXPECT_EQ(claimError(unknownCode), Translate("@Popup_ErrorFreeGold"));
}

TEST_SCENE(AnAlertSaysWhyNoGiftWasSent) {
  ChannelTestServer lobby(*this, GameType::Xito);
  Step("open the news panel, which has the ranking", [&] { finger.Tap(stage.Find("home")); });
  auto giftError = [&](int code) {
    LobbyGoldRankingUI::Instance()->ReqSendGoldGift({});
    lobby.ExpectMessage<Common::SendGoldGiftRequest>();
    Common::SendGoldGiftReply refusal;
    refusal.set_gift_type(1);
    refusal.set_ret_code(Common::SendGoldGiftReply::eRetCode(code));
    lobby.Push(refusal);
    stage.Advance(0.3s);
    return ReadAndCloseMessage(finger);
  };
  EXPECT_EQ(giftError(Common::SendGoldGiftReply::RET_MAX_COUNT), Translate("@PopupSendGold_AlreadyGift"));
  ExpectError("SendGoldGiftReply RetCode = RetFail");
  EXPECT_EQ(giftError(Common::SendGoldGiftReply::RET_FAIL), Translate("@PopupSendGold_Error"));
}

TEST_SCENE(OnlyGuestsAreAskedToLinkAnAccount) {
  MyInfo::Instance().isGuestLogin = true;
  ChannelTestServer lobby(*this, GameType::Kimbo);
  EXPECT_TRUE(stage.Find("linkGuest").IsActive());
  MyInfo::Instance().isGuestLogin = false;
  MyInfo::Instance().changed();
  EXPECT_FALSE(stage.Find("linkGuest").IsActive()) << "a player with an account was asked to link one";
}

TEST_SCENE(TheNewsPanelShowsGiftsAndEarlierChat) {
  ChannelTestServer lobby(*this, GameType::Kimbo);
  EXPECT_EQ(stage.Find("shopBonusGold").Get<Label>()->text, "+50%");  // on the shop button
  Common::ChannelChatMessageToC chat;
  chat.set_nickname("Lan");
  chat.set_message("Chào cả nhà!");
  lobby.Push(chat);
  MyInfo::Instance().newGiftBoxCount = 3;
  MyInfo::Instance().changed();
  EXPECT_EQ(stage.Find("giftsBadge").GetInTree<Label>()->text, "3");
  Step("open the panel", [&] { finger.Tap(stage.Find("home")); });
  EXPECT_TRUE(stage.Find("lobbyRoot").IsActive());
  Step("close the panel", [&] { finger.Tap(stage.Find("backButton")); });
  EXPECT_FALSE(stage.Find("lobbyRoot").IsActive());
  stage.Advance(0.5s);
  Step("open it again", [&] { finger.Tap(stage.Find("home")); });
  stage.Advance(0.3s);
  SaveScreenshot("aio-home");
  EXPECT_NE(stage.Find("chatMessage").Get<Label>()->text.find("Chào cả nhà!"), std::string::npos)
      << "a message from before the panel opened is missing";
}

}  // namespace
}  // namespace plazio
