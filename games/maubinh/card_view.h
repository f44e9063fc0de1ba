// A card at the Mau binh table, and the slots for the thirteen cards of a seat.
#pragma once
#include "games/maubinh/rules_naturals.h"
#include "toolkit/singleton.h"

namespace plazio {

class MBCardView : public Component {
 public:
  Card Model;                          // opponents' cards have no rank and suit until the hands are revealed
  std::string CardID = "folded_card";  // name of the picture of the face; the back while the card is unknown

  void SetModelWithoutShowing(const Card& card);
  void SetSpriteCard(const std::string& cardId);  // shows this face at once
  void ShowCard(bool doAnimate);                  // does nothing if the face is already shown
  void HideCard(bool doAnimate);                  // turns the card face down; used only by tests
  void SetCardSize(float scale) { object.scale = {scale, scale, 1}; }
  void SetDepth(int depth) { object.Get<Panel>()->depth = depth; }

  void Selected();    // shows the card as selected
  void UnSelected();  // shows the card in its normal position
  // The rim around a card that is selected, dragged, or waiting to be exchanged.
  void ShowHighlight(bool isShown) { chosen_->object.SetActive(isShown); }
  void ShowDropTarget(bool isTarget) { target_->object.SetActive(isTarget); }  // the dragged card would go here
  Vec2 VisibleWorldPosition() { return MovingPart().object.WorldPosition(); }
  // Shows how the card moves from `worldPosition` into its slot. Taps on the slot count for the card at once.
  void FlyFrom(Vec2 worldPosition);
  void MarkCard(bool isMark) { markCard_->object.SetActive(isMark); }          // the card counts for the hand's ranking
  void BlackHaftCard(bool isBlack) { blackCard_->object.SetActive(isBlack); }  // dark band for the name of the ranking
  void DoHight() { cardSprite_->colour = {}; }               // normal colours, for cards that have won
  void DoBlack() { cardSprite_->colour = {128, 128, 128}; }  // darker, for cards that have lost

 private:
  Component& MovingPart();
  bool isShow_ = false;  // the card is face up
  // The visible part of the card, which can move while the card stays in its slot. Older packages do not have it. With
  // them, the whole card moves.
  OptionalRef<Sprite> look_;
  Ref<Sprite> cardSprite_;                              // the face or the back
  Ref<Sprite> chosen_, target_, markCard_, blackCard_;  // rim, mark of the drop target, mark of MarkCard, dark band
  FIELDS(MBCardView, Component, look_, cardSprite_, chosen_, target_, markCard_, blackCard_)
};

class MBSeatView : public Component {
 public:
  // Slots 0 to 4 are the bottom hand, 5 to 9 the middle one, 10 to 12 the top one.
  static constexpr int cardCount = 13;

  // Returns whether another player is arranging cards at this seat. While that is so, two of the hidden cards change
  // places every few seconds.
  std::function<bool()> isOpponentArranging;

  // Returns the slot, which is the parent of its card.
  Object& GetCardTransform(int slot) const { return *listCardTransform_.at(static_cast<size_t>(slot)); }
  // Returns null if the slot is empty.
  MBCardView* GetCard(int slot) const { return GetCardTransform(slot).GetInTree<MBCardView>(); }
  std::vector<Ref<MBCardView>> GetCardsIfComplete() const;           // empty if one of the thirteen is missing
  void PutIntoSlot(MBCardView& card, int slot, TransformRule rule);  // also sets the card's depth
  void Clear();                                                      // destroys the cards
  void ShowArranged(bool isArranged) {  // shows or hides the mark that the player has finished arranging
    if (arrangeObj_) arrangeObj_->SetActive(isArranged);
  }

  void OnFirstFrame() override { CallLater(3s, &MBSeatView::CheckSimulatorMove); }

 private:
  void CheckSimulatorMove();                    // repeats SimulatorMove while another player arranges
  void SimulatorMove();                         // lets two hidden cards change places on the screen
  std::vector<Ref<Object>> listCardTransform_;  // the thirteen slots
  OptionalRef<Object> arrangeObj_;              // mark that the player has finished arranging
  int depth_ = 0;                               // depth of the top hand; the other hands lie above it
  FIELDS(MBSeatView, Component, listCardTransform_, arrangeObj_, depth_)
};

}  // namespace plazio
