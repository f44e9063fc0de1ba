#include "games/tienlen/seat.h"

#include "core/sound_manager.h"
#include "games/tienlen/network.h"
#include "games/tienlen/rules.h"

namespace plazio {

COMPONENT(TienlenPlayerUI)

static constexpr float pileScale = 0.42f, openScale = 0.52f, openStep = 25;
static constexpr int openDepth = 12, flyingDepth = 60;

PlayerUI::Data TienlenPlayerUI::Read(const Tienlen::TienLenRoomPlayerInfo& info) {
  Data data;
  data.seatIndex = info.seat_index();
  data.userId = info.user_id();
  data.plazioId = info.plazio_id();
  data.nickname = info.nickname();
  data.photoPath = info.photo_path();
  data.level = info.level();
  data.state = ParsePlayerState(info.player_type());
  data.gameMoney = info.game_money();
  data.sex = info.sex();
  data.isExitReserve = info.is_exit_reserve();
  data.isDisconnect = info.is_disconnect();
  data.handCards = CardData::ConvertCardList(info.hand_cards());
  return data;
}

void TienlenPlayerUI::SitDown(const Data& data) {
  PlayerUI::SitDown(data);
  SetHand(data.handCards);
}

void TienlenPlayerUI::Reset() {
  PlayerUI::Reset();
  SetGameResultEnd();
}

void TienlenPlayerUI::SetGameStart() {
  SetGameResultEnd();
  if (IsUser()) hand_->EnableTouch(true);
}

void TienlenPlayerUI::SetGameResultEnd() {
  if (IsUser()) result_->position = {};
  rank = 0;
  HidePass();
  ShowCardSum({});
  ShowRank(0);
  HideMoney();
  for (auto& card : std::exchange(opened_, {})) {
    if (card && card->isUsed) card->EndUse();
  }
  SetHand({});
}

// ---- cards --------------------------------------------------------------------------------------
void TienlenPlayerUI::RefreshCardCount() {
  if (IsUser()) return;
  pile_->SetActive(cardCount_ > 0);
  cardCountLabel_->text = std::to_string(cardCount_);
}

void TienlenPlayerUI::SetHand(const std::vector<CardData>& cards) {
  cardCount_ = cards.size();
  RefreshCardCount();
  if (IsUser()) hand_->Set(cards);
}

void TienlenPlayerUI::ReceiveCard(const CardData& card, Vec2 from) {
  if (IsUser()) return hand_->Receive(card, from);
  CardUI& flying = CardManager::GetFreeCard(CardData::DefaultCard, from, flyingDepth);
  ++cardCount_;  // already his: when the player comes back in the middle of it, his hand is set anew
  flying.ScaleTo(pileScale, 0.1s).After(0.1s);
  flying.MoveAnimation(pile_->position.Flat() + object.position.Flat(), 0.2s).Then([this, &flying] {
    flying.EndUse();
    RefreshCardCount();
  });
}

CardUI& TienlenPlayerUI::RemoveThrowCard(const CardData& data) {
  if (IsUser()) {
    if (CardUI* card = hand_->RemoveThrowCard(data)) return *card;
    return CardManager::GetFreeCard(data, hand_->object.position.Flat(), flyingDepth);
  }
  if (cardCount_) --cardCount_;
  RefreshCardCount();
  CardUI& card =
      CardManager::GetFreeCard(CardData::DefaultCard, pile_->position.Flat() + object.position.Flat(), flyingDepth);
  card.object.scale = {pileScale, pileScale, 1};
  return card;
}

void TienlenPlayerUI::ShowCardSum(const std::vector<CardData>& cards) {
  int sum = 0;
  for (const CardData& card : cards) sum += TienlenCardNumPower(card.number);
  cardSum_->text = std::to_string(sum);
  cardSum_->object.Parent()->SetActive(sum > 0);
}

float TienlenPlayerUI::ResultOpenCard(const std::vector<CardData>& cards) {
  if (IsUser()) result_->position = cards.empty() ? Vec2{} : Vec2{250, 150};  // beside those that he has left
  if (IsUser() || cards.empty()) return 0;                                    // his own lie open already
  cardCount_ = 0;
  const Vec2 first = pile_->position.Flat() + object.position.Flat();
  const bool isRight = pile_->position.x < 0;  // they grow towards the middle
  std::vector<CardData> sorted = cards;
  std::ranges::stable_sort(sorted, SortTienlenCard);
  for (size_t i = 0; i < sorted.size(); ++i) {
    const float shift = isRight ? -openStep * (sorted.size() - 1 - i) : openStep * i;
    CardUI& card = CardManager::GetFreeCard(CardData::DefaultCard, first + Vec2{shift, -2}, openDepth + int(i));
    card.object.scale = {openScale, openScale, 1};
    card.OpenFlip(sorted[i], i * 0.07s);
    opened_.push_back(card);
  }
  RefreshCardCount();
  return cards.size() * 0.07f + 0.1f;
}

// ---- turns --------------------------------------------------------------------------------------
void TienlenPlayerUI::SetTurnStart(float maxTime, float flowTime) {
  if (!IsUser()) return StartTimer(maxTime, flowTime);
  SoundManager::PlaySound(IsWoman(player.sex) ? "22031" : "21031");
  StartTimer(maxTime, flowTime, [this] {
    TienlenNetworkManager::Instance()->SendThrowCard({}, true);
    userUI_->EndTurn();
  });
}

void TienlenPlayerUI::ShowPass(bool isAnimation) {
  pass_->object.SetActive(true);
  if (IsUser()) userUI_->OfferResume(GetStraight4Pair(hand_->Cards()));
  if (!isAnimation) return;
  pass_->object.scale = {1.5f, 1.5f, 1};
  pass_->ScaleTo(1, 0.2s);
  SoundManager::PlaySound(IsWoman(player.sex) ? "21062" : "21061");
}

void TienlenPlayerUI::SetDie() {
  player.state = PlayerState::DIE;
  if (IsUser()) userUI_->SetGameResult();
}

void TienlenPlayerUI::ShowRank(int place) {
  place_->object.SetActive(place > 0);
  if (IsUser()) glow_->object.SetActive(place == 1);
  if (!place) return;
  place_->picture = "place-" + std::to_string(place);
  place_->Punch({0.5f, 0.5f}, 0.3s);
}

}  // namespace plazio
