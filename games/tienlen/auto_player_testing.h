// For tests and demonstrations: plays like a bot, but with taps on the screen. Also plays two-player Tien len.
#pragma once
#include <sstream>

#include "games/tienlen/missions.h"
#include "games/tienlen/player_manager.h"
#include "games/tienlen/rules_bot.h"
#include "table/auto_player.h"

namespace plazio {

// Returns a point on the left side of the card, since the next card of the hand covers its right side.
inline Vec2 VisiblePartOf(const CardUI& card) { return card.object.position.Flat() - Vec2{40, 0}; }

class TienlenAutoPlayer : public TableAutoPlayer {
 public:
  using TableAutoPlayer::TableAutoPlayer;

  // Doesn't look at the buttons, since a player who leads can neither pass nor play before selecting cards.
  bool HasToAct() const override {
    auto* bar = Stage::current->SceneRoot().GetInTree<TienlenUserAddUI>();
    return bar && (bar->IsTurn() || FindPickableCard());
  }
  void PlayOneStep() override {
    if (CardUI* card = FindPickableCard()) return finger_.Tap(card->object);
    const auto& seats = *Stage::current->SceneRoot().GetInTree<TienlenPlayerManager>();
    PlayOrPass(ChoosePlay(seats.User().Cards(), seats.CardsToBeat()));
  }
  void PlayOrPass(const std::vector<CardData>& cards) {  // passes if there are no cards
    if (cards.empty()) return Tap("pass");
    for (const CardData& card : cards) {
      TapCard(card);
      wait_(0.3s);
    }
    if (CanPress("throw")) Tap("throw");
  }

  std::string ClientSnapshot() const override {
    std::ostringstream text;
    text << TableAutoPlayer::ClientSnapshot() << "to beat";
    for (const CardData& card : Stage::current->SceneRoot().GetInTree<TienlenPlayerManager>()->CardsToBeat()) {
      text << ' ' << CardPictureName(card);
    }
    Stage::current->ForEach<SmallCard>([&](SmallCard& card) {
      if (card.isUsed) text << ", beaten card at " << std::round(card.object.position.x);
    });
    Stage::current->ForEach<TienlenMissionEffect>([&](TienlenMissionEffect& mark) {
      if (mark.isUsed) text << ", mission at " << std::round(mark.object.WorldPosition().x);
    });
    const Object& bomb = *Find("bombSetEffect");
    if (bomb.IsActive())
      text << ", bomb " << bomb.GetInTree<Label>()->text << " at " << std::round(bomb.WorldPosition().x);
    return text.str();
  }

 private:
  // Returns one of the face-down cards that decide who plays first, or null. The face-down cards of players can't be
  // touched.
  static CardUI* FindPickableCard() {
    CardUI* pickable = nullptr;
    Stage::current->ForEach<CardUI>([&](CardUI& card) {
      if (card.isUsed && card.CanBeTapped() && card.Get().IsDefaultCard()) pickable = &card;
    });
    return pickable;
  }
  void TapCard(const CardData& card) {
    CardUI* found = nullptr;
    Stage::current->ForEach<CardUI>([&](CardUI& shown) {
      if (shown.isUsed && shown.Get() == card) found = &shown;
    });
    if (found) finger_.Tap(VisiblePartOf(*found));
  }
};

}  // namespace plazio
