// A seat at the Xi to table: its cards as they are dealt and opened, its last bet, and what its hand is worth.
#pragma once
#include "games/xito/rules.h"
#include "games/xito/user_add_ui.h"
#include "table/money_animation.h"
#include "table/player_ui.h"

namespace plazio {

class BetPill : public Component {  // a word or two beside a seat
 public:
  static constexpr Colour gold{247, 223, 168};
  void Show(const std::string& text, Colour colour = gold);  // none: it hides
  void Hide() { Show(""); }

 private:
  float mostWidth_ = 0;  // of the words; 0: as they need
  Ref<Sprite> rim_;
  FIELDS(BetPill, Component, mostWidth_, rim_)
};

class XitoPlayerUIResultInfo : public PlayerUIResultInfo {  // how the hand ended for a seat
 public:
  void ShowJocbo(const std::string& text) { jocboText_->Show(text); }
  void Hide() override;

 private:
  Ref<BetPill> jocboText_;
  FIELDS(XitoPlayerUIResultInfo, PlayerUIResultInfo, jocboText_)
};

class XitoPlayerUI : public PlayerUI {
 public:
  XitoUserAddUI& ForUserUI() const { return dynamic_cast<XitoUserAddUI&>(*forUserUI_); }  // of the own seat
  XitoPlayerUIResultInfo& Result() const { return *result_; }
  Object& WinEffectParent() const { return *winPlace_; }

  void Reset() override;
  void SetLocationInfo(RoomType roomType) override;
  void SitDown(const Data& data, bool enableShowWait) override;
  void SetGameStart() override;
  void SetGameResult() override;
  void SetGameResultEnd() override;
  void Restore(const Common::RoomPlayerInfo& info);  // what he has done in the hand that is played

  // ---- bets
  void ShowBettingResult(BettingType bettingType, bool isPlayAnimation);
  void HideBettingResult() { lbBetting_->Hide(); }
  void SetDie(bool isShowAnimation);

  // ---- what the hand is worth. These return the time that they take.
  Seconds ShowJocbo(const Jocbo& jocbo, bool isShowStr);
  void HideJocbo() {
    if (lbCurrentjocbo_) lbCurrentjocbo_->Hide();
  }

  // ---- cards
  Seconds ReceiveCard(const CardData& cardData);  // a default card is one that we may not see
  void ThrowDiscardCard() override;
  Seconds CardOpenPlayer(const CardData& openCardData, const CardData& discardCardData);
  Seconds CardOpen(size_t cardIndex, const CardData& cardData, bool isShowJocboStr);
  // He turns his last card himself, by touching it; or it turns when it is time. The time until it lies open.
  Seconds LastCardOpen(bool isShowJocboStr);

 private:
  bool IsHiddenCardIndex(size_t cardIndex) const;                                     // he alone sees that one
  bool IsLastCard(const CardUI& card) const;                                          // of a full hand
  bool IsFlipCard(const CardUI& card) const { return IsUser() && IsLastCard(card); }  // he turns it himself
  void OnCardArrived(CardUI& card, const CardData& cardData);
  void ResetCardState();

  XitoMode mode_;                           // five cards or seven
  std::optional<CardData> closedLastCard_;  // dealt to him, and not turned yet
  double lastCardOpenAt_ = 0;               // until then
  std::vector<CardData> savedJocboCardList_;
  Ref<BetPill> lbBetting_;  // the second one: of the own seat
  OptionalRef<BetPill> lbCurrentjocbo_;
  Ref<XitoPlayerUIResultInfo> result_;
  Ref<Object> winPlace_;
  FIELDS(XitoPlayerUI, PlayerUI, lbBetting_, lbCurrentjocbo_, result_, winPlace_)
};

}  // namespace plazio
