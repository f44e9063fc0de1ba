// For tests and demonstrations: a finger that plays the hand at the table as a bot would.
#pragma once
#include "core/popup_button.h"
#include "engine/run/test_finger.h"
#include "games/tienlen/player_manager.h"
#include "games/tienlen/rules_bot.h"

namespace plazio {

class TienlenFinger {
 public:
  TienlenFinger(TestFinger& finger, std::function<void(double seconds)> wait)
      : finger_(finger), wait_(std::move(wait)) {}

  Object* Find(const char* name) const {  // a button of the bar, or another one
    Object& scene = Stage::current->Scene();
    Object* actions = scene.FindBelow("actions");
    Object* button = actions ? actions->FindBelow(name) : nullptr;
    return button ? button : scene.FindBelow(name);
  }
  bool CanPress(const char* name) const {
    Object* button = Find(name);
    auto* press = button && button->IsActive() ? button->Get<PopupButton>() : nullptr;
    return press && press->GetState() == PopupButton::State::Normal;
  }
  void Tap(const char* name) { finger_.Tap(*Find(name)); }

  bool IsOnTurn() const { return CanPress("throw") || CanPress("pass") || IsLeading(); }
  void PlayTurn() {
    const auto& seats = *Stage::current->Scene().GetBelow<TienlenPlayerManager>();
    const auto play = ChoosePlay(seats.UserUI().Cards(), seats.ThrowCardList());
    if (play.empty()) return Tap("pass");
    for (const CardData& card : play) {
      Choose(card);
      wait_(0.3);
    }
    if (CanPress("throw")) Tap("throw");
  }

 private:
  bool IsLeading() const {  // with nothing chosen yet, no button of the turn can be pressed
    auto* bar = Stage::current->Scene().GetBelow<TienlenUserAddUI>();
    return bar && bar->IsTurn();
  }
  void Choose(const CardData& card) {
    CardUI* touched = nullptr;
    Stage::current->Each<CardUI>([&](CardUI& shown) {
      if (shown.isUsed && shown.Get() == card) touched = &shown;
    });
    if (!touched) return;
    // Of a card that lies under its neighbour only the left side can be touched.
    finger_.Tap(touched->object.position.Flat() - Vec2{50, 0});
  }
  TestFinger& finger_;
  std::function<void(double)> wait_;
};

}  // namespace plazio
