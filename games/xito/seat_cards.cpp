// The cards of a seat: dealing, discarding and turning over.
#include "core/sound_manager.h"
#include "games/xito/seat.h"

namespace plazio {

// ---- the deal -----------------------------------------------------------------------------------
Seconds XitoPlayerUI::ReceiveCard(const CardData& cardData) {
  // Cards come from beyond the upper edge of the screen. They first move straight down, then to their seat.
  constexpr Vec2 deck{0, 441}, belowDeck{0, 441 - 153};
  constexpr Seconds CardMoveTime = 0.1s, CardMoveTime2 = 0.2s;  // the first is to `belowDeck`, the second to the seat
  CardUI& card = CardManager::GetFreeCard(CardData::DefaultCard, deck, GetUpperCardDepth() + 1);
  cardList_.push_back(card);
  SoundManager::PlaySound("fx_delivery");
  card.MoveAnimation(belowDeck, CardMoveTime).Then([=, this, &card] {
    const int slot = static_cast<int>(IndexOf(card));
    card.ScaleTo(cardSpaceInfo_.cardScale, CardMoveTime2);
    card.MoveAnimation(GetCardPosition(slot), CardMoveTime2).Then([=, this, &card] { OnCardArrived(card, cardData); });
  });
  return CardMoveTime + CardMoveTime2;
}

bool XitoPlayerUI::IsLastCard(const CardUI& card) const {
  return static_cast<int>(IndexOf(card)) + 1 == mode_.HandSize();
}

void XitoPlayerUI::OnCardArrived(CardUI& card, const CardData& cardData) {
  if (!IsFlipCard(card)) return card.Set(cardData);
  closedLastCard_ = cardData;
  card.ShowHightlight(true);  // asks the player to touch the card
  card.EnableTouch([this](CardUI&) { LastCardOpen(/*isShowJocboStr=*/true); });
}

void XitoPlayerUI::ThrowDiscardCard() {
  if (cardList_.empty()) return;
  CardUI& card = *cardList_.back();
  cardList_.pop_back();
  constexpr float fourTurns = 4 * 360;
  constexpr Vec2 aboveScreen{0, 999};
  card.RotateTo({0, 0, fourTurns}, 0.5s).Then([&card] { card.EndUse(); });
  card.MoveAnimation(aboveScreen, 0.4s);
}

// ---- turning over -------------------------------------------------------------------------------
Seconds XitoPlayerUI::CardOpen(size_t cardIndex, const CardData& cardData, bool isShowJocboStr) {
  if (cardIndex >= cardList_.size()) return 0s;
  return cardList_[cardIndex]->OpenFlip(cardData, /*delay=*/0s, [=, this](CardUI& card) {
    card.ShowHightlight(false);
    card.SetHiddenMode(IsHiddenCardIndex(cardIndex));
    if (forUserUI_ && ForUserUI().GetReservedJocbo()) ShowJocbo(*ForUserUI().GetReservedJocbo(), isShowJocboStr);
  });
}

Seconds XitoPlayerUI::CardOpenPlayer(const CardData& openCardData, const CardData& discardCardData) {
  if (forUserUI_) {  // updates the cards that only the local player sees
    ForUserUI().RemoveCard(discardCardData);
    ForUserUI().RemoveCard(openCardData);
  }
  return CardOpen(cardList_.size() - 1, openCardData, /*isShowJocboStr=*/true);
}

Seconds XitoPlayerUI::LastCardOpen(bool isShowJocboStr) {
  const auto card = std::exchange(closedLastCard_, std::nullopt);
  if (card) {
    lastCardOpenAt_ = GameTime() + CardOpen(cardList_.size() - 1, *card, isShowJocboStr).count();
  }
  return Seconds(std::max(0.0, lastCardOpenAt_ - GameTime()));
}

}  // namespace plazio
