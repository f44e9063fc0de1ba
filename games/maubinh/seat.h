// One of the four seats: who sits there, his cards, and his part when the hands are opened.
#pragma once
#include "games/maubinh/card_view.h"
#include "games/maubinh/end_game_effect.h"
#include "games/maubinh/hand_names.h"
#include "table/bounder_rect.h"
#include "table/player_canvas_ui.h"

namespace plazio {

enum class MBEndGameType { NONE, WIN, LOSE };  // the look of the frame around opened cards

class MBBounderRect : public BounderRect {
 public:
  Box SetPadding() override;
  void EnablePadding(bool isEnable) { bounder_->SetEnabled(isEnable); }
  void SetSpritePadding(MBEndGameType type);
  void OnCreated() override { EnablePadding(false); }

 private:
  std::string spriteLose_, spriteWin_;
  FIELDS(MBBounderRect, BounderRect, spriteLose_, spriteWin_)
};

class MBSeatController : public Component {
 public:
  int IndexSeatUI = 0;  // of the place at the table
  Ref<MBSeatView> view;
  Ref<PlayerCanvasUI> playerUI;
  std::optional<Common::MBRoomPlayerInfo> PlayerInfo;  // none: the seat is free

  bool IsPlaying() const { return PlayerInfo && PlayerInfo->player_type() == playing; }
  bool IsSubmit() const { return PlayerInfo && PlayerInfo->is_submit(); }
  bool IsMySeat() const;
  bool IsArranging() const {  // somebody else, once he has all his cards
    return IsPlaying() && !IsSubmit() && !IsMySeat() && view->GetCard(MBSeatView::cardCount - 1);
  }
  bool IsWoman() const { return PlayerInfo && plazio::IsWoman(PlayerInfo->sex()); }

  void UpdatePlayerToSeat(const Common::MBRoomPlayerInfo& info);
  void RemovePlayer();
  void UpdatePlayerState(bool isPlaying);  // a game begins, with him or without
  void CardIsSubmited();
  void ExitReservePlayer(bool isReserve);

  // ---- the end of a game, in this order
  void SetEndgameResultData(const Common::MBPlayerResult& result);
  void SetModelCardView();  // his cards are known now, and lie in the order of their hands
  void UpdateLevel();
  void CheckAndShowMaubinh();
  void ShowChi(int hand, bool isWatching);  // 0 the bottom hand, 1 the middle, 2 the top
  void HideChi(int hand);
  void ShowAllChi();
  void HideAllChi();
  void HideMaubinh();
  void ShowTotalRound(int64_t seedMoney, const std::string& whyLess);  // see WhyPaidLess
  void ShowChipAnimation(Vec2 target);                                 // what a loser throws to the winner
  void ShowEndGamePannel(bool isShow);
  void ClearCards();

  void OnCreated() override;
  void OnFrame() override;

 private:
  static constexpr int playing = 1, watching = 2;
  struct Hand {
    std::span<Ref<MBCardView>> cards;
    int64_t amount;
    Common::HandRanking ranking;
  };
  Hand GetHand(int hand);
  bool HasNatural() const { return resultData_.naturalranking() != Common::MB_NONE_RANKING; }
  void UpdateFoulMark();
  void ShowListCard(std::span<Ref<MBCardView>> cards, bool isNamed);  // on a dark band
  void HideListCard(std::span<Ref<MBCardView>> cards, bool isStillLigh);
  void ShowFrame(MBEndGameType type);

  Common::MBPlayerResult resultData_;
  std::vector<Ref<MBCardView>> listCardOfSeat_;  // while the hands are opened

  // Where it shows what a hand has brought, and all of them; why that is less than they are worth; aces above all; and
  // that he has lost all three.
  Ref<Object> chiResult_, moneyResult_, totalResult_, totalMoney_, whyLess_, aceChiResult_, sap3chiResult_;
  Ref<Object> winPlace_;               // behind him, or behind the player's own cards
  Ref<Object> foul_eff_;               // his hands lay in the wrong order
  OptionalRef<Object> arrangingMark_;  // other seats have one
  Ref<Widget> cards_;                  // what grows while they are open
  float openedScale_ = 1;
  Ref<Object> ranking_;
  Ref<Label> textRanking_;
  Ref<Object> tempCardPannel_;
  Ref<MBBounderRect> bounderEffect_;
  Ref<Object> maubinh_icon_eff_, maubinh_dragon_eff_, maubinhchi2_eff_, maubinhchi3_eff_;
  Ref<Label> textMaubinhChi2_;
  OptionalRef<Object> maubinh_title_eff_;  // the own seat's
  OptionalRef<Label> maubinh_title_text_;
  FIELDS(MBSeatController, Component, IndexSeatUI, view, playerUI, chiResult_, moneyResult_, totalResult_, totalMoney_,
         whyLess_, aceChiResult_, sap3chiResult_, winPlace_, foul_eff_, arrangingMark_, cards_, openedScale_, ranking_,
         textRanking_, tempCardPannel_, bounderEffect_, maubinh_icon_eff_, maubinh_dragon_eff_, maubinh_title_eff_,
         maubinhchi2_eff_, maubinhchi3_eff_, maubinh_title_text_, textMaubinhChi2_)
};

}  // namespace plazio
