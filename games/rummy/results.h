// The end of a hand: the players' ranking, and the chips that move to the winner.
#pragma once
#include "protocol/KimboRoomProto.pb.h"
#include "protocol/names.h"
#include "table/pot_money.h"
#include "toolkit/base_controller.h"

namespace plazio {

class RummyGameResultItemUI : public Component {  // a row of the ranking
 public:
  // `rank` counts from 1.
  void SetInfo(const std::string& nickname, const Kimbo::RummyPlayerResult& result, int rank);

 private:
  Ref<Label> rankText_, nickNameText_;
  Ref<Label> pointText_;       // points of the cards that the player still had
  Ref<Label> noteText_;        // a special result, such as a rummy
  Ref<Label> multiText_;       // the mission's multiplier, see RummyMultiMark
  Ref<Widget> missionObject_;  // marks the player whose gold the mission multiplies
  Ref<Widget> isUserObject_;   // marks the local player
  FIELDS(RummyGameResultItemUI, Component, rankText_, nickNameText_, pointText_, noteText_, multiText_, missionObject_,
         isUserObject_)
};

class RummyGameResultController : public BaseControllerSingleTon<RummyGameResultController> {
 public:
  // Shows the ranking. The first result is the winner's.
  void InitGameResult(const std::vector<Kimbo::RummyPlayerResult>& results);
  void Dismiss() { ShowPanel(false); }
  bool IsShowing() const { return panel_->IsActive(); }
  void OnActive() override;  // also closes the ranking

 private:
  // While the panel is open, the melds on the table are hidden, because it would cover only a part of them.
  void ShowPanel(bool isShown) {
    panel_->SetActive(isShown);
    melds_->SetActive(!isShown);
  }
  Ref<Object> panel_;
  Ref<Object> melds_;
  Ref<Button> close_;
  std::vector<Ref<RummyGameResultItemUI>> playerResult_;  // rows of the ranking
  FIELDS(RummyGameResultController, BaseController, panel_, melds_, close_, playerResult_)
};

// Shows how the losers pay the winner. It only moves chips and changes nobody's gold. The Xito… classes are shared by
// several games.
class RummyChipController : public BaseControllerSingleTon<RummyChipController> {
 public:
  // `payments` is the gold that each loser pays, by seat index. The chips arrive after half of `duration`. The pot
  // stays until MoveChipFromPotToSeat or Dismis is called.
  void MoveChipFromSeatsToPot(const std::map<int, int64_t>& payments, Seconds duration);
  void MoveChipFromPotToSeat(int seat, Seconds duration);  // `seat` is a seat index
  void Dismis();                                           // removes all chips
  void AwakeEx() override { Dismis(); }

 private:
  void ReplaceStacksWithPot(int64_t total);  // also shows the amount
  TemplateRef sampleChipItem_;
  std::vector<Ref<XitoChipController>> listChip_;  // one for each paying seat; reused in later hands
  Ref<XitoChipController> potItem_;                // the chips in the pot
  Ref<XitoPotViewController> potView_;             // the amount as a number
  Ref<Object> chipInPotTrans_;                     // position of the pot
  FIELDS(RummyChipController, BaseController, sampleChipItem_, potItem_, potView_, chipInPotTrans_)
};

}  // namespace plazio
