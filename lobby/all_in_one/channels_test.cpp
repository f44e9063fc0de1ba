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

void SetGold(int64_t gold) {
  Common::UserCurrencyInfo currency;
  currency.set_game_money(gold);
  MyInfo::Instance().UpdateUserCurrencyInfo(currency);
}

struct CarouselLobby : ScriptedAllInOneServer {
  CarouselLobby(SceneTest& test, GameType game, const Common::UserInfo& player = TestPlayer())
      : ScriptedAllInOneServer(test, game, player),
        list(test.stage.Find("channelListUI").Get<AIOLobbyChannelListUI>()) {
    RunUntil([&] { return !Cards().empty(); });
    test.stage.RunFor(playerReactionTime);
  }
  std::vector<AIOLobbyChannelItem*> Cards() {
    std::vector<AIOLobbyChannelItem*> cards;
    list->object.ForEachInTree<AIOLobbyChannelItem>([&](auto& card) { cards.push_back(&card); });
    return cards;
  }
  AIOLobbyChannelItem& CardWithStake(const std::string& stake) {
    for (auto* card : Cards()) {
      if (card->object.FindDescendant("seedMoney")->Get<Label>()->text == stake) return *card;
    }
    throw std::runtime_error("no channel has the stake " + stake);
  }
  // There is no button for Ranking, the first room type.
  Object& TienlenModeButton(int roomType) {
    return *test_.stage.Find("gameTypeButtonsTienlen").Children()[roomType - 1];
  }
  // Returns the stakes in the order shown. A "+" marks channels that the player may enter.
  std::string ShownStakes() {
    std::string all;
    for (auto* card : Cards()) {
      const bool isForFriends = card->object.FindDescendant("friendsContent")->IsActive();
      all += isForFriends ? "friends" : card->object.FindDescendant("seedMoney")->Get<Label>()->text;
      all += card->object.FindDescendant("playNow")->IsActive() ? "+ " : " ";
    }
    return all;
  }
  int FirstVisibleCardIndex() { return list->object.GetInTree<BaseDynamicScrollView>()->FirstIndexAtRest(); }
  void TapFriendsCard() {
    test_.finger.Flick({300, 0}, {-300, 0}, 0.1s);
    test_.stage.RunFor(2s);  // until the list stops
    test_.finger.Tap(*Cards().back());
    test_.stage.RunFor(popupTime);
  }
  // Replies that the requested channel is full and closes the alert. Returns the channel's id.
  std::string RefuseRequestedChannel() {
    const std::string channel = ExpectNextMessage<Common::EnterChannelToS>().channel_id();
    RefuseChannel(Common::EnterChannelToC::RET_CHANNEL_FULL);
    test_.stage.RunFor(popupTime);
    PopupUtil::FindPopup<PopupMessage>()->Hide();
    return channel;
  }
  void LetIntoFriendsChannel() {
    ExpectNextMessage<Common::EnterChannelToS>();
    ReplyEnterChannel(ChannelType::Friend);
  }
  // Also closes the alert. Returns the room's settings.
  Common::JoinRoomInfo RefuseNewRoom() {
    const Common::JoinRoomInfo room = ExpectRoomRequest<Base::CreateRoomReq>();
    using Result = Common::CreateRoomResult;
    Reply(WithPayload<Base::CreateRoomRes>(MakeRefusal<Result>(Result::RET_FAIL)));
    test_.stage.RunFor(popupTime);
    PopupUtil::FindPopup<PopupMessage>()->Hide();
    return room;
  }
  Ref<AIOLobbyChannelListUI> list;
};

TEST_SCENE(EachChannelAllowsItsRangeOfGold) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  // ScriptedAllInOneServer::ConfigJson() has the limits. The order is by stake, with friends last.
  for (auto [gold, expectedStakes] : {std::pair{0, "500 1,000 10,000 100,000 500,000 1,000K friends+ "},
                                      {50'000, "500+ 1,000+ 10,000+ 100,000 500,000 1,000K friends+ "},
                                      {500'001, "500 1,000 10,000+ 100,000 500,000 1,000K friends+ "},
                                      {1'284'000, "500 1,000 10,000+ 100,000+ 500,000 1,000K friends+ "}}) {
    SetGold(gold);
    EXPECT_EQ(lobby.ShownStakes(), expectedStakes) << gold;
  }
}

TEST_SCENE(ATapRequestsOneAllowedChannelAtATime) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  Step("tap a channel that the player's gold does not allow", [&] { finger.Tap(lobby.CardWithStake("500,000")); });
  Step("tap an allowed channel", [&] { finger.Tap(lobby.CardWithStake("100,000")); });
  EXPECT_EQ(lobby.RefuseRequestedChannel(), "TIENLEN:3");
  stage.RunFor(3s);
  Step("tap another one", [&] { finger.Tap(lobby.CardWithStake("10,000")); });
  stage.RunFor(2s);  // the tap limiter's 5 s are over for the first request, but not for the second
  Step("tap the first allowed one again, which is ignored while the server has not replied",
       [&] { finger.Tap(lobby.CardWithStake("100,000")); });
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterChannelToS>().channel_id(), "TIENLEN:2");
  ReconnectManager::roomRequestFailed("there is no such room");
  PopupUtil::FindPopup<PopupMessage>()->Hide();
  stage.RunFor(1s);
  Step("tap an allowed channel soon after the failure", [&] { finger.Tap(lobby.CardWithStake("10,000")); });
  EXPECT_EQ(lobby.RefuseRequestedChannel(), "TIENLEN:2");
}

TEST_SCENE(TheChannelsScrollToTheFirstAllowedOne) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  EXPECT_EQ(lobby.FirstVisibleCardIndex(), 1) << "the list does not start one card before the first allowed channel";
  finger.Tap(*lobby.list->object.FindDescendant("movePrevious"));
  stage.RunFor(1s);  // until the list stops
  EXPECT_EQ(lobby.FirstVisibleCardIndex(), 0);
  lobby.list->SetInfo();
  EXPECT_EQ(lobby.FirstVisibleCardIndex(), 0) << "the list moved although the player had scrolled it";
  lobby.list->ResetData();
  EXPECT_EQ(lobby.FirstVisibleCardIndex(), 1) << "the list kept its old position after the player entered the lobby";
}

TEST_SCENE(ATapOnCancelDoesNotEnterTheChannelBehindIt) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  const Vec2 cancelButton{60, -156};  // a channel is behind this button of the busy overlay
  BusyIndicator busy;
  // First, the reply arrives just before the tap on the cancel button. Then, the player taps that button twice.
  for (const bool hasReply : {true, false}) {
    busy.Begin();
    stage.RunFor(10.5s);  // the button appears after 10 seconds
    if (hasReply) {
      busy.End();
    } else {
      finger.Tap(cancelButton);
    }
    stage.RunFor(0.15s);  // too short for the player to react to what is on the screen now
    finger.TapImmediately(cancelButton);
    EXPECT_TRUE(lobby.list->tapLimiter.Allow()) << "the tap entered a channel; hasReply: " << hasReply;
    lobby.list->tapLimiter.AllowNextTap();  // the check above counts as a tap
  }
}

TEST_SCENE(ATapOpensWhatWasThereBeforeTheListMoved) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  SetGold(50'000);  // now the first channel is allowed, so the list moves by one card to show it
  finger.TapImmediately(lobby.CardWithStake("1,000").object);  // the player saw the channel with 10,000 there
  EXPECT_EQ(lobby.RefuseRequestedChannel(), "TIENLEN:2") << "the tap opened the channel that moved there";
  stage.RunFor(playerReactionTime);
  SetGold(6'000'000);  // moves the list again
  finger.TapImmediately(stage.Find("home"));
  EXPECT_TRUE(stage.Find("lobbyRoot").IsActive()) << "the tap on a button that did not move was ignored";
}

TEST_SCENE(AChannelCanBeTappedAsSoonAsItAppears) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  // New channels can be tapped immediately only if they appear soon after a tap, such as the choice of another game.
  finger.Tap(Vec2{0, 280});
  LobbySceneManager::Instance()->ReqEnterLobby(GameType::Xito);
  lobby.ExpectNextMessage<Common::EnterLobbyReq>();
  lobby.ReplyEnterLobby(GameType::Xito);
  lobby.RunUntil([&] { return !lobby.Cards().empty(); });
  const Object& card = lobby.CardWithStake("10,000").object;
  const Vec2 position = TestFinger::CentreOf(card);
  finger.TapImmediately(position);
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  stage.RunFor(1s);
  EXPECT_EQ(TestFinger::CentreOf(card), position) << "the channel moved after it appeared";
}

TEST_SCENE(TheModeOfTienLenCanBeChangedAsSoonAsTheChannelsHaveLoaded) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  lobby.list->SetInfo();  // loads the channels again
  Label& stake = *lobby.Cards().front()->object.FindDescendant("seedMoney")->Get<Label>();
  stake.text = "";  // filled when the channels have loaded
  lobby.RunUntil([&] { return !stake.text.empty(); });
  finger.TapImmediately(lobby.TienlenModeButton(duelRoom));
  lobby.ExpectNextMessage<Common::ExitLobbyReq>();
}

TEST_SCENE(ClosingTheSettingsRequestsNoRoomForFriends) {
  CarouselLobby lobby(*this, GameType::Xito);
  lobby.TapFriendsCard();
  PopupUtil::FindPopup<AllinOneChannelSettingPanel>()->Hide();
  stage.RunFor(popupTime);
  finger.Tap(lobby.CardWithStake("100,000"));
  EXPECT_EQ(lobby.RefuseRequestedChannel(), "XITO:3") << "closing the settings requested a room for friends";
}

TEST_SCENE(ARoomForFriendsUsesTheChosenSettings) {
  CarouselLobby lobby(*this, GameType::Xito);
  lobby.TapFriendsCard();
  Step("open the list of stakes", [&] { finger.Tap(stage.Find("stake")); });
  stage.RunFor(popupTime);
  const Object& stakeList = PopupUtil::FindPopup<PopupComboBox>()->object;
  Step("choose the second stake", [&] { finger.Tap(*stakeList.GetInTree<RidioButtonController>()->buttonList.at(1)); });
  stage.RunFor(popupTime);
  EXPECT_EQ(stage.Find("txtCurrentStatke").Get<Label>()->text, "5,000");
  Step("choose five cards", [&] { finger.Tap(*stage.Find("gameTypeButtons").Children()[1]); });
  Step("create", [&] { finger.Tap(stage.Find("btnOK")); });
  lobby.LetIntoFriendsChannel();
  const auto room = lobby.RefuseNewRoom();
  const int defaultBettingRule = int(BettingRule::Auto);
  EXPECT_EQ(std::tuple(room.game_type(), room.seed_money(), room.room_type(), room.betting_rule()),
            std::tuple(Common::XITO, 5000, fiveCardRoomWithDiscard, defaultBettingRule));
}

TEST_SCENE(ARoomForFriendsHasDefaultSettingsForEachGame) {
  CarouselLobby lobby(*this, GameType::Xito);
  ChannelData channelWithoutStakes;
  for (auto [game, roomType, seats] : {std::tuple{GameType::Xito, int(sevenCardRoomWithDiscard), 8},
                                       {GameType::Tienlen, winnerRoom, 8},
                                       {GameType::TienlenVS, duelRoom, 2},
                                       {GameType::Tuvo, int(TuvoRoomType::Normal), 8},
                                       {GameType::Kimbo, int(RummyRoomType::MISSION_CHAIN), 8}}) {
    GameModeManager::Instance()->SetGameType(game);
    channelWithoutStakes.channelID = std::string(GetChannelIDPrefix(game)) + ":FRIEND";
    PopupUtil::ShowPopup<AllinOneChannelSettingPanel>()->SetInfo(channelWithoutStakes);
    stage.RunFor(popupTime);
    finger.Tap(stage.Find("stake"));  // opens no list; a list would cover the OK button
    finger.Tap(stage.Find("btnOK"));
    lobby.LetIntoFriendsChannel();
    const auto defaultRoom = lobby.RefuseNewRoom();
    EXPECT_EQ(std::tuple(defaultRoom.room_type(), defaultRoom.max_user()), std::tuple(roomType, seats))
        << ToString(game);
    EXPECT_EQ(defaultRoom.seed_money(), 0) << "the room has a stake although its channel has none";
  }
}

TEST_SCENE(AnotherInvitationDoesNotReplaceTheAcceptedOne) {
  ScriptedAllInOneServer lobby(*this, GameType::Tienlen);
  Common::PlayerInviteToC invitation;
  invitation.set_channel_id("TIENLEN:FRIEND");
  invitation.set_room_id("Lan's");
  lobby.Push(invitation);
  PopupUtil::FindPopup<PopupInviteGame>()->OnBtnOK();
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterChannelToS>().channel_id(), "TIENLEN:FRIEND");
  invitation.set_room_id("Bảo's");
  lobby.Push(invitation);
  lobby.ReplyEnterChannel(ChannelType::Friend);
  EXPECT_EQ(lobby.ExpectNextMessage<Base::JoinRoomReq>().room_id(), "Lan's");
}

TEST_SCENE(BeginnersOfXiToGetARecommendedChannelButNoRoomForFriends) {
  Common::UserInfo beginner = ScriptedLobbyServer::TestPlayer();
  beginner.set_level(1.1f);
  CarouselLobby lobby(*this, GameType::Xito, beginner);
  EXPECT_EQ(lobby.ShownStakes(), "500 1,000 10,000+ 100,000+ 500,000 1,000K friends ");
  EXPECT_EQ(lobby.Cards().back()->object.FindDescendant("level")->Get<Label>()->text,
            Format(Translate("@ChannelItem_FromLevel"), 3));
  EXPECT_EQ(lobby.CardWithStake("10,000").object.FindDescendant("classUser")->Get<Label>()->text,
            Translate("@ChannelItem_Newbie"))
      << "the channel is not recommended to a beginner";
  lobby.TapFriendsCard();
  EXPECT_FALSE(PopupUtil::FindPopup<AllinOneChannelSettingPanel>());
}

TEST_SCENE(TheButtonsAboveTheChannelsChooseTheModeOfTienLen) {
  CarouselLobby lobby(*this, GameType::Tienlen);
  auto roomType = [] { return AIOSelectGameType::GetGametype(GameType::Tienlen); };
  EXPECT_EQ(roomType(), winnerRoom) << "the default mode is wrong";
  Step("choose the mode with points", [&] { finger.Tap(lobby.TienlenModeButton(pointRoom)); });
  EXPECT_EQ(roomType(), pointRoom);
  for (auto [mode, game] : {std::pair{duelRoom, GameType::TienlenVS}, {winnerRoom, GameType::Tienlen}}) {
    Step("choose a mode of the other lobby", [&, mode = mode] { finger.Tap(lobby.TienlenModeButton(mode)); });
    lobby.ExpectNextMessage<Common::ExitLobbyReq>();
    lobby.Reply(Common::ExitLobbyRes());
    EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterLobbyReq>().game_type(), GetGameID(game));
    lobby.ReplyEnterLobby(game);
    EXPECT_EQ(AIOSelectGameType::GetGametype(game), mode) << "the new lobby does not have the chosen mode";
  }
}

TEST(AIOSelectGameType, HasOneModeForXiToAndOneForRummy) {
  EXPECT_EQ(AIOSelectGameType::GetGametype(GameType::Xito), sevenCardRoomWithDiscard);
  EXPECT_EQ(AIOSelectGameType::GetGametype(GameType::Kimbo), int(RummyRoomType::MISSION_CHAIN));
}

TEST_SCENE(ReconnectingWhileSwitchingLobbiesEndsInTheNewOne) {
  Show("<ReconnectManager/>");
  CarouselLobby lobby(*this, GameType::Tienlen);
  finger.Tap(lobby.TienlenModeButton(duelRoom));
  lobby.ExpectNextMessage<Common::ExitLobbyReq>();
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::OK);
  lobby.Reply(Common::ExitLobbyRes());
  lobby.ExpectNextMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  // The client enters the previous lobby again and then repeats the change.
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterLobbyReq>().game_type(), GetGameID(GameType::Tienlen));
  lobby.ReplyEnterLobby(GameType::Tienlen);
  lobby.ExpectNextMessage<Common::ExitLobbyReq>();
  lobby.Reply(Common::ExitLobbyRes());
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterLobbyReq>().game_type(), GetGameID(GameType::TienlenVS));
  lobby.ReplyEnterLobby(GameType::TienlenVS);
  EXPECT_EQ(GameModeManager::GetCurrentGameMode(), GameType::TienlenVS);
}

TEST_SCENE(APlayerWhoLeftALobbyAlwaysEntersOneAgain) {
  Show("<ReconnectManager/>");
  CarouselLobby lobby(*this, GameType::Tienlen);
  auto expectLobbyRequest = [&] { return lobby.ExpectNextMessage<Common::EnterLobbyReq>().game_type(); };
  finger.Tap(lobby.TienlenModeButton(duelRoom));
  lobby.ExpectNextMessage<Common::ExitLobbyReq>();
  lobby.Reply(Common::ExitLobbyRes());
  expectLobbyRequest();
  // The connection still works, so the server replies to the request above and to the repeated one.
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::OK);
  lobby.ReplyLobbyIsFull();
  CloseAlert(finger);
  lobby.ExpectNextMessage<Common::UserInfoRequest>();
  lobby.Reply(Common::UserInfoReply());
  for (GameType game : {GameType::TienlenVS, GameType::Tienlen}) {  // the lobbies are no longer full
    EXPECT_EQ(expectLobbyRequest(), GetGameID(game));
    lobby.ReplyEnterLobby(game);
  }
  // The refusal selected a mode of the four-player lobby again, so the client asked to leave the two-player lobby as
  // soon as it opened. The server handles that request only now, in the four-player lobby. So the player is in no
  // lobby, and the client must request one again.
  lobby.ExpectNextMessage<Common::ExitLobbyReq>();
  lobby.Reply(Common::ExitLobbyRes());
  EXPECT_EQ(expectLobbyRequest(), Common::TIENLEN);
}

}  // namespace
}  // namespace plazio
