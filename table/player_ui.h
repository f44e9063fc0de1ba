// A seat with a row of cards.
#pragma once
#include "table/card_ui.h"
#include "table/player_canvas_ui.h"
#include "table/user_add_ui.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(Pivot, Left, Right, Top, Bottom, Middle)  // where the first card lies; Middle: they spread

struct CardSpaceInfo {                 // how a seat lays out its cards, from where it has them
  RoomType roomType = RoomType::NONE;  // NONE: in any room
  Pivot pivot = Pivot::Left;
  Vec2 firstCardPos;
  float cardScale = 1, normalSpace = 0, dieSpace = 0;  // from card to card; when they are folded or opened

  Vec2 GetCardPosition(int card, bool isDie, int count) const;
};
RECORD(CardSpaceInfo, roomType, pivot, firstCardPos, cardScale, normalSpace, dieSpace)

class PlayerUI : public PlayerCanvasUI {
 public:
  void Reset() override;
  void SetLocationInfo(RoomType roomType) override;
  void SetGameStart() override;
  void SetGameResult() override;  // the cards stay as they are
  void SetGameResultEnd() override;
  virtual void ThrowDiscardCard() {}
  bool RefreshLevel(float newLevel, bool isShowAnimation) override;

  // ---- cards
  const std::vector<Ref<CardUI>>& CardList() const { return cardList_; }
  std::vector<CardData> Cards() const;
  CardUI& SetCard(const CardData& card);  // one more
  void ClearCards();
  size_t IndexOf(const CardUI& card) const;  // from the first one; as many as there are: he has it no more
  int GetUpperCardDepth() const;
  Vec2 GetCardPosition(int card, bool isDie = false) const;  // on the plane of all cards
  float GetCardRotation() const;
  void SetCardAll(bool isDim, bool isSetDefault, bool isDiePos, bool isShowAnimation);
  // Marks those that make a hand, hopping one after the other if they shall; the time until the last one lands.
  Seconds ShowJocboCardEffect(const std::vector<CardData>& jocboCardList, bool isShowPingpong);
  void SetResultCard(std::vector<CardData> resultCard);  // the closed ones turn
  void PlayJocboSound(JocboType jocbo) const;
  void OnActive() override;

 protected:
  static constexpr int lowestCardDepth = 10;
  Vec2 CardGroupPos() const { return PositionOnTable(cardGroupPos_ ? *cardGroupPos_ : object); }
  std::vector<Ref<CardUI>> cardList_;
  CardSpaceInfo cardSpaceInfo_;       // of this room
  OptionalRef<UserAddUI> forUserUI_;  // of the own seat

 private:
  void MoveCardsWithSeat();  // when the seat follows an edge of the screen
  Vec2 lastCardGroupPos_;    // its cards' place in the last frame
  std::vector<CardSpaceInfo> cardSpaceList_;
  OptionalRef<Object> cardGroupPos_;  // none: they lie beside him
  FIELDS(PlayerUI, PlayerCanvasUI, forUserUI_, cardSpaceList_, cardGroupPos_)
};

}  // namespace plazio
