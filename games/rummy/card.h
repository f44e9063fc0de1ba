// A card on the rummy table. It shows itself in two sizes, rises when it is picked and follows the finger; where it
// stands, and what picking it means, is up to whoever holds it: a hand, a row of discards, the board of melds.
#pragma once
#include "engine/engine.h"
#include "games/rummy/rules_cards.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(RummyCardState, NORMAL, STEAL_ME, IS_STOLEN, GHOST, DISCARDED, LAYDOWNED_SETMELD,
                        LAYDOWNED_RUNMELD)
enum class RummyCardSizeType { NORMAL, TINY };
enum class RummyCardRummyMark { NOT_IN_RUMMY, IS_CONFLICT, IS_IN_RUMMY, IS_ABLE_LAYOFF };

// Names of the pictures that a face is put together from.
struct RummyCardElemSpriteHolder {
  static std::string GetBackgroundSprite(bool isSmall) { return isSmall ? "small-front" : "card-front"; }
  static std::string GetCardBackSprite() { return "card-back"; }
  static std::string GetRankSpriteForCard(const RummyCard& info);  // drawn red
  static std::string GetTinySuitSpriteForCard(const RummyCard& info);
  static std::string GetBigSuitSpriteForCard(const RummyCard& info);  // of a court card its figure
  static Colour GetRankColour(const RummyCard& info);
};

class RummyCardUIView : public Component {  // the picture; its place, size and turn are the card's own business
 public:
  // The whole face in that size. Effects go by the size that was drawn last.
  void ApplyImage(RummyCardSizeType size, const RummyCard& info);
  void SetFaceDown();
  RummyCardSizeType CardSize() const { return cardSize_; }

  void SetNormalEffect();
  void SetEffect(RummyCardState state);
  void ShowChosen(bool isChosen) { chosen_->object.SetActive(isChosen); }
  Sprite& GetBackground() const { return *cardBackground_; }
  void DoChoosen(float pos, Seconds duration) { MoveTo({0, pos}, duration).With(OutQuad); }  // up to there
  void DoUnChoosen(Seconds duration) { DoChoosen(0, duration); }

 private:
  void Show(Ref<Sprite>& part, const std::string& picture);
  void ShowMask(Colour colour);
  RummyCardSizeType cardSize_ = RummyCardSizeType::NORMAL;
  Colour ghostColor_, discardColor_, setMeldlaydownColor_, inRummyColor_;
  Ref<Sprite> bigSuitMain_, bigSuitSide_, bigRank_, smallSuit_, smallRank_, cardBackground_, mask_, stealMeImage_,
      chosen_;
  FIELDS(RummyCardUIView, Component, ghostColor_, discardColor_, setMeldlaydownColor_, inRummyColor_, bigSuitMain_,
         bigSuitSide_, bigRank_, smallSuit_, smallRank_, cardBackground_, mask_, stealMeImage_, chosen_)
};

class RummyCardUI : public Component {
 public:
  static constexpr Vec2 normalSize{120, 162}, tinySize{44, 52};
  using EventCallback = std::function<void(RummyCardUI&)>;
  EventCallback onDragEnter, onDragExit, onTouch;  // of its holder; may be empty

  RummyCard info;
  std::string cardId;  // under which its holder files it; a hidden card that gets a face keeps it until ResetCardId

  void SetInfo(const RummyCard& card);
  void ResetCardId() { cardId = info.ResetCardId(); }
  void FaceUp(bool isImmediately);  // in normal size, whatever it had before
  void FaceDown(bool isImmediately);
  bool IsFaceUp() const { return isFaceUp_; }  // as it was set by the next one; the two above leave it alone
  void SetIsFaceUp(bool isFaceUp);
  Sprite& GetBackground() const { return view_->GetBackground(); }
  void SetCardState(RummyCardState state);
  RummyCardState State() const { return state_; }
  // In hands that are shown small, a whole card can have the large figures of a tiny one.
  void SetCardSizeType(RummyCardSizeType type, bool isHaveAnimate, bool hasLargeFigures = false);
  void DoBeTinySizeAnimate(bool isHaveAnimate) {  // it keeps its state
    Resize(RummyCardSizeType::TINY, RummyCardSizeType::TINY, isHaveAnimate);
  }
  void SetRummyMark(RummyCardRummyMark mark);
  RummyCardRummyMark RummyMark() const { return rummyMark_; }

  void SetInteract(bool isInteractable);   // off: it takes neither taps nor drags, and one that runs ends
  void AllowDrag(bool isAllowed);          // alone
  void SetIsBeingTouched(bool isTouched);  // false: a drag ends, too
  bool IsBeingTouched() const { return isBeingTouched_; }

  void DoRestorePositionAnimate();  // down again
  void DoRestoreRotationAnimate();
  void DoRestoreScaleAnimation(bool isImmediately);
  void Hide() { object.DestroyNow(); }

  void OnActive() override;

 private:
  void Flip(std::function<void()> half);
  void Resize(RummyCardSizeType type, RummyCardSizeType face, bool isHaveAnimate);
  void OnClick();
  void OnDragBegan();
  void OnDragEnded();

  float pickCardMoveUpDistance_ = 16;
  RummyCardState state_ = RummyCardState::NORMAL;
  RummyCardRummyMark rummyMark_ = RummyCardRummyMark::NOT_IN_RUMMY;
  bool isBeingTouched_ = false, isDragged_ = false, isFaceUp_ = false;
  Ref<RummyCardUIView> view_;
  Ref<Object> isInRummyMark_, isConflictMark_, isLayoffableMark_;
  FIELDS(RummyCardUI, Component, pickCardMoveUpDistance_, view_, isInRummyMark_, isConflictMark_, isLayoffableMark_)
};

}  // namespace plazio
