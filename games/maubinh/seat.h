#pragma once
#include "games/maubinh/card_view.h"
#include "games/maubinh/end_game_effect.h"
#include "games/maubinh/hand_names.h"
#include "table/bounder_rect.h"
#include "table/player_canvas_ui.h"

namespace plazio {

enum class MBEndGameType { NONE, WIN, LOSE };

// The frame around the revealed cards of a seat. Its picture shows whether they won or lost.
class MBBounderRect : public BounderRect {
 public:
  Box SetPadding() override;  // fits the frame around the cards, and shows it
  void EnablePadding(bool isEnable) { bounder_->SetEnabled(isEnable); }  // shows or hides the frame
  void SetSpritePadding(MBEndGameType type);                             // sets the frame's picture; NONE hides it
  void OnCreated() override { EnablePadding(false); }

 private:
  std::string spriteLose_, spriteWin_;
  FIELDS(MBBounderRect, BounderRect, spriteLose_, spriteWin_)
};

// One of the four seats, with the player, their cards and the result of the hand.
class MBSeatController : public Component {
 public:
  int IndexSeatUI = 0;  // seat position: 0 right, 1 top, 2 left, 3 local player
  Ref<MBSeatView> view;
  Ref<PlayerCanvasUI> playerUI;
  // Empty if the seat is free. Its game_money is not updated; playerUI->player has the current gold.
  std::optional<Common::MBRoomPlayerInfo> PlayerInfo;

  // Returns whether the player takes part in the current hand. Stays true until the next hand starts.
  bool IsPlaying() const { return PlayerInfo && PlayerInfo->player_type() == playingPlayerType; }
  // Whether the player finished arranging or the time ran out. Stays true until the next hand starts.
  bool IsSubmit() const { return PlayerInfo && PlayerInfo->is_submit(); }
  bool IsMySeat() const;
  // False until all cards are dealt.
  bool IsOpponentArranging() const {
    return IsPlaying() && !IsSubmit() && !IsMySeat() && view->GetCard(MBSeatView::cardCount - 1);
  }
  bool IsWoman() const { return PlayerInfo && plazio::IsWoman(PlayerInfo->sex()); }

  void UpdatePlayerToSeat(const Common::MBRoomPlayerInfo& info);
  void RemovePlayer();
  void UpdatePlayerState(bool isPlaying);  // at the start of a hand: whether the player takes part in it
  void CardIsSubmited();
  // Shows whether the player leaves after this hand. Also plays a sound for the local player.
  void ExitReservePlayer(bool isReserve);

  // ---- the end of a hand, in this order
  // Stores the result that the next steps show, and reports it to the tracking.
  void SetEndgameResultData(const Common::MBPlayerResult& result);
  void SetModelCardView();              // sets the ranks and suits from the result
  void UpdateLevel();                   // with an effect if the player reached a new level
  void ShowEndGamePannel(bool isShow);  // enlarges the cards, or shrinks them again
  void CheckAndShowMaubinh();           // reveals the cards if they are a natural, such as six pairs
  // Reveals a row with its ranking. Also shows whether it won, and the gold, unless `isOutcomeHidden` is true. Does
  // nothing if the cards are a natural.
  void RevealRow(MBHandPosition row, bool isOutcomeHidden);
  void PutRowBack(MBHandPosition row);  // darkens the cards unless the row won
  void ShowAllChi();                    // reveals all three rows together, unless they are a natural
  void HideAllChi();                    // puts the three rows back into their slots, and darkens them
  void HideMaubinh();                   // puts the cards of a natural back, and darkens them unless the player won
  // Shows the result of the hand and sets the new balance. `reason` says why less gold is paid than the cards are
  // worth, or is empty.
  void ShowTotalRound(int64_t seedMoney, const std::string& reason);
  // Moves chips to `target`, a world position, if an opponent at this seat lost.
  void ShowChipAnimation(Vec2 target);
  void ClearCards();

  void OnCreated() override;
  void OnFrame() override;

 private:
  static constexpr int playingPlayerType = 1, watchingPlayerType = 2;  // values of player_type()
  struct RowResult {
    std::span<Ref<MBCardView>> cards;  // empty if the cards are not on the table
    int64_t amount;                    // gold; negative for a loss
    Common::HandRanking ranking;
  };
  // ---- the last hand's result
  RowResult GetRowResult(MBHandPosition row);
  bool ResultHasNatural() const { return resultData_.naturalranking() != Common::MB_NONE_RANKING; }

  void UpdateFoulMark();
  // Reveals the cards. If `hasRankingBand` is true, the cards get a dark band for the name of the ranking.
  void ShowListCard(std::span<Ref<MBCardView>> cards, bool hasRankingBand);
  // Puts the cards back into their slots, and darkens them unless `hasWon` is true.
  void HideListCard(std::span<Ref<MBCardView>> cards, bool hasWon);
  void ShowCardFrame(MBEndGameType type);  // also moves the name of the ranking to the revealed cards

  Common::MBPlayerResult resultData_;            // the last hand's result; empty before the first one
  std::vector<Ref<MBCardView>> listCardOfSeat_;  // empty until the cards are revealed

  Ref<Object> chiResult_, moneyResult_;   // parents of the outcome and the gold of one row
  Ref<Object> totalResult_, totalMoney_;  // parents of the outcome and the gold of the whole hand
  Ref<Object> whyLess_;                   // parent of the reason, see ShowTotalRound
  Ref<Object> aceChiResult_;              // parent of the gold for aces
  Ref<Object> sap3chiResult_;             // parent of the effect for three lost rows
  Ref<Object> winPlace_;  // parent of the frame behind the winner's photo, or behind the local player's cards

  Ref<Object> foul_eff_;
  OptionalRef<Object> arrangingMark_;  // only at opponents' seats
  Ref<Widget> cards_;                  // enlarged by ShowEndGamePannel
  float openedScale_ = 1;              // scale of the enlarged cards
  Ref<Object> ranking_;                // the name of the ranking, on the revealed cards
  Ref<Label> textRanking_;
  Ref<Object> tempCardPannel_;             // parent of the cards while they are revealed
  Ref<MBBounderRect> bounderEffect_;       // frame around the revealed cards
  Ref<Object> maubinh_icon_eff_;           // badge of a natural
  Ref<Object> maubinh_dragon_eff_;         // effect around the cards of any natural
  Ref<Object> maubinhchi2_eff_;            // effect for a strong middle row
  Ref<Label> textMaubinhChi2_;             // name of the strong middle row
  Ref<Object> maubinhchi3_eff_;            // effect for three of a kind in the top row
  OptionalRef<Object> maubinh_title_eff_;  // name of the natural; only at the local player's seat
  OptionalRef<Label> maubinh_title_text_;
  FIELDS(MBSeatController, Component, IndexSeatUI, view, playerUI, chiResult_, moneyResult_, totalResult_, totalMoney_,
         whyLess_, aceChiResult_, sap3chiResult_, winPlace_, foul_eff_, arrangingMark_, cards_, openedScale_, ranking_,
         textRanking_, tempCardPannel_, bounderEffect_, maubinh_icon_eff_, maubinh_dragon_eff_, maubinh_title_eff_,
         maubinhchi2_eff_, maubinhchi3_eff_, maubinh_title_text_, textMaubinhChi2_)
};

}  // namespace plazio
