// A card on the rummy table. It has two sizes, is raised when it is picked, and can be dragged. Its container (a
// player's cards, a row of discards, the board of melds) decides its position and what a tap does.
#pragma once
#include "engine/engine.h"
#include "games/rummy/rules_cards.h"

namespace plazio {

// `STEAL_ME` is the last discard, which can be stolen. `IS_STOLEN` is not the stolen card, but one of the thief's own
// hidden cards in the same meld. `GHOST` is the copy that marks the slot of a dragged card.
BOOST_DEFINE_ENUM_CLASS(RummyCardState, NORMAL, STEAL_ME, IS_STOLEN, GHOST, DISCARDED, LAYDOWNED_SETMELD,
                        LAYDOWNED_RUNMELD)
enum class RummyCardSizeType { NORMAL, TINY };  // TINY: discards and melds on the table
// Marks on the local player's cards. They show which cards the buttons to steal, edit, lay down or lay off would use.
enum class RummyCardRummyMark {
  NOT_IN_RUMMY,
  IS_CONFLICT,     // both a set and a run need the card
  IS_IN_RUMMY,     // part of a meld
  IS_ABLE_LAYOFF,  // can be laid off
};

// Names of the pictures that make up a card's face.
struct RummyCardElemSpriteHolder {
  static std::string GetBackgroundSprite(bool isSmall) { return isSmall ? "small-front" : "card-front"; }
  static std::string GetCardBackSprite() { return "card-back"; }
  static std::string GetRankSpriteForCard(const RummyCard& info);
  static std::string GetTinySuitSpriteForCard(const RummyCard& info);
  static std::string GetBigSuitSpriteForCard(const RummyCard& info);  // for jack, queen and king: the figure
  static Colour GetRankTint(const RummyCard& info);  // makes the red picture black for spades and clubs
};

// Draws a card's face, back and effects. RummyCardUI has the card's position, size and rotation.
class RummyCardUIView : public Component {
 public:
  // Draws the whole face for this size, but does not scale it. AddStateEffect uses the size that was drawn last.
  void ApplyImage(RummyCardSizeType size, const RummyCard& info);
  void SetFaceDown();  // draws the back, which is the same for both sizes

  void SetNormalEffect();                     // removes the effects that AddStateEffect added
  void AddStateEffect(RummyCardState state);  // each effect exists in only one of the two sizes
  // Shows or hides the highlight of a picked card. DoChoosen raises the card.
  void ShowHighlight(bool isShown) { chosen_->object.SetActive(isShown); }
  // Raises the picture of a picked card by `pos` design pixels.
  void DoChoosen(float pos, Seconds duration) { MoveTo({0, pos}, duration).With(OutQuad); }
  void DoUnChoosen(Seconds duration) { DoChoosen(0, duration); }  // lowers the picture again

  // ---- not used by the app
  RummyCardSizeType CardSize() const { return cardSize_; }    // of the face that was drawn last
  Sprite& GetBackground() const { return *cardBackground_; }  // the empty front, or the back

 private:
  void Show(Ref<Sprite>& part, const std::string& picture);  // shows this part of the card with the picture
  void ShowMask(Colour colour);
  RummyCardSizeType cardSize_ = RummyCardSizeType::NORMAL;  // size of the face that was drawn last
  // Colours of `mask_`. `setMeldlaydownColor_` is for sets on the table, not for runs.
  Colour ghostColor_, discardColor_, setMeldlaydownColor_;
  Colour inRummyColor_;                // colour of `mask_` for hidden cards of a stolen meld
  Ref<Sprite> smallSuit_, smallRank_;  // of a tiny card
  Ref<Sprite> bigRank_;                // of a normal card
  Ref<Sprite> bigSuitSide_;            // the suit below the rank of a normal card
  Ref<Sprite> bigSuitMain_;            // the suit or figure in the centre of a normal card
  Ref<Sprite> cardBackground_;
  Ref<Sprite> mask_;          // covers the whole card and tints it in some states
  Ref<Sprite> stealMeImage_;  // glows on a discard that the current player can steal
  Ref<Sprite> chosen_;        // highlights a picked card
  FIELDS(RummyCardUIView, Component, ghostColor_, discardColor_, setMeldlaydownColor_, inRummyColor_, bigSuitMain_,
         bigSuitSide_, bigRank_, smallSuit_, smallRank_, cardBackground_, mask_, stealMeImage_, chosen_)
};

class RummyCardUI : public Component {
 public:
  static constexpr Vec2 normalSize{120, 162}, tinySize{44, 52};  // design pixels
  using EventCallback = std::function<void(RummyCardUI&)>;
  // Set by the card's container. They may be empty.
  EventCallback onDragEnter;  // a drag begins
  EventCallback onDragExit;   // the drag ends
  EventCallback onTouch;      // the card is tapped

  RummyCard info;  // rank and suit, unless the card is hidden
  // Key in the card's container. A hidden card that gets a face keeps its old id until ResetCardId is called.
  std::string cardId;

  void SetInfo(const RummyCard& card);                 // also removes the mark; call FaceUp to draw the face
  void ResetCardId() { cardId = info.ResetCardId(); }  // call this when a card that was hidden leaves its container
  // Draws the face for normal size, but does not resize the card. Unless `isImmediately` is true, the card turns over.
  void FaceUp(bool isImmediately);
  // Draws the back. Unless `isImmediately` is true, the card turns over.
  void FaceDown(bool isImmediately);
  void SetCardState(RummyCardState state);  // also shows its effect, see AddStateEffect; a GHOST ignores taps and drags
  RummyCardState State() const { return state_; }
  // Also shows the card's face. TINY resets the state to NORMAL. `hasLargeSymbols` gives a normal-sized card the large
  // rank and suit of a tiny one, so that they are readable in a scaled-down row.
  void SetCardSizeType(RummyCardSizeType type, bool isHaveAnimate, bool hasLargeSymbols = false);
  void SetRummyMark(RummyCardRummyMark mark);
  RummyCardRummyMark RummyMark() const { return rummyMark_; }

  // If false, the card ignores taps and drags, and a running drag ends.
  void SetInteract(bool isInteractable);
  void EnableDrag(bool isAllowed);  // does not change taps
  // Raises the card as picked, or lowers it and ends its drag.
  void SetPicked(bool isPicked);

  void DoRestoreRotationAnimate();  // turns the card upright
  // Scales the card to 1. Needed if the card comes from a parent with another scale.
  void DoRestoreScaleAnimation(bool isImmediately);
  void Hide() { object.DestroyNow(); }  // destroys the card

  void OnActive() override;

  // ---- not used by the app
  bool IsBeingTouched() const { return isBeingTouched_; }  // means that the card is picked
  // Returns what SetFaceUpNow was last called with, even if FaceUp or FaceDown has turned the card over since then.
  bool IsFaceUp() const { return isFaceUp_; }
  void SetFaceUpNow(bool isFaceUp);
  Sprite& GetBackground() const { return view_->GetBackground(); }
  void DoBeTinySizeAnimate(bool isHaveAnimate) {  // unlike SetCardSizeType, keeps the state
    Resize(RummyCardSizeType::TINY, RummyCardSizeType::TINY, isHaveAnimate);
  }
  void DoRestorePositionAnimate();  // lowers a picked card, which stays picked

 private:
  // Turns the card over. Calls `drawOtherSide` halfway, when only the card's edge is visible.
  void Flip(std::function<void()> drawOtherSide);
  // Draws the face for `symbolSize` and scales it to `cardSize`.
  void Resize(RummyCardSizeType cardSize, RummyCardSizeType symbolSize, bool isHaveAnimate);
  void OnClick();
  void OnDragBegan();
  void OnDragEnded();

  float pickCardMoveUpDistance_ = 16;  // design pixels by which a picked card is raised
  RummyCardState state_ = RummyCardState::NORMAL;
  RummyCardRummyMark rummyMark_ = RummyCardRummyMark::NOT_IN_RUMMY;
  bool isBeingTouched_ = false;  // the card is picked
  bool isDragged_ = false;
  bool isFaceUp_ = false;  // see IsFaceUp
  Ref<RummyCardUIView> view_;
  Ref<Object> isInRummyMark_, isConflictMark_, isLayoffableMark_;  // see RummyCardRummyMark
  FIELDS(RummyCardUI, Component, pickCardMoveUpDistance_, view_, isInRummyMark_, isConflictMark_, isLayoffableMark_)
};

}  // namespace plazio
