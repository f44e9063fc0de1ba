// A seat with a row of cards.
#pragma once
#include "table/card_ui.h"
#include "table/player_canvas_ui.h"
#include "table/user_add_ui.h"

namespace plazio {

// Side on which the first card lies. With Middle, the row is centred.
BOOST_DEFINE_ENUM_CLASS(Pivot, Left, Right, Top, Bottom, Middle)

// Layout of a seat's cards, relative to PlayerUI::CardGroupPos.
struct CardSpaceInfo {
  RoomType roomType = RoomType::NONE;  // NONE means all rooms
  Pivot pivot = Pivot::Left;
  Vec2 firstCardPos;  // the row's centre if the pivot is Pivot::Middle
  float cardScale = 1;
  float normalSpace = 0;  // distance between two cards
  float dieSpace = 0;     // the same for folded or revealed cards

  // Returns a position relative to PlayerUI::CardGroupPos. `card` is an index in a row of `count` cards. `isDie`
  // selects dieSpace.
  Vec2 GetCardPosition(int card, bool isDie, int count) const;
};
RECORD(CardSpaceInfo, roomType, pivot, firstCardPos, cardScale, normalSpace, dieSpace)

class PlayerUI : public PlayerCanvasUI {
 public:
  void Reset() override;                             // frees the seat, and removes its cards
  void SetLocationInfo(RoomType roomType) override;  // selects the layout of the cards
  void SetGameStart() override;                      // removes cards that are left
  void SetGameResult() override;                     // the cards stay, without animations and touch input
  void SetGameResultEnd() override;                  // removes the cards
  virtual void ThrowDiscardCard() {}                 // only in Xi to: throws the discarded card off the table
  bool RefreshLevel(float newLevel, bool isShowAnimation) override;

  // ---- cards
  const std::vector<Ref<CardUI>>& CardList() const { return cardList_; }
  std::vector<CardData> Cards() const;
  CardUI& SetCard(const CardData& card);  // adds a card
  void ClearCards();
  size_t IndexOf(const CardUI& card) const;  // the number of cards if the player doesn't have this card
  int GetUpperCardDepth() const;             // the highest depth of the cards; lowestCardDepth - 1 if there are none
  // Returns where the card with this index belongs, relative to the centre of the table.
  Vec2 GetCardPosition(int card, bool isDie = false) const;
  float GetCardRotation() const;  // degrees; only cards in a column are turned
  // Changes all cards. `isSetDefault` turns them face-down. `isDiePos` places them at the distance
  // CardSpaceInfo::dieSpace.
  void SetCardAll(bool isDim, bool isSetDefault, bool isDiePos, bool isShowAnimation);
  // Marks the cards of a combination, and removes the marks of the other cards. With `isShowPingpong`, the marked cards
  // hop one after the other. Returns the time until the last card lands. An empty list changes nothing.
  Seconds ShowJocboCardEffect(const std::vector<CardData>& jocboCardList, bool isShowPingpong);
  // Turns the face-down cards over. `resultCard` has all cards of the player, also those that are already face-up.
  void SetResultCard(std::vector<CardData> resultCard);
  void PlayJocboSound(JocboType jocbo) const;  // in a man's or a woman's voice, depending on player.sex
  void OnActive() override;                    // makes the cards move with the seat

 protected:
  static constexpr int lowestCardDepth = 10;
  // Returns the origin of the positions in CardSpaceInfo, relative to the centre of the table.
  Vec2 CardGroupPos() const { return PositionOnTable(cardGroupPos_ ? *cardGroupPos_ : object); }
  std::vector<Ref<CardUI>> cardList_;
  CardSpaceInfo cardSpaceInfo_;       // for this room's type
  OptionalRef<UserAddUI> forUserUI_;  // only at the local player's seat

 private:
  void MoveCardsWithSeat();                   // the seat may follow an edge of the screen
  Vec2 cardGroupPosInLastFrame_;              // CardGroupPos in the last frame
  std::vector<CardSpaceInfo> cardSpaceList_;  // layouts: one for each type of room, or one for all
  OptionalRef<Object> cardGroupPos_;          // null if the cards lie at the seat's own position
  FIELDS(PlayerUI, PlayerCanvasUI, forUserUI_, cardSpaceList_, cardGroupPos_)
};

}  // namespace plazio
