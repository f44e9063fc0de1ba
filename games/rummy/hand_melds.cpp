// Melds among a player's cards: stolen ones, and those that could be laid down. Shows both with frames and marks.
#include "games/rummy/hand.h"
#include "games/rummy/rules_bot.h"

namespace plazio {

// ---- lookups ------------------------------------------------------------------------------------
RummyCards RummySeatCardsUI::GetUnmeldCardlist() const {
  return CardsOutside(cardMelds, GetListCardFromIDs(cardsInfo_));
}

std::vector<RummyMeld> RummySeatCardsUI::GetStolenMelds() const {
  std::vector<RummyMeld> melds;
  std::ranges::copy_if(cardMelds, std::back_inserter(melds),
                       [](const RummyMeld& meld) { return meld.GetStolendCard(); });
  return melds;
}

std::optional<RummyCard> RummySeatCardsUI::GetHighestCardRankInfo() const {
  return ChooseDiscard(GetListCardFromIDs(cardsInfo_), GetStolenMelds());
}

void RummySeatCardsUI::DoNormalSortCardAnimate(bool isResortUnmeldsList, bool isSortDependOnRank, Callback callback) {
  CardIds order;
  const auto add = [&](const RummyCards& cards) {
    const CardIds ids = GetListIDFromCards(cards);
    order.insert(order.end(), ids.begin(), ids.end());
  };
  for (const RummyMeld& meld : cardMelds) add(meld.rummyCards);
  const RummyCards unmelded = GetUnmeldCardlist();
  add(isResortUnmeldsList ? GetNormalSortedCardList(unmelded, isSortDependOnRank) : unmelded);
  SetThenDoAnimateCardInfos(std::move(order), std::move(callback));
  UnTouchAllTouchedCard();
}

// ---- stolen melds -------------------------------------------------------------------------------
bool RummySeatCardsUI::CreateMeldWith(RummyCardUI& card, RummyCards cardsToBeMeld) {
  const int cardIndex = card.info.GetMyIndexIn(cardsToBeMeld);
  if (cardIndex >= 0) cardsToBeMeld.erase(cardsToBeMeld.begin() + cardIndex);
  const bool isInRow = FindCard(card.cardId) == &card;
  if (isInRow) {
    if (const RummyMeld* meld = IsCardInAMeld(card.info)) {  // the card leaves its old meld
      const auto index = meld - cardMelds.data();
      RemoveEffectWhenRemoveMeld(cardMelds[index]);
      cardMelds.erase(cardMelds.begin() + index);
    }
    card.info.isStolenCard = true;
  } else {
    card.info.isStolenCard = true;
    AddCard(card);
    card.DoRestoreScaleAnimation(/*isImmediately=*/false);
    card.SetCardSizeType(RummyCardSizeType::NORMAL, /*isHaveAnimate=*/true, /*hasLargeSymbols=*/!isInteractble);
    cardsInfo_.push_back(card.cardId);
  }

  RummyCards cards{card.info};
  if (cardsToBeMeld.empty()) {  // another player's meld: two hidden cards, then the stolen one
    for (const RummyCard& unmelded : GetUnmeldCardlist()) {
      if (cards.size() < 3 && !unmelded.Is(card.info)) cards.insert(cards.begin(), unmelded);
    }
    if (cards.size() < 3) return false;
  } else {
    for (const RummyCard& partner : cardsToBeMeld) {
      if (!IsContainsCard(partner) || IsCardInAMeld(partner)) return false;
      // Otherwise the card would follow the finger instead of moving into the meld.
      if (draggingCard_ && draggingCard_->info.Is(partner)) DropDraggedCard();
      cards.push_back(partner);
    }
    std::ranges::stable_sort(cards, RummyCardComparer);
  }
  cardMelds.emplace_back(GetRummyType(cards), cards);
  const std::string stolenId = card.info.GetCardId();
  DoNormalSortCardAnimate(/*isResortUnmeldsList=*/false, /*isSortDependOnRank=*/true, [this, stolenId] {
    const auto newMeld = std::ranges::find(cardMelds, stolenId, &RummyMeld::GetStolenID);
    if (newMeld != cardMelds.end()) SetMeldInteractableAndEffect(*newMeld);  // unless the meld was laid down
  });
  return true;
}

bool RummySeatCardsUI::EditMeld(const RummyCard& card, const RummyCards& listToBeMelds) {
  RummyCardUI* found = FindCard(card.GetCardId());
  return found && CreateMeldWith(*found, listToBeMelds);
}

RummyCardUIs RummySeatCardsUI::RemoveMeld(const RummyMeld& meld) {
  const std::string stolenId = meld.GetStolenID();
  const auto stolenMeld = std::ranges::find(cardMelds, stolenId, &RummyMeld::GetStolenID);
  if (stolenId.empty() || stolenMeld == cardMelds.end()) return RemoveCardList(meld.rummyCards);
  RummyCards remaining = meld.rummyCards;  // cards of `meld` that still have to be found in the row
  // No hidden card may become the stolen card, which is already face up.
  std::erase_if(remaining, [](const RummyCard& card) { return card.isStolenCard; });
  RummyCardUIs removed;
  for (const RummyCard& info : RummyCards(stolenMeld->rummyCards)) {  // a copy, because RemoveCard deletes the meld
    RummyCardUI* card = RemoveCard(info);
    if (!card) continue;
    if (card->info.IsEmpty() && !remaining.empty()) card->SetInfo(remaining.front());
    std::erase_if(remaining, [&](const RummyCard& other) { return other.IsSameRankAndSuit(card->info); });
    removed.push_back(card);
  }
  const RummyCardUIs others = RemoveCardList(remaining);  // cards that were added to the stolen meld later
  removed.insert(removed.end(), others.begin(), others.end());
  return removed;
}

// ---- frames -------------------------------------------------------------------------------------
void RummySeatCardsUI::RemoveMeldBorder(const std::string& stolenId) {
  const auto border = borderMeldAnimatesMap_.find(stolenId);
  if (border == borderMeldAnimatesMap_.end()) return;
  if (border->second) border->second->Hide();
  borderMeldAnimatesMap_.erase(border);
}

void RummySeatCardsUI::RemoveEffectWhenRemoveMeld(const RummyMeld& meld) {
  RemoveMeldBorder(meld.GetStolenID());
  for (const RummyCard& info : meld.rummyCards) {
    if (RummyCardUI* card = FindCard(info.GetCardId())) card->SetCardState(RummyCardState::NORMAL);
  }
}

void RummySeatCardsUI::SetMeldInteractableAndEffect(const RummyMeld& meld) {
  bool hasHiddenCard = false, hasCard = false;
  for (const RummyCard& info : meld.rummyCards) {
    RummyCardUI* card = FindCard(info.GetCardId());
    if (!card) continue;
    hasCard = true;
    UpdateInteractable(*card);
    if (card->info.card.isFaceDown) {
      card->SetCardState(RummyCardState::IS_STOLEN);  // tints the hidden card
      hasHiddenCard = true;
    } else if (!isInteractble) {
      card->SetCardSizeType(RummyCardSizeType::NORMAL, /*isHaveAnimate=*/false, /*hasLargeSymbols=*/true);
    }
  }
  if (hasHiddenCard || !hasCard) return;
  RemoveMeldBorder(meld.GetStolenID());
  borderMeldAnimatesMap_[meld.GetStolenID()] = CreateFromTemplate<RummyMeldBorderAnimate>(object);
  UpdateBorderMeldEffect();
}

void RummySeatCardsUI::UpdateBorderMeldEffect() {
  if (borderMeldAnimatesMap_.empty()) return;
  RummyCardUIs all;
  for (const std::string& id : cardsInfo_) all.push_back(FindCard(id));
  for (const RummyMeld& meld : cardMelds) {
    const auto border = borderMeldAnimatesMap_.find(meld.GetStolenID());
    if (border == borderMeldAnimatesMap_.end() || !border->second) continue;
    RummyCardUIs inside, outside = all;
    for (const RummyCard& card : meld.rummyCards) inside.push_back(FindCard(card.GetCardId()));
    std::erase_if(outside, [&](auto& card) { return std::ranges::count(inside, card) > 0; });
    border->second->UpdateBorder(inside, outside);
  }
}

void RummySeatCardsUI::ResetMeldEffect() {
  for (auto& [id, border] : std::exchange(borderMeldAnimatesMap_, {})) {
    if (border) border->Hide();
  }
  for (const RummyMeld& meld : cardMelds) SetMeldInteractableAndEffect(meld);
}

void RummySeatCardsUI::SetIsInteractableWithMeldGroup(bool isInteractable) {
  isMeldGroupInteractable_ = isInteractable;
  for (auto& [id, card] : cardUIMap_) UpdateInteractable(*card);
}

void RummySeatCardsUI::RemoveAdjacentMeldFrames() {
  for (auto& border : std::exchange(adjacentMeldFrames_, {})) {
    if (border) border->Hide();
  }
}

void RummySeatCardsUI::FrameAdjacentMeldCards() {
  RemoveAdjacentMeldFrames();
  if (!isInteractble) return;
  const RummyCards cards = GetUnmeldCardlist();
  for (size_t first = 0; first + 3 <= cards.size();) {
    size_t end = first + 3;
    if (!IsARummy({cards.begin() + first, cards.begin() + end})) {
      ++first;
      continue;
    }
    while (end < cards.size() && IsARummy({cards.begin() + first, cards.begin() + end + 1})) ++end;
    RummyCardUIs inside, next;
    for (size_t i = first; i < end; ++i) inside.push_back(FindCard(cards[i].GetCardId()));
    if (end < cards.size()) next.push_back(FindCard(cards[end].GetCardId()));
    adjacentMeldFrames_.push_back(CreateFromTemplate<RummyMeldBorderAnimate>(object));
    // Paler than the frame of a stolen meld, as these cards can still be separated.
    adjacentMeldFrames_.back()->object.Get<Panel>()->alpha = 0.55;
    adjacentMeldFrames_.back()->UpdateBorder(inside, next);
    first = end;
  }
}

// ---- marks --------------------------------------------------------------------------------------
void RummySeatCardsUI::UnHightLightAllCards() {
  for (auto& [id, card] : cardUIMap_) {
    if (card) card->SetRummyMark(RummyCardRummyMark::NOT_IN_RUMMY);
  }
}

RummyCardUIs RummySeatCardsUI::GetAllHightLightCards() const {
  RummyCardUIs marked;
  for (const RummyMeld& meld : cardMelds) {
    for (const RummyCard& info : meld.rummyCards) {
      RummyCardUI* card = FindCard(info.GetCardId());
      if (card && card->RummyMark() != RummyCardRummyMark::NOT_IN_RUMMY) marked.push_back(card);
    }
  }
  return marked;
}

RummyCards RummySeatCardsUI::HightLightAllLayoffCards(const std::vector<RummyMeld>& laydownMelds) {
  RummyCards unmelded = GetUnmeldCardlist();
  RummyCards marked = GetLayoffableCards(unmelded, laydownMelds);
  for (const RummyCard& info : marked) {
    if (RummyCardUI* card = FindCard(info.GetCardId())) card->SetRummyMark(RummyCardRummyMark::IS_ABLE_LAYOFF);
  }
  return marked;
}

std::optional<RummyMeld> RummySeatCardsUI::HightEditAbleMeld(const std::string& stolenCardID) {
  const auto meld = std::ranges::find(cardMelds, stolenCardID, &RummyMeld::GetStolenID);
  if (meld == cardMelds.end()) return {};
  for (const RummyCard& info : meld->rummyCards) {
    RummyCardUI* card = FindCard(info.GetCardId());
    if (card && !info.isStolenCard) card->SetRummyMark(RummyCardRummyMark::IS_IN_RUMMY);
  }
  return *meld;
}

void RummySeatCardsUI::HightLightAllMelds(const std::vector<RummyMeld>& melds) {
  using Mark = RummyCardRummyMark;
  for (const RummyMeld& meld : melds) {
    for (const RummyCard& info : meld.rummyCards) {
      RummyCardUI* card = FindCard(info.GetCardId());
      if (!card || IsCardInAMeld(info)) continue;  // a stolen meld has a frame instead
      card->SetRummyMark(info.GetCardId() == meld.conflictId ? Mark::IS_CONFLICT : Mark::IS_IN_RUMMY);
    }
  }
}

}  // namespace plazio
