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
  enum class Mark { None, Dim, Win, Lit };
  using EventCallback = std::function<void(CardUI&)>;

  void Set(const CardData& card);
  const CardData& Get() const { return data_; }
  void SetDepth(int depth) { object.Get<Panel>()->depth = depth; }
  void SetMark(Mark mark);
  void ShowChosen(bool isChosen) { chosen_->object.SetActive(isChosen); }

  // Nobody can touch it on its way.
  Motion MoveAnimation(Vec2 place, Seconds time, Seconds delay = 0s);
  void OpenFlip(const CardData& face, Seconds delay = 0s);  // it turns over, and shows this from the middle on

  void EnableTouch(EventCallback touched) { touched_ = std::move(touched); }
  void EnableDrag(EventCallback dragged, EventCallback dropped);
  void DisableTouch();

  void OnActive() override;
  void EndUse() override;

 private:
  void OnTouch();
  void OnDrag(Vec2);
  void OnDrop();
  CardData data_;
  EventCallback touched_, dragged_, dropped_;
  Ref<Sprite> face_, chosen_, mark_;
  FIELDS(CardUI, RecycleMono, face_, chosen_, mark_)
};

class CardManager : public Singleton<CardManager> {  // the plane
 public:
  static CardUI& GetFreeCard(const CardData& card, Vec2 place, int depth);

 private:
  RecycleMono::Manager pool_;
  FIELDS(CardManager, Component, pool_)
};

std::string FacePicture(const CardData& card);  // the whole card in one picture

}  // namespace plazio
