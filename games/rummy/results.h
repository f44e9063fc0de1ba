// The end of a hand: the players' ranking, and the chips that move to the winner.
#pragma once
#include "protocol/KimboRoomProto.pb.h"
#include "protocol/names.h"
#include "table/pot_money.h"
#include "toolkit/base_controller.h"

namespace plazio {

class RummyGameResultItemUI : public Component {  // a row of the ranking
 public:
  void SetInfo(const std::string& nickname, const Kimbo::RummyPlayerResult& result, int rank);

 private:
  Ref<Label> rankText_, nickNameText_, pointText_, noteText_, multiText_;
  // Marks in the rows of the player with the mission and of the player on this device.
  Ref<Widget> missionObject_, isUserObject_;
  FIELDS(RummyGameResultItemUI, Component, rankText_, nickNameText_, pointText_, noteText_, multiText_, missionObject_,
         isUserObject_)
};

class RummyGameResultController : public BaseControllerSingleTon<RummyGameResultController> {
 public:
  void InitGameResult(const std::vector<Kimbo::RummyPlayerResult>& results);  // shows them; the winner comes first
  void Dismiss() { ShowPanel(false); }
  bool IsShowing() const { return panel_->IsActive(); }
  void OnActive() override;

 private:
  void ShowPanel(bool isShown) {
    panel_->SetActive(isShown);
    melds_->SetActive(!isShown);
  }
  // The melds on the table are hidden while the panel is open, because it would cover only a part of them.
  Ref<Object> panel_, melds_;
  Ref<Button> close_;
  std::vector<Ref<RummyGameResultItemUI>> playerResult_;
  FIELDS(RummyGameResultController, BaseController, panel_, melds_, close_, playerResult_)
};

class RummyChipController : public BaseControllerSingleTon<RummyChipController> {
 public:
  // `payments`: the gold that each losing player pays, by the server's seat number.
  void MoveChipFromSeatsToPot(const std::map<int, int64_t>& payments, Seconds duration);
  void MoveChipFromPotToSeat(int seat, Seconds duration);
  void Dismis();  // removes all chips
  void AwakeEx() override { Dismis(); }

 private:
  void MergeChipsIntoPot(int64_t total);
  TemplateRef sampleChipItem_;
  std::vector<Ref<XitoChipController>> listChip_;  // one for each paying seat; reused in later hands
  Ref<XitoChipController> potItem_;
  Ref<XitoPotViewController> potView_;
  Ref<Object> chipInPotTrans_;  // position of the pot
  FIELDS(RummyChipController, BaseController, sampleChipItem_, potItem_, potView_, chipInPotTrans_)
};

}  // namespace plazio
