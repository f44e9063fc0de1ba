// One of the four seats: the player, the cards, and what is shown there while the hands are revealed.
#pragma once
#include "games/maubinh/card_view.h"
#include "games/maubinh/end_game_effect.h"
#include "games/maubinh/hand_names.h"
#include "table/bounder_rect.h"
#include "table/player_canvas_ui.h"

namespace plazio {

enum class MBEndGameType { NONE, WIN, LOSE };  // look of the frame around revealed cards; NONE: no frame

// The frame around the revealed cards of a seat. Its picture shows whether they have won or lost.
class MBBounderRect : public BounderRect {
 public:
  Box SetPadding() override;  // fits the frame around the cards, and shows it
  void EnablePadding(bool isEnable) { bounder_->SetEnabled(isEnable); }  // shows or hides the frame
  void SetSpritePadding(MBEndGameType type);                             // sets the look of the frame
  void OnCreated() override { EnablePadding(false); }

 private:
  std::string spriteLose_, spriteWin_;
  FIELDS(MBBounderRect, BounderRect, spriteLose_, spriteWin_)
};

class MBSeatController : public Component {
 public:
  int IndexSeatUI = 0;           // on the screen, not on the server: 0 right, 1 top, 2 left, 3 the player's own
  Ref<MBSeatView> view;          // the cards
  Ref<PlayerCanvasUI> playerUI;  // the photo, the name and the balance
  std::optional<Common::MBRoomPlayerInfo> PlayerInfo;  // empty: the seat is free

  // Whether the player takes part in the current game. Stays true after its end, until the next game starts.
  bool IsPlaying() const { return PlayerInfo && PlayerInfo->player_type() == playingPlayerType; }
  bool IsSubmit() const { return PlayerInfo && PlayerInfo->is_submit(); }  // the player has finished arranging
  bool IsMySeat() const;
  // Returns whether another player is arranging cards at this seat. False until all cards are dealt.
  bool IsOpponentArranging() const {
    return IsPlaying() && !IsSubmit() && !IsMySeat() && view->GetCard(MBSeatView::cardCount - 1);
  }
  bool IsWoman() const { return PlayerInfo && plazio::IsWoman(PlayerInfo->sex()); }

  void UpdatePlayerToSeat(const Common::MBRoomPlayerInfo& info);
  void RemovePlayer();                     // also removes the player's cards
  void UpdatePlayerState(bool isPlaying);  // a game starts, with or without this player
  void CardIsSubmited();                   // the player has finished arranging
  void ExitReservePlayer(bool isReserve);  // `isReserve`: the player leaves after this game

  // ---- the end of a game, in this order
  // Stores the result for the methods below, and reports it to the tracking.
  void SetEndgameResultData(const Common::MBPlayerResult& result);
  // The cards are known now. Sets their faces, in the order of the hands.
  void SetModelCardView();
  void UpdateLevel();          // a higher level is shown with an effect
  void CheckAndShowMaubinh();  // reveals the cards if they are a natural
  // Reveals one of the three hands with its ranking and the gold that it has won. `isOutcomeHidden`: shows neither the
  // gold nor whether the hand has won. Does nothing if the cards are a natural.
  void RevealHand(MBHandPosition hand, bool isOutcomeHidden);
  void PutHandBack(MBHandPosition hand);  // puts the hand's cards back
  void ShowAllChi();                      // reveals all three hands at once, unless they are a natural
  void HideAllChi();                      // puts the cards of all three hands back
  void HideMaubinh();                     // puts the cards of a natural back
  // Shows the result of all hands and the player's new balance. `reason`: why less gold was paid than the hands are
  // worth, see WhyPaidLess.
  void ShowTotalRound(int64_t seedMoney, const std::string& reason);
  // If this is an opponent who has lost, chips for the loss move from the seat to `target`, a world position.
  void ShowChipAnimation(Vec2 target);
  void ShowEndGamePannel(bool isShow);  // enlarges the cards while the hands are revealed
  void ClearCards();

  void OnCreated() override;  // lets `view` check whether an opponent is arranging
  void OnFrame() override;    // updates the mark of an opponent who is arranging

 private:
  static constexpr int playingPlayerType = 1, watchingPlayerType = 2;  // values of player_type() in the messages
  struct Hand {
    std::span<Ref<MBCardView>> cards;  // empty if the player's cards are not on the table
    int64_t amount;                    // gold that the hand has won, or lost if negative
    Common::HandRanking ranking;
  };
  Hand GetHand(MBHandPosition hand);
  bool HasNatural() const { return resultData_.naturalranking() != Common::MB_NONE_RANKING; }
  void UpdateFoulMark();
  // Reveals the cards. `hasRankingBand`: with a dark band, on which the name of the ranking is shown.
  void ShowListCard(std::span<Ref<MBCardView>> cards, bool hasRankingBand);
  // Puts the cards back into their slots. If they have lost, they become darker.
  void HideListCard(std::span<Ref<MBCardView>> cards, bool hasWon);
  void ShowFrame(MBEndGameType type);  // also moves the name of the ranking to the revealed cards

  Common::MBPlayerResult resultData_;            // of the last game; empty before the first result
  std::vector<Ref<MBCardView>> listCardOfSeat_;  // all thirteen cards; empty until the hands are revealed

  // Parents of the texts and effects that appear at the end of a game.
  Ref<Object> chiResult_, moneyResult_;   // outcome and gold of one hand
  Ref<Object> totalResult_, totalMoney_;  // outcome and gold of the whole game, with aces and naturals
  Ref<Object> whyLess_;                   // the reason why less gold was paid than the hands are worth
  Ref<Object> aceChiResult_;              // gold for aces
  Ref<Object> sap3chiResult_;             // effect for a player who has lost all three hands
  Ref<Object> winPlace_;                  // frame of the winner: behind the photo, or behind the player's own cards

  Ref<Object> foul_eff_;                               // mark for hands in the wrong order
  OptionalRef<Object> arrangingMark_;                  // only at other players' seats
  Ref<Widget> cards_;                                  // the part that is enlarged while the hands are revealed
  float openedScale_ = 1;                              // scale of `cards_` while the hands are revealed
  Ref<Object> ranking_;                                // shows the name of the ranking on the revealed cards
  Ref<Label> textRanking_;                             // the text in `ranking_`
  Ref<Object> tempCardPannel_;                         // parent of the cards while they are revealed
  Ref<MBBounderRect> bounderEffect_;                   // frame around the revealed cards
  Ref<Object> maubinh_icon_eff_, maubinh_dragon_eff_;  // badge of a natural, and the effect around its cards
  Ref<Object> maubinhchi2_eff_, maubinhchi3_eff_;      // a strong middle hand; three of a kind in the top hand
  Ref<Label> textMaubinhChi2_;                         // name of the strong middle hand
  OptionalRef<Object> maubinh_title_eff_;              // name of the natural; only at the player's own seat
  OptionalRef<Label> maubinh_title_text_;              // the text in `maubinh_title_eff_`
  FIELDS(MBSeatController, Component, IndexSeatUI, view, playerUI, chiResult_, moneyResult_, totalResult_, totalMoney_,
         whyLess_, aceChiResult_, sap3chiResult_, winPlace_, foul_eff_, arrangingMark_, cards_, openedScale_, ranking_,
         textRanking_, tempCardPannel_, bounderEffect_, maubinh_icon_eff_, maubinh_dragon_eff_, maubinh_title_eff_,
         maubinhchi2_eff_, maubinhchi3_eff_, maubinh_title_text_, textMaubinhChi2_)
};

}  // namespace plazio
