// A card on the table: its face, back, marks, animations and touch input. All cards of a scene come from one pool and
// have the same parent object, so a card keeps its position when another player gets it. All positions are relative to
// this parent.
#pragma once
#include "table/cards.h"
#include "toolkit/singleton.h"
#include "widgets/recycle_mono.h"

namespace plazio {

class CardUI : public RecycleMono {
 public:
  static constexpr Vec2 normalSize{120, 162};  // at scale 1, in design pixels
  static constexpr Seconds flipTime = 0.24s;
  using EventCallback = std::function<void(CardUI&)>;  // for touches and the steps of an animation

  void Set(const CardData& card);                // without an animation; OpenFlip turns the card over
  const CardData& Get() const { return data_; }  // while OpenFlip runs, the old card until the new face appears
  void SetDepth(int depth) {                     // cards with a higher depth are in front
    maxDepth = depth;
    object.Get<Panel>()->depth = depth;
  }

  // A card shows at most one of these marks. `true` replaces the current mark, and `false` hides it.
  void ShowDimMark(bool isShow);
  void ShowWinMark(bool isShow);
  void ShowHightlight(bool isShow);

  // Marks a card whose face only its owner sees.
  void SetHiddenMode(bool isShow) { hiddenMark_->object.SetActive(isShow); }
  void SetColor(Colour colour) { face_->colour = colour; }
  void ShowSelected(bool isChosen) { chosen_->object.SetActive(isChosen); }
  // Marks the card that will be discarded. Does nothing if the template has no marks for it.
  void DiscardSelect(bool isSelect);
  // Highlights the card under the mouse if DiscardSelect marked it.
  void DiscardHover(bool isHover);

  // Moves the card and disables its touch input. Callers can enable it again immediately.
  Tween MoveAnimation(Vec2 target, Seconds time, Seconds delay = 0s);
  // Moves the card to the target and back. Disables its touch input. `playTime` is the duration of both movements
  // together. Between them, the card stays at the target for `restTime`.
  void PlayPingPong(Vec2 target, Seconds playTime, Seconds delay, Seconds restTime = 0s, EventCallback atTarget = {},
                    EventCallback atEnd = {});
  // After the delay, turns the card over to this face and disables its touch input. Returns the duration, including
  // the delay.
  Seconds OpenFlip(const CardData& face, Seconds delay = 0s, EventCallback onFaceShown = {});
  // Moves the card to the target and back. At the target, the card shows this face and loses the mark of SetHiddenMode.
  // If `face` is face-down, like CardData::DefaultCard, the card keeps its old face.
  void ShowResultEffect(Vec2 target, Seconds playTime, Seconds delay, const CardData& face);
  // Makes the card hop, then shows the win mark. Returns the time until the mark appears.
  Seconds ShowJocboEffect(Seconds delay);
  void AllAnimationCancle();  // the card stops where it is, and keeps the face that it shows

  // Touch is enabled for one tap only.
  void EnableTouch(EventCallback touched) { tapped_ = std::move(touched); }
  // Dragging is enabled until DisableTouch. `dragged` is called after each movement, `dropped` when the drag ends.
  void EnableDrag(EventCallback dragged, EventCallback dropped);
  void DisableTouch();  // taps and dragging
  bool CanBeTapped() const { return bool(tapped_); }

  void OnActive() override;
  void EndUse() override;  // also removes the marks

 private:
  void ShowMark(bool isShow, const char* picture);
  void Flip(CardData face, EventCallback onFaceShown);
  void OnBtn();  // handles a tap
  void NotifyDragged();
  void NotifyDropped();
  CardData data_;
  EventCallback tapped_, dragged_, dropped_;
  Ref<Sprite> face_;        // the whole card, or its back if it is face-down
  Ref<Sprite> chosen_;      // marks a selected card
  Ref<Sprite> mark_;        // dims or highlights the card, or shows that it has won
  Ref<Sprite> hiddenMark_;  // see SetHiddenMode
  OptionalRef<Sprite> discardSelect_, discardHover_;
  FIELDS(CardUI, RecycleMono, face_, chosen_, mark_, hiddenMark_, discardSelect_, discardHover_)
};

// Pool and parent object of all cards on the table.
class CardManager : public Singleton<CardManager> {
 public:
  // Returns an unused card, or a new one if all are in use.
  static CardUI& GetFreeCard(const CardData& card, Vec2 position, int depth);
  void OnActive() override { Start(PreloadFaces()); }

  // ---- not used by the app
  // Returns the highest depth of all other cards.
  static int GetUpperDepth(const CardUI* card) { return Instance()->pool_.GetUpperDepth(card); }
  // Returns what GetUpperDepth returns while no card is on the table.
  static int GetStartDepth() { return Instance()->pool_.MinDepth; }
  static void SetCardPositionToDeck(CardUI& card);  // the deck is at the manager's position

 private:
  // Loads all faces while the table opens, so that the game doesn't stutter when a face first appears.
  Routine PreloadFaces();
  RecycleMono::Manager pool_;
  FIELDS(CardManager, Component, pool_)
};

std::string CardPictureName(const CardData& card);  // for a face-down card, the back's picture

}  // namespace plazio
