// For tests: a rummy player who plays like a bot, but steals each discard that completes a meld, and also sends
// requests that are not allowed.
#pragma once
#include "portal/gambler_testing.h"
#include "portal/rummy_table.h"

namespace plazio {

class RummyGambler : public Gambler {
 public:
  RummyGambler(PortalTest& test, int64_t account, const std::string& clientRunId)
      : Gambler(test, account, clientRunId, Common::KIMBO) {
    using namespace Kimbo;
    user->AddListener<RummyRoomStateNoti>([this](auto&, RummyRoomStateNoti state) {
      ReadRoomAndClearHand(state.roominfo());
      user->Send(Aiocommon::AIOReadyGameToS());
    });
    user->AddListener<RummyGetRoomStateRes>([this](auto&, RummyGetRoomStateRes state) {
      ReadRoomAndClearHand(state.roomstate());
      hand.cards = {state.handinfo().cards().begin(), state.handinfo().cards().end()};
      hand.stolenMelds = {state.handinfo().blockedmelds().begin(), state.handinfo().blockedmelds().end()};
    });
    user->AddListener<RummyPlayerJoinNoti>(
        [this](auto&, RummyPlayerJoinNoti join) { takenSeats.insert(join.rummyplayerinfo().seatposition()); });
    user->AddListener<RummyPlayerLeaveNoti>(
        [this](auto&, RummyPlayerLeaveNoti leave) { takenSeats.erase(leave.seatposition()); });
    user->AddListener<Common::ExitRoomToC>([this](auto&, Common::ExitRoomToC exit) {
      if (exit.exit_type() == Rooms::Immediate || exit.exit_type() == Rooms::NoMoney)
        takenSeats.erase(exit.seat_index());
    });
    user->AddListener<RummyGameStartedNoti>([this](auto&, RummyGameStartedNoti start) {
      // Each player draws four cards in a hand, but the first player gets one of them with the deal. Like the app, this
      // assumes that all seated players are in the hand.
      drawPileSize = int(takenSeats.size()) * 4 - 1;
      hand = {};
      hand.cards = {start.mycards().begin(), start.mycards().end()};
    });
    user->AddListener<RummyPlayerNextTurnNoti>([this](auto&, RummyPlayerNextTurnNoti notice) {
      turnPlazioId = notice.playerid();
      if (turnPlazioId == ownPlazioId && !isPlayedByTest) PlayTurnStep(notice.playerstate());
    });
    user->AddListener<RummyPlayerDrawCardNoti>([this](auto&, RummyPlayerDrawCardNoti draw) {
      --drawPileSize;
      if (draw.playerid() == ownPlazioId) hand.cards.push_back(draw.newcarddraw());
    });
    user->AddListener<RummyPlayerDiscardNoti>([this](auto&, RummyPlayerDiscardNoti discard) {
      stealableDiscard = discard.discardedcard();
      if (discard.playerdiscardid() == ownPlazioId) std::erase(hand.cards, stealableDiscard);
    });
    user->AddListener<RummyPlayerStealCardNoti>([this](auto&, RummyPlayerStealCardNoti steal) {
      if (steal.thiefid() != ownPlazioId) return;
      RummyCard card = steal.stolencard();
      card.isStolenCard = true;
      hand.cards.push_back(card);
      RummyCards meld = requestedStealPartners;
      meld.push_back(card);
      std::ranges::stable_sort(meld, RummyCardComparer);
      hand.stolenMelds.emplace_back(GetRummyType(meld), meld);
    });
    user->AddListener<RummyPlayerLayDownNoti>([this](auto&, RummyPlayerLayDownNoti lay) {
      if (lay.playerlaydownid() == ownPlazioId) {
        for (const RummyMeld meld : lay.rummymelds()) RemoveMeldFromHand(meld);
      }
    });
    user->AddListener<RummyGameEndNoti>([this](auto&, RummyGameEndNoti end) {
      hand = {};
      int64_t sum = 0;
      float level = 0;
      for (auto& result : end.playerresults()) {
        sum += result.changeamount();
        if (result.playerid() == ownPlazioId) level = result.level();
      }
      RecordHandResult(sum, level);
    });
  }

  // Only needed when the player returns. New players get the room's state without a request.
  void SendTableOpened() override {
    Ask<Kimbo::RummyGetRoomStateRes>(Kimbo::RummyGetRoomStateReq());
    user->Send(Aiocommon::AIOReadyGameToS());
  }
  std::string ClientHandSnapshot() const override { return SnapshotText(turnPlazioId, hand, drawPileSize); }
  std::string TableHandSnapshot(Table& anyTable) override {
    auto& table = dynamic_cast<RummyTable&>(anyTable);
    // If the player is in no hand, only checks that the client has no cards either.
    if (!table.IsInHand(seat)) return SnapshotText(turnPlazioId, /*hand=*/{}, drawPileSize);
    return SnapshotText(table.CurrentPlayerPlazioId(), table.Game().hands[seat], int(table.Game().drawPile.size()));
  }

  std::string ownPlazioId, turnPlazioId;  // turnPlazioId keeps its value when a hand ends
  std::set<int> takenSeats;               // includes the player's own seat
  int drawPileSize = 0;
  RummyGame::Hand hand;
  RummyCards requestedStealPartners;  // own cards that form a meld with the requested discard
  RummyCard stealableDiscard;         // the last discard; empty after an attempt to steal it

 private:
  void ReadRoomAndClearHand(const Kimbo::RummyRoomStateInfo& room) {
    drawPileSize = room.remaindeckcard();
    hand = {};
    takenSeats.clear();
    for (auto& player : room.rummyplayerinfo()) {
      takenSeats.insert(player.seatposition());
      if (player.userid() != std::to_string(account)) continue;
      ownPlazioId = player.playerid();
      seat = player.seatposition();
    }
  }
  void RemoveMeldFromHand(const RummyMeld& meld) {
    std::erase_if(hand.cards, [&](const RummyCard& card) { return meld.Contains(card); });
    std::erase_if(hand.stolenMelds, [&](const RummyMeld& stolen) { return meld.Contains(stolen.rummyCards[0]); });
  }
  // Returns two cards of the hand that form a meld with the last discard, or nothing if there are none.
  RummyCards FindStealPartners() const {
    for (size_t i = 0; i < hand.cards.size(); ++i) {
      for (size_t j = 0; j < i; ++j) {
        const RummyCards pair{hand.cards[i], hand.cards[j]};
        const bool isInStolenMeld = std::ranges::any_of(
            hand.stolenMelds, [&](const RummyMeld& meld) { return meld.Contains(pair[0]) || meld.Contains(pair[1]); });
        if (!isInStolenMeld && IsCanMakeRummyWith(stealableDiscard, pair)) return pair;
      }
    }
    return {};
  }
  void PlayTurnStep(Kimbo::RummyPlayerState state) {
    if (state == Kimbo::DRAW_CARD) {
      const RummyCards partners = FindStealPartners();
      if (partners.empty()) return user->Send(Kimbo::RummyUserDrawCardReq());
      Kimbo::RummyUserStealCardReq steal;
      *steal.mutable_listcardtobemeld() = {partners.begin(), partners.end()};
      stealableDiscard = {};  // if the steal is refused, the player draws at the next notice
      requestedStealPartners = partners;
      return user->Send(steal);
    }
    const auto melds = FindBestMelds(hand.cards, hand.stolenMelds, /*tableMelds=*/nullptr).melds;
    // Melds can be laid down only in the last round. With fewer than four players, some requests come too early and
    // must be refused.
    if (!melds.empty() && drawPileSize < RummyGame::seatCount) {
      Kimbo::RummyUserLayDownReq layDown;
      *layDown.mutable_melds() = {melds.begin(), melds.end()};
      user->Send(layDown);
    }
    Kimbo::RummyUserDiscardReq discard;
    *discard.mutable_card() = ChooseDiscard(hand.cards, hand.stolenMelds).value_or(RummyCard());
    user->Send(discard);
  }
  static std::string SnapshotText(const std::string& turnPlazioId, const RummyGame::Hand& hand, int drawPileSize) {
    std::string text = "turn of " + turnPlazioId + ", " + std::to_string(drawPileSize) + " to draw, hand";
    std::vector<std::string> cards;
    for (const RummyCard& card : hand.cards) cards.push_back(card.GetCardId() + (card.isStolenCard ? "!" : ""));
    std::ranges::sort(cards);
    for (const std::string& card : cards) text += ' ' + card;
    return text;
  }
};

}  // namespace plazio
