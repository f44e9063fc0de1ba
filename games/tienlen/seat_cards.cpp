// The cards of a seat: dealing, selecting, sorting, playing, and showing them at the end.
#include "core/sound_manager.h"
#include "games/tienlen/rules.h"
#include "games/tienlen/seat.h"
#include "toolkit/logger.h"

namespace plazio {

static constexpr int lowestOwnCardDepth = 20, draggedCardDepth = 40;

Seconds TienlenPlayerUI::ReceiveCard(CardUI& card, const CardData& data) {
  constexpr Seconds CardReceiveTime = 0.2s;
  cardList_.push_back(card);
  card.ScaleTo(cardSpaceInfo_.cardScale, 0.1s).After(0.1s);
  card.MoveAnimation(UnselectedPositionOf(card), CardReceiveTime).Then([this, &card, data] {
    OnCardMoveComplete(card);
    card.Set(data);
  });
  SoundManager::PlaySound("e_ms_start");
  return CardReceiveTime;
}

Vec2 TienlenPlayerUI::UnselectedPositionOf(const CardUI& card) const {
  const bool isBeingDealt = std::ranges::any_of(cardList_, [](auto& any) { return any->Get().IsDefaultCard(); });
  // `isBeingDealt` is also true for other players' hidden cards, but only the local player's row depends on `count`.
  const int count = isBeingDealt ? fullHandSize : static_cast<int>(cardList_.size());
  return CardGroupPos() + cardSpaceInfo_.GetCardPosition(static_cast<int>(IndexOf(card)), /*isDie=*/false, count);
}

void TienlenPlayerUI::OnCardMoveComplete(CardUI& card) {
  const size_t slot = IndexOf(card);
  if (slot == cardList_.size()) return;
  card.SetDepth((IsUser() ? lowestOwnCardDepth : lowestCardDepth) + static_cast<int>(slot));
  card.object.scale = {cardSpaceInfo_.cardScale, cardSpaceInfo_.cardScale, 1};
  card.object.rotation.z = !IsUser() && slot == 0 ? 8 : 0;  // the lowest card of a pile is slightly rotated
  EnableCardInput(card);
}

void TienlenPlayerUI::EnableCardInput(CardUI& card) {
  if (!IsUser() || !IsPlaying()) return;
  card.EnableTouch([this](CardUI& touched) { OnCardTouch(touched); });
  card.EnableDrag([this](CardUI& dragged) { OnCardDrag(dragged); }, [this](CardUI& dropped) { OnCardDrop(dropped); });
}

// ---- the local player's cards -------------------------------------------------------------------
void TienlenPlayerUI::SyncCardListAndUI(bool isAnimation) {
  for (auto& cardRef : cardList_) {
    CardUI& card = *cardRef;
    const bool isBeingDealt = card.Get().IsDefaultCard();  // the card is turned over when it arrives
    const Drag& drag = *card.object.Get<Drag>();
    const bool isDragged = drag.enabled && Input::current->IsDragged(drag);
    if (isBeingDealt || isDragged) continue;
    const bool isSelected = ForUserUI().IsSelectedCard(card);
    const Vec2 position = UnselectedPositionOf(card) + Vec2{0, isSelected ? cardUp_ : 0};
    card.ShowSelected(isSelected);
    if (isAnimation) {
      card.MoveAnimation(position, 0.1s).Then([this, &card] { OnCardMoveComplete(card); });
      EnableCardInput(card);  // MoveAnimation has disabled the input
    } else {
      card.AllAnimationCancle();
      card.object.position = position;
      OnCardMoveComplete(card);
    }
  }
}

void TienlenPlayerUI::SortCard(bool isAnimation) {
  auto byNumber = [](const Ref<CardUI>& a, const Ref<CardUI>& b) { return SortTienlenCard(a->Get(), b->Get()); };
  std::ranges::stable_sort(cardList_, byNumber);
  if (currentSortType_ == SortType::Kind) {
    std::ranges::stable_sort(cardList_, {},
                             [](const Ref<CardUI>& card) { return TienlenCardTypePower(card->Get().type); });
  }
  SoundManager::PlaySound("e_sort");
  SyncCardListAndUI(isAnimation);
}

void TienlenPlayerUI::SwitchSortCard() {
  currentSortType_ = currentSortType_ == SortType::Number ? SortType::Kind : SortType::Number;
  SortCard(/*isAnimation=*/true);
}

void TienlenPlayerUI::AllCardDown() {
  SoundManager::PlaySound("e_card_low");
  SyncCardListAndUI(/*isAnimation=*/true);
}

TienlenPlayerUI::OrderAndSelection TienlenPlayerUI::GetOrderAndSelection() const {
  if (!ForUserUI().CanSortCards()) return {};
  return {.order = Cards(), .selection = ForUserUI().Selected()};
}

void TienlenPlayerUI::RestoreOrderAndSelection(const OrderAndSelection& earlier) {
  const auto positionInOrder = [&](const Ref<CardUI>& card) { return std::ranges::find(earlier.order, card->Get()); };
  const auto isNew = [&](const Ref<CardUI>& card) { return positionInOrder(card) == earlier.order.end(); };
  if (std::ranges::any_of(cardList_, isNew)) return;  // a new hand has since been dealt
  std::ranges::sort(cardList_, {}, positionInOrder);
  for (const CardData& data : earlier.selection) {
    if (CardUI* card = GetCard(data)) ForUserUI().OnSelectCard(*card);
  }
  SyncCardListAndUI(/*isAnimation=*/false);
}

void TienlenPlayerUI::OnCardTouch(CardUI& card) {
  ForUserUI().OnSelectCard(card);
  SoundManager::PlaySound("e_card_low");
  SyncCardListAndUI(/*isAnimation=*/true);  // also closes the gaps of cards that were played
}

void TienlenPlayerUI::OnCardDrag(CardUI& dragged) {
  Vec3& position = dragged.object.position;
  const Vec2 low = CardGroupPos() + cardMoveAreaLow_, high = CardGroupPos() + cardMoveAreaHigh_;
  position.x = std::clamp(position.x, low.x, high.x);
  position.y = std::clamp(position.y, low.y, high.y);
  const size_t from = IndexOf(dragged);
  if (from == cardList_.size()) return;
  dragged.SetDepth(draggedCardDepth);
  const float cardHeight = CardUI::normalSize.y * cardSpaceInfo_.cardScale;
  const auto distance = [&](size_t slot) { return std::abs(UnselectedPositionOf(*cardList_[slot]).x - position.x); };
  size_t to = 0;
  for (size_t slot = 1; slot < cardList_.size(); ++slot) {
    if (distance(slot) < distance(to)) to = slot;
  }
  const bool isInRow = std::abs(position.y - cardList_[to]->object.position.y) < cardHeight;
  if (to == from || !isInRow) return;
  cardList_.erase(cardList_.begin() + static_cast<long>(from));
  cardList_.insert(cardList_.begin() + static_cast<long>(to), dragged);
  SyncCardListAndUI(/*isAnimation=*/false);
}

void TienlenPlayerUI::OnCardDrop(CardUI&) { SyncCardListAndUI(/*isAnimation=*/false); }

// ---- to the table -------------------------------------------------------------------------------
CardUI* TienlenPlayerUI::GetCard(const CardData& data) const {
  const auto found = std::ranges::find(cardList_, data, [](const Ref<CardUI>& card) { return card->Get(); });
  return found == cardList_.end() ? nullptr : found->Get();
}

CardUI* TienlenPlayerUI::RemoveThrowCard(const CardData& data) {
  StopTimer();
  CardUI* card = GetCard(data);
  if (!card && !IsUser() && !cardList_.empty()) card = cardList_.back().Get();  // other players' cards are face-down
  if (!card) return nullptr;
  std::erase(cardList_, card);
  card->DisableTouch();
  card->ShowSelected(false);
  RefreshCardCount();
  if (!cardList_.empty()) return card;
  LayOutOwnResult();
  ShowCardCount(false);
  if (IsUser()) ForUserUI().ButtonSetInitialize();
  return card;
}

// ---- result -------------------------------------------------------------------------------------
Seconds TienlenPlayerUI::ResultOpenCard(const std::vector<CardData>& cards, const std::vector<CardData>& jocboList,
                                        bool isShowCardCount) {
  constexpr Seconds OpenCardInterval = 0.07s, OpenCardEffectTime = 0.1s;
  if (cards.empty()) return 0s;
  while (cardList_.size() < cards.size()) SetCard(CardData::DefaultCard);
  while (cardList_.size() > cards.size()) {
    cardList_.back()->EndUse();
    cardList_.pop_back();
  }
  if (isShowCardCount) {
    ShowCountBadgeAtRevealedCards();
    RefreshCardCount(0);
  }
  std::vector<CardData> sorted = cards;
  if (!IsUser()) std::ranges::stable_sort(sorted, SortTienlenCard);
  for (size_t k = 0; k < sorted.size(); ++k) {
    const auto isSame = [&](const Ref<CardUI>& card) { return card->Get() == sorted[k]; };
    // The local player's cards are already face-up, in an order of their own.
    const auto faceUp = std::ranges::find_if(cardList_, isSame);
    const size_t index = faceUp == cardList_.end() ? k : static_cast<size_t>(faceUp - cardList_.begin());
    const bool isHighlighted = std::ranges::count(jocboList, sorted[k]) > 0;
    const int openCardCount = isShowCardCount ? static_cast<int>(k) + 1 : -1;
    OpenCard(index, sorted[k], isHighlighted, k * OpenCardInterval, openCardCount);
  }
  return sorted.size() * OpenCardInterval + OpenCardEffectTime;
}

// The pile spreads towards the centre of the table, with the lowest card on the left.
Vec2 TienlenPlayerUI::OpenCardPosition(size_t index) const {
  const bool isRight = cardSpaceInfo_.pivot == Pivot::Right;
  return GetCardPosition(static_cast<int>(isRight ? cardList_.size() - 1 - index : index), /*isDie=*/true);
}

void TienlenPlayerUI::CloseRevealedCardGaps() {
  for (size_t i = 0; i < cardList_.size(); ++i) cardList_[i]->MoveAnimation(OpenCardPosition(i), 0.1s);
  if (countBadge_->object.IsActive() && !cardList_.empty()) ShowCountBadgeAtRevealedCards();
}

void TienlenPlayerUI::OpenCard(size_t index, const CardData& data, bool isHighlighted, Seconds delay,
                               int openCardCount) {
  CardUI& card = *cardList_[index];
  auto onFaceShown = [this, isHighlighted, openCardCount](CardUI& shown) {
    if (openCardCount >= 0) RefreshCardCount(openCardCount);
    shown.ShowHightlight(isHighlighted);
  };
  const bool isFaceUp = !card.Get().IsDefaultCard();
  if (isFaceUp) {
    card.PlayPingPong(card.object.position.Flat() + Vec2{0, 16}, 0.1s, delay, /*restTime=*/0s, /*atTarget=*/{},
                      onFaceShown);
    return;
  }
  constexpr float openScale = 0.52f;
  if (!IsUser()) {  // the local player's cards are turned over where they are
    card.object.rotation.z = 0;
    card.ScaleTo(openScale, 0.1s).After(delay);
    card.MoveAnimation(OpenCardPosition(index), 0.1s, delay);
  }
  card.OpenFlip(data, delay, onFaceShown);
}

}  // namespace plazio
