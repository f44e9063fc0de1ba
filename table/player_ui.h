// A seat with cards and a clock.
#pragma once
#include "table/card_ui.h"
#include "table/player_canvas_ui.h"
#include "table/user_add_ui.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(Pivot, Left, Right, Top, Bottom, Middle)  // where the first card lies; Middle: they spread

struct CardSpaceInfo {  // how a seat lays out its cards, on the plane of all cards
  int index = 0;        // the seat, by its place on the screen
  RoomType roomType = RoomType::NONE;
  Pivot pivot = Pivot::Left;
  Vec2 firstCardPos;
  float cardScale = 1, normalSpace = 0, dieSpace = 0;  // from card to card; when they are folded or opened

  Vec2 GetCardPosition(int card, bool isDie, int count) const;
};
RECORD(CardSpaceInfo, index, roomType, pivot, firstCardPos, cardScale, normalSpace, dieSpace)

class PlayerUI : public PlayerCanvasUI {
 public:
  void Reset() override;
  void SitDown(const Data& data, bool enableShowWait) override;
  void SetGameStart() override;
  virtual void SetGameResult();  // the cards stay as they are
  void SetGameResultEnd() override;
  virtual void ThrowDiscardCard() {}
  virtual void SetLocationInfo(const CardSpaceInfo& cardSpaceInfo, RoomType roomType);
  void SetState(PlayerState state) { player.state = state; }
  void ShowWait(bool isShow) { Show(waiting_, isShow); }
  bool RefreshLevel(float newLevel, bool isShowAnimation) override;

  // ---- cards
  const std::vector<Ref<CardUI>>& CardList() const { return cardList_; }
  std::vector<CardData> Cards() const;
  CardUI& SetCard(const CardData& card);  // one more
  void ClearCards();
  int GetUpperCardDepth() const;
  Vec2 GetCardPosition(int card, bool isDie = false) const;
  float GetCardRotation() const;
  void SetCardAll(bool isDim, bool isSetDefault, bool isDiePos, bool isShowAnimation);
  // Marks those that make a hand, hopping one after the other if they shall; the time until the last one lands.
  Seconds ShowJocboCardEffect(const std::vector<CardData>& jocboCardList, bool isShowPingpong);
  void SetResultCard(std::vector<CardData> resultCard);  // the closed ones turn
  void PlayJocboSound(JocboType jocbo) const;

  // ---- the clock: its ring runs empty, and the last five seconds tick. flowTime: seconds that are gone already
  void StartTimer(float maxTime, float flowTime, std::function<void()> endCallback = {});
  void StopTimer();

 protected:
  static constexpr int lowestCardDepth = 10;
  std::vector<Ref<CardUI>> cardList_;
  CardSpaceInfo cardSpaceInfo_;
  Ref<UserAddUI> forUserUI_;  // of the own seat

 private:
  Routine RunTimer(float maxTime, float flowTime, std::function<void()> endCallback);
  Running timer_;
  Ref<Sprite> timerGauge_, spriteVip_;
  Ref<Widget> waiting_;
  FIELDS(PlayerUI, PlayerCanvasUI, forUserUI_, timerGauge_, spriteVip_, waiting_)
};

}  // namespace plazio
