// The end of a game: who has come where, and the chips that go to the winner.
#pragma once
#include "protocol/KimboRoomProto.pb.h"
#include "protocol/names.h"
#include "table/pot_money.h"
#include "toolkit/base_controller.h"

namespace plazio {

class RummyGameResultItemUI : public Component {  // a row
 public:
  void SetInfo(const std::string& nickname, const Kimbo::RummyPlayerResult& result, int rank);

 private:
  Ref<Label> rankText_, nickNameText_, pointText_, noteText_, multiText_;
  Ref<Widget> missionObject_, isUserObject_;  // he holds the mission; it is the player's own
  FIELDS(RummyGameResultItemUI, Component, rankText_, nickNameText_, pointText_, noteText_, multiText_, missionObject_,
         isUserObject_)
};

class RummyGameResultController : public BaseControllerSingleTon<RummyGameResultController> {
 public:
  void InitGameResult(const std::vector<Kimbo::RummyPlayerResult>& results);  // the best one first
  void Dismiss() { ShowPanel(false); }
  bool IsShowing() const { return panel_->IsActive(); }
  void OnActive() override;

 private:
  void ShowPanel(bool isShown) {
    panel_->SetActive(isShown);
    melds_->SetActive(!isShown);
  }
  Ref<Object> panel_, melds_;  // it stands before what was laid down, but not before all of it
  Ref<Button> close_;
  std::vector<Ref<RummyGameResultItemUI>> playerResult_;
  FIELDS(RummyGameResultController, BaseController, panel_, melds_, close_, playerResult_)
};

class RummyChipController : public BaseControllerSingleTon<RummyChipController> {
 public:
  void MoveChipFromSeatsToPot(const std::map<int, int64_t>& stakes, Seconds duration);  // by the server's seats
  void MoveChipFromPotToSeat(int seat, Seconds duration);
  void Dismis();
  void AwakeEx() override { Dismis(); }

 private:
  void FillPot(int64_t total);
  Template sampleChipItem_;
  std::vector<Ref<XitoChipController>> listChip_;  // one for each seat that has ever paid
  Ref<XitoChipController> potItem_;
  Ref<XitoPotViewController> potView_;
  Ref<Object> chipInPotTrans_;  // where the pot rests
  FIELDS(RummyChipController, BaseController, sampleChipItem_, potItem_, potView_, chipInPotTrans_)
};

}  // namespace plazio
