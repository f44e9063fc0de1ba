// A card at the Mau binh table, and where the thirteen cards of a seat lie.
#pragma once
#include "games/maubinh/rules_naturals.h"
#include "toolkit/singleton.h"

namespace plazio {

class MBCardView : public Component {
 public:
  Card Model;
  std::string CardID = "folded_card";  // the picture of its face

  void SetModel(const Card& card);                // its face, which may not show yet
  void SetSpriteCard(const std::string& cardId);  // shows that face at once
  void ShowCard(bool doAnimate);                  // does nothing when it has been shown before
  void HideCard(bool doAnimate);                  // its back shows again
  void SetCardSize(float size) { object.scale = {size, size, 1}; }
  void SetDepth(int depth) { object.Get<Panel>()->depth = depth; }

  void Selected();
  void UnSelected();
  void ShowChosen(bool isChosen) { chosen_->object.SetActive(isChosen); }  // the rim of one that a finger has taken
  void ShowTarget(bool isTarget) { target_->object.SetActive(isTarget); }  // the card in the finger would go here
  Vec2 VisiblePosition() { return MovingPart().object.WorldPosition(); }
  void FlyFrom(Vec2 place);  // it lies in its slot at once: a tap beside the flight means the card that is there
  void MarkCard(bool isMark) { markCard_->object.SetActive(isMark); }  // it makes the hand what it is
  void BlackHaftCard(bool isBlack) { blackCard_->object.SetActive(isBlack); }
  void DoHight() { cardSprite_->colour = {}; }
  void DoBlack() { cardSprite_->colour = {128, 128, 128}; }

 private:
  Component& MovingPart();
  bool isShow_ = false;
  OptionalRef<Sprite> look_;  // all that shows; none in content from before this part: there the whole card flies
  Ref<Sprite> cardSprite_, chosen_, target_, markCard_, blackCard_;
  FIELDS(MBCardView, Component, look_, cardSprite_, chosen_, target_, markCard_, blackCard_)
};

class MBSeatView : public Component {
 public:
  static constexpr int cardCount = 13;  // 0 to 4 are the bottom hand, 5 to 9 the middle one, 10 to 12 the top one

  std::function<bool()> isArranging;  // somebody else thinks here: now and then two of his closed cards change places

  Object& GetCardTransform(int slot) const { return *listCardTransform_.at(static_cast<size_t>(slot)); }
  MBCardView* GetCard(int slot) const { return GetCardTransform(slot).GetInChildren<MBCardView>(); }
  std::vector<Ref<MBCardView>> GetCards() const;  // empty unless there are all thirteen
  void Put(MBCardView& card, int slot, PositionRule rule);
  void Clear();  // no card stays
  void ShowArranged(bool isArranged) {
    if (arrangeObj_) arrangeObj_->SetActive(isArranged);
  }

  void OnFirstFrame() override { CallLater(3s, &MBSeatView::CheckSimulatorMove); }

 private:
  void CheckSimulatorMove();
  void SimulatorMove();
  std::vector<Ref<Object>> listCardTransform_;
  OptionalRef<Object> arrangeObj_;
  int depth_ = 0;  // of the top hand; the lower ones lie on it
  FIELDS(MBSeatView, Component, listCardTransform_, arrangeObj_, depth_)
};

}  // namespace plazio
