// A card at the Mau binh table, and the slots for the thirteen cards of a seat.
#pragma once
#include "games/maubinh/rules_naturals.h"
#include "toolkit/singleton.h"

namespace plazio {

class MBCardView : public Component {
 public:
  Card Model;
  std::string CardID = "folded_card";  // name of the face's picture

  void SetModel(const Card& card);                // sets the face without showing it
  void SetSpriteCard(const std::string& cardId);  // shows this face at once
  void ShowCard(bool doAnimate);                  // does nothing if the face is already shown
  void HideCard(bool doAnimate);                  // turns the card face down
  void SetCardSize(float size) { object.scale = {size, size, 1}; }
  void SetDepth(int depth) { object.Get<Panel>()->depth = depth; }

  void Selected();
  void UnSelected();
  // The rim around a card that is selected, dragged, or waiting to be exchanged.
  void ShowHighlight(bool isChosen) { chosen_->object.SetActive(isChosen); }
  void ShowDropTarget(bool isTarget) { target_->object.SetActive(isTarget); }  // the dragged card would go here
  Vec2 VisiblePosition() { return MovingPart().object.WorldPosition(); }
  // Shows the card moving in from `place`. The card itself is in its slot at once, so that taps there count for it.
  void FlyFrom(Vec2 place);
  void MarkCard(bool isMark) { markCard_->object.SetActive(isMark); }          // the card counts for the hand's ranking
  void BlackHaftCard(bool isBlack) { blackCard_->object.SetActive(isBlack); }  // dark band for the name of the ranking
  void DoHight() { cardSprite_->colour = {}; }
  void DoBlack() { cardSprite_->colour = {128, 128, 128}; }

 private:
  Component& MovingPart();
  bool isShow_ = false;  // the face is shown
  // The visible part, which moves without the card. Older content does not have it; there the whole card moves.
  OptionalRef<Sprite> look_;
  Ref<Sprite> cardSprite_, chosen_, target_, markCard_, blackCard_;
  FIELDS(MBCardView, Component, look_, cardSprite_, chosen_, target_, markCard_, blackCard_)
};

class MBSeatView : public Component {
 public:
  // Slots 0 to 4 are the bottom hand, 5 to 9 the middle one, 10 to 12 the top one.
  static constexpr int cardCount = 13;

  // Returns whether another player is arranging cards here. Then two of the hidden cards change places now and then.
  std::function<bool()> isArranging;

  Object& GetCardTransform(int slot) const { return *listCardTransform_.at(static_cast<size_t>(slot)); }
  MBCardView* GetCard(int slot) const { return GetCardTransform(slot).GetInChildren<MBCardView>(); }
  std::vector<Ref<MBCardView>> GetCards() const;  // empty if one of the thirteen is missing
  void PutIntoSlot(MBCardView& card, int slot, PositionRule rule);
  void Clear();
  void ShowArranged(bool isArranged) {
    if (arrangeObj_) arrangeObj_->SetActive(isArranged);
  }

  void OnFirstFrame() override { CallLater(3s, &MBSeatView::CheckSimulatorMove); }

 private:
  void CheckSimulatorMove();
  void SimulatorMove();
  std::vector<Ref<Object>> listCardTransform_;
  OptionalRef<Object> arrangeObj_;  // mark: the player has finished arranging
  int depth_ = 0;                   // depth of the top hand; the other hands lie above it
  FIELDS(MBSeatView, Component, listCardTransform_, arrangeObj_, depth_)
};

}  // namespace plazio
