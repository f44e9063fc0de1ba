#include "games/tienlen/effects.h"

#include "core/localizing.h"
#include "core/sound_manager.h"
#include "protocol/numbers.h"
#include "widgets/small_effects.h"

namespace plazio {

COMPONENT(TienlenEffectManager)

// ---- phases of a hand ---------------------------------------------------------------------------
void TienlenEffectManager::Initialize() {
  EffectManager::Initialize();
  HideEffectsExceptCards();
  TableCards().Initialize();
}

void TienlenEffectManager::HideEffectsExceptCards() {
  HideBomb();
  HideRankEffect();
  playerJocboPool_.AllEndUse();
  drawGameEffect_->Hide();
}

void TienlenEffectManager::SetRoundEnd() {
  HideBomb();
  TableCards().SetRoundEnd();
}

void TienlenEffectManager::SetGameResult() {
  HideBomb();
  TableCards().SetGameResult();
}

void TienlenEffectManager::SetGameResultEnd() {
  EffectManager::SetGameResultEnd();
  HideEffectsExceptCards();
  TableCards().SetGameResultEnd();
}

void TienlenEffectManager::SetRoomInfo(const Tienlen::TienLenRoomInfo& room, int bombClientIndex,
                                       const std::vector<CardData>& tableCards) {
  SetBomb(bombClientIndex, room.bomb_multi());
  // The message doesn't say who played the beaten cards, so they are shown only if they all lie in one row.
  if (UseAllBombCard()) TableCards().ShowCatchedCard(CardData::ConvertCardList(room.bomb_cards()), /*clientIndex=*/-1);
  TableCards().ShowThrowCard(tableCards);
}

// ---- a play -------------------------------------------------------------------------------------
Routine TienlenEffectManager::ThrowCard(Ref<TienlenPlayerUI> throwPlayer, std::vector<CardData> cards,
                                        std::vector<CardData> catchedCards) {
  if (cards.empty()) co_return;
  co_await TableCards().CoShowCatchedCard(std::move(catchedCards));
  co_await TableCards().CoThrowCard(throwPlayer, cards);
  if (throwPlayer->IsUser()) {
    throwPlayer->ForUserUI().ClearSelectCardList(cards);
    throwPlayer->SyncCardListAndUI(/*isAnimation=*/true);
  }
  TableCards().lastPlayerClientIndex = throwPlayer->clientIndex;
}

// ---- bombs --------------------------------------------------------------------------------------
void TienlenEffectManager::SetBomb(int clientIndex, int multiple) {
  if (clientIndex < 0 || multiple <= 0) return;
  bombSetEffect_->ShowAnimation(multiple);
  bombSetEffect_->object.SetParent(*bombPosition_.at(clientIndex));
  bombSetEffect_->object.position = {};
  bombSetEffect_->object.scale = {1, 1, 1};
}

Routine TienlenEffectManager::ShowBombAnimation(Tienlen::BombInfo bomb, Ref<TienlenPlayerUI> from,
                                                Ref<TienlenPlayerUI> to) {
  switch (ParseBombState(bomb.bomb_sate())) {
    case BombState::Set: co_await ThrowBombAnimation(from, to, bomb.multi()); break;
    case BombState::Fire:
      co_await FireBomb(from, to, bomb.multi());
      // No message contains the new balances before the end of the hand.
      from->SetGameMoney(SaturatingAdd(from->player.gameMoney, bomb.bomb_money()));
      to->SetGameMoney(SaturatingAdd(to->player.gameMoney, SaturatingMultiply(bomb.bomb_money(), -1)));
      co_await ShowBombMoney(from->clientIndex, to->clientIndex, bomb.bomb_money(), bomb.multi());
      break;
    case BombState::None: break;
  }
}

void TienlenEffectManager::ShowBombSenderAnimation(const PlayerUI& player) {
  bombSenderEffect_->object.position = BombPosition(player.clientIndex);
  bombSenderEffect_->ShowAnimation();
}

Routine TienlenEffectManager::ThrowBombAnimation(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple) {
  constexpr Seconds BombCreateTime = 0.15s, BombMoveTime = 0.3s, BombDelayTime = 0.5s;
  constexpr Vec2 besideLastCard{70, -50};
  if (multiple <= 0) co_return;
  ShowBombSenderAnimation(*from);
  if (!TableCards().IsLastPlayVisible()) {  // there is no play from which the bomb could fly
    SetBomb(to->clientIndex, multiple);
    co_return;
  }
  bombSetEffect_->Show(multiple);
  Object& bomb = bombSetEffect_->object;
  bomb.SetParent(*bombPosition_.at(to->clientIndex));
  bomb.position = TableCards().GetLastCardPosition() + besideLastCard - BombPosition(to->clientIndex);
  bomb.scale = {3, 3, 1};
  co_await bombSetEffect_->ScaleTo(1, BombCreateTime);
  if (CameraShake::_instance) CameraShake::_instance->Action(/*strength=*/0.1f, 0.3s);
  co_await bombSetEffect_->MoveTo({}, BombMoveTime).After(BombDelayTime);
  SetBomb(to->clientIndex, multiple);
}

Routine TienlenEffectManager::FireBomb(Ref<TienlenPlayerUI>, Ref<TienlenPlayerUI> to, int multiple) {
  bombSetEffect_->Hide();
  SoundManager::PlaySound("boom");
  Object& boom = bombFireEffect_->object;
  bombFireEffect_->ShowAnimation(multiple, [self = bombFireEffect_] { self->Hide(); });
  boom.position = BombPosition(to->clientIndex);
  boom.scale = {0.4f, 0.4f, 1};
  const Seconds time(bombFireEffect_->GetAnimationTime());
  bombFireEffect_->ScaleTo(1.3f, time).With(OutQuad);
  co_await time;
}

Seconds TienlenEffectManager::ShowBombMoney(int winnerClientIndex, int loserClientIndex, int64_t money, int) {
  for (int clientIndex : {winnerClientIndex, loserClientIndex}) {
    auto& text = bombMoneyPool_.GetFreeObject<RoomMoneyAnimation>(*bombMoneyParent_.at(clientIndex));
    text.object.position = {};
    text.ShowAnimation(clientIndex == winnerClientIndex ? money : SaturatingMultiply(money, -1));
  }
  return 1s;
}

void TienlenEffectManager::HideBomb() {
  bombSenderEffect_->Hide();
  bombSetEffect_->Hide();
  bombFireEffect_->Hide();
  bombMoneyPool_.AllEndUse();
}

// ---- result -------------------------------------------------------------------------------------
void TienlenEffectManager::ShowRankEffect(int clientIndex, TienlenRank rank) {
  if (clientIndex < 0 || rank == TienlenRank::None) return;
  RecycleMono::Manager* pool = &rankEffectPool_;
  if (rank == TienlenRank::Win) pool = &winEffectPool_;
  if (rank == TienlenRank::Lose) pool = &loseEffectPool_;
  auto& badge = pool->GetFreeObject<TienlenRankEffect>(*playerPosProfile_.at(clientIndex));
  badge.object.position = {};
  badge.object.scale = {1, 1, 1};
  badge.Show(rank);
}

void TienlenEffectManager::HideRankEffect() {
  winEffectPool_.AllEndUse();
  loseEffectPool_.AllEndUse();
  rankEffectPool_.AllEndUse();
}

Routine TienlenEffectManager::ShowSpecialEffect(Ref<TienlenPlayerUI> winner, Tienlen::GameResultInfo result,
                                                TienlenJocbo jocbo) {
  if (jocbo == TienlenJocbo::None) co_return;
  co_await TableCards().CoThrowCardOnResult(
      winner, CardData::ConvertCardList(result.handstrength().handstrength_cards()), jocbo);
}

Seconds TienlenEffectManager::ShowPlayerJocboEffect(const PlayerUI& player, TienlenJocbo jocbo) {
  auto& name = playerJocboPool_.GetFreeObject<RecycleMono>(*jocboPosition_.at(player.clientIndex));
  name.object.SetActive(true);
  name.object.position = {};
  name.object.GetInTree<Label>()->text = Translate(OutrightWinNameKey(jocbo));
  Animator& animator = *name.object.GetInTree<Animator>();
  animator.Play();
  return Animator::ClipDuration(animator.clip);
}

}  // namespace plazio
