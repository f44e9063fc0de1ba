#pragma once
#include "games/maubinh/rules_naturals.h"
#include "toolkit/singleton.h"

namespace plazio {

class MBCardView : public Component {
 public:
  Card Model;                          // opponents' cards have no rank and suit until they are revealed
  std::string CardID = "folded_card";  // picture of the face, or of the back while the card is unknown

  void StoreCard(const Card& card);  // doesn't change the picture; ShowCard or SetSpriteCard does
  void SetSpriteCard(const std::string& cardId);
  void ShowCard(bool doAnimate);  // does nothing if the card is already face up
  void HideCard(bool doAnimate);  // unused by the app
  void SetCardSize(float scale) { object.scale = {scale, scale, 1}; }
  void SetDepth(int depth) { object.Get<Panel>()->depth = depth; }

  void Selected();    // raises and highlights the card
  void UnSelected();  // lowers it again
  // The rim around a card that is selected, dragged, or waiting to be exchanged.
  void ShowHighlight(bool isShown) { chosen_->object.SetActive(isShown); }
  void ShowDropTarget(bool isTarget) { target_->object.SetActive(isTarget); }
  Vec2 VisibleWorldPosition() { return MovingPart().object.WorldPosition(); }
  // Moves the visible part of the card from `worldPosition` to the slot. Taps on the slot already count for the card.
  void FlyFrom(Vec2 worldPosition);
  // Marks a card that belongs to the row's ranking, for example to its pair.
  void MarkCard(bool isMark) { markCard_->object.SetActive(isMark); }
  void BlackHaftCard(bool isBlack) { blackCard_->object.SetActive(isBlack); }  // dark band for the name of the ranking
  void DoHight() { cardSprite_->colour = {}; }                                 // normal colour, for cards that won
  void DoBlack() { cardSprite_->colour = {128, 128, 128}; }                    // for cards that did not win

 private:
  Component& MovingPart();
  bool isFaceUp_ = false;
  // The visible part, which can move while the card stays in its slot. If a downloaded template is too old to have it,
  // the whole card moves.
  OptionalRef<Sprite> look_;
  Ref<Sprite> cardSprite_;  // the face or the back
  Ref<Sprite> chosen_;      // the highlight
  Ref<Sprite> target_;      // mark of the drop target
  Ref<Sprite> markCard_;    // see MarkCard
  Ref<Sprite> blackCard_;   // the dark band
  FIELDS(MBCardView, Component, look_, cardSprite_, chosen_, target_, markCard_, blackCard_)
};

// The thirteen cards of a seat.
class MBSeatView : public Component {
 public:
  // Slots 0 to 4 are the bottom row, 5 to 9 the middle one, 10 to 12 the top one.
  static constexpr int cardCount = 13;

  // While this returns true, two of the hidden cards change places every few seconds.
  std::function<bool()> isOpponentArranging;

  // Returns the slot, which is the parent of its card.
  Object& GetCardTransform(int slot) const { return *listCardTransform_.at(static_cast<size_t>(slot)); }
  MBCardView* GetCard(int slot) const { return GetCardTransform(slot).GetInTree<MBCardView>(); }  // null if empty
  std::vector<Ref<MBCardView>> GetCards() const;                    // all thirteen, or none if a slot is empty
  void PutIntoSlot(MBCardView& card, int slot, ReparentRule rule);  // also sets the card's depth to that of the row
  void Clear();                                                     // destroys the cards that are in their slots
  // Shows or hides the mark of a player who finished arranging.
  void ShowArranged(bool isArranged) {
    if (arrangeObj_) arrangeObj_->SetActive(isArranged);
  }

  void OnFirstFrame() override { CallLater(3s, &MBSeatView::CheckSimulatorMove); }

 private:
  void CheckSimulatorMove();                    // every few seconds; see isOpponentArranging
  void SimulatorMove();                         // exchanges two hidden cards on the screen
  std::vector<Ref<Object>> listCardTransform_;  // the slots
  OptionalRef<Object> arrangeObj_;              // the mark of ShowArranged
  int depth_ = 0;                               // depth of the top row; the other rows are drawn above it
  FIELDS(MBSeatView, Component, listCardTransform_, arrangeObj_, depth_)
};

}  // namespace plazio
