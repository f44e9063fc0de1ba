// For tests: a rummy table without a server. Each Receive… function passes a message to the game manager, as if it came
// from the server. Unless its comment says otherwise, it also waits for the animation.
#pragma once
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_button.h"
#include "core/testing.h"
#include "games/rummy/action_buttons.h"
#include "games/rummy/auto_player_testing.h"
#include "games/rummy/card_text_testing.h"
#include "games/rummy/constants.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/results.h"
#include "games/rummy/table.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"

namespace plazio {

struct RummySceneTest : SceneTest {
  // Players have the number of their seat as their id.
  static constexpr const char* ownId = "2";  // the local player
  static constexpr int ownSeat = 2;
  static constexpr int stake = 5000;
  // The last round begins when fewer draws than players remain. MakeRoomState has four players.
  static constexpr int drawsLeftInLastRound = 3;
  // For the last argument of the Receive… functions.
  static constexpr Seconds withoutWaiting = 0s;
  static constexpr Seconds untilHandled = 0.1s;  // the cards still move
  static constexpr Seconds untilCardsStop = 0.8s;
  static constexpr Seconds untilMeldsAreFramed = 2s;  // frames appear around melds when they reach the table

  RummySceneTest() {
    Common::UserInfo me;
    me.set_plazio_id(ownId);
    me.set_user_id(ownId);
    MyInfo::Instance().SetUserInfo(me);
    Show(R"(<Object>
              <LocalizingStringManager/> <GameModeManager currentGameType="Kimbo"/> <RummyGameManager/>
            </Object>)");
    PlayerPrefs::Set(RummyConstant::HELP_POPUP_NOT_SHOW_KEY, 1);
    OpenTableWithoutPlayers();
  }
  void OpenTableWithoutPlayers() {  // ReceiveRoomState adds the players
    stage.LoadScene(SceneNameRummy);
    stage.RunFor(0.1s);  // also calls OnFirstFrame of the table's parts
  }

  // ---- waits
  void RunForCardMoveTime() { stage.RunFor(untilCardsStop); }
  // The table handles messages one after the other. After a deal, a draw or a steal, it waits until the cards arrive.
  void WaitUntilMessagesAreHandled() {
    areMessagesHandled_ = false;
    Game().AddProc(SetMessagesHandledFlag());
    RunUntil("all messages are handled", [this] { return areMessagesHandled_; });
  }
  // Also waits one second longer, so that the chips reach the pot.
  void WaitUntilResultIsShown() {
    RunUntil("the result is shown", [] { return RummyGameResultController::Share()->IsShowing(); });
    stage.RunFor(1s);
  }
  void WaitUntilResultIsOver() {
    const auto isCleared = [this] { return !Game().IsHandOrResultShown(); };
    RunUntil("the table is cleared for the next hand", isCleared, /*timeout=*/10s);
    stage.RunFor(0.2s);  // the notice about the next hand fades in
  }

  std::vector<std::string> sentMessages;  // names of messages that the client tried to send; TryToDiscard clears them
  bool WasSentOnce(const std::string& message) const { return std::ranges::count(sentMessages, message) == 1; }

  RummyGameManager& Game() { return *RummyGameManager::Instance(); }
  RummyTableController& Table() { return *RummyTableController::Share(); }
  std::string HandText(int serverSeat) {  // from left to right
    const RummySeatCardsUI& hand = Table().GetSeatOnTable(serverSeat).Hand();
    return CardsToText(hand.GetListCardFromIDs(hand.Order()));
  }
  bool CanPress(const char* button) {
    Object& found = *stage.SceneRoot().FindDescendant(button);
    return found.IsActive() && found.Get<PopupButton>()->GetState() != PopupButton::State::Disable;
  }
  // The same button lays down melds and lays off cards. Only its caption differs.
  bool MustLayDownBeforeDiscard() { return MustPressLayDownBeforeDiscard("@Ui_RummyLayDown"); }
  bool MustLayOffBeforeDiscard() { return MustPressLayDownBeforeDiscard("@Rummy_RoomType_Chain"); }  // "Lay off"
  RummyCardUI& OwnCard(const char* card) {
    return *Table().GetUserSeat().Hand().FindCard(ReadRummyCards(card)[0].GetCardId());
  }
  void TapOwnCards(const char* cards) {
    for (const RummyCard& card : ReadRummyCards(cards)) {
      finger.Tap(RummyAutoPlayer::VisiblePartOf(*Table().GetUserSeat().Hand().FindCard(card.GetCardId())));
      stage.RunFor(0.15s);  // the card rises
    }
  }
  std::string PickedCardsText() {  // in the order of picking
    const RummySeatCardsUI& hand = Table().GetUserSeat().Hand();
    return CardsToText(hand.GetListCardFromIDs(hand.PickedCardIds()));
  }
  // Taps the discard button immediately. Returns whether the client sent the request.
  bool TryToDiscard() {
    sentMessages.clear();
    finger.TapImmediately(stage.Find("discardButton"));
    return WasSentOnce("RummyUserDiscardReq");
  }
  void SwitchSortOrder() {  // with the gesture of two fingers
    RummyUserInteractManager::Instance()->OnTwoTouchDrag();
    RunForCardMoveTime();
  }

  // Returns the state of a full room between two hands. The local player owns it.
  static Kimbo::RummyRoomStateInfo MakeRoomState(RummyRoomType type = RummyRoomType::MISSION_CHAIN) {
    static const char* const names[] = {"Thu Hà", "Hoàng Nam", "Minh Châu", "Quốc Bảo"};
    Kimbo::RummyRoomStateInfo room;
    room.set_drawcardduration(/*milliseconds=*/15000);
    room.set_discardcardduration(/*milliseconds=*/20000);
    room.set_stake(stake);
    room.set_gamestate(Kimbo::WAITING);
    room.set_missionmulti(1);
    room.set_missionseat(/*nobody=*/-1);
    room.set_roomtype(static_cast<int>(type));
    room.set_channeltype(static_cast<int>(ChannelType::Friend));
    room.set_channelno(1);
    room.set_roomno(19);
    room.set_remaindeckcard(52);
    room.set_ownerindex(ownSeat);
    for (int seat = 0; seat < RummyTableController::maxSeats; ++seat) {
      auto& player = *room.add_rummyplayerinfo();
      player.set_playerid(std::to_string(seat));
      player.set_userid(std::to_string(seat));
      player.set_seatposition(seat);
      player.set_nickname(names[seat]);
      player.set_money(1'284'000 + seat * 310'000);
      player.set_sex(1 + seat % 2);
      player.set_level(12.4f);
    }
    return room;
  }
  static void RemovePlayer(Kimbo::RummyRoomStateInfo& room, int seat) {
    auto& players = *room.mutable_rummyplayerinfo();
    players.erase(std::ranges::find(players, seat, &Kimbo::RummyPlayerInfo::seatposition));
  }
  void ReceiveRoomState(const Kimbo::RummyRoomStateInfo& room) {
    Kimbo::RummyRoomStateNoti state;
    *state.mutable_roominfo() = room;
    Game().UpdateRoomState(state);
    stage.RunFor(0.3s);
  }
  void ReceiveJoin(const Kimbo::RummyPlayerInfo& player, Seconds waitingTime = 0.3s) {
    Kimbo::RummyPlayerJoinNoti join;
    *join.mutable_rummyplayerinfo() = player;
    Game().PlayerJoin(join);
    stage.RunFor(waitingTime);
  }
  void ReceiveLeave(int seat, Seconds waitingTime = 0.3s) {
    Kimbo::RummyPlayerLeaveNoti leave;
    leave.set_seatposition(seat);
    Game().PlayerLeave(leave);
    stage.RunFor(waitingTime);
  }
  // Passes on the room's state, as after a reconnect. The local player has `cards` and the stolen melds.
  void Reconnect(const char* cards, const std::vector<RummyMeld>& stolenMelds = {},
                 Kimbo::RummyRoomStateInfo room = MakeRoomState()) {
    Kimbo::RummyGetRoomStateRes state;
    *state.mutable_roomstate() = std::move(room);
    RummyCards hand = ReadRummyCards(cards);
    for (const RummyMeld& meld : stolenMelds) {
      hand.insert(hand.end(), meld.rummyCards.begin(), meld.rummyCards.end());
      *state.mutable_handinfo()->add_blockedmelds() = meld;
    }
    *state.mutable_handinfo()->mutable_cards() = {hand.begin(), hand.end()};
    Game().UpdateRoomState(state);
    stage.RunFor(0.5s);
  }
  void BeginDeal(const char* ownCards, const char* starter) {  // `starter` is a player's id
    Kimbo::RummyGameStartedNoti start;
    const RummyCards cards = ReadRummyCards(ownCards);
    *start.mutable_mycards() = {cards.begin(), cards.end()};
    start.set_starterid(starter);
    start.set_missionmulti(2);  // a factor for the gold of the player who steals last
    Game().StartGame(start);
  }
  // The default cards are for tests that do not depend on the hand.
  void ReceiveDeal(const char* ownCards = "9c 2d 5c 6c 9d Ah Jd Kh Ks 10h", const char* starter = ownId) {
    BeginDeal(ownCards, starter);
    WaitUntilMessagesAreHandled();
    RunForCardMoveTime();  // the hand is sorted after the deal
  }
  void ReceiveNextTurn(const char* player, Kimbo::RummyPlayerState state, int remainingMilliseconds = 10000) {
    Kimbo::RummyPlayerNextTurnNoti turn;
    turn.set_playerid(player);
    turn.set_starterid(ownId);
    turn.set_playerstate(state);
    turn.set_remainturnduration(remainingMilliseconds);
    Game().NextTurn(turn);
    stage.RunFor(untilHandled);
  }
  // `card` is null for another player.
  void ReceiveDraw(const char* player, const char* card = nullptr, Seconds waitingTime = untilCardsStop) {
    Kimbo::RummyPlayerDrawCardNoti draw;
    draw.set_playerid(player);
    *draw.mutable_newcarddraw() = card ? ReadRummyCards(card)[0] : RummyCard::Hidden();
    Game().PlayerDrawcard(draw);
    stage.RunFor(waitingTime);
  }
  // Lets another player draw until the last round, in which melds can be laid down.
  void SkipToLastRound() {
    while (Game().DrawsLeft() > drawsLeftInLastRound) ReceiveDraw("3");
  }
  // Like SkipToLastRound, but fills the table with discards.
  void FillDiscardsUntilLastRound() {
    const std::pair<const char*, const char*> discards[] = {{"3", "7s"}, {"0", "Ac"}, {"1", "Js"}};
    for (int round = 0; round < 2; ++round) {
      for (const auto& [player, card] : discards) {
        ReceiveDraw(player);
        ReceiveDiscard(player, card);
      }
      ReceiveDraw(ownId, "4h");
      ReceiveDiscard(ownId, "4h");
    }
    for (int turn = 0; Game().DrawsLeft() > drawsLeftInLastRound; ++turn) {
      ReceiveDraw("3");
      ReceiveDiscard("3", turn % 2 ? "8d" : "8s");
    }
  }
  // Enters the room, deals, and skips to the local player's turn in the last round. They can lay down melds or discard.
  void SkipToOwnLastDiscard(const char* ownCards, RummyRoomType type = RummyRoomType::MISSION_CHAIN) {
    ReceiveRoomState(MakeRoomState(type));
    ReceiveDeal(ownCards);
    SkipToLastRound();
    ReceiveNextTurn(ownId, Kimbo::DISCARD);
  }
  void ReceiveDiscard(const char* player, const char* card, Seconds waitingTime = untilCardsStop) {
    Kimbo::RummyPlayerDiscardNoti discard;
    discard.set_playerdiscardid(player);
    *discard.mutable_discardedcard() = ReadRummyCards(card)[0];
    Game().PlayerDiscardCard(discard);
    stage.RunFor(waitingTime);
  }
  void ReceiveSteal(const char* thief, const char* discarder, const char* card, Seconds waitingTime = untilCardsStop) {
    Kimbo::RummyPlayerStealCardNoti steal;
    steal.set_thiefid(thief);
    steal.set_stolencardownerid(discarder);
    steal.set_starterid(ownId);
    *steal.mutable_stolencard() = ReadRummyCards(card)[0];
    Game().PlayerStealCard(steal);
    stage.RunFor(waitingTime);
  }
  static RummyMeld MakeMeld(const char* cards, const char* stolenCard = "") {
    RummyMeld meld{Kimbo::NONE, ReadRummyCards(cards)};
    meld.type = GetRummyType(meld.rummyCards);
    for (RummyCard& card : meld.rummyCards) {
      card.isStolenCard = *stolenCard && card.IsSameRankAndSuit(ReadRummyCards(stolenCard)[0]);
    }
    return meld;
  }
  void ReceiveLayDown(const char* player, const std::vector<RummyMeld>& melds,
                      Seconds waitingTime = untilMeldsAreFramed) {
    Kimbo::RummyPlayerLayDownNoti layDown;
    layDown.set_playerlaydownid(player);
    *layDown.mutable_rummymelds() = {melds.begin(), melds.end()};
    Game().PlayerLaydownCard(layDown);
    stage.RunFor(waitingTime);
  }
  // Does not wait; see WaitUntilResultIsShown. `players` are ids, the winner's first. The others pay one, two and three
  // stakes. The fourth player is burned, which means that they laid down no meld.
  void ReceiveGameEnd(std::initializer_list<const char*> players, Kimbo::RummyPlayerResultType winnerResult) {
    Kimbo::RummyGameEndNoti end;
    int rank = 0;
    for (const char* player : players) {
      auto& result = *end.add_playerresults();
      result.set_playerid(player);
      result.set_rank(++rank);
      result.set_resulttype(Kimbo::POINT);
      if (rank == 1) result.set_resulttype(winnerResult);
      if (rank == 4) result.set_resulttype(Kimbo::BURNED);
      result.set_changeamount(rank == 1 ? 6 * stake : -stake * (rank - 1));
      result.set_remainmoney(1'000'000 + rank);
      result.set_level(12.6f);
      for (const RummyCard card : ReadRummyCards(rank == 1 ? "" : "Ah 7d Kc")) *result.add_remaincard() = card;
    }
    Game().GameEnd(end);
  }

 private:
  Routine SetMessagesHandledFlag() {
    areMessagesHandled_ = true;
    co_return;
  }
  bool MustPressLayDownBeforeDiscard(const char* captionKey) {
    const std::string caption = stage.Find("laydownButton").FindDescendant("caption")->Get<Label>()->text;
    return CanPress("laydownButton") && !CanPress("discardButton") && caption == Translate(captionKey);
  }

  bool areMessagesHandled_ = false;  // see WaitUntilMessagesAreHandled
  // The log names each message that can't be sent: "….RummyUserDrawCardReq Send Error Server Not Connected".
  ScopedSubscription sentMessageRecorder_ = Logger::OnLog().Add([this](const LogMessage& line) {
    const size_t end = line.text.find(" Send Error Server Not Connected");
    if (end == std::string::npos) return;
    const size_t start = line.text.rfind('.', end) + 1;
    sentMessages.push_back(line.text.substr(start, end - start));
  });
};

}  // namespace plazio
