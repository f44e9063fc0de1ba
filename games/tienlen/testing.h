// For tests and demonstrations: plays the hand at the table as a bot would.
#pragma once
#include "games/tienlen/player_manager.h"
#include "games/tienlen/rules_bot.h"
#include "table/finger.h"

namespace plazio {

class TienlenFinger : public TableFinger {
 public:
  using TableFinger::TableFinger;

  bool IsOnTurn() const override {  // who leads has no button to press before he has chosen
    auto* bar = Stage::current->Scene().GetBelow<TienlenUserAddUI>();
    return bar && bar->IsTurn();
  }
  void PlayTurn() override {
    const auto& seats = *Stage::current->Scene().GetBelow<TienlenPlayerManager>();
    const auto play = ChoosePlay(seats.User().Cards(), seats.ThrowCardList());
    if (play.empty()) return Tap("pass");
    for (const CardData& card : play) {
      Choose(card);
      wait_(0.3);
    }
    if (CanPress("throw")) Tap("throw");
  }

 private:
  void Choose(const CardData& card) {
    CardUI* touched = nullptr;
    Stage::current->Each<CardUI>([&](CardUI& shown) {
      if (shown.isUsed && shown.Get() == card) touched = &shown;
    });
    if (!touched) return;
    // Of a card that lies under its neighbour only the left side can be touched.
    finger_.Tap(touched->object.position.Flat() - Vec2{50, 0});
  }
};

}  // namespace plazio
