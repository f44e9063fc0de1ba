#include "games/tienlen/hand.h"

#include "core/sound_manager.h"
#include "games/tienlen/rules.h"

namespace plazio {

COMPONENT(TienlenHand)

static constexpr int lowestDepth = 20, draggedDepth = 40;

Vec2 TienlenHand::PlaceOf(size_t index) const {
  const Vec2 middle = object.position.Flat();
  return {middle.x + (index - (cards_.size() - 1) / 2.f) * step_, middle.y};
}

void TienlenHand::Clear() {
  for (auto& card : cards_) {
    if (card && card->isUsed) card->EndUse();
  }
  cards_.clear();
  selected_.clear();
  selectionChanged();
}

void TienlenHand::Set(std::vector<CardData> cards) {
  Clear();
  for (const CardData& card : cards) {
    CardUI& made = CardManager::GetFreeCard(card, object.position.Flat(), lowestDepth);
    made.object.scale = {scale_, scale_, 1};
    cards_.push_back(made);
  }
  Lay(0s);
}

void TienlenHand::Receive(const CardData& card, Vec2 from) {
  CardUI& made = CardManager::GetFreeCard(CardData::DefaultCard, from, draggedDepth + static_cast<int>(cards_.size()));
  cards_.push_back(made);
  made.ScaleTo(scale_, 0.1s).After(0.1s);
  const float x = object.position.x + (cards_.size() - 7.f) * step_;  // of thirteen
  made.MoveAnimation({x, object.position.y}, 0.2s).Then([&made, card] { made.Set(card); });
  SoundManager::PlaySound("e_ms_start");
}

void TienlenHand::Sort() {
  auto byNumber = [](const Ref<CardUI>& a, const Ref<CardUI>& b) { return SortTienlenCard(a->Get(), b->Get()); };
  std::ranges::stable_sort(cards_, byNumber);
  if (isSortedByKind_) {
    std::ranges::stable_sort(cards_, {},
                             [](const Ref<CardUI>& card) { return TienlenCardTypePower(card->Get().type); });
  }
  SoundManager::PlaySound("e_sort");
  Lay(0.1s);
}

void TienlenHand::SwitchSortCard() {
  isSortedByKind_ = !isSortedByKind_;
  Sort();
}

// ---- laying them out ----------------------------------------------------------------------------
void TienlenHand::Lay(Seconds time, const CardUI* except) {
  for (size_t i = 0; i < cards_.size(); ++i) {
    CardUI& card = *cards_[i];
    if (&card == except) continue;
    const bool isChosen = IsSelected(card);
    card.SetDepth(lowestDepth + static_cast<int>(i));
    card.ShowChosen(isChosen);
    const Vec2 place = PlaceOf(i) + Vec2{0, isChosen ? up_ : 0};
    if (time > 0s) {
      card.MoveAnimation(place, time).Then([this, &card] { Ready(card); });
    } else {
      card.StopMotions();
      card.object.position = place;
      Ready(card);
    }
  }
}

void TienlenHand::Ready(CardUI& card) {
  if (!isTouchable_) return;
  card.EnableTouch([this](CardUI& touched) { OnCardTouch(touched); });
  card.EnableDrag([this](CardUI& dragged) { OnCardDrag(dragged); }, [this](CardUI&) { Lay(0.1s); });
}

void TienlenHand::EnableTouch(bool isEnabled) {
  isTouchable_ = isEnabled;
  for (auto& card : cards_) isEnabled ? Ready(*card) : card->DisableTouch();
}

// ---- fingers ------------------------------------------------------------------------------------
void TienlenHand::OnCardTouch(CardUI& card) {
  if (!std::erase(selected_, card.Get())) selected_.push_back(card.Get());
  SoundManager::PlaySound("e_card_low");
  Lay(0.1s);
  selectionChanged();
}

void TienlenHand::OnCardDrag(CardUI& card) {
  card.SetDepth(draggedDepth);
  const Vec2 place = card.object.position.Flat();
  if (std::abs(place.y - object.position.y) > CardUI::normalSize.y) return;  // too far up to mean an order
  const float slot = (place.x - PlaceOf(0).x) / step_;
  const auto to = static_cast<size_t>(std::clamp(std::round(slot), 0.f, cards_.size() - 1.f));
  const auto from = static_cast<size_t>(std::ranges::find(cards_, &card, &Ref<CardUI>::Get) - cards_.begin());
  if (to == from || from == cards_.size()) return;
  cards_.erase(cards_.begin() + static_cast<long>(from));
  cards_.insert(cards_.begin() + static_cast<long>(to), card);
  Lay(0.1s, &card);
}

void TienlenHand::AllCardDown() {
  selected_.clear();
  SoundManager::PlaySound("e_card_low");
  Lay(0.1s);
  selectionChanged();
}

CardUI* TienlenHand::RemoveThrowCard(const CardData& data) {
  auto found = std::ranges::find_if(cards_, [&](const Ref<CardUI>& card) { return card->Get() == data; });
  if (found == cards_.end()) return nullptr;
  CardUI& card = **found;
  cards_.erase(found);
  std::erase(selected_, data);
  card.DisableTouch();
  card.ShowChosen(false);
  selectionChanged();
  return &card;
}

std::vector<CardData> TienlenHand::Cards() const {
  std::vector<CardData> cards;
  for (auto& card : cards_) cards.push_back(card->Get());
  return cards;
}

std::vector<CardData> TienlenHand::Selected() const { return selected_; }

}  // namespace plazio
