#include "engine/run/environment.h"
#include "portal/xito_gambler_testing.h"
#include "table/cards_from_text.h"

namespace plazio {
namespace {

constexpr int64_t stake = 100;
constexpr int maxPlayers = 5;

struct XitoTableTest : TableTest {
  // Starts a hand against bots. Returns when the test can choose the card that `one` shows.
  void StartCardChoice(int roomType) {
    one.getsReadyAndStartsHands = one.isPlayedByTest = true;
    one.EnterChannel();
    one.CreateRoom(MakeJoinInfo(stake, roomType, maxPlayers));
    one.SendTableOpened();
    ASSERT_TRUE(TryRunUntil([&] { return !one.offeredCards.empty(); }));
  }
  XitoGambler one{*this, minh, "phone"}, two{*this, lan, "tablet"};
};

TEST_F(XitoTableTest, XiToTablesContinueThroughAllDisruptions) {
  const int handCount = engine::IntFromEnvironment("PLAZIO_HANDS", 5);
  int totalHands = 0;
  for (int type : {fiveCardRoom, sevenCardRoom, fiveCardRoomWithDiscard, sevenCardRoomWithDiscard}) {
    Common::JoinRoomInfo joinInfo = MakeJoinInfo(stake, type, maxPlayers);
    const bool hasAutomaticFirstBets =
        type == sevenCardRoom || type == fiveCardRoomWithDiscard;  // so that both rules are tested
    joinInfo.set_betting_rule(hasAutomaticFirstBets);
    totalHands += handCount;  // PlayWithDisruptions also counts the hands of the earlier rooms.
    PlayWithDisruptions(one, two, joinInfo, totalHands);
  }
}

TEST_F(XitoTableTest, ARoomWithTooFewSeatsForItsTypeIsRefused) {
  one.EnterChannel();
  for (int type : {fiveCardRoom, fiveCardRoomWithDiscard}) {  // these need three players
    EXPECT_EQ(one.CreateRoom(MakeJoinInfo(stake, type, /*maxPlayers=*/2)), "noSeat RetInvalidRoom");
  }
  one.CreateRoom(MakeJoinInfo(stake, sevenCardRoom, /*maxPlayers=*/2));
  EXPECT_TRUE(HasSeat(minh)) << "two players are enough for this type";
}

struct AutomaticBetsTest : XitoTableTest {
  // Starts a hand. Returns after the automatic bets of its first round.
  void PlayAutomaticFirstRound() {
    Common::JoinRoomInfo joinInfo = MakeJoinInfo(stake, sevenCardRoom, /*maxPlayers=*/2);
    joinInfo.set_betting_rule(1);  // The first bets are automatic.
    one.getsReadyAndStartsHands = true;
    one.EnterChannel();
    one.CreateRoom(joinInfo);
    one.SendTableOpened();
    // The second player shows a pair of kings and so becomes the leader. The client must learn of the change.
    portal.QueuePresetDeal({CardNumbers("Ah Ad Ac 2h 4h 6h 8h"), CardNumbers("Kh Kd Kc Ks 4d 6d 8d")});
    ASSERT_TRUE(TryRunUntil([&] { return one.receivedAutoBetRounds > 0; }));
  }
};

TEST_F(AutomaticBetsTest, TheFirstRoundBetsAutomaticallyIfTheRoomSaysSo) {
  PlayAutomaticFirstRound();
  EXPECT_TRUE(one.lastTurnNotice.betting_infos().empty()) << "the player was asked for a bet";
  EXPECT_TRUE(one.ClientHandSnapshot().starts_with("pot 400,"))
      << "the pot is not the sum of the stakes and equal automatic bets: " << one.ClientHandSnapshot();
  EXPECT_EQ(one.ClientHandSnapshot(), one.TableHandSnapshot(*portal.server.rooms->FindSeat(minh).room->table))
      << "a returning player would see another state";
  EXPECT_TRUE(TryRunUntil([&] { return !one.results.empty(); })) << "the hand did not continue";
}

TEST_F(AutomaticBetsTest, TheHandContinuesEvenIfTheClientNeverConfirmsTheBets) {
  one.isPlayedByTest = true;  // and the test never confirms the bets
  PlayAutomaticFirstRound();
  EXPECT_TRUE(TryRunUntil([&] { return !one.results.empty(); }));
}

TEST_F(XitoTableTest, TheCardChoiceEndsWhenAllPlayersHaveChosen) {
  bool isChoiceOver = false;
  one.user->AddListener<Xito::OpenCardResultToC>([&](auto&, const auto&) { isChoiceOver = true; });
  StartCardChoice(fiveCardRoom);
  EXPECT_FALSE(TryRunUntil([&] { return isChoiceOver; }, 20s)) << "a new player had too little time to read the cards";
  one.SendCardSelection(one.offeredCards[0], /*discarded=*/{});
  EXPECT_TRUE(TryRunUntil([&] { return isChoiceOver; }, 0.5s));
}

struct DiscardTest : XitoTableTest {
  DiscardTest() {
    one.user->AddListener<Xito::RegisterDiscardCardToC>(
        [this](auto&, const auto& mark) { markedCards.push_back(mark.current_register_card_number()); });
    StartCardChoice(fiveCardRoomWithDiscard);
  }
  // Marks the player's first card, which is then discarded if they choose none in time. Returns its number.
  int MarkFirstCard() {
    const int card = one.offeredCards[0].GetServerData();
    Xito::RegisterDiscardCardToS mark;
    mark.set_card_number(card);
    one.user->Send(mark);
    EXPECT_TRUE(TryRunUntil([&] { return !markedCards.empty(); }));
    return card;
  }
  std::vector<int> markedCards;  // numbers of the cards that the server reported as marked
};

TEST_F(DiscardTest, TheMarkedCardIsDiscardedWhenTimeRunsOut) {
  int discarded = -1;
  one.user->AddListener<Xito::OpenCardResultToC>(
      [&](auto&, const auto& result) { discarded = result.discarded_card(); });
  const int card = MarkFirstCard();
  ASSERT_TRUE(TryRunUntil([&] { return discarded >= 0; }));
  EXPECT_EQ(discarded, card);
}

TEST_F(DiscardTest, AReturningPlayerSeesTheMarkedCard) {
  const int card = MarkFirstCard();
  markedCards.clear();
  one.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !markedCards.empty(); }));
  EXPECT_EQ(markedCards[0], card);
}

TEST_F(DiscardTest, TheStrengthOfTheCardsIsHiddenBeforeTheDiscard) {
  const auto& table = dynamic_cast<XitoTable&>(*portal.server.rooms->FindSeat(minh).room->table);
  EXPECT_FALSE(table.ToRoomInfo(one.seat).room_player_infos(one.seat).has_handstrength_info());
}

TEST_F(DiscardTest, TheSameCardCannotBeShownAndDiscarded) {
  const auto cards = std::exchange(one.offeredCards, {});
  one.SendCardSelection(cards[0], cards[0]);
  ASSERT_TRUE(TryRunUntil([&] { return one.refusedSelections == 1; }));
  EXPECT_TRUE(TryRunUntil([&] { return one.offeredCards == cards; }, 1s)) << "the player could not choose again";
}

struct OwnTurnTest : DiscardTest {
  OwnTurnTest() {
    one.SendCardSelection(one.offeredCards[0], one.offeredCards[1]);
    EXPECT_TRUE(TryRunUntil([&] { return !one.lastTurnNotice.betting_infos().empty(); }));
  }
};

TEST_F(OwnTurnTest, AForbiddenBetIsRefused) {
  // Bets can't be combined, Double is never offered, and 0 is no bet.
  const int forbiddenBets[] = {int(XitoBet::Die) | int(XitoBet::Check), int(XitoBet::Double), 0,
                               int(XitoBet::Check) | int(XitoBet::Call)};
  for (int bet : forbiddenBets) {
    one.lastTurnNotice.Clear();
    one.SendBet(bet);
    ASSERT_TRUE(TryRunUntil([&] { return !one.lastTurnNotice.betting_infos().empty(); }))
        << bet << ": the app did not get the possible bets again";
  }
}

TEST_F(OwnTurnTest, TheResultHidesFoldedCards) {
  one.SendBet(int(XitoBet::Die));
  ASSERT_TRUE(TryRunUntil([&] { return !one.results.empty(); }));
  const auto& infos = one.results[0].game_result_infos();
  const auto own = std::ranges::find(infos, one.seat, &Common::GameResultInfo::seat_index);
  EXPECT_TRUE(own->is_die());
  EXPECT_TRUE(own->cards().empty());
  EXPECT_LT(own->change_money(), 0);
}

// Two players who never choose a bet.
struct SilentPlayers : XitoTableTest {
  SilentPlayers() {
    one.user->AddListener<Xito::BettingResultToC>([&](auto&, const auto&) { ++betCount; });
    one.getsReadyAndStartsHands = one.isPlayedByTest = two.isPlayedByTest = true;
    one.EnterChannel();
    one.CreateRoom(MakeJoinInfo(stake, sevenCardRoom, /*maxPlayers=*/2));
    two.EnterChannel();
    two.JoinRoom(one.RoomId());
    two.SendTableOpened();
    one.SendTableOpened();
  }
  bool IsAskedForBet(const XitoGambler& player) { return !player.lastTurnNotice.betting_infos().empty(); }
  void SendAfkMessage(XitoGambler& player, bool isAfk) {
    Xito::XitoTimeOutExitToS message;
    message.set_istimeoutexit(isAfk);
    player.user->Send(message);
  }
  void GoAfk(XitoGambler& player) { SendAfkMessage(player, true); }
  void ReturnFromAfk(XitoGambler& player) { SendAfkMessage(player, false); }
  void SendTurnTimeout(XitoGambler& player) {  // as the app does when its countdown ends
    Xito::BettingToS fold;
    fold.set_selected_button(int(XitoBet::Die));
    fold.set_is_timeout_die(true);
    player.user->Send(fold);
  }
  static constexpr double shownTurnSeconds = 12;  // the countdown in the app
  static constexpr Seconds fullTurn = 15s;        // at the server
  int betCount = 0;
};

TEST_F(SilentPlayers, StayInTheHandWhenThatCostsNothing) {
  ASSERT_TRUE(TryRunUntil([&] { return IsAskedForBet(one) || IsAskedForBet(two); }));
  AdvanceClock(Seconds(shownTurnSeconds));
  for (XitoGambler* player : {&one, &two}) SendTurnTimeout(*player);  // only one of them has the turn
  ASSERT_TRUE(TryRunUntil([&] { return betCount == 1; }, 1s));
  EXPECT_FALSE(TryRunUntil([&] { return betCount == 2; }, fullTurn - 1s))
      << "the other player had less than the full time";
  for (XitoGambler* player : {&one, &two}) GoAfk(*player);
  ASSERT_TRUE(TryRunUntil([&] { return !one.results.empty(); }, 60s)) << "the table waited too long for AFK players";
  EXPECT_FALSE(one.results[0].is_give_up()) << "a player folded, although a check was free";
}

TEST_F(SilentPlayers, HaveLessTimeUntilTheyTouchTheScreen) {
  ASSERT_TRUE(TryRunUntil([&] { return !two.offeredCards.empty(); }));
  for (XitoGambler* player : {&one, &two}) GoAfk(*player);
  ASSERT_TRUE(TryRunUntil([&] { return IsAskedForBet(one) || IsAskedForBet(two); }));
  XitoGambler& player = IsAskedForBet(one) ? one : two;
  constexpr int shortTurnSeconds = 3;
  // timer_count is the elapsed time, so the app shows only what is left.
  EXPECT_EQ(player.lastTurnNotice.timer_count(), shownTurnSeconds - shortTurnSeconds)
      << "the clock does not show the short turn";
  EXPECT_FALSE(TryRunUntil([&] { return betCount > 0; }, Seconds(shortTurnSeconds + 1)))
      << "a touch at the end of the short turn would come too late over a slow connection";
  ReturnFromAfk(player);
  SendTurnTimeout(player);  // before the app learns that there is more time
  DeliverAllMessages();
  EXPECT_TRUE(IsAskedForBet(player));
  for (XitoGambler* each : {&one, &two}) {
    EXPECT_EQ(each->lastTurnNotice.timer_count(), 0) << "the turn did not start again with its full time";
  }
  EXPECT_FALSE(TryRunUntil([&] { return betCount > 0; }, fullTurn - 1s));
  EXPECT_TRUE(TryRunUntil([&] { return betCount == 1; }, 1.5s));
}

}  // namespace
}  // namespace plazio
