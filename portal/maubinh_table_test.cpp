#include "portal/maubinh_table.h"
#include "games/maubinh/rules_settlement.h"
#include "portal/gambler_testing.h"
#include "protocol/card_text.h"

namespace plazio {
namespace {

// A player who swaps some cards at random, and sometimes misses the time limit.
class MauBinhGambler : public Gambler {
 public:
  MauBinhGambler(PortalTest& test, int64_t account, const std::string& clientRunId)
      : Gambler(test, account, clientRunId, Common::TUVO), random(static_cast<unsigned>(account)) {
    user->AddListener<Common::RoomInfoReply>(
        [this](auto&, Common::RoomInfoReply info) { ReadOwnSeat(info, seat, hand); });
    user->AddListener<Common::StartGameToC>([this](auto&, Common::StartGameToC start) {
      const bool isPlaying = std::ranges::count(start.playingplayers(), test_.PlazioIdOf(this->account));
      hand = isPlaying ? start.playercards() : Common::MBCardArrangement();
    });
    user->AddListener<Common::MBRemainTimeNoti>([this](auto&, Common::MBRemainTimeNoti notice) {
      remainingArrangingMs = notice.remaintime();
      if (!isPlayedByTest && !hand.GetListCard().empty()) SwapRandomCards();
    });
    user->AddListener<Common::MBCardArangementUpdateRes>([this](auto&, Common::MBCardArangementUpdateRes reply) {
      const bool isAccepted = reply.result() == Common::MBCardArangementUpdateRes::SUCCESS;
      replies.push_back(isAccepted ? "change accepted" : "change refused");
      if (isAccepted) hand = sentArrangement;
      if (isPlayedByTest) return;
      const bool missesTimeLimit = RandomBelow(8) == 0;
      if (missesTimeLimit) return;
      const bool swapsMoreCards = RandomBelow(3) == 0;
      if (swapsMoreCards) {
        SwapRandomCards();
      } else {
        SubmitCards(ArrangeAsBot(hand.GetListCard()));
      }
    });
    user->AddListener<Common::MBSubmitCardRes>([this](auto&, Common::MBSubmitCardRes reply) {
      const bool isAccepted = reply.result() == Common::MBSubmitCardRes::SUCCESS;
      replies.push_back(isAccepted ? "cards accepted" : "cards refused");
      if (isAccepted) hand = SortEachRow(sentArrangement);  // the table does the same
    });
    user->AddListener<Common::MBSubmitCardUpdateNoti>(
        [this](auto&, Common::MBSubmitCardUpdateNoti) { ++submitNoticeCount; });
    user->AddListener<Common::MBEndGameNoti>([this](auto&, Common::MBEndGameNoti end) {
      hand = {};
      results.push_back(end);
      int64_t sum = 0;
      float level = 0;
      for (auto& result : end.playerresult()) {
        sum += result.changeamount();
        if (result.plazioid() == test_.PlazioIdOf(this->account)) level = result.level();
      }
      RecordHandResult(sum, level);
    });
  }
  void SendTableOpened() override { user->Send(Common::RoomInfoRequest()); }
  void SwapCards(int first, int second) {
    CardList cards = hand.GetListCard();
    if (cards.empty()) return;  // the hand is already over
    std::swap(cards[first], cards[second]);
    Common::MBCardArangementUpdateReq request;
    sentArrangement = MBCardArrangement(cards);
    *request.mutable_cardarrangement() = sentArrangement;
    user->Send(request);
  }
  void SwapRandomCards() {
    constexpr int cardsInHand = 13;
    const int first = RandomBelow(cardsInHand), second = RandomBelow(cardsInHand);
    SwapCards(first, second);
  }
  void SubmitCards(const MBCardArrangement& cards) {
    Common::MBSubmitCardReq request;
    sentArrangement = cards;
    *request.mutable_cardarrangement() = sentArrangement;
    user->Send(request);
  }
  std::string ClientHandSnapshot() const override { return CardsToText(hand.GetListCard()); }
  std::string TableHandSnapshot(Table& table) override {
    MBCardArrangement cards;
    int ignoredSeat;
    ReadOwnSeat(dynamic_cast<MauBinhTable&>(table).ToRoomInfo(seat), ignoredSeat, cards);
    return CardsToText(cards.GetListCard());
  }

  std::mt19937 random;
  int RandomBelow(int below) { return std::uniform_int_distribution(0, below - 1)(random); }
  int remainingArrangingMs = 0;
  int submitNoticeCount = 0;          // one for each player who submitted their cards
  std::vector<std::string> replies;   // to changed arrangements ("change …") and submitted ones ("cards …")
  MBCardArrangement hand;             // the last order that the table accepted
  MBCardArrangement sentArrangement;  // the last order that was sent, even if the table refused it
  std::vector<Common::MBEndGameNoti> results;

 private:
  void ReadOwnSeat(const Common::RoomInfoReply& info, int& ownSeat, MBCardArrangement& ownCards) const {
    for (auto& player : info.room_player_infos()) {
      if (player.user_id() != std::to_string(account)) continue;
      ownSeat = player.seat_index();
      ownCards = player.hand_cards();
    }
  }
};

constexpr int64_t stake = 100;
constexpr int traditionRoom = int(TuvoRoomType::Tradition);  // without bonuses for strong hands

TEST_F(TableTest, AMauBinhTableContinuesThroughAllDisruptions) {
  MauBinhGambler one(*this, minh, "one"), two(*this, lan, "two");
  constexpr int roomTypes = 3, handsPerType = 12;
  for (int type = 0; type < roomTypes; ++type) {
    const int totalHands = handsPerType * (type + 1);  // includes the hands of earlier room types
    PlayWithDisruptions(one, two, MakeJoinInfo(stake, type), totalHands);
  }
}

// Sets the cards of the next hand, for each player in the order of their seats.
void QueueDeal(Portal& portal, std::initializer_list<const char*> hands) {
  std::vector<std::vector<int>> numbersByPlayer;
  for (const char* cards : hands) {
    std::vector<int>& numbers = numbersByPlayer.emplace_back();
    // The inverse of CardFromSuitEnumOrder.
    for (const Card& card : ReadCards(cards)) numbers.push_back((card.cardSuit - 1) * 13 + card.cardRank - 1);
  }
  portal.QueuePresetDeal(numbersByPlayer);
}

// Two players who only do what the test tells them. They are arranging their cards.
struct TwoPlayerMauBinhTest : TableTest {
  TwoPlayerMauBinhTest() {
    one.isPlayedByTest = two.isPlayedByTest = true;
    one.EnterChannel();
    two.EnterChannel();
    one.CreateRoom(MakeJoinInfo(stake, traditionRoom, /*maxPlayers=*/2));
    one.SendTableOpened();
    two.JoinRoom(one.RoomId());
    two.SendTableOpened();
    QueueDeal(portal, {cardsOfOne, "9s 8h 7d 6c 5s As Ad 4c 4d Jc Qh 2c 3d"});
    for (MauBinhGambler* player : {&one, &two}) {
      EXPECT_TRUE(TryRunUntil([&] { return player->remainingArrangingMs > 0; }));
    }
  }
  static constexpr const char* cardsOfOne = "Qs Qd Qc 8s 8d Ah 10h 7h 5h 3h Kc Kd 6s";
  MauBinhGambler one{*this, minh, "one"}, two{*this, lan, "two"};
};

TEST_F(TwoPlayerMauBinhTest, ASubmittedArrangementIsLegalAndFinal) {
  EXPECT_EQ(CardsToText(one.hand.GetListCard()), cardsOfOne);
  // The player does not hold the ace of spades.
  one.SubmitCards(MBCardArrangement(ReadCards("As Qd Qc 8s 8d Ah 10h 7h 5h 3h Kc Kd 6s")));
  one.SubmitCards(MBCardArrangement(ReadCards("Kc Kd 6s 8s 8d Ah 10h 7h 5h 3h Qs Qd Qc")));  // a foul
  one.SubmitCards(one.hand);
  one.SwapCards(0, 1);  // too late
  ASSERT_TRUE(TryRunUntil([&] { return one.replies.size() == 4; }, 5s));
  EXPECT_EQ(one.replies,
            (std::vector<std::string>{"cards refused", "cards refused", "cards accepted", "change refused"}));
  ASSERT_TRUE(TryRunUntil([&] { return two.submitNoticeCount > 0; }, 5s));
  EXPECT_EQ(two.submitNoticeCount, 1);
  EXPECT_TRUE(one.results.empty()) << "the hand ended while the other player still had time";
}

TEST_F(TwoPlayerMauBinhTest, MauBinhPaysForEachRow) {
  one.SubmitCards(one.hand);
  ASSERT_TRUE(TryRunUntil([&] { return !one.results.empty(); }, 75s));  // when the minute for arranging is over
  const auto& result = one.results[0].playerresult(0);
  // Each of the three rows is worth two stakes, because the same player wins all of them.
  EXPECT_EQ(result.changeamount(), 6 * stake);
  EXPECT_EQ(result.remainstack(), portal.GoldOf(minh));
  EXPECT_EQ(result.cardarrangement().bottomhand().handranking(), Common::FULL_HOUSE);
}

// If the player stays, or disconnects in the last seconds, the foul counts. The table corrects fouls 55 s after the
// players begin to arrange their cards, and ends the hand after 63 s.
TEST_F(TableTest, AMauBinhFoulIsCorrectedForADisconnectedPlayer) {
  MauBinhGambler present(*this, minh, "present"), gone(*this, lan, "gone"),
      late(*this, portal.MakeAccount("Tú"), "late");
  for (MauBinhGambler* player : {&present, &gone, &late}) {
    player->isPlayedByTest = true;
    player->EnterChannel("FRIEND-1");  // without bots
  }
  present.CreateRoom(MakeJoinInfo(stake, traditionRoom, /*maxPlayers=*/3));
  gone.JoinRoom(present.RoomId());
  late.JoinRoom(present.RoomId());
  // Each player's cards are dealt as a foul.
  const char* const foulOfPresent = "Js 9h 7d 5c 3c 10c 10d 6h 4s 2d Ad Jh 8c";
  const char* const foulOfGone = "Ks Kh 9d 4c 2h Qs Qd Qc 8s 8d Ah 5h 3h";
  const char* const foulOfLate = "Jc 9c 7s 5d 3s 10s 10h 6d 4h 2c Ac Jd 8h";
  QueueDeal(portal, {foulOfPresent, foulOfGone, foulOfLate});
  for (MauBinhGambler* player : {&present, &gone, &late}) player->SendTableOpened();
  for (MauBinhGambler* player : {&present, &gone, &late}) {
    ASSERT_TRUE(TryRunUntil([&] { return player->remainingArrangingMs > 0; }));
  }
  gone.CloseSocket();
  RunFor(57s);
  ASSERT_EQ(present.receivedHandResults, 0) << "the hand ended before the last player disconnected";
  late.CloseSocket();
  ASSERT_TRUE(TryRunUntil([&] { return present.receivedHandResults > 0; }, 10s));
  const char* const correctedCards = "Qs Qd Qc 8s 8d Ks Kh 9d 4c 2h Ah 5h 3h";
  const char* const expected[] = {foulOfPresent, correctedCards, foulOfLate};
  for (int seat : {0, 1, 2}) {
    const auto& result = present.results[0].playerresult(seat);
    EXPECT_EQ(CardsToText(MBCardArrangement(result.cardarrangement()).GetListCard()), expected[seat]);
    const bool isCorrected = expected[seat] == correctedCards;
    constexpr int64_t costOfFoul = 6 * stake;  // each player with a foul pays this to the player without one
    EXPECT_EQ(result.changeamount(), isCorrected ? 2 * costOfFoul : -costOfFoul);
  }
}

TEST_F(TableTest, TheLastMauBinhPlayerKeepsTheSeat) {
  MauBinhGambler one(*this, minh, "one"), two(*this, lan, "two");
  one.EnterChannel("FRIEND-1");  // without bots
  two.EnterChannel("FRIEND-1");
  one.CreateRoom(MakeJoinInfo(stake, traditionRoom, /*maxPlayers=*/2));
  one.SendTableOpened();
  two.JoinRoom(one.RoomId());
  two.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return one.receivedHandResults == 1; }));
  two.user->Send(Common::ExitRoomToS());
  RunFor(300s);  // players who are not ready would lose their seat after 60 s
  EXPECT_TRUE(HasSeat(minh));
  EXPECT_FALSE(HasSeat(lan));
}

TEST_F(TableTest, MauBinhWinnersShareTheGoldOfALoserWhoCannotPayAll) {
  const int64_t tu = portal.MakeAccount("Tú");
  MauBinhGambler one(*this, minh, "one"), two(*this, lan, "two"), three(*this, tu, "three");
  for (MauBinhGambler* player : {&one, &two, &three}) {
    player->isPlayedByTest = true;
    player->EnterChannel();
  }
  constexpr int64_t highStake = 500, notEnoughGold = 3500;
  portal.SetGoldSilently(minh, notEnoughGold);
  one.CreateRoom(MakeJoinInfo(highStake, traditionRoom, /*maxPlayers=*/3));
  two.JoinRoom(one.RoomId());
  three.JoinRoom(one.RoomId());
  // The second and the third player have equally good cards, which beat the first player's in all three rows. The first
  // player owes each of them six stakes, but does not have enough gold. So each gets half of the first player's gold.
  QueueDeal(portal, {"7s 7h Kd Jd 5d 3s 3h Qd Js 5s Jh 5h 4d", "10s 10h 9s 9h Ks 8s 8h Qs 4s 2s 6s 6h As",
                     "10c 10d 9c 9d Kc 8c 8d Qc 4c 2c 6c 6d Ac"});
  for (MauBinhGambler* player : {&one, &two, &three}) player->SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return one.receivedHandResults == 1; }));
  std::vector<int64_t> won;
  for (auto& result : one.results[0].playerresult()) won.push_back(result.changeamount());
  EXPECT_EQ(won, (std::vector<int64_t>{-notEnoughGold, notEnoughGold / 2, notEnoughGold / 2}));
}

}  // namespace
}  // namespace plazio
