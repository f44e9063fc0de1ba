// Base class of the popups in which players choose a room's options. core/room_options.h says which options the
// current game has. The popup's height depends on the number of its rows.
#pragma once
#include "core/game_ids.h"
#include "toolkit/popup_base.h"
#include "widgets/radio_group.h"

namespace plazio {

class RoomOptionsPopup : public PopupBase {
 protected:
  void FillForm(int roomType, int bettingRule);   // shows the rows that the game has, with these options selected
  void FitHeightToRows(float otherHeight = 264);  // `otherHeight` is the height of everything except the rows
  int SelectedRoomType() const {
    return roomOptions_.ProtocolRoomType(gameTypeButtons_->GetSelectIndex(), extraRuleToggle_->on);
  }
  int SelectedBettingRule() const { return roomOptions_.hasBettingRule ? bettingTypeButtons_->GetSelectIndex() : 0; }

  static constexpr float rowWidth = 706;
  // Shows one button for each of `texts`. `totalWidth` includes the gaps between them.
  static void SetChoices(RidioButtonController& group, const std::vector<std::string>& texts,
                         float totalWidth = rowWidth);

  RoomOptions roomOptions_;  // of the current game
  Ref<Sprite> background_;
  Ref<Object> head_, foot_, roomTypeRow_, bettingRuleRow_;
  Ref<Rows> rows_;
  Ref<RidioButtonController> gameTypeButtons_;  // for the room type
  Ref<RidioButtonController> bettingTypeButtons_;
  Ref<Toggle> extraRuleToggle_;  // for a rule that only some games have, such as playing with a discard
  Ref<Label> extraRuleText_;
  FIELDS(RoomOptionsPopup, PopupBase, background_, head_, foot_, roomTypeRow_, bettingRuleRow_, rows_, gameTypeButtons_,
         bettingTypeButtons_, extraRuleToggle_, extraRuleText_)
};

}  // namespace plazio
