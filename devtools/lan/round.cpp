#include "devtools/lan/round.h"

#include "devtools/kit/card_view.h"
#include "devtools/tables/casino_deck.h"
#include "table/poker_hands.h"

namespace plazio {

COMPONENT(RoundClient)
COMPONENT(RoundHost)

constexpr size_t cardsPerPlayer = 5;

static std::string PlayerName(const std::string& playerID) {  // empty if the player left
  for (auto& player : LanNetwork::Instance()->Players(lanTableChannel)) {
    if (PermanentPlayerId(player) == playerID) return player.name();
  }
  return "";
}

// ---- the client ---------------------------------------------------------------------------------
void RoundClient::OnFirstFrame() {
  LanNetwork& network = *LanNetwork::Instance();
  ListenUntilInactive(network.onPlayerJoin, &RoundClient::OnPlayerJoin);
  ListenUntilInactive(network.onPlayerLeave, &RoundClient::OnPlayerLeave);
  ShowPlayers();
  deal_->SetActive(network.IsHostOfAnyChannel());
  if (network.IsHostOfAnyChannel()) object.Get<RoundHost>()->Initialize(*this);
  SendPacket(lan::LanBuyIn());
}

void RoundClient::ShowPlayers() {
  std::string names;
  for (auto& player : LanNetwork::Instance()->Players(lanTableChannel)) {
    names += (names.empty() ? "" : ", ") + player.name();
  }
  players_->text = PlayerText(names).EscapedForMarkup();
}

void RoundClient::OnPlayerJoin(int, const lan::LanPlayer& player) {
  news_->text = PlayerText(player.name() + " has joined").EscapedForMarkup();
  ShowPlayers();
}

void RoundClient::OnPlayerLeave(int, const lan::LanPlayer& player) {
  Print(LogType::Log, player.name() + " has left");
  news_->text = PlayerText(player.name() + " has left").EscapedForMarkup();
  ShowPlayers();
}

void RoundClient::OnBtnDeal() { object.Get<RoundHost>()->StartHandIfPossible(); }

void RoundClient::AddCards(Object& holder, const lan::LanHand& hand) {
  for (auto& name : hand.cards()) {
    CopyTree(*card_.prototype, holder).GetInTree<Sprite>()->picture = CardSpriteHolder::GetSprite(name);
  }
}

void RoundClient::ClientRecvPacketFromHost(const PacketData& packet) {
  Client::ClientRecvPacketFromHost(packet);
  if (packet.command == WireName<lan::LanHand>()) {
    ShowOwnCards(Parse<lan::LanHand>(packet.bytes));
  } else if (packet.command == WireName<lan::LanRoundResult>()) {
    ShowResult(Parse<lan::LanRoundResult>(packet.bytes));
  }
}

void RoundClient::ShowOwnCards(const lan::LanHand& hand) {
  ownHand_->DestroyChildrenNow();
  results_->DestroyChildrenNow();
  AddCards(*ownHand_, hand);
  news_->text = hand.ranking();
}

void RoundClient::ShowResult(const lan::LanRoundResult& result) {
  results_->DestroyChildrenNow();
  for (auto& hand : result.hands()) {
    Object& row = CopyTree(*result_.prototype, *results_);
    row.FindDescendant("name")->Get<Label>()->text = PlayerText(PlayerName(hand.player_id())).EscapedForMarkup();
    row.FindDescendant("ranking")->Get<Label>()->text = hand.ranking();
    AddCards(*row.FindDescendant("cards"), hand);
  }
  // The best hand is first.
  const std::string winner = result.hands().empty() ? "" : PlayerName(result.hands(0).player_id());
  Print(LogType::Log, winner + " wins");
  news_->text = PlayerText(winner + " wins").EscapedForMarkup();
}

// ---- the host -------------------------------------------------------------------------------------
void RoundHost::SetupCallBack() {
  cache[WireName<lan::LanBuyIn>()] = [this](const PacketData& packet) { OnBuyIn(packet); };
}

void RoundHost::OnBuyIn(const PacketData& packet) {
  if (!networkPlayers.contains(packet.playerID)) return;
  participantIds_.insert(packet.playerID);
  StartHandIfPossible();
}

void RoundHost::OnPlayerLeave(int, const lan::LanPlayer& player) {
  const std::string id = PermanentPlayerId(player);
  // A player who already reconnected is still in networkPlayers.
  if (!networkPlayers.contains(id)) participantIds_.erase(id);
}

void RoundHost::StartHandIfPossible() {
  if (participantIds_.size() > 1 && !isHandRunning_) Start(PlayHand());
}

Routine RoundHost::PlayHand() {
  isHandRunning_ = true;
  struct Hand {
    lan::LanHand message;  // sent to its player after the deal, and to all players at the end
    CardRanking ranking;
  };
  std::vector<Hand> hands;
  Casino::Deck deck(Common::ACE, Common::KING);
  deck.Shuffle();
  for (auto& playerId : participantIds_) {
    if (deck.remainCards.size() < cardsPerPlayer) break;  // the remaining players get no cards
    CardList cards;
    while (cards.size() < cardsPerPlayer) cards.push_back(*deck.GetLastCard());
    Hand hand{.message = {}, .ranking = GetCardRank(cards)};
    hand.message.set_player_id(playerId);
    hand.message.set_ranking(PascalCaseEnumName(hand.ranking.handRanking));
    for (const Card& card : hand.ranking.fiveCardSet) hand.message.add_cards(card.GetName());
    hands.push_back(hand);
    HostSendPacketToPlayer(playerId, hand.message);
  }
  co_await 2s;  // time for the players to look at their cards
  std::erase_if(hands, [&](const Hand& hand) { return !participantIds_.contains(hand.message.player_id()); });
  std::ranges::stable_sort(
      hands, [](const Hand& a, const Hand& b) { return CompareXiToCardRanking(a.ranking, b.ranking) > 0; });
  lan::LanRoundResult result;
  for (auto& hand : hands) *result.add_hands() = hand.message;
  HostSendPacketToAll(result);
  isHandRunning_ = false;
}

}  // namespace plazio
