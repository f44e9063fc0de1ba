#include "games/rummy/card.h"

#include "core/sound_manager.h"
#include "games/rummy/constants.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(RummyCardUIView)
COMPONENT(RummyCardUI)

constexpr Seconds resizeDuration = RummyConstant::TIME_CARD_MOVE / 2;  // a card also turns upright in this time
constexpr Seconds pickCardDuration = 0.1s;
constexpr Vec3 noRotation{};

// ---- pictures -----------------------------------------------------------------------------------
static const char* SuitWord(const RummyCard& info) {
  switch (info.card.cardSuit) {
    case Common::SPADES: return "spade";
    case Common::DIAMOND: return "diamond";
    case Common::HEART: return "heart";
    default: return "club";
  }
}

static std::string RankInPictureName(const RummyCard& info) {
  const int rank = info.card.cardRank;
  if (rank == Common::ACE) return "a";
  if (rank >= Common::TWO && rank <= Common::TEN) return std::to_string(rank);
  if (rank == Common::JACK) return "j";
  if (rank == Common::QUEEN) return "q";
  return "k";
}

std::string RummyCardElemSpriteHolder::GetRankSpriteForCard(const RummyCard& info) {
  return "card_num_red_" + RankInPictureName(info);
}
std::string RummyCardElemSpriteHolder::GetTinySuitSpriteForCard(const RummyCard& info) {
  return std::string("suit-") + SuitWord(info) + "-s";
}
std::string RummyCardElemSpriteHolder::GetBigSuitSpriteForCard(const RummyCard& info) {
  if (info.card.cardRank >= Common::JACK) return "court-" + RankInPictureName(info) + "-" + SuitWord(info);
  return std::string("suit-") + SuitWord(info) + "-l";
}
Colour RummyCardElemSpriteHolder::GetRankTint(const RummyCard& info) {
  const bool isRed = info.card.cardSuit == Common::DIAMOND || info.card.cardSuit == Common::HEART;
  return isRed ? Colour{} : Colour{34, 23, 20};
}

void RummyCardUIView::Show(Ref<Sprite>& part, const std::string& picture) {
  part->picture = picture;
  part->object.SetActive(true);
}

void RummyCardUIView::ApplyImage(RummyCardSizeType size, const RummyCard& info) {
  using PictureNames = RummyCardElemSpriteHolder;
  SetFaceDown();  // hides the symbols of both sizes
  cardSize_ = size;
  const bool isTiny = size == RummyCardSizeType::TINY;
  constexpr Vec2 tinyFaceSize{120, 142};  // RummyCardUI then scales the face down to its tinySize
  const Vec2 faceSize = isTiny ? tinyFaceSize : RummyCardUI::normalSize;
  cardBackground_->picture = PictureNames::GetBackgroundSprite(isTiny);
  cardBackground_->size = faceSize;
  mask_->size = faceSize;
  Ref<Sprite>& rank = isTiny ? smallRank_ : bigRank_;
  rank->colour = PictureNames::GetRankTint(info);
  Show(rank, PictureNames::GetRankSpriteForCard(info));
  Show(isTiny ? smallSuit_ : bigSuitSide_, PictureNames::GetTinySuitSpriteForCard(info));
  if (isTiny) return;
  const bool isCourt = info.card.cardRank >= Common::JACK;  // the figures fill the whole card
  constexpr Vec2 lowerRight{19, -40};
  bigSuitMain_->object.position = isCourt ? Vec2{} : lowerRight;
  Show(bigSuitMain_, PictureNames::GetBigSuitSpriteForCard(info));
}

void RummyCardUIView::SetFaceDown() {
  for (auto& part : {bigSuitMain_, bigSuitSide_, bigRank_, smallSuit_, smallRank_}) part->object.SetActive(false);
  cardBackground_->picture = RummyCardElemSpriteHolder::GetCardBackSprite();
  cardBackground_->size = RummyCardUI::normalSize;
  mask_->size = RummyCardUI::normalSize;
}

void RummyCardUIView::ShowMask(Colour colour) {
  mask_->picture = RummyCardElemSpriteHolder::GetBackgroundSprite(cardSize_ == RummyCardSizeType::TINY);
  mask_->colour = colour;
  mask_->object.SetActive(true);
}

void RummyCardUIView::SetNormalEffect() {
  mask_->object.SetActive(false);
  stealMeImage_->StopObjectTweens();
  stealMeImage_->object.SetActive(false);
  object.Parent()->Get<Panel>()->alpha = 1;
}

void RummyCardUIView::AddStateEffect(RummyCardState state) {
  const bool isTiny = cardSize_ == RummyCardSizeType::TINY;
  if (!isTiny) {
    if (state == RummyCardState::IS_STOLEN) ShowMask(inRummyColor_);
    if (state == RummyCardState::GHOST) {
      ShowMask(ghostColor_);
      object.Parent()->Get<Panel>()->alpha = 0.5;
    }
    return;
  }
  if (state == RummyCardState::LAYDOWNED_SETMELD) ShowMask(setMeldlaydownColor_);
  if (state == RummyCardState::DISCARDED) ShowMask(discardColor_);
  if (state != RummyCardState::STEAL_ME) return;
  stealMeImage_->object.SetActive(true);
  stealMeImage_->object.scale = {1.6, 1.6, 1};
  stealMeImage_->alpha = 0;
  stealMeImage_->ScaleTo(1, 0.3s).With(OutQuad);
  stealMeImage_->FadeTo(1, 0.3s).Then([this] {
    stealMeImage_->FadeTo(0.15f, 4s).With(SmoothCurve({{0, 0}, {0.5f, 1}, {1, 0}})).Loop();
  });
}

// ---- the card -----------------------------------------------------------------------------------
void RummyCardUI::SetInfo(const RummyCard& card) {
  info = card;
  if (cardId.empty()) cardId = info.GetCardId();
  object.name = info.GetCardId();
  SetRummyMark(RummyCardRummyMark::NOT_IN_RUMMY);
}

void RummyCardUI::Flip(std::function<void()> drawOtherSide) {
  constexpr Seconds time = RummyConstant::TIME_CARD_FACE_UP / 2;
  view_->RotateTo({0, 90, 0}, time).With(Linear).Then([this, drawOtherSide, time] {
    drawOtherSide();
    view_->object.rotation = {0, -90, 0};
    view_->RotateTo(noRotation, time).With(Linear);
  });
}

void RummyCardUI::FaceUp(bool isImmediately) {
  if (cardId.empty()) return;
  auto draw = [this] { view_->ApplyImage(RummyCardSizeType::NORMAL, info); };
  if (!isImmediately) return Flip(draw);
  view_->RotateTo(noRotation, 0s);  // also ends a flip
  draw();
}

void RummyCardUI::FaceDown(bool isImmediately) {
  if (cardId.empty()) return;
  if (!isImmediately) return Flip([this] { view_->SetFaceDown(); });
  view_->SetFaceDown();
}

void RummyCardUI::SetFaceUpNow(bool isFaceUp) {
  isFaceUp_ = isFaceUp;
  if (isFaceUp) {
    FaceUp(/*isImmediately=*/true);
  } else {
    FaceDown(/*isImmediately=*/true);
  }
}

void RummyCardUI::SetCardState(RummyCardState state) {
  state_ = state;
  view_->SetNormalEffect();
  view_->AddStateEffect(state);
  if (state == RummyCardState::GHOST) SetInteract(false);
}

void RummyCardUI::SetCardSizeType(RummyCardSizeType type, bool isHaveAnimate, bool hasLargeSymbols) {
  if (type == RummyCardSizeType::TINY) SetCardState(RummyCardState::NORMAL);
  // The face of a tiny card has the larger symbols.
  const RummyCardSizeType symbolSize = hasLargeSymbols ? RummyCardSizeType::TINY : type;
  Resize(type, symbolSize, isHaveAnimate);
}

void RummyCardUI::Resize(RummyCardSizeType cardSize, RummyCardSizeType symbolSize, bool isHaveAnimate) {
  constexpr float tinySizeScale = tinySize.x / normalSize.x;
  const bool isTiny = cardSize == RummyCardSizeType::TINY;
  const float scale = isTiny ? tinySizeScale : 1;
  object.Get<Panel>()->size = isTiny ? tinySize : normalSize;
  auto draw = [this, symbolSize] { view_->ApplyImage(symbolSize, info); };
  const bool isDrawnAfterShrinking = isTiny && isHaveAnimate;
  if (!isDrawnAfterShrinking) draw();
  auto scaleTween = view_->ScaleTo(scale, isHaveAnimate ? resizeDuration : 0s);
  if (!isHaveAnimate) view_->object.scale = {scale, scale, 1};  // a tween sets the scale only in the next frame
  if (isDrawnAfterShrinking) scaleTween.Then(draw);
}

void RummyCardUI::SetRummyMark(RummyCardRummyMark mark) {
  rummyMark_ = mark;
  isInRummyMark_->SetActive(mark == RummyCardRummyMark::IS_IN_RUMMY);
  isConflictMark_->SetActive(mark == RummyCardRummyMark::IS_CONFLICT);
  isLayoffableMark_->SetActive(mark == RummyCardRummyMark::IS_ABLE_LAYOFF);
}

void RummyCardUI::DoRestorePositionAnimate() {
  if (view_->object.position.y != 0) view_->DoUnChoosen(pickCardDuration);
}

void RummyCardUI::DoRestoreRotationAnimate() {
  const float angle = std::remainder(object.rotation.z, 360.f);  // turns in the shorter direction
  if (angle == 0) return;
  object.rotation.z = angle;
  RotateTo(noRotation, resizeDuration);
}

void RummyCardUI::DoRestoreScaleAnimation(bool isImmediately) { ScaleTo(1, isImmediately ? 0s : resizeDuration); }

// ---- taps and drags -----------------------------------------------------------------------------
void RummyCardUI::OnActive() {
  ListenUntilInactive(object.Get<Button>()->clicked, &RummyCardUI::OnClick);
  Drag& drag = *object.Get<Drag>();
  ListenUntilInactive(drag.began, &RummyCardUI::OnDragBegan);
  ListenUntilInactive(drag.ended, &RummyCardUI::OnDragEnded);
}

void RummyCardUI::SetInteract(bool isInteractable) {
  object.Get<Button>()->enabled = isInteractable;
  EnableDrag(isInteractable);
}

void RummyCardUI::EnableDrag(bool isAllowed) {
  Drag& drag = *object.Get<Drag>();
  drag.enabled = isAllowed;
  if (!isAllowed && isDragged_) drag.CancelTouch();
}

void RummyCardUI::SetPicked(bool isPicked) {
  Logger::Info((isPicked ? "pick this card: " : "unpick this card: ") + cardId);
  isBeingTouched_ = isPicked;
  view_->ShowHighlight(isPicked);
  if (isPicked) {
    view_->DoChoosen(pickCardMoveUpDistance_, pickCardDuration);
  } else {
    view_->DoUnChoosen(pickCardDuration);
  }
  if (!isPicked && isDragged_) object.Get<Drag>()->CancelTouch();
}

void RummyCardUI::OnClick() {
  if (isDragged_) return;
  SoundManager::PlaySound("e_card");
  Logger::Info("Clicked: " + cardId);
  // A copy is called, because onTouch is cleared if the callback removes the card from its row.
  if (auto callback = onTouch) callback(*this);
}

void RummyCardUI::OnDragBegan() {
  Logger::Info("Drag Begin: " + cardId);
  isDragged_ = true;
  if (auto callback = onDragEnter) callback(*this);
}

void RummyCardUI::OnDragEnded() {
  const bool wasDragged = std::exchange(isDragged_, false);
  if (!wasDragged) return;
  Logger::Info("Drag Ended: " + cardId);
  if (auto callback = onDragExit) callback(*this);
}

}  // namespace plazio
