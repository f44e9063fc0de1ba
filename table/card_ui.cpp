#include "table/card_ui.h"

#include "core/sound_manager.h"

namespace plazio {

COMPONENT(CardUI)
COMPONENT(CardManager)

std::string FacePicture(const CardData& card) {
  if (card.IsDefaultCard()) return "card-back";
  static const char* const numbers[] = {"a", "2", "3", "4", "5", "6", "7", "8", "9", "10", "j", "q", "k"};
  static const char* const shapes[] = {"heart", "diamond", "club", "spade"};
  return std::string("card-") + numbers[int(card.number)] + "-" + shapes[int(card.type)];
}

void CardUI::Set(const CardData& card) {
  data_ = card;
  face_->picture = FacePicture(card);
}

void CardUI::SetMark(Mark mark) {
  static const char* const pictures[] = {"", "card-dim", "card-win", "card-lit"};
  mark_->object.SetActive(mark != Mark::None);
  mark_->picture = pictures[int(mark)];
}

Motion CardUI::MoveAnimation(Vec2 place, Seconds time, Seconds delay) {
  DisableTouch();
  return MoveTo(place, time).After(delay).With(OutQuad);
}

void CardUI::OpenFlip(const CardData& face, Seconds delay) {
  DisableTouch();
  SoundManager::PlaySound("fx_showcard");
  const Vec3 turn = object.turn;
  TurnTo({turn.x, 90, turn.z}, flipTime / 2).After(delay).With(Linear).Then([this, face, turn] {
    Set(face);
    object.turn.y = -90;
    TurnTo({turn.x, 0, turn.z}, flipTime / 2).With(Linear);
  });
}

// ---- fingers ------------------------------------------------------------------------------------
void CardUI::OnActive() {
  Listen(object.Get<Button>()->clicked, &CardUI::OnTouch);
  Drag& drag = *object.Get<Drag>();
  Listen(drag.dragged, &CardUI::OnDrag);
  Listen(drag.ended, &CardUI::OnDrop);
}

void CardUI::EnableDrag(EventCallback dragged, EventCallback dropped) {
  dragged_ = std::move(dragged);
  dropped_ = std::move(dropped);
  object.Get<Drag>()->enabled = true;
}

void CardUI::DisableTouch() {
  touched_ = dragged_ = dropped_ = {};
  object.Get<Drag>()->enabled = false;
}

void CardUI::OnTouch() {
  if (auto call = touched_) call(*this);  // which may take the card away
}
void CardUI::OnDrag(Vec2) {
  if (auto call = dragged_) call(*this);
}
void CardUI::OnDrop() {
  if (auto call = dropped_) call(*this);
}

void CardUI::EndUse() {
  StopMotions();
  DisableTouch();
  SetMark(Mark::None);
  ShowChosen(false);
  object.turn = {};
  object.scale = {1, 1, 1};
  object.Get<Panel>()->alpha = 1;
  RecycleMono::EndUse();
}

CardUI& CardManager::GetFreeCard(const CardData& card, Vec2 place, int depth) {
  CardManager& self = *Instance();
  CardUI& free = self.pool_.GetFreeObject<CardUI>(self.object);
  free.object.SetActive(true);
  free.object.position = place;
  free.DisableTouch();
  free.SetDepth(depth);
  free.Set(card);
  return free;
}

}  // namespace plazio
