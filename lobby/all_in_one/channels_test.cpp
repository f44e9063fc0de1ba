#include "core/popup_util.h"
#include "lobby/all_in_one/channel_carousel.h"
#include "lobby/all_in_one/friend_room.h"
#include "lobby/all_in_one/select_game_type.h"
#include "lobby/all_in_one/testing.h"
#include "lobby/mode_select.h"
#include "lobby/popup_invite_game.h"
#include "widgets/combo_box.h"

namespace plazio {
namespace {

struct CarouselLobby : ScriptedAllInOneServer {
  CarouselLobby(SceneTest& test, GameType game, const Common::UserInfo& player = TestPlayer())
      : ScriptedAllInOneServer(test, game, player),
        test(test),
        list(test.stage.Find("channelListUI").Get<AIOLobbyChannelListUI>()) {
    RunUntil([&] { return !Cards().empty(); });
    test.stage.Advance(1.5s);
  }
  std::vector<AIOLobbyChannelItem*> Cards() {
    std::vector<AIOLobbyChannelItem*> cards;
    list->object.ForEachInTree<AIOLobbyChannelItem>([&](auto& card) { cards.push_back(&card); });
    return cards;
  }
  std::string ShownStakes() {  // the stakes in the order shown, with a "+" if the player may enter the channel
    std::string all;
    for (auto* card : Cards()) {
      const bool isForFriends = card->object.FindDescendant("friendsContent")->IsActive();
      all += isForFriends ? "friends" : card->object.FindDescendant("seedMoney")->Get<Label>()->text;
      all += card->object.FindDescendant("playNow")->IsActive() ? "+ " : " ";
    }
    return all;
  }
  int FirstVisibleCardIndex() {
    return list->object.GetInTree<BaseDynamicScrollView>()->FirstVisibleIndexAfterScroll();
  }
  void TapFriendsCard() {
    test.finger.Flick({300, 0}, {-300, 0}, 0.1s);
    test.stage.Advance(2s);
    test.finger.Tap(*Cards().back());
    test.stage.Advance(0.3s);
  }
  // Waits for the request to enter a channel, replies that it is full, and closes the alert. Returns the channel's id.
  std::string RefuseRequestedChannel() {
    const std::string channel = ExpectMessage<Common::EnterChannelToS>().channel_id();
    Common::EnterChannelToC full;
    full.set_ret_code(Common::EnterChannelToC::RET_CHANNEL_FULL);
    Push(full);
    test.stage.Advance(0.3s);
    PopupUtil::FindPopup<PopupMessage>()->Hide();
    return channel;
  }
  // Lets the player into the channel for friends. Returns the room that the client then requests, and refuses it.
  Common::JoinRoomInfo RefuseFriendRoom() {
    ExpectMessage<Common::EnterChannelToS>();
    Common::EnterChannelToC entered;
    entered.set_channel_type(int(ChannelType::Friend));
    Push(entered);
    const auto room = ToPayload(ExpectMessage<Base::CreateRoomReq>().payload()).Read<Common::JoinRoomInfo>();
    Common::CreateRoomResult refused;
    refused.set_ret_code(Common::CreateRoomResult::RET_FAIL);
    Reply(WithPayload<Base::CreateRoomRes>(refused));
    test.stage.Advance(0.3s);
    PopupUtil::FindPopup<PopupMessage>()->Hide();
    return *room;
  }
  SceneTest& test;
  Ref<AIOLobbyChannelListUI> list;
};

TEST_SCENE(ChannelsAreSortedByStakeWithFriendsLast) {
  LastChannelId.Set("TIENLEN:2");  // the button of this channel is highlighted
  CarouselLobby lobby(*this, GameType::Tienlen);
  EXPECT_EQ(lobby.ShownStakes(), "500 1,000 10,000+ 100,000+ 500,000 1,000K friends+ ");
  EXPECT_EQ(lobby.FirstVisibleCardIndex(), 1)
      << "the list starts one card before the first channel that the player may enter";

  Step("tap a channel that the player's gold does not allow", [&] { finger.Tap(*lobby.Cards()[4]); });
  Step("tap an allowed channel", [&] { finger.Tap(*lobby.Cards()[3]); });
  EXPECT_EQ(lobby.RefuseRequestedChannel(), "TIENLEN:3");
  stage.Advance(3s);
  Step("tap another one too soon", [&] { finger.Tap(*lobby.Cards()[2]); });
  stage.Advance(2s);
  Step("tap it again", [&] { finger.Tap(*lobby.Cards()[2]); });
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), "TIENLEN:2");
  ReconnectManager::roomRequestFailed("there is no such room");
  PopupUtil::FindPopup<PopupMessage>()->Hide();
  stage.Advance(1s);
  Step("tap it again soon, because the room was refused", [&] { finger.Tap(*lobby.Cards()[2]); });
  EXPECT_EQ(lobby.RefuseRequestedChannel(), "TIENLEN:2");

  Common::UserCurrencyInfo currency;
  for (auto [gold, channels] : {std::pair{0, "500 1,000 10,000 100,000 500,000 1,000K friends+ "},
                                {50'000, "500+ 1,000+ 10,000+ 100,000 500,000 1,000K friends+ "},
                                {500'001, "500 1,000 10,000+ 100,000 500,000 1,000K friends+ "}}) {
    currency.set_game_money(gold);
    MyInfo::Instance().UpdateUserCurrencyInfo(currency);
    EXPECT_EQ(lobby.ShownStakes(), channels) << gold;
  }
  stage.Advance(1s);
  finger.Tap(*lobby.list->object.FindDescendant("movePrevious"));
  stage.Advance(1s);
  EXPECT_EQ(lobby.FirstVisibleCardIndex(), 0);
  lobby.list->SetInfo();
  EXPECT_EQ(lobby.FirstVisibleCardIndex(), 0) << "the list stays where the player has scrolled";
  lobby.list->ResetData();
  EXPECT_EQ(lobby.FirstVisibleCardIndex(), 1)
      << "when the player enters the lobby, the list scrolls to the first allowed channel again";
}

TEST_SCENE(ATapOnCancelDoesNotEnterTheChannelBehindIt) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  const Vec2 position{60, -156};  // of the busy overlay's cancel button, and of the channel behind it
  BusyIndicator busy;
  // First, the reply arrives just before the tap on the cancel button. Then, the player taps that button twice.
  for (const bool hasReply : {true, false}) {
    busy.Begin();
    stage.Advance(10.5s);  // the button appears after 10 seconds
    if (hasReply) {
      busy.End();
    } else {
      finger.Tap(position);
    }
    stage.Advance(0.15s);
    finger.TapWithoutWaiting(position);
    EXPECT_TRUE(lobby.list->tapLimiter.Allow()) << hasReply;
    lobby.list->tapLimiter.AllowNextTap();
    stage.Advance(0.5s);
  }
}

TEST_SCENE(ATapOpensWhatWasThereBeforeTheListMoved) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  const auto setGold = [](int64_t gold) {
    Common::UserCurrencyInfo currency;
    currency.set_game_money(gold);
    MyInfo::Instance().UpdateUserCurrencyInfo(currency);
  };
  setGold(50'000);
  finger.TapWithoutWaiting(lobby.Cards()[1]->object);
  EXPECT_EQ(lobby.RefuseRequestedChannel(), "TIENLEN:2") << "this channel was under the finger before the list moved";
  stage.Advance(1s);
  setGold(6'000'000);
  finger.TapWithoutWaiting(stage.Find("home"));
  EXPECT_TRUE(stage.Find("lobbyRoot").IsActive()) << "this button has not moved, so it can be tapped at once";
}

TEST_SCENE(AChannelCanBeTappedAsSoonAsItShows) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  finger.Tap(Vec2{0, 280});  // stands for the tap with which the player chooses another game
  LobbySceneManager::Instance()->ReqEnterLobby(GameType::Xito);
  lobby.ExpectMessage<Common::EnterLobbyReq>();
  lobby.ReplyEnterLobby(GameType::Xito);
  lobby.RunUntil([&] { return !lobby.Cards().empty(); });
  const Object& card = lobby.Cards()[2]->object;
  const Vec2 position = TestFinger::MiddleOf(card);
  finger.TapWithoutWaiting(position);
  lobby.ExpectMessage<Common::EnterChannelToS>();
  stage.Advance(1s);
  EXPECT_EQ(TestFinger::MiddleOf(card), position) << "the channel must not move away";
}

TEST_SCENE(TheModeOfTienLenCanBeChangedWhileTheChannelsLoad) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  lobby.list->SetInfo();
  Label& stake = *lobby.Cards().front()->object.FindDescendant("seedMoney")->Get<Label>();
  stake.text = "";
  lobby.RunUntil([&] { return !stake.text.empty(); });
  finger.TapWithoutWaiting(*stage.Find("gameTypeButtonsTienlen").Children()[2]);
  lobby.ExpectMessage<Common::ExitLobbyReq>();
}

TEST_SCENE(ARoomForFriendsUsesTheChosenSettings) {
  CarouselLobby lobby(*this, GameType::Xito);
  lobby.TapFriendsCard();
  PopupUtil::FindPopup<AllinOneChannelSettingPanel>()->Hide();
  stage.Advance(0.2s);
  finger.Tap(*lobby.Cards()[3]);
  EXPECT_EQ(lobby.RefuseRequestedChannel(), "XITO:3") << "closing the settings must not request a room for friends";
  lobby.TapFriendsCard();
  Step("open the list of stakes", [&] { finger.Tap(stage.Find("stake")); });
  stage.Advance(0.3s);
  finger.Tap(*PopupUtil::FindPopup<PopupComboBox>()->object.GetInTree<RidioButtonController>()->buttonList.at(1));
  stage.Advance(0.3s);
  EXPECT_EQ(stage.Find("txtCurrentStatke").Get<Label>()->text, "5,000");
  Step("choose five cards", [&] { finger.Tap(*stage.Find("gameTypeButtons").Children()[1]); });
  Step("create", [&] { finger.Tap(stage.Find("btnOK")); });
  const auto room = lobby.RefuseFriendRoom();
  EXPECT_EQ(std::tuple(room.game_type(), room.seed_money(), room.room_type(), room.betting_rule()),
            std::tuple(Common::XITO, 5000, 2, 1))
      << "five cards with a discard";

  ChannelData friends;
  for (auto [game, roomType, seats] : {std::tuple{GameType::Xito, 3, 8},
                                       {GameType::Tienlen, 2, 8},
                                       {GameType::TienlenVS, 3, 2},
                                       {GameType::Tuvo, 1, 8},
                                       {GameType::Kimbo, 0, 8}}) {
    GameModeManager::Instance()->SetGameType(game);
    friends.channelID = std::string(GetChannelIDPrefix(game)) + ":FRIEND";
    PopupUtil::ShowPopup<AllinOneChannelSettingPanel>()->SetInfo(friends);
    stage.Advance(0.4s);
    finger.Tap(stage.Find("stake"));
    finger.Tap(stage.Find("btnOK"));
    const auto defaultRoom = lobby.RefuseFriendRoom();
    EXPECT_EQ(std::tuple(defaultRoom.room_type(), defaultRoom.max_user()), std::tuple(roomType, seats))
        << "these are the default settings";
    EXPECT_EQ(defaultRoom.seed_money(), 0) << "the channel has no stakes";
  }
}

TEST_SCENE(AnotherInvitationDoesNotReplaceTheAcceptedOne) {
  ScriptedAllInOneServer lobby(*this, GameType::Tienlen);
  Common::PlayerInviteToC invitation;
  invitation.set_channel_id("TIENLEN:FRIEND");
  invitation.set_room_id("Lan's");
  lobby.Push(invitation);
  PopupUtil::FindPopup<PopupInviteGame>()->OnBtnOK();
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), "TIENLEN:FRIEND");
  invitation.set_room_id("Bảo's");
  lobby.Push(invitation);
  Common::EnterChannelToC entered;
  entered.set_channel_type(int(ChannelType::Friend));
  lobby.Push(entered);
  EXPECT_EQ(lobby.ExpectMessage<Base::JoinRoomReq>().room_id(), "Lan's");
}

TEST_SCENE(XiToAmongFriendsNeedsLevelThree) {
  Common::UserInfo beginner = ScriptedLobbyServer::TestPlayer();
  beginner.set_level(1.1f);
  CarouselLobby lobby(*this, GameType::Xito, beginner);
  EXPECT_EQ(lobby.ShownStakes(), "500 1,000 10,000+ 100,000+ 500,000 1,000K friends ");
  EXPECT_EQ(lobby.Cards().back()->object.FindDescendant("level")->Get<Label>()->text, "Từ cấp 3");
  EXPECT_EQ(lobby.Cards()[2]->object.FindDescendant("classUser")->Get<Label>()->text, "Người mới");
  lobby.TapFriendsCard();
  EXPECT_FALSE(PopupUtil::FindPopup<AllinOneChannelSettingPanel>());
}

TEST_SCENE(TheButtonsAboveTheChannelsChooseTheModeOfTienLen) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  const auto modeButtons = stage.Find("gameTypeButtonsTienlen").Children();
  auto roomType = [] { return AIOSelectGameType::GetGametype(GameType::Tienlen); };
  EXPECT_EQ(roomType(), 2) << "the winner takes all by default";
  Step("choose the mode with points", [&] { finger.Tap(*modeButtons[0]); });
  EXPECT_EQ(roomType(), 1);
  EXPECT_EQ(AIOSelectGameType::GetGametype(GameType::Xito), 3);
  EXPECT_EQ(AIOSelectGameType::GetGametype(GameType::Kimbo), 0);
  for (auto [button, game, expectedType] : {std::tuple{2, GameType::TienlenVS, 3}, {1, GameType::Tienlen, 2}}) {
    Step("choose a mode of the other lobby", [&, button = button] { finger.Tap(*modeButtons[button]); });
    lobby.ExpectMessage<Common::ExitLobbyReq>();
    lobby.Reply(Common::ExitLobbyRes());
    EXPECT_EQ(lobby.ExpectMessage<Common::EnterLobbyReq>().game_type(), GetGameID(game));
    lobby.ReplyEnterLobby(game);
    EXPECT_EQ(AIOSelectGameType::GetGametype(game), expectedType)
        << "the room type belongs to this lobby, so the lobby is not changed again";
    stage.Advance(0.3s);
  }
}

TEST_SCENE(ReconnectingWhileSwitchingLobbiesEndsInTheNewOne) {
  Show("<ReconnectManager/>");
  CarouselLobby lobby(*this, GameType::Tienlen);
  finger.Tap(*stage.Find("gameTypeButtonsTienlen").Children()[2]);
  lobby.ExpectMessage<Common::ExitLobbyReq>();
  ReconnectManager::Instance()->onConnectResult(ConnectResult::OK);
  lobby.Reply(Common::ExitLobbyRes());
  lobby.ExpectMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  // The client enters the previous lobby again, and then repeats the change.
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterLobbyReq>().game_type(), GetGameID(GameType::Tienlen));
  lobby.ReplyEnterLobby(GameType::Tienlen);
  lobby.ExpectMessage<Common::ExitLobbyReq>();
  lobby.Reply(Common::ExitLobbyRes());
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterLobbyReq>().game_type(), GetGameID(GameType::TienlenVS));
  lobby.ReplyEnterLobby(GameType::TienlenVS);
  EXPECT_EQ(GameModeManager::GetCurrentGameMode(), GameType::TienlenVS);
}

TEST_SCENE(APlayerWhoLeftALobbyAlwaysEntersAnother) {
  Show("<ReconnectManager/>");
  CarouselLobby lobby(*this, GameType::Tienlen);
  auto expectLobbyRequest = [&] { return lobby.ExpectMessage<Common::EnterLobbyReq>().game_type(); };
  finger.Tap(*stage.Find("gameTypeButtonsTienlen").Children()[2]);
  lobby.ExpectMessage<Common::ExitLobbyReq>();
  lobby.Reply(Common::ExitLobbyRes());
  expectLobbyRequest();
  // The connection was not lost, so the server replies to this request and to the repeated one.
  ReconnectManager::Instance()->onConnectResult(ConnectResult::OK);
  Common::EnterLobbyRes full;
  full.set_result(Common::EnterLobbyRes::LOBBY_IS_FULL);
  ExpectError("EnterLobbyRes result = LobbyIsFull");
  lobby.Reply(full);
  ReadAndCloseMessage(finger);
  lobby.ExpectMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  for (GameType game : {GameType::TienlenVS, GameType::Tienlen}) {  // the lobbies are no longer full
    EXPECT_EQ(expectLobbyRequest(), GetGameID(game));
    lobby.ReplyEnterLobby(game);
  }
  lobby.ExpectMessage<Common::ExitLobbyReq>();
  lobby.Reply(Common::ExitLobbyRes());
  EXPECT_EQ(expectLobbyRequest(), Common::TIENLEN);
}

}  // namespace
}  // namespace plazio
