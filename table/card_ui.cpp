#include "table/card_ui.h"

#include "core/sound_manager.h"

namespace plazio {

COMPONENT(CardUI)
COMPONENT(CardManager)

std::string CardPictureName(const CardData& card) {
  if (card.type >= CardShape::None) return "card-back";  // above None if the server sent an invalid card
  static const char* const numbers[] = {"a", "2", "3", "4", "5", "6", "7", "8", "9", "10", "j", "q", "k"};
  static const char* const shapes[] = {"heart", "diamond", "club", "spade"};
  return std::string("card-") + numbers[int(card.number)] + "-" + shapes[int(card.type)];
}

Routine CardManager::PreloadFaces() {
  co_await NextFrame();  // the first drawing of a scene clears all loaded pictures
  constexpr int back = -1;
  for (int card = back; card < 52; ++card) Screen::current->pictures.Get(CardPictureName(CardData(card)));
}

void CardUI::Set(const CardData& card) {
  data_ = card;
  face_->picture = CardPictureName(card);
}

void CardUI::ShowMark(bool isShow, const char* picture) {
  mark_->picture = picture;
  mark_->object.SetActive(isShow);
}

void CardUI::ShowDimMark(bool isShow) { ShowMark(isShow, "card_dim"); }
void CardUI::ShowWinMark(bool isShow) { ShowMark(isShow, "card_win"); }
void CardUI::ShowHightlight(bool isShow) { ShowMark(isShow, "card_jocbo"); }

void CardUI::DiscardSelect(bool isSelect) {
  if (!discardSelect_ || !discardHover_) return;
  discardHover_->object.SetActive(false);
  discardSelect_->object.SetActive(isSelect);
}

void CardUI::DiscardHover(bool isHover) {
  if (!discardSelect_ || !discardHover_) return;
  discardHover_->object.SetActive(isHover && discardSelect_->object.IsActiveSelf());
}

// ---- animations ---------------------------------------------------------------------------------
Tween CardUI::MoveAnimation(Vec2 target, Seconds time, Seconds delay) {
  DisableTouch();
  return MoveTo(target, time).After(delay).With(OutQuad);
}

void CardUI::PlayPingPong(Vec2 target, Seconds playTime, Seconds delay, Seconds restTime, EventCallback atTarget,
                          EventCallback atEnd) {
  const Vec2 offset = target - object.position.Flat();
  MoveAnimation(target, playTime / 2, delay).Then([=, this] {
    if (atTarget) atTarget(*this);
    // The card may have moved with its seat, so it can't return to its old position.
    MoveAnimation(object.position.Flat() - offset, playTime / 2, restTime).Then([=, this] {
      if (atEnd) atEnd(*this);
    });
  });
}

Seconds CardUI::OpenFlip(const CardData& face, Seconds delay, EventCallback onFaceShown) {
  CancelCalls(&CardUI::Flip);
  if (delay > 0s) {
    CallLater(delay, &CardUI::Flip, face, std::move(onFaceShown));
  } else {
    Flip(face, std::move(onFaceShown));
  }
  return delay + flipTime;
}

void CardUI::Flip(CardData face, EventCallback onFaceShown) {
  DisableTouch();
  SoundManager::PlaySound("fx_showcard");
  auto turnTo = [this](float degrees) {  // changes only the y axis, so that a tilted card stays tilted
    return StartTween(object, std::span(&object.rotation.y, 1), std::span(&degrees, 1), flipTime / 2).With(Linear);
  };
  turnTo(90).Then([this, turnTo, face, onFaceShown] {
    Set(face);
    if (onFaceShown) onFaceShown(*this);
    object.rotation.y = -90;  // from 90 to 180 degrees, the new face would be mirrored
    turnTo(0);
  });
}

void CardUI::ShowResultEffect(Vec2 target, Seconds playTime, Seconds delay, const CardData& face) {
  PlayPingPong(target, playTime, delay, /*restTime=*/0.1s, [face](CardUI& card) {
    if (!face.IsDefaultCard()) card.Set(face);
    card.SetHiddenMode(false);
  });
}

Seconds CardUI::ShowJocboEffect(Seconds delay) {
  constexpr Seconds playTime = 0.2s;
  ShowWinMark(false);
  PlayPingPong(object.position.Flat() + Vec2{0, 10}, playTime, delay, /*restTime=*/0s, /*atTarget=*/{},
               [](CardUI& card) { card.ShowWinMark(true); });
  return delay + playTime;
}

void CardUI::AllAnimationCancle() {
  CancelCalls(&CardUI::Flip);
  StopObjectTweens();
  object.rotation.y = 0;
}

// ---- touch input --------------------------------------------------------------------------------
void CardUI::OnActive() {
  ListenUntilInactive(object.Get<Button>()->clicked, &CardUI::OnBtn);
  Drag& drag = *object.Get<Drag>();
  ListenUntilInactive(drag.moved, &CardUI::NotifyDragged);
  ListenUntilInactive(drag.ended, &CardUI::NotifyDropped);
}

void CardUI::EnableDrag(EventCallback dragged, EventCallback dropped) {
  dragged_ = std::move(dragged);
  dropped_ = std::move(dropped);
  object.Get<Drag>()->enabled = true;
}

void CardUI::DisableTouch() {
  tapped_ = dragged_ = dropped_ = {};
  object.Get<Drag>()->enabled = false;
}

void CardUI::OnBtn() {
  const EventCallback touched = std::exchange(tapped_, {});
  if (touched) touched(*this);
}
void CardUI::NotifyDragged() {
  const EventCallback dragged = dragged_;  // a copy, since the call may return the card to the pool
  if (dragged) dragged(*this);
}
void CardUI::NotifyDropped() {
  const EventCallback dropped = dropped_;
  if (dropped) dropped(*this);
}

// ---- the pool -----------------------------------------------------------------------------------
void CardUI::EndUse() {
  AllAnimationCancle();
  DisableTouch();
  object.Get<Drag>()->CancelTouch();  // the object may become another card in the same frame
  ShowWinMark(false);                 // also hides the other marks
  SetHiddenMode(false);
  ShowSelected(false);
  DiscardSelect(false);
  SetColor({});
  object.rotation = {};
  object.scale = {1, 1, 1};
  object.Get<Panel>()->alpha = 1;
  RecycleMono::EndUse();
}

CardUI& CardManager::GetFreeCard(const CardData& card, Vec2 position, int depth) {
  CardManager& self = *Instance();
  // Taps go to the object that the player saw shortly before. So after a reconnect, it should show the same card.
  const auto hasShownCard = [&](const RecycleMono& unused) {
    return dynamic_cast<const CardUI&>(unused).Get() == card;
  };
  CardUI& free = self.pool_.GetFreeObject<CardUI>(self.object, hasShownCard);
  free.object.SetActive(true);
  free.object.position = position;
  free.DisableTouch();
  free.SetDepth(depth);
  free.Set(card);
  return free;
}

void CardManager::SetCardPositionToDeck(CardUI& card) {
  card.object.SetWorldPosition(Instance()->object.WorldPosition());
}

}  // namespace plazio
