// A card on a table: face, back, marks, its flights, and what a finger does to it. All cards of a scene come from one
// pool and lie on one plane, so that a card keeps its place when it changes hands.
#pragma once
#include "table/cards.h"
#include "toolkit/singleton.h"
#include "widgets/recycle_mono.h"

namespace plazio {

class CardUI : public RecycleMono {
 public:
  static constexpr Vec2 normalSize{120, 162};
  static constexpr Seconds flipTime = 0.24s;
  using EventCallback = std::function<void(CardUI&)>;

  void Set(const CardData& card);
  const CardData& Get() const { return data_; }
  void SetDepth(int depth) { object.Get<Panel>()->depth = maxDepth = depth; }

  // One of them shows at a time; hiding any hides the one that shows.
  void ShowDimMark(bool isShow) { ShowMark(isShow, "card_dim"); }
  void ShowWinMark(bool isShow) { ShowMark(isShow, "card_win"); }
  void ShowHightlight(bool isShow) { ShowMark(isShow, "card_jocbo"); }
  void SetHiddenMode(bool isShow) { hiddenMark_->object.SetActive(isShow); }  // only its owner sees its face
  void SetColor(Colour colour) { face_->colour = colour; }
  void ShowChosen(bool isChosen) { chosen_->object.SetActive(isChosen); }
  void DiscardSelect(bool isSelect);  // where one card has to go, and the template has marks for that
  void DiscardHover(bool isHover);    // shows on the one that is selected only

  // Nobody can touch it on its way, unless that is enabled anew.
  Tween MoveAnimation(Vec2 place, Seconds time, Seconds delay = 0s);
  // There and back, with a rest and a call at the turn.
  void PlayPingPong(Vec2 target, Seconds playTime, Seconds delay, Seconds halfDelay = 0s, EventCallback half = {},
                    EventCallback end = {});
  // Turns over, and shows this from the middle on. Returns the time until it lies there.
  Seconds OpenFlip(const CardData& face, Seconds delay = 0s, EventCallback half = {});
  void ShowResultEffect(Vec2 target, Seconds playTime, Seconds delay, const CardData& face);  // flies out to turn
  Seconds ShowJocboEffect(Seconds delay);  // hops, and is marked when it lands; the time until then
  void AllAnimationCancle();

  void EnableTouch(EventCallback touched) { touched_ = std::move(touched); }  // once: then it has to be enabled again
  void EnableDrag(EventCallback dragged, EventCallback dropped);
  void DisableTouch();
  bool CanBeTouched() const { return bool(touched_); }

  void OnActive() override;
  void EndUse() override;

 private:
  void ShowMark(bool isShow, const char* picture);
  void Flip(CardData face, EventCallback half);
  void OnBtn();
  void OnDrag(Vec2);
  void OnDrop();
  CardData data_;
  EventCallback touched_, dragged_, dropped_;
  Ref<Sprite> face_, chosen_, mark_, hiddenMark_;
  OptionalRef<Sprite> discardSelect_, discardHover_;
  FIELDS(CardUI, RecycleMono, face_, chosen_, mark_, hiddenMark_, discardSelect_, discardHover_)
};

class CardManager : public Singleton<CardManager> {  // the plane
 public:
  static CardUI& GetFreeCard(const CardData& card, Vec2 place, int depth);
  static int GetStartDepth() { return Instance()->pool_.MinDepth; }
  static int GetUpperDepth(const CardUI* card) { return Instance()->pool_.GetUpperDepth(card); }  // of all others
  static void SetCardPositionToDeck(CardUI& card);  // where this manager lies
  void OnActive() override { Start(PreloadFaces()); }

 private:
  Routine PreloadFaces();  // while the table opens, so that no hand halts at a new card
  RecycleMono::Manager pool_;
  FIELDS(CardManager, Component, pool_)
};

std::string FacePictureName(const CardData& card);  // the whole card in one picture

}  // namespace plazio
