// A seat at the Tien len table. The player's own cards lie in his hand, the others' are a pile with their number.
#pragma once
#include "games/tienlen/action_bar.h"
#include "protocol/TienLenRoomCommonProto.pb.h"
#include "table/player_ui.h"

namespace plazio {

class TienlenPlayerUI : public PlayerUI {
 public:
  int rank = 0;  // 0: he has cards

  static Data Read(const Tienlen::TienLenRoomPlayerInfo& info);
  void SitDown(const Data& data) override;
  void Reset() override;
  void SetGameStart();
  void SetGameResultEnd();

  size_t CardCount() const { return IsUser() ? hand_->Count() : cardCount_; }
  void SetHand(const std::vector<CardData>& cards);
  void ReceiveCard(const CardData& card, Vec2 from);
  CardUI& RemoveThrowCard(const CardData& card);             // ready to fly to the table
  void ShowCardSum(const std::vector<CardData>& cards);      // what he pays by in Point rooms
  float ResultOpenCard(const std::vector<CardData>& cards);  // seconds

  void SetTurnStart(float maxTime, float flowTime);
  void ShowPass(bool isAnimation);
  void HidePass() { pass_->object.SetActive(false); }
  void SetDie();             // he has no cards left, the others play on
  void ShowRank(int place);  // 1 to 4; 0 hides it
  TienlenHand* Hand() const { return hand_.Get(); }
  TienlenUserAddUI* ForUserUI() const { return userUI_.Get(); }

 private:
  void RefreshCardCount();
  size_t cardCount_ = 0;
  std::vector<Ref<CardUI>> opened_;
  Ref<TienlenHand> hand_;         // of the player's own seat
  Ref<TienlenUserAddUI> userUI_;  // the same
  Ref<Object> pile_;              // of the others
  Ref<Object> result_;            // of the own seat: what a hand has brought
  Ref<Label> cardCountLabel_;
  Ref<Label> cardSum_;  // on a badge
  Ref<Widget> pass_;
  Ref<Sprite> place_, glow_;
  FIELDS(TienlenPlayerUI, PlayerUI, hand_, userUI_, pile_, result_, cardCountLabel_, cardSum_, pass_, place_, glow_)
};

}  // namespace plazio
