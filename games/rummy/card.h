// A card on the rummy table. It has two sizes, is raised when it is picked, and can be dragged. Its container (a hand,
// a row of discards, the board of melds) decides its position and what picking it does.
#pragma once
#include "engine/engine.h"
#include "games/rummy/rules_cards.h"

namespace plazio {

// STEAL_ME: the last discard, which can be stolen. IS_STOLEN: a card of a stolen meld. GHOST: the copy that marks the
// slot of a dragged card.
BOOST_DEFINE_ENUM_CLASS(RummyCardState, NORMAL, STEAL_ME, IS_STOLEN, GHOST, DISCARDED, LAYDOWNED_SETMELD,
                        LAYDOWNED_RUNMELD)
enum class RummyCardSizeType { NORMAL, TINY };
// Marks on cards that a button would use: needed by both a set and a run, part of a meld, or can be laid off.
enum class RummyCardRummyMark { NOT_IN_RUMMY, IS_CONFLICT, IS_IN_RUMMY, IS_ABLE_LAYOFF };

// Names of the pictures that make up a card's face.
struct RummyCardElemSpriteHolder {
  static std::string GetBackgroundSprite(bool isSmall) { return isSmall ? "small-front" : "card-front"; }
  static std::string GetCardBackSprite() { return "card-back"; }
  static std::string GetRankSpriteForCard(const RummyCard& info);  // a red picture; GetRankColour makes it black
  static std::string GetTinySuitSpriteForCard(const RummyCard& info);
  static std::string GetBigSuitSpriteForCard(const RummyCard& info);  // for jack, queen and king: the figure
  static Colour GetRankColour(const RummyCard& info);
};

// Draws a card's face, back and effects. RummyCardUI has the card's position, size and rotation.
class RummyCardUIView : public Component {
 public:
  // Draws the whole face in this size. SetEffect uses the size that was drawn last.
  void ApplyImage(RummyCardSizeType size, const RummyCard& info);
  void SetFaceDown();
  RummyCardSizeType CardSize() const { return cardSize_; }

  void SetNormalEffect();                // removes the effects that SetEffect has added
  void SetEffect(RummyCardState state);  // most states have an effect in only one of the two sizes
  void ShowPicked(bool isPicked) { chosen_->object.SetActive(isPicked); }
  Sprite& GetBackground() const { return *cardBackground_; }
  // Raises the picture of a picked card by `pos`.
  void DoChoosen(float pos, Seconds duration) { MoveTo({0, pos}, duration).With(OutQuad); }
  void DoUnChoosen(Seconds duration) { DoChoosen(0, duration); }

 private:
  void Show(Ref<Sprite>& part, const std::string& picture);
  void ShowMask(Colour colour);
  RummyCardSizeType cardSize_ = RummyCardSizeType::NORMAL;
  // Colours of `mask_`, which covers the card in some states. `inRummyColor_` is for cards of a stolen meld.
  Colour ghostColor_, discardColor_, setMeldlaydownColor_, inRummyColor_;
  // `bigSuitMain_` is in the middle of the card, `bigSuitSide_` below the rank.
  Ref<Sprite> bigSuitMain_, bigSuitSide_, bigRank_, smallSuit_, smallRank_, cardBackground_, mask_, stealMeImage_,
      chosen_;
  FIELDS(RummyCardUIView, Component, ghostColor_, discardColor_, setMeldlaydownColor_, inRummyColor_, bigSuitMain_,
         bigSuitSide_, bigRank_, smallSuit_, smallRank_, cardBackground_, mask_, stealMeImage_, chosen_)
};

class RummyCardUI : public Component {
 public:
  static constexpr Vec2 normalSize{120, 162}, tinySize{44, 52};
  using EventCallback = std::function<void(RummyCardUI&)>;
  EventCallback onDragEnter, onDragExit, onTouch;  // set by the card's container; may be empty

  RummyCard info;
  // Key in the card's container. A hidden card that gets a face keeps its old id until ResetCardId is called.
  std::string cardId;

  void SetInfo(const RummyCard& card);  // does not draw the face; FaceUp does
  void ResetCardId() { cardId = info.ResetCardId(); }
  // Draws the face in normal size, whatever size it had before.
  void FaceUp(bool isImmediately);
  void FaceDown(bool isImmediately);
  // Returns what SetIsFaceUp was last called with. FaceUp and FaceDown do not change it.
  bool IsFaceUp() const { return isFaceUp_; }
  void SetIsFaceUp(bool isFaceUp);
  Sprite& GetBackground() const { return view_->GetBackground(); }
  void SetCardState(RummyCardState state);  // also shows the effect of the state
  RummyCardState State() const { return state_; }
  // TINY also resets the state to NORMAL. `hasLargeSymbols`: a normal-sized card gets the large rank and suit of a tiny
  // one, so that they are readable in a scaled-down hand.
  void SetCardSizeType(RummyCardSizeType type, bool isHaveAnimate, bool hasLargeSymbols = false);
  void DoBeTinySizeAnimate(bool isHaveAnimate) {  // unlike SetCardSizeType, keeps the state
    Resize(RummyCardSizeType::TINY, RummyCardSizeType::TINY, isHaveAnimate);
  }
  void SetRummyMark(RummyCardRummyMark mark);
  RummyCardRummyMark RummyMark() const { return rummyMark_; }

  // If false, the card ignores taps and drags, and a running drag ends.
  void SetInteract(bool isInteractable);
  void EnableDrag(bool isAllowed);  // does not change taps
  // Raises the card as picked, or lowers it and ends its drag.
  void SetPicked(bool isPicked);
  bool IsBeingTouched() const { return isBeingTouched_; }  // the card is picked

  void DoRestorePositionAnimate();  // lowers a picked card
  void DoRestoreRotationAnimate();  // turns the card upright
  void DoRestoreScaleAnimation(bool isImmediately);
  void Hide() { object.DestroyNow(); }  // destroys the card

  void OnActive() override;

 private:
  // Turns the card over. Calls `drawOtherSide` halfway, when only the card's edge is visible.
  void Flip(std::function<void()> drawOtherSide);
  void Resize(RummyCardSizeType cardSize, RummyCardSizeType symbolSize, bool isHaveAnimate);
  void OnClick();  // tells the card's container, which decides what a tap does
  void OnDragBegan();
  void OnDragEnded();

  float pickCardMoveUpDistance_ = 16;
  RummyCardState state_ = RummyCardState::NORMAL;
  RummyCardRummyMark rummyMark_ = RummyCardRummyMark::NOT_IN_RUMMY;
  bool isBeingTouched_ = false;  // the card is picked; no finger has to touch it
  bool isDragged_ = false, isFaceUp_ = false;
  Ref<RummyCardUIView> view_;
  // Marks on the card, one for each value of RummyCardRummyMark.
  Ref<Object> isInRummyMark_, isConflictMark_, isLayoffableMark_;
  FIELDS(RummyCardUI, Component, pickCardMoveUpDistance_, view_, isInRummyMark_, isConflictMark_, isLayoffableMark_)
};

}  // namespace plazio
